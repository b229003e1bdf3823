// "Zadávání čísel testů/bonifikací": the clerk types birth numbers with the number of the written test or with bonus
// points.
#pragma once

// The captions of one to three exams. Returns the last application saved, -1 after the last one was saved for all
// applications of a person, and kNothingSaved.
inline constexpr int kNothingSaved = -999;
int OpenTestNumberEntry(const QStringList& exams);
