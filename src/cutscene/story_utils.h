#pragma once

#include "cutscene/names.h"
#include "host/maths/vectors.h"
#include "host/object/object.h"

namespace Draxen::StoryTelling
{

/// What the story tracks share.
class Utils
{
public:
    /// An overlay that fills the environment's canvas, or stands alone where there is none. Inside that canvas its order counts
    /// from that one's, and only with `overrideSorting`.
    static Ref<GameObject> CreateSubCanvas(const Ref<EnvironmentHandle>& env, std::string_view goName, int sortingOrder);
    /// The same with a raycaster. It keeps the default layer, and is no overlay where it stands alone.
    static Ref<GameObject> CreateRaycastedCanvas(const Ref<EnvironmentHandle>& env, std::string_view goName, int sortingOrder);
    static Ref<Camera> GetSceneViewCamera() { return nullptr; }  // only the authoring tools have one
    static RectTransform& CreateRect(std::string_view name, Transform* parent);
    static void Stretch(RectTransform& rect, Vector2 pivot = {0.5f, 0.5f});  // over its whole parent

    static void DeleteEngineObject(Object* object) { DestroyLater(object); }
    static void DeleteObjectOf(const Ref<Component>& component);  // if it is alive
};

}
