#include "Model.h"
#include "SceneWords.h"
#include "ThingRules.h"

/// is MODEL [scaled factor]: a figure or a thing from sample/things
void ReadThing(Scene& scene, SourceLine& line, SceneNode& node) {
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
    if (found == scene.models.end()) return line.Fail("no model " + name);
    const Model& model = found->second;
    scene.Later([&] { CheckText(model.agentClass, node.text, line); });
    if (model.library == "SHARED")
        model.AddTo(scene.disc, DiscContents::SharedArchive, name, node.record, scene.mistakes);
    else
        model.AddTo(scene.disc, scene.archive, scene.IdOf(name), node.record, scene.mistakes);
}
