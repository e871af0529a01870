#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <string_view>

namespace Draxen::InitScene
{

/// Finds the launcher's templates.
class InitSceneUIManager
{
public:
    static Ref<GameObject> LoadResWithBundle(std::string_view resPath);  // none when there is no such template
};

}
