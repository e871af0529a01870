#pragma once

#include "core/names.h"
#include "host/scene/component.h"

// What the developers' authoring tools leave in content. The game does nothing with it.

namespace Draxen::UIEditor
{

enum class UI_ControlType : int {
    none,
    control,
    rootWindow,
    nativeControl,
    commonControl,
    templateControl,
    backgroundControl,
    templateControlRoot,
    mask,
    window,
    content
};

/// Tells the interface editor what kind of control an object is.
class UIEditorMetaData : public Component
{
public:
    UI_ControlType controlType = UI_ControlType::none;
    bool canShowChildNode = true;

    static void Describe(TypeBuilder<UIEditorMetaData>& t);

protected:
    void Awake() override;
};

}

namespace Draxen::TerrainEditor
{

struct BaseVertex {};
struct TerrainConst {};

class TerrainChunk : public Component
{
public:
    static void Describe(TypeBuilder<TerrainChunk>& t);
};

class TerrainManager : public Component
{
public:
    static void Describe(TypeBuilder<TerrainManager>& t);
};

}
