#include "world/scenery/Ocean.h"

#include "core/PhysicsManager.h"
#include "core/TransformUtils.h"
#include "engine/content/Fields.h"
#include "presentation/camera/MainCamera.h"
#include "world/Location.h"
#include "world/scenery/River.h"

namespace vantrel {

FIELDS(Ocean, maxShallowWaveAmplitude, maxPeakScale, minPeakScale, maxDepthDeltaForPeak, waveOffsetScale,
       depthIncreaseFilter, depthDecreaseFilter, segmentWidth, segmentHeight, surfaceOffset, surfaceExtrudeHalfWidth,
       surfaceDistance, surfaceTextureTileDistance, segmentDepth, planeDistance, material, backgroundMaterial,
       surfaceMaterial, tsunamiHeadLength, tsunamiSkewOffset, tsunamiSmoothDistance, tsunamiFarScale,
       tsunamiFrontEffects, tsunamiPlaneMaterial, waveParamsList, initialSpeed, MaxWaveHeight)

// Behind the front the sea has the tsunami's colour for this far, and then loses it over this distance.
static constexpr float TsunamiColourDistance = 60;
static constexpr float TsunamiFadeDistance = 100;

std::string Ocean::FindFault() const
{
    if (segmentWidth <= 0 || std::nearbyint(surfaceTextureTileDistance / segmentWidth) < 1)
        return "segmentWidth, surfaceTextureTileDistance: above 0, and the texture at least one segment long";
    if (maxDepthDeltaForPeak <= 0 || minPeakScale <= 0 || maxPeakScale <= 0)
        return "maxDepthDeltaForPeak, minPeakScale, maxPeakScale: above 0";
    if (tsunamiHeadLength <= 0 || tsunamiSmoothDistance <= 0)
        return "tsunamiHeadLength, tsunamiSmoothDistance: above 0";
    for (const Ref<OceanWaveParams>& params : waveParamsList)
        if (params && params->occurances > 0)
            return "";
    return "waveParamsList: at least one whose occurances are above 0";
}

void Ocean::OnCreated()
{
    s_instance = this;
    // With such a fault its loops would never end.
    SetEnabled(FindFault().empty());
    m_speed = initialSpeed;
    m_line.segmentWidth = segmentWidth;
    if (tsunamiFrontEffects) {
        m_tsunamiFrontEffectsInstance = TransformUtils::Instantiate(tsunamiFrontEffects.Get(), &GetTransform());
        m_tsunamiFrontEffectsInstance->SetActive(false);
    }
    ListenForLife(Location::Loaded, &Ocean::Reset);
    ListenForLife(Location::OriginChanged, &Ocean::OnLocationOriginChanged);
}

float Ocean::SeaLevel() const { return GetTransform().WorldPosition().y; }

void Ocean::Reset()
{
    Vec3 position = GetTransform().WorldPosition();
    position.y = Location::Instance() ? Location::Instance()->AccumulatedOriginOffset().y : position.y;
    GetTransform().SetWorldPosition(position);
    m_depthLimiters.clear();
    m_speed = initialSpeed;
    m_isLaid = false;
}

void Ocean::LayAnew(float posX)
{
    Vec3 position = GetTransform().WorldPosition();
    GetTransform().SetWorldPosition({posX, position.y, position.z});
    m_currentWaveEndPos = posX - float(m_closeWidth.left);
    m_waveInfoList.clear();
    m_waveParamsQueue.clear();
    m_currentWaveParams = nullptr;
    m_currentWaveParamsCount = 0;
    m_isLaid = true;
}

void Ocean::OnLocationOriginChanged(Vec3 offset)
{
    GetTransform().Move(offset);
    m_line.start += offset.XY();
    m_currentWaveEndPos += offset.x;
    for (WaveInfo& wave : m_waveInfoList) {
        wave.startPos += offset.x;
        wave.endPos += offset.x;
    }
    for (DepthLimiter& limiter : m_depthLimiters) {
        limiter.startPos += offset.x;
        limiter.endPos += offset.x;
    }
}

std::optional<float> Ocean::GetHeight(float posX) const
{
    if (River::Instance())
        if (auto height = River::Instance()->GetHeight(posX))
            return height;
    return m_line.HeightAt(posX);
}

std::optional<float> Ocean::Raycast(Vec3 start, Vec3 end, Vec3 boundsMin, Vec3 boundsMax) const
{
    if (River::Instance())
        if (auto distance = River::Instance()->Raycast(start, end, boundsMin, boundsMax))
            return distance;
    return m_line.RayCast(start.XY(), end.XY(), boundsMin.x, boundsMax.x);
}

void Ocean::OnLateFrame()
{
    if (!MainCamera::Instance())
        return;
    FitView();
    FollowCamera();
    UpdateWaves();
    UpdateTsunami();
    if (m_waveInfoList.empty())
        return;
    UpdateSegments();
    UpdateMeshes();
}

void Ocean::FitView()
{
    bool isNewClose = m_closeWidth.Measure(surfaceDistance), isNewFar = m_farWidth.Measure(planeDistance);
    if (!isNewClose && !isNewFar)
        return;
    m_line.Reset(int(std::ceil(m_closeWidth.Whole() / segmentWidth)));
    MakeMeshes();
}

// Where the view jumps, as on the way from one ride to the next, the sea begins anew.
void Ocean::FollowCamera()
{
    float eye = MainCamera::Instance()->GetTransform().WorldPosition().x;
    if (!m_isLaid || std::abs(eye - GetTransform().WorldPosition().x) > segmentWidth * float(m_line.Count()))
        LayAnew(eye);
    Vec3 position = GetTransform().WorldPosition();
    for (; position.x < eye; position.x += segmentWidth)
        m_line.Turn();
    GetTransform().SetWorldPosition(position);
    m_line.start = {position.x - float(m_closeWidth.left), position.y};
}

// The front rises as half a wave from the sea to its full height. All places count from the left end of the surface.
void Ocean::UpdateTsunami()
{
    float reach = -float(m_farWidth.left), height = 0, top = 0;
    if (*FindFlood) {
        Flood flood = (*FindFlood)();
        reach = std::min(flood.posX - m_line.start.x, float(m_farWidth.right));
        height = flood.height;
        top = height + flood.heightOffset;
    }
    m_tsunamiPosX = m_line.start.x + reach;

    int count = int(m_tsunamiHeadSegments.size()), end = int(std::ceil(reach / segmentWidth));
    m_tsunamiHeadSegmentOffset = end - count;
    std::vector<Vec3>& corners = m_tsunamiMesh.GetMesh().positions;
    std::vector<Vec2>& uvs = m_tsunamiMesh.GetMesh().uvs;
    corners[0].y = top;
    corners[1].y = top * tsunamiFarScale;
    float x = segmentWidth * float(end - count) - float(m_closeWidth.left);
    // How much of the front still lies ahead: 1 at its full height, 0 at its foot.
    float toFoot = 1 - (float(end) - reach / segmentWidth) / float(count);
    for (int i = 0; i < count; i++) {
        float share = (std::sin((toFoot - 0.5f) * Pi) + 1) * 0.5f;
        Segment& segment = m_tsunamiHeadSegments[size_t(i)];
        segment = {top * share, toFoot * toFoot * tsunamiSkewOffset, height * share, share};
        size_t near = m_tsunamiMesh.Corner(size_t(i) + 1, 0), far = m_tsunamiMesh.Corner(size_t(i) + 1, 1);
        corners[near].x = corners[far].x = x + segment.offset;
        corners[near].y = segment.farPos;
        corners[far].y = segment.farPos * tsunamiFarScale;
        uvs[near].x = uvs[far].x = 1 - share;
        x += segmentWidth;
        toFoot = std::max(0.0f, toFoot - 1 / float(count));
    }
    m_tsunamiMesh.GetMesh().bounds = {{-float(m_farWidth.left), 0, -surfaceExtrudeHalfWidth}, {x, top, planeDistance}};
    m_tsunamiMesh.GetMesh().MarkChanged();
    if (m_tsunamiFrontEffectsInstance) {
        m_tsunamiFrontEffectsInstance->SetActive(end >= 1);
        if (end >= 1)
            PlaceFrontEffects();
    }
}

// The effects stand at the foot of the front, or up where it leaves the ground when it comes over land.
void Ocean::PlaceFrontEffects()
{
    PhysicsManager* physics = PhysicsManager::Instance();
    auto groundAt = [&](Vec2 pos) { return physics ? physics->GetGroundHeight(pos.x) : std::optional<float>(); };
    auto place = [this](Vec2 pos) { m_tsunamiFrontEffectsInstance->GetTransform().SetWorldPosition(Vec3(pos)); };

    float seaLevel = SeaLevel();
    Vec2 foot{m_tsunamiPosX, seaLevel};
    float ground = groundAt(foot).value_or(seaLevel);
    if (ground <= seaLevel)
        return place(foot);
    int count = int(m_tsunamiHeadSegments.size());
    for (int k = 0; k < count; k++) {
        Vec2 point{m_tsunamiPosX - float(k + 1) * segmentWidth,
                   seaLevel + m_tsunamiHeadSegments[size_t(count - 1 - k)].farPos};
        auto below = groundAt(point);
        if (!below)
            return;
        if (point.y >= *below) {
            Vec2 crossing = point;
            GeometryUtils::LineLineIntersection2D(foot, point, {foot.x, ground}, {point.x, *below}, crossing);
            return place(crossing);
        }
        foot = point;
        ground = *below;
    }
}

void Ocean::UpdateSegments()
{
    int headEnd = m_tsunamiHeadSegmentOffset + int(m_tsunamiHeadSegments.size());
    size_t wave = 0;
    for (int j = 0; j < m_line.Count(); j++) {
        if (j < headEnd) {
            m_line[j] = m_tsunamiHeadSegments[size_t(std::max(0, j - m_tsunamiHeadSegmentOffset))];
            continue;
        }
        float x = m_line.PosX(j);
        while (wave + 1 < m_waveInfoList.size() && x >= m_waveInfoList[wave].endPos)
            wave++;
        Segment& segment = m_line[j] = WaveAt(m_waveInfoList[wave], x);
        float calm = std::min(1.0f, segmentWidth * float(j - headEnd) / tsunamiSmoothDistance);
        segment.pos *= calm;
        segment.offset *= calm;
    }
}

void Ocean::MakeMeshes()
{
    auto points = size_t(m_line.Count());
    float left = -float(m_closeWidth.left), right = float(m_closeWidth.right);
    m_foregroundMesh.Resize(points, 2);
    m_foregroundMesh.GetMesh().colors.assign(points * 2, Color32(0, 0, 0, 0));
    m_surfaceMesh.Resize(points, 3);
    for (size_t k = 0; k < points; k++) {
        float x = left + float(k) * segmentWidth;
        std::vector<Vec3>& cut = m_foregroundMesh.GetMesh().positions;
        cut[m_foregroundMesh.Corner(k, 0)] = {x, -segmentHeight, -surfaceExtrudeHalfWidth};
        cut[m_foregroundMesh.Corner(k, 1)] = {x, MaxWaveHeight, -surfaceExtrudeHalfWidth};
        m_foregroundMesh.GetMesh().uvs[m_foregroundMesh.Corner(k, 0)] = {float(k) / float(points), 0};
        m_foregroundMesh.GetMesh().uvs[m_foregroundMesh.Corner(k, 1)] = {float(k) / float(points), 1};
        std::vector<Vec2>& uvs = m_surfaceMesh.GetMesh().uvs;
        uvs[m_surfaceMesh.Corner(k, 0)].y = 0;
        uvs[m_surfaceMesh.Corner(k, 1)].y = 2 * surfaceExtrudeHalfWidth / surfaceDistance;
        uvs[m_surfaceMesh.Corner(k, 2)].y = 1;
    }
    m_backgroundMesh.Write(
        std::array{StripPoint{{left, -segmentDepth, surfaceDistance}, {left, 0, surfaceDistance}, {}},
                   StripPoint{{right, -segmentDepth, surfaceDistance}, {right, 0, surfaceDistance}, {}}});

    m_tsunamiHeadSegments.resize(size_t(std::ceil(tsunamiHeadLength / segmentWidth)) + 1);
    m_tsunamiMesh.Resize(m_tsunamiHeadSegments.size() + 1, 2);
    for (size_t i = 0; i < m_tsunamiHeadSegments.size() + 1; i++)
        for (size_t row = 0; row < 2; row++) {
            size_t corner = m_tsunamiMesh.Corner(i, row);
            m_tsunamiMesh.GetMesh().positions[corner] = {-float(m_farWidth.left), 0,
                                                         row ? planeDistance : surfaceDistance};
            m_tsunamiMesh.GetMesh().uvs[corner] = {0, float(row)};
        }

    if (GetTransform().Find("SurfaceMesh"))
        return;
    ShowMesh(*this, "ForegroundMesh", m_foregroundMesh.GetMesh(), material);
    ShowMesh(*this, "SurfaceMesh", m_surfaceMesh.GetMesh(), surfaceMaterial);
    ShowMesh(*this, "BackgroundMesh", m_backgroundMesh.GetMesh(), backgroundMaterial);
    ShowMesh(*this, "TsunamiMesh", m_tsunamiMesh.GetMesh(), tsunamiPlaneMaterial);
}

void Ocean::UpdateMeshes()
{
    Mesh &cut = m_foregroundMesh.GetMesh(), &surface = m_surfaceMesh.GetMesh();
    // The texture runs to and fro, and keeps to its place while the world is shifted.
    float runX = m_line.start.x - (Location::Instance() ? Location::Instance()->AccumulatedOriginOffset().x : 0);
    float tile = std::nearbyint(surfaceTextureTileDistance / segmentWidth);
    float along = std::nearbyint(runX / segmentWidth);
    float highest = 0;
    for (int j = 0; j < m_line.Count(); j++) {
        const Segment& segment = m_line[j];
        auto k = size_t(j);
        float height = segment.pos + surfaceOffset;
        highest = std::max(highest, height);
        size_t bottom = m_foregroundMesh.Corner(k, 0), top = m_foregroundMesh.Corner(k, 1);
        Vec3& edge = cut.positions[top];
        edge = {cut.positions[bottom].x + segment.offset, height, -surfaceExtrudeHalfWidth};

        float fade = Clamp01((m_tsunamiPosX - m_line.PosX(j) - TsunamiColourDistance) / TsunamiFadeDistance);
        float colour = Square(1 - fade) * segment.tsunamiRatio;
        cut.colors[bottom] = cut.colors[top] = Color{colour, colour, colour, colour};

        size_t front = m_surfaceMesh.Corner(k, 0), back = m_surfaceMesh.Corner(k, 1), far = m_surfaceMesh.Corner(k, 2);
        surface.positions[front] = edge;
        surface.positions[back] = {edge.x, edge.y, edge.z + 2 * surfaceExtrudeHalfWidth};
        surface.positions[far] = {edge.x, segment.farPos, surfaceDistance};
        surface.uvs[front].x = surface.uvs[back].x = surface.uvs[far].x = PingPong(along + float(j), tile) / tile;
    }
    float left = -float(m_closeWidth.left), right = float(m_closeWidth.right);
    cut.bounds = {{left, -segmentDepth, -surfaceExtrudeHalfWidth}, {right, highest, -surfaceExtrudeHalfWidth}};
    surface.bounds = {cut.bounds.min, {right, highest, surfaceDistance}};
    cut.MarkChanged();
    surface.MarkChanged();
}

} // namespace vantrel
