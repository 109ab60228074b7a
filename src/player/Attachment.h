// Riders: passengers, pets, the hero on his mount. They sit on the nodes of a body or of what follows it.
#pragma once

#include "core/Common.h"
#include "player/ModifiableValue.h"
#include "presentation/models/ModelMesh.h"

namespace vantrel {

enum class VOEvent;
class InteractionTrigger;
class ModelExternalNode;
class ModelRenderer;
class VOSource;

class Attachment : public Component {
    COMPONENT(Attachment, Component)
public:
    struct AttachmentVOSettings {
        RECORD(AttachmentVOSettings)
        bool enableChatterVO = false;
        float minTimeBetweenChatterVO = 10;
        float maxTimeBetweenChatterVO = 20;
    };

    std::string attachmentCategory;
    // The higher one keeps the seat.
    int priority = 0;
    Ref<ModelRenderer> model;
    std::vector<Ref<Object>> equipmentNodes;
    Ref<Object> scarfNode;
    // What the rider is once he has fallen off. Without it he can't fall off in place of the hero.
    Ref<Object> detachedPrefab;
    // For riders whom the hero can ride when he has lost what carried them both.
    Ref<InteractionTrigger> interactionTrigger;
    bool isPlayer = false;
    // Seconds until the rider leaves by himself; off unless above 0.
    float autoDetachDelay = -1;
    Ref<Object> detachEffectPrefab;
    ModelMesh::ModelEvent detachModelEvent{"detach"};
    AttachmentVOSettings voSettings;

    VOSource* VO() const;
    void SendVOEvent(VOEvent ev, VOSource* target = nullptr);
    void SpawnDetachedPrefab(const Transform& transform, bool spawnEffect);

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    void DrawChatterTime();
    float m_chatterVOTimer = 0;
};

// A part of a rider that is told the message of the node when he takes his seat there.
struct AttachMessageReceiver {
    virtual void OnAttachMessage(const std::string& message) = 0;

protected:
    ~AttachMessageReceiver() = default;
};

class AttachNode : public Component {
    COMPONENT(AttachNode, Component)
public:
    ModifiableBool locked = false;
    // Without any nobody can sit here.
    std::vector<std::string> allowedCategories;
    std::vector<ModelMesh::InitialBoolean> initialBooleans;
    Ref<Attachment> initialAttachment;
    // The node can be used only while this is attached to its model.
    Ref<ModelExternalNode> modelNode;
    bool disableEquipment = false;
    bool disableScarf = false;
    std::string broadcastMessage;

    bool IsAvailable() const;
    bool CanAttach(const Attachment& attachment) const;
    // A new instance of the template.
    void Attach(Attachment& attachment);
    // Gives the template back; null when nobody was there.
    Attachment* Detach();
    Attachment* GetAttachment() const { return m_attachment; }

protected:
    void OnEnabled() override;
    void OnDisabled() override { Detach(); }

private:
    void AutoDetach() { Detach(); }

    Ref<Attachment> m_attachmentPrefab;
    Ref<Attachment> m_attachment;
};

// Nodes of which one is taken at a time.
struct AttachmentSeat {
    RECORD(AttachmentSeat)
    std::string name;
    std::vector<Ref<AttachNode>> nodes;
};

} // namespace vantrel
