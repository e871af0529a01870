#include "host/render/textures/decoded_ahead.h"

#include "host/jobs/workers.h"
#include "host/render/device/render_device.h"

#include <mutex>

namespace host
{

namespace
{

std::span<const std::byte> BytesOf(const Blob& blob)
{
    return std::as_bytes(std::span(blob.bytes));
}

class Decoding
{
public:
    Decoding(const Blob& file, DecodedAhead::Decoder decode) : file(file), decode(std::move(decode)) {}

    DecodedImage& Finish()
    {
        std::call_once(isDone, [this] { picture = decode(BytesOf(file)); });
        return picture;
    }

private:
    const Blob file;
    const DecodedAhead::Decoder decode;
    std::once_flag isDone;
    DecodedImage picture;
};

/// Keeps a blob's decoding, by which it is also found: the owner of a blob may be anything.
struct Keeper {
    std::shared_ptr<Decoding> decoding;
    void operator()(const void*) { decoding = nullptr; }
};

}

Blob DecodedAhead::Begin(const Blob& file, Decoder decode)
{
    const auto decoding = std::make_shared<Decoding>(file, std::move(decode));
    if (RenderDevice::current().showsPictures()) {
        Workers::Run([kept = std::weak_ptr(decoding)] {
            if (const auto wanted = kept.lock()) wanted->Finish();
        });
    }
    return {std::shared_ptr<const void>(decoding.get(), Keeper{decoding}), file.bytes};
}

DecodedImage DecodedAhead::Take(const Blob& file)
{
    const Keeper* const keeper = std::get_deleter<Keeper>(file.file);
    return keeper ? std::move(keeper->decoding->Finish()) : ImageCodec::Decode(BytesOf(file));
}

}
