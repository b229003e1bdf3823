// Marks a passed examination as recognised, and gives it the credits of its subject back when that is withdrawn. The
// tab "Zkoušky" and the grid of results do it on their own rows of ZKOUS.
#pragma once

class Dataset;

// Stores an edit in progress first. False: the examination cannot be recognised, and the user knows why.
bool CheckExamRowEditable(Dataset& exam, const QString& subjectFaculty);

struct RecognitionRun {
  bool ForSeveral = false;  // the user has agreed to the changes of the timetable for all of them
  std::optional<QString> ReasonForAll = {};
};
struct Recognition {
  QString Reason = {};
  QDate FirstPassed = {};
  bool LeavesTimetable = false;  // the caller deletes the entries with the save
};
// Asks about the timetable and for the reason; none = the user gave up.
std::optional<Recognition> ConfirmRecognitionTimetableRemoval(Dataset& exam, RecognitionRun& run);
void MarkRecognised(Dataset& exam, const Recognition& recognition);  // leaves the row in edit

// Of the row's own part. None: the subject is examined otherwise by now, or it runs from the summer into the next year.
std::optional<int> GetSubjectCreditsForStudy(Dataset& exam);
// What the user is told when the credits change because a recognition is withdrawn; "" = they stay.
QString ChangeOfCredits(Dataset& recognised, int credits);
// The first part keeps the credits of the whole subject. Call it when the row's own credits are stored; throws.
void SumCreditsOfParts(Dataset& exam, const QString& failure);
