/*
 * Takes a cutscene from its bundle to a player with its environment and references, and takes it
 * all down again. Loading makes a playing copy of the timeline, `InitLuaStub` connects it to the
 * scripts, and both preparations share `CommonInitFlow` before they create the assets at once or
 * as they arrive. `PresetLinks` keeps writing `links` into the tracks and clips, because these are
 * shared with other playbacks. `Dispose` returns what was borrowed before it unloads the assets
 * that hold it.
 */
#include "cutscene/cutscene_initializer.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "character/model/model_view.h"
#include "core/game_log.h"
#include "core/string_util.h"
#include "cutscene/cutscene_lua_stub.h"
#include "cutscene/cutscene_manager.h"
#include "cutscene/cutscene_player.h"
#include "cutscene/environment_handle.h"
#include "cutscene/references/asset_factory.h"
#include "cutscene/references/async_asset_factory.h"
#include "cutscene/story_utils.h"
#include "cutscene/tracks/event_tracks.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/scenes.h"
#include "host/ui/canvas.h"
#include "host/ui/canvas_scaler.h"
#include "host/ui/events/raycaster.h"
#include "render/postprocess/post_process_profile.h"
#include "resources/resources_manager.h"
#include "script/lua_message.h"
#include "script/lua_table.h"

namespace Draxen::Timeline
{

using StoryTelling::EnvironmentHandle;

namespace
{

constexpr char CANVAS_NAME[] = "STORY_CANVAS";
constexpr char DEFAULT_CUTSCENE_NAME[] = "DefaultSplash";
constexpr int NoSession = Manager::LoadSessionKey::InvalidKey;

// Empty while there is no main player or no model for it. `LoadCutscene` then skips its second
// name, and `CommonInitFlow` uses 0.
std::optional<int> MainPlayerPhysique()
{
    const auto me = AppFacade::me();
    return me && me->modelView ? std::optional(me->modelView->physiqueId) : std::nullopt;
}

Held<EnvironmentHandle::UserInterfaceSet> CreateUISet()
{
    GameObject& object = StoryTelling::Utils::CreateRect(CANVAS_NAME, nullptr).gameObject();
    object.layer = LayerDefine::LAYER_UI;
    Scenes::KeepAcrossLoads(&object);
    const auto ui = Make<EnvironmentHandle::UserInterfaceSet>(object.AddComponent<Canvas>());
    ui->canvas->SetRenderMode(CanvasMode::Overlay);

    const auto scaler = object.AddComponent<CanvasScaler>();
    scaler->uiScaleMode = ScaleMode::WithScreenSize;
    scaler->screenMatchMode = ScreenMatch::WidthOrHeight;
    scaler->matchWidthOrHeight = 1;
    // Takes the size from the set itself, so the canvas and the code that reads `width` and
    // `height` agree.
    scaler->referenceResolution = {static_cast<float>(ui->width), static_cast<float>(ui->height)};
    scaler->Apply();
    object.AddComponent<Raycaster>();
    return ui;
}

/// A profiler sample that also ends when its step throws.
class Sample
{
public:
    explicit Sample(const char* name)
    {
        if (isOn) SampleUtil::BeginSample(name);
    }
    ~Sample()
    {
        if (isOn) SampleUtil::EndSample();
    }

private:
    // Read once per sample, so begin and end stay paired even when sampling is switched in
    // between.
    const bool isOn = SampleUtil::SampleOn();
};

}

std::string CutsceneInitializer::GetDataPath(std::string_view name)
{
    return Format("Cutscene/Timeline/{0}", name);
}

std::string CutsceneInitializer::GetTimelineDataPath(std::string_view name)
{
    // "Intro" gives "Assets/Res/Cutscene/Timeline/Intro/Intro_data.asset".
    return Format("Assets/Res/Cutscene/Timeline/{0}/{0}_data.asset", name);
}

std::string CutsceneInitializer::GetTimelinePath(std::string_view name)
{
    return Format("Assets/Res/Cutscene/Timeline/{0}/{0}.playable", name);
}

// ---- Loading

Held<CutsceneLuaStub> CutsceneInitializer::LoadCutscene(std::string_view name)
{
    if (!TryLoadData(name)) {
        // `TryLoadData` falls back to the default cutscene by itself, so this name is tried only
        // when the default bundle is missing too. "Wedding" with physique 3 becomes "Wedding3".
        if (const auto physique = MainPlayerPhysique()) TryLoadData(Format("{0}{1}", name, *physique));
    }
    // Success above only means that a bundle was found or that there is no resource manager; the
    // assets themselves may still be null.
    if (!IsDataValid()) return nullptr;

    const auto stub = Make<CutsceneLuaStub>();
    stub->initializer = this;
    isInTimelineCamera = true;
    return stub;
}

bool CutsceneInitializer::TryLoadData(std::string_view name)
{
    if (const auto resources = AppFacade::resManager) {
        if (!resources->IsBundleExists(GetDataPath(name))) {
            GameLog::DevError("{0} 脚本动画资源不存在", GetDataPath(name));
            // Replaces the name for the rest of the function, so the asset names below follow the
            // default as well.
            name = DEFAULT_CUTSCENE_NAME;
            if (!resources->IsBundleExists(GetDataPath(name))) return false;
        }
        refData = resources->LoadAsset<Data>(GetDataPath(name), Format("{0}_data", name), NoSession);
        srcTimeline = resources->LoadAsset<TimelineAsset>(GetDataPath(name), name, NoSession);
    }
    // The player and the added listener track use this copy, so the loaded timeline keeps its own
    // track list.
    if (srcTimeline) instTimeline = Instantiate(srcTimeline.Get());
    return true;
}

void CutsceneInitializer::InitLuaStub(CutsceneLuaStub* stub, Held<LuaTable> cmd)
{
    // Beyond this check `refData` and `srcTimeline` are used directly, so `LoadCutscene` must have
    // succeeded. `InitEnvironment` later reads `controlCamera` and `canvasOrder` from the stub,
    // which is why this comes before the preparation.
    if (!stub || !cmd) return;
    stub->lua = cmd;
    stub->functionKeys = refData->functionKeys;
    stub->duration = srcTimeline->duration();
    stub->controlCamera = refData->willAnimateCamera && refData->isCameraCutscene;
    stub->animateCamera = refData->willAnimateCamera;
    stub->canvasOrder = refData->canvasOrder;
    stub->controlWeather = static_cast<bool>(refData->weather);
    stub->controlPPS = static_cast<bool>(refData->pps);
    stub->updateCameraPosUseRolePos = refData->updateCameraPosUseRolePos;
    stub->Init();

    const Held<LuaTable> extraInfo = cmd->GetTable("extraInfo");
    links.cmdLua = stub->channel();
    links.trackBranchID = extraInfo ? extraInfo->Get("branchID", ITrackBranchID::NoBranch) : ITrackBranchID::NoBranch;
    links.cutsceneInitializer = this;
    // There is no environment yet; `CommonInitFlow` presets the links again once `env` is known.
    PresetLinks();
}

/// Runs before each graph is built: another playback of the same timeline may have linked its tracks to itself.
void CutsceneInitializer::PresetLinks()
{
    if (!instTimeline) return;
    const auto preset = [&](Object* asset) {
        // Copies the links by value, so a later change to `links` reaches the tracks only with the
        // next run. An empty asset fails the cast and is skipped.
        if (auto* linked = dynamic_cast<CutsceneLinks*>(asset)) *linked = links;
    };
    for (const Ref<TimelineTrack>& track : instTimeline->outputTracks()) {
        preset(track.Get());
        for (const Ref<TimelineClip>& clip : track->clips) {
            if (clip) preset(clip->asset.Get());
        }
    }
}

// ---- Preparing

void CutsceneInitializer::PrepareCutscene(CutsceneLuaStub* stub)
{
    // An existing player means that a preparation has already begun, so a second call does
    // nothing.
    if (!stub || player) return;
    const Sample whole("CutsceneInitializer.PrepareCutscene");
    try {
        if (!CommonInitFlow(*stub, false)) return;
        const Sample creation("CutsceneInitializer.CreateAsset");
        CreateAsset();
    } catch (const std::exception& error) {
        GameLog::DevError("脚本动画报错{0}", error.what());
    }
}

void CutsceneInitializer::PrepareCutsceneAsync(CutsceneLuaStub* stub, Callback<void()> callback)
{
    if (!stub) return;
    // Already prepared with nothing outstanding, so the callback runs at once.
    if (player && assetsToArrive == 0) return callback();
    // Queued before loading starts, so that assets which arrive immediately still find it. A
    // second call during loading only adds its callback and doesn't load again.
    onAllAssetPreloaded.push_back(std::move(callback));
    if (!player && CommonInitFlow(*stub, true)) CreateAssetAsync();
}

bool CutsceneInitializer::CommonInitFlow(CutsceneLuaStub& stub, bool async)
{
    // Asked before anything is built, since the scripts may call `Dispose` from here. The check
    // below then finds the data gone, and no factory or player is left behind.
    const bool useDynamicBone = LuaMessage::InvokeMsg<bool>(LuaMsgId::useDynamicBone);
    if (!IsDataValid()) return false;
    if (async)
        asyncFactory = Make<AsyncAssetFactory>();
    else
        factory = Make<AssetFactory>();
    anyFactory().cmdLua = stub.channel();
    anyFactory().useDynamicBone = useDynamicBone;

    InitPlayer();
    player->onTimelineEnd.Add(&stub, &CutsceneLuaStub::OnTimelineEnd);
    player->onTimelineDestroy.Add(&stub, &CutsceneLuaStub::OnTimelineDestroy);
    // A highlighted track of 1 or more wins over the player's physique: track 2 with physique 5
    // selects 2. Without either the group is 0.
    SelectPhysiqueGroup(stub.hightLightTrackID >= 1 ? stub.hightLightTrackID : MainPlayerPhysique().value_or(0));
    stub.player = player;

    // Needs the player from `InitPlayer`, as the environment is registered with its transform.
    InitEnvironment(stub);
    links.env = env;
    PresetLinks();
    CopyReferences();
    return true;
}

void CutsceneInitializer::InitPlayer()
{
    // Only reports the template; the preparation goes on without it.
    if (refData->serializeTemplate) GameLog::DevError("脚本动画已经不支持额外预制件");
    const Ref<GameObject> root = GameObject::Create(srcTimeline->name);
    Scenes::KeepAcrossLoads(root.Get());
    player = Make<CutscenePlayer>(root->AddComponent<TimelineDirector>());
    // The director calls back for each graph, so links left by another playback of the same
    // timeline are overwritten.
    player->director->onBuild = Call(this, &CutsceneInitializer::PresetLinks);
    player->SetPlayOnStart(false);
    player->SetPlayableAsset(instTimeline);
    listenerTrack = instTimeline->CreateTrack<EventTrack>("Listener");
    listenerTrack->listener = player;
    listenerTrack->CreateClip<EventClip>()->duration = 0.01;
}

void CutsceneInitializer::InitEnvironment(const CutsceneLuaStub& stub)
{
    Held<EnvironmentHandle::CameraSet> camera;
    // Stays null when the cutscene doesn't control the camera. The other sets are always made,
    // even when the data has no weather or post-processing profile.
    if (stub.controlCamera) camera = Make<EnvironmentHandle::CameraSet>(Manager::CameraManager::worldCamera());
    const auto ui = CreateUISet();
    ui->canvas->sortingOrder = stub.canvasOrder;
    const auto weather = Make<EnvironmentHandle::WeatherSet>(refData.Get());
    const auto pps = Make<EnvironmentHandle::PostProcessingSet>(refData->pps.Get());
    env = EnvironmentHandle::Register(player->transform().Get(), camera, ui, weather, pps);
}

Ref<TimelineDirector> CutsceneInitializer::director() const
{
    // Null before the preparation and after `Dispose`.
    return player ? player->director : nullptr;
}

// ---- Releasing

void CutsceneInitializer::Dispose()
{
    isInTimelineCamera = true;
    // Waiting callbacks are dropped, not called, so whoever waits for the preparation hears
    // nothing after a disposal.
    onAllAssetPreloaded.clear();
    player = nullptr;
    if (asyncFactory) asyncFactory->ClearTask();
    // The map is emptied before anything is given back, so a second `Dispose` can't return a node
    // twice. Guests go home before the cutscene's own objects are unloaded.
    for (auto& [node, loan] : std::exchange(guests, {})) loan.GiveBack();
    UnloadRefAssets();
    // These are fields of tracks and clips, so they are restored while the timeline is still
    // loaded; otherwise the next playback would start with this one's changes.
    for (Loan<AssetField>& adjustment : std::exchange(adjustments, {})) adjustment.GiveBack();

    if (instTimeline && listenerTrack) instTimeline->DeleteTrack(listenerTrack.Get());
    // Cleared at once though destroyed later, so `IsDataValid` is false from here on.
    DestroyLater(std::exchange(instTimeline, nullptr).Get());
    if (const auto resources = AppFacade::resManager) {
        // Uses the same key as the loads in `TryLoadData`.
        resources->UnloadAsset(refData, NoSession);
        resources->UnloadAsset(srcTimeline, NoSession);
    }
    refData = nullptr;
    srcTimeline = nullptr;
    EnvironmentHandle::UnRegister(std::exchange(env, nullptr));
}

Ref<CutsceneInitializer> InitializerOf(const ICutsceneInitializer& caller)
{
    // The caller's own link comes first, so that a track of one cutscene doesn't reach the
    // initializer of another that is current.
    if (caller.cutsceneInitializer) return caller.cutsceneInitializer;
    const auto cutscene = AppFacade::cutsceneManager ? AppFacade::cutsceneManager->currentCutscene() : nullptr;
    return cutscene ? cutscene->initializer.Get() : nullptr;
}

}
