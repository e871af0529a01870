#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/object/object.h"

#include <memory>
#include <string_view>
#include <vector>

namespace Draxen
{

/// Numbered textures that load in the background, each into the slot that its name tells. A texture may arrive while it is
/// being requested, or never. Dropping the sequence cancels what is pending and releases the rest.
class FrameSequence : public std::enable_shared_from_this<FrameSequence>
{
public:
    using SlotOf = Callback<int(std::string_view textureName)>;  // a texture without a valid slot is released

    static constexpr int MaxFrames = 4096;  // more is a fault of the content

    Callback<void(int slot)> onArrived;

    FrameSequence(int slots, SlotOf slotOf);
    FrameSequence(const FrameSequence&) = delete;
    ~FrameSequence();

    void Request(std::string_view path);

    int size() const { return static_cast<int>(frames.size()); }
    Texture* operator[](int slot) const;  // null until it has arrived
    int NextLoaded(int slot) const;       // wraps around; `slot` itself when there is no other

    /// The frame that a name ends in, from `start` on. Names count from 1, frames from 0. Negative for no such number.
    static int FrameNumber(std::string_view name, size_t start);

private:
    bool Store(const Ref<Texture>& texture);

    std::vector<Ref<Texture>> frames;
    std::vector<int64_t> assetTaskIDs;
    SlotOf slotOf;
};

}
