// The scholarships of one study: those granted, those in the archive and those proposed. The clerk types every amount.
// The window edits either the granted ones, or adds what was left out of a closed month to the archive. Such an
// addition can be taken back; what was paid out there stays. What the student has returned is an addition below zero.
#include "common/forms/picker_key.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/money.h"
#include "domain/fees/scholarship_accounts.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_values_at_date.h"
#include "domain/validation/checked_item.h"
#include "domain/validation/scholarship_checks.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/student/scholarships/current_scholarship_month.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "shell/record_editor.h"
#include "shell/rights.h"

namespace {

// The mode, granted or archive, is fixed when the window is made and decides which of the two
// datasets the editor works on. The editor calls back into the window: FillNew for a new row,
// Check and then Store for saving, Remove for deleting. The other list and the proposals are only
// shown.
struct TFStipendia : TVanteroForm {
  UI(TOraQuery, QStip, QArch, QWStip)
  UI(TLabel, LStudent)
  UI(TPageControl, pcStip)
  UI(TTabSheet, tsStip, tsArch, tsWStip)
  UI(TDBGrid, GStip, GArch, GWStip)
  UI(TPanel, pEdit)
  UI(TDBEdit, EditTYPSTIP, EditROKMES, EditCASTKA, EditZDROJ, EditDUVOD)
  UI(TEdit, eTyp, eZdroj)
  UI(TBitBtn, btTyp, btZdroj)
  UI(TDBCheckBox, chbVyplatit, chbBanka)
  UI(TButton, bNovy, bOprava, bSmazat, bRozhodnuti, bOK, bNavrat, bZmiz)

  TFStipendia(int study, bool archive);

 private:
  // The checks and the storing go through this, so the same code serves both modes. Where the
  // modes differ, archive_ is asked explicitly.
  Dataset& Edited() { return archive_ ? QArch : QStip; }
  // An addition names who made it. What was archived long ago may have no number either.
  bool IsAddition() { return QArch["STIPID"].IsNull() && !QArch["KDO"].IsNull(); }
  void LayOut();
  void Open(TOraQuery& rows, TDBGrid& grid, const QString& sql);
  void FillNew();
  void TakeDefaultsOfType();
  void PickSource();
  bool CheckPeriod();
  bool CheckReason();
  bool BeginsToBePaid();
  bool CheckStudying();
  bool CheckGrantedOnce();
  bool Check();
  QString NameSentDecision();
  void Store(QStringList& notes);
  void Remove();
  void PrintDecision();

  // Members are initialised in the order of their declaration. This one must stay ahead of other_
  // and editor_, whose initialisers read it, and study_ ahead of month_, which needs the faculty
  // of the study.
  const bool archive_;
  QueryRows study_;
  // The month as it was when the window opened. It serves for the heading, for new rows and for
  // enabling changes. Saving and deleting ask for the current state again, because the month can
  // move on while the window is open.
  const QString month_;
  QString type_;     // whose defaults the edited row has
  QString removed_;  // what the user has to hear of the deleted row
  DataSource other_{ archive_ ? &QStip : &QArch }, proposals_{ &QWStip };
  // In the archive there is no key and no button for editing, so an addition can be made or
  // deleted but not altered. A granted scholarship may be changed from the current month on. With
  // 202405 current, a row of 202404 is locked. If no month is set, every row is open to change.
  RecordEditor editor_{ { .Rows = Edited(),
                          .Key = archive_ ? "" : "STIPID",
                          .Ok = bOK,
                          .Cancel = bNavrat,
                          .New = &bNovy,
                          .Edit = archive_ ? nullptr : &bOprava,
                          .Delete = &bSmazat,
                          .Grid = archive_ ? &GArch : &GStip,
                          .Fields = &pEdit,
                          .FirstField = &EditTYPSTIP,
                          .MayChange = [this] { return archive_ ? IsAddition() : QStip["ROKMES"].Text() >= month_; },
                          .Added = [this] { FillNew(); },
                          .Save = { .Check = [this] { return Check(); },
                                    .Store = [this](QStringList& notes) { Store(notes); } },
                          .Remove = [this] { Remove(); },
                          .ModeChanged =
                              [this](bool editing) {
                                // The remembered type has to be that of the row now at hand.
                                // Otherwise TakeDefaultsOfType would compare the fields with the
                                // defaults of a type from another row and clear or keep the wrong
                                // ones.
                                type_ = Edited()["TYPSTIP"].Text();
                                pcStip.SetActivePage(archive_ ? tsArch : tsStip);
                                SetEnabled({ chbVyplatit, chbBanka }, editing);
                              } } };
};

TFStipendia::TFStipendia(int study, bool archive)
    : TVanteroForm("FStipendia", archive ? "Stipendia - dodatky do archivu" : "Stipendia"),
      archive_(archive),
      study_("select SIDENT, SFAK, SDRUH, SSTAV, SPRIJMENI, SJMENO, SUCET from STUD where SIDENT = :ID",
             { { "ID", study } }, {}),
      month_(GetCurrentScholarshipMonth(study_["SFAK"].Text())) {
  // The heading and the hints need the study and the mode, both already known here. The queries
  // follow once the controls stand.
  LayOut();
  (archive ? GStip : GArch).SetDataSource(&other_);
  GWStip.SetDataSource(&proposals_);
  Open(QStip, GStip, "select * from STIP where SIDENT = :STUDY order by ROKMES desc, STIPID");
  Open(QArch, GArch, "select * from STIPARCH where SIDENT = :STUDY order by ROKMES desc, TYPSTIP");
  Open(QWStip, GWStip, "select * from WSTIP where WIDENT = :STUDY order by ROKMES desc, WID");
  // Open has already added month, type and amount to each grid, so these columns come after them.
  // The proposals get columns of their own, as they show approval and takeover instead.
  for (TDBGrid* grid : { &GStip, &GArch }) {
    grid->AddColumn("ZDROJ", "Zdroj", 80);
    grid->AddColumn("DUVOD", "Důvod", 70);
    grid->AddColumn("VYPLATIT", "Vyplatit", 64, Align::Center);
    grid->AddColumn("BANKA", "Bankou", 64, Align::Center);
    grid->AddColumn("KDO", "Zapsal", 90);
  }
  GWStip.AddColumn("WSCHVALENO", "Schválení", 76, Align::Center);
  GWStip.AddColumn("WDP", "Převzato", 86);

  BindCodeList({ .Table = "TSTIP", .CodeEdit = &EditTYPSTIP, .NameEdit = &eTyp, .Picker = &btTyp, .Required = true });
  // The name follows the code whether it was typed, picked or brought by the type.
  EditZDROJ.OnChange = [this](TComponent*) { eZdroj.SetText(GetCodeListColumn("FISKJ", EditZDROJ.Text(), "NAZEV")); };
  OpenPickerByKey(EditZDROJ, btZdroj);
  btZdroj.OnClick = [this](TComponent*) { PickSource(); };
  // The handler sits on the field of the dataset and not on the edit control, so it depends on the
  // value of the row, whichever way it was entered.
  Edited()["TYPSTIP"].OnChange = [this](Field&) { TakeDefaultsOfType(); };
  bRozhodnuti.OnClick = [this](TComponent*) { PrintDecision(); };
  // While a row is being edited the page cannot be left, since the fields below belong to that
  // row.
  pcStip.OnChanging = [this] { return !editor_.Editing(); };
  pcStip.OnChange = [this](TComponent*) {  // the fields and buttons belong to one of the lists
    // On the other pages the fields and the buttons that write are hidden. Correcting and printing
    // a decision are also hidden in the archive mode.
    const bool own = pcStip.ActivePage() == (archive_ ? &tsArch : &tsStip);
    const bool writes = own && CurrentRights.akStipendia == 1;
    pEdit.SetVisible(own);
    ::SetVisible({ bNovy, bSmazat }, writes);
    ::SetVisible({ bOprava, bRozhodnuti }, writes && !archive_);
  };
  editor_.Start(CurrentRights.akStipendia == 1);
  // This wraps the handler that the button has after Start, so it must stay below that call. The
  // note is shown only when the deletion has returned. Taking it with std::exchange empties it, so
  // it cannot appear again after a later deletion.
  bSmazat.OnClick = [this, remove = bSmazat.OnClick](TComponent* sender) {
    remove(sender);
    if (const QString note = std::exchange(removed_, {}); !note.isEmpty()) ShowMsg(note);
  };
  // Called by hand once, so that the buttons and fields fit the page shown first, before the user
  // has changed any page.
  pcStip.OnChange(&pcStip);
}

void TFStipendia::LayOut() {
  const Item fields = Lines({
      { Label("Typ stipendia"), Coded(EditTYPSTIP, eTyp, btTyp), Label("Měsíc (RRRRMM)"), EditROKMES },
      { Label("Částka (Kč)"), EditCASTKA, Label("Důvod"), EditDUVOD },
      { Label("Zdroj financování"), Coded(EditZDROJ, eZdroj, btZdroj), Label({}),
        Row({ chbVyplatit("Vyplatit"), chbBanka("Výplata bankou") }) },
  });
  Body({ LStudent,
         Fill(In(pcStip, { In(tsStip("Přiznaná"), { Fill(GStip) }), In(tsArch("Archiv"), { Fill(GArch) }),
                           In(tsWStip("Návrhy"), { Fill(GWStip) }) })),
         In(pEdit, { fields }),
         Buttons({ bNovy("No&vý"), bOprava("O&prava"), bSmazat("&Smazat"), bRozhodnuti("&Rozhodnutí") },
                 { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       860, 520);
  AsksAtEscape = false;  // the editor asks
  LStudent.SetAccelerator(false);
  LStudent.SetBold();
  // The heading shows the month that was read for the study's own faculty, or says that none is
  // set.
  LStudent.SetText(KeyAndName(study_) + ", aktuální měsíc " + (month_.isEmpty() ? "není zadán" : MonthText(month_)));
  for (TDBEdit* edit : { &EditROKMES, &EditCASTKA, &EditDUVOD }) edit->SetWidth(86);
  eZdroj.SetReadOnly(true);
  chbVyplatit.DataField = "VYPLATIT";
  chbBanka.DataField = "BANKA";
  if (archive_) EditCASTKA.SetHint("Stipendium, které student vrátil, se zadává záporně");
  bRozhodnuti.SetHint("Rozhodnutí o přiznání prospěchového stipendia");
}

// Used for all three lists, so each SQL passed in must bind :STUDY and return TYPSTIP, ROKMES and
// CASTKA. The calculated columns are declared before the query runs, and the grid shows them in
// place of the bare codes.
void TFStipendia::Open(TOraQuery& rows, TDBGrid& grid, const QString& sql) {
  rows.AddCalculated("CTYP", DataType::Text, 200);
  rows.AddCalculated("CMESIC", DataType::Text, 7);
  // The lambda outlives this call. It may keep the reference because the datasets passed in are
  // members of the window.
  rows.CalcFields = [&rows] {
    rows["CTYP"].Set(GetCodeName("TSTIP", rows["TYPSTIP"].Text()));
    rows["CMESIC"].Set(rows["ROKMES"].IsNull() ? QString() : MonthText(rows["ROKMES"].Text()));
  };
  grid.AddColumn("CMESIC", "Měsíc", 70);
  grid.AddColumn("CTYP", "Typ stipendia", 240);
  grid.AddColumn("CASTKA", "Částka", 90);
  rows.SetSql(sql, { { "STUDY", study_["SIDENT"].AsInt() } });
  RunQuery(rows, "Nepodařilo se načíst stipendia");
}

void TFStipendia::FillNew() {
  Dataset& row = Edited();
  // Where no scholarship month is set, today's date stands in for it.
  const QDate current = month_.isEmpty() ? Clock().date() : FirstDayOfMonth(month_);
  row["SIDENT"].Set(study_["SIDENT"].AsInt());
  // An addition belongs to a closed month, so the last one is offered. Counting on a date and not
  // on the number carries over the year: 202401 gives 202312.
  row["ROKMES"].Set(current.addMonths(archive_ ? -1 : 0).toString("yyyyMM"));
  row["VYPLATIT"].Set("A");
  // The flag for the bank starts according to the account, since Check refuses it for a student
  // without one.
  row["BANKA"].Set(study_["SUCET"].IsNull() ? "N" : "A");
}

// Where the type says nothing, what the type chosen before has brought goes.
void TFStipendia::TakeDefaultsOfType() {
  Dataset& row = Edited();
  const QString code = row["TYPSTIP"].Text();
  // The source of a type is adapted to the faculty of the study before it is used or compared.
  // Both types go through the same steps, so the comparison with the field is between like values.
  const auto defaultsOf = [this](const QString& type) {
    QueryRows found = Rows("select DISPONENT, VYPLATIT from TSTIP where KOD = :TYPE", { { "TYPE", type } });
    const QString source = found["DISPONENT"].Text();
    return std::pair(source.isEmpty() ? source : AdjustFeeAccountCode(study_["SFAK"].Text(), source),
                     found["VYPLATIT"].Text());
  };
  const auto [source, payout] = defaultsOf(code);
  // The exchange hands over the former type and remembers the new one in a single step. Run a
  // second time for the same type, the former defaults equal the new ones.
  const auto [formerSource, formerPayout] = defaultsOf(std::exchange(type_, code));
  row["DUVOD"].Set(GetDefaultScholarshipReason(code));
  // Say the former type brought source 11 and the new one has none: 11 is cleared, but a 22 typed
  // by the clerk stays. If the new type has a source, it replaces whatever is there.
  if (!source.isEmpty() || row["ZDROJ"].Text() == formerSource) row["ZDROJ"].Set(source);
  // The same rule holds for the payout, except that an empty result becomes "A" and is not left
  // empty.
  if (!payout.isEmpty() || row["VYPLATIT"].Text() == formerPayout) row["VYPLATIT"].Set(DefaultIfEmpty(payout, "A"));
}

void TFStipendia::PickSource() {
  const QString faculty = study_["SFAK"].Text();
  // The accounts offered are narrowed by the type as it stands in the edit control and by the
  // faculty of the study.
  const Where accounts = MakeScholarshipAccountFilter(EnteredText(EditTYPSTIP), faculty);
  PickCodeIntoControls({ .Table = "FISKJ", .Faculty = faculty, .Condition = accounts }, { .CodeEdit = &EditZDROJ });
}

bool TFStipendia::CheckPeriod() {
  const CheckedItem item{ EditROKMES, "Měsíc" };
  if (!CheckMonth(item)) return false;
  Field& month = Edited()["ROKMES"];
  const QString current = GetCurrentScholarshipMonth(study_["SFAK"].Text());  // it may have moved on meanwhile
  // Together with the test below this splits the months without a gap: with 202405 current, 202404
  // goes to the archive and 202405 to the granted ones. If no month is set, the archive takes none
  // and the granted ones take any.
  if (archive_ && !(month.Text() < current))
    return Refuse(item, "Do archivu patří jen uzavřené měsíce, před aktuálním měsícem pro stipendia.");
  // The stored month counts as well as the new one. Otherwise a row of a closed month could be
  // moved into an open one and be paid again. A new row has no old value and passes this part.
  const bool wasClosed = !month.OldText().isEmpty() && month.OldText() < current;
  if (!archive_ && (wasClosed || month.Text() < current))
    return Refuse(item, "Měsíce před " + MonthText(current) + " jsou uzavřeny, použijte dodatky do archivu.");
  return true;
}

bool TFStipendia::CheckReason() {
  QStringList allowed;
  for (Dataset& row : Rows("select DUVOD from DSTIP2TSTIP where TYP = :TYPE order by DUVOD",
                           { { "TYPE", Edited()["TYPSTIP"].Text() } }))
    allowed << row["DUVOD"].Text();
  // A type without any row in DSTIP2TSTIP accepts every reason, also an empty one.
  return allowed.isEmpty() || allowed.contains(TrimEntry(EditDUVOD)) ||
         Refuse({ EditDUVOD }, "\"Důvod\": u tohoto typu stipendia lze zadat " + allowed.join(", "));
}

// Refusals come first and the questions last, so the clerk is not asked to confirm something that
// would be turned down afterwards. Each failure leads to the field concerned.
bool TFStipendia::Check() {
  Dataset& row = Edited();
  const QString type = TrimEntry(EditTYPSTIP);
  const QString faculty = study_["SFAK"].Text();
  const auto failAt = [](TControl& field) {
    LeadTo(field);
    return false;
  };
  if (!CheckScholarshipType(type, study_["SDRUH"].Text(), faculty)) return failAt(EditTYPSTIP);
  if (!CheckPeriod()) return false;
  const Money amount = row["CASTKA"].AsMoney();
  // A negative amount is let through only in the archive. Zero is refused in both modes, because
  // it is neither a payment nor a return.
  const bool returned = archive_ && amount < 0;
  if (amount <= 0 && !returned) return Refuse({ EditCASTKA }, "\"Částka\": zadejte kladné číslo");
  if (!CheckFundingSource({ .Code = TrimEntry(EditZDROJ), .ScholarshipType = type, .Faculty = faculty }))
    return failAt(EditZDROJ);
  if (!CheckReason()) return false;
  if (row["BANKA"].AsFlag() && study_["SUCET"].IsNull())
    return Refuse({ chbBanka }, "Student nemá vyplněn účet v bance.");
  // The limit is checked for the year of the scholarship's month, not for today's. An addition has
  // no number of its own, so it passes 0 as its ID.
  const ScholarshipAmount payment{ .Study = study_["SIDENT"].AsInt(),
                                   .Year = row["ROKMES"].Text().left(4).toInt(),
                                   .Id = archive_ ? 0 : row["STIPID"].AsInt(),
                                   .Type = type,
                                   .Amount = amount };
  // Returned money can exceed no limit and needs no active study, so only the question about a
  // duplicate remains.
  if (returned) {
    row["VYPLATIT"].Set("A");  // no sum counts the others
    return CheckGrantedOnce();
  }
  // What is not to be paid skips the limit and both questions. They are caught up on when the flag
  // is later switched, which BeginsToBePaid notices.
  if (row["VYPLATIT"].Text() == "N") return true;
  // The chain stops at the first failure. The limit is a firm refusal, the two that follow can be
  // confirmed by the clerk.
  return (CheckMaxScholarship(payment) || failAt(EditCASTKA)) && CheckStudying() && CheckGrantedOnce();
}

// What was not to be paid at first has not been asked about.
bool TFStipendia::BeginsToBePaid() { return Edited()["VYPLATIT"].OldText() == "N"; }

// A colleague may have granted the same, or a proposal of it is still on its way.
bool TFStipendia::CheckGrantedOnce() {
  Dataset& row = Edited();
  // Nothing is asked again when an old row is saved with the same type and month. A change of the
  // amount alone does not bring the question back either.
  if (!row["ROKMES"].Changed() && !row["TYPSTIP"].Changed() && !BeginsToBePaid()) return true;
  const QVariantMap same{ { "STUDY", study_["SIDENT"].AsInt() },
                          { "TYPE", row["TYPSTIP"].Text() },
                          { "MONTH", row["ROKMES"].Text() },
                          { "AMOUNT", SqlMoney(row["CASTKA"].AsMoney()) },
                          { "ID", archive_ ? 0 : row["STIPID"].AsInt() } };
  // Two faculties may grant the same person an accommodation scholarship. His other study does not show here.
  const QVariant granted = Value(R"(
    select min(decode(SIDENT, :STUDY, 0, SIDENT))
      from (select SIDENT, TYPSTIP, ROKMES, CASTKA, VYPLATIT from STIP where STIPID <> :ID
            union all select SIDENT, TYPSTIP, ROKMES, CASTKA, VYPLATIT from STIPARCH)
     where SIDENT in (select other.SIDENT from STUDIUM own join STUDIUM other on other.SOIDENT = own.SOIDENT
                       where own.SIDENT = :STUDY)
       and TYPSTIP = :TYPE and ROKMES = :MONTH and CASTKA = :AMOUNT and nvl(VYPLATIT, 'A') <> 'N')",
                                 same);
  // Proposals are searched in this study only and whatever their amount. Those with WDP filled
  // have been taken over and no longer count.
  const bool proposed =
      Value(
          "select count(*) from WSTIP"
          " where WIDENT = :STUDY and TYPSTIP = :TYPE and nvl(ROKMESOD, ROKMES) = :MONTH and WDP is null",
          same)
          .toInt() > 0;
  // If there is both a granted scholarship and a proposal, the granted one is named.
  const QString there = granted.isNull()       ? "Student má toto stipendium za měsíc %1 v návrzích"
                        : granted.toInt() == 0 ? "Student už stejné stipendium za měsíc %1 má"
                                               : "Student už stejné stipendium za měsíc %1 má v jiném studiu (ID " +
                                                     granted.toString() + ")";
  if ((granted.isNull() && !proposed) ||
      AskYesNo(there.arg(MonthText(row["ROKMES"].Text())) + ". Opravdu mu ho chcete zapsat", true))
    return true;
  LeadTo(EditROKMES);
  return false;
}

// A scholarship may be paid late, so it is only asked about.
bool TFStipendia::CheckStudying() {
  const Field& month = Edited()["ROKMES"];
  // The question comes only when the month is new or the payout begins, so saving some other
  // change does not repeat it.
  if ((!month.Changed() && !BeginsToBePaid()) ||
      MonthsWithoutStudy(study_["SIDENT"].AsInt(), { month.Text() }).isEmpty())
    return true;
  if (AskYesNo("Student v měsíci " + MonthText(month.Text()) + " nestudoval. Opravdu mu chcete stipendium zapsat",
               true))
    return true;
  LeadTo(EditROKMES);
  return false;
}

// The student relies on it.
QString TFStipendia::NameSentDecision() {
  // The old value is the letter stored with the row, whatever the edit has done to the field
  // since. A letter that was cancelled or not yet sent gives an empty text.
  QueryRows sent = Rows(
      "select CJ, DATUMODESLANI from DORUCOVANI d"
      " where ID = :LETTER and TYPSOUBORU = 'ROZS04' and DATUMODESLANI is not null and " +
          NotCancelled("d"),
      { { "LETTER", QStip["IDROZH"].OldValue() } });
  return sent.Empty() ? QString()
                      : "Rozhodnutí o tomto stipendiu " + sent["CJ"].Text() + " už bylo odesláno " +
                            DateToText(sent["DATUMODESLANI"].AsDay()) + ". Zkontrolujte, zda má dál platit.";
}

// The decision is marked and looked up while the row still names it. Only then may IDROZH be
// cleared and the row posted.
void TFStipendia::Store(QStringList& notes) {
  const auto changed = [this](const char* column) { return Edited()[column].Changed(); };
  // Only a switch to "N" counts as stopped. Allowing the payout again leaves the decision as it
  // is.
  const bool stopped = changed("VYPLATIT") && Edited()["VYPLATIT"].Text() == "N";
  const bool another = changed("CASTKA") || changed("TYPSTIP");
  // A new amount or type marks an unsent decision, reports a sent one and unties the row from it.
  // A stopped payout marks and reports, but the row keeps its letter. A new month alone only marks
  // the unsent one.
  if (!archive_ && (another || changed("ROKMES") || stopped)) {
    Change(  // a decision that has not left yet states it as it was
        "update DORUCOVANI set KLADNEROZH = 'X' where ID = :LETTER and TYPSOUBORU = 'ROZS04' and DATUMODESLANI is null",
        { { "LETTER", Edited()["IDROZH"].Value() } });
  }
  if (const QString sent = another || stopped ? NameSentDecision() : QString(); !archive_ && !sent.isEmpty())
    notes << sent;
  if (another) Edited()["IDROZH"].Clear();  // the next run decides on it
  // In the archive this name does more than inform: together with the missing STIPID it makes the
  // row an addition, which IsAddition lets be deleted later.
  Edited()["KDO"].Set(CurrentLogin);
  Edited()["KDY"].Set(Clock());
  Edited().Post();
}

void TFStipendia::Remove() {  // the month may have been closed since the window was opened
  // An addition is deleted through its dataset, as it has no STIPID to address it by. The editor
  // offers this only for rows that MayChange lets through.
  if (archive_) return QArch.Delete();
  const QString sent = NameSentDecision();
  // The condition on the month is part of the statement itself, so the month cannot be closed
  // between a test and the deletion. No deleted row means it was closed or the row is gone, and
  // the error tells the clerk so.
  if (Change("delete from STIP where STIPID = :ID and " + kMonthStillOpen, { { "ID", QStip["STIPID"].Value() } }) == 0)
    throw Error("Jeho měsíc je už uzavřen, nebo je mezitím smazal jiný uživatel.");
  // Set only after the deletion has succeeded, so a refused one leaves no note behind.
  removed_ = sent;
}

void TFStipendia::PrintDecision() {
  // The group of the type in the code list decides, and only group "A" has this decision. The test
  // for an empty list must come first, since there is no row to read a type from.
  if (QStip.Empty() || GetCodeListColumn("TSTIP", QStip["TYPSTIP"].Text(), "STIPX") != "A")
    RefuseCommand("Rozhodnutí se tiskne k vybranému prospěchovému stipendiu.");
  if (IsEnded(study_["SSTAV"].Text())) RefuseCommand("Student nemá odpovídající stav studia.");
  HromadnePIS({ .Code = "ROZS04", .RecordId = QStip["STIPID"].Text() });
  QStip.Refresh();  // a correction marks the letter that the row names as untrue
}

void ShowStudentScholarships(bool archive) {
  const int study = RequireStudy();
  // The right 0 keeps the window shut, 1 allows writing. Any other value opens it for reading
  // only, because the constructor hides the buttons that write.
  if (CurrentRights.akStipendia == 0) RefuseCommand("Nemáte dostatečná práva pro zobrazení stipendií");
  TFStipendia(study, archive).ShowModal();
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  // Granted scholarships can change what the main window shows, so the study and the list are read
  // again after closing. The command for additions below does no such refresh.
  f.MStipDetail.OnClick = [](TComponent*) {
    ShowStudentScholarships(false);
    RefreshStudyAndList();
  };
  f.MStipDodUpr.OnClick = [](TComponent*) { ShowStudentScholarships(true); };
});

// The picture needs some study to open: the lowest ID that has a scholarship, or 1 when the table
// is empty, as min() then gives null.
static const Picture picture("FStipendia", [](const QString&) {
  return new TFStipendia(Value("select nvl(min(SIDENT), 1) from STIP").toInt(), false);
});
