/*
 * Writes described records as JSON or XML and reads the XML back. Both directions of XML pass
 * through a Json tree: JsonFields converts between the record and the tree, and the functions here
 * convert between the tree and the elements. XML holds plain text, so the member descriptions are
 * walked alongside to name list items and to restore each value's type.
 */
#include "core/parse_util.h"

#include "core/text.h"
#include "host/object/json_fields.h"

#include <pugixml.hpp>
#include <sstream>

namespace Draxen::Utility
{

namespace
{

// List items have no member name, so their element is named after their type: an 8-byte integer
// gives long, a record its short name.
std::string ItemName(const FieldKind& kind)
{
    if (kind.record) return std::string(kind.record->Built().ShortName());
    switch (kind.holds.kind) {
        case Kind::Bool: return "boolean";
        case Kind::Integer: return kind.size == 8 ? "long" : "int";
        case Kind::Number: return kind.size == 8 ? "double" : "float";
        default: return "string";
    }
}

// Declared ahead because Write and WriteMembers call each other for nested records.
void Write(pugi::xml_node node, const Json& json, const FieldKind& kind);

void WriteMembers(pugi::xml_node node, const Json& json, const Type& type)
{
    for (const auto& [name, value] : json.Members()) {
        const Member* member = type.FindMember(name);
        // A null leaves no element at all, so on reading the member is absent from the tree rather
        // than empty.
        if (member && member->field && !value.IsNull()) Write(node.append_child(name.c_str()), value, *member->field);
    }
}

void Write(pugi::xml_node node, const Json& json, const FieldKind& kind)
{
    switch (json.kind()) {
        case Json::Kind::Object: WriteMembers(node, json, kind.record->Built()); break;
        case Json::Kind::List:
            for (const Json& item : json.Items()) {
                if (kind.element)
                    Write(node.append_child(ItemName(*kind.element).c_str()), item, *kind.element);
                else
                    node.append_child("float").text().set(item.Write().c_str());  // of a vector
            }
            break;
        case Json::Kind::Text: node.text().set(json.AsText().c_str()); break;
        // Numbers and booleans keep their JSON spelling, which Read parses again.
        default: node.text().set(json.Write().c_str()); break;
    }
}

Json Read(pugi::xml_node node, const FieldKind& kind);

Json ReadMembers(pugi::xml_node node, const Type& type)
{
    Json json = Json::Object();
    for (const pugi::xml_node child : node.children()) {
        const Member* member = type.FindMember(child.name());
        // Elements that match no saved member are passed over without an error.
        if (member && member->saved && member->field) json.Set(child.name(), Read(child, *member->field));
    }
    return json;
}

Json Read(pugi::xml_node node, const FieldKind& kind)
{
    if (kind.record) return ReadMembers(node, kind.record->Built());
    const std::string_view text = node.child_value();
    std::optional<Json> json;
    switch (kind.holds.kind) {
        // Other text counts as false and does not throw, unlike a bad number.
        case Kind::Bool: return text == "true" || text == "1";
        case Kind::Integer:
            if (const auto number = ParseLong(text)) json = *number;
            break;
        case Kind::Number:
            if (const auto number = ParseDouble(text)) json = *number;
            break;
        case Kind::View:
        case Kind::Text: return text;
        default:
            json = Json::List();
            for (const pugi::xml_node child : node.children()) {
                // The names of the child elements are not checked, just their order counts.
                // Without an element kind they are the plain numbers of a vector, where unreadable
                // text becomes 0.
                json->Add(kind.element ? Read(child, *kind.element) : Json(ParseDouble(child.child_value()).value_or(0)));
            }
            break;
    }
    // Still empty only if a number failed to parse, since the other cases return or fill it.
    if (!json) throw std::invalid_argument(Format("<{0}> holds no number: {1}", node.name(), text));
    return *json;
}

}

std::string ParseUtil::ToJson(void* obj, const Type& type, bool isPrettyPrint)
{
    return JsonFields::Write(type, obj).Write(isPrettyPrint);
}

std::string ParseUtil::ToXML(void* obj, const Type& type)
{
    pugi::xml_document document;
    WriteMembers(document.append_child(std::string(type.Built().ShortName()).c_str()), JsonFields::Write(type, obj), type);
    std::ostringstream out;
    // The declaration is written by hand, and format_no_declaration keeps pugixml from adding a
    // second one. The raw format adds no line breaks or indentation.
    out << R"(<?xml version="1.0" encoding="utf-8"?>)";
    document.save(out, "", pugi::format_raw | pugi::format_no_declaration);
    return out.str();
}

void ParseUtil::LoadFromXML(std::string_view data, const Type& type, void* obj)
{
    pugi::xml_document document;
    const pugi::xml_parse_result parsed = document.load_buffer(data.data(), data.size());
    const pugi::xml_node root = document.document_element();
    // A failed parse can leave part of a tree, so the result is checked as well as the root's
    // name. The message then carries the parser's description, otherwise the name that was found.
    if (!parsed || root.name() != type.Built().ShortName()) {
        throw std::invalid_argument(Format("no XML of {0}: {1}", type.name, parsed ? root.name() : parsed.description()));
    }
    // The whole tree is built first, so a bad number throws before obj is touched.
    JsonFields::Read(ReadMembers(root, type), type, obj);
}

}
