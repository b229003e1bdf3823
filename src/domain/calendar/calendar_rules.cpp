/*
 * Checks calendar events before they are stored, deletes them with their filters, and lets the
 * user compose such a filter. A filter is a row of HARFY that holds an SQL condition on STUD and
 * the key of a saved filter, so the row and the saved filter are written and removed together.
 * Composing works on the global filter state, which EditEventFilter backs up first and restores at
 * the end. DeleteEvent opens no transaction itself, while storing or removing a single filter
 * does.
 */
#include "domain/calendar/calendar_rules.h"

#include <QScopedValueRollback>

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/filters/filter_dialog.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_saving.h"
#include "domain/filters/filter_slots.h"
#include "shell/message_window.h"

const std::vector<EventKind>& EventKinds() {
  // The calendar window uses a position in this list as the index in its combo box, so both must
  // keep the same order.
  static const std::vector<EventKind> kinds{
    { "AKADSEM", "Semestr" },
    { "VYUKA", "Výuka" },
    { "POPLATKY", "Období poplatků" },
    { "TZAPIS", "Termín zápisu" },
    { "TNZAPIS", "Náhradní termín zápisu" },
    { "WPREDMST", "Zápis předmětů na webu" },
    { "WPREDMSTPR", "Přednostní zápis předmětů na webu" },
    { "WROZVST", "Zápis do rozvrhu na webu" },
    { "WZKOUSUC", "Zapisování výsledků zkoušek" },
    { "WPRIJRIZ", "Přijímací řízení" },
    { "WPRIJSTAZ", "Přihlášky stážistů" },
    { "WPROMBLOK", "Blokace termínů promocí" },
  };
  return kinds;
}

QString EventName(const QString& code) {
  const auto kind = std::ranges::find(EventKinds(), code, &EventKind::Code);
  return kind == EventKinds().end() ? code : kind->Name;
}

QString FindEventConflict(Dataset& event) {
  if (event["OD"].AsDate() >= event["DO"].AsDate()) return "Událost musí začínat dříve, než končí.";
  if (event["ENUM"].Text() != "AKADSEM") return {};
  // Fees, states and lengths of study begin with it: a day of the year before would go into all of them.
  const int year = event["SKR"].AsInt();
  // Both ends are allowed: a semester of SKR 2023 may begin from 1 July 2023 to 30 September 2024.
  if (const QDate begin = event["OD"].AsDay(); begin < QDate(year, 7, 1) || begin > QDate(year + 1, 9, 30))
    return "Semestr akad. roku " + FormatAcademicYear(event["SKR"].Text(), 4) + " nemůže začínat " + DateToText(begin) +
           ".";
  // The event's own row is left out by its HARID, or else saving an existing semester again would
  // collide with itself. A new event comes with HARID 0.
  const QVariant others = Value(
      "select count(*) from HAR where ENUM = 'AKADSEM' and FAK = :FAK and SKR = :SKR and SEM = :SEM and HARID <> :ID",
      { { "FAK", event["FAK"].Value() },
        { "SKR", event["SKR"].Value() },
        { "SEM", event["SEM"].Value() },
        { "ID", event["HARID"].AsInt() } });
  return others.toInt() == 0 ? ""
                             : "Tento semestr už v harmonogramu je. Událost AKADSEM smí mít každý semestr jen jednu.";
}

void DeleteEvent(int event) {
  // HARFY is what leads to the saved filters, so their keys are read before its rows are deleted.
  for (Dataset& filter : Rows("select FILTRID from HARFY where HARID = :ID", { { "ID", event } }))
    RemoveFilter(filter["FILTRID"].AsInt());
  Change("delete from HARFY where HARID = :ID", { { "ID", event } });
  Change("delete from HAR where HARID = :ID", { { "ID", event } });
}

void DeleteEventFilter(int event, int filter) {
  DbTransaction together;
  // The count of deleted rows is the check for a colleague's change: an edited filter is stored
  // under a new key, so the old one then matches nothing. Nvl lets 0 match a row without a saved
  // filter.
  if (Change("delete from HARFY where HARID = :ID and Nvl(FILTRID, 0) = :FILTER",
             { { "ID", event }, { "FILTER", filter } }) == 0)
    throw Error("Filtr události mezitím změnil nebo odebral jiný uživatel.");
  RemoveFilter(filter);
  together.Commit();
}

// Works on the filter of studies in force, which the caller has put aside.
static bool ComposeAndStore(int event, int filter) {
  // Switching off every item gives a new filter a blank start; a saved one is then loaded over it.
  for (TPolozka_Row& item : CurrentFilterHolder.GetValue(tbSTUD).Polozky) item.aktivni = false;
  if (filter != 0) LoadSavedFilter(filter, tbSTUD);
  RefreshAllFilterStates();
  // Taken after loading and before the dialog opens, so that the comparison below shows what the
  // user changed.
  const QString before = CurrentFilterHolder.GetSQLWhere(tbSTUD);
  FilterTable = tbSTUD;
  FilterDialog().DocasneVypniKontroluPrav();  // an event holds for more studies than those its author may see
  OpenFilterDialogFixedTable();
  const QString condition = CurrentFilterHolder.GetSQLWhere(tbSTUD);
  // An unchanged existing filter ends here without a question. For a new one, an unchanged
  // condition is stored if the user confirms that the event holds for all studies.
  if (condition == before &&
      (filter != 0 || !AskYesNo("Filtr nemá žádnou podmínku. Má událost platit pro všechna studia", true)))
    return false;

  const QString caption = CurrentFilterHolder.GetFilterCaption(tbSTUD);
  DbTransaction together;
  // The old filter is replaced, not updated. One transaction spans both steps, because an event
  // left without a row in HARFY would hold for all studies.
  if (filter != 0) DeleteEventFilter(event, filter);
  const int key = WriteFilter({ .Name = "Filtr harmonogramu",
                                .Note = "Filtr harmonogramu",
                                .Description = caption,
                                .Table = tbSTUD,
                                .Kind = "H" });
  // The condition is kept as text too, since the queries on open terms run it directly; FILTRID
  // leads to the form that the dialog can load.
  Change("insert into HARFY (HARID, TABULKA, FILTR, FILTRID) values (:ID, 'STUD', :FILTR, :FILTRID)",
         { { "ID", event }, { "FILTR", condition }, { "FILTRID", key } }, "Nepodařilo se uložit filtr události");
  together.Commit();
  return true;
}

bool EditEventFilter(int event, int filter) {
  const QScopedValueRollback table(FilterTable);
  BackupFiltersAndSorts();
  // The guard also restores after an exception. It runs before FilterTable gets its old value
  // back, as locals are destroyed in reverse order.
  const auto putBack = qScopeGuard(RestoreFiltersAndSorts);
  return ComposeAndStore(event, filter);
}
