/*
 * Builds a table of checks, each an SQL condition that holds for an application whose decisions
 * are missing or contradict each other. One function joins the conditions of the blocking checks
 * by "or" and returns the ids of the applications found. The other runs the whole table as one
 * union, counts the findings by referent and shows them as a text report. Both take the checks
 * from the same table and limit them by the caller's condition on NUCHA.
 */
#include "programs/applicant/admission/admission_data_check.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_rules.h"
#include "domain/checks/error_lines_window.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/application_result.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {
struct AdmissionCheck {
  QString Text;
  bool Blocking;
  QString Fails;
  bool AlsoStopped = false;

  // The outer brackets let callers join several conditions by "or"; the inner ones keep an "or"
  // within Fails from escaping the test for a stopped procedure. A null flag counts as 'N'.
  QString Condition() const {
    return '(' + QString(AlsoStopped ? "" : "nvl(UZASTAVENEPRIJRIZ, 'N') <> 'A' and ") + '(' + Fails + "))";
  }
};
}  // namespace

static std::vector<AdmissionCheck> Checks() {
  // The two placeholders make four checks of one condition: %1 takes the listed kinds of study or
  // the others, %2 separates UPLATBA 'N' from other values.
  const QString undecided = "(UVPR = '90' or UDROZH is null) and UDRUH %1 ('B', 'M', 'N', 'D') and UPLATBA %2 'N'";
  const QString positive = "UVPR in ('10', '40', '50', '71', '79', '89')";
  // Who has passed and was refused for his documents may appeal.
  const QString admitted = positive + " and not " + RefusalMade("NUCHA.UIDENT");
  const QString noAppeal = "(UPREZKUM = 'N' and UPDPRIJETI is null and UDVPRPREZKUM is null and UVPRPREZKUM = 'X')";
  const QString decidedAppeal =
      "(UPREZKUM = 'A' and UPDPRIJETI is not null and UDVPRPREZKUM is not null and UVPRPREZKUM <> 'X')";
  // Starts at "from", so that it serves both an exists and a select of the maximum. UIDENT and
  // USKR stand without an alias and mean the outer row of NUCHA. A null UPNEPLATNY counts as
  // valid.
  const QString validAppeals =
      " from UPREZKUM p where p.UPUIDENT = UIDENT and p.UPSKR = USKR and nvl(p.UPNEPLATNY, 'N') <> 'A'";
  // In (4a) both sides become 1 or 0: result 'A' without a date gives 1 <> 0 and is reported, and
  // so is a date beside another result.
  std::vector<AdmissionCheck> checks{
    { "(2a): Bez rozhodnutí (matriční studia)", true, undecided.arg("in", "<>") },
    { "(2a): Bez rozhodnutí a s nezastaveným přijímacím řízením (matriční studia)", true, undecided.arg("in", "=") },
    { "(2b): Bez rozhodnutí (nematriční studia)", false, undecided.arg("not in", "<>") },
    { "(2b): Bez rozhodnutí a s nezastaveným přijímacím řízením (nematriční studia)", false,
      undecided.arg("not in", "=") },
    { "(3a): Navíc doplňovací řízení", true,
      positive + " and not (UDOPLNOVACI = 'N' and UDVPRDOPLNOVACI is null and UVPRDOPLNOVACI = 'X')" },
    { "(3b): Navíc odvolání", true, admitted + " and not " + noAppeal },
    { "(3c): Navíc záznam v VESK odvoláních", true, admitted + " and exists (select 1" + validAppeals + ")" },
    { "(4a): Bez rozhodnutí v doplňovacím řízení", true,
      "not " + positive + " and decode(UVPRDOPLNOVACI, 'A', 1, 0) <> nvl2(UDVPRDOPLNOVACI, 1, 0)" },
    { "(4b): Bez rozhodnutí v odvolání", false,
      "not " + positive + " and not (" + decidedAppeal + " or " + noAppeal + ")" },
    // In a closed file nobody could decide it. It may be one against the stop.
    { "(4c): Nerozhodnuté odvolání", true, "UPREZKUM = 'A' and nvl(UVPRPREZKUM, 'X') = 'X'", true },
  };
  // The last check compares with the rectorate's result, where 'M' and 'P' both count as 'Z'. If
  // the subquery gives null, 'D' is compared with 'D' and passes, 'X' passes too, but 'N' <> 'X'
  // is reported.
  if (!AtUniversity()) return checks;
  // The faculty's new decision after an annulment is no contradiction to it.
  checks.push_back({ "(5 ): Nesoulad výsledku odvolání", false,
                     "UPREZKUM = 'A' and decode(UVPRPREZKUM, 'M', 'Z', 'P', 'Z', UVPRPREZKUM) <> nvl((select max(" +
                         kPublishedResultOfAppeal + ")" + validAppeals + "), decode(UVPRPREZKUM, 'D', 'D', 'X'))" });
  return checks;
}

// The brackets keep an "or" of the caller apart from what is appended, and the line break keeps
// the closing one valid even after a trailing "--" comment.
static QString Procedures(const QString& condition) { return " from NUCHA where (" + condition + "\n)"; }

QStringList ApplicationsWithBlockingErrors(const QString& condition) {
  QStringList fails, applications;
  for (const AdmissionCheck& check : Checks()) {
    if (check.Blocking) fails << check.Condition();
  }
  for (Dataset& row :
       Rows("select UIDENT" + Procedures(condition) + " and (" + fails.join(" or ") + ") order by UIDENT"))
    applications << row["UIDENT"].Text();
  return applications;
}

static QString Columns(const QString& referent, const QString& error, const QString& count) {
  return referent.leftJustified(22) + error.leftJustified(78) + count.rightJustified(7);
}

void ShowAdmissionErrors(const QString& condition) {
  QStringList parts;
  for (const AdmissionCheck& check : Checks()) {
    // The text goes into the SQL as a literal, so an apostrophe in the text of a check would break
    // the statement.
    parts << "select UREF, '" + check.Text + "' CHYBA, count(*) POCET" + Procedures(condition) + " and " +
                 check.Condition() + " group by UREF";
  }
  // The order applies to the whole union: by the code of the referent, not by the name that is
  // printed, then by the text of the check.
  QueryRows errors = Rows(parts.join("\nunion all\n") + " order by 1, 2");
  if (errors.Empty()) return;
  const QString heading =
      "Chyby nalezené při podání žádosti o uzavření spisu (fakulta: " + GetCodeName("FAK", CurrentFaculty) + ")";
  const QString titles = Columns("Referent", "Chyba", "Počet přihlášek");
  QStringList lines{ heading, QString(heading.size(), '='), "", "", titles, QString(titles.size(), '-') };
  for (Dataset& row : errors)
    lines << Columns(GetCodeName("REFERENT", row["UREF"].Text()), row["CHYBA"].Text(), row["POCET"].Text());
  lines << ""
        << ""
        << ""
        << "Vygenerováno " + FormatNow("dd.MM.yyyy HH:mm:ss") << "";
  QStringList years;
  for (Dataset& year : Rows("select distinct USKR" + Procedures(condition) + " order by USKR"))
    years << FormatAcademicYear(year["USKR"].Text(), 4);
  ShowErrorLines({ lines, "Kontrola dat přijímacího řízení " + years.join(", ") });
}
