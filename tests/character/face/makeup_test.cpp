/*
 * Checks how makeup given as paths, colours and weights ends up on a face that is drawn. Choices
 * are set on the facial view and take effect with ApplyColorAndTextureChange, which merges some
 * layers into the target FacialDiffuseTex and leaves others, such as the eyebrows, to the face's
 * material. The tests read both ends: the values recorded for the merging draws, and the
 * properties of the materials. They also watch the paths held under the model's id, because the
 * inputs of a merge are let go while textures still shown have to stay. The last test blends plain
 * FacialInfo data without a model.
 */
#include "face_test.h"

#include "character/face/facial_merge_tex_view.h"
#include "core/text.h"
#include "host/render/device/recording_device.h"
#include "host/render/textures/render_texture.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"
#include "resources/resources_manager.h"

using namespace Draxen;
using namespace Draxen::Game;
using enum MAKE_UP_TYPE;

namespace
{

std::string FacePath(std::string_view folder, std::string_view name)
{
    // For "decal" and "decal_1.png" this gives
    // Character/10004/models/face/10000/decal/textures/10004_10000_decal_1.png. The loaded texture
    // is named after the last part without its ending, which is what the checks compare.
    return Format("Character/10004/models/face/10000/{0}/textures/10004_10000_{1}", folder, name);
}

const std::string Lipstick = FacePath("mask/lipstick", "lipstick_1.tga"), Lipstick2 = FacePath("mask/lipstick", "lipstick_2.tga");
const std::string Eyebrow = FacePath("mask/eyebrow", "eyebrow_1.tga"), Eyebrow2 = FacePath("mask/eyebrow", "eyebrow_2.tga");
const std::string Decal = FacePath("decal", "decal_1.png");

class MakeupTest : public FaceTest
{
protected:
    MakeupTest()
    {
        // The checks read textures, vectors and keywords of draws from earlier frames, so the
        // device has to record values and keep many frames.
        RecordingDevice::Get().level = RecordingDevice::Level::Values;
        RecordingDevice::Get().keptFrames = 1000;
    }

    // Gives the face one layer of each sort: the lipstick goes into the merge, the eyebrows stay a
    // texture of the face's material. That is why several tests expect the eyebrow's path alone to
    // be held afterwards.
    void Paint()
    {
        face->SetMakeUpTexture(Lipstick, LIPSTICK, 0);
        face->SetMakeUpTexture(Eyebrow, EYEBROW, 0);
        face->SetMakeUpColorByMakeupType(LIPSTICK, {0.9f, 0.8f, 0.7f, 0.6f}, 0);
        face->ApplyColorAndTextureChange();
    }
    void AwaitFace()
    {
        // The limit of 100 frames turns a load that doesn't end into a failure.
        for (int frame = 0; frame < 100 && !face->isFaceAsyncReady; ++frame) Play(FRAME);
        ASSERT_TRUE(face->isFaceAsyncReady);
    }
    static std::vector<DrawRecord> Merges() { return RecordingDevice::Get().Draws({.target = "FacialDiffuseTex"}); }
    std::vector<std::string> Held() const { return CharacterUtil::HeldPaths(model->instanceId()); }
    static std::string NameOf(const Ref<Texture>& texture) { return texture ? texture->name : "none"; }
};

class PlayerMakeupTest : public MakeupTest
{
protected:
    void SetUp() override { SampleGame::SetUp(); }  // the player stays
};

}

TEST_ALONE(MakeupTest, IsMergedOnceAndItsInputsGoInTheThirdLateUpdate)
{
    Create();
    Paint();
    ASSERT_EQ(Merges().size(), 1u);
    const RecordedValues merged = Merges()[0].values;
    EXPECT_EQ(NameOf(merged.Texture("_MainTex")), "10004_10000_head_d_game");
    EXPECT_EQ(NameOf(merged.Texture("_LipMask")), "10004_10000_lipstick_1");
    EXPECT_EQ(merged.Vector("_LipHSV"), (Vector4{0.9f, 0.8f, 0.7f, 0.6f}));
    EXPECT_EQ(merged.Vector("_EyeMakeUpHSV").w, 0) << "a layer without a mask has no strength";
    EXPECT_EQ(NameOf(FaceMaterial()->GetTexture("_MainTex")), "FacialDiffuseTex");
    EXPECT_EQ(NameOf(FaceMaterial()->GetTexture("_BumpMap")), "FacialNormalTex");
    EXPECT_EQ(FaceMaterial()->GetVector("_FacialParams"), (Vector4{1, 0, 1, 0}));

    // Four paths are held: the two of Paint and the face's own colour and normal textures. They
    // are still there after one and two frames, and the third lets all but the eyebrows go, which
    // the material shows directly.
    for (int frame = 0; frame < 3; ++frame) {
        EXPECT_EQ(Held().size(), 4u);
        Play(FRAME);
    }
    EXPECT_EQ(Held(), std::vector{Eyebrow});

    face->SetSkinColor({0.5f, 0.5f, 0.5f});  // loads all again
    EXPECT_TRUE(Huawei::HuaweiRTCore::skinColorChanged);
    EXPECT_EQ(Merges().back().values.Vector("_MainColor"), (Vector4{0.5f, 0.5f, 0.5f, 1}));

    // The merged texture has to be destroyed together with the model; the reference is kept to see
    // that it becomes null.
    const Ref<Texture> target = FaceMaterial()->GetTexture("_MainTex");
    const int id = model->instanceId();
    Remove(model);
    Play(FRAME);
    EXPECT_FALSE(target);
    EXPECT_TRUE(CharacterUtil::HeldPaths(id).empty());
}

/// What is held already arrives first, so each choice of those is another order.
TEST_ALONE(MakeupTest, ArrivalsInAnyOrderAndFailuresGiveOneMerge)
{
    const std::string paths[] = {Lipstick, Eyebrow, FacePath("surface", "head_d_game.tga"), FacePath("surface", "head_n.tga")};
    // The low four bits say which paths are held beforehand, and 16 adds a blusher that can't be
    // loaded. 5 is binary 101, so the lipstick and head_d_game come first; 21 is the same with the
    // failure.
    for (int early = 0; early < 32; ++early) {
        SCOPED_TRACE(early);
        Create(false);
        for (int i = 0; i < 4; ++i) {
            if (early >> i & 1) CharacterUtil::GetTextureByID(model->instanceId(), paths[i]);
        }
        if (early >= 16) face->SetMakeUpTexture(FacePath("mask/lipstick", "missing.tga"), BLUSHER, 0);
        RecordingDevice::Get().Forget();
        Paint();
        AwaitFace();
        // Half a second more would show a second merge set off by a late arrival, and lets the
        // inputs go.
        Play(0.5);
        ASSERT_EQ(Merges().size(), 1u);
        EXPECT_EQ(Held(), std::vector{Eyebrow});
        Remove(model);
        Play(FRAME);
    }
    log.Take("missing.tga");
}

TEST_ALONE(MakeupTest, AFaceThatGoesWhileItsMakeupLoadsKeepsNothing)
{
    for (int frames = 0; frames < 4; ++frames) {
        SCOPED_TRACE(frames);
        Create(false);
        Paint();
        Play(frames * FRAME);
        const auto renderer = model->GetFacePartSkinnedMeshRenderer();
        // Without a renderer the view must drop what it waits for: later arrivals neither merge
        // nor stay held.
        face->SetFace(nullptr, 0);
        RecordingDevice::Get().Forget();
        Play(0.5);
        EXPECT_TRUE(Merges().empty());
        EXPECT_TRUE(Held().empty());

        // The same face comes back, is replaced by face 1 and returns once more. Nothing is
        // painted again, so the one merge shows that the view still knows the makeup and that the
        // loads that were overtaken add none.
        face->SetFace(renderer.Get(), Customisable);
        Play(frames * FRAME);
        model->ChangeModel(WithFace(1).Get());
        RecordingDevice::Get().Forget();
        model->ChangeModel(WithFace(Customisable).Get());
        AwaitFace();
        Play(0.5);
        EXPECT_EQ(Merges().size(), 1u);
        EXPECT_EQ(NameOf(FaceMaterial()->GetTexture("_MainTex")), "FacialDiffuseTex");
        EXPECT_EQ(Held(), std::vector{Eyebrow});

        Paint();
        const int id = model->instanceId();
        Remove(model);
        Play(0.5);
        // The count is still that of the merge above, since nothing was forgotten in between: the
        // paint cut off by the removal must not add to it.
        EXPECT_EQ(Merges().size(), 1u);
        EXPECT_TRUE(CharacterUtil::HeldPaths(id).empty());
    }
}

TEST_ALONE(MakeupTest, SidesSparkleDecalAndPupilsReachTheirProperties)
{
    Create(true, true);
    // The last argument is the side: 1 is the left and 2 the right, which keeps a mask, a colour
    // and a sparkle of its own. Side 0 stands for both.
    face->SetMakeUpTexture(Lipstick, EYEMAKEUP, 1);
    face->SetMakeUpTexture(Lipstick2, EYEMAKEUP, 2);
    face->SetMakeUpTexture(Lipstick, BLUSHER, 0);
    face->SetMakeUpTexture(Lipstick2, BEARD, 0);
    face->SetMakeUpTexture("Character/10004/models/eyeball/10000/textures/10004_10000_eyeball_d_1.tga", PUPIL, 0);
    face->SetMakeUpColorByMakeupType(EYEMAKEUP, {0.1f, 0.2f, 0.3f, 0.4f}, 2);
    face->SetSparkColorByMakeupType(EYEMAKEUP, Color::Red, 2);
    face->SetSparkParaByMakeupType(EYEMAKEUP, 1, 2, 3, 0);
    face->SetDecalTexture(Decal, "");
    // The material takes the inverse of the size: 0.5 gives a texture scale of 1 / 0.5 = 2. The
    // place (0.1, 0.2) comes out 0.25 higher in both directions.
    face->SetDecalPara({0.1f, 0.2f}, 0.5f, 0.25f, Vector4::One, true);
    face->SetPupilParams(2, 0.3f, 1, 2);
    face->SetPupilParams(0, 0.4f, 1, 1);
    face->ApplyColorAndTextureChange();

    const RecordedValues merged = Merges().at(0).values;
    EXPECT_TRUE(merged.Keyword("_LEFT_RIGHT_ON"));
    EXPECT_EQ(NameOf(merged.Texture("_EyeMakeUpRightMask")), "10004_10000_lipstick_2");
    EXPECT_EQ(merged.Vector("_EyeMakeUpHSV"), (Vector4{0, 0, 0, 1}));
    EXPECT_EQ(merged.Vector("_EyeMakeUpRightHSV"), (Vector4{0.1f, 0.2f, 0.3f, 0.4f}));
    EXPECT_FALSE(merged.Texture("_BlushMask")) << "blusher and beard give way to each other";

    const Ref<Material> skin = FaceMaterial();
    EXPECT_TRUE(skin->IsKeywordEnabled("_SPARKLE_SKIN_ON"));
    EXPECT_EQ(skin->GetColor("_ColorEyeRight"), Color::Red);
    EXPECT_EQ(skin->GetVector("_StarParamRightEye"), (Vector4{0, 3, 2, 1}));
    EXPECT_EQ(skin->GetTextureScale("_DecalTex"), (Vector2{2, 2}));
    EXPECT_EQ(skin->GetTextureOffset("_DecalTex"), (Vector2{0.35f, 0.45f}));
    EXPECT_EQ(skin->GetVector("_DecalTransform"), (Vector4{1, 0, 0.25f, 0}));
    EXPECT_EQ(skin->GetVector("_DecalTypePara"), (Vector4{0, 1, 0, 0}));

    const Ref<Material> eyes = model->shaderView->GetRuntimeMaterials(model->eyeballPartModel->skinnedMeshRenderer.Get()).at(0);
    EXPECT_EQ(eyes->GetVector("_CombinedProps0"), (Vector4{1, 0.4f, 0, 0}));
    EXPECT_EQ(eyes->GetVector("_CombinedProps3"), (Vector4{0.5f, 0.3f, 0, 0}));

    const size_t held = Held().size();
    Play(0.5);
    EXPECT_EQ(Held().size(), held) << "nothing is released while the player customises";

    model->shaderView->SetTransparentAlpha(0.5f);
    // At an alpha of 0.5 the renderer has other materials than the runtime ones, and changes have
    // to reach both. The lambda asks for them anew at each check.
    const auto shown = [&] { return model->GetFacePartSkinnedMeshRenderer()->sharedMaterial(); };
    EXPECT_TRUE(shown()->IsKeywordEnabled("_DECAL_ON"));
    face->SetDecalTexture("", "");
    EXPECT_FALSE(shown()->IsKeywordEnabled("_DECAL_ON")) << "also on a half transparent face";

    face->SetNormalDiffuseTexture(FacePath("surface", "head_d.tga"), FacePath("surface", "head_n.tga"), DEFAULT);
    // The default face is shown unmerged, so the plain texture takes the place of the merged one,
    // and the parameters and sparkle of the makeup are cleared.
    face->SetShowDefaultFace(true);
    EXPECT_EQ(NameOf(skin->GetTexture("_MainTex")), "10004_10000_head_d");
    EXPECT_EQ(shown()->GetVector("_FacialParams"), Vector4::Zero);
    EXPECT_FALSE(skin->IsKeywordEnabled("_SPARKLE_SKIN_ON"));
    EXPECT_EQ(skin->GetVector("_FacialParams"), Vector4::Zero);
}

TEST_ALONE(MakeupTest, EachKindFillsItsLayersWithTheSecondFaceBesideThem)
{
    Create();
    constexpr MAKE_UP_TYPE kinds[] = {EYEMAKEUP, EYE_LINE, BLUSHER, LIPSTICK, EYELID, FACE_SHAPE};
    // The first path of a pair fills the layer itself and the second the one with "2" after its
    // name. Side 0 fills the left and right layers of the eyes alike.
    for (const MAKE_UP_TYPE kind : kinds) face->SetMakeUpTextureArray({Lipstick, Lipstick2}, kind, 0);
    // For the face's shape, 2 means the normal texture: the lipsticks set before stay in
    // _FaceShapeAlbedoTex, and the eyebrows go into _FaceShapeNormalTex.
    face->SetMakeUpTextureArray({Eyebrow, Eyebrow2}, FACE_SHAPE, 2);
    face->SetFaceShapeParams(0.3f, 0.6f);
    face->SetMakeUpTexture(Eyebrow, EYEBROW, 0);
    face->ApplyColorAndTextureChange();

    const RecordedValues merged = Merges().at(0).values;
    const std::pair<std::string, std::string> layers[] = {
        {"_EyeMakeUpMask", "lipstick"},    {"_EyeMakeUpRightMask", "lipstick"}, {"_EyeLineMask", "lipstick"},
        {"_EyeLineRightMask", "lipstick"}, {"_BlushMask", "lipstick"},          {"_LipMask", "lipstick"},
        {"_EyeLidNormalTex", "lipstick"},  {"_FaceShapeAlbedoTex", "lipstick"}, {"_FaceShapeNormalTex", "eyebrow"}};
    for (const auto& [layer, texture] : layers) {
        EXPECT_EQ(NameOf(merged.Texture(layer)), "10004_10000_" + texture + "_1") << layer;
        EXPECT_EQ(NameOf(merged.Texture(layer + "2")), "10004_10000_" + texture + "_2") << layer;
    }
    EXPECT_EQ(std::pair(merged.Float("_FaceShapeAlbedoDepth"), merged.Float("_FaceShapeNormalDepth")), std::pair(0.3f, 0.6f));
    EXPECT_EQ(merged.Float("_EyeLidDepth"), 1);

    for (const MAKE_UP_TYPE kind : kinds) face->SetMakeUpTextureArray({}, kind, 0);
    EXPECT_EQ(face->facialInfo.mergeTextureDic.Count(), 1) << "the face's shape still has its right textures";
    face->SetMakeUpTextureArray({}, FACE_SHAPE, 2);
    EXPECT_TRUE(face->facialInfo.mergeTextureDic.IsEmpty());
}

TEST_ALONE(MakeupTest, ABlushTakesTheBeardsPlace)
{
    Create();
    // Beard and blusher share the layer _BlushMask, and _BEARD_ON tells which of them it holds. An
    // empty path clears a kind, so each call below leaves at most one of the two.
    const auto merge = [this](const std::string& beard, const std::string& blush) {
        face->SetMakeUpTexture(beard, BEARD, 0);
        face->SetMakeUpTexture(blush, BLUSHER, 0);
        face->ApplyColorAndTextureChange();
        const RecordedValues merged = Merges().back().values;
        return NameOf(merged.Texture("_BlushMask")) + (merged.Keyword("_BEARD_ON") ? " as a beard" : "");
    };
    EXPECT_EQ(merge(Eyebrow, ""), "10004_10000_eyebrow_1 as a beard");
    EXPECT_EQ(merge("", Lipstick), "10004_10000_lipstick_1");
    EXPECT_EQ(merge(Eyebrow, ""), "10004_10000_eyebrow_1 as a beard");
    EXPECT_EQ(merge("", ""), "none");
}

TEST_ALONE(MakeupTest, AFaceLosesItsWholeMakeup)
{
    Create(false);
    face->SetNormalDiffuseTexture(FacePath("surface", "head_d_game.tga"), FacePath("surface", "head_n.tga"), DEFAULT);
    // Two lipsticks are applied without waiting, so their loads are overtaken by the ones that
    // Paint starts. The last choice has to win.
    for (const std::string& tried : {Lipstick2, Eyebrow2}) {
        face->SetMakeUpTexture(tried, LIPSTICK, 0);
        face->ApplyColorAndTextureChange();
    }
    face->SetNormalDiffuseTexture("", "", DEFAULT);  // the merge needs the same textures still
    Paint();
    AwaitFace();
    EXPECT_EQ(NameOf(Merges().back().values.Texture("_LipMask")), "10004_10000_lipstick_1");
    Play(0.5);
    EXPECT_EQ(Held(), std::vector{Eyebrow}) << "what was tried on in haste doesn't stay loaded";
    for (const MAKE_UP_TYPE kind : {LIPSTICK, EYEBROW}) face->SetMakeUpTexture("", kind, 0);
    face->ApplyColorAndTextureChange();
    AwaitFace();
    EXPECT_EQ(NameOf(Merges().back().values.Texture("_LipMask")), "none");
}

TEST_ALONE(MakeupTest, AFaceIsMergedWithoutNormals)
{
    Create();
    Face::FacialMergeTexView& merger = *face->facialMergeTexView;
    merger.SetIsNeedNormal(true);
    EXPECT_FALSE(merger.RTs[0]) << "nothing is merged yet";
    Paint();
    const Ref<Texture> bumps = FaceMaterial()->GetTexture("_BumpMap");
    face->SetFacialTextureCombineSetting(false);
    Play(FRAME);
    // The reference becomes null when the normal target is destroyed, so the check fails if either
    // the texture or the wish for it is left.
    EXPECT_FALSE(bumps || merger.GetIsNeedNormal());
    const size_t merges = Merges().size();
    // One new colour must cost one merge, also when no normals are merged.
    face->SetSkinColor(Color::Red);
    EXPECT_EQ(Merges().size(), merges + 1);
}

TEST_ALONE(MakeupTest, AFaceShowsItsLastLookUntilTheNextHasLoaded)
{
    Create(false);
    Paint();
    AwaitFace();
    Play(0.5);

    // Another character may hold what the merge needs, so that it is ready before the makeup.
    for (const char* name : {"head_d_game.tga", "head_n.tga"})
        CharacterUtil::GetTextureByID(model->instanceId(), FacePath("surface", name));
    const auto merge = AppFacade::resManager->LoadAsset<Material>(
        "Character/10000/facial_merge_mat/10004_10000_FacialMergeMat.mat", Manager::LoadSessionKey::InvalidKey);
    ASSERT_TRUE(merge);
    face->SetMakeUpTexture(Lipstick2, LIPSTICK, 0);
    face->SetMakeUpTexture(Eyebrow2, EYEBROW, 0);
    face->ApplyColorAndTextureChange();
    // If all were ready here, the loop below would check nothing.
    ASSERT_FALSE(face->isFaceAsyncReady);
    while (!face->isFaceAsyncReady) {
        // The eyebrows are read before the frame, since they may change during it; the main
        // texture is read after it and must show a merged face even in the frame of the change.
        EXPECT_EQ(NameOf(FaceMaterial()->GetTexture("_EyebrowMask")), "10004_10000_eyebrow_1");
        Play(FRAME);
        EXPECT_EQ(NameOf(FaceMaterial()->GetTexture("_MainTex")), "FacialDiffuseTex");
    }
    EXPECT_EQ(NameOf(FaceMaterial()->GetTexture("_EyebrowMask")), "10004_10000_eyebrow_2");
    Play(0.5);
    EXPECT_EQ(Held(), std::vector{Eyebrow2});

    model->shaderView->SetTransparentAlpha(0.5f);
    Paint();
    Play(0.5);
    EXPECT_EQ(NameOf(model->GetFacePartSkinnedMeshRenderer()->sharedMaterial()->GetTexture("_EyebrowMask")),
              "10004_10000_eyebrow_1");
}

TEST_ALONE(MakeupTest, WhatMaterialsShowUnmergedStaysLoaded)
{
    Create();
    const Ref<Material> eyes = model->shaderView->GetRuntimeMaterials(model->eyeballPartModel->skinnedMeshRenderer.Get()).at(0);
    face->SetMakeUpTexture("Character/10004/models/eyeball/10000/textures/10004_10000_eyeball_d_1.tga", PUPIL, 0);
    face->SetNormalDiffuseTexture(FacePath("surface", "head_d.tga"), FacePath("surface", "head_n.tga"), DEFAULT);
    // Without merged normals the material shows head_n itself. It and the pupil's texture must
    // therefore outlast the half second in which inputs of a merge are let go.
    face->SetFacialTextureCombineSetting(false);
    Paint();
    Play(0.5);
    EXPECT_EQ(NameOf(FaceMaterial()->GetTexture("_MainTex")), "FacialDiffuseTex");
    EXPECT_EQ(NameOf(FaceMaterial()->GetTexture("_BumpMap")), "10004_10000_head_n");

    Paint();
    face->SetShowDefaultFace(true);
    Play(0.5);
    EXPECT_EQ(NameOf(FaceMaterial()->GetTexture("_MainTex")), "10004_10000_head_d");
    // The texture that the eyes show mustn't go with the makeup of the face that is exchanged.
    model->ChangeModel(WithFace(1).Get());
    Play(0.5);
    EXPECT_EQ(NameOf(eyes->GetTexture("_MainTex")), "10004_10000_eyeball_d_1");

    model->shaderView->SetTransparentAlpha(0.5f);
    // Destroying the part makes the next ChangeModel build new eyes, which have to get the chosen
    // texture again, also on a half transparent model.
    model->eyeballPartModel->Destroy();
    model->ChangeModel(WithFace(1).Get());
    EXPECT_EQ(NameOf(model->eyeballPartModel->skinnedMeshRenderer->sharedMaterial()->GetTexture("_MainTex")),
              "10004_10000_eyeball_d_1");

    const int id = model->instanceId();
    // The view is ended by itself here, with the model still there, and has to let go of the held
    // paths on its own.
    face->OnDestroyView();
    EXPECT_TRUE(CharacterUtil::HeldPaths(id).empty());
}

TEST_ALONE(MakeupTest, TwoFacesBlend)
{
    Create();
    // Makeup of a blend is refused with one message as long as the blend isn't switched on.
    face->SetFacialMergeMakeupByMakeupType(1, EYEBROW, Eyebrow2, {});
    EXPECT_EQ(log.Take("未先开启脸融合开关(SetFacialMergeByMakeupType)"), 1);

    face->SetIsInFacialMerge(true);
    face->facialMergeIncludeDecal = true;
    // The lips go into the merged texture, so their second look comes from the pair given to
    // SetMakeUpTextureArray and not through this call.
    face->SetFacialMergeMakeupByMakeupType(0, LIPSTICK, Lipstick, {});
    EXPECT_EQ(log.Take("不需要融合的妆容: LIPSTICK"), 1);
    for (const int index : {-1, INT_MAX}) {
        EXPECT_THROW(face->SetFacialMergeMakeupByMakeupType(index, EYEBROW, Eyebrow, {}), std::out_of_range);
        EXPECT_THROW(face->SetFacialMergeDecalTexture(index, Decal, ""), std::out_of_range);
    }
    face->SetFacialMergeMakeupByMakeupType(1, EYEBROW, Eyebrow2, {0.5f, 0, 0, 1});
    // Index 3 belongs to the second face: its decal ends in _DecalTex2, at a scale of 1 / 0.25 =
    // 4, while _DecalTex has none.
    face->SetFacialMergeDecalTexture(3, Decal, "");
    face->SetFacialMergeDecalPara(3, {}, 0.25f, 0, Vector4::One, false);
    face->SetMakeUpTextureArray({Lipstick, Lipstick2}, LIPSTICK, 0);
    face->SetTextureMergeWeights({0.3f, 0.7f});
    // Paint also sets the face's own eyebrows, which have to wait: _EyebrowMask has none during
    // the blend, and eyebrow_1 returns when it is switched off. The pair of lipsticks stays, and
    // the second weight, 0.7, becomes _InterpolateFactor.
    Paint();

    const RecordedValues merged = Merges().at(0).values;
    EXPECT_TRUE(merged.Keyword("_MERGE_TWO_FACE"));
    EXPECT_EQ(NameOf(merged.Texture("_LipMask2")), "10004_10000_lipstick_2");
    EXPECT_EQ(merged.Float("_InterpolateFactor"), 0.7f);
    const Ref<Material> skin = FaceMaterial();
    EXPECT_EQ(NameOf(skin->GetTexture("_EyebrowMask")), "none");
    EXPECT_EQ(NameOf(skin->GetTexture("_EyebrowMask2")), "10004_10000_eyebrow_2");
    EXPECT_EQ(NameOf(skin->GetTexture("_DecalTex")), "none");
    EXPECT_EQ(skin->GetTextureScale("_DecalTex2"), (Vector2{4, 4}));

    model->shaderView->SetTransparentAlpha(0.5f);
    for (int frame = 0; frame < 3; ++frame) Play(FRAME);
    EXPECT_NEAR(FaceMaterial(1)->GetFloat("_FacialMergeFactor"), 0.5f, 1e-4f);
    const auto shown = model->GetFacePartSkinnedMeshRenderer()->sharedMaterials();  // the half transparent ones
    EXPECT_NEAR(shown.at(0)->GetFloat("_FacialMergeFactor"), 0.5f, 1e-4f);

    face->SetIsInFacialMerge(false);
    EXPECT_FALSE(skin->IsKeywordEnabled("_FACIAL_MERGE_ON"));
    EXPECT_FALSE(skin->IsKeywordEnabled("_DECAL_ON")) << "it was the other face's";
    EXPECT_EQ(NameOf(skin->GetTexture("_EyebrowMask")), "10004_10000_eyebrow_1");
}

TEST_ALONE(MakeupTest, AFaceWithoutEyebrowsHasNoneAfterTheBlend)
{
    Create();
    // Lists the eyebrow mask and the main texture of each material, so that the look before,
    // during and after the blend can be compared as a whole.
    const auto textures = [&] {
        std::vector<Ref<Texture>> shown;
        for (const Ref<Material>& material :
             model->shaderView->GetRuntimeMaterials(model->GetFacePartSkinnedMeshRenderer().Get()))
            shown.insert(shown.end(), {material->GetTexture("_EyebrowMask"), material->GetTexture("_MainTex")});
        return shown;
    };
    face->SetMakeUpTexture(Lipstick, LIPSTICK, 0);
    face->ApplyColorAndTextureChange();
    const auto own = textures();
    face->SetIsInFacialMerge(true);
    for (const MAKE_UP_TYPE kind : {EYEBROW, EYELASH}) face->SetFacialMergeMakeupByMakeupType(0, kind, Eyebrow2, {});
    face->ApplyFacialMergeMakeup();
    // If the blend had changed nothing, the comparison after it would prove nothing.
    EXPECT_NE(textures(), own);
    face->SetIsInFacialMerge(false);
    EXPECT_EQ(textures(), own);
}

TEST_ALONE(PlayerMakeupTest, ThePlayerIsDrawnWithTheFaceThatScriptsGiveHim)
{
    // The last three calls hand the view a nil array, an empty table and a table of weights, so
    // the test also covers how such values get from scripts into it.
    Run(R"(local faces = require "game.faces"
           dz.me:dress {face = faces.CUSTOMISABLE}
           faces.apply(dz.me.entity.modelView, {shape = {}, lipstick = 2, lipColor = Vector4(0.5, 1, 1, 1), eyebrows = 1,
                                                decal = 1, decalPlace = Vector2(0, 0), decalSize = 0.5})
           local view = dz.me.entity.modelView.facialView
           view:SetMakeUpTextureArray(nil, 6, 0)
           view:SetAllBoneWithBoneIDKey({})
           view:SetTextureMergeWeights {0.3, 0.7})");
    Play(1);
    EXPECT_EQ(Lua<float>("dz.me.entity.modelView.facialView.facialMergeFactorTarget[1]"), 1);
    EXPECT_EQ(Merges().at(0).values.Vector("_LipHSV"), (Vector4{0.5f, 1, 1, 1}));

    // These are the draws of the scene itself, not of the merge, and the face is found among them
    // by the merged texture it carries.
    const std::vector<DrawRecord> draws = RecordingDevice::Get().Draws({.shader = "CharacterSkin", .pass = "FORWARD"});
    const auto face = std::ranges::find(draws, "FacialDiffuseTex",
                                        [](const DrawRecord& draw) { return NameOf(draw.values.Texture("_MainTex")); });
    ASSERT_NE(face, draws.end());
    const RecordedValues& skin = face->values;
    EXPECT_EQ(NameOf(skin.Texture("_EyebrowMask")), "10004_10000_eyebrow_1");
    EXPECT_TRUE(skin.Keyword("_DECAL_ON"));
}

TEST(FacialInfo, BlendsHuesTheShortWayAndOnlyWhatBothHave)
{
    // From 0.75 to 0.25 both ways round are equally long, and the one through 1 is taken: 0.75 +
    // 0.5 * 0.5 = 1, which is 0 again. The second goes down through 0 likewise: 0.25 - 0.25 * 0.5
    // = 0.125.
    EXPECT_EQ(FacialInfo::LerpHSVA({0.75f, 0, 0, 1}, {0.25f, 1, 1, 1}, 0.5f), (Vector4{0, 0.5f, 0.5f, 1}));
    EXPECT_EQ(FacialInfo::LerpHSVA({0.25f, 0, 0, 1}, {0.75f, 0, 0, 1}, 0.25f).x, 0.125f);

    FacialInfo a, b;
    // The ear's weight is only in the first face, so it is left out and named in a warning; the
    // chin gives (20 + 40) / 2 = 30.
    a.blendShapeWeightDic = {{"Avatar_Chin", 20}, {"Avatar_Ear", 50}};
    b.blendShapeWeightDic = {{"Avatar_Chin", 40}};
    a.textureDic[LIPSTICK].path = "red";
    b.textureDic[LIPSTICK].path = "blue";
    // The last member says whether the right eye has values of its own. The first face has none
    // there, so its left ones are used: red and blue give (0.5, 0, 0.5), and 2 and 4 give 3.
    a.sparkDic[EYEMAKEUP] = {Color::Red, {}, {2, 2, 2}, {}, false};
    b.sparkDic[EYEMAKEUP] = {Color::Red, Color::Blue, {}, {4, 4, 4}, true};
    a.boneDic[1] = {10001, 1, 0, {10, 0, 0}};
    b.boneDic[1] = {10001, 1, 0, {20, 0, 4}};
    // A deep clone leaves out the eyebrow paths of a blend, as the last check shows.
    a.mergeEyebrowTexPaths = {"brow"};

    const CapturedLog log;
    const FacialInfo half = FacialInfo::Lerp(a, b, 0.5f);
    EXPECT_EQ(half.blendShapeWeightDic.Count(), 1);
    EXPECT_EQ(half.blendShapeWeightDic.Get("Avatar_Chin"), 30);
    EXPECT_EQ(log.Count(LogType::Warning, "融合的脸一个有blendshape:Avatar_Ear，另一个没有"), 1);
    EXPECT_EQ(half.textureDic.Get(LIPSTICK).path, "blue");
    EXPECT_EQ(half.boneDic.Get(1).value, (Vector3{15, 0, 2}));
    EXPECT_EQ(half.sparkDic.Get(EYEMAKEUP).sparkRightColor, Color(0.5f, 0, 0.5f));
    EXPECT_EQ(half.sparkDic.Get(EYEMAKEUP).sparkRightPara, (Vector3{3, 3, 3}));
    EXPECT_TRUE(a.DeepClone().mergeEyebrowTexPaths.empty());
}
