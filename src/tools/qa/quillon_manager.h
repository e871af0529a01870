#pragma once

#include "app/base_manager.h"

#include <string>

namespace Draxen::Manager
{

/// Connects the scripts with the network probes of the platform kit.
class QuillonManager : public DZ::Core::BaseManager
{
public:
    void DoExtendFunc(std::string_view json);  // starts a probe
    void PostQuillonLog(std::string logUrl, std::string json);
    void OnQuillonServer(std::string_view json);  // the result of a probe

    static void Describe(TypeBuilder<QuillonManager>& t);
};

}
