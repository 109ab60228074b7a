#include "ui/missions/Mission_Credits.h"

#include "core/PhysicsManager.h"
#include "engine/content/Fields.h"
#include "engine/object/Object.h"
#include "presentation/camera/MainCamera.h"
#include "scoring/comments/Comment.h"
#include "scoring/comments/CommentManager.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/run/GUIPiece_GameScore.h"
#include "ui/run/GUIScreen_GameCredits.h"
#include "ui/run/HUDPieces.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(Mission_Credits::Entry, prefab, offset, radius)
FIELDS(Mission_Credits, entries, spawnDistance, cullDistance, heightOffset, depthOffset)

void Mission_Credits::OnStartMission()
{
    m_nextEntryIndex = 0;
    m_nextSpawnPos = 0;
    ListenForLife(Location::OriginChanged, &Mission_Credits::OnOriginChanged);
    // The commentator's bubble would hide the boards.
    if (Ref<CommentManager> commentator = CommentManager::Instance())
        commentator->UnloadAllComments();
    // There is no score to show.
    for (GUIPiece* piece :
         std::initializer_list<GUIPiece*>{GUIPiece::Get<GUIPiece_GameScore>(), GUIPiece::Get<GUIPiece_GameDistance>()})
        if (piece)
            Listen(piece->Showing, [piece] { piece->SnapHide(); });
}

void Mission_Credits::OnStopMission(StopMissionResult result)
{
    Unlisten(Location::OriginChanged, &Mission_Credits::OnOriginChanged);
    for (const Ref<Object>& entry : std::exchange(m_entryInstances, {}))
        engine::Destroy(entry);
    if (result == StopMissionResult::Finish)
        GUIScreenManager::ForceSetScreen<GUIScreen_GameCredits>();
    else
        Super::OnStopMission(result);
}

void Mission_Credits::OnOriginChanged(Vec3 offset)
{
    m_nextSpawnPos += int(offset.x);
    for (const Ref<Object>& entry : m_entryInstances)
        entry->GetTransform().SetWorldPosition(entry->GetTransform().WorldPosition() + offset);
}

void Mission_Credits::OnUpdateMission()
{
    if (!MainCamera::Instance() || !PhysicsManager::Instance())
        return;
    CullEntries();
    if (m_nextEntryIndex < entries.size())
        SpawnNextEntry();
    else if (m_entryInstances.empty())
        Finish();
}

void Mission_Credits::CullEntries()
{
    int edge = MainCamera::Instance()->GetCameraLeftPosX(GetTransform().WorldPosition().z) - cullDistance;
    std::erase_if(m_entryInstances, [&](const Ref<Object>& entry) {
        bool isBehind = !entry || int(std::floor(entry->GetTransform().WorldPosition().x)) < edge;
        if (isBehind && entry)
            engine::Destroy(entry);
        return isBehind;
    });
}

void Mission_Credits::SpawnNextEntry()
{
    const Entry& entry = entries[m_nextEntryIndex];
    PhysicsManager& physics = *PhysicsManager::Instance();
    int x = MainCamera::Instance()->GetCameraRightPosX(0) + spawnDistance;
    if (x < m_nextSpawnPos || physics.IsPositionInOrAboveCave(x))
        return;
    std::optional<float> height = physics.GetGroundHeight(float(x));
    std::optional<float> heightBeyond = physics.GetGroundHeight(float(x + entry.radius));
    if (!height || !heightBeyond)
        return;
    m_entryInstances.push_back(Instantiate(
        entry.prefab.Get(), Vec3{float(x), heightOffset + (*height + *heightBeyond) / 2, depthOffset}, Quat()));
    if (++m_nextEntryIndex < entries.size())
        m_nextSpawnPos = x + entries[m_nextEntryIndex].offset;
}

} // namespace vantrel
