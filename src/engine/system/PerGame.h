// State that starts anew with each game, so that one process can play many games, as the tests do.
#pragma once

#include <type_traits>
#include <utility>

namespace engine {

class ResetWithGame {
public:
    ResetWithGame(const ResetWithGame&) = delete;
    ResetWithGame& operator=(const ResetWithGame&) = delete;

    static void ResetAll();

protected:
    ResetWithGame();
    virtual ~ResetWithGame();
    virtual void Reset() = 0;

private:
    static ResetWithGame* s_first;
    ResetWithGame* m_next;
};

// static inline PerGame<int> s_livesLost;   *s_livesLost += 1;
template <class T>
class PerGame final : ResetWithGame {
public:
    PerGame() = default;
    explicit PerGame(T initial) : m_initial(initial), m_value(std::move(initial)) {}

    T& operator*() { return m_value; }
    T* operator->() { return &m_value; }
    PerGame& operator=(T value)
    {
        m_value = std::move(value);
        return *this;
    }

private:
    struct None {};
    static constexpr bool Copies = std::is_copy_constructible_v<T> && std::is_copy_assignable_v<T>;

    void Reset() override
    {
        if constexpr (Copies)
            m_value = m_initial;
        else
            m_value = T();
    }

    [[no_unique_address]] std::conditional_t<Copies, T, None> m_initial{};
    T m_value{};
};

} // namespace engine
