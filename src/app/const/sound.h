/*
 * Gives parameter names and values for audio, along with language codes and a window title, as
 * constants without any state.
 */
#pragma once

namespace Draxen::Const::GameConst
{

inline constexpr char AUDIO_HEIGHT_PARAM_NAME[] = "height";
inline constexpr float AUDIO_HEIGHT_RESET_OFFSET = 2.0f;
inline constexpr char FOOTSTEP_PARAM_NAME_SURFACE[] = "Surface";
inline constexpr char FOOTSTEP_PARAM_NAME_FTCOUNTER[] = "FtCounter";
inline constexpr char FOOTSTEP_PARAM_NAME_WEATHER_RAIN[] = "ft_Rain";
inline constexpr char FOOTSTEP_PARAM_NAME_WEATHER_SNOW[] = "ft_Snow";
// Both values lie a little above the whole numbers, so a comparison with exactly 1 or 0 would miss
// them.
inline constexpr float FOOTSTEP_PARAM_VALUE_WEATHER_ON = 1.1f, FOOTSTEP_PARAM_VALUE_WEATHER_OFF = 0.1f;
inline constexpr float FOOTSTEP_FTCOUNTER_RESET_TIME = 3.0f;  // seconds
inline constexpr int FOOTSTEP_FTCOUNTER_MIN_VALUE = 1, FOOTSTEP_FTCOUNTER_MAX_VALUE = 10;
inline constexpr char AUDIO_3P_PARAM_NAME[] = "3P";  // first or third person
// The two lie on either side of 1, so a threshold at 1 tells them apart.
inline constexpr float AUDIO_3P_PARAM_VALUE_1P = 0.8f, AUDIO_3P_PARAM_VALUE_3P = 1.1f;
inline constexpr char LANGUAGE_CN[] = "zhs";
inline constexpr char DUB_LANGUAGE_CN[] = "zhs";
inline constexpr char LANGUAGE_VI[] = "vi";
inline constexpr char TITLE_HMT[] = "Velmara手遊";  // window title

}
