// Reads the text that describes a menu.
#include "Globals_Z.h"
#include "Menu_Z.h"
#include "SystemDatas_Z.h"
#include "WorldManager_Z.h"

namespace {

using In = DescReader_Z;
using Item = MenuItem_Z;
using Desc = MenuDesc_Z;

// Only a flat menu passes these to ReadText; the other kind passes an empty span.
constexpr ButtonWord_Z FlatButtons[] = {{"ITEM_VALID", ButtonWord_Z::Cross}};

// The bits are only added. CENTER sets both, and so do LEFT and RIGHT when one item has both.
// Another word sets neither, and the item then keeps the x of the flowing item before it.
void ReadAlignment(In& in, Item& item) {
    in.Next();
    if (in.Is("LEFT")) item.flags |= Item::Left;
    if (in.Is("RIGHT")) item.flags |= Item::Right;
    if (in.Is("CENTER")) item.flags |= Item::Centred;
}

// The text gives x before y, so the two reads must keep this order. Centred is set as well because
// Draw goes by that flag to move the text left by half its width.
void ReadAnchor(In& in, Item& item) {
    item.xPercent = u8(in.ReadNumber());
    item.yPercent = u8(in.ReadNumber());
    item.flags |= Item::Anchored | Item::Centred;
}

constexpr DescKeyword_Z<Item> MenuItemKeywords[] = {
    {"PARAM", [](In& in, Item& item) { in.ReadNames(item.parameters); }},
    {"IT_NEXT", [](In& in, Item& item) { item.next = Name_Z(in.ReadBraced()); }},
    {"IT_PREC", [](In& in, Item& item) { item.previous = Name_Z(in.ReadBraced()); }},
    {"KEYWORD", [](In& in, Item& item) { item.keyword = Name_Z(in.ReadBraced()); }},
    {"ALIGN", ReadAlignment},
    {"LINE_UP", [](In& in, Item& item) { item.lineUp = u8(in.ReadNumber()); }},
    {"ACCESS", [](In& in, Item& item) { in.ReadFlag(item.flags, Item::Accessible); }},
    {"HIDE", [](In& in, Item& item) { in.ReadFlag(item.flags, Item::Hidden); }},
    {"GREY", [](In& in, Item& item) { in.ReadFlag(item.flags, Item::Grey); }},
    {"CENTER", ReadAnchor},
};

// NAME is handled here and not in the table, since a table function has no access to `buttons`.
// What the block doesn't mention keeps the defaults of MenuItem_Z.
Item ReadItem(In& in, std::span<const ButtonWord_Z> buttons) {
    Item item;
    for (in.OpenBlock(); in.NextInBlock();) {
        if (in.Is("NAME"))
            item.text = in.ReadText(buttons);
        else
            in.Interpret(MenuItemKeywords, item);
    }
    return item;
}

void ReadType(In& in, Desc& menu) {
    in.Next();
    if (in.Is("SCROLL_FIXE")) menu.type |= Desc::FixedScroll;
    if (in.Is("SCROLL_ANIM")) menu.type |= Desc::AnimatedScroll;
}

// Until the text gives a grey of its own, grey follows at half brightness: a normal colour of (1,
// 0.5, 0.5) gives (0.5, 0.25, 0.25). One flag covers both ends, so after either grey keyword no
// normal colour changes grey.
template <Vec3f Desc::Shade::*End>
void ReadNormalColor(In& in, Desc& menu) {
    menu.normal.*End = in.ReadColor();
    if (!menu.hasOwnGrey) menu.grey.*End = menu.normal.*End * 0.5f;
}

template <Vec3f Desc::Shade::*End>
void ReadGreyColor(In& in, Desc& menu) {
    menu.grey.*End = in.ReadColor();
    menu.hasOwnGrey = true;
}

// The opacity comes after the colour in the text, as a number up to 255: 51 gives 0.2. The colour
// must therefore be read first.
void ReadBackdrop(In& in, Desc& menu) {
    const Vec3f color = in.ReadColor();
    menu.backdrop = {color.x, color.y, color.z, f32(in.ReadNumber()) / 255};
}

// The values are indices into the system's fonts. With any other word the menu keeps the font it
// had.
void ReadFontSize(In& in, Desc& menu) {
    const In::Word size = in.ReadBraced();
    if (size.StrCmp("FONT_BIG") == 0) menu.font = 1;
    if (size.StrCmp("FONT_SMALL") == 0) menu.font = 0;
}

constexpr DescKeyword_Z<Desc> MenuKeywords[] = {
    {"MENU_TYPE", ReadType},
    {"NB_ELEM", [](In& in, Desc& menu) { menu.lines = u16(in.ReadNumber()); }},
    {"OBJECT", [](In& in, Desc& menu) { menu.object = Name_Z(in.ReadQuoted()); }},
    {"BITMAP", [](In& in, Desc& menu) { menu.bitmap = Name_Z(in.ReadQuoted()); }},
    {"WORLD", [](In& in, Desc& menu) { menu.world = Name_Z(in.ReadQuoted()); }},
    {"START_LINE", [](In& in, Desc& menu) { menu.startLine = u8(in.ReadNumber()); }},
    {"START_COLOR", ReadNormalColor<&Desc::Shade::start>},
    {"END_COLOR", ReadNormalColor<&Desc::Shade::end>},
    {"START_COLOR_SELECT", [](In& in, Desc& menu) { menu.selected.start = in.ReadColor(); }},
    {"END_COLOR_SELECT", [](In& in, Desc& menu) { menu.selected.end = in.ReadColor(); }},
    {"START_COLOR_GREY", ReadGreyColor<&Desc::Shade::start>},
    {"END_COLOR_GREY", ReadGreyColor<&Desc::Shade::end>},
    {"MENU_LOOP", [](In& in, Desc& menu) { in.ReadFlag(menu.type, Desc::Loops); }},
    {"GREY_COLOR", ReadBackdrop},
};
// FONT takes a font in a flat menu but a size word in the other kind, so it can't be in the shared
// table.
constexpr DescKeyword_Z<Desc> FontsByName[] = {
    {"FONT", [](In& in, Desc& menu) { menu.font = in.ReadFont(); }},
    {"EXTRA_FONT", [](In& in, Desc& menu) { menu.extraFont = in.ReadFont(); }},
};
constexpr DescKeyword_Z<Desc> FontsBySize[] = {{"FONT", ReadFontSize}};

} // namespace

bool Menu_Z::LoadMenuDesc(const char* path) {
    DescReader_Z in(path);
    // This must come before `desc` is cleared, so that a failed load keeps the old menu.
    if (!in.IsOpen()) return false;
    // Items are appended and hasOwnGrey is only ever set, so a second load would otherwise mix
    // with the first.
    desc = {};
    const auto buttons = kind.isFlat ? FlatButtons : std::span<const ButtonWord_Z>();
    // The shared keywords are tried before those for fonts. The result of the last attempt is
    // ignored, so the loop goes on whether or not the word was known.
    while (in.Next()) {
        if (in.Is("ITEM"))
            desc.items.Add(ReadItem(in, buttons));
        else if (in.Interpret(MenuKeywords, desc))
            continue;
        else if (kind.isFlat)
            in.Interpret(FontsByName, desc);
        else
            in.Interpret(FontsBySize, desc);
    }

    // The names are looked up only after the whole text is read, because the object is searched
    // for in the world and the two keywords may come in either order. Without the world there is
    // no node, and the menu isn't placed on a surface.
    const World_Z* place = gData.WorldMgr->GetWorld(gData.WorldMgr->GetWorldByName(desc.world));
    world = place ? World_ZHdl(place->GetHandle()) : World_ZHdl();
    node = place && !desc.object.IsNull() ? place->GetNodeByName(desc.object) : Node_ZHdl();
    background = desc.bitmap.IsNull() ? MaterialAnim_ZHdl() : gData.SystemDatas->GetMaterialByName(desc.bitmap);
    // This comes last, since it places the menu by the node and the background found above.
    InitMenu(0);
    return true;
}
