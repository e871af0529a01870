#pragma once

#include "host/films/film_reader.h"

#include <deque>
#include <mutex>
#include <optional>

namespace host
{

/// Shows a film's pictures as time passes. Workers decode them ahead.
class FilmPictures : public std::enable_shared_from_this<FilmPictures>
{
public:
    explicit FilmPictures(const std::string& path);  // throws `std::runtime_error` for what is no video

    int width() const { return film.width(); }
    int height() const { return film.height(); }
    double length() const { return film.length(); }
    bool hasSound() const { return film.hasSound(); }

    /// Goes to the picture that is seen at a time. Where time follows the frames, this waits for it; else the one before stays
    /// until it has been decoded.
    void Show(double seconds);
    double shownTime() const;  // of that picture, -1 before the first

    // As `FilmScaler` does. Nothing happens before the first picture.
    void Draw(PixelImage& target);
    void Draw(uint8_t* y, uint8_t* u, uint8_t* v, int stride);

private:
    struct Picture {
        AvHandle<AVFrame> frame;
        double time;
    };
    void DecodeNext();
    void DecodeAhead();
    bool NeedsMore() const;

    std::mutex decoding;  // for who reads on in the film
    FilmReader film;
    FilmScaler scaler;

    mutable std::mutex lock;       // for all that follows. Who holds both has taken this one last.
    std::deque<Picture> pictures;  // the shown one and those after it
    double wanted = 0;             // the time to show
    std::optional<double> sought;  // the place of a jump until its picture is there
    bool hasEnded = false, isWorking = false;
};

}
