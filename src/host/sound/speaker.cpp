/*
 * Has SDL pull interleaved stereo floats from a plain function for as long as the object lives. A
 * successful Open keeps one hold on SDL's audio subsystem, which the destructor gives back after
 * closing the device; an Open that finds no device gives it back at once.
 */
#include "host/sound/speaker.h"

#include <dlfcn.h>
#include <SDL2/SDL.h>
#include <bit>

namespace host
{

static void Ignore(const char*, int, const char*, int, const char*, ...) {}

/// On a machine without sound ALSA fills the terminal with errors.
static void SilenceAlsa()
{
    void* const library = dlopen("libasound.so.2", RTLD_NOW);  // stays open for SDL; none on other systems
    void* const set = library ? dlsym(library, "snd_lib_error_set_handler") : nullptr;
    if (set) reinterpret_cast<int (*)(decltype(&Ignore))>(set)(&Ignore);
}

std::unique_ptr<Speaker> Speaker::Open(int rate, Source source)
{
    constexpr int Channels = 2, BlocksPerSecond = 40;  // short enough for drums, long enough for a busy machine
    SilenceAlsa();
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return nullptr;
    SDL_AudioSpec wanted{};
    wanted.freq = rate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = Channels;
    // SDL is given a power of two, so the block is rounded down: at 48000 Hz, 1200 frames become
    // 1024, about 21 ms.
    wanted.samples = static_cast<uint16_t>(std::bit_floor(static_cast<unsigned>(rate / BlocksPerSecond)));
    wanted.userdata = reinterpret_cast<void*>(source);
    wanted.callback = [](void* source, uint8_t* bytes, int size) {
        const int frames = size / static_cast<int>(sizeof(float) * Channels);
        reinterpret_cast<Source>(source)(reinterpret_cast<float*>(bytes), frames);
    };
    // No changes to the format are allowed, so SDL converts for the hardware and the callback can
    // count on float stereo.
    const SDL_AudioDeviceID device = SDL_OpenAudioDevice(nullptr, false, &wanted, nullptr, 0);
    if (device == 0) {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return nullptr;
    }
    // A device opens paused; the callback starts here.
    SDL_PauseAudioDevice(device, false);
    return std::unique_ptr<Speaker>(new Speaker(device));
}

Speaker::~Speaker()
{
    SDL_CloseAudioDevice(device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

}
