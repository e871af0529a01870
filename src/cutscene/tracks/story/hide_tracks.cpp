// The clips that hide somebody while they play.

#include "cutscene/loan.h"
#include "cutscene/tracks/field_clip.h"

namespace Draxen::StoryTelling
{

// ---- The track's bound object

class HideModelBehaviour : public FrameEffect
{
public:
    void ProcessFrame(Playable, const FrameData&, Object* bound) override
    {
        // Hides once for each play. While no GameObject is bound, target stays empty and the next
        // frame tries again.
        if (target) return;
        target = dynamic_cast<GameObject*>(bound);
        if (!target) return;
        // Borrowed before the object is switched off, so that GiveBack has the earlier state to
        // return to.
        visibility.Borrow(target);
        target->SetActive(false);
    }

protected:
    void Undo() override
    {
        // Emptied so that the next ProcessFrame hides the object anew.
        target = nullptr;
        visibility.GiveBack();
    }

private:
    Ref<GameObject> target;
    Loan<Visibility> visibility;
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
    // Called with true on play and false on pause. Nothing is remembered in between: both calls
    // read the same fields, so they name the same characters as long as the fields stay unchanged.
    // With idMap {7, 9} the scripts get hideNpc(true, {7, 9}, 2) and later hideNpc(false, {7, 9},
    // 2).
    void Hide(bool hide) const
    {
        // The flag decides alone which list counts: idMap is ignored when it is set, categoryMap
        // when it is not. Without it, an empty idMap sends no command.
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

// An empty categoryMap gets no default here, unlike in HideNpcBehaviour: the scripts receive the
// empty list and a count of 0.
struct HidePlayerBehaviour : PlayableBehaviour, HidePlayerFields, ILuaCutsceneCmd {
    void OnPlay(Playable, const FrameData&) override { cmdLua("hidePlayer", true, categoryMap, categoryMap.size()); }
    void OnPause(Playable, const FrameData&) override { cmdLua("hidePlayer", false, categoryMap, categoryMap.size()); }
};

using HidePlayerClip = FieldClip<"Draxen.StoryTelling.HidePlayerClip", HidePlayerBehaviour, HidePlayerFields, Can::Nothing>;
using HidePlayerTrack = SimpleTrack<"Draxen.StoryTelling.HidePlayerTrack">;

static const Registered<HideModelClip, HideModelTrack, HideNpcBehaviour, HideNpcClip, HideNpcTrack, HidePlayerClip,
                        HidePlayerTrack>
    registered;

}
