/// What other states need to know about carrying. The load itself is an IT_Carrying.
#pragma once

#include "NumberTypes.h"

class CreaturesMove_G;
struct PCommand_Z;

enum class CarryWish : s32 { Take, LetGo, Nothing };
/// What the buttons ask for. For Take, `CarryCandidate` is the thing in reach. With empty hands, treat LetGo like
/// Nothing.
CarryWish PST_TOOLS_CheckCarryObject(CreaturesMove_G* c, PCommand_Z& command);
bool PST_DoesUseStick(const CreaturesMove_G* c, const PCommand_Z& command);
/// Whether the hero carries a cover. When he stands still, he gets under it; no button is needed.
bool PST_DoesUseHide(const CreaturesMove_G* c);

enum class CarryMove { Start, PickUp, Wait, Walk, End, Drop, EndBack };
/// The animation for a load with these CarryKind bits.
s32 CarryAnim(CarryMove move, u32 kinds);

// ---- Letting go of the load. With empty hands, nothing happens. A glider always goes back to its place in the level.
/// Drops the load, which flies forwards a little.
void DropLoad(CreaturesMove_G* c);
/// Throws the load.
void ThrowLoad(CreaturesMove_G* c);
/// Makes the load vanish and appear again at its place in the level.
void SendLoadHome(CreaturesMove_G* c);
