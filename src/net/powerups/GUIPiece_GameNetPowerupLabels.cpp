#include "net/powerups/GUIPiece_GameNetPowerupLabels.h"

#include "core/Debug.h"
#include "core/GUIUtils.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/gui/Widget.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/GUIWorldSpaceLabel.h"

namespace vantrel {

FIELDS(GUIPiece_GameNetPowerupLabels, labelPrefab)

GUIWorldSpaceLabel& GUIPiece_GameNetPowerupLabels::AddLabel(const std::string& costumeIconName, const std::string& text,
                                                            const std::string& powerupIconName, Object& followObject,
                                                            Vec3 followPosOffset)
{
    GUIWorldSpaceLabel& label = *TransformUtils::Instantiate(labelPrefab.Get(), &GetTransform());
    label.GetTransform().SetScale(Vec3::One);
    label.SetCostumeIconName(costumeIconName);
    label.SetText(text);
    label.SetIconName(powerupIconName);
    label.Follower().Target = &followObject;
    // Two that wait at the same edge would hide each other.
    for (const Ref<GUIWorldSpaceLabel>& other : m_labels)
        if (other && other->IsShowing())
            label.screenPaddingBottom =
                std::max(label.screenPaddingBottom, other->screenPaddingBottom + float(other->background->Height()));
    label.Follower().Offset = followPosOffset + Vec3(0, HeightInRow(label), 0);
    label.ShowLabel();
    m_labels.push_back(&label);
    StayBelowCommentator();
    return label;
}

// How far it stands above the lowest one at the same edge.
float GUIPiece_GameNetPowerupLabels::HeightInRow(const GUIWorldSpaceLabel& label) const
{
    return label.screenPaddingBottom - labelPrefab->screenPaddingBottom;
}

// Higher up the commentator would hide them, whatever the window's shape.
void GUIPiece_GameNetPowerupLabels::StayBelowCommentator()
{
    constexpr float distance = 290;
    const GUIScreen* screen = GUIScreenManager::CurrentScreen();
    const Transform* commentator = screen ? screen->CurrentCommentatorPosition() : nullptr;
    if (!commentator)
        return;
    float top = float(GUIUtils::UIHeight()) / 2 - commentator->Position().y + distance;
    float highest = 0;
    for (const Ref<GUIWorldSpaceLabel>& label : m_labels)
        if (label)
            highest = std::max(highest, HeightInRow(*label));
    for (const Ref<GUIWorldSpaceLabel>& label : m_labels)
        if (label)
            label->screenPaddingTop = top + highest - HeightInRow(*label);
}

void GUIPiece_GameNetPowerupLabels::Reset()
{
    for (const Ref<GUIWorldSpaceLabel>& label : m_labels)
        if (label)
            Destroy(&label->GetObject());
    m_labels.clear();
}

void GUIPiece_GameNetPowerupLabels::OnUpdate()
{
    std::erase_if(m_labels, [](const auto& label) { return !label; });
    for (const Ref<GUIWorldSpaceLabel>& label : m_labels)
        if (label->IsHidden()) {
            Debug::Log("Label hidden, deleting it");
            Destroy(&label->GetObject());
        }
    StayBelowCommentator();
}

} // namespace vantrel
