/*
 * Turns the description of a type into short Lua texts and pieces of JSON that use its members
 * with fitting and unfitting values. AddHostileSteps appends them in order: static members, then
 * members of an object, then saved members as content. Uses writes the calls and accesses for one
 * member, taking good values from Plausible and bad ones from Hostile, while HostileContent builds
 * the JSON. Nothing is run here: whoever runs the steps must supply the names in them, such as it,
 * gone and arrays.
 */
#include "script/hostile_steps.h"

#include "host/object/describe.h"
#include "host/object/value_range.h"
#include "script/lua_jit_arr_access.h"
#include "script/lua_table.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <sstream>

using namespace host;
using Subject = HostileStep::Subject;
using Texts = std::vector<std::string>;

namespace
{

// Members that get no script steps, since a call with plausible arguments could really do what the
// reason says. Names are full, class and member, and parted by spaces, so a literal that goes on
// in the next line must end in a space.
const struct {
    const char* reason;
    const char* members;
} leftOut[] = {
    {"ends or restarts the game",
     "Draxen.CommonInterface.ChangeToGameClean Draxen.Manager.ResourcesManager.ClearLocalData "
     "Draxen.Manager.WindowSizeManager.QuitAllProcesses Draxen.Update.VersionInterface.ConfirmUpdate "
     "Draxen.Utility.PUtil.QuitGame Draxen.Utility.PUtil.RebootGame HubSdkManager.OpenExitView"},
    {"takes all memory on purpose", "Draxen.Utility.TestUtil.OOMCrash"},
    {"writes where a path leads",
     "Draxen.CommonInterface.EnsureDir Draxen.Manager.DancerManager.SaveNotation "
     "Draxen.Manager.GameManager.SaveText Draxen.Manager.HttpManager.AsyncDownloadDataAndSave "
     "Draxen.Manager.KrVoiceManager.WriteVoiceFileToLocal Draxen.Manager.MusicianManager.SaveMusic "
     "Draxen.Manager.MusicianManager.SaveTempText Draxen.Manager.ScreenRecordingManager.InitPath "
     "Draxen.Manager.ScreenRecordingManager.StartRecord Draxen.Manager.ScreenShotManager.StartRecord "
     "Draxen.Manager.SingerManager.SaveSongLocal Draxen.Manager.SingerManager.SaveVocalLocal "
     "Draxen.Manager.TextureManager.SaveTextureByFile Draxen.Manager.TextureManager.SaveTextureByPath "
     "Draxen.Manager.TextureManager.WriteTextureConfig Draxen.RhythmEditorBridge.SaveRhythmFile "
     "Draxen.Utility.PUtil.CreateDirectory"},
    {"deletes files",
     "Draxen.Manager.DynamicDownloadPatchManager.DeletePatch Draxen.Manager.ScreenRecordingManager.DeleteScreenRecordFile "
     "Draxen.Manager.SingerManager.DeleteSongLocal Draxen.Manager.TextureManager.DeleteAllLocalTextureDir "
     "Draxen.Manager.TextureManager.DeleteLocalTexture Draxen.Manager.TextureManager.EmergencyDeleteTexture "
     "Draxen.Update.VersionInterface.RemovePatchFile Draxen.Utility.PUtil.DeleteFile SqliteController.DeleteFileIndexDBFile "
     "System.IO.FileInfo.Delete"},
};

// The name is built from the class that declares the member, so an inherited member is left out of
// derived types as well. The set is filled on the first call and kept.
bool IsLeftOut(const Member& member)
{
    static const std::set<std::string> names = [] {
        std::set<std::string> all;
        for (const auto& [reason, members] : leftOut) {
            std::istringstream list(members);
            all.insert(std::istream_iterator<std::string>(list), {});
        }
        return all;
    }();
    return names.contains(std::string(member.owner->name) + '.' + member.name);
}

// A null result means that the kind is no vector-like class; Plausible and Hostile both branch on
// that.
const char* VectorClass(Kind kind)
{
    switch (kind) {
        case Kind::Vector2: return "Vector2";
        case Kind::Vector3: return "Vector3";
        case Kind::Vector4: return "Vector4";
        case Kind::Quaternion: return "Quaternion";
        case Kind::Color: return "Color";
        default: return nullptr;
    }
}

/// "open" + the text `count` times + "close".
std::string Repeated(const std::string& open, const std::string& text, int count, const char* close)
{
    // The text appears once even for a count of 0. "Vector3.New(", "1", 3 and ")" give
    // Vector3.New(1, 1, 1).
    std::string all = open + text;
    for (int i = 1; i < count; ++i) all += ", " + text;
    return all + close;
}

bool IsSharedArray(const Type& type)
{
    return &type == &TypeOf<LuaCSMemory::LuaJitArrAccess>();
}

// Gives a Lua expression meant to pass the argument checks, so that a call gets as far as the
// member's own code. A list gets one plausible element, found by recursion.
std::string Plausible(const Holds& holds, const Samples& samples)
{
    if (const char* vector = VectorClass(holds.kind))
        return Repeated(std::string(vector) + ".New(", "1", FloatCount(holds.kind), ")");
    switch (holds.kind) {
        case Kind::Bool: return "true";
        case Kind::Integer: {
            // Where the type has a ValueRange its first value is used, as 1 might lie outside the
            // range.
            const auto* range = holds.type ? holds.type->Built().Attribute<ValueRange>() : nullptr;
            return std::to_string(range ? range->first : 1);
        }
        case Kind::View:
        case Kind::Text: return "'x'";
        case Kind::List: return holds.element ? "{" + Plausible(*holds.element, samples) + "}" : "{}";
        case Kind::Script: return "function() end";
        case Kind::Object:
        case Kind::Shared: {
            const Type& type = holds.type->Built();
            if (&type == &TypeOf<Type>()) return "Host.GameObject";
            if (&type == &TypeOf<Draxen::LuaTable>()) return "{}";
            if (IsSharedArray(type)) return "arrays[1]";
            // Without a sample there is no fitting object to pass, so the call is written with
            // nil.
            const std::string sample = samples.Expression(type);
            return sample.empty() ? "nil" : sample;
        }
        default: return "1";
    }
}

// A negative number, the largest signed 32-bit integer and NaN. Comparisons of NaN with a limit
// are false, so a range check that looks for values too low or too high lets it through.
const Texts HostileNumbers = {"-1", "2^31 - 1", "0 / 0"};

// Gives values of the wrong type or at the edge of the right one; nil and gone are tried for each
// kind. A list of Bool gets nil, gone, 7, {}, {nil}, {gone} and {7}.
Texts Hostile(const Holds& holds)
{
    Texts texts = {"nil", "gone"};
    const auto add = [&](const Texts& more) { texts.insert(texts.end(), more.begin(), more.end()); };
    if (const char* vector = VectorClass(holds.kind)) {
        for (const std::string& number : HostileNumbers)
            texts.push_back(Repeated(std::string(vector) + ".New(", number, FloatCount(holds.kind), ")"));
        return texts;
    }
    switch (holds.kind) {
        case Kind::Bool:
        case Kind::Script: add({"7"}); break;
        case Kind::Integer:
        case Kind::Number: add({"'x'"}), add(HostileNumbers); break;
        case Kind::View:
        case Kind::Text: add({"{}", "''"}); break;
        case Kind::List:
            add({"7", "{}"});
            if (!holds.element) break;
            for (const std::string& item : Hostile(*holds.element)) texts.push_back("{" + item + "}");
            break;
        case Kind::Object:
        case Kind::Shared:
            add({"7"});
            if (IsSharedArray(holds.type->Built())) add({"arrays[-1]", "arrays[2^31 - 1]", "arrays.nan"});
            // Any table fits this type, so the bad numbers go inside it, as in {-1, -1, -1}.
            if (&holds.type->Built() == &TypeOf<Draxen::LuaTable>()) {
                for (const std::string& number : HostileNumbers) texts.push_back(Repeated("{", number, 3, "}"));
            }
            break;
        default: add({"{}"}), add(HostileNumbers); break;
    }
    return texts;
}

// Writes one call in which the argument at index hostile is value and the others are plausible.
// With one bad argument at a time, a check on another argument can't hide what this one does. An
// index of -1 matches no argument.
std::string Call(const std::string& function, const Signature& signature, const Samples& samples, int hostile,
                 const std::string& value)
{
    std::string text = function + "(";
    for (int i = 0; i < signature.count; ++i)
        text += (i ? ", " : "") + (i == hostile ? value : Plausible(signature.params[i], samples));
    return text + ")";
}

/// What a script can do with a member of `owner`, an expression.
Texts Uses(const Member& member, const std::string& owner, const Samples& samples)
{
    Texts texts;
    switch (member.role) {
        case Member::Role::Constant: break;
        case Member::Role::Constructor:
        case Member::Role::Method:
            // Each overload gets one plausible call and then one for each parameter and hostile
            // value. A single Bool parameter makes four calls, with true, nil, gone and 7.
            for (const Member* overload = &member; overload; overload = overload->overload) {
                const std::string function = owner + (member.isStatic ? "." : ":") + member.name;
                texts.push_back(PlausibleCall(function, *overload->signature, samples));
                for (int i = 0; i < overload->signature->count; ++i) {
                    for (const std::string& value : Hostile(overload->signature->params[i]))
                        texts.push_back(Call(function, *overload->signature, samples, i, value));
                }
            }
            break;
        default: {
            const std::string place = owner + "['" + member.name + "']";  // some are named like a word of Lua
            const auto access = static_cast<int>(member.access);
            // Events get no assignment, whatever their access says.
            const bool isWritten = member.role != Member::Role::Event && access & static_cast<int>(Access::Write);
            if (isWritten) {
                // A property has no field, so the kind of its value comes from the setter's first
                // parameter. A writable member without a field therefore needs a setter.
                for (const std::string& value : Hostile(member.field ? member.field->holds : member.setSignature->params[0]))
                    texts.push_back(place + " = " + value);
            }
            // Reading comes after the writes, so it meets what they left behind. Lua doesn't
            // accept a bare expression as a statement, hence the local.
            if (access & static_cast<int>(Access::Read)) texts.push_back("local value = " + place);
        }
    }
    return texts;
}

/// JSON that content may have in a field.
Texts HostileContent(const Holds& holds, const FieldKind* field, int depth = 0)
{
    // 1e39 is valid JSON but lies above the largest float, about 3.4e38.
    const Texts numbers = {"-1", "2147483647", "1e39"};
    Texts texts = {"null", "\"x\"", "[]", "{}"};
    texts.insert(texts.end(), numbers.begin(), numbers.end());
    if (const int count = FloatCount(holds.kind)) {
        for (const std::string& number : numbers) texts.push_back(Repeated("[", number, count, "]"));
    }
    constexpr int MostDepth = 3;
    // A record that holds its own kind would otherwise be followed without end. At depth 3 just
    // the flat values above are given.
    if (depth == MostDepth) return texts;
    if (holds.kind == Kind::List && holds.element) {
        for (const std::string& item : HostileContent(*holds.element, field ? field->element : nullptr, depth + 1))
            texts.push_back("[" + item + "]");
    }
    if (!field || !field->record) return texts;
    // Each text sets one saved member and leaves the others out, as in {"level": -1}.
    for (const Member* member : field->record->Built().members()) {
        if (!member->saved) continue;
        for (const std::string& value :
             HostileContent(member->field ? member->field->holds : member->setSignature->params[0], member->field, depth + 1))
            texts.push_back("{\"" + std::string(member->name) + "\": " + value + "}");
    }
    return texts;
}

/// These come last, when the others have had the object as it was.
bool IsEnding(const Member* member)
{
    // The word may stand anywhere in the name, and case counts. A match that ends nothing merely
    // moves the member towards the end.
    return std::ranges::any_of(
        Texts{"Destroy", "Dispose", "Clear", "Release", "Unload", "Stop", "Remove"},
        [&](const auto& word) { return std::string_view(member->name).find(word) != std::string_view::npos; });
}

}

std::string PlausibleCall(const std::string& function, const Signature& signature, const Samples& samples)
{
    return Call(function, signature, samples, -1, {});
}

// Appends behind the steps already there and keeps the order, which matters: steps on one object
// meet what earlier ones did to it. Scripts for Living and Bare both call the object it; the
// subject tells the runner which kind of object is meant.
void AddHostileSteps(std::vector<HostileStep>& steps, const Type& type, const Samples& samples)
{
    std::vector<const Member*> members;
    for (const Member* member : type.members()) {
        if (member->access != Access::None && !IsLeftOut(*member)) members.push_back(member);
    }
    // The partition is stable, so both groups keep their order. firstEnding marks where the second
    // group starts; if there is none it is null and matches no member in the loop below.
    const auto endings = std::ranges::stable_partition(members, std::not_fn(IsEnding));
    const Member* const firstEnding = endings.empty() ? nullptr : endings.front();

    const auto add = [&](Subject subject, const Texts& texts) {
        for (const std::string& text : texts) steps.push_back({&type, subject, text});
    };
    // A step with an empty text closes a group. It is added only behind a step of the same type
    // and subject, so a group without steps gets none.
    const auto end = [&](Subject subject) {
        if (!steps.empty() && steps.back().type == &type && steps.back().subject == subject)
            steps.push_back({&type, subject, {}});
    };
    for (const Member* member : members) {
        // An inherited static member is left to the turn of the class that declares it.
        if (member->isStatic && member->owner == &type) add(Subject::Class, Uses(*member, std::string(type.name), samples));
    }
    end(Subject::Class);

    const bool isObject = type.Is(TypeOf<Object>());
    // An abstract class has no objects of its own, so its other members are walked with the types
    // derived from it. Types that are neither Object nor Shared end here too.
    if (type.isAbstract || (!isObject && !type.Is(TypeOf<Shared>()))) return;
    for (const Subject subject : {Subject::Living, Subject::Bare}) {
        if (subject == Subject::Living && !samples.Has(type)) continue;
        for (const Member* member : members) {
            if (member == firstEnding) end(subject);  // some frames with all that has been set
            // What a new object inherits is walked with its base.
            const bool isWalked = subject == Subject::Bare && member->owner != &type && !member->owner->isAbstract;
            // A living sample gets its inherited members as well. A bare object skips those of a
            // concrete base, but keeps those of an abstract one, because the return above gives
            // them no turn there.
            if (!member->isStatic && !isWalked) add(subject, Uses(*member, "it", samples));
        }
        end(subject);
    }

    if (!isObject) return;
    // Starts again from the full list of members: here it counts whether a member is saved, not
    // whether scripts may use it, so the filter above doesn't apply.
    for (const Member* member : type.members()) {
        if (!member->saved || member->owner != &type) continue;
        for (const std::string& value :
             HostileContent(member->field ? member->field->holds : member->setSignature->params[0], member->field))
            steps.push_back({&type, Subject::Content, "{\"" + std::string(member->name) + "\": " + value + "}"});
    }
    end(Subject::Content);
}
