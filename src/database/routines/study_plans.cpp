// The subjects of a study plan in an academic year, with the blocks they stand in and what may replace them. Checks of
// obligations, enrolment and graduation ask.
#include "database/routines/answers.h"

namespace {

struct Entry {  // a subject or small group of a block
  QString Subject = {}, Block = {}, YearOfStudy = {}, Semester = {};
};

// Plans of the planning program keep their subjects in groups, others in blocks of ten characters for each subject.
constexpr char groups[] =
    R"(
    select p.POVINN BMEMO, decode(s.TYP, 'P', 'A', 'PV', 'B', 'C') BBLOK, nvl(p.ROCNIK, 0) BROC, p.SEMESTR BSEM
      from MV_PLAN2PLANY l
      join MV_PLAN m on m.ID = l.MV_PLAN_ID
      join MV_SKUPINA s on s.MV_PLAN_ID = m.ID
      join MV_POVINN p on p.SKUPINA_CISLO = s.ID
     where l.PLANY_KOD = :PLAN and :SKR between nvl(m.PLATIOD, '1348') and nvl(m.PLATIDO, '9999')
       and p.SKRYT is null
     order by s.CISLO, s.ID, p.PORADI)";
constexpr char blocks[] =
    R"(
    select BMEMO, BBLOK, BROC, BSEM
      from BLOK
     where BPLAN = :PLAN and BBLOK in ('A', 'B', 'C')
     order by BBLOK, BROC, BSEM, BID)";

struct Plan {
  Connection& Database;
  QString Code, Year;

  std::shared_ptr<RowSet> Ask(const QString& sql, const QString& subject) const {
    return ::Ask(Database, sql, { { "POVINN", subject }, { "SKR", Year }, { "PLAN", Code } });
  }

  std::vector<Entry> Entries(const QString& yearOfStudy, const QString& condition) const {
    const bool grouped =
        !OneValue(Database, "SELECT MORVIK FROM PLANY WHERE KOD = :PLAN", { { "PLAN", Code } }).isNull();
    QString sql =
        QString("SELECT BMEMO, BBLOK, BROC, BSEM FROM (%1) WHERE (:ROCNIK IS NULL OR NVL(BROC, '0') IN ('0', :ROCNIK))")
            .arg(grouped ? groups : blocks);
    if (!condition.isEmpty()) sql += " AND (" + condition + ")";
    const std::shared_ptr<RowSet> rows =
        ::Ask(Database, sql, { { "PLAN", Code }, { "SKR", Year }, { "ROCNIK", yearOfStudy } });
    std::vector<Entry> entries;
    for (int row = 0; row < rows->Count(); ++row) {
      const QString subjects = rows->Text(row, 0);
      for (int at = 0; at < subjects.size(); at += 10) {
        const QString subject = subjects.mid(at, 10).trimmed();
        if (!subject.isEmpty())
          entries.push_back({ subject, rows->Text(row, 1), rows->Text(row, 2), rows->Text(row, 3) });
      }
    }
    return entries;
  }
};

constexpr char catalogue[] =
    "SELECT PSKUPINA, PNAZEV, VTYP, VSEMZAC FROM POVINN WHERE POVINN = :POVINN AND :SKR BETWEEN VPLATIOD AND VPLATIDO";
constexpr char members[] =
    "SELECT PSPOVINN FROM PSKUP WHERE POVINN = :POVINN AND :SKR BETWEEN PSOD AND PSDO ORDER BY PSMARX, PSPOVINN";
constexpr char replacements[] =
    R"(
    select distinct REQPOVINN
      from PREQ
     where POVINN = :POVINN and REQTYP = 'Z' and :SKR between REQOD and REQDO
       and nvl(REQPLAN, '*') in ('*', :PLAN)
     order by REQPOVINN)";

const std::vector<ResultColumn> columns = {
  { .Name = "P_POVINN", .Size = 10 },    { .Name = "P_VTYP", .Size = 2 },
  { .Name = "P_ZAMENNOST", .Size = 10 },  // the subject that this one may replace
  { .Name = "P_VSEMZAC", .Size = 1 },    { .Name = "B_TYP_BLOKU", .Size = 1 },
  { .Name = "B_ROCNIK", .Size = 2 },     { .Name = "B_SEM", .Size = 1 },
  { .Name = "B_POVINN", .Size = 10 },    { .Name = "B_PNAZEV", .Size = 120 },
};

void SubjectsOfPlan(Connection& database, const QVariantList& arguments, RowSet& rows) {
  const Plan plan{ database, arguments[0].toString(), arguments[1].toString() };
  for (const Entry& entry : plan.Entries(arguments.value(2).toString(), arguments.value(3).toString().trimmed())) {
    const std::shared_ptr<RowSet> about = plan.Ask(catalogue, entry.Subject);
    const QString name = about->Count() ? about->Text(0, 1) : QString();
    const auto add = [&](const QString& subject, const QString& inPlaceOf) {
      const std::shared_ptr<RowSet> own = subject == entry.Subject ? about : plan.Ask(catalogue, subject);
      const QString type = own->Count() ? own->Text(0, 2) : QString(),
                    begins = own->Count() ? own->Text(0, 3) : QString();
      for (const QString& cell :
           { subject, type, inPlaceOf, begins, entry.Block, entry.YearOfStudy, entry.Semester, entry.Subject, name })
        rows.AddCell(cell.toUtf8());
      rows.EndRow();
    };
    QStringList subjects = { entry.Subject };
    if (about->Count() && about->Text(0, 0) == "M") {
      subjects.clear();
      const std::shared_ptr<RowSet> group = plan.Ask(members, entry.Subject);
      for (int row = 0; row < group->Count(); ++row) subjects << group->Text(row, 0);
    }
    for (const QString& subject : subjects) {
      add(subject, {});
      const std::shared_ptr<RowSet> others = plan.Ask(replacements, subject);
      for (int row = 0; row < others->Count(); ++row) add(others->Text(row, 0), subject);
    }
  }
}

}  // namespace

static const StoredTable subjects("PCKG_STUD_PLAN.STUD_PLAN",
                                  { TextIn("P_PLAN"), TextIn("P_SKR"), MaybeText("P_ROCNIK"), MaybeText("P_PODMINKA") },
                                  columns, SubjectsOfPlan);
