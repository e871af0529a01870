/*
 * A small face is built from nested objects, then frames are stepped by tenths of a second to see
 * its lids and its eye start playing after a pause. One looping clip serves both. The face stays
 * inactive until its children, clips and components are in place, because activating it is what
 * sets the two components to work.
 */
#include "app/coroutine_manager.h"
#include "character/animation/eyes/eye_blink.h"
#include "character/animation/eyes/eyeball_move.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/assets/instantiate.h"
#include "host/render/renderer.h"
#include "host/scene/frame_loop.h"
#include "host/scene/transform.h"
#include "support/scoped_manager.h"

#include <gtest/gtest.h>

using namespace Draxen;

TEST(Eyes, BlinkAndMoveAfterTheirPauseAndOnlyWhileEnabled)
{
    ScopedManager<Manager::CoroutineManager> routines{AppFacade::coroutineManager};
    const Ref<AnimationClip> clip = New<AnimationClip>();
    clip->name = "glance";
    clip->legacy = clip->isLooping = true;
    // Looping keeps a clip running once it has started, so the check after the pause can't come
    // too late for it.
    clip->wrapMode = WrapMode::Loop;

    const Ref<GameObject> face = GameObject::Create("face"), eye = GameObject::Create("eye"), ball = GameObject::Create("ball");
    face->SetActive(false);
    eye->transform().SetParent(&face->transform());
    ball->transform().SetParent(&eye->transform());
    ball->AddComponent<MeshRenderer>();
    const Ref<ClipPlayer> lids = face->AddComponent<ClipPlayer>();
    lids->AddClip(clip.Get(), "glance");
    face->AddComponent<Game::EyeBlink>();
    const auto move = face->AddComponent<Game::EyeballMove>();
    move->clips = {clip};
    face->SetActive(true);
    // Nothing above added this player. EyeballMove put it on the parent of the object that has the
    // renderer.
    const Ref<ClipPlayer> eyeball = eye->GetComponent<ClipPlayer>();
    ASSERT_TRUE(eyeball);

    const auto play = [](int tenths) {
        for (int i = 0; i < tenths; ++i) FrameLoop::Step(0.1f);
    };
    // After 2.5 seconds both still rest; after 5.5 both play, so their pauses end in between.
    play(25);
    EXPECT_FALSE(lids->IsPlaying() || eyeball->IsPlaying());
    play(30);
    EXPECT_TRUE(lids->IsPlaying() && eyeball->IsPlaying());
    std::vector<Ref<ClipPlayer>> players;
    // The copy already carries the eye's player, and waking it must not add another.
    const Ref<GameObject> copy = Instantiate(face.Get());
    copy->Collect(players);
    EXPECT_EQ(players.size(), 2) << "one for the lids, one for the eye";
    DestroyNow(copy.Get());

    move->SetEnabled(false);
    eyeball->Stop();
    play(50);
    EXPECT_FALSE(eyeball->IsPlaying());

    DestroyNow(eyeball.Get());
    move->SetEnabled(true);
    EXPECT_TRUE(eye->GetComponent<ClipPlayer>()) << "for the next owner of a pooled face";
    DestroyNow(face.Get());
    DestroyNow(clip.Get());
}
