#pragma once

#include "cutscene/names.h"
#include "host/object/type.h"

namespace host
{
class BinaryReader;
class BinaryWriter;
}

namespace Draxen::Timeline
{

/// A class as assets store it: the number of its type arguments (255 for no class), its name, and the arguments.
struct SerializableType {
    const Type* type = nullptr;
    std::vector<uint8_t> data;

    SerializableType() = default;
    explicit SerializableType(const Type* type);

    void OnAfterDeserialize();  // damaged data is logged and leaves no class

    static const Type* Read(BinaryReader& reader);  // throws for an unknown name
    static void Write(BinaryWriter& writer, const Type* type);

    static void Describe(TypeBuilder<SerializableType>& t);
};

}
