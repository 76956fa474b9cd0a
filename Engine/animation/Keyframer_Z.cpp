/*
 * Loads keys with messages, turns the resource names in them into handles, and picks out the
 * messages of a span of time. Loading leaves the value of a linked message at 0, so EndLoad or
 * EndLinks has to run before that value is used as a handle. The searches share KeysIn, which
 * relies on sorted keys; ForEach splits a span that passes the end of the track.
 */
#include "Keyframer_Z.h"

void KeyMessage_Z::Load(DataReader_Z& in) {
    time = in.F32();
    LoadArray(in, messages, Message_Z::FileSize);
}

void KeyframerMessage_Z::EndLoad() {
    for (KeyMessage_Z& key : Keys)
        for (Message_Z& message : key.messages)
            if (message.HasLink()) message.value = FindResource(message.link).ToU32();
}

void KeyframerMessage_Z::EndLinks(const ResourceObject_Z& owner) {
    for (KeyMessage_Z& key : Keys)
        for (Message_Z& message : key.messages) {
            BaseObject_ZHdl target;
            // A name that isn't among the owner's links leaves the value at the 0 that Load gave
            // it.
            if (message.HasLink() && owner.UpdateLinkFromId(target, message.link)) message.value = target.ToU32();
        }
}

void KeyframerMessage_Z::MarkHandles() const {
    for (const KeyMessage_Z& key : Keys)
        for (const Message_Z& message : key.messages)
            if (message.HasLink()) MarkLink(message.GetLink());
}

std::span<const KeyMessage_Z> KeyframerMessage_Z::KeysIn(std::span<const KeyMessage_Z> keys, f32 from, f32 to,
                                                         f32 period) {
    while (!keys.empty() && keys.front().time < from) keys = keys.subspan(1);
    // Spans that follow each other share no key: with keys at 0, 1 and 2 and a period of 2, the
    // span 0 to 1 gives key 0, and 1 to 2 gives the other two.
    if (to >= period) return keys;
    while (!keys.empty() && keys.back().time >= to) keys = keys.first(keys.size() - 1);
    return keys;
}

void KeyframerMessage_Z::GetValue(f32 from, f32 to, f32 period, MessageList_Z& out, s32 id) const {
    ForEach(from, to, period, [&](const Message_Z& message, f32 time) {
        if (id < 0 || message.id == id) out.Add(message, time);
    });
}

void KeyframerMessage_Z::GetCctValue(s32 start, s32 count, f32 from, f32 to, f32 period, MessageList_Z& out) const {
    ForEach(start, count, from, to, period, [&](const Message_Z& message, f32 time) { out.Add(message, time); });
}

bool KeyframerMessage_Z::Get(f32 from, f32 to, f32 period, const Message_Z& pattern, RegMessage_Z& out) const {
    for (const KeyMessage_Z& key : KeysIn({Keys.begin(), size_t(Keys.GetSize())}, from, to, period))
        for (const Message_Z& message : key.messages)
            if (message.id == pattern.id && message.value == pattern.value) {
                // `out` serves as a list of one message; without a match, it stays as it was.
                MessageList_Z one{&out, 1};
                return one.Add(message, key.time);
            }
    return false;
}
