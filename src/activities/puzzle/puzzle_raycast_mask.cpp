/*
 * Decides whether a touch hits a puzzle piece by reading the mask under it and comparing the value
 * with the piece's range.
 */
#include "activities/puzzle/puzzle_raycast_mask.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/image.h"
#include "host/ui/rect_math.h"

namespace Draxen::Utility
{

void PuzzleRaycastMask::Awake()
{
    image = gameObject().GetComponent<Image>();
}

bool PuzzleRaycastMask::IsRaycastLocationValid(Vector2 screenPoint, const Camera* eventCamera)
{
    if (!mask || !image) return true;
    // Pixels of an unreadable texture can't be looked up, so the component refuses this touch and
    // removes itself.
    if (!mask->isReadable()) {
        DestroyLater(this);
        return false;
    }
    Vector2 local;
    RectMath::ScreenToLocal(image->rectTransform(), screenPoint, eventCamera, local);
    const Rect rect = image->rectTransform().rect();  // its corner lies the pivot away from the origin
    // With a rect from -50 and 100 wide, a local x of 0 is halfway, which is pixel 128 of a mask
    // 256 wide.
    const Color c = mask->GetPixel(Mathx::FloorToInt((local.x - rect.x) / rect.width * static_cast<float>(mask->width())),
                                   Mathx::FloorToInt((local.y - rect.y) / rect.height * static_cast<float>(mask->height())));
    // The zeros in maskPass drop the other channels, which leaves the value of the chosen pattern.
    const float value = std::max({c.r * maskPass.x, c.g * maskPass.y, c.b * maskPass.z, c.a * maskPass.w});
    // Both bounds are excluded, so a value on the border belongs to neither neighbour.
    return floor < value && value < ceil;
}

void PuzzleRaycastMask::Describe(TypeBuilder<PuzzleRaycastMask>& t)
{
    t.Name("Draxen.Utility.PuzzleRaycastMask").Base<UiComponent>();
    t.Saved("mask", &PuzzleRaycastMask::mask);
    t.Saved("maskPass", &PuzzleRaycastMask::maskPass);
    t.Saved("floor", &PuzzleRaycastMask::floor);
    t.Saved("ceil", &PuzzleRaycastMask::ceil);
    t.Saved("alpahThreshold", &PuzzleRaycastMask::alpahThreshold);
}

static const Registered<PuzzleRaycastMask> registered;

}
