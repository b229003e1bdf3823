/*
 * Asks the database whether a record of the current agenda table is still stored and still passes
 * the role's filter, and puts that question in front of the commands of a window. SeenRecords
 * builds the query that the look-ups for one key and for a list of keys complete. KeepCommands
 * swaps the click handlers for wrappers. KeepCommandsInReach lets them ask about role, faculties
 * and record, and KeepRowAsShown lets them compare the row with what was shown.
 */
#include "shell/role_reach.h"

#include <QScopedValueRollback>

#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "platform/house.h"
#include "platform/ui/forms.h"
#include "shell/faculty_parameters.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/saved_field_values.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

static QString Key() { return CurrentAgendaTable == tbSTUD ? "SIDENT" : "UIDENT"; }

// Empty: the role sees all. An appeal that was returned to its faculty has left the list of every role.
static QString SeenRecords(const QString& column) {
  const bool appeals = CurrentAgendaTable == tbODVONUCHA;
  if (CurrentAgendaTable != tbSTUD && CurrentAgendaTable != tbNUCHA && !appeals) return {};
  const QString& seen = CurrentRights.UFiltr[CurrentAgendaTable];
  if (seen.isEmpty() && !appeals) return {};
  // The text ends with the bare key column, so the caller has to append the comparison: " = :KEY"
  // or " in (...)". The brackets keep an "or" inside the filter from bypassing that key condition.
  return QString("select %1 from %2 where (%3) and ")
             .arg(column, TableNames[CurrentAgendaTable], seen.isEmpty() ? "1 = 1" : PrepareSql(seen)) +
         Key();
}

bool IsInReachOfRole(const QVariant& key) {
  const QString records = SeenRecords("count(*)");
  // Without a filter the answer is true with no query at all, so true does not prove that the
  // record exists.
  return records.isEmpty() || Value(records + " = :KEY", { { "KEY", key } }).toInt() > 0;
}

// The appeals program also lists applications of the archive.
static bool IsStored(const QVariant& key) {
  const auto in = [&key](const QString& table) {
    const QString sql = QString("select count(*) from %1 where %2IDENT = :KEY").arg(table, QChar(AgendaLetter()));
    return Value(sql, { { "KEY", key } }).toInt() > 0;
  };
  return WorksOnStudies() ? in("STUDIUM") : in("PRIHLASKA") || in("AUCHA");
}

QString WhyLeftOut(const QVariant& key) {
  if (IsInReachOfRole(key)) return {};
  return IsStored(key) ? OutOfReach : RowIsGone().Text;
}

QString WhyOutOfReach(const QVariant& key) {
  // For a role without a filter `seen` is true unasked. Only a filtered hit proves that the record
  // is stored; otherwise IsStored must still look.
  const bool seesAll = SeenRecords(Key()).isEmpty(), seen = IsInReachOfRole(key);
  if (seen && !seesAll) return {};  // then it is stored, too
  if (!IsStored(key)) return (WorksOnStudies() ? "Studium" : "Přihlášku") + QString(" mezitím smazal jiný uživatel.");
  return seen ? QString() : (WorksOnStudies() ? "Studium " : "Přihláška ") + OutOfReach + '.';
}

QString KeysInReachOfRole(const QString& keys) {
  const QString records = SeenRecords(Key());
  if (records.isEmpty()) return keys;
  QStringList seen;
  // The keys enter the SQL as they stand, and those found come back in the order of the query, not
  // of the list.
  for (Dataset& record : Rows(records + " in (" + keys + ")")) seen << record[Key()].Text();
  return seen.join(',');
}

bool IsChanged(Dataset& shown, Dataset& stored) {
  return std::ranges::any_of(stored.Fields(), [&](const auto& column) {
    const Field* field = shown.FindField(column->Name);
    return field && field->Text() != column->Text();
  });
}

bool IsOff(const TComponent* pressed) {
  const auto* item = dynamic_cast<const TMenuItem*>(pressed);
  const auto* control = dynamic_cast<const TControl*>(pressed);
  return (item && !(item->Enabled() && item->Visible())) || (control && !(control->Enabled() && control->Visible()));
}

static bool IsOffSinceChanged(const TComponent* pressed) {
  // The state is taken before the record is read again: only a command that this reading switches
  // off is refused, not one that was off already.
  const bool before = IsOff(pressed);
  FollowColleagues();
  if (before || !IsOff(pressed)) return false;
  return ShowMsg("Příkaz nelze provést, záznam mezitím změnil jiný uživatel.");
}

// A program may stay open for days. It would call students and prepare them for the former year, and offer the former
// semester to whole lists that are enrolled in subjects.
bool FollowFaculties() {
  return FollowFacultyParams() ||
         !ShowMsg("Fakulta mezitím přešla na jiný akademický rok nebo semestr. Ukončete program a spusťte ho znovu.");
}

// Whoever has left the office, or works for another faculty now, may have the program open still. It is only looked
// after now and then.
static bool HasLostRole() {
  static QDateTime given;
  constexpr int kSeconds = 15 * 60;
  // A confirmed role holds for 900 seconds: after a look at 8:00:00, a command at 8:15:00 passes
  // unasked and one at 8:15:01 asks again. The absolute value also ends the wait when the clock
  // was set back far. A lost role never sets `given`, so the next command asks again.
  if (RoleRowId == 0 || (given.isValid() && std::abs(given.secsTo(Clock())) <= kSeconds)) return false;
  if (Value("select count(*) from XX where IDXX = :ID", { { "ID", RoleRowId } }).toInt() == 0)
    return ShowMsg("Vaše role byla mezitím odebrána. Ukončete program a spusťte ho znovu.");
  given = Clock();
  return false;
}

static bool CurrentIsInReach(const TComponent* pressed) {
  // During an edit nothing is looked up, as reading the list or record again would disturb what is
  // being typed.
  if (!HostMainWindow || HostMainWindow->Editing()) return true;
  if (HasLostRole() || !FollowFaculties()) return false;
  MainWindow& window = *HostMainWindow;
  const qlonglong key = window.CurrentKey().toLongLong();
  if (key <= 0) return true;
  const QString why = WhyOutOfReach(key);
  if (why.isEmpty()) return !FollowColleagues || !IsOffSinceChanged(pressed);
  window.RefreshList();
  ShowMsg(why);
  return false;
}

// Every command of the window is given to `around`, which calls it or does not.
static void KeepCommands(TForm& window, const std::function<void(const Event& command, TComponent* pressed)>& around) {
  // Found by component name: a command that must work even when the current record is gone has to
  // be listed here, and renamed here with its component.
  static const QStringList withoutRecord = { "MKonec",       "btnKonec",  "MRole",    "MZamek",    "MObnova",
                                             "TObnova",      "MFil3",     "TFil3",    "Bprior",    "Bnext",
                                             "MRychlyFiltr", "MAbout",    "TPodpora", "MNotysek",  "SpeedButton1",
                                             "MOkna",        "TOkna",     "Mbarvy",   "mniZvtit1", "mniZmenit1",
                                             "MLupaVic",     "MLupaMene", "mWorkDir", "BZmiz" };
  const auto keep = [&around](Event& command) {
    // The wrapper holds a copy of the handler set at this moment; one assigned later replaces the
    // wrapper and runs unchecked. Wrapping twice nests, and the later wrapper asks first. Empty
    // handlers stay empty.
    if (command) command = [command, around](TComponent* sender) { around(command, sender); };
  };
  for (TComponent* component : window.Components) {
    if (withoutRecord.contains(component->Name)) continue;
    // An item with a submenu is passed over; its subitems are the commands.
    if (auto* item = dynamic_cast<TMenuItem*>(component); item && item->Items().empty()) keep(item->OnClick);
    auto* control = dynamic_cast<TControl*>(component);
    if (!control) continue;
    if (dynamic_cast<TButton*>(control) || dynamic_cast<TSpeedButton*>(control)) keep(control->OnClick);
    keep(control->OnDblClick);
  }
}

void KeepCommandsInReach(TForm& window, const std::function<bool()>& edits) {
  KeepCommands(window, [edits](const Event& command, TComponent* pressed) {
    bool allowed = edits && edits();
    // If the check throws, `allowed` stays false and the command is not done.
    if (!allowed) Attempt([&] { allowed = CurrentIsInReach(pressed); });
    if (allowed) command(pressed);
  });
}

void KeepRowAsShown(TForm& window, Dataset& rows, const std::function<void()>& readAgain) {
  const auto values = [&rows] { return rows.Active() && !rows.Empty() ? SaveFieldValues(rows).Values : QStringList(); };
  // The flag is shared by all wrapped commands of the window, and the rollback clears it even when
  // a command throws.
  KeepCommands(window, [values, readAgain, busy = std::make_shared<bool>()](const Event& command, TComponent* pressed) {
    if (*busy) return command(pressed);  // chosen from the menu of a command that has looked
    const QScopedValueRollback now(*busy, true);
    if (const QStringList shown = values(); !shown.isEmpty()) {
      readAgain();
      // A row that has vanished differs too, since the values are then empty or those of another
      // row. With no row shown at first, nothing is compared and the command runs.
      if (values() != shown) return void(ShowMsg("Záznam se mezitím změnil. Zkontrolujte ho a příkaz zopakujte."));
    }
    command(pressed);
  });
}
