/*
 * Converts baked records to bytes and back by walking the tuple that a record's Fields returns.
 * Overloads chosen by the type of a field do the work and recurse into nested records, optionals
 * and lists. Reader and Writer have to mirror each other type by type: the bytes carry no tags, so
 * one field of a different width shifts everything after it. A controller that was read also
 * passes through ControllerConstant::Share before it is handed out, while a blend shape is
 * returned as read.
 */
#include "character/animation/data/controller_file.h"

#include "character/animation/data/controller_constant.h"
#include "core/binary.h"
#include "host/object/utf16.h"

namespace DZ::Animations
{

namespace
{

constexpr int32_t NullCount = -1;
// For a list of floats this allows 16,777,216 elements, as the count is multiplied by four before
// it is compared.
constexpr size_t MaxListSize = 64 << 20;  // elements; bytes for lists of numbers

template <class T>
concept Record = requires(T& record) { T::Fields(record); };
template <class T>
concept Enumeration = std::is_enum_v<T>;
template <class T>
concept Number = std::is_arithmetic_v<T> && !std::is_same_v<T, bool>;

class Reader
{
public:
    explicit Reader(std::string_view bytes) : in(bytes) {}

    template <class T>
    T Read()
    {
        T value{};
        Read(value);
        return value;
    }

private:
    void Read(bool& value) { value = in.Read<uint8_t>() != 0; }
    // The braces guarantee evaluation from left to right, so x, y and z are taken in the order in
    // which Writer puts them.
    void Read(Vector3& value) { value = {Read<float>(), Read<float>(), Read<float>()}; }
    template <Number T>
    void Read(T& value)
    {
        value = in.Read<T>();
    }
    template <Enumeration T>
    void Read(T& value)
    {
        value = static_cast<T>(in.Read<std::underlying_type_t<T>>());
    }
    template <Record T>
    void Read(T& record)
    {
        // A fold over the comma operator runs from left to right, which makes the order in Fields
        // the order in the file.
        std::apply([this](auto&... field) { (this->Read(field), ...); }, T::Fields(record));
    }
    template <class T>
    void Read(std::optional<T>& value)
    {
        if (Read<bool>()) value = Read<T>();
    }
    void Read(NullableText& text)
    {
        const size_t length = ReadCount(text.isNull);
        // The count is in bytes of the file. The stored text can be longer, since U+FFFD takes
        // three bytes in UTF-8.
        text.assign(ToUtf8(ToUtf16(in.Take(length))));  // wrong bytes become U+FFFD
    }
    template <class T>
    void Read(NullableList<T>& list)
    {
        const size_t count = ReadCount(list.isNull);
        if (count * (Number<T> ? sizeof(T) : 1) > MaxListSize) throw std::out_of_range("a list is too long");
        for (size_t i = 0; i < count; ++i) Read(list.emplace_back());  // grows only as far as the data really goes
    }

    size_t ReadCount(bool& isNull)
    {
        const auto count = in.Read<int32_t>();
        isNull = count == NullCount;
        if (isNull) return 0;
        // Every element takes at least one byte, so a count above the bytes that remain can't be
        // true. The negative test comes first because the cast would turn -2 into a huge number.
        if (count < 0 || static_cast<size_t>(count) > in.remaining()) throw std::out_of_range("a count is broken");
        return static_cast<size_t>(count);
    }

    BinaryReader in;
};

class Writer
{
public:
    static std::string Bytes(const Record auto& record)
    {
        Writer writer;
        writer.Write(record);
        return std::move(writer.out.bytes);
    }

private:
    void Write(bool value) { out.Write<uint8_t>(value); }
    void Write(const Vector3& value) { Write(value.x), Write(value.y), Write(value.z); }
    void Write(Number auto value) { out.Write(value); }
    template <Enumeration T>
    void Write(T value)
    {
        out.Write(static_cast<std::underlying_type_t<T>>(value));
    }
    template <Record T>
    void Write(const T& record)
    {
        std::apply([this](const auto&... field) { (this->Write(field), ...); }, T::Fields(record));
    }
    template <class T>
    void Write(const std::optional<T>& value)
    {
        Write(value.has_value());
        if (value) Write(*value);
    }
    void Write(const NullableText& text)
    {
        WriteCount(text);
        out.Write(std::string_view(text));
    }
    template <class T>
    void Write(const NullableList<T>& list)
    {
        WriteCount(list);
        for (const T& element : list) Write(element);
    }

    void WriteCount(const auto& value)
    {
        // The null flag only matters while the value is empty: a list that was read as null and
        // filled later is written with its real count.
        out.Write(value.isNull && value.empty() ? NullCount : static_cast<int32_t>(value.size()));
    }

    BinaryWriter out;
};

}

ControllerData ControllerFile::Read(std::string_view bytes)
{
    return ControllerConstant::Share(Reader(bytes).Read<ControllerConstant>());
}

std::string ControllerFile::Write(const ControllerConstant& controller)
{
    return Writer::Bytes(controller);
}

BlendShapeData ControllerFile::ReadBlendShape(std::string_view bytes)
{
    return Reader(bytes).Read<BlendShapeData>();
}

std::string ControllerFile::Write(const BlendShapeData& shape)
{
    return Writer::Bytes(shape);
}

}
