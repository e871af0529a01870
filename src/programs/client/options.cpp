/*
 * Turns the command line into Options, or throws with a sentence that tells the user what is
 * wrong. Parse goes through the words once from left to right: an option may take the word after
 * it, and a word without a leading dash names a chapter. A repeated option replaces its earlier
 * value, while chapters add up in their order. Options that exclude each other are compared after
 * the last word, so their order doesn't matter.
 */
#include "programs/client/options.h"

#include "core/text.h"

#include <algorithm>
#include <stdexcept>

/// Throws for anything but two numbers with an x between them, as large as a screen may be.
static void ReadSize(const std::string& text, int& width, int& height)
{
    const std::vector<std::string> sides = host::Split(text, 'x');
    constexpr int Least = 64, Most = 8192;
    // Whatever isn't one of two numbers becomes 0 and fails the lower bound below. "1280" has a
    // single part and gives 0 and 0. Both outputs are already overwritten when this throws.
    const auto side = [&](size_t i) { return sides.size() == 2 ? host::ParseInt(sides[i]).value_or(0) : 0; };
    width = side(0), height = side(1);
    if (std::min(width, height) < Least || std::max(width, height) > Most)
        throw std::invalid_argument("--size needs a width and a height, like 1280x720");
}

// Names, defaults and limits are repeated here by hand, so a change to Parse or to the fields of
// Options needs one here too.
const char Options::usage[] = R"(usage: ./run [OPTION ...] [CHAPTER ...]

Opens the sample game in a window, where its tour waits behind a button. Chapters that are named play at once. Without a screen
the whole tour plays in real time, and the game goes on until Ctrl-C.

  --check            play as fast as the machine can, in a fresh folder, and end; the whole tour is played twice,
                     named chapters once
  --window           open a window, or fail; by default one opens where there is a screen, but not for --check
  --no-window        run without window and sound
  --size WIDTHxHEIGHT  of the window or the screen, in pixels; 1280x720 by default
  --tours N          play the tour N times; each must leave as many objects, assets, sounds, routines and
                     script references as the first
  --busy N           check as on a busy machine, where a frame takes up to 0.4 seconds; each N has others
  --application DIR  play this packed game in place of the sample (see assetpack); its updates come from
                     the folder "site" beside DIR
  --folder DIR       keep the phone's folders in DIR; by default in "phone" beside the program
  --frames N         end after N frames
  --sound FILE       write what is heard to this WAV file
  --draws FILE       write what is drawn to this text file; equal checks write equal files
  --pictures DIR     draw the game and write a picture of each chapter there, also without a screen
  --online           reach real servers, in real time, so not with --check; by default none is reached
  --quiet            leave messages and harmless warnings out of the log
  --help             show this text

Exit code: 0 when all went well, 1 when the game didn't start or a chapter failed, 2 for a wrong command line.
)";

Options Options::Parse(int argc, char** argv)
{
    Options options;
    // Starts at 1, since the first word is the program itself.
    for (int i = 1; i < argc; ++i) {
        const std::string word = argv[i];
        // Moves `i` on, so the loop doesn't read the value as an option of its own. The next word
        // is taken whatever it looks like: "--folder --quiet" names a folder "--quiet".
        const auto value = [&] {
            if (++i == argc) throw std::invalid_argument(word + " needs a value");
            return argv[i];
        };
        if (word == "--help" || word == "-h") {
            options.wantsHelp = true;
        } else if (word == "--check") {
            options.isCheck = true;
        } else if (word == "--online") {
            options.isOnline = true;
        } else if (word == "--window" || word == "--no-window") {
            // The later of the two wins. With neither it stays empty, which differs from false:
            // the display then decides by the screen.
            options.wantsWindow = word == "--window";
        } else if (word == "--size") {
            ReadSize(value(), options.width, options.height);
        } else if (word == "--quiet") {
            options.isQuiet = true;
        } else if (word == "--application") {
            options.application = value();
        } else if (word == "--folder") {
            options.folder = value();
        } else if (word == "--sound") {
            options.soundFile = value();
        } else if (word == "--draws") {
            options.drawsFile = value();
        } else if (word == "--pictures") {
            options.picturesFolder = value();
        } else if (word == "--tours") {
            options.tours = host::ParseInt(value());
            // A word that is no number counts as 0 here and is refused by the same test as
            // "--tours 0".
            if (options.tours.value_or(0) < 1) throw std::invalid_argument("--tours needs a number of tours");
        } else if (word == "--frames") {
            options.frames = host::ParseInt(value());
            // Falls back to -1 and not to 0, because 0 frames are allowed.
            if (options.frames.value_or(-1) < 0) throw std::invalid_argument("--frames needs a number of frames");
        } else if (word == "--busy") {
            options.busyMachine = host::ParseInt(value());
            if (options.busyMachine.value_or(0) < 1) throw std::invalid_argument("--busy needs a number from 1 on");
        } else if (word.starts_with('-')) {
            // Has to stay behind all known options. A chapter therefore can't begin with a dash.
            throw std::invalid_argument("there is no option " + word);
        } else {
            options.chapters.push_back(word);
        }
    }
    if (options.isCheck && options.isOnline) throw std::invalid_argument("--check is too fast for --online");
    return options;
}
