/*
 * Loads textures in the background and files each by the slot computed from its name, so the order
 * of arrival does not matter. Loader callbacks reach the sequence through a weak pointer. The
 * destructor cancels the recorded tasks and unloads the filled slots.
 */
#include "render/environment/frame_sequence.h"

#include "app/app_facade.h"
#include "core/text.h"
#include "host/render/textures/texture.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"

namespace Draxen
{

FrameSequence::FrameSequence(int slots, SlotOf slotOf) : frames(slots), slotOf(std::move(slotOf)) {}

FrameSequence::~FrameSequence()
{
    if (!AppFacade::resManager) return;
    for (const int64_t task : assetTaskIDs) AppFacade::resManager->CancelAssetAsyncTask(task);
    for (const Ref<Texture>& frame : frames) SharedAssets::Unload(frame);
}

void FrameSequence::Request(std::string_view path)
{
    if (!AppFacade::resManager) return;
    // Needs a sequence owned by a shared_ptr; otherwise, or once it is gone, the arriving asset is
    // unloaded.
    const auto onLoaded = [weak = weak_from_this()](Ref<Object> asset) {
        const auto sequence = weak.lock();
        if (!sequence || !sequence->Store(asset.As<Texture>())) SharedAssets::Unload(asset);
    };
    int64_t task = 0;
    AppFacade::resManager->LoadAssetAsync(path, TypeOf<Texture2D>(), task, onLoaded, Manager::LoadSessionKey::InvalidKey);
    if (task != 0) assetTaskIDs.push_back(task);
}

bool FrameSequence::Store(const Ref<Texture>& texture)
{
    const int slot = texture ? slotOf(texture->name) : -1;
    if (slot < 0 || slot >= size()) return false;
    // A second texture for a slot replaces the first, which is unloaded.
    SharedAssets::Unload(std::exchange(frames[slot], texture));
    onArrived(slot);
    return true;
}

Texture* FrameSequence::operator[](int slot) const
{
    return slot >= 0 && slot < size() ? frames[slot].Get() : nullptr;
}

int FrameSequence::NextLoaded(int slot) const
{
    for (int step = 1; step <= size(); ++step) {
        const int next = (slot + step) % size();
        if (frames[next]) return next;
    }
    return slot;
}

int FrameSequence::FrameNumber(std::string_view name, size_t start)
{
    // "smoke12" from 5 gives 11; no number gives -1. `substr` throws if `start` exceeds the
    // length.
    return std::max(ParseInt(name.substr(start)).value_or(0), 0) - 1;
}

}
