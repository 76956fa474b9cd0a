/// A menu: a list of texts to choose from, which a text resource describes. It places, scrolls and draws its items, but
/// reads no controllers: its owner moves the selection. It is for games that have no menus of their own. This game has
/// its own, and doesn't use this class.
///
///     menu.LoadMenuDesc("DB:>MENUS>MAIN.TXT");
///     menu.ActivateMenu(Renderer_Z::FullScreen);
///     menu.Select(menu.GetSelected() + 1);
#pragma once

#include "DescReader_Z.h"
#include "Overlay_Z.h"

class Agent_Z;
class Fonts_Z;
class MaterialAnim_Z;
class Node_Z;
class World_Z;

struct MenuItem_Z {
    using Relocatable_Z = void;
    enum Flag : u8 {
        Accessible = 0x01,
        Hidden = 0x02,
        Grey = 0x04,
        Left = 0x08,
        Right = 0x10,
        Centred = Left | Right,
        Anchored = 0x20, ///< placed at xPercent and yPercent, and centred horizontally
    };

    bool IsSelectable() const { return (flags & (Accessible | Hidden | Grey)) == Accessible; }

    DescReader_Z::Word text{"ITEM_NAME"}; ///< the item's text: a printf format that shows the values of `parameters`
    Name_Z keyword{"ITEM_KEYWORD"}, next{"ITEM_NEXT"}, previous{"ITEM_PREC"};
    StaticArray_Z<Name_Z, 8> parameters;
    u8 flags = 0;
    u8 xPercent = 255, yPercent = 0;
    u8 lineUp = 0;               ///< 1: on the same line as the item before; 2: one line above it
    Vec2f position = VEC2F_NULL; ///< in the viewport, while it is shown
};

/// The description of a menu, as read from its text.
struct MenuDesc_Z {
    enum Type : u8 { Normal = 0, FixedScroll = 1, AnimatedScroll = 2, KindMask = 0xF, Loops = 0x10 };
    /// The colours at the top and at the bottom of the letters.
    struct Shade {
        Vec3f start, end;
    };

    DynArray_Z<MenuItem_Z, 32> items;
    u8 type = Normal;
    u16 lines = 0; ///< shown at once; 0: all
    u8 startLine = 0;
    u8 font = 0, extraFont = DescReader_Z::NoFont;
    Shade normal = {{1, 0.5f, 0.5f}, {0.5f, 0.25f, 0.25f}};
    Shade selected = {{1, 1, 1}, {1, 0.5f, 0.5f}};
    Shade grey = {{0.5f, 0.25f, 0.25f}, {0.25f, 0.125f, 0.125f}};
    bool hasOwnGrey = false; ///< if false, `grey` is half as bright as `normal`
    Color backdrop = {1, 0, 0, 0.5f};
    Name_Z world, object, bitmap;
};

class Menu_Z : public Overlay_Z {
public:
    void Init() override;

    /// False when the text isn't loaded; the menu then stays as it was.
    bool LoadMenuDesc(const char* path);
    /// Selects the item `start`, or the next one after it that can be selected. If there is none, nothing is selected.
    /// Also scrolls the menu to the top or, with AnimatedScroll, to the selected item.
    void InitMenu(s32 start);
    void ActivateMenu(s32 viewport) { ActivateDatas(viewport); }
    /// The agent that gives the values of the items' parameters. Without one, they are 0.
    void SetAgent(const Handle_Z<Agent_Z>& source) { agent = source; }

    void Select(s32 item);
    /// Places the items that are shown; with AnimatedScroll, it first scrolls to the selected one. Call it after an
    /// item was hidden or shown.
    void UpdateDisplayInfo();
    s32 GetSelected() const { return selected; }
    s32 GetFirstShown() const { return first; }
    s32 GetNbShown() const { return visible; } ///< also counts the hidden items between those shown
    MenuDesc_Z& GetDesc() { return desc; }
    String_Z<256> MakeString(s32 item) const;

    void Draw(const Viewport_Z* viewport) override;

protected:
    /// How the two kinds of menu differ.
    struct Kind {
        /// True for Menu2D_Z. Its description can use all fonts, and more keywords than that of a Menu3D_Z.
        bool isFlat;
        f32 textDepth;
    };
    explicit Menu_Z(const Kind& newKind) : kind(newKind), depth(newKind.textDepth) {}
    void RecalcPositions() override;

private:
    void InitMenuDisplay();
    void PlaceOnSurface(const Viewport_Z& viewport);
    void UpdateNbElemDisplay();
    void Scroll();
    void UpdateItems();
    void DrawBackground(const Viewport_Z& viewport) const;

    const Kind kind;
    MenuDesc_Z desc;
    Handle_Z<World_Z> world;
    Handle_Z<Node_Z> node; ///< a surface in the world, on which the menu seems to lie
    Handle_Z<MaterialAnim_Z> background;
    Handle_Z<Agent_Z> agent;

    s32 selected = 0, first = 0, visible = 0;
    Vec2f topLeft = VEC2F_NULL, bottomRight = VEC2F_NULL;
    f32 depth;
};

class Menu2D_Z : public Menu_Z {
public:
    Menu2D_Z() : Menu_Z({.isFlat = true, .textDepth = 1.05f}) {}
};

class Menu3D_Z : public Menu_Z {
public:
    Menu3D_Z() : Menu_Z({.isFlat = false, .textDepth = 1.1f}) {}
};
