#include "player/effects/LandingTurn.h"

#include "core/GeometryUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Time.h"
#include "player/Actor.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

FIELDS(LandingTurn, reach, mostOnGround, speed)

void LandingTurn::OnCreated() { m_actor = GetComponent<Actor>(); }

void LandingTurn::OnEnabled()
{
    m_mostLean = 180;
    m_heldSide = 0;
}

void LandingTurn::OnLateFrame()
{
    ModelMesh* figure = m_actor && m_actor->model ? m_actor->model->Mesh() : nullptr;
    if (figure != m_figure) {
        m_figure = figure;
        if (figure) {
            m_place = figure->GetTransform().Position();
            m_rotation = figure->GetTransform().Rotation();
        }
    }
    Show(FindTurn());
}

float LandingTurn::FindTurn()
{
    constexpr float steepest = 0.5f, headRadius = 0.4f;
    RayHit2D below = m_actor->LastGroundRaycastResult();
    bool isOnGround = m_actor->OnGround();
    if (m_actor->InWater() || (!isOnGround && !below.collider)) {
        m_mostLean = 180;
        m_heldSide = 0;
        return 0;
    }
    Vec2 normal = isOnGround ? m_actor->LastGroundContactNormal() : below.normal;
    // Walls aren't a place to land on.
    if (normal.y < steepest)
        normal = {0, 1};
    float height =
        isOnGround ? m_actor->MinHeightAboveGround() : Dot(GetTransform().WorldPosition().XY() - below.point, normal);
    // The lean at which the head just touches the ground.
    float touching = std::acos(Clamp((headRadius - height) / reach, -1.0f, 1.0f)) * RadToDeg;
    m_mostLean = std::min(touching, MoveTowards(m_mostLean, isOnGround ? mostOnGround : 180, speed * Time::Delta()));

    float lean = DeltaAngle(GeometryUtils::RotationFromUp(normal), GeometryUtils::RotationFromUp(m_actor->Up()));
    if (std::fabs(lean) <= m_mostLean) {
        m_heldSide = 0;
        return 0;
    }
    // When the body has turned past upside down the figure goes on to the same side, instead of swinging round.
    if (m_heldSide == 0)
        m_heldSide = Sign(lean);
    else if (Sign(lean) != m_heldSide)
        lean += 360 * m_heldSide;
    return m_heldSide * m_mostLean - lean;
}

// About the body's middle, whatever trick turns the model.
void LandingTurn::Show(float turn)
{
    if (!m_figure)
        return;
    const Transform& model = m_actor->model->GetTransform();
    Quat about = model.Rotation().Inverse() * Quat::AngleAxis(turn, Vec3::Forward) * model.Rotation();
    Vec3 middle = model.Rotation().Inverse() * -model.Position();
    Transform& figure = m_figure->GetTransform();
    figure.SetPosition(middle + about * (m_place - middle));
    figure.SetRotation(about * m_rotation);
}

} // namespace vantrel
