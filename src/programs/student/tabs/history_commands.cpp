// The buttons of the tab "Průběh" and the colours of its rows.
#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "common/forms/grid_columns_and_drawing.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/history_rows.h"
#include "platform/house.h"
#include "platform/ui/second_click.h"
#include "programs/student/record/history_editor.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/message_window.h"
#include "shell/rights.h"

// The second degree of cancelling. The comparisons below rely on kCancelledRow, the first degree,
// being lower.
constexpr int kCancelledTwice = 9;  // the class of a row

static Dataset& History() { return HistoryEditor().QHist; }
// A class that is empty or not a number is read as 0.
static int ClassOfRow() { return History()["HTRIDA"].Text().toInt(); }
static bool HasRow(TFStudent& f) { return !f.CurrentKey().isEmpty() && History().Active() && !History().Empty(); }

// Returns the shape of the legend whose colour the cell takes, or null for a cell without one, so
// the grid and the legend cannot differ. The tests go by priority: cancelled rows, the column
// HSKR, changes of personal data, and last the rows changed today.
static const TShape* LegendOf(TFStudent& f, const Field& field) {
  const bool today = History()["HDT"].AsDay() >= Clock().date();
  // In cancelled rows and in those of personal data, a change made today shows in the text alone
  // and the other cells keep their colour. A row of class 9 changed today has shLegPrubeh06 in
  // POMTEXT and shLegPrubeh01 elsewhere.
  const TShape* changed = today && field.Name == "POMTEXT" ? &f.shLegPrubeh06 : nullptr;
  const QChar kind = History()["HTYP"].AsLetter();
  if (ClassOfRow() >= kCancelledRow)
    return changed ? changed : ClassOfRow() == kCancelledTwice ? &f.shLegPrubeh01 : &f.shLegPrubeh02;
  if (field.Name == "HSKR" && (kind == 'M' || kind == 'N')) return kind == 'M' ? &f.shLegPrubeh03 : &f.shLegPrubeh04;
  if (History()["HTAB"].Text() == "O") return changed ? changed : &f.shLegPrubeh05;
  return today ? &f.shLegPrubeh06 : nullptr;
}

static void EditRow(TFStudent& f, bool isNew) {
  // A new row needs just a current study, whereas a correction needs a row to correct.
  if (isNew ? f.CurrentKey().isEmpty() : !HasRow(f)) return void(ShowMsg("Není co"));
  // Only a new row can come here with the history closed, since HasRow has already asked for an
  // open one.
  if (!History().Active()) SynchronizeDetailDataset(History(), "HIDENT");
  if (const int key = EditStudyHistory(f.QStud1, isNew)) ShowStudyHistoryAt(key);
  CurrentFilters[tbZKOUS].Zmeneno = true;
}

// The key and the type are read before the change, because the steps after it need them and may
// move the history to another row.
static void SetClass(TFStudent& f, const QString& value) {
  const int key = History()["HID"].AsInt();
  const QChar type = History()["HTYP"].AsLetter();
  {
    // If Set or Post throws, the row is not left in editing. The block ends before the history is
    // shown again, so the guard has run by then.
    const auto giveUp = qScopeGuard([] { History().Cancel(); });
    History()["HTRIDA"].Set(value);
    History().Post();
  }
  ShowStudyHistoryAt(key);
  FollowHistoryOfStates(f.QStud1, type);
}

// An empty answer means that the row may be cancelled. The test for a row must come first, as the
// other two read its columns.
static QString RefusalOfCancelling(TFStudent& f) {
  if (!HasRow(f)) return "Není co";
  if (IsAboveUsersHistoryClass(History())) return "Nemáte právo rušit tento záznam";
  return IsFeatureOn(Feature::DatedSupervisors) && History()["HTYP"].AsLetter() == 'U' ? kSupervisorsAreElsewhere
                                                                                       : QString();
}

// Who has a class of the history only marks the row, twice, before it is deleted.
static void BHistZrusClick(TFStudent& f) {
  if (const QString refusal = RefusalOfCancelling(f); !refusal.isEmpty()) return void(ShowMsg(refusal));
  const auto text = [](const char* column) { return History()[column].Text(); };
  if (!AskYesNo("Opravdu chcete zrušit tuto řádku: " + text("HSKR") + " " + text("HDATUM") + " / " + text("POMTEXT") +
                    "   " + text("HPOZN"),
                true))
    return;
  // With a class of the history the first use sets kCancelledRow, the second sets 9 and the third
  // goes on to delete the row. With akHTrida 0 the row is deleted at once.
  if (CurrentRights.akHTrida != 0 && ClassOfRow() < kCancelledTwice)
    return SetClass(f, QString::number(ClassOfRow() < kCancelledRow ? kCancelledRow : kCancelledTwice));
  // Read before the deletion, as the row is gone when FollowHistoryOfStates needs its type.
  const QChar type = History()["HTYP"].AsLetter();
  {
    // The permission holds for this one deletion; the former value returns at the end of the
    // block, also after an exception.
    const QScopedValueRollback allowed(HistoryEditor().AllowHistoryInsert, true);
    History().Delete();
  }
  FollowHistoryOfStates(f.QStud1, type);
}

static void BHistZpetClick(TFStudent& f) {
  if (!HasRow(f)) {
    ShowMsg("Není co vrátit");
  } else if (ClassOfRow() < kCancelledRow) {
    ShowMsg("Řádka není zrušena, není co \"odrušit\"");
  } else if (const QString fault = History()["HTYP"].AsLetter() == 'S'
                                       ? FaultOfFormerState(f.QStud1, History()["HDATUM"].AsDay())
                                       : QString();
             !fault.isEmpty()) {
    ShowMsg(fault);
  } else {
    // Cancelling has overwritten the former class, so the class is derived again from the type of
    // the row.
    SetClass(f, HistoryClassOfType(History()["HTYP"].AsLetter()));
  }
}

static const StudentCommands commands([](TFStudent& f) {
  const auto thenToGrid = [&f](void (*command)(TFStudent&)) {
    return [&f, command](TComponent*) {
      command(f);
      if (f.GHist.CanFocus()) f.GHist.SetFocus();
    };
  };
  f.BHistNovy.OnClick = thenToGrid([](TFStudent& window) { EditRow(window, true); });
  f.BHistOprava.OnClick = thenToGrid([](TFStudent& window) { EditRow(window, false); });
  f.BHistZrus.OnClick = thenToGrid(BHistZrusClick);
  f.BHistZpet.OnClick = thenToGrid(BHistZpetClick);
  f.GHist.OnKeyDown = [&f](TComponent*, KeyStroke& key) {
    if (key.Code != keyEnter || !key.Plain() || !f.BHistOprava.Enabled()) return;
    // Clearing the code uses the key up, so nothing after this handler acts on the same Enter.
    key.Code = 0;
    if (!IsSecondClick()) f.BHistOprava.Click();  // of the Enter that has saved a row
  };
  f.GHist.OnCellStyle = [&f](Field& field, CellStyle& style) {
    if (const TShape* legend = LegendOf(f, field)) DrawColoredCell(field, style, legend->Ground());
  };
});
