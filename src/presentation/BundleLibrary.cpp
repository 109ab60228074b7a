#include "presentation/BundleLibrary.h"

#include "engine/content/Fields.h"

namespace vantrel {

FIELDS(BundleAsset_AudioClip, obj, linkedSounds)
FIELDS(BundleAsset_ModelMesh, obj, linkedModels)
FIELDS(BundleAsset_Texture, obj, linkedMaterials)
FIELDS(BundleLibrary, version, audioClips, modelMeshes, textures)

template <class Slots, class Slot, class Value>
static void Fill(const Slots& slots, Slot slot, const Value& value)
{
    for (const auto& one : slots)
        if (one)
            (*one).*slot = value;
}

void BundleAsset_AudioClip::Link(bool linked) const
{
    Fill(linkedSounds, &Sound::clip, linked ? obj : Ref<AudioClip>());
}
void BundleAsset_ModelMesh::Link(bool linked) const
{
    Fill(linkedModels, &Model::mesh, linked ? obj : Ref<ModelMesh>());
}
void BundleAsset_Texture::Link(bool linked) const
{
    Fill(linkedMaterials, &Material::texture, linked ? obj : Ref<Texture>());
}

void BundleLibrary::LinkAll(bool linked) const
{
    for (const auto& one : audioClips)
        one.Link(linked);
    for (const auto& one : modelMeshes)
        one.Link(linked);
    for (const auto& one : textures)
        one.Link(linked);
}

} // namespace vantrel
