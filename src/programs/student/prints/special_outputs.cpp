/*
 * Builds outputs over many studies: an overview of examinations, the statement V 11-01, the table
 * of self-payers and the teaching load. The functions that build them return plain SQL or finished
 * lines and ask nothing; the static ones around them ask the user, then show the statement in the
 * query window, print a report or save a file. Values are written into the statements as literals,
 * because that window binds none. Further menu items at the end just open an export or generate
 * certificates.
 */
#include "programs/student/prints/special_outputs.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/agenda/agenda_list.h"
#include "domain/checks/small_groups.h"
#include "domain/fees/fee_texts_and_currency.h"
#include "domain/fees/money.h"
#include "domain/filters/filtered_list.h"
#include "domain/letters/prints/table_report.h"
#include "domain/letters/student/graduation_certificates.h"
#include "domain/reports/ad_hoc_sql.h"
#include "domain/reports/export_window.h"
#include "domain/subjects/plan_blocks.h"
#include "domain/subjects/subject_names.h"
#include "platform/files/file_bytes.h"
#include "programs/student/dialogs/year_dialog.h"
#include "programs/student/exams/year_semester_dialog.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// The window of queries takes a statement without bound values.
static QString Literal(const QString& text) { return PrepareSql(SqlLiteral(text)); }

// An empty key means that no study is listed, so there is no row to read the faculty from and the
// current one is used.
static const TParamsF& ParamsOfListedFaculty(TFStudent& f) {
  return GetFacultyParams(f.CurrentKey().isEmpty() ? CurrentFaculty : f.QStudVyber["SFAK"].Text());
}

// ---- the overview of examinations

QString ExamOverviewSql(const YearAndSemester& term, const QStringList& subjects) {
  // ZIDENT = SIDENT ties each inner select to the study of the outer row, so this text is usable
  // only inside the statement below.
  const QString ofTerm =
      "from ZKOUS where ZIDENT = SIDENT and ZSKR = " + Literal(term.Year) + " and ZSEM = " + Literal(term.Semester);
  QString sql = "select SIDENT \"sid\", SPRIJMENI || ' ' || SJMENO \"jm\"";
  QStringList codes;
  // Each subject becomes one column. The max folds several attempts into one value and gives null
  // where there is none, so the inner select cannot return two rows. Quotes are removed from the
  // column name, as they would end it early.
  for (const QString& subject : subjects) {
    codes << Literal(subject);
    sql += ",\n(select max(ZVYSL) " + ofTerm + " and ZPOVINN = " + codes.last() + ") \"" +
           QString(subject).remove('"') + "\"";
  }
  // The list of subjects must not be empty, or "in ()" would make the statement invalid;
  // PrintExamOverview returns before that. Credits are added up from the rows with ZSPLSEM = 'S'
  // alone.
  return sql + ",\n(select sum(ZBODY) " + ofTerm + " and ZSPLSEM = 'S' and ZPOVINN in (" + codes.join(", ") +
         ")) BODY\nfrom " + TableNames[CurrentAgendaTable] + " where " + ShownListCondition() +
         OrderOfList(CurrentAgendaTable, "SIDENT");
}

static void PrintExamOverview(TFStudent& f) {
  const TParamsF& params = ParamsOfListedFaculty(f);
  YearAndSemester term{ QString::number(params.pmAktSkr), QString::number(params.pmAktSem) };
  QStringList lines;
  // The second dialog does not open when the first is cancelled, and cancelling either ends the
  // command.
  if (!AskCheckYearSemester(term) || !ChoosePlanBlocks(lines)) return;
  const int year = term.Year.toInt();
  // Subjects that were not found are merely announced, and the overview goes on with the others.
  const QString missing = ExpandAndValidateSubjects(lines, { .Year = year, .ExpandSmallGroups = true });
  if (!missing.isEmpty()) ShowMsg("Nenalezeny předměty: " + missing);
  QStringList subjects;
  // The code stands in the first ten characters of a line. The same subject may come from more
  // than one line, and without removing duplicates its column would appear twice.
  for (const QString& line : lines) subjects << line.left(10).trimmed();
  subjects.removeDuplicates();
  if (subjects.isEmpty()) return;

  const QString sql = ExamOverviewSql(term, subjects);
  if (!AskYesNo("Chcete přehled vytisknout", true)) return ShowSQLStat(sql.split('\n'));
  // The heading comes first, then the titles in the order of the statement's columns: number,
  // name, subjects, credits. Three subjects therefore make seven titles for six columns.
  QStringList titles{
    QString("Přehled zkoušek a zápočtů - %1. semestr akad. roku %2/%3").arg(term.Semester).arg(year).arg(year + 1),
    "Poř.číslo", "Jméno"
  };
  for (const QString& subject : subjects) titles << GetSubjectName(subject, "CZE", year);
  QueryRows rows = Rows(sql);
  PrintTableReport(rows, titles << "Kredity", CurrentFaculty);
}

// ---- the statement V 11-01

// Who was transferred after the day of the statement has his examinations in the study that follows.
QString StatementV11Sql(int year) {
  // Gives one row for each study and language type, however many examinations it has there. The
  // examinations may belong to the study itself or to another study of the same person that began
  // on the day of the transfer, SDNOVAAKR, if that is not before 1 November.
  const QString languages = R"(
    (select distinct SIDENT, SFST, PATRTYP
       from STUD, (select SIDENT WITH_EXAMS, SOIDENT OF_PERSON, SDSTUPR SINCE from STUDIUM), ZKOUS, PATRIB
      where {enrolled} and SDRUH in ('B', 'M', 'N', 'D') and OF_PERSON = SOIDENT
        and (WITH_EXAMS = SIDENT or SINCE = SDNOVAAKR and SINCE >= {after})
        and ZIDENT = WITH_EXAMS and ZSKR = '{year}' and POVINN = ZPOVINN
        and PATRTYP like 'V11-_' and '{year}' between PATROD and PATRDO {own studies} {own subjects}))";
  // A student of two languages is counted in two rows 001, once in 011, and once in the row 012
  // for two languages. In 400 each kind of study is joined with two labels, so it yields a row for
  // all and a row for women. The final ordering is by position, which keeps the row numbers in
  // sequence.
  QString sql = R"(
    select '001' RADKA, PATRTYP TEXT, count(*) CELKEM, count(case when SFST = 'D' then 1 end) PREZ_ABS
      from {languages} group by PATRTYP
    union all
    select '011', 'Celkem', count(distinct SIDENT), count(distinct case when SFST = 'D' then SIDENT end) from {languages}
    union all
    select '012', 'v tom ' || JAZYKU || ' jaz.', count(*), count(case when SFST = 'D' then 1 end)
      from (select SIDENT, SFST, count(*) JAZYKU from {languages} group by SIDENT, SFST) group by JAZYKU
    union all select '020', null, null, null from DUAL
    union all select '030', null, null, null from DUAL
    union all
    select '400', d.NAZEV || ' - ' || k.KDO, count(case when {enrolled} then 1 end),
           count(case when SSTAV = 'A' and SDSTAV >= {after last year} and SDSTAV < {after} then 1 end)
      from STUD, DRUH d, (select 'celkem' KDO from DUAL union all select 'ženy' from DUAL) k
     where d.KOD = SDRUH and SDRUH not in ('B', 'M', 'N', 'D') and (k.KDO = 'celkem' or SPOHL = '2') {own studies}
     group by d.NAZEV, k.KDO
    order by 1, 2)";
  const QString faculty = Literal(CurrentFaculty);
  // The limits are the first day that no longer belongs. For 2025, a study begun on 1 November
  // 2025 is not counted, while one that ended on that day still is.
  const auto firstOfNovember = [](int of) { return QString("to_date('01.11.%1', 'DD.MM.YYYY')").arg(of); };
  // The order matters: {languages} brings in most of the other marks and {enrolled} brings in
  // {after}, so each is replaced before the marks it contains. {after last year} is not touched by
  // {after}, because the closing brace is part of the searched text.
  return sql.replace("{languages}", languages)
      .replace("{enrolled}",
               "(SDSTUPR < {after} and (SSTAV in ('S', 'O', 'D', 'R', 'V', 'P', 'B', 'U') or SDSTAV >= {after}))")
      .replace("{after}", firstOfNovember(year))
      .replace("{after last year}", firstOfNovember(year - 1))
      .replace("{year}", QString::number(year))
      .replace("{own studies}", IsMultiFaculty ? "and SFAK = " + faculty : "")
      .replace("{own subjects}", IsMultiFaculty ? "and FAKULTA = " + faculty : "");
}

static void ShowStatementV11(TFStudent& f) {
  const int year = ParamsOfListedFaculty(f).pmAktSkr;
  if (AskYesNo("Souhlasite s výpočtem podkladů pro výkaz V11 za rok " + QString::number(year), true))
    ShowSQLStat(StatementV11Sql(year).trimmed().split('\n'));
}

// ---- self-payers

namespace {
// Amounts are in hundredths of a crown. Paid is one sum over all years, because payments are
// assigned to years later, when the table is made.
struct SelfPayer {
  int Study = 0;
  QString Columns = {};  // number, surname and name
  Money Paid = 0;
  std::map<int, Money> Fees = {};  // by year
};
}  // namespace

// The sign is written apart, because whole-number division would lose it: -5 gives "-0,05", where
// -5 / 100 alone is 0. An amount of 12345 gives "123,45".
static QString CsvAmount(Money amount) {
  return QString("%1%2,%3")
      .arg(amount < 0 ? "-" : "")
      .arg(std::abs(amount) / 100)
      .arg(std::abs(amount) % 100, 2, 10, QChar('0'));
}

// The table adds up fees in several currencies, so it is in crowns. The rest of a consolidated fee is paid as far as
// the whole is.
static std::vector<SelfPayer> ReadSelfPayers(const QString& faculty) {
  // Each pair of currency and day is looked up once. A missing rate is kept as 0 and stops the
  // whole table, so no fee is silently left out of the sums.
  std::map<std::pair<QString, QDate>, double> rates;
  const auto inCrowns = [&rates](Money amount, const QString& currency, const QDate& day) {
    const auto [rate, isNew] = rates.try_emplace({ currency, day });
    if (isNew) rate->second = GetCurrencyRate(currency, RateFor::Fee, day).value_or(0);
    if (rate->second <= 0) throw Error("Nenalezen kurz " + currency + " pro " + DateToText(day) + ".");
    return Converted(amount, rate->second);
  };
  std::vector<SelfPayer> payers;
  // A fee that is written off, or has STAV F with SP1STAV X, owes just what was paid, so its
  // balance is zero. For STAV K the unpaid rest counts in the share in which the consolidated fee
  // is paid: 10000 with nothing paid, under a whole of 40000 with 10000 paid, counts as 2500. The
  // share is capped at 1. Ending the order with SIDENT keeps the rows of one study together.
  for (Dataset& row : Rows(R"(
         select SIDENT, SSTCISLO, SPRIJMENI, SJMENO, f.*
           from STUD, (select PIDENT, to_char(VZNIK, 'YYYY') ROK, nvl(MENA, 'CZK') MENA, nvl(PLATNOSTOD, VZNIK) OD,
                              sum(case when STAV = 'F' and SP1STAV = 'X' or ODPIS = 'A' then nvl(UHRAZENO, 0) else ACASTKA end) DLUH,
                              sum(nvl(UHRAZENO, 0) + nvl(round(PODIL * (ACASTKA - nvl(UHRAZENO, 0)), 2), 0)) UHRAZENO
                         from POPLATKY
                         left join (select ID CELEK, least(nvl(UHRAZENO, 0) / ACASTKA, 1) PODIL from POPLATKY
                                     where TYP = 'XKONSOL' and ACASTKA > 0) on STAV = 'K' and CELEK = KONSOLIDACE_ID
                        where TYP = 'XSAMO' and STAV in ('S', 'F', 'K') and VZNIK is not null
                        group by PIDENT, to_char(VZNIK, 'YYYY'), nvl(MENA, 'CZK'), nvl(PLATNOSTOD, VZNIK)) f
          where f.PIDENT = SIDENT and SFAK = :FACULTY
          order by SPRIJMENI, SJMENO, SIDENT)",
                           { { "FACULTY", faculty } })) {
    // A semicolon separates the columns of the file, so one inside a name would shift the rest of
    // the line.
    const auto cell = [&row](const char* column) { return row[column].Text().replace(';', ','); };
    // An old fee that is paid needs no rate.
    const bool counts = row["MENA"].Text() == "CZK" || row["DLUH"].AsMoney() != row["UHRAZENO"].AsMoney();
    const auto amount = [&](const char* column) {
      return counts ? inCrowns(row[column].AsMoney(), row["MENA"].Text(), row["OD"].AsDay()) : 0;
    };
    // Comparing with the last payer is enough, since the rows of a study follow one another.
    if (payers.empty() || payers.back().Study != row["SIDENT"].AsInt()) {
      payers.push_back({ .Study = row["SIDENT"].AsInt(),
                         .Columns = cell("SSTCISLO") + ";" + cell("SPRIJMENI") + ";" + cell("SJMENO") });
    }
    payers.back().Paid += amount("UHRAZENO");
    // One year may have several rows, by currency and day. A row that needs no rate adds 0 but
    // still creates the entry for its year, so Fees is never empty, and the table below may read
    // its first and last year.
    payers.back().Fees[row["ROK"].AsInt()] += amount("DLUH");
  }
  return payers;
}

SelfPayersTable MakeSelfPayersTable(const QString& faculty) {
  const std::vector<SelfPayer> payers = ReadSelfPayers(faculty);
  if (payers.empty()) return {};
  // The starting values lie outside real years, so the first payer replaces both.
  SelfPayersTable table{ .FirstYear = 9999 };
  for (const SelfPayer& payer : payers) {
    table.FirstYear = std::min(table.FirstYear, payer.Fees.begin()->first);
    table.LastYear = std::max(table.LastYear, payer.Fees.rbegin()->first);
  }
  table.Lines << QString("AR;Cislo;Prijmeni;Jmeno;Dluh/Preplatek;").repeated(table.LastYear - table.FirstYear + 1) +
                     "Soucet";

  std::map<int, Money> ofYears;
  Money ofStudents = 0;
  for (const SelfPayer& payer : payers) {
    QString line;
    Money left = payer.Paid;
    Money sum = 0;
    for (int year = table.FirstYear; year <= table.LastYear; ++year) {
      // A year without a fee still fills its five columns, which keeps the later years under their
      // headings.
      if (!payer.Fees.contains(year)) {
        line += QString::number(year) + ";;;;;";
        continue;
      }
      left -= payer.Fees.at(year);
      // A payment of 250 against fees of 100, 200 and 50 leaves 150 after the first year, so its
      // balance is 0; the second falls 50 short and takes -50, and the remainder starts again from
      // 0; the third takes -50. The sum, -100, equals paid minus owed. An overpayment is carried
      // on and appears in the payer's last year with a fee.
      const Money balance = left < 0 || year == payer.Fees.rbegin()->first ? std::exchange(left, 0) : 0;
      line += QString::number(year) + ";" + payer.Columns + ";" + CsvAmount(balance) + ";";
      ofYears[year] += balance;
      sum += balance;
    }
    table.Lines << line + CsvAmount(sum);
    ofStudents += sum;
  }
  QString sums;
  Money ofAllYears = 0;
  for (int year = table.FirstYear; year <= table.LastYear; ++year) {
    sums += ";;;;" + CsvAmount(ofYears[year]) + ";";
    ofAllYears += ofYears[year];
  }
  // The total is reached both by students and by years, and the two stand side by side so that
  // they can be compared.
  table.Lines << sums + CsvAmount(ofStudents) + "/" + CsvAmount(ofAllYears);
  return table;
}

static void SaveSelfPayersTable() {
  // The name is asked first, so a cancelled dialog costs no computation. Nothing is written until
  // the table is known to have lines.
  const std::optional<QString> file = ChooseSaveFile(
      { .DefaultExt = "csv", .Filter = "CSV|*.csv|Všechny soubory|*.*", .FileName = Settings().SelfPayersFileName });
  if (!file) return;
  const SelfPayersTable table = MakeSelfPayersTable(CurrentFaculty);
  if (table.Lines.isEmpty()) RefuseCommand("Fakulta nemá žádné poplatky samoplátců, tabulka nebyla vytvořena.");
  // By the mark at its beginning a spreadsheet knows the file for UTF-8.
  SaveFile(*file, (QChar(QChar::ByteOrderMark) + table.Lines.join("\r\n") + "\r\n").toUtf8());
  ShowMsg(QString("Tabulka byla vytvořena pro roky %1-%2.").arg(table.FirstYear).arg(table.LastYear));
}

// ---- the rest

static void ShowTeachingLoad(TFStudent& f) {
  TeachingWeeks weeks{ QString::number(ParamsOfListedFaculty(f).pmAktSkr), "15", "15" };
  // Returns -1 for text that is not a number and for a count outside 0 to 53, so one test for a
  // negative value covers both.
  const auto count = [](const QString& typed) {
    bool isNumber = false;
    const int number = typed.trimmed().toInt(&isNumber);
    return isNumber && number >= 0 && number <= 53 ? number : -1;
  };
  // The message stands in the condition, so it appears just when a count was refused. The typed
  // values stay in `weeks` for the next round.
  do {
    if (!AskYearAndTeachingWeeks(weeks)) return;
  } while ((count(weeks.Winter) < 0 || count(weeks.Summer) < 0) &&
           ShowMsg("Počet týdnů výuky musí být číslo od 0 do 53."));
  ShowSQLStat({ QString("SELECT * FROM TABLE(pkg_pedagogicke_vykony.zobraz(%1, %2, %3, %4))")
                    .arg(Literal(weeks.Year), Literal(CurrentFaculty), QString::number(count(weeks.Summer)),
                         QString::number(count(weeks.Winter))) });
}

static const StudentCommands commands([](TFStudent& f) {
  f.MPrehledZk.OnClick = [&f](TComponent*) { PrintExamOverview(f); };
  f.MV11.OnClick = [&f](TComponent*) { ShowStatementV11(f); };
  f.mTabulkaSamoplatcu.OnClick = [](TComponent*) { SaveSelfPayersTable(); };
  f.MVytizen1LF.OnClick = [&f](TComponent*) { ShowTeachingLoad(f); };
  f.MHromPotvrAbsStud.OnClick = [&f](TComponent*) { GenerateGraduationCertificates(f.QStudVyber); };
  f.MTinlib.OnClick = [](TComponent*) { PrepareExportFile({ .Kind = ExportKind::LibraryReaders }); };
  f.MMSMTCZV.OnClick = [&f](TComponent*) {
    if (const auto answer =
            AskYearDialog({ .Caption = "Zadejte kalendářní rok:", .Year = ParamsOfListedFaculty(f).pmAktSkr }))
      PrepareExportFile({ .Kind = ExportKind::LifelongLearning, .Year = answer->Year });
  };
  f.MPodaciArch.OnClick = [&f](TComponent*) {
    // The sheet takes the whole list as its source, and demanding a current study stops the
    // command when nothing is selected.
    RequireStudy(QString("Nebyl vybrán žádný záznam z tabulky %1.").arg(TableNames[CurrentAgendaTable]));
    PrepareExportFile({ .Kind = ExportKind::PostSheet, .Source = &f.QStudVyber });
  };
});
