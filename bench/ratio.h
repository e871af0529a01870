#pragma once

#include <optional>
#include <string>
#include <vector>

/// Pairs a benchmark with its plain baseline, both by name. After a run that measured both, the ratio of their times is printed
/// beside the aim, which is the highest ratio that we accept:
///
///     static const Ratio walking("WalkEntities", "WriteTransforms", 3);
///
/// Work that a frame does once, in less time than a player could notice, needn't be as fast as its baseline. Its ratio names that
/// time too: `Ratio("TickPass", "VirtualCalls", 2, Ratio::Unnoticed)`.
struct Ratio {
    static constexpr double Unnoticed = 200e-6;  // seconds of a frame

    Ratio(std::string measured, std::string baseline, std::optional<double> aim = {}, double free = 0)
        : measured(std::move(measured)), baseline(std::move(baseline)), aim(aim), free(free)
    {
        all.push_back(this);
    }
    Ratio(const Ratio&) = delete;

    const std::string measured, baseline;
    const std::optional<double> aim;
    const double free;  // seconds that an iteration may take before the aim counts

    inline static std::vector<const Ratio*> all;
};
