#pragma once

#include "host/device/window_input.h"

namespace host
{

/// The game's screen on a desktop. Its size is the screen's. In full screen a picture of another shape stands in the middle.
class Window
{
public:
    static bool HasScreen();  // to open one on

    Window(const char* title, int width, int height);  // throws `std::runtime_error` when it can't open
    ~Window();
    Window(const Window&) = delete;

    /// Between two frames: hands over what has happened to the window, and what the player has done.
    /// With `seconds` it waits up to so long for something to happen.
    void Poll(float seconds = 0);
    bool isAsleep() const { return asleep; }  // minimised: the game needs no frames

    SDL_Window* handle() const { return window; }

private:
    bool isFullScreen() const;
    void Handle(const SDL_Event& event);
    void HandleOwn(int windowEvent);
    void SetAsleep(bool value);
    void ReportSize() const;
    void FollowGame() const;

    SDL_Window* const window;
    WindowInput input;
    bool asleep = false;
    int screenListener;
};

}
