/// Three presses at the right moments. The first starts a cursor on a dial. The second stores the cursor's position as
/// the power of the push, and sends the cursor back. The third must catch it in the green zone. Each such push pulls a
/// rope a bit farther.
///
/// Its volume has the camera nodes and the materials (Materials). The line DEF_ROPE of its text may name the rope.
#pragma once

#include "Mission_Standing.h"
#include "Missions_G.h"

class AnimatedAgent_Z;
class Material_Z;
class PagePushButton;

enum class BUTTON_STATE : s32 { Rising, Falling, Pushed, Ready };

class Mission_PushButton : public Mission_Standing {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::PUSHBUTTON;
    static constexpr f32 ZoneCentre = 0.2067398f, ZoneHalfWidth = 0.1229801f; ///< on the dial, which goes from 0 to 1

    static void TellWords(WordList_G& words);
    static void CheckNeeds(MissionNeeds_G& needs);
    void SetUpMission(bool restart) override;
    void StartMission() override;
    void Update(f32 dt, bool interactionsFrozen) override;
    bool DelayedSuccess() const override { return true; }
    bool PauseTimerInHeistOrFennimar() const override { return IsSuccessUnderWay(); }

    /// How far the player has got: 0 to 1.
    f32 GetReussitePercent() const { return Min(progress, 1.0f); }
    BUTTON_STATE GetState() const { return state; }
    f32 GetCursor() const { return cursor; }

    /// The volume's materials, in this order.
    struct Materials {
        Handle_Z<Material_Z> gaugeTop, gaugeSegments[6], meter;
    };
    const Materials& GetMaterials() const { return materials; }

private:
    static constexpr f32 DimZone = 0.2f;

    /// Makes the hero play an animation at its usual speed.
    static void Perform(s32 anim);
    void ChangeState(BUTTON_STATE newState);
    void Wait(f32 dt, bool pressed, PagePushButton& dial);
    void Rise(f32 dt, bool pressed, PagePushButton& dial);
    void Fall(f32 dt, bool pressed, PagePushButton& dial);
    void Push(f32 precision, PagePushButton& dial);
    void Miss(PagePushButton& dial);
    void CheckSuccess();

    /// The animated thing that the line DEF_ROPE names. Null when there is none.
    AnimatedAgent_Z* GetRope() const;
    /// Plays a part of the rope's animation. `from` and `to` are fractions of its length.
    void MoveRope(s32 anim, f32 from, f32 to, f32 speed);
    /// Makes the rope slide back. `from` and `to` are values of `progress`.
    void PlayAnimMiss(f32 from, f32 to);
    void StopRopeWhenThere();

    BUTTON_STATE state = BUTTON_STATE::Ready;
    f32 timeInState = 0;
    f32 readyWait = 0;               ///< seconds for which the state Ready ignores presses
    f32 cursor = 0, cursorSpeed = 0; ///< on the dial; the speed is per second
    f32 power = -1;                  ///< the cursor at the second press
    f32 progress = 0;
    f32 zoneAlpha = DimZone;
    Handle_Z<Node_Z> rope;
    f32 ropeStopTime = -1; ///< the time in its animation at which the rope stops; -1 until it moves
    Materials materials;
};
