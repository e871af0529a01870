#pragma once

#include "core/singleton.h"

namespace Draxen
{

/// The message box of the start-up.
class MessageBoxProxy : public Utility::TSingleton<MessageBoxProxy>
{
public:
    bool CheckShow() const { return false; }  // TODO(update/launcher): whether it is on the screen
    void EscapeClick() {}                     // TODO(update/launcher): press its left button
};

}
