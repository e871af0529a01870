/*
 * Draws strokes by carrying a trail renderer from point to point. `Awake` prepares the trail but
 * leaves it off, and whoever fills `points` starts the drawing. Each `Update` uploads the look,
 * then moves towards the front point and removes it on arrival, so at most one point is used up
 * per frame.
 */
#include "effects/components/trails/polyline_render.h"

#include "core/engine/game_object_ex.h"
#include "host/object/describe.h"
#include "host/particles/line_renderers.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/scene/time.h"
#include "render/property_id.h"
#include "resources/resources_manager.h"

namespace Draxen::Utility
{

void PolylineRender::Awake()
{
    Ref<Material> made;
    if (!mat) mat = made = New<Material>(Manager::ResourcesManager::LoadShader("Hidden/Effect/ParticlePolyline").Get());
    trailRenderer = ComponentEx::GetOrAddComponent<TrailRenderer>(*this);
    TrailRenderer& trail = *trailRenderer;
    trail.SetSharedMaterial(mat.Get());
    // Asking the trail for its material gives this line a copy of its own, so the colour and
    // intensity set later leave the authored material alone. The temporary one made above has then
    // served its purpose.
    mat = trail.material();
    DestroyLater(made.Get());
    trail.receiveShadows = false;
    trail.SetStartColor(Color::White);
    trail.SetEndColor(Color::White);
    trail.numCornerVertices = trail.numCapVertices = 4;
    trail.alignment = LineAlignment::View;
    trail.minVertexDistance = 0.1f;
    trail.time = Mathx::Infinity;
    // The curve is 1 throughout, so `widthMultiplier` alone sets the width: a `width` of 0.2 gives
    // 0.02.
    trail.widthCurve = AnimationCurve::Linear(0, 1, 1, 1);
    trail.SetEnabled(false);
}

void PolylineRender::UpdateProperties()
{
    if (trailRenderer) trailRenderer->widthMultiplier = width * 0.1f;
    if (!mat) return;
    mat->SetColor("_ColorTint"_id, color);
    mat->SetFloat("_Intensity"_id, intensity);
}

void PolylineRender::Update()
{
    UpdateProperties();
    if (!mat || !trailRenderer || isFinished) return;
    if (points.empty()) {
        // An empty queue counts as finished only once the trail was switched on, that is, after a
        // first point. Until then the line keeps waiting. The raised intensity reaches the
        // material in the next frame.
        isFinished = trailRenderer->enabled();
        if (isFinished) intensity = 2;
        return;
    }

    const PolyPoint next = points.front();
    if (trailRenderer->enabled()) {
        const bool emits = next.type != PointType::START, didEmit = std::exchange(trailRenderer->emitting, emits);
        transform().SetPosition(Vector3::MoveTowards(transform().position(), next.pos, speed * Time::deltaTime));
        // On the way to a `START` the point is held for at least one frame with emission off, even
        // if it is reached at once. Otherwise emission would be back on before the trail noticed
        // the gap, and the two strokes would be joined.
        if (transform().position() != next.pos || (didEmit && !emits)) return;  // the trail looks once a frame
    } else {
        // The first point is jumped to before the trail is switched on, so no line leads there
        // from where the object stood.
        transform().SetPosition(next.pos);
        trailRenderer->SetEnabled(true);
    }
    points.pop_front();
    if (!points.empty() && points.front().type != PointType::START)
        trailRenderer->emitting = true;  // the next stroke begins here
}

void PolylineRender::Describe(TypeBuilder<PolylineRender>& t)
{
    t.Name("Draxen.Utility.PolylineRender").Base<Component>();
    t.Saved("speed", &PolylineRender::speed);
    t.Saved("width", &PolylineRender::width);
    t.Saved("intensity", &PolylineRender::intensity);
    t.Saved("color", &PolylineRender::color);
    t.Saved("mat", &PolylineRender::mat);
    t.Method<Access::None>("OnShelved", [](PolylineRender& line) {
        line.points.clear();
        line.isFinished = false;
    });
}

static const Registered<PolylineRender> registered;

}
