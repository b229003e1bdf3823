/*
 * Shows the credits, threes, failed attempts and averages of one study in three tables side by
 * side. One query reads the study's examinations, and the window's constructor adds each of them
 * to four tallies: those of its enrolled year, its fulfilled year and its year of study, and the
 * total. The tables are then filled from these ordered maps, with the total as their last line.
 * Averages do not come from the tallies: a database function computes each one when its row is
 * written. The window opens from a command of the main window, which first stores a pending
 * examination, or as a picture by the key of a study.
 */
#include "programs/student/checks/averages_window.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "database/routines/study_averages.h"
#include "domain/rules/credit_studies.h"
#include "domain/rules/credit_totals.h"
#include "domain/rules/study_averages.h"
#include "platform/ui/pictures.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

// Rows between the heading and the line of sums. Further years are not shown, and a label below
// the table says so.
constexpr int kMostRows = 11;

// The line of sums has a tally of its own instead of adding up the rows, so it also includes years
// for which the table has no room.
struct Tally {  // of an academic year, of a year of study, or of all
  CreditTotals Points = {};
  int Threes = 0, CorrectedThrees = 0, FailedAttempts = 0, Unfulfilled = 0;
  // Being ordered, the set gives the first and the last year directly to RowOfYear.
  std::set<int> FulfilledIn = {};  // academic years
};
using Tallies = std::map<int, Tally>;

// A zero leaves the cell empty, so that only real counts stand out.
QString Number(int number, int width) {
  return number != 0 ? PadLeftForProportional(QString::number(number), width) : QString();
}

struct TFPrumBod : TVanteroForm {
  UI(TStringGrid, SGSkr, SGSkr2, SGRoc)
  UI(TLabel, LSkr, LSkr2, LRoc, LOprTrojka)
  UI(TButton, bNovyprumer, BZmiz)

  TFPrumBod(const StudyAverages& study, QueryRows& exams);

 private:
  using RowTexts = std::function<QStringList(std::optional<int> key, const Tally& tally)>;  // no key: all together
  void Add(Dataset& exam, Tally& tally) const;
  void FillGrid(TStringGrid& grid, const QStringList& titles, const Tallies& tallies, const RowTexts& texts) const;
  QString Average(int yearOfStudy) const;
  QStringList RowOfYear(std::optional<int> year, const Tally& tally) const;

  const StudyAverages study_;
  Tally total_;
  int rows_ = 0;  // of the tallest of the three tables; the line of sums stands below it in all
};

TFPrumBod::TFPrumBod(const StudyAverages& study, QueryRows& exams)
    : TVanteroForm("FPrumBod", "Průměry, body a trojky"), study_(study) {
  Body({ Fill(Row({ Col({ Fill(SGSkr), LSkr }), Col({ Fill(SGSkr2), LSkr2 }), Col({ Fill(SGRoc), LRoc }) })), LOprTrojka,
         Buttons({ bNovyprumer("Novy prumer") }, { BZmiz("&Zmiz") }) });
  Tallies enrolled, fulfilled, years;
  for (Dataset& exam : exams) {
    // A missing year becomes 0, so such examinations share one row, which sorts before the real
    // years.
    const auto key = [&exam](const char* column) { return exam[column].Text().toInt(); };
    // Indexing creates a tally on first use. The pointers stay valid because inserting into a
    // std::map moves no existing element.
    for (Tally* tally : { &enrolled[key("ZSKR")], &fulfilled[key("ZSKR2")], &years[key("ZROC2")], &total_ })
      Add(exam, *tally);
  }
  // The two tables of academic years show the same ones, so that a line goes on in the next table.
  for (const auto& [year, tally] : Tallies(enrolled)) fulfilled[year];
  // After both loops the key sets are equal: enrolled 2021 and 2022 with fulfilled 2022 and 2023
  // give 2021 to 2023 in both. Therefore the size of one of them suffices for the number of rows
  // below.
  for (const auto& [year, tally] : Tallies(fulfilled)) enrolled[year];
  // Four academic years and three years of study give 4 rows in every table; thirteen academic
  // years give 11.
  rows_ = std::min(kMostRows, int(std::max(enrolled.size(), years.size())));
  // No key stands for the line of sums, and key 0 for examinations without an academic year, whose
  // title stays blank.
  const auto title = [](std::optional<int> year) {
    return !year ? "celkem" : *year != 0 ? QString("  %1").arg(*year) : "";
  };
  FillGrid(SGSkr, { " ak.rok", "zapsané" }, enrolled, [&](auto year, const Tally& tally) {
    return QStringList{ title(year), Number(tally.Points.Enrolled, 5) };
  });
  FillGrid(SGSkr2, { " ak.rok", "získané", "  trojky", "  čtyřky" }, fulfilled, [&](auto year, const Tally& tally) {
    return QStringList{ title(year), Number(tally.Points.Obtained, 5), Number(tally.Threes, 4),
                        Number(tally.FailedAttempts, 4) };
  });
  FillGrid(SGRoc, { " ročník", " v akad. r.", " průměr", "nespl.zk" }, years,
           [this](auto year, const Tally& tally) { return RowOfYear(year, tally); });
  SGRoc.SetFixed(2, 1);
  const QString tooMany = "Více akad. roků nelze zobrazit";
  LSkr.SetText(enrolled.size() > kMostRows ? tooMany : "");
  LSkr2.SetText(fulfilled.size() > kMostRows ? tooMany : "");
  LRoc.SetText(years.size() > kMostRows ? "Víc ročníků nelze zobrazit" : "");
  LOprTrojka.SetText(QString("Trojky opravené ověřovací zk.:  %1").arg(total_.CorrectedThrees));
  // The label needs both the faculty named in the settings and at least one corrected three.
  LOprTrojka.SetVisible(SameCode(Settings().OrgFac15, study.Faculty) && total_.CorrectedThrees > 0);

  bNovyprumer.SetVisible(IsRestrictedMode);
  bNovyprumer.OnClick = [this](TComponent*) {
    QString text;
    // The years are read back from the table, up to the first empty cell, as this table may have
    // fewer years than rows_. The message looks like "R1: 1.5, R2: 2, C: 1.8", where C is the
    // whole study.
    for (int row = 1; row <= rows_ && !SGRoc.Cell(0, row).isEmpty(); ++row) {
      const int year = SGRoc.Cell(0, row).toInt();
      text += QString("R%1: %2, ").arg(year).arg(Average(year));
    }
    ShowMsg(text + "C: " + Average(0));
  };
}

void TFPrumBod::Add(Dataset& exam, Tally& tally) const {
  // ZTYP holds a letter for each semester and ZNSEM chooses among them; a missing or zero ZNSEM
  // takes the first.
  const QChar kind = GetCharAt(exam["ZTYP"].Text(), std::max(1, exam["ZNSEM"].Text().toInt()));
  const QChar semester = exam["ZSPLSEM"].AsLetter(), whole = exam["ZSPLCELK"].AsLetter();
  AccumulateExamCredits(
      { study_.PointsMode, kind, semester, whole, exam["ZBODY"].AsInt(), !exam["BROUGHT_BEFORE"].IsNull() },
      tally.Points);
  // Credits and fulfilled years are gathered before the next line returns, so they also include
  // examinations that do not count for the average.
  if (const int year = exam["ZSKR2"].Text().toInt(); year > 0) tally.FulfilledIn.insert(year);
  if (!ExamCountsForAverage(study_.AverageKind, kind, exam["ZSIGNR"].AsLetter())) return;
  // The faculty's table turns the letter of the result into a number, so the comparisons with 3
  // and 4 depend on its parameters.
  const double grade = GetFacultyParams(study_.Faculty).pmZkPrepocetStip[exam["ZVYSL"].AsLetter()];
  const bool three = whole == 'S' && grade == 3;
  tally.Threes += three;
  tally.CorrectedThrees += three && !exam["ZOVERIL"].IsNull();
  // The last attempt is a failure only if the grade is 4: three attempts ending in grade 2 make 2
  // failures, ending in grade 4 they make 3. Grades taken over are left out.
  if (const int attempts = exam["ZPOKUS"].Text().toInt(); attempts > 0 && exam["TAKEN_OVER"].IsNull())
    tally.FailedAttempts += attempts - (grade != 4);
  tally.Unfulfilled += semester == 'N';
}

void TFPrumBod::FillGrid(TStringGrid& grid, const QStringList& titles, const Tallies& tallies,
                         const RowTexts& texts) const {
  constexpr int kColumnWidth = 76, kRowHeight = 22;
  grid.SetColumnCount(int(titles.size()));
  // Two more than rows_, for the heading and the line of sums. A shorter table keeps blank rows
  // above its sums.
  grid.SetRowCount(rows_ + 2);
  grid.SetDefaultRowHeight(kRowHeight);
  for (int column = 0; column < titles.size(); ++column) grid.SetColumnWidth(column, kColumnWidth);
  grid.SetWidth(int(titles.size()) * kColumnWidth + 20);
  grid.SetMinHeight((rows_ + 2) * kRowHeight + 8);
  grid.SetRowTexts(0, titles);
  int row = 0;
  for (const auto& [key, tally] : tallies) {
    // The texts are built only for rows that fit, which also spares the database calls for
    // averages nobody would see.
    if (++row <= rows_) grid.SetRowTexts(row, texts(key, tally));
  }
  grid.SetRowTexts(rows_ + 1, texts({}, total_));
}

// Year 0 asks for the whole study. When the function counted no examination, the result is empty
// rather than a zero average.
QString TFPrumBod::Average(int yearOfStudy) const {
  const DbAverage average = RunAverageFunction(
      { .Faculty = study_.Faculty, .Type = "STUD", .Study = study_.Study, .YearOfStudy = yearOfStudy });
  return average.Count > 0 ? QString::number(average.Average) : QString();
}

// Examinations without a year of study have no average of their own.
QStringList TFPrumBod::RowOfYear(std::optional<int> year, const Tally& tally) const {
  // Fulfilment in 2021, 2022 and 2023 gives "2021-2023", in 2021 alone just "2021". The line of
  // sums has no span.
  QString span;
  if (year && !tally.FulfilledIn.empty()) span = QString(" %1").arg(*tally.FulfilledIn.begin());
  if (year && tally.FulfilledIn.size() > 1) span += QString("-%1").arg(*tally.FulfilledIn.rbegin());
  // An empty optional does not equal 0, so the line of sums still gets its average, while the row
  // of year 0 stays without one.
  return { year ? PadLeftForProportional(QString::number(*year), 3) : "celkem", span,
           year == 0 ? QString() : "   " + Average(year.value_or(0)), Number(tally.Unfulfilled, 4) };
}

// The two conditions are put into the text of the query and come back as 'T' or null, which is why
// Add only tests them for null.
QueryRows ExamsOf(const StudyAverages& study) {
  const QString sql = R"(
    select ZSKR, ZSKR2, ZROC2, ZVYSL, ZTYP, ZPOKUS, ZSIGNR, ZBODY, ZNSEM, ZSPLSEM, ZSPLCELK, ZOVERIL,
           case when %1 then 'T' end BROUGHT_BEFORE, case when %2 then 'T' end TAKEN_OVER
      from ZKOUS
     where ZIDENT = :STUDY)";
  return Rows(sql.arg(CreditsBroughtBefore(study.PointsMode), GradeTakenOver()), { { "STUDY", study.Study } });
}

// The values are assigned by position: GetPointsMode fills AverageKind and pmBody fills
// PointsMode. Both are integers, so the compiler would not notice a swap.
StudyAverages AveragesOf(Dataset& study) {
  const QString faculty = study["SFAK"].Text();
  return { study["SIDENT"].AsInt(), faculty, GetPointsMode(faculty, study["SDRUH"].Text(), study["SSREZ3"].Text()),
           GetFacultyParams(faculty).pmBody };
}

}  // namespace

void ShowStudyAverages(const StudyAverages& study) {
  QueryRows exams = ExamsOf(study);
  if (exams.Empty()) {
    ShowMsg("Student nemá žádné zkoušky");
  } else {
    TFPrumBod(study, exams).ShowModal();
  }
}

static const StudentCommands commands([](TFStudent& f) {
  f.TPrumBody.OnClick = [&f](TComponent*) {
    // The window reads the examinations from the database, so one still being edited has to be
    // stored first; if that fails, nothing opens.
    if (f.CurrentKey().isEmpty() || (f.QZkous.Editing() && !PostPendingExamEdit())) return;
    if (StudyFacultyParams.pmBody == 0) throw Error("V Parametrech není stanoveno, jak se mají počítat body");
    ShowStudyAverages(AveragesOf(f.QStud1));
    FocusExamGrid();
  };
});

// The key of the picture is that of a study.
static const Picture picture("FPrumBod", [](const QString& key) {
  // Without a key the picture shows study 1.
  QueryRows study = Rows("select * from STUDIUM where SIDENT = :STUDY", { { "STUDY", key.isEmpty() ? "1" : key } });
  const StudyAverages averages = AveragesOf(study);
  QueryRows exams = ExamsOf(averages);
  return new TFPrumBod(averages, exams);
});
