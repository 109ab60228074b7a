// State that starts anew with each game, so that one process can play many games, as the tests do.
#pragma once

#include <cstdint>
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

// Which game is being played, counted by resets.
extern uint32_t g_gameNumber;

// static inline PerGame<int> s_livesLost;   *s_livesLost += 1;
//
// Plain values begin anew when they are next asked for. So they need no code where their header is included, and most
// sources see dozens of them.
template <class T>
class PerGame {
public:
    constexpr PerGame() = default;
    constexpr explicit PerGame(T initial) : m_initial(initial), m_value(initial) {}

    T& operator*()
    {
        if (m_game != g_gameNumber) {
            m_value = m_initial;
            m_game = g_gameNumber;
        }
        return m_value;
    }
    T* operator->() { return &**this; }
    PerGame& operator=(T value)
    {
        **this = value;
        return *this;
    }

private:
    T m_initial{};
    T m_value{};
    uint32_t m_game = 0;
};

// What owns memory gives it back as soon as the game ends.
template <class T>
requires(!std::is_trivially_destructible_v<T> || !std::is_copy_assignable_v<T>) class PerGame<T> final : ResetWithGame {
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
