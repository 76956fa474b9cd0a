/// A map for level designers: walks a grid over a world's camera zones, films each point as the zones say, and paints
/// a pixel for it. The picture shows the level from above and goes to the write folder.
#pragma once

#include "Bitmap_Z.h"
#include "Sphere_Z.h"
#include <memory>

class Node_Z;
class World_Z;

class ZoneCapture_Z {
public:
    /// What a pixel tells: that there is a camera, or how fast its picture is drawn.
    enum Kind : s32 { Patches, FrameRate, Textures };
    enum Param : s32 { Step, Unused, ReferenceRate };

    // Ignored while it runs, like a value of 0.
    void SetParam(s32 param, f32 value);
    void Start(s32 newKind);
    bool IsRunning() const { return running; }
    /// One frame. False when it has come to its end.
    bool Update(const World_Z& world, Node_Z* camera, f32 dt);
    /// Saves what it has, under the name of the game; without one it is lost.
    void End(const char* gameName);

private:
    bool Begin(const World_Z& world);
    bool FilmNextPoint(const World_Z& world, Node_Z& camera);
    bool Film(const World_Z& world, Node_Z& camera);
    void Paint();

    f32 step = 1;           ///< between points, in units
    f32 referenceRate = 60; ///< frames a second that get the middle colour

    bool running = false;
    s32 kind = Patches;
    std::unique_ptr<Bitmap_Z> map; ///< null until the first frame
    Sphere_Z area;                 ///< in whole units
    Vec2f cursor;                  ///< x and z, from the grid's corner
    Vec3f point;
    s32 frames = 0;   ///< spent at the point; 0: the next is to be found
    f32 measured = 0; ///< seconds of those that count
};
