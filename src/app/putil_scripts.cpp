/*
 * The part of `PUtil` that serves the scripts and the running program: it frees memory, sets log
 * levels, formats sizes, loads patches and sends short messages over HTTP. `Describe` publishes
 * the class by name and lets `DescribeScene` add the scene helpers to the same builder, and a
 * static object registers the result.
 */
#include "app/app_facade.h"
#include "app/build_settings.h"
#include "app/const/scripts.h"
#include "app/lua_manager.h"
#include "core/engine/asset_bundle_ex.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/codecs/compression.h"
#include "host/codecs/crypto.h"
#include "host/net/http_fetch.h"
#include "host/object/describe.h"
#include "script/logic/core_dll.h"
#include "script/lua_arr_access.h"
#include "script/lua_table.h"
#include "tools/log/client_log.h"
#include "tools/tool_settings.h"
#include "update/code_patches.h"
#include "update/language.h"

namespace Draxen::Utility
{

std::string PUtil::GetLuaRootPath()
{
    return std::string(Const::LuaConst::luaResDir);
}

void PUtil::ClearMemory()
{
    // The scripts' garbage goes first, since assets that only it still refers to count as used
    // until then. Without a script manager just the assets are unloaded.
    if (AppFacade::luaManager) AppFacade::luaManager->DoGC();
    AssetBundleEx::UnloadUnusedAssets();
}

void PUtil::UpdateLogLevel(bool enableLogBelowError)
{
    GameLog::UpdateLogLevel(enableLogBelowError);
    Core::CoreDll::LogSetLevel(static_cast<Core::CLogType>(enableLogBelowError ? 0 : 3));
}

// Anything under `KILO_BYTES`, 0 included, shows as 1KB. Kilobytes are rounded up, so `KILO_BYTES`
// itself gives 1 and one byte more gives 2; from `MEGA_BYTES` on the quotient is a float and isn't
// rounded up.
std::string PUtil::FormatByteSize(int64_t bytes)
{
    if (bytes < KILO_BYTES) return "1KB";
    if (bytes >= MEGA_BYTES) return Format(Const::Language::DOWNLOAD_SIZE_M, static_cast<float>(bytes) / MEGA_BYTES);
    return Format(Const::Language::DOWNLOAD_SIZE_K, (bytes + KILO_BYTES - 1) / KILO_BYTES);
}

void PUtil::LoadPatchFromLuaHotfix(std::string_view patch)
{
    // The patch arrives as gzip data and has to be unpacked before it is loaded.
    Update::CodePatches::Load(Compression::FromGzip(patch));
}

void PUtil::SetCommonArrAccess(Held<LuaCSMemory::LuaArrAccess> access)
{
    luaArrAccess = std::move(access);
}

void PUtil::LogCombatInfo(std::string_view message, bool active)
{
    Game::ClientLog::Instance().SaveCombatLogToFile(message, active);
}

void PUtil::SendChirpa(std::string_view receiver, std::string_view msg)
{
    using ToolSettings::CHIRPA_URL;
    if (receiver.empty() || msg.empty() || CHIRPA_URL.empty()) return;
    // Encoded once for all receivers. Base64 can contain +, / and =, which have a meaning of their
    // own in a query, so the URL encoding has to follow it.
    const std::string text = DZ::Utils::Utils::UrlEncode(Crypto::ToBase64(msg));
    for (const std::string& id : Split(receiver, '|')) {
        // Empty parts are skipped: "a||b" makes two requests.
        if (!id.empty())
            SendHttpRequest(Format("{0}/sendchirpa?receiver={1}&msg={2}", std::string_view(CHIRPA_URL),
                                   DZ::Utils::Utils::UrlEncode(id), text));
    }
}

void PUtil::SendHttpRequest(std::string_view url)
{
    // The caller learns nothing of the answer.
    if (!url.empty()) Make<HttpFetch>(url)->Send();
}

void PUtil::SendSkillNameErrors(const LuaTable& errors, const LuaTable& npcIds, std::string_view chirpa)
{
    for (const LuaTable* table : {&errors, &npcIds}) {
        for (const Value& id : table->ToArray()) id.As<int>();  // a wrong one is the caller's error
    }
    // `SendChirpa` returns at once on an empty text, so the check of the ids is all that a call
    // does.
    SendChirpa(chirpa, "");  // the report has no text
}

void PUtil::Describe(TypeBuilder<PUtil>& t)
{
    t.Name("Draxen.Utility.PUtil");
    // Without a setter these two are read-only.
    t.Property("persistentDataPath", &PUtil::persistentDataPath, nullptr);
    t.Property("temporaryCachePath", &PUtil::temporaryCachePath, nullptr);
    t.Method("GetLuaRootPath", &PUtil::GetLuaRootPath);
    t.Method("ClearMemory", &PUtil::ClearMemory);
    t.Method("ClearGfxCache", &PUtil::ClearGfxCache);
    t.Method("SetResizableWindowAndApply", &PUtil::SetResizableWindowAndApply);
    t.Method("GetCommandLineArgs", &PUtil::GetCommandLineArgs);
    t.Method("QuitGame", &PUtil::QuitGame);
    t.Method("RebootGame", &PUtil::RebootGame);
    t.Method("UpdateLogLevel", &PUtil::UpdateLogLevel);
    t.Method("LogCombatInfo", &PUtil::LogCombatInfo);
    t.Method("LoadPatchFromLuaHotfix", &PUtil::LoadPatchFromLuaHotfix);
    t.Method("SetCommonArrAccess", &PUtil::SetCommonArrAccess);
    t.Method("EnablePhysicsSimulation", &PUtil::EnablePhysicsSimulation);
    t.Method("PauseGame", &PUtil::PauseGame);
    t.Method("SendSkillNameErrors", &PUtil::SendSkillNameErrors);
    t.Method("CheckFileExists", &PUtil::CheckFileExists);
    t.Method("DeleteFile", &PUtil::DeleteFile);
    t.Method("CheckDirectoryExists", &PUtil::CheckDirectoryExists);
    t.Method("CreateDirectory", &PUtil::CreateDirectory);
    t.Method("GetParentDirectory", &PUtil::GetParentDirectory);
    t.Method("IsDebugBuild", &PUtil::IsDebugBuild);
    t.Method("MakeCrash", &PUtil::MakeCrash);
    DescribeScene(t);
}

static const Registered<PUtil> registered;

}
