// An end, an interruption or a return that was entered for a day too early and is moved to a later one. What had gone
// with the first day comes back, and what does not is named. The save of a study calls it inside its transaction.
#pragma once

class Dataset;

QStringList FollowLaterDay(Dataset& study);  // notes for the clerk
