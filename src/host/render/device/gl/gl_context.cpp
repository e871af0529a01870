#include "host/render/device/gl/gl_context.h"

#include "host/device/log.h"

#include <epoxy/gl.h>
#include <malloc.h>
#include <SDL2/SDL.h>
#include <mutex>
#include <set>
#include <stdexcept>
#include <string>

namespace host
{

static void Check(bool succeeded, const char* what)
{
    if (!succeeded) throw std::runtime_error(std::string("can't ") + what + ": " + SDL_GetError());
}

void GlContext::AskForVersion()
{
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_RESET_NOTIFICATION, SDL_GL_CONTEXT_RESET_LOSE_CONTEXT);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);  // the device's own textures have the depth
}

/// Mesa's drivers that draw by the processor.
static bool DrawsBySoftware()
{
    const std::string name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return name.starts_with("llvmpipe") || name.starts_with("softpipe");
}

/// These drivers take megabytes for each frame's vertices and give them back. Unless they are kept for the next frame, fetching
/// them from the system anew takes more time than the vertices.
static void KeepFreedMemory()
{
    mallopt(M_TRIM_THRESHOLD, 64 << 20);
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TOP_PAD, 16 << 20);
}

GlContext::GlContext() : isOwnWindow(true)
{
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    Check(SDL_InitSubSystem(SDL_INIT_VIDEO) == 0, "draw without a screen");
    AskForVersion();
    window = SDL_CreateWindow("", 0, 0, 16, 16, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
    Check(window, "draw without a screen");
    Begin();
}

GlContext::GlContext(SDL_Window& window) : window(&window)
{
    Begin();
    constexpr int WhenReady = -1, WithTheScreen = 1;  // the former shows a late picture at once
    if (SDL_GL_SetSwapInterval(WhenReady) != 0) SDL_GL_SetSwapInterval(WithTheScreen);
}

/// It may be wrong again in every frame.
static void LogOnce(const char* message)
{
    static std::mutex lock;
    static std::set<std::string> known;
    const std::lock_guard guard(lock);
    if (known.insert(message).second) Log::Write(LogType::Error, std::string("OpenGL: ") + message);
}

/// The driver calls it from any thread.
static void APIENTRY LogError(GLenum source, GLenum type, GLuint, GLenum, GLsizei, const GLchar* message, const void*)
{
    if (source == GL_DEBUG_SOURCE_API && type == GL_DEBUG_TYPE_ERROR) LogOnce(message);  // `GlPrograms` tells of its texts
}

void GlContext::Begin()
{
    static uint32_t last = 0;
    context = SDL_GL_CreateContext(window);
    Check(context, "draw with OpenGL 3.3");
    livingNumber = ++last;
    isSoftware_ = DrawsBySoftware();
    if (isSoftware_) KeepFreedMemory();
    if (!epoxy_has_gl_extension("GL_KHR_debug")) return;
    glEnable(GL_DEBUG_OUTPUT);
    glDebugMessageCallback(&LogError, nullptr);
}

GlContext::~GlContext()
{
    livingNumber = 0;
    SDL_GL_DeleteContext(context);
    if (!isOwnWindow) return;
    SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void GlContext::SwapBuffers()
{
    SDL_GL_SwapWindow(window);
    static const bool tellsOfResets = epoxy_has_gl_extension("GL_ARB_robustness");
    if (tellsOfResets && glGetGraphicsResetStatusARB() != GL_NO_ERROR)
        LogOnce("the graphics card was reset, so nothing is drawn until the game is started again");
}

void GlContext::GetSize(int& width, int& height) const
{
    SDL_GL_GetDrawableSize(window, &width, &height);
}

}
