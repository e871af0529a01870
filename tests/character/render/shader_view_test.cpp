/*
 * Checks what a ShaderView does to the materials, draw settings and camera command buffers of its
 * registered renderers, and that it can undo it. The usual path is to wear a few hand-made
 * materials, switch an effect on, look at the renderer's slots or the recorded draws, switch it
 * off and compare with the state before. Several tests lay effects over one another, where the
 * order of the calls decides what is seen. Some also change state outside the view, such as shader
 * globals, the world camera, the material pool and the shader configuration.
 */
#include "app/const/shader_config_data.h"
#include "character/model/lod_submesh_mask.h"
#include "character/render/drawers/late_depth_drawer_behaviour.h"
#include "entities/movable/movable_entity.h"
#include "host/kits/native_libraries.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/frame_loop.h"
#include "render/environment/lightmap/volumetric_lightmap_runtime.h"
#include "render/environment/water/under_water_set.h"
#include "render/utility/dye_color_swift.h"
#include "render/utility/render_with_outline.h"
#include "render/utility/renderer_subqueue_offset.h"
#include "shader_view_fixture.h"
#include "support/allocations.h"
#include "support/movement_mode.h"

#include <functional>

TEST_ALONE(ShaderViewTest, InstancesAreSharedWithinAViewAndReturnToThePool)
{
    const auto cloth = Shared("CharacterPBR", "cloth");
    // Differs from the 0.5 expected of the reused material further down, which tells a copied
    // value from one left behind.
    cloth->SetFloat("_Cutoff", 0.25f);
    Renderer *first = Wear(ModelPart::Body, {cloth, nullptr}), *second = Wear(ModelPart::AddOn, {cloth});
    const auto instance = first->sharedMaterial();
    EXPECT_NE(instance, cloth);
    EXPECT_EQ(second->sharedMaterial(), instance);
    // A second registration, even under another part, must not make an instance of the instance.
    // The empty slot stays empty.
    view->RegisterRenderer(first, ModelPart::Hair);
    EXPECT_EQ(first->sharedMaterials(), (Materials{instance, nullptr}));
    // A renderer without materials is not taken on, so it cannot be found afterwards.
    EXPECT_FALSE(view->FindRenderer(Wear(ModelPart::Body, {})));

    view->UnregisterRenderer(first);
    EXPECT_EQ(first->sharedMaterial(), cloth);
    // The second renderer still wears the instance, so it must keep its values and not go back to
    // the pool when the first one leaves.
    EXPECT_EQ(instance->GetFloat("_Cutoff"), 0.25f);
    // Emptied before the last wearer leaves, so that the next material handed out can be expected
    // to be this very instance.
    ShaderView::ClearMaterialPool();
    view->UnregisterRenderer(second);
    const auto reused = ShaderView::GetMaterial(*Shared("CharacterPBR", "other"));
    EXPECT_EQ(reused, instance);
    EXPECT_EQ(reused->name, "other");
    EXPECT_EQ(reused->GetFloat("_Cutoff"), 0.5f);

    Materials many(17);
    for (auto& material : many) material = ShaderView::GetMaterial(*cloth);
    // The loop copies each Ref, so the entries of many stay set and equal null only once their
    // object is destroyed. One of the seventeen is, which means the pool keeps sixteen.
    for (auto material : many) ShaderView::RecycleMaterial(material);
    DestroyPending();
    EXPECT_EQ(std::ranges::count(many, nullptr), 1);
}

TEST_ALONE(ShaderViewTest, LevelsOfDetailChooseSubmeshesAndShaders)
{
    SkinnedMeshRenderer* body =
        NewSkin({Shared("CharacterSkin"), Shared("CharacterPBR", "a_clothSimMatetrial"), Shared("FurShader")});
    // The component must be there before registration, hence NewSkin and not Wear.
    body->gameObject().AddComponent<LODSubmeshMask>()->SetMask(LODLevel::LODLevel2, 4);
    view->RegisterRenderer(body, ModelPart::Body);
    EXPECT_FALSE(body->sharedMaterial()->IsShaderPassEnabled("Always"));
    view->SetRendererLod(body, LODLevel::LODLevelHD);
    EXPECT_TRUE(body->sharedMaterial()->IsShaderPassEnabled("Always"));
    view->SetRendererSubmeshLod(body, true, -1);
    // With all bits allowed, only bit 1 is excluded: the slot of the material named
    // a_clothSimMatetrial.
    EXPECT_EQ(body->excludedMaterialMask, 2u);
    view->SetRendererLod(body, LODLevel::LODLevel2);
    view->SetRendererSubmeshLod(body, false, 7);
    // The mask component holds 4 for this level. Taking it from the 7 passed in leaves 3, so slots
    // 0 and 1 are drawn and every other bit is excluded.
    EXPECT_EQ(body->excludedMaterialMask, ~3u);

    // A queue set by hand has to survive the change of shader below.
    body->sharedMaterials()[2]->SetRenderQueue(2900);
    view->SetFurMaterialLOD(LODLevel::LODLevel1);
    // A level outside the known ones must leave the shader of the level before in place.
    view->SetFurMaterialLOD(LODLevel(7));
    EXPECT_EQ(Shaders(body), "CharacterSkin CharacterPBR FurShaderLOD1");
    EXPECT_EQ(body->sharedMaterials()[2]->renderQueue(), 2900);

    Renderer* hair = Wear(ModelPart::Hair, {Shared("Hair/Hair")});
    view->SetRendererLod(hair, LODLevel::LODLevel1);
    EXPECT_EQ(Shaders(hair), "HairLOD1");
    EXPECT_EQ(hair->sharedMaterial()->GetFloat("_Cutoff"), 0.45f);
    // Set after the hair was registered, so the view has to read the configuration when it
    // switches the level.
    Const::ShaderConfigData::instance()->defaultHairQueue = 2990;
    view->SetRendererLod(hair, LODLevel::LODLevel0);
    EXPECT_EQ(hair->sharedMaterial()->renderQueue(), 2990) << "not that of the shader";
}

TEST_ALONE(ShaderViewTest, AuthoredShadowModesSurviveSwitching)
{
    using enum ShadowCasting;
    // TwoSided is the row to watch: registering turns it into On, but switching off and on again
    // brings back the authored TwoSided. ShadowsOnly stays the same throughout, since turning it
    // off would lose a shadow that has no visible surface.
    const struct {
        ShadowCasting authored, registered, switchedOff;
    } cases[] = {{On, On, Off}, {Off, Off, Off}, {TwoSided, On, Off}, {ShadowsOnly, ShadowsOnly, ShadowsOnly}};
    for (const auto& [authored, registered, switchedOff] : cases) {
        Renderer* skin = NewSkin({Shared("CharacterPBR")});
        skin->shadowCastingMode = authored;
        view->SetShadowCastingOn(true);
        view->RegisterRenderer(skin, ModelPart::Body);
        EXPECT_EQ(skin->shadowCastingMode, registered);
        view->SetShadowCastingOn(false);
        EXPECT_EQ(skin->shadowCastingMode, switchedOff);
        view->SetShadowCastingOn(true);
        EXPECT_EQ(skin->shadowCastingMode, authored);
        // Left switched off on purpose, so that the authored mode can only come back through
        // unregistering.
        view->SetShadowCastingOn(false);
        view->UnregisterRenderer(skin);
        EXPECT_EQ(skin->shadowCastingMode, authored);
    }
}

TEST_ALONE(ShaderViewTest, TheMainPlayerIsDarkenedByAnyCauseAndOthersOnlyByAll)
{
    const auto material = Wear(ModelPart::Body, {Shared("CharacterPBR")})->sharedMaterial();
    const Renderer* wings = Wear(ModelPart::Fly, {Shared("CharacterPBR")});
    // Half transparent wings may show another material than their own. The helper below checks
    // that it follows the body's darkness.
    view->SetTransparentAlpha(0.5f, ModelPart::Fly);
    const auto isDarkened = [&] {
        const bool isDark = material->GetFloat("_DarkCharacterCtrl") == 1;
        EXPECT_EQ(wings->sharedMaterial()->GetFloat("_DarkCharacterCtrl"), isDark ? 1 : 0);
        return isDark;
    };
    EXPECT_TRUE(isDarkened());
    // For anyone but the main player, taking away one cause is enough to end the darkening.
    view->SetDarkWorldAffectEntity(ShaderView::BLINDNESS, false);
    EXPECT_FALSE(isDarkened());
    // Becoming the main player darkens nothing by itself. From here a single cause, SKILL, is
    // enough, although BLINDNESS stays switched off.
    view->SetIsMainPlayer();
    EXPECT_FALSE(isDarkened());
    view->SetDarkWorldAffectEntity(ShaderView::SKILL, true);
    EXPECT_TRUE(isDarkened());
}

TEST(ShaderView, AWeakerCauseCannotDarkenTheWorld)
{
    using V = ShaderView;
    const auto world = [] { return ShaderGlobals::GetVector("_DarkWorldScale"); };
    const auto characters = [] { return ShaderGlobals::GetFloat("_DarkCharacterScale"); };
    // The globals hold one minus the value passed: 0.25 and 0.5 become 0.75 and 0.5 for world and
    // sky, and 0.75 becomes 0.25 for characters. The three calls after this pair come from weaker
    // causes and must change none of it.
    V::ChangeGlobalDarkWorldAndSkyValue(0.25f, 0.5f, V::TIMELINE);
    V::ChangeGlobalDarkWorldCharValue(0.75f, V::TIMELINE);
    V::EnableGlobalDarkWorld(true, V::BLINDNESS);
    V::ChangeGlobalDarkWorldValue(0, V::SKILL);
    V::ChangeGlobalDarkWorldAndSkyValue(0, 0, V::BLINDNESS);
    EXPECT_EQ(world(), (Vector4{0.75f, 0.5f, 0, 0}));
    EXPECT_EQ(characters(), 0.25f);

    V::EnableGlobalDarkWorld(false, V::TIMELINE);
    // With TIMELINE gone SKILL gets through. Setting only the world value moves the sky along with
    // it, so both become 0.25.
    V::ChangeGlobalDarkWorldValue(0.75f, V::SKILL);
    EXPECT_EQ(world(), (Vector4{0.25f, 0.25f, 0, 0}));
    // The largest float below 1. It has to count as full light and release the priority, or a fade
    // ending a rounding error short would block weaker causes for good.
    V::ChangeGlobalDarkWorldValue(0.99999994f, V::SKILL);
    EXPECT_EQ(V::currentDarkWorldPriority, V::NONE);
    EXPECT_EQ(characters(), 0);

    V::EnableGlobalDarkWorld(true, V::BLINDNESS);
    V::EnableGlobalDarkWorld(false, V::TIMELINE);
    EXPECT_EQ(characters(), 0) << "the strongest lights the world, whoever has darkened it";
}

TEST_ALONE(ShaderViewTest, ACharacterTakesOnTheLightThatIsBakedAroundIt)
{
    // Static because the lambdas passed as native functions capture nothing, yet must see the
    // value change during the test.
    static bool isInHall = true;
    NativeLibraries::Find("VolumetricLightmap")
        .Function("SampleVolumetricLightmap",
                  [](intptr_t, Vector3, float* harmonics) {
                      // Index 26 has to arrive as z of the vector at index 6 in _VlmValues.
                      if (isInHall) harmonics[26] = 0.7f;
                      return isInHall;
                  })
        .Function("SampleVolumetricShadowmap", [](intptr_t, Vector3) { return isInHall; });
    auto& baked = VolumetricLightmap::VolumetricLightmapRuntime::instance();
    baked.LoadVlmData("hall");
    baked.LoadVsmData("hall");
    EXPECT_EQ(log.Take("No such file"), 2) << "there are no such files";

    const auto cloth = Wear(ModelPart::Body, {Shared("CharacterPBR")})->sharedMaterial();
    const Renderer* wings = Wear(ModelPart::Fly, {Shared("CharacterPBR")});
    view->SetTransparentAlpha(0.5f, ModelPart::Fly);
    view->SetEntityTransform(&camera->transform());
    for (const bool inside : {true, false}) {
        isInHall = inside;
        // 120 steps of 0.05 make 6 seconds, enough for the shadow value to settle within 0.02 of
        // its target.
        for (int frame = 0; frame < 120; ++frame) FrameLoop::Step(0.05f);
        for (const auto& material : {cloth, wings->sharedMaterial()}) {
            EXPECT_EQ(material->GetVectorArray("_VlmValues").at(6).z, inside ? 0.7f : 0);
            EXPECT_NEAR(material->GetFloat("_VolumetricShadow"), inside ? 1 : 0, 0.02f);
        }
        // Put on after the value has settled. It must show that value within 0.1 seconds and not
        // start a slow change of its own.
        const auto hat = Wear(ModelPart::AddOn, {Shared("CharacterPBR")})->sharedMaterial();
        Play(0.1);
        EXPECT_NEAR(hat->GetFloat("_VolumetricShadow"), inside ? 1 : 0, 0.02f);
    }
}

TEST_ALONE(ShaderViewTest, ColoursProbesAndDepthReachTheirParts)
{
    const auto cloth = Shared("CharacterPBR"), eye = Shared("EyeBall");
    // Both start at 1, so the 0 found on the eyes can only come from DisableEyeballZWrite.
    for (const auto& material : {cloth, eye}) material->SetFloat("_ZWrite", 1);
    Renderer *body = Wear(ModelPart::Body, {cloth, nullptr}), *eyes = Wear(ModelPart::Eye, {eye});
    view->SetMainColor(Color::Red);
    view->DisableEyeballZWrite(true);
    view->SetProbeActive(false, true);
    for (const auto& material : {body->sharedMaterial(), eyes->sharedMaterial()})
        EXPECT_EQ(material->GetColor("_MainColor"), Color::Red);
    EXPECT_EQ(std::pair(body->sharedMaterial()->GetFloat("_ZWrite"), eyes->sharedMaterial()->GetFloat("_ZWrite")),
              std::pair(1.0f, 0.0f));
    EXPECT_GT(eye->renderQueue(), cloth->renderQueue()) << "or the skin would cover what writes no depth";
    // Light probes were switched off and reflection probes on, in that order of arguments.
    EXPECT_EQ(std::pair(eyes->lightProbeUsage, eyes->reflectionProbeUsage), std::pair(0, 2));

    view->SetGhostMode(true, Color::Blue);
    EXPECT_EQ(view->GetGhostMaterials(eyes), eyes->sharedMaterials());
    EXPECT_TRUE(view->GetTransparentMaterials(eyes).empty());
    // While the ghost covers the model, the first call walks the materials being shown and the
    // second the view's own instances beneath them. Both report an empty slot as null, so a
    // callback must be ready for that.
    Materials current, runtime;
    view->ProcessCurrentMaterials([&](Renderer*, Material* material) { current.emplace_back(material); });
    view->ProcessRuntimeMaterials([&](Renderer*, Material* material) { runtime.emplace_back(material); });
    EXPECT_EQ(current, (Materials{body->sharedMaterials()[0], nullptr, eyes->sharedMaterial()}));
    EXPECT_EQ(runtime, (Materials{view->GetRuntimeMaterials(body)[0], nullptr, view->GetRuntimeMaterials(eyes)[0]}));
}

TEST_ALONE(ShaderViewTest, OverridesComeOffAndGiveBackTheirLoads)
{
    const auto eye = Load<Material>(EyeAsset);
    // The baseline for the counts below. The Ref in eye stays alive throughout, so any difference
    // is a load that was taken and not given back.
    const int holds = Holds(eye);
    Renderer *body = Wear(ModelPart::Body, {Shared("CharacterPBR")}),
             *hat = Wear(ModelPart::AddOn, {Shared("Beard"), Shared("Eyelash")});
    const Materials own = hat->sharedMaterials();

    EXPECT_TRUE(view->SetReplacementMaterial(EyeAsset));
    // A replacement also covers what is registered while it is on, here a renderer that joins
    // late.
    EXPECT_EQ(Wear(ModelPart::Fly, {Shared("Beard")})->sharedMaterial(), eye);
    view->SetGhostMode(true, Color::Blue);
    view->RefreshTransparentMaterials();
    EXPECT_EQ(hat->sharedMaterials(), view->GetGhostMaterials(hat));
    // Setting the same asset again moves it above the ghost. It is now loaded for a second time,
    // and the single reset below must still bring the count back to the baseline.
    EXPECT_TRUE(view->SetReplacementMaterial(EyeAsset));
    view->RefreshTransparentMaterials();
    EXPECT_EQ(hat->sharedMaterial(), eye) << "what came last is seen";
    view->SetGhostMode(false, Color::Blue);
    EXPECT_TRUE(view->SetReplacementMaterial(""));
    EXPECT_EQ(Holds(eye), holds);

    // The hat has two slots, 0 and 1, so slot 2 is refused.
    EXPECT_FALSE(view->DirectReplaceMaterial(hat, EyeAsset, 2));
    EXPECT_TRUE(view->DirectReplaceMaterial(hat, EyeAsset, 1));
    // Accepted, yet slot 0 goes on showing Beard: the replacement of slot 1 stays the one in
    // force. That is why recovering slot 0 fails further down and recovering slot 1 succeeds.
    EXPECT_TRUE(view->DirectReplaceMaterial(hat, EyeAsset, 0));
    EXPECT_EQ(Shaders(hat), "Beard EyeBall");
    // The hat keeps its directly replaced slot, while the body takes the new material.
    view->SetRefMaterial(Shared("FurShader").Get(), true);
    EXPECT_EQ(Shaders(body) + " " + Shaders(hat), "FurShader Beard EyeBall");
    EXPECT_NE(view->GetRuntimeMaterials(body), body->sharedMaterials()) << "a dye must reach its own";
    EXPECT_FALSE(view->RecoverMaterial());
    EXPECT_EQ(Shaders(body), "CharacterPBR");

    EXPECT_FALSE(view->RecoverDirectReplaceMaterial(hat, 0));
    EXPECT_TRUE(view->RecoverDirectReplaceMaterial(hat, 1));
    EXPECT_EQ(hat->sharedMaterials(), own);
    view->UnregisterRenderer(hat);
    EXPECT_EQ(Holds(eye), holds);

    // The second call follows without a recovery between them, so it has to give back the load of
    // the first material itself.
    view->SetRefMaterial(Load<Material>(EyeAsset).Get(), false);
    view->SetRefMaterial(Shared("Beard").Get(), false);
    EXPECT_EQ(Holds(eye), holds) << "one load, however many renderers showed it";
}

TEST_ALONE(ShaderViewTest, TheInterfaceDrawsCoverageWithOtherMaterialsAndBlends)
{
    // Set before the hair is worn, so the view is already in its interface state when it registers
    // the renderer.
    view->modelView->showInUI = true;
    Renderer* hair = Wear(ModelPart::Hair, {Shared("Hair/Hair"), Shared("CharacterPBR")});
    const auto strands = hair->sharedMaterial();
    strands->SetInt("_SrcBlendAlpha", 1);
    const auto blend = [&] {
        return std::tuple(strands->GetInt("_SrcBlend"), strands->GetInt("_DstBlend"), strands->GetInt("_DstBlendAlpha"));
    };
    const auto before = blend();
    view->ChangeBlendMode(false, false);
    // These are two slots: "Hair", whose blend factors change on the same instance, and "Separate
    // Alpha Geometry", the shader that takes the place of CharacterPBR.
    EXPECT_EQ(Shaders(hair), "Hair Separate Alpha Geometry");
    EXPECT_NE(blend(), before);
    view->RestoreBlendMode();
    EXPECT_EQ(Shaders(hair), "Hair CharacterPBR");
    EXPECT_EQ(blend(), before);
}

TEST_ALONE(ShaderViewTest, TheOutlineSurroundsBodyAndHairWhileTheyAreShown)
{
    // Two draws are expected in all, from the coat's two filled slots. The empty slot, the weapon
    // and the skin whose only slot is excluded add none.
    Renderer* coat = Wear(ModelPart::Body, {Shared("CharacterPBR"), nullptr, Shared("CharacterSkin")});
    Wear(ModelPart::MainWeapon, {Shared("CharacterPBR")});
    Wear(ModelPart::Body, {Shared("CharacterPBR")}, "never drawn")->excludedMaterialMask = 1;
    view->EnableOutline(Color::Red);
    // A second call changes the colour and must not add a second outline, so the draw count stays
    // at two and the colour is blue.
    view->EnableOutline(Color::Blue);
    const auto draws = Drawn("OutlineDrawerCommandbuffer");
    ASSERT_EQ(draws.size(), 2u);
    EXPECT_EQ(draws[0].values.Vector("_Color"), (Vector4{0, 0, 1, 1}));
    for (const bool isNear : {false, true}) {
        // A mask of 0 leaves no slot to draw and -1 leaves them all, so the outline has to follow
        // the current mask rather than the one at the time it was enabled.
        view->SetRendererSubmeshLod(coat, false, isNear ? -1 : 0);
        EXPECT_EQ(Drawn("OutlineDrawerCommandbuffer").size(), isNear ? 2u : 0u);
    }
    view->UnregisterRenderer(coat);
    EXPECT_TRUE(Drawn("OutlineDrawerCommandbuffer").empty()) << "somebody else may wear it next";

    view->HideOutline(true);
    EXPECT_EQ(Attached("Outline"), 0u);
    view->HideOutline(false);
    // Hiding detaches the buffer at once, whereas coming back is given some time.
    Play(0.3);
    EXPECT_EQ(Attached("Outline"), 1u);
    const std::function<void(bool)> ends[] = {
        [&](bool isSeen) { view->SetTransparentAlpha(isSeen); },
        [&](bool isSeen) { view->PlayDissolve(0.1f, isSeen); },
    };
    for (const auto& end : ends) {
        for (const bool isSeen : {false, true}) {
            end(isSeen);
            Play(0.4);
            EXPECT_EQ(Attached("Outline"), isSeen ? 1u : 0u);
        }
    }
    // Links the model back to this view, so that SetModelVisible can reach it.
    view->modelView->shaderView = view;
    for (const bool isVisible : {false, true}) {
        view->DisableOutline();
        view->modelView->SetModelVisible(isVisible);
        // Enabling an outline on a hidden model must not attach anything.
        view->EnableOutline(Color::Red);
        EXPECT_EQ(Attached("Outline"), isVisible ? 1u : 0u);
    }
    // The buffer hangs on the old camera, which Attached still looks at. Disabling has to remove
    // it there and not from the new world camera.
    Manager::CameraManager::SetWorldCamera(GameObject::Create("Other")->AddComponent<Camera>().Get());
    view->DisableOutline();
    EXPECT_EQ(Attached("Outline"), 0u);
}

TEST_ALONE(ShaderViewTest, UltraHairSplitsEachSlotOfHairInTwo)
{
    view->enablePPLLOIT = true;
    Renderer* hair = Wear(ModelPart::Hair, {Shared("Hair/Hair"), Shared("Hair/Hair"), Shared("CharacterPBRTransparent")});
    view->SetHairUltraMode();
    // Three slots become five. The hair slots 0 and 1 turn opaque in place, and a PPLL half for
    // each is appended as slots 3 and 4, while the transparent slot 2 is only given another
    // shader. Since 3 and 4 have no submesh of their own, they are mapped to 0 and 1.
    EXPECT_EQ(Shaders(hair), "HairUltraOpaque HairUltraOpaque CharacterPBRTransparentPPLL HairPPLL HairPPLL");
    EXPECT_EQ(std::pair(hair->MaterialSubset(3), hair->MaterialSubset(4)), std::pair(0, 1));

    // The dye goes on the instance of slot 1 and must reach its appended half in slot 4 once the
    // hair is refreshed.
    view->GetRuntimeMaterials(hair)[1]->SetColor("_DyeColor0", Color::Red);
    view->RefreshHairMaterials();
    view->PlayHighlight({0, 1, 0, 0.2f}, 0.1f);
    const auto second = hair->sharedMaterials()[4];
    EXPECT_EQ(second->GetColor("_DyeColor0"), Color::Red);
    EXPECT_EQ(second->GetColor("_HighlightColor"), Color::Green);
    EXPECT_EQ(hair->sharedMaterials()[1]->renderQueue(), 2450);
    // Three times the length of the highlight, so it has run out and the colour is cleared.
    Play(0.3);
    EXPECT_EQ(second->GetColor("_HighlightColor"), Color::Clear);

    // Each cover below is put on and taken off again and must give back all five slots, not the
    // three the hair was registered with.
    const std::string ultra = Shaders(hair);
    view->SetReplacementMaterial(EyeAsset);
    view->SetReplacementMaterial("");
    EXPECT_EQ(Shaders(hair), ultra);
    for (const bool on : {true, false}) view->SetSilhouetteMode(on, Color::Red);
    EXPECT_EQ(Shaders(hair), ultra);
    view->SetRefMaterial(Shared("Beard").Get(), true);
    view->RecoverMaterial();
    EXPECT_EQ(Shaders(hair), ultra);
    view->DirectReplaceMaterial(hair, EyeAsset, 2);
    view->RecoverDirectReplaceMaterial(hair, 2);
    EXPECT_EQ(Shaders(hair), ultra);

    view->ClearHairUltraMode();
    // The halves are merged again, but the transparent slot keeps its PPLL shader.
    EXPECT_EQ(Shaders(hair), "Hair Hair CharacterPBRTransparentPPLL");
    EXPECT_EQ(hair->MaterialSubset(4), -1);

    const Ref<Material> wig = Shared("Hair/Hair");
    wig->SetColor("_DyeColor0", Color::Blue);
    // Ultra mode is entered while the wig covers the hair, so the split is made from the wig and
    // shows its blue. Recovering must split the hair's own materials again, with the red dye set
    // earlier.
    view->SetRefMaterial(wig.Get(), true);
    view->SetHairUltraMode();
    view->RefreshHairMaterials();
    EXPECT_EQ(hair->sharedMaterials()[1]->GetColor("_DyeColor0"), Color::Blue);
    view->RecoverMaterial();
    EXPECT_EQ(hair->sharedMaterials()[1]->GetColor("_DyeColor0"), Color::Red);
    EXPECT_EQ(Shaders(hair), ultra);
}

TEST_ALONE(ShaderViewTest, CyclingDyesReachTheMaterialsInUseAndNoneFromThePool)
{
    Renderer* hair = Wear(ModelPart::Hair, {Shared("Hair/Hair")});
    const auto dyes = hair->gameObject().AddComponent<GraphicUtility::DyeColorSwift>();
    const Materials own = dyes->Mat = hair->sharedMaterials();
    view->SetHairUltraMode();
    // The hair's own instance stays in the list next to the two halves, so a dye that cycles in
    // ultra mode is still right when the mode ends.
    EXPECT_EQ(dyes->Mat, (Materials{own[0], hair->sharedMaterials()[0], hair->sharedMaterials()[1]}));
    view->ClearHairUltraMode();
    EXPECT_EQ(dyes->Mat, own);
    view->UnregisterRenderer(hair);
    // The instances can go back to the pool now. A dye that still held them would colour whoever
    // wears them next.
    EXPECT_TRUE(dyes->Mat.empty());
}

TEST_ALONE(ShaderViewTest, AnOutlineGoesRoundEachPartAndComesBackWithTheModelsOwnMaterials)
{
    SkinnedMeshRenderer* body = Wear(ModelPart::Body, {Shared("CharacterPBR"), Shared("Beard")});
    body->sharedMesh = nullptr;  // it may have any number of parts
    const auto outline = body->gameObject().AddComponent<Utility::RenderWithOutline>();
    const std::function<void(bool)> covers[] = {
        [&](bool on) { view->SetGhostMode(on, Color::Red); },
        [&](bool on) { view->SetTransparentAlpha(on ? 0 : 1); },
        [&](bool on) { view->SetDissolveMode(on); },
    };
    for (const auto& cover : covers) {
        cover(true);
        // Only the two own slots are left while a cover is on. Once it is off, an outline slot for
        // each of them is appended.
        EXPECT_EQ(body->materialCount(), 2) << "it would fill a see-through model";
        cover(false);
        EXPECT_EQ(Shaders(body), "CharacterPBR Beard Outline Outline");
        // The appended slots 2 and 3 draw submeshes 0 and 1 once more.
        EXPECT_EQ(std::pair(body->SubMeshOf(2), body->SubMeshOf(3)), std::pair(0, 1));
    }
    DestroyNow(outline.Get());
    EXPECT_EQ(body->sharedMaterials(), view->GetRuntimeMaterials(body));
}

TEST_ALONE(ShaderViewTest, HairHasItsDepthDrawnFirstAndGoesBeforeWater)
{
    Renderer* hair = Wear(ModelPart::Hair, {Shared("Hair/Hair"), Shared("FurShader"), Shared("CharacterPBR")});
    const auto draws = Drawn("HairDepthCommandBuffer");
    // The Hair and FurShader slots are drawn into depth first; the CharacterPBR slot is not.
    ASSERT_EQ(draws.size(), 2u);
    EXPECT_EQ(draws[0].passName, "PreDepth");
    view->SetHairDressHide(hair, true);
    // 6 is bits 1 and 2, so only slot 0 is left and the depth draws drop to one. The covers below
    // are measured against that one draw.
    EXPECT_EQ(hair->excludedMaterialMask, 6u);
    EXPECT_EQ(Drawn("HairDepthCommandBuffer").size(), 1u);

    // Held here because SetRefMaterial is passed a bare pointer each time the cover is put on.
    const Ref<Material> cover = Shared("Beard");
    const std::pair<const char*, std::function<void(bool)>> covers[] = {
        {"silhouette", [&](bool on) { view->SetSilhouetteMode(on, Color::Black); }},
        {"replacement", [&](bool on) { view->SetReplacementMaterial(on ? EyeAsset : ""); }},
        {"one slot",
         [&](bool on) { on ? view->DirectReplaceMaterial(hair, EyeAsset, 0) : view->RecoverDirectReplaceMaterial(hair, 0); }},
        {"all slots", [&](bool on) { on ? view->SetRefMaterial(cover.Get(), true) : (void)view->RecoverMaterial(); }},
        {"ghost", [&](bool on) { view->SetGhostMode(on, Color::Red); }},
    };
    for (const auto& [name, wear] : covers) {
        wear(true);
        EXPECT_EQ(Drawn("HairDepthCommandBuffer").size(), 0u) << "the hair would show through its " << name;
        wear(false);
        EXPECT_EQ(Drawn("HairDepthCommandBuffer").size(), 1u) << name;
    }

    const auto swimmer = Make<Entites::MovableEntity>(GameObject::Create("swimmer").Get());
    view->entity = swimmer;
    const struct {
        bool isCameraUnder, isSwimming, isDiving;
        int queue;
    } cases[] = {{false, true, false, 2500}, {true, false, true, 3000}, {true, false, false, 2500}, {false, false, false, 3000}};
    for (const auto& [isCameraUnder, isSwimming, isDiving, queue] : cases) {
        UnderWaterSpace::UnderWaterSet::isUnderWater = isCameraUnder;
        SetMode(*swimmer, MovementMode::Swim, isSwimming);
        SetMode(*swimmer, MovementMode::Dive, isDiving);
        view->LowUpdateTick(0.1f);
        EXPECT_EQ(hair->sharedMaterial()->renderQueue(), queue);
        EXPECT_EQ(hair->sharedMaterial()->GetFloat("_Cutoff"), queue == 2500 ? 0.5f : 0.99f);
    }
    // Away from Stage the hair is 500 units from the camera, and its depth buffer has to come off.
    hair->transform().SetPosition({});
    Play(0.1);
    EXPECT_EQ(Attached("HairDepth"), 0u);
}

TEST_ALONE(ShaderViewTest, TrianglesAndPartsAreSorted)
{
    const auto cloth = Shared("CharacterPBR");
    auto *body = Wear(ModelPart::Body, {cloth}), *eyes = Wear(ModelPart::Eye, {cloth}, "1_eyeball"),
         *hair = Wear(ModelPart::Hair, {cloth});
    view->EnableTriangleSort(&camera->transform());
    // Moved after sorting was enabled, so the tick has to read the transform anew.
    camera->transform().SetPosition({1, 2, 3});
    view->NormalUpdateTick(0);
    // The eyeball is left out, although it wears the same material as the body.
    EXPECT_TRUE(body->triangleSort && !eyes->triangleSort);
    EXPECT_EQ(body->sortCameraPosition, (Vector3{1, 2, 3}));
    view->DisableTriangleSort();

    // Bit 64 selects the hair and leaves the body alone.
    view->EnableTriangleSortControlByBitMask(&camera->transform(), 64);
    EXPECT_TRUE(hair->triangleSort && !body->triangleSort);
    view->DisableTriangleSort();  // as after a close-up
    // The mask is still in force after sorting was disabled, so updating with it must switch the
    // hair's sorting on again.
    view->UpdateTriangleSortRenders(&camera->transform(), 64);
    EXPECT_TRUE(hair->triangleSort && !body->triangleSort);
    view->UnregisterRenderer(hair);
    // Runs with no hair registered, and the hair that joins afterwards has to be picked up by the
    // next update.
    view->UpdateTriangleSortRenders(&camera->transform(), 64);
    hair = NewSkin({cloth});
    // Added before registration, so the view finds the offset when it takes the renderer on. It
    // accounts for 3 of the 113 expected at the end.
    hair->gameObject().AddComponent<GraphicUtility::RendererSubqueueOffset>()->subQueueOffset = 3;
    view->RegisterRenderer(hair, ModelPart::Hair);
    view->UpdateTriangleSortRenders(&camera->transform(), 64);
    EXPECT_TRUE(hair->triangleSort);
    view->DisableTriangleSortControlByBitMask(64);
    EXPECT_FALSE(hair->triangleSort);

    view->EnableSubQueueSort(ShaderView::HAIR_QUQUE_SET);
    view->EnableEntitySubQueueSort(true);
    view->NormalUpdateTick(0);
    EXPECT_EQ(std::pair(body->subQueue(), hair->subQueue()), std::pair(0, 113));
}

TEST_ALONE(ShaderViewTest, TransparentSurfacesWriteTheirDepthLate)
{
    const auto veil = Shared("CharacterPBRTransparent");
    Renderer* body = Wear(ModelPart::Body, {veil, Shared("CharacterPBR"), Shared("Hair/Hair"), Shared("CharacterHolographic")});
    Wear(ModelPart::Head, {veil});
    Wear(ModelPart::Body, {veil}, "never drawn")->excludedMaterialMask = 1;
    Play(0.2);
    // Nothing is attached until the view belongs to the main player.
    EXPECT_EQ(Attached("TransparentDepth"), 0u);
    view->SetIsMainPlayer();
    Play(0.2);
    const auto draws = Drawn("TransparentDepthCommandBuffer ");
    // Two of the body's four slots are drawn. The head wears the same veil but does not keep the
    // buffer alive: it goes as soon as the body alone drops to LODLevel1.
    ASSERT_EQ(draws.size(), 2u);
    EXPECT_EQ(draws[0].passName, "LateDepth");
    EXPECT_EQ(draws[1].shader, "Hidden/CharacterDepth");
    view->SetRendererLod(body, LODLevel::LODLevel1);
    Play(0.2);
    EXPECT_EQ(Attached("TransparentDepth"), 0u);

    NewSkin({veil})->gameObject().AddComponent<CloudDepthDrawerBehaviour>();
    Play(0.2);
    // This behaviour must not bring up the late depth buffer; the next one does, and disabling it
    // takes the buffer off at once.
    EXPECT_EQ(Attached("LateDepth"), 0u);
    const auto glass = NewSkin({veil})->gameObject().AddComponent<LateDepthDrawerBehaviour>();
    Play(0.2);
    EXPECT_EQ(Drawn("LateDepthCommandBuffer ").at(0).passName, "Caster");
    glass->SetEnabled(false);
    EXPECT_EQ(Attached("LateDepth"), 0u);
}

TEST_ALONE(ShaderViewTest, EveryViewGetsItsLowTicksWithAllTheTime)
{
    Manager::EntityShaderManager& manager = *AppFacade::entityShaderMgr;
    manager.ForceUpdate();
    for (const float seconds : {1.0f, 0.4f / 15}) manager.BeginUpdateFrame(seconds - 1e-5f), manager.EndUpdateFrame();
    manager.BeginUpdateFrame(1 / 60.0f);
    // The window runs from 90 past 99 and on from 0 to 14, with 89 and 15 just outside, so it has
    // to wrap round.
    for (const int bucket : {90, 99, 0, 14}) EXPECT_TRUE(manager.IsBucketUpdate(bucket)) << bucket;
    for (const int bucket : {89, 15}) EXPECT_FALSE(manager.IsBucketUpdate(bucket)) << bucket;

    std::vector<Held<ShaderView>> views(30);
    for (auto& other : views) {
        other = NewView();
        other->PlayDissolve(10, false);
    }
    // Views are destroyed, released and created while the manager goes on ticking. Neither a
    // leaving nor a joining view may cost the remaining ones a tick or any of its time.
    for (int frame = 0; frame < 30; ++frame) {
        if (frame % 3 == 0) views[frame]->OnDestroy();
        if (frame % 3 == 1) views[frame] = nullptr;
        NewView();
        Play(FRAME);
    }
    // The dissolve lasts 10 seconds, so 0.1 is one second of it. The tolerance of 0.004 allows for
    // 0.04 seconds not yet handed over.
    for (int i = 2; i < 30; i += 3) EXPECT_NEAR(views[i]->GetDissolveParam().x, 0.1f, 0.004f);
    // Destroyed in frame 0 before the first Play, so it never got a tick.
    EXPECT_EQ(views[0]->GetDissolveParam().x, 0);
}

TEST_ALONE(ShaderViewTest, AFrameWithAGlowAllocatesNothing)
{
    Wear(ModelPart::Body, {Shared("CharacterPBRTransparent"), Shared("Hair/Hair")});
    view->SetEntityTransform(&camera->transform());
    view->SetIsMainPlayer();
    view->PlayGlow("greeting", 0);
    view->EnableOutline(Color::Red);
    // Lets the effects start and make their first allocations before counting begins.
    Play(0.5);
    const Allocations allocations;
    // The ticks are called directly, so that only the view's own work is counted and not that of a
    // whole frame.
    for (int i = 0; i < 4; ++i) view->LowUpdateTick(FRAME), view->NormalUpdateTick(FRAME);
    EXPECT_EQ(allocations.count(), 0u);
    // For the main player the position of the entity transform, here the camera's, is published to
    // all shaders.
    EXPECT_EQ(ShaderGlobals::GetVector("_PlayerPos").XYZ(), camera->transform().position());
}
