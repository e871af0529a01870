#pragma once

#include "host/assets/asset_bundle.h"
#include "host/object/json_fields.h"

namespace host
{

class GameObject;

/// Makes the objects of a bundle from their description.
class AssetReader : public JsonFields::References
{
public:
    explicit AssetReader(AssetBundle& bundle) : bundle(bundle) {}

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

    GameObject* ReadObject(JsonView json, std::vector<GameObject*>& roots);
    void ReadComponent(JsonView json, GameObject& object);

    AssetBundle& bundle;
    std::unordered_map<int64_t, Object*> objects;  // by their number in the file
    struct Unfilled {
        JsonView fields;
        Object* component;
    };
    std::vector<Unfilled> unfilled;
};

}
