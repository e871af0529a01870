/*
 * Photographs up to three characters, each into its own texture, with one camera, one light and
 * one depth buffer shared by all portraits. SetViewInfos builds the stage on first use and loads
 * the characters, and StartRendering then queues each slot that holds one. LateUpdate works
 * through the queue from the front and destroys a character's models once his picture is taken.
 * Characters therefore have to be set before StartRendering, which passes over a slot whose
 * character is gone.
 */
#include "ui/avatar/capture/avatar_capture_guild_talent_show.h"

#include "app/app_facade.h"
#include "character/model/model_view.h"
#include "core/engine/transform_ex.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/light.h"
#include "render/quality/custom_detail_quality.h"
#include "render/quality/quality_manager.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"
#include "ui/avatar/avatar_helpers.h"
#include "ui/framework/ui_avatar_manager.h"

namespace Draxen::Game::AvatarCapture
{

// High applies when there is no quality manager. Each size keeps width to height at 1:2, so the
// level changes the sharpness but not the framing.
static Vector2Int PortraitSize()
{
    using enum Quality::GuildTalentShowSceneAvatarRTLevel;
    const auto quality = AppFacade::qualityManager;
    switch (quality ? quality->settings().resolutionScreen.guildTalentShowSceneAvatarRTLevel : High) {
        case Low: return {256, 512};
        case Middle: return {384, 768};
        default: return {512, 1024};
    }
}

void AvatarCaptureGuildTalentShow::Initialize()
{
    // The prefab doubles as the mark that the stage is built, because both Awake and SetViewInfos
    // come through here.
    if (rootPrefab) return;
    rtSize = PortraitSize();
    rootTransform = &Manager::ResourcesManager::ResInstantiate(SharedAssets::LoadOnce(rootPrefab, modelRootPath))->transform();
    TransformEx::ResetValue(*rootTransform);
    cam = rootTransform->Find("camera")->gameObject().GetComponent<Camera>();
    cam->clearFlags = CameraClear::SolidColor;
    ui3DModelLight = rootTransform->gameObject().InChildren<Light>(true);
    ui3DModelLight->SetEnabled(false);

    for (int i = 0; i < static_cast<int>(modelCount); ++i) {
        Transform& model = *rootTransform->Find(Format("models/model{0}", i + 1));
        modelRootIndice.push_back(AppFacade::uiAvatarManager->AssignModelRootIndex());
        model.SetPosition(AppFacade::uiAvatarManager->GenModelPosition(modelRootIndice.back()));
        AvatarCaptureObject& avatar = avatars.emplace_back(model, rtSize.x, rtSize.y);
        // Slot i is shown on children 2i and 2i + 1, so slot 2 takes children 4 and 5. With only
        // five children the bounds check drops child 5.
        for (const int child : {2 * i, 2 * i + 1}) {
            if (child < transform().childCount()) avatar.AddDisplayObject(transform().Child(child)->gameObject());
        }
    }
}

void AvatarCaptureGuildTalentShow::OnDestroy()
{
    for (AvatarCaptureObject& avatar : avatars) avatar.Destroy();
    for (const int index : modelRootIndice) {
        if (AppFacade::uiAvatarManager) AppFacade::uiAvatarManager->RemoveModelRootIndex(index);
    }
    DestroyNode(rootTransform);
    SharedAssets::Unload(std::exchange(rootPrefab, nullptr));
    depthRT.Release();
}

void AvatarCaptureGuildTalentShow::SetViewInfos(const std::vector<Held<Entites::ViewInfoEntity>>& viewInfos)
{
    Initialize();
    // This comes before viewInfoCount is stored, so the other loops may index avatars with
    // anything below that count.
    if (viewInfos.size() > avatars.size())
        throw std::out_of_range(Format("a talent show can't show {0} characters", viewInfos.size()));
    viewInfoCount = viewInfos.size();
    // With two records the third avatar is left as it was; as viewInfoCount is 2, it is neither
    // queued nor given an action.
    for (size_t i = 0; i < viewInfoCount; ++i) avatars[i].unit->Show(viewInfos[i], true);
}

void AvatarCaptureGuildTalentShow::PlayOuterAction(const std::optional<Names>& paths, const std::optional<Names>& actionNames)
{
    if (!paths || !actionNames) return;
    if (paths->size() != viewInfoCount || actionNames->size() != viewInfoCount)
        return DZ::Utils::GameLog::Error("Corvane才艺秀播放的动作数量跟ViewInfo数量不一致");
    // For a character still without an animator, the unit keeps the action until his skeleton is
    // loaded.
    for (size_t i = 0; i < viewInfoCount; ++i) avatars[i].unit->PlayOuterAction((*paths)[i], (*actionNames)[i], false, false);
}

std::vector<Ref<ModelView>> AvatarCaptureGuildTalentShow::GetModelViews() const
{
    std::vector<Ref<ModelView>> views;
    for (const AvatarCaptureObject& avatar : avatars) views.push_back(avatar.unit->modelView());
    return views;
}

void AvatarCaptureGuildTalentShow::StartRendering()
{
    renderTaskQueue.clear();
    depthRT.Release();
    for (size_t i = 0; i < viewInfoCount; ++i) {
        if (avatars[i].unit->isThere()) renderTaskQueue.push_back(i);  // the last queue may have taken his portrait
    }
    if (renderTaskQueue.empty()) return;
    depthRT = PooledTexture::Depth(rtSize.x, rtSize.y, 1, "AvatarCaptureObject DepthBuffer {0}x{1}");
    depthRT.Clear();
}

void AvatarCaptureGuildTalentShow::LateUpdate()
{
    if (renderTaskQueue.empty()) return;
    const AvatarCaptureObject& avatar = avatars[renderTaskQueue.front()];
    // The front of the queue holds up those behind it. The unit only compares its frame count, so
    // it has to be advanced here.
    if (!avatar.unit->isReady()) {
        ++avatar.unit->waitAnimFrameCount;
        return;
    }
    renderTaskQueue.pop_front();
    avatar.RenderOnce(*cam, *ui3DModelLight, *depthRT.Get());
    // The picture stays in the avatar's colour texture, so the models aren't needed after the
    // render.
    avatar.unit->modelView()->DestroyAllModel(true);
    if (renderTaskQueue.empty()) depthRT.Release();
}

void AvatarCaptureGuildTalentShow::Describe(TypeBuilder<AvatarCaptureGuildTalentShow>& t)
{
    using Show = AvatarCaptureGuildTalentShow;
    t.Name("Draxen.Game.AvatarCapture.AvatarCaptureGuildTalentShow").Base<Component>();
    t.Method("SetViewInfos", &Show::SetViewInfos);
    t.Method("PlayOuterAction", &Show::PlayOuterAction);
    t.Method("GetModelViews", &Show::GetModelViews);
    t.Method("StartRendering", &Show::StartRendering);
}

static const Registered<AvatarCaptureGuildTalentShow> registered;

}
