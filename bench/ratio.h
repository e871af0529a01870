#pragma once

#include <optional>
#include <string>
#include <vector>

/// Pairs a benchmark with its plain baseline, both by name. After a run that measured both, the ratio of their times is printed
/// beside the aim, which is the highest ratio that we accept:
///
///     static const Ratio walking("WalkEntities", "WriteTransforms", 3);
struct Ratio {
    Ratio(std::string measured, std::string baseline, std::optional<double> aim = {})
        : measured(std::move(measured)), baseline(std::move(baseline)), aim(aim)
    {
        all.push_back(this);
    }
    Ratio(const Ratio&) = delete;

    const std::string measured, baseline;
    const std::optional<double> aim;

    inline static std::vector<const Ratio*> all;
};
