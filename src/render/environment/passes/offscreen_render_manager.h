#pragma once

#include "core/names.h"
#include "host/maths/shapes.h"
#include "host/object/object.h"

#include <array>
#include <vector>

namespace Draxen::CommandBuf
{
class GrabCommandBuffer;
}

namespace Draxen
{

/// The entries of one renderer count as the same.
struct RendererWithOrder : Shared {
    Ref<Renderer> renderer;
    int renderQueue = 0;
    float distance = -1;  // from the camera

    /// The lower queue first, and within a queue from far to near.
    bool IsDrawnBefore(const RendererWithOrder& other) const
    {
        return renderQueue != other.renderQueue ? renderQueue < other.renderQueue : distance > other.distance;
    }
};

/// Takes the registered renderers that the camera sees out of its normal pass, and lists them for the grab command buffers,
/// which draw them right after the sky or off screen. The weather ticks it.
class OffscreenRenderManager
{
public:
    /// A visible off-screen renderer from `INTENDED` on makes the pass necessary; lower ones only join in.
    enum OffscreenRenderQueue : int { UNINTENDED = 0, INTENDED = 10 };

    using RendererList = std::vector<Held<RendererWithOrder>>;

    bool specialGPUDrawUnrendered = true;  // this frame's simulations are not yet in a grab command buffer
    RendererList activePreOffscreenRendererList, activeOffscreenRendererList;  // in drawing order

    static OffscreenRenderManager& GetInstance();

    // Cameras draw a renderer again when it is unregistered.
    void RegisterOffscreenRenderer(const Held<RendererWithOrder>& rwo) { Add(offscreen, rwo); }
    void RegisterPreOffscreenRenderer(const Held<RendererWithOrder>& rwo) { isActiveRendererSetDirty |= Add(preOffscreen, rwo); }
    void UnregisterOffscreenRenderer(const Held<RendererWithOrder>& rwo) { Remove(offscreen, *rwo); }
    void UnregisterPreOffscreenRenderer(const Held<RendererWithOrder>& rwo) { Remove(preOffscreen, *rwo); }

    void RegisterGrabCB(CommandBuf::GrabCommandBuffer* grab);
    void UnRegisterGrabCB(CommandBuf::GrabCommandBuffer* grab);
    bool CheckGrabCBRegistered(CommandBuf::GrabCommandBuffer* grab) const;
    void ClearAllGrabCBs() { allGrabCBs.clear(); }
    void setAllGrabCommandBufferDirty();

    void SetRayMarchingCloudEnable(bool enable);
    bool CheckOffscreenNecessity() const;

    void CommonUpdate();
    void OnSceneUnLoaded();  // forgets the renderers that went with it
    void Destroy();

private:
    struct Entry {
        Held<RendererWithOrder> rwo;
        bool isActive = false;  // a pass draws it

        void GiveBack();
    };
    using Entries = std::vector<Entry>;

    static bool Add(Entries& entries, const Held<RendererWithOrder>& rwo);
    void Remove(Entries& entries, const RendererWithOrder& rwo);
    void UpdateActiveness(Entries& entries, LayerMask layers, bool givesBackUnseen);
    static void ListActive(const Entries& entries, RendererList& list);
    void GiveAllBack();

    Entries offscreen, preOffscreen;
    std::vector<Ref<CommandBuf::GrabCommandBuffer>> allGrabCBs;
    std::array<Plane, 6> frustum;
    bool isRayMarchingCloudEnabled = false;
    bool isActiveRendererSetDirty = true;  // also after the clouds were switched
};

}
