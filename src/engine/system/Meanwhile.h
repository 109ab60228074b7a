// A value for as long as this lives, and then the one before, also when something is thrown.
#pragma once

#include <utility>

namespace engine {

template <class T>
class Meanwhile {
public:
    Meanwhile(T& variable, T value) : m_variable(variable), m_before(std::exchange(variable, std::move(value))) {}
    ~Meanwhile() { m_variable = std::move(m_before); }
    Meanwhile(const Meanwhile&) = delete;
    Meanwhile& operator=(const Meanwhile&) = delete;

private:
    T& m_variable;
    T m_before;
};

} // namespace engine
