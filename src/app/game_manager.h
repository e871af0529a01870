#pragma once

#include "app/base_manager.h"
#include "host/scene/routine.h"

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

namespace Draxen::Manager
{

/// The scripts' switches, the player's session, the screen, and what the client reports home.
class GameManager : public DZ::Core::BaseMonoManager
{
public:
    // ---- switches and numbers of `GameConfig`: the scripts own them, the client remembers what it asked for
    bool GetGameConfig(int key);
    float GetFGameConfig(int key);
    void UpdateGameConfig(int key, bool value);
    void UpdateFGameConfig(int key, float value);
    void ClearGameConfig();

    // ---- session
    inline static int currentSceneId = 1;  // 1 until the scripts report another
    inline static bool isLoginQueueWaiting = false;

    void ResetInputIdleTime();                                       // the player has just done something
    double GetIdleTimeInterval() const { return idleTimeInterval; }  // seconds
    /// Tells when the player has been away for that many seconds, and when the player is back.
    void OpenAutoWhisperAFK(float autoAFKTime, Callback<void(bool isAway)> onChangeAfkState);
    void CloseAutoWhisperAFk();
    void RegisterPlayerInfo(std::string_view rolename, std::string_view username, std::string_view gbId, std::string_view ezk,
                            std::string_view servername, int serverID);
    void UpdateLoginQueue(bool waiting) { isLoginQueueWaiting = waiting; }
    static bool WantsToQuitEvent();  // false: the player is asked first, or has to wait

    static double GameTime();                                    // of the server, in seconds
    static std::string ServerDateTime(std::string_view format);  // at UTC+8

    // ---- scenes. The scripts tell when they come and go.
    inline static std::string currentSceneName;  // of the active scene, after the last one was entered

    void OnEnterScene(std::string_view sceneName);
    void OnLeaveScene(std::string_view sceneName);
    void OnAdditiveSceneEnter(std::string_view) {}
    void OnAdditiveSceneLeave(std::string_view) {}
    void OnAdditiveSceneChangeFinish();
    void OnSceneChanged() {}
    void ForceStopStream();
    void SetLightmapShaderParam();
    void RotateToPortrait(bool portrait);

    // ---- for the developers
    void ShowColliderInScene(bool show);  // boxes and balls below objects tagged "Collider", as green meshes
    void ShowMeshRender(Transform& node, bool show);
    void StopDynamicFunction();  // freezes the animations and particles of all scenes

    // ---- device
    bool supportsGyroscope() const;
    bool CheckDeviceCompatiblity() const;
    void SetDevelopConsoleVisible(bool visible);
    // Messages of the phone: "true" when another application has taken the sound.
    void SystemAudioSessionCallBack(std::string_view msg);
    void OtherAppAudioSessionCallBack(std::string_view msg) {}

    // ---- screen
    inline static int originScreenWidth = 0, originScreenHeight = 0;  // pixels

    int screenScale() const { return screenScale_; }  // percent
    void SetScreenScale(int scale);
    void SetNoBorderWindow();
    void SetBorderWindow();

    // ---- files of the scripts
    void SaveText(const std::string& filePath, std::string_view content);                 // an empty text writes nothing
    std::string LoadText(const std::string& filePath);                                    // empty for a missing file
    std::optional<std::vector<std::string>> ListAllFiles(const std::string& folderPath);  // none for a missing folder
    void SavePlayerPrefs();

    // ---- records for the developers, uploaded in the background
    static bool CanUpload();           // this build has a service for them
    void TryUploadAssetCollectFile();  // what earlier runs left behind
    void TryUploadAssetResLevelCollectFile();
    void UploadAssetCollectFile(const std::vector<std::string>& files);
    void UploadAssetResLevelCollectFile(const std::vector<std::string>& files) { UploadAssetCollectFile(files); }
    void UploadAssetCollectFileFromLua(const std::string& filePath) { UploadAssetCollectFile({filePath}); }
    /// From any thread. False when the end of the process has cut it off: then it is to be sent at the next start.
    static bool UploadAssetCollectFileToServer(const std::string& fileName, const std::string& filePath);

    bool isInnerNet = false;  // inside the developers' own network
    void CheckInnerNetPermission();

    void Destroy() override;
    void CommonUpdate() override;

    static void Describe(TypeBuilder<GameManager>& t);

protected:
    void Awake() override;
    void FixedUpdate() override;
    void OnApplicationPause(bool paused) override;
    void OnDestroy() override;

private:
    static void DescribeScenes(TypeBuilder<GameManager>& t);

    static constexpr int PHYSICS_SYNC_FRAMES = 2;
    static constexpr float CHARGE_REFRESH_INTERVAL = 3;  // seconds

    void UpdateInputTime();
    void NotifyBatteryCharging();
    Routine CheckWhisperAfkState(Callback<void(bool)> onChangeAfkState);
    void InitScreenScale();
    Routine CheckInnerNetPermissionImpl();

    std::unordered_map<int, bool> serverConfig;
    std::unordered_map<int, float> serverFConfig;

    std::vector<Ref<MeshRenderer>> shownColliders;  // which else nobody sees
    int physicsSyncFrameCount = 0;
    int screenScale_ = 0;
    bool lastChargeStatus = false;

    // in seconds of real time
    double lastInputTime = 0, idleTimeInterval = 0;
    double lastChargeRefreshTime = 0, lastResumeTime = 0;
    float autoAFKTime = 300;
    RoutineRef whisperAfkChecker;
};

}
