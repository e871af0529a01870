#pragma once

namespace Draxen
{

class PWPlugin;

/// What the game (G) and the converter's plug-in (P) each put on the display.
enum class FBBlitMode : int { G_Off_P_Off, G_Off_P_Video, G_Off_P_0, G_UI_P_Video };

/// How far a switch has come. The countdown also passes the numbers between the named ones.
enum class FRCStatus : int {
    OVER = -1,
    FINISHED = 0,
    PASS_0 = 2,
    CALLBACK_RECEIVED = 4,
    WAITING_COUNTDOWN = 5,
    WAITING_FOR_CALLBACK = 200
};

/// `Game0` converts the finished frame. `Game13` gets the game's picture with its motion, and composes the interface itself.
enum class PWGameModeTag : int { Game0 = 0, Game13 = 3 };
enum class PWGameSubMode : int { Mode00, Mode01 };

/// What the device's display processor (Iris) can do.
struct IrisSupport {
    int irisGen = -1;
    bool isSupportIris = false, isSupportGame0 = false, isSupportGame1 = false, isSupportSR = false;
    bool isSupportRAMHandler = false;  // it sends events

    /// Loads the plug-in's Java side for the generations that it serves. Throws on a device without the plug-in.
    static IrisSupport Detect(PWPlugin& plugin);
};

/// The way in which the game works with the plug-in.
struct PWGameMode {
    PWGameModeTag tag = PWGameModeTag::Game0;
    PWGameSubMode gameSubMode = PWGameSubMode::Mode00;

    static PWGameMode Choose(const IrisSupport& support, const PWPlugin& plugin);

    bool separateUI() const { return tag == PWGameModeTag::Game13; }
    int targetFrameRate() const { return separateUI() ? 30 : 40; }
    bool IsSupportFRC(const IrisSupport& support) const { return separateUI() ? support.isSupportGame1 : support.isSupportIris; }
    FBBlitMode GetUIBlendingModeFromFRCStatus(bool toTurnOn, FRCStatus status) const;

    void MobileInit() const;
    void TurnOnFRC(const PWPlugin& plugin) const;
    void TurnOffFRC(const PWPlugin& plugin) const;
};

}
