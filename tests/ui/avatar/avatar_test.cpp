/*
 * Drives avatars in panels through whole lives: opened, furnished, rendered, hidden, closed and
 * carried over a restart. The tests mostly compare two readings, such as a text of global render
 * state, a census, a free slot, the lent textures or a render count, so the order of reading,
 * acting and playing time is part of each check. Several act while loads are still pending, and
 * waiting earlier would remove the case they cover. One panel id is reused by many tests, and
 * closing takes effect over some played time.
 */
#include "camera/display/display_light_transfer.h"
#include "camera/display/display_prefab_light.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "effects/manager/effect_generator.h"
#include "host/render/device/recording_device.h"
#include "host/render/device_caps.h"
#include "host/render/light.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/quality_settings.h"
#include "host/render/renderer.h"
#include "host/ui/image.h"
#include "programs/client/census.h"
#include "render/postprocess/post_process_layer.h"
#include "render/quality/custom_detail_quality.h"
#include "render/quality/quality_manager.h"
#include "support/effect_description.h"
#include "ui/avatar/avatar_fixture.h"
#include "ui/avatar/avatar_stage.h"
#include "ui/avatar/ui_avatar_alpha_blender.h"
#include "ui/effects/panels/halo_array.h"
#include "ui/effects/panels/ui_godray_render.h"
#include "ui/framework/ui_manager.h"
#include "weather/layers/sky_components.h"
#include "weather/weather_system.h"

#include <random>
#include <set>

using namespace host;
using namespace Draxen;
using namespace Draxen::GUIs;
using Weather::WeatherSystem;

namespace
{

// Scenery serves as a prefab of lights in one test and as a static scene in others.
constexpr std::string_view Profile = "GUI/scenes/Glow.asset", Scenery = "GUI/prefabs/Notice.prefab";

/// Gives a panel what it shares with others. Some of it arrives when the panel may have closed.
constexpr std::string_view Furnish = R"(
    local manager = Draxen.AppFacade.uiManager
    local ITEM, BACKDROP, SMILE = "GUI/prefabs/BagCell.prefab", "GUI/images/portrait/backdrop.png", "GUI/atlas/expression_atlas/101000"
    function furnish(avatar, id)
        avatar.OnCameraMoving = function() end
        Draxen.Utility.UIUtil.GetAtlasSprite(id, "player", "minimap_atlas")
        for _, path in ipairs {ITEM, BACKDROP, SMILE} do manager:AddAssetRef(path, id) end
        manager:InstantiateItemAsync(ITEM, avatar.transform, function() end, true)
        manager:LoadTextureAsync("portrait", "backdrop", function() end)
        manager:GetAtlasSpriteAsync("expression_atlas", "101000", function() end)
        avatar:LoadStaticModelAsync("GUI/prefabs/Notice.prefab", function() end)
    end)";

/// What a render borrows from the world, and the blend states of all that stands on the stage.
std::string WorldState(const UIAvatar& avatar)
{
    // Everything goes into one text, so a single comparison covers it all and a failure prints the
    // value that differs.
    std::string state;
    for (const char* keyword : {"_SHOW_MODE", "UV_NOISE", "_UIMODEL"}) state += ToText(ShaderGlobals::IsKeywordEnabled(keyword));
    for (const char* name : {"CharacterShadowAdd", "_SoftShadowType", "_DarkCharacterScale", "_OutputAlpha",
                             "DRAXEN_CHARACTER_SOFT_SHADOW_SOFTNESS"})
        state += Format(" {0}={1}", name, ShaderGlobals::GetFloat(name));
    for (const char* name : {"_SSSLightDir", "_DarkWorldScale", "_CharacterLightColor", "_CharacterLightDir", "_HairLightDir"}) {
        const Vector4 v = ShaderGlobals::GetVector(name);
        state += Format(" {0}={1},{2},{3}", name, v.x, v.y, v.z);
    }
    state += Format(" {0} {1}", QualitySettings::shadowDistance, static_cast<int>(QualitySettings::shadowProjection));
    // Both lights are read unchecked, so an avatar must have set up the stage, with at least one
    // live light, before this is called.
    const Light& light = *AvatarStage::ui3DModelLight();
    state += Format(" {0} {1} {2} {3}", light.intensity, light.color.g, light.shadowBias, static_cast<int>(light.shadows));
    state += Format(" {0}", AvatarStage::lightTransfer().liveLights()[0]->shadowBias);
    state += Format(" {0} {1} {2}", ShaderGlobals::GetTexture("_EnvCubemapTexPBR").Id(),
                    WeatherSystem::instance().sky->GetLayer(), WeatherSystem::context().light->cullingMask);
    std::vector<Ref<Renderer>> renderers;
    avatar.modelRoot()->gameObject().Collect(renderers);
    for (const Ref<Renderer>& renderer : renderers) {
        // The id stands beside the blend value, so a material that was swapped and not put back
        // shows up even if its blend state is the same. Empty material slots are skipped.
        for (const Ref<Material>& material : renderer->sharedMaterials()) {
            if (material) state += Format(" {0}:{1}", material->Id(), material->GetFloat("_SrcBlend"));
        }
    }
    return state;
}

}

TEST_ALONE(Avatar, LeavesTheWorldAsItWasInEveryMode)
{
    // The order matters: the display mode below is switched on by comparing with Rig, so it covers
    // Rig, Template and EditorTemplate. A new kind of lighting has to go on the proper side of
    // Rig.
    enum Lighting { Plain, Scene, Rig, Template, EditorTemplate };
    DeviceCaps::current().api = GraphicsApi::Direct3D11;  // only computers have multisampled avatars
    AppFacade::qualityManager->SetPlatform(0);
    AppFacade::qualityManager->current->resolutionScreen.uiAvatarMSAALevel = Quality::UIAvatarMSAALevel::MSAA_4x;
    for (const bool separateAlpha : {false, true}) {
        const Ref<UIAvatar> avatar = Open();
        avatar->allowSeparateAlpha = separateAlpha;
        avatar->SetPostProcess(Profile, true);
        avatar->CreateRenderTexture(40, 60, false);
        avatar->Show(Person().Get());
        EXPECT_EQ(avatar->renderTexture()->samples(), 4);
        avatar->SetCustomLight({1, 0.5f, 0, 1}, 3);
        avatar->SetCubemap("Scene/cube/cubemap/cubemap_default.exr");
        avatar->showSkyBox = true;
        avatar->ShowShadowReceiver();
        avatar->ShowReflection();
        Play(0.2);
        // The veil brings a blended material of its own into the figure. It hangs below the model,
        // so WorldState finds it, and it is registered as a weapon, so the shader view knows it
        // too.
        const auto veil = GameObject::CreatePrimitive(Primitive::Cube)->GetComponent<Renderer>();
        veil->transform().SetParent(&avatar->modelView()->transform());
        veil->SetSharedMaterial(New<Material>(Shader::Find("Effect/ParticleBlendHDR").Get()).Get());
        avatar->modelView()->shaderView->RegisterRenderer(veil.Get(), Game::ModelPart::Weapon);
        const auto effects = avatar->modelView()->GetEffectGenerator();
        // The effect gets the very material of the veil, which can then be reached in two ways. If
        // a render saved and changed its blend state once for each way, the second save would hold
        // the changed value, and restoring could leave that behind.
        effects->eventCanGetEffectTrans.Add([veil](Game::EffectData* effect) {  // it may have the materials of a weapon
            effect->renderers[0]->SetSharedMaterial(veil->sharedMaterial().Get());
        });
        effects->PlayEffect("veil", EffectDescription("meadow/ribbon"), true, true);
        CountRenders(avatar->avatarCamera());
        for (const Lighting lighting : {Plain, Scene, Rig, Template, EditorTemplate}) {
            for (const bool merge : {false, true}) {
                SCOPED_TRACE(Format("separate {0}, lighting {1}, merge {2}", separateAlpha, static_cast<int>(lighting), merge));
                avatar->isUISceneMode = lighting == Scene;
                avatar->isDisplayMode = lighting >= Rig;
                avatar->usePrefabLight = lighting == Template;
                avatar->editorPrefabLight = lighting == EditorTemplate;
                avatar->enableNewAlphaMerge = merge;
                // These values are set on purpose before each reading. A render that put back
                // fixed defaults, and not what it found, would pass without them.
                ShaderGlobals::EnableKeyword("UV_NOISE");
                ShaderGlobals::SetVector("_DarkWorldScale", {0.3f, 0.2f, 0, 0});
                const std::string before = WorldState(*avatar);
                renders = 0;
                avatar->RenderOnce();
                // Separate alpha and the new merge each need a second pass of the same camera, but
                // together they still make two, not three. With both off a single pass is left.
                EXPECT_EQ(renders, separateAlpha || merge ? 2 : 1);
                EXPECT_EQ(WorldState(*avatar), before);
            }
        }
    }
}

TEST_ALONE(Avatar, RendersOnWhenAnotherIsDestroyed)
{
    const int first = FreeSlot();
    const Ref<UIAvatar> leaving = Showing(1), staying = Showing(2);
    // The two panels take neighbouring slots, first and first + 1, whose model roots stand 50
    // units apart along x, so neither figure stands in the other's place.
    EXPECT_EQ(staying->modelRoot()->position().x - leaving->modelRoot()->position().x, 50);
    staying->SetPrefabLightUseAndRes(true, "Adapter/Prefabs/UIPrefabLight.prefab");
    const Ref<Light> light = AvatarStage::LightsOf(*staying).lights.dirlight();
    leaving->SetPrefabLightUseAndRes(true, Scenery);  // other lights
    // The neighbour with the other lights renders first, so its lighting has to be undone before
    // the staying one renders. The light of the staying avatar must still exist and be on
    // afterwards.
    leaving->RenderOnce();
    staying->RenderOnce();
    EXPECT_TRUE(light && light->enabled());
    // This component is destroyed without having been shown. It must neither keep a slot nor give
    // back one that belongs to the two open panels, so the next free one remains first + 2.
    const Ref<GameObject> stageless = GameObject::Create("No stage");
    stageless->AddComponent<UIAvatar>();
    DestroyNow(stageless.Get());
    EXPECT_EQ(FreeSlot(), first + 2);

    Close(1);
    Play(0.1);
    // Counting starts only after the other panel has gone, so renders made before its closing
    // cannot satisfy the check.
    CountRenders(staying->avatarCamera());
    Play(0.1);
    EXPECT_GT(renders, 0);
    EXPECT_TRUE(light && light->enabled());
    EXPECT_EQ(FreeSlot(), first);
}

TEST_ALONE(Avatar, ClosedPanelsLeaveNothingAlsoAcrossARestart)
{
    // GoogleTest reports the seed of a shuffled run and 0 otherwise. Plain runs therefore repeat
    // one sequence, and a failure in a shuffled run can be repeated with its seed.
    std::mt19937 random(static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed()));
    const auto sometimes = [&] { return random() % 2 == 0; };
    HaloArray::uiHaloEnabled = UIGodrayRender::uiGodrayEnabled = true;
    // The entries are plain function pointers, so these lambdas cannot capture anything. Some of
    // them use the model at once, which is why open() shows a person before it calls them.
    constexpr void (*extras[])(UIAvatar&) = {
        [](UIAvatar& avatar) { avatar.SetPostProcess(Profile, true); },
        [](UIAvatar& avatar) { avatar.RegisterOutlineEffect(avatar.model()->gameObject().InChildren<Renderer>().Get()); },
        [](UIAvatar& avatar) { avatar.SetRenderAtEndOfFrameActive(true); },
        [](UIAvatar& avatar) { avatar.SetSoftEdgeActive(true, "border"); },
        [](UIAvatar& avatar) { avatar.ShowReflection(), avatar.ShowShadowReceiver(); },
        [](UIAvatar& avatar) { avatar.SetGodRayShadowActive(true, nullptr), avatar.SetUIHaloActive(true); },
        [](UIAvatar& avatar) {
            avatar.LoadStaticModel("GUI/scenes/Workshop.prefab");
            avatar.SetAvatarFace(20001, 0, "Smith");
            avatar.PlayTargetNodeAni("Bell", "GUI/scenes/Toll.anim", "Toll", 1);
        },
        [](UIAvatar& avatar) { avatar.InitMultiModels(2), avatar.SetMultiViewInfo(1, Person().Get()); },
    };
    const auto open = [&](int id, bool withAll) {
        const Ref<UIAvatar> avatar = Showing(id);
        AppFacade::luaManager->CallFunction("furnish", avatar, id);
        for (const auto extra : extras) {
            if (withAll || sometimes()) extra(*avatar);
        }
    };
    // Closes all three ids whether or not they are open, then plays long enough for destruction
    // and late loads to finish. The material pool is emptied first because pooled materials would
    // otherwise count as growth.
    const auto closeAll = [] {
        for (const int id : {1, 2, 3}) Close(id);
        Play(2);
        Game::ShaderView::ClearMaterialPool();
        return Census::Take();
    };

    Play(5);  // the start has routines of its own
    std::optional<Census> afterRestart;
    // Rounds one and two end with a restart. Round two's census replaces that of round one, so the
    // last round is compared with one that also followed a restart, and what only the first
    // restart adds is not taken for a leak.
    for (const bool isLast : {false, false, true}) {
        // Defined anew in each round, because the restart replaces the Lua state that held the
        // function.
        Run(Furnish);
        for (const int id : {1, 2, 3}) open(id, true);  // loads what is kept on purpose
        Play(1);
        // The baseline comes after every extra has been used and closed once, so caches filled on
        // first use are already in it.
        const Census before = closeAll();
        for (int opened = 0; opened < 12; ++opened) {
            // An id may be opened again while it is still open, or closed when it is not. With
            // three frames at most between the steps, many loads are overtaken by a closing.
            open(1 + static_cast<int>(random() % 3), false);
            if (sometimes()) Play(3 * FRAME);
            if (sometimes()) Close(1 + static_cast<int>(random() % 3));
        }
        closeAll();
        open(1, false);  // closes during its loads
        const Census after = closeAll();
        EXPECT_EQ(after.GrowthSince(before), "");
        if (isLast) EXPECT_EQ(after.GrowthSince(*afterRestart), "");
        if (isLast) break;

        // A fully furnished panel is left open on purpose, so the restart itself has to clear it
        // away.
        open(1, true);
        // The marker lives in the old Lua state. Waiting until it is gone keeps the old world,
        // where dz.me still exists, from ending the wait too early.
        Run("before = true Draxen.CommonInterface.ChangeToGameClean()");
        ASSERT_TRUE(PlayUntil("not before and dz and dz.me and dz.me.walk.hasArrived"));
        SendActorsAway();
        afterRestart = after;
    }
}

TEST_ALONE(Avatar, CoversTheWholeFigureAlsoAfterARestart)
{
    const auto covered = [] {
        const Ref<UIAvatar> avatar = Showing();
        RecordingDevice::Get().level = RecordingDevice::Level::Draws;
        Play(0.5);
        // A set drops the repeats from frame to frame, so the number of frames drawn in the half
        // second does not affect the comparison.
        std::set<std::string_view> meshes;
        for (const DrawRecord& draw :
             RecordingDevice::Get().Draws({.camera = avatar->avatarCamera().Get(), .shader = "Separate Alpha Geometry"}))
            meshes.insert(draw.meshName);
        Close(1);
        return meshes;
    };
    const std::set<std::string_view> before = covered();
    EXPECT_TRUE(before.contains("body"));
    Run("before = true Draxen.CommonInterface.ChangeToGameClean()");
    ASSERT_TRUE(PlayUntil("not before and dz and dz.me"));
    EXPECT_EQ(covered(), before);
}

TEST_ALONE(Avatar, CropsSwitchesOutputsAndDropsLateScenes)
{
    const Ref<UIAvatar> avatar = Showing();
    avatar->SetSoftEdgeActive(true, "border");
    // The first resize happens while the object is off and must be noticed when it comes on again.
    // The second happens while it is active.
    avatar->gameObject().SetActive(false);
    avatar->rectTransform().SetSizeDelta({600, 600});
    avatar->gameObject().SetActive(true);
    // The texture is 40 by 60. A square panel shows 40 of its 60 rows, or 2/3, which leaves 1/6
    // below and above. At 800 by 600 only 30 rows fit, or 1/2, which leaves 1/4.
    EXPECT_NEAR(avatar->avatarImage()->uvRect().y, 1 / 6.0f, 1e-5f);
    avatar->rectTransform().SetSizeDelta({800, 600});
    EXPECT_NEAR(avatar->avatarImage()->uvRect().y, 0.25f, 1e-5f);
    EXPECT_NEAR(avatar->curMaterial->GetVector("_UVRect").y, 0.25f, 1e-5f) << "its edges stay soft";
    // Positions count from the centre of the panel, so 300 is its upper edge. The visible rows run
    // from 15 to 45 of 60, which gives 45.
    EXPECT_NEAR(avatar->UIPositionToAvatarCameraScreenPosition({400, 300}).y, 45, 1e-3f);

    const int lent = Lent();
    avatar->SetPostProcess(Profile, false);
    // With a profile the image shows a processed copy in another texture. The next call must
    // return it to the render texture and give back what was borrowed, hence the equal count.
    EXPECT_NE(avatar->avatarImage()->texture().Get(), avatar->renderTexture().Get());
    avatar->SetPostProcess("", false);
    EXPECT_EQ(avatar->avatarImage()->texture().Get(), avatar->renderTexture().Get());
    EXPECT_EQ(Lent(), lent);
    // The expected value is 0.5 plus the fractional part of log2(1080) + 6.5, which is about
    // 16.577.
    EXPECT_NEAR(UIAvatar::CalculateBloomSampleScale(1080, 4, 6.5f), 1.077f, 1e-3f);

    bool arrived = false;
    avatar->LoadStaticModelAsync(Scenery, [&] { arrived = true; });
    // Unloading while the load is under way must also cancel its callback. The same load is then
    // left alone, which proves that one second is enough for it to arrive.
    avatar->UnloadStaticModel();
    Play(1);
    EXPECT_FALSE(arrived || avatar->staticScene());
    avatar->LoadStaticModelAsync(Scenery, [&] { arrived = true; });
    Play(1);
    EXPECT_TRUE(arrived && avatar->staticScene());
}

TEST_ALONE(Avatar, MayBeFurnishedOnAPageThatIsShownLater)
{
    const Ref<GameObject> page = GameObject::Create("page");
    page->transform().SetParent(AppFacade::uiManager->uiRootCanvasRt().Get(), false);
    page->SetActive(false);
    const auto panel = AppFacade::uiManager->InstantiateItem("GUI/prefabs/Portrait.prefab", &page->transform(), true);
    // The search has to include inactive objects, since the page above the panel is off.
    const Ref<UIAvatar> avatar = panel->InChildren<UIAvatar>(true);
    avatar->CreateRenderTexture(40, 60, false);
    avatar->Show(Person().Get());
    Play(0.2);
    page->SetActive(true);
    CountRenders(avatar->avatarCamera());
    // Loading had its time while the page was hidden, so two frames must be enough for a picture
    // once it is shown.
    Play(2 * FRAME);
    EXPECT_EQ(avatar->avatarImage()->texture().Get(), avatar->renderTexture().Get());
    EXPECT_GT(renders, 0);
    EXPECT_TRUE(avatar->model()->gameObject().InChildren<Renderer>());
}

TEST_ALONE(Avatar, PicturesAreNotEnlargedBeyondTheScreen)
{
    const struct {
        float scale;
        Vector2Int asked, made;
    } cases[] = {{2, {400, 300}, {800, 600}},
                 {2, {800, 600}, {1440, 1080}},
                 {2, {900, 1200}, {900, 1200}},
                 {0.5f, {900, 1201}, {450, 600}}};
    const Ref<UIAvatar> avatar = Open();
    for (const auto& [scale, asked, made] : cases) {
        AppFacade::qualityManager->current->resolutionScreen.uiAvatarSizeScale = scale;
        avatar->CreateRenderTexture(asked.x, asked.y, false);
        EXPECT_EQ((Vector2Int{avatar->renderTexture()->width(), avatar->renderTexture()->height()}), made);
        avatar->ReleaseRenderTexture();
    }
    // The scale is still 0.5 from the last case, but half of 1 << 30 is far too wide as well. Such
    // a size is refused by an exception.
    EXPECT_THROW(avatar->CreateRenderTexture(1 << 30, 1, false), std::out_of_range);
}

TEST_ALONE(Avatar, ZoomsDragsAndRefusesMissingPosesAndSlots)
{
    const Ref<UIAvatar> avatar = Showing();
    const Transform& camera = avatar->avatarCamera()->transform();
    avatar->DragCamera({0, 1000});
    Play(0.1);
    EXPECT_FLOAT_EQ(camera.position().y, 1);
    // No time passes between this drag and the change of person, so the movement is still pending.
    // It must be dropped, and the camera starts at the new figure's 1.55.
    avatar->DragCamera({0, 1000});
    avatar->Show(Person(2).Get());
    Play(0.1);
    EXPECT_FLOAT_EQ(camera.position().y, 1.55f) << "it was the last one's";

    avatar->needAddUpDelta = true;
    avatar->ScaleCamera(5);
    EXPECT_EQ(avatar->curCamIndex(), 0);
    avatar->ScaleCamera(5);
    Play(1);
    EXPECT_NEAR(camera.localPosition().z, 3, 0.002f);
    avatar->SetRenderContentScale(2);
    // A view of 40 degrees becomes 72.1 when its picture is scaled by two: tan 20° is 0.364,
    // doubled 0.728, the tangent of 36.05°. Doubling the angle would give 80.
    EXPECT_NEAR(avatar->avatarCamera()->fieldOfView, 72.1f, 0.05f);

    // The limit reaches further than the poses there are, so index 4 passes the limit and must
    // still be refused.
    avatar->SetCameraIndexLimit(0, 5, false);
    EXPECT_THROW(avatar->UpdateCameraIndex(4, false), std::out_of_range);
    avatar->InitMultiModels(1);
    avatar->SetMultiViewInfo(0, Person().Get());
    EXPECT_THROW(avatar->SetMultiViewInfo(1, Person().Get()), std::out_of_range);
    EXPECT_THROW(avatar->InitMultiModels(-1), std::out_of_range);
    // The avatar has to go on updating after the refused calls.
    Play(0.2);
}

TEST_ALONE(Avatar, ScriptsFurnishTheStageAndTakeASnapshot)
{
    Play(1);
    const int lent = Lent();
    // The avatar is kept as a Lua global so that later chunks can reach it.
    Run(R"(_G.avatar = dz.global.ui:open(1, "Portrait").transform:Find("Avatar").gameObject:GetComponent("Host.UI.UIAvatar")
        avatar:SetAllowSeparateAlpha(true)
        avatar:CreateRenderTexture(40, 60, false)
        avatar:Show(require("game.looks").record {})
        avatar:PauseAnim()
        avatar:SetSoftEdgeActive(true, "border")
        avatar:ExtentShadowMap(Vector3(2, 2, 2), 1)
        avatar:ShowShadowReceiver()
        avatar:ShowReflection()
        avatar:HideReflection()
        avatar:ShowReflection()
        avatar:SetReflectionOpacity(0.25)
        avatar:SetReflectionAtten(0.5)
        avatar:SetReflectionTintColor(Color(1, 0, 0, 1)))");
    const auto avatar = Lua<Ref<UIAvatar>>("avatar");
    // Counted before the shadow receiver and the mirror have loaded. Exactly two nodes may be
    // added, although the reflection was shown, hidden and shown again during its load.
    const int nodes = avatar->modelRoot()->childCount();
    Play(0.5);
    ASSERT_EQ(avatar->modelRoot()->childCount(), nodes + 2);
    const Material& mirror =
        *avatar->modelRoot()->Find("UI_Mirror(Clone)")->gameObject().GetComponent<Renderer>()->sharedMaterial();
    // The script set these values before the mirror existed, so they must be remembered and
    // applied when it arrives.
    EXPECT_EQ((Vector2{mirror.GetFloat("_ReflAmount"), mirror.GetFloat("_ReflectionStrength")}), (Vector2{0.25f, 0.5f}));
    EXPECT_EQ(mirror.GetColor("_TintColor"), Color::Red);
    EXPECT_TRUE(avatar->avatarImage()->material()->GetTexture("_SoftMask"));
    EXPECT_TRUE(avatar->curMaterial->IsKeywordEnabled("_SEPARATE_ALPHA"));

    CountRenders(avatar->avatarCamera());
    Run("avatar:SetStaticAvatarActive(true)");
    avatar->gameObject().SetActive(false);  // before the pose has settled
    Play(1);
    EXPECT_EQ(renders, 0);
    avatar->gameObject().SetActive(true);
    Play(1);
    EXPECT_EQ(renders, 2);  // colour and coverage, once
    EXPECT_FALSE(avatar->modelRoot()->gameObject().activeSelf());
    // Finished clothes make the snapshot out of date, so both passes run once more and the count
    // goes from 2 to 4.
    avatar->modelView()->eventFinishTask.Raise();  // as when new clothes have come
    Play(1);
    EXPECT_EQ(renders, 4);
    for (const bool shown : {false, true}) avatar->gameObject().SetActive(shown);
    avatar->HideUIAvatar(), avatar->ShowUIAvatar();
    Play(1);
    EXPECT_EQ(renders, 4) << "the character may have been freed since";
    // Hiding follows at once, so the snapshot just requested must be given up.
    avatar->modelView()->eventFinishTask.Raise();
    avatar->Hide();
    Play(1);
    EXPECT_TRUE(renders == 4 && !avatar->avatarImage()->enabled());
    Close(1);
    Play(0.2);
    EXPECT_EQ(Lent(), lent);
}

TEST_ALONE(Avatar, BlendersConfigureTheInterfaceCameraWhileOneIsVisible)
{
    const Ref<UIAvatar> first = Showing(1), second = Showing(2);
    for (const Ref<UIAvatar>& avatar : {first, second}) avatar->gameObject().AddComponent<UIAvatarAlphaBlender>();
    Play(0.1);
    EXPECT_TRUE(first->curMaterial->IsKeywordEnabled("_UIAVATAR_TRANSPARENT_ALPHA_BLEND"));
    // The first blender no longer counts as visible on this layer, so the keyword now depends on
    // the second alone. Closing that one must clear it, although the first panel is still open.
    first->gameObject().layer = 11;
    Play(0.1);
    EXPECT_TRUE(ShaderGlobals::IsKeywordEnabled("_GAMMA_TO_LINEAR"));
    Close(2);
    Play(0.1);
    EXPECT_FALSE(ShaderGlobals::IsKeywordEnabled("_GAMMA_TO_LINEAR"));
    EXPECT_TRUE(AppFacade::uiManager->uiCamera()->CommandBuffers(CameraEvent::AfterImageEffects).empty());
}

TEST_ALONE(Avatar, AStillPictureIsTakenOnceWhenItsTargetsComeBack)
{
    const Ref<UIAvatar> avatar = Showing();
    avatar->SetRenderAtEndOfFrameActive(true);
    avatar->ReleaseRTMemory();
    // The picture is requested while there are no targets to draw into, so the request has to wait
    // until they are restored.
    avatar->SetStaticAvatarActive(true);
    avatar->RestoreRTMemory();
    CountRenders(avatar->avatarCamera());
    Play(1);
    // The exact number of renders is left open. What matters is that there is at least one and
    // that no more follow.
    const int taken = renders;
    EXPECT_GT(taken, 0);
    Play(0.3);
    EXPECT_EQ(renders, taken) << "of a stage that is off by now";
}
