#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen::StoryTelling
{

/// What the story tracks share.
class Utils
{
public:
    static void DeleteEngineObject(Object* object) { DestroyLater(object); }
};

}
