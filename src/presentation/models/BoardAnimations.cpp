#include "presentation/models/BoardAnimations.h"

#include "engine/content/Fields.h"
#include "engine/system/Random.h"
#include "engine/system/Time.h"
#include "presentation/models/ModelRenderer.h"

namespace vantrel {

FIELDS(BoardSpringAnimation, springNodes, punchBaseScale, punchExtendedScale, punchScaleDuration, retractScale,
       retractDelay, retractDuration, jumpModelEvent, shopModelEvent, audioSourceSettings, jumpSounds, jumpSoundVolume)
FIELDS(BoardParamAnimator, model, angleFilter)
FIELDS(BoardStance)
FIELDS(SkiPair, near, far)

void BoardSpringAnimation::OnCreated()
{
    m_audio = &AudioSourceSettings::SourceOf(*this, audioSourceSettings);
    // Only the figure that stands on the board is told of its jumps.
    if (ModelMesh* wearer = ModelMesh::WearerOf(GetObject()))
        ListenForLife(wearer->EventSent, &BoardSpringAnimation::OnModelEvent);
}

void BoardSpringAnimation::OnEnabled()
{
    for (Tween& tween : m_tweens)
        tween.Rewind();
    SetScales(retractScale);
}

void BoardSpringAnimation::OnModelEvent(const ModelMesh::ModelEvent& ev)
{
    if (ev.name == jumpModelEvent)
        Jump();
    else if (ev.name == shopModelEvent)
        SetScales(punchBaseScale);
}

void BoardSpringAnimation::SetScales(Vec3 scale)
{
    for (const Ref<Transform>& node : springNodes)
        if (node)
            node->SetScale(scale);
}

void BoardSpringAnimation::Jump()
{
    SetScales(punchBaseScale);
    if (m_tweens.empty())
        for (const Ref<Transform>& node : springNodes)
            if (node)
                m_tweens.push_back(
                    Tween::Chain(*node,
                                 {Tween::Scale(*node, punchExtendedScale, punchScaleDuration).SetEase(Ease::Punch),
                                  Tween::Pause(retractDelay), Tween::Scale(*node, retractScale, retractDuration)})
                        .UseGameTime()
                        .RunLate());
    for (Tween& tween : m_tweens)
        tween.Restart(false);
    if (jumpSounds.empty())
        return;
    Ref<Sound> sound = Random::Pick(jumpSounds);
    m_audio->clip = sound ? sound->clip.Get() : nullptr;
    m_audio->volume = Random::Range(jumpSoundVolume.min, jumpSoundVolume.max);
    m_audio->Play();
}

void BoardParamAnimator::OnEnabled() { m_lastAngle = GetTransform().WorldRotation().EulerAngles().z; }

void BoardParamAnimator::OnFrame()
{
    float angle = GetTransform().WorldRotation().EulerAngles().z;
    m_lastAngle = LerpAngle(m_lastAngle, angle, angleFilter * Time::Delta());
    if (model)
        model->SetFloat("lean", DeltaAngle(angle, m_lastAngle));
}

void BoardStance::OnFrame()
{
    const auto* renderer = GetComponent<ModelRenderer>();
    const ModelMesh* board = renderer ? renderer->Mesh() : nullptr;
    if (ModelMesh* wearer = ModelMesh::WearerOf(GetObject()))
        wearer->SetBool("ski", board && board->category == "ski");
}

void SkiPair::OnCreated()
{
    m_ahead = near->Position().x;
    if (ModelMesh::WearerOf(GetObject()))
        SetEnabled(false);
    else
        Spread(0);
}

// The waiting hero's skis tip over when he jumps on them. Those that stick in a snowball only turn with it, and stay as
// they are.
void SkiPair::OnFrame()
{
    const Transform* holder = GetTransform().Parent();
    Spread(1 - std::abs(((holder ? holder->Rotation() : Quat()) * Vec3::Right).y));
}

void SkiPair::Spread(float share)
{
    near->SetPosition({m_ahead * share, near->Position().y, near->Position().z});
    far->SetPosition({-m_ahead * share, far->Position().y, far->Position().z});
}

} // namespace vantrel
