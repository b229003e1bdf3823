/*
 * Builds the window for one fee, prepares a new or copied record, decides which controls may be
 * written, and checks and stores the result. The constructor lays out the controls, opens the fee
 * and its payer, fills in a new fee, and only then binds the controls and connects the editing
 * rules. Layout, rules and saving share the row in QPop, reached through Fee(). Save passes
 * Kontrola as the check and Store as the writing step. Two flags, linksCancelled_ and
 * pairingCleared_, carry a cancelled pairing from the buttons to Store, and FeeReread drops them.
 * Much of the behaviour depends on the installation, the current faculty and whether the program
 * works on applications.
 */
#include "domain/fees/generic_fee_window.h"

#include <QRegularExpression>

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/instalments.h"
#include "domain/fees/payment_records.h"
#include "domain/validation/checked_item.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/safe_save.h"
#include "shell/session_state.h"

static bool AtSecond() { return AtInstallation(Settings().InstallationB); }
static bool AtThird() { return AtInstallation(Settings().InstallationC); }
static bool AtFourth() { return AtInstallation(Settings().InstallationD); }
// Looks at the faculty being worked on, while AtThird looks at the installation. The two are not
// interchangeable: the constructor combines this one with AtUniversity.
static bool ForThird() { return SameCode(Settings().InstallationC, CurrentFaculty); }
static bool KeepsFees() { return AtUniversity() || AtSecond() || AtThird(); }

static const QString kNoOtherFees = "Nemáte právo zadávat Ostatní poplatky!";

// Elsewhere every save is refused, so a stored fee is only shown.
static FeeDetailRequest AsAllowed(FeeDetailRequest request) {
  if (KeepsFees()) return request;
  // With Fee 0 there is no stored fee to show. The throw comes while the argument of the base
  // class is being prepared, so no window is built.
  if (request.Fee == 0) throw Error(kNoOtherFees);
  request.Editable = false;
  return request;
}

Item TFPopEdit::Head() {
  rgSemestr.SetItems({ "neurčeno", "zimní", "letní" });
  // The stored values go with the captions by position, so "letní" is stored as 2. Kontrola tests
  // SEMESTR against the same three digits, and a further choice would have to be added in both
  // places.
  rgSemestr.Values = { "0", "1", "2" };
  rgSemestr.SetColumns(3);
  const Item left = Lines({
    { Named("Typ poplatku"), ComboOf(EditTyp, "TYP", CBtyp) },
    { Named("Výše poplatku"), DateOf(DBcastka, "CASTKA", { bDejCenu, ComboOf(EditMena, "MENA", cbMena) }) },
    { Named("Stav popl."), Row({ ComboOf(EditStav, "STAV", cbStav), Named("Datum stavu"), DateOf(DBneplatna, "NEPLATNA") }) },
    { Named("Č.j:"), Row({ Fill(Of(DBcisjed, "CISJED")), btnVlozCJ }) },
    { Named("Variabilní symbol"), Row({ Of(DBvars, "VARS"), Named("Specifický symbol"), Of(DBspecsymb, "SPECSYMB") }) },
    { LUhrazeno("Uhrazená částka"), DateOf(dbUhrazeno, "UHRAZENO", { LDUhrazeno("Datum posl. platby"), DateOf(dbDUhrazeno, "DUHRAZENO") }) } });
  const Item right =
      Col({ Row({ Named("Vznik poplatku"), DateOf(DBvznik, "VZNIK"), Named("Datum rozhodnutí"),
                  DateOf(DBrozhodnuti, "ROZHODNUTI") }),
            Row({ Named("Platnost od"), DateOf(DBplatnostod, "PLATNOSTOD", { bDopoctiOd }), Named("Platnost do"),
                  DateOf(DBplatnostdo, "PLATNOSTDO", { bDopoctiDo }) }),
            Row({ Named("Rok"), Of(dbRok, "ROK"), Named("Rok ceníku"), Of(dbRokPopceny, "ROKPOPCENY"), Spring }),
            Row({ Named("Písmeno"), Of(dbedtPISMENO, "PISMENO"), Named("Bod"), Of(dbedtBod, "BOD"), Spring }),
            Row({ Of(rgSemestr, "SEMESTR")("Semestr"), Spring }) });
  return Col({ Row({ LJmeno, LRodC, Label(WorksOnApplications() ? "ID přihl:" : "ID stud:"), Of(dbPident, "PIDENT"),
                     Label("Založena:"), Of(dbZalozena, "ZALOZENA"), Label("Vznik při:"), LvyrozumeniT, Spring,
                     Of(dbPopID, "ID") }),
               LStudium, Row({ Fill(left), right }) });
}

Item TFPopEdit::FirstInstalment() {
  // The box is numbered only where InstallationCode is empty, because there ShowKind always shows
  // the second instalment beside it. Elsewhere the second box appears only for a fee that has an
  // amount in it.
  return In(gbSplatka1(InstallationCode.isEmpty() ? "Splátka 1" : "Platba"), { Grid(8, {
    Named("Částka"), DateOf(DBsplatka1, "SP1CASTKA"), LSp1Splatnostr("Splatnost reálná"), DateOf(DBsplatnostr1, "SP1SPLATNOSTR"),
    Lzadostdo1("Žádost o přezkum"), DateOf(DBzadostdo1, "SP1ZADOSTDO"), Lodpoveddo1("Odpověď přezkum"), DateOf(DBodpoveddo1, "SP1ODPOVEDDO"),
    Named("Stav"), ComboOf(EditSpStav1, "SP1STAV", cbSpStav1), Named("Splaceno"), DateOf(DBsplaceno1, "SP1SPLACENO", { bZrus1("X") }),
    Named("Platba evidována"), DateOf(DBevidovano1, "SP1EVIDOVANO"), Named("Platba ID:"), DateOf(DBbanid1, "SP1BANID"),
    Named("Typ"), ComboOf(EditSpTyp1, "SP1TYP", cbSpTyp1), Named("Tisk rozhodnutí"), DateOf(DBtisk1, "SP1TISK"),
    Named("Rozhod. odesláno"), DateOf(DBrozhOdes1, "SP1ROZHODES"), Named("Rozhod. doručeno"), DateOf(DBrozhDoru1, "SP1ROZHDORU"),
    Named("Č.j. výzvy"), Of(DBvyzvaCJ1, "SP1VYZVACJ"), Named("Výzva odeslána"), DateOf(DBvyzvaOdes1, "SP1VYZVAODES"),
    Named("Výzva doručena"), DateOf(DBvyzvaDoru1, "SP1VYZVADORU"), Named("Poslední tisk rozh."), DateOf(DBlastTisk1, "SP1LASTTISK"),
    Named("Tisk podkladů"), DateOf(DBtiskPod1, "SP1PODTISK") }) });
}

// Mirrors the first instalment with the prefix SP2. FollowPaidDate puts its column names together
// from the prefix, so the STAV and SPLACENO columns have to keep matching names in both.
Item TFPopEdit::SecondInstalment() {
  return In(gbSplatka2("Splátka 2"), { Grid(8, {
    Named("Částka"), DateOf(DBsplatka2, "SP2CASTKA"), Named("Splatnost reálná"), DateOf(DBsplatnostr2, "SP2SPLATNOSTR"),
    Named("Žádost o přezkum"), DateOf(DBzadostdo2, "SP2ZADOSTDO"), Named("Odpověď přezkum"), DateOf(DBodpoveddo2, "SP2ODPOVEDDO"),
    Named("Stav"), ComboOf(EditSpStav2, "SP2STAV", cbSpStav2), Named("Splaceno"), DateOf(DBsplaceno2, "SP2SPLACENO", { bZrus2("X") }),
    Named("Platba evidována"), DateOf(DBevidovano2, "SP2EVIDOVANO"), Named("Platba ID:"), DateOf(DBbanid2, "SP2BANID"),
    Named("Typ"), ComboOf(EditSpTyp2, "SP2TYP", cbSpTyp2), Named("Tisk rozhodnutí"), DateOf(DBtisk2, "SP2TISK"),
    Named("Rozhod. odesláno"), DateOf(DBrozhOdes2, "SP2ROZHODES"), Named("Rozhod. doručeno"), DateOf(DBrozhDoru2, "SP2ROZHDORU"),
    Named("Č.j. výzvy"), Of(DBvyzvaCJ2, "SP2VYZVACJ"), Named("Výzva odeslána"), DateOf(DBvyzvaOdes2, "SP2VYZVAODES"),
    Named("Výzva doručena"), DateOf(DBvyzvaDoru2, "SP2VYZVADORU"), Named("Poslední tisk rozh."), DateOf(DBlastTisk2, "SP2LASTTISK"),
    Named("Tisk podkladů"), DateOf(DBtiskPod2, "SP2PODTISK") }) });
}

// Several columns of the first instalment, such as SP1STAV, SP1TYP and SP1SPLACENO, are bound here
// a second time through controls of their own. ShowKind shows either this box or pStred, so only
// one set is on view. A rule or right given to one control usually needs its twin too, as with
// DBsplaceno1 and DBaSplaceno in ConnectRules.
Item TFPopEdit::OtherFee() {
  return In(pOstatni("Ostatní poplatek"), { Grid(8, {
    Named("Vznik"), DateOf(DBaVznik, "VZNIK"), Named("Platnost od"), DateOf(DBaPlatnostod, "PLATNOSTOD"),
    Named("Platnost do"), DateOf(DBaPlatnostdo, "PLATNOSTDO"), Named("Splatnost"), DateOf(DBaSplatnostr1, "SP1SPLATNOSTR"),
    Named("Stav"), ComboOf(EditXStav1, "SP1STAV", cbXSpStav1), Named("Splaceno"), DateOf(DBaSplaceno, "SP1SPLACENO", { bZrusX("X") }),
    Named("Výzva odeslána"), DateOf(DBEdit1, "SP1VYZVAODES"),
    Named(AtThird() ? "Datum předání právníkovi" : "Výzva doručena"), DateOf(DBEdit2, "SP1VYZVADORU"),
    Named("Typ"), ComboOf(EditXSpTyp1, "SP1TYP", cbXSpTyp1), Label("Platba ID:"), LXBanID }) });
}

TFPopEdit::TFPopEdit(const FeeDetailRequest& request)
    : FeeDetailWindow("FPopEdit", "Detail poplatku", AsAllowed(request)) {
  const Item refund = In(gbVratka("Vratka"), {
    Row({ Named("Částka"), DateOf(DBvrCastka, "VRCASTKA"), Named("Založena"), DateOf(DBvrZalozena, "VRZALOZENA"),
          Named("Vznik"), DateOf(DBvrVznik, "VRVZNIK"), Named("Vráceno"), DateOf(DBvrVraceno, "VRVRACENO") }) });
  const Item notes = In(gbPoznamka("Poznámky"), {
    Fill(Row({ Fill(Col({ Named("Poznámka veřejná"), Fill(Of(DBPoznamka, "POZNAMKA")) })),
               Fill(Col({ Named("Poznámka soukromá"), Fill(Of(dbPoznamkaU, "POZNAMKAU")) })) })) });
  const Item basic = In(tsPoplatek("Základní info"), {
    Head(), In(pStred, { FirstInstalment(), SecondInstalment() }), OtherFee(), refund, Lnevraceno("NEVRÁCENO"), Fill(notes) });
  SetVisible({ gbSplatka2, pOstatni, gbVratka }, false);  // until the fee is known
  Body({ Fill(In(pgHlavni, { basic, ReviewsPage(), PeriodsPage(), In(tsPlatby("Použité platby"), { Fill(gPlatby) }) })),
         BottomRow({ bParovani("Pár."), bNebudeVymahan("Nebude vymáhán") }) },
       1120, 600);
  OpenFee();
  // The copy is made before StartNewFee, so in a new fee the situation, and at some installations
  // the variable symbol and currency, come from the payer's present study and replace what was
  // copied. StartNewFee reads StudyInfo and therefore stays after OpenPayer.
  if (request.CopyOf != 0) CopyFee();
  OpenPayer();
  if (isNew_) StartNewFee();
  OpenReviews();
  BindFields(tsPoplatek, dsPop);
  BindCodes({ { "POSTAV", &EditStav, &cbStav },
              { FeeTypeTable(), &EditTyp, &CBtyp },
              { "CMENA", &EditMena, &cbMena },
              { "SPSTAV", &EditSpStav1, &cbSpStav1 },
              { "SPSTAV", &EditXStav1, &cbXSpStav1 },
              { "SPTYP", &EditSpTyp1, &cbSpTyp1 },
              { "SPTYP", &EditXSpTyp1, &cbXSpTyp1 } });
  BindCodes({ { "SPSTAV", &EditSpStav2, &cbSpStav2 }, { "SPTYP", &EditSpTyp2, &cbSpTyp2 } }, false);
  // Holds for a stored fee opened at the university, unless the current faculty is that of the
  // third installation. It locks the decided values at first and shows the pages of reviews and
  // periods.
  const bool guarded = AtUniversity() && !isNew_ && !ForThird();
  const bool showsPaid = AtThird() || AtFourth() || (AtSecond() && IsFeatureOn(Feature::PairingOfOne));
  const QMap<QString, QString> situations = {
    { "S", "studiu" }, { "P", "přerušení" }, { "X", "po ukončení" }, { "U", "přijímacím řízení" }
  };
  // The letters are those StartNewFee writes, and the words complete the caption "Vznik při:". Any
  // other letter, or none, shows as question marks.
  LvyrozumeniT.SetText(situations.value(Fee("VYROZUMENI").Text(), "???"));
  Lnevraceno.SetInk(clRed);
  Lnevraceno.SetVisible(AwaitsRefund(QPop));
  DBneplatna.SetHint("při stavu Neplatný, Zrušený");
  cbMena.SetFieldLabel("Měna");
  SetVisible({ LUhrazeno, dbUhrazeno, LDUhrazeno, dbDUhrazeno }, showsPaid);
  SetVisible({ bOKbasic, bCancelBasic }, editable_);
  bZmiz.SetVisible(!editable_);
  bNebudeVymahan.SetVisible(AtSecond() && editable_);
  bParovani.SetVisible(KeepsFees() && editable_ && !isNew_);
  // ApplyEditRights reads this box even when it is hidden. Starting it ticked is what leaves the
  // amounts and dates of a stored fee open wherever the fee is not guarded.
  cbSpecEdit.SetChecked(!guarded);
  cbSpecEdit.SetVisible(editable_ && (IsRestrictedMode || (AtUniversity() && CurrentRights.akPoplSpecOprav)));
  for (TTabSheet* page : { &tsPrezkumy, &tsVypocet }) page->SetTabVisible(guarded);
  tsPlatby.SetTabVisible(!isNew_ && (AtThird() || AtFourth()));
  SetEnabled({ BprZalozit, BprVymazat }, false);
  gPlatby.SetDataSource(&dsPlatby);
  SetListColumns(gPlatby, { { "ID_FIS", "ID FiS", 12 },
                            { "DSPAROVANI", "Spárováno", 19 },
                            { "PRIPSANO", "Připsáno", 10 },
                            { "POUZITO", "Použito", 10 } });
  ShowPayments();
  // The rules are connected only now, so the filling above does not set them off. FollowType is
  // therefore called once by hand, and it also reveals the boxes hidden during the layout.
  // CheckEnabled writes into the record and so waits for an edit.
  ConnectRules();
  FollowType();
  if (QPop.Editing()) CheckEnabled();
  Begin();
}

// What was paid, refunded, consolidated or split belongs to the original alone, and so do its decision and collection.
void TFPopEdit::CopyFee() {
  // The words without anchors match anywhere in a column name, so SP1VYZVACJ and SP2LASTTISK are
  // both left out. VR counts only at the start, as in VRCASTKA, and the names in brackets must
  // match in full.
  static const QRegularExpression ofOriginal(
      "^VR|VYZVA|TISK|ROZH|EVIDOVANO|STAVPOV|DORUCENO|UREDNIDESKA|^(CISJED|ODPIS|NEPLATNA|PREDANOPRAVNIKUM|DNABYTIPRAVNIMOCI"
      "|DVYKONAVATELNOST|DZMENYCASTKY|IDPREZKUM|AUTORSPKALENDARE)$");
  // These are compared as whole names. A column found neither here nor in the pattern is copied,
  // so a new column of POPLATKY that belongs to one fee alone has to be added to one of them.
  static const QStringList own = { "ID",
                                   "ZALOZENA",
                                   "STAV",
                                   "SP1STAV",
                                   "SP1TYP",
                                   "DKDO",
                                   "DDT",
                                   "SP1SPLATNOST",
                                   "SP1SPLATNOSTR",
                                   "ASPLATNOST",
                                   "SP1SPLACENO",
                                   "UHRAZENO",
                                   "DUHRAZENO",
                                   "SP1BANID",
                                   "SP2BANID",
                                   "SP2SPLACENO",
                                   "SP2STAV",
                                   "IDPLATBY",
                                   "KONSOLIDACE_ID",
                                   "POCETSPLATEK",
                                   "MINDSPLATNOSTI_NEUHRSPLAT",
                                   "MAXDSPLATNOSTI_SPLATEK" };
  QueryRows original = Rows("select * from POPLATKY where ID = :FEE", { { "FEE", request_.CopyOf } });
  if (original.Empty()) throw Error("Nepodařilo se nalézt poplatek...");
  for (const Field* column : original.Fields()) {
    if (!own.contains(column->Name) && !column->Name.contains(ofOriginal)) Fee(column->Name).Set(column->Value());
  }
  if (original["KONSOLIDACE_ID"].AsInt() != 0) Fee("POZNAMKAU").Clear();  // it says where the original is paid
  if (Type() != "XKONSOL") return;
  for (const char* amount : { "CASTKA", "ACASTKA", "SP1CASTKA" }) Fee(amount).Set(0);  // nothing is consolidated in it
}

// Works out the situation in which the fee arises from the current and the next study state, and
// refuses to start a fee when none fits.
void TFPopEdit::StartNewFee() {
  const QString state = StudyInfo["SSTAV"].Text();
  const QString next = StudyInfo["SNSTAV"].Text();
  // A study runs when its code is filled and is neither A nor Z.
  const auto runs = [](const QString& code) { return !code.isEmpty() && !IsOneOf(code, "AZ"); };
  const bool byIndex = AtThird() || AtFourth();
  // The order decides. An interruption in either state wins over a running study, so a running
  // study whose next state is P gives P. A current Z with a running next state gives S. A current
  // Z with no next state gives X at the third and fourth installations and the error elsewhere.
  const QString situation = WorksOnApplications()             ? "U"
                            : state == "P" || next == "P"     ? "P"
                            : runs(state) || runs(next)       ? "S"
                            : byIndex && IsOneOf(state, "AZ") ? "X"
                                                              : "";
  if (situation.isEmpty()) throw Error("Chyba při vyhodnocení stavu studia.");
  Fee("VYROZUMENI").Set(situation);
  // FillPrice may later replace this number with the symbol it finds. It then does not count that
  // symbol as filled into an empty field.
  if (byIndex) Fee("VARS").Set(StudyInfo["STCISLO"].Text());
  if (AtThird()) Fee("MENA").Set("CZK");
}

void TFPopEdit::ShowPayments() {
  LXBanID.SetText(AtFourth() ? QString() : Fee("SP1BANID").Text());
  // The left join keeps a link whose payment has no row in FISPRIJ; its PRIPSANO is then empty.
  OpenList(QPlatby,
           "select m.*, PRIPSANO from FISMEZI m left join FISPRIJ p on p.ID = m.ID_FIS and p.FAKULTA = m.FAKULTA",
           { "ID_DLUH = :FEE", { { "FEE", request_.Fee } } }, "DSPAROVANI", "Nepovedlo se otevřít platby");
  if (!AtFourth() || !HasRow(QPlatby)) return;
  QString ids;
  // Payments 12 and 15 give the hint "12*15*". The grid shows this same query, which the loop
  // leaves at its end, so First has to bring it back to the top.
  for (; !QPlatby.Eof(); QPlatby.Next()) ids += QPlatby["ID_FIS"].Text() + "*";
  QPlatby.First();
  LXBanID.SetText("párováno");
  LXBanID.SetHint(ids);
}

void TFPopEdit::FeeReread() {
  // A cancellation that was not saved must not outlive the record it was made in. Otherwise the
  // next save would delete the links of the fee just read.
  linksCancelled_ = pairingCleared_ = false;
  ShowPayments();
}

bool TFPopEdit::IsOtherKind() { return IsOneOf(Type(), "XU"); }

void TFPopEdit::ShowKind() {
  const bool other = IsOtherKind();
  // A fee that has a second instalment or a refund shows them anywhere: the checks of the save count with them.
  pOstatni.SetVisible(other);
  pStred.SetVisible(!other);
  gbSplatka2.SetVisible(InstallationCode.isEmpty() || !Fee("SP2CASTKA").IsNull());
  // Other fees show an empty refund box only at the fourth installation, study fees only where
  // InstallationCode is empty.
  gbVratka.SetVisible((other ? AtFourth() : InstallationCode.isEmpty()) || !Fee("VRCASTKA").IsNull());
}

// Works in layers, and the later one wins: the tags say who may change a control, the loop applies
// them, and the allow calls then override single controls. Moving a call changes the result. It
// runs again whenever the type or cbSpecEdit changes.
void TFPopEdit::ApplyEditRights() {
  SetTags({ EditTyp, DBcisjed, DBneplatna, cbStav, btnVlozCJ, DBPoznamka, dbPoznamkaU, cbSpStav1, cbSpTyp1, DBtiskPod1,
            cbSpStav2, cbSpTyp2, DBtiskPod2, bZrus2, bZrusX, rgSemestr },
          kAnybody);
  SetTags({ DBvrCastka, DBvrZalozena, DBvrVznik, DBvrVraceno, DBsplatka2, DBsplatnostr2, DBzadostdo2, DBodpoveddo2,
            DBtisk2, DBrozhOdes2, DBrozhDoru2, DBlastTisk2, DBtisk1, DBrozhOdes1, DBrozhDoru1, DBlastTisk1 },
          kUniversityOnly);
  SetTags(
      { DBaVznik,     DBaPlatnostod, DBaPlatnostdo, DBaSplatnostr1, DBaSplaceno,  cbXSpStav1,   cbXSpTyp1,   DBEdit1,
        DBEdit2,      cbMena,        dbUhrazeno,    dbDUhrazeno,    DBvyzvaOdes1, DBvyzvaDoru1, DBsplaceno1, DBvyzvaCJ1,
        DBevidovano1, DBvyzvaOdes2,  DBvyzvaDoru2,  DBsplaceno2,    DBvyzvaCJ2,   DBevidovano2, bZrus1 },
      kFacultyOnly);
  // DBcisjed was tagged for anybody above; for study fees this later tag narrows it to the
  // university.
  SetTags({ DBcisjed, DBspecsymb, DBvars, CBtyp }, IsOtherKind() ? kAnybody : kUniversityOnly);
  SetTags({ dbRok, dbRokPopceny }, kNobody);
  // The level of the user counts only for stored fees at the university. Elsewhere, and in a new
  // fee, the loop opens each tagged control as long as the window is editable.
  const bool byLevel = AtUniversity() && !isNew_;
  for (TComponent* control : Components) {
    if (control->Tag != 0) SetWritable(*control, editable_ && (!byLevel || MayChange(control->Tag)));
  }
  const auto allow = [this](const ComponentList& controls, bool writable) {
    // Since editable_ is part of the condition, no call here can open a control in a window meant
    // only for viewing.
    for (TComponent& control : controls) SetWritable(control, editable_ && writable);
  };
  allow({ DBvznik, DBplatnostod, DBplatnostdo, DBrozhodnuti, DBcastka, dbedtPISMENO, dbedtBod, DBsplatka1,
          DBsplatnostr1, DBzadostdo1, DBodpoveddo1, bDopoctiOd, bDopoctiDo, bDejCenu },
        isNew_ || cbSpecEdit.Checked());
  allow({ DBbanid1, DBbanid2 }, false);
  if (!AtFourth()) allow({ dbUhrazeno, dbDUhrazeno }, false);
  // Any state of the feature other than N goes on, an empty one included. The cancel buttons are
  // then locked, and so are the state boxes of a stored fee.
  if (FeatureState(Feature::PairingOfOne) == "N") return;
  allow({ bZrus1, bZrus2, bZrusX }, false);
  if (!isNew_) allow({ cbStav, cbXSpStav1, cbSpStav1, cbSpStav2 }, false);
}

bool TFPopEdit::BelongsToProgram(const QString& type) {
  const bool shared = type == "XNOSTRI"   ? AtSecond() || AtThird()
                      : type == "XCZVU"   ? AtSecond()
                      : type == "XUPOSTA" ? AtThird()
                                          : type == "XCZVZ";
  // The list of shared types matters only to the program for applications. There XCZVZ belongs
  // everywhere and XCZVU only at the second installation. The program for studies goes by
  // MayStudyPay and leaves out W.
  return WorksOnApplications() ? IsOneOf(type, "UW") || shared : MayStudyPay(type) && !IsOneOf(type, "W");
}

// Stricter than BelongsToProgram, which the save uses: a stored XCZVZ fee can still be saved among
// applications but not begun there. A study fee can be begun only at the second installation, and
// not for the third one's faculty.
bool TFPopEdit::MayBegin(const QString& type) {
  if (WorksOnApplications() && type == "XCZVZ") return false;  // courses are charged in bulk
  return BelongsToProgram(type) && (IsOneOf(type, "XU") || (AtSecond() && !ForThird()));
}

bool TFPopEdit::MayBeSavedHere() {
  if (!BelongsToProgram(Type())) return RefuseForeignType(CBtyp);
  if (!IsOtherKind() && ForThird()) return Refuse({ CBtyp }, "Máte právo zadávat jen Ostatní poplatky!");
  if (!IsOtherKind() && !AtSecond()) return Refuse({ CBtyp }, "Nemáte právo zadávat studijní poplatky!");
  // A study fee gets this far only at the second installation, which KeepsFees accepts, so the
  // refusal concerns other fees alone.
  return KeepsFees() || Refuse({ CBtyp }, kNoOtherFees);
}

// Faults are collected and shown in one message, while an amount below the paired sum or a type
// not allowed here ends the check at once with its own refusal. The collected faults are then not
// shown.
bool TFPopEdit::Kontrola() {
  QStringList faults = MissingItems(false);
  if (Fee("VRVRACENO").Changed()) FollowRefundDay();  // it also goes with the refund's amount
  const Money amount = Fee("CASTKA").AsMoney();
  // An amount of 3000 passes with instalments of 2000 and 1000, or with 3000 and no second one.
  if (amount != Fee("SP1CASTKA").AsMoney() + Fee("SP2CASTKA").AsMoney())
    faults << "Součet splátek se nerovná celkové částce";
  if (amount < Fee("VRCASTKA").AsMoney()) faults << "Vratka je větší než celková částka";
  if (!IsOneOf(Fee("SEMESTR").Text(), "012")) faults << "Chybí semestr poplatku.";
  // Links cancelled in this edit no longer count, because Store is going to delete them. Otherwise
  // an amount of 2000 is refused when 2500 is already paired.
  if (const Money paid = AtSecond() && !linksCancelled_ ? GetPairedSum(FeeId()) : 0; amount < paid) {
    return Refuse({ DBcastka }, "Chyba: Nastavená částka (" + MoneyText(amount) +
                                    ") je nižší než již uhrazená částka (" + MoneyText(paid) + ")!");
  }
  if (!MayBeSavedHere()) return false;
  if (!faults.isEmpty()) ShowMsg(faults.join("\r\n"));
  // The last two questions are asked only when no fault was found.
  return faults.isEmpty() && AcceptsComingDays() && MayChargeAgain();
}

void TFPopEdit::Store(QStringList& notes) {
  // Comes first so that the states it may set are already in the record when the changes are
  // compared below.
  FollowCollection();
  // Once the first instalment is paid and the second has a due date, ASPLATNOST moves on to the
  // second. With due dates 1 March and 1 June, entering the first payment turns it from 1 March to
  // 1 June.
  const bool firstPaid = !Fee("SP1SPLACENO").IsNull() && !Fee("SP2SPLATNOSTR").IsNull();
  // An amount or a due date that was decided otherwise stays until the one here is changed.
  const auto changes = [this](std::initializer_list<const char*> columns) {
    return isNew_ || std::ranges::any_of(columns, [this](const char* column) { return Fee(column).Changed(); });
  };
  const bool newAmount = changes({ "CASTKA" });
  if (newAmount) Fee("ACASTKA").Set(Fee("CASTKA").Value());
  if (changes({ "SP1SPLATNOSTR", "SP2SPLATNOSTR", "SP1SPLACENO" }))
    Fee("ASPLATNOST").Set(Fee(firstPaid ? "SP2SPLATNOSTR" : "SP1SPLATNOSTR").Value());
  const Field& paidOn = Fee("SP1SPLACENO");
  // The date of the last payment follows a corrected payment date only if it was the same as the
  // old one. When 5 March is corrected to 7 March, a DUHRAZENO of 5 March moves along, but one of
  // 10 March stays.
  if (paidOn.Changed() && !paidOn.IsNull() && !Fee("DUHRAZENO").IsNull() && Fee("DUHRAZENO").Text() == paidOn.OldText())
    Fee("DUHRAZENO").Set(paidOn.Value());
  if (IsOtherKind()) {
    if (isNew_ || Type() != "XSAMO") Fee("ROZHODNUTI").Clear();  // only study in a foreign language is decided on
    // The boxes of the instalments are hidden for these types, so the whole amount goes into the
    // first one here.
    Fee("SP1CASTKA").Set(Fee("CASTKA").Value());
    SetIfEmpty("SP1SPLATNOST", Fee("VZNIK").Value());
    for (const char* flag : { "PREDANOPRAVNIKUM", "NASPLATKY" }) SetIfEmpty(flag, "N");
  }
  // What has changed, and how the application stood, must be noted before PostFee, because the
  // comparisons need the record as it was before posting.
  const bool newState = !isNew_ && changes({ "STAV", "SP1STAV" }), balances = changes({ "CASTKA", "UHRAZENO" });
  const QString state = Fee("STAV").Text(), paymentBefore = PaymentOfApplication();
  PostFee();
  if (balances) BalanceFee(FeeId());
  if (newState) Balance(state, TermsOf(QPop), notes);
  if (linksCancelled_) {
    Change("delete from FISMEZI where ID_DLUH = :FEE", { { "FEE", FeeId() } },
           "Nezdařilo se vymazání spárovaných plateb.");
  }
  if (KeepsPaymentLinks() && PaymentOfApplication() != paymentBefore) MarkApplication();
  // CancelPairing sets this flag only where no payment links are kept, so this is the counterpart
  // of MarkApplication above. The payment state is asked for after the fee is posted, and the
  // application is marked unpaid only if the answer is N.
  if (pairingCleared_ && WorksOnApplications() && AdmissionPaymentOf(payer_.sid) == "N") {
    Change("update PRIHLASKA set UPLATBA = 'N', UKDO = :WHO, UDT = sysdate where UIDENT = :PAYER",
           { { "WHO", CurrentLogin }, { "PAYER", payer_.sid } }, "Nezdařilo se nastavit stav platby v Uchazeči.");
  }
}

bool TFPopEdit::Save() {
  return SaveRecord(QPop, { .Check = [this] { return Kontrola(); },
                            .Store = [this](QStringList& notes) { Store(notes); },
                            .Failure = "Data se nepodařilo uložit..." });
}

// The key of the picture is that of a fee.
static const Picture picture("FPopEdit", [](const QString& fee) {
  // A key that is empty or not a number gives 0, which would stand for a fee not yet stored, so 1
  // is opened instead.
  return new TFPopEdit({ .Fee = fee.toInt() ?: 1, .Editable = true });
});
