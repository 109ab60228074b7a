#include "presentation/models/BackpackNode.h"

#include "engine/content/Fields.h"
#include "engine/object/Object.h"
#include "engine/picture/Renderer.h"

namespace vantrel {

FIELDS(BackpackNode)

void BackpackNode::OnDisabled()
{
    SetOccupied(false);
    if (Instance() == this)
        s_instance = nullptr;
}

void BackpackNode::SetOccupied(bool isOccupied)
{
    const Object* back = GetObject().Parent();
    if (auto* worn = back ? back->GetComponent<MeshRenderer>() : nullptr)
        worn->SetEnabled(!isOccupied);
}

} // namespace vantrel
