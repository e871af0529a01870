/*
 * Gathers the renderers of one piece of furniture, keeps their joint bounds, and hides or shows
 * them together.
 */
#include "activities/home/home_object.h"

#include "host/render/renderer.h"
#include "host/scene/game_object.h"

namespace Draxen::Home
{

void HomeObject::Update(Ref<GameObject> object, bool onlyBounds)
{
    if (!onlyBounds || renderers.empty()) {
        SetVisible(true);  // renderers that leave the list must not stay hidden
        obj = object;
        renderers.clear();
        if (obj) obj->Collect(renderers);
    }
    autoValid = CalcBounds();
    // Runs again because a new `autoValid` may have ended the validity, which must show the piece.
    SetValid(userValid);
}

bool HomeObject::CalcBounds()
{
    bool found = false;
    bounds = {};
    for (const Ref<MeshRenderer>& renderer : renderers) {
        if (!renderer) continue;
        // The first renderer sets the box; merging it into the empty one would draw in the origin.
        if (std::exchange(found, true))
            bounds.Merge(renderer->bounds());
        else
            bounds = renderer->bounds();
    }
    return found;
}

void HomeObject::SetValid(bool valid)
{
    userValid = valid;
    if (isValid()) return;
    SetVisible(true);
    // Answers still on their way then find no index and can't hide it again.
    queryIds.fill(QUERY_INVALID);
}

void HomeObject::SetVisible(bool show)
{
    if (visible == show) return;
    visible = show;
    for (const Ref<MeshRenderer>& renderer : renderers) {
        if (renderer) renderer->LeaveOut(Renderer::Covered, !show);
    }
}

}
