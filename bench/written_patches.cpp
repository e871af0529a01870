/*
 * Times two steps of the game's update: loading two listings and finding their differences, and
 * committing downloaded files when the game quits. Each is set against a bare equivalent, hash
 * maps for the first and plain file copies for the second. The inputs are generated from PathOf
 * and SumOf and written to the sandbox, where they replace the listings of the same names.
 */
#include "booted_game.h"
#include "core/binary.h"
#include "core/file_util.h"
#include "host/assets/packed_files.h"
#include "host/codecs/crypto.h"
#include "host/device/whole_file.h"
#include "ratio.h"
#include "update/config/update_config.h"
#include "update/download/download_proxy_request.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"

#include <benchmark/benchmark.h>

using namespace Draxen;
using namespace Draxen::Update;
using Utility::FileUtil;
namespace fs = std::filesystem;

namespace
{

constexpr int Entries = 200'000, Changed = 200, Files = 2000, FileSize = 16384;

std::string PathOf(int entry)
{
    // Entry 1234 becomes bundles/world/district_1/props/model_1234.prefab, so 200,000 entries make
    // 200 districts of 1000 models.
    return Format("bundles/world/district_{0}/props/model_{1}.prefab", entry / 1000, entry);
}

std::string SumOf(std::string_view bytes)
{
    return Crypto::ToHex(Md5::Of(bytes));
}

/// The server's listing as the client keeps it, and the client's own, which differs in a few sums.
void WriteIndexes()
{
    Md5Index local;
    BinaryWriter remote;
    // The listing is a count followed by the entries, each with its fields in the fixed order
    // written below. A reader takes them one after another, so a field added or moved here shifts
    // everything after it.
    remote.Write(int32_t{Entries});
    for (int i = 0; i < Entries; ++i) {
        const std::string path = PathOf(i), md5 = SumOf(path);
        // Entries 0 to 199 get a sum that differs from the remote one, and the others agree.
        local.Set(path, i < Changed ? SumOf("old") : md5);
        remote.WriteString("1.0.0");
        remote.Write(static_cast<uint16_t>(path.size()));
        remote.Write(std::string_view(path));
        remote.WriteString(md5);
        remote.WriteString("base");
        for (const int32_t number : {0, i, 1}) remote.Write(number);
    }
    local.Write(UpdateConfig::SandboxPath(UpdateConfig::FILE_INDEX_FILE_NAME), Md5Index::EmptySums::Keep);
    ReplaceFile(UpdateConfig::SandboxPath(UpdateConfig::PACKAGE_RES_INDEX_FILE_NAME), remote.bytes);
}

void LoadAndDiffIndexes(benchmark::State& state)
{
    BootedGame::Ensure();
    DzManager& packs = DzManager::Instance();
    WriteIndexes();
    for (auto _ : state) {
        state.PauseTiming();
        // The indexes are dropped while the clock stands still, so each iteration reads both
        // listings anew.
        packs.ReleaseIndex();
        state.ResumeTiming();
        const RoutineRef refresh = Routines::Start(nullptr, packs.RefreshResIndex(false, "base", true));
        while (!refresh.finished()) FrameLoop::Step(BootedGame::Frame);
        // The 200 changed entries must bring the size to at least 200. A listing that failed to
        // load would otherwise pass for a fast run.
        if (packs.GetPatchDownloadSize("base") < Changed) state.SkipWithError("the changes were not found");
    }
    packs.ReleaseIndex();
}

/// Both listings go into a map, and one is looked up in the other.
void DiffPlainHashMaps(benchmark::State& state)
{
    std::vector<std::pair<std::string, std::string>> entries;
    for (int i = 0; i < Entries; ++i) entries.emplace_back(PathOf(i), SumOf(PathOf(i)));
    std::unordered_map<std::string, std::string> local, remote;
    for (auto _ : state) {
        state.PauseTiming();
        // Both maps start each iteration without entries, and freeing the old ones isn't timed.
        local = remote = decltype(local)();
        state.ResumeTiming();
        for (const auto& entry : entries) local.insert(entry);
        for (const auto& entry : entries) remote.insert(entry);
        // The maps are equal, so the comparison can't stop early and looks up all 200,000 entries.
        benchmark::DoNotOptimize(local == remote);
    }
}

/// Writes the files as a download leaves them.
ResIndexes Download()
{
    ResIndexes files;
    for (int i = 0; i < Files; ++i) {
        // The reference is to the held object and not to the list's slot, so it stays valid when
        // the list grows.
        ResIndex& file = *files.emplace_back(Make<ResIndex>());
        file.absRelPath = PathOf(i);
        file.filePath = DzUtil::GetLoosePatchPath(file.absRelPath);
        file.md5 = SumOf(file.absRelPath);
        // The fill byte repeats after 256 files, so file 256 has the same contents as file 0. The
        // sums differ all the same, because they are taken from the paths.
        FileUtil::WriteText(file.filePath, std::string(FileSize, static_cast<char>(i)));
    }
    return files;
}

void CommitFiles(benchmark::State& state)
{
    BootedGame::Ensure();
    DzManager& packs = DzManager::Instance();
    // LoadAndDiffIndexes writes its 200,000 entries to this same path, so an empty listing takes
    // their place before the index is loaded.
    Md5Index().Write(UpdateConfig::SandboxPath(UpdateConfig::FILE_INDEX_FILE_NAME), Md5Index::EmptySums::Keep);
    packs.ReleaseIndex();
    Routines::Start(nullptr, packs.LoadLocalFileIndex(true, true));
    for (auto _ : state) {
        state.PauseTiming();
        packs.currentReq = Make<DownloadProxyRequest>();
        // Writing and reporting the 2000 files isn't timed; OnQuit below then commits what this
        // new request has gathered.
        for (const Held<ResIndex>& file : Download()) packs.currentReq->FireDownloadTaskFinish(file);
        state.ResumeTiming();
        packs.OnQuit();
        if (!KwolFileUtil::ReadAllBytes(PathOf(0))) state.SkipWithError("the files are not in the package");
    }
    packs.currentReq = nullptr;
}

void CopyFiles(benchmark::State& state)
{
    BootedGame::Ensure();
    for (auto _ : state) {
        state.PauseTiming();
        const ResIndexes files = Download();
        // copy_file fails if its target exists, so the copies of the last iteration go first.
        // Removing a missing file is no error.
        for (const Held<ResIndex>& file : files) fs::remove(file->filePath + ".copy");
        state.ResumeTiming();
        for (const Held<ResIndex>& file : files) fs::copy_file(file->filePath, file->filePath + ".copy");
    }
}

}

// Real time also counts waiting for the disk and for other threads, which the processor time of
// this thread would leave out.
BENCHMARK(LoadAndDiffIndexes)->Iterations(3)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(DiffPlainHashMaps)->Iterations(3)->UseRealTime()->Unit(benchmark::kMillisecond);
static const Ratio diffing("LoadAndDiffIndexes", "DiffPlainHashMaps", 2);

BENCHMARK(CommitFiles)->Iterations(3)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(CopyFiles)->Iterations(3)->UseRealTime()->Unit(benchmark::kMillisecond);
static const Ratio committing("CommitFiles", "CopyFiles", 4);
