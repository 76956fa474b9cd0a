/// The player of a scripted cutscene. It tells its agent who has arrived on his mark and that the player wants to skip,
/// and keeps jaws, fog and the figures' lights going.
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

    // ---- Who is on his way. From his arrival on, the agent hears msg_rtc_goto_ended in every frame, with his index.
    void AddGotoPlayer(const CreaturesMove_GHdl& walker) { walkers.Add(walker); }
    /// Once: he may be listed several times.
    void RemoveGotoPlayer(const CreaturesMove_GHdl& walker);
    void RemoveAllGotoPlayer() { walkers.Empty(); }
    s32 GetNbGotoPlayers() const { return walkers.GetSize(); }
    /// Null beyond the last.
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
