/// A figure or a thing, from a ".model" text (sample/things/README.md explains its words): an object with levels of
/// detail. A figure has a skeleton and skins, a thing without bones has meshes. A model is read once, and added to
/// every archive that needs it.
#pragma once

#include "FigureWriter.h"
#include "NodeWriter.h"
#include "Picture.h"
#include "Solid.h"
#include <functional>

struct Model {
    static constexpr f32 ForShadow = 0; ///< the detail of a figure's shape that only casts a shadow
    struct Shape {
        /// Makes the shape in the model's space. `detail` is 1 for the finest level, and halves with each further
        /// level.
        std::function<Solid(f32 detail)> make;
        std::string picture;
        s32 bone = 0;
        f32 bends = 0; ///< within this distance of its bone's joint, the shape partly follows the parent bone
        bool fine = false, solid = false;
    };
    /// A part becomes one mesh in each level of detail.
    struct Part {
        std::string name;
        bool hidden = false;
        std::vector<Shape> shapes = {};
    };

    /// Makes the node show the model. Adds the model's resources, which are called "group>...", unless they are there
    /// already.
    void AddTo(DiscContents& disc, const std::string& archive, const std::string& group, NodeWriter& node,
               Mistakes& mistakes) const;
    bool HasBones() const { return skeleton.bones.size() > 1; }
    /// Gives a thing without bones a single one, which never moves. The thing then counts as a figure, so its shadow
    /// doesn't fall on the thing itself. On a round thing, that would look jagged.
    void GiveBone();

    std::string name, library;
    /// The class of the model's agent. With "CloneClass CRATE IT_Carrying" in a script, it is IT_Carrying for the model
    /// CRATE. Without such a line, it is the model's own name.
    std::string agentClass;
    SkeletonWriter skeleton{.bones = {{"BASE"}}}; ///< in a Model, a bone's `text` is the text itself, not the name of
                                                  ///< its resource
    LodWriter object;
    NameTableWriter animations;
    std::filesystem::path moves;
    std::vector<Part> parts;
    Pictures pictures; ///< only those that it shows
    s32 nbLevels = 1;
    f32 fadeOut = 0;
    /// How far its moves go beyond the box around the rest pose. Below 0 if the text doesn't say it. For a model with
    /// bones, it is then half the radius of the sphere around that box; for others, 0.
    f32 reach = -1;
    bool casts = false, isScenery = false; ///< scenery has no bones, and its visible shapes can be solid
    bool isStiff = false;                  ///< whether GiveBone has given it a bone
};

using Models = std::map<std::string, Model>;
/// Reads every model in the folder "things" of the sample.
Models ReadModels(const std::filesystem::path& sample, const Pictures& pictures, const DiscContents& disc,
                  Mistakes& mistakes);
/// Adds the libraries of objects: the models that belong to them, and for each library a list of its nodes.
/// `libraries`: nodes that belong to a library and are on the disc already.
void AddObjectLibraries(const Models& models, ObjectLibraries libraries, DiscContents& disc, Mistakes& mistakes);
