/*
 * Checks that built-in content loads from the application folder alone, and that a start brings
 * the patch folder in line with what an update left in the persistent data path. Install has to
 * come first, as it lays out the application folder and makes it known. Start then registers an
 * empty scene and starts the application, which is the step that takes the patch over.
 */
#include "host/assets/installation.h"
#include "host/assets/builtin_content.h"
#include "host/assets/instantiate.h"
#include "host/device/whole_file.h"
#include "host/kits/java.h"
#include "host/render/textures/texture.h"
#include "host/scene/application.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "support/run_folder.h"

using namespace host;
namespace fs = std::filesystem;

namespace
{

// The blob is given as a file name after an @ instead of an index, so the picture is read from
// beside the builtin file.
constexpr const char* Launcher = R"({"assets": [
    {"id": 1, "type": "Template", "names": ["InitScene/Prefabs/Notice"], "objects": [
        {"id": 2, "name": "Notice", "components": []},
        {"id": 3, "name": "Window", "parent": 2, "components": []}]},
    {"id": 4, "type": "Texture2D", "names": ["Textures/10025"], "blob": "@10025.png"}]})";

struct InstallationTest : testing::Test {
    RunFolder folder;

    void Install()
    {
        const std::string application = folder.path + "/application";
        fs::create_directories(application);
        ReplaceFile(application + "/builtin", Launcher);
        const std::vector<std::byte> picture = Texture2D(3, 2).EncodeToPng();
        ReplaceFile(application + "/10025.png", {reinterpret_cast<const char*>(picture.data()), picture.size()});
        Installation::Install(application);
    }
    void Start()
    {
        Scenes::AddBuiltIn("First", [](Scene&, std::vector<GameObject*>&) {});
        Application::Start("First");
    }
};

}

TEST_F(InstallationTest, ContentOfTheApplicationIsThereBeforeAnyPackage)
{
    Install();
    const Ref<GameObject> notice = Instantiate(BuiltinContent::Load<GameObject>("InitScene/Prefabs/Notice").Get());
    ASSERT_TRUE(notice);
    EXPECT_TRUE(notice->transform().Find("Window"));
    const Ref<Texture2D> picture = BuiltinContent::Load<Texture2D>("Textures/10025");
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->width(), 3);
    // The name exists, but as a texture, so asking for a GameObject gives none.
    EXPECT_FALSE(BuiltinContent::Load<GameObject>("Textures/10025"));
}

TEST_F(InstallationTest, AStartTakesOverThePatchThatAnUpdateLeft)
{
    Install();
    const std::string patch = HostPaths::persistentDataPath() + "/bin_patch", info = Installation::patchFolder() + "/version.bin";
    const JavaClass files("com.draxen.qz31.util.NativeInterface");
    EXPECT_EQ(files.CallStatic<int>("copyFile", "bin/Data/Managed", patch + "/Managed"), 0);
    Start();
    // The copied folder has no version.bin yet, so this start shows no patch version.
    EXPECT_FALSE(fs::exists(info));

    ReplaceFile(patch + "/version.bin", "trunk|1.0.0|1");
    Start();
    EXPECT_EQ(ReadWholeFile(info), "trunk|1.0.0|1");
    fs::remove_all(patch);
    Start();
    // With the patch removed from the data path, the next start also drops the version taken over
    // before.
    EXPECT_FALSE(fs::exists(info));
}
