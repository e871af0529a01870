#pragma once

#include "cutscene/references/serializable_type.h"
#include "host/object/data_asset.h"

namespace Draxen::Timeline
{

enum class RefType : int { None = 1, TrackBinding, ClipExpoRef, ClipRef, ClipFieldInfoRef };

/// The tracks that a cutscene has muted, and their clips.
struct MutedSet {
    std::vector<Ref<Object>> tracks, clips;
};

/// Where in a timeline an object is bound. A graph's behaviours are copies of the clips: for an object that comes into a clip
/// later, that clip's track is made again.
class RefKey : public DataAsset
{
public:
    RefType type = RefType::None;

    virtual bool IsRefMuted(const MutedSet& muted) const { return false; }
    virtual void SetReference(TimelineDirector& director, const Ref<Object>& object) {}

    static void Describe(TypeBuilder<RefKey>& t);
};

/// Binds nothing, so its object is never created.
class NoneRef : public RefKey
{
public:
    static void Describe(TypeBuilder<NoneRef>& t);
};

class TrackRef : public RefKey
{
public:
    Ref<Object> output;  // the track

    TrackRef() { type = RefType::TrackBinding; }
    bool IsRefMuted(const MutedSet& muted) const override;
    void SetReference(TimelineDirector& director, const Ref<Object>& object) override;

    static void Describe(TypeBuilder<TrackRef>& t);
};

/// Binds to a name that a clip resolves through the director.
class ClipExposedRef : public RefKey
{
public:
    Ref<ClipAsset> clip;
    std::string reference;

    ClipExposedRef() { type = RefType::ClipExpoRef; }
    bool IsRefMuted(const MutedSet& muted) const override;
    void SetReference(TimelineDirector& director, const Ref<Object>& object) override;

    static void Describe(TypeBuilder<ClipExposedRef>& t);
};

/// Binds into a field of a clip that is chosen at run time.
class ClipRef : public RefKey
{
public:
    Ref<ClipAsset> clip;
    const Member* fieldInfo = nullptr;

    ClipRef() { type = RefType::ClipRef; }
    void SetReference(TimelineDirector& director, const Ref<Object>& object) override;

    static void Describe(TypeBuilder<ClipRef>& t);
};

/// One step of the path to a field.
struct FieldInfoAndIndex {
    SerializableType serializableType;  // the class that has the field
    std::string fieldName;
    int index = 0;  // where the field is a list

    const Member* fieldInfo() const;
    void SetFieldInfo(const Member& field);

    static void Describe(TypeBuilder<FieldInfoAndIndex>& t);
};

/// Binds into a field of a clip, or of a record or list inside it.
class ClipFieldInfoRef : public RefKey
{
public:
    std::vector<FieldInfoAndIndex> fieldInfos;  // the innermost step first
    Ref<ClipAsset> clip;

    ClipFieldInfoRef() { type = RefType::ClipFieldInfoRef; }
    bool IsRefMuted(const MutedSet& muted) const override;
    void SetReference(TimelineDirector& director, const Ref<Object>& object) override;

    static void Describe(TypeBuilder<ClipFieldInfoRef>& t);

protected:
    void OnEnable() override;

private:
    void SetRefObject(TimelineDirector& director, const Ref<Object>& object);
};

}
