/*
 * Deals out a group's texts like a shuffled deck that is gone through again and again in the same
 * order.
 */
#include "DialogGroup_G.h"
#include "Random_Z.h"

void DialogGroup_G::Define(const Name_Z& name, f32 probability, f32 cooldown, bool urgent, f32 delay, f32 period) {
    Name = name;
    Probability = probability;
    Cooldown = cooldown;
    Urgent = urgent;
    Delay = delay;
    Period = period;
}

void DialogGroup_G::AddTT(s32 text) {
    texts.Add(text);
    // Shuffles everything and starts over, so a text that was already said can come again.
    RandomizeTT();
}

void DialogGroup_G::RandomizeTT() {
    for (s32 last = texts.GetSize() - 1; last > 0; --last) std::swap(texts[last], texts[Alea(0, last)]);
    next = 0;
}

s32 DialogGroup_G::GetTT() {
    if (texts.IsEmpty()) return NoText;
    lastText = texts[next];
    next = (next + 1) % texts.GetSize();
    return lastText;
}
