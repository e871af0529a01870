/*
 * Stands in for the phone's video player classes by playing a clip for each Java object. The first
 * call that needs a player makes its playback, keeps it in the object and enters it under a number
 * in a shared table. The scripts drive the clip through the Java methods, and its pictures leave
 * on one of two ways. "SwapData" fills planes in memory, which the native library finds by that
 * number, while a render event that carries the number draws into a texture handed over before.
 */
#include "host/kits/video_peer.h"

#include "host/kits/java.h"
#include "host/kits/native_libraries.h"
#include "host/object/describe.h"
#include "host/render/textures/texture.h"

namespace host
{

namespace
{

/// One Java object's player.
class VideoPlayback : public Shared
{
public:
    // The planes are allocated anew only when the clip's size changes, so their addresses hold
    // from picture to picture but must be asked for again after a change of size. A clip without
    // height is not drawn.
    void Draw()
    {
        const int width = clip.width(), height = clip.height();
        if (width != picture.width || height != picture.height) Resize(width, height);
        if (height > 0) clip.Draw(picture.y.data(), picture.u.data(), picture.v.data(), picture.stride);
    }

    // The frame takes the size and format of the texture, not those of the clip, since its bytes
    // replace the texture's raw data as they are. Without a texture from "SetEngineTexture"
    // nothing happens.
    void DrawIntoTexture() const
    {
        if (!texture) return;
        PixelImage frame(texture->format(), texture->width(), texture->height());
        clip.Draw(frame);
        texture->LoadRawData(frame.bytes);
    }

    VideoClip clip;
    VideoPeer::Picture picture;
    Ref<Texture2D> texture;  // the game's, which a decoder of the device draws into
    int code = 0;

    static void Describe(TypeBuilder<VideoPlayback>& t) { t.Name("Host.VideoPlayback").Base<Shared>(); }

private:
    // For a clip of 100 x 75 the stride becomes 128 and the height counts as 76: Y gets 128 * 76 =
    // 9728 bytes, U and V a quarter each, 2432, which is 64 * 38.
    void Resize(int width, int height)
    {
        constexpr int RowUnit = 32;
        constexpr uint8_t NoColour = 128;
        picture.width = width;
        picture.height = height;
        picture.stride = (width + RowUnit - 1) / RowUnit * RowUnit;
        // An odd height is rounded up to an even one, or the last row of Y would have no full row
        // of U and V to go with it.
        const size_t size = static_cast<size_t>(picture.stride) * static_cast<size_t>((height + 1) & ~1);
        // Together with neutral U and V this luma is black, so the padding beside the picture
        // shows no colour.
        picture.y.assign(size, 16);
        picture.u.assign(size / 4, NoColour);
        picture.v.assign(size / 4, NoColour);
    }
};
const Registered<VideoPlayback> registered;

// A reference in here can turn empty while its entry stays until the next player is made, so
// whoever looks up a code has to test the reference as well.
std::map<int, Ref<VideoPlayback>> playbacks;  // by code

// Any method may be the first to be called on an object, so all of them come through here rather
// than expect "InitNative" to have run. Later calls find the same playback in the object's field.
VideoPlayback& PlaybackOf(JavaInstance& self)
{
    Value& field = self.fields["playback"];
    if (field.kind == Kind::None) {
        // The first code is 1 and none is used twice. That leaves 0 free for "no picture yet" in
        // "GetCurrentTexture".
        static int lastCode = 0;
        const auto playback = Make<VideoPlayback>();
        playback->code = ++lastCode;
        std::erase_if(playbacks, [](const auto& entry) { return !entry.second; });
        playbacks[playback->code] = playback;
        field = Value::Of(playback);
    }
    return *field.As<Held<VideoPlayback>>();
}

void DefineControls(JavaSubstitute& player)
{
    player
        .Method("SetInfo",
                [](JavaInstance& self, const std::string& url, const std::string& source, const std::string&, int64_t,
                   const std::string&, const std::string& definition, const std::string&, bool, const std::string&, bool, bool,
                   bool) {
                    // Opening does not start the clip: "Load" does so for the foreground classes
                    // and "ShowPlayerBackGround" for the others.
                    PlaybackOf(self).clip.Open(url);
                    const bool isStream = !source.empty();
                    self.fields["definitions"] = Value::Of(std::string(isStream ? "blueray,ultra,high,standard," : ""));
                    // A stream without a chosen definition reports "high", which is in the list
                    // above; a plain file reports what it was given, even if that is empty.
                    self.fields["definition"] = Value::Of(isStream && definition.empty() ? "high" : definition);
                })
        .Method("GetVbrList", [](JavaInstance& self) { return self.fields["definitions"]; })
        .Method("GetVbrName", [](JavaInstance& self) { return self.fields["definition"]; })
        .Method("IsPlaying", [](JavaInstance& self) { return PlaybackOf(self).clip.playing(); })
        .Method("IsError", [](JavaInstance& self) { return PlaybackOf(self).clip.error(); })
        .Method("Pause", [](JavaInstance& self) { PlaybackOf(self).clip.Pause(); })
        .Method("Resume",
                [](JavaInstance& self) {
                    VideoClip& clip = PlaybackOf(self).clip;
                    // While the length is still 0 the clip does not count as over, or "Resume"
                    // could not start it.
                    const bool isOver = clip.length() > 0 && clip.time() >= clip.length();
                    if (!isOver) clip.Play();  // which would begin again
                })
        .Method("SetHardwareDecode", [](JavaInstance& self, bool wanted) { self.fields["hardwareDecode"] = Value::Of(wanted); })
        .Method("GetHardwareDecode", [](JavaInstance& self) { return self.fields["hardwareDecode"]; })
        .Method("GetIsMediaCodec", [](JavaInstance& self) { return self.fields["hardwareDecode"]; })
        .Method("MuteAudio", [](JavaInstance& self, bool mute) { PlaybackOf(self).clip.mute = mute; })
        .Method("SetLoop", [](JavaInstance& self, bool loop) { PlaybackOf(self).clip.SetLoop(loop); })
        .Method("SetVolume", [](JavaInstance& self, float volume) { PlaybackOf(self).clip.volume = volume; })
        .Method("SetSpeed", [](JavaInstance& self, float speed) { PlaybackOf(self).clip.SetSpeed(speed); })
        .Method("Seek",
                [](JavaInstance& self, float part) {
                    VideoClip& clip = PlaybackOf(self).clip;
                    // The argument is a share of the whole: 0.25 of a clip of 80 seconds seeks to
                    // second 20.
                    clip.Seek(part * clip.length());
                })
        .Method("GetCurrentTime", [](JavaInstance& self) { return static_cast<int64_t>(PlaybackOf(self).clip.time() * 1000); })
        .Method("GetWholeTime", [](JavaInstance& self) { return static_cast<int64_t>(PlaybackOf(self).clip.length() * 1000); });
    // All four only stop the clip. The playback, its code and its planes stay, so the object can
    // be given another address through "SetInfo".
    for (const char* stop : {"Stop", "Close", "UnLoad", "Destroy"})
        player.Method(stop, [](JavaInstance& self) { PlaybackOf(self).clip.Stop(); });
}

/// Those whose pictures the game shows itself.
void DefineForeground(const char* className)
{
    JavaSubstitute& player = JavaHost::Define(className).AcceptAll();
    DefineControls(player);
    player.Method("InitNative", [](JavaInstance& self, const JavaObject&) { return PlaybackOf(self).code; })
        .Method("Load",
                [](JavaInstance& self) {
                    // The result is the state right after the call, so a clip that could not be
                    // started gives false.
                    PlaybackOf(self).clip.Play();
                    return PlaybackOf(self).clip.playing();
                })
        .Method("GetVideoWidth", [](JavaInstance& self) { return PlaybackOf(self).clip.width(); })
        .Method("GetVideoHeight", [](JavaInstance& self) { return PlaybackOf(self).clip.height(); })
        .Method("GetCurrentTexture",  // of pictures decoded by software: none before the first
                [](JavaInstance& self) { return PlaybackOf(self).clip.width() ? PlaybackOf(self).code : 0; })
        .Method(
            "SetEngineTexture",
            [](JavaInstance& self, int handle) { PlaybackOf(self).texture = Texture::WithNativeHandle(handle).As<Texture2D>(); })
        .Method("GetVideoYStride", [](JavaInstance& self) { return PlaybackOf(self).picture.stride; })
        .Method("GetCode", [](JavaInstance& self) { return PlaybackOf(self).code; })
        .Method("SwapData", [](JavaInstance& self) { PlaybackOf(self).Draw(); });
}

/// Those that show their pictures behind the game's view.
void DefineBackground(const char* className)
{
    JavaSubstitute& player = JavaHost::Define(className).AcceptAll();
    DefineControls(player);
    // The view and the flag are ignored; these classes have no "SwapData", so their planes stay
    // empty.
    player.Method("ShowPlayerBackGround", [](JavaInstance& self, const Value&, bool) { PlaybackOf(self).clip.Play(); })
        .Method("GetOpenglVersion", [] { return "OpenGL ES 3.2"; });
}

/// Events are counted from 7000, ten for each player.
void OnRenderEvent(int event)
{
    // Event 7023 means player 2, as (7023 - 7000) / 10 is 2, and its last digit 3 asks for the
    // drawing. Other digits are ignored, and 7003 finds nobody because codes start at 1.
    constexpr int First = 7000, Draw = 3;
    const auto player = playbacks.find((event - First) / 10);
    if (event % 10 == Draw && player != playbacks.end() && player->second) player->second->DrawIntoTexture();
}

// The plane is a template argument because the library's functions are plain ones that receive
// nothing but the code. Each gives the address as a number, or 0 for an unknown code and before
// the first "SwapData" with a picture.
template <std::vector<uint8_t> VideoPeer::Picture::* plane>
intptr_t PlaneOf(int code)
{
    const VideoPeer::Picture* const picture = VideoPeer::PictureOf(code);
    return picture && picture->width > 0 ? reinterpret_cast<intptr_t>((picture->*plane).data()) : 0;
}

}

// The pointer leads into the playback itself, so it must not be kept longer than that lives.
const VideoPeer::Picture* VideoPeer::PictureOf(int code)
{
    const auto found = playbacks.find(code);
    return found != playbacks.end() && found->second ? &found->second->picture : nullptr;
}

void VideoPeer::Define()
{
    DefineForeground("com.kerrow.r38.tarn.TarnWrapperVulkan");
    DefineForeground("com.kerrow.r38.tarn.TarnWrapperOpenGL");
    DefineBackground("com.kerrow.r38.tarn.TarnWrapperBackGround");
    for (const char* newer : {"com.kerrow.r38.tarn.TarnWrapperBackGroundV2", "com.kerrow.r38.tarn.TarnWrapperBackGroundV3"}) {
        DefineBackground(newer);
        // The flag is read when an object is constructed, not here, so it can still be changed
        // after Define().
        JavaHost::Define(newer).Constructor([] {
            if (!hasNewestBackground) throw JavaException("java.lang.ClassNotFoundException");
        });
    }
    DefineBackground("com.kerrow.NewPlayer.NewTarnWrapperBackGround");
}

void VideoPeer::DefinePictures()
{
    NativeLibraries::Define("bufferAddress")
        .Function("getYBuffer", &PlaneOf<&Picture::y>)
        .Function("getUBuffer", &PlaneOf<&Picture::u>)
        .Function("getVBuffer", &PlaneOf<&Picture::v>);
    // The library's function draws nothing; it hands out the callback that later receives the
    // event numbers.
    NativeLibraries::Define("GreywrenMediaRender").Function("EasyMovieTextureRender", [] { return &OnRenderEvent; });
}

}
