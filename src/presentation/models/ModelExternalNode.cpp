#include "presentation/models/ModelExternalNode.h"

#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"

namespace vantrel {

FIELDS(ModelExternalNode, model, nodeName, warnIfNotFound, overrideScale)

void ModelExternalNode::OnCreated()
{
    if (!model)
        return;
    ListenForLife(model->PreMeshChange, &ModelExternalNode::OnPreMeshChange);
    ListenForLife(model->PostMeshChange, &ModelExternalNode::AttachToModel);
    AttachToModel();
}

void ModelExternalNode::OnFrame()
{
    if (model && !m_isAttached)
        AttachToModel();
}

void ModelExternalNode::AttachToModel()
{
    Transform* node = model->FindNode(nodeName, true);
    m_isAttached = node;
    if (node) {
        GetTransform().SetParent(node, false);
        GetTransform().SetPosition({});
        GetTransform().SetRotation({});
        if (!overrideScale)
            GetTransform().SetScale(1);
    } else if (model->Mesh() && warnIfNotFound) {
        Log::Warning("Couldn't find attach node: ", nodeName,
                     " on model: ", TransformUtils::GetPath(model->GetTransform()));
    }
}

// What still hangs on the old mesh is destroyed with it.
void ModelExternalNode::OnPreMeshChange() { GetTransform().SetParent(nullptr); }

} // namespace vantrel
