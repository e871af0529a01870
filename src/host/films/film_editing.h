#pragma once

#include <string>
#include <vector>

namespace host
{

/// Makes films of films. All throw `std::runtime_error` when they can't, and leave what stood at the new film's place.
class FilmEditing
{
public:
    static void Trim(const std::string& film, const std::string& output, double from, double to);  // seconds
    /// One after the other, as large as the first, or as the reference if there is one.
    static void Join(const std::vector<std::string>& films, const std::string& output, const std::string& reference = {});

    struct Mix {
        double filmVolume = 0, soundVolume = 1;
        double from = 0, to = 0;  // where the sound is heard, in seconds; 0 for the film's end
        bool loop = false;
    };
    static void AddSound(const std::string& film, const std::string& sound, const std::string& output, const Mix& mix);

    static void SaveCover(const std::string& film, const std::string& image, float scale);  // the first picture, as PNG or JPEG
};

}
