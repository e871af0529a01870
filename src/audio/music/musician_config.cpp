/*
 * Reads the settings of the instruments from an array shared with the scripts into a draft, and
 * hands them out as copies that don't change. Changes go through `Edit`, which drops the published
 * copy; the next call of `settings` makes a new one, while holders of the old one keep it.
 * `InitConfigMisc` has to run first, as the size of the sample maps and the ids for the note tails
 * come from it. The note tails finish the loading and mark it as ready.
 */
#include "audio/music/musician_config.h"

#include "app/app_facade.h"
#include "app/const/services.h"
#include "core/putil.h"
#include "core/text.h"
#include "host/scene/time.h"
#include "script/lua_jit_arr_access.h"
#include "update/dz_manager.h"

namespace Draxen::Musician
{

using LuaCSMemory::LuaJitArrAccess;

namespace
{

constexpr int InstrumentCount = static_cast<int>(InstrumentKind::Count);
constexpr int MostSteps = 65535;  // keeps sums of steps far from overflow

const LuaJitArrAccess& CommonArray()
{
    return *Utility::PUtil::luaArrAccess.As<LuaJitArrAccess>();
}

int64_t ToTicks(float seconds)
{
    constexpr float Day = 86400;
    // Negated so that NaN, for which the comparison is false, throws too.
    if (!(std::fabs(seconds) <= Day)) throw std::out_of_range(Format("{0} seconds is no time for a note", seconds));
    return static_cast<int64_t>(seconds * Clock::TicksPerSecond);
}

template <class Map>
void AddOnce(Map& map, int key, typename Map::mapped_type value)
{
    if (!map.emplace(key, std::move(value)).second)
        throw std::invalid_argument(Format("An item with the same key has already been added. Key: {0}", key));
}

}

std::optional<InstrumentKind> MusicianSettings::KindOf(int instrumentType) const
{
    const auto found = std::find(INSTRUMENT_TYPES.rbegin(), INSTRUMENT_TYPES.rend(), instrumentType);
    if (found == INSTRUMENT_TYPES.rend()) return std::nullopt;
    // The distance to `rend`, less one, is the index from the front. After a second filling, an id
    // found at index 18 of 32 gives 18 % 16 = 2, which is `Dagu`.
    return static_cast<InstrumentKind>((INSTRUMENT_TYPES.rend() - found - 1) %
                                       InstrumentCount);  // after a second `InitConfigMisc` the ids stand there twice
}

MusicianConfig& MusicianConfig::Inst()
{
    static MusicianConfig config;
    return config;
}

MusicianSettings& MusicianConfig::Edit()
{
    // The copy is dropped at this call and not at the write, so don't keep the reference across a
    // call of `settings`: later writes through it would miss the copy made there.
    published = nullptr;
    return draft;
}

const std::shared_ptr<const MusicianSettings>& MusicianConfig::settings()
{
    // Until the scripts are there to answer, the flag stays false and each call asks again.
    if (!hasAskedForTechRes) RefreshTechResValid();
    if (!published) published = std::make_shared<const MusicianSettings>(draft);
    return published;
}

bool MusicianConfig::RefreshTechResValid()
{
    MusicianConfig& config = Inst();
    if (!AppFacade::luaManager) return config.draft.TECH_RES_IS_VALID;  // only the scripts know
    const bool isInstalled = Update::DzManager::IsFuncResInstalled(GameConst::FuncType::Musician);
    config.hasAskedForTechRes = true;
    // Only a different answer counts as a change, so the published copy survives a refresh that
    // finds nothing new.
    if (isInstalled != config.draft.TECH_RES_IS_VALID) config.Edit().TECH_RES_IS_VALID = isInstalled;
    return isInstalled;
}

void MusicianConfig::InitConfigMisc()
{
    const LuaJitArrAccess& slots = CommonArray();
    MusicianSettings s = draft;  // a failure leaves all as it was
    s.ENABLE_ASYNC_UPDATE = slots.GetBool(1);
    s.ASYNC_UPDATE_INTERVAL = slots.GetInt(2);
    // The lower bound of 0 matters to `InitConfigResMap`, which takes this plus one as a size.
    s.MAX_PITCH = std::clamp(slots.GetInt(3), 0, MostSteps);
    s.MIN_PITCH = slots.GetInt(4);
    s.MAX_VOLUME = slots.GetInt(5);
    s.DEFAULT_TEMPO = slots.GetInt(6);
    s.NOTE_OFFSET = std::clamp(slots.GetInt(7), -MostSteps, MostSteps);
    s.NOTE_MISTAKE_RANGE = std::clamp(slots.GetInt(8), 0, MostSteps);
    s.MIN_OL_NOTE_STOP_DELAY = ToTicks(slots.GetFloat(9));
    s.HEAVY_TECH_OFFSET = slots.GetInt(10);
    s.DA_YIN_TECH_LEN_OFFSET = ToTicks(slots.GetFloat(12));
    s.DA_YIN_TECH_VOL_RATIO = slots.GetFloat(13);
    s.YI_YIN_TECH_VOL_RATIO = slots.GetFloat(14);
    s.WARM_UP_OFFSET = ToTicks(slots.GetFloat(15));
    s.MAX_ONLINE_NOTE_FADE_DELAY = slots.GetInt(16);
    s.MAX_ONLINE_NOTE_THRESHOLD_MIN = slots.GetInt(17);
    s.MAX_ONLINE_NOTE_THRESHOLD_MAX = slots.GetInt(18);
    s.MAX_ONLINE_NOTE_CNT = slots.GetInt(19);
    s.NOTE_CNT_CTRL_THRESHOLD = slots.GetInt(20);
    s.NOTE_CNT_CTRL_MAX_THRESHOLD = slots.GetInt(21);
    s.ENABLE_NOTE_CNT_CTRL = slots.GetBool(22);
    s.FAST_FADE_MAX = slots.GetFloat(23);
    s.FAST_FADE_MIN = slots.GetFloat(24);
    // The ids fill slots 25 to 40 in the order of `InstrumentKind`. They are appended to those
    // already in the draft, which `Clear` removes.
    for (int kind = 0; kind < InstrumentCount; ++kind) s.INSTRUMENT_TYPES.push_back(slots.GetInt(25 + kind));
    Edit() = std::move(s);
}

void MusicianConfig::InitConfigBeatStrength()
{
    constexpr int Levels = 5;
    const LuaJitArrAccess& slots = CommonArray();
    for (int level = 1; level <= Levels; ++level) {
        // Levels 1 to 5 start at slots 1, 4, 7, 10 and 13, since each has three rates.
        const Vector3 rates = slots.GetVector3(3 * level - 2);
        AddOnce(Edit().BEAT_STRENGTH, level, {rates.x, rates.y, rates.z});
    }
}

void MusicianConfig::InitConfigResMap(int resMapId)
{
    // One entry more than there are steps, so that a step is its own index; entry 0 has no slot
    // and stays 0.
    std::vector<int> samples(draft.MAX_PITCH + 1);
    for (int step = 1; step <= draft.MAX_PITCH; ++step) samples[step] = Utility::PUtil::luaArrAccess->GetInt(step);
    AddOnce(Edit().RES_MAP, resMapId, std::move(samples));
}

void MusicianConfig::InitConfigNoteTail()
{
    const LuaJitArrAccess& slots = CommonArray();
    // The slot is the instrument id itself. An id that is listed twice throws at its second turn,
    // before the settings count as ready.
    for (const int id : draft.INSTRUMENT_TYPES) AddOnce(Edit().NOTE_TAIL_TIME_MAP, id, slots.GetFloat(id));
    isReady_ = true;
}

// Empties the tables that the batches append to or may fill only once. The single numbers stay
// until `InitConfigMisc` overwrites them, and copies already handed out keep their tables.
void MusicianConfig::Clear()
{
    isReady_ = false;
    MusicianSettings& s = Edit();
    s.INSTRUMENT_TYPES.clear();
    s.RES_MAP.clear();
    s.BEAT_STRENGTH.clear();
    s.NOTE_TAIL_TIME_MAP.clear();
}

}
