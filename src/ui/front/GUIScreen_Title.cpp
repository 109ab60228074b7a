#include "ui/front/GUIScreen_Title.h"

#include "engine/content/Fields.h"
#include "engine/system/Random.h"
#include "missions/Mission.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/hub/GUIScreen_HubSettings.h"
#include "world/scenery/Title.h"

namespace vantrel {

FIELDS(GUIScreen_Title, settingsButton, cameraTargetSettings, cameraEaseType, cameraEaseDuration, cameraIdlePeriod,
       cameraIdleOffset)

void GUIScreen_Title::OnOpening()
{
    Super::OnOpening();
    Title::Show(false);
    if (settingsButton)
        Listen(settingsButton->Clicked, &GUIScreen_Title::OnSettingsClicked);
}

void GUIScreen_Title::OnClosing()
{
    Super::OnClosing();
    Title::Hide();
    if (settingsButton)
        Unlisten(settingsButton->Clicked, &GUIScreen_Title::OnSettingsClicked);
}

void GUIScreen_Title::OnSettingsClicked(GUIButton&) { GUIScreenManager::PushScreen<GUIScreen_HubSettings>(); }

Vec3 GUIScreen_Title::Sway(float deltaTime)
{
    m_swayTimer += deltaTime;
    if (m_swayTimer >= m_swayPeriod) {
        m_swayTimer = 0;
        m_swayPeriod = Random::Range(cameraIdlePeriod.min, cameraIdlePeriod.max);
        m_swayFrom = m_swayTo;
        const Vec3& most = cameraIdleOffset;
        m_swayTo = {Random::Range(-most.x, most.x), Random::Range(-most.y, most.y), Random::Range(-most.z, most.z)};
    }
    return Lerp(m_swayFrom, m_swayTo, EaseRatio(Ease::SineInOut, m_swayTimer, m_swayPeriod));
}

bool GUIScreen_Title::UpdateCameraTarget(float deltaTime, float elapsedTime, const CameraTarget& initialTarget,
                                         CameraTarget& currentTarget)
{
    if (!Mission::Instance())
        return false;
    CameraTarget wanted;
    wanted.pos = Mission::Instance()->StartPos();
    wanted.ApplySettings(cameraTargetSettings);
    wanted.offset += Sway(deltaTime);
    currentTarget = initialTarget;
    currentTarget.EaseTo(wanted, cameraEaseType, elapsedTime, cameraEaseDuration);
    return true;
}

} // namespace vantrel
