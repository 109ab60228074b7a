#include "core/AssetManager.h"

#include "engine/content/Background.h"
#include "engine/content/Fields.h"
#include "engine/gui/Pictures.h"
#include "engine/system/Log.h"

namespace vantrel {

FIELDS(AssetManager)
FIELDS(TextureResourceLoader, target, defaultTextureName, autoLoadDefault, materialIndex)

static const LaterKind s_later{KindOf<AssetReference>()};

bool AssetReference::FromText(std::string_view text, AssetReference& reference)
{
    reference.AssetGUID = text;
    return text.empty() || Content::Exists(text);
}

std::vector<AssetManager::ReferencedAsset>& AssetManager::AssetsOfType(std::string_view typeName)
{
    auto& libraries = Instance()->m_referencedAssetLibraries;
    auto found = std::find_if(libraries.begin(), libraries.end(),
                              [&](const ReferencedAssetLibrary& one) { return one.typeName == typeName; });
    if (found == libraries.end())
        found = libraries.insert(found, {std::string(typeName), {}});
    return found->referencedAssets;
}

void AssetManager::Add(std::vector<ReferencedAsset>& assets, const ReferencedAsset& added)
{
    auto found = std::find_if(assets.begin(), assets.end(),
                              [&](const ReferencedAsset& one) { return one.assetName == added.assetName; });
    if (found == assets.end()) {
        assets.push_back(added);
        return;
    }
    found->bundleReference = added.bundleReference;
    found->refCount += added.refCount;
}

void AssetManager::DumpReferencedAssets()
{
    for (const ReferencedAssetLibrary& library : Instance()->m_referencedAssetLibraries)
        for (const ReferencedAsset& one : library.referencedAssets)
            Log::Info(library.typeName, " ", one.assetName, ": ", one.refCount);
}

void TextureResourceLoader::Init()
{
    if (std::exchange(m_initialised, true))
        return;
    if (!target)
        target = &GetObject();
    m_uiTexture = target->GetComponent<TextureWidget>();
    auto* renderer = target->GetComponent<Renderer>();
    if (renderer && renderer->MaterialCount() > 0)
        m_material =
            &renderer->OwnMaterial(std::min(renderer->MaterialCount() - 1, size_t(std::max(materialIndex, 0))));
}

void TextureResourceLoader::OnEnabled()
{
    if (autoLoadDefault && m_targetTextureName.empty())
        m_targetTextureName = defaultTextureName;
}

void TextureResourceLoader::SetTextureName(const std::string& name)
{
    if (m_targetTextureName == name)
        return;
    m_targetTextureName = name;
    if (GetObject().IsActiveInHierarchy())
        Load();
}

void TextureResourceLoader::SetTexture(Texture* texture)
{
    if (m_uiTexture)
        m_uiTexture->SetTexture(texture);
    if (m_material)
        m_material->texture = texture;
}

void TextureResourceLoader::SetAlpha(float alpha)
{
    if (m_uiTexture)
        m_uiTexture->SetColor(Color(1, 1, 1, alpha));
    if (m_material)
        m_material->color = Color(1, 1, 1, alpha);
}

void TextureResourceLoader::Load()
{
    if (m_loadedTextureName == m_targetTextureName)
        return;
    Unload();
    if (m_targetTextureName.empty() || !AssetManager::IsInstantiated())
        return;
    Init();
    StartRoutine(LoadRoutine());
}

Routine TextureResourceLoader::LoadRoutine()
{
    int number = m_loadNumber;
    SetAlpha(0);
    m_loadedTextureName = m_targetTextureName;
    m_loadOp = Content::LoadLater<Texture>(m_targetTextureName);
    co_await m_loadOp;
    // Another picture may have been asked for while this one loaded.
    if (number != m_loadNumber)
        co_return;
    m_loadedTexture = m_loadOp.Result();
    if (!m_loadedTexture)
        co_return;
    SetTexture(m_loadedTexture);
    SetAlpha(1);
}

void TextureResourceLoader::Unload()
{
    m_loadNumber++;
    SetTexture(nullptr);
    m_loadedTextureName.clear();
    m_loadedTexture = nullptr;
    m_loadOp.Release();
}

} // namespace vantrel
