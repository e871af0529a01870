#pragma once

#include "programs/client/census.h"
#include "programs/client/faults.h"

#include <deque>
#include <optional>

class Pictures;

/// Follows a run from outside the game: judges its start, and then has the scripts play their tour
/// (game/library/lua/tour.lua) chapter by chapter. It keeps the tour's place itself, so a chapter may restart the scripts.
class Tour
{
public:
    /// `names` are the chapters to play, none for all. Only a check limits the time that the start may take.
    Tour(std::vector<std::string> names, int rounds, bool isCheck) : wanted(std::move(names)), rounds(rounds), isCheck(isCheck) {}

    /// Somebody sits in front of the game. It is theirs at once, and they may ask for chapters and end them at any time.
    void LetPlay() { hasPlayer = true; }

    /// Keeps one at the end of each chapter, and those that a chapter asks for.
    void TakePictures(const Pictures& taker) { pictures = &taker; }

    void AfterFrame(float seconds);
    bool isOver() const { return stage == Stage::Over; }
    bool hasFailed() const { return !failure.empty() || !failedChapters.empty(); }

    /// When the frames have ended, for whatever reason: what went wrong, in one line.
    std::optional<std::string> Verdict(bool gameHasQuit) const;

private:
    enum class Stage { Start, FirstScene, Chapters, Settling, Over };

    void FollowStart(const std::vector<Faults::Line>& faults);
    void ChooseChapters();
    void AwaitScene(const std::vector<Faults::Line>& faults);
    void ServePlayer();
    void BeginChapter();
    void FollowChapter(const std::vector<Faults::Line>& faults);
    void EndChapter(const std::string& report);
    void Settle(const std::vector<Faults::Line>& faults);
    void EndRound();
    void NoteFault(std::string_view text);
    void Fail(std::string reason);

    const std::vector<std::string> wanted;
    const int rounds;  // how often they are played
    const bool isCheck;
    const Pictures* pictures = nullptr;
    bool hasPlayer = false;
    bool isOrdered = false;  // the present chapters are the player's wish, and nobody judges them
    bool hasTour = false;    // the game has one

    Stage stage = Stage::Start;
    std::deque<std::string> chapters;  // the first one is playing
    int restarts = 0;                  // of the scripts, in this chapter
    float elapsed = 0;                 // seconds in the start, in this chapter or since the last one
    std::string fault;                 // the first one there
    std::optional<float> exceptionAt;  // of the start's first exception
    std::optional<float> sceneAt;      // the first scene's, where no chapter is played

    int round = 1;
    std::optional<Census> afterFirstRound;

    std::string failure;  // of the run as a whole
    std::vector<std::string> failedChapters;
};
