/// Makes empty levels without loading an archive, and games (Game_Z) that run them without a player.
///
///     World_Z* attic = AddWorld("ATTIC");
///     Game_Z& game = AddGame(world, attic);
///     game.Activate(0, 1);
#pragma once

#include "ClassManager_Z.h"
#include "CollisionVol_Z.h"
#include "Game_Z.h"
#include "ObjectHeader.h"
#include "Records.h"
#include "VolumeWriter.h"
#include "World.h"
#include "WorldWriter.h"

inline Node_Z& NewNode(const std::string& level, const char* name) {
    const Node_ZHdl node(gData.ClassMgr->NewResource(Name_Z("Node_Z"), Name_Z((level + ">" + name).c_str())));
    node.Get()->SetName(Name_Z(name), false);
    return *node.Get();
}

/// A world with an empty root, as if it had just been loaded.
inline World_Z* AddWorld(const std::string& name, const WorldWriter& made = WorldWriter()) {
    NewNode(name, "ROOT");
    const World_ZHdl world(gData.ClassMgr->NewResource(Name_Z("World_Z"), Name_Z(name.c_str())));
    world.Get()->SetName(Name_Z(name.c_str()), false);
    WorldWriter record = made;
    record.root = name + ">ROOT";
    record.nodes = {record.root};
    LoadRecord(*world.Get(), record);
    world.Get()->EndLoad();
    world.Get()->LoadDone();
    return world.Get();
}

inline Game_Z& AddGame(World& engine, const World_Z* level) {
    const Game_ZHdl game(engine.Create("Game_Z", "GAME"));
    engine.Keep(game);
    game.Get()->SetGameWorld(World_ZHdl(level->GetHandle()), "GAME");
    return *game.Get();
}

/// Adds a trigger volume on a node of its own. Along each axis, its boxes must end within 4 units of the node.
inline Node_Z& AddVolume(World& engine, const World_Z* level, const char* name, const Vec3f& place,
                         const VolumeWriter& record) {
    CollisionVol_Z& volume = *Handle_Z<CollisionVol_Z>(engine.Create("CollisionVol_Z", name)).Get();
    const ByteWriter header = ObjectHeader{.name = name, .type = COLLISIONVOL_Z, .halfExtents = VEC3F_ONE * 4};
    DataReader_Z links = ReadFrom(header);
    volume.LoadLinks(links);
    LoadRecord(volume, record);
    volume.EndLoad();
    Node_Z* root = level->GetRoot().Get();
    Node_Z& node = engine.AddNode(name, root, place);
    node.SetObject(&volume);
    root->Update();
    return node;
}
