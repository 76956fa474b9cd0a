/// Makes a map for level designers. It goes over a world's camera zones in a grid, places the camera for each point as
/// the zones say, and paints a pixel for it. The map shows the level from above and is saved in the write folder.
#pragma once

#include "Bitmap_Z.h"
#include "Sphere_Z.h"
#include <memory>

class Node_Z;
class World_Z;

class ZoneCapture_Z {
public:
    /// What the map shows.
    /// - Patches: the points for which the camera zones place a camera.
    /// - FrameRate: how many frames a second the program reaches with the camera's view for each point.
    /// - Textures: the same as Patches. There is no map of textures.
    enum Kind : s32 { Patches, FrameRate, Textures };
    enum Param : s32 { Step, Unused, ReferenceRate };

    // SetParam sets `step` or `referenceRate`, and ignores a value of 0. While a capture is running, SetParam and Start
    // do nothing.
    void SetParam(s32 param, f32 value);
    void Start(s32 newKind);
    bool IsRunning() const { return running; }
    /// Runs one frame. False when the capture must end.
    bool Update(const World_Z& world, Node_Z* camera, f32 dt);
    /// Saves the map, complete or not, under the game's name. Without a name the map is lost.
    void End(const char* gameName);

private:
    bool Begin(const World_Z& world);
    bool FilmNextPoint(const World_Z& world, Node_Z& camera);
    bool Film(const World_Z& world, Node_Z& camera);
    void Paint();

    f32 step = 1;           ///< the distance between two points
    f32 referenceRate = 60; ///< the frame rate, in frames a second, that gets the middle colour

    bool running = false;
    s32 kind = Patches;
    std::unique_ptr<Bitmap_Z> map; ///< null until the first frame
    Sphere_Z area;                 ///< the part of the level that the map shows
    Vec2f cursor;                  ///< x and z of the current point, from the grid's corner
    Vec3f point;
    s32 frames = 0;   ///< frames at the current point; 0: look for the next point
    f32 measured = 0; ///< how many seconds these frames took, without the first one
};
