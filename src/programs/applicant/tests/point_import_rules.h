// The rules that the readers of point files share: which applications a record means, when they may be written, and
// what the protocol says. Each reader knows one layout of a file; the window "Import bodů" chooses it and gives it the
// records.
#pragma once
#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "shell/file_import_dialog.h"

// How a faculty delivers its results; the settings ImportVariantOfFaculty and ImportVariantOfInstallation name it.
enum class ImportVariant {
  None,
  ReferenceTable,
  WrittenOralTables,
  ThreeExamsInstallation,
  ApplicationNumber,
  PersonWide,
  TestNumberResult4,
  TestNumberNullable,
  ShiftedExams,
  TestNumberExtraFields,
  OpticalOrProtocol,
  AllExamsInstallation,
  FieldTestList,
  FieldTestListTalent,
  TestNames,
  FourResults,
  HalfField
};
ImportVariant CurrentImportVariant();

struct PointChoices {  // what the user chose in the window
  ImportVariant Variant = ImportVariant::None;
  int Exam = 0;           // item of the list of exams, from 1
  QString ExamName = {};  // its text
  QString TestCode = {};  // of a national test
  int ListedExam = 0;     // of the list of the fields' tests; 0 = it is not shown
  QString Field = {};     // FDOPARAM.FID: the exam was chosen by the name that it has there
  QString HalfField = {};
  QString ExamPart = {};  // empty = the file's points are of exams by their numbers
  bool Oral = false;
  int Round = 1;
};

QString PointsText(const QString& text);  // a number with at most four decimals; what is no number stays as it is
// The same as a value for its column, which refuses a text that is no number.
QVariant PointsValue(const QString& text);
QVariant NumberKey(const QString& text);  // NULL for a text that is no whole number: nothing has such a key
// Conditions on the number of an application and on a birth number. Both may begin with zeros, which a spreadsheet
// drops from a file.
QString HasApplicationNumber(const QString& column, const QString& parameter = "KEY");
QString HasBirthNumber(const QString& column);
QString FacultyCondition(const QString& column);  // "and column = …" for who works for one of several faculties
bool SeesAny(QueryRows& applications);            // the role, of those that were found; leaves the first one current
// What to say behind the key of an application whose admission is long over: its number is mostly mistyped.
QString WhyOver(Dataset& application, const QString& name);
// Likewise when the examination is still ahead. Asks once in a run whether its points are taken all the same.
QString WhyTooEarly(const QString& name, const QDate& examined, std::optional<bool>& accepted);

// What to say behind the name of who has got more points than the part has, by the row of the application's field.
QString WhyTooMany(Dataset& field, const QVariant& application, int part, double points);

// On N: the applications for which the person of those that meet the condition sits the same examinations.
QString ExaminedWith(const QString& condition);

struct NewValue {  // of a column of PRIHLASKA
  QString Column = {}, Text = {};
  bool IsPoints = true;  // compared with what is stored
};
using NewPoints = std::vector<NewValue>;

struct PointRecord {
  QString Key = {};  // on the right of its field, or what says that it is missing
  Where Who = {};    // condition on N, the applications of the view NUCHA, or on F, their fields
  int Named = 0;     // the application of the key: while it is closed, the person's others get nothing either
  QString NotFound = {}, Locked = {}, Different = {}, Failed = {};  // behind the key; %1 = the name
  bool OfOneField = false;                                          // sat for each field by itself
  bool LandsOn = true;                                              // the list goes to the application afterwards
  bool TakesClosed = false;
  bool EachDifference = false;  // names each exam that differs by its number
};

class PointImport {
 public:
  PointImport(FileImportDialog& window, const PointChoices& choices) : Window(window), Chosen(choices) {}
  FileImportDialog& Window;
  const PointChoices Chosen;
  int LastWritten = -1;
  std::optional<bool> LowersScores = {};  // of national tests; the user is asked once
  std::optional<bool> OfNewRound = {};    // the points of who was decided about in another one; likewise
  std::optional<bool> TakesEarly = {};    // those of an examination that is still ahead; likewise
  std::optional<bool> ForAllFields = {};  // those of who has several applications under one number; likewise
  std::optional<bool> OfOtherExam = {};   // those of whose field has another exam under that number; likewise

  // Writes the points that `pointsOf` gives for an application into all that the record means: of one person and of the
  // newest year, with an open file. Nothing to write = it has said why. All of them are written or none.
  void Take(const PointRecord& record, const std::function<NewPoints(Dataset& application)>& pointsOf);
};

using PointReader = std::function<void(const DataLine& record)>;
PointReader GeneralPointReader(PointImport& run);
PointReader TestNameReader(PointImport& run);
PointReader HalfFieldReader(PointImport& run, bool byBirthNumber);
PointReader FourResultsReader(PointImport& run);
PointReader TalentPointReader(PointImport& run);
PointReader ExamPartReader(PointImport& run);
PointReader WrittenTableReader(PointImport& run);
PointReader OralTableReader(PointImport& run, int exam);
PointReader ThreeExamTableReader(PointImport& run);
PointReader ReferenceTableReader(PointImport& run);
PointReader NationalTestReader(PointImport& run);
PointReader PersonScoreReader(PointImport& run);

QString PointsColumn(Dataset& application, int exam);  // percentiles of the first four exams have columns of their own
int ExamNumber(const QString& text);                   // 1 to 8; throws Error for anything else
