// What stands where in the thesis editor, and what its fields do while the user types.
#include "domain/theses/thesis_window.h"

#include "common/forms/form_entries.h"
#include "common/forms/form_texts.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/persons/field_history.h"
#include "domain/theses/thesis_requests.h"
#include "domain/validation/checked_item.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "platform/ui/tab_stops.h"
#include "platform/ui/title_entry.h"
#include "shell/record_editor.h"

// The order is a contract: Opponents takes entries 2 to 5 and ThesisPage places all nine by index,
// so a new person belongs at the end. The entries refer to the form's own controls, so the list
// can be built anew for each use and a change made through it reaches the window.
std::vector<TDiplEdit::Person> TDiplEdit::Persons() {
  return { { eDVedouci, eVedouci, btVedouci, LVedouci, "vedoucí práce" },
           { EDVEDOUCI2, EVedouci2, BTVedouci2, LVedouci2, "vedoucí práce 2" },
           { eDOponent, eOponent, btOponent, LOponent, "1. oponent" },
           { eDOponent2, eOponent2, btOponent2, LOponent2, "2. oponent" },
           { eDOponent3, eOponent3, btOponent3, LOponent3, "3. oponent" },
           { eDOponent4, eOponent4, btOponent4, LOponent4, "4. oponent" },
           { eDKonzult1, eKonzult1, btKonzult1, LKonzult1, "1. konzultant" },
           { eDKonzult2, eKonzult2, btKonzult2, LKonzult2, "2. konzultant" },
           { eDKONZULT3, eKonzult3, btKonzult3, LKonzult3, "3. konzultant" } };
}

std::vector<TDiplEdit::Opponent> TDiplEdit::Opponents() {
  const std::vector<Person> all = Persons();
  return { { all[2], btMailOponent, LDMailOponent },
           { all[3], btMailOponent2, LDMailOponent2 },
           { all[4], btMailOponent3, LDMailOponent3 },
           { all[5], btMailOponent4, LDMailOponent4 } };
}

// Ties each title memo to its column, to its name in warnings and to the labels that preview its
// lines. Loading, storing and the warnings all go through this list, while ThesisPage picks from
// it by index: 0 is the main title, 3 the Czech one.
std::vector<TDiplEdit::Title> TDiplEdit::Titles() {
  return { { eDNazev, "DNAZEV", "Název", editDNAZEV, LDN },
           { eDANazev, "DANAZEV", "Angl. název", editDAnazev, LDAN },
           { eDPNazev, "DPRELOZENYNAZEV", "Přelož. název", editDPnazev, LDPN },
           { eDCNazev, "DCNAZEV", "Český název", editDCnazev, LDCN } };
}

bool TDiplEdit::IsType(const char* letters) { return IsOneOf(Now("DTYP"), letters); }

// Builds the layout of the first page and gives the labels their captions on the way.
// SetUpControls later copies those captions into hints, so it can run only after this.
Item TDiplEdit::ThesisPage() {
  const auto person = [this](size_t index) {
    const Person one = Persons()[index];
    Items row{ Fill(Coded(one.Code, one.Name, one.Picker)), one.Locked(" ? ") };
    for (const Opponent& opponent : Opponents()) {
      // Compared by address: each call of Persons makes new entries, but they refer to the same
      // controls. Only the four opponents match and get a mail button with the label beside it.
      if (&opponent.Who.Code == &one.Code) row.insert(row.end(), { opponent.Mail, opponent.Mailed });
    }
    return Fill(Row(row));
  };
  // Under the memo stand three pairs of a length and a line of text, which ShowTitleParts fills
  // and shows only when the title contains "//".
  const auto title = [this](size_t index) {
    const Title one = Titles()[index];
    return Fill(Col({ one.Memo, Row({ one.Lengths[1], Fill(one.Parts[1]), one.Lengths[2], Fill(one.Parts[2]),
                                      one.Lengths[3], Fill(one.Parts[3]) }) }));
  };
  // clang-format off
  return In(tsPrace("Práce"), {
    Lines({
      { LDTyp("&Typ"), Coded(eDTyp, cbDTyp), LDFak("&Fakulta"), Coded(eDFak, cbDFak) },
      { LSkr("Adademický rok"), eDSkR, LDID("ID práce"), Row({ edDID, edVS, Spring }) },
      { LDStudent("Řešitel"), Fill(eDStudent), LSVyJazyk("Jazyk stud. práce"), Coded(eDJazyk, cbDJazyk) } }),
    rgDZamek(" Stav přidělení práce "),
    Lines({
      { LDTema("Téma"), Fill(eDTema) },
      { LDCTema("České téma"), Fill(eDCTema) },
      { LDATema("Anglické téma"), Fill(eDATema) },
      { LDNazev("Název práce"), title(0) },
      { LDCNazev("Český název"), title(3) },
      { LDANazev("Anglický název"), title(1) },
      { LDPNazev("Přeložený název"), title(2) } }),
    Row({ LDuplNazev("DUPLICITNÍ NÁZEV"), Fill(LUpozorneni) }),
    Lines({
      { LDJazykOrig("Jazyk originálu"), Coded(eDJazykOrig, cbDJazykOrig), LDPocetN("Počet normostran"), eDPocetN },
      { LDRozsah("Rozsah překladu"), Fill(eDRozsah) },
      { LDVedouci("Vedoucí"), person(0), LDOponent("1. oponent"), person(2) },
      { LDVedouci2("Vedoucí 2"), person(1), LDOponent2("2. oponent"), person(3) },
      { LDKonzult1("1. konzultant"), person(6), LDOponent3("3. oponent"), person(4) },
      { LDKonzult2("2. konzultant"), person(7), LDOponent4("4. oponent"), person(5) },
      { LDKonzult3("3. konzultant"), person(8), LDCzvGarant("CŽV garant"), Coded(eDCzvGarant, eCzvGarant) },
      { LDUstav("Ústav"), Coded(eDUstav, eUstav, btUstav), LDUstav2("Ústav 2"), Coded(eDUstav2, eUstav2, btUstav2) },
      { LDObor("Obor"), Coded(eDObor, eObor, btObor), LDNObor("Obor SIMS"), Coded(eDNobor, eNObor, btNObor) },
      { LDFST("Forma studia"), Coded(eDFST, cbDFST), LDFinanceDok("Financování"),
        Coded(eDFinanceDok, cbDFinanceDok) } }),
    Spring });
  // clang-format on
}

// All parts of the annotation share the one memo on top, and RGanotace below it chooses which of
// them is shown.
Item TDiplEdit::DetailsPage() {
  // clang-format off
  return In(tsUdaje("Další údaje"), {
    Fill(mAnotace),
    RGanotace,
    Row({
      In(gbDatum(" &Datum "), {
        Grid(4, { LDDVypsano("Vypsání"), eDDVypsano, LDDTermin("Do kdy má student odevzdat"), eDDTerminOdevzdani,
                  LDDPrihlasen("Přihlášení"), eDDPrihlasen, LDTisk("Odevzdání tištěné"), edDOdevzdaniTisk,
                  LDDZadano("Zadání"), eDDZadano, LDElektronicke("Odevzdání elektr."), edDOdevzdaniElektronicke,
                  LDDPotvrzeno("Potvrzení"), eDDPotvrzeno, LDUspech("Proběhlé obhajoby"), edDUspech }),
        Row({ chbOdevzdalVTerminu("odevzdal v termínu"), chbOdevzdalVse("odevzdal vše"), Spring }),
        Spring }),
      Fill(In(pObhajoba("O&bhajoba"), {
        Lines({ { LDObhajoba("Datum a čas konání"), Row({ edDObhajoba, chbPozvat("&Zveřejnit"), Spring }) },
                { LDMistn("Místo konání"), Fill(eDMistn) },
                { LDDPozvanka("Datum pozvánky"), eDDPozvanka },
                { LDPredseda("Předseda komise"), Coded(eDPredseda, ePredseda, btPredseda) } }),
        Spring })) }),
    rgDZaver(" Charakteristika obhajoby "),
    Fill(In(gbPrilohy(" Nahrané soubory k práci "), {
      Fill(dbgPrilohy),
      In(pErrAutor, { Row({ LErr(" ! "), Fill(mErrAutor) }) }),
      Row({ btnUlozPrilohu("Uložit vybranou přilohu na lokální disk"),
            LPrilohaPozor("Upozornění:   Soubory budou nahrány až po uložení této kopie"), Spring,
            LPocetPriloh0("počet souborů nahraných k práci:"), LPocetPriloh }) })),
    Lines({
      { LDPoznRefer("Poznámka referenta"), Fill(eDPoznRefer) },
      { LDUrkund("Kontrola URKUND"), Fill(eDUrkund) },
      { LDNedokonceni("Důvod archivace - nedokončení"), Fill(eDNedokonceniDuvod),
        LDDNedokonceni("Datum archivace"), eDDNEDOKONCENIDUVOD } }) });
  // clang-format on
}

void TDiplEdit::SetUpControls() {
  for (TComponent* component : Components) {
    // The column is the control's name without its first letter: eDTyp gives "DTYP", and
    // edDOdevzdaniElektronicke gives "DDODEVZDANIELEKTRONICKE". Renaming a control therefore
    // changes the column it is bound to, unless it is listed below.
    if (auto* bound = dynamic_cast<BoundControl*>(component)) bound->DataField = component->Name.mid(1).toUpper();
  }
  // Names for which the rule gives the wrong column: edDID would become "DDID". The list must be
  // applied after the loop, which would overwrite it, and before BindFields.
  const std::pair<BoundControl&, const char*> otherwiseNamed[] = {
    { edDID, "DID" },
    { edDOdevzdaniTisk, "DDODEVZDANI" },
    { eDJazykOrig, "DJAZYKORIGINALU" },
    { eDRozsah, "DROZSAHPREKLADU" },
    { eDPocetN, "DPOCETNORMOSTRAN" },
    { chbOdevzdalVse, "DODEVZDALVSE" },
    { chbOdevzdalVTerminu, "DODEVZDALVTERMINU" },
    { chbPozvat, "DPOZVAT" },
  };
  for (const auto& [control, column] : otherwiseNamed) control.DataField = column;
  // Oracle keeps an empty string as null, so a box that is not ticked stands for null and not for
  // a letter of its own.
  for (TDBCheckBox* box : { &chbOdevzdalVse, &chbOdevzdalVTerminu, &chbPozvat }) {
    box->ValueChecked = "T";
    box->ValueUnchecked = "";
  }
  // Locked in some theses only, such as the title in those that are neither Czech nor English: an opponent's code typed
  // down a pile must not go into the supervisor's field there.
  for (const TControl* field : std::initializer_list<const TControl*>{ &eDTema, &eDNazev, &eDVedouci, &edDObhajoba,
                                                                       &edDOdevzdaniElektronicke, &eDPredseda })
    KeepTabStop(*field);
  SDipl.AutoEdit = false;
  BindFields(*this, SDipl);

  rgDZamek.SetItems({ "Řešitel přihlášen", "Práce zadána", "Práce potvrzena (stud. oddělením)" });
  rgDZaver.SetItems({ "obhajoba rigorózní práce", "uznání diplomové práce", "uznání disertační práce" });
  // The position of an item is also the index into annotation_ and into the list of keys in
  // ApplyWlangCaptions, so the three must keep the same order.
  RGanotace.SetItems({ "Anotace", "Zás. vyprac.", "Seznam liter.", "Anot. angl." });
  // As many columns as items, which puts each group on a single line.
  for (TRadioGroup* group : { &rgDZamek, &rgDZaver, &RGanotace }) group->SetColumns(group->Count());
  // The state of the assignment is only displayed here; the user cannot choose it.
  rgDZamek.SetEnabled(false);
  RGanotace.SetHint("Anotaci můžete rozdělit do čtyř částí, mezi nimi přepínáte volbou dole pod oknem.");
  mAnotace.SetFieldLabel("Anotace");
  mAnotace.SetMinHeight(70);
  mErrAutor.SetFieldLabel("Problémy s autory souborů");
  edVS.SetFieldLabel("Škola");
  for (TMemo* memo : { &eDNazev, &eDCNazev, &eDANazev, &eDPNazev, &eDTema, &eDCTema, &eDATema }) {
    memo->SetHeight(40);
    SelectOnEntry(*memo);
    // Two separators make three lines, which is as many as ShowTitleParts can show.
    memo->SetHint("Chcete-li naznačit dělení textu do řádků, např. pro tisk, použijte max. 2 oddělovače //");
  }
  for (TMemo* memo : std::initializer_list<TMemo*>{ &mErrAutor, &eDPoznRefer }) memo->SetHeight(40);
  for (const Title& title : Titles()) {
    // An "&" in a title is to be shown as it is and not taken for the mark of an accelerator key.
    for (TLabel& part : title.Parts) part.SetAccelerator(false);
    for (TLabel& length : title.Lengths) length.SetBold();
  }
  for (TEdit* date : { &eDDVypsano, &eDDPrihlasen, &eDDZadano, &eDDPotvrzeno, &eDDTerminOdevzdani, &edDOdevzdaniTisk,
                       &edDOdevzdaniElektronicke, &edDUspech, &eDDPozvanka, &eDDNEDOKONCENIDUVOD, &edDID, &eDPocetN })
    date->SetWidth(86);
  edDObhajoba.SetWidth(140);
  eDSkR.SetMaxLength(4);
  for (TLabel* warning : { &LDNeverejne, &LDuplNazev, &LUpozorneni, &LPrilohaPozor, &LErr }) {
    warning->SetInk(clMaroon);
    warning->SetBold();
  }
  pArchiv.SetBold();
  pArchiv.SetAccelerator(false);
  LDExcelentni.SetInk(Color::Rgb(105, 0, 186));
  bDiplZadost.SetHint("Seznam žádostí u práce\r\n(neveřejnost, prodloužení lhůt, nestand. formáty...)");
  for (const Opponent& opponent : Opponents()) {
    opponent.Mail.SetSymbol(Symbol::Mail);
    opponent.Mail.SetHint("Odeslat oponentovi e-mail pro přihlášení");
    opponent.Mail.SetTabStop(true);
    opponent.Mailed.SetHint("Poslední odeslání e-mailu");
    SetVisible({ opponent.Mail, opponent.Mailed }, false);
  }
  for (const Person& person : Persons()) person.Locked.SetVisible(false);
  // These concern some theses only and start hidden. LDuplNazev, for one, appears when
  // MarkDuplicateTitle finds the same title elsewhere.
  SetVisible({ edVS, pArchiv, LDNeverejne, LDExcelentni, bDiplZadost, LDuplNazev, LPrilohaPozor, pErrAutor,
               LDNedokonceni, eDNedokonceniDuvod, LDDNedokonceni, eDDNEDOKONCENIDUVOD },
             false);

  dbgPrilohy.SetDataSource(&dsPrilohy);
  dbgPrilohy.SetMinHeight(80);
  // ApplyWlangCaptions finds the first six columns by position, so one inserted among them would
  // shift the faculty's captions.
  dbgPrilohy.AddColumn("NAZEV", "Typ souboru", 140);
  dbgPrilohy.AddColumn("AUTOR", "Autor", 140);
  dbgPrilohy.AddColumn("NAHRAL", "Nahrál", 140);
  dbgPrilohy.AddColumn("DATUM", "Datum");
  dbgPrilohy.AddColumn("VELKOST", "Velikost", 64, Align::Right);
  dbgPrilohy.AddColumn("KONTROLA", "Kontrola");
  dbgPrilohy.AddColumn("DATUMKONTR", "Datum a čas kontroly");

  // The hint of a label is the key of its caption among the faculty's texts, and names the column behind it.
  const auto key = [](TLabel& label, const QString& name, const QString& column) {
    label.Hint = "dipl_uc@" + name + "@" + label.Caption() + "@" + column;
  };
  for (TComponent* component : Components) {
    auto* label = dynamic_cast<TLabel*>(component);
    // Labels that lead to no bound control are passed over, which leaves their hints as they are.
    auto* bound = label ? dynamic_cast<BoundControl*>(label->FocusControl()) : nullptr;
    if (bound) key(*label, bound->DataField, bound->DataField);
  }
  // These memos are filled by LoadTitles and written back by StoreTitles instead of being bound,
  // so their labels are joined to them and given their columns by hand.
  const std::tuple<TLabel&, TMemo&, const char*> texts[] = {
    { LDNazev, eDNazev, "DNAZEV" },    { LDCNazev, eDCNazev, "DCNAZEV" },
    { LDANazev, eDANazev, "DANAZEV" }, { LDPNazev, eDPNazev, "DPRELOZENYNAZEV" },
    { LDTema, eDTema, "DTEMA" },       { LDCTema, eDCTema, "DCTEMA" },
    { LDATema, eDATema, "DATEMA" },
  };
  for (const auto& [label, memo, column] : texts) {
    label.SetFocusControl(memo);
    key(label, column, column);
  }
  // Has to follow the loop above, which would replace these names with the plain column names.
  key(LDExcelentni, "Excelentni_ano", "DExcelentni");
  key(LDCzvGarant, "Czv_garant", "DCZVGarant");
  key(LDFST, "Forma_studia", "DFST");
}

// The code lists keep the handlers that they find, so these come first.
void TDiplEdit::ConnectHandlers() {
  eDTyp.OnExit = [this](TComponent*) { ShowTypeFields(); };
  // The order matters: FollowLanguage changes a main title only if it is read-only, and
  // UpdateTitleEditability has just decided that for the new language. After a change from Czech
  // to English the locked title takes the English text; after a change to German it is open and
  // keeps what it had.
  eDJazyk.OnExit = [this](TComponent*) {
    UpdateTitleEditability();
    FollowLanguage();
  };
  for (TEdit* date : { &edDOdevzdaniTisk, &edDOdevzdaniElektronicke, &eDDTerminOdevzdani })
    date->OnExit = [this](TComponent*) { ShowHandInBoxes(); };
  eDPocetN.OnKeyPress = [](TComponent*, QChar& character) {
    // Control characters such as Backspace lie below the space and pass. Besides digits only K, M
    // and S are let through; any other key is replaced by a null character, which drops it.
    if (character.unicode() >= ' ' && !character.isDigit() && !IsOneOf(character, "KMS")) character = QChar();
  };
  ON(chbPozvat, Click);
  ON(RGanotace, Click);
  ON(btnUlozPrilohu, Click);
  ON(BtnOK, Click);
  // Copies the handler as it is at this moment, so it must come after the button has been given
  // its own.
  dbgPrilohy.OnDblClick = btnUlozPrilohu.OnClick;
  bDiplZadost.OnClick = [this](TComponent*) { ShowThesisRequests(opening_.Thesis); };
  HookLabelHelp(
      *this,
      [this](TComponent* label) {
        // Key() is read when the history is asked for and not when the help is hooked up, so it
        // belongs to the record as it is then.
        ShowFieldHistory(
            { .Label = label, .JournalTable = "ZZZL_DIPL", .Record = { "DID = :DID", { { "DID", Key() } } } });
      },
      "ZZZL_DIPL");
}

TDiplEdit::TDiplEdit(const ThesisOpening& opening)
    : TVanteroForm("DiplEdit", "Popis studentské práce"), opening_(opening) {
  // The layout comes first because it sets the captions. SetUpControls turns them into hints, and
  // ApplyWlangTexts needs those hints to find the faculty's texts.
  Body({ pArchiv,
         Row({ LDNeverejne("Řešení práce nebo příloha byly vyjmuty ze zveřejnění"), Spring,
               LDExcelentni("Práce navržena na ocenění") }),
         Fill(In(pcDipl, { ThesisPage(), DetailsPage() })),
         Buttons({ bDiplZadost("Žádosti u práce"), LDKdo, LDDT },
                 { BtnOK("&OK"), BtnCancel("&Návrat"), btnZmiz("&Zmiz") }) },
       1040, 680);
  SetUpControls();
  ApplyWlangTexts(*this, CollectWlangModules(*this));
  ApplyWlangCaptions();
  // LoadTitles reads the record, so it stands further down. It in turn sets topicUsed_ for
  // ShowTypeFields and fills the main title that MarkDuplicateTitle tests.
  LoadThesis();
  ConnectHandlers();
  BindCodeLists();
  LockFields();
  LoadTitles();
  ShowTypeFields();
  ShowHandInBoxes();
  MarkDuplicateTitle();
  NameFieldsByLabels(*this, Q1Dipl);
  // The focus is set when the window appears. It goes to btnZmiz if that is visible, otherwise to
  // the academic year where there is a study, and to the type where there is none.
  OnShow = [this] {
    TControl& first = btnZmiz.Visible() ? static_cast<TControl&>(btnZmiz) : Study() ? eDSkR : eDTyp;
    first.SetFocus();
  };
}

// Changes that were not posted are dropped. The click handler is detached first, because
// cancelling may set the bound box back, and chbPozvatClick must not write into the record or read
// other fields while the window is being taken down.
TDiplEdit::~TDiplEdit() {
  chbPozvat.OnClick = nullptr;
  if (Q1Dipl.Editing()) Q1Dipl.Cancel();
}

// The boxes open once the electronic copy has a date and, if printedCopyRequired_ is set, the
// printed one has a date too. With only the electronic date they are enabled where no printed copy
// is required and disabled where one is. A new or read-only thesis keeps them disabled.
void TDiplEdit::ShowHandInBoxes() {
  const bool handedIn =
      !Now("DDODEVZDANIELEKTRONICKE").isEmpty() && !(printedCopyRequired_ && Now("DDODEVZDANI").isEmpty());
  SetEnabled({ chbOdevzdalVTerminu, chbOdevzdalVse }, handedIn && !readOnly_ && !IsNew());
}

// Ticking the box dates the invitation today, provided that the record is being edited, a place is
// given and the defence is today or later. A date already entered is kept, and unticking does not
// remove one. Without the test for editing, a click caused by merely showing a record could try to
// write to it.
void TDiplEdit::chbPozvatClick(TComponent*) {
  const QDate today = Clock().date();
  const QDate defence = DateOf(edDObhajoba.Text());
  if (chbPozvat.Checked() && Q1Dipl.Editing() && eDDPozvanka.Text().isEmpty() && !eDMistn.Text().isEmpty() &&
      defence.isValid() && defence >= today)
    Q1Dipl["DDPOZVANKA"].Set(today);
}

// The result is read after the modal loop has ended and before the window is destroyed on return.
int EditThesis(const ThesisOpening& opening) {
  TDiplEdit window(opening);
  window.ShowModal();
  return window.Saved;
}

static const Picture picture("DiplEdit", [](const QString& key) {
  // Without a key this takes the lowest DID with an empty DUZAVRENO and at least one row in
  // DIPL2DOC.
  const QString shown = "select Min(DID) from DIPL where DUZAVRENO is null and DID in (select DID from DIPL2DOC)";
  return new TDiplEdit({ .Thesis = key.isEmpty() ? Value(shown).toInt() : key.toInt() });
});
