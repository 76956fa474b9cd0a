/// The look of every menu: a box with a heading, a text or a table, and lines, one of which is selected. The box is as
/// high as its content. If there are too many lines, it shows those around the selected one, and an arrow where there
/// are more.
#pragma once

#include "DynArray_Z.h"
#include "Handle_Z.h"
#include "StaticArray_Z.h"
#include "String_Z.h"

class BaseInGameDatas_G;
class Material_Z;
class MenuManager_G;
class Viewport_Z;

struct MenuLine {
    using Choice = void (MenuManager_G::*)();

    String_Z<48> label;
    String_Z<24> setting; ///< for a setting: its value, shown at the right; the left and right keys change it
    Choice choice = nullptr;
    s32 value = 0; ///< tells lines with the same `choice` apart
};

struct MenuRow {
    static constexpr s32 NbCells = 3;
    String_Z<32> cells[NbCells];
};

class MenuBox {
public:
    static constexpr s32 MaxRows = 16, NoLine = -1;

    void Add(const char* label, MenuLine::Choice choice, s32 value = 0);
    /// Adds the line that leads back. The player can also choose it with the back key. On the title screen, this key
    /// only selects it.
    void AddWayBack(const char* label, MenuLine::Choice choice);
    void AddSetting(const char* label, const char* setting, MenuLine::Choice choice, s32 value);
    void AddRow(const char* first, const char* second, const char* third);
    bool IsSettingLit() const { return selected < lines.GetSize() && !lines[selected].setting.IsEmpty(); }
    /// Moves the selection down by `steps` lines, or up if `steps` is negative. After the last line comes the first
    /// again. False when there is no other line to select.
    bool Move(s32 steps);

    void Draw(const Viewport_Z* viewport, BaseInGameDatas_G& hud) const;

    String_Z<48> heading;
    Handle_Z<Material_Z> picture; ///< above the text
    String_Z<1536> text;
    StaticArray_Z<MenuRow, MaxRows> table;
    DynArray_Z<MenuLine> lines;
    s32 selected = 0, wayBack = NoLine;
    bool isOverhead = false;    ///< at the top, so that the hero and his companion stay visible
    bool isFirst = false;       ///< the page to which the others lead back
    bool isTitleScreen = false; ///< its heading is large, and above the box
    bool standsAside = false;   ///< at the left, so that the figure behind the main menu stays visible
    bool waitsForPad = false;   ///< no line is lit until the player has a pad
    String_Z<96> hint;          ///< below the box: tells a player who needs a pad how to get one

private:
    f32 GetWidth() const;
};
