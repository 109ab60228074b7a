#include "engine/language/Language.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/system/Preferences.h"

namespace engine {

FIELDS(LanguageInfo, name, code, ownName, thousands, decimal)
FIELDS(LanguageList, languages)

namespace {

using Terms = std::map<std::string, std::string, std::less<>>;

struct LanguageState {
    const LanguageList* list = nullptr;
    const LanguageInfo* current = nullptr;
    std::map<std::string, Terms> byCode;
};

PerGame<LanguageState> s_languages;

// Texts are written with \n for a new line, and with the straight apostrophe of keyboards, which fonts draw as a tick.
std::string AsPrinted(std::string_view text)
{
    std::string result(text);
    for (size_t at = 0; (at = result.find("\\n", at)) != result.npos; at++)
        result.replace(at, 2, "\n");
    for (size_t at = 0; (at = result.find('\'', at)) != result.npos; at++)
        result.replace(at, 1, "’");
    return result;
}

Terms ReadTerms(const std::string& code)
{
    Terms terms;
    for (const std::string& address : Content::Addresses(Concat("terms/", code, "/"))) {
        std::string bytes = Content::ReadFile(address).value_or("");
        int number = 0;
        for (std::string_view line : Split(bytes, '\n')) {
            number++;
            line = Trimmed(line);
            if (line.empty() || line.starts_with("//"))
                continue;
            size_t equals = line.find('=');
            if (equals == line.npos)
                Content::Complain(Concat("content/", address, ":", number, ": expected KEY = text"));
            else if (!terms.emplace(Trimmed(line.substr(0, equals)), AsPrinted(Trimmed(line.substr(equals + 1))))
                          .second)
                Content::Complain(Concat("content/", address, ":", number, ": this term has another text elsewhere"));
        }
    }
    return terms;
}

const Terms& TermsOf(const LanguageInfo& language)
{
    auto [terms, isNew] = s_languages->byCode.try_emplace(language.code);
    if (isNew)
        terms->second = ReadTerms(language.code);
    return terms->second;
}

std::string_view MainPart(std::string_view code) { return code.substr(0, code.find_first_of("-_.")); }

const LanguageInfo* FindLanguage(std::string_view nameOrCode)
{
    for (const LanguageInfo& one : Language::All())
        if (Lowered(one.name) == Lowered(nameOrCode) || one.code == nameOrCode)
            return &one;
    for (const LanguageInfo& one : Language::All())
        if (Lowered(one.code) == Lowered(MainPart(nameOrCode)))
            return &one;
    return nullptr;
}

// What the player's system speaks, the dearest first, as all programs find it out: LANGUAGE may list several. "C" is
// English.
std::string SystemLanguages()
{
    auto read = [](const char* name) {
        const char* value = std::getenv(name);
        return std::string(value ? value : "");
    };
    std::string spoken;
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (spoken.empty())
            spoken = read(name);
    std::string listed = read("LANGUAGE");
    return listed.empty() || spoken == "C" ? spoken : listed;
}

// What the player chose before, else what his system speaks.
const LanguageInfo* FirstLanguage()
{
    if (const LanguageInfo* chosen = FindLanguage(Preferences::GetString("language")))
        return chosen;
    std::string system = SystemLanguages();
    for (std::string_view one : Split(system, ':'))
        if (const LanguageInfo* spoken = FindLanguage(one))
            return spoken;
    return &Language::All()[0];
}

// The numbers of the places for values: "01" for "{0} of {1:N0} coins". A translation has the same.
std::string PlacesIn(std::string_view text)
{
    std::string places;
    for (size_t i = 0; i + 1 < text.size(); i++)
        if (text[i] == '{' && places.find(text[i + 1]) == places.npos)
            places += text[i + 1];
    std::sort(places.begin(), places.end());
    return places;
}

// The terms of `one` that `other` lacks or has changed too much.
void CompareTerms(const LanguageInfo& one, const LanguageInfo& other)
{
    for (const auto& [key, text] : TermsOf(one)) {
        auto same = TermsOf(other).find(key);
        if (same == TermsOf(other).end())
            Content::Complain(Concat("The term ", key, " is there in ", one.name, ", but not in ", other.name));
        else if (&one < &other && PlacesIn(text) != PlacesIn(same->second))
            Content::Complain(Concat("The term ", key, " has other places for numbers and names in ", one.name,
                                     " than in ", other.name));
    }
}

// All are compared with the first: among each other they would name the same term again and again.
void CheckTerms()
{
    for (const LanguageInfo& other : Language::All()) {
        CompareTerms(Language::All()[0], other);
        CompareTerms(other, Language::All()[0]);
    }
}

const ContentCheck s_check{CheckTerms};

} // namespace

const std::vector<LanguageInfo>& Language::All()
{
    static const std::vector<LanguageInfo> english = [] {
        std::vector<LanguageInfo> languages(1);
        languages[0].name = languages[0].ownName = "English";
        languages[0].code = "en";
        return languages;
    }();
    if (!s_languages->list)
        s_languages->list = Content::Load<LanguageList>("terms/Languages");
    return s_languages->list && !s_languages->list->languages.empty() ? s_languages->list->languages : english;
}

const LanguageInfo& Language::Current()
{
    if (s_languages->current)
        return *s_languages->current;
    const LanguageInfo* first = FirstLanguage();
    // Content may ask while the list of languages is still being read. The answer for then isn't kept.
    if (s_languages->list && !s_languages->list->languages.empty())
        s_languages->current = first;
    return *first;
}

bool Language::Set(std::string_view nameOrCode)
{
    const LanguageInfo* language = FindLanguage(nameOrCode);
    if (!language)
        return false;
    if (language != &Current()) {
        s_languages->current = language;
        Preferences::SetString("language", language->code);
        Changed.Raise();
    }
    return true;
}

bool Language::IsSame(std::string_view a, std::string_view b)
{
    auto code = [](std::string_view name) {
        const LanguageInfo* language = FindLanguage(name);
        return Lowered(MainPart(language ? std::string_view(language->code) : name));
    };
    return code(a) == code(b);
}

const std::string* Language::Find(std::string_view term)
{
    const Terms& terms = TermsOf(Current());
    auto found = terms.find(term);
    return found == terms.end() ? nullptr : &found->second;
}

std::string Language::Translate(std::string_view term)
{
    if (term.empty())
        return {};
    const std::string* text = Find(term);
    return text ? *text : Concat("<", term, ">");
}

NumberStyle Language::Numbers() { return {Current().thousands, Current().decimal}; }

std::string Language::Number(double number, int decimals) { return FormatNumber(number, decimals, true, Numbers()); }

bool Term::FromText(std::string_view text, Term& term)
{
    term.key = text;
    return text.empty() || TermsOf(Language::All()[0]).contains(text);
}

} // namespace engine
