// The kinds that nearly all others build on: a count, a time, a way, a depth, a height.
#pragma once

#include "core/WorldPoint.h"
#include "engine/content/Layers.h"
#include "engine/system/Maths.h"
#include "scoring/challenges/Challenge.h"

namespace vantrel {

class Challenge_Count : public Challenge {
    COMPONENT(Challenge_Count, Challenge)
public:
    enum class PersistentMode { SingleRun, MultipleRuns };
    struct CountRequirements {
        RECORD(CountRequirements)
        PersistentMode persistentMode = PersistentMode::SingleRun;
        int count = 1;
    };
    CountRequirements countRequirements;

    int Count() const { return m_count; }
    int BestCount() const { return m_bestCount; }
    // May complete the challenge and switch it off: the caller touches nothing of it afterwards.
    void IncrementCount(int amount = 1);
    // For this run only.
    void ResetCount() { m_count = 0; }

    std::string Description() const override { return DescribeWith(countRequirements.count); }
    float CompletionRatio() const override { return float(m_count) / float(countRequirements.count); }
    float BestCompletionRatio() const override { return float(m_bestCount) / float(countRequirements.count); }
    bool IsComplete() const override { return StoredValue() >= countRequirements.count; }
    std::string FindFault() const override;

protected:
    // Each of these that fits counts one, as long as the challenge is enabled.
    template <class... Args, class Condition>
    void CountOn(EventOf<Args...>& event, Condition fits)
    {
        Listen(event, [this, fits](Args... args) {
            if (fits(args...))
                IncrementCount();
        });
    }

    void OnComplete() override { m_count = m_bestCount = countRequirements.count; }
    void OnLoad() override;
    void OnSave() override { StoreValue(m_bestCount); }

private:
    int m_count = 0;
    int m_bestCount = 0;
};

class Challenge_Time : public Challenge {
    COMPONENT(Challenge_Time, Challenge)
public:
    enum class PersistentMode { SingleRun, MultipleRuns };
    struct TimeRequirements {
        RECORD(TimeRequirements)
        // Seconds.
        int time = 10;
        PersistentMode persistentMode = PersistentMode::SingleRun;
    };
    TimeRequirements timeRequirements;

    void Increment(float amount);
    void ResetTime() { m_currentTime = 0; }

    std::string Description() const override { return DescribeWith(timeRequirements.time); }
    float CompletionRatio() const override { return m_currentTime / float(timeRequirements.time); }
    float BestCompletionRatio() const override { return m_bestTime / float(timeRequirements.time); }
    bool IsComplete() const override { return StoredValue() >= timeRequirements.time; }
    std::string FindFault() const override;

protected:
    void OnComplete() override { m_currentTime = float(timeRequirements.time); }
    void OnLoad() override;
    void OnSave() override { StoreValue(int(std::max(m_currentTime, m_bestTime))); }

private:
    float m_currentTime = 0;
    float m_bestTime = 0;
};

class Challenge_Distance : public Challenge {
    COMPONENT(Challenge_Distance, Challenge)
public:
    // In one go; in one run with breaks; in all runs together.
    enum class PersistentMode { None, SingleRun, MultipleRuns };
    enum class TravelMode { Any, Ground, Air, InsideCave, AboveCave, AirInsideCave };
    struct DistanceRequirements {
        RECORD(DistanceRequirements)
        int distance = 1;
        PersistentMode persistentMode = PersistentMode::None;
        TravelMode travelMode = TravelMode::Any;
        // What counts as ground.
        LayerMask groundLayerMask = LayerMask::Everything();
        Ref<PhysicsMaterial2D> physicsMaterial;
        std::string playerCategory;
        std::string attachmentCategory;
        int attachmentCount = 0;
        // Negative for no limit.
        int maxAttachmentCount = -1;
        int followerCount = 0;
        bool frozen = false;
        bool resetOnMount = false;
        bool resetOnBurn = false;
        int ghostCount = 0;
    };
    DistanceRequirements distanceRequirements;

    // Ends a stretch: what follows counts only from the next step that fits. Without a persistent mode all of it begins
    // anew.
    void ClearDistance();

    std::string Description() const override { return DescribeWith(distanceRequirements.distance); }
    float CompletionRatio() const override { return m_currentDistance / float(distanceRequirements.distance); }
    float BestCompletionRatio() const override { return m_bestDistance / float(distanceRequirements.distance); }
    bool IsComplete() const override { return StoredValue() >= distanceRequirements.distance; }
    std::string FindFault() const override;

protected:
    void OnComplete() override { m_currentDistance = float(distanceRequirements.distance); }
    void OnLoad() override;
    void OnSave() override { StoreValue(int(std::max(m_currentDistance, m_bestDistance))); }

    void OnEnabled() override;
    void OnFixedStep() override;

private:
    bool IsTravelling(Player& player) const;
    bool IsOnRightGround(Player& player) const;
    void IncrementDistance(Vec3 position);
    void OnMount(Player&, Player&, Actor*, bool) { ClearDistance(); }
    void OnBurned(Player&) { ClearDistance(); }

    float m_currentDistance = 0;
    float m_bestDistance = 0;
    WorldPoint m_lastPosition;
    bool m_lastPositionValid = false;
};

class Challenge_Depth : public Challenge {
    COMPONENT(Challenge_Depth, Challenge)
public:
    struct DepthRequirements {
        RECORD(DepthRequirements)
        int depth = 10;
        std::string playerCategory;
        std::string attachmentCategory;
        bool frozen = false;
        bool resetOnMount = false;
    };
    DepthRequirements depthRequirements;

    std::string Description() const override { return DescribeWith(depthRequirements.depth); }
    float CompletionRatio() const override { return m_currentDepth / float(depthRequirements.depth); }
    float BestCompletionRatio() const override { return m_bestDepth / float(depthRequirements.depth); }
    bool IsComplete() const override { return StoredValue() >= depthRequirements.depth; }
    std::string FindFault() const override;

protected:
    void OnComplete() override;
    void OnLoad() override { m_currentDepth = m_bestDepth = float(StoredValue()); }
    void OnSave() override { StoreValue(int(m_bestDepth)); }
    // Kept under its name like the others, but among the saved game's properties.
    int SavedValue() const override;
    void SaveValue(int value) override;

    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void OnMount(Player&, Player&, Actor*, bool) { m_currentDepth = 0; }

    float m_currentDepth = 0;
    float m_bestDepth = 0;
};

class Challenge_Height : public Challenge {
    COMPONENT(Challenge_Height, Challenge)
public:
    struct HeightRequirements {
        RECORD(HeightRequirements)
        int height = 1;
        std::string playerCategory;
    };
    HeightRequirements heightRequirements;

    std::string Description() const override { return DescribeWith(heightRequirements.height); }
    float CompletionRatio() const override { return m_currentHeight / float(heightRequirements.height); }
    float BestCompletionRatio() const override { return m_bestHeight / float(heightRequirements.height); }
    bool IsComplete() const override { return StoredValue() >= heightRequirements.height; }
    std::string FindFault() const override;

protected:
    void OnComplete() override { m_bestHeight = float(heightRequirements.height); }
    void OnLoad() override { m_bestHeight = float(StoredValue()); }
    void OnSave() override { StoreValue(int(m_bestHeight)); }

    void OnFixedStep() override;

private:
    float m_bestHeight = 0;
    float m_currentHeight = 0;
};

} // namespace vantrel
