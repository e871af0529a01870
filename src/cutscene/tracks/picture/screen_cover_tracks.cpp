// The tracks that cover the screen with plain colour: bars, fades and flashes.

#include "cutscene/environment_handle.h"
#include "cutscene/story_utils.h"
#include "cutscene/tracks/field_clip.h"
#include "cutscene/tracks/script_answers.h"
#include "host/device/screen_info.h"
#include "host/ui/image.h"

namespace Draxen::StoryTelling
{

// ---- Bars

struct FrameSizeFields {
    float edgeHeight = 0;    // of each bar, in the units of the story canvas
    bool useFullHD = false;  // instead, bars that leave a picture of 16:9
    bool useWideHD = false;  // or of 21:9, which wins

    // The strings name the values in saved cutscenes, so a member can be renamed on its own, but a
    // changed string no longer matches what was saved.
    static void Save(auto& t)
    {
        t.Saved("edgeHeight", &FrameSizeFields::edgeHeight);
        t.Saved("useFullHD", &FrameSizeFields::useFullHD);
        t.Saved("useWideHD", &FrameSizeFields::useWideHD);
    }
};

// Holds one clip's settings and turns them into a bar height. The mixer calls Height in each frame
// and keeps no result, so a change of screen size takes effect at once.
struct FrameSizeBehaviour : PlayableBehaviour, FrameSizeFields, IRequireEnv {
    /// On a wider screen it is negative, which draws nothing. The screen may be turned meanwhile.
    float Height() const
    {
        if (!useWideHD && !useFullHD) return edgeHeight;
        // The height that a picture of the full screen width needs, in pixels. On a screen of 1920
        // by 1200, 16:9 needs 1920 / 16 * 9 = 1080.
        const float pictureHeight = static_cast<float>(ScreenInfo::width) / (useWideHD ? 21.0f : 16.0f) * 9;
        // The share of the screen that the picture leaves free, here 1 - 1080 / 1200 = 0.1. A
        // share has no unit, so it carries over from pixels to canvas units.
        const float freePart = 1 - pictureHeight / static_cast<float>(ScreenInfo::height);
        // Each of the two bars gets half of the free share. On a canvas 1000 units high that is
        // 0.1 * 0.5 * 1000 = 50.
        return freePart * 0.5f * static_cast<float>(EnvironmentHandle::GetUI(env)->height);
    }
};

class FrameSizeMixerBehaviour : public PlayableBehaviour, public IRequireEnv
{
public:
    void OnGraphStart(Playable) override
    {
        // The canvas has to come first, as CreateEdge puts the bars under it. They start with no
        // height and stay unseen until a clip gives them one.
        canvas = Utils::CreateSubCanvas(env, "CutsceneFrameEdge", 0);
        top = CreateEdge("top", 1);
        bottom = CreateEdge("bottom", 0);
        UpdateHeight(0);
    }

    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        float height = 0;
        // The weight scales the height, so a clip that blends in slides its bars in: 80 units at
        // weight 0.25 give 20. Two clips at 0.5 with 100 and 200 give 150. Without an active clip
        // the sum is 0 and the bars close.
        for (const auto& input : Inputs<FrameSizeBehaviour>(node)) height += input.weight * input.behaviour.Height();
        UpdateHeight(height);
    }

    void OnGraphStop(Playable) override { Utils::DeleteEngineObject(canvas.Get()); }

private:
    // Makes a black bar along the top (edge 1) or the bottom (edge 0) of the canvas.
    Ref<RectTransform> CreateEdge(std::string_view name, float edge) const
    {
        RectTransform& bar = Utils::CreateRect(name, &canvas->transform());
        bar.gameObject().AddComponent<Image>()->SetColor(Color::Black);
        // Both anchors lie on the same edge, from the left side to the right. The width therefore
        // follows the canvas, and the height is exactly what UpdateHeight sets.
        bar.SetAnchorMin({0, edge});
        bar.SetAnchorMax({1, edge});
        // The pivot lies on the screen's edge too, so a bar that grows does so towards the middle
        // of the picture.
        bar.SetPivot({edge, edge});
        bar.SetAnchoredPosition({0, 0});
        return &bar;
    }

    void UpdateHeight(float height) const
    {
        // With the anchors spread over the full width, an x of 0 means as wide as the canvas, not
        // without width.
        if (top) top->SetSizeDelta({0, height});
        if (bottom) bottom->SetSizeDelta({0, height});
    }

    Ref<GameObject> canvas;
    Ref<RectTransform> top, bottom;
};

using FrameSizeClip = FieldClip<"Draxen.StoryTelling.FrameSizeClip", FrameSizeBehaviour, FrameSizeFields, Can::Blend>;
using FrameSizeTrack = SimpleTrack<"Draxen.StoryTelling.FrameSizeTrack", FrameSizeMixerBehaviour>;

// ---- The whole screen

/// Owns an image over a whole canvas, beneath all else on it: the scripts' canvas or, without scripts, one of its own.
class ScreenCoverMixer : public PlayableBehaviour, public ILuaCutsceneCmd, public IRequireEnv
{
public:
    void OnDestroyed(Playable) override
    {
        // The image may lie on the scripts' canvas, which isn't deleted here, so it has to be
        // removed by itself. `canvas` is set only if this mixer made one.
        Utils::DeleteObjectOf(image);
        Utils::DeleteEngineObject(canvas.Get());
    }

protected:
    void CoverScriptCanvas(Playable node, const Color& color)
    {
        const Ref<Transform> parent = ScriptCanvas(cmdLua);
        // OnPlay may come again after a pause, and an image that still exists is kept. If the
        // scripts give no canvas, there is no image and Paint does nothing.
        if (parent && !image && node.IsValid()) CreateImage(*parent, color);
    }

    void CoverOwnCanvas(std::string_view name, const Color& color)
    {
        if (canvas) return;
        canvas = Utils::CreateSubCanvas(env, name, 0);
        CreateImage(canvas->transform(), color);
    }

    void Paint(const Color& color) const
    {
        if (!image) return;
        image->SetColor(color);
        image->raycastTarget = color.a > 0;  // once it has faded, touches reach what lies beneath
    }

    Ref<Image> image;

private:
    void CreateImage(Transform& parent, const Color& color)
    {
        RectTransform& rect = Utils::CreateRect("Color", &parent);
        rect.SetAsFirstSibling();
        Utils::Stretch(rect, {0, 0});
        image = rect.gameObject().AddComponent<Image>();
        // Gives the image its first colour at once, before any frame has been processed.
        Paint(color);
    }

    // Stays empty while the image lies on the scripts' canvas.
    Ref<GameObject> canvas;
};

struct BlackScreenFields {
    float from = 1, to = 0;  // the alpha at the clip's start and end

    static void Save(auto& t)
    {
        t.Saved("from", &BlackScreenFields::from);
        t.Saved("to", &BlackScreenFields::to);
    }
};

struct BlackScreenBehaviour : PlayableBehaviour, BlackScreenFields {};

/// Its image stays through a pause.
struct BlackScreenMixerBehaviour : ScreenCoverMixer {
    void OnPlay(Playable node, const FrameData&) override
    {
        // With an alpha of 0 nothing shows until ProcessFrame paints the first real value.
        constexpr Color clear{1, 1, 1, 0};
        if (cmdLua)
            CoverScriptCanvas(node, clear);
        else
            CoverOwnCanvas("BlackScreen", clear);
    }

    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        float alpha = 0;
        for (const auto& input : Inputs<BlackScreenBehaviour>(node)) {
            const float progress = static_cast<float>(Progress(input.node));
            // The weight only decides whether a clip counts and doesn't scale its alpha; the fade
            // comes from the progress alone. From 1 to 0, a clip at a quarter of its length gives
            // 0.75. Without an active clip the alpha is 0, which clears the screen.
            if (input.weight > 0) alpha += Mathx::Lerp(input.behaviour.from, input.behaviour.to, progress);
        }
        Paint({0, 0, 0, alpha});
    }
};

using BlackScreenClip = FieldClip<"Draxen.StoryTelling.BlackScreenClip", BlackScreenBehaviour, BlackScreenFields, Can::Nothing>;
using BlackScreenTrack = SimpleTrack<"Draxen.StoryTelling.BlackScreenTrack", BlackScreenMixerBehaviour>;

struct ScreenColorBehaviour : PlayableBehaviour {
    Color color = Color::Black;

    static void Describe(TypeBuilder<ScreenColorBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.ScreenColorBehaviour").Base<PlayableBehaviour>();
        t.Saved("color", &ScreenColorBehaviour::color);
    }
};

/// On the scripts' canvas its image goes with each pause.
struct ScreenColorMixerBehaviour : ScreenCoverMixer {
    void OnCreated(Playable) override
    {
        // Without scripts the cover exists from the start, opaque black until the first processed
        // frame. OnPlay then finds the image in place and adds none.
        if (!cmdLua) CoverOwnCanvas("ScreenColor", Color::Black);
    }
    void OnPlay(Playable node, const FrameData&) override { CoverScriptCanvas(node, Color::Black); }

    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        Color sum{0, 0, 0, 0};
        // Weights scale the colours before they are added. Without a clip of any weight the sum
        // stays fully transparent.
        for (const auto& input : Inputs<ScreenColorBehaviour>(node)) sum = sum + input.behaviour.color * input.weight;
        Paint(sum);
    }

    void OnPause(Playable, const FrameData&) override
    {
        // Emptying `image` lets the next OnPlay create a new one. The image on the mixer's own
        // canvas has to stay, because only OnCreated makes that one.
        if (cmdLua) Utils::DeleteObjectOf(std::exchange(image, nullptr));
    }

    static void Describe(TypeBuilder<ScreenColorMixerBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.ScreenColorMixerBehaviour").Base<PlayableBehaviour>();
    }
};

using ScreenColorClip = SimpleClip<"Draxen.StoryTelling.ScreenColorClip", ScreenColorBehaviour, Can::Blend>;
using ScreenColorTrack = SimpleTrack<"Draxen.StoryTelling.ScreenColorTrack", ScreenColorMixerBehaviour>;

// Behaviours with a Describe of their own are listed beside their clips. Those of the field clips
// aren't, since Save tells of their fields.
static const Registered<FrameSizeClip, FrameSizeTrack, BlackScreenClip, BlackScreenTrack, ScreenColorBehaviour,
                        ScreenColorMixerBehaviour, ScreenColorClip, ScreenColorTrack>
    registered;

}
