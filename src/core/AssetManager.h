// Templates and pictures that load when somebody needs them, once for all who ask.
#pragma once

#include "core/AssetReference.h"
#include "core/Singleton.h"
#include "engine/content/Content.h"
#include "engine/picture/Renderer.h"

namespace engine {
class TextureWidget;
}

namespace vantrel {

class Bundle;

// One loaded template, shared by all its owners.
template <class T>
class GameObjectAsset {
public:
    using LoadedCallback = Delegate<void(GameObjectAsset*)>;

    explicit GameObjectAsset(AssetReference reference) : AssetRef(std::move(reference)) {}

    AssetReference AssetRef;
    // Null until it is loaded, and after the last owner has let go.
    Ref<T> Prefab;

    const std::string& AssetGUID() const { return AssetRef.AssetGUID; }
    bool IsLoaded() const { return Prefab != nullptr; }
    bool IsNotReferencing(const AssetReference& other) const { return !(AssetRef == other); }
};

class AssetManager : public Singleton<AssetManager> {
    COMPONENT(AssetManager, Singleton<AssetManager>)
public:
    static bool IsInstantiated() { return Instance() != nullptr; }

    // The callback comes once: at once for what is there, with a handle that isn't loaded when it fails, and with null
    // when there is nothing to load.
    template <class T>
    static GameObjectAsset<T>* LoadAssetAsync(const AssetReference& reference,
                                              typename GameObjectAsset<T>::LoadedCallback onLoaded = {});
    // To let go before the asset is there, pass the callback of the load, too: then it isn't called any more.
    template <class T>
    static void ReleaseAsset(GameObjectAsset<T>* asset,
                             const typename GameObjectAsset<T>::LoadedCallback& onLoaded = {});

    // Always null: nothing is loaded by name without waiting. So there is nothing to give back, either.
    template <class T>
    static T* LoadAsset(const std::string&)
    {
        return nullptr;
    }
    template <class T>
    static void UnloadAsset(T*)
    {}

    // For inspection only, as by DumpReferencedAssets: assets of bundles, by type and name.
    struct ReferencedAsset {
        std::string assetName;
        Ref<Thing> asset;
        int refCount;
        Ref<Bundle> bundleReference;
    };
    struct ReferencedAssetLibrary {
        std::string typeName;
        std::vector<ReferencedAsset> referencedAssets;
    };
    // Where the name is known already, only its count grows.
    template <class T>
    static void AddBundleAsset(const std::string& assetName, T* asset, Bundle* bundleReference, int initialRefCount)
    {
        Add(GetReferencedAssetsForType<T>(), {assetName, asset, initialRefCount, bundleReference});
    }
    template <class T>
    static std::vector<ReferencedAsset>& GetReferencedAssetsForType()
    {
        return AssetsOfType(T::StaticType().Name());
    }
    // Into the log.
    static void DumpReferencedAssets();

private:
    static void Add(std::vector<ReferencedAsset>& assets, const ReferencedAsset& added);
    static std::vector<ReferencedAsset>& AssetsOfType(std::string_view typeName);

    std::vector<ReferencedAssetLibrary> m_referencedAssetLibraries;

    template <class T>
    struct GameObjectLoader {
        GameObjectAsset<T> asset;
        std::vector<typename GameObjectAsset<T>::LoadedCallback> onLoaded = {};
        // The callbacks that are being called just now. One whose turn is still to come can be taken out.
        std::vector<typename GameObjectAsset<T>::LoadedCallback> answering = {};
        Loading<T> op = {};
        int refCount = 0;

        void Finish();
    };
    template <class T>
    static std::vector<std::shared_ptr<GameObjectLoader<T>>>& Loaders()
    {
        static PerGame<std::vector<std::shared_ptr<GameObjectLoader<T>>>> loaders;
        return *loaders;
    }

    // What one owner throws doesn't keep the others from their answer.
    template <class T>
    static void Answer(const typename GameObjectAsset<T>::LoadedCallback& callback, GameObjectAsset<T>* asset)
    {
        try {
            callback(asset);
        } catch (...) {
            LogException("an owner of a template", std::current_exception());
        }
    }
};

// Shows a picture by its address while it is enabled, on a widget or in a renderer's material. Invisible until it is
// there.
class TextureResourceLoader : public Component {
    COMPONENT(TextureResourceLoader, Component)
public:
    Ref<Object> target;
    std::string defaultTextureName;
    bool autoLoadDefault = false;
    int materialIndex = 0;

    const std::string& TextureName() const { return m_targetTextureName; }
    void SetTextureName(const std::string& name);
    bool IsLoaded() const { return m_loadedTexture || m_targetTextureName.empty(); }
    Material* GetMaterial() const { return m_material; }

protected:
    void OnCreated() override { Init(); }
    void OnEnabled() override;
    void OnFrame() override { Load(); }
    void OnDisabled() override { Unload(); }

private:
    void Init();
    void Load();
    void Unload();
    Routine LoadRoutine();
    void SetTexture(Texture* texture);
    void SetAlpha(float alpha);

    Ref<TextureWidget> m_uiTexture;
    Ref<Material> m_material;
    bool m_initialised = false;
    std::string m_targetTextureName;
    std::string m_loadedTextureName;
    Ref<Texture> m_loadedTexture;
    Loading<Texture> m_loadOp;
    int m_loadNumber = 0;
};

template <class T>
void AssetManager::GameObjectLoader<T>::Finish()
{
    if (!op.IsDone())
        return;
    asset.Prefab = op.Result();
    // A failure may be tried again.
    if (!asset.IsLoaded())
        op.Release();
    answering = std::exchange(onLoaded, {});
    for (size_t i = 0; i < answering.size(); i++)
        if (auto callback = std::exchange(answering[i], {}))
            AssetManager::Answer(callback, &asset);
}

template <class T>
GameObjectAsset<T>* AssetManager::LoadAssetAsync(const AssetReference& reference,
                                                 typename GameObjectAsset<T>::LoadedCallback onLoaded)
{
    if (!IsInstantiated() || !reference.IsValid()) {
        if (onLoaded)
            onLoaded(nullptr);
        return nullptr;
    }
    auto& loaders = Loaders<T>();
    auto found =
        std::find_if(loaders.begin(), loaders.end(), [&](auto& loader) { return loader->asset.AssetRef == reference; });
    std::shared_ptr<GameObjectLoader<T>> loader =
        found != loaders.end() ? *found : loaders.emplace_back(new GameObjectLoader<T>{GameObjectAsset<T>(reference)});
    loader->refCount++;
    if (loader->asset.IsLoaded()) {
        if (onLoaded)
            onLoaded(&loader->asset);
        return &loader->asset;
    }
    if (onLoaded)
        loader->onLoaded.push_back(std::move(onLoaded));
    if (!loader->op.IsValid()) {
        loader->op = Content::LoadLater<T>(reference.AssetGUID);
        std::weak_ptr<GameObjectLoader<T>> waiting = loader;
        loader->op.OnDone([waiting] {
            if (auto ready = waiting.lock())
                ready->Finish();
        });
    }
    return &loader->asset;
}

template <class T>
void AssetManager::ReleaseAsset(GameObjectAsset<T>* asset, const typename GameObjectAsset<T>::LoadedCallback& onLoaded)
{
    for (auto& loader : Loaders<T>()) {
        if (&loader->asset != asset || loader->refCount < 1)
            continue;
        for (auto* waiting : {&loader->answering, &loader->onLoaded})
            if (auto own = std::find(waiting->begin(), waiting->end(), onLoaded); onLoaded && own != waiting->end()) {
                *own = {};
                break;
            }
        if (--loader->refCount == 0) {
            loader->asset.Prefab = nullptr;
            loader->op.Release();
        }
        return;
    }
}

} // namespace vantrel
