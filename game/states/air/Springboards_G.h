/// How the hero gets onto a springboard.
#pragma once

class PlayerMove_G;
class IT_Bumper;
struct PCommand_Z;

/// The springboard on which the hero stands, if it needs no button or he holds the button; else null.
IT_Bumper* PST_Tools_IsBumperOK(const PlayerMove_G* c, const PCommand_Z& command);
/// Starts the use of such a springboard. Called in every frame, whatever the hero is doing.
void CatchSpringboard(PlayerMove_G* c, const PCommand_Z& command);
