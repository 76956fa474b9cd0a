// Contacts between skeletons: when a striking bone touches another skeleton, that skeleton's agent gets a message.
#include "ABC_Message_Engine.h"
#include "Agent_Z.h"
#include "AnimationManager_Z.h"
#include "Globals_Z.h"
#include "ObjectsGame_Z.h"
#include "OverlapTests.h"
#include "PlayAnim_Z.h"
#include "Skel_Z.h"

namespace {

using Figure = ObjectsGame_Z::Figure;
/// Two spheres that touch, by their indices in the two skeletons.
using Contact = std::array<s32, 2>;
using Contacts = StaticArray_Z<Contact, 32>;

bool Collides(const SphereColBone_Z& sphere) { return sphere.Bone && !sphere.Bone->HasBoneFlag(BoneFlag::NoCollision); }

/// Finds the spheres that touch, as many as there is room for. `bToA` leads from the second skeleton's space to the
/// first one's.
void GetCollisionSkelMsg(const Skel_Z& a, const Skel_Z& b, const Mat4x4& bToA, Contacts& contacts) {
    for (s32 i = 0; i < a.GetColSpheres().GetSize(); ++i) {
        const SphereColBone_Z& first = a.GetColSpheres()[i];
        if (!Collides(first)) continue;
        const Sphere_Z placed = first.Bone->GetWorldMatrix() * first.Shape;
        for (s32 j = 0; j < b.GetColSpheres().GetSize(); ++j) {
            const SphereColBone_Z& second = b.GetColSpheres()[j];
            if (!Collides(second) || !SphereVsSphere(placed, bToA * (second.Bone->GetWorldMatrix() * second.Shape)))
                continue;
            contacts.Add({i, j});
            if (contacts.IsFull()) return;
        }
    }
}

SkelMessage_Z::Side GetSide(const Figure& figure, s32 index) {
    const SphereColBone_Z& sphere = figure.skeleton->GetColSpheres()[index];
    return {.sphere = index,
            .strikes = sphere.Bone->HasBoneFlag(BoneFlag::Strikes),
            .sphereId = sphere.Name.GetID(),
            .skeleton = Skel_ZHdl(figure.skeleton->GetHandle()),
            .bone = sphere.Bone};
}

/// Records the contacts in which one figure strikes another, and reports them all in one message. The message holds the
/// number of the first record, and each record leads to the next.
class Strikes {
public:
    Strikes(const Figure& sender, const Figure& receiver) : sender(sender), receiver(receiver) {}

    void Add(const SkelMessage_Z::Side& own, const SkelMessage_Z::Side& other) {
        if (!own.strikes) return;
        const s32 number = gData.AnimMgr->AddSkelMessage({.receiver = other,
                                                          .sender = own,
                                                          .senderObject = sender.node->GetObject()->GetName(),
                                                          .senderAgent = sender.node->GetAgent()},
                                                         last);
        if (number < 0) return; // there is no room for more records in this frame
        if (first < 0) first = number;
        last = number;
    }

    void Send() const {
        if (first < 0) return;
        s32 message = msg_bones_touch;
        sender.agent->GetCollisionMessageAction(message);
        sender.agent->Send(message, receiver.agent, f32(first));
    }

private:
    const Figure &sender, &receiver;
    s32 first = -1, last = -1;
};

void Touch(const Figure& newer, const Figure& older) {
    const auto around = [](const Node_Z& node) { return node.GetWorldMatrix() * node.GetObject()->GetSphere(); };
    if (!SphereVsSphere(around(*newer.node), around(*older.node))) return;
    Contacts contacts;
    GetCollisionSkelMsg(*newer.skeleton, *older.skeleton,
                        newer.node->GetInverseWorldMatrix() * older.node->GetWorldMatrix(), contacts);

    Strikes ofNewer(newer, older), ofOlder(older, newer);
    for (const auto& [i, j] : contacts) {
        const SkelMessage_Z::Side a = GetSide(newer, i), b = GetSide(older, j);
        ofNewer.Add(a, b);
        ofOlder.Add(b, a);
    }
    ofNewer.Send();
    ofOlder.Send();
}

} // namespace

void ObjectsGame_Z::UpdateSkelCollision() {
    figures.Empty();
    for (s32 i = 0; i < animations.GetSize(); ++i) {
        const PlayAnim_Z* player = animations[i].Get();
        Node_Z* node = player && player->IsActive() ? player->GetNode().Get() : nullptr;
        if (!node || !node->GetObject()) continue;
        const Figure figure = {player->GetSkel().Get(), node, node->GetAgent().Get()};
        if (!figure.agent || !figure.agent->HasFlag(AgentFlag::IsAnimatedAgent) || !figure.skeleton ||
            figure.skeleton->GetColSpheres().IsEmpty())
            continue;
        for (s32 j = figures.GetSize() - 1; j >= 0; --j) Touch(figure, figures[j]);
        figures.Add(figure);
    }
}
