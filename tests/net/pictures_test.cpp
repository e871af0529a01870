/*
 * Checks the way of pictures through the game: downloading, caching in memory and files, editing,
 * saving to the album, picking, photographing and scanning codes. Small pictures are written as
 * letters and read back as letters, so an expected result is a short string. Most web tests put
 * bytes under one address of the scripted network and ask the texture manager for it. Settle waits
 * for HTTP tasks only, so tests whose pictures are decoded later play further frames.
 */
#include "net/pictures/pictures.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/device/camera_feed.h"
#include "host/device/whole_file.h"
#include "host/kits/host_messages.h"
#include "host/kits/permission_peer.h"
#include "host/kits/phone_album.h"
#include "host/object/json.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "host/ui/image.h"
#include "net/pictures/mobile_camera_manager.h"
#include "net/pictures/pic_edit_manager.h"
#include "net/pictures/qr_code_manager.h"
#include "net/pictures/texture_manager.h"
#include "net_test.h"
#include "ui/framework/ui_manager.h"

using namespace Draxen;
using namespace Draxen::Manager;

namespace
{

// The dot is fully transparent. Letters compares whole colours including alpha, so a blended pixel
// comes back as a question mark.
const std::map<char, Color32> palette{
    {'r', {255, 0, 0}}, {'g', {0, 255, 0}}, {'b', {0, 0, 255}}, {'w', {255, 255, 255}}, {'.', {0, 0, 0, 0}}};

/// One letter a pixel, the bottom row first.
Ref<Texture2D> Picture(int width, std::string_view letters)
{
    // The height follows from the number of letters, which must be a multiple of the width: "rgbw"
    // with width 2 has r and g below, b and w above.
    const Ref<Texture2D> texture = New<Texture2D>(width, static_cast<int>(letters.size()) / width, TextureFormat::RGBA32, false);
    std::vector<Color32> pixels;
    for (const char letter : letters) pixels.push_back(palette.at(letter));
    texture->SetPixels32(pixels);
    texture->Apply();
    return texture;
}

std::string Letters(Ref<Texture2D> texture)
{
    std::string letters;
    for (const Color32 pixel : texture->GetPixels32()) {
        const auto found = std::ranges::find_if(palette, [=](auto& entry) { return entry.second == pixel; });
        letters += found != palette.end() ? found->first : '?';
    }
    return letters;
}

RawImage& ImageOfSize(float width, float height)
{
    RawImage& image = *GameObject::Create("Image")->AddComponent<RawImage>();
    image.rectTransform().SetSizeDelta({width, height});
    return image;
}

struct PicturesTest : NetTest {
    static TextureManager& textures() { return *AppFacade::textureManager; }
    // Asks for a picture and plays until the requests are done. The callback writes to a local
    // variable, so the answer has to arrive within Settle; it stays null if none came.
    static Held<TextureGetInfo> Get(const std::string& url, bool isS3 = false)
    {
        Held<TextureGetInfo> answer;
        textures().GetTexture(url, isS3, [&](Held<TextureGetInfo> info) { answer = info; });
        Settle();
        return answer;
    }

    const std::string url = "http://a.example/p.png";
    const std::string png = Pictures::AsText(Picture(2, "rgbw")->EncodeToPng());
};

}

TEST_ALONE(PicturesTest, ComeFromTheWebFromMemoryAndFromTheirFile)
{
    network->Set(url, {.body = png});
    Held<TextureGetInfo> first;
    textures().GetTexture(url, false, [&](Held<TextureGetInfo> info) { first = info; });
    // The second call is made while the first download is still open and the third after it is
    // done, which the different review codes below show. All three must share one texture.
    const Held<TextureGetInfo> second = Get(url), third = Get(url);
    const Ref<Texture2D> texture = first->texture;
    EXPECT_EQ(second->texture, texture);
    EXPECT_EQ(third->texture, texture);
    EXPECT_EQ(second->reviewCode, ReviewStatusCode::NONE);
    EXPECT_EQ(third->reviewCode, ReviewStatusCode::PASSED);

    // With no room for unused pictures, one is freed as soon as its last user lets go. Three calls
    // took it, so two releases leave its 2 x 2 x 4 = 16 bytes and the third frees them.
    textures().SetTexMaxCacheSize(0);
    textures().DestroyTextureList({url, url});
    EXPECT_EQ(textures().cacheSize(), 16);
    textures().DestroyTexture(url);
    Play(0.1);
    EXPECT_EQ(textures().cacheSize(), 0);
    EXPECT_FALSE(texture);

    // Leaves two callbacks of the old scripts behind and restarts. Either would raise an error if
    // it were still called.
    Run(R"(Draxen.AppFacade.picEditManager:OpenVideoAlbum(1, function() error("ended") end)
           Draxen.AppFacade.qrCodeManager.onScanned = function() error("ended") end
           old = true Draxen.CommonInterface.ChangeToGameClean())");
    ASSERT_TRUE(PlayUntil("not old and dz and dz.me"));
    EXPECT_NO_THROW(AppFacade::picEditManager->OnOpenAlbumCallback(Json::Object())) << "the scripts that asked have ended";
    EXPECT_FALSE(AppFacade::qrCodeManager->onScanned);
    EXPECT_EQ(Get(url)->texture->width(), 2);
    // Two requests have served four answers, one of them after the restart.
    EXPECT_EQ(std::ranges::count(network->requests(), url, &HttpRequest::url), 2);
}

TEST_ALONE(PicturesTest, ALatePictureWhoseUserHasGoneCanBeFreed)
{
    // Stands for a user that vanishes while it waits. Its method must not be called.
    struct Panel : Shared {
        void Take(Held<TextureGetInfo>) { ADD_FAILURE(); }
    };
    network->Set(url, {.body = png});
    Held<Panel> panel = Make<Panel>();
    textures().GetTexture(url, false, Call(panel.Get(), &Panel::Take));
    // Drops the only handle the test holds while the request is still open.
    panel = nullptr;
    Settle();
    // The picture is cached although nobody took it, and having no user it can be freed by
    // DestroyNoUseTexture.
    EXPECT_EQ(textures().cacheSize(), 16);
    textures().DestroyNoUseTexture();
    EXPECT_EQ(textures().cacheSize(), 0);
}

TEST_ALONE(PicturesTest, BadAnswersAndNamesStayOutOfTheCache)
{
    const std::string data = Utility::PUtil::persistentDataPath();
    // Files are named after the MD5 of the address and end in .jpg, although the bytes are stored
    // as they came, here a PNG.
    const std::string file = data + "/commonTexture/" + DZ::Utils::Utils::GetMD5(url) + ".jpg";
    network->Set(url, {.status = 403, .body = "File Is Refused"});
    EXPECT_EQ(Get(url, true)->reviewCode, ReviewStatusCode::REFUSED);
    network->Set(url, {.body = "no picture"});
    EXPECT_EQ(Get(url, true)->reviewCode, ReviewStatusCode::VERIFYING);
    // Neither the refusal nor the answer that is no picture may be kept as a file.
    EXPECT_FALSE(ReadWholeFile(file));

    std::filesystem::create_directories(data + "/commonTexture");
    // A file that can't be decoded must not block the picture: it is fetched again and the file
    // replaced.
    ReplaceFile(file, "damaged");
    network->Set(url, {.body = png});
    EXPECT_TRUE(Get(url)->texture);
    EXPECT_EQ(ReadWholeFile(file), png);

    // Empties the memory cache, or the file wouldn't be looked at.
    textures().ClearAllTextureCache();
    ReplaceFile(file, "");
    // Switches to the real clock, since the test measures how long the call takes.
    TimeSource::UseMachine();
    const double start = Time::realtimeSinceStartup();
    textures().GetTexture(url, false, nullptr);
    EXPECT_LT(Time::realtimeSinceStartup() - start, 1) << "the game stands still for an empty file";
    Settle();
    EXPECT_EQ(ReadWholeFile(file), png);

    // This file lies directly in the data folder. From a folder one level below it, both names
    // that follow would climb to it, and it must be neither loaded nor deleted.
    ReplaceFile(data + "/outside.jpg", png);
    EXPECT_FALSE(Get("a/../../outside")->texture);
    textures().DeleteLocalTexture("", {"../outside"});
    EXPECT_TRUE(ReadWholeFile(data + "/outside.jpg"));
}

TEST_ALONE(PicturesTest, LargeOnesAreDecodedApartAndNoneIsKeptWithMuchBehindIt)
{
    const std::string large = Pictures::AsText(New<Texture2D>(1200, 1000, TextureFormat::RGB24, false)->EncodeToPng());
    // A valid picture with a megabyte of other bytes after its end. It can be decoded but isn't
    // kept as a file.
    const std::string padded = png + std::string(1 << 20, 'x'), other = "http://a.example/padded.png";
    network->Set(url, {.body = large});
    network->Set(other, {.body = padded});
    int answers = 0, later = 0;
    // Counts only pictures of the expected width, then cancels the second task from inside the
    // first one's callback.
    const auto count = [&](Held<TextureGetInfo> info) {
        answers += info->texture && info->texture->width() == 1200;
        textures().CancelTextureTask(later);
    };
    textures().GetTexture(url, true, count);
    later = textures().GetTexture(url, true, count);
    Settle();
    // Decoding goes on after the HTTP tasks are done, so more frames are needed.
    Play(0.5);
    EXPECT_EQ(answers, 1) << "the second one was cancelled while it waited";

    textures().ClearAllTextureCache();
    TimeSource::UseMachine();
    // The id 0 means that no task was started: the callback has already run when the call returns.
    EXPECT_EQ(textures().GetTexture(url, true, count), 0);
    EXPECT_EQ(answers, 2) << "from its file, at once";

    EXPECT_TRUE(Get(other)->texture);
    textures().ClearAllTextureCache();
    EXPECT_TRUE(Get(other)->texture);
    // Both come from the two calls at the start, as the later one was served from the file.
    EXPECT_EQ(std::ranges::count(network->requests(), url, &HttpRequest::url), 2);
    // The padded picture was asked for twice with the memory emptied between, and went to the
    // network each time.
    EXPECT_EQ(std::ranges::count(network->requests(), other, &HttpRequest::url), 2);
}

TEST_ALONE(PicturesTest, NeitherOwnPhotographsNorAnothersErrorKeepPicturesFromTheWebBack)
{
    const std::string photograph = Pictures::AsText(New<Texture2D>(4000, 3000, TextureFormat::RGB24, false)->EncodeToPng());
    ReplaceFile(folder.path + "/photograph.png", photograph);
    for (int i = 1; i <= 8; ++i) {
        // Repeated slashes name the same file by eight different paths, so the cache holds eight
        // pictures. Even at three bytes a pixel they take 288,000,000 bytes, more than the
        // 268,435,456 compared with below.
        EXPECT_TRUE(textures().LoadTextureByPath(folder.path + std::string(i, '/') + "photograph.png", true));
    }
    EXPECT_GT(textures().cacheSize(), 256 << 20);
    network->Set(url, {.body = photograph});
    TimeSource::UseMachine();
    // The first callback fails after noting its width, and the other two must still get their
    // picture.
    Run(Format(R"(widths = ""
        for i = 1, 3 do
            Draxen.AppFacade.textureManager:GetTexture("{0}", false, function(info)
                widths = widths .. info.texture.width .. " "
                if i == 1 then error("of the first") end
            end)
        end)",
               url));
    Settle();
    // One round of decoding and delivery for each of the three pictures.
    for (int picture = 0; picture < 3; ++picture) {
        Workers::Finish();
        FrameLoop::Step(FRAME);
    }
    EXPECT_EQ(Lua<std::string>("widths"), "4000 4000 4000 ");
    EXPECT_TRUE(log.Take("of the first"));
}

TEST_ALONE(PicturesTest, ScriptsKeepAndUploadThePicturesOfARole)
{
    const std::string data = Utility::PUtil::persistentDataPath();
    ReplaceFile(folder.path + "/face.png", png);
    // Runs the calls a script makes for a role's pictures: load from a path and from bytes, save
    // under a name for role 7, write and read a text, list the folder.
    Run(Format(R"(textures, images = Draxen.AppFacade.textureManager, "{0}/images"
        face = textures:LoadTextureByPath("{1}/face.png", false)
        copy = textures:LoadTextureFromBytes(io.open("{1}/face.png", "rb"):read("*a"), "copy")
        textures:SaveTextureByFile("face", face, "7")
        textures:WriteTextureConfig("", "mine")
        files = textures:GetAllFiles(images))",
               data, folder.path));
    EXPECT_TRUE(Lua<bool>("face.width == 2 and copy.width == 2 and textures:ReadTextureConfig('') == 'mine'"));
    EXPECT_TRUE(Lua<bool>("files.Count == 2 and files[1].Name == 'face.jpg' and files[1].Length > 0"));
    Run("textures:EmergencyDeleteTexture('7', 'face')");
    // The entry was listed before the deletion, so Exists must look at the disk again instead of
    // repeating what it knew.
    EXPECT_TRUE(Lua<bool>("textures:GetAllFiles(images).Count == 1 and not files[1].Exists"));

    // A folder of another name with a picture in it, which ResetImageDir has to move to "images"
    // before the folder goes.
    std::filesystem::create_directories(data + "/downloadTexture_1");
    ReplaceFile(data + "/downloadTexture_1/old.jpg", png);
    Run("textures:DeleteAllLocalTextureDir('7') textures:ResetImageDir()");
    EXPECT_EQ(ReadWholeFile(data + "/images/old.jpg"), png);
    EXPECT_FALSE(std::filesystem::exists(data + "/downloadTexture_1"));

    network->Set("http://store.example/", {.body = "kept"});
    network->Set("http://review.example/", {.body = R"({"review_status": 3})"});
    // The registered address decides where uploads go, so the scripted answer "kept" proves that
    // it was used.
    Run(R"(Draxen.CommonInterface.RegisterUrl("FileStoreUrl", "http://store.example/")
           textures:UploadTextureToS3(face, "token", function(result) receipt = result.json end)
           textures:GetTextureReviewStatus("http://review.example/", function(status) review = status end))");
    Run(Format(R"(Draxen.AppFacade.httpManager:UploadFileToS3("{0}/face.png", "token", function(result) file = result.json end))",
               folder.path));
    Settle();
    EXPECT_TRUE(Lua<bool>("receipt == 'kept' and file == 'kept' and review == 3"));
    // Only the file upload sends the bytes unchanged. The texture is encoded anew, so its body
    // differs from the file.
    EXPECT_EQ(std::ranges::count(network->requests(), png, &HttpRequest::body), 1);
}

TEST_ALONE(PicturesTest, EditingGivesKnownPixels)
{
    const Ref<Texture2D> stripes = Picture(6, "rrrbbbrrrbbb");
    const Ref<Texture2D> small = textures().CompressTexture(*stripes, 3);
    EXPECT_EQ(small->height(), 1);
    // The middle pixel is a quarter red, 255 / 4 = 64, and three quarters blue, 191. Shrinking
    // mixes neighbours instead of picking one.
    EXPECT_EQ(small->GetPixels32()[1], Color32(64, 0, 191));
    EXPECT_EQ(Letters(textures().CompressTexture(*stripes, 1)), "b");
    EXPECT_EQ(Letters(textures().ScaleTexture(*stripes, 2, 1)), "rb");
    EXPECT_EQ(Letters(textures().RotateTexture(*Picture(3, "rwb"), 0, TextureFormat::RGBA32)), "rwb");
    // The result keeps the size of 3 x 1. A row turned upright covers only its centre, and the
    // rest becomes transparent.
    EXPECT_EQ(Letters(textures().RotateTexture(*Picture(3, "rwb"), 90, TextureFormat::RGBA32)), ".w.");

    const Ref<Texture2D> background = Picture(3, "wwwwww"), upper = Picture(2, "r.");
    // The upper picture lands at the top right: red at row 1, column 1, which is index 4. Its
    // transparent pixel leaves the white beneath. With false as the last argument the background
    // itself stays unchanged.
    EXPECT_EQ(Letters(textures().CoverMergeTexture(*background, *upper, 3, {}, false)), "wwwwrw");
    // Moved one to the left, the red pixel falls outside and only the transparent one remains, so
    // nothing changes.
    EXPECT_EQ(Letters(textures().CoverMergeTexture(*background, *upper, 1, {-1, 0}, false)), "wwwwww");
    // Without the last argument the result is drawn into the background, and that same texture is
    // returned.
    EXPECT_EQ(textures().CoverMergeTexture(*background, *upper, 1, {1, 0}), background);
    EXPECT_EQ(Letters(background), "wrwwww");

    const Ref<Texture2D> fromWeb = Picture(3, "rwb");
    fromWeb->Apply(true, true);  // its pixels are only on the device
    EXPECT_EQ(Letters(textures().RotateTexture(*fromWeb, 0, TextureFormat::RGBA32)), "rwb");
    EXPECT_EQ(Letters(textures().CoverMergeTexture(*fromWeb, *Picture(1, "g"), 1, {1, 0})), "rgb");

    const Ref<Texture2D> row = Picture(4, "rgbw");
    // Without point filtering, neighbouring pixels would mix and Letters couldn't name them.
    row->filterMode = FilterMode::Point;
    // Both rectangles share their centre, so a clip of width 2 covers the middle two of four
    // pixels.
    EXPECT_EQ(Letters(textures().ClipImage(*row, ImageOfSize(4, 1).rectTransform(), ImageOfSize(2, 1).rectTransform())), "gb");
    // The second picture is laid over the first: its reds replace the second and fourth pixel, its
    // dots keep r and b.
    EXPECT_EQ(Letters(textures().BlitTexture(*row, Picture(4, ".r.r").Get())), "rrbr");
    log.Take("Load shader error");  // the sample chooses no quality
}

TEST_ALONE(PicturesTest, SavingKeepsBothPicturesAndDeletesOnlyItsOwnFiles)
{
    PicEditManager& album = *AppFacade::picEditManager;
    int saved = 0;
    // Both saves start in the same frame, so they mustn't share a file name; two pictures have to
    // reach the album.
    for (int i = 0; i < 2; ++i) album.SaveImageToAlbum(*Picture(1, "r"), [&](bool success) { saved += success; });
    Play(1);
    EXPECT_EQ(saved, 2);
    EXPECT_EQ(PhoneAlbum::Paths("image").size(), 2u);
    EXPECT_TRUE(std::filesystem::is_empty(Utility::PUtil::temporaryCachePath()));

    // The path reported here is the album's own picture, not a temporary copy, and must survive
    // the callback.
    album.OnSaveAlbumCallback(Json::Object({{"path", PhoneAlbum::Paths("image")[0]}}));
    EXPECT_EQ(PhoneAlbum::Paths("image").size(), 2u);

    const std::string video = folder.path + "/dance.mp4";
    // Result 2 stands for a failed save and keeps the video, while 1 reports success and lets it
    // be deleted. The file is written anew for each round.
    for (const int result : {2, 1}) {
        ReplaceFile(video, "a dance");
        album.SaveVideoToAlbum(video, nullptr);
        album.OnSaveAlbumCallback(Json::Object({{"result", result}, {"path", video}}));
        EXPECT_EQ(std::filesystem::exists(video), result == 2) << "the only copy stays when it couldn't be saved";
    }
}

TEST_ALONE(PicturesTest, ScriptsSaveAndPickVideosAndTakePhotos)
{
    // Exactly 3 MiB: it fits a limit of 3 but not one of 2, so the limit counts in MiB and
    // includes its end.
    ReplaceFile(folder.path + "/dance.mp4", std::string(3 << 20, 'v'));
    Run(Format(R"(album, video = Draxen.AppFacade.picEditManager, "{0}/dance.mp4"
        fits = album:CheckFileSizeInLimit(video, 3) and not album:CheckFileSizeInLimit(video, 2)
        album:SaveVideoToAlbum(video, function(success) saved = success end))",
               folder.path));
    ASSERT_TRUE(PlayUntil("saved and fits"));
    Run(R"(album:OpenVideoAlbum(2, function(success, count, list) picked = list end)
           album:OpenImageCamera(function(success, info) photo = info end))");
    ASSERT_TRUE(PlayUntil("picked and photo"));
    EXPECT_TRUE(Lua<bool>("picked.Count == 1 and picked[0].path:find('dance.mp4', 1, true) ~= nil"));
    // A video gives no texture, whereas the photo does.
    EXPECT_TRUE(Lua<bool>("not album:LoadTextureByPicInfo(picked[0]) and album:LoadTextureByPicInfo(photo).width > 2"));
}

TEST_ALONE(PicturesTest, ThePluginsPicturesAndCapturesArrive)
{
    MobileCameraManager& camera = *AppFacade::mobileCameraManager;
    ReplaceFile(folder.path + "/my_pic 1.png", png);
    std::string picked;
    camera.CallBackPickImage = [&](const PickedImageInfo& info) { picked = info.key + Letters(info.texture); };
    // The message lists paths, each after a ">". A single pick uses the first and ignores "other".
    HostMessages::Post(camera.name(), AlbumConst::pickMultiPictureCallbackName, ">" + folder.path + "/my_pic 1.png>other");
    int width = 0, partWidth = 0;
    camera.CaptureScreenDelaySave([&](Texture2D* screen) { width = screen->width(); });
    RawImage& part = ImageOfSize(50, 40);
    part.transform().SetParent(&AppFacade::uiManager->uiRootCanvas()->transform(), false);
    camera.CaptureRectDelaySave([&](Texture2D* area) { partWidth = area->width(); }, &part.rectTransform());
    // One frame is enough for the picked image and the whole screen, while the part may take a
    // second one.
    FrameLoop::Step(FRAME);
    // The key is the file's name without its ending, with "(" for the underscore and ")" for the
    // space, followed by the four pixels.
    EXPECT_EQ(picked, "my(pic)1rgbw");
    EXPECT_GT(width, 0);
    FrameLoop::Step(FRAME);
    EXPECT_GT(partWidth, 0);
    EXPECT_LT(partWidth, width);
    part.transform().SetParent(AppFacade::uiManager->GetPanelRootTransform(true, false).Get(), false);
    // Subtracts the new width from the earlier one, so equal sizes leave about zero; one pixel of
    // rounding is allowed.
    camera.CaptureRectDelaySave([&](Texture2D* area) { partWidth -= area->width(); }, &part.rectTransform());
    Play(2 * FRAME);
    EXPECT_NEAR(partWidth, 0, 1) << "as large in a panel in space";

    // Posts a message with two paths and returns what the callbacks noted: "2" from a multiple
    // pick, key and pixels from a single one.
    const auto pickBoth = [&] {
        picked.clear();
        const std::string path = ">" + folder.path + "/my_pic 1.png";
        HostMessages::Post(camera.name(), AlbumConst::pickMultiPictureCallbackName, path + path);
        FrameLoop::Step(FRAME);
        return picked;
    };
    camera.CallBackPickMultipleImages = [&](const std::vector<PickedImageInfo>& all) { picked = std::to_string(all.size()); };
    // Asks for several pictures, which holds for the next pick only.
    Run("camera = Draxen.AppFacade.mobileCameraManager camera:OpenPhton(true)");
    EXPECT_EQ(pickBoth(), "2");
    EXPECT_EQ(pickBoth(), "my(pic)1rgbw") << "the next pick is a single one again";
    // The callback opens a new multiple pick while the old one is ending, and the end of the old
    // one mustn't reset that choice.
    camera.CallBackPickImage = [&](const PickedImageInfo&) { camera.OpenPhton(true); };
    pickBoth();
    EXPECT_EQ(pickBoth(), "2") << "the first picture has led to another pick";
    camera.CallBackPickImage = [&](const PickedImageInfo& info) { picked = info.key + Letters(info.texture); };
    PermissionPeer::denied = {"android.permission.READ_EXTERNAL_STORAGE", "android.permission.CAMERA"};
    camera.PickImage(7);
    Play(0.2);
    EXPECT_EQ(Lua<int>("notedCalls['dz.cmd.onDenyPhotoPermission'].times"), 1);
    EXPECT_EQ(pickBoth(), "my(pic)1rgbw") << "a refused pick is over";
    // Half of the file can't be decoded. The callback still comes, with an empty texture, and the
    // failure is logged.
    ReplaceFile(folder.path + "/torn.png", png.substr(0, png.size() / 2));
    camera.CallBackPickImage = [&](const PickedImageInfo& info) { EXPECT_FALSE(info.texture); };
    camera.CallBackPickMultipleImageWithPaths({folder.path + "/torn.png"});
    EXPECT_TRUE(log.Take("Load Texture From Local Failed"));

    EXPECT_FALSE(camera.CheckAndRequestCameraPermission());
    HostMessages::Post(camera.name(), AlbumConst::saveImageToAlbumCallbackName, "no room");
    FrameLoop::Step(FRAME);
    EXPECT_TRUE(log.Take("no room"));
}

TEST_ALONE(PicturesTest, TheCameraScansOnceItIsAllowed)
{
    QRCodeManager& codes = *AppFacade::qrCodeManager;
    // The sizes are fractions on purpose: the code has to be drawn at a whole number of pixels and
    // still be readable.
    RawImage &poster = ImageOfSize(256.7f, 256.2f), &preview = ImageOfSize(200, 100);
    codes.DrawQRCode(poster, "meet me");
    // Holds the drawn code in front of the simulated camera.
    CameraFeed::view = poster.texture();
    std::vector<std::string> scanned;
    codes.onScanned = [&](const std::string& text) { scanned.push_back(text); };

    PermissionPeer::denied = {"android.permission.CAMERA"};
    // Without permission the scan doesn't start, and the scripts are told once.
    EXPECT_FALSE(codes.StartScan(preview));
    EXPECT_TRUE(PlayUntil("notedCalls['dz.cmd.onDenyPhotoPermission'].times == 1"));

    PermissionPeer::denied = {};
    ASSERT_TRUE(codes.StartPhotograph(preview, 64, 48, true));
    EXPECT_EQ(preview.texture()->width(), 64);
    codes.StopPhotograph();
    ASSERT_TRUE(codes.StartScan(preview));
    // The preview is twice as wide as high, so it shows half the height of a square picture, 100 /
    // 200 = 0.5, starting at (1 - 0.5) / 2 = 0.25.
    EXPECT_EQ(preview.uvRect(), Rect(0, 0.25f, 1, 0.5f));
    Play(2);
    // The code stays in view for two seconds and yet is reported only once.
    EXPECT_EQ(scanned, std::vector<std::string>{"meet me"});
    codes.StartPhotograph(preview, 64, 48, true);
    codes.DrawQRCode(preview, "and me");
    EXPECT_EQ(preview.transform().localEulerAngles(), Vector3::Zero) << "mirrored as the player's face was";
    codes.StartScan(preview);
    // Drawing a code over a running scan has to end it; otherwise the half-second that follows
    // would set the cropped part again.
    codes.DrawQRCode(preview, "and me");
    Play(0.5);
    EXPECT_EQ(preview.uvRect(), Rect(0, 0, 1, 1));

    codes.onScanned = [&](const std::string& text) {
        scanned.push_back(text);
        Run("world.SetServerTime(1000)");  // a login sets the game's clock, perhaps back
        // One scan is on record already. The next find makes two and starts another from inside
        // the callback, the one after makes three and starts none.
        if (scanned.size() == 2) codes.StartScan(preview);
    };
    codes.StartScan(preview);
    Play(2);
    EXPECT_EQ(scanned.size(), 3u) << "a found code may lead to the next scan";
    codes.StartScan(preview);
    codes.StartPhotograph(preview, 64, 48, false);
    EXPECT_EQ(preview.uvRect(), Rect(0, 0, 1, 1));
    Play(1);
    EXPECT_EQ(scanned.size(), 3u) << "a photograph ends the scan";
    // Held apart from the preview, so the feed can still be asked after the preview is destroyed.
    const Ref<CameraFeed> feed = dynamic_cast<CameraFeed*>(preview.texture().Get());
    EXPECT_TRUE(feed->isPlaying());
    DestroyNow(&preview.gameObject());
    Play(0.5);
    EXPECT_FALSE(feed->isPlaying()) << "nobody sees the camera's picture any more";
}
