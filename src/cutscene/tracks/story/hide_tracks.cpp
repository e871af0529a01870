// The clips that hide somebody while they play.

#include "cutscene/tracks/field_clip.h"

#include <unordered_map>

namespace Draxen::StoryTelling
{

// ---- The track's bound object. It is shown afterwards even if it was hidden before.

class HideModelBehaviour : public PlayableBehaviour
{
public:
    void ProcessFrame(Playable, const FrameData&, Object* bound) override
    {
        if (target) return;
        target = dynamic_cast<GameObject*>(bound);
        if (!target) return;
        ++hiders[target];
        target->SetActive(false);
    }
    void OnPause(Playable, const FrameData&) override { Show(); }

    // A paused cutscene that is stepped through hides it again, and no further pause follows.
    void OnShown(Playable, bool) override { Show(); }
    void OnGraphStop(Playable) override { Show(); }

private:
    void Show()
    {
        const auto hidden = hiders.find(std::exchange(target, nullptr));
        if (hidden == hiders.end() || --hidden->second > 0) return;
        const Ref<GameObject> object = hidden->first;
        hiders.erase(hidden);
        if (object) object->SetActive(true);
    }

    inline static auto& hiders = *new std::unordered_map<Ref<GameObject>, int>;  // how many clips hide it
    Ref<GameObject> target;
};

using HideModelClip = SimpleClip<"Draxen.StoryTelling.HideModelClip", HideModelBehaviour, Can::Nothing>;
using HideModelTrack = SimpleTrack<"Draxen.StoryTelling.HideModelTrack">;

// ---- The world's characters

class HideNpcBehaviour : public PlayableBehaviour, public ILuaCutsceneCmd
{
public:
    bool all = false;  // by category, else by id
    std::vector<std::string> categoryMap;
    std::vector<int> idMap;

    void OnPlay(Playable, const FrameData&) override { Hide(true); }
    void OnPause(Playable, const FrameData&) override { Hide(false); }

    static void Describe(TypeBuilder<HideNpcBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.HideNpcBehaviour").Base<PlayableBehaviour>();
        t.Saved("all", &HideNpcBehaviour::all);
        t.Saved("categoryMap", &HideNpcBehaviour::categoryMap);
        t.Saved("idMap", &HideNpcBehaviour::idMap);
    }

private:
    void Hide(bool hide) const
    {
        if (all) {
            const auto categories = categoryMap.empty() ? std::vector<std::string>{"npc", "monster"} : categoryMap;
            cmdLua("hideAllEntity", hide, categories, categories.size());
        } else if (!idMap.empty()) {
            cmdLua("hideNpc", hide, idMap, idMap.size());
        }
    }
};

using HideNpcClip = SimpleClip<"Draxen.StoryTelling.HideNpcClip", HideNpcBehaviour, Can::Nothing>;
using HideNpcTrack = SimpleTrack<"Draxen.StoryTelling.HideNpcTrack">;

// ---- The players

struct HidePlayerFields {
    std::vector<std::string> categoryMap;

    static void Save(auto& t) { t.Saved("categoryMap", &HidePlayerFields::categoryMap); }
};

class HidePlayerBehaviour : public PlayableBehaviour, public HidePlayerFields, public ILuaCutsceneCmd
{
public:
    void OnPlay(Playable, const FrameData&) override { cmdLua("hidePlayer", true, categoryMap, categoryMap.size()); }
    void OnPause(Playable, const FrameData&) override { cmdLua("hidePlayer", false, categoryMap, categoryMap.size()); }
};

using HidePlayerClip = FieldClip<"Draxen.StoryTelling.HidePlayerClip", HidePlayerBehaviour, HidePlayerFields, Can::Nothing>;
using HidePlayerTrack = SimpleTrack<"Draxen.StoryTelling.HidePlayerTrack">;

static const Registered<HideModelClip, HideModelTrack, HideNpcBehaviour, HideNpcClip, HideNpcTrack, HidePlayerClip,
                        HidePlayerTrack>
    registered;

}
