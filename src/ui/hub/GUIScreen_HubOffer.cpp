#include "ui/hub/GUIScreen_HubOffer.h"

#include "core/AdManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "platform/Device.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIScreen_HubShop.h"

namespace vantrel {

FIELDS(GUIScreen_HubOffer, offerFinishedCloseDelay)
FIELDS(GUIScreen_HubSupport, titleText, writeButton)
FIELDS(GUIElement_HubSupportCategory, nameLabel, button)

void GUIScreen_HubOffer::ShowForZone(const std::string& zoneId)
{
    if (auto* screen = GUIScreen::Get<GUIScreen_HubOffer>()) {
        screen->m_zoneId = zoneId;
        GUIScreen_HubScreenTransition::TransitionTo(screen, "shop");
    }
}

bool GUIScreen_HubOffer::UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                                            CameraTarget& currentTarget)
{
    auto* shop = GUIScreen::Get<GUIScreen_HubShop>();
    return shop && shop->UpdateCameraTarget(deltaTime, elapsedTime, initialTarget, currentTarget);
}

void GUIScreen_HubOffer::OnOpening()
{
    Super::OnOpening();
    m_offerFinishedCloseTimer = 0;
}

void GUIScreen_HubOffer::OnOpened()
{
    Super::OnOpened();
    AdManager::ShowAd(m_zoneId, AdType::Offer, {this, &GUIScreen_HubOffer::OnOfferFinished});
}

void GUIScreen_HubOffer::OnUpdate()
{
    if (m_offerFinishedCloseTimer <= 0)
        return;
    m_offerFinishedCloseTimer -= Time::UnscaledDelta();
    // Refused while other screens change: then it is asked again in the next frame.
    if (m_offerFinishedCloseTimer <= 0 && !GUIScreenManager::PopScreen())
        m_offerFinishedCloseTimer = 0.01f;
}

std::string GUIScreen_HubSupport::LetterTo(const std::string& address)
{
    return address.empty() ? "" : "mailto:" + address + "?subject=Vantrel%20support";
}

std::string GUIScreen_HubSupport::Letter()
{
    auto* title = GUIScreen::Get<GUIScreen_Title>();
    return title ? LetterTo(title->info.supportAddress) : "";
}

void GUIScreen_HubSupport::OnCreated()
{
    Super::OnCreated();
    ListenForLife(writeButton->Clicked, [](GUIButton&) { platform::Device::OpenWebAddress(Letter()); });
}

void GUIScreen_HubSupport::OnOpening()
{
    Super::OnOpening();
    GUIPiece_HubScreenTitle::SetTitleText(titleText);
}

} // namespace vantrel
