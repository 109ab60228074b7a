// The one way to report what happens in the game. Where events go is the back end's business.
#pragma once

#include "core/Singleton.h"
#include "engine/system/EnumNames.h"
#include "engine/system/Text.h"

namespace vantrel {

class AnalyticsManager : public Singleton<AnalyticsManager> {
    COMPONENT(AnalyticsManager, Singleton<AnalyticsManager>)
public:
    using Params = std::vector<std::pair<std::string, std::string>>;

    // SendEvent("rank_up", "rank", 5, "difficulty", Difficulty::Hard)
    template <class... KeyValueParams>
    static void SendEvent(const std::string& eventName, const KeyValueParams&... keyValueParams)
    {
        if (!Instance())
            return;
        std::vector<std::string> texts{TextOf(keyValueParams)...};
        Params params;
        for (size_t i = 0; i + 1 < texts.size(); i += 2) {
            // A key that comes again replaces the earlier one.
            std::erase_if(params, [&](auto& one) { return one.first == texts[i]; });
            params.emplace_back(texts[i], texts[i + 1]);
        }
        Instance()->DoSendEvent(eventName, params);
    }

    // Coarse, for services that count every different value: 137 in buckets of 50 is "100".
    static std::string GetBucketValue(float value, int bucketSize);

protected:
    void OnStarted() override;
    virtual bool RequiresBucketing() const { return true; }
    virtual void DoSendEvent(const std::string&, const Params&) {}

private:
    template <class T>
    static std::string TextOf(const T& value)
    {
        if constexpr (std::is_enum_v<T>)
            return std::string(EnumName(value));
        else
            return Concat(value);
    }
};

class AnalyticsManager_None : public AnalyticsManager {
    COMPONENT(AnalyticsManager_None, AnalyticsManager)
};

class AnalyticsManager_Test : public AnalyticsManager {
    COMPONENT(AnalyticsManager_Test, AnalyticsManager)
};

// Writes them down on this computer.
class AnalyticsManager_Engine : public AnalyticsManager {
    COMPONENT(AnalyticsManager_Engine, AnalyticsManager)
protected:
    bool RequiresBucketing() const override { return false; }
    void DoSendEvent(const std::string& eventName, const Params& params) override;
};

} // namespace vantrel
