/// What missions do to texts, the camera and nodes. Each function does nothing when what it needs is missing.
#pragma once

#include "Handle_Z.h"
#include "Math_Z.h"
#include "MissionManager_G.h"
#include "ScreenFade_G.h"
#include "String_Z.h"

class CharsData_G;
class Node_Z;

/// Whether the automatic play-through is on.
bool PlaysByItself();

/// Queues a text that pauses the game, with the companion's picture if he is available.
void PushTextInfos(s32 text);

/// The character that is played. Null when there is none, or when no script declares it.
const CharsData_G* GetPlayedCharacter();
/// The character for a line PlayLevel: `character` or, if no script declares that, the one that is played. PlayLevel
/// would refuse an unknown one, and the screen would stay black.
const char* WhoGoesOn(const char* character);

// ---- The first player's camera
/// Puts the camera behind the hero again.
void ResetHeroCamera();
/// Keeps the camera at `eye` until it is released. Without the two smoothings, it is there at once. False when there is
/// no camera, or one of the nodes is missing.
bool ForceHeroCamera(const Handle_Z<Node_Z>& eye, const Handle_Z<Node_Z>& target, f32 fovInDegrees,
                     f32 positionSmooth = 0, f32 targetSmooth = 0);
void ReleaseHeroCamera();
/// "CAMERA_POS" for camera 0, "CAMERA_POS1" for the next.
String_Z<32> CameraSonName(const char* stem, s32 index);

// ---- Nodes
/// Hides what is below the node. The node itself stays, so that a volume still notices visitors.
void HideBelow(Node_Z* node);
/// Shows the node and what is below it. What has been broken or taken stays hidden, and so does what is inside an
/// unbroken thing or is to be dropped by an enemy.
void ShowBelow(Node_Z* top);
/// The node's position in the world. Without a node, false and the origin.
bool GetPositionOf(const Node_Z* node, Vec3f& out);
/// Whether an end volume is only a gate on the way (named INTER), which doesn't end its mission.
bool IsGate(const Node_Z* end);
