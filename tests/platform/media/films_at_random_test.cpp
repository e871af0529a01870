/*
 * A random test that can be repeated: each seed opens three windows with a film, changes them in
 * any order while the application is paused and resumed, and compares how many films play and how
 * many are heard. Change notes what should happen in the window's own record next to each call on
 * the controller, while the substituted Java players write what they are told into the phone map.
 * One function counts both sides, and both counts must be zero while the application is paused.
 * When a seed is done its windows are destroyed, and the phone map has to be empty again.
 */
#include "host/device/video_clip.h"
#include "host/kits/java.h"
#include "host/render/device_caps.h"
#include "host/scene/application.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/ui/image.h"
#include "platform/videoplayer/video_player_controller.h"
#include "support/sample_game.h"

#include <random>

using namespace Draxen;

namespace
{

/// Windows with films that are begun, paused, muted, hidden and closed in any order, also while the phone is put aside.
class FilmsAtRandom : public SampleGame
{
protected:
    struct Heard {
        bool plays = false, isMuted = false;
    };
    struct Window {
        Ref<VideoPlayerController> video;
        Heard wanted;
    };

    /// The phone's players only keep what they are told.
    FilmsAtRandom()
    {
        for (const char* name : {"com.kerrow.r38.tarn.TarnWrapperVulkan", "com.kerrow.r38.tarn.TarnWrapperOpenGL"}) {
            JavaSubstitute& player = JavaHost::Define(name);
            // The instance's address is the key, so each Java player has its own entry, which
            // operator[] makes on first use. Load also returns the true that it assigns.
            player.Method("Load", [this](JavaInstance& self) { return phone[&self].plays = true; })
                .Method("Resume", [this](JavaInstance& self) { phone[&self].plays = true; })
                .Method("Pause", [this](JavaInstance& self) { phone[&self].plays = false; })
                .Method("IsPlaying", [this](JavaInstance& self) { return phone[&self].plays; })
                .Method("MuteAudio", [this](JavaInstance& self, bool mute) { phone[&self].isMuted = mute; });
            // Erasing an absent key does nothing, so Stop followed by UnLoad is fine. The check
            // for an empty map after each seed rests on this.
            for (const char* stop : {"Stop", "UnLoad"}) player.Method(stop, [this](JavaInstance& self) { phone.erase(&self); });
        }
    }

    // Takes the remainder of the generator's raw output, so a seed printed by a failure brings
    // back the same steps. The count must be above zero.
    int Choose(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }

    void Open()
    {
        const Ref<GameObject> object = GameObject::Create("Window");
        const auto video = object->AddComponent<VideoPlayerController>();
        video->_displayUGUI = object->AddComponent<RawImage>();
        video->PreloadLocalVideoFile("a.mp4", false, true);
        windows.push_back({video, {}});
    }
    void Change(Window& window)
    {
        VideoPlayerController& video = *window.video;
        bool &plays = window.wanted.plays, &isMuted = window.wanted.isMuted;
        switch (Choose(7)) {
            case 0: video.Play(), plays = true; break;
            case 1: video.Play(), video.Play(), plays = true; break;
            case 2: video.Stop(), plays = false; break;
            case 3: video.Pause(), plays = false; break;
            case 4: video.Play(), video.Pause(), video.Resume(), plays = true; break;
            case 5: video.MuteAudio(isMuted = !isMuted); break;
            // The wanted state stays as it is, so the film of a hidden window is expected to go on
            // playing.
            case 6: video.gameObject().SetActive(!video.gameObject().activeSelf()); break;
        }
    }
    static std::pair<int, int> CountPlayingAndHeard(const auto& films, auto stateOf)
    {
        std::pair<int, int> count;
        for (const auto& film : films) {
            const Heard& state = stateOf(film);
            count.first += state.plays;
            // Two playing films of which one is muted give {2, 1}; a muted film that is paused
            // adds to neither.
            count.second += state.plays && !state.isMuted;
        }
        return count;
    }

    std::mt19937 random;
    std::map<const JavaInstance*, Heard> phone;
    std::vector<Window> windows;
};

}

TEST_ALONE(FilmsAtRandom, ThosePlayThatShouldAndNoneWhileThePhoneIsAside)
{
    VideoClip::Add("a.mp4", {.width = 32, .height = 16});
    for (unsigned seed = 1; seed <= 25; ++seed) {
        random.seed(seed);
        DeviceCaps::current().api = Choose(2) ? GraphicsApi::Vulkan : GraphicsApi::OpenGLES3;
        for (int i = 0; i < 3; ++i) Open();
        for (int step = 0; step < 15; ++step) {
            const bool isAside = Choose(4) == 0;
            Application::SetPaused(isAside);
            FrameLoop::Step(FRAME);
            for (int changes = Choose(4); changes > 0; --changes) {
                Change(windows[Choose(3)]);
                if (Choose(2)) FrameLoop::Step(FRAME);
            }
            for (int frame = 0; frame < 3; ++frame) FrameLoop::Step(FRAME);
            const auto wanted = CountPlayingAndHeard(windows, [](const Window& window) { return window.wanted; });
            const auto found = CountPlayingAndHeard(phone, [](const auto& film) { return film.second; });
            ASSERT_EQ(found, isAside ? std::pair(0, 0) : wanted) << "seed " << seed << ", step " << step;
        }
        // The exchange empties the member first, so the next seed again has just the three windows
        // that Choose(3) can name.
        for (const Window& window : std::exchange(windows, {})) DestroyNow(&window.video->gameObject());
        Application::SetPaused(false);
        Play(0.1);
        ASSERT_TRUE(phone.empty()) << seed;
    }
}
