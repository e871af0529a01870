/*
 * Parses a JSON source and reports what is wrong in it with file and line. `CheckKeys` compares an
 * object with a table of keys, and failures go through `Refuse`, which asks `LineOf` for the line.
 * That is found by walking the text beside the parsed tree.
 */
#include "resources/pack/source_text.h"

#include "core/text.h"
#include "host/device/whole_file.h"

namespace Draxen::Pack
{

SourceText::SourceText(const std::string& path, Json::Kind root) : path(path), text(DecodeText(ReadWholeFile(path).value_or("")))
{
    try {
        json = Json::Parse(text);
    } catch (const JsonSyntaxError& error) {
        throw SourceError(path + ": " + error.what());
    }
    if (json.kind() != root) Refuse(json, root == Json::Kind::List ? "it is no list" : "it is no description of an asset");
}

static bool Fits(const Json& value, Json::Kind kind)
{
    // This relies on the order of the kinds, with the numbers standing from `Int` to `Double`.
    if (kind == Json::Kind::Double) return value.kind() >= Json::Kind::Int && value.kind() <= Json::Kind::Double;
    return kind == Json::Kind::Null || value.kind() == kind;
}

void SourceText::Refuse(const Json& value, std::string_view why) const
{
    throw SourceError(Format("{0}:{1}: {2}", path, LineOf(value), why));
}

void SourceText::CheckKeys(const Json& object, std::span<const Key> known) const
{
    if (object.kind() != Json::Kind::Object) Refuse(object, "an object in braces is expected");
    for (const auto& [name, value] : object.Members()) {
        const auto key = std::ranges::find(known, name, &Key::name);
        if (key == known.end()) {
            std::vector<std::string> names;
            for (const Key& each : known) names.emplace_back(each.name);
            Refuse(value, Format("the key \"{0}\" is unknown; there are {1}", name, Join(names, ", ")));
        }
        // Compares addresses: of two members with one name, `Find` gives only one, so the other is
        // noticed.
        if (object.Find(name) != &value) Refuse(value, Format("the key \"{0}\" is used twice", name));
        const bool isRoot = name == "parent" && value.IsNull();
        if (!Fits(value, key->kind) && !isRoot) Refuse(value, Format("\"{0}\" takes another kind of value", name));
    }
}

/// Where the text, number or bracket ends that begins at `at`.
static size_t EndOfToken(std::string_view text, size_t at)
{
    if (text[at] == '{' || text[at] == '[') return at + 1;
    if (text[at] != '"') return std::min(text.find_first_of(" \t\r\n,]}", at), text.size());
    // A backslash skips the character after it, so \" doesn't end the text. The loop needs a
    // closing quote, which parsed text has.
    for (++at; text[at] != '"'; ++at) at += text[at] == '\\';
    return at + 1;
}

/// The values of the tree stand in the same order in the text.
int SourceText::LineOf(const Json& value) const
{
    int before = 0;
    Visit(json, [&](const Json& each) { return &each == &value || (++before, false); });
    size_t at = 0;
    while ((at = text.find_first_not_of(" \t\r\n,:]}", at)) != std::string::npos) {
        const size_t end = EndOfToken(text, at), next = text.find_first_not_of(" \t\r\n", end);
        const bool isName = text[at] == '"' && next != std::string::npos && text[next] == ':';
        // For the 2 in {"a": 1, "b": [2]}, three values come before: the object, 1 and the list.
        // Names aren't counted, so the walk stops at the fourth value.
        if (!isName && before-- == 0) break;
        at = end;
    }
    return 1 + static_cast<int>(std::ranges::count(std::string_view(text).substr(0, at), '\n'));
}

}
