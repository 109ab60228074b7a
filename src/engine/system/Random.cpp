#include "engine/system/Random.h"

#include "engine/system/PerGame.h"
#include "engine/system/SecureBytes.h"

namespace engine {

static PerGame<Random::State> s_state;

void Random::SetState(const State& state) { *s_state = state == State{{0, 0, 0, 0}} ? State() : state; }

const Random::State& Random::GetState() { return *s_state; }

void Random::Seed(uint32_t seed)
{
    State state;
    for (uint32_t& word : state.s)
        word = seed = 1812433253u * (seed ^ seed >> 30) + 1;
    SetState(state);
}

void Random::SeedFromSystem()
{
    State state;
    SecureBytes(state.s, sizeof state.s);
    SetState(state);
}

uint32_t Random::Next()
{
    uint32_t* s = s_state->s;
    uint32_t t = s[0] ^ s[0] << 11;
    s[0] = s[1];
    s[1] = s[2];
    s[2] = s[3];
    return s[3] = s[3] ^ s[3] >> 19 ^ t ^ t >> 8;
}

float Random::Value() { return float(Next() >> 9) / float(0x7fffff); }

float Random::Range(float min, float max) { return min + (max - min) * Value(); }

int Random::Range(int min, int max)
{
    int64_t span = int64_t(max) - min;
    if (span == 0)
        return min;
    return span > 0 ? int(min + Next() % span) : int(min - int64_t(Next() % -span));
}

Vec2 Random::InsideUnitCircle()
{
    float angle = Range(0.0f, 360.0f);
    return Vec2{Cos(angle), Sin(angle)} * std::sqrt(Value());
}

Vec3 Random::OnUnitSphere()
{
    float angle = Range(0.0f, 360.0f);
    float z = Range(-1.0f, 1.0f);
    float radius = std::sqrt(std::max(0.0f, 1 - z * z));
    return {radius * Cos(angle), radius * Sin(angle), z};
}

} // namespace engine
