#pragma once

#include "host/films/film_reader.h"
#include "host/sound/sound_stream.h"

namespace host
{

/// Plays the sound of a video file in time with its pictures.
class FilmSound
{
public:
    explicit FilmSound(const std::string& path) : film(path, FilmReader::Sound) {}

    /// Called in every frame with what the pictures do. A speed of 0 is a pause.
    void Follow(double time, float speed, float volume);

private:
    void Restart(double time);
    bool AddNext();

    FilmReader film;
    SoundStream stream;
    double end = -1;  // how far the stream has got, in the film's seconds
    bool isAligned = false, hasEnded = false;
};

}
