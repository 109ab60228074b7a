// Knows who rides. The present mission does.
#pragma once

namespace vantrel {

class Attachment;
class Player;

class HeroSource {
public:
    virtual Player* GetDefaultPlayerPrefab() const = 0;
    // The hero as he sits on a mount.
    virtual Attachment* GetPlayerAttachment() const = 0;

protected:
    ~HeroSource() = default;
};

} // namespace vantrel
