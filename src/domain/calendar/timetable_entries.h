// The entries of a student in the timetable.
#pragma once
class Dataset;

int EnrolTimetableSlips(int study, const QString& year, const QString& semester);  // how many; -1 = failed
int CountTimetableEntries(Dataset& exam);  // of the row's subject and semester; -1 = failed
bool DeleteTimetableEntries(Dataset& exam);
