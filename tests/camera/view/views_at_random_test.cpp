/*
 * Puts the player's view through thirty seeded sequences of scripted shots, mixed with drags,
 * zooms and jumps, and checks that it moves without cuts and is handed back as it was. `Ways`
 * pairs the call that starts a kind of shot with the call that ends it, and the test picks from
 * that list. `Watch` plays frames and compares the view's place from one to the next, while `Look`
 * and `TurnedBy` judge what remains once the shots have ended.
 */
#include "camera/view/modes_fixture.h"

#include <random>

/// Scripts take the view in one way after another, each time for a few shots, while the player drags, zooms and is moved.
class ViewsAtRandom : public ModesTest
{
protected:
    struct Way {
        const char* name;
        std::function<void()> shot, end;  // `shot` also while an earlier one shows
    };

    // `count` must be above zero, as it is the divisor. The standard fixes the numbers of
    // `std::mt19937`, so the remainder for a seed is the same with any standard library, which a
    // distribution object wouldn't promise.
    int Below(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
    float Between(float low, float high) { return low + (high - low) * static_cast<float>(Below(101)) / 100; }
    Shot Anywhere()
    {
        return {{Between(10, 30), Between(1, 6), Between(10, 30)}, {Between(-40, 40), Between(0, 360), 0}, 30, 0.3f};
    }

    // The test takes entries 5 and 6 as the map and the stick, so a new way belongs after them.
    std::vector<Way> Ways()
    {
        return {
            {"fixed shots",
             [this] {
                 lua->DoString(
                     Format("cameras:SetFixCamera {{smooth = true, smoothTime = 0.3, focus = Vector3({0}, 2, {1}), fov = 30}}",
                            Between(10, 30), Between(10, 30)));
             },
             [this] { view->SetCameraUnFix(); }},
            {"a dialogue", [this] { me->isInDialogue = true, ShowQuest(Anywhere()); }, [this] { me->isInDialogue = false; }},
            {"quick-time events", [this] { ShowQte(Anywhere()); }, [this] { view->SetQteTimelineCameraMode(false); }},
            {"a mini-game", [this] { view->PlayMinigameCameraMove(nullptr, nullptr, 0.5f); },
             [this] { view->ResetMinigameCameraMove(0.5f); }},
            {"a clip", [this] { view->PlayCameraAnim("move", 0.5f); }, [this] { view->ResetCameraAnim(0.5f); }},
            {"the map", [this] { cameras->StartSlgMode({Between(0, 40), 0, 20}, {60, 0, 0}, 20, 10, 30, 0.01f); },
             [this] { cameras->EndSlgMode(); }},
            {"the stick", [this] { view->StartCameraStickMove(0.5f), view->HandleCameraStickMove({1, 0}); },
             [this] { view->EndCameraStickMove(); }},
            {"insight", [this] { view->EnterInsightCamera(Between(-9, 9), 1, 4, 0.5f); },
             [this] { view->QuitInsightCamera(0.5f); }},
            {"a script's pose", [this] { view->SetRotAndDist(Between(0, 40), Between(0, 360), 0, 5, true, false, 2); },
             [this] { view->ResetRotAndDist(); }},
            {"virtual cameras", [this] { pushed.push_back(Push(Anywhere().place, 0.5f)); },
             [this] {
                 // One `end` follows up to three shots, each with a camera of its own, so it pops
                 // them all. The exchange leaves `pushed` empty, and a second `end` pops nothing.
                 for (const auto& camera : std::exchange(pushed, {}))
                     cameras->PopVirtualCamera(camera.Get(), 0.5f, Orbit::Linear, Utility::Easing::Linear);
             }},
        };
    }

    /// Four walls around the player, nearer than the camera would be.
    void BuildHouse()
    {
        for (const Vector3 side : {Vector3::Forward, Vector3::Back}) Box(Vector3{20, 0, 20} + side * 4, {8, 40, 0.4f});
        for (const Vector3 side : {Vector3::Left, Vector3::Right}) Box(Vector3{20, 0, 20} + side * 4, {0.4f, 40, 8});
    }

    /// A cut may follow at once on what somebody does, never later.
    void Watch(float seconds, const char* what)
    {
        Frames(3 * FRAME);
        // `before` is read again after each step, so the limit of 3 is per frame and a long, quick
        // pan passes. A failed assertion leaves just this function, which is why callers wrap it
        // in `ASSERT_NO_FATAL_FAILURE`.
        for (Vector3 before = Place(); seconds > 0; seconds -= FRAME, before = Place()) {
            Frames();
            ASSERT_LT(Vector3::Distance(before, Place()), 3) << "a cut in or after " << what;
        }
    }
    auto Look() const
    {
        return std::tuple(camera->fieldOfView, camera->nearClip, camera->farClip, static_cast<int>(camera->cullingMask),
                          camera->orthographic, camera->transform().localPosition() == Vector3::Zero,
                          me->positionAgent->gameObject().layer, lookAt->localPosition().y, Time::timeScale);
    }
    float TurnedBy(float pixels)
    {
        const float before = Yaw();
        input->InGameCameraDrag({pixels, 0});
        Frames(1);
        return Mathx::DeltaAngle(before, Yaw());
    }

    std::mt19937 random;
    std::vector<Held<VirtualCameraBase>> pushed;
};

TEST_F(ViewsAtRandom, LeftAloneItNeverCutsAndGivenBackItIsAsAtFirst)
{
    view->shakeAni->AddClip(Clip("", {0, 2, -2}, {0, 2, -4}).Get(), "move");
    const std::vector<Way> ways = Ways();
    const auto first = Look();
    for (unsigned seed = 1; seed <= 30; ++seed) {
        SCOPED_TRACE(seed);
        // The walls stay, so seeds 1 to 15 run in the open and 16 to 30 indoors.
        if (seed == 16) BuildHouse();
        random.seed(seed);
        for (int round = 0; round < 6; ++round) {
            const Way& way = ways[static_cast<size_t>(Below(std::ssize(ways)))];
            const Way* const behind = Below(3) == 0 ? &ways[5 + static_cast<size_t>(Below(2))] : nullptr;  // the map or the stick
            if (behind) behind->shot(), Frames(0.1f);
            const bool isAgreedUpon = Below(3) == 0;  // in a dialogue, whose last shot still shows
            if (isAgreedUpon) me->isInDialogue = true;
            if (isAgreedUpon && Below(2) == 0) ShowQuest(Anywhere());
            if (isAgreedUpon) Frames(0.5f);
            way.shot();
            // The flag falls after the way has begun, so the way takes over from the dialogue's
            // picture and not from the player's own.
            if (isAgreedUpon) me->isInDialogue = false;
            if (!behind && Below(3) == 0) view->ChangeFlyCombat(Below(2) > 0, Between(0.1f, 1), 0, 2, 90, Between(4, 9), 2, 9);
            // A draw of 2 watches three times, with a new shot after the first two; the last pass
            // adds none.
            for (int shots = Below(3); shots >= 0; --shots) {
                ASSERT_NO_FATAL_FAILURE(Watch(Between(0, 1), way.name));
                if (shots) way.shot();
                // Rounds 1, 3 and 5 move the player to z = 18, 20 and 22, within the walls at 16
                // and 24.
                if (behind && round % 2) {
                    me->ForceSyncPosition({22, 0, 17 + static_cast<float>(round), 0});
                    cameras->ResetCameraViewPosition();
                }
            }
            input->InGameCameraDrag({Between(-50, 50), Between(-50, 50)});
            way.end();
            ASSERT_NO_FATAL_FAILURE(Watch(1.5f, way.name));
            if (behind) behind->end(), Frames(0.1f);
            input->InGameCameraZoom(Between(-1, 1));
        }
        // Fly combat outlasts the rounds, so it is switched off here and given two seconds before
        // the exact comparison.
        view->ChangeFlyCombat(false, 0.5f, 0, 0, 0, 0, 0, 0);
        Frames(2);
        EXPECT_EQ(Look(), first);
        EXPECT_NEAR(TurnedBy(100), 50, 0.5f);
        EXPECT_NEAR(TurnedBy(-100), -50, 0.5f);
    }
}
