/*
 * Turns the names used in the characters' animation controllers into integers while compiling, so
 * that a request can pass a number instead of text. AnimatorView inherits this struct and uses the
 * constants without a prefix. States, triggers and other parameters share the plain int type, so
 * the compiler does not notice when the hash of a state is passed where that of a parameter
 * belongs. The layers stay text, because AnimatorView asks for their index by name once it knows
 * what drives the model, and then works with the index.
 */
#pragma once

#include "host/animation/name_hash.h"

namespace Draxen::Game
{

/// The states, parameters and layers that the client knows in the controllers of characters.
struct AnimatorNames {
    // The string decides the value, so a rename in a controller must be repeated here letter for
    // letter; nothing checks it when compiling. In the jump and free-fall names `_b_` goes with
    // the combat constants and `_p_` with the normal ones.
    static constexpr int ANIM_JUMP_COMBAT_HASH = host::NameHash("jump_b_21");
    static constexpr int ANIM_JUMP_NORMAL_HASH = host::NameHash("jump_p_21");
    static constexpr int ANIM_JUMP02_COMBAT_HASH = host::NameHash("jump_b_02_21");
    static constexpr int ANIM_JUMP02_NORMAL_HASH = host::NameHash("jump_p_02_21");
    static constexpr int ANIM_JUMP_FROM_SWIM = host::NameHash("swim_jump");
    static constexpr int ANIM_JUMP_MOVE_HASH = host::NameHash("jump_p_move_21");
    // The `02` stands after `move` here but right after `p` in `jump_p_02_21`, so these names
    // cannot be put together from one pattern.
    static constexpr int ANIM_JUMP02_MOVE_HASH = host::NameHash("jump_p_move_02_21");
    static constexpr int ANIM_FREE_FALL_COMBAT_HASH = host::NameHash("jump_b_loop");
    static constexpr int ANIM_FREE_FALL_NORMAL_HASH = host::NameHash("jump_p_loop");
    // Some strings differ from their constants, as `horse_idle` does here and `qg_sprint_jump`
    // further down, so search a controller for the string.
    static constexpr int ANIM_RIDE_HASH = host::NameHash("horse_idle");
    static constexpr int ANIM_JUMP_TO_SWIM_HASH = host::NameHash("jump_to_swim");
    static constexpr int ANIM_SWIM_HASH = host::NameHash("swim_idle");
    static constexpr int ANIM_SWIM_ENTER_TRIGGER = host::NameHash("swimEnterTransistion");
    // This is the hash of the word `empty`, not of a string without characters, so a test for 0
    // does not stand in for a comparison with it.
    static constexpr int emptyHash = host::NameHash("empty");
    static constexpr int IDLE_HASH = host::NameHash("idle_p");
    static constexpr int ANIM_WALK_HASH = host::NameHash("walk");
    static constexpr int ANIM_MOVE_HASH = host::NameHash("moving");
    static constexpr int ANIM_IN_COMBAT_HASH = host::NameHash("inCombat");
    static constexpr int MASK_MOVE_HASH = host::NameHash("mask_move_type");
    static constexpr int MASK_MOVING_HASH = host::NameHash("mask_moving");
    static constexpr int DIE_HASH = host::NameHash("die");
    static constexpr int QUIT_DIE_HASH = host::NameHash("quitDie");
    static constexpr int RUN_TYPE_HASH = host::NameHash("run_type");
    static constexpr int STATE_REBORN_HASH = host::NameHash("reborn");
    static constexpr int SPE_IDLE_HASH = host::NameHash("speIdle");
    static constexpr int FORBID_SPE_IDLE_HASH = host::NameHash("forbidSpeIdle");
    static constexpr int JUMP_HASH = host::NameHash("jump");
    static constexpr int JUMP_END_HASH = host::NameHash("jump_end");
    static constexpr int SLIDE_FALL_HASH = host::NameHash("slide_fall");
    static constexpr int VEHICLE_FLY_HASH = host::NameHash("fly");
    static constexpr int FREE_FALL_END_HASH = host::NameHash("freeFallEnd");
    static constexpr int RIDE_END_HASH = host::NameHash("ride_end");
    static constexpr int RIDE_MOVING_HASH = host::NameHash("rideMoving");
    static constexpr int RIDE_STOP_ANIM_HASH = host::NameHash("rideStopAnim");
    static constexpr int QUIT_DISENGAGE_HASH = host::NameHash("forceQuitDisengage");
    static constexpr int ENGAGE_HASH = host::NameHash("engage");
    static constexpr int QUIT_ENGAGE_HASH = host::NameHash("forceQuitEngage");
    static constexpr int FACIAL_TYPE_HASH = host::NameHash("facialType");
    static constexpr int SWIM_END_HASH = host::NameHash("swim_end");
    static constexpr int FLY_START_READY_HASH = host::NameHash("fly_start_ready");
    static constexpr int FLY_IDLE_HASH = host::NameHash("fly_idle");
    static constexpr int FLY_MOVE_DIR_HASH = host::NameHash("flyDir");
    static constexpr int BOOST_HASH = host::NameHash("boost");
    static constexpr int BOOST_END_HASH = host::NameHash("boostEnd");
    static constexpr int FLY_MOVING_HASH = host::NameHash("flyMoving");
    static constexpr int FLY_START_HASH = host::NameHash("flyStart");
    static constexpr int FLY_SHOW_HASH = host::NameHash("fly_show");
    static constexpr int FLY_ENGAGE = host::NameHash("fly_engage");
    static constexpr int NO_FLY_START_HASH = host::NameHash("noFlyStart");
    static constexpr int FLY_UPDOWN_WEIGHT_HASH = host::NameHash("flyUpDownWeight");
    static constexpr int CLOSE_SHOT_HASH = host::NameHash("closeshot");
    static constexpr int SKILL_BREAK_TRIGGER_HASH = host::NameHash("skill_break");
    static constexpr int SPRINT_HASH = host::NameHash("sprint");
    static constexpr int SPRINT_STOP_ANIM_HASH = host::NameHash("sprint_stop_anim");
    static constexpr int RUN_P_END_HASH = host::NameHash("run_p_end");
    static constexpr int SPRINT_JUMP_HASH = host::NameHash("qg_sprint_jump");
    static constexpr int DODGE_JUMP_HASH = host::NameHash("qg_dodge_jump");
    static constexpr int DODGE_CRASH_HASH = host::NameHash("qg_dodge_crash_ready");
    static constexpr int DODGE_CRASH_END_HASH = host::NameHash("dodge_crash_end");
    static constexpr int DODGE_END_HASH = host::NameHash("dodge_end");
    static constexpr int DODGE_FALL_HASH = host::NameHash("dodge_fall");
    static constexpr int DODGE_FALL_MOVE_HASH = host::NameHash("dodge_fall_move");
    static constexpr int ICE_SLIDE_HASH = host::NameHash("ice_slide");
    static constexpr int ICE_SLIDE_END_HASH = host::NameHash("ice_slide_end");
    static constexpr int DIVING_IDLE_HASH = host::NameHash("dive_idle");
    static constexpr int DIVING_PREPARE_HASH = host::NameHash("dive_start");
    static constexpr int DIVING_AIR_LESS_HASH = host::NameHash("dive_air_less");
    static constexpr int DIVING_AIR_CHOCK_DYING_HASH = host::NameHash("dive_dying");
    static constexpr int DIVING_END_HASH = host::NameHash("dive_end");
    static constexpr int DIVING_UP_HASH = host::NameHash("dive_up");
    static constexpr int DIVING_DOWN_HASH = host::NameHash("dive_down");
    static constexpr int DIVING_DIR_WEIGHT_HASH = host::NameHash("dive_dir_weight");
    static constexpr int DIVING_GO_WEIGHT_HASH = host::NameHash("dive_go_weight");
    static constexpr int MOVE_DIR_HASH = host::NameHash("move_dir");
    // Hashes the same text as ANIM_WALK_HASH, so the two are equal. A comparison cannot tell them
    // apart, and a switch with both as cases does not compile.
    static constexpr int NPC_WALK_HASH = host::NameHash("walk");
    static constexpr int CLOSE_HASH = host::NameHash("close");

    // Layer names go to GetLayerIndex, which gives -1 when the layer is absent.
    // AnimatorView::FindLayers keeps the results and has to run again when another controller
    // takes over, because the same name may have another index there.
    static constexpr char DISENGAGE_IDLE_LAYER[] = "DisengageIdleLayer";
    static constexpr char DISENGAGE_RUN_LAYER[] = "DisengageRunLayer";
    static constexpr char BOOST_FLY_LAYER[] = "FlyBoostLayer";
    // Only the full-body skill layer is looked up by name. The upper-body one is taken to be the
    // next index, so a controller that has this layer must keep the two in that order.
    static constexpr char SKILL_LAYER[] = "SkillLayer";
    static constexpr char MOUTH_LAYER[] = "Mouth";
};

}
