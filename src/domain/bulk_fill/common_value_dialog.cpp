/*
 * Asks for one value and writes it into one column of a dataset, from the first or the current row
 * on. A run settles the entry and its questions in CheckEntries, then Begin, Step and End carry
 * the value over the rows through Put. With EachRow a posted row is final. Otherwise run_ encloses
 * the run and tried_ keeps what the grid held before: EachRun commits in End, WhenConfirmed leaves
 * the writing to BCommitClick. What is still in tried_ when the window closes is put back in the
 * grid.
 */
#include "domain/bulk_fill/common_value_dialog.h"

#include <QScopedValueRollback>

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/filters/batch_dialog.h"
#include "platform/typed_date.h"
#include "platform/ui/pictures.h"
#include "shell/icon_message_windows.h"
#include "shell/main_window.h"
#include "shell/message_window.h"

namespace {

struct TFHroDtto : BatchDialog {
  UI(TLabel, LCo)
  UI(TEdit, Ekruh)
  UI(TSpeedButton, TNum)
  UI(TButton, BCommit)
  bool TakenBack = false;

  explicit TFHroDtto(const CommonValue& request);

 private:
  struct TriedRow {
    int Row;
    QString Value;
    QVariantMap Before;  // the checks may have put other columns right, too
  };
  bool Is(const char* column) const { return request_.Column.compare(column, Qt::CaseInsensitive) == 0; }
  bool Confirmed() const { return request_.Stores == CommonValue::WhenConfirmed; }
  void Put(const QString& value);
  void PutFormerValuesBack();
  void BCommitClick(TComponent*);

  void CompleteDate();
  QString HaveOtherValue();
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  void Step(Dataset& row) override;
  void End(const WalkEnd& end) override;
  void Activated() override { TVanteroForm::Activated(); }
  void DoClose() override;

  // A copy, but its Rows is a reference: the caller's dataset must outlive the window.
  const CommonValue request_;
  QString value_, picked_, fault_;
  std::optional<DbTransaction> run_;
  std::vector<TriedRow> tried_;  // changed in the grid, but not stored
};

TFHroDtto::TFHroDtto(const CommonValue& request)
    : BatchDialog("FHroDtto", "Nastavení společné hodnoty"), request_(request) {
  Verb = "V&yplnit";
  Body({ Row({ Label("Nastavovaná hodnota pro"), Fill(LCo) }), Row({ Fill(Ekruh(request.Preset)), TNum }),
         Row({ Fill(RGod("Nastavování začít ")), Fill(RGzmena) }), Spring, Progress(),
         BatchButtons({ BCommit("P&otvrď") }) },
       500);
  LCo.SetAccelerator(false);
  LCo.SetText(request.Caption);
  LCo.SetBold();
  Ekruh.SetFieldLabel("Nastavovaná hodnota");
  TNum.SetSymbol(Symbol::Pick);
  TNum.SetHint("F10=Zobrazení číselníku");
  TNum.SetEnabled(!request.CodeList.isEmpty());
  RGod.SetItems({ "Od prvního záznamu", "Od aktuálního záznamu" });
  RGzmena.SetVisible(request.OffersStop);
  BCommit.SetVisible(Confirmed());
  BZmiz.SetText(Confirmed() ? "&Vrať" : "&Zmiz");
  Prepare(&request.Rows);

  OnShow = [this] { Ekruh.SetFocus(); };
  OnDeactivate = {};  // the main window's list is the caller's concern
  TNum.OnClick = [this](TComponent*) {
    if (PickCodeIntoControls({ .Table = request_.CodeList }, { .CodeEdit = &Ekruh })) picked_ = Ekruh.Text().trimmed();
  };
  Ekruh.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code == keyF10 && key.Plain() && TNum.Enabled()) TNum.Click();
  };
  // The inherited handler is kept in run and called inside. The guard drops run_ even when an
  // exception leaves the run before End, so that no transaction stays open while the window waits
  // for the user.
  BPracuj.OnClick = [this, run = BPracuj.OnClick](TComponent* sender) {
    const auto end = qScopeGuard([this] { run_.reset(); });
    run(sender);
  };
  ON(BCommit, Click);
}

// In January a day of December is typed without its year, and would be that of the next one: the question names it.
void TFHroDtto::CompleteDate() {
  const QDateTime date = ReadTypedDateTime(value_);
  if (List()[request_.Column].Type != DataType::Date || !date.isValid()) return;
  // Midnight gives the day alone, half past two adds 14:30:00. Step compares the rows with this
  // text.
  value_ = date.toString(date.time() == QTime(0, 0) ? "dd.MM.yyyy" : "dd.MM.yyyy HH:mm:ss");
  Ekruh.SetText(value_);
}

// What was entered for some of them, as that they did not enrol, would be lost among the others. Where all have a
// value, as the end of a stay, the rarer ones tell who was given one of his own.
QString TFHroDtto::HaveOtherValue() {
  constexpr qsizetype kNamed = 6;
  std::map<QString, int> others;
  int all = 0;
  for (int row = RGod.ItemIndex() == 0 ? 0 : List().Row(); row < List().Count(); ++row) {
    const Dataset::RowScope scope(List(), row);
    const QString present = List()[request_.Column].Text();
    // Empty rows and those that have the value already lose nothing. An N counts as not set,
    // unless AsksFirst is on.
    if (present.isEmpty() || present == value_ || (!request_.AsksFirst && present == "N")) continue;
    ++others[present];
    ++all;
  }
  if (all == 0) return {};
  // Sorted by falling count: five rows with A and two with B give 7 (A: 5, B: 2). A single other
  // value, or more than six different ones, are told only as the total.
  std::multimap<int, QString, std::greater<>> byCount;
  for (const auto& [value, count] : others) byCount.emplace(count, QString("%1: %2").arg(value).arg(count));
  QStringList named;
  for (const auto& [count, text] : byCount) named << text;
  return "\r\nZ toho už má vyplněnou jinou hodnotu, která se přepíše: " + QString::number(all) +
         (named.size() > 1 && named.size() <= kNamed ? " (" + named.join(", ") + ")" : QString());
}

bool TFHroDtto::CheckEntries() {
  const QString question =
      "Provedením hromadné opravy změníte hodnotu položky %1 na %2. \r\nV aktuálním filtru máte zvolený počet studií/přihlášek: %3\r\n\r\nSouhlasíte s provedením této hromadné opravy";
  value_ = Ekruh.Text().trimmed();
  CompleteDate();
  // Upper case comes first, so that a typed "a" meets the question about A, too.
  if (Is("UPVRACENONAFAK")) value_ = value_.toUpper();
  if (Is("UPVRACENONAFAK") && value_ == "A" &&
      !AskYesNo("Vráceno na fakultu - jedná se o nevratnou akci.\r\n\r\nSKUTEČNĚ SI PŘEJETE PROVÉST VRÁCENÍ NA FAKULTU",
                true))
    return false;
  const bool typedCode = !request_.CodeList.isEmpty() && value_ != picked_;  // the picker has asked already
  if (typedCode && ValidityOfEntry(request_.CodeList, value_.toUpper()) == '1' &&
      !AskYesNo("Vyplnili jste expirovanou položku číselníku. Chcete ji přesto použít", true))
    return false;
  const bool asksToReplace = request_.AsksToReplace && !value_.isEmpty();  // else it is asked below
  QString replaced = request_.AsksFirst || asksToReplace ? HaveOtherValue() : QString();
  if (request_.AlsoLost) replaced += request_.AlsoLost(value_, RGod.ItemIndex() == 0 ? 0 : List().Row());
  if ((request_.AsksFirst || !replaced.isEmpty()) &&
      !AskYesNo(question.arg(Quoted(request_.Caption), Quoted(value_), QString::number(List().Count()) + replaced),
                true))
    return false;
  return !value_.isEmpty() || AskIcon("Opravdu chcete vyprázdnit nastavovanou hodnotu");
}

void TFHroDtto::Begin(ListWalk& walk) {
  walk.InTransaction = false;  // a row stores itself
  walk.Name = request_.Name;
  fault_.clear();
  if (request_.Stores != CommonValue::EachRow) run_.emplace();
}

void TFHroDtto::Put(const QString& value) {
  Dataset& row = List();
  const bool final = request_.Stores == CommonValue::EachRow;
  QVariantMap before;
  // Read before Set, as the checks in Post may change other columns. Read-only and calculated
  // fields are left out, because PutFormerValuesBack sets every one that is kept here.
  for (const Field* field : row.Fields()) {
    if (!final && !field->ReadOnly && !field->Calculated) before[field->Name] = field->Value();
  }
  const auto giveUp = qScopeGuard([&row] { row.Cancel(); });
  row[request_.Column].Set(value);
  row.Post();
  // Reached only after a successful Post, so a refused row is neither put back nor repeated.
  if (!final) tried_.push_back({ row.Row(), value, before });
}

void TFHroDtto::Step(Dataset& row) {
  // A row that has the value already is not posted: its checks do not run and it does not enter
  // tried_.
  if (row[request_.Column].Text() == value_) return;
  // The message is kept for End to show, and Abort stops the walk. A LeftOut is not caught here
  // and passes on to the walk.
  try {
    std::optional<MayFail> alone;
    if (run_) alone.emplace();
    Put(value_);
  } catch (const Error& error) {
    fault_ = error.Text;
    throw Abort();  // the cursor stays on this row
  }
}

void TFHroDtto::End(const WalkEnd& end) {
  try {
    // Commit is tried after a fault in Step, too, so the rows before the faulty one stay stored.
    // If Commit itself throws, tried_ is still full and the grid gets its former values back.
    if (request_.Stores == CommonValue::EachRun) {
      run_->Commit();
      tried_.clear();
    }
  } catch (const Error& error) {
    fault_ = error.Text;
    PutFormerValuesBack();
  }
  // For WhenConfirmed this gives up what the run wrote to the database, while the grid and tried_
  // keep it until the user decides.
  run_.reset();
  if (!fault_.isEmpty()) ShowError(fault_);
  ShowWalkFaults(end);
  Ekruh.SetFocus();
}

void TFHroDtto::PutFormerValuesBack() {
  const Dataset::Hold hold(List());
  // Without BeforePost a Post changes only the table in memory. The hook comes back when the
  // function ends.
  const QScopedValueRollback onlyInMemory(List().BeforePost, Hook());
  const int current = List().Row();
  // From the last change to the first, as several runs may have changed one row: after A to B and
  // B to C it returns to B and then to A.
  for (; !tried_.empty(); tried_.pop_back()) {
    List().GoTo(tried_.back().Row);
    for (const auto& [column, value] : tried_.back().Before.asKeyValueRange()) List()[column].Set(value);
    List().Post();
  }
  List().GoTo(current);
}

void TFHroDtto::BCommitClick(TComponent*) {
  // PutFormerValuesBack empties tried_ and Put fills it again, so the list to repeat is copied
  // first.
  const std::vector<TriedRow> wanted = tried_;
  try {
    const Dataset::Hold hold(List());
    const auto back = qScopeGuard([this, current = List().Row()] { List().GoTo(current); });
    // The rows must have their former values again, so that the checks see a real change from old
    // to new as they did in the run.
    PutFormerValuesBack();
    DbTransaction together;
    for (const TriedRow& row : wanted) {
      List().GoTo(row.Row);
      Put(row.Value);
    }
    // Once all is stored, DoClose must find nothing to put back. After an exception there is no
    // Commit, and tried_ holds the rows repeated so far, which DoClose then restores in the grid.
    together.Commit();
    tried_.clear();
  } catch (const Error& error) {
    TakenBack = true;
    ShowError(error.Text);
  } catch (const LeftOut& left) {  // something has changed since the run
    TakenBack = true;
    ShowError(left.Why);
  }
  Close();
}

void TFHroDtto::DoClose() {
  // Must come before the next call, which empties tried_. Closing with unconfirmed changes counts
  // as taking them back.
  TakenBack = TakenBack || !tried_.empty();
  PutFormerValuesBack();
  TVanteroForm::DoClose();
}

}  // namespace

bool SetCommonValue(const CommonValue& value) {
  const QScopedValueRollback running(CommonValueRunning, true);
  // Each study passes through the main window's record; only the last one is shown there.
  std::optional<Dataset::Hold> still;
  if (HostMainWindow && HostMainWindow->Detail()) still.emplace(*HostMainWindow->Detail());
  TFHroDtto window(value);
  window.ShowModal();
  if (window.TakenBack)
    ShowMsg("Došlo k navrácení předchozích hodnot, proveďte prosím aktualizaci dat, nebo zavřete aktuální formulář.");
  return !window.TakenBack;
}

static const Picture picture("FHroDtto", [](const QString&) {
  // Static, because the window keeps a reference to it after this function has returned.
  static Query rows;
  return new TFHroDtto({ .Rows = rows,
                         .Caption = "Referent",
                         .CodeList = "REFERENT",
                         .Stores = CommonValue::WhenConfirmed,
                         .OffersStop = true });
});
