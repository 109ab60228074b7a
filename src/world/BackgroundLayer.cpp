#include "world/BackgroundLayer.h"

#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "presentation/camera/MainCamera.h"
#include "world/Location.h"

namespace vantrel {

FIELDS(BackgroundLayer, pace, altitudePace, width, drift)

void BackgroundLayer::OnCreated()
{
    for (Object* child : GetObject().Children())
        m_pieces.push_back({&child->GetTransform(), child->GetTransform().Position()});
}

void BackgroundLayer::OnLateFrame()
{
    const MainCamera* camera = MainCamera::Instance();
    if (!camera || !Location::Instance())
        return;
    Vec3 eye = camera->GetTransform().WorldPosition();
    float run = eye.x - Location::Instance()->AccumulatedOriginOffset().x;
    float slid = run * pace + drift * float(Time::Now());
    float sunk = camera->GetSmoothedAltitude() * altitudePace;
    for (const Piece& piece : m_pieces)
        if (piece.transform)
            piece.transform->SetWorldPosition({eye.x + Repeat(piece.position.x - slid + width / 2, width) - width / 2,
                                               eye.y + piece.position.y - sunk, piece.position.z});
}

} // namespace vantrel
