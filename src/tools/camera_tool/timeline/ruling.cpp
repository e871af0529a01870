/*
 * Places and labels one tick of the ruler, and hides it and tells its owner when its position
 * falls outside the ruler.
 */
#include "tools/camera_tool/timeline/ruling.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/text/text.h"

namespace Draxen::PCCameraTool
{

void Ruling::SetTime(std::string_view time, Vector2 pos, float maxPosX)
{
    gameObject().name = time;
    // Looked up among the children only when no text is set yet, so a reused tick skips the
    // search.
    if (!text) text = gameObject().InChildren<Text>(true);
    text->SetText(time);
    rectTransform().SetAnchoredPosition(pos);
    // Ticks exactly on either edge are still shown.
    const bool isInside = pos.x >= 0 && pos.x <= maxPosX;
    gameObject().SetActive(isInside);
    if (!isInside) OnOutOfRang(*this);
}

void Ruling::Hide()
{
    gameObject().SetActive(false);
}

void Ruling::Describe(TypeBuilder<Ruling>& t)
{
    t.Name("Draxen.PCCameraTool.Ruling").Base<UiComponent>();
    t.Saved<Access::None>("text", &Ruling::text);
    t.Saved<Access::None>("line", &Ruling::line);
}

static const Registered<Ruling> registered;

}
