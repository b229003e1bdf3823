/*
 * Builds the form of the fee detail, ties its controls to columns of the fee record and keeps
 * header, tabs, lists and buttons in step with that record. The constructor lays out the controls,
 * opens the fee, settles in mayEdit_ whether it may be changed, binds the controls and then lets
 * the type of the fee decide what is shown. FeeReread repeats the part that depends on stored data
 * and ends with the edit rights, which in turn run ShowCommands. An open edit of an instalment or
 * a call blocks the main buttons, the change of tab and the closing of the window.
 */
#include "domain/fees/client_fee_window.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/bulk_fee_actions.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/fee_payment_text.h"
#include "domain/fees/instalments.h"
#include "domain/fees/payment_records.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "platform/ui/tab_stops.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// The type has two controls in one row, lcbTyp and CBtyp, of which OfferTypes shows one. The
// controls only get their column names here; the constructor ties them to the record with
// BindFields once the fee is open.
Item TFPopEditVQ::BasicBox() {
  rgSemestr.SetItems({ "neurčeno", "zimní", "letní" });
  // Stored values pair with the captions by position, so "zimní" is stored as 1. Both lists must
  // keep the same order and length.
  rgSemestr.Values = { "0", "1", "2" };
  rgSemestr.SetColumns(3);
  rgSemestr.SetFieldLabel("Semestr");
  cbbKonsol.SetCharacters(18);
  lcbTyp.SetCharacters(40);
  return In(gbZaklad("Základní údaje"), { Lines({
    { Named("Typ poplatku"), Row({ Of(lcbTyp, "TYP"), ComboOf(EditTyp, "TYP", CBtyp) }) },
    { Named("Stav popl."), Row({ ComboOf(EditStav, "STAV", cbStav), Named("Datum stavu"), DateOf(DBneplatna, "NEPLATNA") }) },
    { lblKonsol("Č.j. konsol."), Row({ cbbKonsol, Spring, Of(rgSemestr, "SEMESTR") }) },
    { Named("Č.j:"), Row({ Fill(Of(DBcisjed, "CISJED")), btnVlozCJ, Label("Fakulta"), Fill(edFakulta) }) },
    { Named("Variabilní symbol"), Row({ Of(DBvars, "VARS"), Named("Specifický symbol"), Of(DBspecsymb, "SPECSYMB") }) },
    { Named("Rok poplatku"), Row({ Of(dbRok, "ROK"), Named("Rok ceníku"), Of(dbRokPopceny, "ROKPOPCENY"), Spring }) },
    { Named("Datum nabytí právní moci"), DateOf(dbDNabytiPravniMoci, "DNABYTIPRAVNIMOCI",
                                                { Named("Datum vykonatelnosti"), DateOf(dbDVykonovatelnost, "DVYKONAVATELNOST") }) },
    { LPodatelna("Žád. o přezk."), DateOf(dbedtDPODATELNA, "DPODATELNA",
                                          { LDoruceni("Datum doruč. druhoinst. rozh."), DateOf(dbedtDDORUCENI, "DDORUCENI") }) },
    { Named("Orig. rozhodnutí uložen:"), Row({ Fill(Of(dbOrigRozhKde, "ORIGROZHKDE")),
                                               Of(dbPredanoPravnikum, "PREDANOPRAVNIKUM")("předáno právníkům") }) } }) });
}

// Takes the place of gbPrvni when FollowType finds another kind of fee. SP1STAV and SP1SPLACENO
// have a second pair of controls in PaymentBox, so a lock on one of these columns must cover both
// controls, as AssignTags does for fees with instalments.
Item TFPopEditVQ::OtherFeeBox() {
  return In(pOstatni("Ostatní poplatek"), { Lines({
    { Named("Částka"), DateOf(DBxCastka, "CASTKA", { bXDejCastku("<="), ComboOf(EditXMena, "MENA", CBxMena), Label("v Kč"), eXCastkaKC }) },
    { Named("Vznik poplatku"), DateOf(DBxVznik, "VZNIK"), Named("Splatnost"), DateOf(DBaSplatnostr1, "SP1SPLATNOSTR") },
    { Named("Poplatek na období od"), DateOf(DBxPlatnostod, "PLATNOSTOD"), Named("Poplatek na období do"), DateOf(DBxPlatnostdo, "PLATNOSTDO") },
    { Named("Stav úhrady"), ComboOf(EditXStav1, "SP1STAV", cbXSpStav1), Named("Splaceno"), DateOf(DBaSplaceno, "SP1SPLACENO") },
    { Named("Typ"), ComboOf(EditXSpTyp1, "SP1TYP", cbXSpTyp1), Named("Písmeno"),
      Row({ Of(dbedtxPISMENO, "PISMENO"), Named("Bod"), Of(dbedtxBOD, "BOD"), Spring }) } }) });
}

// Only ACASTKA and ASPLATNOST are columns here. The debt and the amount in Kč are plain text boxes
// that ShowHeader makes read-only, and FollowType shows the one in Kč for other kinds of fee
// alone.
Item TFPopEditVQ::FinalBox() {
  return In(gbAktHodnoty("Konečná výše poplatku a konečné datum splatnosti"), { Lines({
    { Named("Výše poplatku"), DateOf(dbACastka, "ACASTKA", { LMena }), Named("Splatnost"), DateOf(dbASplatnost, "ASPLATNOST") },
    { Label("Aktuální výše dluhu"), Row({ eAktVyseDluhu, LAVDmena, Spring }), LACastkaKc("Výše v Kč"), Row({ eACastkaKc, Spring }) } }),
    LPocetSplatek });
}

Item TFPopEditVQ::PaymentBox() {
  return In(gbUhrada("Úhrada"), { Lines({
    { Named("Uhrazená částka"), DateOf(dbUhrazeno, "UHRAZENO"), Named("Datum posl. platby"), DateOf(dbDUhrazeno, "DUHRAZENO") },
    { Named("Stav úhrady"), ComboOf(EditSpStav1, "SP1STAV", cbSpStav1), Named("Splaceno"), DateOf(DBsplaceno1, "SP1SPLACENO") },
    { Named("Č.j. výzvy"), Row({ Fill(Of(DBvyzvaCJ1, "SP1VYZVACJ")), lblCJVyzvyInfo }), Named("Platba evidována"), DateOf(DBevidovano1, "SP1EVIDOVANO") },
    { Named("Výzva odeslána"), DateOf(DBvyzvaOdes1, "SP1VYZVAODES"), Named("Výzva doručena"), DateOf(DBvyzvaDoru1, "SP1VYZVADORU") } }),
    Row({ lblJakZaplaceno, Spring, lblOdepsanaPohledavka }),
    Flow({ bParovani("Párování"), bNebudeVymahan("Nebude vymáhán"), btnTiskVyzva("&Výzva"), btnTiskVyzva2("Výzva 2") }) });
}

TFPopEditVQ::TFPopEditVQ(const FeeDetailRequest& request)
    : FeeDetailWindow("FPopEditVQ", "Detail poplatku VQ", request) {
  // Everybody sees POZNAMKA, but the second note is another column for each level of work. The
  // caption and the column test the same condition and must change together, or a note would be
  // stored under the wrong heading.
  const Item notes = In(gbPoznamky("Poznámky"), {
    Fill(Row({ Fill(Col({ Named("Poznámka"), Fill(Of(mPoznamka1, "POZNAMKA")) })),
               Fill(Col({ LPoznamka2(WorksForWholeInstallation() ? "Poznámka VQ" : "Poznámka FAK"),
                          Fill(Of(mPoznamka2, WorksForWholeInstallation() ? "POZNAMKAU" : "POZNAMKAF")) })) })) });
  const Item fee = In(tsPoplatek("Poplatek"), {
    Fill(Row({ Fill(Col({ BasicBox(), FinalBox(), Spring })),
               Fill(Col({ OtherFeeBox(), FirstDecisionBox(), PaymentBox(), Spring })) })) });
  SetVisible({ pOstatni, lcbTyp }, false);  // they take the places of others
  Body({ Row({ LJmeno, LRodC, LStuPr, LDStuPr, Fill(LStudium), LVarovaniSoucet("Součet splátek není roven celkové částce!!"), Of(dbPopID, "ID") }),
         Fill(In(pgHlavni, { fee, In(tsDruhaInstance("Druhá instance"), { SecondDecisionBox(), Spring }),
                             In(tsPoznamky("Poznámky"), { Fill(notes) }), InstalmentsPage(), ReviewsPage(), CallsPage(), In(tsPlatby("Použité platby"), { Fill(gPlatby) }),
                             PeriodsPage(), In(tsKonsolidace("Konsolidované poplatky"), { Fill(gKonsolidace) }) })),
         BottomRow({ bTiskFormulare("Tisk formuláře") }) },
       1280, 700);
  // Locked for some types only. A day of legal force must not make a request for review of the next fee.
  for (const TDBEdit* edit : { &DBcisjed, &DBvars, &DBspecsymb, &dbDNabytiPravniMoci, &dbDVykonovatelnost })
    KeepTabStop(*edit);
  OpenFee();
  OpenPayer();
  // An empty type passes, because a new fee may not have one yet. The type is read from the
  // record, so OpenFee has to come first.
  mayEdit_ = editable_ && (Type().isEmpty() || MayBePaidHere(Type()));
  // Leaving the edit state here makes the later tests of QPop.Editing() skip the steps that would
  // write to a fee that is only shown.
  if (QPop.Editing() && !mayEdit_) QPop.Cancel();
  if (isNew_) {
    Fee("VYROZUMENI").Set(QString(payer_.vyrozumen));
    if (HasOwnVariableSymbol()) Fee("VARS").Set(payer_.idos);
  }
  ConnectDecisions();
  ConnectInstalments();
  ConnectCalls();
  // The ID stands in the row above the tabs, so BindFields, which goes page by page, does not
  // reach it.
  dbPopID.SetDataSource(&dsPop);
  for (TTabSheet* page : { &tsPoplatek, &tsDruhaInstance, &tsPoznamky }) BindFields(*page, dsPop);
  // Each entry joins a code table with the edit that holds the code and the box that shows its
  // name. CMENA, SPSTAV and SPTYP come twice because the box for other fees has controls of its
  // own for the same columns.
  BindCodes({ { "POSTAV", &EditStav, &cbStav },
              { FeeTypeTable(), &EditTyp, &CBtyp },
              { "CMENA", &EditMena, &cbMena },
              { "CMENA", &EditXMena, &CBxMena },
              { "SPSTAV", &EditSpStav1, &cbSpStav1 },
              { "SPSTAV", &EditXStav1, &cbXSpStav1 },
              { "SPTYP", &EditSpTyp1, &cbSpTyp1 },
              { "SPTYP", &EditXSpTyp1, &cbXSpTyp1 },
              { "STAVSP", &dbSplStav, &cbSplStav } });
  BindCodes({ { "JAKDORUCENO", &dbedtJakDoruceno, &cbbJakDoruceno },
              { "JAKDORUCENO", &dbedtJakDorucenoPrezkum, &cbbJakDorucenoPrezkum } },
            false);
  cbStav.OnChange = cbStav.OnExit;  // the consolidation fee, which a click cannot reach before, is chosen next
  // Must precede FollowType, which sets the empty amount of a new XKONSOL fee to 0.
  if (onlyConsolidation_ && QPop.Editing()) Fee("TYP").Set("XKONSOL");
  ShowHeader();
  ShowTabs();
  OpenReviews();
  OpenLists();
  OfferTypes();
  ConnectAmounts();
  // Needs the lists from OpenLists, which it refreshes, and the header, which sets czechField_ for
  // the print buttons.
  FeeReread();
  FollowType();
  // For a stored fee of an X type this copies ACASTKA to SP1CASTKA, and SP1SPLATNOSTR, if filled,
  // to SP1SPLATNOST. The record can therefore change before anybody has typed.
  if (!isNew_ && QPop.Editing()) CheckEnabled();
  // Neither a tab nor the window is left in the middle of an instalment or a call.
  pgHlavni.OnChanging = [this] { return !QSplatky.Editing() && !QVyzvy.Editing(); };
  // Uses the rule of the tabs first, so MayLeaveInstalments is asked only when no instalment or
  // call is in edit.
  OnCloseQuery = [this] { return pgHlavni.OnChanging() && MayLeaveInstalments(); };
  pgHlavni.OnChange = [this](TComponent*) {
    ShowCommands();
    MarkNotes();
  };
  Begin();
}

// Unlike IsOtherKind, this does not leave out XSAMO.
bool TFPopEditVQ::MayBegin(const QString& type) { return MayBePaidHere(type) && IsOneOf(type, "XUW"); }

void TFPopEditVQ::ShowHeader() {
  LStuPr.SetText("St. prog: " + payer_.stupr);
  LDStuPr.SetText("Dat. zápisu: " + StudyInfo["BEGUN"].Text());
  LVarovaniSoucet.SetInk(clRed);
  LVarovaniSoucet.SetBold();
  LPocetSplatek.SetWordWrap(true);
  DBneplatna.SetHint("při stavu Neplatný, Zrušený");
  edFakulta.SetText(GetCodeName("FAK", Fee("FAKULTA").Text()));
  for (TEdit* shown : { &edFakulta, &eACastkaKc, &eXCastkaKC, &eAktVyseDluhu }) shown->SetReadOnly(true);
  for (TEdit* amount : { &eACastkaKc, &eXCastkaKC, &eAktVyseDluhu, &eRozCastka, &eRozSplatnost }) amount->SetWidth(84);
  for (TComboBox* currency : { &cbMena, &CBxMena }) currency->SetFieldLabel("Měna");
  // A field without a language counts as Czech. The result decides in ShowCommands which letters
  // can be printed.
  const QString language = Value("select JAZYK from OBOR where KOD = :FIELD", { { "FIELD", payer_.obor } }).toString();
  czechField_ = language.isEmpty() || language == "CZE";
  SetVisible({ LPodatelna, dbedtDPODATELNA, LDoruceni, dbedtDDORUCENI }, !WorksOnApplications());
  // AssignTags reads this check even while the box is hidden. Where the user cannot see it, the
  // value set here decides whether amount, currency and dates of a stored fee are open to changes.
  cbSpecEdit.SetChecked(isNew_ || SameCode(Settings().InstallationC, CurrentFaculty));
  cbSpecEdit.SetVisible(RunningProgram == 'S' && (IsRestrictedMode || CurrentRights.akPoplSpecOprav));
  cbSpecEdit.OnClick = [this](TComponent*) { ApplyEditRights(); };
}

void TFPopEditVQ::ShowTabs() {
  const bool students = !WorksOnApplications();
  // Restricted mode shows the reviews even for a new fee. Outside it, a new fee of a student has
  // none of the next three tabs, while one of an applicant still has tsPlatby.
  const bool reviews = IsRestrictedMode || (!isNew_ && students && WorksForWholeUniversity());
  tsPrezkumy.SetTabVisible(reviews);
  tsVypocet.SetTabVisible(reviews && students);
  tsPlatby.SetTabVisible(reviews || !students);
  tsVyzvy.SetTabVisible(students && (IsRestrictedMode || IsFeatureOn(Feature::FeeCalls)));
  tsSplatky.SetTabVisible(!isNew_ && (IsRestrictedMode || InstalmentsAreOn()));
  // The list behind this tab is looked up by the ID of the fee, which a new fee does not have yet.
  tsKonsolidace.SetTabVisible(!isNew_ && Type() == "XKONSOL");
}

// Notes are seen from the other tabs, too.
void TFPopEditVQ::MarkNotes() {
  // Adds two truth values, so blanks alone do not count: text in one note and spaces in the other
  // give "Poznámky (1)".
  const int notes = !mPoznamka1.Text().trimmed().isEmpty() + !mPoznamka2.Text().trimmed().isEmpty();
  tsPoznamky.SetText(notes > 0 ? QString("Poznámky (%1)").arg(notes) : "Poznámky");
}

void TFPopEditVQ::OpenLists() {
  gPlatby.SetDataSource(&dsPla);
  gKonsolidace.SetDataSource(&dsKonsolidace);
  SetListColumns(gPlatby, { { "ID", "ID platby", 12 },
                            { "FAKULTA", "Fakulta", 6 },
                            { "PRIPSANO", "Připsáno", 10 },
                            { "CASTKA", "Částka", 10 },
                            { "CASTKA_MENA", "Měna", 3 },
                            { "POUZITO", "Použito", 10 },
                            { "VAR_SMB", "VS", 10 },
                            { "SPEC_SMB", "SS", 10 },
                            { "NAZEV_UCTU", "Název účtu", 18 },
                            { "CISLO_UCTU", "Číslo účtu", 18 },
                            { "TEXT", "Text", 30 } });
  SetListColumns(gKonsolidace, { { "TYP", "Typ", 8 },
                                 { "ROZHODNUTI", "Rozhodnutí", 10 },
                                 { "PLATNOSTOD", "Období od", 10 },
                                 { "PLATNOSTDO", "Období do", 10 },
                                 { "VARS", "VS", 10 },
                                 { "ACASTKA", "Výše poplatku", 10 },
                                 { "MENA", "Měna", 3 },
                                 { "SP1SPLATNOST", "Původní splatnost", 10 },
                                 { "STAV", "Stav popl.", 2 } });
  // An ID of 0 becomes -1, so that the queries can also be opened for a fee that is not stored
  // yet.
  const QVariantMap fee = { { "FEE", request_.Fee ?: -1 } };
  // A payment is matched by ID and faculty together; the ID alone could join it to a row of
  // another faculty.
  OpenList(QPla,
           "select p.ID, p.FAKULTA, PRIPSANO, " + kSignedAmount + R"( CASTKA, CASTKA_MENA, POUZITO, VAR_SMB, SPEC_SMB,
           NAZEV_UCTU, CISLO_UCTU, TEXT from FISPRIJ p join FISMEZI m on m.ID_FIS = p.ID and m.FAKULTA = p.FAKULTA)",
           { "ID_DLUH = :FEE", fee }, "PRIPSANO, DSPAROVANI", "Nepovedlo se otevřít platby");
  OpenList(orqryKonsolidace, "select * from POPLATKY", { "KONSOLIDACE_ID = :FEE", fee }, "ID", {});
  // AssignTags locks the amount and currency of a consolidation fee by this flag, so it has to be
  // known before FeeReread applies the rights.
  holdsConsolidated_ = HoldsConsolidated(request_.Fee ?: -1);
  QVariantMap relief = { { "FAK", payer_.fak }, { "STUPR", payer_.stupr }, { "BEGUN", StudyInfo["BEGUN"].Value() } };
  relief.insert(fee);
  // Checked only if a single row for this decision, faculty, programme and start of study has all
  // five points set to 'A'. Four of five leave it unchecked, and so do five spread over two rows.
  // AssignTags lets nobody change the box.
  cbOR042007.SetChecked(!Rows(R"(
    select 1 from POPULEVY
     where IDROZHODNUTI = :FEE and BCFAK = :FAK and BCSTUPR = :STUPR and BCSDSTUPR = :BEGUN
       and POD2A = 'A' and POD2B = 'A' and POD2C3 = 'A' and POD2C4 = 'A' and POD2D = 'A')",
                              relief, "Nepovedlo se otevřít dotaz na 04/2007")
                             .Empty());
}

// What follows from the stored fee, at the opening and after others have written to it.
void TFPopEditVQ::FeeReread() {
  if (!mayEdit_ && QPop.Editing()) QPop.Cancel();
  const QString written = Fee("ODPIS").Text().toUpper();
  // An empty value shows "-", 'A' in either case shows "ano", and anything else shows "ne".
  lblOdepsanaPohledavka.SetText(QString("Odepsaná pohledávka: ") + (written.isEmpty() ? "-"
                                                                    : written == "A"  ? "ano"
                                                                                      : "ne"));
  lblJakZaplaceno.SetText(isNew_ ? QString()
                                 : GetFeePaymentText({ .FeeId = Fee("ID").Text(), .FisFaculty = payer_.fak }));
  LPocetSplatek.SetVisible(InstalmentsAreOn());
  LPocetSplatek.SetText("Počet splátek: " + Fee("POCETSPLATEK").Text() +
                        "\r\nDat. splatnosti první neuhr. splátky: " + Fee("MINDSPLATNOSTI_NEUHRSPLAT").Text() +
                        "     Datum splatnosti poslední splátky: " + Fee("MAXDSPLATNOSTI_SPLATEK").Text());
  RefreshP(QPla);
  OpenLatestReview();
  OpenInstalments();
  FillConsolidationFees();
  ShowCallReference();
  ShowAmounts(true);
  // Comes after the instalments are reopened, because it ends in ShowCommands, which asks whether
  // one of them is in edit.
  ApplyEditRights();
  MarkNotes();
}

void TFPopEditVQ::ShowCommands() {
  // Instalments and calls have edit states of their own, apart from that of the fee. While one is
  // open, its own buttons must end it first.
  const bool busy = QSplatky.Editing() || QVyzvy.Editing();
  const bool free = mayEdit_ && !busy;
  const bool letters = free && !isNew_ && RunningProgram == 'S';
  const bool due = !Fee("ASPLATNOST").IsNull();
  SetVisible({ bOKbasic, bCancelBasic, bParovani }, mayEdit_);
  // The close button replaces OK and Cancel in a detail that is only shown, so there is always a
  // way out.
  bZmiz.SetVisible(!mayEdit_);
  SetEnabled({ bOKbasic, bCancelBasic, cbSpecEdit, BstudPop, bNebudeVymahan }, free);
  SetEnabled({ bZmiz, bTiskFormulare }, !busy);
  SetEnabled({ BprZalozit, BprVymazat }, free && !isNew_ && WorksForWholeInstallation());
  bParovani.SetEnabled(free && !isNew_);
  bTiskRozh.SetEnabled(letters && !czechField_);
  // The English call speaks of the fee for study in a foreign language alone.
  btnTiskVyzva.SetEnabled(letters && due && (czechField_ || !IsXSAMO()));
  // A Czech field gets the first call alone. Another field gets both, except for XSAMO, which gets
  // only this second one.
  btnTiskVyzva2.SetEnabled(letters && due && !czechField_);
  // Depends neither on the right to edit nor on an open edit, so it also works in a detail that is
  // only shown. It needs a reference number.
  btnSavePDF.SetEnabled(!isNew_ && !Fee("CISJED").IsNull());
  ShowInstalmentCommands();
  ShowCallCommands();
}

void TFPopEditVQ::SetToday() {
  // This box is not tied to a column, so the date goes in as text, and not while the box is
  // locked. The base method runs in either case.
  if (ActiveControl == &eRozSplatnost && !eRozSplatnost.ReadOnly()) eRozSplatnost.SetText(DateToText(Clock().date()));
  FeeDetailWindow::SetToday();
}

// The key of the picture is that of a fee.
static const Picture picture("FPopEditVQ", [](const QString& fee) {
  // A fallback for a key that is empty or not a number: the highest ID among SDE fees with
  // instalments. The query runs even when the key is good, and gives 0 if there is no such fee.
  const int inInstalments =
      Value("select max(IDPOP) from POPSPLATKY join POPLATKY p on p.ID = IDPOP where TYP = 'SDE'").toInt();
  return new TFPopEditVQ({ .Fee = fee.toInt() ?: inInstalments, .Editable = true });
});
