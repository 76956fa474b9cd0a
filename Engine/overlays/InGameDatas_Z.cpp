/*
 * Fills the overlay's list of items from a text and moves the overlay between viewports.
 * LoadDataDesc looks for ITEM blocks and hands each word in them to the keyword table, whose
 * functions read the values into one ItemData. What a block doesn't mention keeps its default, and
 * items from earlier calls stay in the list.
 */
#include "InGameDatas_Z.h"
#include "DescReader_Z.h"
#include "Globals_Z.h"
#include "MaterialAnim_Z.h"
#include "Renderer_Z.h"
#include "SystemDatas_Z.h"

namespace {

constexpr ButtonWord_Z MoreButtons[] = {{"ITEM_L2", ButtonWord_Z::L2}, {"ITEM_R2", ButtonWord_Z::R2}};

// The result is added to the flags with |=, so "ALIGN LEFT" followed by "ALIGN TOP" gives 0x04 |
// 0x10 = 0x14. An unknown word gives 0 and changes nothing.
u8 ReadAlignment(DescReader_Z& in) {
    constexpr struct {
        const char* word;
        u8 flags;
    } Alignments[] = {
        {"LEFT", ItemData::Left}, {"RIGHT", ItemData::Right},   {"HCENTER", ItemData::Left | ItemData::Right},
        {"TOP", ItemData::Top},   {"BOTTOM", ItemData::Bottom}, {"VCENTER", ItemData::Top | ItemData::Bottom}};
    in.Next();
    for (const auto& [word, flags] : Alignments)
        if (in.Is(word)) return flags;
    return 0;
}

// The name is consumed even if no material has it; the icon then stays as it was.
void ReadIcon(DescReader_Z& in, ItemData& item) {
    if (const MaterialAnim_Z* icon = gData.SystemDatas->GetMaterialByName(Name_Z(in.ReadBraced())).Get())
        item.icon = icon->GetMaterial();
}

void ReadCentre(DescReader_Z& in, ItemData& item) {
    // The cast keeps the low 8 bits: 300 would become 44.
    item.centreX = u8(in.ReadNumber());
    item.centreY = u8(in.ReadNumber());
    item.flags |= ItemData::HasCentre;
}

using In = DescReader_Z;
constexpr DescKeyword_Z<ItemData> ItemKeywords[] = {
    {"NAME", [](In& in, ItemData& item) { item.name = in.ReadText(MoreButtons); }},
    {"PARAM", [](In& in, ItemData& item) { in.ReadNames(item.parameters); }},
    {"KEYWORD", [](In& in, ItemData& item) { item.keyword = Name_Z(in.ReadBraced()); }},
    {"ALIGN", [](In& in, ItemData& item) { item.flags |= ReadAlignment(in); }},
    {"HIDE", [](In& in, ItemData& item) { in.ReadFlag(item.flags, ItemData::Hidden); }},
    {"GREY", [](In& in, ItemData& item) { in.ReadFlag(item.flags, ItemData::Grey); }},
    {"ICON", ReadIcon},
    {"START_COLOR", [](In& in, ItemData& item) { item.startColor = in.ReadColor(); }},
    {"END_COLOR", [](In& in, ItemData& item) { item.endColor = in.ReadColor(); }},
    {"FONT", [](In& in, ItemData& item) { item.font = in.ReadFont(); }},
    {"CENTER", ReadCentre},
    {"SCALE", [](In& in, ItemData& item) { item.scale = in.ReadFloat(); }},
};

} // namespace

bool InGameDatas_Z::LoadDataDesc(const char* path) {
    DescReader_Z in(path);
    if (!in.IsOpen()) return false;
    while (in.Next()) {
        if (!in.Is("ITEM")) continue;
        ItemData item;
        for (in.OpenBlock(); in.NextInBlock();) in.Interpret(ItemKeywords, item);
        items.Add(item);
    }
    SetViewport(Renderer_Z::FullScreen);
    return true;
}

void InGameDatas_Z::SetViewport(s32 viewport) {
    // Unregistering happens while viewportIndex still holds the old viewport, and registering once
    // it holds the new one. Positions are recalculated for an inactive overlay as well.
    if (IsActive()) VpUnRegister();
    viewportIndex = viewport;
    if (IsActive()) VpRegister();
    RecalcPositions();
}
