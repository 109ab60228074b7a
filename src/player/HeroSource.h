// Knows who rides. The present mission does.
#pragma once

namespace vantrel {

class Attachment;
class Player;

class HeroSource {
public:
    virtual Player* GetDefaultPlayerPrefab() const = 0;
    // As he sits on what he rides.
    virtual Attachment* GetPlayerAttachment() const = 0;

protected:
    ~HeroSource() = default;
};

} // namespace vantrel
