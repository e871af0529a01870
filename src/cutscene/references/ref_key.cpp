/*
 * Binds objects into a timeline, each kind of key at its own sort of place: a track, a name that
 * the director resolves, or a field inside a clip. Callers can ask `IsRefMuted` whether a binding
 * matters and then pass the object to `SetReference`. Both kinds that write into clips end in
 * `BindInto`, which has the clip's track made again when the field's value has changed.
 */
#include "cutscene/references/ref_key.h"

#include "core/game_log.h"
#include "host/animation/animator.h"
#include "host/animation/timeline/timeline_director.h"
#include "host/animation/timeline/timeline_tracks.h"
#include "host/object/describe.h"
#include "host/object/member_path.h"

#include <algorithm>

namespace Draxen::Timeline
{

static bool Contains(const std::vector<Ref<Object>>& list, const Ref<Object>& object)
{
    return std::find(list.begin(), list.end(), object) != list.end();
}

bool TrackRef::IsRefMuted(const MutedSet& muted) const
{
    // An output that is missing or is no track counts as muted, since there is nothing to bind to.
    return !output.As<TimelineTrack>() || Contains(muted.tracks, output);
}

void TrackRef::SetReference(TimelineDirector& director, const Ref<Object>& object)
{
    const auto target = object.As<GameObject>();
    // An animation track moves its target through an `Animator`, so a target without one gets it
    // here, before the binding, along with a warning. Null and objects of other types go straight
    // to `Bind`.
    if (output.As<AnimationTrack>() && target && !target->GetComponent<Animator>()) {
        GameLog::Warn("{0} 动画 {1}轨道的目标物体{2}没有Animator组件", director.name(), output->GetName(), target->name);
        target->AddComponent<Animator>();
    }
    director.Bind(output.As<TimelineTrack>().Get(), object.Get());
}

bool ClipExposedRef::IsRefMuted(const MutedSet& muted) const
{
    // A missing clip doesn't mute this key, because the binding goes by `reference` and not
    // through the clip. `ClipFieldInfoRef` writes into its clip and so decides the other way.
    return clip && Contains(muted.clips, clip);
}

void ClipExposedRef::SetReference(TimelineDirector& director, const Ref<Object>& object)
{
    const auto target = object.As<GameObject>();
    // A `GameObject` that belongs to no scene is a template, and the name is left as it was. Null
    // is no template and is passed on to the director.
    const bool isTemplate = target && !target->scene();
    if (!isTemplate) director.SetReference(reference, object.Get());
}

/// False where the path leads nowhere.
static bool BindInto(ClipAsset& clip, const MemberPath& field, TimelineDirector& director, const Ref<Object>& object)
{
    // Read before the write, to compare what the field holds before and after. Binding the same
    // object twice therefore renews the track once at most, and a failed write doesn't renew it.
    const Ref<Object> before = field.Get(&clip).OrDefault<Ref<Object>>();
    if (!field.Set(&clip, Value::Of(object))) return false;
    if (field.Get(&clip).OrDefault<Ref<Object>>() != before) director.RenewTrackOf(clip);
    return true;
}

void ClipRef::SetReference(TimelineDirector& director, const Ref<Object>& object)
{
    // `fieldInfo` isn't saved, so a loaded key does nothing until the field has been chosen at run
    // time.
    if (clip && fieldInfo) BindInto(*clip, clip->Class()->Path(fieldInfo->name), director, object);
}

const Member* FieldInfoAndIndex::fieldInfo() const
{
    return serializableType.type ? serializableType.type->FindMember(fieldName) : nullptr;
}

void FieldInfoAndIndex::SetFieldInfo(const Member& field)
{
    // Built through the constructor, which also fills the bytes that are saved; setting `type`
    // alone would be lost on saving. `index` keeps its value.
    serializableType = SerializableType(field.owner);
    fieldName = field.name;
}

void ClipFieldInfoRef::OnEnable()
{
    // Saved steps hold their class as bytes. Until these are resolved, `fieldInfo()` gives null
    // and `SetRefObject` binds nothing.
    for (FieldInfoAndIndex& step : fieldInfos) step.serializableType.OnAfterDeserialize();
}

bool ClipFieldInfoRef::IsRefMuted(const MutedSet& muted) const
{
    return !clip || Contains(muted.clips, clip);
}

void ClipFieldInfoRef::SetReference(TimelineDirector& director, const Ref<Object>& object)
{
    if (!clip || fieldInfos.empty()) return;
    try {
        // An error is logged with the clip's name and class and goes no further, so one bad path
        // doesn't stop the caller.
        SetRefObject(director, object);
    } catch (const std::exception& error) {
        GameLog::Error("Cutscene Ref Error, {0} ({1})\n{2}", clip->name, clip->Class()->name, error.what());
    }
}

void ClipFieldInfoRef::SetRefObject(TimelineDirector& director, const Ref<Object>& object)
{
    std::string path;
    // Walks from the outermost step inwards, the reverse of the stored order. With `target` stored
    // first and the list `items` with index 2 second, the path grows from "items[2]" to
    // "items[2].target". A step whose member is unknown ends this without an error, while a
    // complete path that leads nowhere throws.
    for (auto step = fieldInfos.rbegin(); step != fieldInfos.rend(); ++step) {
        const Member* field = step->fieldInfo();
        if (!field) return;
        path += (path.empty() ? "" : ".") + step->fieldName;
        if (field->field && field->field->element) path += Format("[{0}]", step->index);
    }
    if (!BindInto(*clip, clip->Class()->Path(path), director, object)) throw std::out_of_range("there is no " + path);
}

void RefKey::Describe(TypeBuilder<RefKey>& t)
{
    // `type` isn't saved: a loaded key has it from the constructor of its class.
    t.Name("Draxen.Timeline.RefKey").Base<DataAsset>();
}

void NoneRef::Describe(TypeBuilder<NoneRef>& t)
{
    t.Name("Draxen.Timeline.NoneRef").Base<RefKey>();
}

void TrackRef::Describe(TypeBuilder<TrackRef>& t)
{
    t.Name("Draxen.Timeline.TrackRef").Base<RefKey>();
    t.Saved("output", &TrackRef::output);
}

void ClipExposedRef::Describe(TypeBuilder<ClipExposedRef>& t)
{
    t.Name("Draxen.Timeline.ClipExposedRef").Base<RefKey>();
    t.Saved("clip", &ClipExposedRef::clip);
    t.Saved("reference", &ClipExposedRef::reference);
}

void ClipRef::Describe(TypeBuilder<ClipRef>& t)
{
    t.Name("Draxen.Timeline.ClipRef").Base<RefKey>();
    t.Saved("clip", &ClipRef::clip);
}

void FieldInfoAndIndex::Describe(TypeBuilder<FieldInfoAndIndex>& t)
{
    t.Name("Draxen.Timeline.FieldInfoAndIndex");
    t.Saved("serializableType", &FieldInfoAndIndex::serializableType);
    t.Saved("fieldName", &FieldInfoAndIndex::fieldName);
    t.Saved("index", &FieldInfoAndIndex::index);
}

void ClipFieldInfoRef::Describe(TypeBuilder<ClipFieldInfoRef>& t)
{
    t.Name("Draxen.Timeline.ClipFieldInfoRef").Base<RefKey>();
    t.Saved("fieldInfos", &ClipFieldInfoRef::fieldInfos);
    t.Saved("clip", &ClipFieldInfoRef::clip);
}

static const Registered<RefKey, NoneRef, TrackRef, ClipExposedRef, ClipRef, FieldInfoAndIndex, ClipFieldInfoRef> registered;

}
