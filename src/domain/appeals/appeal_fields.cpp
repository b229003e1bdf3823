/*
 * Ties the controls of an appeal to their columns, sets their choices, limits and visibility, and
 * lays them out in boxes. DescribeFields does the former; PapersAndAddresses and DecisionBoxes
 * give the same controls their captions and return the layout. All three read WholeRecord of the
 * program variant: the layout holds the controls of both variants, and DescribeFields hides those
 * that do not apply.
 */
#include "domain/appeals/appeal_fields.h"

#include "domain/agenda/agenda_fields.h"
#include "shell/program_variant.h"

// The columns of fields whose names are older than they are.
static void BindColumns(AppealFields& f) {
  // A column cannot be told from the control's name: DBEdit9 holds UPCISLOARCHU, and
  // chbUplneOduvodneni holds UIOTISK. Similar ones belong to different people: eUPSTAT and dbedtDS
  // go with the contact columns UPSTAT and UDS, edStat and dbedtIDDS with UPMSTAT and UPMDS of the
  // representative.
  const std::pair<BoundControl*, const char*> columns[] = {
    { &f.dbeUPID, "UPID" },
    { &f.dbeUPCJ, "UPCJ" },
    { &f.dbeUPPID, "UPPID" },
    { &f.dbeUPREFERENT, "UPREFERENT" },
    { &f.dbeUPSPISOVYZNAK, "UPSPISOVYZNAK" },
    { &f.dbeUPMISTOULOZENI, "UPMISTOULOZENI" },
    { &f.DBEdit8, "UPPOCETLISTU" },
    { &f.DBEdit9, "UPCISLOARCHU" },
    { &f.DBEdit10, "UPPOCETPRILOH" },
    { &f.chbVracenoNaFak, "UPVRACENONAFAK" },
    { &f.chbVracenoNaFakSt, "UPVRACENONAFAKST" },
    { &f.chbPrijatDoplnovaci, "UVPRDOPLNOVACI" },
    { &f.rgUPDoruceno, "UPDORUCENO" },
    { &f.dbeUPODPOVEDDO, "UPODPOVEDDO" },
    { &f.EUPULICE, "UPULICE" },
    { &f.EUPBYT, "UPBYT" },
    { &f.EUPPSC, "UPPSC" },
    { &f.EUPMESTO, "UPMESTO" },
    { &f.eUPSTAT, "UPSTAT" },
    { &f.dbedtEmail, "UMAIL" },
    { &f.dbedtDS, "UDS" },
    { &f.chbTrvalaAdresa, "UPTRVADR" },
    { &f.DBRGTypOs, "UPMTYPOSOBY" },
    { &f.edZastupce, "UPMJMENOZAST" },
    { &f.edDatCis, "UPMDATNAREVIDC" },
    { &f.edAdresa, "UPMULICE" },
    { &f.edMesto, "UPMMESTO" },
    { &f.edStat, "UPMSTAT" },
    { &f.edPSC, "UPMPSC" },
    { &f.dbedtIDDS, "UPMDS" },
    { &f.dbmPoznamka, "UPPOZNAMKA" },
    { &f.dbeUPDVYSLEDEK, "UPDVYSLEDEK" },
    { &f.chbPrijmout, "UPVYSLEDEK" },
    { &f.chbZverejnit, "UPZVEREJNIT" },
    { &f.chbUplneOduvodneni, "UIOTISK" },
    { &f.chbZpetvzeti, "UPZPETVZETI" },
    { &f.chbMaVady, "UPMAVADY" },
    { &f.chbOpozdena, "UPIROPOZD" },
    { &f.chbNeopravnena, "UPIRNEOPR" },
    { &f.chbNeniOdvolani, "UPIRNENI" },
    { &f.chbZrusenoRozhodnuti, "UPZRUSENOVPR" },
    { &f.chbChybiDuvody, "UPIRCHYBI" },
    { &f.chbVyzvaDuvody, "UPVYZVADUV" },
    { &f.chbVyzvaPodpis, "UPVYZVAPODP" },
    { &f.chbVyzvaPlnaMoc, "UPVYZVAMOC" },
  };
  for (const auto& [control, column] : columns) control->DataField = column;
  // Dates carry their column themselves, so they are bound from Dates() and have no line in the
  // table.
  for (AppealDate* date : f.Dates()) date->Shown.DataField = date->Column;
}

void AppealFields::DescribeFields() {
  const bool whole = Variant().Appeals.WholeRecord;
  BindColumns(*this);
  rgUPDoruceno.SetItems({ "Doručeno", "Nedoručeno", "Neodesláno" });
  // Matched with the items by position: Nedoručeno, the second, is stored as N. A change of order
  // must be made in both lists.
  rgUPDoruceno.Values = QStringList{ "D", "N", "X" };
  rgUPDoruceno.SetColumns(3);
  // The value 2 is stored in both variants, but reads Advokát in one and Právnická osoba in the
  // other.
  DBRGTypOs.SetItems({ "Není podána", "Fyzická osoba", whole ? "Advokát" : "Právnická osoba" });
  DBRGTypOs.Values = QStringList{ "0", "1", "2" };
  DBRGTypOs.SetColumns(3);
  // Some of these are bound to columns but not to be typed into, such as the document's ID;
  // ETUPReferent, ETUPSTAT and edStatText stand beside a code field in the layout.
  for (TEdit* shown : std::initializer_list<TEdit*>{ &dbeUPID, &dbeUPCJ, &dbeUPPID, &ETUPReferent, &ETUPSTAT,
                                                     &edStatText, &dbedtEmail, &dbedtDS })
    LockDisplay(*shown);
  for (TDBEdit* code : { &eUPSTAT, &edStat }) code->SetMaxLength(3);
  for (TDBEdit* postcode : { &EUPPSC, &edPSC }) postcode->SetMaxLength(10);
  dbedtIDDS.SetMaxLength(7);
  // Two digits, so at most 99 days for the answer.
  dbeUPODPOVEDDO.SetMaxLength(2);
  // Room for a date written as dd.mm.yyyy.
  dbeUPDVYSLEDEK.SetMaxLength(10);
  dbmPoznamka.SetMaxLength(4000);
  dbmPoznamka.SetMinHeight(44);
  for (TDBEdit* wide : { &dbeUPCJ, &dbeUPSPISOVYZNAK, &DBEdit9 }) wide->SetWidth(220);
  BackAtFaculty.Shown.SetHint("Datum vrácení nedoručené žádosti na fakultu");
  chbOpozdena.SetHint("Odvolání bylo podáno opožděně.");
  chbNeopravnena.SetHint("Odvolání bylo podáno neoprávněnou osobou.");
  stVyrazeno.SetBold();
  stVyrazeno.SetInk(clRed);
  LVarovaniDS.SetInk(clRed);
  LAdresy.SetWordWrap(true);
  // An & in an address is then shown as it is, instead of underlining the next letter.
  LAdresy.SetAccelerator(false);
  // Only the appeals program records these.
  SetVisible({ grpVyzvyZI, rgUPDoruceno, Dispatched.Label, Dispatched.Shown, chbVracenoNaFak, chbVracenoNaFakSt, LEmail,
               dbedtEmail, LDatovaSchranka, dbedtDS, LIDDS, dbedtIDDS, LVarovaniDS, grpVyzvy },
             whole);
  // The opposite of the group above: LDoruceniRozh is laid out right after rgUPDoruceno, and just
  // one of the two is seen.
  SetVisible({ LDoruceniRozh }, !whole);
  for (AppealDate* date : Dates()) date->Picker.SetVisible(false);  // only during an edit
}

// The picker has its place beside the shown date even while hidden, so an edit only has to make it
// visible.
static Item DateField(AppealDate& date) { return Row({ date.Shown, date.Picker, Spring }); }

// Each line holds pairs of label and field, two pairs at most. Further controls share a cell
// through Row, as dbeUPPID does with dbeUPID, so that the columns of the box stay aligned. Nothing
// is left out here for a variant; only captions differ.
Items AppealFields::PapersAndAddresses() {
  const bool whole = Variant().Appeals.WholeRecord;
  // clang-format off
  const Item papers = In(gbSpis("Spis"), {
    Lines({
      { LUPCJ("Číslo jednací:"), dbeUPCJ, LUPID("ID dokumentu:"), Row({ dbeUPID, LUPPID("ID rozhodnutí:"), dbeUPPID, Spring }) },
      { LUPREFERENT("Referent:"), Coded(dbeUPREFERENT, ETUPReferent, BTUPReferent), LUPSPISOVYZNAK("Spis. a skart. znak:"), dbeUPSPISOVYZNAK },
      { LUPMISTOULOZENI("Místo uložení:"), dbeUPMISTOULOZENI, LUPCISLOARCHU("Číslo archu:"), DBEdit9 },
      { LUPPOCETLISTU("Počet stran:"), Row({ DBEdit8, Spring }), LUPPOCETPRILOH("Počet příloh:"),
        Row({ DBEdit10, Gap(12), LStavSpisu("Stav spisu:"), lblUkazStavSpisu, Spring }) } }),
    Flow({ dbchkZkontrolovano("Zkontrolováno"), chbVracenoNaFak("Vráceno na fakultu"), chbVracenoNaFakSt("Storno - vráceno na fak."),
           chbPrijatDoplnovaci("Přijat v doplňovacím řízení"), stVyrazeno("Vyřazeno"), LKdoKdy }) });

  const Item dates = In(gbTerminy("Termíny"), {
    Lines({
      { AtFaculty.Label("Datum přijetí na fakultu:"), DateField(AtFaculty), AtRectorate.Label("Datum přijetí na VESK:"), DateField(AtRectorate) },
      { Dispatched.Label("Datum vypravení:"), DateField(Dispatched), Delivered.Label("Datum (ne)doručení:"), DateField(Delivered) },
      { Closed.Label("Datum uzavření:"), DateField(Closed), BackAtFaculty.Label("Dat. vrác. na fakultu:"), DateField(BackAtFaculty) } }),
    rgUPDoruceno("Rozhodnutí"), LDoruceniRozh });

  // The whole box is hidden unless WholeRecord is set.
  const Item calls = In(grpVyzvyZI("Výzva"), {
    Lines({
      { CallDispatched.Label("Datum vypravení výzvy:"), DateField(CallDispatched), CallDelivered.Label("Datum (ne)doručení výzvy:"), DateField(CallDelivered) },
      { LUPODPOVEDDO("Počet dní na odpověď:"), Row({ dbeUPODPOVEDDO, Spring }) } }) });

  // Without WholeRecord the e-mail and its label are hidden, so the last line shows only the
  // state.
  const Item contact = In(gbKontakt(whole ? "Kontakt pro odeslání rozhodnutí" : "Kontaktní údaje"), {
    LAdresy,
    Lines({
      { LUPULICE("Adresa"), EUPULICE, LUPBYT("Upřesnění bytu"), EUPBYT },
      { LUPMESTO("Obec/Město"), EUPMESTO, LUPPSC("PSČ"), Row({ EUPPSC, chbTrvalaAdresa("Trvalá adresa"), Spring }) },
      { LUPSTAT("Stát"), Coded(eUPSTAT, ETUPSTAT, BTUPSTAT), LEmail("E-mail"), dbedtEmail } }) });

  // Both data boxes stand in one line: the representative's, which can be typed, and the locked
  // one from UDS. Without WholeRecord that line and the warning are hidden, and the box ends with
  // town and state.
  const Item representative = In(gbPlnaMoc("Plná moc"), {
    DBRGTypOs("Zastupující osoba"),
    Lines({
      { LZastupce("Jméno zástupce"), edZastupce, LDatCis("Datum narození"), edDatCis },
      { LAdresaZast("Adresa"), edAdresa, LPSCZast("PSČ"), edPSC },
      { LMestoZast("Obec/Město"), edMesto, LStatZast("Stát"), Coded(edStat, edStatText, BTUPSTATPM) },
      { LIDDS("Datová schránka zástupce"), dbedtIDDS, LDatovaSchranka("Datová schránka"), dbedtDS } }),
    LVarovaniDS("Varování: datová schránka nepodléhá kontrole existence") });
  // clang-format on
  return { papers, dates, calls, contact, representative, LPoznamka("Poznámka"), dbmPoznamka };
}

// Five boxes side by side, of which grpVyzvy is seen only with WholeRecord. Without it the
// separate box for a missing signature is gone, and the caption of chbMaVady names the signature
// as well. The captions are given here, the columns in BindColumns: chbNeopravnena reads Nedodání
// plné moci and is stored in UPIRNEOPR.
Item AppealFields::DecisionBoxes() {
  const bool whole = Variant().Appeals.WholeRecord;
  // clang-format off
  return Row({
    In(GroupBox3("Rozhodnutí"), {
      Row({ LUPDVYSLEDEK("Datum rozhodnutí"), dbeUPDVYSLEDEK, Spring }),
      Row({ chbPrijmout("Přijmout"), chbZverejnit("Zveřejnit výsledek"), Spring }), chbUplneOduvodneni("Úplné odůvodnění"), Spring }),
    In(grpZastaveni("Zastavení řízení z důvodu"), {
      chbZpetvzeti("Zpětvzetí"), chbMaVady(whole ? "Neodstr. vad" : "Neodstr. vad/podpis"), Spring }),
    In(dbDuvNe("Zamítnutí"), { chbOpozdena("Opožděné"), chbNeopravnena("Nedodání plné moci"), Spring }),
    In(grpOdvolaniDetail("Odvolání"), {
      chbNeniOdvolani("Nejedná se o odvolání"), chbZrusenoRozhodnuti("Zrušení rozhodnutí děkana"),
      chbChybiDuvody("Neodůvodněné odvolání bez doplnění"), Spring }),
    In(grpVyzvy("Výzvy"), {
      chbVyzvaDuvody("Nedopl. důvody"), chbVyzvaPodpis("Bez podpisu"), chbVyzvaPlnaMoc("Plná moc"), Spring }),
    Spring });
  // clang-format on
}
