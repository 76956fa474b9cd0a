#pragma once

/// The agents of groups and gangs, by their names.
void RegisterGroups();
