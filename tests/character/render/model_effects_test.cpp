/*
 * Checks what is shown on a character's materials: glow, UFX, dissolve, highlight, transparency,
 * ghost, ultra hair, extra passes, crossfades and cloth changes. Wear puts a renderer with given
 * materials on a model part, calls on the view start and stop effects, and LowUpdateTick,
 * UpdateCrossfade or Play moves time on. A renderer may show a copy in place of its own material,
 * so an effect has to reach both: tests ask for sharedMaterial again to see the copy, and keep a
 * Ref to see what lies beneath. The last test mixes the calls at random and checks who owns the
 * copies and that they end.
 */
#include "character/lighting/light_manager.h"
#include "character/render/effects/change_cloth.h"
#include "core/engine/pooled_copy.h"
#include "core/putil.h"
#include "host/assets/instantiate.h"
#include "host/render/light.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/textures/texture.h"
#include "shader_view_fixture.h"

#include <limits>
#include <random>

static constexpr char PatternTexture[] = "Shader/Textures/Dissolve/dissolvePatternUniform.png";
static constexpr char BurnTexture[] = "Shader/Textures/BurnLookup.png";

TEST(ModelEffectSet, TheNarrowestEffectGovernsAPart)
{
    ModelEffectSet<ModelEffect> set;
    EXPECT_FALSE(set.GetEffect(ModelPart::All));
    // Three parts with effects of their own; none is made for the whole model.
    for (const ModelPart part : {ModelPart::Body, ModelPart::Hair, ModelPart::MainWeapon}) set.CreateEffect(part).StartFadeIn(1);
    EXPECT_EQ(set.DispatchEffect(ModelPart::Hair).part, ModelPart::Hair);
    // The eye has no effect, so the next wider part that has one answers, the body. Nothing that
    // covers the whole weapon has one, as MainWeapon is only a piece of it, so that falls through
    // to All.
    EXPECT_EQ(set.DispatchEffect(ModelPart::Eye).part, ModelPart::Body);
    EXPECT_EQ(set.DispatchEffect(ModelPart::Weapon).part, ModelPart::All);

    // Returns the parts whose look changed in this tick. Hair faded in as well but lies within
    // Body.
    EXPECT_EQ(set.UpdateTick(1), ModelPart::Body | ModelPart::MainWeapon);
    set.GetEffect(ModelPart::Hair)->StartFadeOut(0.5f);
    EXPECT_EQ(set.UpdateTick(0.5f), ModelPart::Hair);
    // A finished fade-out removes the effect, and the hair falls back to the body's.
    EXPECT_EQ(set.DispatchEffect(ModelPart::Hair).part, ModelPart::Body);
    // The effects that remain have arrived, so nothing needs to be written again.
    EXPECT_EQ(set.UpdateTick(1), ModelPart::None);
}

TEST_ALONE(ShaderViewTest, GlowAndUfxFadeOnTheirTargetAlone)
{
    Renderer* body = Wear(ModelPart::Body, {Shared("CharacterPBR")});
    const auto cloth = body->sharedMaterial(), blade = Wear(ModelPart::MainWeapon, {Shared("CharacterPBR")})->sharedMaterial();
    view->PlayGlow("greeting", 3);
    view->PlayUfx("frost", 1);
    // Before the first tick the full strength of 0.8 is there. The fade counts from the tick on: a
    // tenth of one second gives 0.8 * 0.1 = 0.08.
    EXPECT_EQ(blade->GetFloat("__UFX_Alpha"), 0.8f);
    view->LowUpdateTick(0.1f);
    EXPECT_EQ(cloth->GetVector("_RimCompositeParamsA"), (Vector4{0.6f, 1, 1, 1}));
    EXPECT_FLOAT_EQ(cloth->GetVector("_RimCompositeParamsB").w, 0.5f);
    EXPECT_FLOAT_EQ(blade->GetFloat("__UFX_Alpha"), 0.08f);
    EXPECT_EQ(blade->GetVector("_UFX_Params1").z, 0.5f);
    EXPECT_TRUE(blade->GetTexture("_UFX_Tex"));
    EXPECT_FALSE(blade->IsKeywordEnabled("_RIMEFFECT_ON") || cloth->IsKeywordEnabled("_UNIVERSAL_FX_ON"));
    // Put on while the glow is already running, and must join it.
    EXPECT_TRUE(Wear(ModelPart::Hair, {Shared("Hair/Hair")})->sharedMaterial()->IsKeywordEnabled("_RIMEFFECT_ON"));

    // Forgets earlier draws, so that the first one found comes from the frame played next. The
    // colour is read from the draw itself, not from the material.
    RecordingDevice::Get().Forget();
    Play(FRAME);
    EXPECT_EQ(RecordingDevice::Get().Draws({.renderer = body}).at(0).values.Vector("_RimColorBlend"),
              (Vector4{1, 0.8f, 0.3f, 1}));

    view->PlayGlow("", 3);
    view->PlayUfx("", 1);
    // The glow is gone by now, while the UFX needs longer and ends by the second quarter.
    view->LowUpdateTick(0.25f);
    EXPECT_FALSE(cloth->IsKeywordEnabled("_RIMEFFECT_ON"));
    EXPECT_TRUE(blade->IsKeywordEnabled("_UNIVERSAL_FX_ON"));
    view->LowUpdateTick(0.25f);
    EXPECT_FALSE(blade->IsKeywordEnabled("_UNIVERSAL_FX_ON"));

    // Target 0 is the whole model and 1 a part of it. Ending the part's effect hands the blade
    // back to the wider one instead of clearing it.
    for (const int target : {0, 1}) view->PlayUfx("frost", 0, target);
    view->PlayUfx("", 0, 1);
    view->LowUpdateTick(0.1f);
    EXPECT_TRUE(blade->IsKeywordEnabled("_UNIVERSAL_FX_ON")) << "the whole model still has one";
}

TEST_ALONE(ShaderViewTest, WhatWasCopiedWithAnEffectEndsItToo)
{
    Renderer *hair = Wear(ModelPart::Hair, {Shared("Hair/Hair")}), *hat = Wear(ModelPart::AddOn, {Shared("CharacterPBR")});
    const auto glows = [](const Renderer* worn) { return worn->sharedMaterial()->IsKeywordEnabled("_RIMEFFECT_ON"); };
    // The glow begins before any copy exists, so the ultra hair and the half transparent hat get
    // it by being copied. Highlight and dissolve run when the hat's copy is made, too. Stopping
    // them must then reach copies that never saw them start.
    view->PlayGlow("greeting", 0);
    view->SetHairUltraMode();
    view->PlayHighlight(Color::Red, 1);
    view->PlayDissolve(1, false);
    view->SetTransparentAlpha(0.5f, ModelPart::AddOn);
    EXPECT_TRUE(glows(hair) && glows(hat));
    view->StopGlow(0);
    view->ResetDissolve();
    // Longer than the highlight and the fade of the glow.
    view->LowUpdateTick(5);
    EXPECT_FALSE(glows(hair) || glows(hat));
    EXPECT_EQ(hat->sharedMaterial()->GetColor("_HighlightColor"), Color::Clear);
    EXPECT_FALSE(hat->sharedMaterial()->IsKeywordEnabled("_BURNEFFECT_ON"));
}

TEST_ALONE(ShaderViewTest, WhoeverHasFadedInStillShowsThatHeIsHit)
{
    Renderer* body = Wear(ModelPart::Body, {Shared("CharacterPBR")});
    // SetCrossFadeEffect is given only the body's object, so the way from there to the view is
    // laid by hand: the body beneath the model view, and the model view pointing to the shader
    // view.
    view->modelView->shaderView = view;
    body->transform().SetParent(&view->modelView->transform());
    for (const bool fades : {true, false}) {
        view->modelView->gameObject().SetActive(fades);  // who has faded out may be hidden
        Utility::PUtil::SetCrossFadeEffect(body->gameObject(), fades, 0, {});
    }
    view->modelView->gameObject().SetActive(true);
    view->PlayHighlight(Color::Red, 1);
    EXPECT_EQ(body->sharedMaterial()->GetColor("_HighlightColor"), Color::Red);
}

TEST_ALONE(ShaderViewTest, WhatStartsOnAFadingModelShowsAtOnce)
{
    Renderer* body = Wear(ModelPart::Body, {Shared("CharacterPBR")});
    Renderer* zither = Wear(ModelPart::Instrument, {Shared("Beard")});
    view->SetInstrumentTransparent(true, {1, 0, 0, 0.5f});
    view->SetTransparentAlpha(0.5f);
    // The instrument's own alpha is multiplied by the model's: 0.5 * 0.5 = 0.25. Turning the
    // former off leaves the model's 0.5.
    EXPECT_FLOAT_EQ(zither->sharedMaterial()->GetColor("_MainColor").a, 0.25f);
    view->SetInstrumentTransparent(false, Color::White);
    EXPECT_EQ(zither->sharedMaterial()->GetColor("_MainColor"), Color(1, 1, 1, 0.5f));
    view->PlayGlow("greeting", 0);
    view->PlayHighlight(Color::Red, 1);
    view->PlayDissolve(1, false);
    // Already the transparent copy, since the alpha was set before these effects began. They must
    // be written to what is shown, not just to what it was copied from.
    const Ref<Material> shown = body->sharedMaterial();
    EXPECT_TRUE(shown->IsKeywordEnabled("_RIMEFFECT_ON") && shown->IsKeywordEnabled("_BURNEFFECT_ON"));
    EXPECT_EQ(shown->GetColor("_HighlightColor"), Color::Red);

    view->SetGhostMode(true, Color::Blue);
    const Ref<Texture> late = Texture2D::white();
    // Changes the runtime material beneath the ghost. Copies don't follow by themselves; the
    // refresh has to carry the texture to the one on show.
    view->GetRuntimeMaterials(body)[0]->SetTexture("_MainTex", late.Get());
    view->RefreshTransparentMaterials();
    EXPECT_EQ(body->sharedMaterial()->GetTexture("_MainTex"), late);
}

TEST_ALONE(ShaderViewTest, WhatEndsWhileMaterialsAreAsideIsGoneWhenTheyReturn)
{
    Renderer* body = Wear(ModelPart::Body, {Shared("CharacterPBR")});
    view->PlayUfx("frost", 0, 0);
    const Ref<Material> other = Shared("CharacterPBR");
    // The borrowed material has this keyword from the start. As long as no glow is running,
    // wearing it and giving it back must not clear it.
    other->EnableKeyword("_RIMEFFECT_ON");
    view->SetRefMaterial(other.Get(), true);
    // Ends while his own material is set aside, so the keyword has to go from there as well, or
    // the frost would return with it.
    view->PlayUfx("", 0, 0);
    view->LowUpdateTick(1);
    view->RecoverMaterial();
    EXPECT_TRUE(other->IsKeywordEnabled("_RIMEFFECT_ON")) << "its own, as nobody glowed";
    EXPECT_FALSE(body->sharedMaterial()->IsKeywordEnabled("_UNIVERSAL_FX_ON"));

    other->name = "stone";
    // This time the view itself makes the borrowed material glow, so it has to take that back when
    // it returns it.
    view->PlayGlow("greeting", 0);
    view->SetRefMaterial(other.Get(), true);
    view->LowUpdateTick(0.1f);
    EXPECT_TRUE(other->IsKeywordEnabled("_RIMEFFECT_ON"));
    view->RecoverMaterial();
    EXPECT_FALSE(other->IsKeywordEnabled("_RIMEFFECT_ON")) << "others who turn to stone don't glow";

    view->SetRefMaterial(other.Get(), true);
    // The borrowed material goes before transparency and stays on show. The alpha is remembered
    // and its copy appears after the return.
    view->SetTransparentAlpha(0.5f);
    EXPECT_EQ(body->sharedMaterial()->name, "stone");
    view->RecoverMaterial();
    EXPECT_EQ(body->sharedMaterial()->name, "shared") << "half transparent as before";
    EXPECT_EQ(body->sharedMaterial()->GetFloat("_Alpha"), 0.5f);
}

TEST_ALONE(ShaderViewTest, TransparentCopiesDependOnTheShader)
{
    Renderer* body = Wear(ModelPart::Body, {Shared("CharacterPBR"), Shared("Hair/Hair"), Shared("EyeBall"), Shared("FurShader")});
    Renderer* head = Wear(ModelPart::Head, {Shared("CharacterSkin"), Shared("Eyelash")});
    view->SetTransparentAlpha(0.25f);
    // Each shader becomes transparent in its own way: cloth, skin and hair change to another
    // shader, while eyeball and fur keep theirs. The eyelash has no copy and is left out, so the
    // head shows one material instead of two.
    EXPECT_EQ(Shaders(body) + ", " + Shaders(head), "CharacterTwoPassBlend HairLOD1 EyeBall FurShader, CharacterSkinTransparent");
    const Materials& copies = body->sharedMaterials();
    EXPECT_EQ(copies[0]->GetFloat("_Alpha"), 0.25f);
    EXPECT_EQ(copies[1]->GetColor("_MainColor").a, 0.25f);
    // The eyeball blends through its render queue and blend state, set on the copy.
    EXPECT_EQ(std::pair(copies[2]->renderQueue(), copies[2]->GetInt("_DstBlend")), std::pair(3002, 10));
    EXPECT_EQ(copies[3]->GetFloat("_FurAlpha"), 0.25f);
    view->SetSkinColor(head, nullptr, Color::Red, -1);
    // Builds the copy anew from the recoloured skin; the alpha in force has to be put on again.
    view->RefreshTransparentMaterials();
    EXPECT_EQ(head->sharedMaterial()->GetColor("_MainColor"), Color::Red);
    EXPECT_EQ(head->sharedMaterial()->GetFloat("_Alpha"), 0.25f);
    // So near to 1 counts as opaque: the own materials return, and the eyelash with them.
    view->SetTransparentAlpha(0.999f);
    EXPECT_EQ(Shaders(head), "CharacterSkin Eyelash");
    view->DirectReplaceMaterial(head, "Character/10004/materials/skin.mat", 0);
    view->SetSkinColor(head, nullptr, Color::Blue, -1);
    EXPECT_EQ(head->sharedMaterial()->GetColor("_MainColor"), Color::Blue) << "another skin is tanned, too";
    EXPECT_EQ(view->GetRuntimeMaterials(head)[0]->GetColor("_MainColor"), Color::Blue) << "and what it covers";

    Renderer* zither = Wear(ModelPart::Instrument, {Shared("Beard")});
    view->SetInstrumentTransparent(true, {1, 0, 0, 0.5f});
    EXPECT_EQ(zither->sharedMaterial()->GetColor("_MainColor"), Color(1, 0, 0, 0.5f));
    EXPECT_FALSE(view->UsingSpecialMaterials(body));
}

TEST_ALONE(ShaderViewTest, GhostGoesBeforeTransparencyAndThatBeforeUltraHair)
{
    Renderer* hair = Wear(ModelPart::Hair, {Shared("Hair/Hair"), Shared("Eyelash")});
    view->SetHairUltraMode();
    // Green and blue stand where eyelash and hair take their colours, and red everywhere else, so
    // a mixed-up order would show.
    view->SetGhostMode(true, Color::Red, Color::Green, Color::Red, Color::Blue, Color::Red);
    view->PlayerTransparentFade1To0(0.02f);
    EXPECT_EQ(Shaders(hair), "CharacterPhantom Eyelash");
    EXPECT_EQ(hair->sharedMaterials()[0]->color(), Color::Blue);
    EXPECT_EQ(hair->sharedMaterials()[1]->color(), Color::Green);
    // The fade to transparent began beneath the ghost and appears once that is gone.
    view->SetGhostMode(false, Color::White);
    EXPECT_EQ(Shaders(hair), "HairLOD1 Eyelash");
    view->PlayerTransparentFade0To1(0.1f);
    // The fade of 0.1 seconds is over, so ultra hair may show. Its transparent pass is added
    // behind the eyelash, and the other slots keep their order.
    view->LowUpdateTick(0.2f);
    EXPECT_EQ(Shaders(hair), "HairUltraOpaque Eyelash HairUltraTransparent");
}

TEST_ALONE(ShaderViewTest, AModelBurnsAwayAndBackIn)
{
    Renderer* body = Wear(ModelPart::Body, {Shared("CharacterPBR")});
    const auto cloth = body->sharedMaterial();
    // Begins at 0 although the time is negative, and grows towards 1.
    view->PlayDissolve(-2, false);
    EXPECT_EQ(cloth->GetVector("_DissolveParam"), (Vector4{0, 0.1f, -10, 0}));
    view->LowUpdateTick(2);
    // Goes on past the end: the value must stop at 1.
    view->LowUpdateTick(2);
    EXPECT_EQ(cloth->GetVector("_DissolveParam").x, 1);
    const auto hair = Wear(ModelPart::Hair, {Shared("Hair/Hair")})->sharedMaterial();
    EXPECT_TRUE(hair->IsKeywordEnabled("_BURNEFFECT_ON")) << "he stays gone in his next look, too";
    // A material put in later takes over the state the others have reached. The replaced one is
    // still kept up to date, as the next values show.
    view->DirectReplaceMaterial(body, EyeAsset, 0);
    EXPECT_EQ(body->sharedMaterial()->GetVector("_DissolveParam").x, 1);
    // Backwards over two seconds, so after one second 1 - 1/2 = 0.5.
    view->PlayDissolve(2, true);
    view->LowUpdateTick(1);
    EXPECT_EQ(body->sharedMaterial()->GetVector("_DissolveParam").x, 0.5f) << "another material burns with the rest";
    EXPECT_EQ(cloth->GetVector("_DissolveParam").x, 0.5f);
    EXPECT_TRUE(cloth->IsKeywordEnabled("_BURNEFFECT_ON") && cloth->GetTexture("_BurnRamp"));
    view->LowUpdateTick(1);
    // The ramp is taken off along with the keyword, so the finished effect no longer holds on to
    // the texture.
    EXPECT_FALSE(cloth->IsKeywordEnabled("_BURNEFFECT_ON") || cloth->GetTexture("_BurnRamp"));
    EXPECT_FALSE(hair->IsKeywordEnabled("_BURNEFFECT_ON"));
}

TEST_ALONE(ShaderViewTest, AnExtraPassFadesAndSurvivesItsRenderersReturn)
{
    Renderer* body = Wear(ModelPart::Body, {Shared("CharacterPBR")});
    view->AddMaterialToRenderer(body, ClothAsset, 0, 0);
    // Unregistering takes the extra pass away with its renderer.
    view->UnregisterRenderer(body);
    EXPECT_EQ(Attached("ExtraDraw"), 0u);
    view->RegisterRenderer(body, ModelPart::Body);
    // Asked for twice, yet there must be one pass. After 500 of 1000 its alpha is 0.5.
    for (int i = 0; i < 2; ++i) view->AddMaterialToRenderer(body, ClothAsset, 0, 1000);
    view->LowUpdateTick(500);
    EXPECT_EQ(Attached("ExtraDraw"), 1u);
    EXPECT_NEAR(Drawn("ExtraDraw").at(0).values.Vector("_MainColor").w, 0.5f, 0.01f);
    view->RemoveMaterialFromRenderer(body, ClothAsset, 0, 0);
    view->LowUpdateTick(0.1f);
    EXPECT_EQ(Attached("ExtraDraw"), 0u);
}

TEST_ALONE(ShaderViewTest, CrossfadeCallbacksMayStartAndStopFades)
{
    const auto cutOut = Shared("CharacterPBR");
    // One material with an alpha test of its own and one without. The fade must not take away what
    // was there before it.
    cutOut->EnableKeyword("_ALPHATEST_ON");
    Renderer* body = Wear(ModelPart::Body, {Shared("CharacterPBR"), cutOut});
    const Materials materials = body->sharedMaterials();
    view->InitCrossfadeEffect(body);
    std::string calls;
    view->StartCrossFade(true, ModelPart::Body, [&] { calls += "a"; });
    EXPECT_EQ(materials[1]->GetVector("_LODFade"), Vector4());
    view->UpdateCrossfade(0.085f);
    // The second number tells them apart: 1 for the plain material, 0 for the one that brought its
    // own test.
    EXPECT_EQ(materials[0]->GetVector("_LODFade"), (Vector4{8, 1, 0, 0}));
    EXPECT_EQ(materials[1]->GetVector("_LODFade"), (Vector4{8, 0, 0, 0}));
    view->UpdateCrossfade(0.08f);
    EXPECT_TRUE(!materials[0]->IsKeywordEnabled("_ALPHATEST_ON") && materials[1]->IsKeywordEnabled("_ALPHATEST_ON"));

    // The callback changes the fades while they are being updated: it starts one, stops all and
    // starts another. A stopped fade is still called back, so c arrives in the same tick in which
    // it began, after the older d. What starts after the stop, e, isn't touched by it.
    view->StartCrossFade(false, ModelPart::Hair, [&] {
        calls += "b";
        view->StartCrossFade(true, ModelPart::Hair, [&] { calls += "c"; });
        view->StopCrossfade(ModelPart::All);
        view->StartCrossFade(true, ModelPart::Hair, [&] { calls += "e"; });
    });
    view->StartCrossFade(true, ModelPart::Eye, [&] { calls += "d"; });
    view->UpdateCrossfade(0.11f);
    EXPECT_EQ(calls, "abdc");
    view->UpdateCrossfade(1);
    // A second long update, in which e must not be called again.
    view->UpdateCrossfade(1);
    EXPECT_EQ(calls, "abdce");
}

TEST_ALONE(ShaderViewTest, ClothChangesBehindAFrontAndReleasesItsTextures)
{
    const auto burn = Load<Texture>(BurnTexture);
    // How often the texture is held before the cloth takes it; the count must come back to this in
    // the end.
    const int holds = Holds(burn);
    // The second material is named "body" and stays out of the change: it never gets a texture.
    Renderer* outfit = Wear(ModelPart::Body, {Shared("CharacterPBR"), Shared("CharacterPBR", "body")});
    const Materials materials = outfit->sharedMaterials();
    const auto change = outfit->gameObject().AddComponent<ChangeCloth>();
    PooledCopy::Note(outfit->gameObject());
    change->SetAnim(AnimationCurve::Linear(0, 0, 1, 1));
    change->SetChangeClothProp(Color::Red, 0.2f, 3, 1);
    // Only the first look has textures yet, so the change to the other is refused and current
    // stays false.
    change->SetClothTexture(PatternTexture, PatternTexture, PatternTexture, false);
    change->ChangeFashionColor(true, 5);
    EXPECT_TRUE(change->lockChange && !change->current);

    // Set twice, and yet it must be held no more often than will be released.
    for (int i = 0; i < 2; ++i) change->SetClothTexture(BurnTexture, BurnTexture, BurnTexture, true);
    change->ChangeFashionColor(true, 5);
    Play(0.5);
    // Asking for the way back during a change is ignored: it goes on from about 0.5 and ends in
    // the new look. The texture is exchanged only when the front has passed.
    change->ChangeFashionColor(false, 0);
    EXPECT_NEAR(materials[0]->GetVector("_ChangeDissolveParam").x, 0.5f, 0.05f);
    EXPECT_FALSE(materials[0]->mainTexture());
    Play(0.6);
    EXPECT_EQ(materials[0]->mainTexture(), burn);
    EXPECT_FALSE(materials[0]->IsKeywordEnabled("_CHANGECOLOREFFECT_0N") || materials[1]->mainTexture());

    const int worn = Holds(burn);
    // An instantiated copy shows the textures but didn't load them. If it released them as it
    // ends, the original would lose its hold.
    DestroyNow(Instantiate(&outfit->gameObject()).Get());
    EXPECT_EQ(Holds(burn), worn) << "a copy has nothing to release";

    // The view gives its copies back here, so the cloth can't count on its materials any more when
    // it releases its textures.
    view->UnregisterRenderer(outfit);
    EXPECT_TRUE(materials[0]->IsEmpty()) << "it is the pool's by now";
    PooledCopy::Shelve(outfit->gameObject(), nullptr, true);
    EXPECT_EQ(Holds(burn), holds);
    // Textures taken again after shelving, this time ended by destroying the object: both ways
    // have to release them.
    change->SetClothTexture(BurnTexture, BurnTexture, BurnTexture, true);
    DestroyNow(&outfit->gameObject());
    EXPECT_EQ(Holds(burn), holds);
}

TEST_ALONE(ShaderViewTest, ClothChangesBeneathWhatCoversIt)
{
    Renderer* outfit = Wear(ModelPart::Body, {Shared("CharacterPBR")});
    const Ref<Material> cloth = outfit->sharedMaterial();
    const auto change = outfit->gameObject().AddComponent<ChangeCloth>();
    // Lets the cloth find the view, and through it the materials that lie beneath a cover.
    change->modelView = view->modelView;
    view->modelView->shaderView = view;
    change->totalTime = 0.5f;
    for (const bool variant : {false, true}) change->SetClothTexture(BurnTexture, BurnTexture, BurnTexture, variant);
    change->ChangeFashionColor(true, 1);
    Play(0.1);
    EXPECT_TRUE(cloth->IsKeywordEnabled("_CHANGECOLOREFFECT_0N"));
    // Covered after 0.1 of 0.5 seconds, so the change ends out of sight. The cloth beneath must
    // come back finished.
    view->SetRefMaterial(Shared("CharacterPBR").Get(), true);
    Play(0.5);
    view->RecoverMaterial();
    EXPECT_EQ(outfit->sharedMaterial(), cloth);
    EXPECT_TRUE(cloth->mainTexture() && !cloth->IsKeywordEnabled("_CHANGECOLOREFFECT_0N"));

    change->SetClothTexture(PatternTexture, PatternTexture, PatternTexture, false);
    change->ChangeFashionColor(false, 1);
    Play(0.1);
    // The copy is made in the middle of a change and takes its keyword along, so the end has to be
    // written to the copy, too.
    view->SetTransparentAlpha(0.5f);
    Play(0.5);
    EXPECT_EQ(outfit->sharedMaterial()->mainTexture(), Load<Texture>(PatternTexture)) << "also half transparent";
    EXPECT_FALSE(outfit->sharedMaterial()->IsKeywordEnabled("_CHANGECOLOREFFECT_0N"));
}

TEST_ALONE(ShaderViewTest, TransparentClothChangesItsStarsAndCanBeTurnedOff)
{
    const auto veil = Wear(ModelPart::Body, {Shared("CharacterPBRTransparent")})->gameObject().AddComponent<ChangeCloth>();
    const auto material = veil->matArr().at(0);
    ChangeCloth::Clothtype& night = veil->clothTypes[1];
    // Four different numbers, so that their order shows: size, density, scale and time become (3,
    // 2, 1, 4).
    night.starScale = 1, night.starDensity = 2, night.starSize = 3, night.starTime = 4;
    night.changeFresnelRange = 5, night.changeFresnelStrength = 6;
    veil->SetClothTexture(PatternTexture, PatternTexture, PatternTexture, false);
    veil->SetClothTexture(BurnTexture, BurnTexture, BurnTexture, true);
    const auto pattern = Load<Texture>(PatternTexture);
    veil->totalTime = 0.2f;

    veil->ChangeFashionColor(true, 1);
    EXPECT_EQ(material->GetVector("_ChangeStarParam"), (Vector4{3, 2, 1, 4}));
    Play(0.5);
    // During the change the new look's stars stand in _ChangeStarParam. At its end they move to
    // _StarParam, where the look that is worn keeps them.
    EXPECT_EQ(material->GetVector("_StarParam"), (Vector4{3, 2, 1, 4}));
    EXPECT_EQ(material->GetVector("_StaticRimParam"), (Vector4{5, 0, 6, 1}));
    // With 0 the change is immediate: the texture is there without a frame in between. With 1 it
    // runs for totalTime.
    veil->ChangeFashionColor(false, 0);
    EXPECT_EQ(material->mainTexture(), pattern);

    veil->ChangeFashionColor(true, 1);
    Play(0.05);
    EXPECT_TRUE(material->IsKeywordEnabled("_CHANGECOLOREFFECT_0N"));
    // Breaks off a change that has just begun. From then on even an immediate one does nothing,
    // and the first look stays.
    veil->TurnOffChangeCloth();
    EXPECT_FALSE(material->IsKeywordEnabled("_CHANGECOLOREFFECT_0N"));
    veil->ChangeFashionColor(true, 0);
    EXPECT_EQ(material->mainTexture(), pattern);
}

TEST_ALONE(ShaderViewTest, EffectsWorkAgainAfterTheReturnToLogin)
{
    const auto cloth = Wear(ModelPart::Body, {Shared("CharacterPBR")})->sharedMaterial();
    // The second round is what counts: the textures of the first were let go on the way to login
    // and have to be loaded again, not taken from what was kept.
    for (int round = 0; round < 2; ++round) {
        view->PlayGlow("greeting", 0);
        view->PlayUfx("frost", 0.0f, 0);
        view->SetDissolveMode(true);
        EXPECT_TRUE(cloth->IsKeywordEnabled("_RIMEFFECT_ON") && cloth->GetTexture("_UFX_Tex") && cloth->GetTexture("_BurnRamp"));
        // Set for all views at once, so nothing on this model would reset it; the return to login
        // must.
        ShaderView::EnableGlobalDarkWorld(true, ShaderView::TIMELINE);
        AppFacade::resManager->OnBackToLogin();
        EXPECT_EQ(ShaderView::currentDarkWorldPriority, ShaderView::NONE);
        Play(0.3);
    }
}

TEST_ALONE(ShaderViewTest, EffectsWorkAgainAfterARestart)
{
    for (int round = 0; round < 2; ++round) {
        const auto model = Dressed();
        ShaderView& shaders = *model->shaderView;
        shaders.InitShaderView(model.Get());
        shaders.PlayGlow("greeting", 0);
        shaders.PlayDissolve(5, false);
        Play(0.5);
        const auto cloth = model->GetBodyPartSkinnedMeshRenderer()->sharedMaterial();
        EXPECT_EQ(cloth->GetVector("_RimCompositeParamsB").w, 1);
        EXPECT_TRUE(cloth->GetTexture("_BurnRamp"));
        EXPECT_TRUE(AppFacade::lightManager->target && AppFacade::lightManager->fillLightRoot());
        Remove(model);
        // Of use in the second round: the show modes are switched on below, after the model has
        // gone, and must not outlast the restart.
        EXPECT_FALSE(ShaderGlobals::IsKeywordEnabled("_SHOW_MODE") || ShaderGlobals::IsKeywordEnabled("_SPECIAL_SHOW_MODE"));

        Run("local looks = Draxen.Game.CharacterUtil looks.EnableShowMode() looks.EnableEyeballSpecialShowMode(true)");
        Run("Draxen.CommonInterface.ChangeToGameClean()");
        Play(1);
        // The restart takes a while; the next round needs the player's entity to be there again.
        ASSERT_TRUE(PlayUntil("dz.me and dz.me.entity"));
    }
}

TEST_ALONE(ShaderViewTest, ARandomRunTouchesNoSharedAssetAndLeavesNothingBehind)
{
    const unsigned seed = testing::UnitTest::GetInstance()->random_seed() + 14;
    // A failure prints the seed, so that the same run can be repeated.
    SCOPED_TRACE("seed " + std::to_string(seed));
    std::mt19937 random(seed);
    // From 0 to count - 1; count must not be 0.
    const auto below = [&](size_t count) { return static_cast<int>(random() % count); };

    const Materials assets = {Shared("CharacterPBR"),
                              Shared("CharacterSkin"),
                              Shared("Hair/Hair"),
                              Shared("Hair/Hair"),
                              Shared("FurShader"),
                              Shared("Eyelash"),
                              Shared("CharacterPBRTransparent"),
                              Load<Material>(EyeAsset),
                              Load<Material>(ClothAsset)};
    std::vector<uint64_t> versions;
    // A write to one of these assets shows in its version at the end. Views have to work on
    // copies.
    for (const auto& asset : assets) versions.push_back(asset->version());
    const auto burn = Load<Texture>(BurnTexture);
    // Goes by position: 7 and 8 are the two loaded materials at the end of the list above, and
    // must follow if it is reordered.
    const auto holds = [&] { return std::tuple(Holds(assets[7]), Holds(assets[8]), Holds(burn)); };
    const auto holdsBefore = holds();
    // Kept out of the assets on purpose: a borrowed material is written to while it is worn, so
    // its version may change.
    const auto overlay = Shared("Beard");

    // The renderer with the materials it was given at first, to compare when the views are gone.
    struct Worn {
        Renderer* renderer;
        Materials own;
    };
    std::vector<Held<ShaderView>> views = {NewView(), NewView(), NewView()};
    // One view shown in the UI, one of the main player and one with its own way of transparency,
    // so they ask for different copies of the same assets.
    views[0]->modelView->showInUI = true;
    views[1]->SetIsMainPlayer();
    views[2]->enablePPLLOIT = true;
    std::vector<std::vector<Worn>> wardrobes(views.size());
    for (auto& wardrobe : wardrobes) {
        for (int i = 0; i < 4; ++i) {
            Materials own(1 + below(4));
            // One slot in twelve is empty, as a renderer may have empty slots.
            for (auto& material : own) material = below(12) ? assets[below(assets.size())] : nullptr;
            wardrobe.push_back({NewSkin(own), own});
        }
    }

    std::unordered_set<Ref<Material>> seen;  // every copy that was ever shown
    for (int step = 0; step < 6000; ++step) {
        if (step == 3000) ShaderView::SetMaterialCacheEnabled(false);  // from now on what is given back ends
        const int which = below(views.size());
        ShaderView& v = *views[which];
        Renderer* renderer = wardrobes[which][below(4)].renderer;
        const ModelPart part = std::array{ModelPart::Body, ModelPart::Hair, ModelPart::Head, ModelPart::Instrument}[below(4)];
        const bool on = below(2);
        // Zero, negative and NaN times are among these, and each call has to cope with them.
        const float seconds = std::array{0.0f, 0.2f, -1.0f, std::numeric_limits<float>::quiet_NaN()}[below(4)];
        // From -1 to 3, while a renderer has one to four materials, so some slots don't exist.
        const int slot = below(5) - 1;
        // Three numbers register and one unregisters, so more renderers are known than not.
        // Effects are also asked for on renderers the view doesn't know.
        switch (below(24)) {
            case 0:
            case 1:
            case 2: v.RegisterRenderer(renderer, part); break;
            case 3: v.UnregisterRenderer(renderer); break;
            case 4: v.SetGhostMode(on, Color::Red); break;
            case 5: v.SetTransparentAlpha(on ? 0.5f : 1, below(2) ? part : ModelPart::All); break;
            case 6: on ? v.PlayerTransparentFade0To1(seconds) : v.PlayerTransparentFade1To0(seconds); break;
            case 7: on ? v.SetHairUltraMode() : v.ClearHairUltraMode(); break;
            case 8: v.PlayGlow(on ? "greeting" : "", slot); break;
            case 9: v.PlayUfx(on ? "frost" : "", seconds, slot); break;
            case 10: v.PlayDissolve(seconds, on); break;
            case 11: v.SetReplacementMaterial(below(4) ? "" : ClothAsset); break;
            case 12:
                on ? v.DirectReplaceMaterial(renderer, EyeAsset, slot) : v.RecoverDirectReplaceMaterial(renderer, slot);
                break;
            case 13: on ? v.SetRefMaterial(overlay.Get(), true) : void(v.RecoverMaterial()); break;
            case 14: v.SetSilhouetteMode(!below(4), Color::Red); break;
            case 15: on ? v.EnableOutline(Color::Red) : v.DisableOutline(); break;
            case 16: v.AddMaterialToRenderer(renderer, ClothAsset, slot, seconds); break;
            case 17: v.RemoveMaterialFromRenderer(renderer, ClothAsset, slot, seconds); break;
            case 18: v.SetRendererLod(renderer, LODLevel(slot)), v.SetFurMaterialLOD(LODLevel(slot)); break;
            case 19: v.ChangeBlendMode(on, below(2)), v.RestoreBlendMode(); break;
            case 20:
                v.PlayHighlight(Color::Red, seconds), v.SetSkinColor(renderer, nullptr, Color::Red, 2), v.RefreshHairMaterials();
                break;
            case 21: v.InitCrossfadeEffect(renderer), v.StartCrossFade(on, part, {}), v.UpdateCrossfade(0.05f); break;
            case 22: v.SetInstrumentTransparent(on, Color::Red), v.RefreshTransparentMaterials(); break;
            default: Play(FRAME);
        }

        // What this step gave up ends now, so a list that still uses it is caught in the same
        // step.
        DestroyPending();
        std::unordered_map<Ref<Material>, size_t> users;
        for (size_t i = 0; i < views.size(); ++i) {
            for (const auto& [shown, info] : views[i]->rendererTable) {
                for (const Materials* list :
                     {&shown->sharedMaterials(), &info.materials, &info.ghostMaterials, &info.transparentMaterials,
                      &info.ultraHairMaterials, &info.separateAlphaMaterials}) {
                    for (const auto& material : *list) {
                        // An empty slot has no id, whereas a destroyed material still has one and
                        // is false. Asking for the id lets the latter through to the assertion
                        // below.
                        if (!material.Id() || material == overlay || std::ranges::count(assets, material)) continue;
                        ASSERT_TRUE(material) << "step " << step << " uses what was given back";
                        // Remembers the first view that uses a copy; later finds must give the
                        // same view. Within one view a copy may stand in several lists.
                        ASSERT_EQ(users.try_emplace(material, i).first->second, i) << "step " << step << " shares a copy";
                        seen.insert(material);
                    }
                }
            }
        }
    }

    // The random blend modes also meet shaders without that property, so this message is expected.
    log.Take("Shader Dont Have Blend Prop");
    // The setting belongs to all views and would go on into later tests.
    ShaderView::SetMaterialCacheEnabled(true);
    views[0]->OnDestroy();
    views.clear();
    Play(FRAME);
    for (const auto& wardrobe : wardrobes) {
        for (const auto& [renderer, own] : wardrobe) {
            // Without its view each renderer is back to what it was given, empty slots included.
            EXPECT_EQ(renderer->sharedMaterials(), own);
            DestroyNow(&renderer->gameObject());
        }
    }
    // Copies kept for reuse would still be alive and hold their textures, so the cache is emptied
    // before counting.
    ShaderView::UnloadAllResources();
    Play(FRAME);
    for (size_t i = 0; i < assets.size(); ++i) EXPECT_EQ(assets[i]->version(), versions[i]) << i;
    // A Ref turns false when its object ends, so this counts copies that were shown at some time
    // and still live.
    EXPECT_EQ(std::ranges::count_if(seen, [](const auto& copy) { return static_cast<bool>(copy); }), 0);
    EXPECT_EQ(holds(), holdsBefore);
    for (const char* buffer : {"Outline", "ExtraDraw", "HairDepth", "TransparentDepth"})
        EXPECT_EQ(Attached(buffer), 0u) << buffer;
}
