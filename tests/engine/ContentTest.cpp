#include "Probe.h"
#include "tests/TestGame.h"

#include "engine/content/Content.h"
#include "engine/physics/Body2D.h"
#include "engine/picture/Material.h"

class ContentTest : public TestGame {
protected:
    ContentTest() { Probe::TakeLog(); }
};

TEST_F(ContentTest, ATemplateIsReadWithAllItStartsFrom)
{
    Object* rock = Content::Load<Object>("test/BigRock");
    ASSERT_NE(rock, nullptr);
    EXPECT_EQ(Content::Load<Object>("test/BigRock"), rock);
    EXPECT_FALSE(rock->IsActiveInHierarchy());
    EXPECT_EQ(Probe::TakeLog(), "");

    Probe* copy = Instantiate(rock)->GetComponent<Probe>();
    EXPECT_EQ(copy->Name(), "BigRock");
    EXPECT_EQ(copy->GetObject().Tag(), "Stone");
    EXPECT_EQ(copy->speed, 2.5f);            // from the base
    EXPECT_EQ(copy->count, 9);               // overridden
    EXPECT_EQ(copy->text, "big, \"heavy\""); // quoted
    EXPECT_EQ(copy->mood, Probe::Mood(12));  // Merry | Wild
    EXPECT_EQ(copy->range, (FloatRange{0.5f, 2}));
    EXPECT_EQ(copy->numbers, (std::vector<float>{1, 2, 3}));
    EXPECT_EQ(copy->color, Color::Hex(0xff5d3a));
    ASSERT_EQ(copy->parts.size(), 2u);
    EXPECT_EQ(copy->parts[1].weight, 3);
    // Templates may refer to each other in circles.
    EXPECT_EQ(copy->parts[0].prefab, Content::Load<Object>("test/Rock"));
    EXPECT_EQ(copy->parts[0].prefab->GetComponent<Probe>()->target, rock);

    // A path belongs to the template that it was written in, wherever that one is used.
    ASSERT_EQ(copy->GetObject().Children().size(), 1u);
    Object* inner = copy->GetObject().Children()[0];
    EXPECT_EQ(inner->Name(), "Inner");
    EXPECT_EQ(copy->pivot, &inner->GetTransform());
    Probe* innerProbe = inner->GetComponent<Probe>();
    EXPECT_EQ(innerProbe->pivot, &inner->Children()[0]->GetTransform());
    EXPECT_EQ(innerProbe->friendProbe, innerProbe);
    EXPECT_EQ(inner->GetComponent<Quiet>(), nullptr);

    auto* tune = dynamic_cast<Tune*>(copy->asset.Get());
    ASSERT_NE(tune, nullptr);
    EXPECT_EQ(tune, Content::Load<Tune>("test/Tune"));
    EXPECT_EQ(tune->volume, 0.5f);
}

TEST_F(ContentTest, SeveralTemplatesAndLinesAreLaidOverEachOther)
{
    Object* layered = Content::Load<Object>("test/Layered");
    ASSERT_NE(layered, nullptr);
    EXPECT_EQ(layered->GetComponent<Probe>()->speed, 7); // of the second template
    EXPECT_EQ(layered->GetComponent<Probe>()->count, 1); // of the first
    // Both lines are about the one /Inner that the first template has.
    ASSERT_EQ(layered->Children().size(), 1u);
    const auto& inner = layered->Children()[0]->Children();
    ASSERT_EQ(inner.size(), 2u);
    EXPECT_EQ(inner[0]->Name(), "Core");
    EXPECT_EQ(inner[0]->GetTransform().Position(), (Vec3{1, 2, 3}));
    EXPECT_EQ(inner[0]->GetComponent<Quiet>(), nullptr);
    EXPECT_EQ(inner[1]->Tag(), "New");

    // In an asset's list the entries that aren't named stay.
    auto* paint = Content::Load<Material>("test/DarkPaint");
    ASSERT_NE(paint, nullptr);
    EXPECT_EQ(paint->Number("_Gloss"), 0.5f);
    EXPECT_EQ(paint->Number("_Shade"), 3);
    EXPECT_EQ(paint->Number("_Grain"), 4);
}

TEST_F(ContentTest, LoadsInTheBackground)
{
    auto rock = Content::LoadLater<Probe>("test/Rock");
    auto missing = Content::LoadLater<Object>("test/Missing");
    int done = 0;
    rock.OnDone([] { throw std::runtime_error("a broken listener"); });
    rock.OnDone([&done] { done++; });
    EXPECT_FALSE(rock.IsDone());
    RunFrames(1);
    EXPECT_TRUE(rock.HasSucceeded());
    EXPECT_EQ(done, 1);
    EXPECT_TRUE(missing.IsDone());
    EXPECT_FALSE(missing.HasSucceeded());
    EXPECT_NE(TakeErrors().find("test/Missing"), std::string::npos);
}

TEST_F(ContentTest, FaultsAreNamedWithFileObjectFieldAndWhatWasExpected)
{
    Object* bad = Content::Load<Object>("faults/Bad");
    ASSERT_NE(bad, nullptr);
    std::string errors = TakeErrors();
    for (const char* part : {
             "Bad.object:3: /Bad: there is no class of components called \"Tumbelweed\"",
             "Bad.object:5: /Bad Probe: speed: expected a number, found \"fast\"",
             "Bad.object:6: /Bad Probe: Probe has no field \"sped\"; it has speed, count",
             "Bad.object:7: /Bad Probe: mood: expected one of Calm, Merry, Wild, found \"Sad\"",
             "Bad.object:8: /Bad Probe: target: there is no template at \"test/Nothing\"",
             "Bad.object:9: /Bad Probe: friendProbe: \"/Child\" has no Probe",
             "Bad.object:10: /Bad Probe: count: expected a whole number, found \"1.5\"",
             "Bad.object:12: /Bad Probe: parts[0].weight: expected a number, found \"heavy\"",
             "/Bad Probe: range: upside down",
             "Bad.object:21: /Bad/Turned Probe: range: upside down",
             "Bad.object:14: /Bad Probe: range: nothing can be below it",
             "Bad.object:16: /Bad Keeper: kept: must be set",
             "/Bad Keeper: items[0].thing: must be set",
             "Bad.object:25: /Bad/Gaps Probe: numbers[2]: is empty; is there a comma too many?",
             "Bad.object:26: /Bad/Gaps Probe: others[1]: there is no template at \"test/Rokc\"",
             "Bad.object:26: /Bad/Gaps Probe: others[2]: is empty",
             "Bad.object:26: /Bad/Gaps Probe: others[4]: is empty",
             "Bad.object:28: from: appears twice",
             "Bad.object:29: from: nothing can be below it",
             "Bad.object:32: /Bad/Twice: position: appears twice",
             "Bad.object:33: there is no Quiet to take away",
             "Bad.object:34: !Quiet: nothing can be below it",
             "Bad.object:37: /Bad/Twice Probe: count: appears twice",
             "Bad.object:39: /Bad/Light Body2D: mass: above 0",
         })
        EXPECT_NE(errors.find(part), std::string::npos) << part << "\nin\n" << errors;
    EXPECT_EQ(errors.find("enabled"), std::string::npos);
    EXPECT_FALSE(bad->GetComponent<Probe>()->IsEnabled());
    // Entries that couldn't be found leave no gaps in a list.
    std::vector<Ref<Object>> found{Content::Load<Object>("test/Rock"), Content::Load<Object>("test/BigRock")};
    EXPECT_EQ(bad->Children()[2]->GetComponent<Probe>()->others, found);
    // A mass of 0 isn't taken over: whatever pushes a body divides by it.
    EXPECT_GT(Instantiate(bad->Children()[4])->GetComponent<Body2D>()->Mass(), 0);
}

TEST_F(ContentTest, TheCheckLooksForWhatIsOnlyNamed)
{
    Content::CheckAll();
    std::string errors = TakeErrors();
    for (const char* line : {
             "faults/Names:3: nothing has the category gaot\n",
             "faults/Names:5: there is no text GOAL_FIRST_FILP\n",
             "faults/Names:7: there is no icon IconGaot\n",
             "faults/Names:11: there is no text TALK_NOBODY\n",
             "faults/Names:14: no piece has the category goat\n",
             "faults/Names:17: no list asks for pieces of the category hnags\n",
         })
        EXPECT_NE(errors.find(line), std::string::npos) << line << "in\n" << errors;
    // Nothing else is wrong, and nothing is said twice.
    for (const char* line : {"faults/Names:9", "faults/Names:12"})
        EXPECT_EQ(errors.find(line), std::string::npos) << errors;
}
