// What can be said on the command line. Each room declares its own options in its own source:
//     static Option<double> s_seconds{"--seconds", "N", "leave after N seconds of game time"};
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace engine {

class OptionBase {
public:
    OptionBase(const OptionBase&) = delete;
    OptionBase& operator=(const OptionBase&) = delete;

protected:
    OptionBase(const char* name, const char* argument, const char* help);
    ~OptionBase() = default;
    // False when the text isn't of the option's kind.
    virtual bool Read(std::string_view text) = 0;

private:
    friend struct Options;
    const char* m_name;
    const char* m_argument;
    const char* m_help;
    OptionBase* m_next;
};

// T is bool (a switch without an argument), int, double or std::string. "[NAME]" as argument may be left out.
template <class T>
class Option final : OptionBase {
public:
    Option(const char* name, const char* argument, const char* help) : OptionBase(name, argument, help) {}
    Option(const char* name, const char* help) : OptionBase(name, nullptr, help) {}

    bool IsGiven() const { return m_value.has_value(); }
    T Get(T otherwise = T()) const { return m_value.value_or(otherwise); }
    // For tests and for options that imply others.
    void Set(std::optional<T> value) { m_value = std::move(value); }

private:
    bool Read(std::string_view text) override;

    std::optional<T> m_value;
};

struct Options {
    // What to do after reading: go on, or leave with this exit status.
    static std::optional<int> Read(int count, char** arguments);
};

} // namespace engine
