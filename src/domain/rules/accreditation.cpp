/*
 * Decides whether a degree study is accredited for a given purpose, and finds the title its
 * graduates get. CheckAccreditation first settles the cases that need no accreditation row, then
 * joins the codes into a key, has FindAccreditation look it up in the lists held in memory, and
 * lets FaultOfAccreditation judge the row by state and dates. GetAccreditedTitle does not use
 * those lists and queries AKRFDOPARAM.
 */
#include "domain/rules/accreditation.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/programme_limits.h"
#include "domain/rules/study_codes.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {
struct Accreditation {
  QString State = {}, Renewed = {};
  QDate From = {}, To = {};
};
}  // namespace

// Lists ask for every row that they show.
static std::optional<Accreditation> FindAccreditation(const QString& key) {
  static QStringList keys;
  static QHash<QString, int> places;
  FollowAccreditations();
  // The copy in keys shares its data with AccreditationKeys until that list is replaced or
  // changed, so this cheap test tells when the index is out of date. Because the copy holds the
  // old data, a new list cannot pass for it.
  if (!keys.isSharedWith(AccreditationKeys)) {
    keys = AccreditationKeys;
    places.clear();
    // Going backwards leaves the first place of a repeated key in the hash.
    for (int i = int(keys.size()) - 1; i >= 0; --i) places[keys[i]] = i;
  }
  const int place = places.value(key, -1);
  if (place < 0) return {};
  const QString value = AccreditationValues.value(place);
  // A value holds one character of state, one of renewal and two day numbers ten characters wide,
  // counted from 30 December 1899: 45292 is 1 January 2024. A blank number reads as 0, that first
  // day itself.
  const auto day = [&](int at) { return QDate(1899, 12, 30).addDays(value.mid(at, 10).trimmed().toInt()); };
  return Accreditation{ value.left(1).trimmed(), value.mid(1, 1).trimmed(), day(2), day(12) };
}

// Why the question is answered by no; empty = yes.
static QString FaultOfAccreditation(const Accreditation& row, const AccreditationQuestion& question) {
  const bool within = row.From <= question.Date && question.Date <= row.To;
  switch (question.Purpose) {
    case AccreditedFor::Graduation:
      return within ? "" : "Datum absolvování nespadá do období akreditace";
    case AccreditedFor::ListMark:
      return row.State != "4" ? "" : "Studijní program není akreditován";
    case AccreditedFor::Decision:
      return within && row.State == "1" ? "" : "Obor není akreditován ke dni rozhodnutí";
    case AccreditedFor::Expiry:
      // The last day itself no longer passes here, while `within` above still includes it. A state
      // other than 1 is enough if the row is marked as renewed.
      return question.Date < row.To && (row.State == "1" || row.Renewed == "A") ? "" : "Oboru vypršela akreditace";
    default:
      // For Existence it is enough that the row was found.
      return "";
  }
}

bool CheckAccreditation(const AccreditationQuestion& question) {
  const QStringList codes =
      question.Faculty.isEmpty()
          ? GetCodeListColumn("FDOP", question.Fid, "FAKULTA || ';' || DRUH || ';' || FST").split(';')
          : QStringList{ question.Faculty, question.Kind, question.Form };
  const QString faculty = codes.value(0), kind = codes.value(1), form = codes.value(2);
  if (!IsDegreeStudy(kind)) return true;

  const auto describe = [&](const QString& programme, const QString& field) {
    return "fakulta " + faculty + " - FST " + form + " - stud.prg. " + programme + " - obor " + field;
  };
  QString study = describe(question.Programme, question.Field1);
  if (question.Programme2.isEmpty() && !question.Field2.isEmpty()) study += " a " + question.Field2;
  const auto refuse = [&](const QString& fault, const QString& description) {
    if (question.Purpose == AccreditedFor::ListMark) return false;
    TellOrCollect(fault + " - " + description, question.Errors);
    return false;
  };

  const bool marksAwaited = WorksOnStudies() && (AtInstallation(Settings().InstallationB) || AtUniversity());
  // The ninth character of the programme code marks the waiting. This is tested before the feature
  // switch, so it refuses even where accreditations are switched off.
  const auto awaited = [&](const QString& programme) { return marksAwaited && GetCharAt(programme, 9) == 'A'; };
  const QString notYet = "Studijní program nemá dosud schválenou akreditaci";
  if (awaited(question.Programme)) return refuse(notYet, study);
  if (awaited(question.Programme2)) return refuse(notYet, describe(question.Programme2, question.Field2));

  if (!IsFeatureOn(Feature::Accreditations)) return true;
  // The parts have fixed widths and must keep this order, 87 characters in all, to match the keys
  // of the list.
  const std::optional<Accreditation> row =
      FindAccreditation(PadOrCut(faculty, 5) + PadOrCut(question.Programme, 20) + PadOrCut(question.Programme2, 20) +
                        PadOrCut(form, 2) + PadOrCut(question.Field1, 20) + PadOrCut(question.Field2, 20));
  const QString fault = row ? FaultOfAccreditation(*row, question) : "Neakreditovaný obor";
  return fault.isEmpty() || refuse(fault, study);
}

QString GetAccreditedTitle(const TitleQuestion& question) {
  Where row;
  const auto equals = [&](const char* column, const QString& value) {
    AddCondition(row, { QString("%1 = :%1").arg(column), { { column, value } } });
  };
  // Oracle takes an empty string for null, and = never matches null, so an absent second programme
  // or field has to be asked by `is null`.
  const auto equalsOrEmpty = [&](const char* column, const QString& value) {
    if (value.isEmpty()) {
      AddCondition(row, { QString(column) + " is null" });
    } else {
      equals(column, value);
    }
  };
  equals("KOD_FAK", question.Faculty);
  equals("DRUH", question.Kind);
  equals("FORMA", question.Form);
  equals("STUPR", question.Programme);
  equals("JAZYK", question.Language);
  equalsOrEmpty("STUPR2", question.Programme2);
  equalsOrEmpty("OBOR1", question.Field1);
  equalsOrEmpty("OBOR2", question.Field2);
  if (!question.Date.isNull())
    AddCondition(row, { "OD_KDY_AKRED <= :DAY and DO_KDY_AKRED >= :DAY", { { "DAY", question.Date } } });
  Query titles;
  titles.SetSql("select TITUL from AKRFDOPARAM where " + row.Text);
  titles.Bind(row.Values);
  // No row and a failed query give the same empty title; of several rows the first is taken.
  if (!ExecQuery(titles, { .Caption = "Chyba při zjišťování titulu" }) || titles.Empty()) return {};
  return titles["TITUL"].Text().trimmed();
}
