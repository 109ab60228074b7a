// What medals, starting mounts and challenges have in common: something to reach, and what it brings.
#pragma once

#include <string>

namespace vantrel {

class Reward;

class IObjective {
public:
    virtual std::string IconName() const = 0;
    virtual std::string Description() const = 0;
    virtual int RewardStars() const = 0;
    // Null for those that give stars only.
    virtual Reward* GetReward() const = 0;
    virtual bool IsComplete() const = 0;
    // The player has seen it, and what it brings was given.
    virtual bool IsFinalised() const = 0;
    virtual void SetIsFinalised(bool isFinalised) = 0;
    virtual std::string UniqueId() const = 0;

protected:
    ~IObjective() = default;
};

} // namespace vantrel
