// The texts of the game in the player's language, by their keys.
//
// They stand in content/terms/CODE/*.terms, a line each: KEY = text. Lines that begin with // are comments, \n is a new
// line, and ' is shown as ’. content/terms/Languages.asset lists the languages.
#pragma once

#include "engine/language/Format.h"
#include "engine/object/Asset.h"
#include "engine/object/Event.h"

namespace engine {

struct LanguageInfo {
    RECORD(LanguageInfo)

    // In English: "German".
    std::string name;
    // "de"
    std::string code;
    // "Deutsch"
    std::string ownName;
    std::string thousands = ",";
    std::string decimal = ".";
};

class LanguageList : public Asset {
    ASSET(LanguageList, Asset)
public:
    // The first is the one that others fall back to.
    std::vector<LanguageInfo> languages;
};

class Language {
public:
    static const LanguageInfo& Current();
    static const std::vector<LanguageInfo>& All();
    // By name or code. An unknown one changes nothing and gives false. The choice is remembered on this device.
    static bool Set(std::string_view nameOrCode);
    static inline StaticEvent<> Changed;
    // Also true for variants: "de" and "de-AT".
    static bool IsSame(std::string_view a, std::string_view b);

    // Null when the current language has no such term.
    static const std::string* Find(std::string_view term);
    // Empty for an empty term, <KEY> for a missing one.
    static std::string Translate(std::string_view term);
    template <class... Values>
    static std::string Translate(std::string_view term, const Values&... values)
    {
        return FormatList(Translate(term), {FormatValue(values)...});
    }

    static NumberStyle Numbers();
    // "12,000" or "12.000"
    static std::string Number(double number, int decimals = 0);
};

// A field that holds the key of a term. One that the first language lacks is a fault of the content.
struct Term {
    static constexpr const char* Expected = "the key of a text in content/terms";
    static bool FromText(std::string_view text, Term& term);

    std::string key;

    std::string Translate() const { return Language::Translate(key); }
    bool IsEmpty() const { return key.empty(); }
};

} // namespace engine
