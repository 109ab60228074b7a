#include "save/online/OnlineRecords.h"

#include "engine/system/Lists.h"
#include "save/online/OnlineAccount.h"

namespace vantrel {

// As a dictionary sorts: letters count before their case and their marks.
static std::string SortKey(std::string_view text)
{
    // From U+00C0 to U+017F, two bytes each in the text.
    static constexpr std::string_view plain = "aaaaaaaceeeeiiiidnooooo*ouuuuytsaaaaaaaceeeeiiiidnooooo/ouuuuyty"
                                              "aaaaaaccccccccddddeeeeeeeeeegggggggghhhhiiiiiiiiiiiijjkkklllllll"
                                              "lllnnnnnnnnnoooooooorrrrrrssssssssttttttuuuuuuuuuuuuwwyyyzzzzzzs";
    std::string key;
    for (size_t i = 0; i < text.size(); i++) {
        auto byte = static_cast<unsigned char>(text[i]);
        if (byte >= 0xC3 && byte <= 0xC5 && i + 1 < text.size()) {
            size_t place = size_t(byte - 0xC3) * 64 + (static_cast<unsigned char>(text[++i]) & 63);
            key += place < plain.size() ? plain[place] : 'z';
        } else {
            key += byte >= 'A' && byte <= 'Z' ? char(byte + 32) : text[i];
        }
    }
    return key;
}

int OnlinePlayer::CompareTo(const OnlinePlayer& other) const
{
    auto order = [](int mine, int theirs) { return mine < theirs ? -1 : mine > theirs; };
    if (int result = order(other.stars, stars))
        return result;
    if (int result = order(goldMedals, other.goldMedals))
        return result;
    if (int result = order(silverMedals, other.silverMedals))
        return result;
    if (int result = order(bronzeMedals, other.bronzeMedals))
        return result;
    if (int result = SortKey(name).compare(SortKey(other.name)))
        return result;
    return name.compare(other.name);
}

} // namespace vantrel
