#pragma once

#include <cstdint>

struct SDL_Window;

namespace host
{

/// Where OpenGL draws: a window, or nothing that anybody sees. One at a time.
class GlContext
{
public:
    GlContext();                             // without a window, also on a machine without screen and graphics card
    explicit GlContext(SDL_Window& window);  // made with SDL_WINDOW_OPENGL; it must outlive this
    ~GlContext();
    GlContext(const GlContext&) = delete;

    /// What must be asked for before the window is made.
    static void AskForVersion();

    bool hasWindow() const { return !isOwnWindow; }
    void SwapBuffers();
    /// The pixels of the window, which may differ from its size in the units of the system.
    void GetSize(int& width, int& height) const;

    /// The number of the living context, 0 without one. What an earlier one has made is gone.
    static uint32_t living() { return livingNumber; }
    static bool isSoftware() { return isSoftware_; }  // the processor draws: there is no graphics card

private:
    void Begin();

    SDL_Window* window = nullptr;
    void* context = nullptr;
    bool isOwnWindow = false;
    inline static uint32_t livingNumber = 0;
    inline static bool isSoftware_ = false;
};

}
