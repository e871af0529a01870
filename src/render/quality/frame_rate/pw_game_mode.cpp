/*
 * Decides from two tables how the game works with the plug-in on this device and what the display
 * shows at each step of a switch. `Detect` turns the reported generation into capabilities,
 * `Choose` derives the mode from them, and the remaining methods translate that mode into the
 * plug-in's numbers. `Detect` has to run first, because it loads the Java side that `Choose` and
 * the switches ask.
 */
#include "render/quality/frame_rate/pw_game_mode.h"

#include "render/quality/frame_rate/pw_plugin.h"

namespace Draxen
{

namespace
{

constexpr int LastApiLevelWithoutIris = 29;
constexpr int IrisFRCModeGame13 = 16;

/// A generation is better served from a certain version of its interface on.
constexpr struct {
    int reported, fromVersion;
    // Example: a device that reports 7 with interface version 1 takes `before` and becomes
    // generation 70, which `Choose` keeps in `Game0`. From version 2 on it stays 7 and may get
    // `Game13`.
    IrisSupport before, since;  // generation, Iris, Game0, Game1, super resolution, events
} generations[] = {
    {1, 1, {1, true, false, false, false, false}, {5, true, false, false, false, true}},
    {5, 1, {1, true, false, false, false, false}, {5, true, false, false, false, true}},
    {7, 2, {70, true, false, true, false, false}, {7, true, true, true, true, true}},
    {8, 2, {70, true, false, true, false, false}, {7, true, true, true, true, true}},
    {71, 0, {71, true, true, false, false, true}, {71, true, true, false, false, true}},
};

using enum FBBlitMode;

constexpr struct {
    // Rows must stay in ascending order, since the search takes the first one that isn't below the
    // status.
    FRCStatus upTo;
    FBBlitMode game0On, game0Off, game13On, game13Off;
} blends[] = {
    {FRCStatus::OVER, G_Off_P_Off, G_Off_P_Off, G_Off_P_Off, G_Off_P_Off},
    {FRCStatus::FINISHED, G_Off_P_0, G_Off_P_Off, G_UI_P_Video, G_Off_P_Off},
    {FRCStatus::PASS_0, G_Off_P_0, G_Off_P_0, G_Off_P_Video, G_Off_P_0},
    {FRCStatus::WAITING_FOR_CALLBACK, G_Off_P_0, G_Off_P_0, G_Off_P_Video, G_Off_P_Video},
};

}

IrisSupport IrisSupport::Detect(PWPlugin& plugin)
{
    if (PWPlugin::CheckAPIVersion() <= LastApiLevelWithoutIris) return {};
    const int reported = PWPlugin::CheckIrisGeneration();
    for (const auto& generation : generations) {
        if (generation.reported != reported) continue;
        // Needed before the version is read, which is -1 until then and would select `before` in
        // every row.
        plugin.Load();
        IrisSupport support = plugin.getRaApiVersion() < generation.fromVersion ? generation.before : generation.since;
        // The table only permits super resolution; the plug-in has the last word.
        support.isSupportSR = support.isSupportSR && plugin.isSupportSR();
        return support;
    }
    // An unlisted generation keeps its number but has no capabilities.
    return {reported};
}

PWGameMode PWGameMode::Choose(const IrisSupport& support, const PWPlugin& plugin)
{
    const int generation = support.irisGen;
    if (generation == 7 && plugin.isSupportGameFrcMode(IrisFRCModeGame13)) return {PWGameModeTag::Game13, PWGameSubMode::Mode01};
    return {PWGameModeTag::Game0, generation <= 1 || generation == 5 ? PWGameSubMode::Mode00 : PWGameSubMode::Mode01};
}

FBBlitMode PWGameMode::GetUIBlendingModeFromFRCStatus(bool toTurnOn, FRCStatus status) const
{
    for (const auto& blend : blends) {
        // `CALLBACK_RECEIVED` (4) passes the rows for -1, 0 and 2 and lands in the one for 200;
        // the unnamed 1 lands in `PASS_0`.
        if (status > blend.upTo) continue;
        if (separateUI()) return toTurnOn ? blend.game13On : blend.game13Off;
        return toTurnOn ? blend.game0On : blend.game0Off;
    }
    return G_Off_P_Off;
}

void PWGameMode::MobileInit() const
{
    if (separateUI()) PWPlugin::EnableDualChannel(3);
    PWPlugin::SetMobileMode(separateUI() ? 2 : 0, false, false);
}

void PWGameMode::TurnOnFRC(const PWPlugin& plugin) const
{
    const int game0Mode = gameSubMode == PWGameSubMode::Mode00 ? 10 : 0;
    plugin.turnOnGameFrc(separateUI() ? 1 : game0Mode, targetFrameRate());
}

void PWGameMode::TurnOffFRC(const PWPlugin& plugin) const
{
    plugin.turnOffGameFrc();
    if (separateUI()) plugin.ClearPWGmvdSurface();
}

}
