#include "engine/system/Files.h"
#include "save/sync/CloudManager.h"
#include "save/sync/FileManager.h"

#include "tests/TestGame.h"

using namespace Orwick::Rimvale::Sync;

namespace {

struct Note : FileData<Note> {
    std::string text;
    void Overwrite(const Note& other) override { text = other.text; }
    void Write(const std::string& newText)
    {
        text = newText;
        SetChangesSinceSave(ChangesSinceSave() + 1);
    }
};

std::unique_ptr<Note> ReadNote(const std::string& path)
{
    auto note = std::make_unique<Note>();
    note->text = FileManager::ReadAllBytes(path).value_or("");
    return note;
}

bool WriteNote(Note& note, const std::string& path) { return FileManager::WriteBytes(path, note.text); }

struct DiskWithoutRoom : DefaultFileManager {
    bool WriteBytes(const std::string&, std::string_view) override { return false; }
};

class SyncTest : public TestGame {
protected:
    SyncTest() { CloudManager::Init({.fileTypes = {FileType::Create("Note", "notes", false, ReadNote, WriteNote)}}); }

    static FileHandle& Handle(const std::string& id) { return *CloudManager::GetOrCreateHandle<Note>(id); }
};

} // namespace

TEST_F(SyncTest, RecordsAreWrittenOnlyWhenTheyChanged)
{
    FileHandle& handle = Handle("first");
    EXPECT_EQ(&handle, &Handle("first"));
    Note& note = handle.GetData<Note>();
    EXPECT_FALSE(handle.HasLocalFileData());
    note.Write("hello");
    EXPECT_TRUE(handle.Save());
    EXPECT_FALSE(handle.Save());

    note.Write("lost?");
    FileManager::SetActive(std::make_unique<DiskWithoutRoom>());
    EXPECT_FALSE(handle.Save());
    EXPECT_EQ(note.ChangesSinceSave(), 1);
    FileManager::SetActive(nullptr);
    EXPECT_TRUE(handle.Save());
    EXPECT_EQ(engine::Files::Read(handle.LocalFilePath()), "lost?");

    handle.Delete();
    EXPECT_FALSE(handle.HasLocalFileData());
    EXPECT_EQ(handle.GetData<Note>().text, "");
}

TEST_F(SyncTest, HandlesAreFoundCopiedAndDeleted)
{
    Handle("first").GetData<Note>().Write("hello");
    FileHandle* copy = CloudManager::DuplicateHandle(Handle("first"), "second", false);
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->GetData<Note>().text, "hello");
    EXPECT_FALSE(CloudManager::DuplicateHandle(Handle("first"), "second", false));
    EXPECT_FALSE(CloudManager::GetOrCreateHandle("Unknown", "x"));
    EXPECT_NE(TakeErrors(), "");

    CloudManager::DeleteHandle(*copy);
    EXPECT_FALSE(CloudManager::HasHandle<Note>("second"));
    for (const char* name : {"data.json", ".hidden", "note.meta"})
        FileManager::WriteBytes(engine::Files::InData("notes/") + name, "x");
    CloudManager::PopulateLocalHandles(typeid(Note));
    EXPECT_EQ(CloudManager::Handles().size(), 2);
    EXPECT_TRUE(CloudManager::HasHandle<Note>("data.json"));
}

TEST_F(SyncTest, ConflictsEndAsDecided)
{
    FileHandle& handle = Handle("first");
    handle.GetData<Note>().Write("mine");
    auto decide = [&](const char* other, ConflictResolution resolution) {
        handle.Conflicts.push_back(std::make_unique<Note>());
        static_cast<Note&>(*handle.Conflicts[0]).text = other;
        handle.ResolveConflict(*handle.Conflicts[0], resolution);
        EXPECT_FALSE(handle.HasConflict());
        return handle.GetData<Note>().text;
    };
    EXPECT_EQ(decide("a", ConflictResolution::KeepMine), "mine");
    EXPECT_EQ(decide("b", ConflictResolution::OverwriteWithOther), "b");
    EXPECT_EQ(decide("c", ConflictResolution::ReplaceWithOther), "c");
    EXPECT_EQ(engine::Files::Read(handle.LocalFilePath()), "c");
}

TEST(MergeUtilsTest, SaysWhichSideHadMore)
{
    constexpr auto Both = MergeResult::AcceptMine | MergeResult::AcceptOther;
    int value = 4;
    EXPECT_EQ(MergeUtils::Max(value, 4), MergeResult::None);
    EXPECT_EQ(MergeUtils::Max(value, 5), MergeResult::AcceptOther);
    EXPECT_EQ(MergeUtils::Max(value, 3), MergeResult::AcceptMine);
    EXPECT_EQ(value, 5);
    bool flag = true;
    EXPECT_EQ(MergeUtils::Min(flag, false), MergeResult::AcceptOther);
    EXPECT_FALSE(flag);

    std::vector<std::string> names{"a", "b"};
    EXPECT_EQ(MergeUtils::Array(names, {"b", "c"}), Both);
    EXPECT_EQ(names, (std::vector<std::string>{"a", "b", "c"}));
    EXPECT_EQ(MergeUtils::Array(names, names), MergeResult::None);

    // Pairs of a key and a number; equal keys keep the higher number.
    std::vector<std::pair<int, int>> pairs{{1, 5}};
    auto merge = [&](const std::vector<std::pair<int, int>>& others) {
        return MergeUtils::Array(
            pairs, others, [](auto& a, auto& b) { return a.first == b.first; },
            [](auto& a, auto& b) { return MergeUtils::Max(a.second, b.second); }, [](auto& other) { return other; });
    };
    EXPECT_EQ(merge({}), MergeResult::AcceptMine);
    EXPECT_EQ(merge({{1, 5}}), MergeResult::None);
    EXPECT_EQ(merge({{1, 6}, {2, 1}, {2, 3}}), MergeResult::AcceptOther);
    EXPECT_EQ(pairs, (std::vector<std::pair<int, int>>{{1, 6}, {2, 3}}));
}
