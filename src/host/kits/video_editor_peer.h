#pragma once

namespace host
{

/// The phone's video editor, "com.kerrow.QXV1.VideoEditoUtils". Transcoding runs on other threads and reports to the scripts'
/// object.
class VideoEditorPeer
{
public:
    static void Define();
    enum Code : int { Success = 0, Failed = -1 };  // the log has the reason
};

}
