/*
 * Stores the curves and numbers that shape the main player's hits, jumps, dodges and ragdoll, and
 * computes nothing from them itself. Describe ties each saved value to its field by name, and
 * Start then gathers the eight numbered hit curves into two lists. The lists are filled once, so
 * Start has to run after the saved values are in place and before the lists are read.
 */
#include "entities/player/main_player_config.h"

#include "host/object/describe.h"

namespace Draxen::Entites
{

void MainPlayerConfig::Start()
{
    // A curve's place is its number less one: hitXCurve3 becomes entry 2. Giving the field another
    // curve later doesn't change the list.
    hitXCurves = {hitXCurve1, hitXCurve2, hitXCurve3, hitXCurve4};
    // Kept in the same order as the x curves, so that one index picks the x and y curves of the
    // same number.
    hitYCurves = {hitYCurve1, hitYCurve2, hitYCurve3, hitYCurve4};
}

void MainPlayerConfig::Describe(TypeBuilder<MainPlayerConfig>& t)
{
    t.Name("Draxen.Entites.MainPlayerConfig").Base<Component>();
    // These strings are the keys of the saved data. Changing one, even to mend its spelling, would
    // cut the field off from values already saved under the old key.
    t.Saved<Access::None>("damageNumberOffsetCurve", &MainPlayerConfig::damageNumberOffsetCurve);
    // The hit curves are saved one by one, and the two lists aren't saved at all. A fifth curve
    // would need a field, a line here and an entry in Start.
    t.Saved<Access::None>("hitXCurve1", &MainPlayerConfig::hitXCurve1);
    t.Saved<Access::None>("hitXCurve2", &MainPlayerConfig::hitXCurve2);
    t.Saved<Access::None>("hitXCurve3", &MainPlayerConfig::hitXCurve3);
    t.Saved<Access::None>("hitXCurve4", &MainPlayerConfig::hitXCurve4);
    t.Saved<Access::None>("hitYCurve1", &MainPlayerConfig::hitYCurve1);
    t.Saved<Access::None>("hitYCurve2", &MainPlayerConfig::hitYCurve2);
    t.Saved<Access::None>("hitYCurve3", &MainPlayerConfig::hitYCurve3);
    t.Saved<Access::None>("hitYCurve4", &MainPlayerConfig::hitYCurve4);
    t.Saved<Access::None>("knockDownHitCurve", &MainPlayerConfig::knockDownHitCurve);
    t.Saved<Access::None>("sprintJumpVertialCurve", &MainPlayerConfig::sprintJumpVertialCurve);
    t.Saved<Access::None>("sprintJumpHorizontalCurve", &MainPlayerConfig::sprintJumpHorizontalCurve);
    t.Saved<Access::None>("dodgeJumpStartVertialCurve", &MainPlayerConfig::dodgeJumpStartVertialCurve);
    t.Saved<Access::None>("dodgeJumpStartHorizontalCurve", &MainPlayerConfig::dodgeJumpStartHorizontalCurve);
    t.Saved<Access::None>("dodgeJumpVertialCurve", &MainPlayerConfig::dodgeJumpVertialCurve);
    t.Saved<Access::None>("dodgeJumpHorizontalCurve", &MainPlayerConfig::dodgeJumpHorizontalCurve);
    t.Saved<Access::None>("dodgeJumpFourthVertialCurve", &MainPlayerConfig::dodgeJumpFourthVertialCurve);
    t.Saved<Access::None>("dodgeJumpFourthHorizontalCurve", &MainPlayerConfig::dodgeJumpFourthHorizontalCurve);
    t.Saved<Access::None>("dodgeJumpShortCurve", &MainPlayerConfig::dodgeJumpShortCurve);
    t.Saved<Access::None>("dodgeJumpLongCurve", &MainPlayerConfig::dodgeJumpLongCurve);
    t.Saved<Access::None>("dodgeJumpShowVertialCurve", &MainPlayerConfig::dodgeJumpShowVertialCurve);
    t.Saved<Access::None>("dodgeJumpShowHorizontalCurve", &MainPlayerConfig::dodgeJumpShowHorizontalCurve);
    t.Saved<Access::None>("dodgeDashHorizontalCurve", &MainPlayerConfig::dodgeDashHorizontalCurve);
    t.Saved<Access::None>("dodgeRollHorizontalCurve", &MainPlayerConfig::dodgeRollHorizontalCurve);
    t.Saved<Access::None>("dodgeDashReadyCurve", &MainPlayerConfig::dodgeDashReadyCurve);
    t.Saved<Access::None>("dodgeDashEndCurve", &MainPlayerConfig::dodgeDashEndCurve);
    t.Saved<Access::None>("sprintSpeedDownCurve", &MainPlayerConfig::sprintSpeedDownCurve);
    t.Saved<Access::None>("sprintJumpDownCurve", &MainPlayerConfig::sprintJumpDownCurve);
    t.Saved<Access::None>("deadRagdollVerticalCurve", &MainPlayerConfig::deadRagdollVerticalCurve);
    t.Saved<Access::None>("deadRagdollHorizontalCurve", &MainPlayerConfig::deadRagdollHorizontalCurve);
    t.Saved<Access::None>("dodgeEulerZRatio", &MainPlayerConfig::dodgeEulerZRatio);
    t.Saved<Access::None>("dodgeEulerMaxDiffZ", &MainPlayerConfig::dodgeEulerMaxDiffZ);
    t.Saved<Access::None>("dodgeEulerMinDiffZ", &MainPlayerConfig::dodgeEulerMinDiffZ);
    t.Saved<Access::None>("dodgeEulerRevertRatio", &MainPlayerConfig::dodgeEulerRevertRatio);
    t.Saved<Access::None>("dodgeEulerDecrease", &MainPlayerConfig::dodgeEulerDecrease);
}

// Nothing refers to this object. Constructing it when the program starts is what registers the
// class, so it must stay although it looks unused.
static const Registered<MainPlayerConfig> registered;

}
