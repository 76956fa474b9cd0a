/// The words with which a line of a scene can begin. A new word needs a function, and a row in SceneWords.cpp.
#pragma once

#include "Scene.h"

/// Reads the rest of the line. For a thing, `node` is its own new node; for a detail, it is the node that the detail
/// belongs to.
using SceneWord = void (*)(Scene& scene, SourceLine& line, SceneNode& node);

/// Reads the word for a thing (or a detail). Null when the next word isn't one; it is then left for others to read.
SceneWord TakeThing(SourceLine& line);
SceneWord TakeDetail(SourceLine& line);

// CameraZones.cpp
void ReadCameraZone(Scene& scene, SourceLine& line, SceneNode& node);

// Doors.cpp
void ReadDoor(Scene& scene, SourceLine& line, SceneNode& node);

// Effects.cpp
void ReadParticles(Scene& scene, SourceLine& line, SceneNode& node);
void ReadSpray(Scene& scene, SourceLine& line, SceneNode& node);
void ReadTimed(Scene& scene, SourceLine& line, SceneNode& node);
void ReadAged(Scene& scene, SourceLine& line, SceneNode& node);
void ReadGround(Scene& scene, SourceLine& line, SceneNode& node);

// Holds.cpp
void ReadRope(Scene& scene, SourceLine& line, SceneNode& node);
void ReadBeam(Scene& scene, SourceLine& line, SceneNode& node);
void ReadPole(Scene& scene, SourceLine& line, SceneNode& node);
void ReadSpot(Scene& scene, SourceLine& line, SceneNode& node);

// Lights.cpp
void ReadLight(Scene& scene, SourceLine& line, SceneNode& node);
void ReadLamp(Scene& scene, SourceLine& line, SceneNode& node);
void ReadFog(Scene& scene, SourceLine& line, SceneNode& node);

// NodeAnimations.cpp
void ReadAnimation(Scene& scene, SourceLine& line, SceneNode& node);
void ReadKey(Scene& scene, SourceLine& line, SceneNode& node);
void ReadSwings(Scene& scene, SourceLine& line, SceneNode& node);
void ReadBobs(Scene& scene, SourceLine& line, SceneNode& node);
void ReadFollows(Scene& scene, SourceLine& line, SceneNode& node);
void ReadNoteKey(Scene& scene, SourceLine& line, SceneNode& node);
/// Reads the name of an animation anywhere in the level, and answers its resource.
std::string ReadAnimationName(Scene& scene, SourceLine& line);

// Occluders.cpp
void ReadOccluder(Scene& scene, SourceLine& line, SceneNode& node);

// Paths.cpp
struct SplineWriter;
/// Reads a smooth curve. `takeMore` reads other words of the line, and answers whether it knew the next one.
SplineWriter ReadCurve(Scene& scene, SourceLine& line, SceneNode& node, const std::function<bool()>& takeMore);
void ReadSpline(Scene& scene, SourceLine& line, SceneNode& node);
void ReadWays(Scene& scene, SourceLine& line, SceneNode& node);

// Scenery.cpp
void ReadShapes(Scene& scene, SourceLine& line, SceneNode& node);
void ReadFlare(Scene& scene, SourceLine& line, SceneNode& node);
void ReadGlint(Scene& scene, SourceLine& line, SceneNode& node);
void ReadRegion(Scene& scene, SourceLine& line, SceneNode& node);
void ReadTree(Scene& scene, SourceLine& line, SceneNode& node);

// Sky.cpp
void ReadSky(Scene& scene, SourceLine& line, SceneNode& node);

// Solids.cpp
void ReadFloor(Scene& scene, SourceLine& line, SceneNode& node);
void ReadWall(Scene& scene, SourceLine& line, SceneNode& node);
void ReadBox(Scene& scene, SourceLine& line, SceneNode& node);
void ReadStar(Scene& scene, SourceLine& line, SceneNode& node);
void ReadRamp(Scene& scene, SourceLine& line, SceneNode& node);
void ReadPrimitive(Scene& scene, SourceLine& line, SceneNode& node);

// SubLevels.cpp
void ReadSubLevel(Scene& scene, SourceLine& line, SceneNode& node);

// Surfaces.cpp
void ReadSurface(Scene& scene, SourceLine& line, SceneNode& node);
void ReadPatch(Scene& scene, SourceLine& line, SceneNode& node);
void ReadTrack(Scene& scene, SourceLine& line, SceneNode& node);
void ReadBands(Scene& scene, SourceLine& line, SceneNode& node);
void ReadFence(Scene& scene, SourceLine& line, SceneNode& node);
void ReadGrip(Scene& scene, SourceLine& line, SceneNode& node);

// Things.cpp
void ReadThing(Scene& scene, SourceLine& line, SceneNode& node);

// Volumes.cpp
void ReadVolume(Scene& scene, SourceLine& line, SceneNode& node);
