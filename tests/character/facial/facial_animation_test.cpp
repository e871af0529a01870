/*
 * Checks facial clips from the bytes of a bank to the blend shapes and eye bones they move. The
 * fixture writes a small bank and its map to disk, lets the manager read them, and builds a head
 * whose skins have numbered shapes. Run drives the frame loop and the manager together, so a test
 * plays a clip, runs some time and compares weights worked out from the clip's frame rate of 30.
 * Later tests cover damaged banks, the lookup of dialogue lines with their fallbacks, and the
 * script interface on a real entity.
 */
#include "character/facial/facial_animation_component.h"
#include "character/facial/facial_animation_loader.h"
#include "character/facial/facial_animation_manager.h"
#include "clip_blobs.h"
#include "host/scene/transform.h"
#include "support/entity_test.h"
#include "support/largest_allocation.h"
#include "support/loaded_content.h"

#include <gtest/gtest.h>

using namespace host;
using namespace Draxen;
using namespace Draxen::FacialAnimation;
using Manager::FacialAnimationManager;

namespace
{

constexpr Category Expression = Category::GAME_FACIAL;
constexpr int Everything = AnimMarker::EmotionFace | AnimMarker::ExtensionEmotion | AnimMarker::Eyes | AnimMarker::MultiMask;

/// Lasts 1.03 seconds. The eyes are turned half round: the left about y, the right about x.
std::string Smile()
{
    // Channel 3 climbs from 0 to 80 over 30 steps, so it gains 80 a second. Channels 64 to 67 are
    // x, y, z and w of the left eye's rotation and 68 to 71 those of the right; a weight of 50
    // stands for 0 and one near 100 for 1, which makes the left eye 0, 1, 0, 0.
    return ClipBlob(Everything, 31,
                    {{3, {0, 80}},
                     {20, {40, 40}},
                     {56, {60, 60}},
                     {64, {50, 50}},
                     {65, {99.99f, 99.99f}},
                     {66, {50, 50}},
                     {67, {50, 50}},
                     {68, {99.99f, 99.99f}},
                     {69, {50, 50}},
                     {70, {50, 50}},
                     {71, {50, 50}}});
}

// The weight is the same in the first and the last frame, so the result doesn't depend on when it
// is read. Different frame counts let the dialogue tests recognise which clip was found.
std::string Steady(float weight, int frames = 31)
{
    return ClipBlob(AnimMarker::BlendShape, frames, {{3, {weight, weight}}, {20, {weight, weight}}});
}

// A head with one large skin, a beard and two eyes, plus a bank with the clips "smile" and "talk".
// The members are initialised in the order of their declaration, and AddSkin and AddNode use the
// head and the list of meshes, so those two have to stay in front of the skins and eyes.
class Faces : public testing::Test
{
protected:
    Faces()
    {
        WriteBank("game", BankFile({Smile(), Steady(10)}));
        // Keys and addresses belong together by position. The last three are wrong on purpose: an
        // index of -1, one far past the end of the bank, and a bank that isn't in the list.
        LoadedContent::Write("configs/game_facial.asset", R"("type": "Draxen.FacialAnimation.BankMap", "category": 4,
            "banks": [{"path": "game"}], "keys": ["smile", "talk", "none", "beyond", "bankless"],
            "addressArray": [{"index": 0}, {"index": 1}, {"index": -1}, {"index": 900}, {"bankID": 4}])");
        // The manager was made before these files were written, so it has to read the map again.
        manager->ReloadBankMap();
    }
    ~Faces() override
    {
        DestroyNow(head.Get());
        // The meshes were created on their own and aren't nodes under the head, so they are
        // destroyed one by one.
        for (const auto& mesh : meshes) DestroyNow(mesh.Get());
    }

    static void WriteBank(const std::string& name, const std::string& bytes)
    {
        const std::string folder = HostPaths::persistentDataPath() + "/res/";
        std::filesystem::create_directories(folder);
        ReplaceFile(folder + name + ".fbank", bytes);
    }
    Ref<GameObject> AddNode(const std::string& name)
    {
        const auto node = GameObject::Create(name);
        node->transform().SetParent(&head->transform());
        return node;
    }
    // Shapes are named by number, starting with firstShape. The beard's only shape is called "20",
    // so its index 0 follows the same channel as index 20 of the head.
    Ref<SkinnedMeshRenderer> AddSkin(const std::string& name, int firstShape, int shapes)
    {
        const auto skin = AddNode(name)->AddComponent<SkinnedMeshRenderer>();
        skin->sharedMesh = meshes.emplace_back(New<Mesh>());
        for (int i = 0; i < shapes; ++i) skin->sharedMesh->blendShapes.emplace_back().name = std::to_string(firstShape + i);
        return skin;
    }
    void Run(float seconds)
    {
        // The time is rounded to whole frames of 0.02 seconds, so 0.5 makes 25 of them and a float
        // slightly below doesn't lose one. The manager's late update is called by hand after each
        // step.
        for (long frames = std::lround(seconds / 0.02f); frames > 0; --frames) {
            FrameLoop::Step(0.02f);
            manager->CommonLateUpdate();
        }
    }
    // The clip is started before the component is registered, and only registered components are
    // moved on by the manager in Run.
    Held<FacialAnimationComponent> Playing(std::string_view name)
    {
        const auto made = FacialAnimationManager::CreateComponent(head.Get(), name, Expression);
        made->GetPlayer(MaskType::All)->Play(0, 1);
        manager->Register(made.Get());
        return made;
    }
    float Weight(int shape) const { return skin->GetBlendShapeWeight(shape); }

    LoadedContent content;
    Held<FacialAnimationManager> manager = Make<FacialAnimationManager>();
    FacialAnimationLoader& loader = FacialAnimationLoader::instance();
    std::vector<Ref<Mesh>> meshes;
    Ref<GameObject> head = GameObject::Create("Neighbour");
    Ref<SkinnedMeshRenderer> beard = AddSkin("Beard", 20, 1), skin = AddSkin("Char_head", 0, 64);
    Ref<GameObject> leftEye = AddNode("Eye_Eyeball_L"), rightEye = AddNode("Bn_Eye_Eyeball_R");
};

TEST_F(Faces, AClipReachesShapesBeardAndEyesUnderAMouthClip)
{
    const auto face = Playing("smile");
    face->AddSkin(beard.Get());
    // A scale of 0.5 leaves half the range to the face itself: 50 of its own plus half of the
    // clip's 60 gives 80 in shape 53, which this channel moves.
    face->AddChannelScale(56, 0.5f);
    Run(0.5f);
    EXPECT_NEAR(Weight(3), 40, 0.1);
    EXPECT_NEAR(Weight(53), 80, 0.1);
    EXPECT_NEAR(beard->GetBlendShapeWeight(0), 40, 0.1);
    EXPECT_NEAR(std::abs(leftEye->transform().localRotation().y), 1, 0.01);
    EXPECT_NEAR(std::abs(rightEye->transform().localRotation().x), 1, 0.01);

    face->GetPlayer(MaskType::Mouth)->Load("talk", Expression);
    face->GetPlayer(MaskType::Mouth)->Play(0, 1);
    Run(0.1f);
    // After 0.6 seconds the smile has come to 48. The mouth's clip holds 10 for this shape as
    // well, but the shape isn't part of the mouth, so only shape 20 changes over.
    EXPECT_NEAR(Weight(3), 48, 0.1);
    EXPECT_NEAR(Weight(20), 10, 0.1);
    // Values outside the known masks give no player instead of reaching past the list.
    EXPECT_FALSE(face->GetPlayer(MaskType{3}));
    EXPECT_FALSE(face->GetPlayer(MaskType{-1}));
}

TEST_F(Faces, EachStopModeEndsOnce)
{
    for (const StopMode mode : {StopMode::Restoring, StopMode::Immediate, StopMode::Stay}) {
        const auto face = Playing("talk");
        face->GetPlayer(MaskType::All)->stopMode = mode;
        int ends = 0;
        float progress = 0;
        face->OnComplete.Add([&] { ++ends; });
        face->OnFadeout.Add([&](float value) { progress = value; });
        // The clip ends after 1.03 seconds, so 0.17 seconds of restoring have passed. Out of the 2
        // seconds it takes, that is a progress of 0.083.
        Run(1.2f);
        const bool restores = mode == StopMode::Restoring;
        // While restoring, the end is reported only when the face has relaxed; the other two modes
        // report it as soon as the clip is over.
        EXPECT_EQ(ends, restores ? 0 : 1);
        EXPECT_NEAR(progress, restores ? 0.083 : 0, 0.01);
        EXPECT_EQ(Weight(3) > 1 && Weight(3) < 9, restores);
        Run(2);
        EXPECT_EQ(ends, 1);
        EXPECT_NEAR(Weight(3), mode == StopMode::Stay ? 10 : 0, 0.01);
    }
}

TEST_F(Faces, AFrozenFrameHoldsUntilTheNextClipFadesIn)
{
    const auto face = Playing("smile");
    const auto player = face->GetPlayer(MaskType::All);
    // Three quarters of the way from 0 to 80 is 60, and it holds though the two seconds are longer
    // than the clip.
    player->FreezeSpecificFrame(0.75f);
    Run(2);
    EXPECT_NEAR(Weight(3), 60, 0.1);

    player->CrossFade("talk", Expression, 0.2f);
    player->Play(0, 1);
    Run(0.02f);
    // One frame is a tenth of the fade, so the weight has gone a tenth of the way from 60 to 10.
    EXPECT_NEAR(Weight(3), 55, 0.1);
    Run(0.3f);
    EXPECT_NEAR(Weight(3), 10, 0.1);

    // The eye is put back by hand, since "talk" doesn't move it. The next fade has to start from
    // this pose and not jump to the half turn.
    leftEye->transform().SetLocalRotation({});
    player->CrossFade("smile", Expression, 0.2f);
    player->Play(0, 1);
    Run(0.02f);
    EXPECT_LT(std::abs(leftEye->transform().localRotation().y), 0.5f);
    Run(0.3f);
    EXPECT_NEAR(std::abs(leftEye->transform().localRotation().y), 1, 0.01);

    EXPECT_NEAR(Weight(53), 60, 0.1);
    player->Load(PlayData());          // a cutscene takes over the face
    player->Load("talk", Expression);  // it moves neither that shape nor the eyes
    player->Play(0, 1);
    // Four seconds cover the clip and the restoring after it.
    Run(4);
    EXPECT_NEAR(Weight(53), 0, 0.01);
    EXPECT_LT(std::abs(leftEye->transform().localRotation().y), 0.5f) << "what was cut off is put back, too";

    const auto next = Playing("smile");
    Run(0.5f);
    // The clip doesn't exist and the fade is far longer than the run, so the weight can only reach
    // 0 if the missing clip sends the face back to rest.
    next->GetPlayer(MaskType::All)->CrossFade("unknown", Expression, 9);
    next->GetPlayer(MaskType::All)->Play(0, 1);
    Run(3);
    EXPECT_EQ(Weight(3), 0) << "a missing clip doesn't leave him with half a smile";
}

TEST_F(Faces, AFadeMovesASculptedShapeOnlyByWhatIsLeftOfIt)
{
    const auto face = Playing("smile");
    const auto player = face->GetPlayer(MaskType::All);
    const std::map<int, float> sculpted{{3, 30.0f}, {10, 10.0f}, {12, 100.0f}};  // the last two stand still in both clips
    for (const auto& [shape, own] : sculpted) {
        // A shape sculpted to 30 leaves 70 for the clip, so its scale is 0.7 and a clip's 60 shows
        // as 30 + 42 = 72. At 100 nothing is left, and no clip can move the shape.
        face->AddChannelScale(shape, (100 - own) / 100);
        skin->SetBlendShapeWeight(shape, own);
    }
    player->FreezeSpecificFrame(0.75f);
    float last = Weight(3);
    EXPECT_NEAR(last, 30 + 0.7 * 60, 0.1);
    player->CrossFade("talk", Expression, 0.2f);
    player->Play(0, 1);
    // The 180 frames span the fade, the clip and the restoring. The weight may only fall during
    // all of it; a rise would mean that the sculpted part was added or taken away twice.
    for (int frame = 0; frame < 180; ++frame) {
        Run(0.02f);
        EXPECT_LE(Weight(3), last + 0.001f) << frame;
        EXPECT_NEAR(Weight(10), 10, 0.001) << frame;
        EXPECT_NEAR(Weight(12), 100, 0.001) << frame;
        last = Weight(3);
        if (frame == 20) EXPECT_NEAR(last, 30 + 0.7 * 10, 0.1);
    }
    EXPECT_NEAR(last, 30, 0.001);
}

TEST_F(Faces, EyesTurnFurtherByTheirOffsetFromTheClip)
{
    const auto face = Playing("smile");
    face->SetEyeRotateOffset(&head->transform(), {90, 0, 0}, true);
    for (const bool enabled : {true, false}) {
        manager->SetEyeballRotateByOffsetEnable(enabled);
        Run(0.02f);
        // The quaternion 0, 1, 0, 0 is the clip's own half turn of the left eye, so the angle
        // measured is what the offset adds: 90 degrees, or nothing when it is switched off.
        const float turn = Quaternion::Angle(leftEye->transform().localRotation(), {0, 1, 0, 0});
        EXPECT_NEAR(turn, enabled ? 90 : 0, 1);
    }
    manager->SetEyeballRotateByOffsetEnable(true);
    face->SetFace(skin.Get(), &leftEye->transform(), &rightEye->transform());
    Run(0.02f);
    EXPECT_NEAR(Quaternion::Angle(leftEye->transform().localRotation(), {0, 1, 0, 0}), 0, 1) << "another face has none";
}

TEST_F(Faces, AnObjectLoopsUntilItIsStopped)
{
    manager->PlayAnimation(head.Get(), "smile", Expression, 0.5f);
    Run(1.2f);
    // Started at 0.5, the clip is at 1.7 after 1.2 seconds; less one length of 31 / 30 that is
    // 0.67 seconds into the second round, which gives about 53.
    EXPECT_NEAR(Weight(3), 80 * (0.5 + 1.2 - 31 / 30.0), 0.1);
    manager->StopAnimation(head.Get(), MaskType::All);
    // Stopping restores over 2 seconds, so slightly more is played. Destroying, below, drops the
    // player without restoring, and the last weight stays on the skin.
    Run(2.1f);
    EXPECT_EQ(Weight(3), 0);

    manager->PlayAnimation(head.Get(), "talk", Expression, 0);
    Run(0.1f);
    manager->DestroyAnimation(head.Get());
    Run(3);
    EXPECT_NEAR(Weight(3), 10, 0.1);

    skin->gameObject().SetActive(false);
    // The skin is inactive at this call, so a search that passes over hidden objects would leave
    // the component without a face.
    manager->PlayAnimation(head.Get(), "smile", Expression, 0);
    skin->gameObject().SetActive(true);
    Run(0.1f);
    EXPECT_NEAR(Weight(20), 40, 0.1) << "it was hidden when its face was first asked for";
}

TEST_F(Faces, AListenerMayPlayAndUnregisterDuringTheUpdate)
{
    Ref<FacialAnimationComponent> face = Playing("talk");
    face->OnComplete.Add([&] {
        // The component is removed, and another one started, from inside its own callback, so the
        // manager's collection changes while the update is still under way.
        manager->Unregister(face.Get());
        manager->PlayAnimation(head.Get(), "smile", Expression, 0);
    });
    Run(3.5f);
    EXPECT_NEAR(Weight(20), 40, 0.1);
}

TEST_F(Faces, BrokenBanksGiveMissingOrPlayableClips)
{
    for (const char* name : {"none", "beyond", "bankless", "unknown", ""})
        EXPECT_FALSE(loader.LoadAnimData(name, Expression).valid()) << name;

    const std::string blob = Smile();
    // A blob cut at any length, from empty to one byte short, must be refused as a whole.
    for (size_t size = 0; size < blob.size(); ++size)
        EXPECT_FALSE(PlayData::Decode("", Expression, blob.substr(0, size)).valid());
    // Begins to measure after the shortened blobs. A damaged count must not make the decoder
    // reserve memory for it before it has compared it with the bytes there are.
    const LargestAllocation largest;
    for (size_t place = 0; place < blob.size(); ++place)
        PlayData::Decode("", Expression, std::string(blob).replace(place, 1, "\x7F"));
    EXPECT_LT(largest.bytes(), 64 * blob.size());

    const std::string bank = BankFile({blob});
    const auto face = Playing("");
    const auto player = face->GetPlayer(MaskType::All);
    for (size_t place = 0; place < bank.size(); ++place) {
        std::string changed = bank;
        changed[place] = static_cast<char>(~changed[place]);
        WriteBank("game", changed);
        // The bank is closed so that the next load reads the file that was just written and not
        // the one still open.
        loader.GetBankMap(Expression)->banks[0].Close();
        player->Load("smile", Expression);
        player->SampleAnimation(0.5f);
        // The damaged bank may give a clip or none, but the weight has to stay in range. A value
        // that isn't a number fails both comparisons and is caught as well.
        EXPECT_TRUE(Weight(3) >= 0 && Weight(3) <= 100) << place;
    }
}

TEST_F(Faces, ABankStaysOpenForEightUses)
{
    WriteBank("close", BankFile({Steady(1)}));
    LoadedContent::Write("configs/close_shot.asset", R"("type": "Draxen.FacialAnimation.BankMap", "category": 5,
        "banks": [{"path": "close"}], "keys": ["a"], "addressArray": [{"index": 0}])");
    manager->ReloadBankMap();
    loader.LoadAnimData("smile", Expression);
    for (int uses = 1; uses <= 8; ++uses) {
        EXPECT_TRUE(loader.LoadAnimData("a", Category::CLOSE_SHOT).valid());
        // Only uses of the other bank are counted here: after seven of them the first bank is
        // still open, and the eighth closes it.
        EXPECT_EQ(loader.GetBankMap(Expression)->banks[0].isOpen(), uses < 8);
    }
}

TEST_F(Faces, DialoguePatchesMergeAndFallBack)
{
    // Every clip has its own length, so the frame count tells which bank and which index an answer
    // came from.
    WriteBank("base", BankFile({Steady(1, 10), Steady(1, 11), Steady(1, 12)}));
    WriteBank("patch", BankFile({Steady(1, 20)}));
    const std::string type = R"("type": "Draxen.FacialAnimation.DialogueBankMap", "category": 1, )";
    LoadedContent::Write("configs/dialogue_cv_base.asset",
                         type + R"("banks": [{"path": "base"}], "fallbackId": 12, "fallbackIndex": 4,
        "dialogueGroup": [{"id": 12, "dialogue": [{"index": 3, "extrn": "_x", "bankIndex": 1}, {"index": 3},
                                                  {"index": 4, "extrn": "_x", "bankIndex": 2}]}])");
    LoadedContent::Write("configs/dialogue_cv.asset", type + R"("banks": [{"path": "patch"}],
        "dialogueGroup": [{"id": 12, "dialogue": [{"index": 3}]}, {"id": 13, "dialogue": [{"index": 1}, {"index": 2, "bankID": -1}]}])");
    const auto frames = [&](uint32_t id, uint16_t line, std::string_view extension) {
        return loader.LoadDialogueCVData(id, line, extension).value_or(PlayData()).frameCount;
    };
    // The second round shows that reading the maps again gives the same answers and doesn't add
    // the banks a second time.
    for (int reload = 0; reload < 2; ++reload) {
        manager->ReloadBankMap();
        // Ten frames are the base's line without an extension: it is preferred here to the variant
        // "_x", and the patch's entry for the same line doesn't replace it.
        EXPECT_EQ(frames(12, 3, "_x"), 10);
        EXPECT_EQ(frames(13, 1, ""), 20);
        EXPECT_EQ(frames(13, 2, ""), 0);
        EXPECT_EQ(frames(99, 1, "_x"), 12);
        EXPECT_EQ(frames(99, 1, ""), 0);
        // A search by the full name is exact and takes no detour over the plain line, so it finds
        // the variant with 11 frames.
        EXPECT_EQ(loader.LoadAnimData("12_3_x", Category::Dialogue_CV).frameCount, 11);
        EXPECT_FALSE(loader.LoadAnimData("12_3_x_y", Category::Dialogue_CV).valid());
        EXPECT_EQ(loader.GetBankMap(Category::Dialogue_CV)->banks.size(), 2u);
    }
    const auto map = loader.GetBankMap(Category::Dialogue_CV).As<DialogueBankMap>();
    // An entry without a bank still counts as listed, though loading it gives no frames.
    EXPECT_TRUE(map->InBankMap(13, 2, "") && !map->InBankMap(13, 2, "_x"));
    EXPECT_FALSE(map->IsRetarget(13, 2, ""));
    // Only the fallback is switched off; a line that has its own clip is found as before.
    manager->SetLoadDefaultDialogueData(false, false);
    EXPECT_EQ(frames(99, 1, "_x"), 0);
    EXPECT_EQ(frames(13, 1, ""), 20);
    manager->SetLoadDefaultDialogueData(true, true);

    std::set<std::string> listed;
    for (const FacialAnimationStruct& clip : loader.GetAllAnimation()) {
        if (clip.category == Category::Dialogue_CV && clip.length > 0) listed.insert(clip.name);
    }
    // The line "13_2" is missing because it has no clip and therefore no length.
    EXPECT_EQ(listed, (std::set<std::string>{"12_3", "12_3_x", "12_4_x", "13_1"}));
}

TEST_F(Faces, LinesWithoutVoiceAllUseTheFallback)
{
    WriteBank("text", BankFile({Steady(1, 10), Steady(1, 11)}));
    LoadedContent::Write("configs/dialogue_text.asset", R"("type": "Draxen.FacialAnimation.DialogueBankMap", "category": 2,
        "banks": [{"path": "text"}], "fallbackId": 5, "fallbackIndex": 1, "fallbackExtern": "_a",
        "dialogueGroup": [{"id": 5, "dialogue": [{"index": 1, "extrn": "_a", "bankIndex": 1}]}])");
    manager->ReloadBankMap();
    // The fallback brings its own extension here, so a request without one gets "5_1_a", the clip
    // with 11 frames. An extension that was asked for and can't be found gives no result at all.
    EXPECT_EQ(loader.LoadDialogueTextData(99, 1, "").value_or(PlayData()).frameCount, 11);
    EXPECT_FALSE(loader.LoadDialogueTextData(99, 1, "_b"));
}

using EntityFaces = EntityTest;

TEST_F(EntityFaces, AScriptRepeatsALineForItsDurationAndHearsTheEnd)
{
    const auto manager = Make<FacialAnimationManager>();
    const auto entity = Spawn(1);
    GiveModel(*entity);
    entity->modelView->CreateFacialAnimationComponent();
    const auto face = entity->modelView->facialAnimationComponent;
    face->GetPlayer(MaskType::All)->Load("held", Expression, Steady(10));
    Expose("faces", manager);
    Expose("speaker", entity);
    Expose("view", entity->modelView);
    // The restore time is set to 0, or the face would still count as playing while it relaxed
    // after the line. The missing additive clip must not disturb the line that follows.
    lua->DoString(R"(faces:RegisterComplete(speaker, function() ended = true end)
        faces:SetRestoreTime(view, 0)
        faces:PlayAdditiveAnimation(view, 2, "missing", 4)
        faces:PlayDialogueFacialAnimation(speaker, 7, 1, "", true, 3))");
    // The frames are stepped first and the component is then updated once, so that the answer
    // given to the script is up to date.
    const auto playsAfter = [&](float seconds) {
        for (float time = 0; time < seconds; time += FRAME) FrameLoop::Step(FRAME);
        face->CommonUpdate();
        return lua->DoString("return faces:IsPlayingFacialAnimation(speaker)").As<bool>();
    };
    EXPECT_TRUE(playsAfter(2.8f));
    EXPECT_FALSE(playsAfter(0.4f));
    EXPECT_TRUE(lua->DoString("faces:StopFacialAnimation(speaker) return ended == true").As<bool>());
}

}
