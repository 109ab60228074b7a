// What a content bundle brings, and into which slots of the game it goes.
#pragma once

#include "core/AssetManager.h"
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

class BundleLibrary : public Asset {
    ASSET(BundleLibrary, Asset)
public:
    int version = 0;
    std::vector<BundleAsset_AudioClip> audioClips;
    std::vector<BundleAsset_ModelMesh> modelMeshes;
    std::vector<BundleAsset_Texture> textures;

    void LinkAll() const { LinkAll(true); }
    void UnlinkAll() const { LinkAll(false); }

private:
    void LinkAll(bool linked) const;
};

// Named by those who need its library; loaded only while somebody does.
class Bundle : public Asset {
    ASSET(Bundle, Asset)
public:
    AssetReference library;
};

} // namespace vantrel
