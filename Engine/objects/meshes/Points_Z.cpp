#include "Points_Z.h"
#include "AnimationManager_Z.h"
#include "Globals_Z.h"

static void LoadRecords(DataReader_Z& in, DynArray_Z<PointRecord_Z>& records) {
    LoadArray(in, records, sizeof(PointRecord_Z), [](DataReader_Z& from) {
        return PointRecord_Z{from.U32(), from.U32(), from.U32(), from.U32()};
    });
}

/// Name, records.
void MorphTargetDesc_Z::Load(DataReader_Z& in) {
    name = in.Name();
    channel = s16(gData.AnimMgr->GetMeshByName(name));
    LoadRecords(in, records);
}

/// Records that all targets share, targets.
void Morpher_Z::Load(DataReader_Z& in) {
    LoadRecords(in, baseRecords);
    LoadArray(in, targets, 8);
}

/// Points, a record for each, morph targets.
void Points_Z::Load(DataReader_Z& in) {
    Object_Z::Load(in);
    LoadArray(in, points, 12, &DataReader_Z::V3);
    LoadRecords(in, pointRecords);
    morpher.Load(in);
    if (!in.IsFailed()) return;
    Clean();
    morpher = {};
}

void Points_Z::Clean() {
    Object_Z::Clean();
    points.Flush();
    pointRecords.Flush();
}
