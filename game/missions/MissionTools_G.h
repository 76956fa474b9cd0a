/// Functions with which missions show texts, move the camera and hide nodes. Each does nothing when something that it
/// needs is missing.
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

/// Queues the console command AddTextInfos, which shows a text and pauses the game. Its first argument, the companion's
/// picture, isn't used.
void PushTextInfos(s32 text);

/// The current character. Null when there is none, or when no script declares it.
const CharsData_G* GetPlayedCharacter();
/// The character with which the command PlayLevel is to start the next level: `character` or, if no script declares
/// that one, the current character. PlayLevel would refuse an unknown character, and the screen would stay black.
const char* WhoGoesOn(const char* character);

// ---- The first player's camera
/// Puts the camera behind the hero again.
void ResetHeroCamera();
/// Keeps the camera at `eye` until it is released. With smoothings above 0, it glides there. False when there is no
/// camera, or one of the nodes is missing.
bool ForceHeroCamera(const Handle_Z<Node_Z>& eye, const Handle_Z<Node_Z>& target, f32 fovInDegrees,
                     f32 positionSmooth = 0, f32 targetSmooth = 0);
void ReleaseHeroCamera();
/// The name of a camera node: "CAMERA_POS" for camera 0, "CAMERA_POS1" for the next.
String_Z<32> CameraSonName(const char* stem, s32 index);

// ---- Nodes
/// Hides everything under the node. The node itself stays visible, so that a volume still notices visitors.
void HideBelow(Node_Z* node);
/// Shows the node and everything under it, except things that are gone because they were broken or taken, the contents
/// of things that aren't broken, and things that an enemy is to drop.
void ShowBelow(Node_Z* top);
/// The node's position in the world. Without a node, false and the origin.
bool GetPositionOf(const Node_Z* node, Vec3f& out);
/// Whether an end volume is only a gate on the way (named INTER), which doesn't end its mission.
bool IsGate(const Node_Z* end);
