#pragma once

#include "app/base_manager.h"
#include "cutscene/names.h"

#include <optional>

namespace Draxen::Manager
{

enum class CutsceneState : int { None = 0, Preload = 1, Playing = 4, Ending = 8 };

/// Keeps the loaded cutscenes. While one has the camera, the name plates and the levels of detail are in their cutscene modes.
class CutsceneManager : public DZ::Core::BaseManager
{
public:
    using Cutscene = Held<Timeline::CutsceneLuaStub>;

    CutsceneState state = CutsceneState::None;  // for other rooms; nothing here sets it

    void CommonUpdate() override;
    void Destroy() override;

    Cutscene LoadCutscene(std::string_view name, Held<LuaTable> cmd);  // null when nothing loads
    void DestroyCutscene(Cutscene cutscene);

    // In the order of loading. "Preset" are those that control the camera.
    Cutscene currentCutscene() const { return cutsceneList.empty() ? nullptr : cutsceneList.back(); }
    Cutscene currentPresetCutscene() const { return presetList.empty() ? nullptr : presetList.back(); }
    std::vector<Cutscene> GetAllCutscene() const { return cutsceneList; }
    std::vector<Cutscene> GetAllPresetCutscene() const { return presetList; }
    Cutscene FindCutscene(std::string_view name) const;
    int playingCount() const { return static_cast<int>(cutsceneList.size()); }
    int controlCameraCount() const { return static_cast<int>(presetList.size()); }
    bool IsPlaying() const { return playingCount() > 0; }
    bool IsControlCamera() const { return controlCameraCount() > 0; }
    bool IsAnimateCamera() const { return !animateCameraList.empty(); }
    bool CheckPlayingValid() const;  // all are prepared, and none has failed

    Ref<GameObject> WarmCutsceneTemplate(std::string_view assetPath);
    void UnloadCutsceneTemplate(Ref<GameObject> source);
    std::optional<std::string> GetRequireSceneName(std::string_view cutsceneName);

    static void Describe(TypeBuilder<CutsceneManager>& t);

private:
    void InitEnvironment();
    void UnsetEnvironment();

    std::vector<Cutscene> cutsceneList, presetList, animateCameraList;
};

}
