/*
 * Fills up to eight numbered columns of each listed study with one value per year. A table of
 * series drives the window: the chosen line sets the quantity, whether years are those of study or
 * academic ones, and how many columns are used. CheckEntries guards the choice, then the base
 * class walks the list and calls Compute, which asks ValueOfYear for each column. A null from
 * there empties the column.
 */
#include "programs/student/checks/points_into_study.h"

#include "domain/rules/study_codes.h"
#include "platform/ui/pictures.h"
#include "programs/student/checks/computed_values.h"
#include "programs/student/checks/computing_dialog.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"

namespace {

enum class Quantity { Average, Obtained, Enrolled };
struct Series {
  const char* Caption;
  Quantity What;
  bool ByAcademicYear;  // else by the year of study
  int Columns;
};
// The window offers these lines in this order and finds the chosen one by its index, so the order
// here is also the order on the screen.
const Series kSeries[] = {
  { "Průměry za 1.- 4. ročník", Quantity::Average, false, 4 },
  { "Průměry za první 4 ak. roky studia", Quantity::Average, true, 4 },
  { "Body za 1.- 4. ročník", Quantity::Obtained, false, 4 },
  { "Body za první 4 ak. roky studia", Quantity::Obtained, true, 4 },
  { "Průměry za všechny ročníky", Quantity::Average, false, 8 },
  { "Průměry za všechny ak. roky studia", Quantity::Average, true, 8 },
  { "Body za všechny ročníky", Quantity::Obtained, false, 8 },
  { "Body za všechny ak. roky studia", Quantity::Obtained, true, 8 },
  { "Zapsané body po ročnících, Číslo8=součet", Quantity::Enrolled, false, 8 },
  { "Zapsané body po ak. rocích, Číslo8=součet", Quantity::Enrolled, true, 8 },
};

struct TFKvenor : ComputingDialog {
  UI(TCheckBox, ChZA)
  TFKvenor();

 private:
  // Needs a selected line, as an index of -1 would read before the table. CheckEntries tests this
  // before it calls here.
  const Series& Chosen() const { return kSeries[RGCo.ItemIndex()]; }
  void RGCoClick(TComponent*);
  bool CheckEntries() override;
  QVariantMap Compute(Dataset& study) override;
  QVariant ValueOfYear(Dataset& study, int number) const;
};

TFKvenor::TFKvenor() : ComputingDialog("FKvenor") {
  QStringList captions;
  for (const Series& series : kSeries) captions << series.Caption;
  // The choices have to be in place before LayOut, which sizes the list by their count.
  RGCo.SetItems(captions);
  RGKam.SetItems({ "Číslo 1 - 4", "Číslo 2 - 5", "Číslo 3 - 6", "Číslo 4 - 7", "Číslo 5 - 8" });
  LayOut({ ChZA("Aktuální ročník/ak. rok počítat jen u Z,A") });
  ChZA.SetChecked(true);
  ON(RGCo, Click);
}

void TFKvenor::RGCoClick(TComponent*) {
  RGKam.SetVisible(Chosen().Columns == 4);
  const bool limited = Chosen().What != Quantity::Enrolled;
  // The box is reset when the series changes between limited and unlimited, so a clerk's own
  // setting survives a move between two limited ones.
  if (limited != ChZA.Enabled()) ChZA.SetChecked(limited);
  ChZA.SetEnabled(limited);
}

bool TFKvenor::CheckEntries() {
  if (RGCo.ItemIndex() < 0) return RefuseChoice("Zaškrtněte, co chcete počítat");
  if (Chosen().What != Quantity::Average && !CheckPointsMode()) return false;
  // A series of eight fills all columns, so a place to store is asked for with four alone.
  return Chosen().Columns == 8 || RGKam.ItemIndex() >= 0 ||
         RefuseChoice("Zaškrtněte, kam chcete spočtené údaje ukládat");
}

QVariantMap TFKvenor::Compute(Dataset& study) {
  // The index of the place is the number of columns to skip: the choice "Číslo 3 - 6" has the
  // index 2 and fills SREZC3 to SREZC6.
  const int before = Chosen().Columns == 4 ? RGKam.ItemIndex() : 0;
  QVariantMap values;
  for (int number = 1; number <= Chosen().Columns; ++number) {
    values[QString("SREZC%1").arg(before + number)] = ValueOfYear(study, number);
  }
  return values;
}

QVariant TFKvenor::ValueOfYear(Dataset& study, int number) const {
  const Series& series = Chosen();
  // For enrolled points the eighth column holds the sum of the whole study, which leaves seven
  // columns for years.
  if (series.What == Quantity::Enrolled && number == series.Columns) return StoredPoints(study, 0, true);
  // Academic years are counted from SROKP: with 2021 there, the third column is for 2023. An empty
  // or unreadable SROKP gives 0 and leaves the columns empty.
  const int first = series.ByAcademicYear ? study["SROKP"].Text().toInt() : 1;
  if (first == 0) return {};
  const int period = first + number - 1;
  if (series.What == Quantity::Enrolled) return StoredPoints(study, period, true);
  const bool withCurrent = IsEnded(study["SSTAV"].Text()) || !ChZA.Checked();
  // The limit is the current year, moved on by one when that year counts as well. In the third
  // year, an active study with the box ticked gets the years 1 and 2; an ended one, or any with
  // the box clear, gets the third too.
  if (period >= study[series.ByAcademicYear ? "SSKR" : "SROC"].Text().toInt() + withCurrent) return {};
  return series.What == Quantity::Average ? StoredAverage(study, period) : StoredPoints(study, period);
}

}  // namespace

void ShowPointsIntoStudy() {
  if (FStudent->CurrentKey().isEmpty()) {
    ShowMsg("Není co počítat");
    return;
  }
  FStudent->ShowListTab();
  TFKvenor().ShowModal();
}

static const StudentCommands commands([](TFStudent& f) {
  f.MHromPrumBodX.OnClick = [](TComponent*) { ShowPointsIntoStudy(); };
});

static const Picture picture("FKvenor", [](const QString&) { return new TFKvenor; });
