#include "world/scenery/ViewScenery.h"

#include "core/TransformUtils.h"
#include "engine/picture/Renderer.h"
#include "presentation/camera/MainCamera.h"

namespace vantrel {

bool ViewWidth::Measure(float depth)
{
    ViewWidth last = *this;
    MainCamera::Instance()->GetMaximumWorldWidth(depth, left, right);
    return left != last.left || right != last.right;
}

bool ViewPlane::Fit(float nearDepth, float farDepth, float height)
{
    bool isNewNear = near.Measure(nearDepth), isNewFar = far.Measure(farDepth);
    if (!isNewNear && !isNewFar)
        return false;
    mesh.isLit = true;
    mesh.Write(std::array{
        StripPoint{{-Margin * float(near.left), height, nearDepth}, {-Margin * float(far.left), height, farDepth}, {}},
        StripPoint{{Margin * float(near.right), height, nearDepth}, {Margin * float(far.right), height, farDepth}, {}},
    });
    return true;
}

MeshRenderer& ShowMesh(const Component& owner, std::string_view name, Mesh& mesh, Material* material)
{
    Object& child = TransformUtils::CreateChild(name, &owner.GetTransform()).GetObject();
    child.SetLayer(owner.GetObject().Layer());
    auto& renderer = child.AddComponent<MeshRenderer>();
    renderer.mesh = &mesh;
    renderer.SetSharedMaterial(material);
    return renderer;
}

} // namespace vantrel
