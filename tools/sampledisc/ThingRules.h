/// What the game's classes of things understand and need. The game passes over a word that it doesn't know and makes do
/// without a sphere or a bone; on our own disc that is a mistake.
#pragma once

#include "SourceText.h"

struct Model;

/// Its class finds the shapes and bones that it looks for, and understands its text.
void CheckModel(const Model& model, SourceLine& line);
/// The text of a node that gets an agent of this class; "rope" for ropes, beams and poles, and its own name for a node
/// that the game finds by it. Any text is right for a class without rules.
void CheckText(const std::string& agentClass, const std::string& text, SourceLine& line);
