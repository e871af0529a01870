#pragma once

#include "core/containers/ordered_map.h"
#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/callback.h"
#include "host/scene/component.h"

#include <string>
#include <vector>

namespace Draxen
{
class LuaTable;
}

namespace Draxen::Replay
{

/// A window for trying out the scripts' recording and replay of scenes. It only calls what the scripts hand it.
class ReplayTestUI : public Component
{
public:
    enum Stage { Loaded = 1, Recording, Available };

    Callback<bool(int stage)> queryReplayStage;
    Callback<Held<LuaTable>()> getReplayCanFollowPlayerInfo;  // each value is {id, name}
    Callback<Held<LuaTable>()> getReplayFrameInfo;            // {current, first, last, last that has arrived}
    Callback<Held<LuaTable>()> queryEnableReplayScene;        // as keys
    Callback<Held<LuaTable>()> tryGetLocalRecordReplayTags;   // as keys; nil until they are known
    Callback<void(std::string tag, int seconds)> actionStartRecord;
    Callback<void(std::string tag)> actionInitReplay;
    Callback<void(int frame)> actionSeekReplay;
    Callback<void(float speed)> actionScaleReplay;
    Callback<void(int entityId)> actionStartReplayFollowPlayer;
    Callback<void()> actionStartReplay, actionPauseReplay, actionRestartReplay, actionEndReplay;
    Callback<void()> actionStopReplayFollowPlayer, actionGetAllReplayData, actionEndSpaceRecord;

    /// Opens the window if there is none; no call closes it. It goes away with the main player.
    static Ref<ReplayTestUI> ToggleTestReplayUI();
    static void DestroyTestReplayUI();

    static void Describe(TypeBuilder<ReplayTestUI>& t);

protected:
    void Update() override;
    void OnGui() override;

private:
    void Poll();
    void Load(std::string tag);
    void DrawSceneWindow(int id), DrawRecordWindow(int id), DrawPlayWindow(int id);
    void DrawTagList(), DrawPlayControls(), DrawFollowControls(), DrawProgress();
    void ReadFollowList();

    inline static Ref<ReplayTestUI> inst;

    Rect windowRect{50, 50, 400, 300}, playRect{50, 50, 400, 150};
    Vector2 scrollPos;
    bool canShowCurUI = false, inPlayUI = false, inRecordUI = false, isRecording = false, showTagList = false;
    bool checkLoadingReplay = false, checkGetReplayInfo = false, checkRequestRecording = false;  // what it waits for
    float accTime = 0;                                                                           // since the last poll

    std::string inputTag;
    int replayRecordDuration = 7200;  // seconds
    std::vector<std::string> tagList, enableSceneList;
    int targetFrame = 0;
    float ratio = 1;
    int followEntityId = 0;
    OrderedMap<int, std::string> followMapInfo;
};

}
