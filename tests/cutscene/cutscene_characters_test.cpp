/*
 * Checks that a cutscene can borrow characters and scene objects from the running game and hand
 * them back, even if the game changes them meanwhile. A typical case adds tracks to the timeline,
 * lets the Lua table `answers` or a dynamic reference say who plays the part, begins the cutscene,
 * disturbs the character and destroys the cutscene. It then compares parent, local transform,
 * layer, shader values or pose with what the game itself would show. The Lua globals and the
 * fixture's `cut`, the cutscene begun last, are the state shared between these steps. The answers
 * have to be defined before the cutscene begins, and actors must have their body and mesh before a
 * case looks at them.
 */
#include "support/cutscene_test.h"

#include "character/animation/controller/playable_controller.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "cutscene/dynamic_timeline.h"
#include "entities/player/entity_main_player.h"
#include "entities/player/main_player_config.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/animator_controller.h"
#include "host/animation/timeline/timeline_tracks.h"
#include "host/object/member_path.h"
#include "host/render/skinned_mesh_renderer.h"
#include "render/utility/dye_color_swift.h"

using namespace Draxen;
using namespace Draxen::Timeline;

namespace
{

// Adds to the common cutscene fixture an actor whose body, not her whole model, plays the NPC
// part. Cases that need the whole model define `answers.createNpc` again after calling `AnnActs`.
class CutsceneCharacters : public CutsceneTest
{
protected:
    /// Ann stands in the scene, and the scripts give her body for a part.
    bool AnnActs(std::string_view look)
    {
        // The answer looks up `ann` and her skeleton root whenever it is called, not once here, so
        // after a change of model a later cutscene gets the body she has by then.
        Run(
            Format("ann = require('game.actors').Actor('Ann', Vector4(3, 0, 2, 0), 1, '{0}') "
                   "function answers.createNpc() return ann.entity.modelView.skeletonView.skeletonRoot.gameObject end",
                   look));
        // The result goes back to the caller, who wraps it in ASSERT_TRUE. A fatal assertion
        // cannot stand in a function that returns a value, and going on with an undressed actor
        // would fail in confusing ways.
        return PlayUntil("ann.isDressed");
    }
};

// Runs the takeover twice, with a villager prepared synchronously and with the player prepared
// asynchronously, and looks at the body's controller, parent, layer and shader value while the
// cutscene holds it.
TEST_ALONE(CutsceneCharacters, TheTimelineTakesOverCharactersOfTheGame)
{
    // The hat and the flying mode give the player attachments on his bones, which the last lines
    // look for once both cutscenes are over.
    Run("dz.me:setMode('fly') dz.me:dress {hat = 6001} villager = require('game.actors').Actor('Tom', Vector4(0, 0, -12, 180), "
        "1, 'villager')");
    ASSERT_TRUE(PlayUntil("villager.entity and villager.entity.modelView.skeletonView.skeletonRoot"));
    Play(1);  // his mesh shows
    const auto track = AddBound("NpcAvatar", R"({"bindType": 1})");
    for (const auto& [async, character] : {std::pair{false, "villager"}, {true, "dz.me"}}) {
        Run(Format("function answers.createNpc() return {0}.entity.modelView.gameObject end", character));
        // An inactive animator below the model stands for something he carries but does not show.
        // The takeover must find his real animator and leave this one's root motion on.
        const auto hidden = GameObject::Create("hidden")->AddComponent<Animator>();
        hidden->applyRootMotion = true;
        hidden->transform().SetParent(&Lua<Ref<Game::ModelView>>(Format("{0}.entity.modelView", character))->transform());
        hidden->gameObject().SetActive(false);
        // The hidden animator has to hang below the model before this, since the takeover happens
        // here.
        Prepare(async);
        EXPECT_TRUE(hidden->applyRootMotion) << "by what he draws only later";
        const Ref<Animator> animator = Bound(track)->GetComponent<Game::ModelView>()->animator();
        std::vector<Ref<SkinnedMeshRenderer>> skins;
        animator->gameObject().Collect(skins);
        // The list holds the skins of things he wears too. The last one is taken for the body,
        // whose skin must hang directly below the animator.
        const auto skin = skins.back();  // of his body
        EXPECT_FALSE(animator->controller()) << character;
        EXPECT_EQ(skin->transform().parent(), &animator->transform()) << character;
        EXPECT_EQ(skin->gameObject().layer, 12) << character;
        EXPECT_EQ(skin->Block()->GetFloat("_DarkCharacterCtrlTimeline"), 1) << character;
        Destroy();
        // No property block at all may be left, rather than one with the value set to 0.
        EXPECT_FALSE(skin->Block()) << character;
    }
    // By now the player's cutscene has been destroyed, so this shows that hat and wings are still
    // on their bones after the takeover and the return.
    const auto bone = [](const char* name) { return AppFacade::me()->modelView->skeletonView->GetBone(name); };
    EXPECT_TRUE(bone("Bip001 Head")->Find("6001(Clone)/hat") && bone("HP_back")->Find("40002_skeleton(Clone)/wings"));
}

// Hands the player's view to a cutscene that is already prepared, as happens when a character is
// built anew, and follows his model to the cutscene's place and home again.
TEST_ALONE(CutsceneCharacters, ARebuiltCharacterIsTakenOver)
{
    Prepare(false);
    const auto view = AppFacade::me()->modelView;
    // A counted reference turns null if the model is destroyed, which the check after the end
    // relies on. The parent is noted before the takeover because the model hangs elsewhere
    // afterwards.
    const Ref<Transform> model = &view->animator()->transform();
    Transform* const home = model->parent();
    ASSERT_TRUE(view->animatorView()->enableController);
    // The location has to be set before he is caught: his new parent is then expected to stand at
    // exactly (1, 2, 3).
    cut->DefineCutsceneLocation({1, 2, 3}, 90);
    cut->CatchChangedNpc(view.Get(), nullptr);
    EXPECT_EQ(model->parent()->position(), (Vector3{1, 2, 3}));
    EXPECT_EQ(model->gameObject().tag, "Player");
    // Both the former parent and the model are moved away. Putting back only the model's local
    // position would leave him near (9, 0, 9), so the end has to bring him to where the game's
    // position agent says he is.
    home->SetPosition({9, 0, 9});  // as clips do
    model->SetPosition({5, 2, 3});
    Destroy();
    ASSERT_TRUE(model);  // he outlives the cutscene
    EXPECT_EQ(model->parent(), home);
    EXPECT_EQ(model->position(), AppFacade::me()->positionAgent->position());
    EXPECT_TRUE(view->animatorView()->enableController);
    const GameObject& body = view->GetBodyPartSkinnedMeshRenderer()->gameObject();
    EXPECT_EQ(body.layer, view->modelRootLayer()) << "by which mirrors know him";
}

// Two cutscenes hold the same villager, and they end in either order. The one that remains must
// keep his layer, light value and culling mode, and only the last to end may give them back.
TEST_ALONE(CutsceneCharacters, AVillagerInTwoAtOnceIsLitAndMovedToTheEndOfEither)
{
    Run("villager = require('game.actors').Actor('Tom', Vector4(0, 0, -12, 180), 1, 'villager')"
        "function answers.createNpc() return villager.entity.modelView.gameObject end");
    ASSERT_TRUE(PlayUntil("villager.entity and villager.entity.modelView.skeletonView.skeletonRoot"));
    Play(1);  // his mesh shows
    AddBound("NpcAvatar", R"({"bindType": 1})");
    const auto view = Lua<Ref<Game::ModelView>>("villager.entity.modelView");
    const Ref<Renderer> skin = view->physiqueRenderers().back();
    for (const bool firstEnds : {true, false}) {
        // Shadows are off when the cutscenes begin, and the game then asks for On in the first
        // pass and Off in the second. The final mode must follow that later wish, not the state
        // found at the beginning.
        view->shaderView->SetShadowCastingOn(false);  // he is too far away
        // The declarations are evaluated from left to right, so `cut` is read after the call and
        // already names the second cutscene.
        const auto first = BeginFirstOfTwo(), second = cut;
        view->shaderView->SetShadowCastingOn(firstEnds);
        AppFacade::cutsceneManager->DestroyCutscene(firstEnds ? first : second);
        EXPECT_EQ(skin->gameObject().layer, 12) << firstEnds;
        EXPECT_EQ(skin->EditBlock().GetFloat("_DarkCharacterCtrlTimeline"), 1) << firstEnds;
        EXPECT_EQ(view->animator()->culling, AnimatorCulling::AlwaysAnimate) << firstEnds;
        // He is inactive while the last cutscene ends, so the return must also reach a model that
        // is switched off. He is shown again only for the checks.
        view->gameObject().SetActive(false);
        AppFacade::cutsceneManager->DestroyCutscene(firstEnds ? second : first);
        view->gameObject().SetActive(true);
        EXPECT_EQ(skin->gameObject().layer, view->modelRootLayer());
        EXPECT_EQ(skin->shadowCastingMode, firstEnds ? ShadowCasting::On : ShadowCasting::Off);
        EXPECT_FALSE(skin->Block());
    }
}

// A clip holds the hips at a height of 200. The part then passes to another object before the
// cutscene ends, so the end must also care for somebody who is no longer bound.
TEST_ALONE(CutsceneCharacters, WhoHasLostHisPartTakesHisOwnPoseAgain)
{
    Run("nell = require('game.actors').Actor('Nell', Vector4(0, 0, -12, 180), 1, 'neighbour')");
    ASSERT_TRUE(PlayUntil("nell.entity and nell.entity.modelView.skeletonView.skeletonRoot"));
    Play(1);  // her mesh shows
    const auto track = AddTrack("AnimationTrack");
    Bind(track, Create<RefAsset>("RefInstanceAsset", R"({"bindType": 2, "bindName": "guest"})"));
    // The curve has a single key and so gives the same value at every time. A height of 200 can
    // come only from this clip, and 0 shows that his own pose is back.
    AddClip(track, "AnimationClipAsset", 0, 9)->asset.As<AnimationClipAsset>()->clip = Create<AnimationClip>("AnimationClip", R"(
        {"curves": [{"path": "Bip001", "member": "localPosition.y", "curve": {"keys": [{"time": 0, "value": 200}]}}]})");
    const Ref<Animator> actor = Lua<Ref<Game::ModelView>>("nell.entity.modelView")->animator();
    const Ref<Transform> hips = actor->transform().Find("Bip001");
    for (const bool isHidden : {false, true}) {
        Begin();
        cut->SetDynamicRef("guest", &actor->gameObject());
        PlayTo(0.2);
        EXPECT_EQ(hips->localPosition().y, 200);
        // From here the actor has no part, but his hips were last written by the clip. Destroying
        // the cutscene must still let go of his pose.
        cut->SetDynamicRef("guest", GameObject::Create("other").Get());
        PlayTo(0.4);
        // In the second pass the actor is inactive when the cutscene ends, and his animations can
        // pose him only after he is shown again. That is why time is played once before and once
        // after he is activated.
        actor->gameObject().SetActive(!isHidden);
        Destroy();
        Play(0.1);
        actor->gameObject().SetActive(true);
        Play(0.1);
        EXPECT_EQ(hips->localPosition().y, 0) << isHidden;
    }
}

// A photo pose takes over the actor during the cutscene and outlasts it. Leaving the pose must
// then bring back her own stance, not the height of 200 that the clip had given the hips.
TEST_ALONE(CutsceneCharacters, WhoIsPosedForAPhotographMeanwhileStandsOnTheGroundAfterwards)
{
    ASSERT_TRUE(AnnActs("neighbour"));
    const auto track = AddTrack("AnimationTrack");
    // The third argument binds the track to the Animator component of the object the part resolves
    // to.
    Bind(track, Create<RefAsset>("NpcAvatar", R"({"bindType": 1})"), "Animator");
    // The empty path addresses the body itself, so one curve lifts the hips to 200 and the other
    // moves the whole body to x = 2.
    AddClip(track, "AnimationClipAsset", 0, 9)->asset.As<AnimationClipAsset>()->clip = Create<AnimationClip>("AnimationClip", R"(
        {"curves": [{"path": "Bip001", "member": "localPosition.y", "curve": {"keys": [{"time": 0, "value": 200}]}},
                    {"path": "", "member": "localPosition.x", "curve": {"keys": [{"time": 0, "value": 2}]}}]})");
    Transform& body = Lua<Ref<Game::ModelView>>("ann.entity.modelView")->animator()->transform();
    const Ref<Transform> hips = body.Find("Bip001");
    Begin();
    Play(0.5);
    EXPECT_EQ(hips->localPosition().y, 200);
    Run("pose = ann.entity.modelView:GetCustomPoseView() pose:EnterCustomPoseMode('10004_idle', 0.5)");
    ASSERT_TRUE(PlayUntil("pose.isInCustomPoseMode"));
    EXPECT_EQ(body.localPosition().x, 2) << "he stays where it has led him";
    // The order matters: the cutscene ends while the pose is still on, and the pose is left only
    // afterwards, when no cutscene is there to reset the hips.
    Destroy();
    Run("pose:QuitCustomPoseMode()");
    Play(0.1);
    EXPECT_EQ(hips->localPosition().y, 0);
}

// Covers a team model through several endings: a clip shorter than the cutscene, two cutscenes at
// once, a body that arrives late, a photo pose, and a controller that arrives during the cutscene.
TEST_ALONE(CutsceneCharacters, AMemberOfTheTeamKeepsHisPoseAfterAClipAndIsAsBeforeAfterwards)
{
    // The answer gives nil as long as the entity does not exist. The later part of the case counts
    // on this, beginning the cutscene before the new actor has a body.
    Run("nell = require('game.actors').Actor('Nell', Vector4(0, 0, -12, 180), 1, 'neighbour') "
        "function answers.getTeamModel() return nell.entity and nell.entity.modelView.gameObject end");
    ASSERT_TRUE(PlayUntil("nell.isDressed"));
    // The clip ends at 0.5 while the message track runs to 9. After one second of play the clip is
    // over but the cutscene is not, and the hips must still be at 200.
    const auto track = AddFamily("TeamModelAnimator", 0, 0.5);
    track->clips[0]->asset->Class()->Path("clip").Set(track->clips[0]->asset.Get(),
                                                      Value::Of(Create<AnimationClip>("AnimationClip", R"(
        {"curves": [{"path": "Bip001", "member": "localPosition.y", "curve": {"keys": [{"time": 0, "value": 200}]}},
                    {"path": "", "member": "localPosition.x", "curve": {"keys": [{"time": 0, "value": 2}]}}]})")));
    AddFamily("LuaMessage", 0, 9);
    const Ref<Animator> body = Lua<Ref<Game::ModelView>>("nell.entity.modelView")->animator();
    const Ref<Transform> hips = body->transform().Find("Bip001");
    const AnimatorCulling culling = body->culling;
    for (const bool firstEnds : {true, false}) {
        const auto first = BeginFirstOfTwo(), second = cut;
        second->Play();
        Play(1);
        EXPECT_EQ(hips->localPosition().y, 200);
        // After the first of the two endings the other cutscene still holds him, so the pose stays
        // at 200. After the second the hips return to 0, and the body's position and culling are
        // as before.
        AppFacade::cutsceneManager->DestroyCutscene(firstEnds ? first : second);
        Play(0.1);
        EXPECT_EQ(hips->localPosition().y, 200) << firstEnds;
        AppFacade::cutsceneManager->DestroyCutscene(firstEnds ? second : first);
        Play(0.1);
        EXPECT_EQ(hips->localPosition().y, 0) << firstEnds;
        EXPECT_EQ(body->transform().localPosition().x, 0);
        EXPECT_EQ(body->culling, culling);
    }

    // The global `nell` now names a new actor, so the same answer function gives his model. The
    // cutscene begins at once, and he has to be taken over when his body comes later.
    Run("nell = require('game.actors').Actor('Ned', Vector4(0, 0, -12, 180), 1, 'neighbour')");
    Begin();
    cut->Play();
    ASSERT_TRUE(PlayUntil("nell.isDressed"));
    Play(1);
    // Looks up the view anew at each call, because his body and animator view may have been
    // replaced since the last one.
    const auto areOwnAnimationsOn = [] {
        return Lua<Ref<Game::ModelView>>("nell.entity.modelView")->animatorView()->playableController->enabled();
    };
    EXPECT_FALSE(areOwnAnimationsOn()) << "which have come after his body";
    Destroy();
    EXPECT_TRUE(areOwnAnimationsOn());

    Run("pose = nell.entity.modelView:GetCustomPoseView() pose:EnterCustomPoseMode('10004_idle', 0.5)");
    ASSERT_TRUE(PlayUntil("pose.isInCustomPoseMode"));
    // The pose entered above lasts through the first pass, so his own animations stay off even
    // after the end. In the second pass he leaves it during the cutscene, which must keep them off
    // until its end and then switch them on.
    for (const bool isPosed : {true, false}) {
        Begin();
        if (!isPosed) Run("pose:QuitCustomPoseMode()");
        Play(0.2);
        EXPECT_FALSE(areOwnAnimationsOn());
        Destroy();
        EXPECT_EQ(areOwnAnimationsOn(), !isPosed) << "a photo pose lasts until it is left";
    }

    Begin();
    // The altered look names a controller and a playable mode, so a controller reaches him in the
    // middle of the cutscene. It must be held back until the end and must not be lost.
    Run("local looks = require('game.looks') local look = looks.record(looks.find('neighbour')) "
        "look.animatorName, look.playableMode = '10004_simple', 1 nell.entity:ChangeModel(look)");
    Play(1);
    const auto ned = Lua<Ref<Game::ModelView>>("nell.entity.modelView");
    EXPECT_FALSE(ned->animator()->controller());
    Destroy();
    EXPECT_TRUE(ned->animator()->controller()) << "which has come meanwhile";
    EXPECT_EQ(ned->animator()->culling, culling);
}

// Changes the player's body once after his part has passed to another object and once while he
// still has it. The binding must stay with the successor in the first case and become empty in the
// second.
TEST_ALONE(CutsceneCharacters, OnlyWhoStillHasHisPartLosesItWithHisBody)
{
    const auto guest = AddBound("RefInstanceAsset", R"({"bindType": 2, "bindName": "guest"})");
    // `nobody` is a null reference. It skips the second binding below and also serves as the
    // expected result, as a lost part reads as null.
    const Ref<GameObject> other = GameObject::Create("other"), nobody;
    Begin();
    for (const auto& successor : {other, nobody}) {
        cut->SetDynamicRef("guest", &AppFacade::me()->modelView->animator()->gameObject());
        if (successor) cut->SetDynamicRef("guest", successor.Get());
        Run(Format("dz.me:dress {{model = {0}}}", successor ? 30101 : 60004));
        Play(0.5);
        EXPECT_EQ(Bound(guest), successor);
    }
}

// Plays a clip on the player while his mode changes, then expects him at local zero, without the
// horse below him and without the cutscene's light value.
TEST_ALONE(CutsceneCharacters, WhoGetsOnOrOffAMountMeanwhileIsInHisPlaceAfterwards)
{
    const auto track = AddTrack("AnimationTrack");
    Bind(track, Create<RefAsset>("RefInstanceAsset", R"({"bindType": 2, "bindName": "guest"})"));
    AddClip(track, "AnimationClipAsset", 0, 9)->asset.As<AnimationClipAsset>()->clip = Create<AnimationClip>("AnimationClip", R"(
        {"curves": [{"path": "", "member": "localPosition.x", "curve": {"keys": [{"time": 0, "value": 2}]}}]})");
    const Ref<Animator> actor = AppFacade::me()->modelView->animator();
    // The repeated mode matters: the second pass mounts during the cutscene, the third asks for
    // the mode he already has, and the fourth dismounts.
    for (const char* mode : {"walk", "ride", "ride", "walk"}) {
        Load();
        Run("cut:AsyncPreload(function() cut:Play() end)");
        cut->SetDynamicRef("guest", &actor->gameObject());
        PlayTo(0.2);
        Run(Format("dz.me:setMode('{0}')", mode));
        Play(1);
        // The clip must go on leading him after the change of mode, so his body stands at x = 2
        // until the cutscene is destroyed.
        EXPECT_EQ(actor->transform().localPosition().x, 2) << mode;
        Destroy();
        EXPECT_EQ(actor->transform().localPosition(), Vector3::Zero) << mode;
        EXPECT_FALSE(actor->transform().Find("horse")) << mode;
        const auto skin = actor->gameObject().InChildren<SkinnedMeshRenderer>();
        EXPECT_NE(skin->EditBlock().GetFloat("_DarkCharacterCtrlTimeline"), 1) << mode;
    }
}

// Moves, enlarges and detaches the body, and changes the look while it is away from its model. The
// body worn at the end must hang below the model, unmoved and unscaled.
TEST_ALONE(CutsceneCharacters, WhoGetsAnotherBodyOrLeavesHisSaddleMeanwhileKeepsWhatHeWears)
{
    Run("record = require('game.looks').record");
    ASSERT_TRUE(AnnActs("shepherd"));
    const auto view = Lua<Ref<Game::ModelView>>("ann.entity.modelView");
    const auto npc = Create<RefAsset>("NpcAvatar", R"({"bindType": 1})");
    Bind(AddFamily("UpdateTransform", 0, 9, R"({"template": {"position": [3, 0, 0], "scale": [2, 2, 2]}})"), npc, "Transform");
    Bind(AddFamily("Bind", 0, 9, R"({"isNoneParent": true})"), npc);
    // Each pair gives the look before and the look during the cutscene: to a whole other model,
    // from a mount to the ground, and from one body to another.
    for (const auto& [before, meanwhile] : {std::pair("{body = 3}", "{model = 30101}"),
                                            {"{body = 3, mount = 40001}", "{body = 3}"},
                                            {"{body = 3}", "{body = 1}"}}) {
        Run(Format("ann.entity:ChangeModel(record {0})", before));
        Play(1);
        Begin();
        PlayTo(0.3);
        Run(Format("ann.entity:ChangeModel(record {0})", meanwhile));
        Play(1);
        Destroy();
        Play(0.5);
        ASSERT_TRUE(view->animator()) << meanwhile;
        // The animator is fetched only now, since the change of look may have replaced the one
        // that was there when the cutscene began.
        const Transform& body = view->animator()->transform();
        EXPECT_TRUE(body.IsChildOf(view->transform())) << meanwhile;
        EXPECT_EQ(body.localPosition(), Vector3::Zero) << meanwhile;
        EXPECT_EQ(body.localScale(), Vector3::One) << meanwhile;
    }
}

// Changes the model immediately before the cutscene ends. The body she gave up must not be hung
// below her again, and the next person must get it clean of the cutscene's placement.
TEST_ALONE(CutsceneCharacters, WhoGetsAnotherBodyAsItEndsLeavesTheFormerToTheNextPerson)
{
    ASSERT_TRUE(AnnActs("neighbour"));
    const auto ann = Lua<Ref<Game::ModelView>>("ann.entity.modelView");
    const Ref<Animator> former = ann->animator();
    for (const char* family : {"Bind", "BindAdvanced"})
        Bind(AddFamily(family, 0, 9), Create<RefAsset>("NpcAvatar", R"({"bindType": 1})"));
    Begin();
    PlayTo(0.3);
    // No time is played between this and the end, so the cutscene ends before a single frame has
    // followed the change.
    Run("ann.entity:ChangeModel(require('game.looks').record {model = 30101})");
    Destroy();
    Play(0.5);
    EXPECT_FALSE(former->transform().IsChildOf(ann->transform()));

    Run("bo = require('game.actors').Actor('Bo', Vector4(-3, 0, 2, 0), 1, 'neighbour')");
    ASSERT_TRUE(PlayUntil("bo.isDressed"));
    // Bo is given the very body Ann has left. This makes the next check meaningful: an offset left
    // on it would now displace him.
    EXPECT_EQ(Lua<Ref<Game::ModelView>>("bo.entity.modelView")->animator(), former);
    EXPECT_EQ(former->transform().localPosition(), Vector3::Zero);
}

// Here the change of model is asked for just before the cutscene begins, and the part is her whole
// model. The track moves and doubles that model, and its own place and size must be back
// afterwards.
TEST_ALONE(CutsceneCharacters, WhoChangesHisBodyAsItBeginsStandsInHisOwnPlaceAfterwards)
{
    ASSERT_TRUE(AnnActs("neighbour"));
    // This replaces the answer that `AnnActs` has just defined, so it has to come after that call.
    Run("function answers.createNpc() return ann.entity.modelView.gameObject end");
    Bind(AddFamily("UpdateTransform", 0, 9, R"({"template": {"position": [3, 0, 0], "scale": [2, 2, 2]}})"),
         Create<RefAsset>("NpcAvatar", R"({"bindType": 1})"), "Transform");
    Run("ann.entity:ChangeModel(require('game.looks').record {model = 30101})");
    Begin();
    const Transform& model = Lua<Ref<Game::ModelView>>("ann.entity.modelView")->transform();
    Play(0.5);
    EXPECT_EQ(model.localScale(), Vector3(2, 2, 2));
    Destroy();
    EXPECT_EQ(model.localPosition(), Vector3::Zero);
    EXPECT_EQ(model.localScale(), Vector3::One);
}

// Ann's former body passes to Bo while the cutscene that began with it still runs. A separate
// timeline moves Bo, and when both have ended he must stand at local zero.
TEST_ALONE(CutsceneCharacters, WhoWearsTheFormerBodyOfAnActorStandsInHisOwnPlace)
{
    Run("Actor = require('game.actors').Actor");
    ASSERT_TRUE(AnnActs("neighbour"));
    AddBound("NpcAvatar", R"({"bindType": 1})");
    Begin();
    const Ref<Animator> body = Lua<Ref<Game::ModelView>>("ann.entity.modelView")->animator();
    Run("ann.entity:ChangeModel(require('game.looks').record {model = 30101})");
    Play(0.5);
    Run("bo = Actor('Bo', Vector4(-3, 0, 2, 0), 1, 'neighbour')");
    ASSERT_TRUE(PlayUntil("bo.isDressed"));
    const auto bo = Lua<Ref<Game::ModelView>>("bo.entity.modelView");
    // The rest of the case has a point only if Bo really wears Ann's former body, so it stops here
    // otherwise.
    ASSERT_EQ(bo->animator(), body);

    const auto clip = Create<AnimationClip>("AnimationClip", R"(
        {"curves": [{"path": "", "member": "localPosition.x", "curve": {"keys": [{"time": 0, "value": 2}]}}]})");
    const auto line = Make<DynamicTimeline>("line");
    line->AddAnimation(0, 9, bo.Get(), clip.Get(), 0);
    line->Play();
    Play(0.1);
    EXPECT_EQ(body->transform().localPosition().x, 2);
    // The cutscene ends while the other timeline still holds the body at x = 2. Neither ending may
    // leave that offset on him as if it were his own place.
    Destroy();
    line->Dispose();
    EXPECT_EQ(body->transform().localPosition(), Vector3::Zero);
}

// The player rides when the cutscene begins and dismounts with no frame played before its end. His
// body must hang below his own model again, not stay with the mount or the cutscene.
TEST_ALONE(CutsceneCharacters, WhoDismountsAsItEndsStandsWhereHeIs)
{
    const auto view = AppFacade::me()->modelView;
    Run("function answers.createNpc() return dz.me.entity.modelView.skeletonView.skeletonRoot.gameObject end");
    Bind(AddFamily("BindAdvanced", 0, 9), Create<RefAsset>("NpcAvatar", R"({"bindType": 1})"));
    Run("dz.me:setMode('ride')");
    Play(1);
    Begin();
    PlayTo(0.3);
    Run("dz.me:setMode('walk')");
    Destroy();
    Play(0.1);
    ASSERT_TRUE(view->animator());
    EXPECT_TRUE(view->animator()->transform().IsChildOf(view->transform()));
}

// She changes into another body and back into her first look during one cutscene. Afterwards her
// animator must not count as culled, or she would stand still in plain sight.
TEST_ALONE(CutsceneCharacters, WhoChangesClothesMeanwhileMovesOnAfterwards)
{
    ASSERT_TRUE(AnnActs("neighbour"));
    AddBound("NpcAvatar", R"({"bindType": 1})");
    Begin();
    // The parentheses are needed: Lua allows a call without them only for a table or string
    // literal, and `ann.look` is neither.
    for (const char* look : {"{body = 1}", "(ann.look)"}) {
        Run(Format("ann.entity:ChangeModel(require('game.looks').record {0})", look));
        Play(0.5);
    }
    Destroy();
    Play(0.1);
    EXPECT_FALSE(Lua<Ref<Game::ModelView>>("ann.entity.modelView")->animator()->IsCulled()) << "she is in sight";
}

// Two tracks act on the player at once, both answered with his whole model. One plays an empty
// clip and the other lifts the hips, and the empty one must not hide the other's pose.
TEST_ALONE(CutsceneCharacters, WhoseWholeModelHasActedKeepsHisBodyAndItsAnimations)
{
    Run("function answers.createNpc() return dz.me.entity.modelView.gameObject end answers.getTeamModel = answers.createNpc "
        "dz.me:setMode('ride')");
    Play(1);
    const auto track = AddTrack("AnimationTrack");
    Bind(track, Create<RefAsset>("NpcAvatar", R"({"bindType": 1})"), "Animator");
    AddClip(track, "AnimationClipAsset", 0, 9)->asset.As<AnimationClipAsset>()->clip = New<AnimationClip>();
    const auto team = AddFamily("TeamModelAnimator", 0, 9);
    team->clips[0]->asset->Class()->Path("clip").Set(team->clips[0]->asset.Get(),
                                                     Value::Of(Create<AnimationClip>("AnimationClip", R"(
        {"curves": [{"path": "Bip001", "member": "localPosition.y", "curve": {"keys": [{"time": 0, "value": 200}]}}]})")));
    const Ref<Animator> body = AppFacade::me()->modelView->animator();
    const auto skin = AppFacade::me()->modelView->GetBodyPartSkinnedMeshRenderer();
    for (const char* mode : {"ride", "walk"}) {
        Run(Format("dz.me:setMode('{0}')", mode));
        Play(1);
        Begin();
        Play(0.2);
        EXPECT_EQ(body->transform().Find("Bip001")->localPosition().y, 200) << mode;
        Destroy();
        // The skin must still hang directly below the same body, whether he rode or walked.
        EXPECT_EQ(skin->transform().parent(), &body->transform()) << mode;
    }
}

// A shake and a tilt of 40 degrees are under way when the cutscene begins, and the tilt is taken
// back and the scale doubled while it runs. Restoring what was found at the beginning would bring
// back the tilt and lose the scale.
TEST_ALONE(CutsceneCharacters, WhomAHitOrTheScriptsMoveMeanwhileStandsSoAfterwards)
{
    ASSERT_TRUE(AnnActs("neighbour"));
    AddBound("NpcAvatar", R"({"bindType": 1})");
    const auto config = AppFacade::me()->config;
    // A curve from 1 to 1 is flat, so the shake does not fade through the curve itself.
    config->knockDownHitCurve = AnimationCurve::Linear(0, 1, 1, 1);
    Run("ann.entity:StartDamageShake(0, 1, 1, 0.3, true) ann.entity:StartKnockFlyEuler(40, 0, 0)");
    Play(0.1);
    Begin();
    Run("ann.entity:RestoreKnockFlyEuler(0.2) ann.entity:UpdateModelScale(Vector3(2, 2, 2))");
    Play(0.5);
    Destroy();
    const auto view = Lua<Ref<Game::ModelView>>("ann.entity.modelView");
    EXPECT_EQ(view->animator()->transform().localPosition(), Vector3::Zero);
    EXPECT_EQ(view->transform().localEulerAngles(), Vector3::Zero);
    EXPECT_EQ(view->transform().localScale(), Vector3(2, 2, 2));
}

// The wolf's bite puts renderers of the player below the wolf's body. They share his light during
// the cutscene but must get their own layer back, and must vanish when the bite ends in the middle
// of one.
TEST_ALONE(CutsceneCharacters, WhomAnActorHasInHisJawsIsNoPartOfHim)
{
    Run("wolf = require('game.actors').Actor('Wolf', Vector4(3, 0, 2, 0), 1, 'neighbour') "
        "function answers.createNpc() return wolf.entity.modelView.skeletonView.skeletonRoot.gameObject end");
    ASSERT_TRUE(PlayUntil("wolf.isDressed"));
    // The body is looked up once and kept in the lambda, so each call counts the renderers below
    // the same wolf.
    const auto parts = [body = Lua<Ref<GameObject>>("answers.createNpc()")] {
        std::vector<Ref<Renderer>> found;
        body->Collect(found, true);
        return found;
    };
    const size_t before = parts().size();
    Run("dz.me.entity:StartBitten(wolf.entity, 'Bip001 Head')");
    Play(0.5);
    EXPECT_GT(parts().size(), before);
    // The first renderer found is taken for one of the player's. The case confirms this itself, as
    // the reference must be null once the bite is over.
    const Ref<Renderer> bitten = parts().front();
    const int layer = bitten->gameObject().layer;
    AddBound("NpcAvatar", R"({"bindType": 1})");
    Begin();
    EXPECT_EQ(bitten->gameObject().layer, 12) << "in the same light as the wolf";
    Destroy();
    EXPECT_EQ(bitten->gameObject().layer, layer);
    Begin();
    Run("dz.me.entity:StopBitten()");
    Destroy();
    Play(0.1);
    EXPECT_FALSE(bitten);
    EXPECT_EQ(parts().size(), before);

    // Now the wolf is the one bitten, and his own model is invisible. A copy made for the cutscene
    // must have renderers all the same, without making the original visible.
    Run("wolf.entity:StartBitten(dz.me.entity, 'Bip001 Head')");
    Play(0.5);
    const auto copy = Lua<Ref<GameObject>>("require('game.cutscene_commands'):createDynamicNpc('Wolf')");
    EXPECT_TRUE(copy->InChildren<Renderer>()) << "he is seen in the cutscene";
    EXPECT_FALSE(Lua<bool>("wolf.entity.isModelVisible")) << "and at his own place only after the bite";
}

// Two cutscenes in turn bind the same body with an offset and animate the face. The second must
// recognise her although her body already hangs away from her model, and the offset and the smile
// must both be gone at the end.
TEST_ALONE(CutsceneCharacters, WhoseBodyHangsElsewhereIsKnownToAllCutscenes)
{
    ASSERT_TRUE(AnnActs("neighbour"));
    const auto view = Lua<Ref<Game::ModelView>>("ann.entity.modelView");
    const auto npc = Create<RefAsset>("NpcAvatar", R"({"bindType": 1})");
    Bind(AddFamily("BindAdvanced", 0, 9, R"({"template": {"offset": [1, 2, 3]}})"), npc);
    Bind(AddFamily("FaceAnim", 0.2, 9, R"({"category": 4, "animation": "smile"})"), npc);
    for (const bool isHidden : {false, true}) {
        // In the second pass the model is inactive from before the beginning until after both
        // endings, so the restoring must work on a hidden character too.
        view->gameObject().SetActive(!isHidden);
        const auto first = BeginFirstOfTwo();
        Play(0.5);
        cut->Play();
        Play(0.5);
        AppFacade::cutsceneManager->DestroyCutscene(first);
        Destroy();
        view->gameObject().SetActive(true);
        Play(2);
        EXPECT_EQ(view->animator()->transform().localPosition(), Vector3::Zero) << isHidden;
        EXPECT_EQ(view->GetFacePartSkinnedMeshRendererInAllType()->GetBlendShapeWeight(0), 0) << isHidden;
    }
}

// The copy is made while the player is half transparent and casts no shadow. It must cast one
// itself and keep its colours when the player becomes opaque again.
TEST_ALONE(CutsceneCharacters, ACopyOfThePlayerKeepsItsColoursWhenHeChangesHisAndHasAShadow)
{
    UseSampleActors();
    const auto track = AddBound("PlayerAvatar");
    Game::ShaderView& view = *AppFacade::me()->modelView->shaderView;
    view.SetTransparentAlpha(0.5f, Game::ModelPart::All);  // he shows pooled materials
    view.SetShadowCastingOn(false);                        // and has a blob below him
    Prepare(false);
    std::vector<Ref<SkinnedMeshRenderer>> skins;
    Bound(track)->Collect(skins, true);
    const auto colours = [&] {
        std::vector<Color> found;
        for (const auto& skin : skins) found.push_back(skin->sharedMaterial()->GetColor("_MainColor"));
        return found;
    };
    const std::vector<Color> before = colours();
    // If every colour were white, the comparison at the end could pass although the copy had lost
    // its colours.
    EXPECT_TRUE(std::ranges::any_of(before, [](const Color& colour) { return colour != Color::White; }));
    for (const auto& skin : skins) EXPECT_EQ(skin->shadowCastingMode, ShadowCasting::On);
    // A copy that merely shared the player's pooled materials would change here, when he returns
    // them.
    view.SetTransparentAlpha(1, Game::ModelPart::All);  // and gives them back
    EXPECT_EQ(colours(), before);
}

// Adds a colour change between red and blue to the player's body before the copy is made, and
// checks that the dye of the copy moves on by itself.
TEST_ALONE(CutsceneCharacters, DyesOfACopyOfThePlayerGoOnChanging)
{
    UseSampleActors();
    const auto track = AddBound("PlayerAvatar");
    const auto body = AppFacade::me()->modelView->GetBodyPartSkinnedMeshRenderer();
    const auto dyes = body->gameObject().AddComponent<GraphicUtility::DyeColorSwift>();
    dyes->ColorSwiftEnable = true;
    dyes->SetDyeNode(0, 0, 0, true, 1, {Color::Red, Color::Blue});
    Prepare(false);
    // Time is played before each reading, so the two values compared below lie 0.3 seconds apart.
    // The copy's part is found by the name of the player's own mesh.
    const auto dye = [&] {
        Play(0.3);
        return Bound(track)
            ->transform()
            .Find(body->name())
            ->gameObject()
            .GetComponent<Renderer>()
            ->sharedMaterial()
            ->GetColor("_DyeColor0");
    };
    const Color before = dye();
    EXPECT_NE(dye(), before);
}

// The figure the cutscene makes ends up with no parent, so destroying the cutscene's own root
// would not take it along. Both it and the empty anchor must be gone all the same.
TEST_ALONE(CutsceneCharacters, WhatItHasMadeEndsWithItWhereverItStands)
{
    std::string fields = Figure;
    // Inserts the field right behind the opening brace of the JSON text; the trailing comma joins
    // it to the fields that follow.
    fields.insert(1, R"("bindType": 1, )");
    AddBound("ModelAvatar", fields);
    const auto freed = AddFamily("Bind", 0, 0.1, R"({"isNoneParent": true})");
    const auto anchor = Create<RefAsset>("RefEmptyTransform");
    anchor->name = "anchor";
    Bind(freed, anchor);
    Begin();
    PlayTo(0.3);
    EXPECT_FALSE(GameObject::Find("Keeper(Clone)")->transform().parent());
    Destroy();
    EXPECT_FALSE(GameObject::Find("Keeper(Clone)") || GameObject::Find("anchor"));
}

// Two cutscenes contend for one gate, which hangs below the root of whichever evaluated last. The
// original parent and root motion must come back only when the last of them has ended.
TEST_ALONE(CutsceneCharacters, TheSceneGetsItsObjectsBackAsTheyWere)
{
    const Ref<GameObject> root = GameObject::Create("root"), gate = GameObject::Create("gate");
    gate->transform().SetParent(&root->transform());
    const auto animator = gate->AddComponent<Animator>();
    animator->applyRootMotion = true;
    Bind(AddFamily("Bind", 0, 5, R"({"isNoneParent": true})"),
         Create<RefAsset>("RefSceneObject", R"({"bindType": 1, "objectPath": "gate"})"));
    const auto first = BeginFirstOfTwo();
    Play(0.5);
    EXPECT_EQ(gate->transform().parent(), first->cutsceneRoot().Get());
    // A single evaluation is enough for the second to take the gate. The first is still playing
    // and takes it back as soon as time goes on.
    cut->Evaluate(1);
    EXPECT_EQ(gate->transform().parent(), cut->cutsceneRoot().Get());
    Play(0.5);
    EXPECT_EQ(gate->transform().parent(), first->cutsceneRoot().Get());
    // The gate may now hang below the root of the cutscene being destroyed, so it has to be taken
    // out before that root goes. Root motion stays off, because the second cutscene still holds
    // the gate.
    AppFacade::cutsceneManager->DestroyCutscene(first);
    Play(0.1);
    ASSERT_TRUE(gate);
    EXPECT_FALSE(animator->applyRootMotion);
    Destroy();
    Play(0.1);
    ASSERT_TRUE(gate);
    EXPECT_EQ(gate->transform().parent(), &root->transform());
    EXPECT_TRUE(animator->applyRootMotion);

    Begin();
    // The next `Begin` replaces `cut`, so the earlier cutscene is kept here to be destroyed last.
    const auto former = cut;
    animator->SetController(New<AnimatorController>().Get());
    Begin();
    Destroy();
    AppFacade::cutsceneManager->DestroyCutscene(former);
    EXPECT_TRUE(animator->controller());
    EXPECT_TRUE(animator->applyRootMotion) << "also with another controller";
}

// A lamp borrowed from the scene is hung on a figure that leaves at 1 second. The lamp must
// neither vanish with the figure nor stay behind, but return to its former parent at the end.
TEST_ALONE(CutsceneCharacters, WhatALeavingCharacterHoldsGoesHomeAtTheEnd)
{
    const Ref<GameObject> root = GameObject::Create("root"), lamp = GameObject::Create("lamp");
    lamp->transform().SetParent(&root->transform());
    std::string fields = Figure;
    fields.insert(1, R"("unloadTime": 1, )");
    AddBound("ModelAvatar", fields);
    Bind(AddFamily("Bind", 0, 0.2, R"({"isNoneParent": true})"), Create<RefAsset>("RefSceneObject", R"({"objectPath": "lamp"})"));
    // Runs to 9, so the cutscene is still going when the figure has left and time has reached 1.5.
    AddFamily("LuaMessage", 0, 9);
    data->willAnimateCamera = data->isCameraCutscene = true;
    Begin();
    PlayTo(0.5);
    const Ref<GameObject> keeper = GameObject::Find("Keeper(Clone)");
    lamp->transform().SetParent(&keeper->transform());
    PlayTo(1.5);
    // Either outcome will do here: the figure may be destroyed already or only switched off. It
    // must be gone for certain after the end.
    EXPECT_FALSE(keeper && keeper->activeInHierarchy());
    Destroy();
    Play(0.1);
    ASSERT_TRUE(lamp);
    EXPECT_EQ(lamp->transform().parent(), &root->transform());
    EXPECT_FALSE(keeper);
}

// Two cutscenes run together, each with a team member of its own, and are destroyed one after the
// other. The player and the other people must stay offstage until none is left.
TEST_ALONE(CutsceneCharacters, EachHasAPartyOfItsOwnAndPeopleComeBackAfterTheLast)
{
    AddClip(AddTrack("TeamModeCreatTrack"), "TeamModeCreatClip", 0, 9, R"({"posIndex": 1, "modelPostion": [4, 0, 0]})");
    AddFamily("HidePlayer", 0, 9);
    AddFamily("HideNpc", 0, 9, R"({"template": {"all": true}})");
    // Each cutscene gets an empty table that falls back on the shared commands, so whatever is
    // written to one table does not show in the other. Both are preloaded before either plays.
    Run(R"(people, cuts = require("game.actors").Actor, {}
        for i = 1, 2 do
            cuts[i] = manager:LoadCutscene("DefaultSplash", setmetatable({}, {__index = require "game.cutscene_commands"}))
        end
        for _, cut in ipairs(cuts) do cut:Preload() end
        for _, cut in ipairs(cuts) do cut:DefineCutsceneLocation(Vector3(0, 0, 50), 0) cut:Play() end)");
    // Each pass checks first and then destroys the oldest cutscene, so the number of parties goes
    // 2, 1, 0.
    for (const size_t parties : {2, 1, 0}) {
        Play(0.1);
        EXPECT_EQ(SceneObjects().count("team 1"), parties);
        EXPECT_EQ(Lua<bool>("dz.me.isOffstage and people.isOffstage"), parties > 0);
        if (const auto member = GameObject::Find("team 1")) {
            // The member's offset of 4 along x is added to the cutscene's location (0, 0, 50),
            // which gives (4, 0, 50).
            EXPECT_EQ(member->transform().position(), Vector3(4, 0, 50));
            EXPECT_EQ(member->InChildren<Renderer>()->gameObject().layer, 12) << "where a cutscene's own light shines";
        }
        Run("manager:DestroyCutscene(table.remove(cuts, 1))");
    }
}

}
