// A door that flies open before the hero as he runs into it.
#pragma once

#include "core/Common.h"
#include "engine/physics/Contact2D.h"
#include "engine/system/Maths.h"

namespace vantrel {

class AvalancheDestroyable;
class Player;
class Sound;
class SoundEffect;

class DoorTrigger : public Component, public TriggerReceiver {
    COMPONENT(DoorTrigger, Component)
public:
    enum class State { Closed, Opening, Open };

    std::string doorCategory = "cabin";
    Needed<Transform> doorPivot;
    // Degrees about the axis, closed and open.
    float doorStartYaw = -45;
    float doorEndYaw = 0;
    Vec3 doorRotationAxis{0, 1, 0};
    float doorOpeningDuration = 0.5f;
    Ref<Sound> openSound;
    Ref<Sound> reopenSound;
    // Now and then the door opens with one of them, each in its turn.
    std::vector<Ref<Sound>> randomSounds;
    float randomSoundChance = 0.25f;
    Ref<Object> openEffectPrefab;
    bool igniteOnTrigger = false;
    // The house that it belongs to: some stunts bring that down.
    Ref<AvalancheDestroyable> ownerDestroyable;

    static inline StaticEvent<Player&, DoorTrigger&> OnPlayerOpenDoor;

    void OpenDoor();
    void OnPlayerTrigger(Player& player);
    void OnTriggerEnter(Collider2D& other) override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;

private:
    void Turn(float yaw);
    void PlaySound(const Ref<Sound>& sound);

    State m_state = State::Closed;
    float m_stateTimer = 0;
    Ref<SoundEffect> m_soundEffect;
    int m_randomSoundIndex = 0;
};

} // namespace vantrel
