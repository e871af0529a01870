/*
 * Describes a component that holds one saved integer and has no behaviour, so the value matters
 * only to those who read it.
 */
#include "render/utility/renderer_subqueue_offset.h"

#include "host/object/describe.h"

namespace Draxen::GraphicUtility
{

void RendererSubqueueOffset::Describe(TypeBuilder<RendererSubqueueOffset>& t)
{
    t.Name("Draxen.GraphicUtility.RendererSubqueueOffset").Base<Component>();
    t.Saved("subQueueOffset", &RendererSubqueueOffset::subQueueOffset);
}

static const Registered<RendererSubqueueOffset> registered;

}
