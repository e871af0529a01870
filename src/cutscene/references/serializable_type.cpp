/*
 * Lets a reference to a class be saved as bytes: a marker, then the class name if there is one.
 * The constructor fills `data` from `type`, and `OnAfterDeserialize` goes the other way. It must
 * be called after loading, before `type` is used.
 */
#include "cutscene/references/serializable_type.h"

#include "core/binary.h"
#include "core/game_log.h"
#include "core/text.h"
#include "host/object/describe.h"

namespace Draxen::Timeline
{

constexpr uint8_t NoType = 255;

SerializableType::SerializableType(const Type* type) : type(type)
{
    BinaryWriter writer;
    Write(writer, type);
    data.assign(writer.bytes.begin(), writer.bytes.end());
}

void SerializableType::OnAfterDeserialize()
{
    // Cleared first, so that empty data or a failed read leaves null and no stale class. A failure
    // is logged, not thrown.
    type = nullptr;
    if (data.empty()) return;
    BinaryReader reader({reinterpret_cast<const char*>(data.data()), data.size()});
    try {
        type = Read(reader);
    } catch (const std::exception& error) {
        GameLog::Error("{0}", error.what());
    }
}

/// Classes are known without their modules, so the module behind the comma may have any name. None has type arguments.
const Type* SerializableType::Read(BinaryReader& reader)
{
    if (reader.Read<uint8_t>() == NoType) return nullptr;
    const std::string_view name = reader.ReadString();
    // Nested classes may be written with a plus sign: "A.B+C, Module" is looked up as "A.B.C".
    // Without a comma, `find` gives `npos` and the whole name is taken.
    const Type* type = Type::Find(Replace(name.substr(0, name.find(',')), "+", "."));
    if (!type) throw std::runtime_error(Format("Can't find type; '{0}'", name));
    return type;
}

void SerializableType::Write(BinaryWriter& writer, const Type* type)
{
    // Null is the single byte 255. `Read` takes any other marker to mean that a name follows.
    writer.Write<uint8_t>(type ? 0 : NoType);
    if (type) writer.WriteString(type->name);
}

void SerializableType::Describe(TypeBuilder<SerializableType>& t)
{
    t.Name("Draxen.Timeline.SerializableType");
    t.Saved("data", &SerializableType::data);
}

static const Registered<SerializableType> registered;

}
