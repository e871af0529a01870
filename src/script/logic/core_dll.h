/*
 * Lists the functions that the client calls in the native logic library, each as a static entry
 * object that looks up its address on the first call and converts the arguments on every call.
 * Control also runs the other way: function pointers handed over through the registering entries
 * are called back while one of the client's own calls is running. Script bytes take a path of
 * their own, in which both directions share one signature and one helper. The entries and the kept
 * transfer buffer are static, so the whole process shares them.
 */
#pragma once

#include "app/const/scripts.h"
#include "core/text.h"
#include "script/logic/native_entry.h"

struct lua_State;

namespace Draxen::Core
{

// The underlying type is fixed to 32 bits so that a level crosses to the library unchanged. The
// values count up from 0, so eLogDebug crosses as 0 and eLogImportant as 5, above eLogFatal.
enum class CLogType : int32_t { eLogDebug, eLogInfo, eLogWarning, eLogError, eLogFatal, eLogImportant };

// What the library calls back, always on the main thread and from inside a call of the client.
using DelegateRegActivate = void (*)(uint32_t logicFrame);
using DelegateRegLogicControl = void (*)(int32_t control);
using DelegateRegShowSkillArea = void (*)(int32_t bulletId, int32_t type, int32_t xzDir, int32_t yDir, float arg0, float arg1,
                                          float arg2, float arg3, float arg4, float arg5, float arg6, float arg7, float arg8);
using DelegateGetPlayerLogicY = int32_t (*)();
using DelegateOnGetIp = void (*)(const char* ipv4, const char* ipv6);
using DelegateUserLogPrinter = int32_t (*)(CLogType level, const char* content);  // true: handled
using DelegateReadFileByteCallback = void* (*)(const char* filename, int32_t* size);

/// The way into the native logic library.
class CoreDll
{
public:
    static constexpr const char* CLIENT_WORLD = Const::DllConst::CLIENT_WORLD_FILE_NAME;
    // 512 * 1024 bytes. A transfer of 500000 bytes fits the kept block, one of 600000 doesn't.
    static constexpr int32_t CommonBufferSize = 524288;

    // ---- callbacks
    static inline NativeEntry<void(DelegateRegActivate)> RegActivate{"regActivate"};
    // The library gets a bare function pointer without a context argument, so only static or free
    // functions can be registered here, and they have to find their state through statics.
    static inline NativeEntry<void(DelegateRegLogicControl)> RegLogicControl{"regLogicControl"};
    static inline NativeEntry<void(DelegateRegShowSkillArea)> RegShowSkillArea{"regShowSkillArea"};
    static inline NativeEntry<void(DelegateGetPlayerLogicY)> RegGetPlayerLogicY{"regGetPlayerLogicY"};
    static inline NativeEntry<void(DelegateOnGetIp)> SetGetIpCallback{"setGetIpCallback"};
    // Taken as an untyped pointer, so the compiler doesn't check the signature; the caller has to
    // cast a function of the right shape. Reader and release function belong together: whatever
    // the one allocates, the other must be able to free.
    static inline NativeEntry<void(void* function)> SetReadFileContentCallback{"setReadFileContentCallback"};
    static inline NativeEntry<void(void* function)> SetFreeFileByteCallback{"setFreeFileByteCallback"};
    static inline NativeEntry<void(void* function)> SetFileExistCallback{"setFileExistCallback"};
    static inline NativeEntry<void(DelegateUserLogPrinter)> RegUserLogPrinter{"regUserLogPrinter"};

    // ---- search paths and file system
    static inline NativeEntry<void(std::string_view path)> AddSearchPath{"addSearchPath"};
    static inline NativeEntry<void(bool enable)> EnalbeExternalLuaScript{"enalbeExternalLuaScript"};
    // Crosses back as a 32-bit integer, and any value other than 0 becomes true. The path is
    // copied into a zero-terminated string that lives only until the call returns.
    static inline NativeEntry<bool(std::string_view patchFilePath)> setDebugFilePath{"setDebugFilePath"};
    static inline NativeEntry<bool(std::string_view patchFilePath)> setPatchFilePath{"setPatchFilePath"};
    static inline NativeEntry<bool(std::string_view patchFilePath)> setDefaultFilePath{"setDefaultFilePath"};
    static inline NativeEntry<bool(std::string_view patchFilePath)> setAssetsDebugFilePath{"setAssetsDebugFilePath"};
    static inline NativeEntry<bool(std::string_view patchFilePath)> setAssetsPatchFilePath{"setAssetsPatchFilePath"};
    static inline NativeEntry<bool(std::string_view patchFilePath)> setAssetsDefaultFilePath{"setAssetsDefaultFilePath"};
    static inline NativeEntry<void(bool enable)> setEnablePatchDecrypt{"setEnablePatchDecrypt"};
    // Both cross as zero-terminated text without a length, so a zero byte inside either would end
    // it early for a reader of C strings.
    static inline NativeEntry<void(std::string_view key, std::string_view iv)> setPatchDecryptKeyIV{"setPatchDecryptKeyIV"};
    static inline NativeEntry<void(bool enable)> setEnablePatchDecompress{"setEnablePatchDecompress"};

    // ---- life
    static inline NativeEntry<int32_t(lua_State* L, std::string_view userPath, std::string_view scriptPath)> CoreInit{"coreInit"};
    static inline NativeEntry<void()> CoreReady{"coreReady"};
    // Callbacks can arrive before this returns, so the state they read must be up to date
    // beforehand; `CoreManager::CommonUpdate` sets the tick time first for that reason.
    static inline NativeEntry<void()> CoreRun{"coreRun"};
    static inline NativeEntry<void()> CoreExit{"coreExit"};
    static inline NativeEntry<void(std::string_view key)> SetRSAKey{"setRSAKey"};
    // The result is only a flag. The addresses themselves arrive through the function given to
    // `SetGetIpCallback`, which therefore has to be registered before.
    static inline NativeEntry<bool()> GetIp{"getIp"};

    // ---- render blocks of actors
    static inline NativeEntry<bool(uint32_t entityId, void* renderDataPtr)> OnCreateActorRenderFinish{
        "onCreateActorRenderFinish"};
    static inline NativeEntry<bool(uint32_t entityId)> OnDestroyActorRenderFinish{"onDestroyActorRenderFinish"};

    // ---- log
    static inline NativeEntry<void(std::string_view userPath, bool onlyLogToStd, DelegateUserLogPrinter)> LogOpenEx{"logOpenEx"};
    static inline NativeEntry<void(CLogType eLevel, std::string_view szLog)> LogEx{"logEx"};
    // The look-up uses the quoted name, not the name of the member, so the two may differ as they
    // do here. Changing the quoted text breaks the first call, not the build.
    static inline NativeEntry<void(bool enable)> LogSetEnable{"coreSetLogEnable"};
    static inline NativeEntry<void(CLogType level)> LogSetLevel{"coreSetLogLevel"};

    // ---- time
    static inline NativeEntry<uint64_t()> ServerTime{"coreGetServerTime"};  // ms since 1970
    static inline NativeEntry<void(uint32_t timeout)> SetInfLoopTimeout{"setInfLoopTimeout"};
    static inline NativeEntry<void(uint32_t timeout)> SetLuaCallTimeout{"setLuaCallTimeout"};

    // ---- movement of the main player. Positions are voxel coordinates; a turn has 256 directions, -1 is none
    static inline NativeEntry<void(int32_t dir, int32_t yDir, int32_t dx, int32_t dy, int32_t dz, int32_t speed_factor,
                                   int32_t ignore_fly, int32_t useDst)>
        setPlayerJoystickDirAndDirectlyMove{"setPlayerJoystickDirAndDirectlyMove"};
    static inline NativeEntry<void(int32_t dir, int32_t frame)> PlayerGoDirection{"playerGoDirection"};
    static inline NativeEntry<void(int32_t x, int32_t y, int32_t z, int32_t dir)> SetPlayerWorldPos{"setPlayerWorldPos"};
    static inline NativeEntry<void(int32_t dx, int32_t dy, int32_t dz, int32_t speed_factor)> PlayerNavMove{"playerNavMove"};
    static inline NativeEntry<void(int32_t dx, int32_t dy, int32_t dz, int32_t speed_factor, int32_t ignore_fly)>
        PlayerDirectlyMove{"playerDirectlyMove"};
    // References cross as pointers to the caller's own variables, so the library writes straight
    // into them and nothing is copied back afterwards.
    static inline NativeEntry<void(int32_t& x, int32_t& y, int32_t& z, int32_t& dir)> GetPlayerWorldPos{"getPlayerWorldPos"};
    static inline NativeEntry<void(int32_t dir)> SetPlayerJoystickDir{"setPlayerJoystickDir"};

    // ---- script bytes
    using ScriptBytes =
        NativeEntry<void*(int32_t& outLen, const void* buf, int32_t len, std::string_view key, std::string_view iv)>;
    // The size of the result comes back in `outLen`, while `len` is the size of the input. The
    // input crosses as pointer and length, so unlike key and iv it may contain zero bytes.
    static inline ScriptBytes compressAndEncrypt{"compressAndEncrypt"};
    static inline ScriptBytes decryptAndDecompress{"decryptAndDecompress"};
    static inline NativeEntry<void(void* buf)> freeCEBuffer{"freeCEBuffer"};

    /// Script bytes as stored to plain ones; none when the library can't read them.
    static std::optional<std::string> DeserializeLua(std::string_view data, std::string_view key, std::string_view iv);
    static std::optional<std::string> SerializeLua(std::string_view data, std::string_view key, std::string_view iv);

    /// Up to `CommonBufferSize` bytes come from one block that is kept; it serves one transfer at a time.
    static void* GetBuffer(bool& useCommon, int32_t size);
    // `useCommon` must be the value that `GetBuffer` left for this very buffer, since it tells the
    // kept block from a separate one.
    static void ReturnBuffer(void* buffer, bool useCommon);

    /// One line with a tab between the items.
    static void Log(CLogType eLevel, std::initializer_list<host::TextValue> objs);

private:
    // The entry comes as a non-const reference because calling it stores the looked-up address in
    // it. As both directions have the same signature, either one can be passed as `step`.
    static std::optional<std::string> Transfer(ScriptBytes& step, std::string_view data, std::string_view key,
                                               std::string_view iv);

    // Null at first. All transfers share it, so a second one must not begin before the first has
    // given the block back.
    static inline void* commonBuffer = nullptr;
};

}
