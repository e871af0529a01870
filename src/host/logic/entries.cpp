#include "host/logic/entries.h"

#include "host/logic/client_world.h"
#include "host/logic/script_codec.h"

// The C interface of `clientworld`. Texts are UTF-8 and valid during the call only, booleans are 32-bit numbers.

using namespace host;

namespace
{

ClientWorld& World()
{
    return ClientWorld::Get();
}

void* Copied(const std::optional<std::string>& bytes, int32_t* length)
{
    if (!bytes) return nullptr;
    *length = static_cast<int32_t>(bytes->size());
    void* const copy = std::malloc(bytes->size() + 1);  // never none, even for no bytes
    return std::memcpy(copy, bytes->data(), bytes->size());
}

}

extern "C" {

// ---- callbacks

void regActivate(void (*callback)(uint32_t))
{
    World().hooks.activate = callback;
}

void regLogicControl(void (*callback)(int32_t))
{
    World().hooks.logicControl = callback;
}

void regShowSkillArea(decltype(ClientHooks::showSkillArea) callback)
{
    World().hooks.showSkillArea = callback;
}

void regGetPlayerLogicY(int32_t (*callback)())
{
    World().hooks.playerLogicY = callback;
}

void setGetIpCallback(void (*callback)(const char*, const char*))
{
    World().hooks.addresses = callback;
}

void setReadFileContentCallback(void* callback)
{
    World().hooks.readFile = reinterpret_cast<decltype(ClientHooks::readFile)>(callback);
}

void setFreeFileByteCallback(void* callback)
{
    World().hooks.freeFile = reinterpret_cast<decltype(ClientHooks::freeFile)>(callback);
}

void setFileExistCallback(void* callback)
{
    World().hooks.fileExists = reinterpret_cast<decltype(ClientHooks::fileExists)>(callback);
}

void regUserLogPrinter(int32_t (*printer)(LogicLogLevel, const char*))
{
    World().hooks.printLine = printer;
}

// ---- paths and scripts

void addSearchPath(const char* path)
{
    World().settings.searchPaths.emplace_back(path);
}

void enalbeExternalLuaScript(int32_t enable)
{
    World().settings.externalScripts = enable;
}

int32_t setDebugFilePath(const char* path)
{
    World().settings.scriptDebugPath = path;
    return true;
}

int32_t setPatchFilePath(const char* path)
{
    World().settings.scriptPatchPath = path;
    return true;
}

int32_t setDefaultFilePath(const char* path)
{
    World().settings.scriptDefaultPath = path;
    return true;
}

int32_t setAssetsDebugFilePath(const char* path)
{
    World().settings.assetsDebugPath = path;
    return true;
}

int32_t setAssetsPatchFilePath(const char* path)
{
    World().settings.assetsPatchPath = path;
    return true;
}

int32_t setAssetsDefaultFilePath(const char* path)
{
    World().settings.assetsDefaultPath = path;
    return true;
}

void setEnablePatchDecrypt(int32_t enable)
{
    World().settings.decrypt = enable;
}

void setPatchDecryptKeyIV(const char* key, const char* iv)
{
    World().settings.scriptKey = key;
    World().settings.scriptIv = iv;
}

void setEnablePatchDecompress(int32_t enable)
{
    World().settings.decompress = enable;
}

void* compressAndEncrypt(int32_t* outLen, const void* buf, int32_t len, const char* key, const char* iv)
{
    return Copied(ScriptCodec::Pack({static_cast<const char*>(buf), static_cast<size_t>(len)}, key, iv), outLen);
}

void* decryptAndDecompress(int32_t* outLen, const void* buf, int32_t len, const char* key, const char* iv)
{
    return Copied(ScriptCodec::Unpack({static_cast<const char*>(buf), static_cast<size_t>(len)}, key, iv), outLen);
}

void freeCEBuffer(void* buf)
{
    std::free(buf);
}

// ---- life

int32_t coreInit(lua_State* L, const char* userPath, const char* scriptPath)
{
    return World().Start(L);
}

void coreReady()
{
    World().scriptsReady = true;
}

void coreRun()
{
    World().Run();
}

void coreExit()
{
    World().Stop();
}

void setRSAKey(const char* key)
{
    World().settings.protocolKey = key;
}

int32_t getIp()
{
    return World().AskAddresses();
}

uint64_t coreGetServerTime()
{
    return World().ServerTime();
}

void setInfLoopTimeout(uint32_t timeout) {}
void setLuaCallTimeout(uint32_t timeout) {}

// ---- log

void logOpenEx(const char* userPath, int32_t onlyLogToStd, int32_t (*printer)(LogicLogLevel, const char*))
{
    World().hooks.printLine = printer;
}

void logEx(LogicLogLevel level, const char* line)
{
    World().Log(level, line);
}

void coreSetLogEnable(int32_t enable)
{
    World().logEnabled = enable;
}

void coreSetLogLevel(LogicLogLevel level)
{
    World().logLevel = level;
}
}

void* host::FindEntry(const char* name)
{
#define ENTRY(name) {#name, reinterpret_cast<void*>(&name)}
    static const std::pair<std::string_view, void*> entries[] = {
        ENTRY(regActivate),
        ENTRY(regLogicControl),
        ENTRY(regShowSkillArea),
        ENTRY(regGetPlayerLogicY),
        ENTRY(setGetIpCallback),
        ENTRY(setReadFileContentCallback),
        ENTRY(setFreeFileByteCallback),
        ENTRY(setFileExistCallback),
        ENTRY(regUserLogPrinter),

        ENTRY(addSearchPath),
        ENTRY(enalbeExternalLuaScript),
        ENTRY(setDebugFilePath),
        ENTRY(setPatchFilePath),
        ENTRY(setDefaultFilePath),
        ENTRY(setAssetsDebugFilePath),
        ENTRY(setAssetsPatchFilePath),
        ENTRY(setAssetsDefaultFilePath),
        ENTRY(setEnablePatchDecrypt),
        ENTRY(setPatchDecryptKeyIV),
        ENTRY(setEnablePatchDecompress),
        ENTRY(compressAndEncrypt),
        ENTRY(decryptAndDecompress),
        ENTRY(freeCEBuffer),

        ENTRY(coreInit),
        ENTRY(coreReady),
        ENTRY(coreRun),
        ENTRY(coreExit),
        ENTRY(setRSAKey),
        ENTRY(getIp),
        ENTRY(coreGetServerTime),
        ENTRY(setInfLoopTimeout),
        ENTRY(setLuaCallTimeout),

        ENTRY(logOpenEx),
        ENTRY(logEx),
        ENTRY(coreSetLogEnable),
        ENTRY(coreSetLogLevel),
    };
#undef ENTRY
    for (const auto& [known, function] : entries) {
        if (known == name) return function;
    }
    return nullptr;
}
