#include "core/BundleManager.h"

#include "engine/content/Fields.h"
#include "engine/system/Lists.h"

namespace vantrel {

FIELDS(BundleContents)
FIELDS(Bundle, library)
FIELDS(BundleManager, bundles)

bool BundleReference::HasReference(std::string_view name) const { return Contains(m_references, name); }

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
    m_loadOp = Content::LoadLater<BundleContents>(m_bundle->library.AssetGUID);
    std::weak_ptr<BundleReference> self = weak_from_this();
    m_loadOp.OnDone([self] {
        if (auto reference = self.lock())
            reference->FinishLoad();
    });
}

void BundleReference::FinishLoad()
{
    // Nobody needs the bundle any more: it must not fill slots that belong to others by now.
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
    if (!Contains(m_referenceScopes, scopeName))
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
    // Another bundle may fill the same slots as the one that has just cleared them.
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

} // namespace vantrel
