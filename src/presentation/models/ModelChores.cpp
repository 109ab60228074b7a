#include "presentation/models/ModelChores.h"

#include "engine/content/Fields.h"
#include "engine/figures/Skin.h"
#include "engine/object/Object.h"
#include "engine/system/Log.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

FIELDS(StopAnimating, model)
FIELDS(SkinnedMeshTransfer, renderers, newRoot)

void StopAnimating::Stop()
{
    if (model)
        model->StopAnimating();
}

// The bone at the same path below the new root, whatever the roots are called.
Transform* SkinnedMeshTransfer::Counterpart(const Transform* bone) const
{
    if (!bone)
        return nullptr;
    std::string path = bone->GetObject().Name();
    for (const Transform* above = bone->Parent(); above && above->Parent(); above = above->Parent())
        path = Concat(above->GetObject().Name(), "/", path);
    Transform* found = newRoot->Find(path);
    if (!found)
        Log::Error("*Err: TransferBone could not transfer bone '", path, "' to new root '", newRoot->GetObject().Name(),
                   "'");
    return found;
}

void SkinnedMeshTransfer::OnStarted()
{
    if (!newRoot)
        return;
    for (const Ref<Skin>& skin : renderers) {
        if (!skin)
            continue;
        for (Ref<Transform>& bone : skin->bones)
            bone = Counterpart(bone);
        skin->rootBone = Counterpart(skin->rootBone);
    }
}

} // namespace vantrel
