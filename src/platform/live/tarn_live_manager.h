#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// The scripts' handle on live streaming.
class TarnLiveManager : public DZ::Core::BaseManager
{
public:
    void OpenTarnLivePanel(bool enterGame) {}  // the scripts have their own panel
    void CloseTarnLiveAll();
    void InitServernameAndRoleId(std::string_view servername, uint64_t roleId);
    void ResoreLive();

    static void Describe(TypeBuilder<TarnLiveManager>& t);
};

}
