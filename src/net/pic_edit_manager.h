#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Edits pictures before they are used.
class PicEditManager : public DZ::Core::BaseMonoManager
{
public:
    static void Describe(TypeBuilder<PicEditManager>& t);
};

}
