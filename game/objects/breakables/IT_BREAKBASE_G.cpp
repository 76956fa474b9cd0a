#include "IT_BREAKBASE_G.h"
#include "EditorText_G.h"
#include "Game_Z.h"
#include "ItemMgr_G.h"
#include "LodData_Z.h"
#include "Message_G.h"
#include "PhysicWorld_G.h"
#include "Random_Z.h"
#include "ThingTools_G.h"
#include "World_Z.h"

namespace {

constexpr Words_G ChangeWords({
    {"STARTANIM", Takes::Name},
    {"HIDESONS"},
    {"REPLACE", Takes::Name},
    {"OBJECT"},
    {"NUMBER", Takes::Number},
    {"DELAY", Takes::Number},
    {"EXPLOFX", Takes::Name},
    {"DAMAGE"},
});

void StartNamedAnimations(const Node_Z& own) {
    World_Z* world = own.GetWorld();
    for (s32 i = 0; const auto line = EXT_Getparameter(&own, ChangeWords["STARTANIM"], i); ++i)
        if (const Node_ZHdl named = world ? world->GetNodeByName(line->Name(1)) : Node_ZHdl(); named.IsValid())
            world->StartAnimationOnNode(named);
}

void Blast(Node_Z& own, f32 factor) {
    if (PhysicWorld_G* physics = PhysicWorld())
        physics->AddForceField(&own, own.GetWorldTranslation(), VEC3F_NULL, BlastForce * factor, BlastTime, BlastReach,
                               FieldFlag::Blast);
}

void HangBelow(Node_Z& parent, Node_Z& node) {
    node.Remove(true, false);
    parent.AddSon(Node_ZHdl(node.GetHandle()), true);
}

} // namespace

void IT_BREAKBASE_G::TellWords(WordList_G& words) { words.Add(ChangeWords); }

void IT_BREAKBASE_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    RemoveReplace(oldGame);
    Agent_Z::UnRegisterFromGame(oldGame);
}

void IT_BREAKBASE_G::Reset() {
    Agent_Z::Reset();
    if (Node_Z* own = GetNode().Get()) own->UnHide(true);
    RemoveReplace(GetGame());
}

void IT_BREAKBASE_G::FireInside() {
    Node_Z* own = GetNode().Get();
    if (!own || !Message(msg_transform)) return;
    TransformObject(*own);
    DeactivateBehavior(&IT_BREAKBASE_G::FireInside);
}

void IT_BREAKBASE_G::GenerateObject() {
    if (!Message(msg_generate)) return;
    Alea(0, 20);
    Alea(0, 10);
    count = Max(count, 1) - 1;
    if (count > 0)
        SendTimed(msg_generate, this, delay);
    else
        DeactivateBehavior(&IT_BREAKBASE_G::GenerateObject);
}

void IT_BREAKBASE_G::TransformObject(Node_Z& own) {
    const auto find = [&](const Word_G& word) { return EXT_Getparameter(&own, word); };
    StartNamedAnimations(own);
    if (find(ChangeWords["HIDESONS"])) own.HideSons();

    constexpr f32 UsualDelay = 0.2f;
    const auto number = find(ChangeWords["NUMBER"]), pause = find(ChangeWords["DELAY"]);
    count = number ? number->Int(1) : 1;
    delay = pause ? pause->Number(1) : UsualDelay;
    if (const auto item = find(ChangeWords["REPLACE"])) Replace(own, item->Name(1));
    if (find(ChangeWords["OBJECT"])) {
        ActivateBehavior(&IT_BREAKBASE_G::GenerateObject);
        Send(msg_generate, this, delay);
    }

    if (const auto effect = find(ChangeWords["EXPLOFX"])) PlayEffectOn(&own, effect->Name(1));
    if (const auto damage = find(ChangeWords["DAMAGE"])) Blast(own, damage->Has(1) ? damage->Number(1) : 1.0f);
}

void IT_BREAKBASE_G::Replace(Node_Z& own, const Name_Z& item) {
    if (ItemMgr_G* pool = ItemMgr(); pool && !replacement.IsValid()) replacement = pool->UseItem(item);
    if (Node_Z* standIn = replacement.IsValid() ? replacement.Get()->GetNode().Get() : nullptr) {
        replacement.Get()->Reset();
        HangBelow(own, *standIn);
        if (own.GetUserDefine()) standIn->SetUserDefine(own.GetUserDefine());
        standIn->SetFromWorldTransRotScale(own.GetWorldTranslation(), own.GetWorldRotation(), own.GetWorldScale());
        standIn->Update();
        standIn->UnHide(false);
        standIn->SetLight(own.GetLight());
        if (const LodData_Z* lit = LodData_Z::Of(&own)) lit->CopyLightningData(&own, standIn);
    }
    own.Hide(false);
}

void IT_BREAKBASE_G::RemoveReplace(const Game_ZHdl& from) {
    const Agent_ZHdl lent = std::exchange(replacement, {});
    if (!lent.IsValid()) return;
    const World_Z* world = from.IsValid() ? from.Get()->GetWorld().Get() : nullptr;
    Node_Z* root = world ? world->GetRoot().Get() : nullptr;
    if (Node_Z* standIn = lent.Get()->GetNode().Get(); standIn && root) HangBelow(*root, *standIn);
    if (ItemMgr_G* pool = ItemMgr()) pool->LetItem(lent);
}
