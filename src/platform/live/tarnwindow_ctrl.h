#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/scene/component.h"
#include "host/ui/events/event_handlers.h"

#include <optional>

namespace Live::UGUI
{

/// Lets the player drag the video's window while it is small.
class TarnwindowCtrl : public Component, public IBeginDrag, public IDrag
{
public:
    Ref<GameObject> TarnPlayerWidow;

    void SetSizeState(bool isNormal);
    void OnBeginDrag(PointerEvent& event) override { lastPos = DraggedPoint(event); }
    void OnDrag(PointerEvent& event) override;

    static void Describe(TypeBuilder<TarnwindowCtrl>& t);

private:
    std::optional<Vector3> DraggedPoint(const PointerEvent& event) const;

    bool isNormalSize = true;
    std::optional<Vector3> lastPos;  // of the pointer, in the world; none until a drag has moved in this size
};

}
