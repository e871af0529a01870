#pragma once

#include "host/films/film_writer.h"
#include "host/render/textures/texture.h"

namespace host
{

/// Films the game: what it shows at the end of each frame, 30 times a second, and the sound that it is given.
class FilmRecorder
{
public:
    using Done = std::function<void(const std::string& error)>;

    ~FilmRecorder();

    void Start(const std::string& path);  // throws `std::runtime_error` when it can't write there
    void Stop(Done done);                 // called once the file is complete; the error is empty when all went well
    bool isRunning() const { return film != nullptr; }

    void AddSound(std::string samples, int rate, int channels);  // 16 bits, interleaved

    /// In place of the screen. Black once it has ended.
    void UseTexture(const Ref<Texture>& texture);
    void UseScreen() { usesTexture = false; }

    bool isPaused = false;

private:
    void AddPicture();
    const Texture* Source() const;

    std::shared_ptr<FilmWriter> film;
    std::function<void()> addLatest;  // a picture that the device may still be bringing
    Ref<Texture> texture;
    bool usesTexture = false;
    int hook = 0;
    int64_t pictures = 0;
    double seconds = 0, lastTime = 0;  // the film's length; the clock at the last frame
};

}
