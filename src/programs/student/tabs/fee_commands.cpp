// The buttons of the tab "Poplatky" and the commands of the fees menu.
#include <QElapsedTimer>

#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/bulk_fill/bulk_fill_templates.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/bank_file_window.h"
#include "domain/fees/bulk_fee_actions.h"
#include "domain/fees/bulk_fee_window.h"
#include "domain/fees/fee_computation.h"
#include "domain/fees/fee_detail.h"
#include "domain/fees/fee_letters.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/fee_refunds.h"
#include "domain/fees/fees_overview.h"
#include "domain/fees/generic_pairing.h"
#include "domain/fees/obligation_rule.h"
#include "domain/fees/pairing_window.h"
#include "domain/fees/payment_import.h"
#include "domain/fees/reminder_states.h"
#include "domain/letters/prints/table_report.h"
#include "domain/letters/student/fee_agreement_and_sheet.h"
#include "domain/persons/person_payments_window.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_header_indicators.h"
#include "shell/form_edit_modes.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// Throwing Abort after the message means that this never returns. The checks below can therefore
// be called as plain statements, and the code after them may take their condition as met.
[[noreturn]] static void RefuseWith(const QString& why) {
  ShowMsg(why);
  throw Abort();
}

// Gives the row of the list, QStudVyber, and not of QStud1. It throws when the list has no row, so
// a caller can read columns from the result without testing again.
static Dataset& CurrentStudy(const char* whenNone = "Není vybrán žádný student") {
  if (!HasRow(FStudent->QStudVyber)) RefuseWith(whenNone);
  return FStudent->QStudVyber;
}

// Gives the ID of the row on which the main grid of fees stands and refuses with the caller's own
// words when there is none. A caller may also drop the result and use it as a check alone.
static int CurrentFee(const char* whenNone) {
  if (!HasRow(FStudent->qPopS)) RefuseWith(whenNone);
  return FStudent->qPopS["ID"].AsInt();
}

static void RequireInsertRight() {
  if (!CurrentRights.MayInsert(tbPOPLATKY)) RefuseWith("Nemáte dostatečná práva!!");
}

// Also the warning of the header follows the fees.
void TFStudent::RefreshFees() {
  // With the fees not open there is nothing to read again, and the warning in the header stays as
  // it was.
  if (!qPopS.Active()) return;
  // Reset before the refresh, so that whatever the refresh sets off already finds no fee
  // remembered as the one whose joined fees are shown.
  ShownConsolidationFee = -1;
  RefreshP(qPopS);
  // The test for a row comes first because SIDENT is read from that row. With an empty list the
  // warning is hidden.
  LIDPoplatek.SetVisible(HasRow(QStudVyber) && HasOverdueFees(QStudVyber["SIDENT"].AsInt()));
}

// Runs from DSPop.OnDataChange, so the buttons and the query of joined fees go with the row. It
// must also cope with an empty list, which disables the buttons.
static void FollowFee(TFStudent& f) {
  const bool any = HasRow(f.qPopS);
  SetEnabled({ f.Bdetail, f.BdataVypocet, f.bOdstranit }, any);
  // TYP is read only after the test for a row. Of the types of fees only XSAMO lets this button be
  // enabled.
  EnableAllowed({ f.btnTiskPoplatku }, any && f.qPopS["TYP"].Text() == "XSAMO");
  SynchronizeDetailDataset(f.orqryQPopSXKonsol, "KONSOLIDACE_ID");
}

// Without the right to write, the detail still opens, but with Editable false. A fee of the type
// XKONSOL is opened with OnlyConsolidation set.
static void ShowDetail(TFStudent& f) {
  const int fee = CurrentFee("Není co zobrazit");
  ShowFeeDetail({ .Fee = fee,
                  .Editable = CurrentRights.MayWrite(tbPOPLATKY),
                  .OnlyConsolidation = f.qPopS["TYP"].Text() == "XKONSOL" });
}

// The list stands on the new fee then: who has made a mistake and removes it at once would take another one.
static void ShowNewFee(TFStudent& f, const FeeDetailRequest& request) {
  const int fee = ShowFeeDetail(request);
  // Zero means that there is no new fee to stand on, so the list keeps its rows and its place.
  if (fee == 0) return;
  // The refresh has to precede Locate, because the rows loaded earlier do not contain the new fee.
  RefreshP(f.qPopS);
  f.qPopS.Locate({ "ID" }, { QString::number(fee) });
}

// The checks go from the cheapest to the question: a student in the list, the right to insert,
// then the state of the study. Nothing is created before the detail window, so each way out up to
// there leaves the data untouched.
static void AddFee(TFStudent& f) {
  Dataset& study = CurrentStudy();
  RequireInsertRight();
  FeeDetailRequest request{ .Payer = study["SIDENT"].AsInt(), .Editable = true };
  // The state is read from QStud1, while the payer comes from the row of the list.
  if (IsOneOf(f.QStud1["SSTAV"].Text(), "AZ")) {
    request.OnlyConsolidation = !AtInstallation(Settings().InstallationC);
    const QString valid = "select KOD from POTYPX where KOD = 'XKONSOL' and NEPLATNOST is null";
    // The code list is asked only at the university and only when nothing but a consolidation fee
    // would be allowed. For a study in the state Z, InstallationC goes straight to the question
    // below, the university goes there if XKONSOL is still valid, and other installations refuse.
    if (request.OnlyConsolidation && (!AtUniversity() || Rows(valid).Empty())) {
      RefuseWith("Nelze - student absolvoval či zanechal...");
    }
    const bool goOn =
        request.OnlyConsolidation
            ? AskYesNo(
                  "Student absolvoval či zanechal - lze mu založit pouze konsolidační poplatek. Chcete pokračovat?")
            : AskYesNo("Student absolvoval či zanechal - opravdu mu chcete založit nový poplatek", true);
    if (!goOn) return;
  }
  ShowNewFee(f, request);
  f.GPoplatky.SetFocus();
}

// An agreement needs a fee whose type gives the letter S, whose state is S and which has at least
// one instalment in a state other than F. They are tested in this order, each with its own
// message.
static void PrintAgreement(TFStudent& f) {
  const int fee = CurrentFee("Není co tisknout");
  if (f.qPopS["TYP"].AsLetter() != 'S') RefuseWith("Nejedná se o poplatek spojený se studiem");
  // The state is read from POPLATKY and not from the grid, whose row may be older than the last
  // change.
  const QString state = Value("select STAV from POPLATKY where ID = :FEE", { { "FEE", fee } }).toString();
  if (state != "S") {
    RefuseWith("Poplatek je ve stavu " + Quoted(GetCodeName("POSTAV", state)) +
               ", dohodu o splátkách k němu nelze uzavřít.");
  }
  // An instalment with an empty STAV is not counted, as a comparison with null is not true in SQL.
  // The count is also handed on to the printed agreement.
  const int open = Value("select count(*) from POPSPLATKY where STAV <> 'F' and IDPOP = :FEE", { { "FEE", fee } },
                         "Chyba při zjišťování existence splátek")
                       .toInt();
  if (open == 0) RefuseWith("Pro tento poplatek neexistuje splátkový kalendář.");
  PrintInstalmentAgreement(f.CurrentKey(), QString::number(fee), open);
}

// ---- the periods of study behind a fee

static void PrintPeriods(const QString& table, const Where& periods, bool ofRegister) {
  // Both tables of periods share this report. The flag ofRegister adds the column FINANC_VER with
  // its title and changes the heading, whereas the date in the first column depends on the table
  // alone.
  Dataset& study = CurrentStudy();
  // The table and the text of the condition become part of the statement, so they must come from
  // the code; values typed or stored elsewhere belong in periods.Values, which are passed
  // separately. The lengths of study are held in tenths of a year: 30 is printed as 3. The latest
  // period comes first.
  QueryRows rows = Rows(
      QString(R"(
    select %1, VYSKOLA.NAZEV, VS_ZKR, ODKUD, STUPR, TYPSTUPR, STDOBSTUD / 10 STDOBSTUD, DZAPIS, UKONSTUD, DUKONSTUD, FINANC,
           %2 PRERUSENI, DZAHVETA, DUKOVETA, PO_DUKONSTUD, PO_UKONSTUD, PO_STDOBSTUD / 10 PO_STDOBSTUD, PO_TYPSTUPR,
           PO_DZAPIS, PO_VSFAK, PO_STUPR, PR_VSFAK, PR_STUPR, PR_DZAPIS
      from %3 left join VYSKOLA on VYSKOLA.KOD = VSFAK
     where %4
     order by DZAHVETA desc)")
          .arg(table == "POPSIMS" ? "LASTZMENA" : "ZALOZENA", ofRegister ? "FINANC_VER," : "", table, periods.Text),
      periods.Values, ofRegister ? "Chyba SQL..." : "Chyba dotazu SQL...");
  const QString who = study["SPRIJMENI"].Text() + " " + study["SJMENO"].Text() + ", r.č. " + study["SRODC"].Text();
  // The first entry names the person and the rest follow the selected columns in their order, the
  // empty one standing for the date at %1. That makes 11 titles up to FINANC and 13 after it, so a
  // column added to the select needs its title at the same place.
  QStringList titles = { ofRegister ? "Data ze SIMS: " + who : who,
                         "",
                         ofRegister ? "Fakulta" : "Název fakulty",
                         "VŠ",
                         "Odkud",
                         "Stud. program",
                         "Typ stud. programu",
                         "Stand. doba studia (roky)",
                         "Datum zápisu",
                         "Kód ukončení studia",
                         "Datum ukončení studia",
                         "Kód financování" };
  // Stands exactly where FINANC_VER stands in the select; elsewhere the titles after it would
  // shift by one column.
  if (ofRegister) titles << "Kód verif. financování";
  titles << QStringList{ "Studium/Přerušení",
                         "Začátek věty",
                         "Konec věty",
                         "Poslední - datum ukončení studia",
                         "Poslední - kód ukončení studia",
                         "Poslední - stand. délka studia",
                         "Poslední - typ stud. programu",
                         "Poslední - datum zápisu",
                         "Poslední - fakulta",
                         "Poslední - stud. program",
                         "Př. - fakulta",
                         "Př. - stud. program",
                         "Př. - datum zápisu" };
  PrintTableReport(rows, titles, study["SFAK"].Text());
}

// A menu command can be called while another tab is shown, hence the test of the active page. The
// periods themselves are chosen by conditions made from the fee data of the study, and
// InstallationB has its own form of them.
static void PrintUsedPeriods(TFStudent& f) {
  if (f.SNotes.ActivePage() != &f.TSPoplatky || !HasRow(f.qPopS))
    RefuseWith("Vyberte nejprve poplatek na záložce Poplatky.");
  const TStudP study = LoadFeeStudyData(CurrentStudy()["SIDENT"].AsInt());
  PrintPeriods("POPSIMSA",
               AtInstallation(Settings().InstallationB) ? PopsimsConditionsSims(study) : PopsimsConditions(study),
               true);
}

static void ShowOrigin() {
  TStudP study = LoadFeeStudyData(CurrentStudy()["SIDENT"].AsInt());
  int lastErrorStudy = 0;
  ComputeObligation(study, lastErrorStudy);
  // Refreshed before the refusal below, so the indicator is up to date even when no day of origin
  // was found.
  ShowFeeErrorIndicator();
  if (study.OwesFrom.isNull()) RefuseWith(kOriginUnknown);
  // A day of origin that is today or later is announced as "vznikne", an earlier one as "vznikla".
  ShowMsg("Povinnost platit poplatek za " + GetFeeTypeText(study.typ, study.typ306, FeeText::ShortWord) + " studium " +
          (Clock().date() <= study.OwesFrom ? "vznikne" : "vznikla") + " dne: " + DateToText(study.OwesFrom));
}

// Where the price list of the year has no study fees yet, the computation takes those of the year before.
static QString RemarkOnPrices() {
  // Prices of study fees have a type beginning with S and may be kept under the current faculty or
  // under the code of the installation; either is enough.
  const auto has = [](int year) {
    return Value("select count(*) from POPCENY where SKROK = :YEAR and TYP like 'S%' and FAK in (:FACULTY, :SCHOOL)",
                 { { "YEAR", QString::number(year) }, { "FACULTY", CurrentFaculty }, { "SCHOOL", InstallationCode } })
               .toInt() > 0;
  };
  // There is a remark only if this year has no prices and the year before has some. With none for
  // 2024 and five for 2023 it names both years; with none in either year it stays empty and the
  // question is asked without it.
  return has(FeesAcademicYear) || !has(FeesAcademicYear - 1)
             ? QString()
             : QString("V ceníku nejsou poplatky za studium pro rok %1, použijí se ceny roku %2.\r\n")
                   .arg(FeesAcademicYear)
                   .arg(FeesAcademicYear - 1);
}

static void Compute(TFStudent& f) {
  RequireFeesYear();
  const QString question = "Opravdu chcete spustit výpočty a kontroly\r\npoplatků za studium pro rok %1";
  if (!AskYesNo(RemarkOnPrices() + question.arg(FeesAcademicYear), true)) return;
  QElapsedTimer time;
  time.start();
  // The starting value counts when the run ends by an exception inside Attempt: end is then never
  // assigned and the message speaks of an interruption.
  ComputationEnd end = ComputationEnd::Interrupted;
  Attempt([&] { end = RunFeeComputation({ .WaitsForUser = IsRestrictedMode }); });
  // A run that did not start has changed nothing, so there is neither a refresh nor a message with
  // the time.
  if (end == ComputationEnd::NotStarted) return;
  // Milliseconds to minutes: 90,000 gives 1.5, shown with two decimals and the decimal mark of the
  // locale.
  const QString minutes = QLocale().toString(double(time.elapsed()) / 60'000, 'f', 2) + " min";
  f.MObnovaClick();
  ShowFeeErrorIndicator();
  ShowMsg((end == ComputationEnd::Finished ? "Výpočet dokončen za " : "Výpočet přerušen po ") + minutes);
}

// ---- the problems of the computation

static void ConnectErrors(TFStudent& f) {
  // The handlers below share this query and keep it alive together, as it has no other owner once
  // this function returns.
  const auto errors = std::make_shared<Query>();
  const auto hide = [&f, errors] {
    // The data source lets go of the query before it is closed, so the grid and the memo are no
    // longer tied to it. The indicator comes last because the errors may have been deleted
    // meanwhile.
    f.DS.Attach(nullptr);
    errors->Close();
    f.PError.SetVisible(false);
    ShowFeeErrorIndicator();
  };
  f.BError.OnClick = [&f, errors](TComponent*) {
    errors->Close();
    // The parameter STUDY also serves as the record of whose errors are shown; DSPop.OnDataChange
    // compares it with the current study.
    errors->SetSql("select DT, POLOZKA, CHYBA from POPCHYBY where IDSTUD = :STUDY order by DT, POLOZKA",
                   { { "STUDY", CurrentStudy()["SIDENT"].Value() } });
    RunQuery(*errors, "Chyba dotazu SQL (POPCHYBY)...");
    f.DS.Attach(errors.get());
    f.BError.SetEnabled(false);
    f.PError.SetVisible(true);
  };
  f.BZmiz.OnClick = [hide](TComponent*) { hide(); };
  // Deletes the one error on which the grid stands. The panel stays open while others are left and
  // disappears with the last.
  f.BsmazatChybu.OnClick = [errors, hide](TComponent*) {
    if (HasRow(*errors)) errors->Delete();
    if (!HasRow(*errors)) hide();
  };
  f.DSPop.OnDataChange = [&f, errors, hide](Field*) {
    FollowFee(f);
    // Errors of one student must not stay beside the fees of another: opened for study 100, the
    // panel hides as soon as the current key is 200.
    if (errors->Active() && errors->Params["STUDY"].Value.toString() != f.CurrentKey()) hide();
  };
}

static const StudentCommands commands([](TFStudent& f) {
  // These may change fees.
  const auto changing = [&f](const std::function<void()>& command) {
    // The command is copied into the handler, because the reference refers to a temporary that is
    // gone long before the click. RefreshFees stands outside Attempt, so that a command which
    // broke off halfway is followed by a refresh too.
    return [&f, command](TComponent*) {
      Attempt(command);
      f.RefreshFees();
    };
  };
  f.Bdetail.OnClick = f.GPoplatky.OnDblClick = changing([&f] { ShowDetail(f); });
  f.BPopNew.OnClick = changing([&f] { AddFee(f); });
  // CurrentFee is evaluated while the request is being put together, so without a fee no window
  // opens.
  f.bKopie.OnClick = changing([&f] { ShowNewFee(f, { .CopyOf = CurrentFee("Není co kopírovat"), .Editable = true }); });
  f.Bna2splatky.OnClick = changing([] {
    if (!CurrentRights.MayWrite(tbPOPLATKY)) RefuseWith("Nemáte dostatečná práva!!");
    SplitIntoTwoInstalments(CurrentFee("Není co rozložit"));
  });
  f.bOdstranit.OnClick = changing([&f] {
    // Called for its check alone; AskAndCancelFee works on the row of qPopS itself.
    CurrentFee("Není co odstranit");
    if (AskAndCancelFee(f.qPopS)) f.GPoplatky.SetFocus();
  });
  f.btnTiskPoplatku.OnClick = changing([] { IssueFeeDecisions({ CurrentFee("Není co tisknout") }, false); });
  f.bTiskDohodaSpl.OnClick = [&f](TComponent*) { PrintAgreement(f); };
  f.bbPlatby.OnClick = [](TComponent*) {
    Dataset& study = CurrentStudy();
    const QString number = LoadFeeStudyData(study["SIDENT"].AsInt()).idos;
    ShowPersonPayments({ study["SIDENT"].Text(), number, study["SFAK"].Text(), 'S' });
  };
  // These are the periods stored with the one fee, found by POP_ID, so the heading has just the
  // person and FINANC_VER is left out.
  f.BdataVypocet.OnClick = [](TComponent*) {
    PrintPeriods("POPSIMSA", { "POP_ID = :FEE", { { "FEE", CurrentFee("Není co tisknout") } } }, false);
  };
  ConnectErrors(f);

  f.MSezPov1.OnClick = changing([] {
    OpenFeesOverview();
    // The list is read again before the fees, since changing refreshes the fees only after the
    // command is over.
    RefreshStudentList();
  });
  f.MHrPopl.OnClick = changing([] { ShowBulkFillTemplates('P'); });
  f.MHrPrezk.OnClick = changing([] { ShowBulkFillTemplates('R'); });
  f.MRucPar.OnClick = changing(OpenPairingOfInstallation);
  f.MNactiPlatbyParovani.OnClick = changing(ShowBankFilePairing);
  f.MNoveHrom.OnClick = changing([] {
    CurrentStudy("Není komu generovat");
    RequireInsertRight();
    OpenBulkFees();
  });
  f.MSpustit1.OnClick = changing([&f] { Compute(f); });
  f.MOdkdy1.OnClick = [](TComponent*) { ShowOrigin(); };
  // Searches by the personal number and not by the study, so periods from other studies of the
  // same person are printed as well.
  f.MZazSIMS1.OnClick = [](TComponent*) {
    PrintPeriods("POPSIMS", { "RODC = :RODC", { { "RODC", CurrentStudy()["SRODC"].Text() } } }, true);
  };
  f.MPouziteSIMS1.OnClick = [&f](TComponent*) { PrintUsedPeriods(f); };
  f.MRefundaceFak.OnClick = [](TComponent*) { PrepareFeeRefunds(RefundsTo::Faculties); };
  f.MImpoKc.OnClick = [&f](TComponent*) {
    OpenPaymentsImport();
    // An import can touch fees of many students, so the general refresh takes the place of
    // RefreshFees.
    f.MObnovaClick();
  };
});
