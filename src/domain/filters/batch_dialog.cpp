#include "domain/filters/batch_dialog.h"

#include "common/text/counted_words.h"
#include "domain/filters/filter_slots.h"
#include "platform/ui/message_keys.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/role_reach.h"
#include "shell/window_list_window.h"

constexpr int kFromFirst = 0, kFromCurrent = 1;

BatchDialog::BatchDialog(const QString& name, const QString& caption, const BatchNames& names)
    : TVanteroForm(name, caption),
      RGod(names.Start, this),
      RGzmena(names.Stop, this),
      BPracuj(names.Run, this),
      BAbort(names.Interrupt, this),
      BZmiz(names.Close, this) {
  ClosesWithMainWindow = true;
  TakeNoValueForStart(*this);
  RGod.SetText("Začít");
  RGod.SetItems({ "Od prvního záznamu", "Od aktuálního" });
  RGzmena.SetText("Přerušit při změně");
  BPracuj.SetDefault(true);
  BAbort.SetEnabled(false);
  BAbort.SetTabStop(false);  // with the focus it would end the run at an impatient Enter
  BZmiz.SetCancel(true);
  // The button says how many rows the next run takes.
  RGod.OnClick = [this](TComponent*) {
    if (running_ || (!list_ && !HostMainWindow)) return;
    const Dataset& list = List();
    const int rows = !list.Active() || finished_        ? 0
                     : RGod.ItemIndex() == kFromCurrent ? list.Count() - list.Row()
                                                        : list.Count();
    BPracuj.SetCaption(list_ && rows > 0 ? Verb + " " + Counted(rows, { "záznam", "záznamy", "záznamů" })
                                         : OnListed(Verb, rows));
  };
  BPracuj.OnClick = [this](TComponent*) { Run(); };
  BAbort.OnClick = [this](TComponent*) { Interrupt(); };
  BZmiz.OnClick = [this](TComponent*) { Close(); };
  OnCloseQuery = [this] { return !running_; };
  OnDeactivate = [this] { RefreshMainWindow(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (running_ && key.Code == keyEscape) Interrupt();
    if (!running_ && key.Code == keyF9 && key.Plain()) TFOkna::Ukaz(this);
  };
}

Item BatchDialog::Progress() { return Row({ Fill(Prubeh), LPrubeh }); }

Item BatchDialog::BatchButtons(Items left) {
  return Buttons(std::move(left), { BPracuj(Verb), BAbort("Přer&uš"), BZmiz("&Zmiz") });
}

void BatchDialog::Prepare(Dataset* list) {
  list_ = list;
  OfferStops();
  RGzmena.SetItemIndex(0);
  BeginNewList();
  Prubeh.SetPosition(0);
  LPrubeh.SetVisible(false);
  RGod.Click();
}

void BatchDialog::OfferStops() {
  FillSortRadioGroup(RGzmena);
  RGzmena.SetColumns(std::max(1, RGzmena.Count()));  // hardly anybody changes it: one line is enough
}

Dataset& BatchDialog::List() const { return list_ ? *list_ : *HostMainWindow->List(); }

// A run of another list would leave out whoever stands before the record that both lists have.
void BatchDialog::FollowList() {
  if (list_ || !HostMainWindow || running_ || workedOn_.isEmpty() || workedOn_ == HostMainWindow->ListSql()) return;
  BeginNewList();
}

void BatchDialog::BeginNewList() {
  workedOn_.clear();
  finished_ = false;
  stoppedOn_.clear();
  RGod.SetItemIndex(kFromFirst);
}

static QString CurrentKey(Dataset& list) { return list.Active() ? list.Fields().front()->Text() : QString(); }

// Whoever begins elsewhere says so: those between would get nothing, or others' numbers and places. A further run
// through the whole list does other work on it, as for the next kind of subjects, and those before him need it, too.
bool BatchDialog::ReturnToStop() {
  Dataset& list = List();
  if (RGod.ItemIndex() == kFromFirst || stoppedOn_.isEmpty() || CurrentKey(list) == stoppedOn_) return true;
  if (!InOrder) {
    const bool passesOver = finished_ && RGod.Visible() && list.Row() > 0;
    if (passesOver &&
        !AskYesNo(
            "Minulé spuštění došlo až na konec seznamu. Po odpovědi Ne se začne od prvního záznamu.\r\nMá se začít až od aktuálního záznamu",
            true))
      RGod.SetItemIndex(kFromFirst);
    return true;
  }
  const bool here = AskYesNo(
      "Od minulého spuštění jste v seznamu přešli na jiný záznam. Po odpovědi Ne se pokračuje tam, kde se skončilo.\r\nMá se začít od aktuálního záznamu",
      true);
  return here || list.Locate({ list.Fields().front()->Name }, { stoppedOn_ }) ||
         !ShowMsg("Záznam, na kterém se skončilo, už v seznamu není. Vyberte v něm, kde se má pokračovat.");
}

void BatchDialog::Activated() {
  if (HostMainWindow && !running_ && !HostMainWindow->Editing()) HostMainWindow->ShowListTab();
  if (!running_) OfferStops();  // the user may have sorted the list anew
  FollowList();
  RGod.Click();
  TVanteroForm::Activated();
}

// A run through the whole list leaves the cursor on the last row, for whom the user's next command is not meant.
void BatchDialog::ReturnToStart() {
  if (list_ || !HostMainWindow || !finished_ || stoppedOn_.isEmpty() || HostMainWindow->Editing()) return;
  Dataset& list = List();
  if (CurrentKey(list) == stoppedOn_) list.Locate({ list.Fields().front()->Name }, { startedOn_ });
}

void BatchDialog::DoClose() {
  TVanteroForm::DoClose();
  ReturnToStart();
  RefreshMainWindow();
}

void BatchDialog::RefreshMainWindow() {
  if (running_ || !std::exchange(wrote_, false) || !HostMainWindow) return;
  if (Dataset* detail = HostMainWindow->Detail(); detail && !detail->Editing()) detail->Close();
  HostMainWindow->RefreshList();
}

// Nothing that was chosen for a run can be changed while it lasts.
void BatchDialog::SetRunning(bool running) {
  running_ = running;
  if (!running) {
    for (TControl* control : std::exchange(turnedOff_, {})) control->SetEnabled(true);
    BPracuj.SetFocus();
    BAbort.SetEnabled(false);
    return;
  }
  BAbort.SetEnabled(true);
  for (TComponent* component : Components) {
    const auto* text = dynamic_cast<TMemo*>(component);
    const bool takesInput = (text && !text->ReadOnly()) || dynamic_cast<TButton*>(component) ||
                            dynamic_cast<TSpeedButton*>(component) || dynamic_cast<TEdit*>(component) ||
                            dynamic_cast<TList*>(component) || dynamic_cast<TCheckBox*>(component) ||
                            dynamic_cast<TRadioButton*>(component) || dynamic_cast<TDateTimePicker*>(component);
    auto* control = takesInput ? static_cast<TControl*>(component) : nullptr;
    if (!control || control == &BAbort || !control->Enabled()) continue;
    control->SetEnabled(false);
    turnedOff_.push_back(control);
  }
}

ListWalk BatchDialog::ChosenWalk() {
  ListWalk walk{ .FromFirst = RGod.ItemIndex() == kFromFirst,
                 .Interrupted = [this] { return interrupted_; },
                 .Bar = &Prubeh,
                 .Count = &LPrubeh };
  const std::vector<Field*> fields = List().Fields();
  for (const int index : GetRadioSortFieldIndexes(List(), RGzmena)) walk.StopAtChangeOf << fields[size_t(index)]->Name;
  return walk;
}

void BatchDialog::Run() {
  if (running_) return;
  Dataset& list = List();
  const auto refuse = [](const QString& text) { ShowMsg(text); };
  if (HostMainWindow && HostMainWindow->Editing()) return refuse("Nejprve dokončete opravu v hlavním okně.");
  const auto isEmpty = [&list] { return !list.Active() || list.Empty(); };
  if (!list_ && isEmpty()) return refuse("Seznam je prázdný.");
  if (!FollowFaculties()) return;
  FollowList();
  if (const QString here = CurrentKey(list); here != stoppedOn_) startedOn_ = here;
  if (!ReturnToStop() || !CheckEntries()) return;
  FollowList();  // the entries may have changed it
  if (isEmpty()) return refuse("Seznam je prázdný.");
  ListWalk walk = ChosenWalk();
  // A finished run leaves the cursor on the last row, which must not be worked on twice.
  if (!walk.FromFirst && finished_ && list.Row() == list.Count() - 1 && CurrentKey(list) == stoppedOn_) {
    return refuse("Seznam je už zpracován až do konce.");
  }
  interrupted_ = false;
  if (!list_) workedOn_ = HostMainWindow->ListSql();
  Begin(walk);
  walk.OnlyFiltered = walk.OnlyFiltered && !wrote_;  // the last run may have taken them out of the filter itself
  RGod.SetItemIndex(kFromCurrent);
  WalkEnd end;
  {
    SetRunning(true);
    const auto idle = qScopeGuard([this] { SetRunning(false); });
    end = WalkList(list, walk, [this](Dataset& row) { Step(row); });
  }
  wrote_ = wrote_ || end.Wrote;
  finished_ = end.Why == WalkEnd::Finished;
  stoppedOn_ = end.Why == WalkEnd::Failed ? QString() : CurrentKey(list);  // some windows go back to who has failed
  RGod.Click();
  End(end);
}

void BatchDialog::End(const WalkEnd& end) { ShowWalkFaults(end); }

bool BroughtToFront(TForm& window) {
  HostMainWindow->ShowListTab();
  if (window.Visible()) window.BringToFront();
  return window.Visible();
}
