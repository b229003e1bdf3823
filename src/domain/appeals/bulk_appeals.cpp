/*
 * Lists the appeals in an editable grid and stores each row when it is posted. Posting runs
 * through the BeforePost handler into StoreBulkAppeal, and storing_ keeps the post made by that
 * save from starting it again. TdttoClick and GiveNumbers settle the pending edit first, so both
 * work on stored rows. While a common value is being set, refusals gather in refused_ and are
 * shown together at the end. GiveNumbers gives reference numbers to one row or to the list and
 * then loads the list again.
 */
#include "domain/appeals/bulk_appeals.h"

#include <QScopedValueRollback>

#include "common/forms/grid_columns_and_drawing.h"
#include "common/text/dates_and_holidays.h"
#include "domain/appeals/appeal_reference_numbers.h"
#include "domain/appeals/bulk_appeal_rows.h"
#include "domain/bulk_fill/common_value_dialog.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/validation/checked_item.h"
#include "platform/house.h"
#include "platform/typed_date.h"
#include "shell/base_window.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"
#include "shell/program_pictures.h"
#include "shell/program_variant.h"
#include "shell/records_service_use.h"
#include "shell/rights.h"

namespace {

struct TFHromPre : TVanteroForm {
  UI(TOraQuery, QHrom)
  DataSource DSHrom{ &QHrom };
  UI(TDBGrid, GUPHrom)
  UI(TGroupBox, gbCisloJednaci)
  UI(TEdit, edDatumPrijeti, edStrany, edPrilohy)
  UI(TCheckBox, cbStrany, cbPrilohy)
  UI(TButton, btnCJJeden, btnCJVsechny, Tdtto, BZmiz)

  TFHromPre();
  void Load(int appeal = -1);  // with this one as the current row

 private:
  void ConnectGrid();
  void TdttoClick(TComponent*);
  // Empty when an entry is unusable; the user has been told by then.
  std::optional<AppealReceipt> EnteredReceipt(bool ofOne);
  void GiveNumbers(bool toOne);

  QStringList refused_;  // by the records service, while a common value is set
  // storing_ is true while StoreBulkAppeal runs; activated_ lets the first activation alone place
  // the focus.
  bool storing_ = false, activated_ = false;
};

TFHromPre::TFHromPre() : TVanteroForm("FHromPre", "Hromadné zpracování odvolání") {
  Body({ Fill(GUPHrom),
         In(gbCisloJednaci(" Generování čísla jednacího "),
            { Flow({ Label("Datum přijetí na VESK:"), edDatumPrijeti, cbStrany("Doplnit počet stran:"), edStrany,
                     cbPrilohy("Doplnit počet příloh:"), edPrilohy, btnCJJeden("ČJ pro &jeden záznam"),
                     btnCJVsechny("ČJ pro &všechny záznamy") }) }),
         Buttons({}, { Tdtto("&Spol. hodnota"), BZmiz("&Zmiz") }) },
       1100, 620);
  AsksAtEscape = false;
  edDatumPrijeti.SetWidth(90);
  for (TEdit* count : { &edStrany, &edPrilohy }) {
    count->SetMaxLength(4);
    count->SetWidth(50);
  }
  edStrany.SetFieldLabel("Počet stran");
  edPrilohy.SetFieldLabel("Počet příloh");
  gbCisloJednaci.SetVisible(!AtUniversity());
  Tdtto.SetDefault(false);  // Enter ends a row, also one in which nothing was typed
  Tdtto.SetEnabled(CurrentRights.akUchPrezk >= Variant().Appeals.CommonValueLevel);
  ConnectGrid();
  ON(Tdtto, Click);
  btnCJJeden.OnClick = [this](TComponent*) { GiveNumbers(true); };
  btnCJVsechny.OnClick = [this](TComponent*) { GiveNumbers(false); };
  OnActivate = [this] {  // the columns have their widths by now
    // std::exchange returns the old value, so a later activation leaves the user in the cell where
    // he was.
    if (std::exchange(activated_, true)) return;
    GUPHrom.SetFocus();
    const auto columns = GUPHrom.Columns();
    // A column without a field counts as not editable, so the pointer is tested before it is used.
    const auto editable = [](const GridColumn* column) { return column->Data() && column->Data()->Editable(); };
    if (const auto first = std::ranges::find_if(columns, editable); first != columns.end())
      GUPHrom.SetCurrentColumn(**first);
  };
  OnCloseQuery = [this] {
    if (!BZmiz.Enabled()) return false;  // numbers are being given
    QHrom.SettleEdit();                  // a refused row throws, and the window stays
    return true;
  };
}

void TFHromPre::ConnectGrid() {
  // Turns a length in characters into a column width: 12 characters give 84.
  constexpr int kCharacter = 7;
  for (const BulkAppealColumn& column : BulkAppealColumns())
    GUPHrom.AddColumn(column.Name, column.Title, kCharacter * column.Characters);
  GUPHrom.SetEditing(true);
  GUPHrom.SetDataSource(&DSHrom);
  // Editable cells are yellow and those of the current column lime. While a common value is being
  // set nothing is coloured.
  GUPHrom.OnCellStyle = [this](Field& field, CellStyle& style) {
    if (CommonValueRunning || !field.Editable()) return;
    const GridColumn* current = GUPHrom.CurrentColumn();
    DrawColoredCell(field, style, current && current->Data() == &field ? clLime : clYellow);
  };
  // The grid edits appeals that exist; adding or deleting a row is aborted before anything
  // happens.
  QHrom.BeforeInsert = QHrom.BeforeDelete = [] { throw Abort(); };
  QHrom.BeforePost = [this] {
    if (storing_) return;  // the save posts the row itself
    // The rollback also takes place when the save throws. Otherwise storing_ would stay true and
    // the next post of the corrected row would skip StoreBulkAppeal.
    const QScopedValueRollback storing(storing_, true);
    QString fault;
    // Runs on the way out even when StoreBulkAppeal throws, so the column at fault is already
    // current when the user returns to the row. Without a fault the column stays as it is.
    const auto lead = qScopeGuard([&] {
      if (GridColumn* column = fault.isEmpty() ? nullptr : GUPHrom.FindColumn(fault)) GUPHrom.SetCurrentColumn(*column);
    });
    StoreBulkAppeal(QHrom, fault, CommonValueRunning ? &refused_ : nullptr);
  };
}

// An empty list leaves the query closed, which is why GiveNumbers asks for Active() before
// Empty().
void TFHromPre::Load(int appeal) {
  OpenBulkAppeals(QHrom);
  if (QHrom.Empty()) {
    QHrom.Close();
    ShowMsg("Není co opravovat");
    return;
  }
  if (appeal >= 0) QHrom.Locate({ "UPID" }, { QString::number(appeal) });
}

void TFHromPre::TdttoClick(TComponent*) {
  GridColumn* column = GUPHrom.CurrentColumn();
  Field* field = column ? column->Data() : nullptr;
  if (!field || !field->Editable()) return Beep();
  // A row that cannot be stored throws here, before a common value is asked for.
  QHrom.SettleEdit();
  QString preset;
  // A referent is picked from the code list first, starting at the code of the current row, and
  // goes to the dialog as its preset.
  if (field->Name == "UPREFERENT") {
    CodeChoice choice{ .Table = "ZAM", .Code = field->Text() };
    if (AtUniversity())
      choice.Faculty = Settings().UniversityInstallation;
    else
      choice.IgnoreFaculty = true;
    PickCode(choice);
    preset = choice.Code;
  }
  SetCommonValue({ .Rows = QHrom,
                   .Column = field->Name,
                   .Caption = field->Label,
                   .Preset = preset,
                   .Name = [](Dataset& row) { return row["JME"].Text() + " (" + row["UPCJ"].Text() + ")"; },
                   .AsksFirst = field->Name == "UPVYSLEDEK",  // the columns beside it hold an "A", too
                   .AsksToReplace = true });  // the referents of the others, or the days on which they came
  GUPHrom.Repaint();
  GUPHrom.SetFocus();
  // Taking the list out empties refused_, so the next common value does not show these refusals
  // again.
  if (const QStringList refused = std::exchange(refused_, {}); !refused.isEmpty())
    ShowMsg("Hromadné zpracování odvolání\r\n\r\n" + refused.join("\r\n"), { .AsMemo = true });
}

// ---- reference numbers

std::optional<AppealReceipt> TFHromPre::EnteredReceipt(bool ofOne) {
  const QString typed = edDatumPrijeti.Text().trimmed();
  AppealReceipt receipt{ .Received = ReadTypedDate(typed) };
  // Only a number for one appeal may borrow the date stored with it; for the whole list the date
  // has to be typed.
  if (typed.isEmpty() && ofOne) receipt.Received = QHrom["UPDPRIJETIVESK"].AsDay();
  if (!receipt.Received.isValid()) {
    Refuse({ edDatumPrijeti },
           typed.isEmpty() ? "Není vyplněno datum přijetí na VESK. Je potřeba doplnit." : "Špatný formát data přijetí");
    return {};
  }
  // Today still passes, tomorrow is refused.
  if (receipt.Received > Clock().date()) {
    Refuse({ edDatumPrijeti }, DateToText(receipt.Received) + " - datum nesmí být v budoucnosti.");
    return {};
  }
  // The count is checked even when its box is not ticked, but handed over only when it is. An
  // empty box passes and leaves the count unset; "12" with the tick gives 12; "-1" and "x" are
  // refused.
  const auto read = [](TCheckBox& wanted, TEdit& edit, std::optional<int>& count) {
    const QString text = edit.Text().trimmed();
    if (text.isEmpty()) return true;
    bool number = false;
    const int value = text.toInt(&number);
    if (!number || value < 0) return Refuse({ edit }, "Špatné číslo");
    if (wanted.Checked()) count = value;
    return true;
  };
  if (!read(cbStrany, edStrany, receipt.Sheets) || !read(cbPrilohy, edPrilohy, receipt.Attachments)) return {};
  return receipt;
}

void TFHromPre::GiveNumbers(bool toOne) {
  QHrom.SettleEdit();
  if (!QHrom.Active() || QHrom.Empty()) {
    ShowMsg("Není co upravovat");
    return;
  }
  const std::optional<AppealReceipt> receipt = EnteredReceipt(toOne);
  if (!receipt) return;
  // Only the single number reports an existing one. In a run over the list the Before condition
  // passes over such rows without a message.
  if (toOne && !QHrom["UPCJ"].IsNull()) {
    ShowInformation(IsSpslActive(QHrom["UFAK"].Text())
                        ? "Číslo jednací bylo vygenerováno spisovou službou a nelze jej měnit."
                        : "Číslo jednací již existuje. Chcete-li jej přepsat, kontaktujte Vantero.");
    return;
  }
  // The disabled BZmiz is also what OnCloseQuery looks at, so the window cannot be closed during
  // the run. The guard enables the buttons again on every way out.
  SetEnabled({ BZmiz, btnCJJeden, btnCJVsechny }, false);
  const auto end = qScopeGuard([this] { SetEnabled({ BZmiz, btnCJJeden, btnCJVsechny }, true); });
  // Starts with the current appeal, so Load returns there even if the walk works on no row.
  int last = QHrom["UPID"].AsInt();
  // Faults are collected and the walk goes on. For one number Interrupted answers false at its
  // first call and true at the second, which ends the walk after the current row; for the whole
  // list it stays false.
  const WalkEnd walked =
      WalkList(QHrom,
               { .FromFirst = !toOne,
                 .Key = "UPID",
                 .StopAtFault = false,
                 .InTransaction = false,
                 .Name = [](Dataset& row) { return row["JME"].Text(); },
                 .Before = [](Dataset& row) { return row["UPCJ"].IsNull() && !IsSpslActive(row["UFAK"].Text(), true); },
                 .Interrupted = [&, first = true]() mutable { return toOne && !std::exchange(first, false); } },
               [&](Dataset& row) {
                 // Noted before the number is given, so that an appeal that fails can also be the
                 // current row after the reload.
                 last = row["UPID"].AsInt();
                 GiveReferenceNumber(last, *receipt);
               });
  if (!walked.Faults.isEmpty()) {
    const QString faults = walked.Faults.join("\r\n");
    toOne ? ShowError(faults) : void(ShowMsg("Hromadné zpracování odvolání\r\n\r\n" + faults, { .AsMemo = true }));
  }
  Load(last);
}

}  // namespace

void ShowBulkAppealProcessing() {
  TFHromPre window;
  window.Load();
  window.ShowModal();
}

static const PictureIn picture('O', "FHromPre", [](const QString&) {
  // Must come before the window is made: the constructor compares this right with CommonValueLevel
  // to decide whether Tdtto is enabled.
  CurrentRights.akUchPrezk = 3;
  auto* window = new TFHromPre;
  window->Load();
  return window;
});
