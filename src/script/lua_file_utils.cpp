/*
 * Turns a script's name into its text. `FindFile` puts the name into each search pattern,
 * `LuaFileExists` tries the places where the resulting path may be, and `Read` fetches the bytes
 * from the disk or the package. `ReadFile` then deciphers them; when they turn out to be plain
 * text, it drops the patch and searches once more. The patterns live in one shared instance and
 * have to be added before a search, since without them nothing is found.
 */
#include "script/lua_file_utils.h"

#include "app/const/scripts.h"
#include "app/const/services.h"
#include "core/game_log.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "core/text.h"
#include "host/assets/asset_bundle.h"
#include "host/assets/packed_files.h"
#include "host/device/whole_file.h"
#include "host/object/describe.h"
#include "resources/extra_config.h"
#include "script/logic/core_dll.h"
#include "update/dz_util.h"

#include <algorithm>
#include <filesystem>

namespace Draxen
{

namespace
{

// Compares whole steps of the path: "a..b.lua" passes, while "a/../b.lua" is refused although it
// would end inside the root.
bool LeavesItsRoot(std::string_view path)
{
    const auto steps = std::filesystem::path(path);
    return std::find(steps.begin(), steps.end(), "..") != steps.end();
}

// Lets "ui/main.lua" and "ui/main" fill a pattern alike. The result points into the text of
// `fileName` and must not outlive it.
std::string_view WithoutEnding(std::string_view fileName)
{
    return fileName.ends_with(".lua") ? fileName.substr(0, fileName.size() - 4) : fileName;
}

std::optional<std::string> Read(LoadMethod method, const std::string& path)
{
    if (method == LoadMethod::None) return {};
    return method == LoadMethod::Dz ? KwolFileUtil::ReadAllBytes(path) : ReadWholeFile(path);
}

/// The application's own script serves until the next start, which repairs whatever else came with this one.
void DropPatched(const std::string& path)
{
    Update::DzUtil::RemovePatchFile(path, false);
    Utility::PrefsUtil::SetBoolImmediately(Utility::PrefsKey::REPAIR_CLIENT_FAST, true);
    Utility::PrefsUtil::Save();
}

}

LuaFileUtils& LuaFileUtils::Instance()
{
    static const auto instance = Make<LuaFileUtils>();
    return *instance;
}

// A pattern that is already listed keeps its place, even when `front` asks for the first one. The
// order matters, as `FindFile` stops at the first hit.
bool LuaFileUtils::AddSearchPath(std::string_view path, bool front)
{
    if (std::find(searchPaths.begin(), searchPaths.end(), path) != searchPaths.end()) return false;
    searchPaths.emplace(front ? searchPaths.begin() : searchPaths.end(), path);
    return true;
}

bool LuaFileUtils::RemoveSearchPath(std::string_view path)
{
    return std::erase(searchPaths, path) > 0;
}

void LuaFileUtils::AddSearchBundle(std::string_view name, AssetBundle* bundle)
{
    zipMap.insert_or_assign(std::string(name), bundle);
}

// After a miss `loadPath` holds the last path tried, or nothing if no pattern was tried, so only
// the returned method tells whether there is a file to read.
LoadMethod LuaFileUtils::FindFile(std::string_view fileName, std::string& loadPath) const
{
    loadPath.clear();
    if (fileName.empty()) return LoadMethod::None;
    if (fileName.starts_with('/')) {
        GameLog::DevError("FindFile abs path {0}", fileName);
        return LoadMethod::None;
    }
    for (const std::string& pattern : searchPaths) {
        // The pattern "lua/?.lua" and the name "ui/main.lua" give "lua/ui/main.lua".
        const LoadMethod method = LuaFileExists(Replace(pattern, "?", WithoutEnding(fileName)), loadPath);
        if (method != LoadMethod::None) return method;
    }
    return LoadMethod::None;
}

LoadMethod LuaFileUtils::LuaFileExists(std::string_view relPath, std::string& loadPath) const
{
    // A path with a ".." step skips every lookup and counts as not found.
    if (!LeavesItsRoot(relPath)) {
        if (IsDebugMode) {
            loadPath = Load::ExtraConfigLoader::config().luaScriptFolder + std::string(relPath);
            if (std::filesystem::is_regular_file(loadPath)) return LoadMethod::CodeFile;
        } else {
            loadPath = Const::LuaConst::luaPatchRootDir().append(relPath);
            if (std::filesystem::is_regular_file(loadPath)) return LoadMethod::PatchFile;
            loadPath = std::string(Const::LuaConst::luaDzRootDir).append(relPath);
            if (KwolFileUtil::Exist(loadPath)) return LoadMethod::Dz;
        }
    }
    loadPath = relPath;
    return LoadMethod::None;
}

std::optional<std::string> LuaFileUtils::ReadRawFile(std::string_view fileName) const
{
    std::string path;
    const LoadMethod method = FindFile(fileName, path);
    return Read(method, path);
}

std::optional<std::string> LuaFileUtils::ReadFile(std::string_view fileName) const
{
    // The second pass exists for a plain patch: once that is dropped, the search can reach the
    // packaged script. Plain text in the second pass ends the loop with nothing.
    for (const bool mayBeReplaced : {true, false}) {
        std::string path;
        const LoadMethod method = FindFile(fileName, path);
        const auto stored = Read(method, path);
        // Scripts of the debug folder are plain by design, so they are returned before the
        // deciphering.
        if (!stored || method == LoadMethod::CodeFile) return stored;

        auto plain = Core::CoreDll::DeserializeLua(*stored, Const::GameConst::GetAESLuaKey(), Const::GameConst::GetAESLuaIV());
        if (!plain) GameLog::Error("script {0} can't be deciphered: it is damaged, or the keys are wrong", path);
        // Output equal to the input shows that the text was never enciphered. A failed deciphering
        // also returns here, with nothing and without a second pass.
        if (!plain || *plain != *stored) return plain;
        // Plain text is refused: anyone who can write to the data folder, or holds the update site, could run anything.
        GameLog::Error("script {0} is not enciphered and is left out", path);
        // The patch has to go before the next pass, or `FindFile` would return it again. Its path
        // is passed on without the root folder of the patches.
        if (mayBeReplaced) DropPatched(Replace(path, Const::GameConst::AssetsExtraPatchRootDir(), ""));
    }
    return {};
}

// Meant for after a read that gave nothing: a file that can still be found is reported as
// undecipherable, otherwise each pattern adds a line with the path it led to.
std::string LuaFileUtils::FindFileError(std::string_view fileName) const
{
    if (fileName.starts_with('/')) return std::string(fileName);
    if (std::string path; FindFile(fileName, path) != LoadMethod::None) return "\n\tfile '" + path + "' can't be deciphered";
    std::string text;
    for (const std::string& pattern : searchPaths) text += "\n\tno file '" + Replace(pattern, "?", WithoutEnding(fileName)) + "'";
    return text;
}

void LuaFileUtils::Dispose()
{
    searchPaths.clear();
    for (const auto& [name, bundle] : zipMap) {
        // Bundles are unloaded while the map still holds its references; an entry may be null.
        if (bundle) bundle->Unload(true);
    }
    zipMap.clear();
}

void LuaFileUtils::Describe(TypeBuilder<LuaFileUtils>& t)
{
    t.Name("LuaRuntime.LuaFileUtils").Base<Shared>();
    t.Property("Instance", &LuaFileUtils::Instance, nullptr);
    t.Method("ReadFile", &LuaFileUtils::ReadFile);
    t.Method("ReadRawFile", &LuaFileUtils::ReadRawFile);
}

static const Registered<LuaFileUtils> registered;

}
