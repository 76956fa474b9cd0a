/// How the hero gets onto a springboard.
#pragma once

class PlayerMove_G;
class IT_Bumper;
struct PCommand_Z;

/// The springboard on which the hero stands, if it needs no button or he holds the button; else null.
IT_Bumper* PST_Tools_IsBumperOK(const PlayerMove_G* c, const PCommand_Z& command);
/// Makes the hero use such a springboard if he stands on one. Called in every frame, whatever he is doing.
void CatchSpringboard(PlayerMove_G* c, const PCommand_Z& command);
