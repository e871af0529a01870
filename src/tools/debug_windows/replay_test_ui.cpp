/*
 * Runs a test window for replays with three pages: start, recording and playing. The replay work
 * itself is done by callbacks that outside code sets on the window. Buttons call an action and
 * raise a check flag; Poll later asks whether the request has been met, then lowers the flag and
 * changes the state that OnGui picks the page from. The callbacks are called without a check, so
 * they have to be set before the window is polled or used.
 */
#include "tools/debug_windows/replay_test_ui.h"

#include "app/app_facade.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "script/lua_table.h"
#include "tools/hidden_window.h"

namespace Draxen::Replay
{

namespace
{

/// A row of elements, for as long as this lives.
struct Row {
    Row() { DebugGui::BeginRow(); }
    // Ends the row on an early return as well, such as the one after the close button.
    ~Row() { DebugGui::EndRow(); }
};

std::string TextField(std::string_view label, std::string text)
{
    DebugGui::Label(label);
    return DebugGui::TextField(std::move(text));
}

int NumberField(std::string_view label, int number)
{
    // Text that ParseInt rejects gives the old number back, so a bad edit doesn't reach the
    // caller.
    return ParseInt(TextField(label, ToText(number))).value_or(number);
}

std::string TextOf(const Value& key)
{
    // Keys of a Lua table may be numbers or text, and both kinds of number are printed by way of a
    // double.
    if (key.kind == Kind::Integer || key.kind == Kind::Number) return ToText(key.As<double>());
    return std::string(key.AsText());
}

}

Ref<ReplayTestUI> ReplayTestUI::ToggleTestReplayUI()
{
    // While the window exists, another call returns the same one and doesn't close it. The parent
    // is set just once, at creation, and only if there is a player then.
    if (!inst) {
        inst = CreateHiddenWindow<ReplayTestUI>("ReplayTestUI");
        if (const auto me = AppFacade::me()) inst->transform().SetParent(me->positionAgent.Get());
    }
    return inst;
}

void ReplayTestUI::DestroyTestReplayUI()
{
    if (inst) DestroyNow(&inst->gameObject());
}

void ReplayTestUI::Update()
{
    // Unscaled time keeps the polling going when the game's time is slowed or stopped. What
    // exceeds the 0.2 seconds is dropped, so a frame of 0.5 seconds leads to one poll, not two.
    accTime += Time::unscaledDeltaTime;
    if (accTime < 0.2f) return;
    accTime = 0;
    Poll();
}

void ReplayTestUI::Poll()
{
    // Availability is updated even without a player. The flags below stay raised in that case, and
    // are looked at again once there is one.
    canShowCurUI = queryReplayStage(Available);
    if (!AppFacade::me()) return;
    // The tags are asked for only while a refresh is pending. A null table leaves the flag raised,
    // so the next poll tries again and the old list stays on show.
    if (const Held<LuaTable> tags = checkGetReplayInfo ? tryGetLocalRecordReplayTags() : nullptr) {
        tagList.clear();
        for (const auto& [tag, value] : tags->ToDictTable()) tagList.emplace_back(tag.AsText());
        checkGetReplayInfo = false;
        showTagList = true;
    }
    if (checkRequestRecording && queryReplayStage(Recording)) {
        checkRequestRecording = false;
        isRecording = true;
    }
    if (checkLoadingReplay && queryReplayStage(Loaded)) {
        checkLoadingReplay = false;
        inPlayUI = true;
    }
}

void ReplayTestUI::OnGui()
{
    if (!canShowCurUI) return;
    // The playing page has a place of its own, while the other two share one. `place` is a
    // reference, so the result of a drag goes back into the right field.
    Rect& place = inPlayUI ? playRect : windowRect;
    const auto draw = inPlayUI     ? &ReplayTestUI::DrawPlayWindow
                      : inRecordUI ? &ReplayTestUI::DrawRecordWindow
                                   : &ReplayTestUI::DrawSceneWindow;
    place = DebugGui::Window(DebugGui::NewPassiveId(), place, Call(this, draw));
}

// ---- the start page

void ReplayTestUI::DrawSceneWindow(int)
{
    {
        const Row row;
        DebugGui::Label("录像功能测试");
        if (DebugGui::Button("录制")) {
            // Without a player or a table the previous scene list stays, but the recording page
            // opens all the same.
            if (const Held<LuaTable> scenes = AppFacade::me() ? queryEnableReplayScene() : nullptr) {
                enableSceneList.clear();
                for (const auto& [scene, value] : scenes->ToDictTable()) enableSceneList.push_back(TextOf(scene));
            }
            inRecordUI = true;
        }
        // The call destroys this window, so nothing after it may use the fields. Ending the row is
        // still fine, as Row keeps no reference to the window.
        if (DebugGui::Button("关闭", 80)) return DestroyTestReplayUI();
    }
    {
        const Row row;
        if (DebugGui::Button("刷新", 40)) {
            // The answer isn't read here: the flag makes Poll fetch the tags.
            actionGetAllReplayData();
            checkGetReplayInfo = true;
        }
        if (DebugGui::Button("展开/关闭列表", 100)) showTagList = !showTagList;
    }
    {
        const Row row;
        // The recording page edits the same field, so a recording just made can be played by its
        // name without typing it again.
        inputTag = TextField("录像名称", inputTag);
        if (DebugGui::Button("用Tag播放")) Load(inputTag);
    }
    if (showTagList) DrawTagList();
    DebugGui::DragWindow();
}

void ReplayTestUI::DrawTagList()
{
    scrollPos = DebugGui::BeginScroll(scrollPos);
    for (const std::string& tag : tagList) {
        const Row row;
        DebugGui::Label(tag);
        if (DebugGui::Button("播放")) Load(tag);
    }
    scrollPos = DebugGui::EndScroll(scrollPos);
}

void ReplayTestUI::Load(std::string tag)
{
    actionInitReplay(std::move(tag));
    // The page doesn't change yet. Poll opens the playing page once the stage is Loaded.
    checkLoadingReplay = true;
}

// ---- recording

void ReplayTestUI::DrawRecordWindow(int)
{
    {
        const Row row;
        // During a recording the fields are still drawn, but what is typed is thrown away, so they
        // keep showing the name and duration it was started with.
        const std::string tag = TextField("录像名称", inputTag);
        if (!isRecording) inputTag = tag;
    }
    {
        const Row row;
        const int duration = NumberField("持续时间（秒）", replayRecordDuration);
        if (!isRecording) replayRecordDuration = duration;
    }
    if (!isRecording) {
        // The button stands before the test for a player, so it is drawn even when there is none.
        // The page keeps this form until Poll sees that recording has begun.
        if (DebugGui::Button("开始录制") && AppFacade::me()) {
            actionStartRecord(inputTag, replayRecordDuration);
            checkRequestRecording = true;
        }
        if (DebugGui::Button("返回")) inRecordUI = false;
        DebugGui::Label("可录像场景列表", 100);
        scrollPos = DebugGui::BeginScroll(scrollPos);
        for (const std::string& scene : enableSceneList) DebugGui::Label(scene);
        scrollPos = DebugGui::EndScroll(scrollPos);
    } else if (DebugGui::Button("停止录制")) {
        actionEndSpaceRecord();
        // Stopping doesn't wait for a stage: the window goes straight back to the start page.
        inRecordUI = isRecording = false;
    }
    DebugGui::DragWindow();
}

// ---- playing

void ReplayTestUI::DrawPlayWindow(int)
{
    DrawPlayControls();
    DrawFollowControls();
    DrawProgress();
    if (DebugGui::Button("退出录像") && AppFacade::me()) {
        // Leaving also ends the following of a player, which would otherwise outlast the replay's
        // page.
        actionEndReplay();
        actionStopReplayFollowPlayer();
        inPlayUI = false;
    }
    DebugGui::DragWindow();
}

void ReplayTestUI::DrawPlayControls()
{
    static constexpr std::pair<std::string_view, float> speeds[] = {
        {"x0.25", 0.25f}, {"x0.5", 0.5f}, {"x1.0", 1}, {"x2.0", 2}, {"x4.0", 4}};
    {
        const Row row;
        for (const auto& [label, speed] : speeds) {
            // The assignment stores the speed for the label below and passes the same value on, so
            // "x0.5" sends 0.5.
            if (DebugGui::Button(label, 60)) actionScaleReplay(ratio = speed);
        }
        DebugGui::Label(Format("当前倍速:{0}", ratio));
    }
    const Row row;
    if (DebugGui::Button("播放", 80)) actionStartReplay();
    if (DebugGui::Button("暂停", 80)) actionPauseReplay();
    if (DebugGui::Button("重播", 80)) actionRestartReplay();
}

void ReplayTestUI::DrawFollowControls()
{
    {
        const Row row;
        followEntityId = NumberField("跟随EntityId", followEntityId);
        // Typing an id or picking a name below just sets the number. Following starts with this
        // button.
        if (DebugGui::Button("开始跟随", 80)) actionStartReplayFollowPlayer(followEntityId);
        if (DebugGui::Button("取消跟随", 80)) actionStopReplayFollowPlayer();
    }
    const Row row;
    if (DebugGui::Button("刷新跟随列表", 120)) ReadFollowList();
    for (const auto& [id, entityName] : followMapInfo) {
        if (DebugGui::Button(entityName, 80)) followEntityId = id;
    }
}

void ReplayTestUI::ReadFollowList()
{
    const Held<LuaTable> entities = getReplayCanFollowPlayerInfo();
    // A failed read keeps the old list; it is cleared only when there is a new table to fill it
    // from.
    if (!entities) return;
    followMapInfo.Clear();
    for (const auto& [key, value] : entities->ToDictTable()) {
        // Each entry should be a table with the id at 1 and the name at 2. Entries of another kind
        // are skipped, and a missing id becomes 0.
        if (const auto entity = value.OrDefault<Held<LuaTable>>()) followMapInfo.Set(entity->Get(1, 0), TextOf((*entity)[2]));
    }
}

void ReplayTestUI::DrawProgress()
{
    const Held<LuaTable> frames = AppFacade::me() ? getReplayFrameInfo() : nullptr;
    // Entries that are missing count as 0, and so do all four without a player or a table.
    const auto entry = [&](int index) { return frames ? frames->Get(index, 0.0f) : 0; };
    const float curFrame = entry(1), startFrame = entry(2), endFrame = entry(3), dataFrame = entry(4);
    {
        const Row row;
        DebugGui::Label("进度", 40);
        // The result is ignored, so this slider just displays the progress and can't be dragged.
        DebugGui::Slider(curFrame, startFrame, endFrame, 160);
    }
    const Row row;
    DebugGui::Label("调整", 40);
    const float wanted = std::trunc(DebugGui::Slider(static_cast<float>(targetFrame), startFrame, endFrame, 160));
    // A slider that differs from the stored frame has been moved. From 100, a drag to 250.7 is cut
    // to 250, and with data up to 400 it seeks there. At 450 it doesn't seek, and the slider
    // returns to the current frame. Left alone, it follows the current frame.
    const bool seeks = Mathx::ToInt(wanted) != targetFrame && wanted < dataFrame;
    targetFrame = Mathx::ToInt(seeks ? wanted : curFrame);
    if (seeks) actionSeekReplay(targetFrame);
}

void ReplayTestUI::Describe(TypeBuilder<ReplayTestUI>& t)
{
    t.Name("Draxen.Replay.ReplayTestUI").Base<Component>();
    t.Method("ToggleTestReplayUI", &ToggleTestReplayUI);
    // ToggleTestReplayUI returns the window, and its caller can then set the callbacks through
    // these names. A new callback needs an entry here to be reachable that way.
    t.Field<Access::Write>("queryReplayStage", &ReplayTestUI::queryReplayStage);
    t.Field<Access::Write>("getReplayCanFollowPlayerInfo", &ReplayTestUI::getReplayCanFollowPlayerInfo);
    t.Field<Access::Write>("getReplayFrameInfo", &ReplayTestUI::getReplayFrameInfo);
    t.Field<Access::Write>("queryEnableReplayScene", &ReplayTestUI::queryEnableReplayScene);
    t.Field<Access::Write>("tryGetLocalRecordReplayTags", &ReplayTestUI::tryGetLocalRecordReplayTags);
    t.Field<Access::Write>("actionStartRecord", &ReplayTestUI::actionStartRecord);
    t.Field<Access::Write>("actionInitReplay", &ReplayTestUI::actionInitReplay);
    t.Field<Access::Write>("actionSeekReplay", &ReplayTestUI::actionSeekReplay);
    t.Field<Access::Write>("actionScaleReplay", &ReplayTestUI::actionScaleReplay);
    t.Field<Access::Write>("actionStartReplayFollowPlayer", &ReplayTestUI::actionStartReplayFollowPlayer);
    t.Field<Access::Write>("actionStartReplay", &ReplayTestUI::actionStartReplay);
    t.Field<Access::Write>("actionPauseReplay", &ReplayTestUI::actionPauseReplay);
    t.Field<Access::Write>("actionRestartReplay", &ReplayTestUI::actionRestartReplay);
    t.Field<Access::Write>("actionEndReplay", &ReplayTestUI::actionEndReplay);
    t.Field<Access::Write>("actionStopReplayFollowPlayer", &ReplayTestUI::actionStopReplayFollowPlayer);
    t.Field<Access::Write>("actionGetAllReplayData", &ReplayTestUI::actionGetAllReplayData);
    t.Field<Access::Write>("actionEndSpaceRecord", &ReplayTestUI::actionEndSpaceRecord);
}

static const Registered<ReplayTestUI> registered;

}
