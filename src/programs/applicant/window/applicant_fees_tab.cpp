/*
 * Shows the fees of the current application in a coloured list and carries out the commands that
 * open, create, cancel or settle them. The follower reads the list through SyncPoplatky while the
 * tab is active and closes it otherwise, so code that uses the list's row checks for one first.
 * Commands that write money ask their questions first and open the transaction afterwards. The
 * commands for the admission fee query the database themselves and do not depend on the tab being
 * open.
 */
#include "programs/applicant/window/applicant_fees_tab.h"

#include "common/feature_switches.h"
#include "common/forms/grid_columns_and_drawing.h"
#include "common/sql/locked_row.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "common/test_mode.h"
#include "domain/agenda/agenda_fields.h"
#include "domain/fees/bulk_fee_actions.h"
#include "domain/fees/bulk_fee_window.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_detail.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/fee_refunds.h"
#include "domain/fees/fee_tab_cells.h"
#include "domain/fees/fees_overview.h"
#include "domain/fees/generic_pairing.h"
#include "domain/fees/money.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_list.h"
#include "platform/one_of.h"
#include "programs/applicant/record/payment_notice.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

static constexpr Color kOtherApplicationColor{ 0xFAE6E6 };

// This one switch decides the condition of the list, the extra column and its legend entry. They
// have to agree, or rows of other applications would appear with nothing to explain them.
static bool RecognitionFeeFollowsPerson() { return IsFeatureOn(Feature::SharedNostrification); }
// CIZI_POPLATEK is no stored column but is computed by the select in SyncPoplatky, so this works
// only on rows of that query.
static bool OfOtherApplication(Dataset& fee) { return fee["CIZI_POPLATEK"].AsFlag(); }

// The ground is chosen from the weakest reason to the strongest: plain window, test mode, invalid
// fee, fee of another application. An invalid fee keeps its ground in all columns, while a valid
// one lets CollectionColor override it column by column. A fee with STAV N that belongs to another
// application is therefore painted in kOtherApplicationColor, not in kInvalidColor.
static void PaintCell(Field& field, CellStyle& style) {
  Dataset& fee = field.Owner();
  const bool invalid = fee["STAV"].Text() == "N" && !AtUniversity();
  Color ground = invalid ? kInvalidColor : IsTestMode() ? kTestGround : clWindow;
  if (OfOtherApplication(fee)) ground = kOtherApplicationColor;
  DrawColoredCell(field, style, invalid ? ground : CollectionColor(fee, field.Name).value_or(ground));
}

// Builds the page once; the rows come later from SyncPoplatky. The grid is read-only, as changes
// go through the fee detail and the buttons.
Item ApplicantFeesTab::FeesPage() {
  qPoplatky.ReadOnly = true;
  AddFeeTabColumns(qPoplatky);
  gPoplatky.SetDataSource(&dsPoplatky);
  SetListColumns(gPoplatky,
                 { { "TYP", "Kód", 11 },
                   { "CTYP", "Typ", 32 },
                   { "VZNIK", "Vznik", 12 },
                   { "VARS", "VS", 13 },
                   { "SPECSYMB", "SS", 13 },
                   { "CASTKA", "Částka", 10, !AtUniversity() },
                   { "ACASTKA", "Výše poplatku", 14 },
                   { "MENA", "Měna", 6 },
                   { "CCASTKA_KC", "Částka Kč", 11 },
                   { "ASPLATNOST", "Splatnost", 12 },
                   { "UHRAZENO", "Uhrazeno", 11 },
                   { "CVYSEDLUHU", "Výše dluhu", 12 },
                   { "STAV", "Stav popl.", 10 },
                   { "SP1STAV", "Stav úhrady", 12 },
                   { "C_XNOSTRI", "Nostrifikace jinde (uident: obor)", 32, RecognitionFeeFollowsPerson() } });
  for (const char* amount : { "CCASTKA_KC", "CVYSEDLUHU" }) gPoplatky.FindColumn(amount)->SetAlignment(Align::Right);
  gPoplatky.OnCellStyle = PaintCell;
  // The swatches are numbered from 1, and their colours have to match what PaintCell draws.
  SetLegend({ { shLegPop[1], kPaidColor, "zaplaceno" },
              { shLegPop[2], kPartlyPaidColor, "částečně uhrazeno" },
              { shLegPop[3], kNotCollectedColor, "nebude vymáháno" },
              { shLegPop[4], kInvalidColor, "neplatné" },
              { shLegPop[5], clYellow, "výzva nebyla zaslána" },
              { shLegPop[6], kNotDeliveredColor, "výzva byla zaslána, ale nebyla doručena" },
              { shLegPop[7], clRed, "výzva byla zaslána a doručena před méně než 10 dny" },
              { shLegPop[8], clBlack, "výzva byla zaslána a doručena před 15 a více dny" },
              { shLegPop[9], kOtherApplicationColor, "poplatek za nostrifikaci u jiné přihlášky",
                RecognitionFeeFollowsPerson() } });
  Items legend{ Label("Barvy:") };
  for (TShape& swatch : shLegPop) legend.push_back(swatch);
  return In(TSPoplatky("Poplatky"),
            { Row({ Label("Třídění:"), LpopT, Label("Filtr:"), LPopF, Spring }), Fill(gPoplatky),
              Flow({ bDetailPop("&DETAIL"), bPopNew("&Nový poplatek"), bOdstranitPop("&Odstranit poplatek"),
                     bInsertPop("Založit poplatek") }),
              Legend(legend) });
}

// ---- the list

// Fees that arose before the admission began do not belong to it. The faculty may already prepare the next one.
static Where SinceStartOfAdmission(TFUchazec& f) {
  // Gives the condition that hides a fee whose VZNIK lies before the start of the admission in the
  // chosen year. A fee without VZNIK stays, and so do all fees when HAR has no WPRIJRIZ row for
  // that year.
  const TParamsF& faculty = ApplicationFacultyParams;
  const int present = IsOneOf(f.Listed("UDRUH").left(1), "BMNDR") ? faculty.uchSkR : faculty.pmAktSkr - 1;
  // The lower year wins. With present 2025, an application of 2024 is measured by 2024 and one of
  // 2026 by 2025; an application without a year (0) takes 2025.
  const int own = f.Listed("USKR").toInt(), year = own > 0 ? std::min(present, own) : present;
  QVariantMap values{ { "SKR", QString::number(year) } };
  // FAK is bound only when the text below names it, so both places must test the same switch.
  if (IsMultiFaculty) values["FAK"] = ApplicationFaculty;
  return { QString(R"((VZNIK is null or not exists (
                         select 1 from HAR h where h.ENUM = "WPRIJRIZ" and h.SKR = :SKR%1 and h.OD > VZNIK)))")
               .arg(IsMultiFaculty ? " and h.FAK = :FAK" : ""),
           values };
}

// Reads the list anew and returns to the fee that was current before, provided that the query
// opened. Without a row in the applicant list the number -1 stands for no application.
static void SyncPoplatky(TFUchazec& f) {
  KeptPlace place(f.qPoplatky, "ID");
  // The parentheses hold the alternatives of fee types together. Without them, "and" would bind
  // tighter than "or", and the limit to the application added below would apply to the last
  // alternative only.
  Where where{ "STAV <> 'O' and (" + kApplicantFeeTypes + " or " + OtherApplicantFeeTypes() + ")",
               { { "PRIHLASKA", f.HasRow() ? f.CurrentKey().toInt() : -1 } } };
  if (RecognitionFeeFollowsPerson()) {
    // The person limits everything, and inside that limit two kinds of fee pass: those of this
    // application, and XNOSTRI fees of any of the person's applications at the same faculty.
    AddCondition(where, { R"(UOIDENT = :OSOBA and (PIDENT = :PRIHLASKA or TYP = "XNOSTRI" and UFAK = :FAKULTA))",
                          { { "OSOBA", f.Listed("UOIDENT").toInt() },
                            { "PRIHLASKA", where.Values["PRIHLASKA"] },
                            { "FAKULTA", ApplicationFaculty } } });
  } else {
    where.Text += " and PIDENT = :PRIHLASKA";
  }
  AddCondition(where, SinceStartOfAdmission(f));
  AddCondition(where, ListedBy({ tbPOPLATKY }));
  f.LPopF.SetText(GetFilterCaptionWithRights(tbPOPLATKY));
  f.LpopT.SetText(GetSortCaption(tbPOPLATKY));
  // ID closes the order, so fees equal in the user's sort keep the same sequence at each reading.
  const QString sort = SortOf({ tbPOPLATKY });
  // For application 100, a fee with PIDENT 100 gets CIZI_POPLATEK N and an empty C_XNOSTRI. A fee
  // with PIDENT 200 gets A and "200: " followed by the UOBOR of that application.
  const QString select = R"(
    select POPLATKY.*, UIDENT, UOBOR, decode(PIDENT, :PRIHLASKA, "N", "A") CIZI_POPLATEK,
           case when PIDENT <> :PRIHLASKA then UIDENT || ": " || UOBOR end C_XNOSTRI
      from POPLATKY join NUCHA on UIDENT = PIDENT)";
  if (OpenList(f.qPoplatky, select, where, sort.isEmpty() ? "ID" : sort + ", ID", "proc. SyncPoplatky")) place.Return();
}

static bool MayChangeFees() { return CurrentRights.MayWrite(tbPOPLATKY) && ApplicationIsOpen(); }

// Runs on every application event, whatever its kind. On another tab it closes the query and
// returns at once, so the buttons are set anew only when the tab is active again.
static const ApplicationFollower follower([](ApplicationEvent) {
  TFUchazec& f = *FUchazec;
  if (f.UNotes.ActivePage() != &f.TSPoplatky) return f.qPoplatky.Close();
  // During the entry of a new application the list stands on somebody else.
  f.QUcha1.Active() && f.QUcha1["UIDENT"].Text() == f.CurrentKey() ? SyncPoplatky(f) : f.qPoplatky.Close();
  SetEnabled({ f.bPopNew, f.bOdstranitPop, f.bInsertPop }, MayChangeFees() && !f.Editing());
  // The detail needs no right to write, because ShowDetail opens it as not editable for those who
  // lack it.
  f.bDetailPop.SetEnabled(!f.Editing());
});

// ---- its buttons

static void ShowDetail(TFUchazec& f) {
  if (!HasRow(f.qPoplatky)) return Beep();
  // MayChangeFees speaks for the application in this window. A fee of another application is
  // therefore shown for reading only, even to a user with full rights.
  ShowFeeDetail({ .Fee = f.qPoplatky["ID"].AsInt(), .Editable = MayChangeFees() && !OfOtherApplication(f.qPoplatky) });
}

// Asks the database rather than the list, which is closed on other tabs and may be filtered. Of
// several admission fees the one with the highest ID is opened; max over no rows gives null, hence
// the test.
static void ShowAdmissionFee(TFUchazec& f) {
  const QVariant fee = Value("select max(ID) from POPLATKY where STAV <> 'O' and TYP like 'UPRIZ%' and PIDENT = :ID",
                             { { "ID", f.CurrentKey().toInt() } });
  if (fee.isNull()) throw Error("Poplatek nenalezen.");
  ShowFeeDetail({ .Fee = fee.toInt(), .Editable = MayChangeFees() });
}

// The next command would be meant for it.
static void StandOnNew(TFUchazec& f, int fee) {
  // The list has to be read again first, since the open query does not know the new ID yet.
  SyncPoplatky(f);
  f.qPoplatky.Locate({ "ID" }, { QString::number(fee) });
}

// Creating asks for the right to insert, while the button is enabled by the right to write, so the
// check here is not a repetition. A result of 0 from the detail means that there is no new fee to
// stand on.
static void NewFeeOfApplication(TFUchazec& f) {
  if (!CurrentRights.MayInsert(tbPOPLATKY)) throw Error("Nemáte dostatečná práva!!");
  if (const int fee = ShowFeeDetail({ .Payer = f.CurrentKey().toInt(), .Editable = true })) StandOnNew(f, fee);
  if (f.gPoplatky.CanFocus()) f.gPoplatky.SetFocus();
}

static void RemoveFee(TFUchazec& f) {
  // Without a row the type is empty and matches neither permitted type, so the one test below also
  // covers an empty list.
  const QString type = HasRow(f.qPoplatky) ? f.qPoplatky["TYP"].Text() : QString();
  const bool removable = (AtInstallation(Settings().InstallationB) && type == "XCZVU") ||
                         (AtInstallation(Settings().InstallationC) && type == "XUPOSTA");
  if (!removable || !MayChangeFees())
    throw Error("Není vybrán poplatek, nejde o povolený typ nebo nemáte právo opravovat poplatky.");
  if (!AskYesNo("Opravdu chcete smazat vybraný poplatek", true)) return;
  try {
    // Only a database error is reworded for the user; any other exception passes on unchanged.
    CancelFee(f.qPoplatky["ID"].AsInt());
  } catch (const DbError& error) {
    throw Error("Nepovedlo se odstranit poplatek.\r\n" + error.Text);
  }
}

// Creates the fee with fixed terms for the current application. An existing one is no obstacle but
// needs the user's consent.
static void InsertCourseFee(TFUchazec& f) {
  constexpr Money kPrice = 7500'00;
  const QVariant present =  // perhaps a colleague's, made since the list was read
      Value("select max(ID) from POPLATKY where PIDENT = :ID and TYP = 'WKURZ' and STAV in ('S', 'F') and " +
                kApplicantFeeTypes,
            { { "ID", f.CurrentKey().toInt() } });
  if (!present.isNull() && !AskYesNo("Přihláška už poplatek za kurz má. Opravdu chcete založit další", true)) return;
  // All dates come from one reading of the server's clock, so they agree even around midnight. On
  // 1 March 2025 the fee is due on 15 March 2025 and valid until 1 March 2026.
  const QDateTime now = GetServerDateTime();
  const QDate today = now.date(), due = today.addDays(14);
  // The transaction starts only after the question, so no lock waits for the user's answer. The
  // payer is locked before the insert, and the commit comes before the list is read again.
  DbTransaction together;
  LockedPayer(f.CurrentKey().toInt());
  // VZNIK is the date of the application, not today. SinceStartOfAdmission compares that very
  // column, so the date decides whether the new fee appears in the list.
  const int fee = InsertFee({ .PIDENT = f.CurrentKey().toInt(),
                              .FAK = f.Listed("UFAK"),
                              .TYP = "WKURZ",
                              .VYROZUMENI = "U",
                              .MENA = "EUR",
                              .ZALOZENA = now,
                              .VZNIK = f.QUchaVyber["UDPRIHL"].AsDay(),
                              .PLATNOSTOD = today,
                              .PLATNOSTDO = today.addDays(365),
                              .ASPLATNOST = due,
                              .SP1SPLATNOST = due,
                              .SP1SPLATNOSTR = due,
                              .CASTKA = kPrice,
                              .ACASTKA = kPrice,
                              .SP1CASTKA = kPrice });
  together.Commit();
  StandOnNew(f, fee);
}

// Sets the application to paid and settles its open admission fee, if there is one. Everything
// that can refuse is tested before the question, and what another user could change meanwhile is
// tested again inside the transaction.
static void MarkAsPaid(TFUchazec& f) {
  const int application = f.CurrentKey().toInt();
  // Counting and locking share this condition; if they differed, the comparison of their numbers
  // below would mean nothing.
  const QString open = " where PIDENT = :ID and STAV = 'S' and TYP like 'UPRIZ%'";
  const QString paid = "Přihláška už je zaplacena.";
  QueryRows row = Rows("select UPLATBA, UZASTAVENEPRIJRIZ, UDUVODZASTAVENI from PRIHLASKA where UIDENT = :ID",
                       { { "ID", application } });
  if (row["UPLATBA"].Text() == "A") throw Error(paid);
  // Its fee is cancelled, and returns with the procedure.
  if (row["UZASTAVENEPRIJRIZ"].AsFlag() && row["UDUVODZASTAVENI"].Text() == "P")
    throw Error("Přijímací řízení je zastavené pro nezaplacený poplatek. Nejdříve zrušte jeho zastavení.");
  // No open fee is allowed, and then only the flag is set. With more than one it would be unclear
  // which to settle.
  const int fees = Value("select count(*) from POPLATKY" + open, { { "ID", application } }).toInt();
  if (fees > 1) {
    throw Error(
        "V poplatcích bylo nalezeno více nespárovaných záznamů, nelze tímto způsobem nastavit příznak na \"Zaplaceno\"");
  }
  // The flag speaks for all fees of the application, and this command settles only that for the admission.
  const Money course = MoneyOf(Value(R"(
    select sum(ACASTKA - nvl(UHRAZENO, 0)) from POPLATKY
     where PIDENT = :ID and TYP = 'XCZVZ' and VYROZUMENI = 'U' and STAV = 'S')",
                                     { { "ID", application } }));
  // The course fee only adds a warning to the question and blocks nothing. With ACASTKA 1000 and
  // UHRAZENO 400 the text names 600.
  const QString owed =
      course > 0 ? "Poplatek za celoživotní vzdělávání (" + MoneyText(course) + ") zůstane neuhrazený.\r\n" : QString();
  if (!AskYesNo(
          owed +
              (fees ? "Daný poplatek není spárovaný s platbou. Skutečně si přejete označit tento poplatek jako uhrazený"
                    : "Opravdu nastavit příznak na \"Zaplaceno\""),
          true))
    return;

  const QString caption = "Nepodařilo se nastavit \"Zaplaceno\"";
  const QVariantMap values{ { "ID", application }, { "KDO", CurrentLogin } };
  DbTransaction together;
  QVariantList unsettled;
  // The rows stay locked until the transaction ends, so nobody can pair or cancel them between
  // this reading and the change.
  for (Dataset& fee : Rows("select ID from POPLATKY" + open + " for update", { { "ID", application } }, caption))
    unsettled << fee["ID"].Value();
  // The user agreed to a question worded by the earlier count. If it was 0 and a fee has arisen
  // since, the command stops instead of settling a fee that was never mentioned.
  if (unsettled.size() != fees) throw Error("Poplatky přihlášky mezitím změnil jiný uživatel, akci zopakujte.");
  if (fees) MarkFeesPaid(unsettled);
  // A null flag counts as unpaid through nvl, as a plain comparison with null would skip the row.
  // If a colleague has set the flag meanwhile, no row changes and the error leaves before the
  // commit.
  if (!Change(
          "update PRIHLASKA set UPLATBA = 'A', UKDO = :KDO, UDT = sysdate where UIDENT = :ID and nvl(UPLATBA, '-') <> 'A'",
          values, caption))
    throw Error(paid);
  together.Commit();
  // The mail follows the commit, so it never announces a payment that was not stored, and its
  // failure cannot take the payment back.
  if (ApplicationFacultyParams.uchZaplMail)
    Attempt([&] { SendApplicationFeeMail(DruhMailuPlatby("A", false), application); });
  ShowMsg("Hotovo");
}

// The application itself says whether it is paid.
void TFUchazec::RefreshFees() {
  // Nothing is reloaded while the application is being edited.
  if (!Editing()) ReloadApplication();
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.bDetailPop.OnClick = Refreshing(ShowDetail, {});
  f.gPoplatky.OnDblClick = [&f](TComponent*) { f.bDetailPop.Click(); };
  f.bPopNew.OnClick = Refreshing(NewFeeOfApplication, {});
  f.bOdstranitPop.OnClick = Refreshing(RemoveFee, {});
  f.bInsertPop.OnClick = Refreshing(InsertCourseFee, {});
  f.TUPlatba.OnClick = Refreshing(MarkAsPaid, {});

  f.MPopPRdetail.OnClick = Refreshing(ShowAdmissionFee, {});
  f.MHromGener.OnClick = Refreshing([](TFUchazec&) { OpenBulkFees(); }, "Není komu generovat.");
  f.MRefundaceFak.OnClick = [](TComponent*) { PrepareFeeRefunds(RefundsTo::Faculties); };
  // Both menu items share the handler and the sender tells them apart. The selection is refreshed
  // after either window, as both deal with fees of many applications.
  f.MPoplPrehled.OnClick = f.MPoplParovani.OnClick = [&f](TComponent* sender) {
    sender == &f.MPoplPrehled ? OpenFeesOverview() : OpenPairingOfInstallation();
    RefreshApplicantSelection();
  };
});
