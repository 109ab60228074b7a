#include "engine/system/PerGame.h"

namespace engine {

// Constant-initialised, so that it is ready for the statics of every other source.
constinit ResetWithGame* ResetWithGame::s_first = nullptr;

constinit uint32_t g_gameNumber = 0;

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
    g_gameNumber++;
    for (ResetWithGame* one = s_first; one; one = one->m_next)
        one->Reset();
}

} // namespace engine
