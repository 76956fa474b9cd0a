/// The program's global record: its managers, the frame clock and the flag words.
/// The managers are created at start-up and deleted by `CloseProgram`. Resources, manipulators and agents are reached
/// through handles.
#pragma once

#include "Flags_Z.h"
#include "NumberTypes.h"

class ABC_ScriptManager;
class AnimationManager_Z;
class ClassManager_Z;
class ColSurfaceCache_Z;
class ColTriangleCache_Z;
class Console_Z;
class DataManagerBase_Z;
class EffectManager_Z;
class GameManager_Z;
class InputPlatForm_Z;
class ManipulatorManager_Z;
class Mat4x4Buffer_Z;
class MaterialManager_Z;
class Movie_Z;
class NetManager_Z;
class ObjectBankManager_Z;
class ParticlesManager_Z;
class Renderer_Z;
class SaveGame_Z;
class ScriptInputManager_Z;
class SoundManager_Z;
class StreamManager_Z;
class SurfaceCache_Z;
class SystemDatas_Z;
class TextureManager_Z;
class VolatileMgr_Z;
class WorldManager_Z;
class XRamManager_Z;

struct Globals {
    Console_Z* Cons = nullptr;
    Renderer_Z* MainRdr = nullptr;
    ClassManager_Z* ClassMgr = nullptr;
    WorldManager_Z* WorldMgr = nullptr;
    MaterialManager_Z* MaterialMgr = nullptr;
    ABC_ScriptManager* ScriptMgr = nullptr;
    ColSurfaceCache_Z* ColSurfaceCache = nullptr;
    ColTriangleCache_Z* ColTriangleCache = nullptr;
    Mat4x4Buffer_Z* MatrixBuffer = nullptr;
    ManipulatorManager_Z* ManipulatorMgr = nullptr;
    GameManager_Z* GameMgr = nullptr;
    AnimationManager_Z* AnimMgr = nullptr;
    EffectManager_Z* EffectMgr = nullptr;
    SystemDatas_Z* SystemDatas = nullptr;
    ObjectBankManager_Z* ObjectBankMgr = nullptr;
    InputPlatForm_Z* InputMgr = nullptr;
    SoundManager_Z* SoundMgr = nullptr;
    Movie_Z* MovieMgr = nullptr;
    ScriptInputManager_Z* ScriptInputMgr = nullptr;
    SaveGame_Z* SavingMgr = nullptr;
    ParticlesManager_Z* ParticlesMgr = nullptr;
    SurfaceCache_Z* SurfaceCache = nullptr;
    StreamManager_Z* StreamMgr = nullptr;
    VolatileMgr_Z* VolatileMgr = nullptr;
    NetManager_Z* NetMgr = nullptr;
    XRamManager_Z* XRamMgr = nullptr;
    DataManagerBase_Z* GCParticlesMgr = nullptr; ///< the platform's particle display lists
    TextureManager_Z* TextureMgr = nullptr;

    /// Whether only one frame is shown every `BlockPeriod` seconds, to look at frames one by one ("SetBlockFrame").
    bool BlockFrame = false;
    f32 BlockBudget = 0; ///< seconds until the next frame
    f32 BlockPeriod = 0;
    f32 TimeFactor = 1.0f;
    bool UnpauseRequested = false;
    /// Whether rigid bodies also collide with the triangles of meshes. Never set in this game.
    bool TriangleCollision = false;

    u32 ProgramFlags = 0;       ///< ProgramFlag
    u32 MaterialStageFlags = 0; ///< switches of the popup menu, one per material stage; nothing else uses them
    u32 GameFlags = 0;          ///< GameFlag

    u32 FrameCount = 0;           ///< number of the frame: 0 before the first frame, 1 in the first
    f32 Time = 0;                 ///< the steps of all frames added up, in seconds
    f32 FrameStep = 1.0f / 60.0f; ///< the game's step in this frame, in seconds
    f32 FixedStep = 0;            ///< when not 0, the game's step in each frame, in retraces ("SetFrame")
    f32 LastClock = 0;

    char DataBasePath[256] = "";       ///< the folder that "DB:" stands for; upper case, without a backslash at the end
    char DFPath[256] = "";             ///< set by "SetDFPath"; nothing reads it
    char ApplicationPath[256] = ".\\"; ///< the folder with copies of data files (PathKDBToApp)
    char BaseDataPath[256] = "";       ///< the folder from which relative paths in "SetDBPath" and "SetBFPath" start

    bool HasProgramFlag(u32 bits) const { return (ProgramFlags & bits) != 0; }
    bool HasGameFlag(u32 bits) const { return (GameFlags & bits) != 0; }

    /// Starts measuring the next frame's duration now.
    void InitTime();
    f32 GetOneFrameTime() const { return HasGameFlag(GameFlag::Timing50Hz) ? 1.0f / 50.0f : 1.0f / 60.0f; }
    /// The length of the game's next step: the fixed step if there is one; otherwise the time since the last call,
    /// multiplied by TimeFactor. It is always within the allowed limits.
    f32 GetDeltaTime();
    void Minimize();
};

extern constinit Globals gData;

/// The clock, in seconds. It starts again at 0 after ClockPeriod, since a larger float would be too coarse to measure a
/// frame.
f32 GetAbsoluteTime();
constexpr f32 ClockPeriod = 4096.0f;
/// The seconds from one reading of the clock to a later one, even when the clock has started again in between.
constexpr f32 SecondsBetween(f32 from, f32 to) { return to < from ? to - from + ClockPeriod : to - from; }
