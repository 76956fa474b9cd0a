#include "Points_Z.h"

/// Points. Then data that this console's renderer doesn't use: a record of four words for each point, records that all
/// morph targets share, and the targets, each with a name and its own records.
void Points_Z::Load(DataReader_Z& in) {
    constexpr u32 RecordSize = 16;
    Object_Z::Load(in);
    LoadArray(in, points, 12, &DataReader_Z::V3);
    in.SkipArray(RecordSize);
    in.SkipArray(RecordSize);
    for (s32 left = in.Count(8); left > 0; --left) in.Skip(4), in.SkipArray(RecordSize);
    if (in.IsFailed()) Clean();
}

void Points_Z::Clean() {
    Object_Z::Clean();
    points.Flush();
}
