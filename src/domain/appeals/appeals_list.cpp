/*
 * Shows the appeals selected by the user's filter in a grid and runs the commands on them: detail,
 * search by number, checking, cancellation, transfer, dispatch, labels and PDF. ShowAppealsList
 * may first send the user back to narrow the filter; otherwise it counts the appeals, fills the
 * window and shows it. OpenList builds the query, and Refresh wraps it to keep the user's place
 * and renew the counters. Commands that change data end with Refresh, so the grid follows the
 * database. The buttons depend on the user's level, on the reach of the user's work and on the
 * current row.
 */
#include "domain/appeals/appeals_list.h"

#include "common/forms/grid_columns_and_drawing.h"
#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/agenda/agenda_bar.h"
#include "domain/appeals/appeal_processing_window.h"
#include "domain/appeals/appeal_return.h"
#include "domain/appeals/appeal_transfer.h"
#include "domain/appeals/bulk_appeals.h"
#include "domain/appeals/decision_printing.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/bulk/bulk_download.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/bulk_dispatch_one_document.h"
#include "domain/documents/dispatch/bulk_dispatch_one_person.h"
#include "domain/documents/dispatch/dispatch_conditions.h"
#include "domain/documents/dispatch/dispatch_ways.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/filters/filtered_list.h"
#include "domain/letters/prints/labels.h"
#include "domain/letters/prints/print_reports_window.h"
#include "domain/reports/report_chooser.h"
#include "domain/rules/dead_people.h"
#include "platform/ui/hourglass.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/program_pictures.h"
#include "shell/records_service_use.h"
#include "shell/rights.h"
#include "shell/role_reach.h"
#include "shell/session_state.h"

// Appeals returned to the faculty are left out, and a null mark counts as not returned. The grid,
// the labels and the count before opening share this condition, so change it here for the three
// together.
static QString Listed() { return "nvl(UPVRACENONAFAK, 'X') <> 'A'" + AndListConditions(tbPREZKUMY); }

namespace {

struct TDlgCisloJednaci : TVanteroForm {
  UI(TLabel, LCislo)
  UI(TEdit, eCislo)
  UI(TButton, BVyhledej, BNavrat)
  TDlgCisloJednaci() : TVanteroForm("DlgCisloJednaci", "Číslo jednací") {
    Body({ Lines({ { LCislo("Číslo jednací"), eCislo } }), Buttons({}, { BVyhledej("&Vyhledej"), BNavrat("&Návrat") }) },
         420);
    BVyhledej.ModalResult = mrOk;
    BNavrat.ModalResult = mrCancel;
  }
};

struct TFPrezkum : TVanteroForm {
  UI(TOraQuery, QPrez)
  DataSource SPrez{ &QPrez };
  UI(TDBGrid, GPrez)
  FilterLines Filter{ { { tbPREZKUMY } } };
  UI(TLabel, LPribylo, LStav)
  UI(TShape, shVicFak, shVicVQ, shVysledekN, shBezData, shVyrazeno, shDoplnovaci)
  UI(TButton, BDetail, BNajdi, BHromadne, BExportPDF, BStitky, BPodatelna, BTisk, BPrenos, BStorno, BVypraveni,
     BStazeni, BZmiz)
  UI(TPopupMenu, pmZkontrolovano)
  UI(TMenuItem, mniZkontrolovano, mniNezkontrolovano)

  explicit TFPrezkum(const AppealsListHost& host);
  bool OpenList(int saved = 0);  // false = the failure has been shown, as for the next
  bool Refresh(bool saved = false);

 private:
  void Arrange();
  void ConnectCommands();
  void AddColumns();
  void Calculate();
  void PaintCell(Field& field, CellStyle& style);
  void ShowCounters();
  void UpdateButtons();
  // Gives an empty text when the query is closed or has no row, so callers can test the result
  // instead of the state of the query.
  QString Shown(const char* column) { return QPrez.Active() && !QPrez.Empty() ? QPrez[column].Text() : QString(); }

  void OpenAppealOf(const QString& application, bool edit);
  void FindByNumber();
  void SetChecked(const QString& checked);
  void Transfer();
  void Cancel();
  void Dispatch();
  void PrintLabels();

  const AppealsListHost host_;
  QString number_;  // searched last
};

}  // namespace

// ---- the window

TFPrezkum::TFPrezkum(const AppealsListHost& host) : TVanteroForm("FPrezkum", "Odvolání"), host_(host) {
  Arrange();
  AddColumns();
  ConnectCommands();
  // The grid does not edit. Changes go to the database by separate statements or windows, and the
  // list is read again afterwards.
  QPrez.ReadOnly = true;
  GPrez.SetDataSource(&SPrez);
  GPrez.SetRowSelect(true);
  GPrez.PopupMenu = &pmZkontrolovano;
  GPrez.OnCellStyle = [this](Field& field, CellStyle& style) { PaintCell(field, style); };
  // A call without a field concerns the row as a whole, and the buttons depend on the row; a
  // report about a single field is ignored.
  SPrez.OnDataChange = [this](Field* changed) {
    if (!changed) UpdateButtons();
  };
  SizeAsMainWindow();
}

void TFPrezkum::Arrange() {
  SetLegend({ { shVicFak, Color::Rgb(0, 206, 0), "Má víc odvolání na fakultě" },
              { shVicVQ, Color::Rgb(239, 148, 148), "Má víc odvolání na univerzitě" },
              { shVysledekN, Color::Rgb(148, 148, 73), "Výsledek odvolání = N" },
              { shBezData, clRed, "Nevyplněno datum výsledku odvolání" },
              { shVyrazeno, Color::Rgb(154, 154, 154), "Vyřazeno" },
              { shDoplnovaci, clSkyBlue, "Přijat v doplňovacím řízení" } });
  Body({ Filter.Layout(), Fill(GPrez), Legend({ shVicFak, shVicVQ, shVysledekN, shBezData, shVyrazeno, shDoplnovaci }),
         Flow({ BNajdi("&Najdi č.j."), BHromadne("&Hromadné"), BPrenos("Přen&os"), BVypraveni("&Vypravení"),
                BTisk("Tis&k náhledů"), BExportPDF("&Exp. do PDF"), BStazeni("St&ažení PDF"), BStitky("Š&títky"),
                BPodatelna("&Podatelna"), LPribylo, LStav }),
         Buttons({ BStorno("&Storno") }, { BDetail("&Detail"), BZmiz("&Zmiz") }) });
  BPrenos.SetHint("Přenos nových odvolání");
  BVypraveni.SetHint("Hromadné vypravení písemností \"Rozhodnutí o přijetí - odvolání rektor (ROZHOD)\"");
  BStazeni.SetHint("ROZHOD");
  pmZkontrolovano.Add(mniZkontrolovano("Zkontrolováno"));
  pmZkontrolovano.Add(mniNezkontrolovano("Nezkontrolováno"));
}

void TFPrezkum::AddColumns() {
  QPrez.AddCalculated("CFAK", DataType::Text, 60);
  QPrez.AddCalculated("CSTAVDORUCROZHOD", DataType::Text, 12);
  // Both values are derived from columns of the row, so UFAK and DORUCENO_ROZHOD have to stay in
  // the select of OpenList.
  QPrez.CalcFields = [this] {
    QPrez["CFAK"].Set(GetCodeName("FAK", QPrez["UFAK"].Text()));
    QPrez["CSTAVDORUCROZHOD"].Set(QPrez["DORUCENO_ROZHOD"].AsFlag() ? "Doručeno" : "Nedoručeno");
  };
  const std::tuple<const char*, const char*, int, Align> columns[] = {
    { "JMENO", "Jméno", 190, Align::Left },
    { "CFAK", "Fakulta", 90, Align::Left },
    { "USTUPR", "Stud. prog.", 86, Align::Left },
    { "UOBOR", "Obor", 86, Align::Left },
    { "UPSKR", "Rok", 44, Align::Center },
    { "UPCJ", "Čís. jednací", 170, Align::Left },
    { "UPZKONTROLOVANO", "Zk.ref.", 44, Align::Center },
    { "UPZKONTROLOVANO2", "Zk.br.", 44, Align::Center },
    { "DORUCENO_ROZHOD", "Doručeno", 44, Align::Center },
    { "DATUMDORUC_ROZHOD", "Dne", 130, Align::Left },
    { "UVPRPREZKUM", "Výsl.odvolání", 44, Align::Center },
  };
  for (const auto& [field, title, width, align] : columns) GPrez.AddColumn(field, title, width, align);
  const std::pair<const char*, const char*> hidden[] = { { "SUMODVOLANICELKEM", "Poč. odv." },
                                                         { "UVPRDOPLNOVACI", "Rozh." },
                                                         { "SUMODVOLANINAVQ", "Poč. odv. na VQ" },
                                                         { "CSTAVDORUCROZHOD", "Stav doručení" },
                                                         { "UPVRACENONAFAK", "Vrác. na FAK" } };
  for (const auto& [field, title] : hidden) GPrez.AddColumn(field, title).SetVisible(false);
}

// Texts of the grid stay as they are; "N" in a mark says nothing.
void TFPrezkum::PaintCell(Field& field, CellStyle& style) {
  const QString& name = field.Name;
  if ((name == "UPZKONTROLOVANO" || name == "UPZKONTROLOVANO2") && field.Text() == "N") style.Text = QString();
  const TShape* mark = nullptr;
  if (name == "JMENO") {
    // The first match decides the colour. A discarded appeal without a decision date gets the
    // colour of shVyrazeno, not the red of shBezData, and the result "N" shows only once the date
    // is filled.
    if (QPrez["UPVYRAZEN"].AsFlag())
      mark = &shVyrazeno;
    else if (QPrez["UPDVYSLEDEK"].IsNull())
      mark = &shBezData;
    else if (QPrez["UPVYSLEDEK"].Text() == "N")
      mark = &shVysledekN;
  } else if (name == "CFAK") {
    // The count in SUMODVOLANICELKEM goes first: with 2 in both columns the cell gets the colour
    // of shVicFak. A count of 1 is the appeal itself and gives no colour.
    if (QPrez["SUMODVOLANICELKEM"].AsInt() > 1)
      mark = &shVicFak;
    else if (QPrez["SUMODVOLANINAVQ"].AsInt() > 1)
      mark = &shVicVQ;
  } else if (name == "UPSKR" && QPrez["UVPRDOPLNOVACI"].AsFlag()) {
    mark = &shDoplnovaci;
  }
  // The colour comes from the legend's own shape, so the cells and the legend cannot drift apart.
  if (mark) DrawColoredCell(field, style, mark->Ground());
}

// The text of the query is built anew at each opening, because the filter may have changed. saved
// is the UPID of a record that is to be listed even if the filter leaves it out; 0 stands for
// none.
bool TFPrezkum::OpenList(int saved) {
  const Hourglass wait;
  Filter.Show();
  QPrez.Close();
  QPrez.SetSql(R"(
    select UPID, UPUIDENT, JMENO, UPRIJMENI, UJMENO, UPSKR, UPCJ, UVPRPREZKUM, UPDVYSLEDEK, UPVYSLEDEK, UPVYRAZEN, UFAK,
           USTUPR, UOBOR, UPZKONTROLOVANO, UPZKONTROLOVANO2, SUMODVOLANICELKEM, UVPRDOPLNOVACI, SUMODVOLANINAVQ,
           DATUMDORUC_ROZHOD, DORUCENO_ROZHOD, USPIS, UPVRACENONAFAK, UIDENT
      from PREZKUMY
     where )" + OrSaved(Listed(), "UPID", saved) +
               OrderOfList(tbPREZKUMY, "JMENO, UPID"));
  const bool open = ExecQuery(QPrez, { .Caption = "Odvolání" });
  // Needed after a failure too: the query is then closed, and the buttons that work on rows have
  // to go grey.
  UpdateButtons();
  return open;
}

// The key of the current row is taken before the query closes, and the place is restored after it
// opens. With saved set, that row also stays in the list when an edit has moved it out of the
// filter. After a failed opening neither the place nor the counters are touched.
bool TFPrezkum::Refresh(bool saved) {
  KeptPlace place(QPrez, "UPID");
  if (!OpenList(saved ? place.Key() : 0)) return false;
  place.Return();
  ShowCounters();
  return true;
}

void TFPrezkum::ShowCounters() {
  // Current is filled by NoteChange together with Start, so testing Current is enough before Start
  // is read.
  if (!WorksForWholeInstallation() || !TransferredAppeals.Current) return;
  const AppealCounts now = *TransferredAppeals.Current;
  // With 40 appeals at the start and 43 now, of which 5 are undecided, the labels show 3 added, 43
  // in total, 38 settled and 5 unsettled.
  LPribylo.SetText("Od spuštění přibylo: " + QString::number(now.All - TransferredAppeals.Start->All));
  LStav.SetText(QString("Stav => celkem: %1; vyřízeno: %2; nevyřízeno: %3;")
                    .arg(now.All)
                    .arg(now.All - now.Undecided)
                    .arg(now.Undecided));
}

// Runs on row changes and after each opening, also with a closed or empty query, for which row is
// false. Work on the whole list needs a user for the whole installation, while the PDF download
// needs just a row. Level 1 hides the cancellation, level 2 hides the labels and the Podatelna
// button, and the marks in the popup menu need level 3.
void TFPrezkum::UpdateButtons() {
  const int level = CurrentRights.akUchPrezk;
  const bool all = WorksForWholeInstallation(), row = QPrez.Active() && !QPrez.Empty();
  BPrenos.SetEnabled(all);
  SetEnabled({ BHromadne, BExportPDF, BVypraveni, BStitky, BPodatelna, BTisk }, all && row);
  BStazeni.SetEnabled(row);
  SetVisible({ LPribylo, LStav }, all);
  SetVisible({ BStitky, BPodatelna }, level != 2);
  BStorno.SetVisible(level != 1);
  BStorno.SetEnabled(row && !IsApplicantFileElsewhere(Shown("USPIS")));
  BDetail.SetEnabled(row);
  SetEnabled({ mniZkontrolovano, mniNezkontrolovano }, row && level == 3);
}

// ---- one appeal

void TFPrezkum::OpenAppealOf(const QString& application, bool edit) {
  // This also catches a search by number that has found nothing, since FindByNumber passes on the
  // empty text.
  if (application.isEmpty()) return void(ShowMsg("Není vybrán žádný uchazeč"));
  // The application may come from the search instead of the current row, and the appeal window
  // receives the list itself, so the list is moved to it first.
  QPrez.Locate({ "UPUIDENT" }, { application });
  ShowAppealWindow({ .Application = application, .List = &QPrez, .Edit = edit });
  // The edit may have moved the appeal out of the filter; true keeps it listed, so the user does
  // not lose sight of it.
  Refresh(true);
}

void TFPrezkum::FindByNumber() {
  TDlgCisloJednaci dialog;
  dialog.eCislo.SetText(number_);
  if (dialog.ShowModal() != mrOk || dialog.eCislo.Text().trimmed().isEmpty()) return;
  // Kept for the next search, where the dialog offers it again. A cancelled or blank entry leaves
  // the former number in place.
  number_ = dialog.eCislo.Text().trimmed();
  // The user's rights filter limits the search, but the filter of the list does not, so an appeal
  // outside the current list can be found.
  const QString& rights = CurrentRights.UFiltr[tbPREZKUMY];
  const QString own = rights.isEmpty() ? rights : " and " + PrepareSql(rights);
  // A part of the number is enough and case does not matter: "ab12" finds "X-AB12/3". As instr
  // knows no wildcards, a percent sign is searched for literally. When several appeals match, the
  // one with the highest UPID is taken.
  QueryRows found =
      Rows("select UPID, UPUIDENT from PREZKUMY where instr(upper(UPCJ), upper(:CJ)) > 0" + own + " order by UPID desc",
           { { "CJ", number_ } });
  const QStringList appeal{ found["UPID"].Text() };
  // The next command is meant for the one that the user has seen, also when the filter does not find it.
  if (!found.Empty() && !QPrez.Locate({ "UPID" }, appeal) && OpenList(found["UPID"].AsInt()))
    QPrez.Locate({ "UPID" }, appeal);
  // Opened for editing when the user works for the whole installation, unlike the Detail button,
  // which opens the same window without editing.
  OpenAppealOf(found["UPUIDENT"].Text(), WorksForWholeInstallation());
}

void TFPrezkum::SetChecked(const QString& checked) {
  if (Shown("UPID").isEmpty()) return Beep();
  Change("update UPREZKUM set UPZKONTROLOVANO = :CHECKED where UPID = :ID",
         { { "CHECKED", checked }, { "ID", Shown("UPID") } }, "Nepodařilo se upravit odvolání");
  // Called without true, so the row may leave the list if the filter selects by this mark.
  Refresh();
}

// Nobody takes back a decision that he has not seen, nor one that was made while he was asked.
void TFPrezkum::Cancel() {
  if (!AskYesNo("Skutečně si přejete provést storno odvolání", true)) return;
  // Reads the current state of the columns from which the user judges the appeal. Each of them is
  // in the select of OpenList too, so IsChanged has a shown value to compare it with; a column
  // added here belongs there as well.
  QueryRows now = Rows(R"(
    select UPDVYSLEDEK, UPVYSLEDEK, UPVYRAZEN, UPVRACENONAFAK, UVPRPREZKUM, USPIS from PREZKUMY where UPID = :ID)",
                       { { "ID", Shown("UPID") } });
  // An empty result means that the appeal is no longer there. The list is read again before the
  // message, so the user already sees the new state behind it.
  if (now.Empty() || IsChanged(QPrez, now)) {
    Refresh();
    return void(ShowMsg("Odvolání mezitím změnil jiný uživatel. Zkontrolujte ho a příkaz zopakujte."));
  }
  const Hourglass wait;
  const QString application = Shown("UPUIDENT");
  CancelAppeal(application);
  // Comes after the cancellation, because an exception from CancelAppeal must not leave the
  // documents returned for an appeal that still stands.
  Attempt([&] { ReturnDocumentsToFaculty(application); });
  Refresh();
}

// ---- all appeals

void TFPrezkum::Transfer() {
  // At level 0 the appeals are just counted. The host is told and the list is read again in either
  // case.
  TransferAppeals(CurrentRights.akUchPrezk == 0);
  if (host_.Transferred) host_.Transferred();
  Refresh();
}

// The decisions of one applicant that have left; why others have not is added to the notes. The records service posts
// only those whose addressee, who may be a representative, has no data box.
static int RecordDispatch(const QString& application, const QDateTime& at, const QSet<QString>& dead,
                          QStringList& notes) {
  // The addressee and the use of the records service are settled once for the application and hold
  // for each of its documents in the loop.
  const Addressee to = ReadAddressee(application);
  const bool served = IsSpslActive(to.Faculty);
  BulkDispatchRun run{ .Codes = { "ROZHOD" }, .Type = way::kPostOrDataBox, .Date = at };
  // Returns how many dispatches were recorded for one document, or throws the reason why it stays.
  // The closed file and the death of the person are tested first, for both ways of dispatch. With
  // an active records service DispatchInRun takes over and the tests of the date and of other
  // obstacles below are not reached.
  const auto dispatch = [&](int id) {
    if (to.FileElsewhere) throw DispatchSkipped{ "spis je uzavřený" };
    if (dead.contains(to.Person)) throw DispatchSkipped{ kPersonDied };
    if (served) {
      DispatchInRun(id, 0, run);
      return 1;
    }
    if (IsMadeAfter(id, at)) throw DispatchSkipped{ "zadané datum předchází vyhotovení písemnosti" };
    if (const QString obstacle = ObstacleToDispatch(id); !obstacle.isEmpty()) throw DispatchSkipped{ obstacle };
    return RecordPosting(id, at);
  };
  int left = 0;
  // Takes decisions not sent yet that have content, either in DOCY or in the storage named by
  // ULOZISTEID. The left join keeps documents of the second kind, which need no row in DOCY.
  for (Dataset& row : Rows(R"(
         select d.ID from DORUCOVANI d left join DOCY y on y.DOCID = d.DOCYID
          where d.UIDENT = :ID and d.TYPSOUBORU = 'ROZHOD' and d.DATUMODESLANI is null
            and (y.DOCUMENT is not null or d.ULOZISTEID is not null) and )" +
                               OwnDocuments("d") + " and " + NotCancelled("d") + " order by d.ID",
                           { { "ID", application } })) {
    // Caught inside the loop, so that one document that cannot leave does not hold back the next
    // ones. Other exceptions end the whole run.
    try {
      left += dispatch(row["ID"].AsInt());
    } catch (const DispatchSkipped& skipped) {
      notes << to.Line() + ": " + skipped.Reason;
    } catch (const DispatchFailure& failure) {
      notes << to.Line() + ": vypravení se nepodařilo zaznamenat " + failure.Reason.simplified();
    }
  }
  return left;
}

void TFPrezkum::Dispatch() {
  if (!AskYesNo("Skutečně si přejete provést hromadné vypravení", true)) return;
  const std::optional<QDateTime> at = AskDispatchTime("Zvolte čas vypravení:");
  if (!at) return;
  int marked = 0;
  QStringList notes;
  {
    const Hourglass wait;
    // Read once for the run instead of once for each row.
    const QSet<QString> dead = DeadPeople();
    // Goes through the whole list, not just the current row. RecordDispatch adds to notes across
    // the rows, and the message after the loop shows them together.
    for (int row = 0; row < QPrez.Count(); ++row) {
      const Dataset::RowScope scope(QPrez, row);
      marked += RecordDispatch(QPrez["UPUIDENT"].Text(), *at, dead, notes);
    }
  }
  const QString done =
      marked > 0 ? "Hromadné vypravení bylo zaznamenáno." : "Žádné rozhodnutí ROZHOD nečeká na vypravení.";
  if (notes.isEmpty())
    ShowMsg(done);
  else
    ShowMsg(done + "\r\n\r\nNevypraveno:\r\n" + notes.join("\r\n"), { .AsMemo = true });
  Refresh();
}

// Runs its own query with the condition and the order of the grid, so the labels come out in the
// same sequence. A row that the grid shows merely because it was just edited gets no label if the
// filter leaves it out.
void TFPrezkum::PrintLabels() {
  const QStringList columns =
      QStringList("UJMENO || ' ' || UPRIJMENI JM, UPCJ CJ, UIDENT IDENT, UFAK") + AppealAddresseeColumns();
  QueryRows rows =
      Rows("select " + columns.join(", ") + " from PREZKUMY where " + Listed() + OrderOfList(tbPREZKUMY, "JMENO, UPID"),
           {}, "Nelze otevřít dotaz pro sestavu");
  if (rows.Empty()) return void(ShowMsg("Není co tisknout"));
  PrepareLabelPrint({ .Rows = rows, .Type = ReportType::AddressLabels, .Faculty = InstallationCode });
}

void TFPrezkum::ConnectCommands() {
  Filter.OnChange = [this] { Refresh(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    // The filter gets the key first. Ctrl+F is then cleared before the dialog opens, so that it is
    // not handled a second time.
    Filter.TakeKey(key);
    if (key.Code == 'F' && key.Ctrl && !key.Alt) {
      key = {};
      FindByNumber();
    }
  };
  BDetail.OnClick = GPrez.OnDblClick = [this](TComponent*) { OpenAppealOf(Shown("UPUIDENT"), false); };
  BNajdi.OnClick = [this](TComponent*) { FindByNumber(); };
  mniZkontrolovano.OnClick = [this](TComponent*) { SetChecked("A"); };
  mniNezkontrolovano.OnClick = [this](TComponent*) { SetChecked("N"); };
  BStorno.OnClick = [this](TComponent*) { Cancel(); };
  BPrenos.OnClick = [this](TComponent*) { Transfer(); };
  BVypraveni.OnClick = [this](TComponent*) {
    // The list is read again first, so the dispatch works with the rows as they are now, and it
    // does not start at all if the reading fails.
    if (Refresh()) Dispatch();
  };
  BStitky.OnClick = [this](TComponent*) { PrintLabels(); };
  BHromadne.OnClick = [this](TComponent*) {
    ShowBulkAppealProcessing();
    Refresh();
  };
  BExportPDF.OnClick = [this](TComponent*) {
    // The second reading follows only when the export reports success, to show what it has stored.
    if (Refresh() && StoreDecisionsOfList(QPrez)) Refresh();
  };
  BTisk.OnClick = [](TComponent*) { PrintAppealDecisions({}); };
  BPodatelna.OnClick = [](TComponent*) { PrintAgendaReports({ .Agenda = tbPREZKUMY }); };
  BStazeni.OnClick = [this](TComponent*) {
    if (Refresh()) BulkDownloadDocuments(QPrez, { .Codes = "ROZHOD" });
  };
}

// ---- opening

static bool WantsToNarrowFilter() {
  // With 80 appeals the list opens without a question; from 81 on the user is asked.
  constexpr int kLongList = 80;
  const int count = Value("select count(*) from PREZKUMY where " + Listed(), {}, "Odvolání").toInt();
  return count > kLongList &&
         AskYesNo("S nastavením současného filtru na tabulku " + QString(TableCaptions[tbPREZKUMY]) +
                      " bude načítání odvolání trvat dlouho.\r\nChcete pro rychlejší načtení nejprve filtr upřesnit",
                  true);
}

bool ShowAppealsList(const AppealsListHost& host) {
  // Asked before the window exists, so a user who wants to narrow the filter does not wait for the
  // list.
  if (WantsToNarrowFilter()) return true;
  TFPrezkum window(host);
  // Must precede Refresh: the count fills TransferredAppeals, without which ShowCounters leaves
  // both labels as they are.
  if (WorksForWholeInstallation()) TransferAppeals(true);
  window.Refresh();
  if (host.Opened && WorksForWholeInstallation()) host.Opened();
  window.ShowModal();
  return false;
}

// Fills the list by OpenList alone, so the counters are not set. The empty host is allowed because
// Transfer tests the callback before calling it.
static const PictureIn picture('U', "FPrezkum", [](const QString&) {
  auto* window = new TFPrezkum({});
  window->OpenList();
  return window;
});
static const PictureIn numberPicture('U', "DlgCisloJednaci", [](const QString&) { return new TDlgCisloJednaci; });
