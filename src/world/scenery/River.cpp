#include "world/scenery/River.h"

#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/picture/Renderer.h"
#include "engine/system/Time.h"
#include "presentation/camera/MainCamera.h"
#include "world/Location.h"
#include "world/Terrain.h"

namespace vantrel {

FIELDS(River, riverDepth, maxPoolDepth, segmentWidth, segmentHeight, surfaceOffset, surfaceFrontWidth, surfaceBackWidth,
       surfaceDistance, surfaceTextureTileDistance, backgroundHeight, backgroundWidth, backgroundTextureTileDistance,
       lookAheadSegmentCount, material, backgroundMaterial, surfaceTopMaterial, surfaceBottomMaterial, surfaceSpeed)

static Vec2 RunOffset() { return Location::Instance() ? Location::Instance()->AccumulatedOriginOffset() : Vec2(); }

std::string River::FindFault() const
{
    if (segmentWidth <= 0 ||
        std::nearbyint(std::min(surfaceTextureTileDistance, backgroundTextureTileDistance) / segmentWidth) < 1)
        return "segmentWidth, surfaceTextureTileDistance, backgroundTextureTileDistance: above 0, and the textures at "
               "least one segment long";
    return riverDepth > 0 && backgroundHeight >= 0 ? "" : "riverDepth, backgroundHeight: above 0";
}

void River::OnCreated()
{
    // With such a fault its loops would never end.
    SetEnabled(FindFault().empty());
    GetObject().AddComponent<MeshRenderer>().mesh = &m_waterMesh.GetMesh();
    GetComponent<MeshRenderer>()->SetSharedMaterial(material);
    ListenForLife(Location::OriginChanged, &River::OnLocationOriginChanged);
}

void River::OnEnabled()
{
    s_instance = this;
    m_line.segmentWidth = segmentWidth;
    m_line.start = {GetTransform().WorldPosition().x, RunOffset().y};
    Reset();
    Listen(Location::Loaded, [this] {
        // Back to where a new ride begins, and to its height. By itself the river only ever moves on to the right.
        Vec3 position = GetTransform().WorldPosition();
        position.y += RunOffset().y - m_line.start.y;
        m_line.start.y = RunOffset().y;
        position.x = MainCamera::Instance() ? MainCamera::Instance()->GetTransform().WorldPosition().x - m_width.Whole()
                                            : position.x;
        GetTransform().SetWorldPosition(position);
        Reset();
    });
}

void River::OnDisabled()
{
    if (*s_instance == this)
        s_instance = nullptr;
}

void River::Reset()
{
    m_filledSegmentCount = 0;
    m_oceanPosX.reset();
    m_surfaceUVOffset = 0;
}

void River::OnLocationOriginChanged(Vec3 offset)
{
    GetTransform().Move(offset);
    m_line.start += offset.XY();
    if (m_oceanPosX)
        *m_oceanPosX += offset.x;
}

float River::GetDepth(Vec3 pos) const
{
    std::optional<float> ground;
    if (PhysicsManager::Instance())
        ground = PhysicsManager::Instance()->GetGroundHeightBelow(pos.XY());
    return ground ? std::max(0.0f, m_line.start.y - *ground) : 0;
}

bool River::GetBackgroundOffset(float posX, Vec3& backgroundOffset) const
{
    int k = 0;
    float t = 0;
    if (!m_line.Find(posX, k, t))
        return false;
    const Segment &left = m_line[k], &right = m_line[k + 1];
    Vec2 offset = Lerp(left.backgroundOffset, right.backgroundOffset, t);
    backgroundOffset = {offset.x, offset.y + Lerp(left.depth, right.depth, t), surfaceBackWidth};
    return true;
}

void River::OnLateFrame()
{
    if (!MainCamera::Instance())
        return;
    FitView();
    FollowCamera();
    FillSegments();
    UpdateMeshes();
    const Mat4& matrix = GetTransform().Matrix();
    int layer = GetObject().Layer();
    if (surfaceTopMaterial)
        DrawMesh(m_surfaceMesh.GetMesh(), matrix, *surfaceTopMaterial, layer);
    if (surfaceBottomMaterial)
        DrawMesh(m_surfaceMesh.GetMesh(), matrix, *surfaceBottomMaterial, layer);
    if (backgroundMaterial)
        DrawMesh(m_backgroundMesh.GetMesh(), matrix, *backgroundMaterial, layer);
}

void River::FitView()
{
    if (!m_width.Measure(surfaceDistance))
        return;
    m_visibleSegmentCount = int(std::ceil(m_width.Whole() / segmentWidth));
    m_line.Reset(m_visibleSegmentCount + std::max(lookAheadSegmentCount, 0));
    m_filledSegmentCount = 0;
    m_line[m_line.Count() - 1].pos = GetTransform().WorldPosition().y - m_line.start.y;
    MakeMeshes();
}

void River::FollowCamera()
{
    Vec3 position = GetTransform().WorldPosition();
    float target = MainCamera::Instance()->GetTransform().WorldPosition().x - float(m_width.left);
    if (m_oceanPosX)
        target = std::min(target, *m_oceanPosX - segmentWidth * float(m_visibleSegmentCount));
    for (; position.x < target; position.x += segmentWidth) {
        m_line.Turn();
        m_filledSegmentCount = std::max(0, m_filledSegmentCount - 1);
    }
    GetTransform().SetWorldPosition(position);
    m_line.start.x = position.x;
}

void River::FillSegments()
{
    for (; m_filledSegmentCount < m_line.Count() - 1; m_filledSegmentCount++) {
        Segment& segment = m_line[m_filledSegmentCount];
        float x = m_line.PosX(m_filledSegmentCount), height = 0, depth = 0;
        // The sea may be known and yet lie further ahead: a window of another shape has all segments filled anew.
        if (m_oceanPosX && x >= *m_oceanPosX) {
            segment = {};
            continue;
        }
        Vec3 normal;
        if (!Terrain::Instance() || !Terrain::Instance()->GetMinWaterHeight(x, riverDepth, height, normal, depth))
            return;
        segment = {height - m_line.start.y, depth, normal.XY() * backgroundHeight};
        if (segment.pos <= 0)
            m_oceanPosX = x;
    }
}

void River::MakeMeshes()
{
    auto points = size_t(m_visibleSegmentCount);
    m_waterMesh.Resize(points, 2);
    m_surfaceMesh.Resize(points, 2);
    m_backgroundMesh.Resize(points, 3);
    for (size_t k = 0; k < points; k++) {
        float x = float(k) * segmentWidth, share = float(k) / float(points);
        Mesh &water = m_waterMesh.GetMesh(), &surface = m_surfaceMesh.GetMesh(), &bank = m_backgroundMesh.GetMesh();
        size_t low = m_waterMesh.Corner(k, 0), high = m_waterMesh.Corner(k, 1), foot = m_backgroundMesh.Corner(k, 0);
        water.positions[low] = {x, -segmentHeight, -surfaceFrontWidth};
        water.positions[high] = {x, -maxPoolDepth, -surfaceFrontWidth};
        surface.positions[low] = {x, -maxPoolDepth, 0};
        surface.positions[high] = {x, 0, surfaceDistance};
        for (Mesh* mesh : {&water, &surface}) {
            mesh->uvs[low] = {share, 0};
            mesh->uvs[high] = {share, 1};
        }
        bank.positions[foot] = {x, 0, surfaceFrontWidth};
        bank.positions[foot + 1] = {x, 0, surfaceBackWidth};
        bank.positions[foot + 2] = {x, 0, surfaceBackWidth + backgroundWidth};
        bank.uvs[foot + 1].y = 0.5f;
        bank.uvs[foot + 2].y = 1;
    }
}

void River::UpdateMeshes()
{
    m_surfaceUVOffset -= surfaceSpeed * Time::Delta();
    // Textures run to and fro, and keep to their places while the world is shifted.
    float runX = GetTransform().WorldPosition().x - RunOffset().x;
    float surfaceTile = std::nearbyint(surfaceTextureTileDistance / segmentWidth);
    float bankTile = std::nearbyint(backgroundTextureTileDistance / segmentWidth);
    float alongSurface = std::nearbyint((runX + m_surfaceUVOffset) / segmentWidth);
    float alongBank = std::nearbyint(runX / segmentWidth);
    float own = GetTransform().WorldPosition().y - m_line.start.y;
    float footShare = 0.5f * riverDepth / (riverDepth + backgroundHeight);

    Mesh &water = m_waterMesh.GetMesh(), &surface = m_surfaceMesh.GetMesh(), &bank = m_backgroundMesh.GetMesh();
    for (int j = 0; j < m_visibleSegmentCount; j++) {
        const Segment& segment = m_line[j];
        auto k = size_t(j);
        size_t low = m_waterMesh.Corner(k, 0), high = m_waterMesh.Corner(k, 1), foot = m_backgroundMesh.Corner(k, 0);
        float height = segment.pos - own;
        water.positions[high].y = height + surfaceOffset;
        water.positions[low].y = height - maxPoolDepth;
        surface.positions[low] = surface.positions[high] = water.positions[high];
        surface.positions[high].z = surfaceBackWidth;
        surface.uvs[low].x = surface.uvs[high].x = PingPong(alongSurface + float(j), surfaceTile) / surfaceTile;

        bank.positions[foot].y = height - segment.depth;
        for (size_t corner : {foot + 1, foot + 2}) {
            bank.positions[corner].x = water.positions[high].x + segment.backgroundOffset.x;
            bank.positions[corner].y = height + segment.backgroundOffset.y;
        }
        for (size_t corner : {foot, foot + 1, foot + 2})
            bank.uvs[corner].x = PingPong(alongBank + float(j), bankTile) / bankTile;
        bank.uvs[foot].y = footShare * (1 - segment.depth / riverDepth);
    }
    for (Strip* mesh : {&m_waterMesh, &m_surfaceMesh, &m_backgroundMesh})
        mesh->Finish();
}

} // namespace vantrel
