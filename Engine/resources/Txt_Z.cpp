#include "Txt_Z.h"

/// Number of bytes; the bytes.
void Txt_Z::Load(DataReader_Z& in) {
    const s32 size = in.Count(1);
    file.Init(size, in.View(u32(size)));
}
