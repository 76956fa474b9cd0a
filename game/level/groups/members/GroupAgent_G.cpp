#include "GroupAgent_G.h"
#include "Anim_G.h"
#include "CreaturesGroupMove_G.h"

void GroupAgent_G::Init() {
    BaseAgent_G::Init();
    NewObjectMove("CreaturesGroupMove_G");
}

void GroupAgent_G::Reset() {
    BaseAgent_G::Reset();
    CreaturesGroupMove_G* moving = GetMover();
    if (!moving) return;
    moving->DisableNodeFlag(NodeFlag::Collides);
    // After the reset above, a member plays its standing animation. Flyers don't have one, so restart the animation
    // that they had.
    if (!GetAnimation(Anim::None).IsValid()) moving->ReplayAnim();
}

CreaturesGroupMove_G* GroupAgent_G::GetMover() const {
    return static_cast<CreaturesGroupMove_G*>(GetObjectMove().Get());
}

void GroupAgent_G::Freeze() {
    EnableFlag(AgentFlag::StaysSuspended);
    if (PlayAnim_Z* animation = GetPlayer().Get()) animation->Deactivate();
    if (CreaturesGroupMove_G* moving = GetMover()) moving->Deactivate();
}

/// Lets the member move again. Its animation continues when it is next drawn.
void GroupAgent_G::Thaw() {
    DisableFlag(AgentFlag::StaysSuspended);
    if (CreaturesGroupMove_G* moving = GetMover()) moving->Activate();
}

void GroupAgent_G::Hide() const {
    if (Node_Z* own = GetNode().Get()) own->Hide(false);
}

void GroupAgent_G::Show() const {
    Node_Z* own = GetNode().Get();
    if (own && GetMover() && !GetMover()->IsCrushed()) own->UnHide(false);
}
