/*
 * Flattens a `Json` tree into one array of nodes and reads it through light views. Each value is
 * appended before its children, so a value and all below it stand side by side, and `span` counts
 * them, which is also the distance to the next sibling. Views point to nodes, and nodes point to
 * the names and texts of the source. The source must therefore stay alive and unchanged as long as
 * the table is read, and the table must outlive its views.
 */
#include "host/object/json_table.h"

namespace host
{

JsonTable::JsonTable(const Json& json)
{
    // The lambda gets itself as its first argument, since it has no name by which it could
    // recurse.
    const auto add = [this](auto& add, std::string_view name, const Json& value) -> void {
        // An index, not a reference: appending children may move the whole array.
        const size_t place = nodes.size();
        nodes.push_back(
            {value.kind(), static_cast<uint32_t>(name.size()), static_cast<uint32_t>(value.size()), 1, name.data(), {0}});
        switch (value.kind()) {
            case Json::Kind::Null: break;
            case Json::Kind::Bool: nodes[place].integer = value.AsBool(); break;
            case Json::Kind::Int:
            case Json::Kind::Long: nodes[place].integer = value.AsLong(); break;
            case Json::Kind::Double: nodes[place].number = value.AsDouble(); break;
            case Json::Kind::Text:
                nodes[place].text = value.AsText().data();
                // `Json::size` answers 0 for a text, so its length is filled in here.
                nodes[place].size = static_cast<uint32_t>(value.AsText().size());
                break;
            case Json::Kind::List:
                for (const Json& item : value.Items()) add(add, {}, item);
                break;
            case Json::Kind::Object:
                for (const Json::Member& member : value.Members()) add(add, member.name, member.value);
                break;
        }
        // Known only once the children are in. For {"a": [1, 2], "b": 3} the nodes are the object,
        // a, 1, 2 and b, with spans 5, 3, 1, 1 and 1; from a at index 1, a step of 3 leads to b at
        // 4.
        nodes[place].span = static_cast<uint32_t>(nodes.size() - place);
    };
    add(add, {}, json);
}

const JsonView::Node& JsonView::Need(Json::Kind wanted, const char* its) const
{
    // `wanted` decides, while `its` only words the error.
    if (kind() != wanted) Json::ThrowOther(kind(), its);
    return *node;
}

double JsonView::AsDouble() const
{
    const bool isWhole = kind() == Json::Kind::Int || kind() == Json::Kind::Long;
    return isWhole ? static_cast<double>(node->integer) : Need(Json::Kind::Double, "a number").number;
}

std::string_view JsonView::AsText() const
{
    const Node& text = Need(Json::Kind::Text, "a text");
    return {text.text, text.size};
}

size_t JsonView::AsFloats(std::span<float> floats) const
{
    // Checked before anything is written, as the loop has no bound of its own. Items beyond the
    // answered count stay untouched, so filling them is up to the caller; an item that is no
    // number throws after the earlier ones were stored.
    if (Need(Json::Kind::List, "a list of numbers").size > floats.size()) throw JsonError("the list is too long");
    size_t count = 0;
    for (const JsonView item : *this) floats[count++] = static_cast<float>(item.AsDouble());
    return count;
}

bool JsonView::Bool(std::string_view name, bool otherwise) const
{
    const JsonView member = Find(name);
    return member.kind() == Json::Kind::Bool ? member.AsBool() : otherwise;
}

int64_t JsonView::Long(std::string_view name, int64_t otherwise) const
{
    const JsonView member = Find(name);
    return member.kind() == Json::Kind::Int || member.kind() == Json::Kind::Long ? member.AsLong() : otherwise;
}

// The answer borrows from the source or from `otherwise`, so a temporary string must not be passed
// as the default if the answer is kept.
std::string_view JsonView::Text(std::string_view name, std::string_view otherwise) const
{
    const JsonView member = Find(name);
    return member.kind() == Json::Kind::Text ? member.AsText() : otherwise;
}

JsonView JsonView::Find(std::string_view name) const
{
    JsonView found;
    if (kind() != Json::Kind::Object) return found;
    // Each lookup walks all members without stopping at a match, so reading many names from a
    // large object this way is slow.
    for (const JsonView member : *this) {
        if (member.name() == name) found = member;  // of two equal names the last one counts
    }
    return found;
}

Json JsonView::ToJson() const
{
    switch (kind()) {
        case Json::Kind::Null: return {};
        case Json::Kind::Bool: return AsBool();
        // Both whole kinds share one 64-bit slot; without the cast an Int would come back as a
        // Long.
        case Json::Kind::Int: return static_cast<int32_t>(node->integer);
        case Json::Kind::Long: return node->integer;
        case Json::Kind::Double: return node->number;
        // Texts and names are copied, so the result no longer depends on the table or its source.
        case Json::Kind::Text: return AsText();
        case Json::Kind::List: {
            std::vector<Json> items;
            items.reserve(size());
            for (const JsonView item : *this) items.push_back(item.ToJson());
            return Json::List(std::move(items));
        }
        case Json::Kind::Object: {
            std::vector<Json::Member> members;
            members.reserve(size());
            for (const JsonView member : *this) members.push_back({std::string(member.name()), member.ToJson()});
            return Json::Object(std::move(members));
        }
    }
    return {};
}

}
