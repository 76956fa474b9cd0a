/// The menu of development switches: a tree of pages. It is open while Z is held on a controller, if
/// ProgramFlag::PopupMenu is set. The directional buttons move through it.
#pragma once

#include "DynArray_Z.h"
#include "InputPlatForm_Z.h"
#include "String_Z.h"

struct PopupItem_Z {
    using Function = void (*)(PopupItem_Z& item);
    enum : s32 { SubPage = -1, Separator = -2 }; ///< special ids

    Function action = nullptr;      ///< runs when the item is chosen
    Function updateState = nullptr; ///< runs before the item is drawn
    s32 id = 0;
    String_Z<32> name;
    s32 page = -1;  ///< the page it opens
    s32 state = -1; ///< 1 on, 0 off, -1 no mark
    u32 value = 0;  ///< a number for the two functions, such as a bit mask; if the item has a page: 1 while it is open
    u32* word = nullptr;
    bool* flag = nullptr;
};

struct PopupPage_Z {
    using Relocatable_Z = void;
    DynArray_Z<PopupItem_Z, 8> items;
    s32 parent = -1;
    s32 selected = 0;
};

class PopupMenu_Z : public HeapObject_Z {
public:
    PopupMenu_Z();

    void Update(f32 dt);
    void Show(f32 x, f32 y);

    // Building: items go to the page under construction.
    void AddItem(s32 id, const char* name, PopupItem_Z::Function action, PopupItem_Z::Function updateState, u32 value,
                 u32* word);
    void AddSeparator();
    void PushSubItem(const char* name);
    void PushSubItem(const char* name, s32& page, s32& item);
    /// Goes back to the parent page. If the page is empty, removes it with its item.
    void PopSubItem();
    /// Also removes every page that the item leads to.
    void RemoveItem(s32 page, s32 item);
    void RemovePage(s32 page);
    PopupItem_Z* FindItem(s32 id);
    PopupPage_Z& GetPage(s32 page) { return pages[page]; }
    s32 GetCurrentPage() const { return currentPage; }

private:
    void DrawPage(f32 x, f32 y, s32 page);
    void MoveSelection(s32 step);
    void OpenSelected();
    void CloseCurrent();

    DynArray_Z<PopupPage_Z, 8> pages;              ///< page 0 is the root
    u32 lastButtons[InputPlatForm_Z::NbPads] = {}; ///< of each controller, at the previous update
    s32 buildingPage = 0;
    s32 currentPage = 0;
    bool visible = false;
};
