/*
 * Finds the graphics under a pointer and puts them in order, the front first. Enabled raycasters
 * stand in one static list; a search empties the result, lets each of them add the hits of its own
 * canvas, and sorts them all together.
 */
#include "host/ui/events/raycaster.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/graphic.h"
#include "host/ui/rect_math.h"

#include <algorithm>

namespace host
{

void Raycaster::OnEnable()
{
    // The list holds plain pointers, so each entry must be gone before its raycaster is; OnDisable
    // sees to that.
    all.push_back(this);
}

void Raycaster::OnDisable()
{
    std::erase(all, this);
}

void Raycaster::AddHits(const PointerEvent& event, std::vector<PointerHit>& hits)
{
    const Ref<Canvas> canvas = gameObject().GetComponent<Canvas>();
    if (!canvas || !canvas->IsActive()) return;
    Camera* const camera = canvas->eventCamera();
    if (camera && !RectMath::IsInView(event.position, *camera)) return;

    const Ray ray = RectMath::RayThrough(event.position, camera);
    const std::vector<Graphic*>& graphics = canvas->graphics();
    // Counted by index, since a range loop would break if the vector grew during a HitTest.
    for (size_t i = 0; i < graphics.size(); ++i) {  // filters may change them
        Graphic& graphic = *graphics[i];
        const RectTransform& rect = graphic.rectTransform();
        if (!graphic.raycastTarget || !RectMath::Contains(rect, ray) || !graphic.HitTest(event.position, camera)) continue;
        const Vector3 view = camera ? camera->transform().forward() : Vector3::Forward;
        // The product is negative for a graphic that faces against the view, as -1 when turned by
        // 180 degrees, and 0 for one seen edge-on. Both are skipped.
        if (ignoreReversedGraphics && Vector3::Dot(view, rect.forward()) <= 0) continue;
        PointerHit& hit = hits.emplace_back();
        hit.gameObject = &graphic.gameObject();
        hit.raycaster = this;
        hit.camera = camera;
        hit.screenPosition = event.position;
        RectMath::ScreenToWorld(rect, event.position, camera, hit.worldPosition);
        // Without a camera the distance stays 0.
        if (camera) hit.distance = Vector3::Distance(camera->transform().position(), hit.worldPosition);
        hit.sortingLayer = canvas->sortingLayerId;
        hit.sortingOrder = canvas->drawnOrder();
        hit.depth = graphic.depth();
    }
}

/// Overlays first, then by camera, by the canvas's order and by the order of drawing.
bool Raycaster::IsInFront(const PointerHit& a, const PointerHit& b)
{
    // One raycaster serves one canvas, so the order of drawing settles it.
    if (a.raycaster == b.raycaster) return a.depth > b.depth;
    // True when just one of them has a camera; the one without is in front.
    if (!a.camera != !b.camera) return !a.camera;
    if (a.camera != b.camera && a.camera->depth != b.camera->depth) return a.camera->depth > b.camera->depth;
    if (a.sortingLayer != b.sortingLayer) return a.sortingLayer > b.sortingLayer;
    if (a.sortingOrder != b.sortingOrder) return a.sortingOrder > b.sortingOrder;
    const Canvas& canvas = Canvas::Above(a.raycaster->transform())->layer();
    const Canvas& beside = Canvas::Above(b.raycaster->transform())->layer();
    if (&canvas == &beside) return a.depth > b.depth;
    // Distance counts only between different root canvases; nested ones of the same root fall
    // through to the ids.
    const bool areApart = canvas.rootCanvas() != beside.rootCanvas() && a.distance != b.distance;
    return areApart ? a.distance < b.distance : canvas.Id() < beside.Id();  // ids count down
}

void Raycaster::RaycastAll(const PointerEvent& event, std::vector<PointerHit>& hits)
{
    hits.clear();
    for (size_t i = 0; i < all.size(); ++i) all[i]->AddHits(event, hits);
    // Equal hits must compare as false both ways, as std::sort demands, hence the strict
    // comparisons throughout IsInFront.
    std::sort(hits.begin(), hits.end(), IsInFront);
}

void Raycaster::Describe(TypeBuilder<Raycaster>& t)
{
    t.Name("Host.UI.Raycaster").Base<UiComponent>();
    t.Saved("ignoreReversedGraphics", &Raycaster::ignoreReversedGraphics);
}

static const Registered<Raycaster> registered;

}
