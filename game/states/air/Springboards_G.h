/// How the hero comes onto a springboard.
#pragma once

class PlayerMove_G;
class IT_Bumper;
struct PCommand_Z;

/// The one that a player stands on, if it takes him as the pad is; else null.
IT_Bumper* PST_Tools_IsBumperOK(const PlayerMove_G* c, const PCommand_Z& command);
/// For each frame of a player, whatever he is doing.
void CatchSpringboard(PlayerMove_G* c, const PCommand_Z& command);
