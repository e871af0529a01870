/*
 * Describes and registers three components that mark content for authoring tools. UIEditorMetaData
 * alone has saved fields and a step at run time.
 */
#include "tools/debug_windows/editor_marks.h"

#include "host/object/describe.h"
#include "host/object/hide_flags.h"

namespace Draxen::UIEditor
{

void UIEditorMetaData::Awake()
{
    // The assignment replaces flags set earlier instead of adding to them.
    hideFlags = HideFlags::NotInspected | HideFlags::NotBuilt;
}

void UIEditorMetaData::Describe(TypeBuilder<UIEditorMetaData>& t)
{
    t.Name("Draxen.UIEditor.UIEditorMetaData").Base<Component>();
    t.Saved<Access::None>("controlType", &UIEditorMetaData::controlType);
    t.Saved<Access::None>("canShowChildNode", &UIEditorMetaData::canShowChildNode);
}

}

namespace Draxen::TerrainEditor
{

void TerrainChunk::Describe(TypeBuilder<TerrainChunk>& t)
{
    t.Name("Draxen.TerrainEditor.TerrainChunk").Base<Component>();
}

void TerrainManager::Describe(TypeBuilder<TerrainManager>& t)
{
    t.Name("Draxen.TerrainEditor.TerrainManager").Base<Component>();
}

// One registration covers both namespaces, so a new marker type has to be added to this list.
static const Registered<UIEditor::UIEditorMetaData, TerrainChunk, TerrainManager> registered;

}
