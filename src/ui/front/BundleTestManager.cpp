#include "ui/front/BundleTestManager.h"

#include "core/BundleManager.h"
#include "core/GUIUtils.h"
#include "core/Pool.h"
#include "engine/content/Fields.h"
#include "ui/core/GUIButton.h"
#include "world/SpawnParams.h"

namespace vantrel {

FIELDS(BundleTestPrefab, spawnParams)
FIELDS(BundleTestManager, buttonPrefab, list, actions, testPrefab)

constexpr int Margin = 20;

void BundleTestManager::OnStarted()
{
    const BundleManager& manager = *BundleManager::Instance();
    for (size_t i = 0; i < manager.bundles.size(); i++) {
        Ref<Bundle> bundle = manager.bundles[i];
        std::string name = bundle->Address();
        GUIButton& button = AddButton(list->GetObject(), i, name.substr(name.rfind('/') + 1));
        m_rows.push_back({bundle, button.GetComponentInChildren<Label>()});
        // Only notes the wish. The bundle is loaded or dropped with the next change that goes through the manager.
        ListenForLife(button.Clicked, [this, bundle](GUIButton&) {
            BundleReference* reference = BundleManager::Instance()->FindBundle(bundle);
            if (reference->HasReference(Name()))
                reference->RemoveReference(Name());
            else
                reference->AddReference(Name());
        });
    }
    list->ResetPosition();
    AddAction("Load", &BundleTestManager::Load, &BundleTestManager::CanLoad);
    AddAction("Forget", &BundleTestManager::Forget, &BundleTestManager::CanForget);
    AddAction("Instantiate", &BundleTestManager::Create, &BundleTestManager::CanCreate);
    AddAction("Spawn", &BundleTestManager::Spawn, &BundleTestManager::CanSpawn);
    AddAction("Destroy the instance", &BundleTestManager::DestroyInstance, &BundleTestManager::HasInstance);
    AddAction("Destroy what was spawned", &BundleTestManager::DestroySpawned, &BundleTestManager::HasSpawned);
}

GUIButton& BundleTestManager::AddButton(Object& parent, size_t place, const std::string& text)
{
    int screen = GUIUtils::UIWidth();
    int width = (screen - Margin) / Columns, height = screen / 20;
    GUIButton& button = *Instantiate(buttonPrefab.Get(), &parent);
    button.sprite->SetSize(width, height);
    button.GetTransform().SetPosition({(float(place % Columns) - (Columns - 1) / 2.0f) * float(width),
                                       -(float(place / Columns) + 0.5f) * float(height), 0});
    auto* label = button.GetComponentInChildren<Label>();
    label->SetSize(width - 2 * Margin, height - Margin);
    label->SetText(text);
    return button;
}

void BundleTestManager::AddAction(const char* text, void (BundleTestManager::*act)(),
                                  bool (BundleTestManager::*makesSense)() const)
{
    GUIButton& button = AddButton(*actions, m_actions.size(), text);
    m_actions.push_back({&button, makesSense});
    ListenForLife(button.Clicked, [this, act](GUIButton&) { (this->*act)(); });
}

void BundleTestManager::OnFrame()
{
    for (const Row& row : m_rows) {
        BundleReference* reference = BundleManager::Instance()->FindBundle(row.bundle);
        row.label->SetColor(reference->HasReference(Name()) ? Color(0.4f, 1, 0.4f) : Color(1, 0.4f, 0.4f));
    }
    for (const Action& action : m_actions)
        action.button->GetObject().SetActive((this->*action.makesSense)());
}

void BundleTestManager::Load()
{
    m_testPrefab = Content::Load<BundleTestPrefab>(testPrefab.AssetGUID);
    // Names no bundle, but makes the manager load those that were switched on.
    BundleManager::Instance()->AddReference({}, Name());
}
void BundleTestManager::Forget() { m_testPrefab = nullptr; }
void BundleTestManager::Create() { m_testInstance = Instantiate(m_testPrefab.Get()); }
void BundleTestManager::Spawn()
{
    if (m_testPrefab->spawnParams && !m_testPrefab->spawnParams->prefabs.empty())
        m_testObject = Pool::Spawn(m_testPrefab->spawnParams->prefabs[0].Get());
}
void BundleTestManager::DestroyInstance() { Destroy(&m_testInstance->GetObject()); }
void BundleTestManager::DestroySpawned()
{
    Pool::Despawn(m_testObject.Get());
    m_testObject = nullptr;
}

} // namespace vantrel
