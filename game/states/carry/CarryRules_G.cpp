/*
 * Picks the animation for a load, lets go of loads, reads what the pad asks for and decides what a
 * hit does to a carrier. A carrying state calls BeginCarryMove when it is entered and then the
 * Check functions in each frame. Those return the result of their state request, so a caller that
 * gets true must return at once. The load is looked up anew in each call and not kept here,
 * because it can vanish between two frames. Letting go always ends in StopCarryObject: its first
 * flag is set for a throw, its second to send the load home.
 */
#include "CarryRules_G.h"

namespace {

// Each column is the animation for one kind of load. `other` is the fallback, also when the
// matching column holds Anim::None.
struct CarryAnims {
    s32 cover, stick, glider, small, chili, other;
    bool stickFirst = false; ///< a load that the hero can both swing and hide under gets `stick`, not `cover`
};

/// One row for each CarryMove.
constexpr CarryAnims Anims[] = {
    {Anim::CoverStart, Anim::StickStart, Anim::GliderStart, Anim::SmallStart, Anim::ChiliStart, Anim::CarryStart},
    {Anim::CoverPickUp, Anim::StickPickUp, Anim::GliderPickUp, Anim::SmallPickUp, Anim::ChiliPickUp, Anim::CarryPickUp},
    {Anim::CoverWait, Anim::StickWait, Anim::GliderWait, Anim::SmallWait, Anim::ChiliWait, Anim::CarryWait},
    {Anim::CoverWalk, Anim::StickWalk, Anim::GliderWalk, Anim::SmallWalk, Anim::ChiliWalk, Anim::CarryWalk},
    {Anim::CoverEnd, Anim::StickEnd, Anim::GliderEnd, Anim::SmallEnd, Anim::ChiliEnd, Anim::CarryEnd, true},
    {Anim::CoverDrop, Anim::StickDrop, Anim::GliderDrop, Anim::SmallDrop, Anim::ChiliDrop, Anim::CarryDrop, true},
    {Anim::CoverEndBack, Anim::StickEndBack, Anim::None, Anim::SmallEndBack, Anim::ChiliEndBack, Anim::CarryEndBack,
     true},
};

// False for creatures other than the player, and with empty hands.
bool PlayerCarries(const CreaturesMove_G* c, u32 kind) {
    const IT_Carrying* load = IT_Carrying::CarriedBy(*c);
    return c->AsPlayer() && load && load->IsOfKind(kind);
}

bool BreakCover(CreaturesMove_G* c, IT_Carrying& cover) {
    constexpr f32 SplintersAbove = 0.25f;
    // Must be the way home, not a drop: the broken cover vanishes from his hands and appears again
    // at its place.
    cover.StopCarryObject(false, true);
    cover.SetSound(Sound::CoverHit);
    const Vec3f place = c->Position + VEC3F_UP * SplintersAbove;
    PlayEffect(c, Name_Z("FX_Break_Hide"), &place);
    // The cover has taken this hit. If the bits stayed set, WAIT could find the same hit and hurt
    // him after all.
    c->EventFlags &= ~CreatureEvent::AnyHit;
    return c->Request(State::WAIT);
}

} // namespace

s32 CarryAnim(CarryMove move, u32 kinds) {
    // The move is the index, so the rows must keep the order of CarryMove.
    const CarryAnims& row = Anims[s32(move)];
    if (row.stickFirst && kinds & CarryKind::Stick) return row.stick;
    // A load can have several kinds; the first match in this order wins. One that is both cover
    // and stick gets CoverWait for Wait, but StickEnd for End, whose row has `stickFirst`. A plain
    // glider has no animation for EndBack, so it falls through to CarryEndBack.
    const std::pair<u32, s32> choices[] = {{CarryKind::Cover, row.cover},
                                           {CarryKind::Stick, row.stick},
                                           {CarryKind::Glider, row.glider},
                                           {CarryKind::Small, row.small},
                                           {CarryKind::Chili, row.chili}};
    for (const auto& [kind, anim] : choices)
        if (kinds & kind && anim != Anim::None) return anim;
    return row.other;
}

bool BeginCarryMove(CreaturesMove_G* c, CarryMove move) {
    PST_TOOLS_InitNormalState(c);
    const IT_Carrying* load = IT_Carrying::CarriedBy(*c);
    // The normal state is already set up at this point, but no animation has started, so the
    // caller has to request another state.
    if (!load) return false;
    StartTimedAnim(c, CarryAnim(move, load->GetOptions()));
    c->SetTotalSpeed(VEC3F_NULL);
    return true;
}

f32 GetLoadRadius(const CreaturesMove_G* c) {
    // Without a load, or with one that has no object, the radius is 0.
    const Node_Z* load = ObjectMove_Z::NodeOf(c->GetCarried());
    return load && load->GetObject() ? load->GetObject()->GetSphere().Radius : 0;
}

void DropLoad(CreaturesMove_G* c) {
    if (IT_Carrying* load = IT_Carrying::CarriedBy(*c)) load->StopCarryObject(false, false);
}

void ThrowLoad(CreaturesMove_G* c) {
    if (IT_Carrying* load = IT_Carrying::CarriedBy(*c)) load->StopCarryObject(true, false);
}

void SendLoadHome(CreaturesMove_G* c) {
    if (IT_Carrying* load = IT_Carrying::CarriedBy(*c)) load->StopCarryObject(false, true);
}

// ---- What the pad asks for

CarryWish PST_TOOLS_CheckCarryObject(CreaturesMove_G* c, PCommand_Z& command) {
    const bool acts = command.Buttons[Button::Context].JustPressed;
    if (c->GetCarried().IsValid()) {
        // Either button lets go, but not in mid-air. With a stick, the standing and walking states
        // check the swing first, so there the context button swings and the fight button puts the
        // stick down.
        const bool letsGo = acts || command.Buttons[Button::Fight].JustPressed;
        return letsGo && !PST_TOOLS_IsFalling(c, true) ? CarryWish::LetGo : CarryWish::Nothing;
    }
    if (!acts) return CarryWish::LetGo;
    PlayerMove_G* player = c->AsPlayer();
    return player && IT_Carrying::CollisionWithPlayer(*player) ? CarryWish::Take : CarryWish::Nothing;
}

bool PST_DoesUseStick(const CreaturesMove_G* c, const PCommand_Z& command) {
    return command.Buttons[Button::Context].JustPressed && PlayerCarries(c, CarryKind::Stick);
}

bool PST_DoesUseHide(const CreaturesMove_G* c) { return PlayerCarries(c, CarryKind::Cover); }

// ---- Changes of state

bool DropFor(CreaturesMove_G* c, State next) {
    DropLoad(c);
    return c->Request(next);
}

bool CheckLoadLost(CreaturesMove_G* c) {
    const IT_Carrying* load = IT_Carrying::CarriedBy(*c);
    // A load that is hidden but still held is dropped first, so that he doesn't enter WAIT with
    // it.
    return (!load || load->IsHidden()) && DropFor(c, State::WAIT);
}

bool CheckPutDown(CreaturesMove_G* c, PCommand_Z& command) {
    // Empty hands also give LetGo, so callers run CheckLoadLost before this.
    return PST_TOOLS_CheckCarryObject(c, command) == CarryWish::LetGo && c->Request(State::CARRYEND);
}

bool CheckCarrierHit(CreaturesMove_G* c) {
    using namespace CreatureEvent;
    // What is left of the hits once the three kinds of attack are taken out. A shield doesn't stop
    // these.
    constexpr u64 PassShields = AnyHit & ~(Attacks | Punched | StickHit);
    if (!PST_DoesImpactPlayer(c)) return false;
    IT_Carrying* load = IT_Carrying::CarriedBy(*c);
    if (load && load->IsOfKind(CarryKind::Cover)) {
        if (!load->IsOfKind(CarryKind::Shield)) return BreakCover(c, *load);
        load->SetSound(Sound::CoverHit);
        // Only attacks: the shield holds and he keeps his load. Any other hit goes on to the drop
        // below.
        if (!c->HasEvent(PassShields)) return false;
    } else if (load && c->HasEvent(LoadExploded)) {
        c->ImpactVector = c->GetRot().Conjugate() * VEC3F_FRONT;
    }
    return DropFor(c, State::IMPACT);
}

// Unlike the hero's check, this one gives covers no say: a hit enemy always drops its load.
bool CheckEnemyCarrierHit(CreaturesMove_G* c) { return PST_DoesImpactEnemy(c) && DropFor(c, State::IMPACTENEMIES); }
