#include "Tree_Z.h"

/// Uses only a part of the record: five levels of 20 bytes, which begin at offset 32. Each has six yes-or-no bytes at
/// its offset 12.
void GRO_Branch::Load(DataReader_Z& in) {
    constexpr s32 FirstLevel = 32, LevelSize = 20, Answers = 12;
    in.Bytes(stored.data(), FileSize);
    for (s32 i = 0; i < NbLevels; ++i) {
        const u8* is = &stored[size_t(FirstLevel + i * LevelSize + Answers)];
        levels[i] = {{is[0] != 0, is[1] != 0, is[2] != 0}, {is[3] != 0, is[4] != 0, is[5] != 0}};
    }
}

/// Links, header, branches.
void Tree_Z::Load(DataReader_Z& in) {
    LoadArray(in, objects, 4);
    in.Bytes(header.data(), sizeof header);
    LoadArray(in, branches, GRO_Branch::FileSize);
}

void Tree_Z::EndLoad() {
    Object_Z::EndLoad();
    UpdateLinks(objects);
}

bool Tree_Z::MarkHandles() {
    if (!Object_Z::MarkHandles()) return false;
    for (const Link_Z<BaseObject_Z>& object : objects) object.MarkHandles();
    return true;
}
