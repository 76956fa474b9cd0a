/// What the game's classes of things understand and need. The game passes over a word that it doesn't know and makes do
/// without a sphere or a bone; on our own disc that is a mistake. The words come from the game (Words_G.h).
#pragma once

#include "SourceText.h"

class Scene;
struct Model;

/// Its class finds the shapes and bones that it looks for, and understands its text.
void CheckModel(const Model& model, SourceLine& line);
/// The text of a node. `reader`: the class of its agent, else what the scene calls it; its own name for a plain node
/// that the game finds by that. With a scene, what the text names has to be there.
void CheckText(const std::string& reader, const std::string& text, const std::vector<SourceLine*>& lines,
               const Scene* scene = nullptr);
/// Whether a line of the text begins with that word.
bool HasKeyword(const std::string& text, const std::string& keyword);
/// The n-th word behind the keyword; empty without one.
std::string FindValue(const std::string& text, const std::string& keyword, size_t n = 1);
/// What may stand behind "agent".
std::vector<std::string> GetVolumeClasses();
/// Its things stay where they are built; those of a class that comes from it may move.
bool StandsStill(const std::string& agentClass);
