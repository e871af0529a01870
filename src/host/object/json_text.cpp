/*
 * Turns JSON text into the node table behind `JsonView`, and `Json` trees back into text. For
 * reading, `JsonTable::Parse` copies the text, the reader unescapes it within that copy, and
 * `Builder` appends one node per value, a container before its contents. `Json::Parse` goes the
 * same way and then makes a tree from the table. For writing, `WriteTo` walks a `Json` and drives
 * one of three writers: compact, indented, or indented in pure ASCII.
 */
#include "host/object/json_table.h"
#include "host/object/utf16.h"

#ifdef __clang__  // the library's empty stack adds to a null pointer
#pragma clang attribute push(__attribute__((no_sanitize("pointer-overflow"))), apply_to = function)
#endif
// Must stand before the first RapidJSON header, which otherwise defines it itself.
#define RAPIDJSON_ASSERT(condition)  // its own consistency, at a fifth of the time
#include <rapidjson/error/en.h>
#include <rapidjson/prettywriter.h>
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#ifdef __clang__
#pragma clang attribute pop
#endif
#include <charconv>

namespace host
{

/// Takes the reader's events. The reader unescapes texts where they stand.
class JsonTable::Builder
{
public:
    Builder(std::vector<JsonView::Node>& nodes, const rapidjson::InsituStringStream& stream, const char* end)
        : nodes(nodes), stream(stream), end(end)
    {}

    bool Null() { return Add(Json::Kind::Null); }
    bool Bool(bool value) { return AddInteger(Json::Kind::Bool, value); }
    bool Int(int value) { return AddInteger(Json::Kind::Int, value); }
    // 2147483647 is still an Int, 2147483648 becomes a Long.
    bool Uint(unsigned value) { return AddInteger(value <= INT32_MAX ? Json::Kind::Int : Json::Kind::Long, value); }
    bool Int64(int64_t value) { return AddInteger(Json::Kind::Long, value); }
    bool Uint64(uint64_t value) { return value <= INT64_MAX ? Int64(static_cast<int64_t>(value)) : Double(double(value)); }
    /// The reader's value may be off by the last bit, and its exact mode takes twice as long for all numbers. The stream still
    /// stands at the beginning of this number, which is parsed again.
    bool Double(double value)
    {
        // If this reports a result out of range, `value` stays as the reader gave it.
        std::from_chars(stream.src_, end, value);
        Add(Json::Kind::Double);
        nodes.back().number = value;
        return true;
    }
    bool RawNumber(const char*, unsigned, bool) { return false; }
    bool String(const char* text, unsigned length, bool)
    {
        Add(Json::Kind::Text, length);
        nodes.back().text = text;
        return true;
    }
    bool Key(const char* text, unsigned length, bool)
    {
        // Held until the next `Add`, which puts it on the value and clears it. In {"a":[1]} the
        // list gets the name and the 1 gets none.
        name = {text, length};
        return true;
    }
    bool StartObject() { return Open(Json::Kind::Object); }
    bool StartArray() { return Open(Json::Kind::List); }
    bool EndObject(unsigned count) { return Close(count); }
    bool EndArray(unsigned count) { return Close(count); }

private:
    // The reader calls itself for each nested container, so this bounds the stack. At the 513th
    // level `Open` returns false, which stops the reader and ends in a `JsonSyntaxError`.
    static constexpr size_t MaxDepth = 512;

    bool Add(Json::Kind kind, unsigned size = 0)
    {
        // A span of 1 is right for a value without contents; `Close` corrects it for containers.
        nodes.push_back({kind, static_cast<uint32_t>(name.size()), size, 1, name.data(), {0}});
        name = {};
        return true;
    }
    bool AddInteger(Json::Kind kind, int64_t value)
    {
        Add(kind);
        nodes.back().integer = value;
        return true;
    }
    bool Open(Json::Kind kind)
    {
        open.push_back(nodes.size());
        return Add(kind) && open.size() <= MaxDepth;
    }
    bool Close(unsigned count)
    {
        // Found by index, since the vector may move its nodes as it grows. In [1,[2,3],4] the
        // inner list is node 2 and closes when there are 5 nodes: size 2, span 3.
        JsonView::Node& node = nodes[open.back()];
        node.size = count;
        node.span = static_cast<uint32_t>(nodes.size() - open.back());
        open.pop_back();
        return true;
    }

    std::vector<JsonView::Node>& nodes;
    // The very stream that the reader advances, not a copy: `Double` needs its place.
    const rapidjson::InsituStringStream& stream;
    const char* const end;
    std::vector<size_t> open;
    std::string_view name;
};

JsonTable JsonTable::Parse(std::string_view source)
{
    if (source.starts_with("\xEF\xBB\xBF")) source.remove_prefix(3);
    JsonTable table;
    table.nodes.reserve(source.size() / 8);  // about as many as texts have
    // Nodes point into this buffer. It stays where it is when the table is moved, so they remain
    // valid.
    table.text = std::make_unique_for_overwrite<char[]>(source.size() + 1);
    source.copy(table.text.get(), source.size());
    table.text[source.size()] = '\0';

    rapidjson::InsituStringStream stream(table.text.get());
    rapidjson::Reader reader;
    Builder builder(table.nodes, stream, table.text.get() + source.size());
    const auto parsed = reader.Parse<rapidjson::kParseInsituFlag>(stream, builder);
    if (!parsed) {
        const std::string_view before = source.substr(0, parsed.Offset());
        throw JsonSyntaxError(std::string(GetParseError_En(parsed.Code())) + " Line " +
                              std::to_string(1 + std::count(before.begin(), before.end(), '\n')) + ", column " +
                              std::to_string(before.size() - (before.rfind('\n') + 1) + 1));
    }
    return table;
}

Json Json::Parse(std::string_view text)
{
    return JsonTable::Parse(text).root().ToJson();
}

namespace
{

// RapidJSON's writers have no virtual methods, so the exact type must be known here for the
// methods of `AsciiWriter` to be called.
template <class Writer>
void WriteTo(Writer& writer, const Json& json)
{
    switch (json.kind()) {
        case Json::Kind::Null: writer.Null(); break;
        case Json::Kind::Bool: writer.Bool(json.AsBool()); break;
        case Json::Kind::Int: writer.Int(json.AsInt()); break;
        case Json::Kind::Long: writer.Int64(json.AsLong()); break;
        case Json::Kind::Double:
            // JSON has no notation for NaN and infinity; they come back as null.
            if (std::isfinite(json.AsDouble())) {
                writer.Double(json.AsDouble());
            } else {
                writer.Null();
            }
            break;
        case Json::Kind::Text: writer.String(json.AsText().data(), static_cast<unsigned>(json.AsText().size())); break;
        case Json::Kind::List:
            writer.StartArray();
            for (const Json& item : json.Items()) WriteTo(writer, item);
            writer.EndArray();
            break;
        case Json::Kind::Object:
            writer.StartObject();
            for (const auto& [name, value] : json.Members()) {
                writer.Key(name.data(), static_cast<unsigned>(name.size()));
                WriteTo(writer, value);
            }
            writer.EndObject();
            break;
    }
}

class AsciiWriter : public rapidjson::PrettyWriter<rapidjson::StringBuffer>
{
public:
    using PrettyWriter::PrettyWriter;

    void Double(double value)
    {
        // 3 becomes 3.0, so that it is read back as a Double and not as an Int; 1e20 becomes
        // 1E+20.
        char digits[32];
        std::string text(digits, std::to_chars(digits, std::end(digits), value, std::chars_format::general, 15).ptr);
        std::ranges::replace(text, 'e', 'E');
        if (text.find_first_of(".E") == text.npos) text += ".0";
        RawValue(text.data(), text.size(), rapidjson::kNumberType);
    }

    void String(const char* text, unsigned length)
    {
        // In the same order as the letters below: the tab is at 3, and so is the t.
        constexpr std::u16string_view special = u"\"\\\b\t\n\f\r";
        std::string quoted = "\"";
        // An escape holds one UTF-16 unit, so a character beyond U+FFFF comes out as two of them.
        for (const char16_t unit : ToUtf16({text, length})) {
            char escape[8] = {static_cast<char>(unit)};
            if (const size_t place = special.find(unit); place != special.npos)
                std::snprintf(escape, sizeof escape, "\\%c", "\"\\btnfr"[place]);
            else if (unit < ' ' || unit > '~')
                std::snprintf(escape, sizeof escape, "\\u%04X", unit);
            quoted += escape;
        }
        quoted += '"';
        RawValue(quoted.data(), quoted.size(), rapidjson::kStringType);
    }

    // The inherited `Key` would call the inherited `String` and leave names unescaped beyond
    // ASCII.
    void Key(const char* text, unsigned length) { String(text, length); }
};

}

std::string WriteAsciiJson(const Json& json)
{
    rapidjson::StringBuffer buffer;
    AsciiWriter writer(buffer);
    WriteTo(writer, json);
    return {buffer.GetString(), buffer.GetSize()};
}

// Characters beyond ASCII stay as UTF-8 here, unlike in `WriteAsciiJson`.
std::string Json::Write(bool indented) const
{
    rapidjson::StringBuffer buffer;
    if (indented) {
        rapidjson::PrettyWriter<rapidjson::StringBuffer> writer(buffer);
        WriteTo(writer, *this);
    } else {
        rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
        WriteTo(writer, *this);
    }
    return {buffer.GetString(), buffer.GetSize()};
}

}
