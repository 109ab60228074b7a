// Small places of the hut: one that lies under adverts which pay in coins, and one from which the player can write to
// the game's makers.
#pragma once

#include "engine/content/Unused.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUIElementList.h"
#include "ui/hub/HubPieces.h"

namespace vantrel {

// Shows the advert, and closes by itself after it.
class GUIScreen_HubOffer : public GUIScreen {
    COMPONENT(GUIScreen_HubOffer, GUIScreen)
public:
    // Real seconds after the advert.
    float offerFinishedCloseDelay = 0.5f;

    static void ShowForZone(const std::string& zoneId);

    // The shop's view stays.
    bool UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                            CameraTarget& currentTarget) override;
    bool OnBack() override { return false; }

protected:
    void OnOpening() override;
    void OnOpened() override;
    void OnUpdate() override;

private:
    void OnOfferFinished(bool) { m_offerFinishedCloseTimer = offerFinishedCloseDelay; }

    std::string m_zoneId;
    // 0 while the advert is on.
    float m_offerFinishedCloseTimer = 0;
};

class GUIScreen_HubSupport : public GUIScreen_HubPlace {
    COMPONENT(GUIScreen_HubSupport, GUIScreen_HubPlace)
public:
    // A term.
    std::string titleText;
    Needed<GUIButton> writeButton;

    // What opens a letter to the game's makers; empty without an address.
    static std::string LetterTo(const std::string& address);
    static std::string Letter();

protected:
    void OnCreated() override;
    void OnOpening() override;
};

// What a letter could be about. Only demos show it.
class GUIElement_HubSupportCategory : public GUIElement_Base {
    COMPONENT(GUIElement_HubSupportCategory, GUIElement_Base)
public:
    Unused<Ref<Label>> nameLabel;
    Unused<Ref<GUIButton>> button;
};

} // namespace vantrel
