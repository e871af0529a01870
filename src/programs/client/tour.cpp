/*
 * Leads the game through its chapters frame by frame and judges how it went. AfterFrame hands the
 * latest faults to the method of the current stage: the start leads to the chapters, or to the
 * wait for a first scene when a check finds none. After a round of several, the scene is left and
 * a census is compared with that of the first round. The chapters themselves run in Lua, behind
 * the functions of `tour`. `fault` keeps the first complaint of the current step, `failure` ends
 * everything, and Verdict sums up both.
 */
#include "programs/client/tour.h"

#include "app/app_facade.h"
#include "app/boot/game_play.h"
#include "app/boot/root.h"
#include "app/const/entities.h"
#include "app/game_manager.h"
#include "app/lua_manager.h"
#include "core/text.h"
#include "host/scene/application.h"
#include "programs/client/pictures.h"
#include "script/lua_utils.h"

#include <unistd.h>
#include <algorithm>
#include <cstdio>

using namespace Draxen;

namespace
{

// In seconds of frames.
constexpr float START_LIMIT = 120;
constexpr float CHAPTER_LIMIT = 120;
constexpr float FIRST_SCENE_TIME = 10;          // without chapters
constexpr float PATIENCE_AFTER_EXCEPTION = 15;  // one that ends a routine of the start leaves the game waiting for ever

// Tells whether the scripts can be called. The stages reach for Lua only after this has held in
// the same frame.
bool IsPlaying()
{
    if (Application::hasQuit()) return false;
    const Held<Common::StateMachine::State> state = GameState::Root::Instance().GetCurrentState();
    return dynamic_cast<GameState::GamePlay*>(state.Get()) && LuaUtils::initialized();
}

/// Where a person reads along, the tour's own lines stand out from the log.
void Announce(const std::string& line)
{
    static const bool isTerminal = isatty(STDOUT_FILENO);
    std::puts(isTerminal ? ("\033[1m" + line + "\033[0m").c_str() : line.c_str());
}

template <class R, class... A>
R AskScripts(std::string_view function, const A&... args)
{
    return AppFacade::luaManager->InvokeFunction<R>(function, args...);
}

}

void Tour::AfterFrame(float seconds)
{
    elapsed += seconds;
    // Taken in every stage, also when the tour is over, or they would pile up.
    const std::vector<Faults::Line> faults = Faults::Take();
    if (stage == Stage::Start)
        FollowStart(faults);
    else if (stage == Stage::FirstScene)
        AwaitScene(faults);
    else if (stage == Stage::Chapters)
        FollowChapter(faults);
    else if (stage == Stage::Settling)
        Settle(faults);
    // The comparison depends on the order in which Stage lists its values.
    if (hasPlayer && hasTour && stage >= Stage::Chapters && IsPlaying()) ServePlayer();
}

void Tour::FollowStart(const std::vector<Faults::Line>& faults)
{
    for (const Faults::Line& line : faults) {
        // Only the first exception sets the time, so later ones don't prolong the wait.
        if (line.type == LogType::Exception && !exceptionAt) {
            exceptionAt = elapsed;
            fault.clear();  // what was only warned of before it explains less
        }
        NoteFault(line.text);
    }
    if (IsPlaying()) {
        if (isCheck && !fault.empty()) return Fail("the start logged an error: " + fault);
        ChooseChapters();
    } else if ((exceptionAt && elapsed > *exceptionAt + PATIENCE_AFTER_EXCEPTION) || (isCheck && elapsed > START_LIMIT)) {
        // After an exception at second 4 the game has until second 19. Without one only a check
        // gives up, after 120 seconds.
        Fail("the game didn't start: " + (fault.empty() ? "it took too long" : fault));
    }
}

void Tour::ChooseChapters()
{
    std::vector<std::string> all;
    hasTour = AppFacade::luaManager->DoString<bool>("return rawget(_G, 'tour') ~= nil");
    if (hasTour) all = Split(AskScripts<std::string>("tour.contents"), ' ');
    std::erase(all, "");
    for (const std::string& name : wanted) {
        // An unknown name fails the tour before any chapter has played.
        if (std::ranges::count(all, name) == 0)
            return Fail(Format("there is no chapter \"{0}\" among: {1}", name, Join(all, ", ")));
    }
    // With a player and no named chapters nothing is chosen. BeginChapter then ends at once, and
    // the player's order starts the first one.
    const std::vector<std::string>& chosen = wanted.empty() && !hasPlayer ? all : wanted;
    chapters.assign(chosen.begin(), chosen.end());
    if (chapters.empty() && isCheck)
        stage = Stage::FirstScene;
    else
        BeginChapter();
}

/// A game without chapters is checked until its first scene has stood for a while.
void Tour::AwaitScene(const std::vector<Faults::Line>& faults)
{
    for (const Faults::Line& line : faults) NoteFault(line.text);
    if (!fault.empty()) return Fail("the first scene logged an error: " + fault);
    if (Manager::GameManager::currentSceneId == Const::GameConst::SCENE_INIT_ID) {
        // `elapsed` isn't set back for this stage, so the start and this wait share the limit.
        if (elapsed > START_LIMIT) Fail("the game started, but no scene came");
    } else if (!sceneAt) {
        // A scene first seen at second 20 has to stand without a fault until second 30.
        sceneAt = elapsed;
    } else if (elapsed > *sceneAt + FIRST_SCENE_TIME) {
        Announce(
            "The game came to its first scene. Nothing was played: it has no chapters. See \"Checking your game\" in "
            "docs/scripts.md.");
        stage = Stage::Over;
    }
}

/// An order names chapters, or is "stop".
void Tour::ServePlayer()
{
    const std::string order = AskScripts<std::string>("tour.takeOrder");
    if (order.empty()) return;
    if (stage == Stage::Chapters) {
        Announce(Format("chapter {0} was ended by the player", chapters.front()));
        AppFacade::luaManager->CallFunction("tour.finish");
    }
    // From the first order on, a failed chapter is announced but no longer counts for the verdict.
    isOrdered = true;
    chapters.clear();
    if (order != "stop") std::ranges::copy(Split(order, ' '), std::back_inserter(chapters));
    BeginChapter();
}

void Tour::BeginChapter()
{
    stage = chapters.empty() ? Stage::Over : Stage::Chapters;
    if (isOver()) return;
    restarts = 0;
    elapsed = 0;
    fault.clear();
    AppFacade::luaManager->CallFunction("tour.play", chapters.front(), restarts);
}

void Tour::FollowChapter(const std::vector<Faults::Line>& faults)
{
    const bool hasScripts = IsPlaying();
    for (const Faults::Line& line : faults) {
        // The scripts may excuse a fault by its text. While they are away, each one counts.
        if (!hasScripts || !AskScripts<bool>("tour.excuses", line.text)) NoteFault(line.text);
    }
    const bool isLate = !hasPlayer && elapsed > CHAPTER_LIMIT;  // a person ends what lasts too long
    if (!hasScripts) {
        // Without scripts the chapter can't be finished in Lua, so the whole tour fails and not
        // just this chapter.
        if (isLate) Fail(Format("the game didn't come back in chapter {0}. {1}", chapters.front(), fault));
        return;
    }

    if (pictures) {
        const std::string wanted = AskScripts<std::string>("tour.takeWantedPicture");
        // Unlike the picture at the chapter's end, an empty one isn't held against it.
        if (!wanted.empty()) pictures->Take(chapters.front() + "-" + wanted);
    }
    if (isLate) NoteFault(Format("it didn't end within {0} seconds", CHAPTER_LIMIT));
    // When the scripts are "idle", the chapter is played again and told how often it was
    // restarted, 1 the first time. `elapsed` runs on, so restarts can't stretch the limit.
    const std::string state = AskScripts<std::string>("tour.state");
    if (state == "over" || isLate)
        EndChapter(AskScripts<std::string>("tour.finish"));
    else if (state == "idle")
        AppFacade::luaManager->CallFunction("tour.play", chapters.front(), ++restarts);
}

void Tour::EndChapter(const std::string& report)
{
    // Left for the next frame, these would be charged to the next chapter.
    for (const Faults::Line& line : Faults::Take()) NoteFault(line.text);  // of its tidying up
    if (report.empty()) NoteFault("it didn't come through");
    const std::string& name = chapters.front();
    if (pictures && !pictures->Take(name)) NoteFault("its picture is empty");
    if (fault.empty()) {
        Announce(Format("chapter {0}: {1} ({2:0.0} s)", name, report, elapsed));
    } else {
        Announce(Format("chapter {0} FAILED: {1}", name, fault));
        if (!isOrdered) failedChapters.push_back(name);
    }
    // `name` refers to the front of the queue, so this has to follow its last use.
    chapters.pop_front();
    // With chapters left the next one begins. With none, BeginChapter ends the tour, unless
    // further rounds make it worth comparing what was left behind.
    if (!chapters.empty() || rounds == 1 || hasFailed()) return BeginChapter();
    stage = Stage::Settling;
    elapsed = 0;
}

void Tour::Settle(const std::vector<Faults::Line>& faults)
{
    for (const Faults::Line& line : faults) NoteFault(line.text);
    if (!fault.empty()) return Fail(Format("an error was logged after tour {0}: {1}", round, fault));
    if (elapsed > CHAPTER_LIMIT) return Fail(Format("the scene couldn't be left after tour {0}", round));
    // Asked again in each frame until the scripts agree or the limit has passed.
    if (IsPlaying() && AskScripts<bool>("tour.leave", round == 1)) EndRound();
}

void Tour::EndRound()
{
    const Census census = Census::Take();
    std::puts(Format("after tour {0}: {1}", round, census.Totals()).c_str());
    // The first round is compared with itself and can't fail. Later ones are held against it and
    // not against the round before, so slow growth adds up.
    if (!afterFirstRound) afterFirstRound = census;
    if (const std::string growth = census.GrowthSince(*afterFirstRound); !growth.empty()) {
        std::fputs(growth.c_str(), stdout);
        return Fail(Format("tour {0} left more behind than the first", round));
    }

    // With 2 rounds, the count goes to 2 and the chapters are chosen anew, then to 3, which ends
    // the tour.
    if (++round > rounds)
        stage = Stage::Over;
    else
        ChooseChapters();
}

void Tour::NoteFault(std::string_view text)
{
    if (!fault.empty()) return;
    // Its first line, and the next where a colon announces it. The log has the rest.
    const std::string joined = Replace(text, ":\n\t", ": ");
    // "a:\n\tb\nc" becomes "a: b".
    fault = joined.substr(0, joined.find('\n'));
    // An empty `fault` means that nothing went wrong, so a fault without text needs words of its
    // own.
    if (fault.empty()) fault = "an error without a text";
}

void Tour::Fail(std::string reason)
{
    failure = std::move(reason);
    stage = Stage::Over;
}

// Nothing returned means that all went well. Recorded failures come first; the stage then tells
// whether the game ended too soon.
std::optional<std::string> Tour::Verdict(bool gameHasQuit) const
{
    if (!failure.empty()) return failure;
    if (!failedChapters.empty()) return "failed chapters: " + Join(failedChapters, ", ");
    if (stage == Stage::Start && !fault.empty()) return "the game didn't start: " + fault;
    if (stage == Stage::Start && ((gameHasQuit && !hasPlayer) || isCheck)) return "the game ended before it had started";
    if (stage == Stage::FirstScene) return "the game ended before its first scene. " + fault;
    // Outside a check, leaving in the middle of a chapter is fine as long as no fault was noted.
    if (stage == Stage::Chapters && !isOrdered && (isCheck || !fault.empty()))
        return Format("the game ended in chapter {0}. {1}", chapters.front(), fault);
    if (stage == Stage::Settling && isCheck) return Format("the game ended after tour {0}", round);
    return std::nullopt;
}
