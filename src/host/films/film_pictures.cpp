#include "host/films/film_pictures.h"

#include "host/jobs/workers.h"
#include "host/scene/time.h"

#include <algorithm>

namespace host
{

FilmPictures::FilmPictures(const std::string& path) : film(path, FilmReader::Pictures)
{
    scaler.quarterTurns = film.quarterTurns();
}

void FilmPictures::Show(double seconds)
{
    constexpr double MostSkipped = 3;
    std::unique_lock guard(lock);
    const bool isBefore = seconds < wanted && (pictures.empty() || seconds < pictures.front().time);
    if (isBefore || seconds > wanted + MostSkipped) {
        guard.unlock();
        Seek(seconds);
        guard.lock();
    }
    wanted = seconds;
    while (TimeSource::followsFrames() && !hasEnded && (pictures.empty() || pictures.back().time <= seconds)) {
        guard.unlock();
        DecodeNext();
        guard.lock();
    }
    while (pictures.size() > 1 && pictures[1].time <= seconds) pictures.pop_front();
    if (NeedsMore() && !std::exchange(isWorking, true)) Workers::Run([self = shared_from_this()] { self->DecodeAhead(); });
}

void FilmPictures::Seek(double seconds)
{
    const std::lock_guard turn(decoding);
    film.Seek(seconds);
    const std::lock_guard guard(lock);
    pictures.clear();
    wanted = seconds;
    hasEnded = false;
}

void FilmPictures::DecodeNext()
{
    const std::lock_guard turn(decoding);
    const bool isOver = film.Next() == FilmReader::Part::End;
    const std::lock_guard guard(lock);
    hasEnded = isOver;
    if (isOver) return;
    const double time = pictures.empty() ? film.time() : std::max(film.time(), pictures.back().time);
    if (time <= wanted) pictures.clear();  // it takes their place
    pictures.push_back({film.TakePicture(), time});
}

void FilmPictures::DecodeAhead()
{
    std::unique_lock guard(lock);
    while (NeedsMore()) {
        guard.unlock();
        DecodeNext();
        guard.lock();
    }
    isWorking = false;
}

bool FilmPictures::NeedsMore() const
{
    constexpr size_t MostPictures = 6;  // each takes megabytes
    return !hasEnded && pictures.size() < MostPictures;
}

double FilmPictures::shownTime() const
{
    const std::lock_guard guard(lock);
    return pictures.empty() ? -1 : pictures.front().time;
}

void FilmPictures::Draw(PixelImage& target)
{
    const std::lock_guard guard(lock);
    if (!pictures.empty()) scaler.Draw(*pictures.front().frame, target);
}

void FilmPictures::Draw(uint8_t* y, uint8_t* u, uint8_t* v, int stride)
{
    const std::lock_guard guard(lock);
    if (!pictures.empty()) scaler.Draw(*pictures.front().frame, width(), height(), y, u, v, stride);
}

}
