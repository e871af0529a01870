/*
 * Keeps a short queue of decoded pictures whose front is the one to be seen. Show sets the wanted
 * time, drops what has passed and starts a worker when the queue runs low. The worker reads on
 * through DecodeNext, as does Show itself when time follows the frames, and drawing only looks at
 * the front. One lock covers the film, the other the queue and flags; the latter is let go during
 * the slow reading, so drawing needn't wait for a decoder.
 */
#include "host/films/film_pictures.h"

#include "host/device/log.h"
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
    // A small step back within the shown picture needs no jump: with the front at 2.0 and 2.03
    // wanted before, 2.01 only changes the wanted time, unless a jump is already under way.
    const bool isBefore = seconds < wanted && (sought || pictures.empty() || seconds < pictures.front().time);
    if (isBefore || seconds > wanted + MostSkipped) sought = seconds;
    wanted = seconds;
    const auto isMissing = [&] { return !hasEnded && (pictures.empty() || pictures.back().time <= seconds); };
    while (TimeSource::followsFrames() && (sought || isMissing())) {
        guard.unlock();
        DecodeNext();
        guard.lock();
    }
    while (pictures.size() > 1 && pictures[1].time <= seconds) pictures.pop_front();
    if (NeedsMore() && !std::exchange(isWorking, true)) Workers::Run([self = shared_from_this()] { self->DecodeAhead(); });
}

/// After a jump, the pictures on the way to the wanted one are passed over. Where the next jump comes first, the last of them
/// is shown meanwhile.
void FilmPictures::DecodeNext()
{
    const std::lock_guard turn(decoding);
    std::unique_lock guard(lock);
    const std::optional<double> place = sought;
    double time = place || pictures.empty() ? 0 : pictures.back().time;
    std::deque<Picture> found;
    if (place) {
        guard.unlock();
        Log::Guard([&] { film.Seek(*place); });
        guard.lock();
    }
    do {
        guard.unlock();
        const bool isOver = film.Next() == FilmReader::Part::End;
        guard.lock();
        hasEnded = isOver;
        if (isOver) break;
        time = std::max(film.time(), time);
        if (time <= wanted) found.clear();
        found.push_back({film.TakePicture(), time});
    } while (place && place == sought && time <= *place && !Workers::isClosing());
    if (!found.empty() && (place || time <= wanted)) pictures.clear();  // they take their place
    std::ranges::move(found, std::back_inserter(pictures));
    // Show may have set another place while the lock was open. That one has to stay for the next
    // call.
    if (place == sought) sought.reset();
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
    constexpr size_t MostPictures = 6, MostBytes = 160 << 20;
    size_t bytes = 0;
    for (const Picture& picture : pictures) bytes += FilmScaler::SizeOf(*picture.frame);
    // Two pictures are wanted whatever their size, since Show needs the second to know when the
    // first is over. Beyond that the bytes count: at 53,084,160 each (8192 x 4320, 1.5 bytes a
    // pixel) three are still below 167,772,160, so a fourth is decoded and then it stops.
    return sought || (!hasEnded && (pictures.size() < 2 || (pictures.size() < MostPictures && bytes < MostBytes)));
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
