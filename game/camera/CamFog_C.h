/// Makes a level's height fog a fog of distance: it keeps the fog's box before the camera, turned to it, and eases its
/// colour and depth to those of the place. Every camera that draws a level has one.
///
/// The fog that is moved is the first among the sons of the world's root. A place has its own when its ground hangs
/// below a fog that isn't active. A fog's node may say "DELTAFOG part", for that part of the depth behind the camera,
/// and "LINKTOCAMERA", for a depth that is the far clip.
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

    /// The next update shows its fog at once.
    void Reset();
    /// Finds the fog of the game's world; without one there is nothing to do.
    void SetGame(const Handle_Z<Game_Z>& game);
    /// Once a frame, after the camera was placed: Ray when it is due, then Update.
    void UpdateFog(const Handle_Z<World_Z>& world, const Handle_Z<Node_Z>& camera, f32 dt);

    /// Takes the fog of the ground below as its target; over ground without one the last stays.
    void Ray(const World_Z& world, const Vec3f& position);
    /// False when these are its targets already, or there is no fog.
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
    Vec3f RayPos = VEC3F_NULL; ///< from where it last looked for the ground
    f32 RayTime = 0;           ///< seconds until it looks again
    bool Applied = false;      ///< the fog of some place has been shown
    bool FirstUpdate = true;
};
