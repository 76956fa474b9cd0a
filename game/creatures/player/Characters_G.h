/// The classes of those who can be played. Scripts give one to a figure: "CloneClass NIB P_PELO".
#pragma once

void RegisterCharacters();
