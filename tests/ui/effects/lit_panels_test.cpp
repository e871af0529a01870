/*
 * Opens, hides, turns and destroys panels that share one set of lighting effects, then checks what
 * is left: lent render textures, the UI camera's command buffers, shared materials and the light
 * that LitCanvas::LightManager returns. The fixture builds a panel from light shafts, a shadow
 * caster, halo flares, a background capture and a gyro light, and several cases compare a snapshot
 * from before with one from after. The effects settle over frames, so a case advances the game
 * with Play between an act and its check. The quality switches are static flags, which the cases
 * that depend on them set before opening a panel.
 */
#include "camera/camera_manager.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/assets/instantiate.h"
#include "host/device/screen_info.h"
#include "host/particles/particle_system.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device/recording_device.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/mesh.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "host/ui/canvas_group.h"
#include "host/ui/canvas_scaler.h"
#include "host/ui/image.h"
#include "programs/client/census.h"
#include "render/pipeline/scene_render_target.h"
#include "support/sample_game.h"
#include "ui/avatar/ui_avatar.h"
#include "ui/effects/book/page_curl.h"
#include "ui/effects/panels/gyro_light.h"
#include "ui/effects/panels/halo_array.h"
#include "ui/effects/panels/lit_canvas.h"
#include "ui/effects/panels/panel_effect.h"
#include "ui/effects/panels/post_combustion.h"
#include "ui/effects/panels/ui_bkg_capture.h"
#include "ui/effects/panels/ui_god_ray_shadow.h"
#include "ui/effects/panels/ui_water_sim_2d.h"
#include "ui/effects/scene_ui_object.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/window_size_manager.h"

using namespace Draxen;

namespace
{

class LitPanels : public SampleGame
{
protected:
    // The RectTransform is added before the parent is set, so each object made here can be laid
    // out through rectTransform() and can carry UI components.
    static Ref<GameObject> Child(const Ref<GameObject>& parent, std::string_view name = "part")
    {
        const auto object = GameObject::Create(name);
        object->AddComponent<RectTransform>()->SetParent(&parent->transform(), false);
        return object;
    }
    // Each call copies the default material, so a float or texture written by one effect can't
    // show up on another or on the default itself.
    static Ref<Material> NewMaterial() { return New<Material>(*Graphic::defaultMaterial()); }
    static Ref<GameObject> Picture(const Ref<GameObject>& parent)
    {
        const auto object = Child(parent);
        object->AddComponent<Image>()->SetMaterial(NewMaterial().Get());
        return object;
    }
    /// The materials of a template, which its copies share.
    struct Rays {
        Ref<Material> visible = NewMaterial(), background = NewMaterial();

        Rays()
        {
            // These values are marks to look for later: OpenAndCloseInEveryOrder reads _Darkness
            // and _UStrength while panels are open, and expects 0.7 and 3 again once the last
            // panel is gone.
            visible->SetFloat("_Darkness", 0.7f);
            background->SetFloat("_UStrength", 3);
            background->SetFloat("_CamDis", 2);
        }
    };
    // Builds a panel with one of each effect and plays five frames, so the effects have started
    // when it returns. Pass the same Rays to several calls to have their panels share materials;
    // without an argument each panel gets its own pair.
    static Ref<GameObject> Open(const Rays& materials = Rays())
    {
        const auto panel = Child(LitCanvas::Root());
        // The light shafts refer to this child by its name, so it has to be a descendant of the
        // panel and keep the name given to target below.
        Child(panel, "sun")->rectTransform()->SetAnchoredPosition({300, 200});
        const auto rays = panel->AddComponent<UIGodrayRender>();
        rays->target = "sun";
        rays->doubleBuffer = true;
        rays->RenderMat = materials.visible;
        rays->BkgMat = materials.background;
        const auto caster = Picture(Child(Child(panel)))->AddComponent<UIGodRayShadow>();
        caster->gridsSize = {44, 84};
        caster->_shadowMaterial = caster->_lightMaterial = NewMaterial();
        const auto halo = Child(panel);
        halo->AddComponent<HaloArray>()->_flareMat = NewMaterial();
        const auto flares = Child(halo);
        flares->AddComponent<CanvasGroup>();
        Picture(flares)->AddComponent<FlareOffset>()->offset = 1;
        Picture(panel)->AddComponent<UIBkgCapture>();
        const auto gyro = panel->AddComponent<GyroLight>();
        gyro->bufferg = 0.1f;
        Play(5 * FRAME);
        gyro->UpdateAngle();  // as while it opens
        return panel;
    }
    /// The pool, the camera's buffers, and whether the light still has users: then it follows a tilt.
    static std::tuple<int, size_t, size_t, bool> Borrowed()
    {
        // Tells by experiment whether the light is in use: it notes _LightVec, turns the gyroscope
        // by 20 degrees, plays two frames and compares. The turn isn't undone, so each call leaves
        // the device 20 degrees further round and the game two frames on.
        const Vector4 light = ShaderGlobals::GetVector("_LightVec");
        DeviceInput::gyro().attitude = DeviceInput::gyro().attitude * Quaternion::Euler(0, 20, 0);
        Play(2 * FRAME);
        const auto camera = AppFacade::uiManager->uiCamera();
        return {RenderTexture::lentCount(), camera->CommandBuffers(CameraEvent::BeforeForwardOpaque).size(),
                camera->CommandBuffers(CameraEvent::AfterForwardAlpha).size(), light != ShaderGlobals::GetVector("_LightVec")};
    }
    // The light's own settings, as opposed to where it points at the moment. They are expected to
    // return to these values when the last panel has closed.
    static std::tuple<Vector3, Vector2, float, float> Light()
    {
        const auto light = LitCanvas::LightManager();
        return {light->defultAngle, light->defultPos, light->cone, light->Eass};
    }
    // Opens three panels that share materials and destroys them in each of the six possible
    // orders. The array starts sorted, so next_permutation visits all six and reports false when
    // it wraps round to the first.
    static void OpenAndCloseInEveryOrder(bool quality)
    {
        UIBkgCapture::uiBkgBlurEnabled = UIGodrayRender::uiGodrayEnabled = HaloArray::uiHaloEnabled = quality;
        // The switches may take effect over some frames, so the snapshot waits for them; taken too
        // early, it would blame the panels for a change that the switches made.
        Play(3 * FRAME);
        const auto before = Borrowed();
        const auto light = Light();
        std::array<size_t, 3> order{0, 1, 2};
        do {
            const Rays rays;
            const auto& [visible, background] = rays;
            const Ref<GameObject> panels[] = {Open(rays), Open(rays), Open(rays)};
            // Three like panels that each borrowed their own textures would give a multiple of
            // three. Seven means that some are shared, which is why the order of closing matters.
            // At low quality nothing is borrowed.
            EXPECT_EQ(RenderTexture::lentCount() - std::get<0>(before), quality ? 7 : 0);
            EXPECT_TRUE(std::get<3>(Borrowed()));
            EXPECT_EQ(background->GetFloat("_UStrength"), quality ? 3 : 6);
            EXPECT_EQ(visible->GetFloat("_Darkness"), quality ? 0.7f : 0);
            // The grid of 44 by 84 cells has 3696 cells, each of two triangles with six indices:
            // 3696 * 6 = 22176.
            EXPECT_EQ(panels[0]->InChildren<UIGodRayShadow>()->mesh->GetIndexCount(0), 22176);
            EXPECT_EQ(
                panels[0]->InChildren<FlareOffset>()->gameObject().GetComponent<Image>()->material()->GetVector("_MaskTex_ST"),
                panels[0]->InChildren<HaloArray>()->ST);
            // The panel opened last is looked at, since it came when the others had already taken
            // their captures.
            const auto blur = panels[2]->InChildren<UIBkgCapture>()->gameObject().GetComponent<Image>();
            EXPECT_EQ(static_cast<bool>(blur->material()->GetTexture("_BlurTex")), quality);
            // Two frames pass after each one, so that the panels still open can take over what the
            // destroyed one held before the next goes.
            for (const size_t panel : order) {
                DestroyNow(panels[panel].Get());
                Play(2 * FRAME);
            }
            // Besides the counts this compares the last element, so a light that still follows the
            // device after the last panel has closed fails here too.
            EXPECT_EQ(Borrowed(), before);
            EXPECT_EQ(Light(), light);
            // The materials outlive the panels, as a template's would, so whatever the effects
            // wrote for the chosen quality has to be undone on them.
            EXPECT_EQ(std::pair(background->GetFloat("_UStrength"), visible->GetFloat("_Darkness")), std::pair(3.0f, 0.7f));
        } while (std::ranges::next_permutation(order).found);
    }
};

TEST_ALONE(LitPanels, GiveBackWhatTheyBorrowed)
{
    OpenAndCloseInEveryOrder(true);
}

TEST_ALONE(LitPanels, GiveBackWhatTheyBorrowedAtLowQuality)
{
    OpenAndCloseInEveryOrder(false);
}

TEST_ALONE(LitPanels, APanelIsCoveredUntilItsOwnBlurIsCaptured)
{
    UIBkgCapture::uiBkgBlurEnabled = true;  // the canvas is older than the quality settings
    // The mask is a sibling of the capture and not its child. Switching the capture's object off
    // therefore leaves the mask on screen, and only its colour decides whether it covers anything:
    // white covers, clear doesn't.
    const auto open = [] {
        const auto blur = Picture(Child(LitCanvas::Root()))->AddComponent<UIBkgCapture>();
        blur->mask = Child(LitCanvas::Root())->AddComponent<Image>();
        return blur;
    };
    const auto first = open();
    Play(5 * FRAME);
    // Opens a second capture while the first is still there and destroys the first one frame
    // later. The second must still get its own blur and uncover itself within the next five
    // frames.
    const auto second = open();
    Play(FRAME);
    DestroyNow(&first->gameObject());  // as many users as before
    Play(5 * FRAME);
    EXPECT_EQ(second->mask->color(), Color::Clear);

    second->gameObject().SetActive(false);
    EXPECT_EQ(second->mask->color(), Color::Clear) << "it would cover the panel while that closes";
    // A third panel captures its blur and goes away while the second is hidden. When the second
    // returns, it must start covered and wait for a new capture.
    const auto third = open();
    Play(5 * FRAME);
    DestroyNow(&third->gameObject());
    second->gameObject().SetActive(true);
    Play(FRAME);
    EXPECT_EQ(second->mask->color(), Color::White) << "the third panel's blur is none of its own";
    Play(5 * FRAME);
    EXPECT_EQ(second->mask->color(), Color::Clear);
}

TEST_ALONE(LitPanels, APanelHiddenInMidClosingOpensAgain)
{
    const auto panel = AppFacade::uiManager->InstantiateUIView("Story", false, false), window = Child(LitCanvas::Root());
    panel->transform().SetParent(&window->transform(), false);
    const auto closing = panel->GetComponent<PanelEffect>();
    // Counts across the whole test, so the expected value is 1 after the first round and 2 after
    // the second: an interrupted closing reports its end exactly once.
    int closed = 0;
    closing->OnAniFinsh = [&] { ++closed; };
    // The first round hides only the panel, the second also the window above it. In the first
    // round the calls on window change nothing, because it is already active.
    for (const bool isWithWindow : {false, true}) {
        closing->StartPlay(0.5f);
        Play(0.2);
        window->SetActive(!isWithWindow);
        panel->SetActive(false);
        window->SetActive(true);
        panel->SetActive(true);
        // Starts the opening at once and then plays three seconds, enough for a leftover of the
        // interrupted closing to switch the panel off again if it still ran.
        panel->InChildren<GyroLight>()->StartPlay(1);
        Play(3);
        EXPECT_TRUE(panel->activeSelf());
        EXPECT_EQ(closed, isWithWindow ? 2 : 1) << "a script may wait for it";
    }
    // This third closing ends with the destruction of its window, and the count has to stay at 2:
    // hiding reports the end, destroying doesn't.
    closing->StartPlay(0.5f);
    Play(0.2);
    DestroyNow(window.Get());
    EXPECT_EQ(closed, 2) << "nobody waits for a destroyed one";
}

TEST_ALONE(LitPanels, EachOpeningBeginsAlike)
{
    for (const bool isLit : {true, false}) {
        // Runs under the lit canvas and under a plain object with no canvas above it, so the
        // closing has to work in both places.
        const auto window = isLit ? Child(LitCanvas::Root()) : GameObject::Create("window"), panel = Child(window);
        const auto particles = Child(panel, "dust")->AddComponent<ParticleSystem>();
        const auto opening = Child(panel)->AddComponent<GyroLight>();
        opening->particles = particles;
        const auto closing = panel->AddComponent<PanelEffect>();
        closing->particleroot = "dust";
        // Builds the chain Window, Bkg, Effects, Burn below the panel, to match the path in
        // closing->mask. The object's active flag and the image's enabled flag start out
        // separately, because the closing switches both on and must return both.
        const auto burn = Child(Child(Child(Child(panel, "Window"), "Bkg"), "Effects"), "Burn");
        burn->AddComponent<Image>()->SetEnabled(false);
        burn->SetActive(isLit);
        closing->mask = "Window/Bkg/Effects/Burn";
        if (isLit) closing->hide = {closing->mask};
        // The interrupted round lies between two plain ones, so anything it leaves behind shows up
        // in the last round.
        for (const bool isInterrupted : {false, true, false}) {
            panel->SetActive(true);
            opening->StartPlay(10);
            EXPECT_EQ(particles->main.simulationSpeed, 10);
            closing->StartPlay(10);
            EXPECT_EQ(particles->main.simulationSpeed, 100);
            EXPECT_TRUE(burn->activeSelf() && burn->GetComponent<Image>()->enabled());
            // Hides and shows the window right after the closing has begun, before a frame has
            // passed. The closing must still end as if undisturbed, with the panel switched off
            // and the particles back at speed 1.
            if (isInterrupted) window->SetActive(false), window->SetActive(true);
            Play(2 * FRAME);
            EXPECT_FALSE(panel->activeSelf());
            EXPECT_EQ(particles->main.simulationSpeed, 1);
            EXPECT_EQ(burn->activeSelf(), isLit) << "as before the closing";
            EXPECT_FALSE(burn->GetComponent<Image>()->enabled()) << "the next opening isn't burnt";
        }
        DestroyNow(window.Get());
    }
}

TEST_ALONE(LitPanels, TheEndOfAHiddenPanelLeavesTheLightAlone)
{
    const auto light = LitCanvas::LightManager();
    Play(2 * FRAME);
    const Vector3 unlit = light->lightVec;
    const auto first = Open(), second = Open();
    // atSecond is where the light points now, ofSecond the angle it rests at for the second panel.
    // The first is compared while that panel stays open, the other after it has been reopened.
    const Vector3 atSecond = light->lightVec, ofSecond = light->defultAngle;
    first->SetActive(false);
    Play(2 * FRAME);
    EXPECT_EQ(light->lightVec, atSecond);
    // Gives the light a movement that belongs to the second panel. Destroying the hidden panel's
    // GyroLight must not touch it, which is why Eass and Animating are compared as well as the
    // direction.
    second->GetComponent<GyroLight>()->angle = {1, 0, 1};
    second->GetComponent<GyroLight>()->UpdateAngle();
    const auto state = [&] { return std::tuple(light->lightVec, light->Eass, light->Animating); };
    const auto before = state();
    DestroyNow(first->GetComponent<GyroLight>().Get());
    EXPECT_EQ(state(), before);
    // The second panel is the only one that can still be shown, so hiding it must bring the light
    // back to its state without panels. Doing it twice shows that the values to return to survive
    // a reopening.
    for (const int opening : {1, 2}) {
        second->SetActive(false);
        Play(2 * FRAME);
        EXPECT_EQ(light->lightVec, unlit) << "after opening " << opening;
        second->SetActive(true);
        Play(2 * FRAME);
        EXPECT_EQ(light->lightVec, ofSecond);
    }
}

TEST_ALONE(LitPanels, TheLightIsThatOfThePanelWhichWasShownLast)
{
    const auto light = LitCanvas::LightManager();
    const auto open = [](float x) {
        const auto panel = Child(LitCanvas::Root());
        Child(panel, "sun")->rectTransform()->SetAnchoredPosition({x, 200});
        panel->AddComponent<UIGodrayRender>()->target = "sun";
        Play(2 * FRAME);
        return panel;
    };
    for (const bool quality : {true, false}) {
        UIGodrayRender::uiGodrayEnabled = quality;
        const auto left = open(-300), right = open(300);
        // The third value is the sign expected of the light. With the left panel on top, whose sun
        // is at x = -300, source.x and lightVec.y are to be positive, so it is 1; with the right
        // one on top it is -1.
        for (const auto& [below, above, side] : {std::tuple{right, left, 1}, {left, right, -1}}) {
            // Both panels are hidden for a second, so the light forgets the previous round. Then
            // they are shown one by one with frames in between, which fixes who came last; it is
            // not the order in which they were created.
            for (const auto& panel : {left, right}) panel->SetActive(false);
            Play(1);
            for (const auto& panel : {below, above}) panel->SetActive(true), Play(2 * FRAME);
            if (quality)
                EXPECT_GT(light->source.x * static_cast<float>(side), 0) << "it comes from there at once";
            else
                EXPECT_EQ(light->lightPos, (Vector2{0, 0.5f})) << "it is fixed";
            // Goes to another width and back to 1920. A resize makes the effects work out their
            // positions anew, and the panel shown last must still win.
            for (const int width : {1600, 1920}) {
                ScreenInfo::SetResolution(width, 1080, true);
                Play(3 * FRAME);
                EXPECT_GT(light->lightVec.y * static_cast<float>(side), 0) << width;
            }
        }
        for (const auto& panel : {left, right}) DestroyNow(panel.Get());
    }
}

// The panel opens in a wide window and closes in an upright one. Putting back the settings noted
// at its opening would leave those of the wide window, so the result is compared with the upright
// values measured at the start.
TEST_ALONE(LitPanels, TheLightSuitsAWindowThatWasTurnedWhileAPanelWasOpen)
{
    const auto turn = [](int width, int height) {
        ScreenInfo::SetResolution(width, height, true);
        Play(3 * FRAME);
        return Light();
    };
    const auto upright = turn(1080, 2340);
    turn(1920, 1080);
    const auto panel = Open();
    turn(1080, 2340);
    DestroyNow(panel.Get());
    Play(2 * FRAME);
    EXPECT_EQ(Light(), upright);
}

TEST_ALONE(LitPanels, ABlurredBackgroundStaysWhenLightShaftsClose)
{
    UIBkgCapture::uiBkgBlurEnabled = true;
    const auto background = Picture(LitCanvas::Root()), shafts = Child(LitCanvas::Root());
    background->AddComponent<UIBkgCapture>();
    shafts->AddComponent<UIGodrayRender>();
    Play(10 * FRAME);
    DestroyNow(shafts.Get());
    // The first check comes straight after the destruction, before any frame, and the others after
    // each of the next three. An image that goes dark for a single frame is caught, which one
    // check at the end would miss.
    for (int frame = 0; frame < 4; ++frame) {
        EXPECT_TRUE(background->GetComponent<Image>()->enabled());
        Play(FRAME);
    }
}

TEST_ALONE(LitPanels, TheBurnRunsWithTheClosingClipAndWaterSurvivesAnUprightDevice)
{
    // Counted before the view exists, so the last check covers the textures of the burn and of
    // both water vessels.
    const int lent = RenderTexture::lentCount();
    const auto panel = AppFacade::uiManager->InstantiateUIView("Story", false, false);
    const auto player = panel->InChildren<ClipPlayer>();
    const auto burn = Picture(&player->gameObject())->AddComponent<PostCombustion>();
    burn->gameObject().rectTransform()->SetSizeDelta({400, 200});
    burn->combustMaterial = NewMaterial();
    burn->Distortion = 4;
    const auto water = Child(panel)->AddComponent<UIwaterSim2D>();
    water->simMat = NewMaterial();
    // Gravity lies wholly along y, with nothing sideways. The check of _GyroVec.w below also
    // catches a result that isn't a number, since NaN never equals 0.
    DeviceInput::acceleration = {0, 1, 0};
    Play(0.2);
    EXPECT_FALSE(burn->combustMaterial->GetTexture("_BlendTexture"));
    player->Play("ui_3rd_bkg_close");
    Play(0.2);
    // The texture appears only once the closing clip plays, and it is as wide as the burn's own
    // rectangle, 400. Distortion, set to 4 above, arrives in the material as _UStrength.
    EXPECT_EQ(burn->combustMaterial->GetTexture("_BlendTexture")->width(), 400);
    EXPECT_EQ(burn->combustMaterial->GetFloat("_UStrength"), 4);
    EXPECT_EQ(water->simMat->GetVector("_GyroVec").w, 0);
    EXPECT_EQ(ShaderGlobals::GetTexture("_WaveRT")->width(), 100);
    // A second vessel, 9999 wide, joins while the first one's waves are in _WaveRT. The global
    // scale must stay at 1 and not be worked out from the newcomer's size.
    const auto wider = Child(panel);
    wider->rectTransform()->SetSizeDelta({9999, 100});
    wider->AddComponent<UIwaterSim2D>();
    Play(0.2);
    EXPECT_EQ(ShaderGlobals::GetVector("_BkgScle").x, 1) << "of the vessel whose waves are shown";
    DestroyNow(panel.Get());
    EXPECT_EQ(RenderTexture::lentCount(), lent);
}

TEST_ALONE(LitPanels, AShownCharacterCastsItsShadowAndNudgesTheLightAsItTurns)
{
    UIGodrayRender::uiGodrayEnabled = HaloArray::uiHaloEnabled = true;
    const auto screen = Open();
    const auto portrait = AppFacade::uiManager->InstantiateUIView("Portrait", false, false);
    // The portrait goes below the screen that has the light shafts, so that its shadow can reach
    // their material: rays->RenderMat is expected to hold the avatar's mask.
    portrait->transform().SetParent(&screen->transform(), false);
    const auto avatar = portrait->InChildren<GUIs::UIAvatar>();
    const auto flares = Child(&avatar->gameObject());
    flares->AddComponent<CanvasGroup>();
    flares->rectTransform()->SetAnchoredPosition({37.4f, 12.6f});
    const auto flare = Picture(flares)->AddComponent<FlareOffset>();
    avatar->SetUIHaloActive(true);
    avatar->SetGodRayShadowActive(true, nullptr);
    avatar->CreateRenderTexture(400, 600, true);
    Play(0.5);
    EXPECT_TRUE(flare->gameObject().GetComponent<Image>()->material()->IsKeywordEnabled("_RChannelAsAlpha"))
        << "else it is hidden everywhere";
    const auto shadow = portrait->InChildren<UIGodRayShadow>();
    EXPECT_TRUE(shadow->maskTex);
    EXPECT_EQ(portrait->InChildren<HaloArray>()->maskTex, shadow->maskTex);

    const auto rays = screen->GetComponent<UIGodrayRender>()->RenderMat;
    EXPECT_EQ(rays->GetTexture("_AlphaTex"), shadow->maskTex);
    avatar->ReleaseRTMemory();
    EXPECT_FALSE(rays->GetTexture("_AlphaTex")) << "others draw on it now";
    // Takes a texture of the same size from the pool between release and restore, so the avatar
    // may come back with a different one. The shadow, the halo and the shafts must then all follow
    // to the new texture.
    const auto other = RenderTexture::GetTemporary(shadow->maskTex->width(), shadow->maskTex->height());
    avatar->RestoreRTMemory();
    Play(2 * FRAME);
    // The mask is the texture that carries the alpha: a separate one if the material has
    // _SEPARATE_ALPHA switched on, otherwise the picture itself.
    const auto picture = avatar->curMaterial->IsKeywordEnabled("_SEPARATE_ALPHA")
                             ? avatar->curMaterial->GetTexture("_SeparateAlphaTex")
                             : avatar->avatarImage()->texture();
    EXPECT_EQ(shadow->maskTex, picture);
    EXPECT_EQ(rays->GetTexture("_AlphaTex"), picture);
    // A second caster takes over _AlphaTex while it is shown. The portrait's halo keeps its own
    // mask all the while, and the shafts return to the portrait when the sign is hidden.
    const auto sign = Child(screen)->AddComponent<UIGodRayShadow>();
    sign->occlusion = true;
    const Ref<Texture> plate = New<Texture2D>(8, 8, TextureFormat::ARGB32, false);
    sign->Init({1, 1}, plate.Get(), nullptr, false);
    EXPECT_EQ(rays->GetTexture("_AlphaTex"), plate);
    sign->gameObject().SetActive(false);
    EXPECT_EQ(rays->GetTexture("_AlphaTex"), picture) << "who hid the rays before hides them again";
    EXPECT_EQ(portrait->InChildren<HaloArray>()->maskTex, picture);
    RenderTexture::ReleaseTemporary(other.Get());

    const auto wheel = Child(screen);
    const auto first = screen->InChildren<UIGodRayShadow>();
    // Copies a running caster and destroys the original a frame later. The copy must go on
    // drawing, so it can't depend on a mesh that dies with the original.
    const auto caster = Instantiate(first.Get(), first->transform().parent(), false);
    Play(FRAME);
    DestroyNow(&first->gameObject());
    caster->wheel = &wheel->transform();
    caster->cycleTime = 4;
    Play(FRAME);
    const float before = wheel->transform().eulerAngles().z;
    Play(1);
    // One second of a four-second cycle is a quarter turn, 360 / 4 = 90. Repeat keeps that true
    // across the wrap: from 300 to 30 degrees the difference is -270, which becomes 90.
    EXPECT_NEAR(Mathx::Repeat(wheel->transform().eulerAngles().z - before, 360), 90, 1);
    EXPECT_TRUE(caster->mesh) << "its own";

    RecordingDevice& device = RecordingDevice::Get();
    device.level = RecordingDevice::Level::Draws;
    // The screen is squashed to a tenth of its height and then opened fully. Both the grid that is
    // drawn and the mask's mapping have to use the current scale, not the one they started with.
    for (const float height : {0.1f, 1.0f}) {  // as a window opens
        screen->transform().SetLocalScale({1, height, 1});
        Play(3 * FRAME);
        const Matrix4 drawn = device.Draws({.mesh = "Procedural Grid", .stage = CameraEvent::BeforeForwardOpaque}).at(0).model;
        EXPECT_EQ(drawn, caster->transform().localToWorld());
        EXPECT_EQ(flare->transform().position(), flares->transform().position());
        // ST.y is the canvas height divided by the caster's height as it appears on screen. At
        // scale 0.1 the caster appears ten times lower, so ST.y must be ten times larger than at
        // scale 1.
        EXPECT_NEAR(caster->ST.y * caster->gameObject().rectTransform()->rect().height * height, LitCanvas::Size().y, 0.1f);
    }
    ScreenInfo::SetResolution(1080, 2340, true);  // it is turned
    // A turn about z changes the caster's outline on screen but not its size. ST.x must still be
    // the canvas width over the caster's own width, whatever the angle.
    caster->transform().SetLocalEulerAngles({0, 0, 30});
    Play(3 * FRAME);
    EXPECT_EQ(caster->ST.x * caster->gameObject().rectTransform()->rect().width, LitCanvas::Size().x);
    EXPECT_LT(caster->ST.x, caster->ST.y);
    avatar->rectTransform().SetSizeDelta({300, 300});
    avatar->rectTransform().SetAnchoredPosition({37, 12});
    Play(2 * FRAME);
    // The avatar's image shows only the part uvRect of its texture. The mapping is therefore the
    // canvas height over 300, times the share uvRect.height; without that factor the shadow would
    // be cast from the whole picture.
    EXPECT_NEAR(shadow->ST.y * 300, avatar->avatarImage()->uvRect().height * LitCanvas::Size().y, 1);
    const auto halo = portrait->InChildren<HaloArray>();
    EXPECT_NEAR(halo->_scale.x, halo->scale.x * LitCanvas::Size().x / LitCanvas::ReferenceResolution().x, 1e-4f);
    EXPECT_NEAR(halo->ST.y * 300, avatar->avatarImage()->uvRect().height * LitCanvas::Size().y, 1);
    // The size changes while the avatar has no texture, so the halo has to pick up both the new
    // height of 200 and the new uvRect when the texture returns.
    avatar->ReleaseRTMemory();
    avatar->rectTransform().SetSizeDelta({300, 200});
    Play(FRAME);
    avatar->RestoreRTMemory();
    Play(2 * FRAME);
    EXPECT_NEAR(halo->ST.y * 200, avatar->avatarImage()->uvRect().height * LitCanvas::Size().y, 1) << "it shows another part";

    const auto light = LitCanvas::LightManager();
    EXPECT_EQ(light->lightVec.y, light->defultAngle.y);
    // With the light switched off, nothing but the avatar's move can change the halo's position,
    // so the halo must notice the move by itself.
    light->SetEnabled(false);  // as on a device that lies still
    const Vector3 source = halo->pos;
    avatar->rectTransform().SetAnchoredPosition({-303, 121});
    Play(FRAME);
    EXPECT_GT(Vector3::Distance(halo->pos, source), 0.1f) << "its flares move along";
    light->SetEnabled(true);
    // A turn of 30 degrees pushes the light aside within one frame, by more than a degree; half a
    // second later it is back at its resting angle.
    avatar->model()->SetEulerAngles({0, avatar->model()->eulerAngles().y + 30, 0});
    Play(FRAME);
    EXPECT_GT(std::abs(light->lightVec.y - light->defultAngle.y), 1);
    Play(0.5);
    EXPECT_NEAR(light->lightVec.y, light->defultAngle.y, 0.1f);
    // From 359 to 1 is a turn of +2 degrees. Taken as 1 - 359 = -358 it would push the light to
    // the other side, so the check below asks for the direction as well as the amount.
    avatar->model()->SetEulerAngles({0, 359, 0});
    Play(0.5);
    avatar->model()->SetEulerAngles({0, 1, 0});
    Play(FRAME);
    EXPECT_LT(light->lightVec.y, light->defultAngle.y - 1) << "the short way past north";

    // The flares made by hand are gone, so switching the halo off and on has to bring others,
    // complete with mask and position.
    DestroyNow(flares.Get());
    avatar->SetUIHaloActive(false), avatar->SetUIHaloActive(true);
    Play(0.2);
    const auto next = portrait->InChildren<FlareOffset>();
    EXPECT_NE(next->gameObject().GetComponent<Image>()->material()->GetTexture("_MaskTex"), nullptr);
    EXPECT_NE(next->transform().position(), next->transform().parent()->position()) << "it follows the light";
}

TEST_ALONE(LitPanels, AHiddenCharacterCastsNoShadowAndLeavesNothing)
{
    UIGodrayRender::uiGodrayEnabled = true;
    const auto screen = Open();
    const auto portrait = AppFacade::uiManager->InstantiateUIView("Portrait", false, false);
    portrait->transform().SetParent(&screen->transform(), false);
    // Hidden before its shadow is ever asked for; the search below passes true, as the avatar is
    // now on an inactive object.
    portrait->SetActive(false);
    const auto avatar = portrait->InChildren<GUIs::UIAvatar>(true);
    avatar->CreateRenderTexture(400, 600, true);
    Event<>& resized = AppFacade::winSizeManager->onWindowSizeChanged;
    bool isHeard = false;
    const int listener = resized.Add([&] { isHeard = true; });
    // The first round only sets the mark, since a first use may create things that are meant to
    // stay. From the second round on, switching the shadow on and off must leave no additional
    // UIGodRay object.
    std::optional<Census> before;
    for (int time = 0; time < 2; ++time) {
        avatar->SetGodRayShadowActive(true, nullptr);
        EXPECT_FALSE(screen->GetComponent<UIGodrayRender>()->RenderMat->GetTexture("_AlphaTex"));
        avatar->SetGodRayShadowActive(false, nullptr);
        Play(3 * FRAME);
        if (before) EXPECT_EQ(Census::Take().GrowthSince(*before).find("UIGodRay"), std::string::npos);
        before = Census::Take();
    }
    // Removing the shadow must take only its own listener from the event. This one was added
    // before it and must still be called.
    resized.Raise();
    EXPECT_TRUE(isHeard) << "others still hear of the window";
    // The event outlives this test, while the listener refers to the local isHeard.
    resized.Remove(listener);
}

TEST_ALONE(LitPanels, ASceneObjectDestroyedWhileDrawingReturnsPanelAndCamera)
{
    ASSERT_TRUE(PlayUntil("dz.me ~= nil"));
    const auto camera = Manager::CameraManager::worldCamera();
    // The two things a scene object borrows from the world camera: a command buffer and the layer
    // bit in the culling mask.
    const auto state = [&] {
        return std::pair<size_t, int>(camera->CommandBuffers(CameraEvent::AfterForwardAlpha).size(), camera->cullingMask);
    };
    Play(0.5);
    const auto before = state();
    const auto panel = Child(LitCanvas::Root());
    const auto interface = panel->InParents<CanvasScaler>();
    interface->referenceResolution = {1320, 1080};  // as on an upright screen
    Play(FRAME);
    const float width = interface->gameObject().rectTransform()->rect().width;
    const Vector3 place = panel->transform().localPosition();
    const auto shown =
        SceneUI::SceneUIObject::CreateUIObject(&panel->transform(), GameObject::CreatePrimitive(Primitive::Cube).Get(), true);
    shown->StartRendereringInUI();
    Play(3 * FRAME);
    EXPECT_EQ(panel->InParents<Canvas>()->worldCamera, camera);
    EXPECT_NEAR(panel->InParents<Canvas>()->gameObject().rectTransform()->rect().width, width, 0.1f);
    camera->gameObject().GetComponent<RenderPipeline::SceneRenderTarget>()->ApplySceneRT(320, 180, true, {0, 0, 320, 180});
    Play(3 * FRAME);
    EXPECT_EQ(camera->pixelRect().width, 320);
    EXPECT_NEAR(panel->InParents<Canvas>()->gameObject().rectTransform()->rect().width, width, 0.1f) << "in a coarser scene";
    // One additional buffer, and bit 5 (value 32) added to the mask that was there; the shift
    // binds tighter than the or.
    EXPECT_EQ(state(), std::pair(before.first + 1, before.second | 1 << 5));
    shown->gameObject().SetActive(false);
    Play(FRAME);
    EXPECT_EQ(state(), before) << "a hidden one draws nothing";
    EXPECT_FALSE(panel->InParents<Canvas>(true)->enabled()) << "and takes no touches";
    shown->gameObject().SetActive(true);
    Play(2 * FRAME);
    EXPECT_EQ(state().first, before.first + 1);
    // A second scene object starts and is destroyed while the first still draws. The layer must
    // stay in the mask until the last user has gone.
    const auto other = SceneUI::SceneUIObject::CreateUIObject(nullptr, panel.Get(), false);
    other->StartRendereringInUI();
    Play(FRAME);
    DestroyLater(&other->gameObject());
    Play(FRAME);
    EXPECT_EQ(camera->cullingMask, before.second | 1 << 5);
    // Another writer replaces the whole mask with 4. Starting again has to give 4 | 32 = 36,
    // without bringing back bits of the mask from before.
    camera->cullingMask = 4;  // a cutscene writes it
    shown->StartRendereringInUI();
    EXPECT_EQ(camera->cullingMask, 4 | 1 << 5) << "each start takes the layer again, and only that";
    DestroyNow(&shown->gameObject());
    Play(2 * FRAME);
    // Expects the mask from before the first start, not the 4 written in between.
    EXPECT_EQ(state(), before);
    EXPECT_EQ(panel->transform().parent(), &LitCanvas::Root()->transform());
    EXPECT_EQ(panel->transform().localPosition(), place);
}

TEST_ALONE(LitPanels, APanelGoesHomeAfterSeveralSceneObjects)
{
    ASSERT_TRUE(PlayUntil("dz.me ~= nil"));
    const auto panel = Child(LitCanvas::Root()), above = Child(LitCanvas::Root());
    const auto home = panel->transform().parent();
    const auto show = [&] {
        return SceneUI::SceneUIObject::CreateUIObject(&panel->transform(), GameObject::Create("shown").Get(), false);
    };
    Ref<SceneUI::SceneUIObject> shown = show();
    // The old object is only marked for destruction when the next one takes the panel, so for a
    // moment both have a claim to it. The end of the old one must not pull the panel away from the
    // new one.
    for (int i = 0; i < 2; ++i) {
        DestroyLater(&shown->gameObject());
        shown = show();
        Play(2 * FRAME);
        EXPECT_NE(panel->transform().parent(), home) << "the new object has it";
    }
    const auto place = panel->transform().parent();
    // Here two objects are alive at once and the later one holds the panel. When it goes, the
    // panel returns to the earlier one and not straight home.
    const auto inFront = show();
    EXPECT_NE(panel->transform().parent(), place);
    DestroyLater(&inFront->gameObject());
    Play(2 * FRAME);
    EXPECT_EQ(panel->transform().parent(), place) << "the one before still shows";
    DestroyLater(&shown->gameObject());
    Play(2 * FRAME);
    ASSERT_TRUE(panel);
    EXPECT_EQ(panel->transform().parent(), home);
    // Directly below its neighbour again, as at the start; merely setting the parent could leave
    // it at the end, drawn above what used to cover it.
    EXPECT_EQ(panel->transform().siblingIndex(), above->transform().siblingIndex() - 1);
}

TEST_ALONE(LitPanels, AnUnscaledClipPlaysWhileTimeStandsStill)
{
    const auto window = AppFacade::uiManager->InstantiateUIView("Story", false, false)->InChildren<ClipPlayer>();
    const auto player = window->gameObject().AddComponent<GUIs::UnscaleAnimation>();
    // Kept disabled while clip and loop are assigned, so that enabling it starts with both in
    // place.
    player->SetEnabled(false);
    player->clip = window->State("ui_3rd_bkg_close")->clip;
    player->loop = true;
    player->SetEnabled(true);
    Time::timeScale = 0;
    for (int frame = 0; frame < 45; ++frame) FrameLoop::Step(FRAME);
    // Scaled time stands still, so the window can only have reached this height because the player
    // moved the clip on by unscaled time.
    EXPECT_NEAR(window->transform().localScale().y, 0.55f, 0.01f);
}

}
