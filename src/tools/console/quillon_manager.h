#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Talks to the remote console.
class QuillonManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<QuillonManager>& t);
};

}
