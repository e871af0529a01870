// The tracks that show still pictures, and texts on a background.

#include "cutscene/cutscene_initializer.h"
#include "cutscene/cutscene_player.h"
#include "cutscene/story_utils.h"
#include "cutscene/tracks/track_frame.h"
#include "host/render/textures/sprite.h"
#include "host/ui/image.h"
#include "script/lua_table.h"

namespace Draxen::StoryTelling
{

/// A clip's picture, which fades by the clip's weight.
struct StillPicture {
    // The sprite and colour are saved with the clip. The image exists only while the graph runs
    // and is filled in by the mixer.
    Ref<Sprite> sprite;
    Color color{0, 0, 0, 0};  // its alpha is not used
    Ref<Image> image;

    // Shared by both kinds of picture clips, whose Describe functions pass in their own builder.
    static void Save(auto& t)
    {
        t.Saved("sprite", &StillPicture::sprite);
        t.Saved("color", &StillPicture::color);
    }
};

/// Gives each clip an image, the later ones on top.
template <ClassName className, class Behaviour>
class PictureMixerOf : public PlayableBehaviour, public IRequireEnv
{
public:
    // Creates all images up front, in the order of the inputs, which also settles which picture
    // covers which.
    void OnGraphStart(Playable node) override
    {
        pictureCanvas = Utils::CreateSubCanvas(env, "CutscenePicture", 0);
        for (const auto& input : Inputs<Behaviour>(node)) {
            // A reference is needed here: the image is stored in the clip's own behaviour, where
            // ProcessFrame finds it again.
            Behaviour& picture = input.behaviour;
            picture.image = Utils::CreateRect("image", &pictureCanvas->transform()).gameObject().template AddComponent<Image>();
            picture.image->SetSprite(picture.sprite.Get());
            // Alpha 0 keeps the new image invisible until a frame gives its clip weight.
            Show(picture, 0);
        }
    }

    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        // Inputs without weight are not skipped, because setting their alpha to 0 is what hides a
        // picture once its clip has ended.
        for (const auto& input : Inputs<Behaviour>(node)) Show(input.behaviour, input.weight);
    }

    // The images are children of this canvas and go with it.
    void OnGraphStop(Playable) override { Utils::DeleteEngineObject(pictureCanvas.Get()); }

    static void Describe(TypeBuilder<PictureMixerOf>& t) { t.Name(className.text).template Base<PlayableBehaviour>(); }

private:
    // Takes red, green and blue from the clip and the alpha from its weight, so weight 0.25 shows
    // a quarter of the picture's opacity. Place comes from the Behaviour argument, so each type
    // used with this mixer must offer one.
    static void Show(const Behaviour& picture, float alpha)
    {
        if (!picture.image) return;
        picture.image->SetColor({picture.color.r, picture.color.g, picture.color.b, alpha});
        picture.Place(picture.image->rectTransform());
    }

    Ref<GameObject> pictureCanvas;
};

// ---- Pictures

struct PictureBehaviour : PlayableBehaviour, StillPicture {
    bool fullScreen = true;
    Vector2 anchorMin, anchorMax, pivot, position, size;  // of one that isn't

    void Place(RectTransform& rect) const
    {
        // A full-screen picture ignores the five layout fields.
        if (fullScreen) return Utils::Stretch(rect);
        rect.SetAnchorMin(anchorMin);
        rect.SetAnchorMax(anchorMax);
        rect.SetPivot(pivot);
        rect.SetAnchoredPosition(position);
        // The size is relative to the anchors: if they span a width of 1000, an x of -100 gives
        // 900. If they coincide, it is the width itself.
        rect.SetSizeDelta(size);
    }

    static void Describe(TypeBuilder<PictureBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.PictureBehaviour").Base<PlayableBehaviour>();
        StillPicture::Save(t);
        t.Saved("fullScreen", &PictureBehaviour::fullScreen);
        t.Saved("anchorMin", &PictureBehaviour::anchorMin);
        t.Saved("anchorMax", &PictureBehaviour::anchorMax);
        t.Saved("pivot", &PictureBehaviour::pivot);
        t.Saved("position", &PictureBehaviour::position);
        t.Saved("size", &PictureBehaviour::size);
    }
};

using PictureMixer = PictureMixerOf<"Draxen.StoryTelling.PictureMixer", PictureBehaviour>;
using PictureClip = SimpleClip<"Draxen.StoryTelling.PictureClip", PictureBehaviour, Can::Blend>;
using PictureTrack = SimpleTrack<"Draxen.StoryTelling.PictureTrack", PictureMixer>;

// ---- Texts on a background, which the scripts draw

struct BackgroundTextBehaviour : PlayableBehaviour, ILuaCutsceneCmd {
    std::string text;
    int fontSize = 30;
    float lineSpacing = 0;
    Color textColor = Color::White;
    std::string background;  // the scripts' panel

    void OnPlay(Playable, const FrameData&) override
    {
        // The scripts supply the table that carries the arguments. If they return none, no dialog
        // is opened.
        const auto dialog = cmdLua("emptyTable").OrDefault<Held<LuaTable>>();
        if (!dialog) return;
        dialog->RawSet("prefab", Value::Of(background));
        dialog->RawSet("text", Value::Of(text));
        dialog->RawSet("fontSize", Value::Of(fontSize));
        dialog->RawSet("lineSpacing", Value::Of(lineSpacing));
        dialog->RawSet("color", Value::Of(textColor));
        cmdLua("showBGDialog", dialog);
    }
    // Sent without checking whether OnPlay managed to open a dialog.
    void OnPause(Playable, const FrameData&) override { cmdLua("closeBGDialog"); }

    static void Describe(TypeBuilder<BackgroundTextBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.BackgroundTextBehaviour").Base<PlayableBehaviour>();
        t.Saved("text", &BackgroundTextBehaviour::text);
        t.Saved("fontSize", &BackgroundTextBehaviour::fontSize);
        t.Saved("lineSpacing", &BackgroundTextBehaviour::lineSpacing);
        t.Saved("textColor", &BackgroundTextBehaviour::textColor);
        t.Saved("background", &BackgroundTextBehaviour::background);
    }
};

/// Its canvas stays empty.
class BackgroundTextMixer : public PlayableBehaviour, public IRequireEnv
{
public:
    void OnGraphStart(Playable) override { subtitleCanvas = Utils::CreateSubCanvas(env, "CutsceneBGText", 0); }
    void OnGraphStop(Playable) override { Utils::DeleteEngineObject(subtitleCanvas.Get()); }

    static void Describe(TypeBuilder<BackgroundTextMixer>& t)
    {
        t.Name("Draxen.StoryTelling.BackgroundTextMixer").Base<PlayableBehaviour>();
    }

private:
    Ref<GameObject> subtitleCanvas;
};

using BackgroundTextClip = SimpleClip<"Draxen.StoryTelling.BackgroundTextClip", BackgroundTextBehaviour, Can::Nothing>;
using BackgroundTextTrack = SimpleTrack<"Draxen.StoryTelling.BackgroundTextTrack", BackgroundTextMixer>;

// ---- Both together, while a scene loads

class LoadScenePictureBehaviour : public BackgroundTextBehaviour, public StillPicture, public ICutsceneInitializer
{
public:
    bool isPause = false;  // holds the cutscene each time the clip starts or resumes

    // The mixer calls this for each frame. These pictures have no layout fields and always fill
    // the canvas.
    void Place(RectTransform& rect) const { Utils::Stretch(rect); }

    void OnPlay(Playable node, const FrameData& frame) override
    {
        // Reset on each start, so that a dialog which opens without a hold is left to the
        // inherited OnPause.
        isOpenInPause = false;
        const Ref<TimelineDirector> director = DirectorOf(node.graph());
        // Only a playing director is held. A clip that starts while the director is already paused
        // just opens its dialog.
        if (isPause && director && director->state() == PlayState::Playing) {
            Hold(*director);
            // From here on the dialog has to be closed by OnShown or OnGraphStop. It is opened
            // after the hold, so an OnPause caused by the hold can't close it.
            isOpenInPause = true;
        }
        // Holding runs code of the player or the director, so the node is checked again before it
        // is used.
        if (node.IsValid()) BackgroundTextBehaviour::OnPlay(node, frame);
    }
    void OnShown(Playable, bool shown) override
    {
        if (!shown) CloseDialog();
    }
    void OnGraphStop(Playable) override { CloseDialog(); }

    static void Describe(TypeBuilder<LoadScenePictureBehaviour>& t)
    {
        // The fields for the text belong to the base named here and are not repeated below.
        t.Name("Draxen.StoryTelling.LoadScenePictureBehaviour").Base<BackgroundTextBehaviour>();
        t.Saved("isPause", &LoadScenePictureBehaviour::isPause);
        StillPicture::Save(t);
    }

private:
    /// A pause that the cutscene's player doesn't know of would count as the end.
    void Hold(TimelineDirector& director) const
    {
        // Without an initializer or a player, the director is paused directly.
        if (cutsceneInitializer && cutsceneInitializer->player)
            cutsceneInitializer->player->PauseCut();
        else
            director.Pause();
    }

    void CloseDialog()
    {
        // The exchange lets the command go out once, even when hiding the clip is followed by the
        // end of the graph. For a dialog opened without a hold this does nothing.
        if (std::exchange(isOpenInPause, false)) cmdLua("closeBGDialog");
    }

    bool isOpenInPause = false;  // no further `OnPause` will come to close the dialog
};

using LoadScenePictureMixer = PictureMixerOf<"Draxen.StoryTelling.LoadScenePictureMixer", LoadScenePictureBehaviour>;
using LoadScenePictureClip = SimpleClip<"Draxen.StoryTelling.LoadScenePictureClip", LoadScenePictureBehaviour>;
using LoadScenePictureTrack = SimpleTrack<"Draxen.StoryTelling.LoadScenePictureTrack", LoadScenePictureMixer>;

static const Registered<PictureBehaviour, PictureMixer, PictureClip, PictureTrack, BackgroundTextBehaviour, BackgroundTextMixer,
                        BackgroundTextClip, BackgroundTextTrack, LoadScenePictureBehaviour, LoadScenePictureMixer,
                        LoadScenePictureClip, LoadScenePictureTrack>
    registered;

}
