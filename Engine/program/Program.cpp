/*
 * Starts the program, runs it frame by frame and shuts it down. Start-up fills the manager slots
 * in gData, which the frame loop then uses without null checks, so they must be filled before the
 * first frame. A frame passes one time step through the managers in a fixed order: memory, files
 * and input first, then scripts and the world, then sound and drawing. The step for the next frame
 * is measured near the end and kept in gData.FrameStep. CloseProgram follows an order of its own,
 * not the reverse of the start.
 */
#include "ABC_ScriptManager.h"
#include "AnimationManager_Z.h"
#include "ClassManager_Z.h"
#include "ColSurfaceCache_Z.h"
#include "ColTriangleCache_Z.h"
#include "Console_Z.h"
#include "EffectManager_Z.h"
#include "GameHooks.h"
#include "GameManager_Z.h"
#include "Globals_Z.h"
#include "HeapReport_Z.h"
#include "InputPlatForm_Z.h"
#include "Language_Z.h"
#include "ManagerSlots_Z.h"
#include "Manipulator_Z.h"
#include "Mat4x4Buffer_Z.h"
#include "MaterialManager_Z.h"
#include "Movie_Z.h"
#include "NetManager_Z.h"
#include "ObjectBankManager_Z.h"
#include "ParticlesManager_Z.h"
#include "Program_Z.h"
#include "Renderer_Z.h"
#include "SaveGame_Z.h"
#include "ScriptInputManager_Z.h"
#include "SoundManager_Z.h"
#include "StreamManager_Z.h"
#include "SystemDatas_Z.h"
#include "VolatileMgr_Z.h"
#include "WorldManager_Z.h"
#include "XRamManager_Z.h"

namespace {

/// The time step after a pause, or after a whole garbage collection in one frame. The measured time would be too long.
constexpr f32 StepAfterStandstill = 1.0f / 30.0f;
// The step of a frame in one-by-one mode when FixedStep is 0, however long the last frame stayed
// on the screen.
constexpr f32 SteppedFrame = 1.0f / 60.0f;

// Must match the text that WhereAmI starts with: only its length is used, to find where the step's
// name goes.
constexpr char LoopName[] = "_CoreMainLoop(): ";

/// Stores the name of the frame's next step in WhereAmI.
void At(const char* step) {
    // sizeof counts the closing zero, so the 17 characters give 18 - 1 = 17. The step's name
    // starts at index 17 and has 111 of the 128 bytes.
    constexpr size_t Start = sizeof(LoopName) - 1;
    CopyText(WhereAmI + Start, sizeof(WhereAmI) - Start, step);
}

} // namespace

// constinit puts the text in place before any code runs, so it is readable even before the first
// frame.
constinit char WhereAmI[128] = "_CoreMainLoop(): ";

static constexpr char MoreMemory[] = "--heap MEGABYTES gives the game more memory.";

void FatalError(const char* managerName) {
    String_Z<256> reason;
    reason.Sprintf("%s can't start. %s", managerName, MoreMemory);
    LowLevelFatalError(reason);
}

void FatalDiscError(const char* file) {
    String_Z<256> reason;
    // A full heap can also keep a file from loading, so failed allocations are asked about first.
    // The count isn't tied to this file.
    if (GetNbHeapFailures() > 0)
        reason.Sprintf("There is no room for %s. %s", file, MoreMemory);
    else
        reason.Sprintf("%s is missing or damaged, and there is nothing to play without it. Build the disc anew. "
                       "sample/README.md, in the game's own source code, tells how.",
                       file);
    LowLevelFatalError(reason);
}

// ---- Start

void ProgramInit() {
    PrintMemoryStatus("Target Init");
    ProgramDefaultFlag();

    // RegisterClasses works through gData.ClassMgr, so the slot must be filled before the call.
    if (Create<ClassManager_Z>(gData.ClassMgr, "ClassManager_Z")) RegisterClasses();
    CreateAndInit<StreamManager_Z>(gData.StreamMgr, "StreamManager_Z");
    // Comes before the default managers for drawing, sound and input, because the back end's own
    // take their place.
    LowLevelInitProgram();

    Create<Renderer_Z>(gData.MainRdr, "Renderer_Z");
    Create<NetManager_Z>(gData.NetMgr, "NetManager_Z");
    CreateAndInit<SoundManager_Z>(gData.SoundMgr, "SoundManager_Z");
    CreateAndInit<InputPlatForm_Z>(gData.InputMgr, "InputPlatForm_Z");
    CreateAndInit<SaveGame_Z>(gData.SavingMgr, "SaveGame_Z");
    CreateAndInit<Movie_Z>(gData.MovieMgr, "Movie_Z");
    Create<VolatileMgr_Z>(gData.VolatileMgr, "VolatileMgr_Z");
    Create<MaterialManager_Z>(gData.MaterialMgr, "MaterialManager_Z");
    Create<WorldManager_Z>(gData.WorldMgr, "WorldManager_Z");
    Create<ColSurfaceCache_Z>(gData.ColSurfaceCache, "ColSurfaceCache_Z");
    Create<ColTriangleCache_Z>(gData.ColTriangleCache, "ColTriangleCache_Z");
    Create<Mat4x4Buffer_Z>(gData.MatrixBuffer, "Mat4x4Buffer_Z");
    Create<ManipulatorManager_Z>(gData.ManipulatorMgr, "ManipulatorManager_Z");
    Create<GameManager_Z>(gData.GameMgr, "GameManager_Z");
    Create<AnimationManager_Z>(gData.AnimMgr, "AnimationManager_Z");
    Create<EffectManager_Z>(gData.EffectMgr, "EffectManager_Z");
    CreateAndInit<XRamManager_Z>(gData.XRamMgr, "XRamManager_Z");

    PrintMemoryStatus("Tarku Init");
    GameProgramInit();
    // The calls above don't fill these two slots by name; GameProgramInit has to. Both are used
    // without a check from here on, so the program stops now instead of failing in the first
    // frame.
    if (!gData.ScriptMgr || !gData.ScriptInputMgr) FatalError("ABC_ScriptManager");
    PrintMemoryStatus("Game Init");

    Create<SystemDatas_Z>(gData.SystemDatas, "SystemDatas_Z");
    Create<ObjectBankManager_Z>(gData.ObjectBankMgr, "ObjectBankManager_Z");
    Create<ParticlesManager_Z>(gData.ParticlesMgr, "ParticlesManager_Z");

    gData.ScriptMgr->Init();
    gData.MainRdr->InitViewport(1);
    RegisterGlobalCommands();
}

void ProgramStart() {
    ProgramInit();
    gData.InitTime();
    gData.Cons->InterpCommandLine("BSource User.tsc");
    ++gData.FrameCount;
}

s32 ProgramMain() {
    ProgramStart();
    // The test comes after the frame, so at least one frame runs. It is also made after a pass
    // that _CoreMainLoop left early, so reset works in one-by-one mode too.
    do _CoreMainLoop();
    while (!EndFrame());
    CloseProgram();
    return 1;
}

// ---- Frame

bool ProgramPause() {
    // The script manager's state stands for all five managers, so they have to be switched
    // together, here and in EndPause. The answer tells whether the program was paused already:
    // false means that this call paused it.
    if (gData.ScriptMgr->IsPaused()) return true;
    gData.ScriptMgr->SetPaused(true);
    gData.ManipulatorMgr->SetPaused(true);
    gData.MaterialMgr->SetPaused(true);
    gData.GameMgr->SetPaused(true);
    gData.InputMgr->SetPaused(true);
    return false;
}

// Only leaves a request. EndPause carries it out near the end of a frame, so the managers don't
// change state halfway through their updates.
void ProgramUnPause() { gData.UnpauseRequested = true; }

static void EndPause() {
    At("Before UnpauseAppRequested()");
    gData.UnpauseRequested = false;
    At("Before ScriptMgr->EndPause()");
    gData.ScriptMgr->SetPaused(false);
    At("Before ManipulatorMgr->EndPause()");
    gData.ManipulatorMgr->SetPaused(false);
    At("Before MaterialMgr->EndPause()");
    gData.MaterialMgr->SetPaused(false);
    At("Before GameMgr->EndPause()");
    gData.GameMgr->SetPaused(false);
    At("Before InputMgr->EndPause()");
    gData.InputMgr->SetPaused(false);
}

/// For "SetBlockFrame", which shows frames one by one. False while the last frame must stay on the screen.
static bool NextSteppedFrame() {
    // The budget is the time that the last frame still has to stay. With 0.04 left and steps of
    // 1/60, two calls wait (about 0.023, then 0.007 left) and the third lets a frame through.
    gData.BlockBudget -= gData.FrameStep;
    if (gData.BlockBudget > 0) {
        LowLevelIdle();
        // The time spent idle becomes the step that the next call takes off the budget.
        gData.FrameStep = gData.GetDeltaTime();
        return false;
    }
    // Replaces the measured waiting time, so the world moves by a chosen amount per shown frame.
    // FixedStep counts frames: 2 gives twice GetOneFrameTime().
    gData.FrameStep = gData.FixedStep != 0 ? gData.FixedStep * gData.GetOneFrameTime() : SteppedFrame;
    return true;
}

void _CoreMainLoop() {
    At("Beginning");
    // A waiting pass ends here: it reads no input, runs no typed command and draws nothing.
    if (gData.BlockFrame && !NextSteppedFrame()) return;

    // Prepare the frame: free expired memory, deliver loaded files, begin to draw, read the input.
    f32 dt = gData.FrameStep;
    MemManager.Update(dt);
    At("Before UpdateVolatileBlocks()");
    gData.VolatileMgr->UpdateVolatileBlocks(dt);
    At("Before StreamMgr->Update()");
    gData.StreamMgr->Update(dt);
    At("Before BeginRender()");
    gData.MainRdr->BeginRender();
    At("Before InitFrame()");
    gData.SoundMgr->CloseFrame();
    At("Before SavingMgr->Update()");
    gData.SavingMgr->Update(dt);
    At("Before InputMgr->UpdateInput()");
    // Stands before both script managers, so that they work with this frame's input.
    gData.InputMgr->UpdateInput(dt);
    At("Before ScriptInputMgr->Update()");
    gData.ScriptInputMgr->Update(dt);

    // Move the world: agents decide, games and manipulators carry it out.
    At("Before ScriptMgr->Update()");
    gData.ScriptMgr->Update(dt);
    At("Before GameMgr->Update()");
    gData.GameMgr->Update(dt);
    At("Before ManipulatorMgr->Update()");
    gData.ManipulatorMgr->Update(dt);
    At("Before EffectMgr->Update()");
    gData.EffectMgr->Update(dt);

    // Play the sounds and draw.
    At("Before SoundMgr->Update()");
    gData.SoundMgr->Update(dt);
    At("Before MainRdr->Draw()");
    gData.MainRdr->Draw(dt);
    At("Before ParticlesMgr->Update()");
    gData.ParticlesMgr->Update(dt);
    At("Before LowLevelUpdateProgram()");
    LowLevelUpdateProgram(dt);

    // From here on, `dt` is the step of the next frame.
    At("Before  gData.GetDeltaTime()");
    dt = gData.GetDeltaTime();
    // TakeCheckDone stands first so that it is called even when an unpause is pending; the other
    // way round, || would skip it. The result is kept because EndPause clears UnpauseRequested.
    bool stoodStill = gData.ClassMgr->TakeCheckDone() || gData.UnpauseRequested;
    if (gData.UnpauseRequested) EndPause();
    if (stoodStill) dt = StepAfterStandstill;
    // Step, count and time move on together before the console runs, so a typed command already
    // sees the values of the next frame.
    gData.FrameStep = dt;
    ++gData.FrameCount;
    gData.Time += dt;

    // No game code runs between two frames. So this is the place for typed console commands, which may change anything,
    // and for the garbage collection that is spread over several frames, which deletes objects.
    At("Before Cons->Update()");
    gData.Cons->Update(dt);
    At("Before ClassMgr->Update()");
    gData.ClassMgr->Update(dt);
    gData.XRamMgr->Update();
    At("Before Z_Verify()");
    if (gData.HasProgramFlag(ProgramFlag::CheckMemoryEveryFrame)) CHECK_Z(Z_Verify(), "memory intergrity error");

    At("Before MainRdr->EndRender()");
    gData.MainRdr->EndRender(dt);
    At("Before MainRdr->WaitForRetrace()");
    gData.MainRdr->WaitForRetrace(dt);
    // Comes after the console's update. If a command has just turned BlockFrame on, the budget is
    // filled before NextSteppedFrame first reads it.
    if (gData.BlockFrame) gData.BlockBudget = gData.BlockPeriod;
    At("End");
}

// ---- Close

void CloseProgram() {
    // The order matters: shutting down one manager may need another.
    ShutLanguage();
    Delete(gData.ObjectBankMgr);
    Delete(gData.SystemDatas);
    Delete(gData.AnimMgr);
    Delete(gData.ColSurfaceCache);
    Delete(gData.ColTriangleCache);
    Delete(gData.WorldMgr);
    ShutAndDelete(gData.MovieMgr);
    ShutAndDelete(gData.SoundMgr);
    ShutAndDelete(gData.MainRdr);
    Delete(gData.GameMgr);
    Delete(gData.EffectMgr);
    ShutAndDelete(gData.InputMgr);
    Delete(gData.SavingMgr);
    Delete(gData.MaterialMgr);
    Delete(gData.ManipulatorMgr);
    Delete(gData.ParticlesMgr);
    Delete(gData.ScriptMgr);
    Delete(gData.ScriptInputMgr);
    GameProgramClose();

    gData.Cons->CloseConsole();
    // May delete the console, so gData.Cons must not be used after this.
    LowLevelCloseProgram();
    Delete(gData.NetMgr);

    // The managers that mark the objects in use are gone, so this garbage collection deletes all objects.
    gData.ClassMgr->StopAsynchCheck();
    gData.ClassMgr->CheckHandles();
    // This manager and the ones below outlive the collection, so they still exist while the last
    // objects are deleted.
    ShutAndDelete(gData.XRamMgr);
    Delete(gData.StreamMgr);
    Delete(gData.MatrixBuffer);
    Delete(gData.ClassMgr);
    Delete(gData.VolatileMgr);
    // Comes last, because the deletions above still need the heap.
    MemManager.Shut();
}
