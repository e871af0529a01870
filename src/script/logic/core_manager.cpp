/*
 * Ties the native logic library to the client's life cycle. `Init` sets the file paths and opens
 * the log, `InitStart` registers the callbacks and starts the library on the scripts' virtual
 * machine, and `CommonUpdate` then runs it once per update. While it runs, the library calls back
 * into the static functions here, which count logic frames, move the frame clock and the actors,
 * and answer questions about the player. The counters are static, so callbacks without an object
 * can reach them.
 */
#include "script/logic/core_manager.h"

#include "app/app_facade.h"
#include "app/const/scripts.h"
#include "app/const/services.h"
#include "app/lua_manager.h"
#include "core/game_log.h"
#include "core/string_util.h"
#include "core/utils.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/assets/packed_files.h"
#include "host/device/host_paths.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "platform/device/sdk_device_info.h"
#include "resources/extra_config.h"
#include "script/logic/frame_interpolation.h"
#include "script/lua_file_utils.h"
#include "script/voxels/voxel_manager.h"
#include "script/voxels/voxel_runtime.h"

namespace Draxen::Core
{

namespace GameConst = Const::GameConst;
namespace LuaConst = Const::LuaConst;
using Entites::EntityMainPlayer;
using Utility::FrameInterpolation;

void CoreManager::Init()
{
    InitFileSystem();
    CoreDll::LogOpenEx(HostPaths::persistentDataPath() + "/", true, &ClientWorldLogHandler);
}

void CoreManager::InitStart()
{
    // A second call does nothing until `Destroy` clears the flag. The flag is set before the work,
    // so it also stays set when `RegisterCore` fails below.
    if (hasInit) return;
    hasInit = true;
    logicTickTime = worldLogicFrame = logicFrame = 0;

    // All callbacks are in place before `RegisterCore`, because the library may use them from
    // inside any call, the starting one included.
    CoreDll::RegActivate(&LogicActivate);
    CoreDll::RegLogicControl(&LogicControl);
    CoreDll::RegShowSkillArea(&ShowWarnArea);
    CoreDll::RegGetPlayerLogicY(&GetPlayerLogicY);
    CoreDll::SetGetIpCallback(&OnGetIp);
    CoreDll::LogSetLevel(CLogType::eLogDebug);
    FrameInterpolation::Init(LOGIC_FPS);

    InitFileSystem();
    // Reader and release function come from the same utility, so bytes are freed by the side that
    // allocated them. Both are set before the core starts and may want files.
    CoreDll::SetReadFileContentCallback(reinterpret_cast<void*>(KwolFileUtil::GetNativeReadAllBytesFunc()));
    CoreDll::SetFreeFileByteCallback(reinterpret_cast<void*>(KwolFileUtil::GetNativeBytesDeleteFunc()));
    if (AppFacade::luaManager->RegisterCore(userPath) == 0) GameLog::Error("CoreDll.coreInit fail");
}

void CoreManager::Destroy()
{
    GameLog::Debug("CoreManager exit");
    ExitCore();
    hasInit = false;
    LogicControl(false);  // a free walk may come next, and it moves the player itself
}

void CoreManager::CommonUpdate()
{
    // Has to precede `CoreRun`: `LogicActivate` leads to `FrameInterpolation`, which reads this
    // value as the arrival time of the frame. Set afterwards, it would time logic frames with the
    // previous update.
    logicTickTime = GetTickCount();
    CoreDll::CoreRun();
}

void CoreManager::InitFileSystem()
{
    InitLuaFileSystem();
    InitAssetsFileSystem();
}

void CoreManager::InitLuaFileSystem()
{
    EnalbeExternalLuaScript(false);
    // The debug folder is set only in debug mode; the patch and default paths below are set in
    // either case.
    if (LuaFileUtils::Instance().IsDebugMode) {
        CoreDll::setDebugFilePath(Load::ExtraConfigLoader::config().luaScriptFolder);
        AppFacade::luaManager->EnableUserOuterScript();
    }
    CoreDll::setEnablePatchDecrypt(true);
    CoreDll::setEnablePatchDecompress(true);
    CoreDll::setPatchDecryptKeyIV(GameConst::GetAESLuaKey(), GameConst::GetAESLuaIV());
    CoreDll::setPatchFilePath(LuaConst::luaPatchRootDir());
    CoreDll::setDefaultFilePath(LuaConst::luaDzRootDir);
}

void CoreManager::InitAssetsFileSystem()
{
    VoxelRuntime::VoxelRuntime::EnableExternalVoxel(false);
    CoreDll::setAssetsPatchFilePath(GameConst::AssetsExtraPatchRootDir());
    CoreDll::setAssetsDefaultFilePath(GameConst::AssetsExtraDzRootDir);
}

static int64_t ToTicks(double seconds)
{
    // Adding 0.6 before cutting off the fraction rounds up from .4 on: 0.0164 s gives 16.4 + 0.6
    // and so 17, while 0.0163 s gives 16.9 and so 16.
    return static_cast<int64_t>(seconds * 1000 + 0.6);
}

int64_t CoreManager::GetTickCount()
{
    return ToTicks(Time::realtimeSinceStartup());
}

int64_t CoreManager::GetRenderTickCount()
{
    return ToTicks(Time::time);
}

// ---- callbacks

void CoreManager::LogicActivate(uint32_t worldFrame)
{
    // Asked once and remembered, so that begin and end stay paired even if sampling is switched in
    // between.
    const bool isSampled = SampleUtil::SampleOn();
    if (isSampled) SampleUtil::BeginSample("CoreManager.LogicActivate");
    worldLogicFrame = worldFrame;
    // Counts the calls since `InitStart`, whereas `worldLogicFrame` takes the library's own
    // number; the two need not agree.
    ++logicFrame;
    FrameInterpolation::UpdateFrameInterval();
    AppFacade::entityManager->UpdateActorPosition();
    if (isSampled) SampleUtil::EndSample();
}

void CoreManager::LogicControl(int32_t control)
{
    EntityMainPlayer::SetLogicControlFlag(control);
}

int32_t CoreManager::GetPlayerLogicY()
{
    const Ref<EntityMainPlayer> me = AppFacade::me();
    // Without a main player the answer is 0, which the library can't tell from a player who really
    // stands at height 0.
    return me ? AppFacade::voxelManager->ChangeY2VoxelY(me->positionAgent->position().y) : 0;
}

void CoreManager::OnGetIp(const char* ipv4, const char* ipv6)
{
    SDK::SdkDeviceInfo::OnGetAddress(ipv4, ipv6);
}

int32_t CoreManager::ClientWorldLogHandler(CLogType level, const char* content)
{
    // Only warnings reach the client's log, yet every level is answered as handled. The content is
    // passed as an argument, not as the format, so braces in it are plain text.
    if (level == CLogType::eLogWarning) GameLog::Warn("{0}", content);
    return true;
}

void* CoreManager::ReadFileContentForC(const char* fileName, int32_t* size)
{
    const void* const content = DZ::Utils::Utils::ReadFileContentForC(fileName, size);
    // The extra byte makes the block at least one byte long, so an empty file still gives a
    // pointer distinct from the null of a failed read. That byte isn't set, so the content must be
    // used with `size` and not as a C string.
    return content ? std::memcpy(std::malloc(*size + size_t{1}), content, *size) : nullptr;
}

void CoreManager::Describe(TypeBuilder<CoreManager>& t)
{
    t.Name("Draxen.Core.CoreManager").Base<DZ::Core::BaseManager>();
    t.Constant("LOGIC_FPS", LOGIC_FPS);
    t.Constant("SECONDS_PER_FRAME", SECONDS_PER_FRAME);
    t.Field("logicTickTime", &logicTickTime);
    t.Field("worldLogicFrame", &worldLogicFrame);
    t.Field("logicFrame", &logicFrame);
    t.Method("GetTickCount", &GetTickCount);
    t.Method("GetRenderTickCount", &GetRenderTickCount);
    t.Method("GetWorldLogicFrame", &GetWorldLogicFrame);
    t.Method("EnalbeExternalLuaScript", &EnalbeExternalLuaScript);
    t.Method("SetRSAKey", &CoreManager::SetRSAKey);
    t.Method("GetIp", &CoreManager::GetIp);
}

static const Registered<CoreManager> registered;

}
