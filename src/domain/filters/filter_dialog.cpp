/*
 * Drives the window in which a filter and a sort are edited directly in CurrentFilterHolder and
 * CurrentSortHolder, with backup copies to return to. Open takes the backups and ShowTable fills
 * both pages. Each change then passes through MarkFilterChanged, which sets DialogChanged and lets
 * ShowButtons switch the buttons. Applying renews the backups, and reverting copies them back.
 * Statement builds the SQL both for counting and for display, and earlier filters are reached
 * through a list of their keys.
 */
#include "domain/filters/filter_dialog.h"
#include "common/program_kind.h"
#include "domain/filters/agenda_fee_types.h"

#include <QElapsedTimer>

#include "common/feature_switches.h"
#include "common/online_help.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_saving.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/saved_filter_tree.h"
#include "domain/filters/title_sorting.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/pictures.h"
#include "shell/icon_message_windows.h"
#include "shell/rights.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

TFiltryNove::TFiltryNove() : TVanteroForm("FiltryNove", "Filtry a třídění") {
  Body({ Row({ Label("Ta&bulka:"), cmbVyberTabulek, Gap(12), bPocetUziv("&Počet odpovídajících záznamů"), lPocet,
               Spring, btnUzivatelskeUloz("U&Ložit filtr"), btnUzivatelske("&Uživatelské filtry") }),
         Fill(In(pcFiltr, { FilterPage(), SortPageBody() })),
         Buttons({ btnNapoveda, bHistPredchozi("Předchozí"), bHistDalsi("Další"), bVratZpatky("V&Rať zpátky"),
                   lZastupne("Zástupné hodnoty jsou povolené") },
                 { bNastavFiltryTrideni("N&Astav"), BKonec("&Zmiz") }) },
       1000, 640);
  cmbVyberTabulek.SetWidth(260);
  cmbVyberTabulek.SetDropDownCount(15);
  lPocet.SetMinWidth(70);
  lPocet.SetAlignment(Align::Right);
  btnNapoveda.SetWidth(36);
  btnNapoveda.SetSymbol(Symbol::Help);
  btnNapoveda.SetHint("Webová dokumentace k filtrům a třídění");
  bHistPredchozi.SetHint("Předešlý filtr z historie");
  bHistDalsi.SetHint("Další filtr z historie");
  bNastavFiltryTrideni.SetDefault(false);  // Enter belongs to the trees
  BKonec.ModalResult = mrOk;

  ON(cmbVyberTabulek, Click);
  ON(pcFiltr, Change);
  ON(bPocetUziv, Click);
  ON(lPocet, DblClick);
  ON(bNastavFiltryTrideni, Click);
  ON(bVratZpatky, Click);
  // Both radio buttons share one handler, which tells them apart by the sender.
  rbPreddefinovane.OnClick = rbPracovni.OnClick = DO(NastavPracDef);
  btnUzivatelskeUloz.OnClick = [this](TComponent*) { ManageSavedDefinitions(true); };
  btnUzivatelske.OnClick = [this](TComponent*) { ManageSavedDefinitions(false); };
  bHistPredchozi.OnClick = [this](TComponent*) { LoadHistory(1); };
  bHistDalsi.OnClick = [this](TComponent*) { LoadHistory(-1); };
  btnNapoveda.OnClick = [](TComponent*) { OpenOnlineHelp("372"); };
  OnShow = [this] { FocusFilterTree(); };
  // ShowButtons disables BKonec while changes are pending, so the window can't be closed until
  // they are put in force or taken back.
  OnCloseQuery = [this] { return BKonec.Enabled(); };
}

// ---- opening

void TFiltryNove::Open(tCo table) {
  pcFiltr.SetActivePage(tsFiltry);
  // Called directly so that the captions and buttons suit the filter page even if it was already
  // the active one.
  pcFiltrChange(nullptr);
  ResetFilterPage();
  ResetSortPage();
  DialogChanged = SuppressDialogEvents = false;
  lPocet.SetCaption("");
  lPocet.SetInk(clWindowText);
  lZastupne.SetVisible(PlaceholdersAllowed);
  // The backups must be taken before the user can edit anything, as bVratZpatkyClick restores
  // exactly these copies.
  KlonujFN(CurrentFilterHolder, DialogFilterBackup);
  KlonujTN(CurrentSortHolder, DialogSortBackup);
  FillChooser(table);
  ShowTable(table);
  OpenFilterHistory();
  ShowButtons();
}

void TFiltryNove::FiltryNove_New(tCo table) {
  // This guard stands before Open, so a single call of DocasneVypniKontroluPrav lasts for one
  // showing at most, even if Open throws.
  const auto withRights = qScopeGuard([&] { OmezitPrava = true; });
  Open(table);
  // The help document is swapped only for the time of the modal window and put back when it
  // closes.
  const auto restore = qScopeGuard([help = std::exchange(OnlineHelpDocument, "372")] { OnlineHelpDocument = help; });
  ShowModal();
}

void TFiltryNove::FillChooser(tCo table) {
  QStringList captions;
  // tables_ runs parallel to the captions: the chooser's index i stands for tables_[i]. Both must
  // be filled in the same loop, as tables that aren't shown are left out of both.
  tables_.clear();
  for (int each = 0; each < FilterableTables; ++each) {
    if (!ShownAgendaTables.count(each)) continue;
    tables_.push_back(tCo(each));
    captions << TableCaptions[size_t(each)];
  }
  cmbVyberTabulek.SetItems(captions);
  const auto place = std::find(tables_.begin(), tables_.end(), table);
  // A table that isn't offered leaves the chooser with nothing selected.
  cmbVyberTabulek.SetItemIndex(place == tables_.end() ? -1 : int(place - tables_.begin()));
}

void TFiltryNove::ShowTable(tCo table) {
  const Hourglass busy;
  // Set first, because the sort, the statement and the favourites all read DialogTable.
  DialogTable = table;
  FillFilterTree(table);
  LoadSelectedItems();
  ShowSort();
  ShowDialogStatement();
}

void TFiltryNove::ShowSort() {
  // Without this, NastavPracDef would take the setting of the radio button for a user's choice,
  // replace the stored sort with an empty one and mark the dialog as changed. The former value is
  // put back, not simply false, so that a caller that already suppresses events stays suppressed.
  const bool before = std::exchange(SuppressDialogEvents, true);
  const auto restore = qScopeGuard([&] { SuppressDialogEvents = before; });
  TRadioButton& kind = CurrentSortHolder.GetValue(DialogTable).Pracovni ? rbPracovni : rbPreddefinovane;
  // When the right button is already checked, the handler is called directly, so that the sort
  // tree is filled again for the new table.
  if (kind.Checked()) {
    NastavPracDef(&kind);
  } else {
    kind.SetChecked(true);
  }
  FillSortList();
}

void TFiltryNove::cmbVyberTabulekClick(TComponent*) {
  ForgetTyping();  // it can be chosen only while nothing else has changed
  const int index = cmbVyberTabulek.ItemIndex();
  // Choosing the same table again must not reload the trees.
  if (index < 0 || tables_[size_t(index)] == DialogTable) return;
  const tCo table = tables_[size_t(index)];
  // This only informs the user; the table is still opened below.
  if (table == tbZDRAVOMEZ && CurrentRights.akZdravOmez == 0) {
    ShowInformation(QString("Nemáte právo číst údaje z tabulky \"%1\", žádné údaje si touto cestou nevyfiltrujete.")
                        .arg(TableCaptions[size_t(table)]));
  }
  FilterTable = table;
  ShowTable(table);
  OpenFilterHistory();
}

void TFiltryNove::pcFiltrChange(TComponent*) {
  const bool filters = pcFiltr.ActivePage() == &tsFiltry;
  btnUzivatelske.SetCaption(filters ? "&Uživatelské filtry" : "&Uživatelské třídění");
  btnUzivatelskeUloz.SetCaption(filters ? "U&Ložit filtr" : "U&Ložit třídění");
  // On the sort page only a working sort can be saved, not a predefined one.
  btnUzivatelskeUloz.SetEnabled(filters || rbPracovni.Checked());
  bHistPredchozi.SetVisible(filters);
  bHistDalsi.SetVisible(filters);
  // Open calls this before the window is shown. The focus is then set by OnShow instead.
  if (!Visible()) return;
  if (filters) {
    FocusFilterTree();
  } else {
    FocusSortTree();
  }
}

void TFiltryNove::ShowButtons() {
  // The two states exclude each other: with pending changes only applying and reverting are
  // enabled, without them only closing and, if allowed, choosing another table.
  BKonec.SetEnabled(!DialogChanged);
  bVratZpatky.SetEnabled(DialogChanged);
  bNastavFiltryTrideni.SetEnabled(DialogChanged);
  cmbVyberTabulek.SetEnabled(!DialogChanged && TableChooserAllowed);
}

// ---- counting

QStringList TFiltryNove::Statement(bool useRights, bool countOnly) const {
  QStringList sql{ QString(countOnly ? "select count(*) from " : "select * from ") +
                   (DialogTable == tbUCIT ? "ZAM" : TableNames[size_t(DialogTable)]) };
  // The first condition gets "where" because only the select line stands in the list by then; the
  // later ones get "AND". So each optional condition below can be left out without the others
  // knowing.
  const auto add = [&](const QString& condition) { sql << (sql.size() == 1 ? "where " : "AND ") + condition; };
  if (OmezitPrava && useRights) {
    const QString own = GetTableOwnerCondition(DialogTable);
    if (!own.isEmpty()) add('(' + own + ')');
    if (DialogTable == tbPOPLATKY && !FeesOfRole().isEmpty()) add(FeesOfRole());
  }
  if (DialogTable == tbFISPRIJ && !WorksForWholeInstallation())
    add("FAKULTA = " + FormatSqlString(CurrentFaculty, true));
  if (DialogTable == tbPOPLATKY) add(R"(STAV <> "O" and )" + AgendaFeeTypes());
  // The filter's condition may span several lines. Only its first line needs the joining word; the
  // rest follow unchanged.
  const QStringList where = CurrentFilterHolder.GetSQLWhere(DialogTable).split('\n');
  add(where[0]);
  sql << where.mid(1);
  const QString order = CurrentSortHolder.GetSQLOrderBy(DialogTable);
  // The order has no effect on a count, so it is left out there.
  if (!countOnly && !order.isEmpty()) sql << "ORDER BY " + order;
  PrepareSql(sql, 0, 0, true);
  return sql;
}

int TFiltryNove::OpenFilteredQuery(bool useRights, bool countOnly) {
  const Hourglass busy;
  Query query;
  query.Sql = Statement(useRights, countOnly);
  if (IsDebugAccount()) SaveDebugSql(query, "filtry_velke", "txt");
  // For display the statement is only written into the memo and not run. The -1 returned here
  // doesn't mean a failure, unlike the one below.
  if (!countOnly) {
    mSQLFiltru.SetLines(query.Sql);
    return -1;
  }
  QElapsedTimer time;
  time.start();
  const int count = OpenQuery(query) ? query.Fields().at(0)->AsInt() : -1;
  // The duration in milliseconds is kept with the filter of this table, also when the query
  // failed.
  CurrentFilterHolder.GetValue(DialogTable).Trvani = int(time.elapsed());
  return count;
}

void TFiltryNove::ShowCount(bool useRights) {
  lPocet.SetCaption("-----");
  // Repainted at once, because the query below blocks the window and the dashes would not be seen
  // before the count replaces them.
  lPocet.Repaint();
  const int count = OpenFilteredQuery(useRights, true);
  lPocet.SetCaption(count < 0 ? "CHYBA" : QString::number(count));
}

void TFiltryNove::bPocetUzivClick(TComponent*) {
  lPocet.SetInk(clWindowText);
  ShowCount(true);
}

void TFiltryNove::lPocetDblClick(TComponent*) {  // red: without the user's rights
  // The colour itself holds the state. Each double click flips it and counts again, while the
  // count button sets it back to the normal colour.
  const bool red = lPocet.Ink() != clRed;
  lPocet.SetInk(red ? clRed : clWindowText);
  ShowCount(!red);
}

// ---- putting in force and back

static void WriteConditionHistory() {
  const auto call = [](const QString& routine, ParamList params) {
    // Errors are caught for each call, so one failed write is reported and the remaining
    // conditions are still written.
    try {
      MainSession().Call(routine, params);
    } catch (const Error& error) {
      ShowError(error.Text);
    }
  };
  for (const TPolozka_Row& item : CurrentFilterHolder.GetValue(DialogTable).Polozky) {
    if (!item.aktivni || item.typ == "F") continue;
    // A linked item belongs to the last table of its path: for "A.B" this is B.
    const QString table = item.Vazba.isEmpty() ? TableNames[size_t(DialogTable)] : item.Vazba.section('.', -1);
    const ParamList key{
      { "P_FOIDENT", CurrentUserId.toInt() }, { "P_TABULKA", table }, { "P_TYP", item.typ }, { "P_CISLO", item.cislo }
    };
    for (const TPodm_Row& condition : item.podminky) {
      ParamList params = key;
      for (const Param& value : ParamList{ { "P_IDENTIFIKATOR", condition.Identifikator },
                                           { "P_PROMENNA", condition.Promenna },
                                           { "P_RELACE", condition.Relace },
                                           { "P_HODNOTA1", condition.Hodnota1 },
                                           { "P_HODNOTA2", condition.Hodnota2 },
                                           { "P_TYPPODM", QString::number(condition.Typ) },
                                           { "P_PODMTEXT", condition.PodminkaText } })
        params.push_back(value);
      call("ZAPISPODMDOHIST", params);
    }
    // Called once for each item, after all its conditions have been written under the same key.
    call("VYCISTIPODMHIST", key);
  }
}

void TFiltryNove::bNastavFiltryTrideniClick(TComponent*) {
  TFiltryN_Row& filter = CurrentFilterHolder.GetValue(DialogTable);
  // Active templates stop everything before any state is changed, so the user can fill them in and
  // try again.
  if (std::any_of(filter.Polozky.begin(), filter.Polozky.end(),
                  [](const TPolozka_Row& item) { return item.aktivni && item.Sablona; })) {
    return ShowInformation("Nejdřív vyplňte (případně odstraňte) šablony (červené položky) z vybraných položek.");
  }
  // Only a count of exactly 0 asks for confirmation. A failed count gives -1 and doesn't hold up
  // the setting.
  if (!PlaceholdersAllowed && OpenFilteredQuery(true, true) == 0 &&
      !AskYesNo("Zvolenému filtru neodpovídá žádný záznam.\r\nOpravdu nastavit", true))
    return;
  const bool history = IsFeatureOn(Feature::FilterHistory);
  if (history) WriteConditionHistory();
  // The flags are set before the copying, so that the backups carry them too and a later return
  // doesn't lose them.
  filter.Zmeneno = CurrentSortHolder.GetValue(DialogTable).Zmeneno = true;
  KlonujFN(CurrentFilterHolder, DialogFilterBackup);
  KlonujTN(CurrentSortHolder, DialogSortBackup);
  DialogChanged = false;
  ForgetTyping();
  if (history && HasSelectedItems()) {
    OpenFilterHistory();
    // The list is ordered from the newest, so its last key is the oldest. With five or more
    // entries that key is passed to UlozFiltry, otherwise 0.
    int oldest = history_.size() > 4 ? history_.back() : 0;
    UlozFiltry({ .Name = "Historie",
                 .Note = "Historie",
                 .Description = CurrentFilterHolder.GetFilterCaption(DialogTable),
                 .Table = DialogTable,
                 .Kind = "X" },
               oldest);
    // Read again so that the list includes what was just saved and browsing starts from the newest
    // entry.
    OpenFilterHistory();
  }
  ShowButtons();
  RefreshFilterState();
  TemporarySortHolder.GetValue(DialogTable).Docasne = 0;
}

void TFiltryNove::bVratZpatkyClick(TComponent*) {
  KlonujFN(DialogFilterBackup, CurrentFilterHolder);
  KlonujTN(DialogSortBackup, CurrentSortHolder);
  DialogChanged = false;
  ForgetTyping();
  // The controls still show the discarded edits, so both trees and the statement are built again
  // from the restored holders.
  ShowTable(DialogTable);
  ShowButtons();
}

// ---- saved ones

bool TFiltryNove::LoadUzivFN(int filter) {
  try {
    LoadSavedFilter(filter, DialogTable);
  } catch (const Error& error) {
    // After a failure the trees are not rebuilt and the dialog isn't marked as changed.
    ShowError("Chyba při načítání uživatelského filtru: " + error.Text);
    return false;
  }
  // Filling the tree empties the list of chosen items, so they must be loaded after it.
  FillFilterTree(DialogTable);
  LoadSelectedItems();
  ShowDialogStatement();
  MarkFilterChanged();
  return true;
}

void TFiltryNove::LoadUzivTN(int sort) {
  LoadSavedSort(sort, DialogTable);
  // ShowSort suppresses the events, so the loaded sort isn't wiped by NastavPracDef. The change
  // must therefore be marked here.
  ShowSort();
  ShowDialogStatement();
  MarkFilterChanged();
}

void TFiltryNove::NastavPracDef(TComponent* sender) {
  const bool own = sender == &rbPracovni;
  ClearSortList();
  EnableWorkingSort(own);
  if (pcFiltr.ActivePage() == &tsTrideni) btnUzivatelskeUloz.SetEnabled(own);
  FillSortTree(DialogTable);
  // Up to here the controls are only adapted to the kind of sort. A real click goes on and
  // replaces the table's sort with an empty one of the chosen kind.
  if (SuppressDialogEvents) return;
  TTrideniN_Row none;
  none.Zmeneno = true;
  none.Pracovni = own;
  CurrentSortHolder.SetValue(DialogTable, none);
  MarkFilterChanged();
  ShowDialogStatement();
}

void TFiltryNove::ManageSavedDefinitions(bool save) {
  const bool sorts = pcFiltr.ActivePage() == &tsTrideni;
  // There must be something to save on the active page; opening the saved definitions without
  // saving needs nothing.
  if (save && !(sorts ? HasSortEntries() : HasSelectedItems())) {
    return ShowWarning(sorts ? "Nevyplněné třídění. Není co uložit." : "Nevyplněný filtr. Není co uložit.");
  }
  ShowSavedDefinitions(sorts, save);
  FillSortList();
}

// ---- the filters that were in force before

void TFiltryNove::OpenFilterHistory() {
  history_.clear();
  historyPlace_ = 0;
  Query filters;
  filters.SetSql(
      R"(
        select FILTRID
          from FILTRY
         where AKTUALNI = 'X' and FOIDENT = :ID and FIDXX = :ROLEROW and TABULKA = :TABLE
         order by XDT desc, FILTRID desc)");
  filters.Params = { { "ID", CurrentUserId.toInt() },
                     { "ROLEROW", RoleRowId },
                     { "TABLE", TableNames[size_t(DialogTable)] } };
  if (OpenQuery(filters)) {
    for (; !filters.Eof(); filters.Next()) history_.push_back(filters["FILTRID"].AsInt());
  }
  // Browsing starts at place 0, the newest filter, so an older one exists only from two entries up
  // and a newer one never does.
  bHistPredchozi.SetEnabled(history_.size() > 1);
  bHistDalsi.SetEnabled(false);
}

void TFiltryNove::LoadHistory(int step) {  // 1 = an older one
  // A step of -1 wraps round in size_t: from place 2 it gives 1, but from 0 the largest value,
  // which the next check rejects together with places past the end.
  const size_t place = historyPlace_ + size_t(step);
  if (place >= history_.size()) return;
  historyPlace_ = place;
  bHistPredchozi.SetEnabled(place + 1 < history_.size());
  bHistDalsi.SetEnabled(place > 0);
  LoadUzivFN(history_[place]);
}

// ---- for the pages

TFiltryNove& FilterDialog() {
  if (!FiltryNove) FiltryNove = new TFiltryNove;
  return *FiltryNove;
}

void MarkFilterChanged() {
  DialogChanged = true;
  // The window may not have been made yet; then only the flag is set.
  if (FiltryNove) FiltryNove->ShowButtons();
}

void ShowDialogStatement() {
  if (FiltryNove) FiltryNove->OpenFilteredQuery(true, false);
}

void PutDialogItem(const TPolozka_Row& item) {
  PutFilterItem(DialogTable, item);
  ShowDialogStatement();
}

// The window is prepared through Open, without the modal loop of FiltryNove_New.
static const Picture picture("FiltryNove", [](const QString&) {
  LoadCurrentFilters();
  FilterDialog().Open(tbSTUD);
  return &FilterDialog();
});
