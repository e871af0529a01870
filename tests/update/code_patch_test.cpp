/*
 * Checks which code patches get loaded, both through the debug channel and from a version file
 * with a list of patches. The fixture installs a test key as the build's public key before the
 * settings are read, signs a small patch with it, and measures success by how far the list of
 * noted patches has grown.
 */
#include "host/codecs/crypto.h"
#include "support/test_key.h"
#include "support/update_test.h"
#include "update/inject_fix_manager.h"
#include "update/inject_fix_telnet.h"

using namespace Draxen;
using namespace Draxen::Update;

namespace
{

class CodePatchTest : public UpdateTest
{
protected:
    CodePatchTest()
    {
        Write(App("build_settings.json"), Json::Object({{"CODE_PATCH_PUBLIC_KEY", TestRsaKey}}).Write());
        BuildSetting::ReadFile();
    }
    // The noted list outlives a test, so only what was added since the fixture was built counts.
    size_t loaded() const { return CodePatches::noted().size() - notedBefore; }

    const std::string content = std::string(CodePatches::Magic) + "code",
                      patch = content + Crypto::SignSha256(TestRsaKey, content);
    const size_t notedBefore = CodePatches::noted().size();
};

}

TEST_F(CodePatchTest, TheDebugChannelTakesOnlySignedPatches)
{
    EXPECT_FALSE(InjectFixTelnet::CheckPatch("print(1)"));
    // The check accepts the content even without a signature; it is LoadPatch that refuses it.
    EXPECT_TRUE(InjectFixTelnet::CheckPatch(content));
    InjectFixTelnet::LoadPatch(content);
    EXPECT_EQ(loaded(), 0);
    InjectFixTelnet::LoadPatch(patch);
    EXPECT_EQ(loaded(), 1);
}

TEST_F(CodePatchTest, FilesLoadOnlyForThisBranchAndANewerVersion)
{
    VersionManager::Instance().AppVersion = Version::Create("1.0.0");
    VersionManager::Instance().LocalBranchName = "trunk";
    const std::string patches = DzUtil::GetLoosePatchPath("AssetsExtra/InjectFix");
    Write(patches + "/a.patch", patch);
    // The count adds up over the rounds, so the one head that loads comes last. Another branch,
    // the same version or a head without a version loads nothing.
    for (const auto& [head, count] : {std::pair("trunk|1.0.0|1", 0), {"rc|1.0.1|1", 0}, {"trunk", 0}, {"trunk|1.0.1|1", 1}}) {
        // Of the three names only the last adds a patch: the first file doesn't exist, and the
        // second leads to the same file by way of a parent folder.
        Write(patches + "/version.txt", Format("{0}\r\nmissing.patch\r\n../InjectFix/a.patch\r\na.patch\r\n", head));
        InjectFixManager::LoadBytesPatch(false);
        EXPECT_EQ(loaded(), count) << head;
    }
}
