#include "ui/core/LocManager.h"

#include "engine/content/Fields.h"
#include "engine/input/InputDevice.h"
#include "engine/language/Language.h"
#include "engine/system/Log.h"

#include <strings.h>

namespace vantrel {

using FontSet = LocManager::FontSet;
using LanguageFontData = LocManager::LanguageFontData;
FIELDS(FontSet, title, header, general, button, name, numbers)
FIELDS(LanguageFontData, languageName, fontOverrides)
FIELDS(LocManager, fontReferences, fontMap)

static constexpr Ref<Font> FontSet::*Slots[] = {&FontSet::title,  &FontSet::header, &FontSet::general,
                                                &FontSet::button, &FontSet::name,   &FontSet::numbers};

void LocManager::OnCreated()
{
    Super::OnCreated();
    for (auto slot : Slots) {
        Font* reference = fontReferences.*slot;
        if (!reference || !reference->replacement)
            Log::Warning("Font reference not set up correctly: ", reference ? reference->Name() : "(null)");
        m_fontDefaults.*slot = reference ? reference->replacement : nullptr;
    }
}

void LocManager::OnDestroyed()
{
    for (auto slot : Slots)
        if (fontReferences.*slot)
            (fontReferences.*slot)->replacement = m_fontDefaults.*slot;
    Super::OnDestroyed();
}

bool LocManager::IsCurrentLanguage(const std::string& languageName)
{
    return Language::IsSame(Language::Current().name, languageName);
}

void LocManager::SetLanguage(const std::string& languageName)
{
    std::string before = Language::Current().name;
    Language::Set(languageName);
    if (Language::Current().name == before)
        return;
    SetUpLanguageFonts();
    LanguageChanged.Raise();
}

void LocManager::SetUpLanguageFonts()
{
    const std::string& language = Language::Current().name;
    auto find = [&](auto fits) {
        return std::find_if(fontMap.begin(), fontMap.end(), [&](auto& entry) { return fits(entry.languageName); });
    };
    auto entry = find([&](const std::string& name) { return strcasecmp(name.c_str(), language.c_str()) == 0; });
    if (entry == fontMap.end()) {
        Log::Info("Looking for similar language:", language);
        entry = find([&](const std::string& name) { return Language::IsSame(name, language); });
    }
    if (entry == fontMap.end()) {
        Log::Warning("Missing font data for language: ", language);
        return;
    }
    for (auto slot : Slots)
        if (Font* reference = fontReferences.*slot) {
            const Ref<Font>& own = entry->fontOverrides.*slot;
            reference->replacement = own ? own : m_fontDefaults.*slot;
        }
    Font::Changed.Raise();
}

std::string TermInHand(const std::string& term)
{
    static const std::map<InputDevice, std::vector<const char*>> endings{
        {InputDevice::Touch, {}},
        {InputDevice::Keys, {"_KEYS"}},
        {InputDevice::Pad, {"_PAD"}},
        {InputDevice::SignPad, {"_SIGN_PAD", "_PAD"}},
    };
    for (const char* ending : endings.at(DeviceInHand()))
        if (std::string own = term + ending; Language::Find(own))
            return own;
    return term;
}

} // namespace vantrel
