#pragma once

#include "host/assets/asset_bundle.h"
#include "host/object/json_fields.h"

#include <list>

namespace host
{

class GameObject;
class Transform;

/// Makes the objects of a bundle from their description.
class AssetReader : public JsonFields::References
{
public:
    explicit AssetReader(AssetBundle& bundle, const AssetReader* includer = nullptr) : bundle(bundle), includer(includer) {}

    /// Registers the object under the entry before its fields are read, so that assets may refer to one another.
    void Read(AssetBundle::Entry& entry);
    /// What a living asset refers to may have been unloaded on its own: it is loaded again.
    void Restore(AssetBundle::Entry& entry);
    /// The top-most objects of an object list, asleep.
    std::vector<GameObject*> ReadObjects(JsonView list);

private:
    void RestoreMembers(const Type& type, void* object, JsonView content);
    void RestoreField(const FieldKind& kind, void* field, JsonView content);
    Ref<Object> Read(JsonView reference, const Type* wanted) override;
    Json Write(Object*) override { return {}; }
    std::string_view Blob(int64_t index) override { return bundle.file->Blob(index); }

    Ref<Object> Find(JsonView reference, const Type& wanted);

    // Objects are made first and their fields filled afterwards, when all exist that the fields may refer to.
    std::vector<GameObject*> MakeObjects(JsonView list, Transform* below = nullptr);
    void MakeObject(JsonView json, Transform* parent, std::vector<GameObject*>* roots = nullptr);
    GameObject* MakeIncluded(std::string_view reference, Transform* parent);
    GameObject* MakeTemplate(const AssetBundle::Entry& entry, Transform* parent);
    void MakeComponent(JsonView json, GameObject& object);
    void FillFields();

    AssetBundle& bundle;
    const AssetReader* const includer;
    const AssetBundle::Entry* reading = nullptr;   // the template
    std::list<AssetReader> included;               // each has its own numbers
    std::unordered_map<int64_t, Object*> objects;  // by their number in the file
    struct Unfilled {
        JsonView fields;
        Object* component;
    };
    std::vector<Unfilled> unfilled;
};

}
