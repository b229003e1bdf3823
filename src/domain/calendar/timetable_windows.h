// The timetable as the study office knows it: which subjects a student attends in a semester. Days, hours and rooms are
// kept by the web application.
#pragma once

class Dataset;

void ShowStudentTimetable(int study, int year, int semester);
// For every study of the list that is running and has no entry of that semester yet. Ends with the numbers.
void ShowTimetableEnrolment(Dataset& studies, int year, int semester);
