/// Turns a level's height fog into a distance fog: keeps the fog's box in front of the camera and turns it with the
/// camera. The colour and depth change smoothly to those of the place where the camera is. The game's camera, the free
/// camera of developers and each cutscene have a CamFog_C.
///
/// The fog that it moves is the first one among the children of the world's root. A place can have a fog of its own,
/// which isn't shown, but gives the moving fog its colour and depth. It must be inactive, and have the place's ground
/// among its descendants. The text of a fog's node may contain:
/// - "DELTAFOG part": the fog also extends behind the camera, by that fraction of its depth. So even things that are
///   near the camera are slightly fogged.
/// - "LINKTOCAMERA": the fog's depth is the camera's far clip, which is how far the camera sees.
#pragma once

#include "Handle_Z.h"
#include "Math_Z.h"

class Game_Z;
class Node_Z;
class World_Z;
class WordList_G;

class CamFog_C {
public:
    static void TellWords(WordList_G& words);

    /// Makes the next update show the fog at once, without smoothing.
    void Reset();
    /// Finds the fog of the game's world. In a world without one the other functions do nothing.
    void SetGame(const Handle_Z<Game_Z>& game);
    /// Call once a frame, after the camera has been placed. Calls Update, and Ray from time to time.
    void UpdateFog(const Handle_Z<World_Z>& world, const Handle_Z<Node_Z>& camera, f32 dt);

    /// Makes the fog change to that of the ground below `position`. Above ground without a fog, nothing changes.
    void Ray(const World_Z& world, const Vec3f& position);
    /// Sets the colour to which the fog changes. `depth` has hardly any effect, because Update replaces it. False when
    /// both are the same as before, or there is no fog.
    bool ToFog(const Vec3f& color, const Vec3f& depth);
    void Update(const Handle_Z<Node_Z>& camera, f32 dt);

private:
    void GetParamFromNode(const Node_Z& node);

    Handle_Z<Node_Z> FogNode;
    Handle_Z<World_Z> FogWorld;
    bool LinkToCamera = false;
    f32 DeltaFog = 0;
    f32 Delta = 0; ///< how far the box reaches behind the camera
    Vec3f TargetColor = VEC3F_ONE, BaseDist = VEC3F_ONE, TargetDist = VEC3F_ONE;
    Vec3f RayPos = VEC3F_NULL; ///< the position from which it last looked for the ground
    f32 RayTime = 0;           ///< seconds until it looks for the ground again
    bool Applied = false;      ///< whether ToFog has set a fog since SetGame or Reset; the first time, it acts at once
    bool FirstUpdate = true;
};
