/*
 * Lets a clerk match received payments with fees: the constructor builds and wires the controls
 * once, and Prepare sets them for a showing and opens both lists. Changes of row, click or filter
 * flow through the handlers in Connect, which recolour, resum or reopen the lists. Pair and
 * CancelPairing collect the chosen rows, hand them to the booking functions and then reread what
 * is shown. The handlers share the current rows of the queries, the modal flag and the usual
 * filter values, so Prepare has to run before the window is shown.
 */
#include "domain/fees/pairing_window.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/pairing.h"
#include "domain/filters/filter_slots.h"
#include "domain/validation/checked_item.h"
#include "platform/ui/pictures.h"
#include "shell/faculty_parameters.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

constexpr qint64 kFirstTaskPayment = 999'000'000'000;
// Used both by the legend and by the cell styles, so a change here keeps the two in step.
constexpr Color kNothingColor = Color::Rgb(255, 128, 128), kPartColor = Color::Rgb(255, 170, 85);

// Decides whether the buttons that cancel links may be enabled at all; the row's faculty is tested
// separately in the OnDataChange of dsParovani.
static bool MayCancelLinks() { return IsRestrictedMode || FeatureState(Feature::PairingOfOne) == "N"; }
// Reads the row the query stands on, so loops move it with a RowScope first. With CASTKA 5000 and
// POUZITO 2000 the rest is 3000; for an unused payment of -500 it is -500.
static Money RestOf(Dataset& payment) { return payment["CASTKA"].AsMoney() - payment["POUZITO"].AsMoney(); }

// Prepare calls this at each showing, so the list is rebuilt from the table and an earlier choice
// falls back to the empty item.
void FillFeeTypeSymbols(TComboBox& combo) {
  combo.SetItems({ "" });
  for (Dataset& type : Rows("select NAZEV, VARS from " + FeeTypeTable() + " order by NAZEV")) {
    combo.Add(type["NAZEV"].Text(), type["VARS"].Text());
  }
  combo.SetItemIndex(0);
}

// At most one of the two boxes is filled, and the other is emptied, so an earlier click does not
// narrow the next search. A click on a third column empties both.
void SearchForClickedFee(Dataset& fee, const GridColumn& clicked, TEdit& text, TEdit& amount) {
  text.SetText(clicked.FieldName == "JMENO" ? fee["JMENO"].Text() : QString());
  amount.SetText(clicked.FieldName == "ACASTKA" ? MoneyText(fee["ACASTKA"].AsMoney()) : QString());
}

Item TFParovaniVQ::Lists() {
  const Item payments =
      Col({ Row({ TFil3Plat, TFil3PlatTemp, Fill(LPlatF), Fill(LPlatT), bZrusUpravyDbgPlatby }), Fill(dbPlatby) });
  const Item fees = Col({ Row({ TFil3poplatky, TFil3poplatkyTemp, Fill(LPopF), Fill(LPopT), bZrusUpravyDbgPoplatky }),
                          Fill(dbPoplatky) });
  const Item centre =
      In(pStred, { rgDohledej("Dohledej podle..."), Row({ bHledejL("Hledej &platby"), bHledejP("Hledej p&oplatky") }),
                                   Row({ rgZdroj("Zdroj (platba)"), rgCil("Cíl (poplatek)") }),
                                   Row({ LPouzij("Použij"), ePouzij, LMultiCastka, Spring, bSparuj("&Spáruj") }), Gap(8),
                                   bPlatbyKPoplatku("&Napárované platby k poplatku"), bPoplatkyKPlatbe("Nap&árované popl. k platbě"), Spring });
  return In(pSeznamy, { Fill(Row({ Fill(payments), centre, Fill(fees) })) });
}

// One line a side holds what is asked for every day; the button at its end opens the rest.
Item TFParovaniVQ::Filters() {
  const Item payments = In(gbPlatby("Platby"), {
    Row({ Label("Částka"), eCena, Label("Text, Název"), Fill(eText), bOmezPlat("O&mezit platby"), bDalsiPlatby }),
    In(pDalsiPlatby, {
      Row({ Label("Připsáno"), ePripsano, Label("Akce"), eAkce, Label("Měna"), cbMena, Spring }),
      Row({ Label("VS obsahuje"), EditVS, Label("SS obsahuje"), EditSS, Label("Č.Ú."), Fill(eCU) }),
      Row({ Label("Typ poplatku"), cbVars, Spring }),
      Flow({ cbPlatbyNepouzite("nepoužité"), cbPlatbyCastecnePouzite("částečně použité"),
             cbPlatbyPlnePouzite("plně použité"), cbJenVQplatby("jen VQ platby"), cbPouzeNIP("pouze NIP") }),
      Row({ rgJakePlatby, rgDruhPlatby, Spring }) }), Spring });
  const Item fees = In(gbPoplatky("Poplatky"), {
    Row({ Label("Příjmení"), Fill(ePrijmeni), Label("Výše poplatku"), eCastka, bOmezPop("Om&ezit poplatky"), bDalsiPoplatky }),
    In(pDalsiPoplatky, {
      Row({ Label("Splátka 1"), eSpl1, Label("ID poplatku"), eIDpopl, Label("VS"), eVS, Label("SS"), eSS, Spring }),
      Row({ Label("Číslo účtu"), Fill(edCU), LFak("Fakulta"), EditFak, cbFak }),
      Flow({ cbNevyrizene("nevyřízené poplatky (stav S)"), cbVyrizene("vyřízené poplatky (stav F)") }),
      Flow({ cbPoplatekNeuhrazeny("neuhrazený"), cbPoplatekCastecneUhrazeny("částečně uhrazený (nedoplatek)"),
             cbPoplatekPlneUhrazeny("plně uhrazený") }),
      Flow({ cbDiakritika("rozlišovat diakritiku"), cbMalaVelka("rozlišovat malá velká písmena"),
             cbAutomat("automaticky dohledávat v platbách") }),
      Flow({ bReset("Reset f&iltrů") }) }), Spring });
  return In(pUpravy, { Row({ Fill(payments), Fill(fees) }) });
}

Item TFParovaniVQ::Commands() {
  return In(pDole, { Flow({ bZrusit("Z&rušit párování"), bPredesle("Pře&dešlé platby"), bNeparovat("Pla&tbu nepárovat"),
                            bNeniPoplatek("Není to poplate&k"), bVyporadat("&Vypořádat platbu"), bVratitDoPlateb("Vrátit mezi platb&y"),
                            bVratitVyporadanou("Vrátit vypořád&anou"), bNePopXLS("Nepoplatky do &XLS"), bNenuloveXLS("Nenu&lové do XLS"),
                            bRozlozNa2fs("Rozlož popl. na 2 - &FS"), bRozlozNa2vzorec("Rozlož popl. na 2 - vzore&c") }) });
}

// The order at the end matters: ResetFilters sets the controls while the handlers of Connect are
// not yet attached, so the defaults start no search.
TFParovaniVQ::TFParovaniVQ() : TVanteroForm("FParovaniVQ", "Ruční párování plateb a poplatků") {
  const Item links =
      In(pFismezi("Platby spárované s poplatkem"), {
    dbParovani, Flow({ bFMjeden("Zruš &vybrané"), bFMvse("Zruš vš&e"), bFMzmiz("Zavří&t") }) });
  Body({ Fill(Lists()), Filters(), links, In(pPredesle("Předešlé platby"), { dbPredesle, Flow({ bPZmiz("Z&miz") }) }),
         In(pLegenda, { Legend({ shNic, shCast, shPlne, shVybrana }) }), Commands(),
         Buttons({ cbOznacitPouzitou("označit jako Nepárovat i již použitou platbu") }, { BKonec("&Zmiz") }) },
       1300, 720);
  ClosesWithMainWindow = true;
  // The position of an item is its value in the enum Search, so a new or moved item needs the same
  // change there. The items of rgDruhPlatby below depend on PaymentKind in the same way.
  rgDohledej.SetItems({ "ničeho", "čísla účtu", "částky", "1. splátky", "2. splátky", "spec. symb.", "var. symb.",
                        "textu", "názvu účtu" });
  rgDohledej.SetColumns(2);
  rgZdroj.SetItems({ "1 platba", "víc plateb" });
  rgCil.SetItems({ "1. splátka" });
  rgCil.SetEnabled(false);
  rgJakePlatby.SetItems({ "nespárované", "spárované", "všechny" });
  rgDruhPlatby.SetItems({ "normální", "nepoplatkové", "vypořádané" });
  for (TRadioGroup* group : { &rgJakePlatby, &rgDruhPlatby }) group->SetColumns(3);
  for (TEdit* edit : { &eCena, &ePripsano, &eAkce, &EditVS, &EditSS, &eCastka, &eSpl1, &eIDpopl })
    edit->SetMaxLength(10);
  for (TEdit* edit : { &ePouzij, &eVS, &eSS }) edit->SetWidth(84);
  cbMena.SetCharacters(4);
  cbVars.SetCharacters(22);
  cbFak.SetCharacters(22);
  EditFak.SetVisible(false);
  // The hint depends on the ending of the button's name, so renaming one of these members can
  // change what it says.
  for (TButton* button : { &TFil3Plat, &TFil3poplatky, &TFil3PlatTemp, &TFil3poplatkyTemp }) {
    const bool temporary = button->Name.endsWith("Temp");
    button->SetSymbol(Symbol::Filter);
    button->SetHint(temporary ? "Dočasné nastavení filtru a třídění pro párování poplatků"
                              : "F5=Nastavení filtru a třídění");
  }
  for (TLabel* label : { &LPlatF, &LPlatT, &LPopF, &LPopT }) {
    label->SetAccelerator(false);
    label->SetWordWrap(true);
  }
  for (TButton* button : { &bZrusUpravyDbgPlatby, &bZrusUpravyDbgPoplatky }) {
    button->SetHint("obnovit pořadí a šířky sloupečků, zrušit třídění kliknutím");
    button->SetSymbol(Symbol::Refresh);
  }
  bReset.SetHint("nastaví výchozí hodnoty pro filtrování");
  LMultiCastka.SetHint("Součet zbývajících částek vybraných plateb");
  const auto explain = [](TShape& shape, Color ground, const char* meaning) {
    shape.SetGround(ground);
    shape.SetHint(meaning);
  };
  explain(shNic, kNothingColor, "nepoužitá / neuhrazený");
  explain(shCast, kPartColor, "částečně použitá / částečně uhrazený (nedoplatek)");
  explain(shPlne, kPaidColor, "plně použitá / plně uhrazený");
  explain(shVybrana, clSkyBlue, "vybraná");
  for (TDBGrid* grid : { &dbParovani, &dbPredesle }) grid->SetHeight(170);
  dbParovani.SetDataSource(&dsParovani);
  // CancelPairing works on the selected rows of this grid, so several links can be cancelled at
  // once.
  dbParovani.SetMultiSelect(true);
  SetListColumns(dbParovani, { { "FAKULTA", "Fakulta", 6 },
                               { "PRIPSANO", "Připsáno", 10 },
                               { "ZNAMENKO", "+/-", 2 },
                               { "CASTKA", "Částka", 10 },
                               { "CASTKA_MENA", "Měna", 3 },
                               { "VAR_SMB", "VS", 10 },
                               { "SPEC_SMB", "SS", 10 },
                               { "POUZITO", "Použito", 10 },
                               { "DSPAROVANI", "Datum spárování", 19 },
                               { "ZDROJ", "Zdroj", 16 } });
  SetUpLists();
  ResetFilters();
  Connect();
  ConnectMarks();
}

void TFParovaniVQ::Connect() {
  bOmezPop.OnClick = [this](TComponent*) { OpenFees(); };
  // The choice in rgDohledej is not passed from here, unlike for fees, where bHledejP hands it to
  // OpenFees and bOmezPop opens them with Nothing.
  bOmezPlat.OnClick = bHledejL.OnClick = [this](TComponent*) { OpenPayments(); };
  bHledejP.OnClick = [this](TComponent*) {
    // Refused before OpenFees is called, so the list of fees stays as it was.
    if (rgDohledej.ItemIndex() == BySecondInstalment) throw Error("Druhá splátka se nepoužívá.");
    OpenFees(Search(rgDohledej.ItemIndex()));
  };
  bPlatbyKPoplatku.OnClick = [this](TComponent*) {
    if (HasRow(QPoplatky)) OpenPayments(true);
  };
  bPoplatkyKPlatbe.OnClick = [this](TComponent*) {
    if (HasRow(QPlatby)) OpenFees(Nothing, true);
  };
  bReset.OnClick = [this](TComponent*) { ResetFilters(); };
  bDalsiPlatby.OnClick = [this](TComponent*) { ShowFolded(pDalsiPlatby, bDalsiPlatby, !pDalsiPlatby.Visible()); };
  bDalsiPoplatky.OnClick = [this](TComponent*) {
    ShowFolded(pDalsiPoplatky, bDalsiPoplatky, !pDalsiPoplatky.Visible());
  };
  TFil3Plat.OnClick = [this](TComponent*) { ChooseFilter(tbFISPRIJ, false); };
  TFil3poplatky.OnClick = [this](TComponent*) { ChooseFilter(tbPOPLATKY, false); };
  TFil3PlatTemp.OnClick = [this](TComponent*) { ChooseFilter(tbFISPRIJ, true); };
  TFil3poplatkyTemp.OnClick = [this](TComponent*) { ChooseFilter(tbPOPLATKY, true); };
  // F5 works without modifiers and while the lists are enabled, so not under an open panel. The
  // code is zeroed to mark the key as used up. Payments are filtered when their grid has the
  // focus, otherwise fees; a modal showing gets the temporary filter.
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code != keyF5 || !key.Plain() || !pSeznamy.Enabled()) return;
    key.Code = 0;
    ChooseFilter(dbPlatby.Focused() ? tbFISPRIJ : tbPOPLATKY, modal_);
  };
  // With the usual boxes no paired payment and no settled fee is listed, as if there were none.
  rgJakePlatby.OnClick = [this](TComponent*) {
    // Item 0 (unpaired) ticks unused and partly used, item 1 (paired) ticks partly and fully used
    // out of the three only as far as this: unused and partly used go off, fully used goes on.
    // Item 2 ticks all three.
    for (TCheckBox* box : { &cbPlatbyNepouzite, &cbPlatbyCastecnePouzite })
      box->SetChecked(rgJakePlatby.ItemIndex() != 1);
    cbPlatbyPlnePouzite.SetChecked(rgJakePlatby.ItemIndex() != 0);
  };
  // Settled fees would stay hidden by the other box if only the state were ticked, so the two
  // change together.
  cbVyrizene.OnClick = [this](TComponent*) { cbPoplatekPlneUhrazeny.SetChecked(cbVyrizene.Checked()); };
  rgZdroj.OnClick = [this](TComponent*) { ShowSource(); };
  rgDruhPlatby.OnClick = [this](TComponent*) {
    ShowPaymentKind();
    // Prepare resets the kind while the lists are closed; this test keeps that from running a
    // query before the other filters are ready.
    if (QPlatby.Active()) OpenPayments();
  };
  dsPlatby.OnDataChange = [this](Field*) { FollowPayment(); };
  // A click counts as the clerk's choice of the payment, while the key handler below only recounts
  // the sum. Pair makes up for that by calling Choose when rows are selected.
  dbPlatby.OnCellClick = [this](GridColumn&) {
    payment_.Choose();
    SumChosenPayments();
  };
  dbPlatby.OnKeyUp = [this](TComponent*, KeyStroke&) { SumChosenPayments(); };
  dbPoplatky.OnCellClick = [this](GridColumn& column) {
    fee_.Choose();
    // With automatic search on, a click on a fee turns its name or amount into a payment filter
    // and reopens the payments at once; on an empty list there is nothing to read.
    if (!cbAutomat.Checked() || !HasRow(QPoplatky)) return;
    SearchForClickedFee(QPoplatky, column, eText, eCena);
    OpenPayments();
  };
  dbPlatby.OnCellStyle = [this](Field&, CellStyle& style) {
    const Money rest = RestOf(QPlatby);
    // Absolute values make this work for negative payments too: -200 used of -500 gives 200 < 500,
    // so it is partly used.
    const bool part = std::abs(QPlatby["POUZITO"].AsMoney()) < std::abs(QPlatby["CASTKA"].AsMoney());
    // Zero use is tested first, so a payment of zero amount shows as unused rather than fully
    // used. When more is used than was paid, say 6000 of 5000, no case fits and the ground stays
    // plain.
    style.Ground = QPlatby["POUZITO"].AsMoney() == 0 ? kNothingColor
                   : rest == 0                       ? kPaidColor
                   : part                            ? kPartColor
                                                     : clWindow;
    // Comes last so that the selection colour covers the colour of use.
    if (style.Selected && dbPlatby.SelectedCount() > 0) style.Ground = clSkyBlue;
  };
  dbPoplatky.OnCellStyle = [this](Field& field, CellStyle& style) {
    // States other than F and S keep the ground they came with. The mark for a notified applicant
    // is laid over the result, but just in the name column.
    const QString state = QPoplatky["STAV"].Text();
    if (state == "F") style.Ground = kPaidColor;
    if (state == "S") style.Ground = QPoplatky["UHRAZENO"].AsMoney() > 0 ? kPartColor : kNothingColor;
    const bool notified = !QPoplatky["SP1VYZVADORU"].IsNull() && AtInstallation(Settings().InstallationC);
    if (notified && field.Name == "JMENO") style.Ground = kInvalidColor;
  };
  bSparuj.OnClick = [this](TComponent*) { Pair(); };
  bZrusit.OnClick = [this](TComponent*) { ShowLinks(); };
  bFMjeden.OnClick = [this](TComponent*) { CancelPairing(false); };
  bFMvse.OnClick = [this](TComponent*) { CancelPairing(true); };
  bFMzmiz.OnClick = bPZmiz.OnClick = [this](TComponent*) { ShowPanel(nullptr); };
  dsParovani.OnDataChange = [this](Field*) {
    // Checked again at each change of row, because links of one fee may belong to different
    // faculties and those of another faculty are not to be cancelled here.
    SetEnabled({ bFMjeden, bFMvse },
               MayCancelLinks() && HasRow(QParovani) && QParovani["FAKULTA"].Text() == CurrentFaculty);
  };
}

// Changes the controls without reopening the lists; the clerk sees the effect at the next search.
// The kind of payment is left alone here and reset by Prepare.
void TFParovaniVQ::ResetFilters() {
  for (TEdit* edit : { &eCena, &ePripsano, &eAkce, &EditVS, &EditSS, &eCU, &eText, &eIDpopl, &ePrijmeni, &eCastka,
                       &eSpl1, &eVS, &eSS, &edCU, &EditFak }) {
    edit->SetText({});
  }
  for (TCheckBox* box : { &cbAutomat, &cbVyrizene, &cbMalaVelka, &cbPlatbyPlnePouzite, &cbPoplatekPlneUhrazeny }) {
    box->SetChecked(false);
  }
  for (TCheckBox* box : { &cbNevyrizene, &cbPlatbyNepouzite, &cbPlatbyCastecnePouzite, &cbPoplatekNeuhrazeny,
                          &cbPoplatekCastecneUhrazeny }) {
    box->SetChecked(true);
  }
  cbDiakritika.SetChecked(AtInstallation(Settings().InstallationD));
  // Combo boxes and radio groups share the base TList, so one loop can reset both. Item 0 is the
  // empty one in cbMena and cbVars.
  for (TList* list : std::initializer_list<TList*>{ &cbMena, &cbVars, &rgJakePlatby, &rgDohledej, &rgZdroj, &rgCil }) {
    list->SetItemIndex(0);
  }
  LMultiCastka.SetText(MoneyTextFixed(0));
}

// Values come in the order of Components and without names, so two results are comparable just by
// position. Controls whose parent is another panel are passed over, and so are labels and buttons.
QStringList TFParovaniVQ::FoldedValues(const TPanel& folded) const {
  QStringList values;
  for (const TComponent* component : Components) {
    if (component->Parent != &folded) continue;
    if (const auto* box = dynamic_cast<const TCheckBox*>(component)) values << (box->Checked() ? "A" : "N");
    if (const auto* edit = dynamic_cast<const TEdit*>(component)) values << edit->Text();
    if (const auto* list = dynamic_cast<const TList*>(component)) values << QString::number(list->ItemIndex());
  }
  return values;
}

// The button counts the filters that narrow the list otherwise than usual, as nobody sees them.
void TFParovaniVQ::ShowFolded(TPanel& folded, TButton& button, bool open) {
  // The usual values must be stored before the first call: reading a missing key adds an empty
  // list to the map, and Prepare stores them only while the map is empty.
  const QStringList now = FoldedValues(folded), usual = usual_[&folded];
  int others = 0;
  // Example: values "", "N", "0" against the usual "", "A", "0" differ in one place, so the closed
  // button reads "Další filtry (1)".
  for (int i = 0; i < now.size(); ++i) others += now[i] != usual.value(i);
  folded.SetVisible(open);
  button.SetCaption((open ? "Méně filtrů" : "Další filtry") + (others > 0 ? QString(" (%1)").arg(others) : QString()));
}

// Order matters here: filters are backed up before anything can change them, controls are set
// while the lists are closed, the usual values are taken after that, and the queries are opened
// last.
void TFParovaniVQ::Prepare(const QString& feeId, bool modal) {
  const bool third = AtInstallation(Settings().InstallationC);
  const bool arranged = IsFeatureOn(Feature::FeeAdministration);
  // Backs up on entering a modal showing only. A second backup while one is in force would replace
  // the clerk's own filters with the temporary ones; DoClose restores them and clears the flag.
  if (modal && !modal_) BackupFiltersAndSorts();
  modal_ = modal;
  // With the lists closed, the handlers and FollowPayment find no row while the controls below are
  // being changed.
  for (Query* list : { &QPlatby, &QPoplatky }) list->Close();
  // Drops the rates kept from the previous showing.
  rates_ = {};
  SetVisible({ TFil3Plat, TFil3poplatky }, !modal);
  SetVisible({ TFil3PlatTemp, TFil3poplatkyTemp }, modal);
  SetVisible({ bNePopXLS, bNenuloveXLS, bVratitDoPlateb, bVyporadat, bVratitVyporadanou, rgDruhPlatby,
               bZrusUpravyDbgPlatby, bZrusUpravyDbgPoplatky },
             arranged);
  SetVisible({ LFak, cbFak, cbJenVQplatby }, WorksForWholeUniversity());
  SetVisible({ bRozlozNa2fs, bRozlozNa2vzorec }, third && !WorksOnApplications());
  cbOznacitPouzitou.SetVisible(third || AtUniversity());
  cbPouzeNIP.SetVisible(IsFeatureOn(Feature::PairingOfOne));
  cbDiakritika.SetEnabled(!AtInstallation(Settings().InstallationD));
  // Where the choice is locked, the box must be ticked here, since it could otherwise stay locked
  // in the wrong position.
  if (!cbDiakritika.Enabled()) cbDiakritika.SetChecked(true);
  cbJenVQplatby.SetChecked(true);
  cbPouzeNIP.SetChecked(FeatureState(Feature::PairingOfOne) != "N");  // any payment may be paired then
  BindCodeListEdit({ .Table = "FAK", .CodeEdit = &EditFak, .Picker = &cbFak });
  FillFeeTypeSymbols(cbVars);
  cbMena.SetItems({ "" });
  for (Dataset& currency : Rows("select KOD from CMENA order by KOD")) cbMena.Add(currency["KOD"].Text());
  // Kept from the last fee, they would hide payments: of another sum, or without the symbol.
  for (TList* list : std::initializer_list<TList*>{ &cbMena, &rgZdroj, &rgDruhPlatby, &rgDohledej })
    list->SetItemIndex(0);
  // Together with item 0 set just above, this holds the window to one payment at a time unless the
  // feature is in state N.
  rgZdroj.SetEnabled(FeatureState(Feature::PairingOfOne) == "N");
  ShowSource();
  ShowPaymentKind();
  // Taken once, at the first showing, after the boxes above got their defaults and the combos
  // their items. Later showings are compared with the same values, so a filter left over from last
  // time is counted on the button.
  if (usual_.empty()) {
    for (const TPanel* folded : { &pDalsiPlatby, &pDalsiPoplatky }) usual_[folded] = FoldedValues(*folded);
  }
  // A capital letter in front is cut off: "P12345" becomes "12345", and "12345" stays. The test
  // for empty must come first, as the first character is read after it.
  eIDpopl.SetText(!feeId.isEmpty() && feeId[0].isUpper() ? feeId.mid(1) : feeId);
  ShowFolded(pDalsiPlatby, bDalsiPlatby, false);
  ShowFolded(pDalsiPoplatky, bDalsiPoplatky, false);
  ShowPanel(nullptr);
  // The saved arrangement is loaded before the lists open, so that its sorting is known when they
  // do.
  for (Arrangement* list : { &payments_, &fees_ }) LoadArrangement(*list);
  OpenFees();
  OpenPayments();
}

// Arrangements are saved while the lists are still open. The code list is unbound because Prepare
// binds it at each showing. The flag is cleared in the same step as it is read, so the filters are
// restored once per modal showing.
void TFParovaniVQ::DoClose() {
  for (Arrangement* list : { &payments_, &fees_ }) SaveArrangement(*list);
  TVanteroForm::DoClose();
  UnbindCodeList(cbFak);
  for (Query* list : { &QPlatby, &QPoplatky, &QParovani, &QPredesle }) list->Close();
  if (std::exchange(modal_, false)) RestoreFiltersAndSorts();
}

// With several payments the amount to use cannot be typed; the sum of the rests is shown instead.
// Pair relies on this, reading ePouzij only when it is visible.
void TFParovaniVQ::ShowSource() {
  const bool several = rgZdroj.ItemIndex() == 1;
  dbPlatby.SetMultiSelect(several);
  SetVisible({ LPouzij, ePouzij }, !several && (AtUniversity() || AtInstallation(Settings().InstallationC)));
  LMultiCastka.SetVisible(several);
  SumChosenPayments();
}

// Marking, settling and cancelling belong to normal payments; for the two other kinds just the
// button that brings them back is enabled. FollowPayment is called because pairing depends on the
// kind as well.
void TFParovaniVQ::ShowPaymentKind() {
  const int kind = rgDruhPlatby.ItemIndex();
  SetEnabled({ bNeparovat, bNeniPoplatek, bVyporadat, bZrusit, bPredesle }, kind == Normal);
  bVratitDoPlateb.SetEnabled(kind == NotFees);
  bVratitVyporadanou.SetEnabled(kind == Settled);
  FollowPayment();
}

void TFParovaniVQ::FollowPayment() {
  const bool any = HasRow(QPlatby);
  const bool onlyTasks = AtInstallation(Settings().InstallationB) && FeatureState(Feature::PairingOfOne) != "N";
  // Offers the whole rest as the amount to use, replacing what was typed for the previous payment.
  ePouzij.SetText(any ? MoneyTextFixed(RestOf(QPlatby)) : QString());
  // At InstallationB, unless the feature is in state N, a payment can be paired only with an ID
  // above kFirstTaskPayment; an ID equal to it does not pass. Elsewhere the kind alone decides.
  bSparuj.SetEnabled(rgDruhPlatby.ItemIndex() == Normal &&
                     (!onlyTasks || (any && QPlatby["ID"].AsLong() > kFirstTaskPayment)));
}

void TFParovaniVQ::SumChosenPayments() {
  Money sum = 0;
  for (const int row : dbPlatby.SelectedRows()) {
    // Moves the query to the chosen row for one pass of the loop and back afterwards. Rows with
    // rests of 3000 and 1000 give 4000; with none selected the sum is zero.
    const Dataset::RowScope chosen(QPlatby, row);
    sum += RestOf(QPlatby);
  }
  LMultiCastka.SetText(MoneyTextFixed(sum));
}

void TFParovaniVQ::ChooseFilter(tCo table, bool temporary) {
  const auto inForce = [](std::initializer_list<tCo> tables) { return ListedBy(tables).Text + SortOf(tables); };
  // The texts in force are noted before the dialog, so that a list is queried again only when its
  // filter or sorting really changed. Fees depend on the payers' table too, hence the two tables.
  const QString paymentsBefore = inForce({ tbFISPRIJ });
  const QString feesBefore = inForce({ tbPOPLATKY, PayerAgenda() });
  {
    // FilterTable is shared with the rest of the program. The guard puts it back even when the
    // dialog throws, and before the lists are reopened.
    const auto putBack = qScopeGuard([before = std::exchange(FilterTable, table)] { FilterTable = before; });
    temporary ? OpenFilterDialog() : OpenFilterDialogFixedTable();
  }
  if (inForce({ tbPOPLATKY, PayerAgenda() }) != feesBefore) {
    // Sorting by a clicked title would outrank the sorting just chosen, so it is dropped first.
    fees_.Sort.clear();
    OpenFees();
  }
  if (inForce({ tbFISPRIJ }) != paymentsBefore) {
    payments_.Sort.clear();
    OpenPayments();
  }
}

// A panel takes the place of the filters, and the lists keep still while it is there.
void TFParovaniVQ::ShowPanel(TControl* panel) {
  // At most one panel is visible; nullptr hides both and brings back the filters and the lists.
  for (TControl* each : { &pFismezi, &pPredesle }) each->SetVisible(each == panel);
  pUpravy.SetVisible(!panel);
  SetEnabled({ pSeznamy, pDole }, !panel);
  TDBGrid& grid = panel == &pFismezi ? dbParovani : panel ? dbPredesle : dbPoplatky;
  // Prepare calls this before the window is on screen, when the grid may be unable to take the
  // focus.
  if (grid.CanFocus()) grid.SetFocus();
}

void TFParovaniVQ::RefreshLists() {
  // The selection holds row numbers, which may point at other payments after rereading, so it is
  // cleared first. The sum is then recounted from nothing selected.
  dbPlatby.ClearSelection();
  fee_.Reread();
  payment_.Reread();
  SumChosenPayments();
  if (HostMainWindow) HostMainWindow->RefreshFees();
}

// Gathers everything from the lists into one Pairing before booking, so an error while reading the
// rows leaves nothing half booked.
void TFParovaniVQ::Pair() {
  if (!HasRow(QPlatby) || !HasRow(QPoplatky)) throw Error("Prázdný seznam plateb nebo poplatků.");
  if (dbPlatby.SelectedCount() > 0) payment_.Choose();
  AskAboutUnchosenRows(fee_, payment_, QPoplatky, QPlatby);
  Pairing pairing{ .Fee = ListedFeeOf(QPoplatky),
                   .Several = rgZdroj.ItemIndex() == 1,
                   .OwnPaymentsOnly = cbJenVQplatby.Checked() };
  // Text that cannot be read as money counts as 0. When the box is hidden, Use keeps its default.
  if (ePouzij.Visible()) pairing.Use = ReadMoney(ePouzij.Text()).value_or(0);
  // With several payments the selected rows count and the current row alone does not; otherwise it
  // is just the current row, whatever is selected.
  for (const int row : pairing.Several ? dbPlatby.SelectedRows() : std::vector{ QPlatby.Row() }) {
    const Dataset::RowScope chosen(QPlatby, row);
    if (QPlatby["STAV_PROPOJENI"].Text() == kPaymentMissing) throw Error("Platba nemá ID (záznam pouze ve FISMEZI).");
    // The last value tells whether the payment itself is negative, judged by its full amount and
    // not by the rest.
    pairing.Payments.push_back(
        { PaymentKeyOf(QPlatby), RestOf(QPlatby), QPlatby["CASTKA_MENA"].Text(), QPlatby["CASTKA"].AsMoney() < 0 });
  }
  // A wrong amount leads the clerk back to the box and leaves the lists as they are. Stale rows
  // are reported and followed by a refresh, so that the clerk sees the present state. Other errors
  // pass through to the caller.
  try {
    PairPayments(pairing);
  } catch (const WrongAmountToUse&) {
    LeadTo(ePouzij);
    throw;
  } catch (const StaleRows& stale) {
    ShowMsg(stale.Text);
  }
  RefreshLists();
}

void TFParovaniVQ::ShowLinks() {
  if (!HasRow(QPoplatky)) return;
  QParovani.Close();
  // The left join keeps a link in the list even when its payment has no row in FISPRIJ. Faculty is
  // part of the join because a payment is identified by ID and faculty together.
  QParovani.SetSql(R"(
    select PRIPSANO, ZNAMENKO, CASTKA, CASTKA_MENA, VAR_SMB, SPEC_SMB, POUZITO, DSPAROVANI, m.ZDROJ, ID_FIS ID, ID_DLUH,
           m.FAKULTA
      from FISMEZI m left join FISPRIJ p on p.ID = m.ID_FIS and p.FAKULTA = m.FAKULTA
     where ID_DLUH = :FEE
     order by DSPAROVANI, ID_FIS)",
                   { { "FEE", QPoplatky["ID"].Value() } });
  RunQuery(QParovani);
  // A pairing that has settled its fee leaves the list on the next person.
  linksOf_ = QPoplatky["JMENO"].Text() + " (" + MoneyText(QPoplatky["ACASTKA"].AsMoney()) + ")";
  pFismezi.SetText("Platby spárované s poplatkem: " + linksOf_);
  // Puts the cursor on the payment chosen on the left, if it is among the links of this fee.
  if (HasRow(QPlatby)) QParovani.Locate({ "ID", "FAKULTA" }, { QPlatby["ID"].Text(), QPlatby["FAKULTA"].Text() });
  ShowPanel(&pFismezi);
}

// The selection is collected before the question, and an empty one is refused without asking. When
// all are to be cancelled, the selection is not used.
void TFParovaniVQ::CancelPairing(bool all) {
  if (!HasRow(QParovani)) return;
  const QString question = (all ? "Opravdu chcete zrušit všechny platby k tomuto poplatku: "
                                : "Opravdu chcete zrušit vybrané platby zvoleného poplatku: ") +
                           linksOf_;
  std::vector<PairingLink> links;
  for (const int row : dbParovani.SelectedRows()) {
    const Dataset::RowScope chosen(QParovani, row);
    // The date of pairing goes with the key, so links of the same payment made at different times
    // can be told apart.
    links.push_back({ PaymentKeyOf(QParovani), QParovani["DSPAROVANI"].AsDate() });
  }
  if (!all && links.empty()) {
    throw Error("Musíte vybrat nějaké spárované platby! (kliknout na 1 řádek nebo použít CTRL pro výběr více řádků)");
  }
  if (!AskYesNo(question, true)) return;
  // Read from the links and not from the list of fees, and before the refresh. The query asked for
  // one fee, so whichever row is current gives the same number.
  const int fee = QParovani["ID_DLUH"].AsInt();
  try {
    // An error is shown and not passed on, so the refresh below runs in either case and the lists
    // show what was really cancelled.
    all ? CancelAllLinks(fee) : CancelLinks(fee, links);
  } catch (const Error& error) {
    ShowMsg("Chyba při rušení párování...\r\n" + error.Text);
  }
  RefreshLists();
  // The panel stays open with the remaining links, and the old row numbers would no longer fit
  // them.
  dbParovani.ClearSelection();
  RefreshP(QParovani);
}

void OpenPaymentPairing(const QString& feeId) {
  auto* window = dynamic_cast<TFParovaniVQ*>(FindForm("FParovaniVQ"));
  if (!window) window = new TFParovaniVQ;
  // Closing first runs DoClose, which saves the arrangement and puts back filters of a modal
  // showing, before Prepare starts anew.
  if (window->Visible()) window->Close();
  // A given fee makes the window modal in any case; without one it is modal unless the faculty
  // parameter pmFiltrParovPopl is on.
  const bool modal = !feeId.isEmpty() || !GetFacultyParams().pmFiltrParovPopl;
  window->Prepare(feeId, modal);
  // The cast drops the result of ShowModal, so that both branches have the type void.
  modal ? void(window->ShowModal()) : window->Show();
}

static const Picture picture("FParovaniVQ", [](const QString& fee) {
  auto* window = new TFParovaniVQ;
  // Prepared as not modal even with a fee, so no filters are backed up that would need restoring.
  window->Prepare(fee, false);
  return window;
});
