/// A figure or a thing, from a ".model" text (sample/things/README.md tells its words): an object with levels of
/// detail, and its skeleton and skins, or its meshes when it has no bones. A model is read once and added to every
/// archive that needs it.
#pragma once

#include "FigureWriter.h"
#include "NodeWriter.h"
#include "Picture.h"
#include "Solid.h"
#include <functional>

struct Model {
    static constexpr f32 ForShadow = 0; ///< the detail of which nothing is seen but the outline on the ground
    struct Shape {
        /// In the model's space; `detail` is 1 for the finest level and halves with each.
        std::function<Solid(f32 detail)> make;
        std::string picture;
        s32 bone = 0;
        f32 bends = 0; ///< so near to its bone's joint it partly follows the bone above
        bool fine = false, solid = false;
    };
    /// One mesh of each level.
    struct Part {
        std::string name;
        bool hidden = false;
        std::vector<Shape> shapes = {};
    };

    /// Its resources are called "group>..."; when they are there already, nothing is added. The node shows it from then
    /// on.
    void AddTo(DiscContents& disc, const std::string& archive, const std::string& group, NodeWriter& node,
               Mistakes& mistakes) const;
    bool HasBones() const { return skeleton.bones.size() > 1; }
    /// A thing that casts is darkened by its own shadow, and a round one in jagged patches; a figure isn't. So this
    /// makes it one, with a single bone that nothing moves.
    void GiveBone();

    std::string name, library;
    std::string agentClass;                       ///< the game's own, of which its name is a clone; else its name
    SkeletonWriter skeleton{.bones = {{"BASE"}}}; ///< the texts of its bones are still words, like that of `object`
    LodWriter object;
    NameTableWriter animations;
    std::filesystem::path moves;
    std::vector<Part> parts;
    Pictures pictures; ///< that it shows
    s32 nbLevels = 1;
    f32 fadeOut = 0;
    f32 reach = -1; ///< of its moves beyond the rest pose; below 0: not said
    bool casts = false, isScenery = false;
    bool isStiff = false; ///< its bone was given to it
};

using Models = std::map<std::string, Model>;
/// From every text in the folder "things" of the sample.
Models ReadModels(const std::filesystem::path& sample, const Pictures& pictures, const DiscContents& disc,
                  Mistakes& mistakes);
/// Those that name a library go into its archive, beside what `libraries` has already.
void AddObjectLibraries(const Models& models, ObjectLibraries libraries, DiscContents& disc, Mistakes& mistakes);
