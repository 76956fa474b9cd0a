/// The numbers of the game's messages. Levels, animations and cutscenes contain them, so never change them.
#pragma once

#include "ABC_Message_Engine.h"

enum GameMessage_G : s32 {
    // To objects of a level
    msg_contact_in = 105, ///< a player has come into the object's volume, or stands on the object
    msg_contact_out = 106,
    msg_tick = 107, ///< an agent sends it to itself, to do something later
    msg_anim_ended = 108,
    msg_vanish = 109,
    msg_respawn = 110, ///< an object that has vanished sends it to itself, to try to come back
    msg_reset = 111,
    msg_transform = 191,
    msg_generate = 192,
    msg_mission_started = 230,
    msg_hidden = 231, ///< a condition has hidden the object
    msg_shown = 232,
    msg_check_airlock = 199,   ///< an airlock sends it to itself, to check whether its doors must move
    msg_check_action = 204,    ///< a volume sends it to itself, to check whether a player presses the action button
    msg_teleport_cancel = 236, ///< tells a thing that can be carried to ignore the teleport zone that it is in

    // Changing levels
    msg_restart_menu = 115,
    msg_launch_level = 120, ///< parameter: the level's index
    msg_change_level = 121,
    msg_to_menu = 122,
    msg_open_menu = 125,
    msg_unblock_fader = 174,

    // To creatures, things to carry and cutscenes
    msg_rtc_continue = 112,
    msg_rtc_goto_ended = 117,
    msg_note_track_sound = 119,
    msg_teleport_zone = 165,
    msg_teleport_carried = 166,
    msg_teleport_execute = 167,
    /// No effect yet: a player passes this message and the next two on to the level's logic, which ignores them.
    msg_warp_color1 = 169,
    msg_warp_color2 = 170,
    msg_warp_color3 = 171,
    msg_teleport_streamed = 193,
    msg_anim_added = 199,
    msg_landed = 235,

    // On the tracks of figures' animations
    msg_anim_particle = 30, ///< plays the effect that the message names, on the message's bone
    msg_anim_context_sound1 = 210,
    msg_anim_context_sound2 = 211,
    msg_anim_trail1_on = 182,
    msg_anim_trail1_off = 183,
    msg_anim_trail2_on = 184,
    msg_anim_trail2_off = 185,
    msg_anim_footstep = 196,
    msg_anim_footprint = 197,
    msg_anim_lock_bone = 208, ///< the bone stays where it is in the world
    msg_anim_unlock_bone = 209,
    msg_anim_blow_begins = 213,
    msg_anim_blow_ends = 214,
    msg_anim_grab = 215,
    msg_anim_roll_begins = 216,
    msg_anim_roll_ends = 217,
    msg_anim_round_part = 224, ///< the first of four that mark the parts of a guard's round
    msg_anim_start_mission = 228,
    msg_anim_blind = 233,
    msg_anim_blind_ends = 234,

    // On the tracks of nodes' animations
    msg_shake_camera = 176,
    msg_fade_from_black = 178,
    msg_fade_to_black = 179,
    msg_black_and_white = 186, ///< the value 1 switches it on, other values off
};
