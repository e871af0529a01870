#pragma once

#include "host/object/member_path.h"
#include "support/cutscene_test.h"

/// For the tracks that act on the scene: a cutscene that has the camera, and objects to bind.
class CutsceneStage : public CutsceneTest
{
protected:
    using Clip = host::Ref<host::TimelineClip>;
    using Record = host::Ref<Draxen::Timeline::RefAsset>;

    void SetUp() override
    {
        CutsceneTest::SetUp();
        data->willAnimateCamera = data->isCameraCutscene = true;
        Run("dz.me:standAt(Vector4(2, 0, 2, 0))");
        Play(0.1);  // the view takes the stack of cameras
    }

    /// Shows exactly this time, without a frame.
    void At(double time) const
    {
        director().SetTime(time);
        director().Evaluate();
    }
    static void CrossFade(const Clip& earlier, const Clip& later)
    {
        earlier->blendOut = later->blendIn = earlier->end() - later->start;
    }
    template <class T>
    static void Set(const Clip& clip, std::string_view field, const T& value)
    {
        clip->asset->Class()->Path(field).Set(clip->asset.Get(), host::Value::Of(value));
    }

    /// Stands for an object that the test has made, which goes below the scene's "root".
    static Record InScene(const host::Ref<host::GameObject>& object)
    {
        const host::Ref<host::GameObject> root = host::GameObject::Find("root");
        object->transform().SetParent(&(root ? root : host::GameObject::Create("root"))->transform());
        const auto record = host::New<Draxen::Timeline::RefSceneObject>();
        record->objectPath = object->name;
        return record;
    }
    static Record Mark(std::string_view name, host::Vector3 position)
    {
        const host::Ref<host::GameObject> mark = host::GameObject::Create(name);
        mark->transform().SetPosition(position);
        return InScene(mark);
    }
    void Expose(const Clip& clip, const std::string& name, const Record& record) const
    {
        const auto key = host::New<Draxen::Timeline::ClipExposedRef>();
        key->clip = clip->asset;
        key->reference = name;
        data->reference.push_back({true, {}, {}, key, record});
    }

    template <class T = host::Transform>
    static host::Ref<T> Find(std::string_view path)
    {
        const host::Ref<host::GameObject> object = host::GameObject::Find(path);
        if (!object) throw std::invalid_argument("no object " + std::string(path));
        return object->GetComponent<T>();
    }
};
