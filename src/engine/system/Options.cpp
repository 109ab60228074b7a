/*
 * Collects the options declared throughout the program and fills them from the command line. Each
 * one links itself into a shared list when it is constructed, so Options::Read has to run after
 * that. It looks every argument up by name and hands the text that follows to the option's own
 * Read. An empty result means go on, 0 that the help was printed, 2 that the command line was
 * wrong.
 */
#include "engine/system/Options.h"

#include "engine/system/Text.h"

#include <algorithm>
#include <cstdio>

namespace engine {

// Null before any constructor runs, so options in other sources can link themselves in at any
// time.
static constinit OptionBase* s_first = nullptr;

OptionBase::OptionBase(const char* name, const char* argument, const char* help)
    : m_name(name), m_argument(argument), m_help(help), m_next(s_first)
{
    s_first = this;
}

template <>
bool Option<bool>::Read(std::string_view)
{
    m_value = true;
    return true;
}

template <>
bool Option<int>::Read(std::string_view text)
{
    if (auto number = ParseInteger(text))
        m_value = int(*number);
    return m_value.has_value();
}

template <>
bool Option<double>::Read(std::string_view text)
{
    m_value = ParseNumber(text);
    return m_value.has_value();
}

template <>
bool Option<std::string>::Read(std::string_view text)
{
    // Empty text is kept too, so that IsGiven holds for a "[NAME]" option without its name.
    m_value = std::string(text);
    return !text.empty();
}

std::optional<int> Options::Read(int count, char** arguments)
{
    std::vector<OptionBase*> options;
    for (OptionBase* one = s_first; one; one = one->m_next)
        options.push_back(one);
    // Brings equal names side by side, which the loop at the end relies on.
    std::sort(options.begin(), options.end(), [](auto* a, auto* b) { return std::string_view(a->m_name) < b->m_name; });

    auto complain = [](const std::string& what) {
        std::fprintf(stderr, "%s\n--help lists the options.\n", what.c_str());
        return 2;
    };
    for (int i = 1; i < count; i++) {
        std::string_view name = arguments[i];
        if (name == "--help") {
            std::printf("Options:\n");
            for (OptionBase* one : options)
                std::printf("  %-25s %s\n", Concat(one->m_name, " ", one->m_argument ? one->m_argument : "").c_str(),
                            one->m_help);
            return 0;
        }
        auto found = std::find_if(options.begin(), options.end(), [&](auto* one) { return name == one->m_name; });
        if (found == options.end())
            return complain(Concat("Unknown option: ", name));
        std::string_view argument;
        bool mayLackArgument = (*found)->m_argument && (*found)->m_argument[0] == '[';
        if (mayLackArgument) {
            // What begins with "--" is taken for the next option.
            if (i + 1 < count && !std::string_view(arguments[i + 1]).starts_with("--"))
                argument = arguments[++i];
        } else if ((*found)->m_argument) {
            if (i + 1 == count)
                return complain(Concat(name, " needs ", (*found)->m_argument));
            argument = arguments[++i];
        }
        // A "[NAME]" option that was given no name fails to read the empty text, and that is no
        // error.
        if (!(*found)->Read(argument) && !mayLackArgument)
            return complain(Concat(name, " needs ", (*found)->m_argument, ", not \"", argument, "\""));
        // A tool may declare an option of the game once more, to know what the game was told.
        for (auto other = found + 1; other != options.end() && name == (*other)->m_name; ++other)
            (*other)->Read(argument);
    }
    return {};
}

} // namespace engine
