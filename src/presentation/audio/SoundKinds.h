// How screens, figures and the world say what kind of sound they mean. SoundManager.h is for those who play one.
#pragma once

namespace engine {
class AudioSource;
}

namespace vantrel {

class AudioSourceSettings;
class Sound;

enum class SoundGroup { World, UI, World_NPCActorEffects, World_2D };
enum class DuckGroup { World, UI, Music };
enum class ButtonSoundType { Silent, Normal, Back, Subtle };
enum class TransitionSoundType { Silent, Normal };

// Moments at which a figure may say something: VOSource has the sounds.
enum class VOEvent {
    Select,
    Initial,
    Chatter,
    AttachmentChatter,
    TitleChatter,
    Collide,
    Ignite,
    AttachmentIgnite,
    Jump,
    Land,
    BadLand,
    Attach,
    Detach,
    Mount,
    DismountWarning,
    AutoDismount,
    AddAttachment,
    TumbleTap,
    TumbleRecover,
    Piledrive,
    PiledriveTap,
    PiledriveRecover,
    Burn,
    KnockOver,
};

} // namespace vantrel
