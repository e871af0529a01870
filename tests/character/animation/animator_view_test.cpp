/*
 * Puts an AnimatorView through skills, movement, pauses, freezes and weapons, and checks the layer
 * weights, speeds, hip position and entity calls that result. A test either calls Init, which
 * binds the view to the host's animator and then gives it a controller baked from Source, or calls
 * InitAnimatorView by itself to run on the plain animator. Weights and speeds can be read right
 * after a request, but states and poses are read once Frames has let time pass. View and entity
 * meet through the id 7, by which the entity's posture reaches the controller and clip events come
 * back.
 */
#include "character/animation/view/animator_view.h"
#include "app/coroutine_manager.h"
#include "character/animation/behaviours/state_events.h"
#include "character/animation/view/animator_event_view.h"
#include "entities/kinds/creatures/entity_sprite.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animator_controller.h"
#include "host/physics/primitive_colliders.h"
#include "support/animation_world.h"
#include "support/movement_mode.h"

using namespace Draxen;
using namespace Draxen::Game;
using Floats = std::vector<float>;

namespace
{

// Order matters here, since tests address layers by index: 0 is the base, 3 is SkillLayer and 4
// the unnamed last one. Both 3 and 4 have a slash, but the one in layer 3 leads on to "done" at
// its end, which reports the end of the skill. "yawn" borrows the slash clip, so it also fires
// that clip's events.
constexpr char Source[] =
    R"({"name": "person", "parameters": {"moving": "bool", "inCombat": "bool", "fly": "bool", "n": "int", "pace": "float"}, "layers": [
    {"states": [{"name": "idle_p", "motion": "10004_idle"}, {"name": "horse_idle"},
                {"name": "yawn", "motion": "10004_slash", "behaviour": "PlayableNPCActionEvent"}]},
    {"name": "DisengageIdleLayer"}, {"name": "DisengageRunLayer"},
    {"name": "SkillLayer", "states": [{"name": "empty"}, {"name": "done", "behaviour": "PlayableSkillAnimEndEvent"},
                                      {"name": "slash", "motion": "10004_slash", "transitions": [{"to": "done", "exitTime": 1}]}]},
    {"states": [{"name": "empty"}, {"name": "slash", "motion": "10004_slash"}]}]})";
constexpr int Slash = NameHash("slash");

// Stands in for the character and writes the calls it receives into one string, so a single
// comparison checks which calls came, their arguments and their order.
struct Figure : Entites::EntitySprite {
    using EntitySprite::EntitySprite;
    void OnSkillAnimEnd() override { heard += "end "; }
    void PlayFootsteps(int right) override { heard += right ? "right " : "left "; }
    void PlayMountAudio(int audioId) override { heard += Format("mount{0} ", audioId); }
    std::string heard;
};

struct AnimatorViewTest : AnimationWorld {
    // The hip tells the clips apart: X(hip) is 0 under the idle clip and 8 under the slash. The id
    // has to be set before Register and match the 7 that the tests give the view.
    AnimatorViewTest()
    {
        CacheClip("10004_idle", 1, 0, true), CacheClip("10004_slash", 2, 8);
        figure->id = 7;
        figure->positionAgent = &body->transform();  // state events find the entity by it
        entities->Register(7, figure.Get());
    }
    // Weapons and controller go while the entity is still registered. Both destroy calls must bear
    // being repeated or having nothing to do, because some tests destroy things themselves and one
    // never builds a controller.
    ~AnimatorViewTest() override
    {
        view->DestroyWeaponAnim();
        view->DestroyAllPlayable();
        entities->UnRegister(7, figure.Get());
    }
    // May be called again on the same view: the new controller then takes the place of the old
    // one.
    void Init()
    {
        view->InitAnimatorView(true, false, 7, animator.Get());
        view->InitPlayable(Bake(Source), nullptr, false, false);
    }
    // Layers 1 to 4 in the order of Source; the base layer is left out.
    Floats Weights() const
    {
        return {view->GetLayerWeight(1), view->GetLayerWeight(2), view->GetLayerWeight(3), view->GetLayerWeight(4)};
    }
    // Reads the playable controller, so Init must have run; the same holds for Speed.
    bool IsIn(const char* state, int layer = 0) const
    {
        return view->playableController->GetCurrentAnimatorStateInfo(layer).IsName(state);
    }
    double Speed() const { return view->playableController->speed(); }

    // Members are destroyed from the last to the first, so the view and the figure go before the
    // managers they use.
    ScopedManager<Manager::CoroutineManager> routines{AppFacade::coroutineManager};
    ScopedManager<Manager::EntityManager> entities{AppFacade::entityManager, false};
    Held<Figure> figure = Make<Figure>(body.Get());
    Held<AnimatorView> view = Make<AnimatorView>();
};

}

TEST_F(AnimatorViewTest, ANewControllerTakesTheEntitysPostureAndReplacesTheOldOne)
{
    Init();
    const PlayableGraph first = view->GetPlayableGraph();
    // Names a state but no clip to put there. InitPlayable must throw before it touches the
    // running controller, whose graph therefore stays valid.
    const AnimatorView::ReplaceClipInfo broken = {"idle_p"};
    EXPECT_THROW(view->InitPlayable(Bake(Source), &broken, false, false), std::invalid_argument);
    EXPECT_TRUE(first.IsValid());

    // Posture is set on the entity before the second Init, and nobody tells the view about it.
    // That "fly" is true afterwards shows that a new controller asks the entity.
    SetMode(*figure, MovementMode::Ride, true);
    SetMode(*figure, MovementMode::Fly, true);
    figure->inVehicle = true;
    view->SetForbidAnim(true);
    Init();
    EXPECT_FALSE(first.IsValid());
    EXPECT_EQ(manager->controllerCount(), 1);
    EXPECT_FALSE(view->playableController->isPlayer);
    EXPECT_TRUE(view->GetBool("fly"));

    // Three ways to ask for an animation, and each is turned down with one warning, hence the
    // count of 3. The refused yawn must not leave its speed of 2 behind either.
    view->PlayAnimation("yawn", 0, 0, 2), view->PlayAction("slash"),
        view->PlayOuterAction("", "10004_slash", false, false, 0, false);
    Frames(1);
    EXPECT_TRUE(IsIn("horse_idle") && IsIn("empty", 3) && !view->InOuterAction());
    EXPECT_EQ(Speed(), 1);
    EXPECT_EQ(log.Count(LogType::Warning, "在坐骑/死亡/飞行状态播放动画"), 3);
    // The same call as the refused one but for its last argument, which lets it through in spite
    // of the posture.
    view->PlayOuterAction("", "10004_slash", false, false, 0, true);
    EXPECT_EQ(view->GetOuterAnimName(), "10004_slash");
}

TEST_F(AnimatorViewTest, ClipsThatCameWithALookCanBeWithdrawn)
{
    // Plays the slash clip in idle_p, so the hip stands at 8 without any skill. Withdrawing it
    // brings back the clip from Source and the hip to 0.
    const AnimatorView::ReplaceClipInfo own = {"idle_p", "", "10004_slash"};
    view->InitAnimatorView(true, false, 7, animator.Get());
    view->InitPlayable(Bake(Source), &own, false, false);
    Frames(1);
    EXPECT_EQ(X(hip), 8);
    view->ResetReplaceClipInfo(nullptr, false, false);
    Frames(1);
    EXPECT_EQ(X(hip), 0);
}

TEST_F(AnimatorViewTest, ASkillKeepsItsSpeedAndLayersWhileTheCharacterMoves)
{
    Init();
    // Moving swaps the two Disengage layers, giving weights 0 and 1; standing still gives 1 and 0,
    // as the end of the test shows.
    view->StartMove(1.5f);
    EXPECT_EQ(Weights(), (Floats{0, 1, 1, 0}));
    // This skill takes over the whole body: layer 4 has the weight and layers 1 to 3 drop to 0.
    // Its speed of 2 outranks the 3 that arrives from movement.
    view->PlaySkillAnim(Slash, 0, 2, true);
    view->SwitchSkillLayer(true);
    view->OnChangeSpeed(3);
    Frames(1);
    EXPECT_EQ(Weights(), (Floats{0, 0, 0, 1}));
    EXPECT_EQ(Speed(), 2);
    EXPECT_EQ(X(hip), 8);

    // With false the skill moves to layer 3 and layer 4 must return to "empty", or the old slash
    // would go on there.
    view->PlaySkillAnim(Slash, 0, 0.5f, false);
    Frames(1);
    EXPECT_EQ(Weights(), (Floats{0, 0, 1, 0}));
    EXPECT_TRUE(IsIn("empty", 4));
    EXPECT_EQ(view->GetSkillAnimStateInfo()->stateHash, Slash);

    // Stopping must not reset the speed while a skill runs. Once the skill is broken off, the
    // speed is 1 and the idle layer gets its weight back, since he no longer moves.
    view->StopMove();
    EXPECT_EQ(Speed(), 0.5);
    view->BreakSkillAnim(0);
    Frames(1);
    EXPECT_EQ(Weights(), (Floats{1, 0, 1, 0}));
    EXPECT_EQ(Speed(), 1);
    EXPECT_EQ(X(hip), 0);
}

TEST_F(AnimatorViewTest, TheLongerFreezeHoldsAndThenTheSkillsSpeedReturns)
{
    Init();
    // The counts fit frames of 0.1 s. After one frame 0.35 s are left, so the freeze of 0.1
    // changes nothing. After three frames 0.15 s are left, and the freeze of 0.3 extends the hold
    // to 0.6 s: still frozen at five frames, free at six. The skill begun meanwhile keeps its
    // speed of 2 waiting until then.
    view->FrameFreeze(0.45f);
    Frames(1);
    view->FrameFreeze(0.1f);
    view->PlaySkillAnim(Slash, 0, 2, false);
    Frames(2);
    EXPECT_EQ(Speed(), 0);
    view->FrameFreeze(0.3f);
    Frames(2);
    EXPECT_EQ(Speed(), 0);
    Frames(1);
    EXPECT_EQ(Speed(), 2);

    // A freeze without a duration lasts until StopFrameFreeze. The timed one started inside it
    // must not end it when its own 0.1 s are over.
    view->StartFrameFreeze();
    view->FrameFreeze(0.1f);
    Frames(40);
    EXPECT_EQ(Speed(), 0);
    view->StopFrameFreeze();
    EXPECT_EQ(Speed(), 2);
}

TEST_F(AnimatorViewTest, APauseAndAFreezeEachHoldUntilTheirOwnEnd)
{
    view->InitAnimatorView(false, false, 7, animator.Get());
    // The first round runs on the host's animator, the second on a playable controller, and both
    // must obey the same rules.
    for (const bool playable : {false, true}) {
        if (playable) Init();
        // The hold shows in a different place in each round: in the speed of the layer mixer or in
        // that of the animator.
        const auto isHeld = [&] { return (playable ? view->playableController->layerMixer.speed() : animator->speed) == 0; };
        for (const auto resume : {&AnimatorView::ResumeAnim, &AnimatorView::ResumeAnimAndJump}) {
            // Pause and freeze overlap in both orders. First the freeze runs out inside the pause,
            // and a change of speed may not lift the pause. Then a resume comes inside a freeze,
            // and after that a freeze ends inside a new pause. He moves again when neither is
            // left.
            view->PauseAnim();
            view->FrameFreeze(0.2f);
            Frames(4);
            view->ChangeAnimSpeed(2);
            EXPECT_TRUE(!view->freeze && isHeld()) << playable << " still paused";
            view->StartFrameFreeze();
            (view.Get()->*resume)();
            EXPECT_TRUE(isHeld()) << playable << " still frozen";
            view->PauseAnim();
            view->StopFrameFreeze();
            EXPECT_TRUE(isHeld()) << playable << " paused in the freeze";
            (view.Get()->*resume)();
            EXPECT_FALSE(isHeld()) << playable;
        }
    }
}

TEST_F(AnimatorViewTest, OnlyFullBodyWeaponsMirrorTheCharacter)
{
    using enum ANIMATOR_TYPE;
    // Of these ids 0 and 100 go to WEAPON1, 1 and 101 to WEAPON2, and the others to WEAPON0. That
    // includes -100, so a negative id does not follow the pattern of the hundreds.
    const std::pair<int, ANIMATOR_TYPE> slots[] = {{-100, WEAPON0}, {0, WEAPON1},   {1, WEAPON2},  {5, WEAPON0},
                                                   {100, WEAPON1},  {101, WEAPON2}, {102, WEAPON0}};
    for (const auto& [id, slot] : slots) EXPECT_EQ(AnimatorView::GetAnimWeaponKeyByWeaponId(id), slot) << id;

    Init();
    PlayableGraph graphs[2];
    Held<PlayableController> weapons[2];
    for (const int id : {0, 1}) {
        const auto itsAnimator = Add("weapon", hand)->AddComponent<Animator>();
        weapons[id] = ControllerUtil::InitPlayableWithCache(Bake(Source), itsAnimator.Get(), graphs[id]);
        // The last argument makes weapon 1 the full-body one. Parameters are mirrored to it alone,
        // while a state played by name reaches both.
        view->SetWeaponAnim(id, weapons[id].Get(), itsAnimator.Get(), true, id == 1);
    }
    view->StartMove(1);
    view->SetWeaponAnimValue(AnimatorView::ParameterType::Int, NameHash("n"), 2.9f, false);
    view->PlayWeaponAnim("yawn");
    Frames(1);
    for (const int id : {0, 1}) {
        // Adds up three parameters: 0 for the first weapon means that none of them reached it, and
        // 4 is expected for the second.
        EXPECT_EQ(weapons[id]->GetBool("moving") + weapons[id]->GetBool("inCombat") + weapons[id]->GetInteger("n"), id * 4);
        EXPECT_TRUE(weapons[id]->GetCurrentAnimatorStateInfo(0).IsName("yawn"));
    }
    view->OnCombatChanged(false, false, true);
    view->SetWeaponAnimValue(AnimatorView::ParameterType::Float, NameHash("pace"), 0.5f, false);
    EXPECT_FALSE(weapons[1]->GetBool("inCombat"));
    EXPECT_EQ(weapons[1]->GetFloat("pace"), 0.5f);
    EXPECT_EQ(weapons[0]->GetFloat("pace"), 0);

    // Registered with false, the wings keep their own skip mode when the view sets one for its
    // animators; the weapon in WEAPON1 follows.
    const auto wings = hand->AddComponent<Animator>();
    wings->skipFrame = SkipFrameMode::ForceNotSkip;
    view->RegistAnimatorByType(wings.Get(), WING, false);
    view->SetAnimatorSkipFrameMode(SkipFrameMode::SkipCompletely);
    EXPECT_EQ(wings->skipFrame, SkipFrameMode::ForceNotSkip);
    EXPECT_EQ(view->GetAnimatorByType(WEAPON1)->skipFrame, SkipFrameMode::SkipCompletely);

    // Three controllers exist before this, the character's and two for weapons. The character's
    // own must survive.
    view->DestroyWeaponAnim();
    EXPECT_EQ(manager->controllerCount(), 1);
    EXPECT_FALSE(graphs[0].IsValid() || view->GetAnimatorByType(WEAPON1));
}

TEST_F(AnimatorViewTest, WithoutAPlayableControllerItDrivesTheHostsAnimator)
{
    const auto states = Asset<AnimatorController>();
    // States refer to these clips by index, 0 for idle and 1 for slash. The trigger skill_break is
    // the transition that leads from slash back to idle_p.
    states->clips = {manager->GetClipFromCache("10004_idle"), manager->GetClipFromCache("10004_slash")};
    states->parameters = {{"skill_break", ControllerParameter::Kind::Trigger}};
    states->layers.emplace_back().states = {{.name = "idle_p", .clips = {{0}}},
                                            {.name = "slash", .clips = {{1}}, .transitions = {{"idle_p", {{"skill_break"}}}}}};
    animator->SetController(states.Get());
    view->InitAnimatorView(false, false, 7, animator.Get());

    view->PlaySkillAnim(Slash, 0, 2, true);
    Frames(1);
    EXPECT_EQ(view->GetCurStateClipName(0), "10004_slash");
    EXPECT_EQ(animator->speed, 2);
    // Asking for emptyHash ends the skill, and two frames later the idle clip plays.
    view->PlaySkillAnim(AnimatorView::emptyHash, 0, 1, false);
    Frames(2);
    EXPECT_EQ(view->GetCurStateClipName(0), "10004_idle");

    // The idle clip lasts one second, so normalized time equals seconds. Ten paused frames lead to
    // a jump of 0.25.
    const float before = animator->CurrentState(0).normalizedTime;
    view->PauseAnim();
    Frames(10);
    view->ResumeAnimAndJump();
    EXPECT_FLOAT_EQ(animator->CurrentState(0).normalizedTime, before + 0.25f);
    // Resuming from a speed of 0 gives 1, or he would stay frozen for good.
    view->SetAnimSpeed(0);
    view->ResumeAnim();
    EXPECT_EQ(animator->speed, 1);
    // SetAnimSpeed lifts the pause, so the change to 2 takes hold here, although ChangeAnimSpeed
    // by itself leaves a pause in place.
    view->PauseAnim();
    view->SetAnimSpeed(1);
    view->ChangeAnimSpeed(2);
    EXPECT_EQ(animator->speed, 2) << "he moves again, and faster";
    view->ResumeAnim();

    // A destroyed view has let go of the animator, so the 5 does not arrive.
    view->OnDestroy();
    view->SetAnimSpeed(5);
    EXPECT_EQ(animator->speed, 1);
}

TEST_F(AnimatorViewTest, ClipsAndStatesReachTheEntity)
{
    // Clip events find the figure through this id, which must be the registered one.
    body->AddComponent<AnimatorEventView>()->SetEntityId(7);
    body->AddComponent<SphereCollider>();
    figure->hasSpecialIdle = figure->forceFootstep = true;
    // The length handed over is that of the state's clip in seconds: 2 for the slash clip, 1 for
    // the idle clip.
    figure->actionEnterSpecialIdle = [this](float length) { figure->heard += Format("idle{0} ", length); };
    figure->actionExitSpecialIdle = [this] { figure->heard += "awake "; };
    const auto slash = manager->GetClipFromCache("10004_slash");
    // OnJumpEnd writes nothing into the string, but it too must find a receiver, which the count
    // of "no receiver" warnings checks at the end.
    slash->AddEvent({0.1f, "PlayFootsteps", 1}), slash->AddEvent({0.2f, "PlayMountAudio", 4}),
        slash->AddEvent({0.3f, "OnJumpEnd"});
    Init();

    // Twenty frames cover the two seconds of the slash: footstep at 0.1, mount at 0.2, then "done"
    // reports the end. The second "right" comes from yawn, which plays the same clip, and "awake"
    // comes on leaving it.
    view->PlaySkillAnim(Slash, 0, 1, false);
    Frames(20);
    view->PlayAction("yawn");
    Frames(1);
    view->PlayAction("idle_p");
    Frames(1);
    EXPECT_EQ(figure->heard, "right mount4 end idle2 right awake ");

    view->DestroyAllPlayable();
    // The same reports must come from behaviours attached to a host controller. Here "done" is
    // entered before yawn is left, so "end" precedes "awake".
    const auto states = Asset<AnimatorController>();
    states->clips = {manager->GetClipFromCache("10004_idle")};
    states->layers.emplace_back().states = {
        {.name = "idle_p", .clips = {{0}}},
        {.name = "yawn", .clips = {{0}}, .behaviours = {Asset<DZ::Animations::NPCActionEvent>()}},
        {.name = "done", .clips = {{0}}, .behaviours = {Asset<DZ::Animations::SkillAnimEndEvent>()}}};
    animator->SetController(states.Get());
    animator->SetEnabled(true);
    view->InitAnimatorView(false, false, 7, animator.Get());
    figure->heard.clear();
    for (const char* state : {"yawn", "done"}) {
        view->PlayAction(state);
        Frames(1);
    }
    EXPECT_EQ(figure->heard, "idle1 end awake ");
    EXPECT_EQ(log.Count(LogType::Warning, "no receiver"), 0);
}
