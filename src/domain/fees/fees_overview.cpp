/*
 * Shows the fees of studies or of applications in one list and runs commands on the selected fee
 * or on all listed ones. The list is built from the filters of the fees and of their payers, which
 * are shared with the rest of the program through CurrentFilters. Commands on many fees reread the
 * list first, ask with the numbers found in it, pass on the IDs of its rows and then reread it
 * again. What is shown and allowed depends on the installation, on the clerk's rights and on
 * whether applications or studies are being worked on.
 */
#include "domain/fees/fees_overview.h"

#include "common/forms/grid_columns_and_drawing.h"
#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/bulk_fill/bulk_fill_templates.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/bulk_fee_actions.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_computation.h"
#include "domain/fees/fee_detail.h"
#include "domain/fees/fee_letters.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/obligation_rule.h"
#include "domain/fees/reminder_states.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_list.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "shell/window_lock.h"

namespace {

bool AtFifth() { return AtInstallation(Settings().InstallationE); }
bool HasTemporaryFilter() { return IsRestrictedMode && AtUniversity(); }

struct TFPoplatky : TVanteroForm {
  UI(TOraQuery, QPoplatky)
  DataSource DSPoplatky{ &QPoplatky };
  // The same two slots, fees and payers, go into the condition and the order in ObnovPoplatky, so
  // what these lines show is what restricts the list.
  FilterLines Filters{ { { tbPOPLATKY, "Filtr:" },
                         { PayerAgenda(), WorksOnApplications() ? "Přihlášky:" : "Studia:" } } };
  UI(TDBGrid, DBGPoplatky)
  UI(TPanel, pTestovaci, PanelFTpoplatky, Panel1, pMazani, pOznacit)
  Numbered<TShape, 11> shLeg{ "shLeg" };
  UI(TLabel, Start, Stop, Delka, LPocetZaznamu, LInfo01, LInfo02)
  UI(TButton, BKontrPovin, BKontrolaSplatek, BKontrolaVraceni, BVznik, bSIMS, Brefresh, BDelPoplatky)
  UI(TEdit, Esident, leZnacka)
  UI(TCheckBox, cbSIMS)
  UI(TRadioGroup, rgStavUhrady, rgStavPoplatku, rgKamOznacit)
  UI(TButton, bSmazatPoplatky, bNastavitStav, bOznac)
  UI(TButton, BPopOprava, Bnadve, BDelPov, bHromVypln, bSplaceno, BTiskRozhodnuti, BZmiz)

  TFPoplatky();

 private:
  void ShowWhatApplies();
  void SetUpList();
  void Connect();
  bool ObnovPoplatky(int saved = 0);  // false = the failure has been shown, as for the next
  bool Refresh(bool saved = false);
  std::optional<Color> CellColor(const QString& column);
  QVariantList ListedFees();
  QString PaidInList();
  QString AddedToList() const;
  void ConfirmPaid(const QString& question);
  void ShowDetail();
  void SetStates();
  void TiskRozhodnuti();
  void Mark();
  void Compute(const FeeComputation& steps);
  void ShowOrigin(bool bySims);

  CrownRates rates_;
  int added_ = 0;  // fees that the command finds in the list, and its clerk has not seen there
};

// The list is opened last, once the calculated columns, the colours and the handlers are in place.
TFPoplatky::TFPoplatky() : TVanteroForm("FPoplatky", "Přehled poplatků") {
  Items swatches;
  for (int i = 1; i <= 11; ++i) {
    // The shapes are numbered from 1 and the legend from 0, so shLeg[11] takes entry 10. A legend
    // with fewer than eleven entries makes at() throw.
    shLeg[i].SetGround(kFeeLegend.at(size_t(i - 1)).Ground);
    shLeg[i].SetHint(kFeeLegend.at(size_t(i - 1)).Meaning);
    swatches.push_back(shLeg[i]);
  }
  const Item test =
      In(pTestovaci, {
    Flow({ BKontrPovin("Kontrola povinnosti"), BKontrolaSplatek("Kontrola splatek"), BKontrolaVraceni("Kontrola vraceni"),
           Brefresh("Refresh"), BDelPoplatky("DEL Poplatky") }),
    Row({ Label("ID studia"), Esident, BVznik("Spočti vznik"), bSIMS("SIMS vznik"), cbSIMS("podle SIMS"), Start, Stop,
          Delka, Spring }) });
  const Item states =
      In(pMazani, {
    Row({ rgStavUhrady(" Stav úhrady "), rgStavPoplatku(" Stav poplatku "), bNastavitStav("Nastavit stav"),
          bSmazatPoplatky("Smazat poplatky"), Spring }), LInfo01 });
  const Item marks =
      In(pOznacit, {
    Row({ rgKamOznacit(" Kam označit vyfiltrované? "), Label("Značka"), leZnacka, bOznac("Označit"), Spring }),
    LInfo02("Označování nefunguje u přihlášek, které nemají otevřený spis (i když jsou ve filtru) !!") });
  Body({ In(PanelFTpoplatky, { Filters.Layout() }), test, Fill(DBGPoplatky), In(Panel1, { Legend(swatches) }), states,
         marks,
         Buttons({ LPocetZaznamu, BDelPov("&Odstranit"), Bnadve("2 &splátky"), bHromVypln("H&V"), bSplaceno("Splaceno"),
                   BTiskRozhodnuti("Tisk vym. popl.") },
                 { BPopOprava("&DETAIL"), BZmiz("&Zmiz") }) },
       1240, 680);
  AsksAtEscape = false;
  rgStavUhrady.SetItems({ "nebude vymáhána", "neplatná" });
  rgStavPoplatku.SetItems({ "neplatný", "vyřízený", "zrušený" });
  rgKamOznacit.SetItems({ "Text 1", "Text 2", "Ozn. - společné", "Ozn. - referent" });
  // Comes after SetItems, as it takes the number of items for the number of columns and so lays
  // each group out in one row.
  for (TRadioGroup* group : { &rgStavUhrady, &rgStavPoplatku, &rgKamOznacit }) group->SetColumns(group->Count());
  // Only this group gets a choice in advance. SetStates refuses to run until both of the others
  // have one.
  rgKamOznacit.SetItemIndex(0);
  leZnacka.SetText("X");
  for (TEdit* edit : { &leZnacka, &Esident }) edit->SetWidth(84);
  bHromVypln.SetHint("Hromadné vyplňování");
  BTiskRozhodnuti.SetHint("ROZP");
  ShowWhatApplies();
  SetUpList();
  Connect();
  ObnovPoplatky();
  OnShow = [this] { ActiveControl = &DBGPoplatky; };
}

// Hides what the clerk may not do or what has no use here. Applications and studies exclude each
// other: pOznacit is for the former, while instalments, cancelling, marking as paid and printing
// are for the latter.
void TFPoplatky::ShowWhatApplies() {
  const bool university = AtUniversity();
  const bool applicants = WorksOnApplications();
  const bool writes = CurrentRights.MayWrite(tbPOPLATKY);
  const bool inserts = CurrentRights.MayInsert(tbPOPLATKY);
  if (HasTemporaryFilter()) {
    // The hint tells the clerk that the filter and the order last only while the window is open:
    // OpenFeesOverview puts the former ones back.
    Filters.TFil3.SetHint("Dočasné nastavení filtru a třídění");
    Filters.MainListFollows = false;
  }
  SetVisible({ shLeg[10], shLeg[11] }, AtFifth());
  SetVisible({ Bnadve, bHromVypln }, writes && !university && !applicants);
  pTestovaci.SetVisible(IsRestrictedMode && !applicants);
  // The panel holds both the setting of states and the deletion, so either right shows it. The
  // deletion button is then enabled only with the right to insert, and for studies.
  pMazani.SetVisible(university && (writes || inserts));
  pOznacit.SetVisible(applicants && CurrentRights.MayWrite(tbNUCHA));
  BDelPov.SetVisible(inserts && !applicants);
  bSplaceno.SetVisible(writes && university && !applicants);
  BTiskRozhodnuti.SetVisible(university && !applicants);
  LInfo02.SetVisible(university);
  Bnadve.SetEnabled(IsRestrictedMode);
  bSmazatPoplatky.SetEnabled(inserts && !applicants);
  LInfo01.SetText(
      QString("Nastavování stavu a mazání nefunguje pro poplatky za studium, přijímací řízení, nostrifikaci ") +
      (applicants && university ? "a u přihlášek, které nemají otevřený spis" : "") + " (i když jsou ve filtru) !!");
}

void TFPoplatky::SetUpList() {
  const bool university = AtUniversity();
  const bool applicants = WorksOnApplications();
  const bool symbols = SameCode(Settings().PaymentSymbolFaculty, CurrentFaculty);
  const bool reviews = university && !applicants;
  // The fourth value tells whether the column applies. CASTKA is listed twice with conditions that
  // exclude each other: outside the university it stands among the amounts for studies and at the
  // end for applications.
  SetListColumns(DBGPoplatky, { { "CFAKULTA", "Fakulta", 6 },
                                { PayerColumn("PRIJMENI"), "Příjmení", 10 },
                                { PayerColumn("JMENO"), "Jméno", 7 },
                                { "UCJ", "Č.j.", 8, applicants && AtFifth() },
                                { "CTYP", "Typ", 3 },
                                { "PIDENT", applicants ? "ID přihlášky" : "ID studia", 8, !(applicants && AtFifth()) },
                                { "ROZHODNUTI", "Rozhodnutí", 9 },
                                { "PLATNOSTOD", "Období od", 9 },
                                { "PLATNOSTDO", "Období do", 9 },
                                { "CASTKA", "Částka", 6, !university && !applicants },
                                { "ACASTKA", "Výše poplatku", 6, university },
                                { "MENA", "Měna", 4 },
                                { "CCASTKA_KC", "Částka Kč", 6 },
                                { "ASPLATNOST", "Datum splatnosti", 9, university },
                                { "SP1SPLATNOSTR", "Původní datum splatnost", 9 },
                                { "STAV", "St", 1 },
                                { "SP1CASTKA", "Splát1", 6, !university },
                                { "SP1TYP", "T1", 1, !university },
                                { "SP2CASTKA", "Splát2", 6, AtFifth() },
                                { "SP2TYP", "T2", 1, AtFifth() },
                                { "CDLUH", "Výše dluhu", 4, university },
                                { "VARS", "VS", 10, symbols },
                                { "SPECSYMB", "SS", 10, symbols },
                                { "CPOCPR", "Má přezk.", 3, reviews },
                                { "MAX_DR", "Dat.přezk.rozh.", 9, reviews },
                                { "CVRATKA", "Vratka", 2, AtFifth() || AtInstallation(Settings().InstallationD) },
                                { "ODPIS", "Odpis", 5 },
                                { "CASTKA", "Částka", 6, !university && applicants } });
  QPoplatky.ReadOnly = true;
  for (const char* text : { "CFAKULTA", "CTYP", "CPOCPR", "CVRATKA" })
    QPoplatky.AddCalculated(text, DataType::Text, 200);
  for (const char* amount : { "CCASTKA_KC", "CDLUH" }) AddCalculatedAmount(QPoplatky, amount);
  // Runs for the row being read and takes only columns of the select in ObnovPoplatky. A column
  // dropped there has to be dropped here, too.
  QPoplatky.CalcFields = [this] {
    Dataset& fee = QPoplatky;
    fee["CFAKULTA"].Set(GetCodeName("FAK", fee["FAK"].Text()));
    fee["CTYP"].Set(GetFeeTypeText(fee["TYP"].Text(), fee["TYP306"].Text(), FeeText::Abbreviation));
    // POC_PR comes from an outer join, so a fee without a review has null there, not 0. "NE"
    // counts on AsInt not reading null as a positive number.
    fee["CPOCPR"].Set(fee["POC_PR"].AsInt() > 0 ? "ANO" : "NE");
    fee["CVRATKA"].Set(fee["VRCASTKA"].IsNull() ? "" : "Ano");
    fee["CDLUH"].SetMoney(OwedOf(fee));
    rates_.Fill(fee["CCASTKA_KC"], fee["ACASTKA"].AsMoney(), fee["MENA"].Text(), RateFor::Fee,
                fee["PLATNOSTOD"].AsDay());
  };
  DBGPoplatky.SetDataSource(&DSPoplatky);
  DBGPoplatky.OnCellStyle = [this](Field& field, CellStyle& style) {
    // Changes only what is drawn; the field itself stays null.
    if (field.Name == "ODPIS" && field.IsNull()) style.Text = "-";
    if (const std::optional<Color> ground = CellColor(field.Name)) DrawColoredCell(field, style, *ground);
  };
  // The hints below are for the university alone, so any setup shared by all installations belongs
  // above this line.
  if (!university) return;
  DBGPoplatky.OnCellHint = [this](Field& field) {
    if (field.Name == "CTYP")
      return GetFeeTypeText(QPoplatky["TYP"].Text(), QPoplatky["TYP306"].Text(), FeeText::TypeName);
    return field.Name == "STAV" ? GetCodeName("POSTAV", field.Text()) : QString();
  };
}

// The university colours just the debt and the amount. Elsewhere the checks go from the strongest
// to the weakest, and the first that applies wins.
std::optional<Color> TFPoplatky::CellColor(const QString& column) {
  Dataset& fee = QPoplatky;
  if (AtUniversity()) {
    if (column == "CDLUH") return DebtColor(fee);
    return column == "ACASTKA" ? AmountColor(fee, fee["UHRAZENO"].AsMoney()) : std::nullopt;
  }
  // Stands before the check for invalid fees, so a refund that is still awaited stays red even on
  // an invalid fee.
  if (column == "CVRATKA" && AwaitsRefund(fee)) return clRed;
  // Asked before the column is looked at, so an invalid fee is coloured across its whole row.
  if (fee["STAV"].Text() == "N") return kInvalidColor;
  if ((column != "SP1CASTKA" && column != "SP2CASTKA") || fee[column].IsNull()) return {};
  // The first three letters lead to the other columns of the same instalment: SP2CASTKA gives SP2,
  // and so SP2STAV and SP2STAVPOV.
  const QString instalment = column.left(3);
  const QString reminder = fee[instalment + "STAVPOV"].Text();
  if (const std::optional<Color> ofState = PaymentStateColor(fee[instalment + "STAV"].Text())) return ofState;
  // Partial payment is shown at the first instalment only; the second one goes on to its reminder.
  if (instalment == "SP1" && IsPartlyPaid(fee)) return kPartlyPaidColor;
  // These two reminder states have their own colours in the second instalment here, so they must
  // be caught before the general ReminderColor.
  if (instalment == "SP2" && AtFifth() && IsOneOf(reminder, "GA")) return reminder == "G" ? clGray : clAqua;
  return ReminderColor(reminder);
}

// Fees that arose since the admission procedure of the application's year began.
QString OfCurrentAdmission() {
  // VZNIK and UDRUH belong to the outer query, so the condition works only where fees are joined
  // with applications. For the listed UDRUH the year is PAUCHSKR; for another value it is the one
  // before PAAKTSKR, so 2024 looks for '2023'. A null UDRUH makes the "not in" unknown and so
  // falls to PAUCHSKR. A period without a start lets all fees through.
  return R"(exists (
    select 1 from HAR join PARAMS on HAR.FAK = PATAG
     where HAR.ENUM = 'WPRIJRIZ' and (HAR.OD is null or VZNIK >= HAR.OD)
       and HAR.SKR = case when UDRUH not in ('B', 'M', 'N', 'D', 'R') then to_char(PAAKTSKR - 1) else to_char(PAUCHSKR) end)" +
         (IsMultiFaculty ? " and PATAG = " + SqlLiteral(CurrentFaculty) : QString()) + ")";
}

// Builds the condition anew from the current mode, faculty and filters and opens the list. If
// saved is given and the filter no longer lists that fee, the list is opened once more with it
// added, so that a fee doesn't vanish right after an edit.
bool TFPoplatky::ObnovPoplatky(int saved) {
  const bool applicants = WorksOnApplications();
  Filters.Show();
  // Fees in state O are left out in every mode, and so are those with a null STAV, since the
  // comparison is then not true.
  Where where =
      "STAV <> 'O' and " + (applicants ? kApplicantFeeTypes + " and " + OfCurrentAdmission() : kStudyFeeTypes);
  if (WorksForOneFaculty()) AddEqual(where, PayerColumn("FAK"), CurrentFaculty);
  // For this faculty the list is narrowed to types that begin with X, unless applications are
  // handled for the whole installation.
  const bool onlyOthers =
      SameCode(Settings().InstallationC, CurrentFaculty) && !(applicants && WorksForWholeInstallation());
  if (onlyOthers) AddCondition(where, "TYP like 'X%'");
  AddCondition(where, ListedBy({ tbPOPLATKY, PayerAgenda() }));
  // %1 is the prefix of the payer's columns and %2 the payer's table, so one text serves studies
  // and applications. FAK gets an alias without the prefix because CalcFields reads it by that
  // name. The reviews are grouped by fee before the join; joined directly, a fee with three
  // reviews would be listed three times and its ID passed three times to the commands.
  const QString select = QString(R"(
    select POPLATKY.ID, PIDENT, %1FAK FAK, %1PRIJMENI, %1JMENO, %1CJ, TYP, TYP306, STAV, ROZHODNUTI, PLATNOSTOD, PLATNOSTDO,
           CASTKA, ACASTKA, MENA, UHRAZENO, ASPLATNOST, SP1SPLATNOSTR, SP1CASTKA, SP1TYP, SP1STAV, SP1STAVPOV, SP1SPLACENO,
           SP2CASTKA, SP2TYP, SP2STAV, SP2STAVPOV, SP2SPLACENO, VARS, SPECSYMB, VRCASTKA, VRVRACENO, ODPIS,
           KONSOLIDACE_ID, MINDSPLATNOSTI_NEUHRSPLAT, POC_PR, MAX_DR
      from POPLATKY join %2 on %1IDENT = PIDENT
      left join (select POPID REVIEWED, count(*) POC_PR, max(DROZHODNUTI) MAX_DR from POPREZKUM group by POPID) REVIEWS
        on REVIEWED = POPLATKY.ID)")
                             .arg(PayerColumn(""), PayerTable());
  const QString byName = PayerColumn("PRIJMENI") + ", " + PayerColumn("JMENO") + ", PLATNOSTOD";
  // The ID at the end settles ties, so that fees of the same payer and period keep their order
  // from one opening to the next.
  const QString order = DefaultIfEmpty(SortOf({ PayerAgenda(), tbPOPLATKY }), byName) + ", POPLATKY.ID";
  // Takes the condition by reference, so the second call sees the text that has been widened in
  // between.
  const auto openList = [&] {
    return OpenList(QPoplatky, select, where, order, "Nepodařilo se otevřít dotaz do tabulky POPLATKY");
  };
  bool open = openList();
  // The whole table is searched for the saved fee, so only when the filter no longer lists it.
  if (open && saved && !QPoplatky.Locate({ "ID" }, { QString::number(saved) })) {
    where.Text = OrSaved(where.Text, "POPLATKY.ID", saved);
    open = openList();
  }
  LPocetZaznamu.SetText(open ? QString("Počet: %1").arg(QPoplatky.Count()) : "error");
  return open;
}

bool TFPoplatky::Refresh(bool saved) {
  const Dataset::Hold still(QPoplatky);
  // Has to note the key before the query is opened again, as that loses the current row.
  KeptPlace place(QPoplatky, "ID");
  // With key 0 nothing is added to the filter: the place is kept only if the fee is still listed.
  if (!ObnovPoplatky(saved ? place.Key() : 0)) return false;
  place.Return();
  return true;
}

// The IDs of all listed rows, not just of the selected one; this is what the bulk commands work
// on. A list that failed to open gives none.
QVariantList TFPoplatky::ListedFees() {
  QVariantList fees;
  for (int row = 0; QPoplatky.Active() && row < QPoplatky.Count(); ++row) {
    const Dataset::RowScope listed(QPoplatky, row);
    fees << QPoplatky["ID"].AsInt();
  }
  return fees;
}

// Two wrappers give the buttons their common course: command for work on the whole list, ofOne for
// the selected fee. Both end by reading the list again. If the work throws, that last reading is
// skipped.
void TFPoplatky::Connect() {
  // A command that has run changes what the list shows.
  const auto command = [this](TButton& button, const std::function<void()>& run) {
    button.OnClick = [this, run](TComponent*) {
      // Compares the IDs before and after the list is read. If 1 and 2 were shown and now 2, 3 and
      // 4 are listed, added_ is 2; fees that have disappeared are not counted.
      QSet<int> seen;
      for (const QVariant& fee : ListedFees()) seen << fee.toInt();
      // The failure has been shown already. The command must not go on, as its list would be
      // missing or out of date.
      if (!Refresh()) return;
      added_ =
          int(std::ranges::count_if(ListedFees(), [&](const QVariant& fee) { return !seen.contains(fee.toInt()); }));
      run();
      Refresh();
    };
  };
  // By default the fee stays listed even if the change takes it out of the filter. With stays
  // false it may disappear.
  const auto ofOne = [this](TButton& button, const std::function<void()>& run, bool stays = true) {
    button.OnClick = [this, run, stays](TComponent*) {
      if (!HasRow(QPoplatky)) return Beep();
      run();
      Refresh(stays);
    };
  };
  const auto confirm = [](const QString& question) {
    // Throwing rather than returning also ends the command that asked, so nothing after the
    // question runs.
    if (!AskYesNo(question, true)) throw Abort();
  };
  Filters.OnChange = [this] { ObnovPoplatky(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) { Filters.TakeKey(key); };
  ofOne(BPopOprava, [this] { ShowDetail(); });
  // Copies the handler, so it has to come after the line that sets it.
  DBGPoplatky.OnDblClick = BPopOprava.OnClick;
  // A cancelled fee needn't stay in the list, hence false.
  ofOne(
      BDelPov, [this] { AskAndCancelFee(QPoplatky); }, false);
  ofOne(Bnadve, [this] { SplitIntoTwoInstalments(QPoplatky["ID"].AsInt()); });
  command(bHromVypln, [] { ShowBulkFillTemplates('P'); });
  command(bNastavitStav, [this] { SetStates(); });
  command(bSmazatPoplatky, [this] {
    // Checked inside the command, thus on the list just read: the fees seen before may be gone by
    // now.
    if (!HasRow(QPoplatky)) throw Error("Není co mazat.");
    ConfirmPaid("Opravdu smazat vyfiltrované poplatky");
    RemoveFees(ListedFees());
  });
  command(bSplaceno, [this, confirm] {
    confirm(AddedToList() + "Opravdu chcete za splacené označit všechny vyfiltrované poplatky ve stavu \"Výchozí\"");
    MarkFeesPaid(ListedFees());
  });
  command(BTiskRozhodnuti, [this] { TiskRozhodnuti(); });
  command(bOznac, [this] { Mark(); });
  // Each of the three check buttons switches off the two other steps. BySims is read when the
  // button is pressed, so the checkbox may change between runs.
  command(BKontrPovin, [this] { Compute({ .Instalments = false, .Refunds = false, .BySims = cbSIMS.Checked() }); });
  command(BKontrolaSplatek, [this] { Compute({ .Obligations = false, .Refunds = false }); });
  command(BKontrolaVraceni, [this] { Compute({ .Obligations = false, .Instalments = false }); });
  Brefresh.OnClick = [this](TComponent*) { Refresh(); };
  // Takes no list of fees, so the filter doesn't limit it; that is why the question names whole
  // tables.
  command(BDelPoplatky, [confirm] {
    confirm("Opravdu chcete vymazat VŠECHNA data z tabulek POPLATKY, POPSIMSA, POPULEVY");
    WipeFeeTables();
  });
  // One handler serves both buttons and tells them apart by the sender.
  BVznik.OnClick = bSIMS.OnClick = [this](TComponent* sender) { ShowOrigin(sender == &bSIMS); };
}

// It has to be returned, or paired with another fee. The bank may have sent it since the list was read.
QString TFPoplatky::PaidInList() {
  // Oracle takes at most 1000 values in one list of "in". With 2500 fees there are three queries,
  // for 1000, 1000 and 500 keys, and their counts are added up.
  constexpr qsizetype kMostKeys = 1000;
  const QVariantList fees = ListedFees();
  int paid = 0;
  for (qsizetype from = 0; from < fees.size(); from += kMostKeys) {
    QStringList keys;
    for (const QVariant& fee : fees.mid(from, kMostKeys)) keys << fee.toString();
    // UHRAZENO is read from the table, not from the rows in the window. The types left out are
    // study, admission and nostrification fees, which the text of LInfo01 names as untouched by
    // these commands.
    paid += Value("select count(*) from POPLATKY where ID in (" + keys.join(',') +
                  ") and UHRAZENO > 0 and TYP not like 'S%' and TYP not like 'UPRIZ%' and TYP <> 'XNOSTRI'")
                .toInt();
  }
  return paid ? QString("Na některé z nich už je něco uhrazeno (počet poplatků: %1).\r\n").arg(paid) : QString();
}

// A colleague has charged them since the list was shown, and the command takes them, too.
QString TFPoplatky::AddedToList() const {
  return added_ ? QString("V seznamu mezitím přibyly další poplatky (počet: %1).\r\n").arg(added_) : QString();
}

// A colleague may pair a payment while the question stands.
void TFPoplatky::ConfirmPaid(const QString& question) {
  // The warning is kept to be compared after the answer. It contains the number of paid fees, so
  // if that goes from 2 to 3 while the question stands, the command stops before it writes.
  const QString paid = PaidInList();
  if (!AskYesNo(AddedToList() + paid + question, true)) throw Abort();
  if (PaidInList() != paid) throw Error("Úhrady poplatků se mezitím změnily. Nic se nezapsalo, zkontrolujte je.");
}

void TFPoplatky::ShowDetail() {
  // The file is looked up only for applications, as the query stands behind the first condition. A
  // file held elsewhere opens the detail for reading only, whatever the clerk's rights.
  const bool elsewhere =
      WorksOnApplications() && IsApplicantFileElsewhere(Value("select USPIS from PRIHLASKA where UIDENT = :ID",
                                                              { { "ID", QPoplatky["PIDENT"].Value() } })
                                                            .toString());
  ShowFeeDetail({ .Fee = QPoplatky["ID"].AsInt(),
                  .Editable = CurrentRights.MayWrite(tbPOPLATKY) && !elsewhere,
                  .OnlyConsolidation = QPoplatky["TYP"].Text() == "XKONSOL" });
}

void TFPoplatky::SetStates() {
  if (!HasRow(QPoplatky)) throw Error("Není komu nastavovat.");
  if (rgStavPoplatku.ItemIndex() < 0 || rgStavUhrady.ItemIndex() < 0) throw Error("Nastavte stavy!");
  ConfirmPaid("Opravdu nastavit vybrané stavy vyfiltrovaným poplatkům");
  // The letters follow the order of the items set in the constructor: for the fee "neplatný" is N,
  // "vyřízený" F and "zrušený" X; for the payment "nebude vymáhána" is X and "neplatná" N. A new
  // item needs its letter at the same place.
  SetFeeStates(ListedFees(), QString("NFX").mid(rgStavPoplatku.ItemIndex(), 1),
               QString("XN").mid(rgStavUhrady.ItemIndex(), 1));
}

// Sorts the listed fees into those to print, those already closed and those of another type, and
// tells the clerk all three numbers before anything is issued.
void TFPoplatky::TiskRozhodnuti() {
  const int listed = QPoplatky.Active() ? QPoplatky.Count() : 0;
  std::vector<int> fees;
  int closed = 0;
  for (int row = 0; row < listed; ++row) {
    const Dataset::RowScope scope(QPoplatky, row);
    if (QPoplatky["TYP"].Text() != "XSAMO") continue;
    // States F, N, X and V count as closed. This is asked only for XSAMO, so a closed fee of
    // another type counts among the others.
    IsOneOf(QPoplatky["STAV"].Text(), "FNXV") ? void(++closed) : fees.push_back(QPoplatky["ID"].AsInt());
  }
  if (fees.empty()) {
    // Says why nothing is left: closed fees take precedence, then the wrong type; for an empty
    // list the first sentence is enough.
    throw Error(QString("Není žádné rozhodnutí o poplatku k tisku.") +
                (closed > 0   ? "\r\n\r\nPoplatky ve výběru jsou už vyřízené nebo neplatné."
                 : listed > 0 ? "\r\n\r\nŽádný poplatek ve výběru není správného typu."
                              : ""));
  }
  QString question =
      QString("Opravdu chcete vytisknout rozhodnutí k vybraným poplatkům?\r\n\r\nK tisku je připraveno %1 rozhodnutí.")
          .arg(fees.size());
  if (closed > 0)
    question +=
        QString("\r\n(Počet poplatků, které jsou už vyřízené nebo neplatné: %1. Ty nebudou vytisknuty).").arg(closed);
  // What remains is of another type. With 10 listed, 4 to print and 2 closed, it is 4; with 0 the
  // sentence is left out.
  if (const int others = listed - closed - int(fees.size())) {
    question += QString("\r\n(%1 rozhodnutí má nesprávný typ. Tato nebudou vytisknuta).").arg(others);
  }
  if (AskYesNo(question)) IssueFeeDecisions(fees, true);
}

void TFPoplatky::Mark() {
  // In the order of the items of rgKamOznacit, so "Ozn. - referent" is USIGNR. An index out of
  // range, such as -1 for no choice, gives an empty name and ends in the error below.
  const QString column = QStringList{ "UREZTXT1", "UREZTXT2", "USIGN", "USIGNR" }.value(rgKamOznacit.ItemIndex());
  if (column.isEmpty()) throw Error("Neznámá položka");
  // The question warns that the column is first cleared for all records of the clerk's role, thus
  // also for applicants outside the filter.
  if (!AskYesNo("U všech záznamů příslušných vaší roli, bude nejdříve vymazána položka " + column + ". Souhlasíte",
                true))
    return;
  if (leZnacka.Text().trimmed().isEmpty()) throw Error("Zadejte značku.");
  MarkApplicants(column, leZnacka.Text(), ListedFees());
  ShowMsg("Uchazeči označeni.");
}

// Locks the window while the steps run and writes the start, the end and the duration to the test
// panel.
void TFPoplatky::Compute(const FeeComputation& steps) {
  const WindowLock lock(*this);
  const QDateTime begun = Clock();
  Start.SetText("Start " + begun.time().toString());
  // Clears the result of the previous run, which would otherwise stand beside the new start.
  for (TLabel* label : { &Stop, &Delka }) label->SetText({});
  Attempt([&] { RunFeeComputation(steps); });
  const qint64 seconds = begun.secsTo(Clock());
  Stop.SetText("Stop " + Clock().time().toString());
  // Whole minutes and the remaining seconds: 125 seconds give "2m 5s".
  Delka.SetText(QString("%1m %2s").arg(seconds / 60).arg(seconds % 60));
}

void TFPoplatky::ShowOrigin(bool bySims) {
  // Text that is not a number gives 0 as the ID of the study.
  TStudP study = LoadFeeStudyData(Esident.Text().toInt());
  // 0 marks the start of a run, so the first error saved for this study also clears its older
  // ones.
  int lastErrorStudy = 0;
  (bySims ? ComputeFeeOriginSims : ComputeFeeOrigin)(study, lastErrorStudy);
  // The computation leaves its result in the study itself; a null date there means that no origin
  // was found.
  if (study.OwesFrom.isNull()) throw Error(kOriginUnknown);
  ShowMsg("Povinnost za " + GetFeeTypeText(study.typ, study.typ306, FeeText::ShortWord) +
          " studium vznikne dne: " + DateToText(study.OwesFrom));
}

}  // namespace

void OpenFeesOverview() {
  // Comes before the filters are touched, so if it throws there is nothing to put back.
  RequireFeesYear();
  // Asked once and kept, so that the filters are restored exactly when they were backed up, even
  // if the mode changes in the meantime.
  const bool temporary = HasTemporaryFilter();
  if (temporary) {
    BackupFiltersAndSorts();
    // A reference into the shared filters: clearing it lets the list start without a restriction
    // on payers, but affects the whole program until it is restored. The backup therefore has to
    // come first.
    FilTrid& payers = CurrentFilters.at(size_t(PayerAgenda()));
    payers.AktualniSQLFiltr.clear();
    payers.AktualniTextFiltr.clear();
  }
  // Runs also when the window throws. The window is a temporary of the statement below, so it is
  // gone before the filters are put back.
  const auto putBack = qScopeGuard([temporary] {
    if (temporary) RestoreFiltersAndSorts();
  });
  TFPoplatky().ShowModal();
}

// Builds the window alone, without the check of the year and the backup of filters that
// OpenFeesOverview does.
static const Picture picture("FPoplatky", [](const QString&) { return new TFPoplatky; });
