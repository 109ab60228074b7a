#include "net/powerups/GUIPiece_GameNetPowerupLabels.h"

#include "core/Debug.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/gui/Widget.h"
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
    float above = label.screenPaddingBottom - labelPrefab->screenPaddingBottom;
    label.screenPaddingTop -= above;
    label.Follower().Offset = followPosOffset + Vec3(0, above, 0);
    label.ShowLabel();
    m_labels.push_back(&label);
    return label;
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
}

} // namespace vantrel
