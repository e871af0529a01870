#pragma once

#include "host/ui/events/pointer_event.h"
#include "host/ui/ui_component.h"

namespace host
{

/// Lets the canvas on its object receive pointers. A nested canvas needs one of its own.
class Raycaster : public UiComponent
{
public:
    bool ignoreReversedGraphics = true;  // those that show their back

    /// All that lies under the pointer, the front first.
    static void RaycastAll(const PointerEvent& event, std::vector<PointerHit>& hits);

    static void Describe(TypeBuilder<Raycaster>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void AddHits(const PointerEvent& event, std::vector<PointerHit>& hits);
    static bool IsInFront(const PointerHit& a, const PointerHit& b);

    inline static std::vector<Raycaster*> all;
};

}
