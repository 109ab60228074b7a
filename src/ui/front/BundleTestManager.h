// For developers: switches bundles on and off by hand, and tries things that need them. See content/demo/Bundles.
#pragma once

#include "core/AssetManager.h"

namespace engine {
class Label;
class ScrollView;
} // namespace engine

namespace vantrel {

class Bundle;
class GUIButton;
class SpawnParams;

// The template with which the developer tries whether its bundles are there.
class BundleTestPrefab : public Component {
    COMPONENT(BundleTestPrefab, Component)
public:
    Ref<SpawnParams> spawnParams;
};

class BundleTestManager : public Component {
    COMPONENT(BundleTestManager, Component)
public:
    static constexpr int Columns = 4;

    Ref<GUIButton> buttonPrefab;
    // Over the upper half of the picture.
    Ref<ScrollView> list;
    // Below it.
    Ref<Object> actions;
    AssetReference testPrefab;

protected:
    void OnStarted() override;
    void OnFrame() override;

private:
    struct Row {
        Ref<Bundle> bundle;
        Ref<Label> label;
    };
    struct Action {
        Ref<GUIButton> button;
        bool (BundleTestManager::*makesSense)() const;
    };

    GUIButton& AddButton(Object& parent, size_t place, const std::string& text);
    void AddAction(const char* text, void (BundleTestManager::*act)(), bool (BundleTestManager::*makesSense)() const);

    void Load();
    void Forget();
    void Create();
    void Spawn();
    void DestroyInstance();
    void DestroySpawned();
    bool CanLoad() const { return !m_testPrefab; }
    bool CanForget() const { return m_testPrefab != nullptr; }
    bool CanCreate() const { return m_testPrefab && !m_testInstance; }
    bool CanSpawn() const { return m_testPrefab && !m_testObject; }
    bool HasInstance() const { return m_testInstance != nullptr; }
    bool HasSpawned() const { return m_testObject != nullptr; }

    std::vector<Row> m_rows;
    std::vector<Action> m_actions;
    Ref<BundleTestPrefab> m_testPrefab;
    Ref<BundleTestPrefab> m_testInstance;
    Ref<Object> m_testObject;
};

} // namespace vantrel
