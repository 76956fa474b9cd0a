/*
 * Builds a tree of menu pages, lets controllers move through it and draws the open pages over the
 * screen. All pages lie in one array and refer to each other by index: an item's `page` leads down
 * to a submenu, a page's `parent` leads back up, and page 0 is the root. Building follows
 * `buildingPage` while use follows `currentPage`, so removing a page has to correct both, along
 * with the links. Update turns button presses into selection moves and item actions; Show then
 * draws from the root, asking each item for its current state.
 */
#include "PopupMenu_Z.h"
#include "Console_Z.h"
#include "GameManager_Z.h"
#include "Globals_Z.h"
#include "InputPlatForm_Z.h"
#include "Renderer_Z.h"

// ---- What items do

static void ItemProc_Flag(PopupItem_Z& item) { *item.word ^= item.value; }
static void ItemState_Flag(PopupItem_Z& item) { item.state = (*item.word & item.value) != 0; }
// A negative state makes DrawPage leave out the mark in front of the name.
static void ItemState_None(PopupItem_Z& item) { item.state = -1; }

static void ItemProc_LightingType(PopupItem_Z& item) { gData.MainRdr->quality.lightingType = item.value; }
static void ItemState_LightingType(PopupItem_Z& item) {
    // All lighting items compare with the same setting, so choosing one clears the mark of the
    // others.
    item.state = gData.MainRdr->quality.lightingType == item.value;
}

static void ItemProc_RendererEffects(PopupItem_Z& item) {
    if (gData.MainRdr->IsEffectFlag(item.value))
        gData.MainRdr->DisableEffectFlag(item.value);
    else
        gData.MainRdr->EnableEffectFlag(item.value);
}
static void ItemState_RendererEffects(PopupItem_Z& item) { item.state = gData.MainRdr->IsEffectFlag(item.value) != 0; }

static constexpr s32 FirstCameraUser = 40116, LastCameraUser = 40119;

/// Switches the free camera of the item's viewport on or off. The items of "Reset Game" use this function, too, but
/// name no viewport, so they do nothing.
static void ItemProc_SetCameraUser(PopupItem_Z& item) {
    // Id 40118 sends `SwitchCameraUser 2`, while 40121, from "Reset Game", sends -1.
    bool isViewport = item.id >= FirstCameraUser && item.id <= LastCameraUser;
    String_Z<32> line;
    line.Sprintf("SwitchCameraUser %d", isViewport ? item.id - FirstCameraUser : -1);
    gData.Cons->InterpCommand(line);
}
static void ItemState_SetCameraUser(PopupItem_Z& item) {
    item.state = gData.GameMgr->IsCameraUser(item.id - FirstCameraUser);
}

// ---- The built-in tree

struct Switch {
    s32 id;
    const char* name;
    // A bit of a flag word or an effect flag, except in LightingTypes, where it is the number to
    // store.
    u32 value;
};

// These bits are the ones that console commands change, too: "StreamZone" and the command
// DisplaySTream share one. The marks still agree, because each drawing reads the bits again.
static constexpr Switch SceneSwitches[] = {
    {40000, "Wireframe", ProgramFlag::Wireframe},
    {40002, "No Texture", ProgramFlag::NoTexture},
    {40003, "1x1 Texture", ProgramFlag::OnePixelTexture},
    {40004, "1 Triangle", ProgramFlag::OneTriangle},
    {40007, "No Omni", ProgramFlag::NoOmni},
    {40009, "Lock View", ProgramFlag::LockView},
    {40017, "Occluder On", ProgramFlag::Occluder},
    {40027, "StreamZone", ProgramFlag::DisplayStream},
};
static constexpr Switch DebugSwitches[] = {
    {40049, "Pos Perso", ProgramFlag::PosPerso},          {40050, "Profiler", ProgramFlag::Profiler},
    {40051, "Display Fps", ProgramFlag::DisplayFps},      {40052, "Disable Music", ProgramFlag::DisableMusic},
    {40053, "Disable Movie", ProgramFlag::DisableMovie},  {40054, "Disable Assert", ProgramFlag::DisableAssert},
    {40055, "Ingame Console", ProgramFlag::KeepMessages}, {40056, "Debug Sound", ProgramFlag::DebugSound},
    {40057, "Stack Trace", ProgramFlag::StackTrace},      {40058, "Memory Infos", ProgramFlag::MemoryInfos},
};
// The value counts, not the position: the third entry stores 3 and the fourth 2.
static constexpr Switch LightingTypes[] = {
    {40011, "(slit 0) Pixel + Radiosity", 0},
    {40012, "(slit 1) Pixel", 1},
    {40013, "(slit 3) Vertex + Radiosity", 3},
    {40014, "(slit 2) Vertex", 2},
};
static constexpr Switch MaterialStages[] = {
    {40060, "Diffuse", 0x1}, {40061, "Envmap", 0x2}, {40062, "Normal Map", 0x4}, {40063, "Specular Map", 0x8}};
static constexpr Switch Effects[] = {
    {40108, "Bloom", EffectFlag::Bloom},
    {40109, "Depth of Field", EffectFlag::DepthOfField},
    {40110, "Screen Distortion", EffectFlag::ScreenDistortion},
    {40111, "Radial Motion Blur", EffectFlag::RadialBlur},
    {40112, "VSync Enable", EffectFlag::VSync},
};
static constexpr Switch MoreEffects[] = {
    {40114, "Black and White", EffectFlag::BlackAndWhite},
    {40115, "Debug Buffers", EffectFlag::DebugBuffers},
};

// Each PushSubItem needs its PopSubItem, or the items that follow land in the wrong submenu.
PopupMenu_Z::PopupMenu_Z() {
    auto add = [this](const auto& switches, PopupItem_Z::Function action, PopupItem_Z::Function state, u32* word) {
        for (const Switch& s : switches) AddItem(s.id, s.name, action, state, s.value, word);
    };
    auto addFlags = [&](const auto& switches, u32* word) { add(switches, ItemProc_Flag, ItemState_Flag, word); };
    auto addViewports = [this](s32 firstId, PopupItem_Z::Function state) {
        for (s32 i = 0; i < 4; ++i) {
            String_Z<32> name;
            name.Sprintf("Viewport %d", i + 1);
            // AddItem copies the name, so the local string may end with each round. For the
            // cameras, the first round adds id 40116 as "Viewport 1".
            AddItem(firstId + i, name, ItemProc_SetCameraUser, state, 0, nullptr);
        }
    };

    // The root must exist before the first item is added, since AddItem indexes `pages` without a
    // check.
    pages.Add();
    PushSubItem("Debug");
    PushSubItem("Scene");
    addFlags(SceneSwitches, &gData.ProgramFlags);
    PopSubItem();
    addFlags(DebugSwitches, &gData.ProgramFlags);
    PopSubItem();
    AddSeparator();

    PushSubItem("Material");
    PushSubItem("Lighting type");
    add(LightingTypes, ItemProc_LightingType, ItemState_LightingType, nullptr);
    PopSubItem();
    PushSubItem("Stages");
    addFlags(MaterialStages, &gData.MaterialStageFlags);
    PopSubItem();
    PopSubItem();

    PushSubItem("Renderer Effects");
    add(Effects, ItemProc_RendererEffects, ItemState_RendererEffects, nullptr);
    // Stands between the two tables because it flips a bit of the game's flags and so needs other
    // functions than the effects around it.
    AddItem(40113, "2 Frames", ItemProc_Flag, ItemState_Flag, GameFlag::TwoRetraces, &gData.GameFlags);
    add(MoreEffects, ItemProc_RendererEffects, ItemState_RendererEffects, nullptr);
    PopSubItem();
    AddSeparator();

    PushSubItem("Camera User");
    addViewports(FirstCameraUser, ItemState_SetCameraUser);
    PopSubItem();
    PushSubItem("Reset Game");
    // Gives ids 40120 to 40123, just outside the range that ItemProc_SetCameraUser takes for
    // viewports.
    addViewports(LastCameraUser + 1, ItemState_None);
    PopSubItem();

    for (PopupPage_Z& page : pages) page.items.Minimize();
    pages.Minimize();
}

// ---- Building

void PopupMenu_Z::AddItem(s32 id, const char* name, PopupItem_Z::Function action, PopupItem_Z::Function updateState,
                          u32 value, u32* word) {
    PopupItem_Z item;
    item.action = action;
    item.updateState = updateState;
    item.id = id;
    item.name.StrCpy(name);
    item.value = value;
    item.word = word;
    pages[buildingPage].items.Add(item);
}

void PopupMenu_Z::AddSeparator() { AddItem(PopupItem_Z::Separator, "", nullptr, ItemState_None, 0, nullptr); }

void PopupMenu_Z::PushSubItem(const char* name) {
    s32 page, item;
    PushSubItem(name, page, item);
}

// Adds an item to the page being built, gives it a new page and continues building there. The two
// indices go back to the caller; later removals can make them stale.
void PopupMenu_Z::PushSubItem(const char* name, s32& page, s32& item) {
    AddItem(PopupItem_Z::SubPage, name, nullptr, ItemState_None, 0, nullptr);
    item = pages[buildingPage].items.GetSize() - 1;
    page = pages.Add();
    pages[page].parent = buildingPage;
    // Indexed afresh, since an array that grows can move its elements and leave an earlier
    // reference dangling.
    pages[buildingPage].items[item].page = page;
    buildingPage = page;
}

void PopupMenu_Z::PopSubItem() {
    s32 left = buildingPage;
    // The root has no parent, so one pop too many does nothing.
    if (pages[left].parent < 0) return;
    buildingPage = pages[left].parent;
    // A submenu that got no items disappears again. Its item is the last one of the parent,
    // because nothing was added to the parent while the submenu was being built.
    if (pages[left].items.IsEmpty()) RemoveItem(buildingPage, pages[buildingPage].items.GetSize() - 1);
}

// Removes an item together with everything below it. Submenus are emptied from the last item to
// the first, each by a recursive call, before their page goes.
void PopupMenu_Z::RemoveItem(s32 page, s32 item) {
    s32 subPage = pages[page].items[item].page;
    if (subPage >= 0) {
        while (!pages[subPage].items.IsEmpty()) RemoveItem(subPage, pages[subPage].items.GetSize() - 1);
        // Pages below this one were added later and have higher indices, so their removal left
        // `subPage` valid. For the same reason `page` survives this call.
        RemovePage(subPage);
    }
    // Taken only now, because removing pages shifts the array under any earlier reference.
    PopupPage_Z& owner = pages[page];
    owner.items.Remove(item);
    // Keeps the same item selected when one before it goes: with 3 selected, removing item 1 gives
    // 2. If the selected item itself goes, the one before it is selected, or the new first one at
    // index 0.
    if (owner.selected > 0 && owner.selected >= item) --owner.selected;
}

void PopupMenu_Z::RemovePage(s32 page) {
    // Whoever stands on the page steps back to its parent. This must happen before Remove, while
    // `page` still names the right entry.
    if (currentPage == page) currentPage = pages[page].parent;
    if (buildingPage == page) buildingPage = pages[page].parent;
    pages.Remove(page);

    // The index of each page after the removed one is now lower by one.
    auto follow = [page](s32& index) { index -= index > page; };
    // With page 3 removed, 5 becomes 4, while 2 and the -1 for "no page" stay. The item that led
    // to the removed page isn't corrected here; RemoveItem deletes it next.
    follow(currentPage);
    follow(buildingPage);
    for (PopupPage_Z& other : pages) {
        follow(other.parent);
        for (PopupItem_Z& item : other.items) follow(item.page);
    }
}

// Returns the first match, or null. The pointer leads into an item array, so adding or removing
// items can invalidate it.
PopupItem_Z* PopupMenu_Z::FindItem(s32 id) {
    for (PopupPage_Z& page : pages)
        for (PopupItem_Z& item : page.items)
            if (item.id == id) return &item;
    return nullptr;
}

// ---- Use

void PopupMenu_Z::Update(f32) {
    if (!gData.HasProgramFlag(ProgramFlag::PopupMenu)) return;

    // A button that was down before the menu opened doesn't count.
    u32 held = 0, pressed = 0;
    // Controllers beyond the size of `lastButtons` are ignored, which keeps the index below in
    // range.
    const s32 nbDevices = Min(gData.InputMgr->GetNbDevices(), s32(std::size(lastButtons)));
    for (s32 i = 0; i < nbDevices; ++i) {
        const u32 buttons = gData.InputMgr->GetDevice(i).buttons;
        held |= buttons;
        // Keeps only buttons that have just gone down: with 0100 before and 0110 now, the result
        // is 0010. Buttons of all controllers are merged, so one can hold Z while another moves.
        pressed |= buttons & ~lastButtons[i];
        lastButtons[i] = buttons;
    }
    // Releasing Z only hides the menu. The open pages and selections stay as they are for the next
    // time.
    visible = (held & InputButton::Z) != 0;
    if (!visible) return;

    if (pressed & InputButton::Down) MoveSelection(1);
    if (pressed & InputButton::Up) MoveSelection(-1);
    if (pressed & InputButton::Right) OpenSelected();
    if (pressed & InputButton::Left) CloseCurrent();
}

/// Selects the next item that isn't a separator, or the previous one if `step` is -1. After the last item comes the
/// first.
void PopupMenu_Z::MoveSelection(s32 step) {
    PopupPage_Z& page = pages[currentPage];
    s32 count = page.items.GetSize();
    for (s32 tries = 0; tries < count; ++tries) {
        // Adding `count` keeps the sum from going negative: with 5 items, stepping up from 0 gives
        // (0 - 1 + 5) % 5 = 4. An empty page never gets here, so there is no division by 0. The
        // limit on tries ends the search on a page with nothing but separators.
        page.selected = (page.selected + step + count) % count;
        if (page.items[page.selected].id != PopupItem_Z::Separator) return;
    }
}

void PopupMenu_Z::OpenSelected() {
    PopupPage_Z& page = pages[currentPage];
    if (page.items.IsEmpty()) return;
    PopupItem_Z& item = page.items[page.selected];
    if (item.page >= 0 && !pages[item.page].items.IsEmpty()) {
        // For a submenu, `value` means that it is open; DrawPage draws its page only then.
        item.value = 1;
        currentPage = item.page;
    } else if (item.action) {
        item.action(item);
    }
}

void PopupMenu_Z::CloseCurrent() {
    if (pages[currentPage].parent < 0) return;
    currentPage = pages[currentPage].parent;
    // The parent's selection can't have moved while its submenu was current, so it still names the
    // item that opened the page.
    pages[currentPage].items[pages[currentPage].selected].value = 0;
}

// ---- Drawing, in the debug font's units

static constexpr f32 CharWidth = 8.0f, LineHeight = 10.0f, Border = 18.0f;
static constexpr Color White{1.0f, 1.0f, 1.0f, 1.0f}, Cyan{0.0f, 1.0f, 1.0f, 1.0f}, Green{0.0f, 1.0f, 0.0f, 1.0f},
    Red{1.0f, 0.0f, 0.0f, 1.0f}, Backdrop{0.2f, 0.2f, 0.2f, 1.0f};

static void Write(f32 x, f32 y, const char* text, const Color& color) {
    gData.MainRdr->DrawString({x, y}, text, color, 0.1f, 1.0f);
}

void PopupMenu_Z::Show(f32 x, f32 y) {
    if (visible && gData.HasProgramFlag(ProgramFlag::PopupMenu)) DrawPage(x, y, 0);
}

void PopupMenu_Z::DrawPage(f32 x, f32 y, s32 index) {
    PopupPage_Z& page = pages[index];
    if (page.items.IsEmpty()) return;

    s32 longest = 0;
    for (const PopupItem_Z& item : page.items) longest = Max(longest, item.name.StrLen() + (item.id < 0 ? 2 : 0));
    // A page whose longest name has 18 characters, like "Radial Motion Blur", is 18 * 8 + 18 = 162
    // wide. With 8 items it is 8 * 10 + 4 = 84 high.
    f32 right = x + CharWidth * f32(longest) + Border;
    gData.MainRdr->SetBlankMaterial();
    gData.MainRdr->DrawQuad({x, y}, {right, y + LineHeight * f32(page.items.GetSize()) + 4.0f}, Backdrop, 1.001f);

    x += 4.0f;
    y += 2.0f;
    for (s32 i = 0; i < page.items.GetSize(); ++i, y += LineHeight) {
        PopupItem_Z& item = page.items[i];
        // Refreshed at each drawing, so that changes made outside the menu show up as well.
        if (item.updateState) item.updateState(item);
        const Color& color = i == page.selected ? Cyan : White;
        if (item.id == PopupItem_Z::SubPage) {
            Write(x, y, item.name, color);
            Write(x + CharWidth * f32(item.name.StrLen()) + 10.0f, y, "->", White);
            // Draws the submenu to the right, level with its item; subtracting 2 undoes the text's
            // offset from the box. The recursion follows only items marked as open.
            if (item.value) DrawPage(right + 4.0f, y - 2.0f, item.page);
        } else if (item.id == PopupItem_Z::Separator) {
            Write(x, y, "-----------", color);
        } else {
            if (item.state >= 0) Write(x, y, item.state ? "X" : "0", item.state ? Green : Red);
            // The name starts at the same place with or without a mark, so the column stays
            // aligned.
            Write(x + 10.0f, y, item.name, color);
        }
    }
}
