/// What every menu looks like: a box with a heading, a text or a table, and lines, of which one is chosen. It is as
/// high as they need; of many lines it shows those around the chosen one, and an arrow where more follow.
#pragma once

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
    String_Z<24> setting; ///< stands at the right; left and right choose the line, too
    Choice choice = nullptr;
    s32 value = 0; ///< which of several of a kind
};

struct MenuRow {
    static constexpr s32 NbCells = 3;
    String_Z<32> cells[NbCells];
};

class MenuBox {
public:
    static constexpr s32 MaxLines = 64, MaxRows = 16, NoLine = -1;

    /// Lines beyond the last place are left out.
    void Add(const char* label, MenuLine::Choice choice, s32 value = 0);
    /// The line that the key for going back takes.
    void AddWayBack(const char* label, MenuLine::Choice choice);
    void AddSetting(const char* label, const char* setting, MenuLine::Choice choice, s32 value);
    void AddRow(const char* first, const char* second, const char* third);
    bool IsSettingLit() const { return selected < lines.GetSize() && !lines[selected].setting.IsEmpty(); }
    /// Past the last line comes the first. False when there is no other.
    bool Move(s32 steps);

    void Draw(const Viewport_Z* viewport, BaseInGameDatas_G& hud) const;

    String_Z<48> heading;
    Handle_Z<Material_Z> picture; ///< above the text
    String_Z<1536> text;
    StaticArray_Z<MenuRow, MaxRows> table;
    StaticArray_Z<MenuLine, MaxLines> lines;
    s32 selected = 0, wayBack = NoLine;
    bool isOverhead = false;    ///< at the top, leaving the hero and his companion in sight
    bool isFirst = false;       ///< the others lead back to it
    bool isTitleScreen = false; ///< its heading stands large above it
    bool standsAside = false;   ///< at the left, leaving in sight who sits behind the main menu
    bool waitsForPad = false;   ///< no line is lit
    String_Z<96> hint;          ///< below the box: who has nothing to play with, and what he can touch

private:
    f32 GetWidth() const;
};
