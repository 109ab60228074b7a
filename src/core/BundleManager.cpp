#include "core/BundleManager.h"
#include "core/WorldEvents.h"

#include "core/DataUtils.h"
#include "engine/content/Fields.h"
#include "missions/ItemManager.h"

namespace vantrel {

FIELDS(BundleAsset_AudioClip, obj, linkedSounds)
FIELDS(BundleAsset_ModelMesh, obj, linkedModels)
FIELDS(BundleAsset_Texture, obj, linkedMaterials)
FIELDS(BundleLibrary, version, audioClips, modelMeshes, textures)
FIELDS(Bundle, library)
FIELDS(BundleManager, bundles)
FIELDS(BundleOverrideManager::BundleSet, onlineFlag, bundles)
FIELDS(BundleOverrideManager, bundleSets)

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

bool BundleReference::HasReference(std::string_view name) const
{
    return std::find(m_references.begin(), m_references.end(), name) != m_references.end();
}

void BundleReference::AddReference(std::string_view name)
{
    if (!HasReference(name))
        m_references.emplace_back(name);
    m_hasFailed = false;
}

void BundleReference::RemoveReference(std::string_view name) { std::erase(m_references, name); }

void BundleReference::Load()
{
    if (!IsReferenced() || IsLoaded() || m_loadOp.IsValid() || m_hasFailed)
        return;
    m_loadOp = Content::LoadLater<BundleLibrary>(m_bundle->library.AssetGUID);
    std::weak_ptr<BundleReference> self = weak_from_this();
    m_loadOp.OnDone([self] {
        if (auto reference = self.lock())
            reference->FinishLoad();
    });
}

void BundleReference::FinishLoad()
{
    // Let go of before it came, it must not fill slots that belong to others by now.
    if (!IsReferenced() || !m_loadOp.IsDone())
        return m_loadOp.Release();
    m_loadedLibrary = m_loadOp.Result();
    m_hasFailed = !m_loadedLibrary;
    if (m_hasFailed) {
        Content::Complain(
            Concat("The bundle ", m_bundle->Address(), " has no library at \"", m_bundle->library.AssetGUID, "\""));
        m_loadOp.Release();
    }
    LinkAll();
}

void BundleReference::LinkAll() const
{
    if (m_loadedLibrary)
        m_loadedLibrary->LinkAll();
}

bool BundleReference::Unload()
{
    if (IsReferenced() || !IsLoaded())
        return false;
    m_loadedLibrary->UnlinkAll();
    m_loadedLibrary = nullptr;
    m_loadOp.Release();
    return true;
}

void BundleManager::OnCreated()
{
    Super::OnCreated();
    for (const Ref<Bundle>& bundle : bundles)
        if (bundle)
            m_bundleReferences.push_back(BundleReference::Create(bundle));
}

BundleReference* BundleManager::FindBundle(const Bundle* bundle) const
{
    for (const auto& reference : m_bundleReferences)
        if (reference->GetBundle() == bundle)
            return reference.get();
    return nullptr;
}

void BundleManager::MoveToEnd(BundleReference* reference)
{
    auto found = std::find_if(m_bundleReferences.begin(), m_bundleReferences.end(),
                              [&](auto& one) { return one.get() == reference; });
    std::rotate(found, found + 1, m_bundleReferences.end());
}

void BundleManager::AddReference(const BundleList& list, std::string_view objName)
{
    for (const Ref<Bundle>& bundle : list)
        if (BundleReference* reference = FindBundle(bundle)) {
            reference->AddReference(objName);
            MoveToEnd(reference);
        }
    if (m_referenceScopes.empty())
        UpdateReferences();
}

void BundleManager::RemoveReference(const BundleList& list, std::string_view objName)
{
    for (const Ref<Bundle>& bundle : list)
        if (BundleReference* reference = FindBundle(bundle))
            reference->RemoveReference(objName);
    if (m_referenceScopes.empty())
        UpdateReferences();
}

void BundleManager::BeginReferenceScope(const std::string& scopeName)
{
    if (!ListUtils::Contains(m_referenceScopes, scopeName))
        m_referenceScopes.push_back(scopeName);
}

void BundleManager::EndReferenceScope(const std::string& scopeName)
{
    bool isNewest = !m_referenceScopes.empty() && m_referenceScopes.back() == scopeName;
    std::erase(m_referenceScopes, scopeName);
    if (isNewest)
        UpdateReferences();
}

void BundleManager::UpdateReferences()
{
    bool hasUnloaded = false;
    for (auto& reference : m_bundleReferences)
        hasUnloaded |= reference->Unload();
    // Slots that were cleared go to whoever else fills them.
    if (hasUnloaded)
        for (auto& reference : m_bundleReferences)
            reference->LinkAll();
    for (size_t i = 0; i < m_bundleReferences.size(); i++)
        m_bundleReferences[i]->Load();
}

void BundleManager::ForceLink(const BundleList& list)
{
    for (const Ref<Bundle>& bundle : list)
        if (BundleReference* reference = FindBundle(bundle)) {
            reference->LinkAll();
            MoveToEnd(reference);
        }
}

bool BundleManager::IsLoaded(const BundleList& list) const
{
    return std::all_of(list.begin(), list.end(), [this](const Ref<Bundle>& bundle) {
        BundleReference* reference = FindBundle(bundle);
        return reference && reference->IsLoaded();
    });
}

bool BundleManager::IsCached(const BundleList& list) const
{
    return std::all_of(list.begin(), list.end(), [this](const Ref<Bundle>& bundle) { return FindBundle(bundle); });
}

bool BundleManager::IsLoading() const
{
    return std::any_of(m_bundleReferences.begin(), m_bundleReferences.end(),
                       [](auto& one) { return one->IsLoading(); });
}

void BundleOverrideManager::OnStarted()
{
    ListenForLife(ItemManager::FlagsChanged, &BundleOverrideManager::ApplyFlags);
    ListenForLife(WorldEvents::Loaded, &BundleOverrideManager::OnLocationLoaded);
    ApplyFlags();
}

void BundleOverrideManager::ApplyFlags()
{
    BundleManager* manager = BundleManager::Instance();
    if (!manager)
        return;
    manager->BeginReferenceScope(Name());
    manager->RemoveReference(m_bundles, Name());
    m_bundles.clear();
    for (const BundleSet& set : bundleSets)
        if (ItemManager::IsFlagActive(set.onlineFlag))
            ListUtils::AddRangeUnique(m_bundles, set.bundles);
    manager->AddReference(m_bundles, Name());
    manager->EndReferenceScope(Name());
}

void BundleOverrideManager::OnLocationLoaded()
{
    if (BundleManager* manager = BundleManager::Instance())
        manager->ForceLink(m_bundles);
}

void BundleOverrideManager::OnDestroyed()
{
    if (BundleManager* manager = BundleManager::Instance())
        manager->RemoveReference(m_bundles, Name());
    Singleton::OnDestroyed();
}

} // namespace vantrel
