/// What other states ask about carrying. The load itself is an IT_Carrying.
#pragma once

#include "NumberTypes.h"

class CreaturesMove_G;
struct PCommand_Z;

enum class CarryWish : s32 { Take, LetGo, Nothing };
/// With Take, the thing in reach is the `CarryCandidate`. Empty hands answer LetGo while nothing is pressed.
CarryWish PST_TOOLS_CheckCarryObject(CreaturesMove_G* c, PCommand_Z& command);
bool PST_DoesUseStick(const CreaturesMove_G* c, const PCommand_Z& command);
/// It takes no button: a player who stands still with a cover gets under it.
bool PST_DoesUseHide(const CreaturesMove_G* c);

enum class CarryMove { Start, PickUp, Wait, Walk, End, Drop, EndBack };
/// For a load with these CarryKind bits.
s32 CarryAnim(CarryMove move, u32 kinds);

// ---- Letting go; nothing happens to empty hands
/// It falls where it is held.
void DropLoad(CreaturesMove_G* c);
/// It flies out of them.
void ThrowLoad(CreaturesMove_G* c);
/// It vanishes, and comes back where the level has it.
void SendLoadHome(CreaturesMove_G* c);
