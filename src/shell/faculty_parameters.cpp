/*
 * Loads the parameter rows of the faculties into Records, from which GetFacultyParams answers.
 * LoadFacultyParams opens the main query, reads Sources once, fills one record per row through a
 * ParameterRow, and then sets the session values shared by all. FollowFacultyParams compares the
 * rows in the database with those of the last load and reloads when they differ or have grown old.
 * Callers hold references into Records, so a load changes records in place and removes only those
 * of faculties that are gone.
 */
#include "shell/faculty_parameters.h"

#include <QCoreApplication>
#include <QDir>
#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/sql/table_columns.h"
#include "common/text/text_functions.h"
#include "common/workstation_settings.h"
#include "platform/house.h"
#include "shell/agenda_tables.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"
#include "shell/rights.h"
#include "shell/session_registration.h"

// A map keeps its elements where they are while others come and go; a container that moves them
// would break the references handed out.
static std::map<QString, TParamsF> Records;  // by faculty

const TParamsF& GetFacultyParams(const QString& faculty) {
  static const TParamsF none;
  for (const auto& [code, params] : Records) {
    if (code.compare(faculty, Qt::CaseInsensitive) == 0) return params;
  }
  // The map is sorted, so the fallback is the lowest code; before the first load it is a record of
  // initial values.
  return Records.empty() ? none : Records.begin()->second;
}

void ClearFacultyParams() {
  Records.clear();
  FacultyParamsLoaded = false;
}

// Whether the user's own faculty hands documents over. While the records are being made this may still be answered
// from the first faculty's record.
static bool RecordsServiceInUse() { return IsSpslActive(CurrentFaculty); }

namespace {

// What the parameters of all faculties are made of besides their own rows, read once for a load.
struct Sources {
  struct Grade {
    QString Name, NameEn, Value;
  };
  QHash<QString, QString> Config;                          // "faculty|module|name[|level]"
  QHash<QString, QStringList> Attachments, Supervisors;    // by faculty
  QHash<QString, Grade> Grades;                            // by code
  QHash<QString, QHash<QString, QString>> PersonRegistry;  // by faculty, then column

  Sources() {
    ReadConfig();
    ReadGrades();
    // Without this column PersonRegistry stays empty and Registry answers with empty texts.
    if (AtUniversity() && TableColumnExists("VESK_NOMVAR2TEVOR", "KOD_FAKULTY")) ReadPersonRegistry();
  }

 private:
  void ReadConfig() {
    Query query;
    query.SetSql(
        R"(
          select CFAK, CMODUL, CNAME, CLEVEL1, CVALUE
            from WCONFIG
           where CVALUE is not null
             and CMODUL in ('dipl_uc', 'komise', 'predm_st2', 'prihlaska', 'prijimacky', 'staze_uc', 'stev',
                            'term_uc2', 'wstip_uc', 'zkous_uc2')
           order by CVALUE, CLEVEL1)");
    for (query.Open(); !query.Eof(); query.Next()) {
      const QString faculty = query["CFAK"].Text(), name = query["CNAME"].Text(), level = query["CLEVEL1"].Text(),
                    value = query["CVALUE"].Text();
      const QString module = query["CMODUL"].Text(), key = faculty + "|" + module + "|" + name;
      // The key without a level keeps the first value in the order of CVALUE. If level 1 holds "5"
      // and level 2 holds "3", the plain key gives "3", while the keys ending in "|1" and "|2"
      // give "5" and "3".
      if (!Config.contains(key)) Config[key] = value;
      Config[key + "|" + level] = value;
      if (module == "staze_uc" && name == "typy_priloh") Attachments[faculty] << value;
      // Outside a multi-faculty installation all kinds gather under the empty code;
      // SecondSupervisors must look them up by the same rule.
      if (module == "dipl_uc" && name == "vedouci2_studia" && value == "1")
        Supervisors[IsMultiFaculty ? faculty : QString()] << level;
    }
  }

  void ReadGrades() {
    Query query;
    query.SetSql("select KOD, NAZEV, ANAZEV, KOEFZNAMKY from ZVYSL");
    for (query.Open(); !query.Eof(); query.Next()) {
      const QString name = query["NAZEV"].Text(), english = query["ANAZEV"].Text();
      Grades[query["KOD"].Text()] = { name, english.isEmpty() ? name : english, query["KOEFZNAMKY"].Text() };
    }
  }

  void ReadPersonRegistry() {
    Query query;
    query.SetSql("select * from VESK_NOMVAR2TEVOR");
    // A failure here only leaves the registry empty and the load goes on.
    if (!ExecQuery(query, { .Caption = "VESK_NOMVAR2TEVOR" })) return;
    for (; !query.Eof(); query.Next()) {
      for (Field* field : query.Fields()) PersonRegistry[query["KOD_FAKULTY"].Text()][field->Name] = field->Text();
    }
  }
};

// One faculty's row as faculty_parameters.inc asks for it.
class ParameterRow {
 public:
  // The code is copied, but the data are a reference to the query's current record, so each record
  // needs a ParameterRow of its own.
  ParameterRow(Dataset& data, const Sources& sources)
      : data_(data), sources_(sources), faculty_(data["PATAG"].Text()) {}

  bool Has(const char* column) const { return data_.FindField(column); }
  QString Text(const QString& column) const { return data_[column].Text(); }
  QString Upper(const char* column) const { return data_[column].Text().toUpper(); }
  QChar Letter(const char* column) const { return data_[column].Text().isEmpty() ? QChar() : data_[column].Text()[0]; }
  int Whole(const QString& column) const { return data_[column].AsInt(); }
  double Real(const char* column) const { return data_[column].AsNumber(); }
  QDate Day(const char* column) const { return data_[column].AsDay(); }
  QDate DayOrFarOff(const char* column) const {
    // An empty date becomes the 700th day from today, so it counts as still to come.
    return data_[column].IsNull() ? Clock().date().addDays(700) : Day(column);
  }
  // An empty or unreadable text gives the substitute, but "0" is a number and stays 0.
  int Number(const char* column, int otherwise) const {
    bool isNumber = false;
    const int number = data_[column].Text().trimmed().toInt(&isNumber);
    return isNumber ? number : otherwise;
  }

  QString Config(const QString& module, const QString& name, const QString& otherwise = {},
                 const QString& level = {}) const {
    return sources_.Config.value(faculty_ + "|" + module + "|" + name + (level.isEmpty() ? "" : "|" + level),
                                 otherwise);
  }
  QString Registry(const char* column) const { return sources_.PersonRegistry.value(faculty_).value(column); }

  int AttemptsForCredit() const {
    const int attempts = Whole("PAPOCETZAPOCET");
    // Anything outside 1 to 3, or 1 to 5 with the feature on, counts as 1: a stored 4 gives 1
    // without the feature and 4 with it.
    return attempts < 1 || attempts > (IsFeatureOn(Feature::FiveCreditAttempts) ? 5 : 3) ? 1 : attempts;
  }
  QString CreditResultsFrom() const {
    const QString year = Config("zkous_uc2", "vysledek_zapocet", "0");
    // A missing setting and "0" mean the same and both give "9999".
    return year == "0" ? "9999" : year;
  }
  QString InternshipAttachments() const {
    const QStringList types = sources_.Attachments.value(faculty_);
    return types.isEmpty() ? QString() : "\"" + types.join("\",\"") + "\"";
  }
  QString SecondSupervisors() const {
    const QStringList kinds = sources_.Supervisors.value(IsMultiFaculty ? faculty_ : QString());
    // Kinds B and M give "*B*M*"; with a star on both sides, a search for "*B*" finds only a whole
    // kind.
    return kinds.isEmpty() ? QString() : "*" + kinds.join("*") + "*";
  }
  QString ProgramFile(const char* column) const {
    const QString path = Text(column);
    // A relative path is taken from the program's folder and an absolute one stays as it is.
    // Without the test an empty path would turn into that folder.
    return path.isEmpty() ? path : QDir(QCoreApplication::applicationDirPath()).filePath(path);
  }

  // The digits '1' to '4' are worth 1 to 4 and other characters below 'A' nothing. For 'B' the
  // faculty's PAPROSTIPB decides, unless it is 0; then the value from ZVYSL applies.
  double GradeValue(int letter) const {
    if (letter >= '1' && letter <= '4') return letter - '0';
    if (letter < 'A') return 0;
    const QString grade = QChar(letter);
    const double own = data_["PAPROSTIP" + grade].AsNumber();
    return own != 0 ? own : StrToFloatSafe(sources_.Grades.value(grade).Value);
  }
  QString GradeName(int letter) const { return GradeText("PA", letter, &Sources::Grade::Name); }
  QString GradeNameEn(int letter) const { return GradeText("PAA", letter, &Sources::Grade::NameEn); }

 private:
  QString GradeText(const QString& prefix, int letter, QString Sources::Grade::*name) const {
    const QString grade = QChar(letter), own = Text(prefix + grade + "NAZEV");
    if (!own.isEmpty()) return own;
    const auto known = sources_.Grades.find(grade);
    return known == sources_.Grades.end() ? "??? " + grade : (*known).*name;
  }

  Dataset& data_;
  const Sources& sources_;
  const QString faculty_;
};

}  // namespace

static void Fill(TParamsF& p, const ParameterRow& row) {
// The header expands the same list to declare the fields; here each entry becomes an assignment,
// and #column turns the column's name into text. The argument "without" serves only the header.
// The value expressions are evaluated inside this function, so they may use p, row and, in
// NUMBERED, i; renaming these can break the list. A change to a macro's arguments must be made in
// both places.
#define NUMBER(field, column, whenEmpty, without) p.field = row.Number(#column, whenEmpty);
#define WHOLE(field, column, without) p.field = row.Whole(#column);
#define TEXT(field, column, without) p.field = row.Text(#column);
#define LETTER(field, column, without) p.field = row.Letter(#column);
#define FLAG(field, column, yes, without) p.field = row.Text(#column) == yes;
#define YESNO(field, column, without) p.field = row.Text(#column) == "T" || row.Text(#column) == "Y";
#define DAY(field, column, without) p.field = row.Day(#column);
#define OWN(type, field, value, without) p.field = value;
#define NUMBERED(type, field, first, last, value, without) \
  for (int i = first; i <= last; ++i) p.field.Set(i, value);
#include "shell/faculty_parameters.inc"
}

static void OpenParameters(Query& query) {
  // PMFIS must stay the first column after PARAMS.*, because StoredRow stops there. The join drops
  // rows of PARAMS whose code is not in FAK.
  query.SetSql(
      R"(
        select PARAMS.*, FAK.FIS as PMFIS,
               (select count(*) from FDOP2PRILOHY, FDOPARAM
                 where FPID = FID and FAKULTA = PATAG and FPPOVINNA <> '0') as UCHPOVPRIL,
               (select max(SKR) from HAR
                 where ENUM = 'WPRIJSTAZ' and OD <= sysdate and DDO >= sysdate and FAK = PATAG) as WSTAZUCHSKR,
               (select count(*) from NUMKODFAK where NKFNUM = 'ZTYPV' and NKFFAK = PATAG) as OMEZZTYP,
               (select RID from ROLEWEB where RID = PAROLEUCIT and RUCIT = 'T') as PAROLEUCIT2,
               (select count(*) from ROLEWEB, ROLEWEBPRAVA
                 where ROLEWEB.RID = ROLEWEBPRAVA.RID and RMODUL = 'wstip_uc' and RHODNOTA > 0
                   and RFAKULTA = PATAG) as WSTIPUC
          from PARAMS, FAK
         where PARAMS.PATAG = FAK.KOD
         order by PATAG)");
  try {
    query.Open();
  } catch (const Error& error) {
    ShowMsg("Nepodařilo se načíst Parametry: " + error.Text);
    // Thrown on after the message, so the load ends before it has changed any record or session
    // value.
    throw;
  }
}

// Takes the first text that is a whole number, skipping empty ones: "", "2023", "2022" give 2023.
static int FirstNumber(const QStringList& texts, int otherwise) {
  for (const QString& text : texts) {
    bool isNumber = false;
    const int number = text.toInt(&isNumber);
    if (isNumber) return number;
  }
  return otherwise;
}

static void TakeWorkDir(Dataset& row) { WorkDir = row[CurrentAgendaTable == tbSTUD ? "PATMP" : "PAUCHTMP"].Text(); }

// Needs the query on its first record and does not move it, so the caller's loop still starts
// there.
static void TakeFirstFaculty(Dataset& row) {
  const auto text = [&](const char* column) { return row[column].Text(); };
  TakeWorkDir(row);
  DocumentsDir = GetMyDocumentsDir();
  PlanAcademicYear = FirstNumber({ text("PARONDISSKR"), text("PANOVEZKSKR"), text("PAAKTSKR") }, 2000);
  ExamEntryYear = FirstNumber({ text("PAVYPLZKSKR"), text("PAAKTSKR") }, 2000);
  ExamEntrySemester = FirstNumber({ text("PAVYPLZKSEM"), text("PAAKTSEM") }, 2);
}

// The one town of all rows, or an empty text.
static QString CommonTown(const QString& sql) {
  Query query;
  query.SetSql(sql);
  query.Open();
  return query.Count() == 1 ? query.Fields()[0]->Text() : QString();
}

static int Count(const QString& sql) {
  Query query;
  query.SetSql(sql);
  query.Open();
  return query.Fields()[0]->AsInt();
}

static void ReadFaculties() {
  Query query;
  query.SetSql("select KOD, DEKAN, OBEC from FAK order by KOD");
  query.Open();
  // The rows are sorted by code, so this is the town of the first faculty.
  DefaultTown = query.Empty() ? QString() : query["OBEC"].Text();
  FacultyDeanList.clear();
  for (; !query.Eof(); query.Next()) FacultyDeanList << PadOrCut(query["KOD"].Text(), 5) + query["DEKAN"].Text();
}

// What the whole installation keeps, whatever the faculty.
static void ReadCommonFacts() {
  UsesSignatoryTable = Settings().SignatoryInstallations.Contains(InstallationCode);
  ReadFaculties();
  CommonFacultyTown = CommonTown("select distinct OBEC from FAK");
  CommonProgrammeTown = CommonTown("select distinct VYOBEC from FDOPARAM where SPLATI = 'T' or UPLATI = 'T'");
  if (WorksOnStudies()) {
    TermOccupancyWatch =
        Count("select count(*) from WCONFIG where CMODUL = 'term_st2' and CNAME = 'hlidat_obs' and CVALUE = 'P'") > 0;
  }
  HasGraduationCeremonies = Count("select count(*) from WCONFIG where CMODUL = 'promoce'") > 0;

  Query used;
  // count skips nulls, so each case counts only its own TYP and one query answers both questions.
  // If it fails, the two switches keep their former values.
  used.SetSql("select count(case when TYP = 'R' then 1 end), count(case when TYP = 'L' then 1 end) from POUZITO");
  if (ExecQuery(used)) {
    CheckUsedBirthNumbers = used.Fields()[0]->AsInt() > 0;
    CheckUsedLogins = used.Fields()[1]->AsInt() > 0;
  }
  // Leaves the whole function, so whatever does not depend on the right to read tbZKOUS must stand
  // above.
  if (!CurrentRights.MayRead(tbZKOUS)) return;
  Query retakes;
  retakes.SetSql("select sum(to_number(CVALUE)) from WCONFIG where CMODUL = 'zkous_uc2' and CNAME = 'opravny_termin'");
  if (ExecQuery(retakes)) RetakeTermsConfigured = retakes.Fields()[0]->AsInt() > 0;
}

// Handed over as a function, not as a value, so that each call takes the user's faculty, its
// parameters and the role as they are at that moment.
static SqlMacroParams MacroParams() {
  const TParamsF& params = GetFacultyParams();
  return { .AcademicYear = params.pmAktSkr,
           .Semester = params.pmAktSem,
           .MatriculationStart = params.pmZacMatrika,
           .MatriculationEnd = params.pmKonMatrika,
           .StudentRequestDays = params.pmStudZadostLhuta,
           .HistoryClass = RoleHistoryClass,
           .RoleRowId = RoleRowId };
}

// The faculty's own row: the columns of other tables follow it.
static QString StoredRow(Dataset& faculty) {
  QString row;
  for (const Field* column : faculty.Fields()) {
    // The query in FollowFacultyParams has no such column and runs to its end; stopping here makes
    // both texts cover exactly the columns of PARAMS.
    if (column->Name == "PMFIS") break;
    row += column->Text() + '|';
  }
  return row;
}

static QString loadedRows;
static QDateTime loadedAt;

// The first row sets the defaults of the session, then the user's own faculty replaces the working
// folder if it is among the rows. Records are filled in place, one after another.
void LoadFacultyParams() {
  Query query;
  OpenParameters(query);
  const Sources sources;
  if (!query.Empty()) TakeFirstFaculty(query);
  QString rows;
  QStringList faculties;
  for (; !query.Eof(); query.Next()) {
    faculties << query["PATAG"].Text();
    if (faculties.back() == CurrentFaculty) TakeWorkDir(query);
    Fill(Records[faculties.back()], ParameterRow(query, sources));  // found by the others' questions while it is filled
    rows += StoredRow(query);
  }
  // Done after the filling, so questions asked meanwhile still find the old records. References to
  // a faculty removed here are no longer valid.
  std::erase_if(Records, [&](const auto& record) { return !faculties.contains(record.first); });
  CurrentSqlMacroParams = MacroParams;
  CurrentAdmissionYear = QString::number(GetFacultyParams(InstallationCode).uchSkR);
  FacultyParamsLoaded = true;
  ReadCommonFacts();
  // Noted last: if something above throws, the old text and time remain, and the next
  // FollowFacultyParams sees the difference again.
  loadedRows = rows;
  loadedAt = Clock();
}

void ReloadFacultyParams() {
  // The load overwrites both folders; these guards put them back on leaving, also when it throws.
  const QScopedValueRollback work(WorkDir), documents(DocumentsDir);
  LoadFacultyParams();
  // Must follow the load, or the window would copy the old values. The function is empty until a
  // main window sets it, and calling it then would throw.
  if (RenewParamsOfRecord) RenewParamsOfRecord();
}

static bool IsInAnotherTerm(Dataset& now) {
  const TParamsF& loaded = GetFacultyParams(now["PATAG"].Text());
  const auto differs = [&now](const char* column, int term) {
    // The loaded term is its own substitute, so an empty or unreadable column counts as unchanged:
    // with 2023 loaded, "2024" differs and "" does not.
    return FirstNumber({ now[column].Text() }, term) != term;
  };
  return differs("PAAKTSKR", loaded.pmAktSkr) || differs("PAAKTSEM", loaded.pmAktSem) ||
         differs("PANOVEZKSKR", loaded.pmNoveZkSkr);
}

// Whoever works for the whole university works on studies of all faculties, and each advances on a day of its own.
bool FollowFacultyParams() {
  QString rows;
  // The join and the order must match those of OpenParameters; otherwise the texts would differ
  // without any change and each call would load again.
  for (Dataset& now : Rows("select PARAMS.* from PARAMS, FAK where PATAG = KOD order by PATAG")) {
    const bool own = WorksForWholeInstallation() || now["PATAG"].Text() == CurrentFaculty;
    // Leaves before any reload and keeps the old text, so later calls also answer false as long as
    // the terms differ.
    if (WorksOnStudies() && own && IsInAnotherTerm(now)) return false;
    rows += StoredRow(now);
  }
  // What comes from other tables, such as the settings of the web application, is only looked after now and then.
  constexpr int kSeconds = 15 * 60;
  // The absolute difference also covers a clock that was set back by more than the limit.
  if (rows != loadedRows || std::abs(loadedAt.secsTo(Clock())) > kSeconds) ReloadFacultyParams();
  return true;
}
