#include "core/TimeScaleManager.h"
#include "core/UnscaledTimeInvoker.h"
#include "engine/content/Fields.h"
#include "engine/object/Object.h"
#include "engine/system/Time.h"

namespace vantrel {

FIELDS(TimeScaleManager)
FIELDS(UnscaledTimeInvoker)
FIELDS(DelayedEnable, objects, delay)
FIELDS(DelayedEnableRealTime, objects, delay)

void TimeScaleManager::SetTimeScale(const std::string& requestId, float timeScale)
{
    if (TimeScaleManager* manager = Instance()) {
        manager->m_requests[requestId] = Clamp01(timeScale);
        manager->Apply();
    }
}

void TimeScaleManager::Reset()
{
    if (TimeScaleManager* manager = Instance()) {
        manager->m_requests.clear();
        manager->Apply();
    }
}

void TimeScaleManager::Apply() const
{
    float slowest = 1;
    for (const auto& [id, scale] : m_requests)
        slowest = std::min(slowest, scale);
    Time::SetScale(slowest);
}

UnscaledTimeInvoker& UnscaledTimeInvoker::Instance()
{
    if (!*s_instance)
        s_instance = &Object::Create("UnscaledTimeInvoker").AddComponent<UnscaledTimeInvoker>();
    return **s_instance;
}

void UnscaledTimeInvoker::Invoke(CallbackFunc func, float time, const Thing* context, bool cancelExisting)
{
    if (cancelExisting && context)
        Cancel(*context);
    else if (cancelExisting)
        Cancel(func);
    Instance().m_callbacks.push_back({std::move(func), time, context ? context->Id() : 0});
}

void UnscaledTimeInvoker::Cancel(const CallbackFunc& func)
{
    if (!*s_instance)
        return;
    auto& callbacks = Instance().m_callbacks;
    auto first = std::find_if(callbacks.begin(), callbacks.end(), [&](const Callback& c) { return c.func == func; });
    if (first != callbacks.end())
        callbacks.erase(first);
}

void UnscaledTimeInvoker::Cancel(const Thing& context)
{
    if (*s_instance)
        std::erase_if(Instance().m_callbacks, [&](const Callback& c) { return c.context == context.Id(); });
}

void UnscaledTimeInvoker::OnFrame()
{
    std::vector<Callback> due;
    for (Callback& callback : m_callbacks) {
        callback.timer -= Time::UnscaledDelta();
        if (callback.timer <= 0)
            due.push_back(callback);
    }
    if (due.empty())
        return;
    std::erase_if(m_callbacks, [](const Callback& callback) { return callback.timer <= 0; });
    for (const Callback& callback : due) {
        try {
            if (callback.func)
                callback.func();
        } catch (...) {
            LogException("a delayed callback", std::current_exception());
        }
    }
}

static void SetAllActive(const std::vector<Ref<Object>>& objects, bool active)
{
    for (const Ref<Object>& object : objects)
        if (object)
            object->SetActive(active);
}

void DelayedEnable::OnEnabled()
{
    SetAllActive(objects, false);
    Invoke(&DelayedEnable::EnableObjects, delay);
}

void DelayedEnable::EnableObjects() { SetAllActive(objects, true); }

void DelayedEnableRealTime::OnEnabled()
{
    m_enabledTime = Time::UnscaledNow();
    m_hasEnabled = false;
    SetAllActive(objects, false);
}

void DelayedEnableRealTime::OnFrame()
{
    if (m_hasEnabled || Time::UnscaledNow() < m_enabledTime + delay)
        return;
    m_hasEnabled = true;
    SetAllActive(objects, true);
}

} // namespace vantrel
