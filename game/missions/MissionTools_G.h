/// What missions do to the camera and to nodes. Each does nothing while what it needs isn't there.
#pragma once

#include "Handle_Z.h"
#include "Math_Z.h"
#include "MissionManager_G.h"
#include "ScreenFade_G.h"
#include "String_Z.h"

class CharsData_G;
class Node_Z;

/// The automatic play-through is on.
bool PlaysByItself();

/// Queues a text that pauses the game; with the companion's picture, if he is about.
void PushTextInfos(s32 text);

/// Null while nobody is played, or somebody whom no script has declared.
const CharsData_G* GetPlayedCharacter();
/// For PlayLevel, which refuses a character whom no script declares, behind a black screen: whoever is played goes on
/// instead of such a one.
const char* WhoGoesOn(const char* character);

// ---- The first player's camera
/// It places itself afresh behind him.
void ResetHeroCamera();
/// It stands at `eye` until it is released. Without the two smoothings it cuts. False when there is no camera.
bool ForceHeroCamera(const Handle_Z<Node_Z>& eye, const Handle_Z<Node_Z>& target, f32 fovInDegrees,
                     f32 positionSmooth = 0, f32 targetSmooth = 0);
void ReleaseHeroCamera();
/// "CAMERA_POS" for camera 0, "CAMERA_POS1" for the next.
String_Z<32> CameraSonName(const char* stem, s32 index);

// ---- Nodes
/// The node itself stays, so that its volume goes on noticing.
void HideBelow(Node_Z* node);
/// The node, too. Only what is still inside is hidden: in a thing to break, with an enemy, or with him who took it.
void ShowBelow(Node_Z* top);
/// In the world; false, and the origin, without a node.
bool GetPositionOf(const Node_Z* node, Vec3f& out);
/// An end volume on the way, which doesn't end its mission.
bool IsGate(const Node_Z* end);
