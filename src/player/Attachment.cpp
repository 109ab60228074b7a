#include "player/Attachment.h"

#include "core/Pool.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Lists.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "player/contacts/InteractionTrigger.h"
#include "presentation/audio/VOSource.h"
#include "presentation/models/ModelExternalNode.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

FIELDS(Attachment::AttachmentVOSettings, enableChatterVO, minTimeBetweenChatterVO, maxTimeBetweenChatterVO)
FIELDS(Attachment, attachmentCategory, priority, model, equipmentNodes, scarfNode, detachedPrefab, interactionTrigger,
       isPlayer, autoDetachDelay, detachEffectPrefab, detachModelEvent, voSettings)
FIELDS(AttachNode, locked, allowedCategories, initialBooleans, initialAttachment, modelNode, disableEquipment,
       disableScarf, broadcastMessage)
FIELDS(AttachmentSeat, name, nodes)

VOSource* Attachment::VO() const { return model && model->Mesh() ? model->Mesh()->VO() : nullptr; }

void Attachment::SendVOEvent(VOEvent ev, VOSource* target)
{
    if (VOSource* source = VO())
        source->HandleVOEvent(ev, target);
}

void Attachment::SpawnDetachedPrefab(const Transform& transform, bool spawnEffect)
{
    Vec3 position = transform.WorldPosition();
    Quat rotation = transform.WorldRotation();
    Object* detached = Pool::Spawn(detachedPrefab.Get(), position, rotation);
    if (!spawnEffect)
        return;
    Pool::Spawn(detachEffectPrefab.Get(), position, rotation);
    if (auto* body = detached ? detached->GetComponentInChildren<ModelRenderer>() : nullptr)
        body->SendEvents({detachModelEvent});
}

void Attachment::OnEnabled() { DrawChatterTime(); }

void Attachment::DrawChatterTime()
{
    m_chatterVOTimer = Random::Range(voSettings.minTimeBetweenChatterVO, voSettings.maxTimeBetweenChatterVO);
}

void Attachment::OnFrame()
{
    if (!voSettings.enableChatterVO)
        return;
    m_chatterVOTimer -= Time::Delta();
    if (m_chatterVOTimer <= 0) {
        SendVOEvent(VOEvent::AttachmentChatter);
        DrawChatterTime();
    }
}

bool AttachNode::IsAvailable() const { return !locked && (!modelNode || modelNode->IsAttached()); }

bool AttachNode::CanAttach(const Attachment& attachment) const
{
    return IsAvailable() && Contains(allowedCategories, attachment.attachmentCategory) &&
           (!m_attachment || m_attachment->priority < attachment.priority);
}

void AttachNode::OnEnabled()
{
    if (initialAttachment)
        Attach(*initialAttachment);
}

void AttachNode::Attach(Attachment& attachment)
{
    Detach();
    m_attachmentPrefab = &attachment;
    m_attachment = TransformUtils::Spawn(&attachment, &GetTransform());
    if (!m_attachment)
        return;
    // A rider stays as large as his template, whatever he sits on. That may just be springing up, flat and wide: only
    // its depth tells its size then.
    if (float size = GetTransform().WorldScale().z; size != 0)
        m_attachment->GetTransform().SetScale(attachment.GetTransform().Scale() / size);
    if (m_attachment->model)
        for (const ModelMesh::InitialBoolean& initial : initialBooleans)
            m_attachment->model->SetBool(initial.name, initial.value);
    for (const Ref<Object>& equipment : m_attachment->equipmentNodes)
        equipment->SetActive(!disableEquipment);
    if (m_attachment->scarfNode)
        m_attachment->scarfNode->SetActive(!disableScarf);
    if (attachment.autoDetachDelay > 0)
        Invoke(&AttachNode::AutoDetach, attachment.autoDetachDelay);
    if (!broadcastMessage.empty())
        m_attachment->GetObject().EachInChildren<AttachMessageReceiver>(
            [this](AttachMessageReceiver& receiver) { receiver.OnAttachMessage(broadcastMessage); });
}

Attachment* AttachNode::Detach()
{
    CancelInvoke(&AttachNode::AutoDetach);
    if (m_attachment)
        Pool::Despawn(m_attachment.Get());
    m_attachment = nullptr;
    return std::exchange(m_attachmentPrefab, {});
}

} // namespace vantrel
