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
    int tours = 1;
    std::optional<int> frames;
    std::vector<std::string> chapters;  // none: all
    std::string application, folder, soundFile, drawsFile;

    /// Throws `std::invalid_argument` for an unknown option and a missing or unfit value.
    static Options Parse(int argc, char** argv);
};
