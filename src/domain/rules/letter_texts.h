// Names, descriptions and states that letters, reports and exports fill into their texts.
#pragma once
#include "common/sql/row_helpers.h"

struct BoardQuestion {
  QString Faculty = {}, Field = {};
  int Record = 0;    // set: the board of this study or application in place of the field's
  QChar Kind = 'S';  // of Record: S study, else application
};
QString GetBoardChairName(const BoardQuestion& question);  // all who chair it today, with titles

struct ProgrammeNameQuestion {
  QString Fid = {}, Programme = {}, Field = {};
  QString Name = {}, EnglishName = {};  // known already; else those of the field's parameters
  int Case = 1;                         // of the words
  bool English = false;
};
struct ProgrammeFieldNames {
  QString ProgrammeWord = {}, Programme = {};
  QString FieldWord = {}, Field = {};  // both are empty for a programme without fields, or a field without a name
};
ProgrammeFieldNames GetProgrammeFieldNames(const ProgrammeNameQuestion& question);

struct DescriptionQuestion {
  int Record = 0;
  bool OfApplication = false;
  int Variant = 1;  // 1 a phrase, 2 a short note
  bool WithFaculty = false;
  bool English = false;
  QString Extra = {};       // put behind it
  bool StripComma = false;  // at its end
};
QString GetStudyDescription(const DescriptionQuestion& question);

QString FormatNameWithTitles(const QString& name, const QString& titlesBefore, const QString& titlesAfter);
QString LoadReviewComment(int application);  // of the review of an admission
QString GetReferentFilterCondition();        // of the role's referent on web applications; in brackets, empty = none

// Columns DODNE, FAKULTA, STUPR, OBORY: what a study had until each change, the newest first. The number of rows, -1 =
// failed.
int OpenStudyTransferHistory(Query& query, int study);

struct ForeignDocument {
  int Kind = 0;            // 0 none, 1 of a secondary school, 2 of a university, 3 not to be read
  QChar Recognised = 'N';  // A, N; a blank when it cannot be read
};
ForeignDocument GetForeignDocumentState(int application);
// A study's or application's, as the program has it, and not before the day: an older one was about something else.
bool HasDispatchedDocument(const QString& type, int record, const QDate& since);
