/*
 * Runs the blocking upkeep of one mounted package and turns the outcome into log lines and plain
 * results. Exceptions end here, so a worker thread needs no handler of its own for them. Progress
 * is shared through atomics: Watch picks the action to follow, the progress callback stores its
 * fraction, and another thread may read it.
 */
#include "update/packs/package_action.h"

#include "core/binary.h"
#include "core/game_log.h"
#include "host/assets/packed_files.h"
#include "host/codecs/crypto.h"

#include <chrono>

namespace Draxen::Update
{

namespace
{

using Steady = std::chrono::steady_clock;

int64_t MillisecondsSince(Steady::time_point start)
{
    return std::chrono::duration_cast<std::chrono::milliseconds>(Steady::now() - start).count();
}

std::vector<std::string> ProcessDzRepair(std::string_view bytes)
{
    // The bytes are a 32-bit count and then that many digests, so a count of 2 gives two hex
    // strings. If a read throws, the ids gathered before it are still returned.
    std::vector<std::string> ids;
    if (bytes.size() < sizeof(uint32_t)) return ids;
    try {
        BinaryReader reader(bytes);
        for (auto left = reader.Read<uint32_t>(); left > 0; --left) ids.push_back(Crypto::ToHex(reader.Take(sizeof(Md5Digest))));
    } catch (const std::exception& error) {
        GameLog::Error("ProcessDzRepair error {0}", error.what());
    }
    return ids;
}

}

void PackageAction::Defragment(const std::string& resType, int id, const char* logName)
{
    try {
        const auto start = Steady::now();
        if (const int code = KwolFileUtil::Defragment(id); code != VFSConst::E_OK)
            GameLog::Error("{0} error {1} {2}", logName, resType, code);
        else
            GameLog::Debug("{0} {1} OK {2}", logName, resType, MillisecondsSince(start));
    } catch (const std::exception& error) {
        GameLog::Error("{0} error {1}", logName, error.what());
    }
}

PackageAction::RepairResult PackageAction::Repair(const std::string& resType, int id)
{
    try {
        const auto start = Steady::now();
        int code = VFSConst::E_ERROR;
        const std::string bytes = KwolFileUtil::Repair(id, false, code);
        if (code != VFSConst::E_OK)
            GameLog::Error("DzManager.DzRepairThread error {0} {1}", resType, code);
        else
            GameLog::Debug("DzManager.DzRepairThread {0} OK {1} ms", resType, MillisecondsSince(start));
        // The bytes are parsed even after an error code; too few for a count give an empty list.
        return {code, ProcessDzRepair(bytes)};
    } catch (const std::exception& error) {
        GameLog::Error("DzManager.DzRepairThread error {0}", error.what());
        return {VFSConst::E_ERROR, {}};
    }
}

void PackageAction::Watch(int id, int action)
{
    watchedId = id;
    watchedAction = action;
    // Reset last, because a report for the old action could otherwise slip in between and leave
    // its fraction to the new one.
    watchedFraction = 0;
}

void PackageAction::OnDZActionProgress(int id, int action, float fraction)
{
    if (id == watchedId && action == watchedAction) watchedFraction = fraction;
}

}
