/// A library of ready-made things: node trees without a parent, to be found by name and cloned into a level.
#pragma once

#include "Node_Z.h"

class GameObj_Z : public ResourceObject_Z {
public:
    // The record lists links to the nodes.
    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    bool MarkHandles() override;

    /// The first node of that name that shows an object of that type; NO_GEOMETRY takes any. Null when there is none.
    Node_ZHdl GetObjectByName(const Name_Z& name, GeometryType_Z type = NO_GEOMETRY) const;

private:
    DynArray_Z<Link_Z<Node_Z>> nodes;
};
using GameObj_ZHdl = Handle_Z<GameObj_Z>;
