/*
 * Checks asset descriptions by reading their fields into blank objects that are thrown away, so
 * the reader's own rules decide what is valid. Check registers the ids of all assets first, then
 * goes through them one at a time, adding the ids of their objects and components. While fields
 * are read, the checker is called back to resolve references and blobs and to report unknown keys.
 * Failures below are thrown as exceptions and become a Refuse at the JSON value to blame; the code
 * after a Refuse relies on its not returning. The bundles that references need are gathered on the
 * way.
 */
#include "resources/pack/asset_checker.h"

#include "core/text.h"
#include "host/assets/builtin_content.h"
#include "host/assets/bundle_file.h"
#include "host/assets/copies_template.h"
#include "host/assets/references.h"
#include "host/object/data_asset.h"
#include "host/object/no_case.h"
#include "host/render/render_settings.h"
#include "host/scene/game_object.h"
#include "host/scene/rect_transform.h"
#include "host/ui/ui_component.h"

namespace Draxen::Pack
{

namespace
{

constexpr SourceText::Key TemplateKeys[] = {{"id", Json::Kind::Int},
                                            {"type", Json::Kind::Text},
                                            {"name", Json::Kind::Text},
                                            {"names", Json::Kind::List},
                                            {"objects", Json::Kind::List}};
// A scene differs from a template only by its "settings".
constexpr SourceText::Key SceneKeys[] = {{"id", Json::Kind::Int},       {"type", Json::Kind::Text},
                                         {"name", Json::Kind::Text},    {"names", Json::Kind::List},
                                         {"objects", Json::Kind::List}, {"settings", Json::Kind::Object}};
// An object gets its parent either from "parent" in the flat list or by standing in another's
// "children"; CheckObject refuses both together.
constexpr SourceText::Key ObjectKeys[] = {
    {"id", Json::Kind::Int},        {"name", Json::Kind::Text},  {"parent", Json::Kind::Int},  {"include", Json::Kind::Text},
    {"layer", Json::Kind::Int},     {"tag", Json::Kind::Text},   {"active", Json::Kind::Bool}, {"position", Json::Kind::List},
    {"rotation", Json::Kind::List}, {"scale", Json::Kind::List}, {"rect", Json::Kind::Object}, {"components", Json::Kind::List},
    {"children", Json::Kind::List}};
constexpr SourceText::Key ComponentKeys[] = {
    {"id", Json::Kind::Int}, {"type", Json::Kind::Text}, {"enabled", Json::Kind::Bool}, {"fields", Json::Kind::Object}};

// A missing key and a value that is no list both give an empty span, so callers can loop without a
// check. The span points into the owner, which must outlive it.
std::span<const Json> ItemsOf(const Json& owner, std::string_view key)
{
    const Json* list = owner.Find(key);
    return list && list->kind() == Json::Kind::List ? std::span(list->Items()) : std::span<const Json>();
}

// Takes the first object for the root, as parents stand before their children. Null when there are
// no objects.
const Json* RootOf(const Json& asset)
{
    const auto objects = ItemsOf(asset, "objects");
    return objects.empty() ? nullptr : &objects[0];
}

// Null for any bundle but the built-in one, which sends Read on to the catalog.
Ref<Object> MadeInCode(std::string_view reference)
{
    const AssetName name(reference);
    return NoCase::Equal(name.bundle, BuiltinContent::BundleName) ? BuiltinContent::MadeInCode(name.asset) : nullptr;
}

/// A blank object that is destroyed with its scope.
struct Scratch {
    Ref<Object> object;
    ~Scratch() { DestroyNow(object.Get(), true); }
};

/// Whether a reference by number means the template as a whole.
bool IsRootOf(const Json& asset, const Json& reference)
{
    const Json* root = RootOf(asset);
    // In a template with id 5 whose first object has id 6, both 5 and 6 mean the whole, while 7
    // for a child doesn't. References by text are left to CheckBrought.
    return reference.kind() == Json::Kind::Int &&
           (reference.AsInt() == asset.Long("id", -1) || (root && reference.AsInt() == root->Long("id", -1)));
}

/// The template that comes with an object or a component of another one; none for all else.
const Json* BroughtBy(const Json& value)
{
    if (value.kind() != Json::Kind::Object) return nullptr;
    // An object names its template in "include"; a component does so in the field that the
    // CopiesTemplate attribute of its class points to. The result may be a number or a text.
    if (!value.Text("include").empty()) return value.Find("include");
    const Json* fields = value.Find("fields");
    const Type* type = fields ? Type::Find(value.Text("type")) : nullptr;
    const CopiesTemplate* copies = type ? type->Attribute<CopiesTemplate>() : nullptr;
    return copies ? fields->Find(copies->field) : nullptr;
}

void CheckPlace(const SourceText& source, const Json& object)
{
    if (object.Int("layer") < 0 || object.Int("layer") > 31) source.Refuse(object["layer"], "layers go from 0 to 31");
    // This relies on the kinds of numbers standing side by side in Json::Kind, from Int to Double.
    const auto isNumber = [](const Json& item) { return item.kind() >= Json::Kind::Int && item.kind() <= Json::Kind::Double; };
    for (const std::string_view key : {"position", "rotation", "scale"}) {
        const auto numbers = ItemsOf(object, key);
        // Only too many numbers are refused: a position of two passes, one of four doesn't, and a
        // rotation may have four.
        if (numbers.size() > (key == "rotation" ? 4 : 3) || !std::ranges::all_of(numbers, isNumber))
            source.Refuse(object[key], Format("this is no {0}", key));
    }
}

}

void AssetChecker::Check(std::span<const Json> assets)
{
    // All assets come first, so that one can refer to another further down.
    for (const Json& asset : assets) AddId(asset, {AssetCatalog::ClassOf(asset), RootOf(asset)});
    const auto ofAssets = ids;
    for (const Json& each : assets) {
        asset = &each;
        CheckAsset(each);
        // Ids of objects and components count only within their asset: two templates may both have
        // an object 10, but neither may reuse the id of an asset.
        ids = ofAssets;
    }
}

void AssetChecker::AddId(const Json& owner, Target target)
{
    const Json* id = owner.Find("id");
    if (!id) return;
    if (id->kind() != Json::Kind::Int) source.Refuse(*id, "an id is a whole number");
    if (!ids.emplace(id->AsInt(), target).second) source.Refuse(*id, Format("the id {0} is used twice", id->AsInt()));
    // Unlike ids, this isn't set back between assets, so it covers the whole source.
    lastNumber = std::max<int64_t>(lastNumber, id->AsInt());
}

void AssetChecker::CheckAsset(const Json& asset)
{
    const std::string name = asset.Text("type");
    if (name == "Template" || name == "Scene") return CheckObjects(asset);

    const Type* type = Type::Find(name);
    // An unknown class, one that is no Object and one that yields no blank all end in the same
    // refusal.
    const Ref<Object> blank = type && type->Is(TypeOf<Object>()) ? dynamic_cast<Object*>(type->CreateBlank()) : nullptr;
    if (!blank) source.Refuse(asset, "there is no class of assets named \"" + name + "\"");
    const Scratch scratch{blank};
    if (const Json* number = asset.Find("blob")) {
        auto* content = dynamic_cast<BlobAsset*>(blank.Get());
        if (!content) source.Refuse(*number, name + " takes no blob");
        try {
            // The blank gets the real bytes, so its class can object to them. A bad index throws
            // the same kind of error and is refused here too.
            content->SetBlob({nullptr, Blob(number->AsLong())});
        } catch (const JsonError& error) {
            source.Refuse(*number, error.what());
        }
    }
    // Keys outside AssetKeys are read as fields of the asset, in addition to those under "fields".
    CheckFields(asset, *type, blank.Get(), BundleFile::AssetKeys);
    if (const Json* fields = asset.Find("fields")) {
        if (fields->kind() != Json::Kind::Object) source.Refuse(*fields, "\"fields\" must be an object");
        CheckFields(*fields, *type, blank.Get());
    }
}

void AssetChecker::CheckObjects(const Json& asset)
{
    const Json* objects = asset.Find("objects");
    if (!objects || objects->kind() != Json::Kind::List) source.Refuse(asset, "it has no list of objects");
    const bool isTemplate = asset.Text("type") == "Template";
    source.CheckKeys(asset, isTemplate ? std::span<const SourceText::Key>(TemplateKeys) : SceneKeys);

    std::vector<const Json*> components;
    int roots = 0;
    for (const Json& object : objects->Items()) {
        const Json* parent = object.Find("parent");
        if (!parent || parent->IsNull()) {
            ++roots;
        } else {
            const auto above = ids.find(object.Long("parent"));
            // The parent must be an object met before; components have no object in their target.
            // The asset's own id does have one, its root, and so is ruled out separately: with
            // asset 1 and root 2, a parent may be 2 but not 1.
            if (above == ids.end() || !above->second.object || above->first == asset.Long("id", -1))
                source.Refuse(*parent, "an object stands before its parent");
        }
        CheckObject(object, components);
    }
    // Nested children aren't counted, and a scene may have any number of top-most objects.
    if (roots != 1 && isTemplate) source.Refuse(*objects, "a template has one top-most object");
    for (const Json* component : components) CheckComponent(*component);
    if (const Json* settings = asset.Find("settings")) CheckFields(*settings, TypeOf<RenderSettings>(), nullptr);  // static ones
}

/// The fields of its components wait until all ids are known.
void AssetChecker::CheckObject(const Json& object, std::vector<const Json*>& components)
{
    source.CheckKeys(object, ObjectKeys);
    AddId(object, {&TypeOf<GameObject>(), &object});
    CheckPlace(source, object);
    if (const Json* rect = object.Find("rect")) {
        // The component needs an object to sit on, and this one is destroyed at the end of the
        // block.
        const Ref<GameObject> owner = GameObject::Blank("");
        const Scratch scratch{owner};
        CheckFields(*rect, TypeOf<RectTransform>(), owner->AddComponent<RectTransform>().Get());
    }
    if (const Json* include = object.Find("include")) {
        try {
            std::vector<const Json*> bringers = {asset};
            CheckBrought(*include, bringers);
            // Only the bundle named here is noted, not those of templates further down that
            // CheckBrought visits.
            NeedBundleOf(include->AsText());
        } catch (const JsonError& error) {
            source.Refuse(*include, error.what());
        }
    }
    for (const Json& component : ItemsOf(object, "components")) {
        source.CheckKeys(component, ComponentKeys);
        const std::string name = component.Text("type");
        const Type* type = Type::Find(name);
        if (!type || !type->Is(TypeOf<Component>())) source.Refuse(component, "there is no component named \"" + name + "\"");
        AddId(component, {type});
        components.push_back(&component);
    }
    for (const Json& child : ItemsOf(object, "children")) {
        if (const Json* parent = child.Find("parent")) source.Refuse(*parent, "a child has its parent already");
        CheckObject(child, components);
    }
}

/// Throws when a template is missing or, through any others, brings itself along.
void AssetChecker::CheckBrought(const Json& brought, std::vector<const Json*>& bringers) const
{
    if (IsRootOf(*bringers.back(), brought)) throw JsonError("the template includes itself");
    if (brought.kind() != Json::Kind::Text) return;  // another part of the same source
    const Json& other = catalog.Find(brought.AsText(), TypeOf<GameObject>());
    // Compares addresses, and the catalog holds copies of its own, so the source's asset at the
    // start of bringers never matches. A circle is still found one round later: if A includes B
    // and B includes A, the list grows to A, B, A's copy, and then B is met again.
    if (std::ranges::count(bringers, &other)) throw JsonError(Format("the template \"{0}\" includes itself", brought.AsText()));
    bringers.push_back(&other);
    SourceText::Visit(other, [&](const Json& value) {
        if (const Json* next = BroughtBy(value)) CheckBrought(*next, bringers);
        return false;
    });
    // The list holds only the current path, so a template may bring the same other one twice side
    // by side.
    bringers.pop_back();
}

void AssetChecker::CheckComponent(const Json& component)
{
    // CheckObject has refused unknown classes before the component got here.
    const Type& type = *Type::Find(component.Text("type"));
    const Ref<GameObject> owner = GameObject::Blank("");
    const Scratch scratch{owner};
    const Ref<Component> blank = owner->AddComponent(type);
    if (const Json* fields = component.Find("fields")) CheckFields(*fields, type, blank.Get());
    // Read has noted the bundle while the fields were checked, so what is left is to look for a
    // circle.
    if (const Json* brought = BroughtBy(component)) {
        try {
            std::vector<const Json*> bringers = {asset};
            CheckBrought(*brought, bringers);
        } catch (const JsonError& error) {
            source.Refuse(*brought, error.what());
        }
    }
}

void AssetChecker::CheckFields(const Json& json, const Type& type, void* object, std::span<const std::string_view> otherKeys)
{
    std::vector<Json::Member> fields;
    const auto isField = [&](const Json::Member& member) { return !std::ranges::count(otherKeys, member.name); };
    std::ranges::copy_if(json.Members(), std::back_inserter(fields), isField);
    // All fields are read together first; only a failure costs the separate readings below.
    const std::string why = WhyUnreadable(Json::Object(std::move(fields)), type, object);
    if (why.empty()) return;

    for (const Json::Member& field : json.Members()) {  // one by one, to find the culprit
        const std::string its = isField(field) ? WhyUnreadable(Json::Object({field}), type, object) : "";
        if (its.empty()) continue;
        const Json* culprit = nullptr;
        // When an unknown key is nested in the field, the blame goes to its value: for {"a": {"b":
        // 1}} with b unknown, to the 1. Otherwise it goes to the whole field.
        SourceText::Visit(field.value, [&](const Json& value) { return (culprit = value.Find(unknownKey)) != nullptr; });
        source.Refuse(culprit ? *culprit : field.value, its);
    }
    // Reached when each field can be read alone but not all together.
    source.Refuse(json, why);
}

std::string AssetChecker::WhyUnreadable(const Json& fields, const Type& type, void* object)
{
    // A key left from an earlier failure would lead CheckFields to the wrong culprit.
    unknownKey.clear();
    try {
        JsonFields::Read(fields, type, object, this);
        return {};
    } catch (const std::exception& error) {
        return error.what();
    }
}

std::string AssetChecker::HasNo(const Type& type, std::string_view key)
{
    std::vector<std::string> names;
    for (const Member* member : type.members()) {
        if (member->saved) names.emplace_back(member->name);
    }
    const std::string_view its = type.name.empty() ? "the record" : type.name;
    return Format("{0} has no saved member \"{1}\", but {2}", its, key, names.empty() ? "none" : Join(names, ", "));
}

void AssetChecker::OnUnknownKey(const Type& type, std::string_view key)
{
    // Stored before the throw, since the exception carries just the message and CheckFields needs
    // the key.
    unknownKey = key;
    throw JsonError(HasNo(type, key));
}

/// References aren't followed: it is enough that there is something of the right class to find.
Ref<Object> AssetChecker::Read(JsonView reference, const Type* wanted)
{
    if (reference.IsNull()) return {};
    const Type& type = wanted ? wanted->Built() : TypeOf<Object>();
    Target target;
    if (reference.kind() != Json::Kind::Text) {
        const auto found = ids.find(reference.AsLong());
        // Scenes and assets of unknown classes have an id but no type, so they can't be referred
        // to. Past this test target.type isn't null.
        if (found == ids.end() || !found->second.type) throw JsonError(Format("there is no object {0}", reference.AsLong()));
        target = found->second;
    } else if (const Ref<Object> made = MadeInCode(reference.AsText())) {
        target = {made.TypeOf()};
    } else {
        // The catalog knows no components, so a wanted one is looked for on the template that
        // carries it.
        const Json& asset = catalog.Find(reference.AsText(), type.Is(TypeOf<Component>()) ? TypeOf<GameObject>() : type);
        target = {AssetCatalog::ClassOf(asset), RootOf(asset)};
        NeedBundleOf(reference.AsText());
    }
    // A good reference is answered with null too, and only an exception tells of a bad one. The
    // second case lets a reference to an object stand for a component on it.
    if (target.type->Is(type) || (target.object && HasComponent(*target.object, type))) return {};
    throw JsonError(WrongClass(*target.type, type));
}

bool AssetChecker::HasComponent(const Json& object, const Type& wanted) const
{
    if (!wanted.Is(TypeOf<Component>())) return false;
    std::set<const Json*> seen;
    // Goes from an object to the root of the template it includes, and on from there. Read may run
    // before a circle has been refused, so seen ends the walk when an object comes up again.
    for (const Json* each = &object; each && seen.insert(each).second;) {
        // Each object has a transform without listing it among its components; "rect" makes it a
        // RectTransform.
        if ((each->Find("rect") ? TypeOf<RectTransform>() : TypeOf<Transform>()).Is(wanted)) return true;
        for (const Json& component : ItemsOf(*each, "components")) {
            const Type* type = Type::Find(component.Text("type"));
            if (!type) continue;
            // A UiComponent counts as bringing a RectTransform, even without "rect".
            if (type->Is(wanted) || (type->Is(TypeOf<UiComponent>()) && TypeOf<RectTransform>().Is(wanted))) return true;
        }
        each = each->Find("include") ? RootOf(catalog.Find(each->Text("include"), TypeOf<GameObject>())) : nullptr;
    }
    return false;
}

void AssetChecker::NeedBundleOf(std::string_view reference)
{
    // In lower case a bundle is kept once, however it is spelled: "UI#a" and "ui#b" both give
    // "ui".
    references.insert(NoCase::Lower(AssetName(reference).bundle));
}

std::string_view AssetChecker::Blob(int64_t index)
{
    // Compared as signed numbers, so a negative index is refused before the cast could turn it
    // into a huge one.
    if (index < 0 || index >= static_cast<int64_t>(blobs.size())) throw JsonError("there is no such blob");
    return blobs[static_cast<size_t>(index)];
}

}
