#pragma once

#include <memory>

namespace host
{

/// What a drawing device keeps for an object, such as the vertices of a mesh. It ends with the object.
class DeviceCopy
{
public:
    virtual ~DeviceCopy() = default;
};

/// The place for it in an object. A copied object starts without one.
class DeviceSlot
{
public:
    DeviceSlot() = default;
    DeviceSlot(const DeviceSlot&) {}
    DeviceSlot& operator=(const DeviceSlot&) { return *this; }

    std::unique_ptr<DeviceCopy> copy;
};

}
