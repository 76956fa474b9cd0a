/*
 * Places a model in the scene: the words of the line are read first, then the model is looked up,
 * its ground is queued with `Later`, and its data is added to an archive at once. An unknown model
 * ends this before anything is queued or added.
 */
#include "Model.h"
#include "SceneWords.h"
#include <ranges>

/// Adds the model's ground: its visible shapes that are solid, and its solid boxes, spheres and cylinders.
static void AddGround(Scene& scene, const SceneNode& node, const Model& model) {
    for (const Model::Part& part : model.parts)
        for (const Model::Shape& shape : part.shapes) {
            if (!shape.solid) continue;
            const Solid solid = shape.make(1);
            for (const auto& [a, b, c] : solid.GetTriangles())
                scene.ground.push_back(
                    {&node, {solid.positions[a], solid.positions[b], solid.positions[c]}, Scene::Ground::Faces});
        }
    scene.AddGround(node, model.object);
}

/// is MODEL [scaled factor]: a figure or a thing from sample/things
void ReadThing(Scene& scene, SourceLine& line, SceneNode& node) {
    // Without "is", the thing's own name picks the model.
    std::string name = node.name;
    scene.ReadWords(line, node, [&] {
        if (line.Take("is"))
            name = line.Word("a model");
        else if (line.Take("scaled"))
            node.record.scale = line.Number("the factor", 0.01f, 100);
        else
            return false;
        return true;
    });
    const auto found = scene.models.find(name);
    if (found == scene.models.end())
        return line.Fail("no model " + name + Suggest(name, std::views::keys(scene.models)));
    const Model& model = found->second;
    node.kind = model.agentClass, node.model = name;
    // The lambda holds references to the scene, the node and the model, so all three must outlive
    // this call.
    scene.Later([&] { AddGround(scene, node, model); });
    // This case comes before "SHARED", so an unshaded model that casts goes into the scene's own
    // archive even if its library is shared.
    if (node.unshaded && model.casts) {
        // `scene.models` keeps the original, which other things may use, so only a copy is
        // changed.
        Model plain = model;
        plain.casts = false;
        plain.AddTo(scene.disc, scene.archive, scene.IdOf(name + "_UNSHADED"), node.record, scene.mistakes);
    } else if (model.library == "SHARED")
        model.AddTo(scene.disc, DiscContents::SharedArchive, name, node.record, scene.mistakes);
    else
        model.AddTo(scene.disc, scene.archive, scene.IdOf(name), node.record, scene.mistakes);
}
