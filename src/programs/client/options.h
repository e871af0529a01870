#pragma once

#include <optional>
#include <string>
#include <vector>

/// The command line of the game.
struct Options {
    static const char usage[];

    bool wantsHelp = false;
    bool isCheck = false;
    bool isOnline = false;
    bool isQuiet = false;
    std::optional<bool> wantsWindow;  // by default where there is a screen, but not for a check
    std::optional<int> tours;
    std::optional<int> frames;
    std::optional<int> busyMachine;     // which one a check's frames are taken from
    std::vector<std::string> chapters;  // none: all
    int width = 1280, height = 720;     // of the window, or of the screen without one
    std::string application, folder, soundFile, drawsFile, picturesFolder;

    /// A check of all chapters plays them twice, unless `tours` says otherwise.
    int TourCount() const { return tours.value_or(isCheck && chapters.empty() ? 2 : 1); }

    /// Throws `std::invalid_argument` for an unknown option and a missing or unfit value.
    static Options Parse(int argc, char** argv);
};
