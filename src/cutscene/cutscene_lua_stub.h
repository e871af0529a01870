#pragma once

#include "cutscene/cutscene_links.h"
#include "entities/names.h"

namespace Draxen::Timeline
{

/// A loaded cutscene as the scripts see it, and its way back to them. After `Dispose` it does nothing.
class CutsceneLuaStub : public Shared
{
public:
    Held<LuaTable> lua;           // the commands
    Held<CutscenePlayer> player;  // from the preparation on
    Held<CutsceneInitializer> initializer;
    std::vector<std::string> functionKeys;
    double duration = 0;
    bool controlWeather = false, controlCamera = false, controlPPS = false, animateCamera = false;
    int hightLightTrackID = -1;  // from 1 on, the physique whose tracks play in place of the main player's
    int canvasOrder = 0;
    bool updateCameraPosUseRolePos = false;
    std::string name;  // as the scripts set it

    // ---- Playing
    void Preload();
    void AsyncPreload(Callback<void()> callback);
    void Play() { PlayByTime(0); }
    void PlayByTime(float startTime);
    void StepTo(double time);
    void Evaluate(double time);
    void Pause();
    void Stop();
    void SetSpeed(float speed);
    void RebuildPlayer();
    bool IsEnd() const;
    int GetTick() const;  // the low 32 bits of the local time
    Ref<Transform> cutsceneRoot() const;

    // ---- Adjustments
    bool SetDynamicRef(std::string_view key, Object* object);
    void DefineCutsceneLocation(Vector3 location, float yaw);
    void SwitchCanvasRenderMode(bool onUICamera);
    void CatchChangedNpc(Game::ModelView* modelView, Animator* animator);
    void ShowCutsceneGroup(std::string_view groupName);
    void HideCutsceneGroups(const std::vector<std::string>& groupNames);
    void SetCutsceneTopLogoName(const std::vector<std::string>& names, const std::vector<Color>& colors);

    // ---- For the manager, the loader and the tracks
    void Init();  // announces the function keys
    void Dispose();
    void UpdateDurationToUI();
    void UpdateAssetTime();
    void OnTimelineEnd();
    void OnTimelineDestroy();
    Value CmdLua(std::string_view funcName, std::span<const Value> args);  // at most five arguments
    Timeline::CmdLua channel() { return Timeline::CmdLua(Call(this, &CutsceneLuaStub::CmdLua)); }

    static void Describe(TypeBuilder<CutsceneLuaStub>& t);
};

}
