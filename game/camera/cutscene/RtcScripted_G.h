/// Plays a scripted cutscene. Informs the cutscene's agent when an actor has arrived at his mark, and when the player
/// wants to skip. Also updates the actors' jaws, the fog and the figures' lights.
#pragma once

#include "CamFog_C.h"
#include "LipSynchData.h"
#include "RtcPlayer_Z.h"

class CreaturesMove_G;
class RtcScriptAgent_G;
using CreaturesMove_GHdl = Handle_Z<CreaturesMove_G>;

class RtcScripted_G : public RtcPlayer_Z {
public:
    void Reset() override;
    void Start(const Handle_Z<Game_Z>& game) override;
    void Update(f32 dt) override;

    // ---- Actors on their way to a mark. Once an actor is there, the agent gets msg_rtc_goto_ended in every frame,
    // with the actor's index.
    void AddGotoPlayer(const CreaturesMove_GHdl& walker) { walkers.Add(walker); }
    /// Removes one entry; an actor may have several.
    void RemoveGotoPlayer(const CreaturesMove_GHdl& walker);
    void RemoveAllGotoPlayer() { walkers.Empty(); }
    s32 GetNbGotoPlayers() const { return walkers.GetSize(); }
    /// Null for an index beyond the last.
    CreaturesMove_GHdl GetGotoPlayer(s32 index) const;
    static bool HasArrived(const CreaturesMove_GHdl& walker);

    Handle_Z<RtcScriptAgent_G> Owner;

protected:
    void UpdateLod(f32 dt) override {}

private:
    void ReadSkipButton(f32 dt);
    bool IsSkipWanted() const;
    void UpdateCamera(f32 dt);

    CamFog_C fog;
    DynArray_Z<CreaturesMove_GHdl, 4> walkers;
    DynArray_Z<LipSynchData> lips; ///< one for each actor
    f32 skipHeldFor = 0;           ///< seconds
};
