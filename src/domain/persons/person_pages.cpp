/*
 * Lays out the four pages of the person window and ties their controls to columns. The link is the
 * control's name: ColumnOf derives the column from it, Title names the label after that column,
 * and LabelOf finds the label again by the same rule. The constructor therefore first sets the
 * columns of check boxes and radio groups, whose names do not fit the rule, and each page function
 * then builds its labels, date texts and groups. Since labels and date texts are created during
 * layout, each page is meant to be built once per form.
 */
#include "domain/persons/person_pages.h"

const std::vector<ChangeDateItem>& ChangeDateItems() {
  // Built on the first call and kept, so the returned reference stays valid. The first text is the
  // column of the date; the pages show many of these same columns through Since, so a renamed
  // column has to be changed in both places.
  static const std::vector<ChangeDateItem> items = {
    { "ODADR", "trvalé adresy", "platí trvalá adresa", true, true },
    { "ODADRP", "doručovací adresy 1", "platí doručovací adresa - student", false, true },
    { "ODVZDPR", "nejvyššího dosaženého vzdělání", "platí nejvyšší dosažené vzdělání", false, true },
    { "ODOBC", "státního občanství", "platí státní občanství", true, true },
    { "ODOBCQ", "kvalifikátoru občanství", "platí kvalifikátor občanství", false, true },
    { "ODTRVCR", "trvalého pobytu v ČR / mimo ČR", "platí/neplatí trvalý pobyt v ČR", true, true },
    { "ODRODST", "rodinného stavu", "platí rodinný stav", true, false },
    { "ODJMENO", "jména", "platí jméno", true, false },
    { "ODPRIJMENI", "příjmení", "platí příjmení", true, false },
    { "ODOBC2", "dalšího státního občanství", "platí další státní občanství", true, false },
    { "ODRODC", "rodného čísla", "platí rodné číslo", true, false },
    { "ODOP", "čísla občanského průkazu", "platí číslo OP", true, false },
    { "ODCPAS1", "čísla pasu 1", "platí číslo pasu 1", true, false },
    { "ODCPAS2", "čísla pasu 2", "platí číslo pasu 2", true, false },
    { "ODMAIL", "e-mailové adresy", "platí e-mailová adresa", false, false },
    { "ODURL", "URL", "platí URL", false, false },
    { "ODMOBIL", "mobilního telefonu", "platí číslo mobil. telefonu", true, false },
    { "ODTELEF1", "telefonu 1", "platí číslo telefonu 1", true, false },
    { "ODTELEF2", "telefonu 2", "platí číslo telefonu 2", true, false },
    { "ODZTP", "ZTP", "platí ZTP", false, false },
    { "ODZDRAVI", "zdravotního znevýhodnění", "platí zdravotní omezení", false, false },
  };
  return items;
}

// Without a DataField the first four letters of the name are cut off: EditOJmeno and MemoOZastupce
// give OJMENO and OZASTUPCE. A control that is not bound to data gives an empty text.
QString ColumnOf(const TControl& control) {
  const auto* bound = dynamic_cast<const BoundControl*>(&control);
  if (!bound) return {};
  return (bound->DataField.isEmpty() ? control.Name.mid(4) : bound->DataField).toUpper();
}

// Works only after Title has made the label for this control on the same form. For EditOUcet it
// looks for "LOUCET".
TLabel& LabelOf(const TControl& control) {
  return dynamic_cast<TLabel&>(*control.Owner->FindComponent("L" + ColumnOf(control)));
}

// The labels and date texts are made while the pages are laid out; the form owns them.
static TLabel& Title(TControl& control, const QString& caption) {
  // The name must be unique within the form, so a control gets one label, from Title, Titled or
  // WithHistory but not from two of them.
  auto* label = new TLabel("L" + ColumnOf(control), control.Owner);
  label->SetText(caption);
  label->SetFocusControl(control);
  return *label;
}

// The first control only lends its owner; what is shown depends on the column given. DataField has
// to be set, because ColumnOf would cut "TODJMENO" to "MENO".
static Item Since(const TControl& beside, const QString& column) {
  auto* text = new TDBText("T" + column, beside.Owner);
  text->DataField = column;
  text->SetInk(clGrayText);
  return Row({ *text });
}

// Label and control become one item, so that a second pair can stand in a single cell of a line.
static Item Titled(TControl& control, const QString& caption) { return Row({ Title(control, caption), control }); }

// A check box or radio group has no label, so a mark beside it leads to its history.
static Item WithHistory(TControl& control, const QString& caption) {
  // The mark is an ordinary label under the name of the column, so LabelOf finds it like any
  // other. The caption is trimmed for the hint because captions of groups may carry blanks at both
  // ends.
  TLabel& mark = Title(control, "?");
  mark.SetInk(clGrayText);
  mark.SetHint("Historie položky \"" + caption.trimmed() + "\"");
  return Row({ control(caption), mark });
}

PersonPages::PersonPages() {
  // These names have a prefix of three letters, so ColumnOf's cut of four would lose the O:
  // chbOTrvCR must give OTRVCR, not TRVCR. The columns have to be there before the pages are
  // built, as the marks are named after them.
  for (TDBCheckBox* box : { &chbOTrvCR, &chbOZemrel, &chbOChMail, &chbOMailNe, &chbOISIC, &chbOPodepsalISouhlas }) {
    box->DataField = box->Name.mid(3).toUpper();
  }
  rgOJakaAdr.DataField = "OJAKAADR";
  // Values and captions belong together by position: "T" is stored for the first choice and "S"
  // for the data box. Insert or move entries in both lists alike.
  rgOJakaAdr.Values = { "T", "P", "K", "S" };
  rgOJakaAdr.SetItems({ "trvalá", "doručovací 1", "adresa koleje", "datová schránka" });
  rgOJakaAdr.SetColumns(4);
  rgOPohl.DataField = "OPOHL";
  // Again by position: "1" is stored for "muž" and "2" for "žena".
  rgOPohl.Values = { "1", "2" };
  rgOPohl.SetItems({ "muž", "žena" });
  rgOPohl.SetColumns(2);
  // The buttons get symbols instead of captions, so the hints set at the end of this constructor
  // are what explains them.
  for (TSpeedButton* button : { &TDAdr, &TDAdrP, &TDVzdPr, &TDPrukaz }) button->SetSymbol(Symbol::Calendar);
  for (TSpeedButton* button : { &TDuplicStud, &TDuplicNUcha }) button->SetSymbol(Symbol::Refresh);
  for (TDBMemo* memo : { &MemoOPoZdravi, &MemoOZastupce, &MemoOZastupce2 }) memo->SetHeight(56);
  // Widths go by the length of the content, one loop for each width; an edit named in no loop
  // keeps its default.
  for (TEdit* edit : { &EditOTitul, &EditOTitulZa, &EditOCPori, &EditOCPoriP, &EditOKolPokoj }) edit->SetWidth(76);
  for (TEdit* edit : { &EditOPsc, &EditOPscP, &EditOPredMobil, &EditOPredTelef1, &EditOPredTelef2 }) edit->SetWidth(56);
  for (TEdit* edit : { &EditOSDupl, &EditOSDuplS, &EditORMat }) edit->SetWidth(48);
  // Dates and personal identifiers share one width.
  for (TEdit* edit : { &EditODObc, &EditODObcQ, &EditODTrvCR, &EditODAdr, &EditODAdrP, &EditODVzdPr, &EditODatNar,
                       &EditODZemrel, &editODZPojistovna, &EditODPrukStav, &EditODPrukaz, &EditODPodepsalISouhlas,
                       &EditODPrezkouseniZStavu, &EditOIdent, &EditOIdos, &EditOOsCislo, &editODS }) {
    edit->SetWidth(86);
  }
  edtVerDS.SetWidth(86);
  for (TEdit* edit : { &EditORodC, &EditOObcIdOs, &EditOMobil, &EditOTelef1, &EditOTelef2 }) edit->SetWidth(100);
  EditOORcid.SetWidth(149);
  MemoOPoznamka.SetHeight(100);
  for (TButton* picker : { &BTOPsc, &BTOPscP, &BTMobil, &BTTelef1, &BTTelef2 }) picker->SetWidth(24);

  chbOChMail.SetHint("Nastavení tohoto příznaku nemá vliv na posílání e-mailů osobě");
  LMatrikaAdr.SetHint("Adresa, která se hlásí do matriky");
  TDAdr.SetHint("Zadání data změny trvalé adresy");
  TDAdrP.SetHint("Zadání data změny doručovací adresy 1");
  TDVzdPr.SetHint("Zadání data změny nejvyššího dosaženého vzdělání");
  TDPrukaz.SetHint("Zadání data, kdy student převzal průkaz");
  TDuplicStud.SetHint("Výpočet: kolikrát je student v evidenci");
  TDuplicNUcha.SetHint("Výpočet: kolikrát se uchazeč letos hlásí ke studiu");
}

namespace {

// Gives both addresses one shape, so that AddressLines can build either. It is filled by position
// and many neighbours have the same type, so two swapped controls would still compile and end up
// under the wrong label. It holds references only and lives for the one call.
struct AddressControls {
  TDBEdit &Street, &Number, &Flat, &Town, &Postcode, &TownCode, &Part, &District, &Country, &Changed;
  TEdit &TownName, &PartName, &DistrictName, &CountryName;
  TBitBtn &PickPostcode, &PickTown, &PickPart, &PickDistrict, &PickCountry;
  TSpeedButton& AskChanged;
};

}  // namespace

// The text in "of" is appended to the captions of country and district and must bring its own
// leading blank: " trvalé adresy" gives "Stát trvalé adresy". The mark fills the last cell of the
// last line.
static Item AddressLines(const AddressControls& a, const QString& of, Item mark) {
  // The date of change appears twice, as an edit and as a grey text on the same column. Their
  // helpers are named "L…" and "T…", so they do not collide.
  return Lines({
      { Title(a.Street, "Ulice"), a.Street, Titled(a.Number, "Č.popisné, orientační") },
      { Title(a.Town, "Obec"), a.Town, Row({ Title(a.Postcode, "PSČ"), a.Postcode, a.PickPostcode }) },
      { Title(a.Country, "Stát" + of), Coded(a.Country, a.CountryName, a.PickCountry) },
      { Title(a.District, "Okres" + of), Coded(a.District, a.DistrictName, a.PickDistrict) },
      { Title(a.TownCode, "Obec - kód"), Coded(a.TownCode, a.TownName, a.PickTown) },
      { Title(a.Part, "Část obce - kód"), Coded(a.Part, a.PartName, a.PickPart) },
      { Title(a.Flat, "Byt"), a.Flat, Row({ Title(a.Changed, "Datum změny"), a.Changed, a.AskChanged }),
        Since(a.Changed, ColumnOf(a.Changed)), mark },
  });
}

Item PersonPages::AddressPage() {
  // "Příjmení" is the caption of three labels here, which is no conflict: their names come from
  // the columns, which differ by the 2 or 3 at the end.
  const Item names = Lines({
      { Title(EditOTitul, "Titul"), EditOTitul, Titled(EditOTitulZa, "Titul za jménem"), bTituly("Tituly"), Spring },
      { Title(EditOJmeno, "Jméno"), EditOJmeno, Since(EditOJmeno, "ODJMENO") },
      { Title(EditOStredJmeno, "Prostřední jméno"), EditOStredJmeno },
      { Title(EditOPrijmeni, "Příjmení"), EditOPrijmeni, Since(EditOPrijmeni, "ODPRIJMENI") },
      { Title(EditORozen, "Rodné příjmení"), EditORozen },
      { Title(EditOJmeno2, "Jméno ve 2. pádu"), EditOJmeno2, Titled(EditOPrijmeni2, "Příjmení") },
      { Title(EditOJmeno3, "Jméno ve 3. pádu"), EditOJmeno3, Titled(EditOPrijmeni3, "Příjmení") },
  });
  // For items whose date of change the user can enter: the edit, and beside it the text of the
  // same column. Marital status and the further citizenship have no such edit and show the date
  // alone.
  const auto changed = [](TDBEdit& date) { return Row({ Titled(date, "Datum změny"), Since(date, ColumnOf(date)) }); };
  // The check box has its caption on itself, so its line starts with the box and its history mark
  // instead of a title.
  const Item state = Lines({
      { Title(EditOObc, "Stát - občanství"), Coded(EditOObc, eOObc, btOObc), changed(EditODObc) },
      { Title(EditOObcQ, "Kvalifikátor občanství"), Coded(EditOObcQ, CBOobcq), changed(EditODObcQ) },
      { WithHistory(chbOTrvCR, "Trvalý pobyt v ČR"), Spring, changed(EditODTrvCR) },
      { Title(EditORodSt, "Rodinný stav"), Coded(EditORodSt, cbORodSt), Since(EditORodSt, "ODRODST") },
      { Title(EditOObc2, "Stát - další občanství"), Coded(EditOObc2, eOObc2, btOObc2), Since(EditOObc2, "ODOBC2") },
  });
  // Follows the field order of AddressControls: ten edits from street to date of change, the names
  // of town, part, district and country, the five pickers, and last the button for the date.
  const Item permanent = AddressLines(
      { EditOUlice, EditOCPori, EditOByt, EditOMesto, EditOPsc, EditOObec, EditOCobec, EditOKrok, EditOStat, EditODAdr,
        EOObec,     EOCobec,    EOKrok,   EOStat,     BTOPsc,   BTOObec,   BTOCobec,   BTOKrok,   BTOStat,   TDAdr },
      " trvalé adresy", Row({ LMatrikaAdr("M") }));
  // The same order with the controls ending in P. Only the permanent address carries the mark "M",
  // so an empty gap takes its cell here.
  const Item delivery =
      AddressLines({ EditOUliceP, EditOCPoriP, EditOBytP,  EditOMestoP, EditOPscP, EditOObecP, EditOCobecP,
                     EditOKrokP,  EditOStatP,  EditODAdrP, EOObecP,     EOCobecP,  EOKrokP,    EOStatP,
                     BTOPscP,     BTOObecP,    BTOCobecP,  BTOKrokP,    BTOStatP,  TDAdrP },
                   {}, Gap(0));
  // The blanks around the group's caption are part of the text on the page; WithHistory removes
  // them just for the hint.
  const Items contact = {
    WithHistory(rgOJakaAdr, " Student - kontaktní adresa "),
    Lines({
        { Title(editODS, "ID dat. schránky"), editODS, Row({ LODSVer("ověřená"), edtVerDS }), Spring,
          Title(EditOKolch, "Žádost o kolej"), Coded(EditOKolch, cbOKolch) },
        { Title(EditOKolej, "Kolej"), Coded(EditOKolej, eOKolej, btOKolej), Title(EditOKolPokoj, "Pokoj na koleji"),
          EditOKolPokoj, Spring },
    }),
                        };
  // The digit after & in a caption is its access key, so numbers must not repeat within a page.
  // They start from 1 again on the next one.
  return In(tsAdresa("Adresa"),
            { In(sbAdresa,
                 { Row({ Fill(Col({ In(gbJmena("&1. Jméno"), { names }), In(gbStat("&2. Občanství"), { state }) })),
                         Fill(Col({ In(gbTrvala("&3. Trvalá adresa"), { permanent }),
                                    In(gbDorucovaci("&4.  Doručovací adresa 1 - student"), { delivery }) })) }),
                   Row({ Fill(In(gbKontakt("&5. Kontakt"), contact)),
                         In(gbPoznamka, { Title(MemoOPoznamka, "Poznámka"), MemoOPoznamka }) }), Spring }) });
}

Item PersonPages::IdentityPage() {
  // The slash between the two counts is the label of the second edit, so they read as "records /
  // studies" in one line. Sex has a full title and therefore no "?" mark: both would be named
  // LOPOHL.
  const Item identity = Lines({
      { Title(EditOLogin, "Login"), EditOLogin, Titled(EditOOsCislo, "Osobní číslo") },
      { Title(EditOIdent, "ID osoby"), EditOIdent, Spring, Titled(EditOIdos, "Centrální ID osoby") },
      { Title(EditOSDupl, "Kolikrát  evid / stud."), EditOSDupl, Titled(EditOSDuplS, "/"), TDuplicStud, TDuplicNUcha,
        Spring },
      { Title(rgOPohl, "Pohlaví"), rgOPohl, Row({ LPohlNazev }), Spring },
      { Title(EditORodC, "Rodné číslo"), EditORodC, Since(EditORodC, "ODRODC"), Spring },
      { Title(EditODatNar, "Datum narození"), EditODatNar, Spring },
      { Title(EditORMisto, "Obec narození"), EditORMisto },
      { Title(EditORKrok, "Okres narození"), Coded(EditORKrok, EORKrok, BTORKrok) },
      { Title(EditORStat, "Stát narození"), Coded(EditORStat, EORStat, BTORStat) },
      { Title(EditOOP, "Číslo OP"), EditOOP, Since(EditOOP, "ODOP") },
      { Title(EditOCPas1, "Číslo pasu 1"), EditOCPas1, Since(EditOCPas1, "ODCPAS1") },
      { Title(EditOCPas2, "Číslo pasu 2"), EditOCPas2, Since(EditOCPas2, "ODCPAS2") },
      { Title(EditOObcIdOs, "ID osoby v zemi obč."), EditOObcIdOs, Spring },
      { Title(EditOORcid, "ORCID (identifikátor autorů)"), EditOORcid, Spring },
      { Title(EditODZemrel, "Datum úmrtí"), EditODZemrel, WithHistory(chbOZemrel, "Osoba zemřela"), Spring },
  });
  // Returns the cells of a line, not a finished item, so the result can stand among the other
  // lines; a braced list needs the return type written out. The date column follows from the
  // number's: OMOBIL loses its O and gives ODMOBIL, OTELEF1 gives ODTELEF1. A new phone needs a
  // date column named the same way.
  const auto phone = [](TDBEdit& prefix, TBitBtn& pick, TDBEdit& number, const QString& name) -> Items {
    return { Title(prefix, "Předčíslí"),
             prefix,
             pick,
             Titled(number, name),
             Since(number, "OD" + ColumnOf(number).mid(1)),
             Spring };
  };
  // The student's address shows the date since which it has been valid, the applicant's has none.
  // The two check boxes lead to their history by the mark.
  const Item contacts = Lines({
      { Title(EditOMail, "Mail - student"), EditOMail, Since(EditOMail, "ODMAIL") },
      { Title(EditOUMail, "Mail - uchazeč"), EditOUMail },
      { WithHistory(chbOChMail, "Chybný e-mail"), Spring },
{ WithHistory(chbOMailNe, "Nepřeje si dostávat e-maily"), Spring },
      { Title(EditOURL, "URL"), EditOURL, Since(EditOURL, "ODURL") },
      phone(EditOPredMobil, BTMobil, EditOMobil, "Mobil"),
      { Title(EditOPoznMobil, "Poznámka k mobilu"), EditOPoznMobil },
      phone(EditOPredTelef1, BTTelef1, EditOTelef1, "Telefon 1"),
      { Title(EditOPoznTelef1, "Poznámka k telefonu 1"), EditOPoznTelef1 },
      phone(EditOPredTelef2, BTTelef2, EditOTelef2, "Telefon 2"),
      { Title(EditOPoznTelef2, "Poznámka k telefonu 2"), EditOPoznTelef2 },
  });
  // The date stands beside the registration number, but its column is ODZPOJISTOVNA, named after
  // the insurer in the line above.
  const Item insurance = Lines({
      { Title(EditOZPojistovna, "Zdrav. pojišťovna"), Coded(EditOZPojistovna, eOZPojistovna, btOZPojistovna),
        Row({ LZPzkr }) },
      { Title(EditOVZPRegC, "Registrační číslo VZP"), EditOVZPRegC, Titled(editODZPojistovna, "Datum změny") },
  });
  // The card has two dates that are easily confused: that of its state and that of its handover.
  // TDPrukaz belongs to the second.
  const Item card = Lines({
      { Title(EditOPrukStav, "Stav průkazu"), Coded(EditOPrukStav, CBOPrukStav),
        Title(EditODPrukStav, "Datum stavu průkazu"), EditODPrukStav, Spring },
      { Title(EditOPrukaz, "Číslo průkazu"), EditOPrukaz, Title(EditODPrukaz, "Datum převzetí"), EditODPrukaz, TDPrukaz,
        Spring },
      { Title(EditOCipCislo, "Číslo čipu z průkazu"), EditOCipCislo, Title(EditOMHD, "Jízdné na MHD"),
        Coded(EditOMHD, CBOMHD) },
      { WithHistory(chbOISIC, "Průkaz ISIC"), Row({ LISIC }), Row({ LNaroky }), Spring },
  });
  // These are commands and not data of the person: they have no column, label or history.
  const Item web = Col(
      { TWebHeslo("Změnit heslo"), TWebZrus("Zrušit přístup na Tevor"), THesloCAS("Ověřit stav hesla v CAS"), Spring });
  return In(tsIdentifikace("Identifikace"),
            { In(sbIdentifikace,
                 { Row({ Fill(In(gbIdentita("&1. Identifikace"), { identity })),
                         Fill(Col({ In(gbSpojeni("Spojení"), { contacts }),
                                    In(gbPojistovna("&2. Zdravotní pojištění"), { insurance }) })) }),
                   Row({ Fill(In(gbPrukaz("&3. Průkaz"), { card })), In(gbWeb("Web"), { web }) }), Spring }) });
}

Item PersonPages::AccountsPage() {
  // The three groups repeat their captions, yet the columns differ by prefix (OUCET, OCUCET,
  // OZUCET), and so do the names of the labels.
  const Item home =
      Lines({
      { Title(EditOUcet, "Účet"), EditOUcet, Title(EditOBanka, "Banka"), Coded(EditOBanka, EOBanka, BTOBanka) },
      { Title(EditOIBAN, "IBAN"), EditOIBAN, Title(EditOSpecSym, "Spec. symbol"), EditOSpecSym },
      { Title(EditOMajitel, "Vlastník účtu"), EditOMajitel },
  });
  // The bank is Czech and is picked by its code as for the account in crowns; what is added is the
  // currency, what is left out is the specific symbol.
  const Item currency =
      Lines({
      { Title(EditOCUcet, "Účet"), EditOCUcet, Title(EditOCBanka, "Banka"), Coded(EditOCBanka, EOCBanka, BTOCBanka) },
      { Title(EditOCIBAN, "IBAN"), EditOCIBAN, Title(EditOCMena, "Měna"), Coded(EditOCMena, cbOCMena) },
      { Title(EditOCMajitel, "Vlastník účtu"), EditOCMajitel },
  });
  // A foreign bank is not in the code list offered above, so its name, town and address are typed
  // in, along with the SWIFT code.
  const Item abroad =
      Lines({
      { Title(EditOZUcet, "Účet"), EditOZUcet, Title(EditOZMena, "Měna"), Coded(EditOZMena, cbOZMena) },
      { Title(EditOZIBAN, "IBAN"), EditOZIBAN, Title(EditOZSwift, "SWIFT"), EditOZSwift },
      { Title(EditOZBankaNazev, "Název banky"), EditOZBankaNazev, Title(EditOZMesto, "Město banky"), EditOZMesto },
      { Title(EditOZAdresa, "Adresa banky"), EditOZAdresa },
      { Title(EditOZMajitel, "Vlastník účtu"), EditOZMajitel },
  });
  // Has to stay below the groups, because the labels are created there. The foreign account gets
  // no such hint: the rule of a prefix, a dash and a base number, as in 123-4567890, is the Czech
  // one.
  LabelOf(EditOUcet).SetHint(
      "Číslo účtu zadejte jen číslicemi,\r\nmezi předčíslí (nejvýše 6 číslic) a základní číslo\r\n(nejvýše 10 číslic) napište jednu pomlčku.\r\nKód banky patří do položky \"Banka\".");
  LabelOf(EditOCUcet)
      .SetHint(
          "Zadejte jen číslice, základní číslo má nejvýše 10 číslic.\r\nPředčíslí (nejvýše 6 číslic) oddělte pomlčkou.\r\nKód banky patří do položky \"Banka\".");
  return In(tsBanka("Bank. účty"),
            { In(sbBanka, { In(gbUcet("&1. Účet v Kč"), { home }),
                            In(gbUcetCizi("&2. Účet v cizí měně  (u české banky)"), { currency }),
                            In(gbUcetZahr("&3. Účet u zahraniční banky"), { abroad }), Spring }) });
}

// The edits are made here from the list of tests and are owned by the form. The name "EditSC" with
// the test gives the column through ColumnOf: "OSP" reads SCOSP and its label is LSCOSP. A further
// test therefore needs just its name in the list and a column of that form in the results.
static Item TestResults(TGroupBox& box, DataSource& results) {
  Items scores;
  for (const QString test : { "OSP", "OSPR", "MAT", "BIO", "CHEM", "PV", "VSP", "AJ", "ZSV", "GAP" }) {
    auto* score = new TDBEdit("EditSC" + test, box.Owner);
    // The scores come from their own source, not from the person's row. They are for reading only,
    // and the Tab key passes over them.
    score->SetDataSource(&results);
    score->SetReadOnly(true);
    score->SetTabStop(false);
    score->SetWidth(46);
    scores.push_back(Titled(*score, test));
  }
  scores.push_back(Spring);
  return In(box("Národní srovnávací zkoušky"), { Row(scores) });
}

Item PersonPages::OtherPage() {
  // Of the three diagnoses only the first shows since when it has been valid; the other two have
  // no date text.
  const Item health = Lines({
      { Title(EditOZTP, "ZTP"), Coded(EditOZTP, cbOZTP), Since(EditOZTP, "ODZTP"), Title(EditOZdravi, "1. diag."),
        Coded(EditOZdravi, cbOZdravi), Since(EditOZdravi, "ODZDRAVI") },
      { Title(EditOZdravi2, "2. diag."), Coded(EditOZdravi2, cbOZdravi2), Title(EditOZdravi3, "3. diag."),
        Coded(EditOZdravi3, cbOZdravi3) },
  });
  // Two separate dates: when the consent was signed and when the disadvantage was examined. Only
  // the consent itself has a history mark.
  const Item consent = Row({ WithHistory(chbOPodepsalISouhlas, "Podepsal informovaný souhlas"),
                             Titled(EditODPodepsalISouhlas, "inf. souhlas podepsal dne"),
                             Titled(EditODPrezkouseniZStavu, "diagnostika znevýhodnění provedena dne"), Spring });
  // Education is a line with every form of date: the edit, the button that asks for it, and the
  // grey text on the same column ODVZDPR.
  const Item further =
      Lines({
      { Title(EditOORez1, "Osoba - dopl. údaj 1"), Coded(EditOORez1, EOORez1, BTOORez1),
        Title(EditOORez2, "Osoba - dopl. údaj 2"), Coded(EditOORez2, EOORez2, BTOORez2) },
      { Title(EditOVzdPr, "Nejvyšší dosažené vzdělání"), Coded(EditOVzdPr, CBOVzdPr),
        Title(EditODVzdPr, "Datum změny"), EditODVzdPr, TDVzdPr, Since(EditODVzdPr, "ODVZDPR"), Spring },
  });
  // School and field are coded, each with its name and picker, while the year of the leaving
  // examination is typed in as a plain number.
  const Item school =
      Lines({
      { Title(EditOICO, "IZO SŠ"), Coded(EditOICO, EOICO, BTOICO), Title(EditOStatSS, "Stát SŠ"),
        Coded(EditOStatSS, EOStatSS, btOStatSS) },
      { Title(EditOOborSK, "Obor SŠ (KKOV)"), Coded(EditOOborSK, EOOborSK, BTOOborSK), Title(EditORMat, "Rok maturity"),
        EditORMat, Spring },
  });
  // The titles stand above the memos instead of beside them, which leaves the memos the whole
  // width of their half.
  const Item deputies = Row({ Col({ Title(MemoOZastupce, "Kontaktní osoba / zástupce 1"), MemoOZastupce }),
                              Col({ Title(MemoOZastupce2, "Kontaktní osoba / zástupce 2"), MemoOZastupce2 }) });
  // The test results come last, under a caption without an access key, as there is nothing to
  // enter in them.
  return In(tsOstatni("Ostatní"),
            { In(sbOstatni,
                 { In(gbZdravi("&1. Zdravotní znevýhodnění"),
                      { health, Title(MemoOPoZdravi, "Poznámka ke zdravotnímu znevýhodnění"), MemoOPoZdravi, consent }),
                   In(gbDoplnky("&2. Doplňující údaje"), { further }),
                   In(PanelSSOsoba("&3. Střední škola"), { school }),
                   In(gbZastupce("&4. Kontaktní osoby"), { deputies }), TestResults(gbSCIO, dsSCIO), Spring }) });
}
