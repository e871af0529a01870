/*
 * Gives names to the numbers and texts that pass between the game and the platform kit, as
 * compile-time constants without behaviour. HubSdkConfig, for example, hands some of the property
 * keys to the setters of RerE3d before the kit starts. The numbers are plain ints and not enums,
 * so the compiler accepts a code from one group where another is meant. The texts are the actual
 * keys and message names, and in several places they differ from the name of the constant, so use
 * the constant and don't retype its name. Static constexpr members are inline since C++17 and need
 * no definition in a source file.
 */
#pragma once

namespace KrHubSdk
{

/// The codes, property keys and feature names of the platform kit, in full: the client reads only some.
struct ConstProp {
    // ---- results
    static constexpr int KR_INIT_OK = 0, KR_INIT_FAILED = 1, KR_INIT_MISSED = 2;
    // Zero is not the only OK here: KR_LOGIN_BIND_OK is 13, so a test for "not 0" would count it
    // among the failures. The numbers also skip 7 to 9, which rules out using them as an index
    // into a dense table.
    static constexpr int KR_LOGIN_OK = 0, KR_LOGIN_CANCEL = 1, KR_LOGIN_WRONG_PASSWD = 2, KR_LOGIN_NET_UNAVAILABLE = 3,
                         KR_LOGIN_SDK_SERV_ERR = 4, KR_LOGIN_NET_TIME_OUT = 5, KR_LOGIN_SDK_NOT_INIT = 6,
                         KR_LOGIN_UNKNOWN_ERR = 10, KR_LOGIN_NEED_GS_CONFIRM = 11, KR_LOGIN_NEED_RELOGIN = 12,
                         KR_LOGIN_BIND_OK = 13;
    // Each result group starts again at 0, so a bare number says nothing without its group: 2 is a
    // missed init, a wrong password at login and a missing login at logout.
    static constexpr int KR_LOGOUT_OK = 0, KR_LOGOUT_FAILED = 1, KR_LOGOUT_NOLOGIN = 2, KR_LOGOUT_NEED_RELOGIN = 3;
    // Zero stands for CONFIRM in this group and not for a general OK. REJECT and NOT_NEED_SHOW are
    // separate values, so a caller that only looks for ACCEPT treats "nothing to show" like a
    // refusal.
    static constexpr int KR_COMPACT_CONFIRM = 0, KR_COMPACT_ACCEPT = 1, KR_COMPACT_REJECT = 2, KR_COMPACT_NOT_NEED_SHOW = 3;
    // Two checks follow each other with the same three-step pattern of running, OK and error: 1,
    // 2, 3 for the SDK and 4, 5, 6 for GS. A comparison such as "at least 2" is therefore no test
    // for success, since 3 and 6 are errors.
    static constexpr int S_PREPARING = 0, S_SDK_CHECKING = 1, S_SDK_CHECK_OK = 2, S_SDK_CHECK_ERR = 3, S_GS_CHECKING = 4,
                         S_GS_CHECK_OK = 5, S_GS_CHECK_ERR = 6;

    // ---- login and display
    static constexpr int AUTH_UNLOGIN = 0, AUTH_NATIVE = 1, AUTH_GUEST = 2, AUTH_WEIBO = 3;
    // Only two states are told apart here. Which kind of account is logged in is a separate
    // matter, covered by the AUTH_ numbers above.
    static constexpr int E_LS_NOT_LOGIN = 0, E_LS_LOGIN_OK = 1;
    // The values are single bits, 1, 2 and 4, and not a running count. The number 3 is no
    // orientation of its own; it is what portrait and landscape give when combined with a bitwise
    // or.
    static constexpr int E_SO_PORTRAIT = 1, E_SO_LANDSCAPE = 2, E_SO_AUTO = 4;
    // Counts from 1, down the left edge (1 to 3), down the right edge (4 to 6), then the centre
    // column (7 and 8). The centre has only a top and a bottom, so a position can't be computed as
    // column times three plus row for all of them. A zero matches none of the positions.
    static constexpr int FLOAT_BTN_POS_LEFT_TOP = 1, FLOAT_BTN_POS_LEFT_CENTER = 2, FLOAT_BTN_POS_LEFT_BOTTOM = 3,
                         FLOAT_BTN_POS_RIGHT_TOP = 4, FLOAT_BTN_POS_RIGHT_CENTER = 5, FLOAT_BTN_POS_RIGHT_BOTTOM = 6,
                         FLOAT_BTN_POS_CENTER_TOP = 7, FLOAT_BTN_POS_CENTER_BOTTOM = 8;
    // These four texts run parallel to AUTH_UNLOGIN to AUTH_WEIBO, 0 to 3. Nothing in the code
    // ties a number to its text, so a new kind of account needs an entry in both lists.
    static constexpr char AUTH_NAME_UNLOGIN[] = "unlogin";
    static constexpr char AUTH_NAME_NATIVE[] = "native";
    static constexpr char AUTH_NAME_GUEST[] = "guest";
    static constexpr char AUTH_NAME_WEIBO[] = "weibo";

    // ---- share channels
    static constexpr int KR_SHARE_TYPE_WEIBO = 100;
    // The channels from 100 to 110 are consecutive, but those after them are not. Compare with the
    // constants and don't loop over a range or index a table by channel.
    static constexpr int KR_SHARE_TYPE_WEIXIN_FRIEND = 101;
    static constexpr int KR_SHARE_TYPE_WEIXIN_TIMELINE = 102;
    static constexpr int KR_SHARE_TYPE_VORLA_FRIEND = 103;
    static constexpr int KR_SHARE_TYPE_VORLA_TIMELINE = 104;
    static constexpr int KR_SHARE_TYPE_QQ = 105;
    static constexpr int KR_SHARE_TYPE_QZONE = 106;
    static constexpr int KR_SHARE_TYPE_PLUS = 107;
    static constexpr int KR_SHARE_TYPE_FACEBOOK = 108;
    static constexpr int KR_SHARE_TYPE_GARENA = 109;
    static constexpr int KR_SHARE_TYPE_KAKAO = 110;
    // The numbering jumps here from 110 to 201, and later from 202 to 303 and on to 307. Code that
    // treats 110 as the highest channel would miss the last four.
    static constexpr int KR_SHARE_TYPE_INSTAGRAM_2 = 201;
    static constexpr int KR_SHARE_TYPE_TWITTER = 202;
    static constexpr int KR_SHARE_TYPE_KUAISHOU = 303;
    static constexpr int KR_SHARE_TYPE_INSTAGRAM_STORY = 307;

    // ---- the "callbackType" of a message
    static constexpr char CALLBACKTYPE_OnFinishInit[] = "OnFinishInit";
    static constexpr char CALLBACKTYPE_OnLoginDone[] = "OnLoginDone";
    // The text begins with a small "o", unlike the other "On..." names in this list. A
    // case-sensitive comparison against "OnLogoutDone" would not match it.
    static constexpr char CALLBACKTYPE_OnLogoutDone[] = "onLogoutDone";
    static constexpr char CALLBACKTYPE_OnLeaveSdk[] = "OnLeaveSdk";
    static constexpr char CALLBACKTYPE_OnOrderCheck[] = "OnOrderCheck";
    static constexpr char CALLBACKTYPE_OnContinue[] = "OnContinue";
    static constexpr char CALLBACKTYPE_OnExitView[] = "OnExitView";
    static constexpr char CALLBACKTYPE_OnExitViewFailed[] = "OnExitViewFailed";
    static constexpr char CALLBACKTYPE_OnQueryFriendList[] = "OnQueryFriendList";
    static constexpr char CALLBACKTYPE_OnQueryAvailablesInvitees[] = "OnQueryAvailablesInvitees";
    static constexpr char CALLBACKTYPE_OnQueryMyAccount[] = "OnQueryMyAccount";
    static constexpr char CALLBACKTYPE_OnApplyFriend[] = "OnApplyFriend";
    static constexpr char CALLBACKTYPE_OnIsDarenUpdated[] = "OnIsDarenUpdated";
    static constexpr char CALLBACKTYPE_OnQueryRank[] = "OnQueryRank";
    static constexpr char CALLBACKTYPE_OnShare[] = "OnShare";
    static constexpr char CALLBACKTYPE_OnReceivedNotification[] = "OnReceivedNotification";
    static constexpr char CALLBACKTYPE_OnEnterGame[] = "OnEnterGame";
    static constexpr char CALLBACKTYPE_OnRewarded[] = "OnRewarded";
    static constexpr char CALLBACKTYPE_OnOpened[] = "OnOpened";
    static constexpr char CALLBACKTYPE_OnFailed[] = "OnFailed";
    static constexpr char CALLBACKTYPE_OnClosed[] = "OnClosed";
    static constexpr char CALLBACKTYPE_OnExtendFuncCall[] = "OnExtendFuncCall";
    static constexpr char CALLBACKTYPE_OnProtocolFinish[] = "OnProtocolFinish";
    // The two downloader messages carry the DL_ prefix in the text as well, so a test for texts
    // that begin with "On" passes over them.
    static constexpr char CALLBACKTYPE_DL_OnProgress[] = "DL_OnProgress";
    static constexpr char CALLBACKTYPE_DL_OnFinish[] = "DL_OnFinish";
    static constexpr char CALLBACKTYPE_OnWebViewNativeCall[] = "OnWebViewNativeCall";
    static constexpr char CALLBACKTYPE_OnCreateQRCodeDone[] = "OnCreateQRCodeDone";
    static constexpr char CALLBACKTYPE_OnCodeScannerFinish[] = "OnCodeScannerFinish";
    static constexpr char CALLBACKTYPE_OnFinishedScanQRCode[] = "OnFinishedScanQRCode";
    static constexpr char CALLBACKTYPE_OnGMBridgeJsCall[] = "OnGMBridgeJsCall";
    // The text is one letter shorter than the name of the constant suggests. It is the text that
    // gets compared, so changing it to match the name would change which messages are recognised.
    static constexpr char CALLBACKTYPE_OnAntiAdditionCall[] = "OnAntiAddtionCall";
    static constexpr char CALLBACKTYPE_OnTarnLive[] = "OnTarnLive";
    static constexpr char CALLBACKTYPE_OnLbsAuthorization[] = "OnLbsAuthorization";
    static constexpr char CALLBACKTYPE_OnGetLocation[] = "OnGetLocation";
    static constexpr char CALLBACKTYPE_OnGetReGEO[] = "OnGetReGEO";
    static constexpr char CALLBACKTYPE_OnGetModelNotchInfo[] = "OnGetModelNotchInfo";
    static constexpr char CALLBACKTYPE_OnGetModelBottomInfo[] = "OnGetModelBottomInfo";
    static constexpr char CALLBACKTYPE_OnQuillonCall[] = "OnQuillonCall";
    static constexpr char CALLBACKTYPE_OnGuestBindFail[] = "OnGuestBindFail";

    // ---- the downloader
    static constexpr int DL_CODE_SUCCESS = 0, DL_CODE_LINKERROR = 1, DL_CODE_SIZEERROR = 2, DL_CODE_MD5ERROR = 3,
                         DL_CODE_WRITEFILEERROR = 4, DL_CODE_SPACENOTENOUGH = 5, DL_CODE_UNKNOWNERROR = 11, DL_CODE_CANCEL = 12,
                         DL_CODE_READCONTENTTIMEOUT = 13, DL_CODE_INVALIDPARAMS = 14, DL_CODE_INVALIDDOMAIN = 15,
                         DL_CODE_CFGFILEDOWNLOADFAILD = 16;
    // Tells apart the two things that can finish, a task or a job. Both texts are lower case,
    // while the downloader's event names below are upper case between double underscores.
    static constexpr char DL_FINISH_TYPE_TASK[] = "task";
    static constexpr char DL_FINISH_TYPE_JOB[] = "job";
    // The events are texts and the DL_CODE_ results are numbers, and the two sets don't map one to
    // one: retry, queue clear and local check have an event but no code of their own.
    static constexpr char DL_EVENT_DOWNLOAD_START[] = "__DOWNLOAD_START__";
    static constexpr char DL_EVENT_DOWNLOAD_END[] = "__DOWNLOAD_END__";
    static constexpr char DL_EVENT_DOWNLOAD_PARAMS_ERROR[] = "__DOWNLOAD_PARAMS_ERROR__";
    static constexpr char DL_EVENT_DOWNLOAD_NETWORK_LOST[] = "__DOWNLOAD_NETWORK_LOST__";
    static constexpr char DL_EVENT_DOWNLOAD_CONFIG_ERROR[] = "__DOWNLOAD_CONFIG_ERROR__";
    static constexpr char DL_EVENT_DOWNLOAD_CANCEL[] = "__DOWNLOAD_CANCEL__";
    static constexpr char DL_EVENT_DOWNLOAD_QUEUE_CLEAR[] = "__DOWNLOAD_QUEUE_CLEAR__";
    static constexpr char DL_EVENT_DOWNLOAD_RETRY[] = "__DOWNLOAD_RETRY__";
    static constexpr char DL_EVENT_DOWNLOAD_STORAGE_ERROR[] = "__DOWNLOAD_STORAGE_ERROR__";
    static constexpr char DL_EVENT_DOWNLOAD_LOCAL_CHECK[] = "__DOWNLOAD_LOCAL_CHECK__";
    static constexpr char DL_EVENT_DOWNLOAD_REQUEST_START[] = "__DOWNLOAD_REQUEST_START__";

    // ---- analytics records
    struct LogType {
        // In this group each text equals the name of its constant. Renaming a constant is harmless
        // to the records, but changing a text starts a new record type and splits it from the data
        // already collected.
        static constexpr char LaunchScreen[] = "LaunchScreen";
        static constexpr char CleanupSandbox[] = "CleanupSandbox";
        static constexpr char Repair[] = "Repair";
        static constexpr char UpdateConfig[] = "UpdateConfig";
        static constexpr char Login[] = "Login";
        static constexpr char Permission[] = "Permission";
        static constexpr char PlayCGMovie[] = "PlayCGMovie";
        static constexpr char NoticeUI[] = "NoticeUI";
        static constexpr char SDKLogin[] = "SDKLogin";
        static constexpr char InstallResPack[] = "InstallResPack";
        static constexpr char PreCreateRole[] = "PreCreateRole";
        static constexpr char ClientCreateRole[] = "ClientCreateRole";
        static constexpr char BuildCharacter[] = "BuildCharacter";
        static constexpr char StarterDungeon[] = "StarterDungeon";
        static constexpr char RealNameAuth[] = "RealNameAuth";
        static constexpr char StarterDungeonRatio[] = "StarterDungeonRatio";
        static constexpr char StarterDungeonChoice[] = "StarterDungeonChoice";
        static constexpr char ScanQRCode[] = "ScanQRCode";
        static constexpr char UserEvent[] = "UserEvent";
        static constexpr char DownloadConfirm[] = "DownloadConfirm";
    };
    struct LogStatus {
        // Success and End share the value 1, so a stored 1 can't show which was meant, and a
        // switch with a case for both does not compile.
        static constexpr int Start = 0, Success = 1, End = 1, Fail = 2;
        // The phases from here on number from 10 to 18 without a gap or a repeat, which keeps them
        // clear of the general states 0 to 2. A new phase should take a number that is still free.
        static constexpr int PreDownloadStart = 10, PreDownloadSuccess = 11, CheckPreDownload = 12, UnpackPreDownload = 13;
        static constexpr int CheckResPack = 14, Deploy = 15;
        // Repair has a start and two work steps here but no end of its own in this range; the
        // general Success and Fail above are the only outcomes this struct offers.
        static constexpr int RepairStart = 16, RepairUninstallResPack = 17, RepairRemoveFiles = 18;
    };
    struct UpdateStatus {
        // Failure is -1 here but 2 in LogStatus, while start and success agree. The two are not
        // interchangeable, and the value needs a signed type: kept in an unsigned byte it would
        // read 255.
        static constexpr int Start = 0, Success = 1, Fail = -1;
    };
    struct UpdateStep {
        // The steps start at 8 and run on to 23 without a gap. They are labels and not a strict
        // time line, so take the order of the work from the code that reports them.
        static constexpr int NEXT_PATCH_START = 8;
        static constexpr int NEXT_PATCH_END = 9;
        static constexpr int PRE_CHECK_CHECK_NETWORK = 10;
        static constexpr int PRE_CHECK_REPAIR_FULL = 11;
        static constexpr int PRE_CHECK_REPAIR_FAST = 12;
        static constexpr int PRE_CHECK_INIT_CLIENT = 13;
        static constexpr int INIT_ANDROID_BINARY = 14;
        static constexpr int GET_REMOTE_VERSION = 15;
        static constexpr int CHECK_PACKAGE_UPDATE = 16;
        static constexpr int UPDATE_REFRESH_RES_INDEX = 17;
        static constexpr int UPDATE_PROC_NEXT_PATCH = 18;
        static constexpr int UPDATE_PROC_OLD_PATCH = 19;
        // The three confirmations that can fail have separate numbers, 20 for space, 21 for size
        // and 22 for network, so a record shows which one stopped the update.
        static constexpr int UPDATE_CONFIRM_SPACE_FAIL = 20;
        static constexpr int UPDATE_CONFIRM_SIZE_FAIL = 21;
        static constexpr int UPDATE_CONFIRM_NETWORK_FAIL = 22;
        static constexpr int UPDATE_UPLOAD_SIZE = 23;
        // Lies well above the last step, 23. A percentage from 0 to 100 added to it gives 100 to
        // 200, for example 140 for 40, and so can't be mistaken for a step.
        static constexpr int UPDATE_PERCENTAGE_BASE = 100;
    };
    struct DownloadConfirmStatus {
        // Counting starts at 1, so a field left at zero matches none of the three and can be told
        // from a popup that was shown.
        static constexpr int POPUP = 1;
        static constexpr int CONFIRM = 2;
        static constexpr int CANCEL = 3;
    };
    struct RES_PACK_MICRO_STEP {
        // Success is 210 and not 0, and the errors follow it as 211 to 218. Testing for zero would
        // never find a success; compare with this constant.
        static constexpr int INSTALL_RES_PACK_MIRCO_SUCCESS = 210;
        static constexpr int ERR_REFRESH_RES_PACK_LIST = 211;
        static constexpr int ERR_FIND_RES_VERSION_ITEM = 212;
        static constexpr int ERR_CAN_INSTALL_RES_PACK = 213;
        static constexpr int ERR_RESTORE_RES_PACK_FILES = 214;
        static constexpr int ERR_DOWNLOAD_RES_PACK_FILES = 215;
        static constexpr int ERR_CHECK_RES_PACK_FILES = 216;
        static constexpr int ERR_DEPOLY_RES_PACK_FILES = 217;
        static constexpr int ERR_UPDATE_RES_TYPE_FILE_INDEX = 218;
    };
    struct ScanQRCodeStatus {
        // Login is 0, so a value that was merely zero-initialised reads as Login. Set the status
        // explicitly before it is reported.
        static constexpr int Login = 0;
        static constexpr int ScanQRCode = 1;
        static constexpr int OpenManager = 2;
    };

    // ---- properties and features
    static constexpr char ICAN_DECRYPT_KEY[] = "ICAN_DECRYPT_KEY";
    static constexpr char KR_LANGUAGE_CODE[] = "KR_LANGUAGE_CODE";
    // The key is only "STANDALONE", without the prefix of the constant, while ICAN_DECRYPT_KEY
    // above keeps its prefix in the text.
    static constexpr char ICAN_ORDER_STANDALONE[] = "STANDALONE";
    static constexpr char SDK_NAME[] = "SDK_NAME";
    static constexpr char CPID[] = "CPID";
    static constexpr char MERUHANT_ID[] = "MERUHANT_ID";
    static constexpr char APP_URL_SCHEME[] = "APP_URL_SCHEME";
    static constexpr char APP_NAME[] = "APP_NAME";
    static constexpr char APPID[] = "APPID";
    static constexpr char APP_KEY[] = "APP_KEY";
    static constexpr char APP_SECRET[] = "APP_SECRET";
    static constexpr char SERVER_ID[] = "SERVER_ID";
    static constexpr char IS_NEW_PLAYER[] = "IS_NEW_PLAYER";
    static constexpr char HUBSDK_LOGIN_JSON[] = "HUBSDK_LOGIN_JSON";
    static constexpr char SCR_ORIENTATION[] = "SCR_ORIENTATION";
    static constexpr char PAY_CB_URL[] = "PAY_CB_URL";
    static constexpr char PAY_CB_URL_DEBUG[] = "PAY_CB_URL_DEBUG";
    static constexpr char SDK_UPDATE_CHECK_STRICT[] = "SDK_UPDATE_CHECK_STRICT";
    static constexpr char APP_CHANNEL[] = "APP_CHANNEL";
    static constexpr char LOGIN_STAT[] = "LOGIN_STAT";
    // A value and not a property key, as are the device and user ids just below. None of them
    // should be passed as the name of a property.
    static constexpr char S_NOT_LOGIN_SESSION[] = "not_login";
    static constexpr char INVALID_DEVICE_ID[] = "unknown_device";
    static constexpr char INVALID_UID[] = "";
    // A text holding the digit 0, not a number. It is not empty, so a check for emptiness alone
    // lets it through and it has to be compared by itself.
    static constexpr char PSEUDO_UID[] = "0";
    // The key behind UID is "UIN"; the text "UID" belongs to UID_PC on the next line. Swapping the
    // two compiles without complaint but reads or writes a different property.
    static constexpr char UID[] = "UIN";
    static constexpr char UID_PC[] = "UID";
    static constexpr char FULL_UID[] = "FULL_UIN";
    static constexpr char DEVICE_ID[] = "DEVICE_ID";
    static constexpr char DEVICE_IP[] = "DEVICE_IP";
    static constexpr char USR_NAME[] = "USR_NAME";
    static constexpr char SESSION[] = "SESSION";
    static constexpr char GAME_UID[] = "GAME_UID";
    static constexpr char GAME_NAME[] = "GAME_NAME";
    // The five names from here to MODE_EXIT_VIEW hold texts that begin with FEATURE_, while
    // MODE_HAS_GUEST and MODE_USE_IAP keep MODE_ in the text. The key can't be derived from the
    // name by one rule.
    static constexpr char MODE_HAS_LOGOUT[] = "FEATURE_HAS_LOGOUT";
    static constexpr char MODE_HAS_MANAGER[] = "FEATURE_HAS_MANAGER";
    static constexpr char MODE_HAS_PAUSE_VIEW[] = "FEATURE_HAS_PAUSE_VIEW";
    static constexpr char MODE_NEED_UNITED_LOGIN[] = "FEATURE_NEED_UNITED_LOGIN";
    static constexpr char MODE_EXIT_VIEW[] = "FEATURE_EXIT_VIEW";
    static constexpr char MODE_HAS_GUEST[] = "MODE_HAS_GUEST";
    static constexpr char MODE_USE_IAP[] = "MODE_USE_IAP";
    static constexpr char GAME_ENGINE[] = "GAME_ENGINE";
    // The text drops the KR_ prefix, unlike KR_LANGUAGE_CODE and KR_APP_CHANNEL, which keep
    // theirs.
    static constexpr char KR_COMPACT_URL[] = "COMPACT_URL";
    static constexpr char ENABLE_EXLOGIN_GUEST[] = "ENABLE_EXLOGIN_GUEST";
    static constexpr char ENABLE_EXLOGIN_WEIBO[] = "ENABLE_EXLOGIN_WEIBO";
    static constexpr char USERINFO_UID[] = "USERINFO_UID";
    static constexpr char USERINFO_AID[] = "USERINFO_AID";
    static constexpr char USERINFO_NAME[] = "USERINFO_NAME";
    static constexpr char USERINFO_GRADE[] = "USERINFO_GRADE";
    static constexpr char USERINFO_HOSTID[] = "USERINFO_HOSTID";
    static constexpr char USERINFO_HOSTNAME[] = "USERINFO_HOSTNAME";
    static constexpr char USERINFO_ROLE_TYPE_ID[] = "USERINFO_ROLE_TYPE_ID";
    static constexpr char USERINFO_ROLE_TYPE_NAME[] = "USERINFO_ROLE_TYPE_NAME";
    static constexpr char USERINFO_MENPAI_ID[] = "USERINFO_MENPAI_ID";
    static constexpr char USERINFO_MENPAI_NAME[] = "USERINFO_MENPAI_NAME";
    static constexpr char USERINFO_CAPABILITY[] = "USERINFO_CAPABILITY";
    static constexpr char USERINFO_REGION_ID[] = "USERINFO_REGION_ID";
    static constexpr char USERINFO_REGION_NAME[] = "USERINFO_REGION_NAME";
    static constexpr char USERINFO_BALANCE[] = "USERINFO_BALANCE";
    static constexpr char USERINFO_VIP[] = "USERINFO_VIP";
    static constexpr char USERINFO_EXP[] = "USERINFO_EXP";
    static constexpr char HUBSDK_EXT_INFO[] = "HUBSDK_EXT_INFO";
    static constexpr char CHANNEL_EXT_INFO[] = "CHANNEL_EXT_INFO";
    static constexpr char USERINFO_ORG[] = "USERINFO_ORG";
    static constexpr char USERINFO_DATATYPE[] = "USERINFO_DATATYPE";
    static constexpr char IS_ANTI_ADDICTION[] = "IS_ANTI_ADDICTION";
    static constexpr char FORUM_URL[] = "FORUM_URL";
    static constexpr char FORUM_TITLE[] = "FORUM_TITLE";
    static constexpr char ORIGIN_GUEST_UID[] = "ORIGIN_GUEST_UID";
    // This key and the next two are lower case, as is splash_color, although most of the keys
    // around them are upper case. Keep the case as it is when matching them.
    static constexpr char CURRENCY[] = "currency";
    static constexpr char RATE[] = "rate";
    static constexpr char APP_DATA[] = "app_data";
    static constexpr char GAME_MONEY[] = "GAME_MONEY";
    static constexpr char SPLASH_COLOR[] = "splash_color";
    static constexpr char JF_GAMEID[] = "JF_GAMEID";
    static constexpr char JF_OPEN_LOG_URL[] = "JF_OPEN_LOG_URL";
    static constexpr char JF_PAY_LOG_URL[] = "JF_PAY_LOG_URL";
    static constexpr char JF_LOG_KEY[] = "JF_LOG_KEY";
    static constexpr char KRAUTH_JSON[] = "KRAUTH_JSON";
    static constexpr char HUBSDK_JF_GATE[] = "HUBSDK_JF_GATE";
    // HubSdkConfig writes this key and the two order keys below together, from one base address.
    // Changing just one of them by hand could leave orders created at one server and queried at
    // another.
    static constexpr char HUBSDK_JF_GATE_URL[] = "HUBSDK_JF_GATE_URL";
    static constexpr char HUBSDK_CREATEORDER_URL[] = "HUBSDK_CREATEORDER_URL";
    static constexpr char HUBSDK_QUERYORDER_URL[] = "HUBSDK_QUERYORDER_URL";
    static constexpr char FLOAT_BTN_POS[] = "FLOAT_BTN_POS";
    static constexpr char QUERY_RANK_LIMIT[] = "QUERY_RANK_LIMIT";
    static constexpr char PAYTYPE[] = "PAYTYPE";
    static constexpr char PAYCODE[] = "PAYCODE";
    static constexpr char GAME_INNER_SWITCH_USER[] = "GAME_INNER_SWITCH_USER";
    static constexpr char CHANNEL_AUTH_MODE[] = "CHANNEL_AUTH_MODE";
    static constexpr char CPCODE[] = "CPCODE";
    static constexpr char CREATE_ROLE[] = "CREATE_ROLE";
    static constexpr char DISABLE_AUTO_TIMEOUT_ALERT[] = "DISABLE_AUTO_TIMEOUT_ALERT";
    static constexpr char ENABLE_HUBSDK_PERMISSION_UI[] = "ENABLE_HUBSDK_PERMISSION_UI";
    static constexpr char ICAN_GUEST_LOGIN_NOT_BIND[] = "ICAN_GUEST_LOGIN_NOT_BIND";
    static constexpr char ICAN_ACCOUNT_BIND_AUTO_LOGOUT[] = "ICAN_ACCOUNT_BIND_AUTO_LOGOUT";
    static constexpr char USERINFO_ROLE_CTIME[] = "USERINFO_ROLE_CTIME";
    static constexpr char USERINFO_ROLE_LEVELMTIME[] = "USERINFO_ROLE_LEVELMTIME";
    static constexpr char HUBSDK_LBS_URL[] = "HUBSDK_LBS_URL";
    // The hyphens are part of the text, in the style of an HTTP header name. The constant has
    // underscores because a C++ identifier can't contain hyphens.
    static constexpr char X_LBS_TOKEN[] = "X-LBS-TOKEN";
    static constexpr char YY_GAMEID[] = "YY_GAMEID";
    static constexpr char USERINFO_STAGE[] = "USERINFO_STAGE";
    static constexpr char USERINFO_EXT[] = "USERINFO_EXT";
    static constexpr char HUBSDK_QRCODE_FILE[] = "HUBSDK_QRCODE_FILE";
    static constexpr char HUBSDK_QRCODE_FILE_ALBUM[] = "hubsdk:recognize";
    // A printf-style pattern: filled with "a.png" it gives "hubsdk:a.png". The Format call in
    // hub_sdk_config.cpp uses {0} placeholders instead, so the two styles must not be mixed.
    static constexpr char HUBSKD_QRCODE_FILE_IMAGE[] = "hubsdk:%s";
    static constexpr char COMPACT_FORCE_OPEN[] = "COMPACT_FORCE_OPEN";
    static constexpr char ROLE_LEVEL[] = "ROLE_LEVEL";
    static constexpr char HUBSDK_JF_GET_SDKUID[] = "HUBSDK_JF_GET_SDKUID";
    static constexpr char ENABLE_HUBSDK_PERMISSION_TIPS[] = "ENABLE_HUBSDK_PERMISSION_TIPS";
    // The eight keys from here form four pairs, for C, RW, RWC and W, each with a plain text and
    // one for REJECT. A new combination needs both halves.
    static constexpr char HUBSDK_PIC_EDIT_C_PERMISSION_TIPS[] = "HUBSDK_PIC_EDIT_C_PERMISSION_TIPS";
    static constexpr char HUBSDK_PIC_EDIT_REJECT_C_PERMISSION_TIPS[] = "HUBSDK_PIC_EDIT_REJECT_C_PERMISSION_TIPS";
    static constexpr char HUBSDK_PIC_EDIT_RW_PERMISSION_TIPS[] = "HUBSDK_PIC_EDIT_RW_PERMISSION_TIPS";
    static constexpr char HUBSDK_PIC_EDIT_REJECT_RW_PERMISSION_TIPS[] = "HUBSDK_PIC_EDIT_REJECT_RW_PERMISSION_TIPS";
    static constexpr char HUBSDK_PIC_EDIT_RWC_PERMISSION_TIPS[] = "HUBSDK_PIC_EDIT_RWC_PERMISSION_TIPS";
    static constexpr char HUBSDK_PIC_EDIT_REJECT_RWC_PERMISSION_TIPS[] = "HUBSDK_PIC_EDIT_REJECT_RWC_PERMISSION_TIPS";
    static constexpr char HUBSDK_PIC_EDIT_W_PERMISSION_TIPS[] = "HUBSDK_PIC_EDIT_W_PERMISSION_TIPS";
    static constexpr char HUBSDK_PIC_EDIT_REJECT_W_PERMISSION_TIPS[] = "HUBSDK_PIC_EDIT_REJECT_W_PERMISSION_TIPS";
    static constexpr char RAVEX_DEBUG[] = "RAVEX_DEBUG";
    static constexpr char UDID[] = "UDID";
    static constexpr char OPEN_WEBVIEW_CHANNEL[] = "OPEN_WEBVIEW_CHANNEL";
    static constexpr char SCREEN_RECORDING_TEXURE_KEY[] = "SCREEN_RECORDING_TEXURE_KEY";
    // A different property from APP_CHANNEL further up; setting one does not set the other.
    static constexpr char KR_APP_CHANNEL[] = "KR_APP_CHANNEL";
    static constexpr char SDK_KERROW[] = "kerrow";
    static constexpr char SDK_VORLA[] = "vorla";
    static constexpr char HUBSDK_VKST_URL[] = "HUBSDK_VKST_URL";

    // Whole numbers of this size are exact in a float, so comparing with the limit itself is
    // precise. Near 10000 neighbouring floats lie about 0.001 apart, which still separates prices
    // with two decimals.
    static constexpr float C_MAX_PRICE = 10000;
};

}
