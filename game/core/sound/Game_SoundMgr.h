/// Plays sounds that follow a moving thing. They come from a pool of emitters, and are always sounds of the object
/// "IT_SOUND". A sound fades out when it is no longer requested. At present, none is heard: the only request comes from
/// a body that hits a creature, and bodies don't detect such hits yet.
#pragma once

#include "ObjectGame_Z.h"

class IT_SOUND;

class Game_SoundMgr : public ObjectGame_Z {
public:
    static constexpr s32 NbEmitters = 32;

    /// The pool stays empty when the libraries have no "IT_SOUND".
    void SetGame(const Game_ZHdl& owner) override;
    void Reset() override;
    void Update(f32 dt) override;

    /// Must be called repeatedly: the sound begins to fade half a second after the last call. `range` is the distance
    /// up to which it is heard. When all emitters are busy with other sounds, nothing plays.
    void PlaySoundWithAgent(const Agent_ZHdl& agent, s32 sound, f32 volume, f32 pitch, bool fadeIn, bool restart,
                            f32 range);
    /// Moves the agent's sounds to its current position.
    void UpdateAgent(const Agent_ZHdl& agent);

private:
    template <class Matches>
    IT_SOUND* FindEmitter(Matches matches) const;

    DynArray_Z<Handle_Z<IT_SOUND>, 8> emitters;
};

/// The manager of the current level; null when there is no level.
Game_SoundMgr* GameSoundMgr();
