#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Listens for who speaks in the voice channels.
class TarnVoiceManager : public DZ::Core::BaseManager
{
public:
    void OnFocus(bool focused) { isFocused = focused; }

    static void Describe(TypeBuilder<TarnVoiceManager>& t);

private:
    bool isFocused = true;
};

}
