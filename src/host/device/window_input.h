#pragma once

#include "host/maths/values.h"

#include <cstdint>
#include <vector>

struct SDL_Window;
union SDL_Event;

namespace host
{

/// Hands the player's mouse, fingers and keys on a window to `InputDriver`. The mouse's first button is a finger.
class WindowInput
{
public:
    explicit WindowInput(SDL_Window* window) : window(window) {}

    void Handle(const SDL_Event& event);
    void FollowKeyboard() const;  // text is typed while the game shows a keyboard

private:
    void HandleKey(const SDL_Event& event) const;
    void MoveMouse(int x, int y);
    void PressMouse(int button, bool pressed);
    void HandleTouch(const SDL_Event& event);
    Vector2 SizeOfWindow() const;
    Vector2 ToScreen(float x, float y) const;  // from the window's upper left, in parts of its size

    SDL_Window* const window;
    Vector2 mouse;
    bool isMouseDown = false;
    std::vector<int64_t> touches;  // the device's numbers of the fingers, `Lifted` at free places
};

}
