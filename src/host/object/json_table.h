#pragma once

#include "host/object/json.h"

#include <memory>
#include <span>

namespace host
{

/// A value in a `JsonTable`. It reads as `Json` does but owns nothing: its texts lie in the table.
class JsonView
{
public:
    JsonView() = default;  // a missing member
    explicit operator bool() const { return node; }

    Json::Kind kind() const { return node ? node->kind : Json::Kind::Null; }
    bool IsNull() const { return kind() == Json::Kind::Null; }
    size_t size() const { return kind() >= Json::Kind::List ? node->size : 0; }
    std::string_view name() const { return {node->name, node->nameSize}; }  // of a member

    // These throw `JsonError` for another kind. A wider number type takes the narrower ones.
    bool AsBool() const { return Need(Json::Kind::Bool, "a bool").integer; }
    int64_t AsLong() const { return kind() == Json::Kind::Int ? node->integer : Need(Json::Kind::Long, "a long").integer; }
    double AsDouble() const;
    std::string_view AsText() const;
    size_t AsFloats(std::span<float> floats) const;  // a list of numbers, no longer than that; returns how many

    // These answer the default for a missing member and for another kind.
    bool Bool(std::string_view name, bool otherwise = false) const;
    int64_t Long(std::string_view name, int64_t otherwise = 0) const;
    std::string_view Text(std::string_view name, std::string_view otherwise = {}) const;
    JsonView Find(std::string_view name) const;

    Json ToJson() const;

private:
    friend class JsonTable;

    /// Stands before the values in it.
    struct Node {
        Json::Kind kind;
        uint32_t nameSize;
        uint32_t size;  // bytes of a text, values in a list or an object
        uint32_t span;  // nodes from here to the next value beside it
        const char* name;
        union {
            int64_t integer;
            double number;
            const char* text;
        };
    };

public:
    /// Over the items of a list, or the members of an object.
    class Iterator
    {
    public:
        explicit Iterator(const Node* node) : node(node) {}
        JsonView operator*() const { return JsonView(node); }
        Iterator& operator++()
        {
            node += node->span;
            return *this;
        }
        bool operator==(const Iterator&) const = default;

    private:
        const Node* node;
    };
    Iterator begin() const { return Iterator(size() ? node + 1 : nullptr); }
    Iterator end() const { return Iterator(size() ? node + node->span : nullptr); }

private:
    explicit JsonView(const Node* node) : node(node) {}
    const Node& Need(Json::Kind kind, const char* wanted) const;

    const Node* node = nullptr;
};

/// A JSON text for reading only: all its values in one table, which is several times faster to make than `Json`.
class JsonTable
{
public:
    JsonTable() = default;
    explicit JsonTable(const Json& json);           // its texts stay there
    static JsonTable Parse(std::string_view text);  // throws `JsonSyntaxError`

    JsonView root() const { return nodes.empty() ? JsonView() : JsonView(nodes.data()); }

private:
    class Builder;

    std::unique_ptr<char[]> text;
    std::vector<JsonView::Node> nodes;
};

}
