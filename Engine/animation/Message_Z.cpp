/*
 * Loads messages and copies them into lists of limited size.
 */
#include "Message_Z.h"
#include "DataReader_Z.h"

void Message_Z::Load(DataReader_Z& in) {
    id = in.S32();
    value = in.U32();
    extra = in.U32();
    volume = in.F32();
    name = in.Name();
    if (!HasLink()) return;
    // For these ids, the stored value identifies a name; KeyframerMessage_Z puts the handle in its
    // place later.
    link = Name_Z::FromID(value);
    value = 0;
}

bool MessageList_Z::Add(const Message_Z& message, f32 time) {
    if (count >= capacity) return false;
    RegMessage_Z& added = messages[count++];
    added = RegMessage_Z();
    static_cast<Message_Z&>(added) = message;
    added.time = time;
    return true;
}
