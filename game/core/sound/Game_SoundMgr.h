/// Plays sounds that follow a moving thing for as long as it asks for them. They come from a pool of emitters, and
/// their numbers are always those of the object "IT_SOUND". Nothing is heard through it at present: only a body that
/// hits a creature would ask, and no body notices such a hit.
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

    /// Must be called again and again: the sound begins to fade half a second after the last call. `range` is how far
    /// it is heard. When all emitters are busy, nothing plays.
    void PlaySoundWithAgent(const Agent_ZHdl& agent, s32 sound, f32 volume, f32 pitch, bool fadeIn, bool restart,
                            f32 range);
    /// Moves the agent's sounds to where it is now.
    void UpdateAgent(const Agent_ZHdl& agent);

private:
    template <class Matches>
    IT_SOUND* FindEmitter(Matches matches) const;

    DynArray_Z<Handle_Z<IT_SOUND>, 8> emitters;
};

/// That of the current level; null without one.
Game_SoundMgr* GameSoundMgr();
