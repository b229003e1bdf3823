// Which semesters a student misses. Who is enrolled in their subjects would only lose one of his enrolments.
#pragma once

// Whoever is away between these two days has missed it.
std::pair<QDate, QDate> CoreOfSemester(int year, int semester);
// An interruption from the first lessons of the academic year to the last.
bool IsAwayAllYear(const QString& state, const QDate& since, const QDate& until, int year);
// An interruption in which the lessons of a semester end: its subjects stay unfinished, also when it began meanwhile.
bool MissesEndOfSemester(const QDate& since, const QDate& until, int year, int semester);
bool HasMissed(int study, int year, int semester);  // by interruptions, or as the student has begun since
