// What stops a change of a graduate's ceremony or diploma. A failed statement answers what blocks the change.
#pragma once

bool IsCeremonyTermStateU(int term, bool* inRoomPM0 = nullptr);  // closed, or not to be read
bool HasDiplomaRecordWithoutCover(int study);                    // true also without a study and after an error
