/*
 * Pairs payments from FISPRIJ with fees from POPLATKY by hand, in a window that lists both side by
 * side. Typed filters or values of the current payment reopen the lists, and a click on a fee can
 * start a search among the payments. Pairing sums the chosen payments into one Paid, checks it
 * against each locked fee, then writes the day, the payment number and the new state into the
 * instalments within one transaction. Instalments keep only that number, so both pairing and
 * deletion look for it again once the payment is locked.
 */
#include "domain/fees/generic_pairing.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "domain/fees/application_fee_mail.h"
#include "domain/fees/chosen_row.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/pairing_payers.h"
#include "domain/fees/pairing_window.h"
#include "domain/fees/payment_records.h"
#include "domain/rules/study_history.h"
#include "platform/ui/pictures.h"
#include "shell/faculty_parameters.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

bool AtFourth() { return AtInstallation(Settings().InstallationD); }
bool AtFifth() { return AtInstallation(Settings().InstallationE); }
bool InFacultyView() { return IsMultiFaculty && IsFacultyView; }

// Filled by ChosenPayments and read by Payment, PaidBefore and MarkApplication. Ids and Payments
// run in parallel: the same index means the same payment, so neither may be sorted or filtered
// alone.
struct Paid {  // what the chosen payments come to
  Money Amount = 0;
  QDate Day = {};
  QStringList Ids = {};  // as the instalments keep them
  bool ByPost = false;
  std::vector<PaymentKey> Payments = {};
};

// The window keeps no list of its own: what is chosen is read from the two grids and radio groups
// at the moment of pairing. Each Open method rebuilds one query from the edits, and Connect ties
// the controls to them.
struct TFParovani : TVanteroForm {
  UI(TOraQuery, QPlatby, QPoplatky)
  DataSource dsPlatby{ &QPlatby }, dsPoplatky{ &QPoplatky };
  UI(TDBGrid, dbPlatby, dbPoplatky)
  UI(TPanel, pStred, pUpravy)
  UI(TGroupBox, gbPlatby, gbPoplatky)
  UI(TRadioGroup, rgCil, rgDohledej, rgZdroj, rgCilPoplatek)
  UI(TEdit, ePrijmeni, eCastka, eSpl1, eSpl2, eCena, ePripsano, eSS, eVS, eCU, eText)
  UI(TComboBox, cbVars)
  UI(TCheckBox, cbBezDiakritiky, cbVyrizene, cbPrepisovani, cbAutomat)
  UI(TButton, bHledej, bSparuj, bOmezPlat, bOmezPop, bSmazatPlatbu, BKonec)

  TFParovani();

 private:
  // The order must match the items of rgCil, because Payment compares its item index with these
  // values.
  enum Target { First, Second, Both };

  void Connect();
  void SetColumns();
  Where SearchByPayment(int mode);
  void OpenFees(int mode = 0);
  void OpenPayments();
  Paid ChosenPayments();
  std::vector<int> ChosenFees();
  QVariantMap Payment(Dataset& fee, const Paid& paid) const;
  void Pair();
  void DeletePayment();

  // A payment needs its number and its faculty to be identified, while a fee is found by its ID
  // alone.
  ChosenRow payment_{ QPlatby, { "ID", "FAKULTA" }, { &eCena, &ePripsano, &eSS, &eVS, &eCU, &eText } };
  ChosenRow fee_{ QPoplatky, { "ID" }, { &ePrijmeni, &eCastka, &eSpl1, &eSpl2 } };
};

TFParovani::TFParovani() : TVanteroForm("FParovani", "Ruční párování plateb a poplatků") {
  const Item centre =
      In(pStred, { rgDohledej("Dohledej podle..."), bHledej("Hledej"),
                                   Row({ rgZdroj("Zdroj (platba)"), rgCil("Cíl (1 poplatek)") }),
                                   rgCilPoplatek("Cíl (poplatek)"), bSparuj("Spáruj"), Spring });
  const Item payments = In(gbPlatby("Platby"), {
    Row({ Label("Částka"), eCena, Label("Připsáno"), ePripsano, Label("SS"), eSS, Label("VS"), eVS, Spring }),
    Row({ Label("Číslo účtu obsahuje"), Fill(eCU), Label("Text, Název"), Fill(eText) }),
    Row({ Label("Typ poplatku"), Fill(cbVars), bOmezPlat("Omezit platby") }), Spring });
  const Item fees = In(gbPoplatky("Poplatky"), {
    Row({ Label("Příjmení obsahuje"), Fill(ePrijmeni), cbBezDiakritiky("bez diakritiky") }),
    Row({ Label("Částka"), eCastka, Label("Splátka 1"), eSpl1, Label("Splátka 2"), eSpl2, Spring }),
    Row({ cbVyrizene("zobrazovat i vyřízené poplatky"), Spring, bOmezPop("Omezit poplatky") }),
    Flow({ cbPrepisovani("zapsat ID a datum i k vyřízeným splátkám"), cbAutomat("automaticky dohledávat v platbách") }) });
  Body({ Fill(Row({ Fill(dbPlatby), centre, Fill(dbPoplatky) })), In(pUpravy, { Row({ Fill(payments), Fill(fees) }) }),
         Buttons({ bSmazatPlatbu("Smazat platbu") }, { BKonec("&Zmiz") }) },
       1240, 640);
  ClosesWithMainWindow = true;
  rgDohledej.SetItems({ "ničeho", "čísla účtu", "částky", "1. splátky", "2. splátky", "spec. symb.", "var. symb." });
  rgDohledej.SetColumns(2);
  rgZdroj.SetItems({ "1 platba", "víc plateb" });
  rgCil.SetItems({ "1. splátka", "2. splátka", "obě splátky" });
  rgCilPoplatek.SetItems({ "1 poplatek", "více poplatků" });
  for (TRadioGroup* group : { &rgDohledej, &rgZdroj, &rgCil, &rgCilPoplatek }) group->SetItemIndex(0);
  for (TEdit* edit : { &eCena, &ePripsano, &eSS, &eVS, &eCastka, &eSpl1, &eSpl2 }) edit->SetMaxLength(10);
  // At the fourth installation the target stays on the first item, so Payment there works with the
  // first instalment.
  rgCil.SetEnabled(!AtFourth());
  // Outside the restricted mode this group stays hidden on its first item, so the fee grid is
  // never switched to multiple selection and a surplus is not accepted because of it.
  rgCilPoplatek.SetVisible(IsRestrictedMode);
  bSmazatPlatbu.SetVisible(AtFourth());
  cbPrepisovani.SetVisible(!AtFourth());
  FillFeeTypeSymbols(cbVars);
  SetColumns();
  Connect();
  OpenFees();
  OpenPayments();
}

void TFParovani::SetColumns() {
  dbPlatby.KeyColumns = { "ID", "FAKULTA" };
  dbPlatby.SetDataSource(&dsPlatby);
  dbPoplatky.SetDataSource(&dsPoplatky);
  SetListColumns(dbPlatby, { { "ZDROJ", "Zdroj", 1, AtFifth() },
                             { "NAZEV_UCTU", "Název účtu", 18 },
                             { "CISLO_UCTU", "Účet", 18 },
                             { "CASTKA", "Částka", 7 },
                             { "SPEC_SMB", "Spec. symb.", 6 },
                             { "VAR_SMB", "Var. symb.", 10 },
                             { "PRIPSANO", "Připsáno", 10 },
                             { "ID", "ID/rok", 10 },
                             { "TEXT", "Text", 50, SameCode(Settings().NegativePaymentFaculty, CurrentFaculty) } });
  SetListColumns(dbPoplatky, { { "JMENO", "Jméno", 20 },
                               { "UCET", "Účet", 20 },
                               { "ACASTKA", "Akt.částka", 7 },
                               { "VARS", "Var.symb.", 10 },
                               { "STAV", "St", 2 },
                               { "SP1CASTKA", "Splátka 1", 7 },
                               { "SP1STAV", "S1", 2 },
                               { "SP2CASTKA", "Splátka 2", 7 },
                               { "SP2STAV", "S2", 2 },
                               { "STCISLO", "Č. indexu", 6 },
                               { "PIDENT", "ID studia", 6 } });
}

void TFParovani::Connect() {
  // Both the search button and the check box repeat the search chosen in rgDohledej. Its first
  // item has index 0, which makes OpenFees use the typed filters instead of the current payment.
  bHledej.OnClick = cbVyrizene.OnClick = [this](TComponent*) { OpenFees(rgDohledej.ItemIndex()); };
  bOmezPop.OnClick = [this](TComponent*) { OpenFees(); };
  bOmezPlat.OnClick = [this](TComponent*) { OpenPayments(); };
  bSparuj.OnClick = [this](TComponent*) { Pair(); };
  bSmazatPlatbu.OnClick = [this](TComponent*) { DeletePayment(); };
  rgZdroj.OnClick = [this](TComponent*) { dbPlatby.SetMultiSelect(rgZdroj.ItemIndex() == 1); };
  rgCilPoplatek.OnClick = [this](TComponent*) {
    const bool several = rgCilPoplatek.ItemIndex() == 1;
    // Several fees can be paid only from one payment and only in their first instalment, so both
    // groups are put back to their first items before they are disabled.
    if (several) {
      rgCil.SetItemIndex(First);
      rgZdroj.SetItemIndex(0);
    }
    dbPoplatky.SetMultiSelect(several);
    rgZdroj.SetEnabled(!several);
    // The fourth installation must be tested again here, or a return to one fee would enable the
    // target that the constructor has disabled.
    rgCil.SetEnabled(!several && !AtFourth());
  };
  dbPlatby.OnCellClick = [this](GridColumn&) { payment_.Choose(); };
  dbPoplatky.OnCellClick = [this](GridColumn& column) {
    fee_.Choose();
    if (!cbAutomat.Checked() || !HasRow(QPoplatky)) return;
    // The search is handed the two edits that OpenPayments reads, so it has to run before the
    // payments are reopened.
    SearchForClickedFee(QPoplatky, column, eText, eCena);
    OpenPayments();
  };
  dbPoplatky.OnCellStyle = [this](Field&, CellStyle& style) {
    if (QPoplatky["STAV"].Text() == "F") style.Ground = kInvalidColor;
  };
  // OpenManualPairing creates the window with new and keeps no pointer to it, so the window has to
  // free itself when it closes.
  OnClose = [this] { FreeLater(); };
}

Where TFParovani::SearchByPayment(int mode) {
  // Without a payment row there is no value to search by, and the fields read below would have no
  // row behind them.
  if (!HasRow(QPlatby)) return {};
  // The order follows the items of rgDohledej after the first: mode 3 is the first instalment and
  // compares SP1CASTKA with the amount of the payment. Leading zeros of the specific symbol are
  // dropped, so '0012345' finds PIDENT 12345. At the fourth installation the variable symbol '123'
  // also finds a fee stored with '0123'.
  const std::pair<QString, const char*> searches[] = {
    { PayerAccount() + " = :GIVEN", "CISLO_UCTU" },
    { "ACASTKA = :GIVEN", "CASTKA" },
    { "SP1CASTKA = :GIVEN", "CASTKA" },
    { "SP2CASTKA = :GIVEN", "CASTKA" },
    { "to_char(PIDENT) = ltrim(:GIVEN, '0')", "SPEC_SMB" },
    { AtFourth() ? "VARS in (:GIVEN, '0' || :GIVEN)" : "VARS = :GIVEN", "VAR_SMB" },
  };
  // Mode 0 must not get here: OpenFees calls this for positive modes only, and mode 1 is the first
  // entry.
  const auto& [condition, column] = searches[mode - 1];
  return { condition, { { "GIVEN", QPlatby[column].Value() } } };
}

void TFParovani::OpenFees(int mode) {
  payment_.Keep();
  Where where = WorksOnApplications() ? kApplicantFeeTypes : kStudyFeeTypes;
  AddCondition(where, cbVyrizene.Checked() ? "STAV in ('S', 'F')" : "STAV = 'S'");
  if (InFacultyView()) AddEqual(where, PayerColumn("FAK"), CurrentFaculty);
  if (mode > 0) {
    // A search by payment replaces the typed filters rather than narrowing them, while the
    // conditions on state, fee type and faculty above hold in both cases.
    AddCondition(where, SearchByPayment(mode));
  } else {
    const QString surname = PayerColumn("PRIJMENI");
    if (const QString part = ePrijmeni.Text().trimmed(); !part.isEmpty()) {
      // Without the tick both sides are lowered, the column in SQL and the typed part here, so
      // 'NOV' finds 'Novák'.
      AddSearchCondition(where, cbBezDiakritiky.Checked() ? SearchCondition{ surname, part }
                                                          : SearchCondition{ "lower(" + surname + ")", part.toLower(),
                                                                             Match::Contains, true });
    }
    AddAmount(where, "ACASTKA", eCastka);
    AddAmount(where, "SP1CASTKA", eSpl1);
    AddAmount(where, "SP2CASTKA", eSpl2);
  }
  // The first argument is the bare prefix of the payer's columns, so one text serves both
  // applicants and students. An account that consists of the slash alone becomes null. All
  // arguments go into a single arg call, which does not search the inserted texts for further
  // placeholders.
  const QString select = QString(R"(
    select ID, PIDENT, %1PRIJMENI || ' ' || %1JMENO JMENO, nullif(%2, '/') UCET, %1STCISLO STCISLO, ACASTKA, VARS,
           SPECSYMB, STAV, SP1CASTKA, SP1STAV, SP2CASTKA, SP2STAV
      from POPLATKY join %3 on %1IDENT = PIDENT)")
                             .arg(PayerColumn(""), PayerAccount(), PayerTable());
  fee_.Choose();
  // ChosenFees reads the selection as row numbers, which would point at other fees once the list
  // is reloaded.
  dbPoplatky.ClearSelection();
  OpenList(QPoplatky, select, where, "JMENO, ID", "Nezdařilo se otevření dotazu na Poplatky");
}

// This installation sees only credits for its programmes that no instalment names yet.
Where UnusedProgrammePayments() {
  // The programme code is read from the third to the eighth character of the variable symbol:
  // '9912345600' gives '123456'.
  const QStringList programmes =
      WorksOnApplications() ? QStringList{ Settings().ApplicantProgrammeCodeE } : Settings().ProgrammeCodesE.Codes();
  Where where = "ZNAMENKO = '+' and ZDROJ in ('P', 'F') and " + InList("substr(VAR_SMB, 3, 6)", programmes);
  // The first character of a stored number is skipped, because ChosenPayments puts a letter before
  // it at this installation: 'B4711' is compared as '4711'. Fees in state 'O' do not make a
  // payment used.
  AddCondition(where, "not exists (select 1 from POPLATKY where STAV <> 'O' and " +
                          (WorksOnApplications() ? kApplicantFeeTypes : kStudyFeeTypes) +
                          " and to_char(FISPRIJ.ID) in (substr(SP1BANID, 2), substr(SP2BANID, 2)))");
  if (!WorksOnApplications()) return where;
  // When the calendar has no such date, the invalid day adds no condition and the payments are not
  // limited by age.
  const QDate since =
      GetCalendarDate({ "OD", "WPRIJRIZ", GetFacultyParams().uchSkR, CurrentFaculty }).value_or(QDate());
  if (since.isValid()) AddCondition(where, { "PRIPSANO >= :SINCE", { { "SINCE", since } } });
  return where;
}

void TFParovani::OpenPayments() {
  Where where = AtFifth() ? UnusedProgrammePayments() : Where();
  if (InFacultyView()) AddEqual(where, "FAKULTA", CurrentFaculty);
  AddAmount(where, "CASTKA", eCena);
  AddPaymentDay(where, ePripsano);
  AddEqual(where, "SPEC_SMB", eSS.Text().trimmed());
  AddEqual(where, "VAR_SMB", eVS.Text().trimmed());
  if (!eCU.Text().trimmed().isEmpty()) AddSearchCondition(where, { "CISLO_UCTU", eCU.Text(), Match::Contains, true });
  // Both columns are searched as one text. The tilde keeps a match from running over the border:
  // 'AB' and 'CD' give 'AB~CD', which does not contain 'BC'.
  if (!eText.Text().trimmed().isEmpty()) AddSearchCondition(where, { "TEXT || '~' || NAZEV_UCTU", eText.Text() });
  if (const QString symbol = cbVars.Data(cbVars.ItemIndex()).toString(); !symbol.isEmpty()) {
    // At the fifth installation two characters at each end of the symbol may differ: '9912345600'
    // becomes '__123456__', where each underscore stands for any one character in LIKE. Elsewhere
    // the symbol itself is the pattern.
    const QString pattern = AtFifth() ? "__" + symbol.mid(2, symbol.size() - 4) + "__" : symbol;
    AddCondition(where, { "VAR_SMB like :OF_TYPE", { { "OF_TYPE", pattern } } });
  }
  // The amount gets the alias CASTKA, and it is this value that ChosenPayments sums and Payment
  // compares with the fee.
  const QString select = "select ID, FAKULTA, ZDROJ, NAZEV_UCTU, CISLO_UCTU, " + kSignedAmount +
                         " CASTKA, SPEC_SMB, VAR_SMB, PRIPSANO, TEXT from FISPRIJ";
  fee_.Keep();
  payment_.Choose();
  dbPlatby.ClearSelection();
  OpenList(QPlatby, select, where, "PRIPSANO, ID", "Chyba dotazu na nespárované platby");
}

Paid TFParovani::ChosenPayments() {
  const bool several = rgZdroj.ItemIndex() == 1;
  // The choice of several payments demands at least two selected rows. With the choice of one, the
  // current row counts and the selection is not read.
  if (several && dbPlatby.SelectedCount() < 2) throw Error("Není vybráno 2 a více plateb...");
  Paid paid;
  for (const int row : several ? dbPlatby.SelectedRows() : std::vector{ QPlatby.Row() }) {
    const Dataset::RowScope chosen(QPlatby, row);
    const bool byPost = QPlatby["ZDROJ"].Text() == "P";
    // The first chosen payment decides for the whole group whether it came by post, which later
    // selects the code for the application.
    if (paid.Ids.isEmpty()) paid.ByPost = byPost;
    paid.Amount += QPlatby["CASTKA"].AsMoney();
    // The latest day wins: payments of 3 and 10 March are written as paid on 10 March. The empty
    // starting day is lower than any valid one.
    paid.Day = std::max(paid.Day, QPlatby["PRIPSANO"].AsDay());
    // The number takes the form in which the instalments store it. At the fifth installation
    // payment 4711 becomes 'P4711' when it came by post and 'B4711' otherwise; elsewhere it stays
    // '4711'. UnusedProgrammePayments and PaidBefore depend on this form.
    paid.Ids << (!AtFifth() ? "" : byPost ? "P" : "B") + QPlatby["ID"].Text();
    paid.Payments.push_back(PaymentKeyOf(QPlatby));
  }
  return paid;
}

std::vector<int> TFParovani::ChosenFees() {
  std::vector<int> fees;
  // Without a selection the current row is the chosen fee, so the result is never empty once Pair
  // has checked that the list has rows.
  for (const int row : dbPoplatky.SelectedCount() > 0 ? dbPoplatky.SelectedRows() : std::vector{ QPoplatky.Row() }) {
    const Dataset::RowScope chosen(QPoplatky, row);
    fees.push_back(QPoplatky["ID"].AsInt());
  }
  return fees;
}

// The columns that mark the chosen instalments of the fee as paid; throws when they cannot be.
QVariantMap TFParovani::Payment(Dataset& fee, const Paid& paid) const {
  const int target = rgCil.ItemIndex();
  // An instalment is open in state 'S'. The check box waives this test of the state, but never the
  // test of the amount below.
  const auto open = [&](const char* state) { return cbPrepisovani.Checked() || fee[state].Text() == "S"; };
  const auto covers = [&](const char* column) {
    // A surplus passes at the fifth installation or when one payment goes to several fees: 1200
    // then covers an instalment of 1000. Otherwise the sums must be equal. An instalment without
    // an amount is never covered, whatever was paid.
    const bool surplusAllowed = AtFifth() || rgCilPoplatek.ItemIndex() == 1;
    return !fee[column].IsNull() &&
           (surplusAllowed ? paid.Amount >= fee[column].AsMoney() : paid.Amount == fee[column].AsMoney());
  };
  // For both instalments the payments are compared with the amount of the whole fee, not with the
  // halves, but the fee and each half must be open.
  if (target == Both && !(open("STAV") && open("SP1STAV") && open("SP2STAV") && covers("ACASTKA"))) {
    throw Error("Splátky nebo poplatek nejsou ve stavu \"výchozí\" a nebo nesouhlasí částky.");
  }
  if ((target == First && !(open("SP1STAV") && covers("SP1CASTKA"))) ||
      (target == Second && !(open("SP2STAV") && covers("SP2CASTKA")))) {
    throw Error("Vybraná splátka není ve stavu \"výchozí\" nebo nesouhlasí částky.");
  }
  QVariantMap values;
  const auto pay = [&](const QString& instalment, const QString& id) {
    values.insert({ { instalment + "SPLACENO", paid.Day },
                    { instalment + "BANID", id },
                    { instalment + "STAV", "Z" },
                    { instalment + "STAVPOV", {} } });
  };
  if (target != Second) pay("SP1", paid.Ids[0]);
  // With two payments each half gets its own number. A single payment pays both, so '4711' is then
  // written to SP1BANID and SP2BANID alike.
  if (target != First) pay("SP2", paid.Ids.value(1, paid.Ids[0]));
  if (paid.Ids.size() > 1) values["SP2BANID"] = paid.Ids[1];
  return values;
}

// The condition on UPLATBA lets only an application still marked 'N' change. Pair sends a mail
// only where this returns true.
bool MarkApplication(int application, const Paid& paid) {
  if (!AtFifth()) return SetApplicationPaid(application, "A", "UPLATBA = 'N'");
  return SetApplicationPaid(application, paid.ByPost ? "C" : "B", "UPLATBA = 'N' and USKR = :USKR",
                            { { "USKR", QString::number(GetFacultyParams().uchSkR) } });
}

// Other fees that these payments have paid already, also those of the other agenda. Only the instalments know it.
QStringList PaidBefore(const Paid& paid, const std::vector<int>& fees) {
  // An instalment stores the number without the faculty, so the faculty of the payer has to narrow
  // the match. The parentheses around the applicant types are needed because OR binds weaker than
  // AND. The fixed order by ID lets Pair compare two results of this query directly.
  const QString used = R"(
    select ID, SPRIJMENI || ' ' || SJMENO WHO from POPLATKY join STUD on SIDENT = PIDENT
     where STAV <> 'O' and SFAK = :FAK and :ID in (SP1BANID, SP2BANID) and )" +
                       kStudyFeeTypes + R"(
    union all
    select ID, UPRIJMENI || ' ' || UJMENO from POPLATKY join NUCHA on UIDENT = PIDENT
     where STAV <> 'O' and UFAK = :FAK and :ID in (SP1BANID, SP2BANID) and ()" +
                       kApplicantFeeTypes + " or " + OtherApplicantFeeTypes() + ") order by ID";
  QStringList others;
  for (size_t i = 0; i < paid.Payments.size(); ++i) {
    for (Dataset& fee : Rows(used, { { "FAK", paid.Payments[i].Faculty }, { "ID", paid.Ids[qsizetype(i)] } })) {
      // A fee that is being paid now is not reported as another one, even if it already holds the
      // number.
      const bool chosen = std::ranges::find(fees, fee["ID"].AsInt()) != fees.end();
      if (!chosen) others << fee["WHO"].Text() + " (ID poplatku " + fee["ID"].Text() + ")";
    }
  }
  // A fee paid by two of the chosen payments is found once for each of them.
  others.removeDuplicates();
  return others;
}

// At the fifth installation the list has only unused payments, so a colleague was faster.
void AskAboutUsedPayments(const QStringList& others) {
  if (others.isEmpty()) return;
  const QString used = "Touto platbou už byl uhrazen poplatek: " + others.join(", ") + ".";
  if (AtFifth()) throw Error(used);
  // A refusal throws, so Pair ends before it has opened its transaction.
  if (!AskYesNo(used + "\r\nOpravdu jí chcete uhradit i další", true)) throw Abort();
}

// All questions are asked before the transaction begins, so no rows stay locked while the clerk
// decides. Whatever the answers rested on is therefore checked again under the locks.
void TFParovani::Pair() {
  if (!HasRow(QPlatby) || !HasRow(QPoplatky)) throw Error("Prázdný seznam plateb nebo poplatků.");
  if (dbPlatby.SelectedCount() > 0) payment_.Choose();
  if (dbPoplatky.SelectedCount() > 0) fee_.Choose();
  AskAboutUnchosenRows(fee_, payment_, QPoplatky, QPlatby);
  const Paid paid = ChosenPayments();
  const std::vector<int> fees = ChosenFees();
  const QStringList paidBefore = PaidBefore(paid, fees);
  AskAboutUsedPayments(paidBefore);
  if (fees.size() == 1) AskAboutOtherPayers(paid.Payments, fees[0]);
  std::vector<int> paidApplications;
  DbTransaction together;
  // The sorting is done on a copy, because the order in Paid has to match its Ids. Locking in the
  // order of the keys keeps two clerks with the same payments from each waiting for the other.
  std::vector<PaymentKey> payments = paid.Payments;
  std::sort(payments.begin(), payments.end());
  for (const PaymentKey& payment : payments) LockedPayment(payment);
  // The list is compared with the one that the clerk has seen. A difference means that a payment
  // was used, or released, between the question and the lock.
  if (PaidBefore(paid, fees) != paidBefore) throw Error("Platbu mezitím použil někdo jiný. Nic se nezapsalo.");
  for (const int id : fees) {
    QueryRows fee = LockedFee(id);
    // The state and amounts are checked on the freshly locked row, since the grid may show older
    // values. If one fee fails, the exception leaves before the commit and none of the fees is
    // paid.
    const QVariantMap values = Payment(fee, paid);
    UpdateFee(fee["ID"].AsInt(), values, "Spárování se nezdařilo!");
    BalanceFee(fee["ID"].AsInt());
    // The fee is read again because its state is wanted as it stands after the balancing, while
    // `fee` still holds the row from before the update.
    const bool settled = LockedFee(fee["ID"].AsInt())["STAV"].Text() == "F";
    const bool settlesAdmission = settled && WorksOnApplications() && fee["TYP"].Text().startsWith("UPRIZ");
    if (settlesAdmission && MarkApplication(fee["PIDENT"].AsInt(), paid))
      paidApplications.push_back(fee["PIDENT"].AsInt());
  }
  together.Commit();
  // Mails wait for the commit, so that no applicant hears of a payment that was rolled back.
  for (const int application : paidApplications) {
    if (GetFacultyParams().uchZaplMail)
      Attempt([&] { SendApplicationFeeMail(ApplicationFee::PaidLater, application); });
  }
  for (TDBGrid* grid : { &dbPlatby, &dbPoplatky }) grid->ClearSelection();
  payment_.Reread();
  fee_.Reread();
  if (HostMainWindow) HostMainWindow->RefreshFees();
}

void TFParovani::DeletePayment() {
  if (!HasRow(QPlatby) || !AskYesNo("Opravdu chcete smazat vybranou platbu", true)) return;
  const PaymentKey payment = PaymentKeyOf(QPlatby);
  DbTransaction together;
  // Pair locks the same payment before it writes, so no pairing can slip in between the check for
  // use and the deletion.
  LockedPayment(payment);
  const bool named = !Rows("select ID from POPLATKY join " + PayerTable() + " on " + PayerColumn("IDENT") +
                               " = PIDENT where STAV <> 'O' and " + PayerColumn("FAK") +
                               " = :FAK and to_char(:PAYMENT) in (SP1BANID, SP2BANID)",
                           payment.Values())
                          .Empty();
  if (named || HasLinks(payment)) throw Error("Platba je použita, není možné ji smazat!");
  Change("delete from FISPRIJ where ID = :PAYMENT and FAKULTA = :FAK", payment.Values(),
         "Vymazani platby se nezdarilo.");
  together.Commit();
  payment_.Reread();
}

}  // namespace

void OpenPairingOfInstallation() { KeepsPaymentLinks() ? OpenPaymentPairing() : OpenManualPairing(); }

void OpenManualPairing() {
  // A window that was closed may still exist until it frees itself. Only a visible one is brought
  // back; otherwise a new one is created.
  TForm* open = FindForm("FParovani");
  (open && open->Visible() ? open : new TFParovani)->Show();
}

static const Picture picture("FParovani", [](const QString&) { return new TFParovani; });
