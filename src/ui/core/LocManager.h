// The language, and the fonts that go with it: every label uses one of six slots, which lead to the fonts of the
// language.
#pragma once

#include "core/Singleton.h"
#include "engine/gui/Font.h"

namespace vantrel {

class LocManager : public Singleton<LocManager> {
    COMPONENT(LocManager, Singleton<LocManager>)
public:
    struct FontSet {
        RECORD(FontSet)
        Ref<Font> title, header, general, button, name, numbers;
    };
    struct LanguageFontData {
        RECORD(LanguageFontData)
        std::string languageName;
        // None keeps the slot's own font.
        FontSet fontOverrides;
    };

    FontSet fontReferences;
    std::vector<LanguageFontData> fontMap;

    static inline StaticEvent<> LanguageChanged;

    void SetLanguage(const std::string& languageName);
    static bool IsCurrentLanguage(const std::string& languageName);
    void SetUpLanguageFonts();

protected:
    void OnCreated() override;
    void OnStarted() override { SetUpLanguageFonts(); }
    void OnDestroyed() override;

private:
    // What each slot led to at the start.
    FontSet m_fontDefaults;
};

// The term that suits what the player holds: for TALK_JUMP_1 a pad gets TALK_JUMP_1_PAD, where there is such a text,
// and keys get TALK_JUMP_1_KEYS. A pad with signs on its buttons gets TALK_JUMP_1_SIGN_PAD.
std::string TermInHand(const std::string& term);

} // namespace vantrel
