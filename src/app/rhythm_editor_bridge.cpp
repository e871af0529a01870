/*
 * Describes the bridge as a component with three file methods that can be called by name, and
 * registers it through a static object.
 */
#include "app/rhythm_editor_bridge.h"

#include "host/object/describe.h"

namespace Draxen
{

void RhythmEditorBridge::Describe(TypeBuilder<RhythmEditorBridge>& t)
{
    t.Name("Draxen.RhythmEditorBridge").Base<Component>();
    t.Method("OpenMusicFile", &RhythmEditorBridge::OpenMusicFile);
    t.Method("SaveRhythmFile", &RhythmEditorBridge::SaveRhythmFile);
    t.Method("LoadRhythmFile", &RhythmEditorBridge::LoadRhythmFile);
}

static const Registered<RhythmEditorBridge> registered;

}
