#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Writes and reads QR codes.
class QRCodeManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<QRCodeManager>& t);
};

}
