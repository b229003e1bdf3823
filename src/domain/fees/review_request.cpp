/*
 * Shows one request for the review of a study fee in a modal window, lets the user edit it, and
 * carries the decision over into the fee. The request is a row of POPREZKUM held in QPrezkum; the
 * notes, reliefs and attachments are lists beside it with queries of their own. The constructor
 * lays out the controls, opens or starts the request, binds the fields and lists, and connects the
 * events last. OK runs Save, which checks the row, posts it and lets ApplyDecision write to the
 * fee in one step. A note may save a new request earlier, so decides_ carries an unapplied
 * decision on to the OK.
 */
#include "domain/fees/review_request.h"

#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_letters.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/today_button.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/record_editor.h"
#include "shell/session_state.h"

namespace {

// Counted from the day of submission, and used only when the clerk leaves the deadline for
// settling empty.
constexpr int kDaysToSettle = 30;

struct Flag {
  const char *Column, *Caption;
};
// Each entry here and in kGrounds becomes a check box bound to its column, and a new request
// starts with N in it. An entry added to either table therefore needs such a column in POPREZKUM.
constexpr Flag kSubjects[] = {
  { "PZPROMINUTI", "prominutí" }, { "PZSNIZENI", "snížení" }, { "PZODLOZENI", "odložení" }, { "NAPADNUTI", "napadnutí" }
};
constexpr Flag kGrounds[] = { { "DZSOCIAL", "sociální situace" },
                              { "DZZTP", "zdravotní postižení" },
                              { "DZNEMOC", "hospitalizace/nemoc" },
                              { "DZNARDITE", "narození dítěte" },
                              { "DZPECEODITE", "dlouhodobá péče o dítě" },
                              { "DZPECE", "péče o nemocnou osobu" },
                              { "DZOSIRENI", "oboustranné osiření" },
                              { "DZPRACE", "rozsáhlá vědecká práce" },
                              { "DZVYSLEDKY", "vynikající studijní výsledky" },
                              { "DZSTAZ", "zahr. studijní pobyt" },
                              { "DZPZAPIS", "předčasný zápis" },
                              { "DZOR1203", "OR 12/2003" },
                              { "DZOR0407", "OR 04/2007" } };

struct Verdict {  // the committee's recommendation, or the rector's decision: names of columns, and the controls
  // These three have to stay declared before the controls, whose initialisers build their names
  // from them: the prefix "RR" gives "EditRRSNIZENO". In the other order the names would be made
  // of strings that do not exist yet.
  const QString Kind, Prefix, Reasons;
  TDBRadioGroup Choice{ "rg" + Kind };
  TDBEdit Reduced{ "Edit" + Prefix + "SNIZENO" }, Deferred{ "Edit" + Prefix + "ODLOZENO" },
      Why{ "Edit" + Prefix + "DUVZRUS" };
  TComboBox WhyNames{ "cb" + Prefix + "DUVZRUS" };
  TDBMemo Text{ "Memo" + Reasons };
  TButton Clear{ "bVymazat" + Prefix };

  Items Layout(const char* caption) {
    Choice.DataField = Kind;
    Choice.SetItems({ "prominutí", "snížení", "snížení a odložení", "odložení", "zrušení", "zamítnutí" });
    // The letters stand in the order of the captions above. Check and ApplyDecision test them in
    // groups: "S2" are the kinds with a reduced amount, "2O" those with a new due day, so 2
    // belongs to both.
    Choice.Values = { "P", "S", "2", "O", "Z", "X" };
    Choice.SetColumns(2);
    Text.SetFieldLabel(caption);
    for (TDBEdit* edit : { &Reduced, &Deferred }) edit->SetWidth(84);
    return {
      Row({ Choice(caption), Fill(Lines({ { Label("Snížená částka"), Row({ Reduced, Spring }) },
                                                 { Label("Nová splatnost"), Row({ Deferred, Spring }) },
                                                 { Label("Důvod zrušení"), Coded(Why, WhyNames) } })) }),
                                        Fill(Text) };
  }
};

// The columns of the decision have two sets of controls, one on the first page and one in
// `Decision`. Both work on the same row of QPrezkum, so they share one value.
struct TFPoprezkum : TVanteroForm {
  UI(TOraQuery, QPrezkum, QChat, QUlevy, QPrilohy)
  DataSource dsPrezkum{ &QPrezkum }, dsChat{ &QChat }, dsUlevy{ &QUlevy }, dsPrilohy{ &QPrilohy };
  UI(TPageControl, pgHlavni)
  UI(TTabSheet, tsPrezkum, tsKomunikace, tsDoporuceni, tsRozhodnuti, tsUlevy)
  UI(TGroupBox, gbPredmet, gbDuvod, gbAdresa, gbRozhodnuti)
  UI(TDBEdit, EditCISJEDNACI, EditDPODATELNA, EditKOMISEID, EditTVYRIZENI, EditULICE, EditBYT, EditMESTO, EditPSC,
     EditSTAT)
  UI(TDBEdit, EditDUVNEOPRAV, EditDROZHODNUTI, EditDLASTTISK, EditDODESLANI, EditDDORUCENI, EditFAKTERMIN,
     EditFAKODPOVED)
  UI(TDBEdit, EditROZREKTORA, dbSnizeno, dbOdlozeno, dbDuvodZruseni)
  UI(TEdit, EKomise, EStat)
  UI(TSpeedButton, bKomise, bStat)
  UI(TComboBox, cbNeopravnena, cbRozhodnuti, cbDuvodZruseni)
  UI(TDBRadioGroup, rgFakStav)
  UI(TRadioGroup, rgZdroj)
  UI(TMemo, mText)
  UI(TDBGrid, gChat, gUlevy, gPrilohy)
  UI(TLabel, LZaplaceno)
  UI(TButton, bPrilohy, bPridat, bChatOK, bChatZrusit, bPrevzit, bUpravy, bUlevaOK, bUlevaNavrat)
  UI(TButton, PdnesniDatum, bOK, bNavrat, bZmiz)
  Verdict Advice{ "DOPKOMISE", "DK", "IDOPORUCENI" }, Decision{ "ROZREKTORA", "RR", "IROZHODNUTI" };

  explicit TFPoprezkum(const ReviewRequest& review);
  ~TFPoprezkum() override;

 private:
  Item Box(const Flag& flag);
  Item RequestPage();
  void OpenRequest();
  void OpenLists();
  void BindCodes();
  void Connect();
  // Read from the row at each call and not from review_, whose Request is 0 for a new request even
  // after a note has saved it.
  QVariantMap Key() { return { { "ID", QPrezkum["ID"].AsInt() } }; }
  QString RaisesFee();
  bool Check();
  bool IsOverruled(const char* kinds);
  QString LeftByFormerDecision();
  void ApplyDecision(QStringList& notes);
  bool Save(const std::function<void()>& along = {});
  void SetWriting(bool writing);
  void StoreNote();
  void SetReliefEditing(bool editing);

  const ReviewRequest review_;
  // Users of a single faculty can take part in the notes, but the pages with the request, the
  // recommendation and the decision are disabled for them.
  const bool rectorate_ = WorksForWholeInstallation();
  // Owned here, since these check boxes are made from tables and are not members. OpenRequest goes
  // through them to fill the flags of a new request.
  std::vector<std::unique_ptr<TDBCheckBox>> boxes_;
  // Set by a successful OK before the window closes, so that closing does not ask about
  // discarding.
  bool saved_ = false;
  bool decides_ = false;  // the decision was changed and is not in the fee yet
};

// The box is kept in boxes_ before it is laid out, and the list holds pointers, so a box stays in
// its place while the list grows.
Item TFPoprezkum::Box(const Flag& flag) {
  TDBCheckBox& box = *boxes_.emplace_back(std::make_unique<TDBCheckBox>(QString("cb") + flag.Column, this));
  box.DataField = flag.Column;
  return box(flag.Caption);
}

// To be called once, and before OpenRequest: it creates the check boxes, and a second call would
// make each of them again.
Item TFPoprezkum::RequestPage() {
  Items subjects;
  Items grounds;
  for (const Flag& flag : kSubjects) subjects.push_back(Box(flag));
  for (const Flag& flag : kGrounds) grounds.push_back(Box(flag));
  const auto narrow = [](TDBEdit& edit) {
    edit.SetWidth(84);
    return Row({ edit, Spring });
  };
  // The two flags in the last row also go through Box, so they too start with N in a new request.
  const Item request = Lines({
    { Label("Číslo jednací"), EditCISJEDNACI, Label("Doručení žádosti"), narrow(EditDPODATELNA) },
    { Label("Komise"), Coded(EditKOMISEID, EKomise, bKomise), Label("Termín pro vyřízení"), narrow(EditTVYRIZENI) },
    { Label("Důvod neoprávněnosti"), Coded(EditDUVNEOPRAV, cbNeopravnena), Label(""),
      Row({ Box({ "NEOPRAVNENA", "neoprávněná žádost" }), Box({ "NEZVEREJNIT", "nezveřejňovat" }) }) } });
  const Item address = In(gbAdresa("Korespondenční adresa"), { Lines({
    { Label("Ulice"), EditULICE, Label("Byt"), EditBYT }, { Label("Město"), EditMESTO, Label("PSČ"), narrow(EditPSC) },
    { Label("Stát"), Coded(EditSTAT, EStat, bStat) } }) });
  const Item decision = In(gbRozhodnuti("Rozhodnutí"), { Lines({
    { Label("Rozhodnutí"), Coded(EditROZREKTORA, cbRozhodnuti), Label("Datum rozhodnutí"), narrow(EditDROZHODNUTI) },
    { Label("Snížená částka"), narrow(dbSnizeno), Label("Poslední tisk"), narrow(EditDLASTTISK) },
    { Label("Nová splatnost"), narrow(dbOdlozeno), Label("Odesláno"), narrow(EditDODESLANI) },
    { Label("Důvod zrušení"), Coded(dbDuvodZruseni, cbDuvodZruseni), Label("Doručeno"), narrow(EditDDORUCENI) } }) });
  return In(tsPrezkum("Přezkum"), {
    request, Row({ In(gbPredmet("Předmět žádosti"), subjects), Fill(In(gbDuvod("Důvod žádosti"), { Grid(4, grounds) })) }),
    address, decision, Row({ Fill(gPrilohy), Col({ bPrilohy("Přílohy"), Spring }) }), LZaplaceno });
}

TFPoprezkum::TFPoprezkum(const ReviewRequest& review)
    : TVanteroForm("FPoprezkum", "Detail žádosti o přezkum - poplatky za studium"), review_(review) {
  const Item notes = In(tsKomunikace("Komunikace REK-FAK"), {
    Row({ rgFakStav("Stav komunikace"), Label("Termín pro fakultu"), EditFAKTERMIN, Label("Odpověď fakulty"), EditFAKODPOVED, Spring }),
    Fill(gChat), Fill(mText),
    Row({ rgZdroj("Zdroj / Odesílatel"), Spring, bPridat("Přidat"), bChatOK("OK"), bChatZrusit("Zrušit") }) });
  Items advice = Advice.Layout("Doporučení");
  advice.push_back(Flow({ Advice.Clear("Vymazat") }));
  Items decision = Decision.Layout("Rozhodnutí");
  decision.push_back(Flow({ Decision.Clear("Vymazat"), bPrevzit("Doporučení -> Rozhodnutí") }));
  const Item reliefs =
      In(tsUlevy("OR 04/2007"), { Fill(gUlevy), Flow({ bUpravy("Úpravy"), bUlevaOK("OK"), bUlevaNavrat("Návrat") }) });
  Body({ Fill(In(pgHlavni, { RequestPage(), notes, In(tsDoporuceni("Doporučení komise"), advice),
                             In(tsRozhodnuti("Rozhodnutí rektora"), decision), reliefs })),
         Buttons({ PdnesniDatum("&Dnešní datum") }, { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       960, 680);
  // The names of these three do not contain their columns, as those of the "Edit" fields do, so
  // the columns are given here.
  dbSnizeno.DataField = "RRSNIZENO";
  dbOdlozeno.DataField = "RRODLOZENO";
  dbDuvodZruseni.DataField = "RRDUVZRUS";
  rgFakStav.DataField = "FAKSTAV";
  rgFakStav.SetItems({ "neaktivní", "aktivní", "vyřízeno" });
  rgFakStav.Values = { "N", "A", "V" };
  rgZdroj.SetItems({ "Rektorát", "Fakulta" });
  // As many columns as choices puts each group on one line, so the choices have to be set before
  // this.
  for (TRadioGroup* group : std::initializer_list<TRadioGroup*>{ &rgFakStav, &rgZdroj })
    group->SetColumns(group->Count());
  // The faculty can read its deadline and the day of its answer but not type them; StoreNote
  // writes the day of the answer.
  for (TDBEdit* date : { &EditFAKTERMIN, &EditFAKODPOVED }) {
    date->SetWidth(84);
    date->SetReadOnly(!rectorate_);
  }
  gPrilohy.SetHeight(70);
  mText.SetFieldLabel("Text poznámky");
  mText.SetMaxLength(4000);
  rgFakStav.SetEnabled(rectorate_);
  for (TTabSheet* page : { &tsKomunikace, &tsDoporuceni, &tsRozhodnuti }) page->SetTabVisible(IsRestrictedMode);
  SetVisible({ bOK, bNavrat, PdnesniDatum }, review.Editable);
  bZmiz.SetVisible(!review.Editable);
  // Attachments belong to the number of the request, and a new one has none when the window opens.
  bPrilohy.SetEnabled(review.Editable && review.Request != 0);
  // The order matters: binding needs the open row, the lists read the deadline and the number from
  // it, and the event handlers expect both the row and the lists.
  OpenRequest();
  BindFields(pgHlavni, dsPrezkum);
  BindCodes();
  OpenLists();
  Connect();
  // The pages for notes and for reliefs stay enabled. This comes last, after the steps above have
  // set the single controls.
  if (!rectorate_) SetEnabled({ tsPrezkum, tsDoporuceni, tsRozhodnuti }, false);
}

TFPoprezkum::~TFPoprezkum() {
  // The handler is taken off first, since cancelling an edit may report a change of data while the
  // window is being torn down.
  dsPrezkum.OnDataChange = {};
  for (Query* rows : { &QPrezkum, &QUlevy }) {
    if (rows->Editing()) rows->Cancel();
  }
}

// An existing request is put into editing at once if it may be changed. A new one is inserted into
// the same query, which supplies the columns, and gets the payer's address and its first values.
void TFPoprezkum::OpenRequest() {
  // Editing starts only by the explicit Edit or Insert below, not by typing in a field.
  dsPrezkum.AutoEdit = false;
  QPrezkum.ReadOnly = !review_.Editable;
  QPrezkum.SetSql("select * from POPREZKUM where ID = :ID", { { "ID", review_.Request } });
  RunQuery(QPrezkum, "Nepovedlo se otevřít přezkumy");
  if (review_.Request != 0) {
    // A colleague may have deleted the request after the caller had listed it.
    if (QPrezkum.Empty()) throw Error("Žádost už neexistuje.");
    if (review_.Editable) QPrezkum.Edit();
    return;
  }
  // When the program works on applications, the payer is not looked up by his number, and 0 is
  // asked for instead.
  QueryRows payer =
      Rows("select * from STUD where SIDENT = :PAYER", { { "PAYER", WorksOnApplications() ? 0 : review_.Payer } });
  // SJAKAADR chooses between the two addresses in STUD: with "P" the street comes from SULICEP,
  // otherwise from SULICE.
  const QString which = payer["SJAKAADR"].Text() == "P" ? "P" : "";
  QPrezkum.Insert();
  for (const QString column : { "ULICE", "BYT", "MESTO", "PSC", "STAT" })
    QPrezkum[column].Set(payer["S" + column + which].Text());
  // Fills the flags of both tables and the two single ones, so that none of them is stored as
  // null.
  for (const auto& box : boxes_) QPrezkum[box->DataField].Set("N");
  QPrezkum["POPID"].Set(review_.Fee);
  // Notes can be added only in state A, so a new request takes none until the state is changed.
  QPrezkum["FAKSTAV"].Set("N");
}

void TFPoprezkum::BindCodes() {
  BindCodeListEdit({ .Table = "ZEM", .CodeEdit = &EditSTAT, .NameEdit = &EStat, .Picker = &bStat, .Required = true });
  BindCodeList({ .Table = "KOMISE",
                 .CodeEdit = &EditKOMISEID,
                 .NameEdit = &EKomise,
                 .Picker = &bKomise,
                 .Condition = "TYP in (select KOD from TKOMISE where OBLAST = 'P')" });
  // DZRUS appears three times because the reason for cancelling can be entered on the first page,
  // in the recommendation and in the decision.
  for (const auto& [table, code, combo] : { std::tuple("NEOZAD", &EditDUVNEOPRAV, &cbNeopravnena),
                                            { "ROZHOD", &EditROZREKTORA, &cbRozhodnuti },
                                            { "DZRUS", &dbDuvodZruseni, &cbDuvodZruseni },
                                            { "DZRUS", &Advice.Why, &Advice.WhyNames },
                                            { "DZRUS", &Decision.Why, &Decision.WhyNames } }) {
    BindCodeListEdit({ .Table = table, .CodeEdit = code, .Picker = combo });
    combo->SetEnabled(review_.Editable);
  }
  SetEnabled({ bStat, bKomise, bPrevzit, Advice.Clear, Decision.Clear }, review_.Editable);
}

void TFPoprezkum::OpenLists() {
  const QDate deadline = QPrezkum["FAKTERMIN"].AsDay();
  // Midnight at the start of the deadline is compared with the present moment, so the field turns
  // red already on the day itself.
  if (deadline.isValid() && deadline.startOfDay() < Clock()) EditFAKTERMIN.SetGround(clRed);
  // This asks about every overdue study fee of the payer, not just the one under review.
  const bool owes =
      !Rows("select ID from POPLATKY where PIDENT = :PAYER and " + OverdueFees() + " and " + kStudyFeeTypes,
            { { "PAYER", review_.Payer } })
           .Empty();
  LZaplaceno.SetText(QString("Má zaplacené všechny poplatky po splatnosti: ") + (owes ? "NE" : "ANO"));
  gChat.SetDataSource(&dsChat);
  gUlevy.SetDataSource(&dsUlevy);
  gPrilohy.SetDataSource(&dsPrilohy);
  SetListColumns(gChat, { { "DT", "Kdy", 19 }, { "ZDROJ", "Zdroj", 2 }, { "KDO", "Kdo", 12 }, { "TEXT", "Text", 60 } });
  SetListColumns(gPrilohy, { { "UPPNAZEVS", "Název souboru", 50 }, { "UPPTYPS", "Typ souboru", 8 } });
  SetListColumns(gUlevy, { { "CFAK", "VŠ/Fak", 16 },
                           { "CSTUPR", "Stud.prog.", 16 },
                           { "BCSDSTUPR", "Dat.zápisu", 10 },
                           { "POD2D", "Podmínka 2d", 2 },
                           { "DATUM", "Dat.skutečn.", 10 },
                           { "POD2A", "2a", 2 },
                           { "POD2B", "2b", 2 },
                           { "POD2C3", "2c3", 2 },
                           { "POD2C4", "2c4", 2 },
                           { "PROMINUTI", "Prominutí", 2 },
                           { "SNIZENI", "Snížení", 2 },
                           { "CASTKA", "Sníž./prom. částka", 8 },
                           { "DVYPOCTU", "Dat.výpočtu", 10 },
                           { "UKDO", "Kdo", 10 },
                           { "UDT", "Kdy", 19 } });
  // The two calculated columns and the function that fills them have to be in place before
  // OpenList opens the query. They show the names for the codes in BCFAK and BCSTUPR.
  for (const char* name : { "CFAK", "CSTUPR" }) QUlevy.AddCalculated(name, DataType::Text, 200);
  QUlevy.CalcFields = [this] {
    QUlevy["CFAK"].Set(GetCodeName("VYSKOLA_EXE", QUlevy["BCFAK"].Text()));
    QUlevy["CSTUPR"].Set(GetCodeName("STUPR", QUlevy["BCSTUPR"].Text()));
  };
  // The reliefs are found by the number of the fee, although the column is called IDROZHODNUTI.
  // The attachments below are found by the number of the request.
  OpenList(QUlevy, "select * from POPULEVY", { "IDROZHODNUTI = :FEE", { { "FEE", review_.Fee } } }, "BCSDSTUPR", {});
  OpenList(QPrilohy, "select UPPID ID, UPPNAZEVS, UPPTYPS from UPPRILOHA",
           { "UPPAPLIKACE = 'PRPOPL' and UPPUPID = :ID", Key() }, "UPPID", {});
}

void TFPoprezkum::Connect() {
  OfferToday(*this, PdnesniDatum, [this] { SetTodayInField(ActiveControl); });
  bOK.OnClick = [this](TComponent*) {
    // The field being edited is left first, so that its text gets into the row before Save looks
    // at it. A failure in either step keeps the window open.
    saved_ = LeaveFieldFor(bOK) && Save();
    if (saved_) Close();
  };
  AsksAtEscape = false;  // closing asks, however it comes
  OnCloseQuery = [this] {
    if (saved_ || !review_.Editable) return true;
    // Text still in a cell of the grid is not in QUlevy yet. Without this step Modified would miss
    // it and it would be lost without a question.
    gUlevy.StoreTypedText();
    return QUlevy.Modified() ? AskUser("Zahodit zadané údaje ?") : MayDiscardTyping();
  };
  bPrilohy.OnClick = [this](TComponent*) {
    ShowAttachments({ .Owner = QPrezkum["ID"].AsInt(), .Application = "PRPOPL" });
    RefreshP(QPrilohy);
  };
  for (Verdict* verdict : { &Advice, &Decision }) {
    // Clears the text of the reasons only; the chosen kind, the amount, the day and the reason for
    // cancelling stay.
    verdict->Clear.OnClick = [this, verdict](TComponent*) { QPrezkum[verdict->Reasons].Clear(); };
  }
  // Copies the kind, the reasons, the amount, the due day and the reason for cancelling. The day
  // of the decision is not copied, and without it ApplyDecision leaves the fee alone.
  bPrevzit.OnClick = [this](TComponent*) {
    QPrezkum[Decision.Kind].Set(QPrezkum[Advice.Kind].Value());
    QPrezkum[Decision.Reasons].Set(QPrezkum[Advice.Reasons].Value());
    for (const QString item : { "SNIZENO", "ODLOZENO", "DUVZRUS" })
      QPrezkum["RR" + item].Set(QPrezkum["DK" + item].Value());
  };
  dsChat.OnDataChange = [this](Field*) {
    // While a note is being written, a move in the list must not replace its text. bChatOK is
    // enabled just during writing and serves as the sign of it.
    if (bChatOK.Enabled() || !QChat.Active()) return;
    mText.SetText(QChat["TEXT"].Text());
    // A source other than R or F gives -1, which selects neither choice.
    rgZdroj.SetItemIndex(int(QStringList{ "R", "F" }.indexOf(QChat["ZDROJ"].Text())));
  };
  // The button for a new note follows the state of communication as soon as the user changes it,
  // before anything is saved.
  dsPrezkum.OnDataChange = [this](Field*) {
    bPridat.SetEnabled(!bChatOK.Enabled() && QPrezkum["FAKSTAV"].Text() == "A");
  };
  bPridat.OnClick = [this](TComponent*) { SetWriting(true); };
  bChatZrusit.OnClick = [this](TComponent*) { SetWriting(false); };
  bChatOK.OnClick = [this](TComponent*) { StoreNote(); };
  bUpravy.OnClick = [this](TComponent*) { SetReliefEditing(true); };
  bUlevaNavrat.OnClick = [this](TComponent*) { SetReliefEditing(false); };
  // Reliefs are saved on their own, apart from the request: Návrat in the window does not take
  // them back. If saving fails, editing goes on.
  bUlevaOK.OnClick = [this](TComponent*) {
    gUlevy.StoreTypedText();
    if (!QUlevy.Editing() || SaveRecord(QUlevy, {})) SetReliefEditing(false);
  };
  // The first call also loads the notes, and both calls put the buttons into their resting state.
  SetWriting(false);
  SetReliefEditing(false);
}

// The window does not show the fee, which may be in euro.
QString TFPoprezkum::RaisesFee() {
  // Asked only for the kinds with a reduced amount, and only when that amount was changed, so an
  // old value does not block a later save. An amount equal to the fee passes; the result is the
  // text of the fault, or empty.
  if (!IsOneOf(QPrezkum["ROZREKTORA"].Text(), "S2") || !QPrezkum["RRSNIZENO"].Changed()) return {};
  QueryRows fee = Rows("select CASTKA, MENA from POPLATKY where ID = :FEE", { { "FEE", QPrezkum["POPID"].Value() } });
  const Money amount = fee["CASTKA"].AsMoney();
  return QPrezkum["RRSNIZENO"].AsMoney() <= amount ? QString()
                                                   : "Snížená částka je vyšší než vyměřený poplatek, který je " +
                                                         MoneyText(amount) + " " + fee["MENA"].Text();
}

// Missing fields and wrong dates stop the check one by one, while the faults that depend on the
// chosen kinds are gathered into one message. It also fills in the deadline for settling, so it
// changes the row.
bool TFPoprezkum::Check() {
  if (!CheckFilled(EditDPODATELNA, "datum podání žádosti") || !CheckFilled(EditULICE, "ulici korespondenční adresy") ||
      !CheckFilled(EditPSC, "PSČ korespondenční adresy") || !CheckFilled(EditSTAT, "stát korespondenční adresy")) {
    return false;
  }
  if (!CheckDateEdit({ EditDPODATELNA, "datum podání žádosti" }) ||
      !CheckDateEdit({ EditDROZHODNUTI, "datum rozhodnutí" }) || !CheckDateEdit({ EditDODESLANI, "datum odeslání" }) ||
      !CheckDateEdit({ EditDDORUCENI, "datum doručení" })) {
    return false;
  }
  // Placed after the checks of the day of submission, from which it counts.
  if (QPrezkum["TVYRIZENI"].IsNull()) QPrezkum["TVYRIZENI"].Set(QPrezkum["DPODATELNA"].AsDay().addDays(kDaysToSettle));
  QStringList faults;
  // `letters` is a set: "S2" applies to S and to 2, so the kind 2 is asked for both the amount and
  // the due day.
  const auto require = [&](const char* choice, const char* letters, const char* column, const char* text) {
    if (IsOneOf(QPrezkum[choice].Text(), letters) && QPrezkum[column].IsNull()) faults << text;
  };
  require("NEOPRAVNENA", "A", "DUVNEOPRAV", "Vyplňte důvod označení žádosti za neoprávněnou");
  require("DOPKOMISE", "S2", "DKSNIZENO", "Zadejte navrhovanou sníženou částku");
  require("DOPKOMISE", "2O", "DKODLOZENO", "Zadejte nové navrhované datum splatnosti");
  require("DOPKOMISE", "Z", "DKDUVZRUS", "Vyplňte důvod zrušení poplatku");
  require("ROZREKTORA", "S2", "RRSNIZENO", "Zadejte výši snížené částky");
  require("ROZREKTORA", "2O", "RRODLOZENO", "Zadejte nové datum splatnosti");
  require("ROZREKTORA", "Z", "RRDUVZRUS", "Vyplňte důvod zrušení poplatku");
  if (QPrezkum["RRSNIZENO"].AsMoney() < 0) faults << "Snížená částka nemůže být záporná";
  if (const QString fault = RaisesFee(); !fault.isEmpty()) faults << fault;
  if (!faults.isEmpty()) return !ShowMsg(faults.join("\r\n"));
  // A due day that was not changed is not questioned again; otherwise a day that has passed since
  // would get in the way of each later correction.
  return std::ranges::all_of(std::array{ "DKODLOZENO", "RRODLOZENO" }, [this](const char* column) {
    return !QPrezkum[column].Changed() || AcceptsDeadline("Nová splatnost", QPrezkum[column].AsDay());
  });
}

// A later request was decided in one of these kinds. The fee's detail decides on both without naming a kind.
bool TFPoprezkum::IsOverruled(const char* kinds) {
  // Later means a higher ID, not a later day of decision. A dated request without a kind is read
  // as 2, which is among the kinds of both callers. For "S2PZ" a later O does not match, so a mere
  // deferral leaves the amount to the earlier request.
  return !Rows(R"(
    select ID from POPREZKUM
     where POPID = :FEE and ID > :ID and DROZHODNUTI is not null and instr(:KINDS, nvl(ROZREKTORA, '2')) > 0)",
               { { "FEE", QPrezkum["POPID"].Value() }, { "ID", QPrezkum["ID"].Value() }, { "KINDS", kinds } })
              .Empty();
}

// Compares the stored decision with the one in the window, and an undated one counts as none on
// either side. If S becomes O, the former amount is asked about, because the new kind sets none;
// if S becomes 2, it is not, as a new amount replaces it. It needs the old values, so it has to
// run before the row is posted.
QString TFPoprezkum::LeftByFormerDecision() {
  const QString before = QPrezkum["DROZHODNUTI"].OldText().isEmpty() ? QString() : QPrezkum["ROZREKTORA"].OldText();
  const QString now = QPrezkum["DROZHODNUTI"].IsNull() ? QString() : QPrezkum["ROZREKTORA"].Text();
  const auto former = [&](const char* kinds, const char* column) {
    return IsOneOf(before, kinds) && !IsOneOf(now, kinds) ? QPrezkum[column].OldValue() : QVariant();
  };
  return LeftByDecision(QPrezkum["POPID"].AsInt(), former("S2", "RRSNIZENO"), former("2O", "RRODLOZENO"));
}

// Only a new or corrected decision acts, and never against a later one.
void TFPoprezkum::ApplyDecision(QStringList& notes) {
  const QString kind = QPrezkum["ROZREKTORA"].Text();
  if (!decides_ || kind.isEmpty()) return;
  // The decision waits for its day: filling that in later sets decides_ again through `dated` in
  // Save.
  if (QPrezkum["DROZHODNUTI"].IsNull()) {
    notes << "Rozhodnutí nemá datum, a proto se poplatek nezměnil.";
    return;
  }
  const int id = QPrezkum["POPID"].AsInt();
  // The fee is locked before its terms are read, so that they still hold when the new ones are
  // written.
  QueryRows fee = LockedFee(id);
  QVariantMap values;
  // Amount and due day are judged apart. For kind 2 with a later O, the amount is written and the
  // due day is left to the later request; a later P or Z keeps both from being written.
  if (IsOneOf(kind, "S2") && !IsOverruled("S2PZ")) values["ACASTKA"] = QPrezkum["RRSNIZENO"].Value();
  if (IsOneOf(kind, "2O") && !IsOverruled("2OPZ")) values["ASPLATNOST"] = QPrezkum["RRODLOZENO"].Value();
  if (IsOneOf(kind, "S2O") && values.isEmpty())
    notes << "O poplatku bylo později rozhodnuto znovu. Platí novější rozhodnutí, poplatek se nezměnil.";
  // Remission and cancelling write nothing to the fee, so the clerk is told, but only if the fee
  // is open or partly paid in state F and its present amount is above zero.
  const bool stands = IsOneOf(fee["STAV"].Text(), "SK") || (fee["STAV"].Text() == "F" && PaidOf(fee) > 0);
  if (IsOneOf(kind, "PZ") && stands && fee["ACASTKA"].AsMoney() > 0) {
    notes << "Prominutí ani zrušení samo poplatek nezmění. Nastavte jeho výši nebo stav v detailu poplatku.";
  }
  if (values.isEmpty()) return;
  // The terms have to be taken before UpdateFee, since FollowTerms gets them as the state to
  // compare with.
  const FeeTerms before = TermsOf(fee);
  // Confirming the amount that already holds does not count as a change and leaves the day of the
  // last change alone.
  const bool changesAmount = values.contains("ACASTKA") && MoneyOf(values["ACASTKA"]) != before.Amount;
  if (changesAmount) values["DZMENYCASTKY"] = Clock();  // the faculty looks for those who had paid by then
  UpdateFee(id, values, "Nepodařilo se nastavit aktuální částku a/nebo splatnost");
  // No rule says how the consolidation fee follows, so the clerk decides.
  const int consolidation = fee["KONSOLIDACE_ID"].AsInt();
  if (consolidation != 0 && values.contains("ACASTKA")) {
    notes << QString(
                 "Poplatek je konsolidovaný a výše konsolidačního poplatku se nezměnila."
                 " Proveďte kontrolu u poplatku s ID %1.")
                 .arg(consolidation);
  }
  FollowTerms(id, before, notes);
}

// The request, its decision in the fee, and whatever goes along with them: all or nothing.
bool TFPoprezkum::Save(const std::function<void()>& along) {
  const auto store = [&](QStringList& notes) {
    const auto changed = [this](const char* column) { return QPrezkum[column].Changed(); };
    // A corrected day does not decide anew: the fee may have got another due date since.
    const bool dated = QPrezkum["DROZHODNUTI"].OldText().isEmpty() && !QPrezkum["DROZHODNUTI"].IsNull();
    decides_ |= dated || std::ranges::any_of(std::array{ "ROZREKTORA", "RRSNIZENO", "RRODLOZENO" }, changed);
    // Read before Post, after which the fields no longer count as changed.
    const bool otherDay = changed("DPODATELNA") || changed("DDORUCENI");
    if (const QString left = LeftByFormerDecision(); !left.isEmpty()) notes << left;
    QPrezkum["KDO"].Set(CurrentLogin);
    QPrezkum["DT"].Set(Clock());
    TrimDataSetFields(QPrezkum);
    QPrezkum.Post();
    // Runs after the row is posted and only when the day of submission or of delivery was changed.
    if (otherDay)
      PutOffLegalForce(QPrezkum["POPID"].AsInt(), QPrezkum["DPODATELNA"].AsDay(), QPrezkum["DDORUCENI"].AsDay());
    along ? along() : ApplyDecision(notes);
  };
  return SaveRecord(
      QPrezkum, { .Check = [this] { return Check(); }, .Store = store, .Failure = "Nastala chyba při ukládání..." });
}

void TFPoprezkum::SetWriting(bool writing) {
  // The buttons are switched first because the handler of the list looks at bChatOK. When writing
  // begins, it then leaves the cleared text alone; when it ends, it shows the note on which the
  // reopened list stands.
  SetEnabled({ bChatOK, bChatZrusit, rgZdroj }, writing);
  // OK is off during writing, so the window cannot be confirmed with an unsaved note in it.
  SetEnabled({ gChat, bOK }, !writing);
  bPridat.SetEnabled(!writing && QPrezkum["FAKSTAV"].Text() == "A");
  mText.SetReadOnly(!writing);
  if (!writing) {
    // The notes are read anew by number, and the last one, the newest, is shown.
    if (OpenList(QChat, "select * from POPRCHAT", { "PREZKUMID = :ID", Key() }, "ID", {})) QChat.Last();
    return;
  }
  mText.SetText({});
  rgZdroj.SetItemIndex(rectorate_ ? 0 : 1);
  mText.SetFocus();
}

// A note needs the number of its request. For a stored request it is inserted at once in a
// transaction of its own, and what was typed in the request stays unsaved. A new request is saved
// first, with the note in the same step, so neither is stored without the other.
void TFPoprezkum::StoreNote() {
  const bool ofFaculty = rgZdroj.ItemIndex() == 1;
  const bool stored = QPrezkum.State() != DatasetState::Insert;
  const auto insert = [&] {
    // Read inside the function because a new request is posted only just before this runs.
    const int request = QPrezkum["ID"].AsInt();
    InsertValues("POPRCHAT", { { "PREZKUMID", request },
                               { "TEXT", mText.Text().trimmed() },
                               { "ZDROJ", ofFaculty ? "F" : "R" },
                               { "KDO", CurrentLogin },
                               { "DT", Clock() } });
    // A note from the faculty counts as its answer, so the day is written to the request as well.
    if (ofFaculty)
      UpdateById("POPREZKUM", request,
                 { { "FAKODPOVED", Clock().date() }, { "KDO", CurrentLogin }, { "DT", Clock() } });
  };
  if (stored) {
    DbTransaction together;
    insert();
    together.Commit();
  } else if (!Save(insert)) {
    // The window stays in writing mode with the text kept, so the user can mend the request and
    // try again.
    return;
  }
  // What the database has now must not look like a colleague's change, nor replace what was typed.
  ReopenKeepingTyped(QPrezkum, review_.Editable);
  SetWriting(false);
}

void TFPoprezkum::SetReliefEditing(bool editing) {
  // Edits are dropped before the query is made read-only. After a successful save there is nothing
  // left to cancel.
  if (!editing && QUlevy.Editing()) QUlevy.Cancel();
  QUlevy.ReadOnly = !editing;
  gUlevy.SetEditing(editing);
  // Without a row there is nothing to edit, as reliefs are not added here.
  bUpravy.SetEnabled(!editing && review_.Editable && HasRow(QUlevy));
  SetEnabled({ bUlevaOK, bUlevaNavrat }, editing);
  // OK does not save reliefs, so it waits until their editing is finished or cancelled.
  bOK.SetEnabled(!editing);
  if (!editing) return;
  QUlevy.Edit();
  gUlevy.SetFocus();
}

}  // namespace

void OtevriPoprezkum(const ReviewRequest& review) { TFPoprezkum(review).ShowModal(); }

// Tells what the fee still has from a decision that no longer sets it; a null argument is not
// asked about. With CASTKA 1000 and ACASTKA 600, a former 600 is reported. If ACASTKA is 500,
// somebody has changed it since, and if it is 1000, nothing is left of the reduction; neither is
// reported. The due day is reported when it still equals the former one.
QString LeftByDecision(int fee, const QVariant& amount, const QVariant& due) {
  QueryRows now = Rows("select ACASTKA, CASTKA, ASPLATNOST from POPLATKY where ID = :FEE", { { "FEE", fee } });
  QStringList left;
  const Money owed = now["ACASTKA"].AsMoney();
  if (!amount.isNull() && owed != now["CASTKA"].AsMoney() && owed == MoneyOf(amount)) left << "výši " + MoneyText(owed);
  const QDate until = now["ASPLATNOST"].AsDay();
  if (until.isValid() && until == due.toDate()) left << "splatnost " + DateToText(until);
  if (left.isEmpty()) return {};
  return "Poplatek má dál " + left.join(" a ") + " podle původního rozhodnutí. Opravte je v detailu poplatku.";
}

// The notes refer to the request and go first, and both deletions hold or neither. The fee keeps
// what the decision had set in it.
void DeleteReviewRequest(int request) {
  DbTransaction together;
  Change("delete from POPRCHAT where PREZKUMID = :ID", { { "ID", request } });
  Change("delete from POPREZKUM where ID = :ID", { { "ID", request } });
  together.Commit();
}

// Opens the window as editable on the request with the lowest number, together with its fee and
// payer.
static const Picture picture("FPoprezkum", [](const QString&) {
  QueryRows first = Rows("select r.ID, POPID, PIDENT from POPREZKUM r join POPLATKY p on p.ID = POPID order by 1");
  return new TFPoprezkum({ first["POPID"].AsInt(), first["PIDENT"].AsInt(), first["ID"].AsInt(), true });
});
