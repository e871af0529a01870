/*
 * Checks the life of an effect from its description to its return to the cache. Most tests start
 * one through a generator, play a number of seconds chosen to fall just before or after an
 * expected event, and then look at the instance, the reports or the log. Because the cache lends
 * the same instance again, many of them keep a reference to it, change it through one effect and
 * see what the next one finds. The later tests go through the parts around the generator: skill
 * budgets, dyes, interface materials, the screen effect manager and animated model parts.
 */
#include "app/const/game_config.h"
#include "app/const/layer_define.h"
#include "app/game_manager.h"
#include "audio/runtime_manager.h"
#include "audio/studio_event_emitter.h"
#include "camera/view/camera_hit_check.h"
#include "character/model/body/avatar_part_model_loader.h"
#include "character/model/body/part_colors.h"
#include "character/model/lod_view.h"
#include "character/model/model_piece.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "core/text.h"
#include "effects/components/playback/anim_effect.h"
#include "effects/components/playback/effect_fade.h"
#include "effects/components/playback/effect_gradient_color.h"
#include "effects/manager/effect_view.h"
#include "effects/manager/screen_effect_manager.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/particles/line_renderers.h"
#include "host/particles/particle_system.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/render/skinned_mesh_renderer.h"
#include "resources/caches/effect_cache.h"
#include "support/effect_game.h"

using namespace Draxen;
using Game::EffectStatus;

namespace
{

// Tests that count reports take their guids from here upwards.
constexpr int GUID = 9000;

// The instance must have a "Core" child with a renderer, since both are dereferenced unchecked;
// the spark template provides them.
Renderer& CoreOf(const Game::EffectData& spark)
{
    return *spark.effectTrans->Find("Core")->gameObject().GetComponent<Renderer>();
}

}

// Follows one spark instance through three effects. The fade, the half alpha and the double speed
// of one effect must not be seen on the next.
TEST_ALONE(EffectGame, FadesThenVanishesAndLeavesNothingOnTheInstance)
{
    EffectDescription spark("meadow/spark");
    spark.Set(Slot::effectGuid, GUID).Set(Slot::effectAlphaChangeOn, 1).Set(Slot::effectAlpha, 0.5).Set(Slot::speed, 2);
    const auto effect = Start(spark);
    const Ref<Transform> instance = effect->effectTrans;
    Renderer& core = CoreOf(*effect);
    EXPECT_EQ(core.Block()->GetFloat("_DesignAlpha"), 0.5f);
    EXPECT_EQ(instance->gameObject().InChildren<ParticleSystem>()->main.simulationSpeed, 2);

    // With false the effect fades but stays with the generator; with true, as further down, it
    // ends once its fade is over.
    generator->StopEffect("effect", false);
    Play(0.2);
    EXPECT_EQ(effect->status, EffectStatus::Faded);
    // Any alpha from about 0.21 to 0.45 passes, which leaves room for where the frames fall within
    // the fade.
    EXPECT_NEAR(core.Block()->GetColor("_TintColor").a, 1 / 3.0f, 0.12f);
    Play(0.2);
    // The fade has run out and switched the core off, yet the effect itself goes on until it is
    // stopped for good.
    EXPECT_EQ(effect->status, EffectStatus::Playing);
    EXPECT_FALSE(core.gameObject().activeSelf());
    Play(0.3);
    // The effect is stopped a second time and then destroyed as well, and all of it may make only
    // one report.
    generator->StopEffectById(effect->effectId, true);
    generator->DestroyAllEffect(true);
    EXPECT_EQ(Reports(GUID), 1);

    const auto next = Start(EffectDescription("meadow/spark"));
    ASSERT_EQ(next->effectTrans, instance);
    EXPECT_TRUE(core.gameObject().activeSelf());
    EXPECT_FALSE(core.Block());
    EXPECT_EQ(instance->gameObject().InChildren<ParticleSystem>()->main.simulationSpeed, 1);

    // The stop begins a fade and the destruction cuts it short. If that fade ran on, it would
    // reach the third effect, which gets its second of play to show it.
    generator->StopEffect("effect", true);
    generator->DestroyAllEffect(true);
    const auto third = Start(EffectDescription("meadow/spark"));
    Play(1);
    EXPECT_EQ(third->status, EffectStatus::Playing);
    EXPECT_FALSE(core.Block()) << "the fade of the one before is over";
    generator->StopEffect("effect", true);
    generator->HideAllEffects();
    Play(FRAME);
    EXPECT_TRUE(generator->IsEmpty()) << "a hidden fade doesn't run on";
    generator->ShowAllEffects();

    // No frame is played between the stop and the check, so the effect has to end within the call.
    Start(EffectDescription("meadow/spark"))->effectFade->delay = -1;
    generator->StopEffect("effect", true);
    EXPECT_TRUE(generator->IsEmpty()) << "a fade that can't start counts as none";
}

// Adds parts to a lent instance, declares that state the authored one and returns it. Each later
// effect changes the parts in another way, and the next plain effect has to find them as they were
// declared.
TEST_ALONE(EffectGame, AnInstanceIsLentAgainAsItWasAuthored)
{
    const Ref<Transform> instance = Start(EffectDescription("meadow/ribbon"))->effectTrans;
    GameObject& object = instance->gameObject();
    const auto trail = object.AddComponent<TrailRenderer>();
    const auto skin = object.AddComponent<SkinnedMeshRenderer>();
    const auto particles = object.AddComponent<ParticleSystem>();
    object.AddComponent<Game::EffectGradientColor>()->nodeList = {{particles, Color::Black, Color::White}};
    const auto player = object.AddComponent<ClipPlayer>();
    const auto clip = New<AnimationClip>(), other = New<AnimationClip>();
    // The curve moves x by one unit a second, so the time since the clip began can be read from
    // the position: 0.2 s after a fresh start x is 0.2.
    for (const auto& each : {clip, other})
        each->SetCurve("1", "Transform", "localPosition.x", AnimationCurve::Linear(0, 0, 9, 9));
    player->defaultClip = clip;
    player->AddClip(other.Get(), "other");
    // Has to come before the stop, which gives the instance back: from here on the added parts
    // belong to what a reset restores.
    TakeAsAuthored(object);
    generator->StopEffect("effect", true);

    const auto blade = GameObject::Create("blade")->AddComponent<SkinnedMeshRenderer>();
    blade->sharedMesh = Mesh::Primitive(Primitive::Cube);
    me->modelView->skeletonView->effectReplaceMesh = blade;
    EffectDescription asking("meadow/ribbon");
    asking.Set(Slot::trail, 1).Set(Slot::trailStopInIdle, 1).Set(Slot::replaceMesh, 1).Set(Slot::speed, 3);
    const auto effect = Start(asking);
    generator->SetGradientTime(effect->effectId, 1, 4);
    // A second range set on top of the first. The reset has to return to the duration from before
    // both, 5, and not to what the first call left.
    generator->SetGradientTime(effect->effectId, 2, 4);
    Play(0.4);
    // The changes must have taken hold, or finding them undone later would prove nothing.
    ASSERT_FALSE(trail->emitting);
    ASSERT_EQ(skin->sharedMesh, blade->sharedMesh);
    player->Play("other");
    generator->StopEffect("effect", true);

    // A link switches the child "1" off, one more change that the next effect must not inherit.
    EffectDescription link("meadow/ribbon", Mount::Link);
    link.info->linkEndTrans = me->positionAgent;
    Start(link.Set(Slot::linkChangeLength, 5));
    ASSERT_FALSE(instance->Find("1")->gameObject().activeSelf());
    generator->StopEffect("effect", true);

    ASSERT_EQ(Start(EffectDescription("meadow/ribbon"))->effectTrans, instance);
    Play(0.2);
    EXPECT_TRUE(instance->Find("1")->gameObject().activeSelf());
    EXPECT_TRUE(trail->emitting);
    EXPECT_FALSE(skin->sharedMesh);
    EXPECT_EQ(particles->main.duration, 5);
    EXPECT_FALSE(particles->colorOverLifetime.enabled);
    EXPECT_FALSE(player->IsPlaying("other"));
    EXPECT_NEAR(instance->Find("1")->localPosition().x, 0.2f, 0.05f) << "from the beginning of its default clip";
    generator->StopEffect("effect", true);
    // Leaves the instance after a run at speed 3; a new copy made next must still start at the
    // authored speed of 1.
    Start(asking);
    generator->StopEffect("effect", true);
    const auto copy = Start(EffectDescription("meadow/ribbon").Set(Slot::createNewInstance, 1))->effectTrans;
    EXPECT_EQ(copy->gameObject().GetComponent<ParticleSystem>()->main.simulationSpeed, 1);

    const auto dim = Start(EffectDescription("meadow/spark").Set(Slot::speed, 2));
    const auto glitter = dim->effectTrans->Find("Glitter")->gameObject().GetComponent<ParticleSystem>();
    generator->StopEffect("effect", true);
    generator->DestroyAllEffect(true);
    // The system is off while speed 4 is given out and is switched on afterwards, so it has the
    // right speed only if inactive systems are set too. The pointer comes from the earlier effect
    // and relies on the cache lending the same instance.
    glitter->gameObject().SetActive(false);
    const auto fast = Start(EffectDescription("meadow/spark").Set(Slot::speed, 4).Set(Slot::effectLevel, 0));
    glitter->gameObject().SetActive(true);
    EXPECT_EQ(glitter->main.simulationSpeed, 4) << "a system that a higher level shows keeps pace";
}

// Starts the same spark at three mounts while the main player is hidden. Only the one on a bone
// shares his hidden layer; those at his position or in the world show at once.
TEST_ALONE(EffectGame, WhatAHiddenOwnerStartsShowsAtTheLatestWithHim)
{
    const auto start = [&](Mount mount) {
        return Start(EffectDescription("meadow/spark", mount).Set(Slot::bone, "HP_hand_right").Set(Slot::layer, -1));
    };
    const auto layerOf = [](const auto& effect) { return effect->effectTrans->gameObject().layer; };
    Game::CameraHitCheck::HideMainPlayer();
    const auto inHand = start(Mount::FollowBone), atFeet = start(Mount::FollowPosition), inWorld = start(Mount::World);
    EXPECT_EQ(layerOf(inHand), LayerDefine::LAYER_HIDE_ENTITY);
    EXPECT_EQ(layerOf(atFeet), LayerDefine::LAYER_MAIN_PLAYER);
    EXPECT_EQ(layerOf(inWorld), LayerDefine::LAYER_MAIN_PLAYER);
    // Dropping takes the effect off the bone, so it no longer has to wait for its owner to be
    // shown.
    const auto dropped = start(Mount::FollowBone);
    generator->DropEffectById(dropped->effectId);
    EXPECT_EQ(layerOf(dropped), LayerDefine::LAYER_MAIN_PLAYER);
    Game::CameraHitCheck::ShowMainPlayer();
    EXPECT_EQ(layerOf(inHand), LayerDefine::LAYER_MAIN_PLAYER);

    // Unlike the hidden player, this flag hides effects at every one of the three mounts. The
    // second round clears it again and must bring them all back.
    for (const bool hidden : {true, false}) {
        Run(Format("Draxen.AppFacade.perfManager:SetHideEffectFlag({0})", hidden ? "true" : "false"));
        Play(FRAME);
        for (const auto& effect : {inHand, atFeet, inWorld})
            EXPECT_EQ(layerOf(effect), hidden ? LayerDefine::LAYER_HIDE_ENTITY : LayerDefine::LAYER_MAIN_PLAYER);
    }
}

// A template that can't be found must not leave an effect waiting in the generator, whether it
// loads at once or late.
TEST_ALONE(EffectGame, AnEffectWithoutATemplateEndsAndIsReported)
{
    for (const bool isAsync : {false, true}) {
        AppFacade::gameManager->UpdateGameConfig(GameConfig::CONFIG_ENABLE_ASYNC_INSTANTIATE, isAsync);
        // The second time asks for a template that has already failed. The guids are 9000 and 9002
        // for loading at once and 9001 and 9003 for late loading, so each report is counted apart.
        for (int time = 0; time < 2; ++time) {
            const int guid = GUID + 2 * time + isAsync;
            generator->PlayEffect("lost", EffectDescription("meadow/lost").Set(Slot::effectGuid, guid), true, false);
            Play(1);
            EXPECT_FALSE(generator->HasEffect("lost")) << guid;
            EXPECT_EQ(Reports(guid), 1);
        }
    }
    // How many messages there are is left open here, while the other tests that take from the log
    // expect exactly one.
    log.Take("meadow/lost");
}

// The played times are chosen around sums of delay, duration and freeze, so a part that is left
// out or counted twice moves a status across its check.
TEST_ALONE(EffectGame, CountsDelayAndFreezeAndStopsWhatStillLoads)
{
    const auto timed =
        Start(EffectDescription("meadow/frost").Set(Slot::delay, 0.2).Set(Slot::duration, 0.3).Set(Slot::freezeWithAnimator, 1));
    // The freeze holds up the delay as well. After 1.1 s only 0.1 of the 0.2 s delay has passed,
    // so the effect is Ready; after 1.4 s it is 0.2 s into its duration of 0.3; after 1.7 s it is
    // over.
    generator->FrameFreeze(1);
    Start(EffectDescription("meadow/frost").Set(Slot::duration, 0.3).Set(Slot::freezeWithAnimator, 1), "of the hit");
    Play(1.1);
    EXPECT_EQ(timed->status, EffectStatus::Ready);
    Play(0.3);
    EXPECT_EQ(timed->status, EffectStatus::Playing);
    Play(0.3);
    EXPECT_TRUE(generator->IsEmpty());

    const auto inStep = Start(EffectDescription("meadow/frost").Set(Slot::duration, 0.5).Set(Slot::freezeWithAnimator, 1));
    // The freeze puts 0 in place of this 2, and when it runs out the effect takes up 1 rather than
    // the 2.
    generator->ChangeEffectSpeed(2);
    generator->FrameFreeze(0.1f);
    EXPECT_EQ(inStep->currentSpeed, 0);
    Play(0.2);
    EXPECT_EQ(inStep->currentSpeed, 1) << "as the animator";
    // Brings the unfrozen time to 0.6 s, past the duration of 0.5, so that the generator can be
    // empty further down.
    Play(0.5);
    generator->PlayEffect("late", EffectDescription("meadow/ribbon").Set(Slot::effectGuid, GUID), true, false);
    // Stopped while its template still loads. The effect stays listed until the load is done, then
    // goes with one report, and the loaded instance is kept in the cache for others.
    generator->StopEffect("late", true);
    EXPECT_TRUE(generator->HasEffect("late"));
    Play(1);
    EXPECT_FALSE(generator->HasEffect("late"));
    EXPECT_EQ(Reports(GUID), 1);
    EXPECT_TRUE(Load::EffectCache::Instance().TryGet("meadow/ribbon", false));

    // A description with the wrong number of slots is refused before anything starts: the id is 0,
    // one message is logged and nothing is added.
    EXPECT_EQ(generator->PlayEffect("short", EffectDescription("meadow/spark", {}, 40), true, true), 0);
    EXPECT_EQ(log.Take("has 40 slots"), 1);
    EXPECT_TRUE(generator->IsEmpty());

    // An owner id without an entity behind it; the generator borrows transforms that already
    // exist, so that its owner can be destroyed without touching them.
    constexpr int Stranger = 77;
    const auto effects = AppFacade::effectManager->CreateGenerator(Stranger);
    effects->Setup(me->positionAgent.Get(), &me->gameObject->transform());
    EffectDescription lasting("meadow/frost", Mount::World);
    effects->PlayEffect("left behind", lasting.Set(Slot::duration, 0.3).Set(Slot::lifetimeExceedEntity, 1), true, true);
    effects->ChangeEffectSpeed(0);
    // Set changes the description itself, so this effect also has lifetimeExceedEntity from the
    // call above; only the duration is new.
    const int slow = effects->PlayEffect("slow", lasting.Set(Slot::duration, 0.1), true, true);
    effects->SetEffectSpeedById(slow, 0.25f);
    // Effects that may outlive their owner go on. One paused with the whole generator has to run
    // again, or it would never end, while one with a speed of its own keeps it. The generator goes
    // when the last of them has ended.
    AppFacade::effectManager->OnOwnerDestroy(Stranger, false);
    EXPECT_TRUE(effects->HasEffect("left behind"));
    EXPECT_EQ(effects->GetEffectDataById(slow)->currentSpeed, 0.25f) << "it goes on as it was";
    Play(0.5);
    EXPECT_FALSE(AppFacade::effectManager->GetGenerator(Stranger)) << "it ends, though its owner left while it was paused";
}

// Sets a budget of 1 for cast effects and 2 for hit effects. A cast beyond the budget is refused,
// while a hit beyond it takes the place of the oldest.
TEST_ALONE(EffectGame, KeepsSkillEffectsWithinTheirBudgets)
{
    Manager::EffectManager& manager = *AppFacade::effectManager;
    manager.InitMaxSkillEffect(1, 2, true);
    const auto skill = [](int type) { return EffectDescription("meadow/frost").Set(Slot::skillType, type); };
    EXPECT_TRUE(Start(skill(1)));
    // A refused effect still reports its end, so a script that waits for the guid isn't left
    // waiting.
    EXPECT_FALSE(Start(skill(1).Set(Slot::effectGuid, GUID)));
    EXPECT_EQ(Reports(GUID), 1);
    // Important effects and type 11 pass although the budget is used up, but they are counted: 1 +
    // 1 + 1 = 3.
    EXPECT_TRUE(Start(skill(1).Set(Slot::isImportant, 1)));
    EXPECT_TRUE(Start(skill(11)));
    EXPECT_EQ(manager.castEffectCount(), 3);

    std::vector<Held<Game::EffectData>> hits;
    // The frame is played after each start, so the hits differ in age and the third one has an
    // oldest to replace.
    for (int i = 0; i < 3; ++i, Play(FRAME)) hits.push_back(Start(skill(2)));
    EXPECT_TRUE(hits[0]->hasEnded());
    EXPECT_FALSE(hits[1]->hasEnded());
    EXPECT_EQ(manager.hitEffectCount(), 2);
    // All of them were started under the same key, so one stop ends them and both counts return to
    // 0.
    generator->StopEffect("effect", true);
    EXPECT_EQ(manager.hitEffectCount() + manager.castEffectCount(), 0);

    manager.InitMaxSkillEffect(0, 0, false);
    EXPECT_FALSE(manager.CheckCanAddSkillEffect(1, *skill(1).info));
    // Forgets the limits, so the effect refused just before with a budget of 0 is allowed again.
    manager.Destroy();
    EXPECT_TRUE(manager.CheckCanAddSkillEffect(1, *skill(1).info)) << "a restart brings new scripts";
}

// Changes the weapon's level of detail, the skill direction and the visibility while effects run,
// and expects each running effect to follow without being started again.
TEST_ALONE(EffectGame, FollowsTheLevelOfDetailTheSkillDirectionAndTheLight)
{
    EffectDescription spark("meadow/spark", Mount::FollowPosition);
    // The angle is yDir less the offset: 30 - 10 = 20 at the start, and 50 - 10 = 40 after the
    // change below.
    spark.Set(Slot::appearanceLodType, 20).Set(Slot::needAdjustYDir, 1).Set(Slot::yDir, 30).Set(Slot::skillYDirOffset, 10);
    const auto effect = Start(spark.Set(Slot::entId, 7));
    const GameObject& glitter = effect->effectTrans->Find("Glitter")->gameObject();
    EXPECT_TRUE(glitter.activeSelf());
    me->modelView->lodView->lodType = LODType::MainPlayer;
    me->modelView->lodView->weaponLodLevel = LODLevel::LODLevel1;
    generator->OnLodChanged(Game::EffectAppearanceLODType::Weapon);
    EXPECT_FALSE(glitter.activeSelf());
    EXPECT_TRUE(CoreOf(*effect).enabled()) << "the main player keeps what the effect needs";
    // Starts while the level hides its glitter. The alpha has to be given to hidden renderers as
    // well, or the glitter would come up at full strength when the level changes back.
    const auto faint = Start(spark.Set(Slot::effectAlphaChangeOn, 1).Set(Slot::effectAlpha, 0.5), "faint");
    me->modelView->lodView->weaponLodLevel = LODLevel::LODLevel0;
    generator->OnLodChanged(Game::EffectAppearanceLODType::Weapon);
    const GameObject& shownLater = faint->effectTrans->Find("Glitter")->gameObject();
    ASSERT_TRUE(shownLater.activeSelf());
    const PropertyValues* const look = shownLater.GetComponent<Renderer>()->Block();
    EXPECT_TRUE(look && look->GetFloat("_DesignAlpha") == 0.5f) << "as faint as the rest of the effect";
    generator->StopEffect("faint", true);

    EXPECT_NEAR(effect->effectTrans->localEulerAngles().x, 20, 0.01f);
    generator->SetEffectSkillYDir(7, 50, 0);
    // Differs from the call before in its last argument and must not reach this effect, which
    // would otherwise turn to 70 - 10 = 60.
    generator->SetEffectSkillYDir(7, 70, 1);
    Play(FRAME);
    EXPECT_NEAR(effect->effectTrans->localEulerAngles().x, 40, 0.01f);

    Start(EffectDescription("meadow/embers").Set(Slot::needLight, 1), "lit");
    EXPECT_EQ(ShaderGlobals::GetVector("_SkillLightAtten"), (Vector4{9, 2, 0, 0}));
    // Hides first and shows second, so the light is on again when the stop below has to switch it
    // off.
    for (const bool isShown : {false, true}) {
        isShown ? generator->ShowAllEffects() : generator->HideAllEffects();
        EXPECT_EQ(ShaderGlobals::IsKeywordEnabled("_SKILLLIGHT_ON"), isShown);
    }
    generator->StopEffect("lit", true);
    EXPECT_FALSE(ShaderGlobals::IsKeywordEnabled("_SKILLLIGHT_ON"));
}

TEST_ALONE(EffectGame, GivesAnInstanceWhatItsDescriptionAndTheScriptsAskFor)
{
    // The cache lends this instance again, with the parts that it gets here.
    const Ref<Transform> instance = Start(EffectDescription("meadow/ribbon"))->effectTrans;
    GameObject& object = instance->gameObject();
    const auto trail = object.AddComponent<TrailRenderer>();
    const auto skin = object.AddComponent<SkinnedMeshRenderer>();
    const auto player = object.AddComponent<ClipPlayer>();
    const auto clip = New<AnimationClip>();
    clip->SetCurve("1", "Transform", "localPosition.x", AnimationCurve::Linear(0, 0, 9, 1));
    player->AddClip(clip.Get(), "open");
    const auto emitter = object.AddComponent<Audio::StudioEventEmitter>();
    emitter->Event = "event:/People/chatter";
    emitter->PlayEvent = Audio::EmitterGameEvent::ObjectStart;
    const auto gradient = object.AddComponent<Game::EffectGradientColor>();
    gradient->nodeList = {{object.AddComponent<ParticleSystem>(), Color::Black, Color::White}};
    // As in the test of the lent instance, the added parts must count as authored before the stop
    // gives the instance back.
    TakeAsAuthored(object);
    generator->StopEffect("effect", true);

    const auto blade = GameObject::Create("blade")->AddComponent<SkinnedMeshRenderer>();
    blade->sharedMesh = Mesh::Primitive(Primitive::Cube);
    me->modelView->skeletonView->effectReplaceMesh = blade;
    EffectDescription asking("meadow/ribbon", Mount::FollowBone);
    asking.Set(Slot::bone, "HP_hand_right").Set(Slot::trail, 1).Set(Slot::trailStopInIdle, 1).Set(Slot::replaceMesh, 1);
    // Each slot set here has its own check below: the clip by name, the small scale until the clip
    // has been sampled, the type 7 by which scripts find the effect, and the speed for particles
    // and sound.
    asking.Set(Slot::anim, "open").Set(Slot::skipFirstFrame, 1).Set(Slot::hasModelScript, 7).Set(Slot::speed, 3);
    const auto effect = Start(asking);
    ASSERT_EQ(effect->effectTrans, instance);
    // Exactly one clear: points kept from the place where the instance was before would draw a
    // streak to the hand.
    EXPECT_EQ(trail->clears, 1);
    EXPECT_EQ(skin->sharedMesh, blade->sharedMesh);
    EXPECT_TRUE(player->IsPlaying("open"));
    EXPECT_LT(instance->localScale().x, 0.01f) << "until its first sample";
    Play(FRAME);
    EXPECT_EQ(instance->localScale(), Vector3::One);
    Play(0.4);
    EXPECT_FALSE(trail->emitting) << "its carrier stands still";
    const auto sounds = Audio::RuntimeManager::GetCurEventInstance();
    EXPECT_TRUE(std::ranges::any_of(sounds, [](const auto& sound) {
        float volume = 0;
        EventInstance(sound.second).GetVolume(volume);
        return volume == 0.5f;
    })) << "a fast effect is quieter";

    // A reference to the live settings, so each check below sees what the call before it did.
    const auto& particles = gradient->nodeList[0].target->main;
    const std::string id = std::to_string(effect->effectId);
    EXPECT_EQ(particles.simulationSpeed, 3);
    Run("dz.me.entity:PauseAllEffect(true)");
    EXPECT_EQ(particles.simulationSpeed, 0);
    // Resuming has to bring back the 3 from the description, not the authored 1.
    Run("dz.me.entity:PauseAllEffect(false)");
    EXPECT_EQ(particles.simulationSpeed, 3);
    // The range from 1 to 4 gives a duration of 4 - 1 = 3.
    Run("dz.me.entity:SetEffectSpeedById(" + id + ", 2) dz.me.entity:GradientEffectById(" + id + ", 1, 4)");
    EXPECT_EQ(particles.simulationSpeed, 2);
    EXPECT_EQ(particles.duration, 3);
    Game::EffectGenerator::PauseEffect(*effect);
    EXPECT_FALSE(player->enabled());
    Game::EffectGenerator::ResumeEffect(*effect);
    EXPECT_TRUE(player->enabled());

    EXPECT_EQ(me->GetAllEffects(effect->effectId), std::vector{instance});
    EXPECT_EQ(Lua<Ref<Transform>>("dz.me.entity:GetSpecialEffectByType(7)"), instance);
    const auto mask = Lua<Ref<RenderTexture>>("dz.me.entity:SetSpecialEffectDynamicMask(64, 32, 7)");
    ASSERT_TRUE(mask);
    const Ref<Transform> unmasked = Start(EffectDescription("meadow/ribbon"), "unmasked")->effectTrans;
    // Both ribbons come from one template. A mask written to a material they share would show on
    // the second one too.
    for (const Ref<Transform>& ribbon : {instance, unmasked}) {
        const auto shown = ribbon->Find("1")->gameObject().GetComponent<Renderer>()->sharedMaterial()->GetTexture("_Mask");
        EXPECT_EQ(shown, ribbon == instance ? mask : nullptr);
    }
    // The second call meets an effect that has been dropped already and must leave it where it is.
    Run("dz.me.entity:DropEffect('effect') dz.me.entity:DropEffectById(" + id + ")");
    EXPECT_EQ(instance->parent(), generator->positionRoot->parent());

    const auto hand = me->GetBone("HP_hand_right")->gameObject().AddComponent<ClipPlayer>();
    hand->AddClip(clip.Get(), "glow");
    Run("dz.me.entity:StartMatAnim('HP_hand_right', 'glow')");
    EXPECT_TRUE(hand->IsPlaying("glow"));
    // The two paths differ only in case and have to lead to the same material.
    EXPECT_TRUE(
        Lua<bool>("(function(manager) return manager:LoadMaterial('Effect/Materials/Glow.mat') == "
                  "manager:LoadMaterial('effect/materials/glow.mat') end)(Draxen.AppFacade.effectManager)"));
}

// A dye belongs to the clothes worn when they have loaded, so the test changes colors and clothes
// in both orders and looks before and after each load.
TEST_ALONE(EffectGame, LosesItsDyeWithTheClothesThatHadIt)
{
    // The duration is far longer than the seconds played here, so the same effect is there for
    // every check.
    const auto effect = Start(EffectDescription("meadow/spark").Set(Slot::duration, 600));
    // Asks the renderer for its material on every call, since dyeing may put another one in place.
    const auto tint = [&] { return CoreOf(*effect).sharedMaterial()->GetVector("_TintColor"); };
    const Vector4 authored = tint(), dye{1, 2, 3, 4};
    Game::PartColors& colors = *me->modelView->bodyPartModel->colors;
    std::optional<Entites::EffectColor> color(std::in_place);
    std::optional<Entites::NameList> names(std::in_place);
    color->mainColor = dye;
    names->names = {"spark"};
    // Dyes twice before taking the dye away: the second time must not take the dyed color for the
    // authored one, or the last round would restore the dye.
    for (const bool isWorn : {true, true, false}) {
        colors.SetEffectColor(isWorn ? color : std::nullopt, names);
        colors.ApplyEffectColor();
        EXPECT_EQ(tint(), isWorn ? dye : authored);
    }
    colors.SetEffectColor(color, names), colors.ApplyEffectColor();
    // Begins a load. The color taken away on the next line therefore has to wait, and the old dye
    // still shows.
    me->modelView->bodyPartModel->ChangeModel(false, "body", 10004, 2, "", LODType::NoLod);
    colors.SetEffectColor(std::nullopt, names), colors.ApplyEffectColor();
    EXPECT_EQ(tint(), dye) << "until the next clothes have come";
    Play(1);
    EXPECT_EQ(tint(), authored);

    me->modelView->bodyPartModel->ChangeModel(false, "body", 10004, 1, "", LODType::NoLod);
    colors.SetEffectColor(color, names), colors.ApplyEffectColor();
    EXPECT_EQ(tint(), authored) << "the clothes with the dye still load";
    Play(1);
    EXPECT_EQ(tint(), dye);
    // With model 0 there is no load to wait for, so the color goes without a frame being played.
    me->modelView->bodyPartModel->ChangeModel(false, "body", 10004, 0, "", LODType::NoLod);
    colors.SetEffectColor(std::nullopt, names), colors.ApplyEffectColor();
    EXPECT_EQ(tint(), authored) << "nothing is worn";
}

// In the interface an effect works on copies of its materials. The test changes them, restores
// them, and then ends the effect while they are changed, to see that the shared materials come
// through untouched and the copies don't stay behind.
TEST_ALONE(EffectGame, SwitchesMaterialsInTheInterfaceAndDestroysOnlyItsCopies)
{
    const auto plain = Start(EffectDescription("meadow/ribbon"));
    // The renderers outlive this effect because the cache keeps the instance, and the next ribbon
    // is expected to use the same ones.
    const auto renderers = plain->renderers;
    const Ref<Material> inWorld = renderers[0]->sharedMaterial(), opaque = New<Material>(Shader::Find("Standard").Get());
    // Gives the second renderer a material of another shader, so the change of blend mode has to
    // replace it, while the first one keeps its material and only changes values.
    renderers[1]->SetSharedMaterial(opaque.Get());
    TakeAsAuthored(plain->effectTrans->gameObject());
    generator->DestroyAllEffect(true);

    // Set on the shared material before the next start, so that the copy made there begins with
    // both.
    inWorld->SetInt("_DstBlendAlpha", 1);
    inWorld->EnableKeyword("_DEPTHFADEONEMINUS_ON");
    // Has to be set before the start, where the effect decides on copies.
    me->modelView->showInUI = true;
    Start(EffectDescription("meadow/ribbon"));
    const Ref<Material> glow = renderers[0]->sharedMaterial();
    generator->DisableDepthAdeonMinus();
    EXPECT_FALSE(glow->IsKeywordEnabled("_DEPTHFADEONEMINUS_ON"));
    EXPECT_TRUE(inWorld->IsKeywordEnabled("_DEPTHFADEONEMINUS_ON"));
    // A copy by value, taken before the blend mode changes, to compare every property with after
    // the restore.
    const Material authored(*glow);
    generator->ChangeBlendMode(false, false);
    // A second call must not record the changed values as the ones to restore.
    generator->ChangeBlendMode(false, false);
    EXPECT_EQ(glow->GetInt("_DstBlend"), 1);
    const Ref<Material> copy = renderers[1]->sharedMaterial();
    EXPECT_NE(copy, opaque);
    EXPECT_EQ(renderers[0]->sharedMaterial(), glow);
    generator->RestoreBlendMode();
    for (const ShaderProperty& property : glow->shader()->properties)
        EXPECT_EQ(glow->GetFloat(property.name), authored.GetFloat(property.name)) << property.name;

    generator->ChangeBlendMode(false, false);
    generator->DestroyAllEffect(true);
    me->modelView->showInUI = false;
    Play(FRAME);
    EXPECT_EQ(renderers[1]->sharedMaterial(), opaque);
    // A Ref turns empty when its object is destroyed, though the test still holds it: the two
    // shared materials live and the two copies are gone.
    EXPECT_TRUE(inWorld && opaque && !glow && !copy);
}

// One layer holds one screen effect per priority rule, so an end that the manager misses would
// block the next one. The test ends effects by fade, replacement, time, kill and from outside, and
// each time looks for a generator that is empty again.
TEST_ALONE(EffectGame, AScreenEffectFreesItsLayerHoweverItEnds)
{
    ScreenEffectManager& screen = *AppFacade::screenEffectManager;
    const auto frost = [](int priority) {
        return EffectDescription("meadow/frost", Mount::Camera).Set(Slot::priority, priority).Set(Slot::fadeoutTime, 0.2);
    };
    // The layer stays taken during the fade of 0.2 s, so "other" is refused. In round 1 the
    // generator destroys the effect without the manager being asked; round 2 then shows that the
    // layer was freed all the same.
    for (int round = 0; round < 3; ++round) {
        ASSERT_TRUE(screen.PlayEffect("basic", frost(-1))) << round;
        screen.StopEffect("basic");
        EXPECT_FALSE(screen.PlayEffect("other", frost(-1)));
        if (round == 1) generator->DestroyAllEffect(true);
        Play(0.4);
        EXPECT_TRUE(generator->IsEmpty());
    }

    EXPECT_TRUE(screen.PlayEffect("first", frost(5)));
    EXPECT_FALSE(screen.PlayEffect("lower", frost(3)));
    // An equal priority replaces, a lower one is refused. The replaced effect is gone after 0.1 s,
    // before its fadeout of 0.2 s could have ended.
    EXPECT_TRUE(screen.PlayEffect("equal", frost(5)));
    Play(0.1);
    EXPECT_FALSE(generator->HasEffect("first"));
    screen.KillAllEffect();
    EXPECT_TRUE(generator->IsEmpty());

    // The fade starts at 0 and ends at 0.2 s. If the end of its time at 0.1 s began it anew, it
    // would last until 0.3 s and still be there at 0.25 s.
    ASSERT_TRUE(screen.PlayEffect("brief", frost(-1).Set(Slot::lastTime, 0.1)));
    screen.StopEffect("brief");
    Play(0.25);
    EXPECT_TRUE(generator->IsEmpty()) << "the end of its time doesn't begin the fade anew";

    // Starts at 0 and again at 0.3 s. Counted from the first start, time and fade would be over at
    // 0.4 + 0.2 = 0.6 s, before the check at 0.7 s; counted from the second they end at 0.9 s,
    // before the check at 1.1 s.
    for (int time = 0; time < 2; ++time) {
        ASSERT_TRUE(screen.PlayEffect("again", frost(5).Set(Slot::lastTime, 0.4)));
        Play(0.3);
    }
    Play(0.1);
    EXPECT_TRUE(generator->HasEffect("again")) << "its time counts from the second start";
    Play(0.4);
    EXPECT_TRUE(generator->IsEmpty());

    const EffectDescription fading = EffectDescription("meadow/spark", Mount::Camera).Set(Slot::priority, -1);
    ASSERT_TRUE(screen.PlayEffect("fading", fading));
    screen.KillEffect("fading");
    EXPECT_TRUE(generator->IsEmpty()) << "its own fade doesn't hold it up";
    // Here the fade has already begun through the generator when the kill comes, and the kill has
    // to cut it off.
    ASSERT_TRUE(screen.PlayEffect("fading", fading));
    generator->StopEffect("fading", true);
    screen.KillEffect("fading");
    Play(FRAME);
    EXPECT_TRUE(generator->IsEmpty()) << "nor does one that was under way";

    ASSERT_TRUE(screen.PlayEffect("hidden", frost(-1)));
    generator->HideAllEffects();
    screen.StopEffect("hidden");
    EXPECT_TRUE(generator->IsEmpty()) << "a hidden fade never ends";
    generator->ShowAllEffects();

    // Keeps the embers template loading, so the screen effect below can't have it at once. The
    // manager then refuses the effect, and it must not turn up when the load is done.
    generator->PlayEffect("loading", EffectDescription("meadow/embers"), true, false);
    EXPECT_FALSE(screen.PlayEffect("late", EffectDescription("meadow/embers", Mount::Camera)));
    Play(1);
    EXPECT_FALSE(generator->HasEffect("late")) << "nobody could stop it";
    EXPECT_EQ(log.Take("Invalid screen effect! late"), 1);

    EXPECT_FALSE(screen.PlayEffect("nothing", nullptr));
    EXPECT_EQ(log.Take("Invalid screen effect! nothing"), 1);
}

// First lets a model part with a looping effect run, hide, leave and return; then puts a material
// and a clip on a bone for one skill and has another skill try to take them off.
TEST_ALONE(EffectGame, AnAnimatedPartRestartsItsEffectAndABoneBelongsToOneSkill)
{
    Run("require('messages').answer('getAnimEffectInfo', 3, function() return {(effects.describe('spark'))} end)"
        "clientUtils.getAnimEffectInfo = function() return {(effects.describe('spark'))} end");
    const auto clip = New<AnimationClip>();
    clip->SetCurve("", "Transform", "localPosition.x", AnimationCurve::Linear(0, 0, 1, 1));
    const auto part = GameObject::Create("fan");
    // Inactive until the key and the offset are set, so the component has them when it first
    // wakes.
    part->SetActive(false);
    part->transform().SetParent(&me->modelView->transform());
    part->AddComponent<ClipPlayer>()->defaultClip = clip;
    const auto animated = part->AddComponent<ParticleEffect::AnimEffect>();
    animated->effectKey = 12;
    // The effect starts at 0.5 s and again one clip length later, at 1.5 s. The check at 0.4 s
    // finds none, and at 1.7 s its particles are 0.2 s old; without the restart they would be 1.2
    // s old.
    animated->effectOffset = 0.5f;
    part->SetActive(true);
    Play(0.4);
    EXPECT_FALSE(generator->HasEffect("12"));
    Play(1.3);
    EXPECT_LT(generator->GetEffectTransformByKey("12")->gameObject().InChildren<ParticleSystem>()->time(), 0.3f);
    GameObject& spark = generator->GetEffectTransformByKey("12")->gameObject();
    clip->wrapMode = WrapMode::Loop;
    const auto glint = spark.AddComponent<ClipPlayer>();
    glint->defaultClip = clip;
    glint->Play();
    // The next restart falls at 2.5 s, 0.1 s before this ends, so x is about 0.1. A clip that ran
    // through would have reached 0.9.
    Play(0.9);
    EXPECT_LT(spark.transform().localPosition().x, 0.4f) << "its clips begin anew, too";
    generator->HideAllEffects();
    // Covers the restart at 3.5 s: an effect begun anew while everything is hidden must stay
    // hidden.
    Play(1);
    EXPECT_FALSE(generator->GetEffectTransformByKey("12")->gameObject().activeSelf());
    generator->ShowAllEffects();

    // A model gives the part back, and wears it again.
    Make<Game::ModelPiece>(*me->modelView, *part)->Release();
    part->SetActive(false);
    Play(0.5);
    EXPECT_TRUE(generator->IsEmpty());
    part->SetActive(true);
    // The offset of 0.5 s counts again from the moment the part is switched on.
    Play(0.6);
    EXPECT_TRUE(generator->HasEffect("12"));
    DestroyNow(part.Get());
    Play(0.5);
    EXPECT_TRUE(generator->IsEmpty());

    Game::EffectView view(me->modelView->skeletonView.Get());
    const auto shaders = me->modelView->shaderView.Get();
    view.AddMatAndAnim(3, "HP_back", shaders, "effect/materials/glow.mat", "Character/10004/ani/10004_idle.FBX", 0);
    const auto player = me->GetBone("HP_back")->gameObject().GetComponent<ClipPlayer>();
    // Skill 4 didn't put anything on this bone, so its removal must leave the clip of skill 3
    // playing.
    view.RemoveMatAndAnim(4, "HP_back", shaders, "", 0);
    EXPECT_TRUE(player->IsPlaying());
    const float before = player->transform().localPosition().x;
    // Moves the curve to 7 and above, far from where the bone stood, so the position shows that
    // the clip drives it and later that the removal put it back.
    player->defaultClip->SetCurve("", "Transform", "localPosition.x", AnimationCurve::Linear(0, 7, 1, 8));
    Play(0.1);
    EXPECT_GE(player->transform().localPosition().x, 7);
    view.RemoveMatAndAnim(3, "HP_back", shaders, "", 0);
    EXPECT_TRUE(player->states().empty());
    EXPECT_FLOAT_EQ(player->transform().localPosition().x, before);

    const Ref<Transform> clothes = me->modelView->skeletonView->skeletonRoot->Find("10004_1_body");
    view.AddMatAndAnim(3, "10004_1_body", shaders, "effect/materials/glow.mat", "Character/10004/ani/10004_idle.FBX", 0);
    EXPECT_TRUE(clothes->gameObject().GetComponent<ClipPlayer>()) << "they come after the bones";
}
