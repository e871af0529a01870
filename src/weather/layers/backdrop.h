#pragma once

#include "host/object/ref.h"
#include "weather/names.h"

#include <string_view>

namespace Draxen::Weather
{

/// A dome or disc of the sky: one instance of a template under the weather's root, and the material that draws it.
class Backdrop
{
public:
    enum class MaterialUse { OwnCopy, Shared };
    static constexpr int TemplatesQueue = -1;

    Ref<GameObject> object;  // null until it is prepared, and while its template is missing
    Ref<Material> material;

    Backdrop(std::string_view path, MaterialUse use, int renderQueue = TemplatesQueue)
        : path(path), use(use), renderQueue(renderQueue)
    {}

    bool Prepare();  // true when it was just created; it starts hidden
    void Destroy();  // and releases the template
    bool isShown() const;
    void Show(bool on);
    int layer() const { return layer_; }
    void SetLayer(int layer);

private:
    std::string_view path;  // a constant
    MaterialUse use;
    int renderQueue;
    int layer_ = 0;
};

}
