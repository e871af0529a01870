#pragma once

#include "core/singleton.h"

namespace Draxen
{

/// Asks whether to download an update.
class UpdateConfirm : public Utility::TSingleton<UpdateConfirm>
{
public:
    bool CheckShow() const { return false; }  // TODO(update/launcher): whether it is on the screen
    void EscapeClick() {}                     // TODO(update/launcher): confirm
};

}
