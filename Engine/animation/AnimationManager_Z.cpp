/*
 * Keeps what animations share: numbers for names, the bones of skeletons at rest, and the records
 * of sent messages. The constructor registers the fixed names first, so that their numbers are the
 * same in each run; later names follow in the order in which they are asked for. Skeleton slots
 * are found by name and count their users, and the last user to leave frees the bones. New message
 * records go into one array while the other is read, until SwapMsgArray exchanges the two.
 */
#include "AnimationManager_Z.h"
#include "BoneNode_Z.h"

// The code refers to these names by their numbers, for example in BoneId.
constexpr const char* NodeNames[] = {
    "TETE",     "POIDRO",   "POIGAU", "COUDRO",  "COUGAU", "EPADRO", "EPAGAU",  "HANDRO",   "HANGAU",   "GENDRO",
    "GENGAU",   "PIEDRO",   "PIEGAU", "BASDOS",  "SELLE",  "SOL",    "TREE",    "LINK",     "MOVE",     "CAMERA",
    "COU",      "MILDOS",   "HAUDOS", "DDPGAU",  "DDPDRO", "HIPS",   "TRONCHE", "TRONCHE1", "TRONCHE2", "TRONCHE3",
    "TRONCHE4", "TRONCHE5", "CERVO",  "DOIDRO3", "ARME01", "ARME2",  "ARME05",  "ECLAIR",
};
/// After these names come DYN1, DYN2 and so on, then HIDE_01, HIDE_02 and so on: this many of each.
constexpr s32 NbNumbered = 16;
constexpr const char* MaterialNames[] = {"SKIN", "SHOES", "CLOTHE", "HAIRS", "MOUTH", "FACE"};

// ---- Names

s32 NameNumbers_Z::Get(const Name_Z& name) {
    if (const S32Hash_Z* known = numbers.Find(name.GetID())) return known->value;
    const s32 number = names.Add(name);
    numbers.Insert({name.GetID(), number});
    return number;
}

void NameNumbers_Z::Set(const Name_Z& name, s32 number) {
    CHECK_Z(Get(name) == number, "stored animations know this name by another number");
}

void NameNumbers_Z::Minimize() {
    numbers.Minimize();
    names.Minimize();
}

AnimationManager_Z::AnimationManager_Z() {
    // The order of these loops fixes the numbers: the names above get 0 to 37, DYN1 to DYN16 get
    // 38 to 53, and HIDE_01 to HIDE_16 get 54 to 69. A name inserted in the middle shifts the
    // numbers of those after it.
    for (const char* name : NodeNames) nodes.Get(Name_Z(name));
    String_Z<16> numbered;
    for (s32 i = 1; i <= NbNumbered; ++i) {
        numbered.Sprintf("DYN%d", i);
        nodes.Get(Name_Z(numbered));
    }
    for (s32 i = 1; i <= NbNumbered; ++i) {
        numbered.Sprintf("HIDE_%02d", i);
        nodes.Get(Name_Z(numbered));
    }
    for (const char* name : MaterialNames) materials.Get(Name_Z(name));
}

AnimationManager_Z::~AnimationManager_Z() {
    for (s32 slot = skeletons.FindFirst(); slot >= 0; slot = skeletons.FindNext(slot)) delete[] skeletons[slot].bones;
}

void AnimationManager_Z::Minimize() {
    ClassNameResManager_Z::Minimize();
    for (NameNumbers_Z* names : {&nodes, &materials, &meshes}) names->Minimize();
    skeletons.Minimize();
}

// ---- Skeletons

s32 AnimationManager_Z::AddSkelId(const Name_Z& skeleton) {
    s32 slot = skeletons.FindFirst();
    while (slot >= 0 && skeletons[slot].skeleton != skeleton) slot = skeletons.FindNext(slot);
    if (slot < 0) slot = skeletons.Add({skeleton});
    if (slot >= 0) ++skeletons[slot].nbUsers;
    return slot;
}

void AnimationManager_Z::SetOriginalArray(s32 slot, BoneNode_Z* bones) {
    if (skeletons.IsUsed(slot)) skeletons[slot].bones = bones;
}

void AnimationManager_Z::RemoveSkelNodes(s32 slot) {
    // An unused slot returns before its count is touched. With two users, the first call leaves 1
    // and returns; the second reaches 0 and goes on to free the bones.
    if (!skeletons.IsUsed(slot) || --skeletons[slot].nbUsers > 0) return;
    delete[] skeletons[slot].bones;
    skeletons.Remove(slot);
}

void AnimationManager_Z::MarkHandles() {
    ClassNameResManager_Z::MarkHandles();
    for (s32 slot = skeletons.FindFirst(); slot >= 0; slot = skeletons.FindNext(slot))
        if (BoneNode_Z* bones = skeletons[slot].bones) bones->GetRoot()->MarkHandles();
}

// ---- Messages

s32 AnimationManager_Z::AddRegMessage(const RegMessage_Z& message) {
    const s32 number = messages.Add(message);
    CHECK_Z(number >= 0, "Increase MAX_REGMSG_ARRAY_SIZE");
    return number;
}

const RegMessage_Z& AnimationManager_Z::GetRegMessage(s32 number) const { return messages.Get(number); }

s32 AnimationManager_Z::AddSkelMessage(const SkelMessage_Z& contact, s32 previous) {
    // `previous` is an index into the array being filled, so it must come from the same frame.
    // When that array is full, no link is written, and the chain ends at the last stored contact.
    const s32 number = contacts.Add(contact);
    if (number >= 0 && previous >= 0) contacts.Filling()[previous].next = number;
    return number;
}

const SkelMessage_Z& AnimationManager_Z::GetSkelMessage(s32 number) const { return contacts.Get(number); }

// A record can be read from the first swap after it was added until the second, which empties its
// array.
void AnimationManager_Z::SwapMsgArray() {
    messages.Swap();
    contacts.Swap();
}
