/*
 * Measures how an object lies to the player and decides which of two he is facing; CalCompare
 * fills the rank that Beats compares.
 */
#include "ui/hud/plates/interaction/interaction_info.h"

#include "core/math_util.h"
#include "ui/hud/plates/top_logo_const.h"

namespace Draxen::TopLogos
{

InteractionRank InteractionRank::CalCompare(Vector3 position, Vector3 playerPos, Vector3 playerForward)
{
    const Vector3 way = position - playerPos, flat{way.x, 0, way.z};
    const float distance = flat.Length(), angle = Vector3::Angle(playerForward, flat);
    // At 5 m and 30 degrees the object lies 2.5 m sideways.
    return {std::abs(way.y), distance, angle, distance * std::sin(angle * Mathx::DegreesToRadians)};
}

bool InteractionRank::Beats(const InteractionRank& best) const
{
    const bool isInFront = compareAngle < 90, isNearer = compareDis < best.compareDis;
    if (isInFront != (best.compareAngle < 90)) return isInFront;
    if (!isInFront) return isNearer;

    const bool isBetterAimed = compareVerticalDis < best.compareVerticalDis ||
                               (Utility::MathUtil::Approximately(compareVerticalDis, best.compareVerticalDis) && isNearer);
    const bool isLevel = compareHeight <= TopLogoConst::TOPLOGO_INTERACTIVE_MAX_HEIGHT_DIFF;
    const bool isBestLevel = best.compareHeight <= TopLogoConst::TOPLOGO_INTERACTIVE_MAX_HEIGHT_DIFF;
    // Better aim alone is not enough: if both are level or neither is, the object must be nearer
    // too, so it can be that neither beats the other.
    return isBetterAimed && (isLevel == isBestLevel ? isNearer : isLevel);
}

}
