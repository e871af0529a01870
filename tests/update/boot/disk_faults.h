#pragma once

/// Makes this process's disk fail. The program defines `write`, `rename` and their kin itself, and so sees every change of a
/// file.
namespace DiskFaults
{

inline constexpr int KilledExitCode = 99;

void KillAt(int change);      // counted from 1 and from now; half of a write still reaches its file
void CutPowerAt(int change);  // the same, and all is lost that was written since now and not synced: names outlast their content
void FillAt(int write);       // from that one on, each write fails for lack of space
bool Heal();                  // returns whether a write has failed

inline bool exchangesFolders = true;  // not every storage does

}
