/// The base class of the game's overlays, such as the HUD and the menus. It can also read a list of items from a text
/// resource, for a subclass to draw. This game doesn't use that.
#pragma once

#include "Math_Z.h"
#include "Overlay_Z.h"
#include "StaticArray_Z.h"

class Agent_Z;
class Material_Z;

struct ItemData {
    using Relocatable_Z = void;
    enum Flag : u8 {
        Hidden = 0x01,
        Grey = 0x02,
        Left = 0x04,
        Right = 0x08, ///< with Left: in the middle
        Top = 0x10,
        Bottom = 0x20, ///< with Top: in the middle
        HasCentre = 0x40
    };

    Handle_Z<Material_Z> icon;
    Name_Z keyword{"NO_DATAS"};
    String_Z<128> name{"NO_DATAS"};
    StaticArray_Z<Name_Z, 4> parameters;
    u8 flags = 0;
    u8 centreX = 255, centreY = 0;
    u8 font = 0; ///< index in the system's fonts; 255 when there is no such font
    Vec3f startColor = VEC3F_ONE, endColor = VEC3F_HALF;
    f32 scale = 1;
};

class InGameDatas_Z : public Overlay_Z {
public:
    /// Adds the items of a text resource; false when that isn't loaded.
    virtual bool LoadDataDesc(const char* path);
    const DynArray_Z<ItemData, 8>& GetItems() const { return items; }
    void SetViewport(s32 viewport);

    /// The agent that the overlay belongs to, such as the player of a HUD; null when there is none.
    void SetOwner(const Handle_Z<Agent_Z>& player) { owner = player; }
    const Handle_Z<Agent_Z>& GetOwner() const { return owner; }

private:
    DynArray_Z<ItemData, 8> items;
    Handle_Z<Agent_Z> owner;
};
