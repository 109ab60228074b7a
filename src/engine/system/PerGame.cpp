#include "engine/system/PerGame.h"

namespace engine {

// Constant-initialised, so that it is ready for the statics of every other source.
constinit ResetWithGame* ResetWithGame::s_first = nullptr;

ResetWithGame::ResetWithGame() : m_next(s_first) { s_first = this; }

ResetWithGame::~ResetWithGame()
{
    for (ResetWithGame** link = &s_first; *link; link = &(*link)->m_next)
        if (*link == this) {
            *link = m_next;
            return;
        }
}

void ResetWithGame::ResetAll()
{
    for (ResetWithGame* one = s_first; one; one = one->m_next)
        one->Reset();
}

} // namespace engine
