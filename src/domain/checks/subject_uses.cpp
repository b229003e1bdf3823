// Lists every place where a subject is used; requisites.h declares it.
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/checks/requisites.h"
#include "domain/subjects/subject_lists.h"
#include "shell/faculty_parameters.h"

namespace {

// Collects the text lines for one subject. The methods append to Lines, so the order of their
// calls is the order the user sees.
struct Uses {
  QString Faculty, Subject;
  QStringList Lines = {};

  // Without several faculties a null is bound, and the condition ":FACULTY is null or ..." then
  // lets the rows of all faculties through.
  QueryRows Ask(const QString& sql) const {
    return Rows(sql, { { "SUBJECT", Subject }, { "FACULTY", IsMultiFaculty ? Faculty : QString() } });
  }
  // The statement gives the key of the line and the years from and to, in this order.
  void Add(Dataset& row, const QString& text, const QString& dash = "-") {
    // The columns are taken by position, so a statement whose rows come here must select the key
    // and the two years first; more columns may follow.
    const std::vector<Field*> fields = row.Fields();
    Lines << PadOrCut(fields[0]->Text(), 11) + text + fields[1]->Text() + dash + fields[2]->Text();
  }
  void AddGroupsAndRules();
  void AddBlocks();
  void AddPaths();
};

// A year of study of "0" is left out: plan X, year 0, semester 1 gives " plán=X sem=1", while year
// 2 gives " plán=X R=2 sem=1".
QString PlaceInPlan(const QString& plan, const QString& yearOfStudy, const QString& semester) {
  return " plán=" + plan + (yearOfStudy == "0" ? QString() : " R=" + yearOfStudy) + " sem=" + semester;
}

void Uses::AddGroupsAndRules() {
  // The first three columns serve Add; the rest are read by name for the text.
  const QString planGroups = R"(
    select s.ID, pl.PLATIOD, pl.PLATIDO, s.ZKRATKA, s.NAZEV, pl.KOD, pl.VARIANTA
      from MV_POVINN p
      join MV_SKUPINA s on s.MV_PLAN_ID = p.MV_PLAN_ID and s.ID = p.SKUPINA_CISLO
      join MV_PLAN pl on pl.ID = s.MV_PLAN_ID
     where p.POVINN = :SUBJECT
     order by s.ID, pl.PLATIOD)";
  for (Dataset& row : Ask(planGroups)) {
    const QString name = (row["ZKRATKA"].Text() + " " + row["NAZEV"].Text()).trimmed();
    const QString plan = row["KOD"].Text() + "/" + row["VARIANTA"].Text();
    Add(row, "Skupina Morvik (" + name + ") v plánu " + plan + " platném ", "–");
  }
  for (Dataset& row : Ask("select POVINN, PSOD, PSDO from PSKUP where PSPOVINN = :SUBJECT order by 1, 2"))
    Add(row, "Malá skupina platná ");
  const QString rules = "select POVINN, REQOD, REQDO, REQTYP, REQPROCO from PREQ where REQPOVINN = :SUBJECT";
  for (Dataset& row : Ask(rules + " order by 1, 2, 4, 5")) {
    const QString kind = RequisiteKindWord(row["REQTYP"].AsLetter());
    Add(row, "Jako " + kind + RequisitePurposeText(row["REQPROCO"].AsLetter()) + " platná ");
  }
  // Only the column name is put in by arg, from the two constants below; the subject stays a bound
  // value.
  const QString subjects = "select POVINN, VPLATIOD, VPLATIDO from POVINN where %1 = :SUBJECT order by 1, 2";
  for (Dataset& row : Ask(subjects.arg("VMATKA"))) Add(row, "Jako předmět zajišťující výuku platný ");
  for (Dataset& row : Ask(subjects.arg("NAVAZNYPREDMET"))) Add(row, "Jako návazný předmět platný ");
}

void Uses::AddBlocks() {
  static const QHash<QString, QString> kinds = { { "A", " P" }, { "B", " PV" }, { "C", " V" } };
  const QString sql = R"(
    select * from BLOK where instr(BMEMO, :SUBJECT) > 0 and (:FACULTY is null or BFAK = :FACULTY) order by BID)";
  for (Dataset& row : Ask(sql)) {
    // The search by instr also hits a code inside a longer one, or across the border of two
    // entries. AB1 is found in XAB12, for example, so the text is cut into its entries and the
    // whole code compared.
    if (!SplitFixedWidth10(row["BMEMO"].Text()).contains(Subject)) continue;
    const QString kind = row["BBLOK"].Text(), plan = row["BPLAN"].Text();
    const QString place = plan.isEmpty() ? QString() : PlaceInPlan(plan, row["BROC"].Text(), row["BSEM"].Text());
    // A kind that the table lacks is shown as it is stored.
    Lines << "V bloku" + kinds.value(kind, kind) + place + ": " + row["BNAZEV"].Text();
  }
}

void Uses::AddPaths() {
  for (Dataset& row : Ask("select * from PRUCHODY where PRPOVINN = :SUBJECT order by PRPLAN, PRROC, PRSEM, PRTYP")) {
    const QString kind = row["PRTYP"].Text();
    Lines << "V doporučeném průchodu: " + (kind == "P" || kind == "PV" || kind == "V" ? " " + kind : "???") +
                 PlaceInPlan(row["PRPLAN"].Text(), row["PRROC"].Text(), row["PRSEM"].Text());
  }
}

}  // namespace

QStringList ListSubjectPlanGroups(const QString& faculty, const QString& subject) {
  // The code is trimmed here once, as the statements bind it and AddBlocks compares it whole.
  Uses uses{ faculty, subject.trimmed() };
  uses.AddGroupsAndRules();
  // The parameter of the faculty decides whether blocks or recommended paths are searched; with
  // another value neither is.
  const QChar layout = GetFacultyParams(faculty).pmDPtyp;
  if (layout == '0') uses.AddBlocks();
  if (layout == '1') uses.AddPaths();
  const QString checks = R"(
    select NAZEV from KONTROLY where POVINN = :SUBJECT and (:FACULTY is null or FAKULTA = :FACULTY) order by ID)";
  for (Dataset& row : uses.Ask(checks)) uses.Lines << "V kontrole: " + row["NAZEV"].Text();
  return uses.Lines;
}
