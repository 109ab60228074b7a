// Where the waves of the sea are, and how high.
#include "core/DataUtils.h"
#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"
#include "world/Location.h"
#include "world/scenery/Ocean.h"

namespace vantrel {

FIELDS(OceanWaveParams, waveName, occurances, requiredDistance, lengthMin, lengthMax, amplitudeMin, amplitudeMax,
       peakOffsetMin, peakOffsetMax, countMin, countMax)
FIELDS(OceanWaveLimiter, distance, buffer, maxDepth)

static constexpr int MaxWavesPerFrame = 100;

std::string OceanWaveParams::FindFault() const
{
    if (lengthMin < 1 || lengthMax < lengthMin)
        return "lengthMin, lengthMax: at least 1, the shorter one first";
    return countMin < 1 || countMax < countMin ? "countMin, countMax: at least 1, the lower one first" : "";
}

void OceanWaveLimiter::AddDepthLimiter()
{
    if (Ocean::Instance())
        Ocean::Instance()->AddDepthLimiter(GetTransform().WorldPosition().x, distance, buffer, maxDepth);
}

void Ocean::AddDepthLimiter(float startPos, float distance, float buffer, float maxDepth)
{
    m_depthLimiters.push_back({startPos, startPos + distance, buffer, maxDepth});
}

float Ocean::GetDepth(Vec3 pos) const
{
    std::optional<float> ground;
    if (PhysicsManager::Instance())
        ground = PhysicsManager::Instance()->GetGroundHeightBelow(pos.XY());
    float depth = ground ? std::max(0.0f, SeaLevel() - *ground) : 0;
    for (const DepthLimiter& limiter : m_depthLimiters) {
        if (pos.x < limiter.startPos || pos.x > limiter.endPos)
            continue;
        float inside = pos.x < limiter.startPos + limiter.buffer ? pos.x - limiter.startPos : limiter.endPos - pos.x;
        if (inside < limiter.buffer)
            depth = Lerp(depth, limiter.maxDepth, 0.5f + 0.5f * std::sin((inside / limiter.buffer - 0.5f) * Pi));
        else
            depth = std::min(depth, limiter.maxDepth);
    }
    return depth;
}

// Waves travel to the right. While the view stands still all would leave it there, so the last ones come again on the
// left.
void Ocean::ComeAgainOnTheLeft()
{
    while (m_waveInfoList.size() > 1 && m_waveInfoList.front().startPos > m_line.start.x &&
           m_waveInfoList.back().startPos >= m_line.PosX(m_line.Count())) {
        WaveInfo wave = m_waveInfoList.back();
        m_waveInfoList.pop_back();
        m_currentWaveEndPos = wave.startPos;
        wave.endPos = m_waveInfoList.front().startPos;
        wave.startPos = wave.endPos - wave.length;
        m_waveInfoList.insert(m_waveInfoList.begin(), wave);
    }
}

void Ocean::UpdateWaves()
{
    float left = m_line.start.x;
    std::erase_if(m_depthLimiters, [left](const DepthLimiter& limiter) { return limiter.endPos < left; });

    auto depthAt = [this](float posX) { return GetDepth({posX, SeaLevel()}); };
    auto follow = [this](float& depth, float target) {
        depth = Lerp(depth, target, (depth < target ? depthIncreaseFilter : depthDecreaseFilter) * Time::Delta());
    };
    ComeAgainOnTheLeft();
    float depth = m_waveInfoList.empty() ? 0 : depthAt(m_waveInfoList.front().startPos);
    float way = m_speed * Time::Delta();
    m_currentWaveEndPos += way;
    for (WaveInfo& wave : m_waveInfoList) {
        wave.startPos += way;
        wave.endPos += way;
        if (wave.endPos <= left)
            continue;
        follow(wave.startDepth, depth);
        depth = depthAt(wave.endPos);
        follow(wave.endDepth, depth);
    }
    std::erase_if(m_waveInfoList, [left](const WaveInfo& wave) { return wave.endPos <= left; });
    LayWaves(depth);
}

void Ocean::LayWaves(float depth)
{
    float right = m_line.PosX(m_line.Count());
    for (int i = 0; i < MaxWavesPerFrame; i++) {
        if (m_currentWaveEndPos >= right)
            return;
        const OceanWaveParams* params = NextWaveParams();
        if (!params)
            return;
        float distance = m_currentWaveEndPos;
        if (Location::Instance())
            distance -= Location::Instance()->AccumulatedOriginOffset().x;
        if (!params->CheckCriteria(std::max(0.0f, distance))) {
            m_currentWaveParamsCount = 0;
            continue;
        }
        WaveInfo wave;
        wave.startPos = m_currentWaveEndPos;
        wave.length = float(std::max(1, Random::Range(params->lengthMin, params->lengthMax)));
        wave.amplitude = Random::Range(params->amplitudeMin, params->amplitudeMax);
        wave.peakOffset = Random::Range(params->peakOffsetMin, params->peakOffsetMax);
        m_currentWaveEndPos += wave.length;
        wave.endPos = m_currentWaveEndPos;
        wave.startDepth = depth;
        wave.endDepth = depth = GetDepth({wave.endPos, SeaLevel()});
        m_waveInfoList.push_back(wave);
        m_currentWaveParamsCount--;
    }
    Log::Error("Too many iterations: ", right, ", ", m_currentWaveEndPos);
}

// Null where there are none at all.
OceanWaveParams* Ocean::NextWaveParams()
{
    if (m_currentWaveParams && m_currentWaveParamsCount > 0)
        return m_currentWaveParams;
    if (m_waveParamsQueue.empty()) {
        for (const Ref<OceanWaveParams>& params : waveParamsList)
            if (params && params->occurances > 0)
                m_waveParamsQueue.insert(m_waveParamsQueue.end(), size_t(params->occurances), params);
        ListUtils::Shuffle(m_waveParamsQueue);
        if (m_waveParamsQueue.empty())
            return nullptr;
    }
    m_currentWaveParams = m_waveParamsQueue.front();
    m_waveParamsQueue.erase(m_waveParamsQueue.begin());
    m_currentWaveParamsCount = Random::Range(m_currentWaveParams->countMin, m_currentWaveParams->countMax);
    return m_currentWaveParams;
}

// From trough to trough. The crest lies in the middle, or further left and pointed where the ground falls along the
// wave.
Ocean::Segment Ocean::WaveAt(const WaveInfo& wave, float posX) const
{
    float falls = Clamp01((wave.endDepth - wave.startDepth) / maxDepthDeltaForPeak);
    float peakScale = Lerp(maxPeakScale, minPeakScale, falls) + wave.peakOffset;
    float crest = std::pow(0.5f, 1 / peakScale);
    float along = (posX - wave.startPos) / wave.length;
    along -= std::floor(along);
    float phase = crest - along + (along > crest ? 1 : 0);
    float angle = 2 * Pi * std::pow(phase, peakScale);

    float amplitude = wave.amplitude;
    if (amplitude > maxShallowWaveAmplitude)
        amplitude = maxShallowWaveAmplitude +
                    std::min(0.25f * std::min(wave.startDepth, wave.endDepth), amplitude - maxShallowWaveAmplitude);
    return {amplitude + amplitude * std::cos(angle), waveOffsetScale * std::sin(angle), 0, 0};
}

} // namespace vantrel
