/*
 * Works out from the clock how far a hit model is displaced at this moment, without changing the
 * shake itself.
 */
#include "entities/movable/damage_shake.h"

#include "entities/player/main_player_config.h"
#include "host/scene/time.h"

namespace Draxen::Entites
{

bool DamageShake::IsOver() const
{
    // The negated test also counts a NaN duration as over. Displacement divides by the duration,
    // so this has to be asked first.
    return !(duration > 0) || Time::time - startTime > duration;
}

std::optional<Vector3> DamageShake::Displacement(const MainPlayerConfig& config) const
{
    const float progress = (Time::time - startTime) / duration;
    if (knockDown) return Vector3{0, config.knockDownHitCurve.Evaluate(progress), 0};

    if (curveId < 1 || curveId > std::ssize(config.hitXCurves)) return std::nullopt;
    const auto curve = static_cast<size_t>(curveId - 1);
    return right * (config.hitXCurves[curve].Evaluate(progress) * ratio) +
           forward * (config.hitYCurves[curve].Evaluate(progress) * ratio);
}

}
