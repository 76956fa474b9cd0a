/// Sounds that follow what moves, for as long as it asks for them: rolling, sliding, scraping. They come from a pool of
/// emitters, and their numbers are those of the table of the object "IT_SOUND", whoever asks.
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

    /// To be asked again and again: half a second after the last time the sound fades. `range`: how far it is heard.
    /// Dropped when all emitters are busy.
    void PlaySoundWithAgent(const Agent_ZHdl& agent, s32 sound, f32 volume, f32 pitch, bool fadeIn, bool restart,
                            f32 range);
    /// Its sounds move to where it is now.
    void UpdateAgent(const Agent_ZHdl& agent);

private:
    template <class Matches>
    IT_SOUND* FindEmitter(Matches matches) const;

    DynArray_Z<Handle_Z<IT_SOUND>, 8> emitters;
};

/// The played level's; null without one.
Game_SoundMgr* GameSoundMgr();
