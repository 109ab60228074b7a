// What a content bundle brings, and which sounds, models and materials get it while the bundle is loaded.
#pragma once

#include "core/BundleManager.h"
#include "engine/content/Unused.h"
#include "presentation/audio/Sound.h"
#include "presentation/models/Model.h"

namespace vantrel {

struct BundleAsset_AudioClip {
    RECORD(BundleAsset_AudioClip)
    Ref<AudioClip> obj;
    std::vector<Ref<Sound>> linkedSounds;
    void Link(bool linked) const;
};

struct BundleAsset_ModelMesh {
    RECORD(BundleAsset_ModelMesh)
    Ref<ModelMesh> obj;
    std::vector<Ref<Model>> linkedModels;
    void Link(bool linked) const;
};

struct BundleAsset_Texture {
    RECORD(BundleAsset_Texture)
    Ref<Texture> obj;
    std::vector<Ref<Material>> linkedMaterials;
    void Link(bool linked) const;
};

class BundleLibrary : public BundleContents {
    ASSET(BundleLibrary, BundleContents)
public:
    Unused<int> version;
    std::vector<BundleAsset_AudioClip> audioClips;
    std::vector<BundleAsset_ModelMesh> modelMeshes;
    std::vector<BundleAsset_Texture> textures;

    void LinkAll() const override { LinkAll(true); }
    void UnlinkAll() const override { LinkAll(false); }

private:
    void LinkAll(bool linked) const;
};

} // namespace vantrel
