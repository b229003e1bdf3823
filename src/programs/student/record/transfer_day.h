// The day of a transfer within a study is corrected as the day since when its field holds. What the transfer has dated
// by the wrong one then moves, too. Where a transfer ends the study and founds another, each has its own day, and the
// clerk hears of the other one. The save of a study calls them.
#pragma once

class Dataset;

void FollowTransferDay(Dataset& study);        // in the edited row, before it is written
void MoveRowsOfTransfer(Dataset& study);       // inside the transaction; throws DbError
QString NameStudyThatFollows(Dataset& study);  // the end of the edited one has moved away from its beginning; "" = none
