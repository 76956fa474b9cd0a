/// How the hero gets onto a springboard.
#pragma once

class PlayerMove_G;
class IT_Bumper;
struct PCommand_Z;

/// The springboard on which the hero stands. Null if it is disabled, or if it needs Button::Context and the player
/// doesn't hold that.
IT_Bumper* PST_Tools_IsBumperOK(const PlayerMove_G* c, const PCommand_Z& command);
/// Makes the hero use the springboard that PST_Tools_IsBumperOK finds, if his state allows it. Called in every frame.
void CatchSpringboard(PlayerMove_G* c, const PCommand_Z& command);
