/*
 * Creates music players for the scripts and advances their performances, from the frame update
 * and, if the settings ask for it, from a worker thread too. While the worker runs, the list of
 * performances and the record of frame times are used under `lock`; each performance also has a
 * lock of its own, taken inside that one. `CommonUpdate` first advances the performances, then
 * drops killed players and updates the others outside `lock`. Nothing happens before the
 * configuration is ready, and the first update after that only starts the manager.
 */
#include "audio/music/musician_manager.h"

#include "audio/music/musician_player.h"
#include "audio/runtime_manager.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "host/object/describe.h"
#include "host/scene/time.h"

namespace Draxen::Manager
{

using Musician::MusicianConfig;
using Musician::MusicianPlayer;
using Musician::MusicianPlayerInst;

constexpr int64_t TicksPerMillisecond = Clock::TicksPerSecond / 1000;

MusicianManager::MusicianManager() = default;
MusicianManager::~MusicianManager() = default;

void MusicianManager::Destroy()
{
    // Assigning an empty `jthread` asks the old one to stop and joins it, so the list below can be
    // cleared without `lock`. This can wait for the worker's sleep of up to a second.
    worker = {};
    isStarted = false;
    performances.clear();
    // The list is moved out before the loop, so a callback of `Stop` that releases or creates a
    // player doesn't change the vector being walked.
    for (const Held<MusicianPlayer>& player : std::exchange(musicians, {})) player->Stop();
}

Held<MusicianPlayer> MusicianManager::CreateMusicianBind(int instrument, std::string_view soundSrc, uint32_t entId)
{
    return Keep(Make<MusicianPlayer>(instrument, soundSrc, Vector3(), true, entId));
}

Held<MusicianPlayer> MusicianManager::CreateMusicianAt(int instrument, std::string_view soundSrc, Vector3 pos)
{
    return Keep(Make<MusicianPlayer>(instrument, soundSrc, pos, false, 0u));
}

Held<MusicianPlayer> MusicianManager::Keep(Held<MusicianPlayer> player)
{
    // A player that is already killed after its construction enters neither list, and the caller
    // gets null.
    if (player->isKilled()) return nullptr;
    musicians.push_back(player);
    const std::lock_guard guard(lock);
    performances.push_back(player->performance());
    return player;
}

void MusicianManager::ReleaseMusician(const MusicianPlayer& player)
{
    const std::lock_guard guard(lock);
    std::erase(performances, player.performance());
    std::erase(musicians, &player);
}

Held<MMLInfo> MusicianManager::GetMMLInfo(std::string_view mmlCode) const
{
    // Measures a score with a temporary performance that never enters the manager's lists, so no
    // update reaches it. `onlyMeasures` drops each track's commands once it is loaded; the
    // duration and the analysis remain.
    MusicianPlayerInst silent(MusicianConfig::Inst().settings());
    silent.onlyMeasures = true;
    silent.Load(mmlCode);
    const auto info = Make<MMLInfo>();
    info->duration = silent.duration();
    info->noteArea = silent.analysis().noteArea;
    info->maxNoteStep = silent.analysis().maxNoteStep;
    info->minNoteStep = silent.analysis().minNoteStep;
    return info;
}

void MusicianManager::CommonUpdate()
{
    if (!MusicianConfig::Inst().isReady()) return;
    if (!isStarted) return Start();

    Advance();
    std::erase_if(musicians, [](const Held<MusicianPlayer>& player) {
        if (!player->isKilled()) return false;
        player->playNoteAction = nullptr;  // the callbacks may hold their player
        player->stopPlayAction = nullptr;
        return true;
    });
    // Players that callbacks create wait for the next frame.
    for (size_t i = 0, count = musicians.size(); i < std::min(count, musicians.size()); ++i) {
        // The copy keeps the player alive if a callback releases it. The loop goes by index and
        // reads the size anew, because callbacks may also change the list.
        const Held<MusicianPlayer> player = musicians[i];
        player->MainThreadUpdate();
    }
    DumpFrameTimes();
}

void MusicianManager::Start()
{
    const auto settings = MusicianConfig::Inst().settings();
    updateInterval = settings->ASYNC_UPDATE_INTERVAL;
    isStarted = true;
    if (settings->ENABLE_ASYNC_UPDATE) {
        worker = std::jthread([this](std::stop_token exit) {
            constexpr int LongestSleep = 1000;  // ms: `Destroy` waits for it
            while (!exit.stop_requested()) {
                // The lower bound keeps an interval of 0 from turning this into a busy loop.
                Clock::Sleep(std::clamp(updateInterval, 1, LongestSleep));
                Advance();
            }
        });
    }
    GameLog::Debug(
        "Init musician log\nENABLE_ASYNC_UPDATE:{0}\nASYNC_UPDATE_INTERVAL:{1}\nRuntimeManager.EnableAsyncUpdate:{2}\n",
        settings->ENABLE_ASYNC_UPDATE, updateInterval, Audio::RuntimeManager::EnableAsyncUpdate());
}

// Both the frame update and the worker come here, and they share `lastDoUpdateTime`: whichever is
// first after the interval does the work, and the other returns. With an interval of 20 ms, a call
// after 12 ms compares 120,000 with 200,000 ticks and leaves.
void MusicianManager::Advance()
{
    constexpr size_t MostRecords = 1000;
    const std::lock_guard guard(lock);
    const int64_t now = Clock::Now(), passed = now - lastDoUpdateTime;
    if (passed >= 0 && passed < updateInterval * TicksPerMillisecond) return;  // a clock that is put back stalls nothing
    lastDoUpdateTime = now;
    if (enableRecordFrameTime && IsAnyPlaying()) {
        // Bounds the memory: a full record starts again from nothing.
        if (frameTimeRecord.size() >= MostRecords) frameTimeRecord.clear();
        frameTimeRecord.push_back(passed / TicksPerMillisecond);
    }

    std::erase_if(performances, [now](const std::shared_ptr<MusicianPlayerInst>& performance) {
        // This lock comes after `lock`. Code that holds a performance's lock and then waits for
        // `lock` could deadlock with this loop.
        const std::lock_guard performing(performance->lock);
        Guarded("MusicianPlayer ", [&] { performance->CommonUpdate(now); });
        // Read after the update, so a performance that is killed during it leaves the list in the
        // same pass.
        return performance->isKilled();
    });
    if (!performances.empty()) Audio::RuntimeManager::UpdateFromAnyThread();
}

// The caller must hold `lock`, since this walks `performances`; it takes each performance's own
// lock itself.
bool MusicianManager::IsAnyPlaying() const
{
    return std::ranges::any_of(performances, [](const std::shared_ptr<MusicianPlayerInst>& performance) {
        const std::lock_guard performing(performance->lock);
        return performance->Playing();
    });
}

void MusicianManager::SetEnableFrameLog(bool enable)
{
    const std::lock_guard guard(lock);
    enableRecordFrameTime = enable;
}

void MusicianManager::DumpFrameTimes()
{
    // Writes at most once a second. The record isn't emptied here, so a dump repeats earlier
    // entries until `Advance` clears them.
    if (!enableRecordFrameTime || Clock::Now() < lastRecordTime + Clock::TicksPerSecond) return;
    lastRecordTime = Clock::Now();
    std::string text;
    {
        const std::lock_guard guard(lock);
        if (!IsAnyPlaying()) return;
        // The break follows entries 10, 20 and so on, so the first line holds eleven times and
        // later ones ten.
        for (size_t i = 0; i < frameTimeRecord.size(); ++i)
            text += Format(i > 0 && i % 10 == 0 ? "{0}:\n" : "{0}:", frameTimeRecord[i]);
    }
    // Logged after `lock` is released, so that the worker doesn't wait for the output.
    if (!text.empty()) GameLog::Debug("musician time record:\n{0}\n", text);
}

void MMLInfo::Describe(TypeBuilder<MMLInfo>& t)
{
    t.Name("Draxen.Manager.MMLInfo").Base<Shared>();
    t.Constructor<>();
    t.Field("duration", &MMLInfo::duration);
    t.Field("noteArea", &MMLInfo::noteArea);
    t.Field("maxNoteStep", &MMLInfo::maxNoteStep);
    t.Field("minNoteStep", &MMLInfo::minNoteStep);
}

void MusicianManager::Describe(TypeBuilder<MusicianManager>& t)
{
    t.Name("Draxen.Manager.MusicianManager").Base<DZ::Core::BaseManager>();
    t.Method("CreateMusicianBind", &MusicianManager::CreateMusicianBind);
    t.Method("CreateMusicianAt", &MusicianManager::CreateMusicianAt);
    t.Method("GetMMLInfo", &MusicianManager::GetMMLInfo);
    t.Method("SaveMusic", &MusicianManager::SaveMusic);
    t.Method("LoadMusic", &MusicianManager::LoadMusic);
    t.Method("SaveTempText", &MusicianManager::SaveTempText);
    t.Method("LoadTempText", &MusicianManager::LoadTempText);
    t.Method("ClearTempText", &MusicianManager::ClearTempText);
    // Scripts can call this, but it does nothing.
    t.Method("InitMusicianRes", [](MusicianManager&) {});
}

static const Registered<MMLInfo, MusicianManager> registered;

}
