/*
 * Photographs five outlined characters into one texture on a board's material and can sweep the
 * board from that picture to a newer one. CreateRenderTexture has to come first, since a capture
 * without a target does nothing. LateUpdate drives the rest: a pass gives each slot a turn of one
 * frame, and a slot that wasn't ready causes a new pass once it is. StartChanging runs the same
 * capture into a second texture and also draws a mask of the changed characters. When that picture
 * is complete, Sweep lowers a threshold to zero and swaps the two textures.
 */
#include "ui/avatar/capture/avatar_capture_run_time.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "character/lighting/character_light_controller.h"
#include "character/lighting/light_manager.h"
#include "character/model/model_view.h"
#include "core/engine/transform_ex.h"
#include "core/game_log.h"
#include "entities/records/model_info.h"
#include "entities/records/view_info_entity.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/light.h"
#include "host/render/quality_settings.h"
#include "host/render/renderer.h"
#include "host/scene/time.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"
#include "ui/avatar/avatar_helpers.h"
#include "ui/avatar/model_slot.h"
#include "ui/avatar/render_guards.h"
#include "ui/framework/ui_avatar_manager.h"

namespace Draxen::Game::AvatarCapture
{

using DZ::Utils::GameLog;

// These IDs select the column of the table below: 10004 gives column 0, 10005 column 1 and 10006
// column 2. ShowInSlot checks the range before it indexes.
static constexpr int FirstPhysique = 10004, PhysiqueCount = 3;
// One row per slot, one column per physique. Within a row only the height differs, so a character
// of another physique keeps his place in the group.
static constexpr Vector3 modelLocalPositions[AvatarCaptureRunTime::modelCount][PhysiqueCount] = {
    {{0.32f, 0.4f, -0.08f}, {0.32f, -0.1f, -0.08f}, {0.32f, 0, -0.08f}},
    {{0, 0.55f, -0.05f}, {0, -0.01f, -0.05f}, {0, 0.1f, -0.05f}},
    {{-0.31f, 0.44f, -0.03f}, {-0.31f, -0.11f, -0.03f}, {-0.31f, -0.01f, -0.03f}},
    {{0.19f, 0.09f, 0}, {0.19f, -0.43f, 0}, {0.19f, -0.39f, 0}},
    {{-0.17f, 0.06f, 0.02f}, {-0.17f, -0.47f, 0.02f}, {-0.17f, -0.33f, 0.02f}},
};

// The caller owns the new material; OnDestroy destroys the three that are made here.
static Ref<Material> CreateOutlineMaterial(float offset, const Color& color)
{
    const Ref<Material> material =
        New<Material>(AppFacade::resManager->GetShaderByName("Velmara Shaders/SceneProp/Outline").Get());
    material->SetFloat("_OutlineOffset"_id, offset);
    material->SetMainColor(color);
    return material;
}

/// A main light that shines on the stage's layer would spoil the picture.
static bool IsWorldLightOutOfTheWay()
{
    const Ref<Light> light = AppFacade::lightManager ? AppFacade::lightManager->target : nullptr;
    // The shift binds tighter than the &, so this tests the one bit of the stage's layer. Without
    // a main light the result is false, and RenderAvatars draws nothing until there is one.
    return light && !(light->cullingMask & 1 << LayerDefine::LAYER_UI_3D_MODEL);
}

// ---- The stage

void AvatarCaptureRunTime::Awake()
{
    modelRoot = &Manager::ResourcesManager::ResInstantiate(SharedAssets::LoadOnce(modelRootPrefab, modelRootPath))->transform();
    TransformEx::ResetValue(*modelRoot);
    const Transform& models = *modelRoot->Find("models");
    // The rest of the class relies on exactly five slots, both for the table of positions and for
    // the lists that callers pass in.
    if (models.childCount() != modelCount) throw std::out_of_range(Format("the capture stage needs {0} model slots", modelCount));
    for (Transform* const model : models.children()) slots.emplace_back(Make<AvatarCaptureUnit>()).unit->Init(*model);

    ui3DModelLight = modelRoot->gameObject().InChildren<Light>(true);
    ui3DModelLight->SetEnabled(false);
    sharedMaterial = gameObject().GetComponent<MeshRenderer>()->sharedMaterial();
    cam = modelRoot->Find("camera")->gameObject().GetComponent<Camera>();
    // Clearing only depth lets the renders of successive frames add up in one picture, with later
    // slots painted over earlier ones. Debug mode draws all five in one render and can clear the
    // colour as well.
    cam->clearFlags = debugMode ? CameraClear::SolidColor : CameraClear::Depth;
    cam->backgroundColor = {0, 0, 0, 0};
    // This stays empty if Awake throws at the slot count, and OnDestroy then has no index to give
    // back.
    modelRootIndex = AppFacade::uiAvatarManager->AssignModelRootIndex();
    modelRoot->SetPosition(AppFacade::uiAvatarManager->GenModelPosition(*modelRootIndex));
}

void AvatarCaptureRunTime::OnDestroy()
{
    for (const Slot& slot : slots) CloseModelSlot(slot.unit->modelView().Get());
    if (sharedMaterial && sharedMaterial->GetTexture("_MainTexDown"_id) == currentImage.Get()) {  // not another board's
        for (const char* name : {"_MainTexDown", "_MainTexUp", "_TransitionMaskTex"}) sharedMaterial->SetTexture(name, nullptr);
        sharedMaterial->DisableKeyword("_TRANSITION");
    }
    for (PooledTexture* texture : {&currentImage, &newImage, &depthRT, &maskRT}) texture->Release();
    DestroyNode(modelRoot);
    SharedAssets::Unload(std::exchange(modelRootPrefab, nullptr));
    if (modelRootIndex && AppFacade::uiAvatarManager) AppFacade::uiAvatarManager->RemoveModelRootIndex(*modelRootIndex);
    outlineCB = transitionMaskCB = nullptr;
    for (Ref<Material>* material : {&outlineMaterial, &maskWhite, &maskBlack}) DestroyOwned(*material);
}

void AvatarCaptureRunTime::CreateRenderTexture(int width, int height)
{
    currentImage = {{.width = width, .height = height, .format = RenderTextureFormat::ARGB32},
                    "AvatarCaptureRuntime ImageRT A {0}x{1}"};
    currentImage.Clear();
    // Ends a running change. It also moves currentTarget to the new texture before newImage, which
    // may have been the target, is released below.
    ShowCurrentImage();
    waitingForTransition = false;
    newImage.Release();
    maskRT.Release();
    FitTexture(*sharedMaterial, "_MainTexDown", currentImage.Get(), transform().worldScale().XY());
    // What a running capture had drawn so far went into a texture that is no longer the target, so
    // it starts over.
    if (avatarsRendering) StartRendering();
}

// ---- The characters

void AvatarCaptureRunTime::SetViewInfos(const std::vector<Held<Entites::ViewInfoEntity>>& records,
                                        const std::vector<bool>& useSilhouettes)
{
    if (records.size() != modelCount || useSilhouettes.size() != modelCount)
        return GameLog::Error("[AvatarCaptureRuntime] avatar capture input number of viewinfos or useSilhouettes invalid");
    for (size_t i = 0; i < records.size(); ++i) ShowInSlot(i, records[i], useSilhouettes[i]);
    viewInfos = records;
}

void AvatarCaptureRunTime::ChangeViewInfo(int index, Held<Entites::ViewInfoEntity> viewInfo, bool useSilhouette)
{
    if (index < 0 || index >= modelCount) return;
    const auto i = static_cast<size_t>(index);
    ShowInSlot(i, viewInfo, useSilhouette);
    // The list can be shorter than five if SetViewInfos hasn't filled it; the entries added here
    // are empty.
    viewInfos.resize(modelCount);
    viewInfos[i] = viewInfo;
    // StartChanging collects these marks, so several characters can be changed first and then
    // swept over together.
    slots[i].isChanged = true;
}

void AvatarCaptureRunTime::ShowInSlot(size_t index, const Held<Entites::ViewInfoEntity>& viewInfo, bool useSilhouette)
{
    AvatarCaptureUnit& unit = *slots.at(index).unit;
    unit.useSilhouette = useSilhouette;
    unit.Show(viewInfo, false);
    // For a null record Show leaves the old character in place, so the slot is neither awaited nor
    // moved.
    if (!viewInfo) return;
    slots[index].isAwaited = true;     // a capture that runs takes him anew
    destroyModelsInNextFrame = false;  // the last one must not take him with it
    const int physique = viewInfo->modelInfo ? viewInfo->modelInfo->physique : 0;
    // The character is already loading by now, so an unknown physique only means that the slot
    // keeps its former position.
    if (physique < FirstPhysique || physique >= FirstPhysique + PhysiqueCount)
        return GameLog::Error("[AvatarCaptureRuntime] invalid physique ID:{0}", physique);
    unit.model()->SetLocalPosition(modelLocalPositions[index][physique - FirstPhysique]);
}

std::vector<Ref<ModelView>> AvatarCaptureRunTime::GetModelViews() const
{
    std::vector<Ref<ModelView>> views;
    for (const Slot& slot : slots) views.push_back(slot.unit->modelView());
    return views;
}

Ref<ModelView> AvatarCaptureRunTime::GetModelView(int index) const
{
    return index >= 0 && index < std::ssize(slots) ? slots[static_cast<size_t>(index)].unit->modelView() : nullptr;
}

void AvatarCaptureRunTime::SetAllModelVisibility(bool visible)
{
    for (const Slot& slot : slots) slot.unit->modelView()->SetModelVisible(visible);
}

void AvatarCaptureRunTime::DestroyModels()
{
    for (const Slot& slot : slots) slot.unit->Destroy();
}

// ---- The capture

void AvatarCaptureRunTime::LateUpdate()
{
    // While another change waits, the models are kept, because that change will photograph them
    // again. Otherwise they go one frame after the capture ended, and this frame does nothing
    // else, so a running sweep pauses for it.
    if (!waitingForTransition && std::exchange(destroyModelsInNextFrame, false)) return DestroyModels();
    if (avatarsRendering) RenderAvatars();
    // The sweep must not begin before the new picture is complete, since it would uncover
    // characters that are still undrawn.
    if (needTransition && isTargetRTReady) inTransition = true;
    if (inTransition && sharedMaterial) Sweep();
}

void AvatarCaptureRunTime::StartRendering()
{
    // During a change currentTarget is the new image, so this repeats the capture there instead of
    // drawing over the picture on show.
    RenderAvatarsStart(currentTarget.Get());
}

void AvatarCaptureRunTime::RenderAvatarsStart(RenderTexture* target)
{
    if (!target) return;
    avatarsRendering = true;
    isTargetRTReady = false;
    destroyModelsInNextFrame = false;  // the end of the last capture must not take this one's characters
    depthRT = PooledTexture::Depth(target->width(), target->height(), 1, "AvatarCaptureRuntime DepthRT {0}x{1}");
    currentTarget = target;
    SetAllModelVisibility(true);
    BeginPass();
}

void AvatarCaptureRunTime::BeginPass()
{
    needRendering = true;
    showModelIndex = 0;
    for (Slot& slot : slots) slot.isAwaited = false;
    // A pass draws all slots again, and the camera doesn't clear colour between them, so the old
    // contents have to go here.
    currentTarget->Clear(Color::Clear);
}

void AvatarCaptureRunTime::RenderAvatars()
{
    if (!currentTarget || !cam) return;
    // One late character costs a whole new pass, because the slots must be painted in order. If
    // slot 2 missed its turn, the picture is cleared as soon as he is ready and slots 0 to 4 are
    // drawn again over five frames.
    if (!debugMode && std::ranges::any_of(slots, [](const Slot& slot) { return slot.isAwaited && slot.unit->isReady(); }))
        BeginPass();
    // This stands before the return below on purpose: a slot that missed its turn needs these
    // frames to become ready, even when no pass runs or the main light holds up drawing.
    for (const Slot& slot : slots) {
        if (!slot.unit->isReady() && slot.unit->isSkeletonReady) ++slot.unit->waitAnimFrameCount;
    }
    if (!IsWorldLightOutOfTheWay() || !needRendering) return;
    // The return leaves needRendering set, so everything is drawn again in the next frame and the
    // capture doesn't end.
    if (debugMode) {
        SetAllModelVisibility(true);
        return RenderSlots(slots);
    }

    Slot& turn = slots.at(showModelIndex);
    // A slot that isn't ready still uses up its turn; the mark brings the pass back for it later.
    turn.isAwaited = !turn.unit->isReady();
    if (!turn.isAwaited) {
        // The camera sees the whole stage, so the other four are hidden for this render.
        for (const Slot& slot : slots) slot.unit->modelView()->SetModelVisible(&slot == &turn);
        RenderSlots({&turn, 1});
    }
    if (++showModelIndex < slots.size()) return;
    SetAllModelVisibility(false);
    needRendering = false;
    // If a slot is still awaited, avatarsRendering stays true with needRendering false: nothing is
    // drawn, but the check at the top of this method goes on in each frame.
    if (std::ranges::none_of(slots, &Slot::isAwaited)) RenderAvatarsEnd();
}

void AvatarCaptureRunTime::RenderSlots(std::span<Slot> drawn)
{
    constexpr int MediumShadows = 1;
    // The outlines are drawn before the opaque geometry, so the characters are painted over them.
    constexpr CameraEvent Moment = CameraEvent::BeforeForwardOpaque;
    RecordOutlines(drawn);

    const auto projection = KeepValue(QualitySettings::shadowProjection);
    const auto resolution = KeepValue(QualitySettings::shadowResolution);
    // Runs on each way out. If the buffers stayed on the camera, the next render would add them a
    // second time. The mask buffer is removed here even when no change runs and it wasn't added.
    const Finally restore([this] {
        cam->RemoveCommandBuffer(Moment, outlineCB.Get());
        cam->RemoveCommandBuffer(Moment, transitionMaskCB.Get());
        CharacterLightController::instance().SetUIAvatarModeLight(nullptr, {}, true, true, false);
        if (ui3DModelLight) ui3DModelLight->SetEnabled(false);
    });

    ui3DModelLight->SetEnabled(true);
    CharacterLightController::instance().SetUIAvatarModeLight(ui3DModelLight.Get(), -cam->transform().forward(), true, true,
                                                              false);
    cam->customShadowEnabled = true;
    cam->customShadowCenter = modelRoot->position() + Vector3{0, 0.5f, 0};
    QualitySettings::shadowProjection = ShadowProjection::CloseFit;
    QualitySettings::shadowResolution = MediumShadows;

    cam->SetTargetBuffers(currentTarget->colorBuffer(), depthRT->depthBuffer());
    cam->AddCommandBuffer(Moment, outlineCB);
    if (needTransition) cam->AddCommandBuffer(Moment, transitionMaskCB);
    cam->Render();
}

void AvatarCaptureRunTime::RecordOutlines(std::span<Slot> drawn)
{
    if (!outlineCB) {
        outlineCB = Make<CommandBuffer>("Outline Command Buffer");
        transitionMaskCB = Make<CommandBuffer>("Transition Mask Command Buffer");
        outlineMaterial = CreateOutlineMaterial(outlineBorder, outlineColor);
        maskWhite = CreateOutlineMaterial(outlineBorder, {1, 1, 1, 1});
        maskBlack = CreateOutlineMaterial(outlineBorder, {0, 0, 0, 1});
    }
    // The commands are recorded anew for each render, since the drawn slots and their renderers
    // differ from one to the next.
    outlineCB->Clear();
    transitionMaskCB->Clear();
    if (needTransition) transitionMaskCB->SetRenderTarget(maskRT.Get());

    for (const Slot& slot : drawn) {
        slot.unit->RefreshRenderUnits();
        // Unchanged characters are drawn in black rather than left out. Where one of them stands
        // in front of a changed one, he thus takes those pixels back from the mask, as he does in
        // the picture.
        Material* const mask = (slot.isMasked ? maskWhite : maskBlack).Get();
        for (const AvatarCaptureUnit::RenderUnit& part : slot.unit->units) {
            outlineCB->DrawRenderer(part.renderer.Get(), outlineMaterial.Get(), part.submeshID, 0);
            if (needTransition) transitionMaskCB->DrawRenderer(part.renderer.Get(), mask, part.submeshID, 0);
        }
    }
}

void AvatarCaptureRunTime::RenderAvatarsEnd()
{
    avatarsRendering = false;
    isTargetRTReady = destroyModelsInNextFrame = true;
    depthRT.Release();
    for (Slot& slot : slots) slot.isMasked = false;
}

// ---- The change

void AvatarCaptureRunTime::StartChanging()
{
    // The request is only noted, and several of them during one sweep lead to a single further
    // change. Characters changed meanwhile keep their isChanged mark until it starts.
    if (inTransition) {
        waitingForTransition = true;
        return;
    }
    if (!currentImage) return;
    // Taking over the description gives both images the same size and format, so they can trade
    // places after the sweep.
    if (!newImage) newImage = {currentImage->description, "AvatarCaptureRuntime ImageRT B {0}x{1}"};
    if (!maskRT) {
        maskRT = {{.width = newImage->width(), .height = newImage->height(), .format = RenderTextureFormat::R8},
                  "AvatarCaptureRuntime MaskRT {0}x{1}"};
        maskRT.Clear();
    }

    SetThreshold(1);
    sharedMaterial->EnableKeyword("_TRANSITION");
    sharedMaterial->SetTexture("_MainTexUp"_id, newImage.Get());
    sharedMaterial->SetTexture("_MainTexDown"_id, currentImage.Get());
    sharedMaterial->SetTexture("_TransitionMaskTex"_id, maskRT.Get());
    // The |= matters when a change is started again before its capture has ended: if slot 1 was
    // masked already and slot 3 is new, the sweep covers both.
    for (Slot& slot : slots) slot.isMasked |= std::exchange(slot.isChanged, false);
    needTransition = true;
    RenderAvatarsStart(newImage.Get());
}

void AvatarCaptureRunTime::SetThreshold(float threshold)
{
    currentYThreshold = threshold;
    sharedMaterial->SetFloat("_YThreshold"_id, threshold);
}

void AvatarCaptureRunTime::Sweep()
{
    // At the default speed of 0.3, a frame of 0.1 seconds lowers the threshold by 0.03, and the
    // way from 1 to 0 takes about 3.3 seconds.
    SetThreshold(currentYThreshold - transitionSpeed * Time::deltaTime);
    if (currentYThreshold > 0) return;

    std::swap(currentImage, newImage);
    // This has to come before StartChanging, which would see inTransition still set and merely
    // wait again.
    ShowCurrentImage();
    // A waiting change reuses newImage, which now holds the old picture, and the mask, so they are
    // released only if none waits.
    if (std::exchange(waitingForTransition, false)) return StartChanging();
    newImage.Release();
    maskRT.Release();
}

void AvatarCaptureRunTime::ShowCurrentImage()
{
    needTransition = inTransition = false;
    currentTarget = currentImage.Get();
    SetThreshold(1);
    sharedMaterial->SetTexture("_MainTexDown"_id, currentImage.Get());
    sharedMaterial->SetTexture("_TransitionMaskTex"_id, nullptr);
    sharedMaterial->DisableKeyword("_TRANSITION");
}

void AvatarCaptureRunTime::Describe(TypeBuilder<AvatarCaptureRunTime>& t)
{
    using Board = AvatarCaptureRunTime;
    t.Name("Draxen.Game.AvatarCapture.AvatarCaptureRunTime").Base<Component>();
    t.Saved<Access::None>("outlineBorder", &Board::outlineBorder);
    t.Saved<Access::None>("outlineColor", &Board::outlineColor);
    t.Saved<Access::None>("transitionSpeed", &Board::transitionSpeed);
    t.Field("debugMode", &Board::debugMode);
    t.Field("viewInfos", &Board::viewInfos);
    t.Method("CreateRenderTexture", &Board::CreateRenderTexture);
    t.Method("SetViewInfos", &Board::SetViewInfos);
    t.Method("StartRendering", &Board::StartRendering);
    t.Method("ChangeViewInfo", &Board::ChangeViewInfo);
    t.Method("StartChanging", &Board::StartChanging);
    t.Method("GetModelViews", &Board::GetModelViews);
    t.Method("GetModelView", &Board::GetModelView);
}

static const Registered<AvatarCaptureRunTime> registered;

}
