/// What every menu looks like: a box with a heading, a text and lines, of which one is chosen. It is as high as they
/// need; of many lines it shows those around the chosen one, and an arrow where more follow.
#pragma once

#include "StaticArray_Z.h"
#include "String_Z.h"

class BaseInGameDatas_G;
class MenuManager_G;
class Viewport_Z;

struct MenuLine {
    using Choice = void (MenuManager_G::*)();

    String_Z<48> label;
    Choice choice = nullptr;
    s32 value = 0; ///< which of several of a kind
};

class MenuBox {
public:
    static constexpr s32 MaxLines = 64, NoLine = -1;

    /// Lines beyond the last place are left out.
    void Add(const char* label, MenuLine::Choice choice, s32 value = 0);
    /// The line that the key for going back takes.
    void AddWayBack(const char* label, MenuLine::Choice choice);
    /// Past the last line comes the first. False when there is no other.
    bool Move(s32 steps);

    void Draw(const Viewport_Z* viewport, BaseInGameDatas_G& hud) const;

    String_Z<48> heading;
    String_Z<1024> text;
    StaticArray_Z<MenuLine, MaxLines> lines;
    s32 selected = 0, wayBack = NoLine;
    bool isOverhead = false;    ///< at the top, leaving the hero and his companion in sight
    bool isTitleScreen = false; ///< the box stands aside, and its heading large above it
    bool waitsForPad = false;   ///< no line is lit, and the player is asked to touch one
};
