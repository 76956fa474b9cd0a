/*
 * Reads the damage settings from the volume's text and tests whether a point is inside its box.
 */
#include "ImpactVolumeAgent_G.h"
#include "CollisionVol_Z.h"
#include "EditorText_G.h"
#include "NodeTools_G.h"

static constexpr Words_G ImpactWords({{"FIRE"}, {"NRJLOST", Takes::Number}});

void ImpactVolumeAgent_G::TellWords(WordList_G& words) { words.Add(ImpactWords); }

void ImpactVolumeAgent_G::RegisterWithGame(const Game_ZHdl& newGame) {
    VolumeAgent_Z::RegisterWithGame(newGame);
    instances.Add(this);
    const auto lost = EXT_Getparameter(GetNode().Get(), ImpactWords["NRJLOST"]);
    // NRJLOST 3 gives 3, and without the line the damage is 1.
    damage = lost ? lost->Int(1) : 1;
    burns = Says(GetNode().Get(), ImpactWords["FIRE"]);
}

void ImpactVolumeAgent_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    instances.Remove(this);
    VolumeAgent_Z::UnRegisterFromGame(oldGame);
}

bool ImpactVolumeAgent_G::InsideVol(const Vec3f& point) const {
    const CollisionVol_Z* volume = GetVolume();
    // The box is fetched anew at each call, not kept from the time of registration.
    Box_Z box;
    return volume && IsShown(this) && volume->GetVolumeBox(GetNode().Get(), 0, box) > 0 && box.Inside(point);
}
