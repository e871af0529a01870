/*
 * Checks what the game manager does to a whole scene: noting its name and light settings on
 * entering and leaving, showing colliders as meshes, and freezing animations and particles. The
 * tests build small scenes, call one hook and read the components and global shader values
 * afterwards. Scenes are global, so the tests that fill them unload them or destroy their objects
 * and then free what has ended.
 */
#include "app/app_facade.h"
#include "app/game_manager.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/animator_controller.h"
#include "host/animation/clip_player.h"
#include "host/object/no_case.h"
#include "host/particles/particle_system.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/scenes.h"
#include "support/loaded_content.h"
#include "world/streaming/stream_manager.h"

using namespace Draxen;

TEST(SceneHooks, RememberTheActiveSceneAndItsBakedLight)
{
    const Held<JobStream::StreamManager> stream = Make<JobStream::StreamManager>();
    AppFacade::jobStreamManager = stream;
    stream->lightmapMode = 5;
    const Ref<Scene> scene = Scenes::Create("town");
    Scenes::SetActive(*scene);
    const Ref<Manager::GameManager> manager = GameObject::Create("manager")->AddComponent<Manager::GameManager>();
    // The argument differs from the active scene on purpose: the remembered name is that of the
    // active scene.
    manager->OnEnterScene("harbour");
    EXPECT_EQ(manager->currentSceneName, "town");
    EXPECT_EQ(ShaderGlobals::GetInt("draxen_LightmapConfig"), 5);

    // Leaving has to work without a stream manager, and sets the light configuration back to 0.
    AppFacade::jobStreamManager = nullptr;
    manager->OnLeaveScene("harbour");
    EXPECT_EQ(ShaderGlobals::GetInt("draxen_LightmapConfig"), 0);
    Scenes::UnloadAll();
    FreeEnded();
}

// The pole has no tag of its own and stands two levels below the tagged object, so the tag must
// reach through the plain object between them.
TEST(SceneHooks, ShowCollidersBelowTaggedObjects)
{
    const Ref<Manager::GameManager> manager = GameObject::Create("manager")->AddComponent<Manager::GameManager>();
    const Ref<GameObject> top = GameObject::Create("top"), pole = GameObject::Create("pole"), plain = GameObject::Create("plain");
    top->tag = "Collider";
    plain->transform().SetParent(&top->transform());
    pole->transform().SetParent(&plain->transform());
    pole->AddComponent<CapsuleCollider>();
    const Ref<MeshRenderer> renderer = pole->AddComponent<MeshRenderer>();
    renderer->SetSharedMaterial(New<Material>().Get());
    // It is hidden at first, unlike the wall, which shows whether the second call restores the
    // earlier state or simply hides everything.
    renderer->SetEnabled(false);
    top->AddComponent<BoxCollider>();
    const Ref<MeshRenderer> wall = top->AddComponent<MeshRenderer>();

    manager->ShowColliderInScene(true);
    EXPECT_TRUE(renderer->enabled());
    ASSERT_TRUE(pole->GetComponent<MeshFilter>());
    EXPECT_FALSE(pole->GetComponent<MeshFilter>()->sharedMesh) << "only boxes and balls have a shape to show";
    // An object without a collider gets no mesh filter, even below the tag.
    EXPECT_FALSE(plain->GetComponent<MeshFilter>());
    manager->ShowColliderInScene(false);
    EXPECT_FALSE(renderer->enabled());
    EXPECT_TRUE(wall->enabled()) << "it was seen before";
    Scenes::UnloadAll();
    FreeEnded();
}

TEST(SceneHooks, FreezeTheSceneAtTheStartOfItsClips)
{
    const Ref<Manager::GameManager> manager = GameObject::Create("manager")->AddComponent<Manager::GameManager>();
    const Ref<AnimationClip> clip = New<AnimationClip>();
    clip->legacy = true;
    // The empty path means the animated object itself. Its x runs from 3 at time 0 to 5 at time 1,
    // so 3 proves that the first moment was applied.
    clip->SetCurve("", "Transform", "localPosition.x", AnimationCurve::Linear(0, 3, 1, 5));
    const Ref<GameObject> flag = GameObject::Create("flag"), bird = GameObject::Create("bird"),
                          smoke = GameObject::Create("smoke");
    const Ref<ClipPlayer> player = flag->AddComponent<ClipPlayer>();
    player->defaultClip = clip;
    const Ref<Animator> animator = bird->AddComponent<Animator>(), idle = smoke->AddComponent<Animator>();
    const Ref<AnimatorController> controller = New<AnimatorController>();
    // The empty first entry has to be passed over to reach the clip.
    controller->clips = {nullptr, clip};
    animator->SetController(controller.Get());
    const Ref<ParticleSystem> particles = smoke->AddComponent<ParticleSystem>();

    manager->StopDynamicFunction();
    EXPECT_EQ(flag->transform().localPosition().x, 3);
    EXPECT_EQ(bird->transform().localPosition().x, 3);
    // The idle animator has no controller and so no clip to sample, yet it is disabled like the
    // others.
    EXPECT_FALSE(player->enabled() || animator->enabled() || idle->enabled());
    // The object with particles is switched off as a whole, while the flag and the bird stay in
    // the scene with their components disabled.
    EXPECT_FALSE(smoke->activeSelf());
    EXPECT_EQ(particles->state(), ParticleState::Stopped);
    Scenes::UnloadAll();
    FreeEnded();
}

// Here the meshes and the material can be loaded, so the shapes get real sizes; the test above
// runs without this content.
TEST(SceneHooks, ShowBoxesAndBallsInTheirSize)
{
    LoadedContent content;
    // The corners lie at 1 and -1, which gives extents of 1. The extents of a scaled mesh are then
    // the scale itself: 2, 3, 4 for the box and 5 for the ball.
    for (const std::string shape : {"Cube", "Sphere"})
        content.Write("shader/assets/" + NoCase::Lower(shape) + ".asset",
                      R"("type": "Host.Mesh", "vertices": [[1, 1, 1], [-1, -1, -1]])", "Shader/Assets/" + shape + ".asset");
    content.Write("shader/materials/simplegreen.mat", R"("type": "Host.Material")", "Shader/Materials/SimpleGreen.mat");
    const Ref<GameObject> box = GameObject::Create("box"), ball = GameObject::Create("ball");
    box->tag = ball->tag = "Collider";
    box->AddComponent<BoxCollider>()->SetSize({2, 3, 4});
    ball->AddComponent<SphereCollider>()->SetRadius(5);

    AppFacade::gameManager->ShowColliderInScene(true);
    EXPECT_EQ(box->GetComponent<MeshFilter>()->sharedMesh->bounds.extents, Vector3(2, 3, 4));
    EXPECT_EQ(ball->GetComponent<MeshFilter>()->sharedMesh->bounds.extents, Vector3(5, 5, 5));
    EXPECT_TRUE(ball->GetComponent<MeshRenderer>()->sharedMaterial());
    // This reference doesn't keep the mesh alive: it turns false once the box has been destroyed
    // and the ended objects are freed.
    const Ref<Mesh> shown = box->GetComponent<MeshFilter>()->sharedMesh;
    for (const Ref<GameObject>& object : {box, ball}) DestroyNow(object.Get());
    FreeEnded();
    EXPECT_FALSE(shown) << "it was made for the box";
}
