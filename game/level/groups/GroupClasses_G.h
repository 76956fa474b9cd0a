#pragma once

/// Registers the agents of groups and gangs.
void RegisterGroups();
