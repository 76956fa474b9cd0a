/// Checks that the words in a thing's text are known to its class, and that its model has the shapes and bones that the
/// class needs. The game ignores unknown words and does without a missing sphere or bone, but on the sample disc these
/// are mistakes. The game's classes list their own words (Words_G.h).
#pragma once

#include "SourceText.h"

class Scene;
struct Model;

/// Checks the model's shapes and bones, and the words of its text.
void CheckModel(const Model& model, SourceLine& line);
/// Checks the words in the text of a node. `kind` says which words may be there: it is usually the class of the node's
/// agent, for a mission its name, and otherwise a name such as "fog", which ThingRules.cpp looks up in a table. With a
/// `scene`, the things that the text names must exist.
void CheckText(const std::string& kind, const std::string& text, const std::vector<SourceLine*>& lines,
               const Scene* scene = nullptr);
/// Whether a line of the text begins with that word.
bool HasKeyword(const std::string& text, const std::string& keyword);
/// The n-th word after the keyword; empty when there is none.
std::string FindValue(const std::string& text, const std::string& keyword, size_t n = 1);
/// Classes that may follow "agent" in the line of a volume.
std::vector<std::string> GetVolumeClasses();
/// Whether things of exactly this class are known to stay in their place unless an animation moves them.
bool StandsStill(const std::string& agentClass);
