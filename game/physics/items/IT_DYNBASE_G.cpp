/*
 * Ties an item to its rigid body: it joins and leaves the physics world, sleeps, wakes, and reads
 * its tuning from keywords on its node. Each keyword calls a small setter that writes to the body.
 * Another item, borrowed from the item manager, can take the body's place: ReplaceObject borrows
 * it and starts a cross-fade, UpdateReplaceObjectTransp carries the fade on, and Reset or Sleep
 * gives the item back.
 */
#include "IT_DYNBASE_G.h"
#include "BonePlace.h"
#include "ItemMgr_G.h"
#include "Keywords_G.h"
#include "LodData_Z.h"
#include "PhysicObj_G.h"
#include "PhysicWorld_G.h"
#include "ThingTools_G.h"

// This is a squared distance, for 75 units.
constexpr f32 User_MaxSqrDistActive = 75 * 75;
/// The value of `fadeTime` at the end of the fade. `fadeTime` runs at double speed, so the fade takes 0.25 seconds.
constexpr f32 FadeDuration = 0.5f;

IT_DYNBASE_G::IT_DYNBASE_G() {
    DisableFlag(AgentFlag::CharacterMover);
    EnableKind(AgentKind::DynamicItem);
    maxActiveDistance = User_MaxSqrDistActive;
}

PhysicObj_G* IT_DYNBASE_G::GetBody() const { return static_cast<PhysicObj_G*>(GetObjectMove().Get()); }

void IT_DYNBASE_G::RegisterWithGame(const Game_ZHdl& newGame) {
    BaseAgent_G::RegisterWithGame(newGame);
    // The keywords are read before the body joins the physics world, so that it enters with its
    // own density and options.
    InterpCommands();
    if (PhysicWorld_G* physics = PhysicWorld(); physics && GetBody()) physics->AddPWObj(GetBody());
    instances.Add(this);
}

void IT_DYNBASE_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    // The class is named so that this version runs even if a derived class overrides Sleep.
    IT_DYNBASE_G::Sleep();
    if (PhysicObj_G* body = GetBody(); body && body->World) body->World->RemovePWObj(body);
    BaseAgent_G::UnRegisterFromGame(oldGame);
}

static void SetAlpha(const Node_Z* node, f32 alpha) {
    // This also sets the colour to white, so any other default colour of the node is lost.
    if (ObjectDatas_Z* look = LookOf(node)) look->SetDfltColor({1, 1, 1, alpha});
}

void IT_DYNBASE_G::Reset() {
    BaseAgent_G::Reset();
    InterpCommands();
    // A value of -1 means that no fade has begun. A real fade runs from 0 to 0.5.
    fadeTime = shownFadeTime = -1;
    SetAlpha(GetNode().Get(), 1);
    if (Node_Z* own = GetNode().Get()) own->EnableFlag(NodeFlag::Collides);
    LetReplacementGo();
    maxActiveDistance = User_MaxSqrDistActive;
}

void IT_DYNBASE_G::Sleep() {
    instances.Remove(this);
    LetReplacementGo();
    if (PhysicObj_G* body = GetBody()) body->PhysSleep();
}

void IT_DYNBASE_G::WakeUp() {
    /// SleepTimer counts the seconds for which a body has been at rest. At 2, the body falls asleep. So this value
    /// leaves it half a second to start moving.
    constexpr f32 NearlyAsleep = 1.5f;
    instances.Add(this);
    PhysicObj_G* body = GetBody();
    if (!body) return;
    body->Reset();
    body->PhysWakeUp();
    // A timer of 1.9 is put back to 1.5, while one of 0.3 stays as it is.
    body->SleepTimer = Min(body->SleepTimer, NearlyAsleep);
}

// ---- Its text

static void SetLife(PhysicObj_G& body, const EditorLine& line) { body.Life = body.MaxLife = line.Number(1); }

static void SetFuse(PhysicObj_G& body, f32 seconds) {
    body.FuseDelay = seconds;
    // A negative MaxLife becomes 0, but a life that was already set is kept. So the keywords for
    // life and fuse can come in either order.
    if (body.MaxLife < 0) body.Life = body.MaxLife = 0;
}

static void SetDelay(PhysicObj_G& body, const EditorLine& line) {
    constexpr f32 Millisecond = 0.001f, Usual = 0.5f;
    // The text gives milliseconds: 1500 becomes 1.5 seconds. Without a number the fuse is half a
    // second.
    SetFuse(body, line.Has(1) ? line.Number(1) * Millisecond : Usual);
}

/// Sets the effect that an explosion plays, or the item that then takes the body's place. Either also gives the body a
/// fuse, so that it can explode.
template <Name_Z BodyOptions::*Field>
static void SetShown(PhysicObj_G& body, const EditorLine& line) {
    constexpr f32 ShortestFuse = 0.01f;
    body.*Field = line.Name(1);
    // A delay that was read earlier is kept, and one that is read later replaces the 0.01. Either
    // way, a delay given in the text wins.
    SetFuse(body, body.FuseDelay > 0 ? body.FuseDelay : ShortestFuse);
}

// Sets each of the listed options to true and ignores the rest of the line. It never sets one to
// false.
template <bool BodyOptions::*... Fields>
static void SwitchOn(PhysicObj_G& body, const EditorLine&) {
    ((body.*Fields = true), ...);
}

static void SetDensity(PhysicObj_G& body, const EditorLine& line) {
    constexpr f32 Lightest = 10, Heaviest = 4000, Wood = 500;
    // A density of 5 becomes 10 and one of 9000 becomes 4000, but 0 stands for the usual 500 and
    // not for the lightest.
    body.Density = line.Number(1) != 0 ? Clamp(line.Number(1), Lightest, Heaviest) : Wood;
}

static void SetDamage(PhysicObj_G& body, const EditorLine& line) {
    body.ExplosionStrength = line.Has(1) ? line.Number(1) : 1;
}

static constexpr Keyword<PhysicObj_G> BodyKeywords[] = {
    {"MASSEVOLUMIQUE", SetDensity},
    {"HRDEPTH", SwitchOn<&BodyOptions::HRDepth>},
    {"HIMMOBILE", SwitchOn<&BodyOptions::Himmobile>},
    {"NOMAGNET", SwitchOn<&BodyOptions::NoMagnet>},
    {"DISAPPEAREXPLO", SetDelay},
    {"DELAY", SetDelay},
    {"EXPLODAMAGE", SetLife},
    {"MINPOWER", SetLife},
    {"EXPLOFX", SetShown<&BodyOptions::ExplosionParticle>, Takes::Name},
    {"REPLACE", SetShown<&BodyOptions::ReplaceName>, Takes::Name},
    {"DAMAGE", SetDamage},
    {"EXPLOTOUCH", SwitchOn<&BodyOptions::ExplodeOnContact, &BodyOptions::FixedStep, &BodyOptions::ExploTouch>},
};

void IT_DYNBASE_G::TellWords(WordList_G& words) {
    words.Add(BodyKeywords);
    words.Add(LastWords);
}

void IT_DYNBASE_G::InterpCommands() {
    PhysicObj_G* body = GetBody();
    const Node_Z* own = GetNode().Get();
    if (body && own) ReadAllKeywords(*own, BodyKeywords, *body);
}

// ---- Its replacement

Node_Z* IT_DYNBASE_G::GetReplacementNode() const {
    const Agent_Z* item = replacement.Get();
    return item ? item->GetNode().Get() : nullptr;
}

void IT_DYNBASE_G::LetReplacementGo() {
    // The node is hidden while the handle still leads to it; the handle is cleared last. Without a
    // replacement nothing happens, so Reset and Sleep can call this at any time.
    if (Node_Z* shown = GetReplacementNode()) shown->Hide(false);
    if (ItemMgr_G* items = ItemMgr(); items && replacement.IsValid()) items->LetItem(replacement);
    replacement = {};
}

bool IT_DYNBASE_G::ReplaceObject(bool instant) {
    const PhysicObj_G* body = GetBody();
    ItemMgr_G* items = ItemMgr();
    // A replacement that is already there is used again, so a second call doesn't borrow another
    // item.
    if (!replacement.IsValid() && items && body && body->ReplaceName != Name_Z())
        replacement = items->UseItem(body->ReplaceName);
    if (!replacement.IsValid()) return false;
    fadeTime = instant ? FadeDuration : 0;
    // As -1 differs from both starting values, the call with a `dt` of 0 below can't return early.
    // It shows the first state at once: an alpha of 0 for the new item and 1 for the old, or the
    // reverse if `instant`.
    shownFadeTime = -1;
    UpdateReplaceObject();
    UpdateReplaceObjectTransp(0);
    return true;
}

void IT_DYNBASE_G::UpdateReplaceObject() {
    Node_Z *own = GetNode().Get(), *shown = GetReplacementNode();
    if (!own || !shown) return;
    if (own->GetUserDefine()) shown->SetUserDefine(own->GetUserDefine());
    shown->SetFromWorldTransRot(own->GetWorldTranslation(), own->GetWorldRotation());
    shown->UnHide(false);
    if (const LodData_Z* data = LodData_Z::Of(own)) {
        data->CopyLightningData(own, shown);
        data->HeritReflectData(own, shown);
    }
    shown->Update();
    // The replacement is only there to be seen. It takes the place and rotation of the item's node
    // but doesn't collide.
    shown->DisableFlag(NodeFlag::Collides);
}

void IT_DYNBASE_G::UpdateReplaceObjectTransp(f32 dt) {
    constexpr f32 Half = FadeDuration / 2;
    fadeTime = Min(fadeTime + dt, FadeDuration);
    // Once `fadeTime` stays at its end value, or `dt` is 0 and nothing has changed, there is
    // nothing left to set.
    if (std::exchange(shownFadeTime, fadeTime) == fadeTime) return;
    const Node_Z* shown = GetReplacementNode();
    if (!shown) return;
    // Add `dt` a second time: `fadeTime` runs at double speed while there is a replacement.
    fadeTime = Min(fadeTime + dt, FadeDuration);
    // The new item fades in during the first half, while the old one stays opaque; then the old
    // one fades out. At 0.1 the alphas are 0.4 and 1, at 0.25 both are 1, and at 0.4 they are 1
    // and 0.4. So one of them is opaque at each moment.
    SetAlpha(shown, Clamp(fadeTime / Half, 0.0f, 1.0f));
    SetAlpha(GetNode().Get(), Clamp((FadeDuration - fadeTime) / Half, 0.0f, 1.0f));
}

// ---- The points from which the thing shoots

std::optional<Vec3f> IT_DYNBASE_G::GetShootOrigin1() const {
    const Node_Z* own = GetNode().Get();
    if (!own) return {};
    if (const auto muzzle = GetBonePlace(*own, 1)) return muzzle;
    const auto root = GetBonePlace(*own, 0);
    if (!root) return {};
    // Without bone 1, the shot starts one unit in front of bone 0, along the node's own front. The
    // translation is left out because this is a direction and not a place.
    return *root + own->GetWorldMatrix().MulWithoutTrans(VEC3F_FRONT);
}

std::optional<Vec3f> IT_DYNBASE_G::GetShootOrigin2() const {
    const Node_Z* own = GetNode().Get();
    if (!own) return {};
    // Unlike the first origin, this one has no substitute: without the bone the result is empty.
    return GetBonePlace(*own, 2);
}
