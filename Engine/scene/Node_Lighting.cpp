// Finds the light and the fog that apply to a node: usually the nearest ones above it in the tree.
#include "Globals_Z.h"
#include "HFog_Z.h"
#include "Lod_Z.h"
#include "Node_Z.h"
#include "SystemDatas_Z.h"

static LightData_Z* DefaultLight() { return gData.SystemDatas ? gData.SystemDatas->GetDefaultLight().Get() : nullptr; }

/// The node's own light, if the node is a light and is switched on; null otherwise.
static LightData_Z* LightOf(const Node_Z& node) {
    const Light_Z* light = Light_Z::Of(&node);
    return light && light->HasFlag(ObjectFlag::SwitchedOn) ? static_cast<LightData_Z*>(node.GetObjectDatas()) : nullptr;
}

static HFogData_Z* FogOf(const Node_Z& node) {
    const HFog_Z* fog = HFog_Z::Of(&node);
    return fog && fog->IsActive() ? static_cast<HFogData_Z*>(node.GetObjectDatas()) : nullptr;
}

void Node_Z::LightingChanged() { GetRoot().Get()->EnableFlag(NodeFlag::LightingStale); }

void Node_Z::SetLighting(LightData_Z* newLight, HFogData_Z* newFog, bool onlyWhereNone) {
    for (Node_Z* node = this; node; node = node->next) {
        if (!onlyWhereNone || !node->light) node->light = newLight;
        if (!onlyWhereNone || !node->fog) node->fog = newFog;
        // If the node has kept its old light or fog, pass that on to the nodes below and after it.
        newLight = node->light;
        newFog = node->fog;
        if (LodData_Z* figure = LodData_Z::Of(node)) figure->SetLightingData({});
        if (!node->headSon) continue;
        LightData_Z* shed = LightOf(*node);
        HFogData_Z* fogAround = FogOf(*node);
        node->headSon->SetLighting(shed ? shed : newLight, fogAround ? fogAround : newFog, onlyWhereNone);
    }
}

LightData_Z* Node_Z::GetUpperDLight() {
    for (const Node_Z* node = this; node; node = node->parent)
        if (LightData_Z* shed = LightOf(*node)) return shed;
    return DefaultLight();
}

LightData_Z* Node_Z::GetFirstDLight() {
    const LightData_Z* none = DefaultLight();
    for (Node_Z* node = this; node; node = node->GetFollowing(parent))
        if (node->light && node->light != none && node->light->Values.Flags & ObjectFlag::SwitchedOn)
            return node->light;
    return nullptr;
}

HFogData_Z* Node_Z::GetUpperHFog() {
    for (const Node_Z* node = this; node; node = node->parent)
        if (HFogData_Z* fogAround = FogOf(*node)) return fogAround;
    return nullptr;
}

HFogData_Z* Node_Z::GetFirstHFog() {
    for (Node_Z* node = this; node; node = node->GetFollowing(parent))
        if (node->fog && node->fog->Values.Active) return node->fog;
    return nullptr;
}
