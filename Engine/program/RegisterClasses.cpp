/*
 * Tells the class manager which classes exist, so that an object can be created from the name of
 * its class. Two constant tables hold a row for each class: its name, the name of its base and a
 * function that makes an object. RegisterClasses hands them over one after the other, with the
 * back end's classes in between and the game's at the end. A class with nullptr as its function
 * can't be made by name and serves as a base for others. NewObject_Z needs the complete type, so a
 * class that can be made also needs its header here.
 */
#include "AnimFrame_Z.h"
#include "Bitmap_Z.h"
#include "CameraEngineZone_Z.h"
#include "CameraEngine_Z.h"
#include "CameraZone_Z.h"
#include "Camera_Z.h"
#include "ClassManager_Z.h"
#include "CollisionVol_Z.h"
#include "ConsoleInterp_Z.h"
#include "DynamicAnim2_Z.h"
#include "Emiter_Z.h"
#include "Fonts_Z.h"
#include "GameHooks.h"
#include "GameObj_Z.h"
#include "Game_Z.h"
#include "Ghost_Z.h"
#include "Globals_Z.h"
#include "Graph_Z.h"
#include "HFog_Z.h"
#include "InGameDatas_Z.h"
#include "InGameObjects_Z.h"
#include "Light_Z.h"
#include "LodMove_Z.h"
#include "MaterialAnim_Z.h"
#include "MaterialObj_Z.h"
#include "Menu_Z.h"
#include "ObjectsBreak_Z.h"
#include "Occluder_Z.h"
#include "Omni_Z.h"
#include "Points_Z.h"
#include "RtcPlayer_Z.h"
#include "SelfRunning_Z.h"
#include "SequenceAnim_Z.h"
#include "Spline_Z.h"
#include "StreamFile_Z.h"
#include "SuperSpray_Z.h"
#include "Tree_Z.h"
#include "Txt_Z.h"
#include "UserDefine_Z.h"
#include "VehiculeMove_Z.h"
#include "ViewportCameras_Z.h"
#include "World_Z.h"

// Archives and scripts create objects by these names.

static constexpr ClassEntry_Z Resources[] = {
    {"ResourceObject_Z", "BaseObject_Z", nullptr},
    {"World_Z", "ResourceObject_Z", NewObject_Z<World_Z>},
    {"GenWorld_Z", "Object_Z", NewObject_Z<GenWorld_Z>},
    {"SubWorld_Z", "ResourceObject_Z", NewObject_Z<SubWorld_Z>},
    {"Object_Z", "ResourceObject_Z", nullptr},
    {"ObjectData_Z", "ResourceObject_Z", nullptr},
    {"Points_Z", "Object_Z", NewObject_Z<Points_Z>},
    {"Node_Z", "Object_Z", NewObject_Z<Node_Z>},
    {"Bitmap_Z", "Object_Z", NewObject_Z<Bitmap_Z>},
    {"Spline_Z", "Object_Z", NewObject_Z<Spline_Z>},
    {"SplineZone_Z", "Object_Z", NewObject_Z<SplineZone_Z>},
    {"Occluder_Z", "SplineZone_Z", NewObject_Z<Occluder_Z>},
    {"CameraZone_Z", "SplineZone_Z", NewObject_Z<CameraZone_Z>},
    {"Light_Z", "Object_Z", NewObject_Z<Light_Z>},
    {"LightData_Z", "ObjectData_Z", NewObject_Z<LightData_Z>},
    {"HFog_Z", "Object_Z", NewObject_Z<HFog_Z>},
    {"HFogData_Z", "ObjectData_Z", NewObject_Z<HFogData_Z>},
    {"Omni_Z", "Object_Z", NewObject_Z<Omni_Z>},
    {"Emiter_Z", "Object_Z", NewObject_Z<Emiter_Z>},
    {"Tree_Z", "Object_Z", NewObject_Z<Tree_Z>},
    {"CollisionVol_Z", "Object_Z", NewObject_Z<CollisionVol_Z>},
    {"Camera_Z", "Object_Z", NewObject_Z<Camera_Z>},
    {"Game_Z", "Object_Z", NewObject_Z<Game_Z>},
    {"GameObj_Z", "Object_Z", NewObject_Z<GameObj_Z>},
    {"MaterialAnim_Z", "Material_Z", NewObject_Z<MaterialAnim_Z>},
    {"MaterialObj_Z", "ResourceObject_Z", NewObject_Z<MaterialObj_Z>},
    {"Fonts_Z", "ResourceObject_Z", NewObject_Z<Fonts_Z>},
    {"AnimFrame_Z", "ResourceObject_Z", NewObject_Z<AnimFrame_Z>},
    {"Rtc_Z", "ResourceObject_Z", NewObject_Z<Rtc_Z>},
    {"Graph_Z", "ResourceObject_Z", NewObject_Z<Graph_Z>},
    {"UserDefine_Z", "ResourceObject_Z", NewObject_Z<UserDefine_Z>},
    {"PointsData_Z", "ObjectData_Z", nullptr},
    {"Txt_Z", "ResourceObject_Z", NewObject_Z<Txt_Z>},
    {"Animation_Z", "ResourceObject_Z", NewObject_Z<Animation_Z>},
};

// The base names form chains: VehiculeMove_Z leads through LodMove_Z, ObjectThrow_Z and
// ObjectMove_Z to Manipulator_Z and BaseObject_Z. The link is plain text that the compiler doesn't
// compare with the C++ class, so a change of base has to be made in both places. Not everything
// here descends from Manipulator_Z: SequenceAnim_Z stands directly under BaseObject_Z. A name
// needn't match the type it makes either: both Menu_Z and Menu3D_Z make a Menu3D_Z.
static constexpr ClassEntry_Z Manipulators[] = {
    {"Manipulator_Z", "BaseObject_Z", nullptr},
    {"ManipulatorDraw_Z", "Manipulator_Z", nullptr},
    {"PlayAnim_Z", "Manipulator_Z", NewObject_Z<PlayAnim_Z>},
    {"DynamicAnim_Z", "Manipulator_Z", nullptr},
    {"DynamicAnim2_Z", "DynamicAnim_Z", NewObject_Z<DynamicAnim2_Z>},
    {"SequenceAnim_Z", "BaseObject_Z", NewObject_Z<SequenceAnim_Z>},
    {"SequenceMixAnim_Z", "SequenceAnim_Z", NewObject_Z<SequenceMixAnim_Z>},
    {"CameraOccluder_Z", "Manipulator_Z", NewObject_Z<CameraOccluder_Z>},
    {"CameraStream_Z", "Manipulator_Z", NewObject_Z<CameraStream_Z>},
    {"CameraEngine_Z", "Manipulator_Z", nullptr},
    {"CameraEngineZone_Z", "CameraEngine_Z", NewObject_Z<CameraEngineZone_Z>},
    {"ObjectMove_Z", "Manipulator_Z", NewObject_Z<ObjectMove_Z>},
    {"ObjectThrow_Z", "ObjectMove_Z", NewObject_Z<ObjectThrow_Z>},
    {"LodMove_Z", "ObjectThrow_Z", NewObject_Z<LodMove_Z>},
    {"VehiculeMove_Z", "LodMove_Z", NewObject_Z<VehiculeMove_Z>},
    {"ObjectsGame_Z", "ObjectGame_Z", NewObject_Z<ObjectsGame_Z>},
    {"ObjectsGameClip_Z", "ObjectGame_Z", NewObject_Z<ObjectsGameClip_Z>},
    {"Menu_Z", "ManipulatorDraw_Z", NewObject_Z<Menu3D_Z>},
    {"Menu3D_Z", "Menu_Z", NewObject_Z<Menu3D_Z>},
    {"Menu2D_Z", "Menu_Z", NewObject_Z<Menu2D_Z>},
    {"RtcPlayer_Z", "Manipulator_Z", NewObject_Z<RtcPlayer_Z>},
    {"Ghost_Z", "Manipulator_Z", NewObject_Z<Ghost_Z>},
    {"SelfRunning_Z", "Manipulator_Z", NewObject_Z<SelfRunning_Z>},
    {"InGameDatas_Z", "ManipulatorDraw_Z", NewObject_Z<InGameDatas_Z>},
    {"PlayParticles_Z", "Manipulator_Z", nullptr},
    {"SuperSpray_Z", "PlayParticles_Z", NewObject_Z<SuperSpray_Z>},
    {"InGameObjectsManipulator_Z", "Manipulator_Z", NewObject_Z<InGameObjectsManipulator_Z>},
    {"StreamFile_Z", "Manipulator_Z", NewObject_Z<StreamFile_Z>},
    {"ConsoleInterp_Z", "Manipulator_Z", NewObject_Z<ConsoleInterp_Z>},
    {"ObjectsMove_Z", "ObjectMove_Z", NewObject_Z<ObjectsMove_Z>},
    {"ObjectsBounce_Z", "ObjectsMove_Z", NewObject_Z<ObjectsBounce_Z>},
    {"ObjectsBreak_Z", "ObjectsBounce_Z", NewObject_Z<ObjectsBreak_Z>},
};

// Needs gData.ClassMgr and doesn't check it. ProgramInit calls this right after making that
// manager, before it makes the ones for streams, drawing and sound, so the two functions for the
// back end and the game can't count on those.
void RegisterClasses() {
    // In this table a base may stand below the class that names it: GenWorld_Z comes two rows
    // before its base, Object_Z.
    gData.ClassMgr->RegisterClasses(Resources);
    // A table row has no place for flags, so this one is set by a separate call. It names
    // Animation_Z, which the table above has just registered.
    gData.ClassMgr->RegisterClassType("Animation_Z", ClassFlag::DataInXRam, 0);
    // The resource classes are known by now, but the manipulators aren't yet.
    RegisterLowLevelClasses();
    gData.ClassMgr->RegisterClasses(Manipulators);
    // Runs last, when the classes of both tables are registered, so a class of the game can name
    // any of them as its base.
    RegisterGameClasses();
}
