#pragma once

#include <concepts>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace host
{

struct JsonError : std::runtime_error {
    using std::runtime_error::runtime_error;
};
struct JsonSyntaxError : JsonError {
    using JsonError::JsonError;
};

/// A JSON value. Objects keep the order of their members; whole numbers of 32 and 64 bits and real numbers stay apart.
class Json
{
public:
    enum class Kind : uint8_t { Null, Bool, Int, Long, Double, Text, List, Object };
    struct Member;

    Json();
    Json(std::nullptr_t);
    Json(std::same_as<bool> auto value) : Json(Kind::Bool, value) {}  // takes no pointers
    Json(int32_t value);
    Json(int64_t value);
    Json(double value);
    Json(const char* text);
    Json(std::string_view text);
    Json(std::string text);
    Json(const Json&);
    Json(Json&&) noexcept;
    Json& operator=(const Json&);
    Json& operator=(Json&&) noexcept;
    ~Json();
    static Json List(), List(std::vector<Json> items);
    static Json Object(), Object(std::vector<Member> members);  // Json::Object({{"code", 0}, {"msg", "ok"}})

    static Json Parse(std::string_view text);
    std::string Write(bool indented = false) const;

    Kind kind() const { return static_cast<Kind>(value_.index()); }
    bool IsNull() const { return kind() == Kind::Null; }
    size_t size() const;  // of a list or an object, otherwise 0

    // These throw `JsonError` for a missing member and for another kind. A wider number type takes the narrower ones.
    const Json& operator[](std::string_view name) const;
    const Json& operator[](size_t index) const;
    bool AsBool() const;
    int32_t AsInt() const;
    int64_t AsLong() const;
    double AsDouble() const;
    const std::string& AsText() const;
    const std::vector<Json>& Items() const;
    const std::vector<Member>& Members() const;

    // These answer the default for a missing member and for another kind.
    bool Bool(std::string_view name, bool otherwise = false) const;
    int32_t Int(std::string_view name, int32_t otherwise = 0) const;
    int64_t Long(std::string_view name, int64_t otherwise = 0) const;
    double Double(std::string_view name, double otherwise = 0) const;
    std::string Text(std::string_view name, std::string_view otherwise = {}) const;

    const Json* Find(std::string_view name) const;  // nullptr for a missing member and for a value without members
    Json* Find(std::string_view name);

    Json& Set(std::string_view name, Json value);  // replaces or appends a member; makes an object of null
    Json& Add(Json value);                         // appends to a list; makes a list of null
    std::vector<Json> TakeItems();                 // leaves an empty list; none for another kind

    [[noreturn]] static void ThrowOther(Kind kind, const char* wanted);

private:
    Json(Kind, bool value);
    template <class T>
    const T& As(const char* wanted) const;

    std::variant<std::nullptr_t, bool, int32_t, int64_t, double, std::string, std::vector<Json>, std::vector<Member>> value_;
};

struct Json::Member {
    std::string name;
    Json value;
};

}
