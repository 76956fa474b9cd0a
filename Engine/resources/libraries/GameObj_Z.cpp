/*
 * Resolves the links to the library's nodes after loading, gives the nodes a light, and searches
 * them in the order of the record.
 */
#include "GameObj_Z.h"
#include "Globals_Z.h"
#include "SystemDatas_Z.h"

void GameObj_Z::Load(DataReader_Z& in) { ::LoadLinks(nodes, in); }

void GameObj_Z::EndLoad() {
    ResourceObject_Z::EndLoad();
    // The loop below needs resolved links, so this comes first.
    UpdateLinks(nodes);
    // Give the nodes the default light, since they are in no level that could light them.
    for (const Link_Z<Node_Z>& link : nodes)
        if (Node_Z* node = link.Get()) node->SetLight(gData.SystemDatas->GetDefaultLight().Get());
}

bool GameObj_Z::MarkHandles() {
    if (!ResourceObject_Z::MarkHandles()) return false;
    for (const Link_Z<Node_Z>& node : nodes) node.MarkHandles();
    return true;
}

Node_ZHdl GameObj_Z::GetObjectByName(const Name_Z& name, GeometryType_Z type) const {
    for (const Link_Z<Node_Z>& link : nodes) {
        const Node_Z* node = link.Get();
        if (!node || node->GetName() != name) continue;
        // A node of the right name but another type doesn't end the search, since a later one may
        // fit.
        if (type == NO_GEOMETRY || (node->GetObject() && node->GetObject()->GetGeometryType() == type)) return link;
    }
    return {};
}
