// The day of a transfer within a study is corrected as the day since when its field holds. What the transfer has dated
// by the wrong one then moves, too. The save of a study calls both.
#pragma once

class Dataset;

void FollowTransferDay(Dataset& study);   // in the edited row, before it is written
void MoveRowsOfTransfer(Dataset& study);  // inside the transaction; throws DbError
