// The clips that have the scripts show a piece of the interface.

#include "cutscene/tracks/field_clip.h"
#include "host/object/value_range.h"

namespace Draxen::StoryTelling
{

// ---- The introduction of a character

struct CharacterAppearUIFields {
    int id = 0;

    // A template on t, so the same lines serve whichever type's builder is passed in.
    static void Save(auto& t) { t.Saved("id", &CharacterAppearUIFields::id); }
};

// The start and the end of the clip send a pair of commands with the same id. The
// using-declaration makes a plain id mean the saved field, whatever the other bases may declare.
struct CharacterAppearUIBehaviour : PlayableBehaviour, CharacterAppearUIFields, ILuaCutsceneCmd {
    using CharacterAppearUIFields::id;

    void OnPlay(Playable, const FrameData&) override { cmdLua("showCharacterAppear", id); }
    void OnPause(Playable, const FrameData&) override { cmdLua("hideCharacterAppear", id); }
};

using CharacterAppearUIClip =
    FieldClip<"Draxen.StoryTelling.CharacterAppearUIClip", CharacterAppearUIBehaviour, CharacterAppearUIFields, Can::Nothing>;
using CharacterAppearUITrack = SimpleTrack<"Draxen.StoryTelling.CharacterAppearUITrack">;

// ---- The name of a place

struct LandscapeNoticeBehaviour : PlayableBehaviour, ILuaCutsceneCmd {
    // The second comes before the first in these values. A new mark needs its own Constant in
    // Describe and a wider ValueRange there.
    enum class Mark : int { landmarkItem, primarysecondItem, primaryfirstItem };

    Mark mark = Mark::landmarkItem;
    std::string text;
    Vector2 pos;

    // This type sends nothing when the clip ends, so how long the notice stays is left to the
    // scripts.
    void OnPlay(Playable, const FrameData&) override
    {
        // Without a text no notice is sent. The mark goes out as a name, not a number: a value of
        // 1 becomes "primarysecondItem".
        if (!text.empty()) cmdLua("showLandscapeNotice", pos, TypeOf<Mark>().ValueName(static_cast<int>(mark)), text);
    }

    static void Describe(TypeBuilder<LandscapeNoticeBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.LandscapeNoticeBehaviour").Base<PlayableBehaviour>();
        t.Saved("mark", &LandscapeNoticeBehaviour::mark);
        t.Saved("text", &LandscapeNoticeBehaviour::text);
        t.Saved("pos", &LandscapeNoticeBehaviour::pos);
    }
};

// OnPlay gets the names it sends from this description, so changing a string here changes what the
// scripts receive, even if the enumerator keeps its C++ name.
static void Describe(TypeBuilder<LandscapeNoticeBehaviour::Mark>& t)
{
    using enum LandscapeNoticeBehaviour::Mark;
    t.Name("Draxen.StoryTelling.LandscapeNoticeBehaviour.Mark").Attribute(ValueRange{0, 2});
    t.Constant("landmarkItem", landmarkItem);
    t.Constant("primarysecondItem", primarysecondItem);
    t.Constant("primaryfirstItem", primaryfirstItem);
}

using LandscapeNoticeClip = SimpleClip<"Draxen.StoryTelling.LandscapeNoticeClip", LandscapeNoticeBehaviour, Can::Nothing>;
using LandscapeNoticeTrack = SimpleTrack<"Draxen.StoryTelling.LandscapeNoticeTrack">;

// ---- A character's line, for as long as the clip lasts

struct NpcDialogBehaviour : PlayableBehaviour, ILuaCutsceneCmd {
    int id = 10000;
    std::string text;
    // Overwritten at each OnPlay, so a saved value does not reach the scripts.
    float duration = 0;

    void OnPlay(Playable node, const FrameData&) override
    {
        // No command follows at the end of the clip, so its length goes along at the start: a clip
        // of 3.5 s sends 3.5.
        duration = static_cast<float>(node.duration());
        cmdLua("showNpcDialog", id, text, duration);
    }

    static void Describe(TypeBuilder<NpcDialogBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.NpcDialogBehaviour").Base<PlayableBehaviour>();
        t.Saved("id", &NpcDialogBehaviour::id);
        t.Saved("text", &NpcDialogBehaviour::text);
        t.Saved("duration", &NpcDialogBehaviour::duration);
    }
};

using NpcDialogClip = SimpleClip<"Draxen.StoryTelling.NpcDialogClip", NpcDialogBehaviour, Can::Nothing>;
using NpcDialogTrack = SimpleTrack<"Draxen.StoryTelling.NpcDialogTrack">;

// ---- Any panel

struct OpenUIPanelFields {
    int id = 0;
    // When false, this clip leaves the panel open after its end.
    bool endClose = false;
    int openParam = 0;

    static void Save(auto& t)
    {
        t.Saved("id", &OpenUIPanelFields::id);
        t.Saved("endClose", &OpenUIPanelFields::endClose);
        t.Saved("openParam", &OpenUIPanelFields::openParam);
    }
};

struct OpenUIPanelBehaviour : PlayableBehaviour, OpenUIPanelFields, ILuaCutsceneCmd {
    using OpenUIPanelFields::id;

    void OnPlay(Playable, const FrameData&) override { cmdLua("openUIPanel", id, openParam); }
    void OnPause(Playable, const FrameData&) override
    {
        // A pause within the clip closes the panel too, and OnPlay opens it again on resuming.
        // openParam plays no part here; closing goes by id alone.
        if (endClose) cmdLua("closeUIPanel", id);
    }
};

using OpenUIPanelClip = FieldClip<"Draxen.StoryTelling.OpenUIPanelClip", OpenUIPanelBehaviour, OpenUIPanelFields>;
using OpenUIPanelTrack = SimpleTrack<"Draxen.StoryTelling.OpenUIPanelTrack">;

// ---- A chat, and the chapter's title

struct PlayChatBehaviour : PlayableBehaviour, ILuaCutsceneCmd {
    int ChatID = 0;

    // Sent at each OnPlay, so a clip resumed after a pause sends it again.
    void OnPlay(Playable, const FrameData&) override { cmdLua("playChat", ChatID); }

    static void Describe(TypeBuilder<PlayChatBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.PlayChatBehaviour").Base<PlayableBehaviour>();
        t.Saved("ChatID", &PlayChatBehaviour::ChatID);
    }
};

// Has no settings; Describe only gives the type its name and base.
struct ShowChapterBehaviour : PlayableBehaviour, ILuaCutsceneCmd {
    void OnPlay(Playable, const FrameData&) override { cmdLua("event_showChapter"); }

    static void Describe(TypeBuilder<ShowChapterBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.ShowChapterBehaviour").Base<PlayableBehaviour>();
    }
};

using PlayChatClip = SimpleClip<"Draxen.StoryTelling.PlayChatClip", PlayChatBehaviour, Can::Nothing>;
using PlayChatTrack = SimpleTrack<"Draxen.StoryTelling.PlayChatTrack">;
using ShowChapterClip = SimpleClip<"Draxen.StoryTelling.ShowChapterClip", ShowChapterBehaviour, Can::Nothing>;
using ShowChapterTrack = SimpleTrack<"Draxen.StoryTelling.ShowChapterTrack">;

// Besides the clips and tracks, the list holds the types here that have a Describe of their own:
// the behaviours used with SimpleClip, and Mark. The two behaviours used with FieldClip are
// absent; their fields are described by Save in the Fields structs.
static const Registered<CharacterAppearUIClip, CharacterAppearUITrack, LandscapeNoticeBehaviour, LandscapeNoticeBehaviour::Mark,
                        LandscapeNoticeClip, LandscapeNoticeTrack, NpcDialogBehaviour, NpcDialogClip, NpcDialogTrack,
                        OpenUIPanelClip, OpenUIPanelTrack, PlayChatBehaviour, PlayChatClip, PlayChatTrack, ShowChapterBehaviour,
                        ShowChapterClip, ShowChapterTrack>
    registered;

}
