#include "host/ui/text/scene_text.h"

#include "host/object/describe.h"

namespace host
{

void SceneText::Describe(TypeBuilder<SceneText>& t)
{
    t.Name("Host.UI.SceneText").Base<Component>();
    t.Saved("text", &SceneText::text);
    t.Saved("font", &SceneText::font);
}

static const Registered<SceneText> registered;

}
