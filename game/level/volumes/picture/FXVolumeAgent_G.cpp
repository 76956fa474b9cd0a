/*
 * Links a player to this volume through his FxVolume: Entering sets the link if he is fast enough,
 * and Exiting clears it. Where volumes overlap, the last one entered holds the link, so the
 * methods compare it before they stop particles.
 */
#include "FXVolumeAgent_G.h"
#include "EditorText_G.h"
#include "Visitors_G.h"

static constexpr Words_G FxWords({{"FX", Takes::Name}, {"MINSPEED", Takes::Number}});

void FXVolumeAgent_G::TellWords(WordList_G& words) { words.Add(FxWords); }

void FXVolumeAgent_G::RegisterWithGame(const Game_ZHdl& newGame) {
    constexpr f32 KilometresAnHour = 3.6f;
    VolumeAgent_Z::RegisterWithGame(newGame);
    // "MINSPEED 36" gives 36 / 3.6 = 10 units per second. Without the line, the default 0 lets any
    // speed pass.
    if (const auto line = EXT_Getparameter(GetNode().Get(), FxWords["MINSPEED"]))
        minSpeed = line->Number(1) / KilometresAnHour;
    if (const auto line = EXT_Getparameter(GetNode().Get(), FxWords["FX"])) particle = line->Name(1);
}

void FXVolumeAgent_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    // No player may keep a link to a volume that goes. Exiting passes over players who are linked
    // to another one.
    for (const Player_G* player : Player_G::instances) Exiting(Agent_ZHdl(player->GetHandle()));
    VolumeAgent_Z::UnRegisterFromGame(oldGame);
}

bool FXVolumeAgent_G::ConditionOK(const PlayerMove_G& player) const { return player.GetSpeed().GetNorm() >= minSpeed; }

void FXVolumeAgent_G::Entering(const Agent_ZHdl& agent) {
    PlayerMove_G* player = PlayerMoveOf(agent);
    if (!player || !ConditionOK(*player)) return;
    // Stop the particles of another volume that overlaps this one, because nothing else would.
    if (const FXVolumeAgent_G* last = player->FxVolume.Get(); last && last->particle != particle)
        player->StopParticleFXVolume();
    // If both volumes name the same particles, only the link changes and they play on.
    player->FxVolume = Handle_Z<FXVolumeAgent_G>(GetHandle());
}

void FXVolumeAgent_G::Exiting(const Agent_ZHdl& agent) {
    PlayerMove_G* player = PlayerMoveOf(agent);
    // He may already have entered an overlapping volume, whose particles must go on.
    if (!player || player->FxVolume.Get() != this) return;
    player->StopParticleFXVolume();
    player->FxVolume = {};
}
