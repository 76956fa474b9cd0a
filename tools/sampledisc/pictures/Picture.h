/// Pictures are painted by recipes: each line of a recipe paints something over what is there (Canvas.h). Most become
/// textures, with a material of the same name.
#pragma once

#include "DiscContents.h"
#include "MaterialWriter.h"
#include "SourceText.h"

struct Picture {
    std::string name;
    std::string pixelsOf{};            ///< the picture whose pixels it shares; empty: it has its own
    BitmapWriter bitmap{4, 4};         ///< the picture, as large as its recipe says; `Paint` can also make it larger
    Vec2f covers = VEC2F_NULL;         ///< units of the world after which it repeats; 0: it fills the surface once
    std::string library{};             ///< for pictures on the screen; empty for those in levels
    std::vector<std::string> called{}; ///< its names in that library; if empty, `name`
    f32 glow = 0;                      ///< light of its own; with 1, it looks the same in the dark
    u32 renderFlags = 0;
    u32 colFlag = MaterialWriter().colFlag; ///< collision flags of whatever shows it
    bool cutOut = false;                    ///< whether each pixel is either opaque or transparent
    Vec2f waves = VEC2F_NULL;               ///< of water: height and speed
    MaterialAnimWriter motion{};            ///< without a duration it stands still
    bool waits = false;                     ///< true: it doesn't move until something starts it

    s32 width = 4, height = 4; ///< in pixels of the recipe
    f32 pixelWidth = 1;        ///< see Canvas
    std::vector<SourceLine> recipe{};
    /// Paints the picture with `finer` times the width and height that its recipe says.
    BitmapWriter Paint(s32 finer) const;
    /// How many times wider and higher the picture should be painted for a face of that size, in units, if the camera
    /// comes close to the face.
    s32 GetFinenessOn(const Vec2f& size) const;

    /// Whether the picture is opaque. Its pulses don't count.
    bool IsOpaque() const { return !(renderFlags & (RenderFlag::Add | RenderFlag::Subtract)) && bitmap.IsOpaque(); }
    /// The resource name of its material. A group is a level, a library or a model.
    std::string GetMaterial(const std::string& group) const { return group + ">" + name + "_MATERIAL"; }
    std::string GetAnimation(const std::string& group) const { return group + ">" + name + "_ANIMATION"; }
    std::string GetPixels(const std::string& group) const {
        return group + ">" + (pixelsOf.empty() ? name : pixelsOf) + "_PICTURE";
    }
    void AddTo(DiscContents& disc, const std::string& archive, const std::string& group) const;
    // The steps of `AddTo`. If the picture moves, `AddMaterialTo` adds its animation, too.
    void AddPixelsTo(DiscContents& disc, const std::string& archive, const std::string& group, s32 finer) const;
    void AddMaterialTo(DiscContents& disc, const std::string& archive, const std::string& group) const;
    void AddAnimationTo(DiscContents& disc, const std::string& archive, const std::string& group) const;
};

using Pictures = std::map<std::string, Picture>;
/// Reads all .txt files in the folder.
Pictures ReadPictures(const std::filesystem::path& folder, Mistakes& mistakes);
