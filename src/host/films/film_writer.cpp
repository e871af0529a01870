/*
 * Queues every call as a step and runs the steps in order on a worker. At most one worker is
 * active at a time, so the encoder needs no lock of its own; the lock guards the queue, the flag
 * and the failure. An error in a step is kept until Finish reports it.
 */
#include "host/films/film_writer.h"

#include "host/device/log.h"
#include "host/films/film_encoder.h"
#include "host/jobs/main_thread.h"
#include "host/jobs/workers.h"
#include "host/render/textures/pixel_image.h"

#include <cstring>
#include <filesystem>

namespace host
{

FilmWriter::FilmWriter(const std::string& path, int width, int height)
    : path(path), encoder(std::make_unique<FilmEncoder>(path, width, height))
{}

// Stands here because destroying the encoder needs its full type, which the header only declares.
FilmWriter::~FilmWriter() = default;

void FilmWriter::AddPicture(PixelImage picture, double seconds)
{
    Add([picture = std::move(picture), seconds](FilmEncoder& film) { film.AddPicture(picture, seconds); });
}

void FilmWriter::AddSound(std::string bytes, int rate, int channels)
{
    Add([bytes = std::move(bytes), rate, channels](FilmEncoder& film) {
        std::vector<int16_t> samples(bytes.size() / sizeof(int16_t));
        // An odd last byte is dropped: 5 bytes make 2 samples.
        if (!samples.empty()) std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(int16_t));
        film.AddSound(samples, rate, channels);
    });
}

void FilmWriter::Finish(std::function<void(const std::string& error)> done)
{
    Add([](FilmEncoder& film) { film.Finish(); });
    // A step of its own, so it also runs when completing the film has thrown.
    Add([this, done = std::move(done)](FilmEncoder&) {
        const std::lock_guard guard(lock);
        if (!failure.empty()) {
            Log::Write(LogType::Error, "can't film: " + failure);
            std::error_code error;
            std::filesystem::remove(path, error);
        }
        MainThread::Post([done, error = failure] { done(error); });
    });
}

void FilmWriter::Add(Step step)
{
    constexpr size_t MostWaiting = 30;  // pictures take megabytes
    std::unique_lock guard(lock);
    // Holds the caller up while 30 steps wait, until the worker takes one.
    changed.wait(guard, [this] { return steps.size() < MostWaiting; });
    steps.push_back(std::move(step));
    if (!std::exchange(isWorking, true)) Workers::Run([self = shared_from_this()] { self->Work(); });
}

void FilmWriter::Work()
{
    std::unique_lock guard(lock);
    while (!steps.empty()) {
        const Step step = std::move(steps.front());
        steps.pop_front();
        guard.unlock();
        changed.notify_one();
        std::string reason;
        try {
            step(*encoder);
        } catch (const std::exception& e) {
            reason = e.what();
        }
        guard.lock();
        // Only the first error is kept, as later ones may just follow from it.
        if (failure.empty()) failure = std::move(reason);
    }
    // Still under the lock that saw the queue empty. Otherwise a step added in between would find
    // a worker marked as busy and never run.
    isWorking = false;
}

}
