/*
 * Tells by an exact, case-sensitive search through two fixed lists whether a controller is one of
 * those to bake. The suffix is part of the name: "10004_yx_ani_pubg" is found, "10004_yx_ani" is
 * not.
 */
#pragma once

#include <algorithm>
#include <array>
#include <string_view>

namespace DZ::Animations
{

/// The controllers that come with baked bindings.
struct PlayableConfigure {
    static constexpr std::string_view CharacterControllerList[] = {
        "10006_yx_ani",      "10006_gr_ani",      "10006_ll_ani",      "10006_yt_ani",      "10006_yc_ani",
        "10006_sy_ani",      "10005_st_ani",      "10005_gr_ani",      "10005_lg_ani",      "10005_yx_ani",
        "10005_tz_ani",      "10005_yt_ani",      "10005_yc_ani",      "10005_sy_ani",      "10004_ll_ani",
        "10004_lg_ani",      "10004_tz_ani",      "10004_st_ani",      "10004_yx_ani_pubg", "10004_gr_ani_pubg",
        "10004_yt_ani_pubg", "10004_yc_ani_pubg", "10004_sy_ani_pubg", "10005_ll_ani_pubg", "10006_st_ani_pubg",
        "10006_lg_ani_pubg", "10006_tz_ani_pubg"};
    // A std::array because a built-in array can't have zero elements; while it is empty, it adds 0
    // to the sum below.
    static constexpr std::array<std::string_view, 0> ExtraControllerList = {};

    static bool ControllerNeedBake(std::string_view name)
    {
        return std::ranges::count(CharacterControllerList, name) + std::ranges::count(ExtraControllerList, name) > 0;
    }
};

}
