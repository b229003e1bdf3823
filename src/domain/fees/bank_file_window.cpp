/*
 * A window that pairs payments from the bank with the fees of students. Payments from a file or
 * the database become lines_, and the memory table Payments shows them, each row leading back to
 * its line by the index in LINE. A FeeCandidates object proposes a fee for lines that are still
 * open, and the user may mark others; moving in one list reopens or refreshes the other. Saving
 * hands the payments with their marks to the database, many at once or one alone, and then updates
 * the lines. Two more pages record a payment by hand and take excluded payments back.
 */
#include "domain/fees/bank_file_window.h"

#include <ranges>
#include <span>

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/counted_words.h"
#include "common/text/dates_and_holidays.h"
#include "domain/fees/bank_payments.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/fee_splitting.h"
#include "domain/fees/payment_records.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/data/memory_table.h"
#include "platform/files/file_bytes.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

namespace {

// A commit waits for the disk, so payments share one; few enough that no colleague waits long for their locks.
constexpr size_t kPaymentsInCommit = 100;

// Saved, ChosenByHand, Returned and Entered each keep Propose away from the line, for different
// reasons. The index of a line in lines_ is its identity in the grid, so lines must not be moved,
// inserted or removed while Payments has rows.
struct Line {  // one row of the list of payments
  BankPayment Payment;
  std::vector<int> Fees = {};  // marked for it
  bool ChosenByHand = false;   // then no proposal replaces the marks
  bool Saved = false;
  bool Returned = false;  // the bank sent it back
  bool Entered = false;   // perhaps by hand before, so no fee is proposed for it
};

QString LoadedBefore(const BankPayment& payment) { return "ID platby " + payment.Id + " již bylo nahráno."; }

// A payment and its return pay nothing.
void NoteReturns(const std::vector<BankPayment>& debits, std::vector<Line>& lines, QStringList& notes) {
  for (const BankPayment& debit : debits) {
    const QString what = MoneyText(-debit.Amount) + " " + debit.Currency + ", VS " + debit.VariableSymbol;
    // Matches a debit of -500 with symbol 123 to the first payment of 500 with the same symbol,
    // credited on that day or earlier. Lines already returned are passed over, so two equal debits
    // take two payments. Without a symbol nothing is matched, since equal amounts alone would
    // prove little.
    const auto line = std::ranges::find_if(lines, [&](const Line& each) {
      const BankPayment& payment = each.Payment;
      return !each.Returned && payment.Amount == -debit.Amount && payment.Credited <= debit.Credited &&
             !payment.VariableSymbol.isEmpty() && payment.VariableSymbol == debit.VariableSymbol;
    });
    if (line != lines.end()) {
      line->Returned = true;
      notes << "Platbu " + line->Payment.Id + " (" + what + ") banka vrátila, k párování se nenabízí.";
    } else if (const qint64 stored = FindReturnedPayment(debit)) {
      // Asked before ExcludeUnusedPayment runs inside the message below. That call does more than
      // choose the wording, so it must stay a single call; PaidFeeToRefund is asked only when it
      // returns false.
      const qint64 free = FindReturnedPayment(debit, true);
      notes << QString("Banka vrátila platbu %1 (%2), která už je uložena").arg(stored).arg(what) +
                   (ExcludeUnusedPayment(stored) ? ". K párování se dál nenabízí."
                    : PaidFeeToRefund(stored) ? " a uhradila neplatný poplatek. Je-li to jeho vratka, párování nerušte."
                                              : " a spárována. Nejde-li o vratku přeplatku, zrušte její párování.");
      // A second note is due only when the second search found a payment other than the first.
      if (free != 0 && free != stored)
        notes << QString("Vrátila-li banka i stejnou platbu %1, označte ji jako \"Platbu nepárovat\".").arg(free);
    }
  }
}

// A missing fee is reported only if pairing was wanted, so excluded and unmarked payments stay
// quiet. A payment found to be stored before also becomes Saved, because it is in the database
// either way. Clearing the marks takes them out of the count on the page.
void NoteSaved(Line& line, Saved saved, bool toBePaired, QStringList& notes) {
  if (saved == Saved::Before) notes << LoadedBefore(line.Payment);
  if (saved == Saved::Unpaired && toBePaired) {
    notes << "Nenalezen poplatek! Platba " + line.Payment.Id + " je uložena nespárovaná.";
  }
  line.Saved = true;
  line.Fees.clear();
}

void ShowNotes(const QStringList& notes) {
  if (!notes.isEmpty()) ShowMsg(notes.join("\r\n"), { .Alignment = Align::Left });
}

struct TFParovaniWQZ : TVanteroForm {
  MemoryTable Payments;
  UI(TOraQuery, QPoplatky, QVyrazene)
  DataSource dsPlatby{ &Payments }, dsPoplatky{ &QPoplatky }, dsVyrazene{ &QVyrazene };
  UI(TPageControl, pgHlavni)
  UI(TTabSheet, tsNacteni, tsRucne, tsVyrazene)
  UI(TDBGrid, sgPlatby, dbgPoplatky, dbgVyrazene)
  UI(TLabel, LPocet, LZpracovano, LPouzito, LOznaceno, LKurz)
  UI(TCheckBox, cbEuro, cbBezCastky, cbSparovat, cbSparujOznacene)
  UI(TButton, bNacti, bNactiZDB, bZmen, bSparujTed, bVyrad, bRozlozFS, bRozlozVzorec, bUlozVse, bUlozSparovane, bZmiz)
  UI(TEdit, eCastka, ePripsano, eVS, eHledejID, eHledejPripsano, eHledejCastka)
  UI(TButton, bZapis, bHledat, bVratit)

  TFParovaniWQZ();

 private:
  Item LoadingPage();
  void SetUpLists();
  void Connect();
  Line* Current();
  void LoadChosenFile();
  void LoadUnusedPayments();
  void ShowLines(int dataLines);
  void Propose();
  void OpenCandidates();
  void ShowMarks();
  void ToggleMark();
  void PutFirst(const std::vector<Line*>& saved);
  void SaveGroup(std::span<Line* const> group, bool pairs, QStringList& notes);
  void SaveAll(bool onlyPaired);
  void SaveCurrent(bool excluded);
  void RecordByHand();
  void FindExcluded();
  void ReturnExcluded();

  // The height to return to from the page for typing by hand; 0 when there is none to restore.
  int heightOfLists_ = 0;
  std::vector<Line> lines_;  // as the rows of Payments
  // Empty until lines are loaded for the first time. Saving uses it without a test, which holds
  // because its buttons need a current line and ShowLines proposes for all loaded lines first.
  std::optional<FeeCandidates> candidates_;
};

Item TFParovaniWQZ::LoadingPage() {
  const Item payments = Col({ Row({ LPocet, LZpracovano, LPouzito, LOznaceno, Spring }), Fill(sgPlatby),
                              Flow({ bUlozSparovane("Ulož všechny spárované do DB"),
                                     bUlozVse("Ulož všechny platby do DB"), cbSparujOznacene("+ spáruj označené") }) });
  const Item fees =
      Col({ Row({ cbBezCastky("neporovnávej částku"), Spring, cbSparovat("spárovat"), bZmen("Změň") }),
            Fill(dbgPoplatky), Flow({ bSparujTed("Spáruj 1 teď"), bVyrad("Vyřaď 1 platbu") }),
            Flow({ bRozlozFS("Rozlož poplatek na 2 - FS"), bRozlozVzorec("Rozlož poplatek na 2 - Vzorec") }) });
  return In(tsNacteni("Načtení plateb"), {
    Row({ bNacti("Načti platby ze souboru"), cbEuro("načítat data ze souboru EURo účtu"),
          bNactiZDB("Načti nepoužité platby z DB"), Spring, LKurz }),
    Fill(Row({ Fill(payments), Fill(fees) })) });
}

TFParovaniWQZ::TFParovaniWQZ() : TVanteroForm("FParovaniWQZ", "Párování WQZ") {
  const Item byHand =
      In(tsRucne("Ruční zápis platby"), {
    Lines({ { Label("Částka"), Row({ eCastka, Label("CZK"), Spring }) }, { Label("Připsáno"), Row({ ePripsano, Spring }) },
            { Label("Variabilní symbol"), Row({ eVS, Spring }) } }),
    Flow({ bZapis("Zapiš platbu") }), Spring });
  const Item excluded = In(tsVyrazene("Vyřazené platby"), {
    Row({ Label("ID"), eHledejID, Label("Připsáno"), eHledejPripsano, Label("Částka"), eHledejCastka, bHledat("Hledat"), Spring }),
    Fill(dbgVyrazene), Flow({ bVratit("Vrátit platbu") }) });
  Body({ Fill(In(pgHlavni, { LoadingPage(), byHand, excluded })), Buttons({}, { bZmiz("&Zmiz") }) }, 1240, 620);
  // Ten characters hold a full date such as 31.12.2024, and are also the longest symbol the bank
  // file keeps.
  for (TEdit* edit : { &eCastka, &ePripsano, &eVS, &eHledejPripsano, &eHledejCastka }) edit->SetMaxLength(10);
  eHledejID.SetMaxLength(14);
  cbSparovat.SetEnabled(false);       // it only shows; "Změň" changes it
  cbSparujOznacene.SetChecked(true);  // a payment that is stored already can only be paired by hand
  bRozlozFS.SetHint("rozložení podle formy studia");
  bRozlozVzorec.SetHint("rozložení podle vzorečku");
  LKurz.SetText("Maximální datum s vyplněným kurzem EURo: " +
                DateToText(Value("select max(DEN) from FISKURZY where MENA = 'EUR'").toDate()));
  // This order is needed: the fields of Payments must exist before ShowLines appends to it.
  // Showing no lines at the end also brings the labels and buttons into their starting state.
  SetUpLists();
  Connect();
  ShowLines(0);
}

void TFParovaniWQZ::SetUpLists() {
  const std::vector<ListColumn> columns = { { "ID", "ID", 12 },
                                            { "PRIPSANO", "Připsáno", 10 },
                                            { "CASTKA", "Částka", 8 },
                                            { "MENA", "Měna", 5 },
                                            { "UCET", "Číslo účtu", 14 },
                                            { "VS", "VS", 10 },
                                            { "NAZEV", "Název účtu", 14 },
                                            { "SS", "SS", 8 },
                                            { "TEXT", "Text", 20 } };
  for (const ListColumn& column : columns) {
    const bool date = column.Field == "PRIPSANO";
    // Dates and amounts get real types, the rest is text. The 250 is as long as the longest text
    // that ReadBankFile lets through.
    Payments.AddField(column.Field,
                      date                       ? DataType::Date
                      : column.Field == "CASTKA" ? DataType::Number
                                                 : DataType::Text,
                      250);
  }
  // No column of the grid shows this field. It ties a row to its element of lines_, for the
  // colours as well as for Current.
  Payments.AddField("LINE", DataType::Number);
  SetListColumns(sgPlatby, columns);
  SetListColumns(dbgPoplatky, { { "ROK", "Rok", 4 },
                                { "ACASTKA", "Částka", 8 },
                                { "SP1SPLATNOSTR", "Splatnost", 10 },
                                { "UHRAZENO", "Uhrazeno", 9 },
                                { "DLUH", "Dluh", 8 },
                                { "TYP", "Typ", 8 },
                                { "MENA", "Měna", 5 },
                                { "VARS", "VS", 10 },
                                { "PLATNOSTOD", "Od", 10 },
                                { "PLATNOSTDO", "Do", 10 },
                                { "SSTCISLO", "Čís.indexu", 8 },
                                { "JMENO", "Jméno", 18 } });
  SetListColumns(dbgVyrazene, { { "ID", "ID platby", 12 },
                                { "PRIPSANO", "Připsáno", 10 },
                                { "ZNAMENKO", "+/-", 2 },
                                { "CASTKA", "Částka", 10 },
                                { "CASTKA_MENA", "Měna", 5 },
                                { "AKCE_TEXT", "Akce text", 20 },
                                { "FNKDO", "Kdo", 12 },
                                { "FNDT", "Kdy", 19 } });
  sgPlatby.SetDataSource(&dsPlatby);
  dbgPoplatky.SetDataSource(&dsPoplatky);
  dbgVyrazene.SetDataSource(&dsVyrazene);
  sgPlatby.SetText("Načtěte platby ze souboru, nebo ty z databáze, které nejsou použité.");
  dbgPoplatky.SetText("Tady budou poplatky, které odpovídají vybrané platbě.");
  dbgVyrazene.SetText("Zadejte číslo, den nebo částku platby a stiskněte Hledat.");
  // Uses at(), so a row whose LINE is outside lines_ throws while it is painted. That is why both
  // loaders clear Payments before they replace lines_. The colour for a saved line is set last and
  // wins over that for a marked one.
  sgPlatby.OnCellStyle = [this](Field& field, CellStyle& style) {
    const Line& line = lines_.at(size_t(Payments["LINE"].AsInt()));
    if (field.Name == "ID" && !line.Fees.empty()) style.Ground = Color::Rgb(176, 196, 222);
    if (line.Saved) style.Ground = kInvalidColor;
  };
  // Reads a field that has no column in the grid, so the query in OpenCandidates must go on
  // selecting it.
  dbgPoplatky.OnCellStyle = [this](Field&, CellStyle& style) {
    if (!QPoplatky["SP1VYZVADORU"].IsNull()) style.Ground = kInvalidColor;
  };
}

void TFParovaniWQZ::Connect() {
  // Going to the page for typing stores the height and asks for 0. Leaving it restores, say, 620
  // and resets the stored value, so a later change between the two pages with lists keeps whatever
  // height the user has set.
  pgHlavni.OnChange = [this](TComponent*) {  // a payment typed by hand needs no room for lists
    const bool byHand = pgHlavni.ActivePage() == &tsRucne;
    if (byHand) heightOfLists_ = Height();
    SetSize(Width(), byHand ? 0 : std::max(Height(), std::exchange(heightOfLists_, 0)));
  };
  bNacti.OnClick = [this](TComponent*) { LoadChosenFile(); };
  bNactiZDB.OnClick = [this](TComponent*) { LoadUnusedPayments(); };
  // These two handlers carry the selection on: a new payment row reopens the list of fees, and a
  // new fee row refreshes the checkbox and the buttons.
  dsPlatby.OnDataChange = [this](Field*) { OpenCandidates(); };
  dsPoplatky.OnDataChange = [this](Field*) { ShowMarks(); };
  cbBezCastky.OnClick = [this](TComponent*) { Propose(); };
  bZmen.OnClick = [this](TComponent*) { ToggleMark(); };
  // One handler serves two buttons, and the sender tells them apart. The same goes for the pairs
  // of buttons below.
  bUlozVse.OnClick = bUlozSparovane.OnClick = [this](TComponent* sender) { SaveAll(sender == &bUlozSparovane); };
  bSparujTed.OnClick = bVyrad.OnClick = [this](TComponent* sender) { SaveCurrent(sender == &bVyrad); };
  // Splitting changes the fees in the database, so the proposals are made anew from what is there
  // now.
  bRozlozFS.OnClick = bRozlozVzorec.OnClick = [this](TComponent* sender) {
    SplitFeeIntoTwoFees(QPoplatky["ID"].AsInt(), sender == &bRozlozFS ? SplitRule::Fs : SplitRule::Formula);
    Propose();
  };
  bZapis.OnClick = [this](TComponent*) { RecordByHand(); };
  bHledat.OnClick = [this](TComponent*) { FindExcluded(); };
  bVratit.OnClick = [this](TComponent*) { ReturnExcluded(); };
}

// Null when the grid is empty or its row has no line. ToggleMark and SaveCurrent use the result
// without a test and rely on ShowMarks to disable their buttons when there is no line.
Line* TFParovaniWQZ::Current() {
  const size_t at = HasRow(Payments) ? size_t(Payments["LINE"].AsInt()) : lines_.size();
  return at < lines_.size() ? &lines_[at] : nullptr;
}

// The new lines are gathered in a local vector, so a file that is refused or a query that throws
// on the way leaves the list on the screen as it was. The notes are collected and shown together
// at the end.
void TFParovaniWQZ::LoadChosenFile() {
  TOpenDialog dialog;
  dialog.DefaultExt = "csv";
  dialog.Filter = "csv|*.csv|txt|*.txt|vše|*.*";
  if (!dialog.Execute()) return;
  QByteArray bytes;
  try {
    bytes = LoadFile(dialog.FileName);
  } catch (const Error&) {
    throw Error("Chyba otevírání souboru.");
  }
  // The checkbox decides how the file is read; the wrong choice normally ends in an error about
  // its encoding or its fields.
  const BankFile file = ReadBankFile(bytes, cbEuro.Checked());
  QStringList notes;
  // Only a warning: the file is loaded all the same, as in January one from December may be
  // wanted.
  if (file.FirstDay.year() != Clock().date().year()) {
    notes << "Pozor!! Rok v načítaném souboru se neshoduje s aktuálním kalendářním rokem.";
  }
  std::vector<Line> lines;
  for (const BankPayment& payment : file.Credits) {
    // A payment that is stored already is left out of the list. One whose number alone is taken
    // stays in, and only a note tells the user.
    const Loaded loaded = IsLoaded(payment);
    if (loaded == Loaded::Yes) {
      notes << LoadedBefore(payment);
      continue;
    }
    if (loaded == Loaded::NumberTaken)
      notes << "ID platby " + payment.Id + " už má jiná platba, tato se uloží pod volným číslem.";
    if (payment.VariableSymbol.isEmpty())
      notes << "Platba " + payment.Id + " nemá variabilní symbol, lze ji spárovat jen ručně.";
    // A likely double of a payment typed by hand stays in the list but gets no proposal, so the
    // user has to decide about it himself.
    const qint64 entered = FindPaymentByHand(payment);
    if (entered != 0) {
      notes
          << QString(
                 "Platba %1 (%2 %3, VS %4) se shoduje s platbou %5, která byla zapsána ručně. Je-li to táž platba, vyřaďte ji.")
                 .arg(payment.Id, MoneyText(payment.Amount), payment.Currency, payment.VariableSymbol)
                 .arg(entered);
    }
    lines.push_back({ .Payment = payment, .Entered = entered != 0 });
  }
  // Comes after the loop, as it searches the lines gathered there. Payments that were left out as
  // stored are looked for in the database instead.
  NoteReturns(file.Debits, lines, notes);
  // The rows must go first: they hold indexes into the old lines, which a shorter new list may not
  // have.
  Payments.Clear();
  lines_ = std::move(lines);
  ShowLines(file.DataLines);
  ShowNotes(notes);
}

// Lists the payments of the current faculty that have no row in FISMEZI, oldest first. Unlike a
// file, this gives no notes, and the count shown is simply that of the rows.
void TFParovaniWQZ::LoadUnusedPayments() {
  std::vector<Line> lines;
  for (Dataset& row : Rows(R"(
         select * from FISPRIJ p
          where FAKULTA = :FAK and not exists (select 1 from FISMEZI m where m.ID_FIS = p.ID and m.FAKULTA = p.FAKULTA)
          order by PRIPSANO, ID)",
                           { { "FAK", CurrentFaculty } })) {
    // The values are given by position, so they must follow the order of the members of
    // BankPayment: the name of the account comes before the symbols here, unlike in the grid.
    lines.push_back({ .Payment = { row["ID"].Text(), row["PRIPSANO"].AsDay(), row["CASTKA"].AsMoney(),
                                   row["CASTKA_MENA"].Text(), row["CISLO_UCTU"].Text(), row["NAZEV_UCTU"].Text(),
                                   row["VAR_SMB"].Text(), row["SPEC_SMB"].Text(), row["TEXT"].Text() },
                      .Saved = true });
  }
  Payments.Clear();
  lines_ = std::move(lines);
  ShowLines(int(lines_.size()));
}

// The first two labels count all movements in the file, with debits and payments left out. The
// third counts the lines that are listed, so a file of 20 movements with 3 debits and 2 stored
// payments shows 20, 20 and 15.
void TFParovaniWQZ::ShowLines(int dataLines) {
  LPocet.SetText(QString("Počet záznamů: %1").arg(dataLines));
  LZpracovano.SetText(QString("Zpracováno: %1").arg(dataLines));
  LPouzito.SetText(QString("Použito: %1").arg(lines_.size()));
  {
    // The braces end the hold before Propose, which needs the current row to open its fees.
    const Dataset::Hold still(Payments);
    int number = 0;
    for (const Line& line : lines_) {
      const BankPayment& p = line.Payment;
      // The values stand in the order in which SetUpLists added the fields, with LINE last. The
      // number starts at 0 to serve as an index.
      Payments.Append({ p.Id, p.Credited, SqlMoney(p.Amount), p.Currency, p.Account, p.VariableSymbol, p.AccountName,
                        p.SpecificSymbol, p.Text, number++ });
    }
    if (HasRow(Payments)) Payments.First();
  }
  Propose();
}

// Runs after each load, split or single pairing, and when the comparison of amounts is switched.
// Lines the user has marked himself keep their marks; other open ones lose the old proposal even
// if no new one is found.
void TFParovaniWQZ::Propose() {
  // Builds a fresh object, so nothing an earlier round kept in it can influence this one. The
  // switch for amounts must be set before the first proposal.
  if (!lines_.empty()) candidates_.emplace().ComparesAmounts = !cbBezCastky.Checked();
  for (Line& line : lines_) {
    if (line.Saved || line.ChosenByHand || line.Returned || line.Entered) continue;
    line.Fees.clear();
    // The result 0 means that no fee was found, and the line stays without marks.
    if (const int fee = candidates_->Propose(line.Payment)) line.Fees = { fee };
  }
  OpenCandidates();
}

void TFParovaniWQZ::OpenCandidates() {
  // Closing first leaves an empty list for a returned payment or when no row is selected, instead
  // of the fees of the previous one.
  QPoplatky.Close();
  if (const Line* line = Current(); line && !line->Returned && candidates_) {
    dbgPoplatky.SetText("Vybrané platbě žádný poplatek neodpovídá.");
    // The debt treats a missing paid amount as zero: 600 with 250 paid gives 350, and 600 with
    // nothing recorded gives 600. The join leaves out fees whose PIDENT is not found in STUD.
    OpenList(QPoplatky, R"(
      select ID, ROK, ACASTKA, SP1SPLATNOSTR, nvl(UHRAZENO, 0) UHRAZENO, round(ACASTKA - nvl(UHRAZENO, 0), 2) DLUH, TYP,
             MENA, VARS, PLATNOSTOD, PLATNOSTDO, SSTCISLO, SPRIJMENI || ' ' || SJMENO JMENO, SP1VYZVADORU
        from POPLATKY join STUD on SIDENT = PIDENT)",
             candidates_->Of(line->Payment), kCandidateOrder, "Chyba selectu poplatku");
  }
  ShowMarks();
}

// The one place where the buttons are switched. Handlers read the current line and fee without
// checking them, so whatever changes a line, its marks or the selection has to end here.
void TFParovaniWQZ::ShowMarks() {
  const Line* line = Current();
  const bool fee = line && HasRow(QPoplatky);
  const bool unsaved = line && !line->Saved;
  size_t marks = 0;
  // Counts marks over all lines, not payments: one payment marked for two fees adds two.
  for (const Line& each : lines_) marks += each.Fees.size();
  LOznaceno.SetText(QString("Označeno: %1").arg(marks));
  cbSparovat.SetChecked(fee && std::ranges::count(line->Fees, QPoplatky["ID"].AsInt()) > 0);
  SetEnabled({ bZmen, bSparujTed }, fee && unsaved);
  SetEnabled({ bRozlozFS, bRozlozVzorec }, fee);
  SetEnabled({ bUlozVse, bUlozSparovane }, line);
  bVyrad.SetEnabled(unsaved);
  // The colours depend on lines_, not on the data of the grid, so the grid can't notice the change
  // by itself.
  sgPlatby.Repaint();
}

void TFParovaniWQZ::ToggleMark() {
  Line& line = *Current();
  const int fee = QPoplatky["ID"].AsInt();
  // Nothing erased means that the fee wasn't marked, so the click marks it. This must be found out
  // before the next step clears the list. With 11 proposed, a click on 12 leaves only 12, and a
  // further click on 13 gives both. A click on 11 itself leaves no mark, and Propose won't bring
  // it back.
  const bool marks = std::erase(line.Fees, fee) == 0;
  if (!std::exchange(line.ChosenByHand, true)) line.Fees.clear();  // the proposal was another one
  if (marks) line.Fees.push_back(fee);
  ShowMarks();
}

// How many payments that say the same are stored tells whether this one is, so those that are saved first count first.
// The others keep their order.
void TFParovaniWQZ::PutFirst(const std::vector<Line*>& saved) {
  for (Line* line : saved) {
    // Has no equal payment before it, so there is nothing to overtake.
    if (line->Payment.Twins == 0) continue;
    // Going backwards shifts the others by one each. Of three equal payments 0, 1, 2 the third is
    // saved alone: it swaps with the second, which gets 2, then with the first, which gets 1, and
    // ends with 0.
    for (Line& left : std::views::reverse(lines_)) {
      // Lines that are saved already, or in this same round, keep their places; only those left
      // for later give way.
      const bool stays = !left.Saved && std::ranges::find(saved, &left) == saved.end();
      if (stays && left.Payment.Twins < line->Payment.Twins && left.Payment.SaysTheSame(line->Payment))
        std::swap(left.Payment.Twins, line->Payment.Twins);
    }
  }
}

// When a payment fails, those before it are still stored.
void TFParovaniWQZ::SaveGroup(std::span<Line* const> group, bool pairs, QStringList& notes) {
  // Holds a result for each payment stored before a failure, so its size tells how many lines of
  // the group may be marked as saved.
  std::vector<Saved> results;
  std::exception_ptr failure;
  DbTransaction together;
  try {
    for (const Line* line : group) {
      const MayFail whole;
      results.push_back(
          SaveBankPayment(line->Payment, { &*candidates_, pairs ? line->Fees : std::vector<int>(), line->Returned }));
    }
  } catch (const Error&) {
    // Kept for later, because the payments before it must be committed first. If the transaction
    // itself is lost there is nothing to commit, and the error goes on at once with no line
    // marked.
    failure = std::current_exception();
    if (together.Failed() || !MainSession().InTransaction()) throw;
  }
  together.Commit();
  // Only after the commit, so a failing commit can't leave lines marked as saved that aren't
  // stored.
  for (size_t at = 0; at < results.size(); ++at)
    NoteSaved(*group[at], results[at], pairs && !group[at]->Fees.empty(), notes);
  if (failure) std::rethrow_exception(failure);
}

void TFParovaniWQZ::SaveAll(bool onlyPaired) {
  // The button for paired payments always pairs. The other one obeys the checkbox, and without it
  // stores marked payments unpaired.
  const bool pairs = onlyPaired || cbSparujOznacene.Checked();
  std::vector<Line*> waiting;
  for (Line& line : lines_) {
    if (!line.Saved && !(onlyPaired && line.Fees.empty())) waiting.push_back(&line);
  }
  // Must see the complete list: done group by group, it would take the lines of later groups for
  // ones that stay behind.
  PutFirst(waiting);
  QStringList notes;
  const Line* shown = lines_.data();
  try {
    // 250 payments make groups of 100, 100 and 50. Groups committed before a failure stay stored.
    for (size_t at = 0; at < waiting.size(); at += kPaymentsInCommit)
      SaveGroup(std::span(waiting).subspan(at, std::min(kPaymentsInCommit, waiting.size() - at)), pairs, notes);
    notes << "Načítání dokončeno.";
    if (const auto left = std::ranges::count(lines_, false, &Line::Saved); left > 0)
      notes << "Neuloženo zůstává: " + Counted(left, { "platba", "platby", "plateb" }) + ".";
  } catch (const Error& error) {
    // The waiting lines are saved in order, so the first one not marked is where saving stopped.
    // There is always one here, as an error leaves at least one line unsaved.
    shown = *std::ranges::find(waiting, false, &Line::Saved);
    notes << error.Text << "Ukládání skončilo u platby " + shown->Payment.Id + ", ta uložena není.";
  }
  // The distance from the start of lines_ is the value in LINE. After success this is the first
  // row, after a failure the row of the payment that stopped the saving.
  Payments.Locate({ "LINE" }, { QString::number(shown - lines_.data()) });
  ShowNotes(notes);
  OpenCandidates();
}

void TFParovaniWQZ::SaveCurrent(bool excluded) {
  Line& line = *Current();
  // For a payment sent back or perhaps typed before, an open fee is no reason to hesitate, so it
  // isn't searched for. Marks made by the user lead to the question in any case.
  const bool counts = !line.Entered && !line.Returned;
  if (excluded && (!line.Fees.empty() || (counts && HasOpenFee(line.Payment))) &&
      !AskYesNo("Platbě odpovídá neuhrazený poplatek. Opravdu ji chcete vyřadit z párování", true))
    return;
  // Saving one payment out of order needs the same renumbering as saving many, or a twin left
  // behind could be mistaken for the stored one.
  PutFirst({ &line });
  BankPairing pairing{ .Candidates = &*candidates_, .Excluded = excluded };
  if (!excluded) {
    // A copy, so that the marks of the line survive if saving throws; NoteSaved clears them only
    // after success.
    pairing.Fees = line.Fees;
    pairing.Fees.insert(pairing.Fees.begin(), QPoplatky["ID"].AsInt());  // the chosen one, before the marked ones
  }
  QStringList notes;
  NoteSaved(line, SaveBankPayment(line.Payment, pairing), !excluded, notes);
  ShowNotes(notes);
  // A pairing may have paid a fee that was proposed for other lines, so all proposals are made
  // again. An exclusion pays nothing, and reopening the list is enough.
  excluded ? OpenCandidates() : Propose();
}

void TFParovaniWQZ::RecordByHand() {
  if (!CheckDateEdit({ ePripsano, "datum připsání platby", true }) || !CheckFilled(eVS, "variabilní symbol")) return;
  // An amount that is empty or can't be read becomes 0 and is refused together with negative ones.
  const Money amount = TypedAmount(eCastka).value_or(0);
  if (amount <= 0) return void(Refuse({ eCastka }, "Částka musí být větší než nula."));
  const QString payer = RecordPaymentByHand(EnteredDate(ePripsano).date(), amount, EnteredText(eVS));
  for (TEdit* edit : { &eCastka, &eVS }) edit->SetText({});  // a second click must not record it again
  // A mistyped symbol is that of another student, or of nobody.
  ShowMsg("Platba úspěšně vložena, na poplatek čeká v ručním párování. " +
          (payer.isEmpty() ? "Variabilní symbol není číslem žádného studenta." : "Plátce: " + payer));
}

void TFParovaniWQZ::FindExcluded() {
  if (!CheckDateEdit({ eHledejPripsano, "špatné datum" })) return;
  Where where;
  // Compared as text, so letters typed by mistake find nothing instead of causing an Oracle
  // conversion error.
  AddEqual(where, "to_char(ID)", EnteredText(eHledejID));
  AddAmount(where, "CASTKA", eHledejCastka);
  // Cuts off the time of day, so every payment credited on that day matches.
  if (const std::optional<QDate> day = TypedDay(eHledejPripsano)) AddEqual(where, "trunc(PRIPSANO)", *day);
  // Must come before the faculty is added, as that would fill the condition and let an empty form
  // list every excluded payment.
  if (where.Text.isEmpty()) throw Error("Omezte výběr!");
  AddEqual(where, "FAKULTA", CurrentFaculty);
  dbgVyrazene.SetText("Hledání nic neodpovídá.");
  OpenList(QVyrazene, R"(
    select ID, FAKULTA, PRIPSANO, ZNAMENKO, CASTKA, CASTKA_MENA, AKCE_TEXT, FNKDO, FNDT
      from FISPRIJ join FISNEPAROVAT on FNID = ID and FNFAKULTA = FAKULTA)",
           where, "PRIPSANO, ID", "Nepodařilo se otevřít dotaz na vyřazené platby.");
}

void TFParovaniWQZ::ReturnExcluded() {
  if (!HasRow(QVyrazene)) throw Error("Není vybrán žádný záznam.");
  const QString question = QString("Opravdu chcete tuto platbu\r\n%1, %2, %3 %4\r\nvyjmout z vyřazených")
                               .arg(QVyrazene["ID"].Text(), QVyrazene["PRIPSANO"].Text(),
                                    QVyrazene["CASTKA"].DisplayText(), QVyrazene["CASTKA_MENA"].Text());
  if (!AskYesNo(question, true)) return;
  RemovePaymentMarks(PaymentKeyOf(QVyrazene));
  // Reads the list again, so that it shows the state after the removal.
  RefreshP(QVyrazene);
}

}  // namespace

// The temporary window lives until ShowModal returns, so each call starts with an empty list.
void ShowBankFilePairing() { TFParovaniWQZ().ShowModal(); }

static const Picture picture("FParovaniWQZ", [](const QString&) { return new TFParovaniWQZ; });
