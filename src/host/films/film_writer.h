#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>

namespace host
{

class FilmEncoder;
struct PixelImage;

/// Encodes a film on the workers' threads: the frame only hands over its pictures and sound.
class FilmWriter : public std::enable_shared_from_this<FilmWriter>
{
public:
    FilmWriter(const std::string& path, int width, int height);  // throws `std::runtime_error` when it can't write there
    ~FilmWriter();

    void AddPicture(PixelImage picture, double seconds);
    void AddSound(std::string samples, int rate, int channels);  // 16 bits, interleaved
    /// `done` is called on the main thread; no error is an empty one. After an error no file is left.
    void Finish(std::function<void(const std::string& error)> done);

private:
    using Step = std::function<void(FilmEncoder&)>;
    void Add(Step step);
    void Work();

    const std::string path;
    std::unique_ptr<FilmEncoder> encoder;  // only for the thread that works
    std::mutex lock;
    std::condition_variable changed;
    std::deque<Step> steps;
    bool isWorking = false;
    std::string failure;
};

}
