#include "domain/agenda/list_way.h"

#include <QRegularExpression>

#include "common/program_kind.h"
#include "domain/agenda/agenda_list.h"
#include "domain/agenda/beside_list.h"
#include "domain/filters/filter_model.h"
#include "domain/filters/filter_slots.h"
#include "platform/ui/message_keys.h"
#include "platform/ui/screen.h"
#include "shell/control_classes.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/record_editor.h"
#include "shell/rights.h"
#include "shell/role_reach.h"
#include "shell/session_state.h"

static QString KeyColumn() { return AgendaLetter() + QString("IDENT"); }

static TPageControl& Tabs() {
  return dynamic_cast<TPageControl&>(*HostMainWindow->Form().FindComponent(RunningProgram + QString("Notes")));
}

static bool IsOnWay() {
  return CurrentWay.At == HostMainWindow->CurrentKey() && CurrentWay.Sql == HostMainWindow->ListSql();
}

void KeepPage(TTabSheet& opened) { CurrentWay.Page = { &opened, Tabs().ActivePage(), HostMainWindow->CurrentKey() }; }

// The record shown stands in the place of one that has left; the user has not gone to it.
static bool StandsIn() { return !CurrentWay.Left.isEmpty() && CurrentWay.Page.Opened; }

// From which the next step goes.
static QString LastOnWay() { return StandsIn() ? CurrentWay.Left : CurrentWay.At; }

void KeepWay() {
  const QString current = HostMainWindow->CurrentKey();
  if (current.isEmpty()) {
    CurrentWay.Page.Nobody = false;  // whoever gives up the search looks at the list
    return;
  }
  if (IsOnWay() && CurrentWay.Keys.contains(LastOnWay())) return;
  CurrentWay = { .Sql = HostMainWindow->ListSql(),
                 .At = current,
                 .Keys = ListedIdents(*HostMainWindow->List()),
                 .Page = CurrentWay.Page };
}

static void GoBack() {
  const auto page = std::exchange(CurrentWay.Page, {});
  if (page.Opened && page.Before->TabVisible()) Tabs().SelectPage(*page.Before);
}

void ShowEmptyList() {
  if (Tabs().PageIndex() == 0) return;
  KeepPage(*Tabs().Pages().front());
  CurrentWay.Page.Nobody = true;
  HostMainWindow->ShowListTab();
}

void FollowSearch() {
  if (CurrentWay.Page.Nobody && !HostMainWindow->CurrentKey().isEmpty()) GoBack();
}

static QString RecordAt(const TComponent* place) {
  return place && HostMainWindow ? place->Name + ' ' + HostMainWindow->CurrentKey() : QString();
}

void KeepSaved(const TComponent& place) { SavedRecord = CurrentWay.Left.isEmpty() ? RecordAt(&place) : QString(); }

void GoOnFromHere() {
  CurrentWay.Left.clear();
  SavedRecord.clear();
}

void NameWhoStandsIn(const TComponent* place) {
  HearSaved(RecordAt(place));
  NameWhoStandsIn();
}

static bool IsOfPerson(const QString& condition) {
  static const QRegularExpression columns("PRIJMENI|RODC|OSCISLO");
  return condition.contains(columns);
}

// A whole name or number. An office may also have everybody from A to K in its filter, or all whose name begins with K.
static bool LooksForOne(const TPolozka_Row& item) {
  if (!item.aktivni || item.negace || item.podminky.size() != 1 || !IsOfPerson(item.SQLDotaz)) return false;
  const TPodm_Row& condition = item.podminky.front();
  return condition.Typ == ckMatch && condition.Hodnota1.size() > 1;
}

// Whoever works through a list goes to the next one, whoever searched for somebody wanted the one who has left. The
// next one may be a namesake, or another study of the same person.
static bool IsSearchedPerson() {
  QString selected = QuickSelectionWhere;
  if (selected.isEmpty())
    return std::ranges::any_of(CurrentFilterHolder.GetValue(CurrentAgendaTable).Polozky, LooksForOne);
  // It also holds what the role sees, which may be everybody from A to K.
  if (CurrentAgendaTable < TPrava::Tables) selected.remove(CurrentRights.UFiltr[size_t(CurrentAgendaTable)]);
  return IsOfPerson(selected);
}

void NameWhoStandsIn() {
  if (HostMainWindow && HostMainWindow->Editing()) return;  // a new record is entered, or it was asked at the begin
  const QString left = std::exchange(CurrentWay.Left, {});
  if (left.isEmpty() || !HostMainWindow || !IsOnWay()) return;
  const qsizetype at = CurrentWay.Keys.indexOf(left);  // a step has taken out the last one, whom nobody follows
  if (IsSearchedPerson() || at < 0 || CurrentWay.Keys.value(at + 1) != CurrentWay.At)
    ShowMsg("Uložený záznam už není v seznamu. Zkontrolujte, kdo je zobrazen.");
}

void KeepCommandsBesideList(TForm& window, const std::function<bool()>& edits) {
  KeepCommandsInReach(window, [edits] {
    if (edits()) return true;
    NameWhoStandsIn();
    return false;
  });
}

void KeepCommandsOnList(TForm& window) {
  KeepCommandsInReach(window, [] {
    if (IsSearchedPerson()) NameWhoStandsIn();
    return false;
  });
}

void ReturnToPage() {
  if (CurrentWay.Page.Key != HostMainWindow->CurrentKey()) GoBack();
  ReturnUser(HostMainWindow->Form());
  NameWhoStandsIn(&HostMainWindow->Form());
}

void FollowPage() {
  if (CurrentWay.Page.Opened != Tabs().ActivePage()) CurrentWay.Page = {};
}

void LeaveWay(const QString& key) {
  if (CurrentWay.At != key) return;
  CurrentWay.At = HostMainWindow->CurrentKey();
  if (StandsIn()) return;
  CurrentWay.Left = key;
  KeepPage(*Tabs().Pages().front());
  CurrentWay.Page.Key.clear();  // it shows the list, nothing of the record
}

// In a window before it he does not look at the list.
static bool SeesList() { return Tabs().PageIndex() == 0 && ActiveForm() == &HostMainWindow->Form(); }

bool MayLeaveRecord(bool editing) {
  return !(editing && ShowMsg("Nejprve dokončete opravu záznamu tlačítkem OK nebo Návrat."));
}

static bool Step(bool forward) {
  SavedRecord.clear();
  Dataset& list = *HostMainWindow->List();
  QStringList& keys = CurrentWay.Keys;
  const bool left = StandsIn();
  const bool onWay = !list.Empty() && IsOnWay() && (left || !SeesList());
  qsizetype at = onWay ? keys.indexOf(LastOnWay()) : -1;
  if (at < 0) {
    forward ? list.Next() : list.Prior();
    return !(forward ? list.Eof() : list.Bof());
  }
  if (left) keys.removeAt(forward ? at-- : at);
  at += forward ? 1 : -1;
  const auto isThere = [&] { return at >= 0 && at < keys.size(); };
  const auto show = [&] { return list.Locate({ KeyColumn() }, { keys[at] }); };
  const bool others = isThere() && !show();
  if (others) {  // Have left the list, too: his other application, or thousands after a bulk command.
    const QStringList now = ListedIdents(list);
    const QSet<QString> listed(now.begin(), now.end());
    const auto isListed = [&](const QString& key) { return listed.contains(key); };
    at = std::count_if(keys.begin(), keys.begin() + at, isListed) - (forward ? 0 : 1);
    keys.removeIf([&](const QString& key) { return !isListed(key); });
    if (isThere()) show();
  }
  if (!isThere()) return false;
  CurrentWay.At = keys[at];
  CurrentWay.Left.clear();
  GoBack();
  // The paper names them, too, and the next value would go to the wrong one.
  if (others) ShowMsg("Následující záznam mezitím vypadl ze seznamu. Zkontrolujte, kdo je zobrazen.");
  return true;
}

bool StepInList(bool forward) {
  const bool stepped = Step(forward);
  if (!stepped) Beep();
  return stepped;
}
