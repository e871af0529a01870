/*
 * Decodes pictures on workers and hands them over when asked. Begin wraps a blob in a Decoding and
 * queues it; Decode runs on a worker, enters the result in `latest` and drops the oldest pictures
 * beyond MostBytes. Take finds the Decoding again through the blob's deleter, Keeper. The queue
 * holds weak references only, so a blob that nobody keeps is not decoded.
 */
#include "host/render/textures/decoded_ahead.h"

#include "host/jobs/workers.h"
#include "host/render/device/render_device.h"

#include <mutex>

namespace host
{

namespace
{

class Decoding
{
public:
    Decoding(const Blob& file, DecodedAhead::Decoder decode) : file(file), decode(std::move(decode)) {}

    void Begin()
    {
        const std::unique_lock guard(lock, std::try_to_lock);
        if (guard) picture = decode(file.AsBytes());  // else somebody takes it already
    }

    DecodedImage Take()
    {
        const std::lock_guard guard(lock);
        // Moving leaves the picture empty, so a second Take decodes again, as it does after Fit
        // has dropped the picture.
        return picture.pixels.empty() ? decode(file.AsBytes()) : std::move(picture);
    }

    /// Keeps the picture only if there is room for it.
    bool Fit(size_t& room)
    {
        const std::lock_guard guard(lock);
        if (picture.pixels.size() > room) picture = {};
        room -= picture.pixels.size();
        return !picture.pixels.empty();
    }

private:
    const Blob file;
    const DecodedAhead::Decoder decode;
    std::mutex lock;
    DecodedImage picture;
};

std::mutex latestLock;
std::vector<std::weak_ptr<Decoding>> latest;  // those with a picture, the last one first

void Decode(const std::weak_ptr<Decoding>& wanted)
{
    const auto decoding = wanted.lock();
    if (!decoding) return;
    decoding->Begin();
    const std::lock_guard guard(latestLock);
    latest.insert(latest.begin(), wanted);
    size_t room = DecodedAhead::MostBytes;
    // The newest take their room first: two pictures of 4096 x 4096 x 4 bytes fill the 128 MiB,
    // and older ones go.
    std::erase_if(latest, [&](const auto& kept) {
        const auto other = kept.lock();
        return !other || !other->Fit(room);
    });
}

/// Keeps a blob's decoding, by which it is also found: the owner of a blob may be anything.
struct Keeper {
    std::shared_ptr<Decoding> decoding;
    // A deleter lasts while weak references to its blob remain; clearing it frees the picture with
    // the last owner.
    void operator()(const void*) { decoding = nullptr; }
};

}

Blob DecodedAhead::Begin(const Blob& file, Decoder decode)
{
    const auto decoding = std::make_shared<Decoding>(file, std::move(decode));
    if (RenderDevice::current().showsPictures()) Workers::RunAhead([wanted = std::weak_ptr(decoding)] { Decode(wanted); });
    return {std::shared_ptr<const void>(decoding.get(), Keeper{decoding}), file.bytes};
}

DecodedImage DecodedAhead::Take(const Blob& file)
{
    const Keeper* const keeper = std::get_deleter<Keeper>(file.file);
    return keeper ? keeper->decoding->Take() : ImageCodec::Decode(file.AsBytes());
}

}
