// The subjects of a study plan in an academic year, with the blocks they stand in and what may replace them. Checks of
// obligations, enrolment and graduation ask.
#include "database/routines/answers.h"

namespace {

struct Entry {  // a subject or small group of a block
  QString Plan = {};
  QString Subject = {}, Block = {}, YearOfStudy = {}, Semester = {};
  QString BlockId = {}, BlockCode = {}, BlockName = {}, EnglishBlockName = {}, BlockLimit = {};
};

// Plans of the planning program keep their subjects in groups, others in blocks of ten characters for each subject.
constexpr char groups[] =
    R"(
    select p.POVINN BMEMO, decode(s.TYP, 'P', 'A', 'PV', 'B', 'C') BBLOK, nvl(p.ROCNIK, 0) BROC, p.SEMESTR BSEM,
           s.ID BID, s.ZKRATKA KOD, s.NAZEV, s.ANAZEV, coalesce(s."LIMIT", s.LIMITPLBODY, s.LIMITPREDMETY) MINIMUM
      from MV_PLAN2PLANY l
      join MV_PLAN m on m.ID = l.MV_PLAN_ID
      join MV_SKUPINA s on s.MV_PLAN_ID = m.ID
      join MV_POVINN p on p.SKUPINA_CISLO = s.ID
     where l.PLANY_KOD = :PLAN and :SKR between nvl(m.PLATIOD, '1348') and nvl(m.PLATIDO, '9999')
       and p.SKRYT is null
     order by s.CISLO, s.ID, p.PORADI)";
constexpr char blocks[] =
    R"(
    select BMEMO, BBLOK, BROC, BSEM, BID, null KOD, BNAZEV NAZEV, null ANAZEV, null MINIMUM
      from BLOK
     where BPLAN = :PLAN and BBLOK in ('A', 'B', 'C')
     order by BBLOK, BROC, BSEM, BID)";

constexpr char replacements[] =
    R"(
    select distinct REQPOVINN
      from PREQ
     where POVINN = :POVINN and REQTYP = 'Z' and :SKR between REQOD and REQDO
       and nvl(REQPLAN, '*') in ('*', :PLAN)
     order by REQPOVINN)";

// A plan of two fields takes in the plans of both, and what these share only once.
constexpr char parts[] =
    R"(
    select k.PLANKOD
      from PLKONTR l
      join KONTROLY k on k.ID = l.KID
      join PLANY p on p.KOD = k.PLANKOD
     where l.LKOD = :PLAN and p.PODPLAN is not null
    union
    select :PLAN from DUAL
     order by 1)";

struct Plan {
  Connection& Database;
  QString Code, Year;

  std::shared_ptr<RowSet> Ask(const QString& sql, const QString& subject) const {
    return ::Ask(Database, sql, { { "POVINN", subject }, { "SKR", Year } });
  }
  std::shared_ptr<RowSet> Replacements(const Entry& entry, const QString& subject) const {
    return ::Ask(Database, replacements, { { "POVINN", subject }, { "SKR", Year }, { "PLAN", entry.Plan } });
  }

  std::vector<Entry> Entries(const QString& yearOfStudy, const QString& condition) const {
    const std::shared_ptr<RowSet> plans = ::Ask(Database, parts, { { "PLAN", Code } });
    std::vector<Entry> entries;
    for (int plan = 0; plan < plans->Count(); ++plan)
      AddEntriesOf(plans->Text(plan, 0), yearOfStudy, condition, entries);
    return entries;
  }

  void AddEntriesOf(const QString& plan, const QString& yearOfStudy, const QString& condition,
                    std::vector<Entry>& entries) const {
    const bool grouped =
        !OneValue(Database, "SELECT MORVIK FROM PLANY WHERE KOD = :PLAN", { { "PLAN", plan } }).isNull();
    QString sql = QString("SELECT * FROM (%1) WHERE (:ROCNIK IS NULL OR NVL(BROC, '0') IN ('0', :ROCNIK))")
                      .arg(grouped ? groups : blocks);
    if (!condition.isEmpty()) sql += " AND (" + condition + ")";
    const std::shared_ptr<RowSet> rows =
        ::Ask(Database, sql, { { "PLAN", plan }, { "SKR", Year }, { "ROCNIK", yearOfStudy } });
    for (int row = 0; row < rows->Count(); ++row) {
      const QString subjects = rows->Text(row, 0);
      for (int at = 0; at < subjects.size(); at += 10) {
        const QString subject = subjects.mid(at, 10).trimmed();
        const bool ofBoth = std::ranges::any_of(entries, [&](const Entry& entry) {
          return entry.Plan != plan && entry.Subject == subject && entry.Block == rows->Text(row, 1) &&
                 entry.YearOfStudy == rows->Text(row, 2);
        });
        if (!subject.isEmpty() && !ofBoth)
          entries.push_back({ plan, subject, rows->Text(row, 1), rows->Text(row, 2), rows->Text(row, 3),
                              rows->Text(row, 4), rows->Text(row, 5), rows->Text(row, 6), rows->Text(row, 7),
                              rows->Text(row, 8) });
      }
    }
  }
};

constexpr char catalogue[] =
    R"(
    select PSKUPINA, PNAZEV, VTYP, VSEMZAC, PANAZEV, abs(VSMINLIMIT)
      from POVINN
     where POVINN = :POVINN and :SKR between VPLATIOD and VPLATIDO)";
constexpr char members[] =
    R"(
    select PSPOVINN, (select max(PSKUPINA) from POVINN where POVINN = PSPOVINN)
      from PSKUP
     where POVINN = :POVINN and :SKR between PSOD and PSDO
     order by PSMARX, PSPOVINN)";

const std::vector<ResultColumn> columns = {
  { .Name = "P_POVINN", .Size = 10 },    { .Name = "P_VTYP", .Size = 2 },
  { .Name = "P_ZAMENNOST", .Size = 10 },  // the subject or group that this one may replace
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
    std::vector<std::pair<QString, QString>> subjects{ { entry.Subject, {} } };  // with what each may replace
    if (about->Count() && about->Text(0, 0) == "M") {
      subjects.clear();
      const std::shared_ptr<RowSet> group = plan.Ask(members, entry.Subject);
      for (int row = 0; row < group->Count(); ++row) {
        const bool ofOtherSchool = group->Text(row, 1) == "C";  // one student has brought it
        subjects.emplace_back(group->Text(row, 0), ofOtherSchool ? entry.Subject : QString());
      }
    }
    for (const auto& [subject, inPlaceOf] : subjects) {
      add(subject, inPlaceOf);
      const std::shared_ptr<RowSet> others = plan.Replacements(entry, subject);
      for (int row = 0; row < others->Count(); ++row) add(others->Text(row, 0), subject);
    }
  }
}

// The plan as it is printed. Each block has a row of its own with the place 0; a small group is a block, too.
class Printout {
 public:
  Printout(const Plan& plan, bool english, RowSet& rows) : plan_(plan), english_(english), rows_(rows) {}

  void Add(const Entry& entry) {
    const std::shared_ptr<RowSet> about = plan_.Ask(catalogue, entry.Subject);
    if (about->Count() == 0 || about->Text(0, 0) != "M") {
      if (!blocks_.contains(entry.BlockId)) {
        BeginBlock(entry.BlockId, entry,
                   { entry.BlockCode, Name(entry.BlockName, entry.EnglishBlockName), entry.BlockLimit });
      }
      return AddSubject(entry.BlockId, entry, entry.Subject);
    }
    const QString key = entry.BlockId + " " + entry.Subject;
    BeginBlock(key, entry, { entry.Subject, Name(about->Text(0, 1), about->Text(0, 4)), about->Text(0, 5) });
    const std::shared_ptr<RowSet> group = plan_.Ask(members, entry.Subject);
    for (int row = 0; row < group->Count(); ++row) AddSubject(key, entry, group->Text(row, 0));
  }

 private:
  struct Head {
    QString Code = {}, Name = {}, Limit = {};
  };
  struct Block {
    int Number = 0, Rows = 0;
  };

  QString Name(const QString& czech, const QString& english) const {
    return english_ && !english.isEmpty() ? english : czech;
  }

  void AddRow(Block& block, const Entry& entry, const Head& head, const QStringList& subject) {
    const QStringList cells{ QString::number(block.Number),
                             QString::number(block.Rows++),
                             entry.Block,
                             entry.YearOfStudy,
                             entry.Semester,
                             head.Code,
                             head.Name,
                             head.Limit };
    for (const QString& cell : cells + subject) rows_.AddCell(cell.toUtf8());
    rows_.EndRow();
  }

  void BeginBlock(const QString& key, const Entry& entry, const Head& head) {
    AddRow(blocks_[key] = { .Number = ++count_ }, entry, head, { {}, {}, {} });
  }

  void AddSubject(const QString& key, const Entry& entry, const QString& subject) {
    const auto add = [&](const QString& code, const QString& inPlaceOf) {
      const std::shared_ptr<RowSet> about = plan_.Ask(catalogue, code);
      const QString name = about->Count() ? Name(about->Text(0, 1), about->Text(0, 4)) : "??? " + code;
      AddRow(blocks_[key], entry, {}, { code, name, inPlaceOf });
    };
    add(subject, {});
    const std::shared_ptr<RowSet> others = plan_.Replacements(entry, subject);
    for (int row = 0; row < others->Count(); ++row) add(others->Text(row, 0), subject);
  }

  const Plan& plan_;
  const bool english_;
  RowSet& rows_;
  QHash<QString, Block> blocks_;
  int count_ = 0;
};

const std::vector<ResultColumn> printedColumns = {
  { .Name = "BLOK", .Type = DataType::Number },
  { .Name = "PORADI_V_BLOKU", .Type = DataType::Number },
  { .Name = "B_TYP_BLOKU", .Size = 1 },
  { .Name = "B_ROCNIK", .Size = 2 },
  { .Name = "B_SEM", .Size = 1 },
  { .Name = "B_POVINN", .Size = 20 },
  { .Name = "B_PNAZEV", .Size = 250 },
  { .Name = "B_LIMIT", .Type = DataType::Number },
  { .Name = "P_POVINN", .Size = 10 },
  { .Name = "P_PNAZEV", .Size = 120 },
  { .Name = "P_ZAMENNOST", .Size = 10 },
};

void PrintedPlan(Connection& database, const QVariantList& arguments, RowSet& rows) {
  const Plan plan{ database, arguments[0].toString(), arguments[1].toString() };
  Printout printout(plan, arguments[2].toString() == "E", rows);
  for (const Entry& entry : plan.Entries({}, {})) printout.Add(entry);
}

// The subjects join the small group from the year on, behind its members; earlier years keep the group as it was.
void AddToSmallGroup(Connection& database, ParamList& params) {
  const QString insert = R"(
    insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO, PSMARX, PSBODY)
    select :SKUPINA, :SUBJECT, :SKR, '9999', (select nvl(max(PSMARX), 0) + 1 from PSKUP where POVINN = :SKUPINA), :CREDITS
      from DUAL
     where not exists (select 1 from PSKUP where POVINN = :SKUPINA and PSPOVINN = :SUBJECT and PSDO >= :SKR))";
  const QVariantList subjects = params["P_PREDMETY"].Value.toList(), credits = params["P_BODY"].Value.toList();
  Ask(database, "lock table PSKUP in share row exclusive mode");
  for (qsizetype at = 0; at < subjects.size(); ++at) {
    Ask(database, insert,
        { { "SKUPINA", params["P_SKUPINA"].Value },
          { "SKR", params["P_SKR"].Value },
          { "SUBJECT", subjects[at] },
          { "CREDITS", credits.value(at).toInt() } });
  }
  params["RET"].Value = 0;
}

}  // namespace

static const StoredTable subjects("PCKG_STUD_PLAN.STUD_PLAN",
                                  { TextIn("P_PLAN"), TextIn("P_SKR"), MaybeText("P_ROCNIK"), MaybeText("P_PODMINKA") },
                                  columns, SubjectsOfPlan);
static const StoredTable printed("PCKG_STUD_PLAN.STUD_PLAN_TRID",
                                 { TextIn("P_PLAN"), TextIn("P_SKR"), TextIn("P_JAZYK") }, printedColumns, PrintedPlan);
static const StoredProcedure newMembers("STDOWNER.PROC_VERZUJ_PSKUP",
                                        { TextIn("P_SKUPINA"), TextIn("P_SKR"), TextIn("P_REZIM"), TextIn("P_PREDMETY"),
                                          TextIn("P_BODY"), NumberOut("RET") },
                                        AddToSmallGroup);
