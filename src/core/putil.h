#pragma once

#include "core/kernel_library.h"
#include "host/maths/values.h"
#include "host/object/object.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace host
{
struct Value;
}

namespace LuaCSMemory
{
class LuaArrAccess;
}

namespace Draxen
{
class LuaTable;
}

namespace Draxen::Utility
{

/// Services of the platform and the application for the client and its scripts.
class PUtil : public KernelLibrary
{
public:
    static constexpr int KILO_BYTES = 1024, MEGA_BYTES = 1048576;

    // ---- folders and files
    static const std::string& persistentDataPath();
    static const std::string& streamingAssetsPath();
    static const std::string& temporaryCachePath();
    static const std::string& STREAMINGASSET_ROOT() { return streamingAssetsPath(); }  // what came with the application
    static std::string SANDBOX_ROOT();                                                 // downloaded copies of it

    /// The downloaded copy when there is one, else the file of the application.
    static std::string AssetsExtraPath(const std::string& path, bool& inSandBox);
    static std::string GetFilePath(const std::string& absPath);
    static std::string GetLuaRootPath();
    static bool CheckFileExists(const std::string& filePath);
    static void DeleteFile(const std::string& filePath);
    static bool CheckDirectoryExists(const std::string& dirPath);
    static void CreateDirectory(const std::string& dirPath);
    static std::optional<std::string> GetParentDirectory(const std::string& filePath);  // none for a root

    // ---- application
    static inline bool isGameShutdown = false;  // it has been asked to quit
    static inline bool RebootFlag = false;      // and is to start again

    static std::string GetPlatformName();
    static void QuitGame();
    static void RebootGame(int delayMS);  // the delay is fixed where the application ends
    static bool IsDebugBuild();
    static void ClearMemory();
    static void ClearGfxCache() {}  // the host caches nothing on a device
    static void UpdateLogLevel(bool enableLogBelowError);
    static void EnablePhysicsSimulation(bool enabled);
    static std::string GetCallStackInfo(int skipFrames, int frameIndex);  // 0: the innermost that is left
    static void SetResizableWindowAndApply(bool) {}
    static void PauseGame(bool) {}
    static void MakeCrash(int) {}
    static Value GetCommandLineArgs();  // none on a phone

    // ---- data
    static std::string FormatByteSize(int64_t bytes);
    static std::string BytesCompress(std::string_view bytes);  // a zlib stream
    static std::string UnCompressBytes(std::string_view compressed);
    static void LoadPatchFromLuaHotfix(std::string_view patch);  // gzip; throws unless it is the developers' own

    static inline Held<LuaCSMemory::LuaArrAccess> luaArrAccess;  // through which scripts hand over lists
    static void SetCommonArrAccess(Held<LuaCSMemory::LuaArrAccess> access);
    static void LogCombatInfo(std::string_view message, bool active);  // into the client log's files on fights

    // ---- messages to the developers
    static void SendChirpa(std::string_view receiver, std::string_view msg);  // receivers joined by "|"
    static void SendHttpRequest(std::string_view url);
    static void SendSkillNameErrors(const LuaTable& errors, const LuaTable& npcIds, std::string_view chirpa);

    // ---- scene objects, in one call for the scripts. Angles are degrees; no transform is none to turn.
    static Ref<Transform> FindByName(Transform& parent, std::string_view name);  // itself first, then below
    static void GetChildrenDict(Transform& parent, std::unordered_map<std::string, Ref<Transform>>& dict);
    static bool IsAssetObjectNull(const Ref<Object>& obj);  // components and data assets never are
    static bool UsePlayable(int playableMode) { return playableMode != 1; }
    static Ref<Transform> GetStaticVehicle(float x, float y, float z);

    static void SetTransPosAndRot(Transform* trans, float x, float y, float z, float yaw);
    static void SetTransRot(Transform* trans, float yaw);
    static void SetTransRotXYZ(Transform* trans, float x, float y, float z);
    static Quaternion EulerToQuaternion(float x, float y, float z);
    static Vector3 QuaternionToEuler(const Quaternion& q);
    static Quaternion QuaternionAddAngle(const Quaternion& q, Vector3 angle);

    static bool RaycastCheck(Vector3 posA, Vector3 posB);  // something blocks the way between them
    static Ref<GameObject> RaycastCheckAndGetGo(Vector3 posA, Vector3 posB, int singleLayer);
    static Bounds GetMeshColliderBound(GameObject& go);  // of its first collider; empty without one
    /// Four places of the interface, from the canvas's middle: the collider's box, `offset` wider, at the object's height.
    static std::array<Vector2, 4> GetMeshColliderBoundInUIPos(GameObject& go, float offset);

    static bool InVisualField(Vector3 point, const Camera* camera);
    static void SetMainCameraOrthographic(bool isOrthographic);

    static Ref<Component> AddComponent(GameObject& object, std::string_view componentType);
    static Ref<GameObject> CreatePrimitiveGameObject(int type);

    static void SetSelectOutline(GameObject& obj, bool isSelect);
    static void SetSelectOutlineColor(GameObject& obj, const Color& color);
    static void SetSelectOutlineWidth(GameObject& obj, float width);
    static void SetSelectOutlineGroup(GameObject& obj, int groupID);
    static void SetCrossFadeEffect(GameObject& go, bool isEnable, int mask, const Vector4& value);

    // The darkened world: for the blind, with the brightness that is left, and for cutscenes, with the darkness.
    static void EnableGlobalDarkWorld(bool active, bool affectMainPlayer);
    static void ChangeGlobalDarkWorldValue(float value);
    static void EnableGlobalDarkWorldTimeline(bool active);
    static void ChangeGlobalDarkWorldValueTimeline(float value);

    static void Describe(TypeBuilder<PUtil>& t);

private:
    static void DescribeScene(TypeBuilder<PUtil>& t);
};

}
