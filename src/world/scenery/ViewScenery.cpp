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

void ViewPlane::Fit(float nearDepth, float farDepth, float height)
{
    bool isNewNear = near.Measure(nearDepth), isNewFar = far.Measure(farDepth);
    if (!isNewNear && !isNewFar)
        return;
    mesh.isLit = true;
    // Matches shift the picture to the side, to make room for their dares.
    constexpr float margin = 1.3f;
    mesh.Write(std::array{
        StripPoint{{-margin * float(near.left), height, nearDepth}, {-margin * float(far.left), height, farDepth}, {}},
        StripPoint{{margin * float(near.right), height, nearDepth}, {margin * float(far.right), height, farDepth}, {}},
    });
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
