/*
 * Sums the examination points of the listed applications and shows their count, average and
 * variance in a modal window. The menu command asks about repeated applications, runs one sorted
 * query and hands its rows to SumExamPoints, which keeps running sums for nine columns. TFUchStat
 * then copies the finished sums into a table in memory for its grid. Rows of one person must stand
 * together, as only the person of the row before is remembered.
 */
#include "programs/applicant/statistics/exam_statistics.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/agenda/agenda_list.h"
#include "platform/data/memory_table.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/agenda_tables.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"

void PointSums::Add(double points) {
  ++Count;
  Sum += points;
  Squares += points * points;
}

QString PointSums::Average() const { return Count ? FormatDecimal(-2, false, Sum / double(Count)) : QString(); }

QString PointSums::Variance() const {
  if (!Count) return {};
  const double average = Sum / double(Count);
  // Mean of the squares less the square of the mean: 4 results with the sum 260 and squares 17400
  // give 4350 - 65 * 65 = 125.
  return FormatDecimal(0, false, Squares / double(Count) - average * average);
}

static QString PartColumn(int part) { return part < 8 ? "UZK" + QString::number(part + 1) : QString("UZK"); }

std::optional<ExamSums> SumExamPoints(Dataset& applications, bool once, const std::function<bool()>& goOn) {
  ExamSums sums;
  QString counted;
  std::array<bool, std::tuple_size_v<ExamSums>> has{};  // points of the person that are counted
  for (applications.First(); !applications.Eof(); applications.Next()) {
    if (!goOn()) return {};
    const QString person = applications["CLOVEK"].Text();
    if (!once || person != counted) has = {};
    counted = person;
    for (int part = 0; part < int(sums.size()); ++part) {
      const Field& points = applications[PartColumn(part)];
      // A null is skipped before `has` is set, so a later application can still supply the part.
      // Null, 40 and 60 of one person count as 40 alone with once; without it `has` is cleared at
      // each row and both count.
      if (!points.IsNull() && !std::exchange(has[size_t(part)], true)) sums[size_t(part)].Add(points.AsNumber());
    }
  }
  return sums;
}

namespace {
struct TFUchStat : TVanteroForm {
  MemoryTable Sums;
  DataSource Source{ &Sums };
  UI(TDBGrid, SGStat)
  UI(TButton, BZmiz)

  TFUchStat(const ExamSums& sums, const QStringList& names) : TVanteroForm("FUchStat", "Import bodů") {
    for (const char* column : { "ZKOUSKA", "POCET", "PRUMER", "ROZPTYL" }) Sums.AddField(column, DataType::Text, 60);
    for (int part = 0; part < int(sums.size()); ++part) {
      const PointSums& sum = sums[size_t(part)];
      Sums.Append({ names[part], sum.Count ? QString::number(sum.Count) : QString(), sum.Average(), sum.Variance() });
    }
    Sums.First();
    SGStat.AddColumn("ZKOUSKA", "Zkouška", 160);
    SGStat.AddColumn("POCET", "Počet", 80, Align::Right);
    SGStat.AddColumn("PRUMER", "Průměr", 80, Align::Right);
    SGStat.AddColumn("ROZPTYL", "Rozptyl", 80, Align::Right);
    SGStat.SetDataSource(&Source);
    SGStat.SetRowSelect(true);
    Body({ Fill(SGStat), Buttons({}, { BZmiz("&Zmiz") }) }, 480, 320);
  }
};
}  // namespace

static void ShowExamStatistics(TFUchazec& f) {
  // Yes means that repeated applications count, hence the negation.
  const bool once = !AskYesNo("Chcete do výpočtu zahrnout i duplicitní přihlášky", true);
  TFPokrok& progress = TFPokrok::The();
  if (!progress.WaitForStart("Výpočet statistiky přijímacích zkoušek", "Spusťte výpočet", OnListed("&Projít"))) return;
  std::optional<ExamSums> sums;
  {
    const MainWindowLock lock;
    // Runs at the end of the block, so the progress window is closed before the message or the
    // modal window appears.
    const auto close = qScopeGuard([&] { progress.Close(); });
    progress.Step("Čekejte prosím, počítám statistiku ...");
    // Who has no URODC is told apart by UOIDENT, marked with # so that it does not pass for a
    // birth number. UIDENT decides which application of a person comes first.
    QueryRows applications =
        Rows("select nvl(URODC, '#' || UOIDENT) CLOVEK, UZK1, UZK2, UZK3, UZK4, UZK5, UZK6, UZK7, UZK8, UZK from " +
             QString(TableNames[CurrentAgendaTable]) + " where " + ShownListCondition() + " order by CLOVEK, UIDENT");
    // Step is called only at row numbers divisible by 100; its false ends the sum without a
    // result.
    sums = SumExamPoints(applications, once, [&] { return applications.Row() % 100 != 0 || progress.Step(); });
  }
  if (!sums) return void(ShowMsg("Výpočet statistiky přerušen"));
  QStringList names;
  for (TLabel& label : f.LUZk) names << label.Text();
  // The names are indexed together with the sums, so the total must come last.
  TFUchStat(*sums, names << f.LUZkCelkem.Text()).ShowModal();
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MStat.OnClick = WithApplication(ShowExamStatistics, "Není co počítat");
});

static const ApplicantPicture picture("FUchStat", [](TFUchazec& f) -> TForm* {
  ExamSums sums;
  sums[0] = { 4, 260, 17400 };
  QStringList names;
  for (TLabel& label : f.LUZk) names << label.Text();
  return new TFUchStat(sums, names << f.LUZkCelkem.Text());
});
