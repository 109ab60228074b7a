#include "ui/hub/WorldHubThings.h"

#include "engine/content/Fields.h"
#include "engine/figures/AnimationClip.h"
#include "engine/figures/ClipPlayer.h"
#include "engine/gui/Panel.h"
#include "engine/tween/Tween.h"
#include "missions/Mission.h"
#include "missions/MissionObjectives.h"
#include "presentation/audio/SoundKinds.h"
#include "presentation/models/Model.h"
#include "presentation/models/ModelRenderer.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/hub/GUIScreen_Hub.h"
#include "ui/hub/GUIScreen_HubScreenTransition.h"
#include "ui/hub/GUIWorldHub.h"
#include "ui/hub/HubPieces.h"

namespace vantrel {

FIELDS(GUIWorldHubHint, transition)
FIELDS(GUIWorldScreenObject, screen, panel)
FIELDS(GUIButton_WorldHub)
FIELDS(GUIButton_WorldHubObject, screen, backgroundName, pressedClip)
FIELDS(GUIButton_WorldHubStartingMount, signModel, punchDuration, punchScale)

void GUIWorldHubHint::OnFrame()
{
    auto* title = GUIScreen::Get<GUIScreen_Title>();
    transition->SetVisible(title && title->ShouldShowHubHint());
}

void GUIWorldScreenObject::OnStarted()
{
    GUIScreen* living = GUIScreen::Find(screen->GetType());
    SetOpen(living && living->IsOpen());
    if (!living)
        return;
    ListenForLife(living->Opening, [this](GUIScreen&) { SetOpen(true); });
    ListenForLife(living->Closing, [this](GUIScreen&) { SetOpen(false); });
}

void GUIWorldScreenObject::SetOpen(bool isOpen)
{
    if (auto* box = GetComponent<TouchBox>())
        box->SetEnabled(isOpen);
    if (!panel)
        return;
    Tween::KillAll(*panel);
    Tween::Value(*panel, &Panel::Alpha, &Panel::SetAlpha, isOpen ? 1 : 0, 0.5f).SetEase(Ease::QuadOut);
}

// Only from inside: a double click on the door would press what stands behind it.
static bool IsSeen() { return GUIWorldHub::Instance() && GUIWorldHub::Instance()->IsInside(); }

void GUIButton_WorldHub::DoClick() { GUIScreen_Hub::TransitionFromTitle(nullptr, ""); }

void GUIButton_WorldHubObject::DoClick()
{
    // The field holds the screen's template. The screen that can open is found by its name.
    if (IsSeen() && !GUIScreen_Hub::IsTransitioningFromTitleToScreen() &&
        GUIScreen_HubScreenTransition::TransitionTo(GUIScreen::Find(screen->Name()), backgroundName) && pressedClip)
        GetComponent<ClipPlayer>()->PlayClip(*pressedClip);
}

std::string GUIButton_WorldHubObject::FindFault() const
{
    return pressedClip && !GetComponent<ClipPlayer>() ? "pressedClip needs a ClipPlayer beside it" : "";
}

void GUIButton_WorldHubStartingMount::OnEnabled()
{
    Super::OnEnabled();
    signModel->GetObject().SetActive(false);
}

void GUIButton_WorldHubStartingMount::OnDisabled()
{
    Super::OnDisabled();
    SetBundles({});
    m_mountConfig = nullptr;
}

void GUIButton_WorldHubStartingMount::DoClick()
{
    Ref<Mission> mission = Mission::Instance();
    if (!mission || !IsSeen())
        return;
    mission->Loadout().SelectNextStartingMount();
    if (MissionStartingMount* mount = mission->Loadout().GetCurrentStartingMountConfig())
        mount->SendVOEvent2D(VOEvent::Select);
    RefreshSign();
}

void GUIButton_WorldHubStartingMount::RefreshSign()
{
    m_mountConfig = Mission::Instance()->Loadout().GetCurrentStartingMountConfig();
    signModel->model = m_mountConfig ? m_mountConfig->signModel : nullptr;
    SetBundles(m_mountConfig ? m_mountConfig->signBundles : BundleList());
    signModel->GetObject().SetActive(false);
}

void GUIButton_WorldHubStartingMount::SetBundles(const BundleList& bundles)
{
    BundleManager* manager = BundleManager::Instance();
    if (!manager)
        return;
    manager->BeginReferenceScope(Name());
    manager->RemoveReference(std::exchange(m_signBundles, bundles), Name());
    manager->AddReference(m_signBundles, Name());
    manager->EndReferenceScope(Name());
}

void GUIButton_WorldHubStartingMount::OnFrame()
{
    if (!Mission::Instance())
        return;
    if (Mission::Instance()->Loadout().GetCurrentStartingMountConfig() != m_mountConfig) {
        RefreshSign();
    } else if (m_mountConfig && !signModel->GetObject().IsActive() && !IsLoading(m_signBundles)) {
        signModel->GetObject().SetActive(true);
        Punch(GetTransform(), punchScale, punchDuration);
        // The figure on the sign turns round once as it appears.
        Transform& figure = signModel->GetTransform();
        Tween::KillAll(figure);
        Tween::Custom(figure, punchDuration, [&figure](float ratio) {
            figure.SetEulerAngles({0, 360 * ratio, 0});
        }).SetEase(Ease::QuadOut);
    }
}

} // namespace vantrel
