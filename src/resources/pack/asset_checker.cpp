#include "resources/pack/asset_checker.h"

#include "core/text.h"
#include "host/assets/bundle_file.h"
#include "host/object/data_asset.h"
#include "host/object/no_case.h"
#include "host/render/render_settings.h"
#include "host/scene/game_object.h"

namespace Draxen::Pack
{

AssetChecker::AssetChecker(const SourceText& source, const std::vector<std::string>& blobs, const Sources& sources)
    : source(source), blobs(blobs), sources(sources)
{
    SourceText::Visit(source.json, [&](const Json& value) {
        if (const int64_t number = value.Long("id")) numbers.insert(number);
        return false;
    });
    if (!numbers.empty()) lastNumber = *numbers.rbegin();
}

void AssetChecker::Check(const Json& asset)
{
    const std::string name = asset.Text("type");
    if (name == "Template" || name == "Scene") return CheckObjects(asset);

    const Type* type = Type::Find(name);
    const Ref<Object> blank = type && type->Is(TypeOf<Object>()) ? dynamic_cast<Object*>(type->CreateBlank()) : nullptr;
    if (!blank) source.Refuse(asset, "there is no class of assets named \"" + name + "\"");
    if (const Json* number = asset.Find("blob")) {
        auto* content = dynamic_cast<BlobAsset*>(blank.Get());
        if (!content) source.Refuse(*number, name + " takes no blob");
        try {
            content->SetBlob({nullptr, Blob(number->AsLong())});
        } catch (const JsonError& error) {
            source.Refuse(*number, error.what());
        }
    }
    CheckFields(asset, *type, blank.Get(), BundleFile::AssetKeys);
    DestroyNow(blank.Get(), true);
}

void AssetChecker::CheckObjects(const Json& asset)
{
    const Json* objects = asset.Find("objects");
    if (!objects || objects->kind() != Json::Kind::List) source.Refuse(asset, "it has no list of objects");
    std::set<int64_t> above;
    int roots = 0;
    for (const Json& object : objects->Items()) {
        const Json* parent = object.Find("parent");
        if (!parent || parent->IsNull())
            ++roots;
        else if (!above.contains(object.Long("parent")))
            source.Refuse(*parent, "an object stands before its parent");
        above.insert(object.Long("id"));
        if (const Json* components = object.Find("components")) {
            for (const Json& component : components->Items()) CheckComponent(component);
        }
    }
    if (roots != 1 && asset.Text("type") == "Template") source.Refuse(*objects, "a template has one top-most object");
    if (const Json* settings = asset.Find("settings")) CheckFields(*settings, TypeOf<RenderSettings>(), nullptr);  // static ones
}

void AssetChecker::CheckComponent(const Json& component)
{
    const std::string name = component.Text("type");
    const Type* type = Type::Find(name);
    if (!type || !type->Is(TypeOf<Component>())) source.Refuse(component, "there is no component named \"" + name + "\"");
    const Ref<GameObject> owner = GameObject::Blank("");
    const Ref<Component> blank = owner->AddComponent(*type);
    if (const Json* fields = component.Find("fields")) CheckFields(*fields, *type, blank.Get());
    DestroyNow(owner.Get(), true);
}

void AssetChecker::CheckFields(const Json& json, const Type& type, void* object, std::span<const std::string_view> otherKeys)
{
    std::vector<Json::Member> fields;
    for (const Json::Member& field : json.Members()) {
        if (std::ranges::count(otherKeys, field.name)) continue;
        const auto isMeant = [&](const Member* member) { return member->saved && member->name == field.name; };
        if (std::ranges::none_of(type.members(), isMeant))
            source.Refuse(field.value, Format("{0} has no saved member \"{1}\"", type.name, field.name));
        fields.push_back(field);
    }
    const std::string why = WhyUnreadable(Json::Object(std::move(fields)), type, object);
    if (why.empty()) return;
    for (const Json::Member& field : json.Members()) {  // one by one, to find the culprit
        if (std::ranges::count(otherKeys, field.name)) continue;
        const std::string its = WhyUnreadable(Json::Object({field}), type, object);
        if (!its.empty()) source.Refuse(field.value, its);
    }
    source.Refuse(json, why);
}

std::string AssetChecker::WhyUnreadable(const Json& fields, const Type& type, void* object)
{
    try {
        JsonFields::Read(fields, type, object, this);
        return {};
    } catch (const std::exception& error) {
        return error.what();
    }
}

/// References aren't followed: it is enough that there is something to find.
Ref<Object> AssetChecker::Read(JsonView reference, const Type*)
{
    if (reference.kind() == Json::Kind::Text) {
        const std::string bundle = NoCase::Lower(reference.AsText().substr(0, reference.AsText().find('#')));
        if (!sources.contains(bundle)) throw JsonError("there is no bundle \"" + bundle + "\"");
        references.insert(bundle);
    } else if (!reference.IsNull() && !numbers.contains(reference.AsLong())) {
        throw JsonError("there is no object " + std::to_string(reference.AsLong()));
    }
    return {};
}

std::string_view AssetChecker::Blob(int64_t index)
{
    if (index < 0 || index >= static_cast<int64_t>(blobs.size())) throw JsonError("there is no such blob");
    return blobs[static_cast<size_t>(index)];
}

}
