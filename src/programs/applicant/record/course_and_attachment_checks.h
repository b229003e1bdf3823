// Checks of the edited application against its course of lifelong learning and its attachments.
#pragma once
class Dataset;

// A column of CZV for the application's course. One code may run in several years and faculties: the application's own
// count first, then the newest.
QString CourseColumn(const QString& column);
// Held by applications on paper and by those of the web, taken over or not, unless they are given up.
struct CoursePlaces {
  int Capacity = 0, Taken = 0, Waiting = 0;  // 0 = the course has no limit; Waiting: substitutes
  bool Full() const { return Capacity > 0 && Taken >= Capacity; }
};
CoursePlaces PlacesOfCourse(const QString& code, const QString& year, const QString& faculty);
bool CheckCourse(const QString& courseOfField);  // which an application without a course takes
// A full course is told; only when `blocking` may the user's answer refuse the application.
bool CheckCourseCapacity(bool blocking);

QStringList MissingAttachments(Dataset& application);  // names of the compulsory ones that are not approved
bool CheckCompulsoryAttachments();                     // none may be missing once "Dodal podklady" is ticked
