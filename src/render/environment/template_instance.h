#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <string>

namespace Draxen
{

/// An object made from a template of the weather's asset cache. While it exists, it holds one reference to the template.
class TemplateInstance
{
public:
    /// Replaces the one before. Without a parent it goes under the weather's root. False when the template can't be loaded.
    bool Create(std::string_view path, Transform* parent);
    void Destroy();

    Ref<GameObject> object() const { return object_; }
    const std::string& path() const { return path_; }  // empty while nothing is held

private:
    std::string path_;
    Ref<GameObject> object_;
};

}
