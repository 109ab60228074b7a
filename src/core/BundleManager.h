// Loads the content bundles that somebody refers to, and lets go of the others.
//
// Where two bundles fill the same slot, the one that was referred to last wins. Changes within a scope act together
// when it ends, so that a bundle that moves from one owner to another stays loaded.
#pragma once

#include "core/AssetManager.h"
#include "core/Singleton.h"

namespace vantrel {

// What a bundle brings. It knows the slots of the game into which that goes.
class BundleContents : public Asset {
    ASSET(BundleContents, Asset)
public:
    virtual void LinkAll() const {}
    virtual void UnlinkAll() const {}
};

// What missions, items and others refer to. Its library, a BundleContents, is loaded only while somebody does.
class Bundle : public Asset {
    ASSET(Bundle, Asset)
public:
    AssetReference library;
};

class BundleReference : public std::enable_shared_from_this<BundleReference> {
public:
    static std::shared_ptr<BundleReference> Create(Bundle* bundle)
    {
        auto reference = std::make_shared<BundleReference>();
        reference->m_bundle = bundle;
        return reference;
    }

    Bundle* GetBundle() const { return m_bundle; }
    bool IsReferenced() const { return !m_references.empty(); }
    bool IsLoaded() const { return m_loadedLibrary != nullptr; }
    bool IsLoading() const { return IsReferenced() && !IsLoaded() && !m_hasFailed; }
    bool HasReference(std::string_view name) const;
    void AddReference(std::string_view name);
    void RemoveReference(std::string_view name);
    void Load();
    bool Unload();
    void LinkAll() const;

private:
    void FinishLoad();

    Ref<Bundle> m_bundle;
    std::vector<std::string> m_references;
    Loading<BundleContents> m_loadOp;
    Ref<BundleContents> m_loadedLibrary;
    // Counts as finished, so that nobody waits for it; the next reference tries again.
    bool m_hasFailed = false;
};

using BundleList = std::vector<Ref<Bundle>>;

class BundleManager : public Singleton<BundleManager> {
    COMPONENT(BundleManager, Singleton<BundleManager>)
public:
    BundleList bundles;

    void AddReference(const BundleList& list, std::string_view objName);
    void RemoveReference(const BundleList& list, std::string_view objName);
    void BeginReferenceScope(const std::string& scopeName);
    void EndReferenceScope(const std::string& scopeName);
    // Fills the slots of these bundles once more, so that they win over all others.
    void ForceLink(const BundleList& list);
    bool IsLoaded(const BundleList& list) const;
    bool IsCached(const BundleList& list) const;
    bool IsLoading() const;
    BundleReference* FindBundle(const Bundle* bundle) const;

protected:
    void OnCreated() override;

private:
    void MoveToEnd(BundleReference* reference);
    void UpdateReferences();

    // In the order in which they fill their slots: the last one wins.
    std::vector<std::shared_ptr<BundleReference>> m_bundleReferences;
    std::vector<std::string> m_referenceScopes;
};

// Changes to references act together when it ends.
class ReferenceScope {
public:
    explicit ReferenceScope(const std::string& name) : m_manager(BundleManager::Instance()), m_name(name)
    {
        if (m_manager)
            m_manager->BeginReferenceScope(m_name);
    }
    ~ReferenceScope()
    {
        if (m_manager)
            m_manager->EndReferenceScope(m_name);
    }
    ReferenceScope(const ReferenceScope&) = delete;
    ReferenceScope& operator=(const ReferenceScope&) = delete;

private:
    Ref<BundleManager> m_manager;
    std::string m_name;
};

} // namespace vantrel
