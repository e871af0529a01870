#pragma once

#include "core/names.h"
#include "host/device/device_input.h"

#include <utility>

namespace Draxen
{

/// Keeps the gyroscope on. When the last borrower gives it back, it is as the first one found it.
class BorrowedGyro
{
public:
    void Borrow()
    {
        if (!std::exchange(borrowed, true) && borrowers++ == 0) wasEnabled = DeviceInput::gyro().enabled;
        DeviceInput::gyro().enabled = true;
    }

    void GiveBack()
    {
        if (std::exchange(borrowed, false) && --borrowers == 0) DeviceInput::gyro().enabled = wasEnabled;
    }

    /// In the scene's axes; the sensor's are right-handed.
    static Quaternion Attitude()
    {
        const Quaternion q = DeviceInput::gyro().attitude;
        return {q.x, q.y, -q.z, -q.w};
    }

private:
    bool borrowed = false;
    inline static int borrowers = 0;
    inline static bool wasEnabled = false;
};

}
