/*
 * Keeps the hero in place while a game is played on the spot, and has that game start again when a
 * reset or a death interrupts it. State changes go through LivingHero, which answers null for a
 * dying hero, so that his death isn't overridden.
 */
#include "Mission_Standing.h"
#include "Action_G.h"
#include "Carry_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "States_G.h"
#include "VibrationManager_C.h"

static PlayerMove_G* LivingHero() {
    PlayerMove_G* hero = MissionTemplate_G::HeroMove();
    return hero && hero->CurrentState != State::DEATHBLUR ? hero : nullptr;
}

void Mission_Standing::GameReseted() {
    if (Started && !IsSuccessUnderWay()) RestartMission();
}

MissionTemplate_G::AfterDeath Mission_Standing::PlayerDied(Creatures_G&) {
    return IsSuccessUnderWay() ? AfterDeath::GoOn : AfterDeath::Restart;
}

const InputAction_Z& Mission_Standing::HeroButton(s32 button) {
    constexpr Action Buttons[NbButtons] = {Action::MiniGame0, Action::MiniGame1, Action::MiniGame2, Action::MiniGame3};
    return HeroAction(Buttons[button]);
}

void Mission_Standing::HoldHero(State state) {
    if (PlayerMove_G* hero = LivingHero()) {
        DropLoad(hero);
        hero->SetCurrentState(state);
    }
    // Outside the check above, so the rumble stops for a dying hero too.
    if (Hero()) VibrationMgr().StopVibration(Hero()->GetPlayerPad());
}

void Mission_Standing::Act(s32 anim) {
    PlayerMove_G* hero = LivingHero();
    if (!hero) return;
    hero->StaticAnim = anim;
    hero->Request(State::STATIC_ACTION);
}

void Mission_Standing::ReleaseHero() {
    HoldHero(State::WAIT);
    // Also done for a dying hero.
    if (PlayerMove_G* hero = HeroMove()) hero->ClearPositionToFace();
}
