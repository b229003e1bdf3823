/*
 * Turns one record of a points file into updates of the applications it means. A reader hands
 * PointImport::Take a condition and a function that gives the new points; Take narrows the matches
 * to one person and one examination round, asks or reports where the record is doubtful, and only
 * then writes. The helpers before it build SQL conditions, bring points into one text form and
 * decide which applications are left out. Answers are kept in the PointImport object, so one
 * object has to serve a whole run. A refusal ends the record with a protocol line, while a failed
 * write throws before the commit.
 */
#include "programs/applicant/tests/point_import_rules.h"

#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_terms.h"
#include "domain/applicants/stored_result.h"
#include "domain/rules/application_result.h"
#include "platform/house.h"
#include "programs/applicant/admission/common_exam_parts.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/admission/school_points.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/role_reach.h"
#include "shell/session_state.h"

// The installation's setting wins over the faculty's. With neither set the layout is
// ApplicationNumber, whereas a name that the table does not have gives None, so a misspelt setting
// does not fall back to a layout that would read the file differently.
ImportVariant CurrentImportVariant() {
  using enum ImportVariant;
  // The texts are compared exactly with the settings, case included. A new value of the enum can
  // be chosen only once it has a line here.
  static const std::pair<const char*, ImportVariant> names[] = {
    { "ReferenceTable", ReferenceTable },
    { "WrittenOralTables", WrittenOralTables },
    { "ThreeExamsInstallation", ThreeExamsInstallation },
    { "ApplicationNumber", ApplicationNumber },
    { "PersonWide", PersonWide },
    { "TestNumberResult4", TestNumberResult4 },
    { "TestNumberNullable", TestNumberNullable },
    { "ShiftedExams", ShiftedExams },
    { "TestNumberExtraFields", TestNumberExtraFields },
    { "OpticalOrProtocol", OpticalOrProtocol },
    { "AllExamsInstallation", AllExamsInstallation },
    { "FieldTestList", FieldTestList },
    { "FieldTestListTalent", FieldTestListTalent },
    { "TestNames", TestNames },
    { "FourResults", FourResults },
    { "HalfField", HalfField },
  };
  QString name = ValueOfCode(Settings().ImportVariantOfInstallation, InstallationCode);
  if (name.isEmpty()) name = ValueOfCode(Settings().ImportVariantOfFaculty, CurrentFaculty);
  if (name.isEmpty()) return ApplicationNumber;
  const auto known = std::ranges::find(names, name, &std::pair<const char*, ImportVariant>::first);
  return known == std::end(names) ? None : known->second;
}

QString PointsText(const QString& text) {
  bool isNumber = false;
  const double points = QString(text.trimmed()).replace(',', '.').toDouble(&isNumber);
  return isNumber && std::isfinite(points) ? FormatDecimal(4, false, points) : text.trimmed();
}

// An empty text becomes NULL and so clears the column instead of storing a zero.
QVariant PointsValue(const QString& text) { return text.isEmpty() ? QVariant() : QVariant(text); }

// toInt fails on letters, decimals and numbers beyond the int range. The NULL that comes out then
// equals nothing in SQL, so a query finds no rows instead of raising an error.
QVariant NumberKey(const QString& text) {
  bool isNumber = false;
  const int key = text.toInt(&isNumber);
  return isNumber ? QVariant(key) : QVariant();
}

// lpad cuts a text that is longer than its target, hence greatest: with 9 digits "1234567" is also
// looked up as "001234567", while a key of eleven characters keeps its length.
static QString HasNumber(const QString& column, const QString& parameter, int digits) {
  return QString("%1 in (:%2, lpad(:%2, greatest(length(:%2), %3), '0'))").arg(column, parameter).arg(digits);
}

QString HasApplicationNumber(const QString& column, const QString& parameter) {
  return HasNumber(column, parameter, 9);
}

QString HasBirthNumber(const QString& column) { return HasNumber(column, "KEY", 10); }

// The text starts with " and ", so it has to follow another condition. One with OR at its top
// level needs parentheses of its own, because AND binds tighter.
QString FacultyCondition(const QString& column) {
  if (!WorksForOneFaculty()) return {};
  return " and " + column + " = " + SqlLiteral(CurrentFaculty);
}

// Person, year and round are compared together, so the same person's application of another year
// or round does not match. The condition lands inside a query on PRIHLASKA, where plain column
// names mean that table and not N.
QString ExaminedWith(const QString& condition) {
  return "(N.UOIDENT, N.USKR, " + ExaminationRound("N.UBEH", "N.UOBOR") + ") in (select UOIDENT, USKR, " +
         ExaminationRound("UBEH", "UOBOR") + " from PRIHLASKA where " + condition + ")";
}

// With the flag set, exam 3 goes to UBODY3 but exam 5 still to UZK5. The number stays the last
// character of the name, and Take and its helpers read the part from there.
QString PointsColumn(Dataset& application, int exam) {
  return (application["PERCENTIL"].AsFlag() && exam <= 4 ? "UBODY" : "UZK") + QString::number(exam);
}

int ExamNumber(const QString& text) {
  // Just one character is accepted, so "08" and "12" are refused; a letter becomes 0 and fails the
  // range check.
  const int exam = text.size() == 1 ? text.toInt() : 0;
  if (exam < 1 || exam > kExamParts) throw Error("Špatné určení zkoušky pro uložení bodů: " + text);
  return exam;
}

QString WhyOver(Dataset& application, const QString& name) {
  const TParamsF& faculty = GetFacultyParams(application["UFAK"].Text());
  const bool former = application["USKR"].AsInt() < faculty.uchSkR;  // a late round may still go on
  return former && HaveStudiesBegun(application) ? ": " + name + ", " + kOfFormerAdmission : QString();
}

bool SeesAny(QueryRows& applications) {
  // Looping moves the current row, so First puts it back before the caller reads name and year
  // from it.
  for (Dataset& application : applications) {
    if (!IsInReachOfRole(application["UIDENT"].Value())) continue;
    applications.First();
    return true;
  }
  return false;
}

// The left join keeps applications whose field has no parameters; their limits and terms are then
// NULL. Take reads the person and the newest year from the first row, so the order matters: nvl
// turns a missing year into '0', as NULL would otherwise come first in a descending order.
static QueryRows Find(const Where& who) {
  return Rows(R"(
    select N.UIDENT, N.UOIDENT, N.UPRIJMENI, N.UJMENO, N.USPIS, N.USKR, )" +
                  ExaminationRound("N.UBEH", "N.UOBOR") + R"( BEH, N.UBEH, N.UDROZH,
           N.UZASTAVENEPRIJRIZ, N.UVPR, N.UFAK, N.UDRUH, N.UFST, N.UOBOR, N.UFID,
           N.UZK1, N.UZK2, N.UZK3, N.UZK4, N.UZK5, N.UZK6, N.UZK7, N.UZK8, N.UZK1UZN, N.UZK2UZN, N.UZK3UZN, N.UZK4UZN,
           N.UZK5UZN, N.UZK6UZN, N.UZK7UZN, N.UZK8UZN, N.UBODY1, N.UBODY2, N.UBODY3, N.UBODY4,
           N.UREZC1, N.UREZC2, N.UREZC3, N.UREZC4, F.PERCENTIL, F.UCHAZKOUS,
           F.MAXB1, F.MAXB2, F.MAXB3, F.MAXB4, F.MAXB5, F.MAXB6, F.MAXB7, F.MAXB8,
           F.UZKCAST1, F.UZKCAST2, F.UZKCAST3, F.UZKCAST4, F.UZKCAST5, F.UZKCAST6, F.UZKCAST7, F.UZKCAST8,
           F.TERM1, F.TERM2, F.TERM3, F.TERM4, F.TERM5, F.TERM6, F.TERM7, F.TERM8,
           N.UPDAT1, N.UPDAT2, N.UUDAT1, N.UUDAT2, N.UDAT5
      from NUCHA N left join FDOPARAM F on F.FID = N.UFID
     where )" + who.Text +
                  FacultyCondition("N.UFAK") + " order by nvl(N.USKR, '0') desc, N.UIDENT",
              who.Values, "Chyba při dotazu do přihlášek");
}

static void WritePoints(int application, const NewPoints& points, const PointRecord& record, const QString& name) {
  QStringList assignments{ "UKDO = :LOGIN", "UDT = sysdate", "UVPRPREPOCITAT = 'A'" };
  QVariantMap values{ { "ID", application }, { "LOGIN", CurrentLogin } };
  // Column names become part of the statement while the values are bound. A column may occur only
  // once in the points, since an update cannot set it twice.
  for (const auto& [column, text, isPoints] : points) {
    assignments << column + " = :" + column;
    values[column] = PointsValue(text);
  }
  // The file may have been closed or deleted since Find read it, perhaps while a question was
  // waiting, so the update repeats the condition. The exception keeps Take from committing what it
  // wrote for the person's other applications.
  const QString open = record.TakesClosed ? "" : " and " + OpenFileCondition();
  if (Change("update PRIHLASKA set " + assignments.join(", ") + " where UIDENT = :ID" + open, values,
             name + record.Failed) == 0)
    throw Error(name + record.Failed + " Přihlášku mezitím někdo uzavřel nebo smazal.");
}

// Every save of the application fills some parts anew from other columns; what was read into them would be gone then.
// Returns the parts that the file has points for.
static QStringList RemoveDerivedParts(Dataset& application, NewPoints& points) {
  // Only columns that begin with UZK are looked at: with part 3 derived, UZK3 is dropped and
  // UBODY3 stays. An empty value is dropped without being named, as the file had nothing there to
  // lose.
  const QList<int> derived = DerivedParts(application);
  QStringList removed;
  std::erase_if(points, [&](const NewValue& value) {
    if (!value.Column.startsWith("UZK") || !derived.contains(value.Column.mid(3).toInt())) return false;
    if (!value.Text.isEmpty()) removed << "Zk." + value.Column.mid(3);
    return true;
  });
  return removed;
}

// Whoever has typed the file may have slipped.
QString WhyTooMany(Dataset& field, const QVariant& application, int part, double points) {
  // Without a maximum nothing is checked, and points equal to it pass. Only a result above it
  // costs the query for the full row, from which WhyTooManyPoints decides whether there is
  // anything to say.
  const Field& most = field["MAXB" + QString::number(part)];
  if (most.IsNull() || points <= most.AsNumber()) return {};
  QueryRows row = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", application } });
  const QString why = row.Empty() ? QString() : WhyTooManyPoints(row, part, points);
  return why.isEmpty() ? why : ", " + why + ". Zkontrolujte je";
}

// Where the numbers begin anew every year, last year's file has them, too, for somebody else.
QString WhyTooEarly(const QString& name, const QDate& examined, std::optional<bool>& accepted) {
  // An examination held today already counts as sat. The answer stays in the caller's variable, so
  // after a No the later persons get a line of refusal without another question.
  if (examined <= Clock().date()) return {};
  const QString ahead = name + " má zkoušku až " + DateToText(examined);
  if (!accepted)
    accepted = AskYesNo(ahead + ", body v souboru mohou být z jiné zkoušky nebo z minulého roku.\r\n" +
                            "Mají se načíst, i u dalších osob",
                        true);
  return *accepted ? QString() : ": " + ahead + ", body se nenačetly";
}

static QDate DayAhead(Dataset& application, const NewPoints& points) {
  for (const NewValue& value : points) {
    const int part = value.IsPoints && !value.Text.isEmpty() ? value.Column.right(1).toInt() : 0;
    if (part == 0 || value.Column.startsWith("UREZC") || application[QString("UZK%1UZN").arg(part)].AsFlag()) continue;
    // TERMn is a number that leads to the name of a date column. The first part whose day lies
    // ahead decides, even if another part comes later still.
    const QString day = GetTermColumns(application[QString("TERM%1").arg(part)].AsInt()).Date;
    if (!day.isEmpty() && application[day].AsDay() > Clock().date()) return application[day].AsDay();
  }
  return {};
}

// What is sat once counts for his other applications, too, as when this one is saved: `former` is its row from before
// the points were written. A file may have a line for each of them, with the points in one only.
static void ShareExamination(QueryRows& former, const NewPoints& points, FileImportDialog& window) {
  // The new values sit in the old row just long enough for CommonPartsCopy to be built from it;
  // Cancel then drops them, since WritePoints has stored them already. Empty texts are skipped, so
  // a line without points shares nothing.
  QStringList columns, notes;
  for (const NewValue& value : points) {
    if (value.Text.isEmpty()) continue;
    columns << value.Column;
    former[value.Column].Set(PointsValue(value.Text));
  }
  const CommonPartsCopy others(former, columns);
  former.Cancel();
  others.Store(notes);
  for (const QString& note : notes) window.Note(note);
}

namespace {
struct Rounds {
  QSet<QString> All = {}, UnderWay = {};  // for him
};
}  // namespace

static QString RoundOf(Dataset& application) { return application["USKR"].Text() + '/' + application["BEH"].Text(); }

// Each round of an admission has its own examination. Who was decided about in one, or has left it, sits the other's.
// That for the summer semester still goes on when the next admission has begun.
static Rounds RoundsOf(QueryRows& applications, const QString& year, bool takesClosed) {
  Rounds rounds;
  for (Dataset& application : applications) {
    const bool second = application["UBEH"].Text() == "2";
    // Of other years only a second round counts, and only until its studies have begun. With 2025
    // as the newest year, a first-round application of 2024 is ignored at once.
    if (application["USKR"].Text() != year && (!second || HaveStudiesBegun(application))) continue;
    rounds.All << RoundOf(application);
    if (application["UDROZH"].IsNull() && !application["UZASTAVENEPRIJRIZ"].AsFlag() &&
        (takesClosed || !IsApplicantFileElsewhere(application["USPIS"].Text())))
      rounds.UnderWay << RoundOf(application);
  }
  // A single round needs no choice, so it counts as under way even when it is decided, and
  // corrections can still be written. With one round decided and one open, UnderWay holds the open
  // one; with both open it holds two, and Take refuses to choose.
  if (rounds.All.size() == 1) rounds.UnderWay = rounds.All;
  return rounds;
}

// The applications that do not get the points of the named one though they are the same person's.
static QSet<int> SatApart(int named, QueryRows& applications) {
  bool decided = false;
  for (Dataset& application : applications) decided = decided || MaySitAnew(application);
  applications.First();
  // Without a named application there is nothing to measure the others against, and the empty set
  // leaves none out. The loop has moved the rows, so First comes before this return.
  if (!decided || named == 0 || applications.Count() == 1) return {};
  QueryRows row = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", named } });
  return row.Empty() ? QSet<int>() : SitExaminationApart(row);
}

// A certificate counts for one application only. Its points stay there while he sits the part for another one. Where
// the office has left them empty, they are those of the examination, and are corrected with it.
static void KeepCertificates(QueryRows& applications, std::map<int, NewPoints>& taken) {
  if (taken.size() < 2) return;
  std::map<int, QString> certified;  // by application: its present points
  QSet<QString> sat;                 // those of the others
  for (Dataset& application : applications) {
    const auto points = taken.find(application["UIDENT"].AsInt());
    if (points == taken.end()) continue;
    bool recognised = false;
    QString present;
    for (const NewValue& value : points->second) {
      const int part = value.IsPoints ? value.Column.right(1).toInt() : 0;
      if (part == 0) continue;
      const QString exam = "UZK" + QString::number(part);
      recognised = recognised || (application[exam + "UZN"].AsFlag() && !application[exam].IsNull());
      // The blank after each value keeps lists apart that would otherwise run together, such as 1
      // and 23 against 12 and 3.
      present += application[value.Column].Text() + ' ';
    }
    if (recognised)
      certified[points->first] = present;
    else if (!application["UZASTAVENEPRIJRIZ"].AsFlag() && !IsGivenByHand(application["UVPR"].Text()))
      sat << present;
  }
  for (const auto& [application, present] : certified) {
    // If application 11 has a recognised 80 and 12 a plain 55, only 12 gets the new points. If 12
    // has 80 as well, the value is that of the examination and both are written. Since sat is
    // filled only from unrecognised applications in taken, at least one entry remains.
    const bool ofExamination = !present.trimmed().isEmpty() && sat.contains(present);
    if (!sat.isEmpty() && !ofExamination) taken.erase(application);
  }
}

void PointImport::Take(const PointRecord& record, const std::function<NewPoints(Dataset& application)>& pointsOf) {
  QueryRows found = Find(record.Who);
  if (!SeesAny(found)) return Window.NotFound(record.Key + record.NotFound);
  const QString name = found["UPRIJMENI"].Text() + " " + found["UJMENO"].Text(), year = found["USKR"].Text();
  const QString inProtocol = PadOrCut(name, 20);
  const auto say = [&](QString text) { return record.Key + text.replace("%1", inProtocol); };
  const int person = found["UOIDENT"].AsInt();
  Window.LTextU.SetText(name);
  if (const QString why = WhyOver(found, name); !why.isEmpty()) return Window.Untouched(record.Key + why);

  QStringList closed;
  const Rounds rounds = RoundsOf(found, year, record.TakesClosed);
  const QSet<int> apart = SatApart(record.Named, found);
  std::map<int, NewPoints> taken;
  for (Dataset& application : found) {
    if (!rounds.All.contains(RoundOf(application))) continue;
    // A key can match several people. One row of somebody else in these rounds stops the whole
    // record, since nothing tells whose points they are.
    if (application["UOIDENT"].AsInt() != person)
      return Window.Untouched(record.Key + ": odpovídá více uchazečům, body nelze přiřadit");
    if (IsApplicantFileElsewhere(application["USPIS"].Text()) && !record.TakesClosed) {
      closed << say(record.Locked);
      // When the application named by the key is itself closed, what was collected from earlier
      // rows is dropped and the search ends.
      if (application["UIDENT"].AsInt() == record.Named) {
        taken.clear();
        break;
      }
      continue;
    }
    // Comes after the check for closed files, so a person whose files are all closed is reported
    // as closed and not as having two rounds.
    if (rounds.UnderWay.size() != 1)
      return Window.Untouched(record.Key + ": uchazeč má přihlášky ve dvou bězích, body nelze přiřadit");
    if (!rounds.UnderWay.contains(RoundOf(application)) || apart.contains(application["UIDENT"].AsInt())) continue;
    NewPoints points = pointsOf(application);
    if (const QStringList derived = RemoveDerivedParts(application, points); !derived.isEmpty()) {
      const QString line =
          record.Key + ": " + derived.join(", ") + " se počítá z jiných údajů přihlášky, body se nenačetly";
      points.empty() ? Window.Untouched(line) : Window.Note(line);
    }
    if (!points.empty()) taken[application["UIDENT"].AsInt()] = points;
  }
  if (rounds.All.size() > 1 &&
      !taken.empty()) {  // a correction for the round that is over, or its file once more, looks the same
    if (!OfNewRound)
      OfNewRound = AskYesNo(name + " má i přihlášku z běhu, který už pro něj skončil. Body dostane jen přihláška " +
                                QString::number(taken.begin()->first) +
                                " z dalšího běhu.\r\nJsou v souboru body z dalšího běhu, i u ostatních takových osob",
                            true);
    if (!*OfNewRound) return Window.Untouched(record.Key + ": " + name + ", běh už pro něj skončil, body se nenačetly");
  }
  if (record.OfOneField && taken.size() > 1) {
    if (!ForAllFields)
      ForAllFields =
          AskYesNo(name + " má pod jedním číslem víc přihlášek a tuto zkoušku skládá pro každý obor zvlášť.\r\n" +
                       "Platí body ze souboru pro všechny, i u ostatních takových osob",
                   true);
    if (!*ForAllFields)
      return Window.Untouched(record.Key + ": " + name +
                              " má s tímto číslem víc přihlášek, body zapište do té správné");
  }
  // The first application with a day ahead settles it for the person. A No leaves him without
  // points even where the day has passed.
  for (Dataset& application : found) {
    const auto points = taken.find(application["UIDENT"].AsInt());
    const QDate day = points == taken.end() ? QDate() : DayAhead(application, points->second);
    if (day.isNull()) continue;
    const QString why = WhyTooEarly(name, day, TakesEarly);
    if (!why.isEmpty()) return Window.Untouched(record.Key + why);
    break;
  }
  // Done before the notes below, so that they speak only of applications that are to be written.
  KeepCertificates(found, taken);
  for (Dataset& application : found) {
    const auto points = taken.find(application["UIDENT"].AsInt());
    if (points == taken.end()) continue;
    for (const NewValue& value : points->second) {
      const int part = value.Column.startsWith("UZK") ? value.Column.mid(3).toInt() : 0;
      if (part == 0) continue;
      const QString why = WhyTooMany(application, application["UIDENT"].Value(), part, value.Text.toDouble());
      if (!why.isEmpty()) Window.Note(record.Key + ": " + name + why);
    }
    for (const auto& [column, text, isPoints] : points->second) {
      const QString stored = isPoints ? PointsText(application[column].Text()) : QString();
      // Texts are compared: a stored 12,50 equals the file's 12.5 only because both have the form
      // that PointsText gives, so a reader has to shape its points likewise. A column that was
      // empty makes no line.
      if (stored.isEmpty() || stored == text) continue;
      const QString percentile = column.startsWith("UBODY") ? application["UZK" + column.right(1)].Text() : QString();
      Window.Different(
          say(record.Different) + (record.EachDifference ? " Zk" + column.right(1) : QString()) +
          (percentile.isEmpty() ? "" : ", percentil zůstává " + percentile + ", nechte ho znovu vypočítat"));
      if (!record.EachDifference) break;
    }
  }
  for (const QString& line : closed) taken.empty() ? Window.Untouched(line) : Window.Note(line);
  // The questions and protocol lines above come even when Reading() is false; only the writing is
  // left out.
  if (taken.empty() || !Window.Reading()) return;

  DbTransaction together;
  // These rows have to be read before WritePoints runs, because ShareExamination starts from the
  // old values. All own updates then come before the first sharing, and one commit covers both.
  std::map<int, QueryRows> former;
  for (const auto& [application, points] : taken) {
    // The reader of a part that has a code has found it in each application.
    if (Chosen.ExamPart.isEmpty())
      former.try_emplace(application, "select * from PRIHLASKA where UIDENT = :ID",
                         QVariantMap{ { "ID", application } }, QString());
  }
  for (const auto& [application, points] : taken) WritePoints(application, points, record, name);
  for (auto& [application, row] : former) ShareExamination(row, taken[application], Window);
  together.Commit();
  // Counts records, not applications. The map is sorted by number, so the list lands on the lowest
  // application written.
  ++Window.Written;
  if (record.LandsOn) LastWritten = taken.begin()->first;
}
