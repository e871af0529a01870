#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <string_view>

namespace Draxen::InitScene
{

class InitUIView;

/// Finds the launcher's templates, in a bundle that a patch has brought or else in the application, and makes its interface.
class InitSceneUIManager : public Shared
{
public:
    static constexpr char LAUNCH_BUNDLE_FOLDER[] = "launch_bundle", LAUNCH_BUNDLE_FILE_NAME[] = "launch_bundle_v10";

    Ref<InitUIView> OpenUI();  // without its template the view has no parts
    void CloseUI();

    static Ref<GameObject> LoadResWithBundle(std::string_view resPath);  // none when there is no such template
    static void UnloadRes();

private:
    Ref<GameObject> initUI;
};

}
