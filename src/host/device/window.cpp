/*
 * Opens an SDL window and keeps it and `ScreenInfo` in step in both directions. Changes by the
 * user arrive in `Poll`, pass through `Handle` and end in `ReportSize`; changes by the game arrive
 * through the listener on `ScreenInfo::changed` and end in `FollowGame`. Focus and minimizing are
 * passed on to `Application`, other input to `input`.
 */
#include "host/device/window.h"

#include "host/device/screen_info.h"
#include "host/scene/application.h"

#include <dlfcn.h>
#include <SDL2/SDL.h>
#include <algorithm>
#include <cstdlib>
#include <stdexcept>
#include <string>

namespace host
{

/// SDL takes a driver without a screen where it finds no other, unless it is told to.
static bool IsSeen()
{
    // Needs the video subsystem to be running, since SDL returns null for the driver before that.
    // A driver named by the hint is accepted even if it shows nothing.
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    return SDL_GetHint(SDL_HINT_VIDEODRIVER) || (driver != "offscreen" && driver != "dummy");
}

/// X ends the program when a window can't have OpenGL. After this SDL tells of it, as of all that fails.
static void SurviveErrorsOfX()
{
    using Handler = int (*)(void* display, void* event);
    // RTLD_NOLOAD finds the library only if it is already loaded, so this comes after SDL has
    // started its driver and before the window is made. `dlclose` gives back just this reference;
    // the handler stays set.
    void* const library = dlopen("libX11.so.6", RTLD_NOW | RTLD_NOLOAD);  // none on other systems
    if (!library) return;
    const auto set = reinterpret_cast<Handler (*)(Handler)>(dlsym(library, "XSetErrorHandler"));
    if (set) set([](void*, void*) { return 0; });
    dlclose(library);
}

static SDL_Window* Open(const char* title, int width, int height)
{
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // a finger is no mouse as well
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    SDL_Window* window = nullptr;
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) {
        if (!IsSeen()) throw std::runtime_error("can't open a window: there is no screen");
        SurviveErrorsOfX();
        SDL_Rect room;
        uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE;
        if (SDL_GetDisplayUsableBounds(0, &room) == 0) {
            constexpr int Frame = 40;  // for its title bar
            // Compared before the size is cut. In a room of 1920 x 1040, a wish for 1920 x 1080
            // opens maximized, with 1880 x 1000 as its ordinary size; 1280 x 720 stays an ordinary
            // window.
            if (width >= room.w && height >= room.h) flags |= SDL_WINDOW_MAXIMIZED;
            width = std::min(width, room.w - Frame), height = std::min(height, room.h - Frame);
        }
        constexpr int Anywhere = SDL_WINDOWPOS_UNDEFINED;
        window = SDL_CreateWindow(title, Anywhere, Anywhere, width, height, flags);
    }
    if (!window) throw std::runtime_error(std::string("can't open a window: ") + SDL_GetError());
    constexpr int LeastWidth = 320, LeastHeight = 240;
    SDL_SetWindowMinimumSize(window, LeastWidth, LeastHeight);
    return window;
}

bool Window::HasScreen()
{
    const auto names = [](const char* variable) {
        const char* const screen = std::getenv(variable);
        // A variable that is set but empty counts as no screen. Nothing is opened to find out.
        return screen && *screen;
    };
    return names("DISPLAY") || names("WAYLAND_DISPLAY");
}

Window::Window(const char* title, int width, int height) : window(Open(title, width, height)), input(window)
{
    SDL_DisplayMode desktop{};
    if (SDL_GetDesktopDisplayMode(SDL_GetWindowDisplayIndex(window), &desktop) == 0) {
        ScreenInfo::resolutions = {{desktop.w, desktop.h}};
        // SDL gives 0 for a rate it doesn't know; the earlier value then stays.
        if (desktop.refresh_rate > 0) ScreenInfo::refreshRate = desktop.refresh_rate;
    }
    // The window may have got another size than was asked for, so the real one is read back.
    SDL_GetWindowSize(window, &ScreenInfo::width, &ScreenInfo::height);
    ScreenInfo::isFullScreen = false;
    ScreenInfo::changed.Raise();
    // Added after `Raise`, so that the window doesn't answer its own first report.
    screenListener = ScreenInfo::changed.Add([this] { FollowGame(); });
}

Window::~Window()
{
    // Goes first, because the listener uses the window.
    ScreenInfo::changed.Remove(screenListener);
    SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::Poll(float seconds)
{
    SDL_Event event;
    // Waits for the first event only, 250 ms at most for 0.25 seconds; the loop below then takes
    // what else is queued without waiting.
    if (seconds > 0 && SDL_WaitEventTimeout(&event, static_cast<int>(seconds * 1000))) Handle(event);
    while (SDL_PollEvent(&event)) Handle(event);
    input.FollowKeyboard();
}

void Window::Handle(const SDL_Event& event)
{
    if (event.type == SDL_QUIT) Application::Quit(), asleep = false;
    if (event.type == SDL_WINDOWEVENT) HandleOwn(event.window.event);
    // F11 or Alt with Enter. Repeats are left out, or a held key would switch back and forth. This
    // press doesn't reach `input`, but the release does.
    const bool isSwitch =
        event.type == SDL_KEYDOWN && !event.key.repeat &&
        (event.key.keysym.sym == SDLK_F11 || (event.key.keysym.sym == SDLK_RETURN && event.key.keysym.mod & KMOD_ALT));
    if (isSwitch)
        SDL_SetWindowFullscreen(window, isFullScreen() ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
    else
        input.Handle(event);
}

void Window::HandleOwn(int windowEvent)
{
    switch (windowEvent) {
        case SDL_WINDOWEVENT_SIZE_CHANGED: ReportSize(); break;
        case SDL_WINDOWEVENT_FOCUS_GAINED: Application::SetFocused(true); break;
        case SDL_WINDOWEVENT_FOCUS_LOST: Application::SetFocused(false); break;
        case SDL_WINDOWEVENT_MINIMIZED: SetAsleep(true); break;
        // A minimized window may come back maximized, so both events wake it.
        case SDL_WINDOWEVENT_MAXIMIZED:
        case SDL_WINDOWEVENT_RESTORED: SetAsleep(false); break;
        default: break;
    }
}

void Window::SetAsleep(bool value)
{
    // Several events can report the same state, as when a window is maximized while awake. Only a
    // real change reaches `Application`.
    if (std::exchange(asleep, value) != value) Application::SetPaused(value);
}

// ---- size

bool Window::isFullScreen() const
{
    return SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN;
}

void Window::ReportSize() const
{
    int width = 0, height = 0;
    SDL_GetWindowSize(window, &width, &height);
    ScreenInfo::SetResolution(width, height, isFullScreen());
}

/// The game may choose another size itself, turn the screen, or leave the full screen.
void Window::FollowGame() const
{
    if (ScreenInfo::isFullScreen != isFullScreen())
        SDL_SetWindowFullscreen(window, ScreenInfo::isFullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    // The full screen has the size of the desktop, so the game's size is applied only outside it,
    // after the switch above.
    if (!ScreenInfo::isFullScreen) SDL_SetWindowSize(window, ScreenInfo::width, ScreenInfo::height);
}

}
