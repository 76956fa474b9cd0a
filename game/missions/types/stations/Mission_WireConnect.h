/// A board of wires and buttons. A path lights up, and each of its buttons shows the name of a button of the pad. The
/// player presses these in the order of the path. After a wrong press, the path is shown again. Nine paths win, and
/// after five minutes the mission is lost, unless a heist is active.
///
/// Attached to its volume are the camera nodes, the paths (DEF_CHEMIN; see WirePaths_G), and nodes whose children show
/// the wires, buttons and lights in their different states (ReadLayout).
#pragma once

#include "Mission_Standing.h"
#include "Missions_G.h"
#include "WirePaths_G.h"

class Mission_WireConnect : public Mission_Standing {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::WIRECONNECT;
    static constexpr s32 NoName = -1;

    static void CheckNeeds(MissionNeeds_G& needs);
    void SetUpMission(bool restart) override;
    void StartMission() override;
    void Update(f32 dt, bool interactionsFrozen) override;
    void CleanMission() override;
    void RegisterPlayer(Player_G& player) override;

    /// The pad button whose name is shown on that button of the board: 0 to 3, or NoName.
    s32 GetButtonName(s32 button) const { return names[button]; }
    /// The button of the board that must be pressed next; -1 while presses don't count.
    s32 GetButtonToPress() const { return Started && !Won && phase == Phase::Input ? path[buttonStep] : -1; }
    const WirePaths_G::Path& GetPath() const { return path; }
    s32 GetPathsDone() const { return pathsDone; }

private:
    enum class Phase { Input, Revealing, LightLastWire, LightStage, NextPath };
    enum class WireLook { Idle, Path, Validated };

    void ReadLayout();
    void PreparePage() const;
    void ResetGameVisual() const;
    void ShowWire(s32 wire, WireLook look) const;
    void PutOutPath(bool withValidatedButtons) const;

    s32 ChooseVariant() const;
    /// Shows a new path or, without `choose`, the same one again.
    void InitCurrentPath(bool choose);
    void Wait(Phase next, f32 seconds);
    void UpdateClock();
    void RunPhase();
    void RevealStep();
    void GoToNextStage();

    void ReadInput();
    void ValidButton();
    void WrongButton();
    void UpdateElecFX(f32 dt);

    struct {
        Nodes stageLights, boardsDone, boardsToDo;
        Nodes idleWires, pathWires, validatedWires, wireSplines;
        Nodes pathButtons, validatedButtons;
        Handle_Z<Node_Z> spark;
    } layout;
    WirePaths_G paths;

    WirePaths_G::Path path;
    s32 revealStep = 0, buttonStep = 1; ///< steps of the path: the next to be shown, and the next to be pressed
    s32 names[WirePaths_G::MaxButtons] = {NoName, NoName, NoName, NoName, NoName, NoName};
    s32 board = 0, stage = 0;
    s32 validPresses = 0, pathsDone = 0;
    Phase phase = Phase::Input;
    f32 phaseTime = 0; ///< seconds until RunPhase takes the next step
    bool timeIsUp = false;

    /// The spark runs from the start of the path to the button that must be pressed next, again and again.
    struct Spark {
        s32 step = 0;
        f32 along = 0; ///< the spark's position on the wire's spline: 0 to 1
        f32 direction = 1;
    } spark;
};
