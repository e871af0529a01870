#pragma once

namespace host
{

class SdkMediaPeer;

/// The phone's video editor, "com.kerrow.QXV1.VideoEditoUtils". Transcoding runs on other threads and reports to the scripts'
/// object; the platform kit has a command for it, too.
class VideoEditorPeer
{
public:
    static void Define();
    static void AnswerOn(SdkMediaPeer& kit);
    enum Code : int { Success = 0, Failed = -1 };  // the log has the reason
};

}
