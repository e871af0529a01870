#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Talks to the remote console.
class QuillonManager : public DZ::Core::BaseManager
{
public:
    void OnQuillonServer(std::string_view json);  // the result of a network probe

    static void Describe(TypeBuilder<QuillonManager>& t);
};

}
