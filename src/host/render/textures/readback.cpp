/*
 * Copies pixels or buffer bytes at the moment of the request and hands them to a callback later.
 * Each request adds one entry to a shared list, even with nothing to read, so the callback still
 * comes, with hasError set. Pump takes the whole list and runs the callbacks in the order of the
 * requests.
 */
#include "host/render/textures/readback.h"

#include "host/device/log.h"
#include "host/render/device/render_device.h"
#include "host/render/materials/compute_buffer.h"

#include <vector>

namespace host
{

namespace
{

struct Pending {
    Readback result;
    std::vector<std::byte> data;
    Readback::Done done;
};

std::vector<Pending>& Requests()
{
    // Never freed, so the list can still be used while static objects are destroyed.
    static std::vector<Pending>& requests = *new std::vector<Pending>;
    return requests;
}

}

void Readback::Request(const Texture* texture, int tag, Done done)
{
    const PixelImage* pixels = texture ? texture->Pixels() : nullptr;
    // A texture that gives no pixels is read as RGBA32.
    Request(texture, pixels ? pixels->format : TextureFormat::RGBA32, tag, std::move(done));
}

void Readback::Request(const Texture* texture, TextureFormat format, int tag, Done done)
{
    Pending pending{{.tag = tag, .format = format}, {}, std::move(done)};
    if (texture) {
        PixelImage image(format, texture->width(), texture->height());
        const Rect whole{0, 0, static_cast<float>(image.width), static_cast<float>(image.height)};
        pending.result.width = image.width, pending.result.height = image.height;
        pending.result.hasError = !RenderDevice::current().Read(*texture, whole, image);
        pending.data = std::move(image.bytes);
    } else {
        pending.result.hasError = true;
    }
    Requests().push_back(std::move(pending));
}

void Readback::Request(const ComputeBuffer* buffer, int tag, Done done)
{
    Pending pending{{.hasError = !buffer, .tag = tag}, {}, std::move(done)};
    if (buffer) pending.data.assign(buffer->bytes().begin(), buffer->bytes().end());
    Requests().push_back(std::move(pending));
}

void Readback::Pump()
{
    if (Requests().empty()) return;
    std::vector<Pending> due;
    // Adding to the list during the loop could move its entries, so new requests go to the emptied
    // one and wait for the next call.
    due.swap(Requests());  // callbacks may ask for more
    for (Pending& pending : due) {
        pending.result.data = pending.data;
        Log::Guard([&] { pending.done(pending.result); });
    }
}

}
