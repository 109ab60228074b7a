#include "world/placement/RandomLook.h"

#include "engine/content/Fields.h"
#include "engine/picture/Renderer.h"
#include "engine/picture/Texture.h"

namespace vantrel {

FIELDS(RandomOffset, offsetRange)
FIELDS(RandomRotation, axis, minRotation, maxRotation)
FIELDS(RandomEulerRotation, rotationRange)
FIELDS(RandomScale, scale)
FIELDS(RandomTexture, textures)

void RandomOffset::OnCreated() { m_initialPosition = GetTransform().Position(); }
void RandomOffset::OnEnabled() { GetTransform().SetPosition(m_initialPosition + offsetRange.GetRandomValue()); }

void RandomRotation::OnCreated() { m_initialRotation = GetTransform().Rotation(); }
void RandomRotation::OnEnabled()
{
    GetTransform().SetRotation(Quat::AngleAxis(Random::Range(minRotation, maxRotation), axis) * m_initialRotation);
}

void RandomEulerRotation::OnCreated() { m_initialRotation = GetTransform().Rotation(); }
void RandomEulerRotation::OnEnabled()
{
    GetTransform().SetRotation(Quat::Euler(rotationRange.GetRandomValue()) * m_initialRotation);
}

void RandomScale::OnCreated() { m_initialScale = GetTransform().Scale(); }
void RandomScale::OnEnabled() { GetTransform().SetScale(m_initialScale * scale.GetRandomValue()); }

std::string RandomTexture::FindFault() const { return textures.empty() ? "textures: at least one" : ""; }

void RandomTexture::OnEnabled()
{
    auto* renderer = GetComponent<Renderer>();
    if (renderer && !textures.empty())
        renderer->OwnMaterial().texture = Random::Pick(textures);
}

} // namespace vantrel
