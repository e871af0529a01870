#pragma once

#include "host/object/object.h"

#include <memory>
#include <string>
#include <string_view>

namespace host
{

class AsyncOperation;
class FilmPictures;
class FilmSound;
class HttpFetch;
struct PixelImage;

/// A video that plays on the host's clock. One from a server begins when it has come as a whole. What is no video shows a test
/// card; its facts come from a table.
class VideoClip : public Shared
{
public:
    struct Info {
        int width = 320, height = 180;
        double length = 10;  // seconds
        double failAt = -1;  // breaks off there
    };
    /// Known by its address or by its file name alone.
    static void Add(std::string_view urlOrFile, const Info& info);
    static void RemoveAll();

    ~VideoClip() override;
    bool Open(std::string_view url);  // false sets `error`, as does an address without a video later
    int width() const, height() const;
    double length() const;  // these are 0 until the second frame after `Open` or its coming, as with a real decoder

    void Play();
    void Pause();
    void Stop();  // to the beginning
    void Seek(double seconds);
    double time() const;
    bool playing() const { return WouldPlay() && !isFetching(); }
    bool error() const;
    void SetSpeed(float speed);
    float speed() const { return speed_; }
    void SetLoop(bool loop);
    bool loop() const { return loop_; }

    double pictureTime() const;  // when what it shows now began
    /// What it shows now, stretched to the size of the target.
    void Draw(PixelImage& target) const;
    /// The same in its own size as brightness and two planes of colour, which have half the size and half the stride.
    void Draw(uint8_t* y, uint8_t* u, uint8_t* v, int stride) const;

    float volume = 1;
    bool mute = false;

    static void Describe(TypeBuilder<VideoClip>& t);

private:
    bool OpenFile(std::string_view name);
    void Fetch();
    void OnFetched(AsyncOperation* operation);
    bool isFetching() const { return download && !film; }
    bool WouldPlay() const;  // as soon as it has come
    void FollowBySound();
    /// The test card at a place from 0, its left, to 1: grey that rises, and a bright bar as long as the time that has passed.
    float Brightness(float across) const;
    bool IsReady() const;
    double Played() const;  // without regard to the end
    void Settle();          // the present becomes the point from which time is counted

    std::string url;
    Held<HttpFetch> download;            // has the file of what a server sends
    std::shared_ptr<FilmPictures> film;  // none for a test card
    std::shared_ptr<FilmSound> sound;
    int soundHook = 0;
    Info info;
    bool isOpen = false, runs = false, loop_ = false, failed = false;
    float speed_ = 1;
    int openedAt = 0;                // frame
    double startedAt = 0, base = 0;  // the clock then, and the clip's time
};

}
