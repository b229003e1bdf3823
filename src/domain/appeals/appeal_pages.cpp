/*
 * Drives an appeal on its two tabs through reading, editing and giving up an edit. ShowAppeal
 * fills two queries, the row of the appeal that can be edited and a read-only one with data of its
 * application, and then sets rights, addresses and reasons by them. EditAppeal reads again, opens
 * the row and lets SetMode switch the controls; EndEdit goes back the same way. The state shared
 * by the methods is the application's number, its file state, the hand-over flag and editing_.
 * ConnectAppeal must have run before, since the other methods use the host that it stores.
 */
#include "domain/appeals/appeal_pages.h"

#include "common/sql/sql_execution.h"
#include "common/text/separated_text.h"
#include "domain/agenda/agenda_fields.h"
#include "domain/appeals/appeal_record.h"
#include "domain/applicants/appeal_request_result.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/places.h"
#include "domain/letters/engine/letter_address.h"
#include "domain/validation/required_items.h"
#include "platform/one_of.h"
#include "platform/ui/message_keys.h"
#include "platform/ui/tab_stops.h"
#include "shell/form_edit_modes.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/record_editor.h"
#include "shell/rights.h"
#include "shell/saved_field_values.h"
#include "shell/session_state.h"

Item AppealPages::BasicPage() {
  Items boxes = PapersAndAddresses();
  boxes.push_back(Spring);
  return In(TSzakladni("Základní informace"), { In(sbZakladni, boxes) });
}

Item AppealPages::DecisionPage() {
  Items proposals = JustificationButtons();
  proposals.push_back(Spring);
  return In(TSioduvod("Rozhodnutí"), { In(sbRozhodnuti, { ReasonsBox(), DecisionBoxes(), Fill(JustificationBox()),
                                                              Row(proposals), DecisionPrintButtons() }) });
}

void AppealPages::ConnectAppeal(const AppealHost& host) {
  // AppealHost holds references and so cannot be assigned; emplace builds it in place. The two
  // buttons must live as long as these pages.
  host_.emplace(host);
  DescribeFields();
  QPrezkumy.ReadOnly = true;
  QUPrezkum.UpdatedTable = "UPREZKUM";
  // Gives the query the columns of UPREZKUM before an application has been chosen.
  QUPrezkum.SetSql("select * from UPREZKUM where UPID is null");
  // The published result is made of these.
  QUPrezkum.GuardedColumns = { "UPNEPLATNY",     "UPVYRAZEN",        "UPVYSLEDEK",  "UPDVYSLEDEK",
                               "UPZVEREJNIT",    "UPMAVADY",         "UPZPETVZETI", "UPZRUSENOVPR",
                               "UPVRACENONAFAK", "UPVRACENONAFAKST", "UPIROPOZD",   "UPIRNEOPR" };
  // Typing into a control does not open the row for editing; that is left to EditAppeal, which
  // first checks whether it is allowed.
  DSUPrezkum.AutoEdit = false;
  // These three show data of the application and not of the appeal. Their source is the read-only
  // query, and ApplyRights passes them over for that reason.
  for (BoundControl* ofApplication :
       std::initializer_list<BoundControl*>{ &dbedtEmail, &dbedtDS, &chbPrijatDoplnovaci })
    ofApplication->SetDataSource(&SPrezkumy);
  BindFields(TSzakladni, DSUPrezkum);
  BindFields(TSioduvod, DSUPrezkum);
  SizeBoundFields(*TSzakladni.Owner, QUPrezkum);
  FollowAppeal(DSUPrezkum, QPrezkumy);
  ConnectDecisionPrints(QUPrezkum, QPrezkumy);
  // True means that there is a valid appeal and its file is not elsewhere. A missing appeal is
  // created if MayEditAppeal agrees, while an existing one needs no such consent. The file state
  // is tested after ShowAppeal because that reads it anew.
  MakeAppealFirst = [this] {
    if (!HasAppeal()) {
      if (!MayEditAppeal()) return false;
      CreateAppealRecord(application_.toInt());
    }
    ShowAppeal(application_);
    return HasAppeal() && !IsApplicantFileElsewhere(fileState_);
  };
  // The argument is null when the row as a whole has changed, and names the field when only one
  // has.
  DSUPrezkum.OnDataChange = [this](Field* changed) { FollowField(changed); };
  for (AppealDate* date : Dates()) {
    date->Picker.OnChange = [this, date](TComponent*) {
      // Outside an edit the row is not open for writing, so a change of the picker is ignored
      // then.
      if (editing_) QUPrezkum[date->Column].Set(date->Picker.Date());
    };
  }
  for (TDBCheckBox* box : { &chbZpetvzeti, &chbMaVady, &chbOpozdena, &chbNeopravnena, &chbNeniOdvolani, &chbChybiDuvody,
                            &chbVyzvaDuvody, &chbVyzvaPodpis, &chbVyzvaPlnaMoc })
    box->OnExit = [this](TComponent*) { SyncExclusion(); };
  host_->Ok.OnClick = [this](TComponent*) { SaveAppealEdit(); };
  host_->Cancel.OnClick = [this](TComponent*) { CancelAppealEdit(); };
  SetVisible({ BGeneruj, bUplneOduvodneni }, false);
}

void AppealPages::BindAppealCodes() {
  // The appeals program offers all officers; the two lists have the same codes.
  const bool whole = Variant().Appeals.WholeRecord;
  CodeListBinding referent{ .Table = whole ? "ZAM" : "ZAM_BEZ_RC",
                            .CodeEdit = &dbeUPREFERENT,
                            .NameEdit = &ETUPReferent,
                            .Picker = &BTUPReferent };
  // Only the list of the whole-record program is narrowed to the school, and only at a university;
  // otherwise the binding has no condition.
  if (whole && AtUniversity()) referent.Condition = Where("FAKULTA = :SCHOOL", { { "SCHOOL", InstallationCode } });
  BindCodeList(referent);
  BindCodeListEdit({ .Table = "ZEM", .CodeEdit = &eUPSTAT, .NameEdit = &ETUPSTAT, .Picker = &BTUPSTAT });
  BindCodeListEdit({ .Table = "ZEM", .CodeEdit = &edStat, .NameEdit = &edStatText, .Picker = &BTUPSTATPM });
}

void AppealPages::ShowAppeal(const QString& application) {
  // Reading again would throw away what has been typed. EndEdit therefore has to leave the edit
  // mode before it calls this.
  if (editing_) return;
  application_ = application;
  QPrezkumy.Close();
  // Without the numbers of the person's other appeals, which take long to count.
  QPrezkumy.SetSql(R"(
    select UPID, UPUIDENT, UPSKR, UIDENT, UWEBID, UOIDENT, JMENO, UPRIJMENI, UJMENO, UPOHL, UMAIL, UDS, UFAK, UDRUH, UCJ,
           UCJROZHDEK, UDROZH, UVPR, UVPRDOPLNOVACI, USPIS, DORUCENO_ROZHOD, DATUMDORUC_ROZHOD
      from PREZKUMY
     where UPUIDENT = :ID and UIDENT = :ID and UPSKR = USKR)",
                   { { "ID", application } });
  ExecQuery(QPrezkumy, { .Caption = "Zpracování odvolání" });
  try {
    // A failure is told to the user and not passed on. The steps below run all the same, so the
    // tabs do not keep rights, addresses or reasons of the application shown before.
    OpenValidAppeal(QUPrezkum, application);
  } catch (const Error& error) {
    ShowMsg("Záznam k č. " + application + " nelze otevřít: " + error.Text);
  }
  ApplyRights();
  ShowFileAndAddresses();
  LoadAppealReasons();
  UpdatePdfButtons();
}

// ---- what is shown

// The street stands there with its number.
static QString AddressLine(Dataset& applicant, const QString& suffix) {
  // The suffix chooses the set of columns: "" reads UULICE and UPSC, "P2" reads UULICEP2 and
  // UPSCP2.
  const auto part = [&](const char* column) { return applicant[column + suffix].Text().trimmed(); };
  return JoinFilled({ part("UULICE"), part("UBYT"),
                      JoinFilled({ FormatPostalCode(part("UPSC"), part("USTAT")), part("UMESTO") }, "  "),
                      GetForeignCountryNameEn(part("USTAT")) });
}

void AppealPages::ShowFileAndAddresses() {
  // Emptied before the query, so that an error in it cannot leave the file state or the hand-over
  // flag of the former application, by which MayEditAppeal decides.
  fileState_.clear();
  handedOver_ = false;
  for (TControl* ofFormer : std::initializer_list<TControl*>{ &lblUkazStavSpisu, &LAdresy, &LDoruceniRozh })
    ofFormer->SetText({});
  // Read by the application's number and not through the appeal, so the file state and the
  // hand-over flag are known even when there is no appeal yet.
  QueryRows applicant = Rows("select * from UCHA_ODVOLANI where UIDENT = :ID", { { "ID", application_ } });
  fileState_ = applicant["USPIS"].Text();
  handedOver_ = applicant["UPREZKUMPREDAN"].AsFlag();
  lblUkazStavSpisu.SetText(GetFileStateText(fileState_));
  QString text = "Trvalá adresa: " + AddressLine(applicant, "");
  // The data box goes in front of the permanent address and the contact address behind it, the
  // latter only when UULICEP2 is filled. An empty UDS gives "Datová schránka: nezadaná   Trvalá
  // adresa: ...".
  if (Variant().Appeals.WholeRecord) {
    const QString box = applicant["UDS"].Text();
    text = "Datová schránka: " + (box.isEmpty() ? "nezadaná" : box) + "   " + text;
    if (!applicant["UULICEP2"].IsNull()) text += "   Kontaktní adresa: " + AddressLine(applicant, "P2");
  }
  LAdresy.SetText(text);
  if (QPrezkumy.Active()) {
    LDoruceniRozh.SetText(QString("Rozhodnutí: %1 %2")
                              .arg(QPrezkumy["DORUCENO_ROZHOD"].AsFlag() ? "Doručeno" : "Nedoručeno",
                                   QPrezkumy["DATUMDORUC_ROZHOD"].Text()));
  }
  // Reasons can be changed from level 2 up, and only while the file is not elsewhere.
  AllowReasons(!IsApplicantFileElsewhere(fileState_) && CurrentRights.akUchPrezk > 1);
}

// Kinds "1" and "2" mean that somebody represents the applicant; any other, or no appeal at all,
// greys the representative's fields. Kind "2" also changes the caption of the number from a date
// of birth to the advocate's registration.
void AppealPages::ShowRepresentative() {
  const QString kind = HasAppeal() ? QUPrezkum["UPMTYPOSOBY"].Text() : QString();
  const bool represented = IsOneOf(kind, "12");
  LDatCis.SetText(kind == "2" ? "Evid.č.advokáta" : "Datum narození");
  SetEnabled({ LZastupce, edZastupce, LDatCis, edDatCis, LAdresaZast, edAdresa, LMestoZast, edMesto, LPSCZast, edPSC,
               LStatZast, edStat, edStatText },
             represented);
  // The button needs an edit besides, and the Tag of -1 by which ApplyRights marks fields that the
  // role may enter.
  BTUPSTATPM.SetEnabled(represented && editing_ && edStat.Tag == -1);
  if (!Variant().Appeals.WholeRecord) return;
  chbTrvalaAdresa.SetEnabled(!represented);
  // The representative's data box and the applicant's e-mail and data box take turns, so one of
  // the two groups is visible at a time.
  SetVisible({ LVarovaniDS, LIDDS, dbedtIDDS }, represented);
  SetVisible({ LEmail, dbedtEmail, LDatovaSchranka, dbedtDS }, !represented);
}

void AppealPages::FollowField(Field* changed) {
  if (!QUPrezkum.Active()) return;
  // Choosing a representative resets UPTRVADR, as ShowRepresentative disables chbTrvalaAdresa. Set
  // may report a change in turn; that call names UPTRVADR, matches none of the tests below and
  // ends without doing anything.
  if (changed && changed->Name == "UPMTYPOSOBY" && editing_ && Variant().Appeals.WholeRecord &&
      IsOneOf(changed->Text(), "12"))
    QUPrezkum["UPTRVADR"].Set("N");
  if (!changed || changed->Name == "UPMTYPOSOBY") ShowRepresentative();
  if (!changed || changed->Name == "UPVYRAZEN") stVyrazeno.SetVisible(HasAppeal() && QUPrezkum["UPVYRAZEN"].AsFlag());
  // Who saved the row and when changes only with the row as a whole, not with a single field.
  if (changed) return;
  const QString by = HasAppeal() ? QUPrezkum["UPKDO"].Text() : QString();
  LKdoKdy.SetText(by.isEmpty() ? by : "Uložil(a) " + by + " " + QUPrezkum["UPDT"].Text());
}

// ---- rights

// By the level of the right to appeals: 1 temporary workers, 2 referents, 3 those who also publish and return appeals.
static bool MayEnter(const QString& column, int level) {
  const bool whole = Variant().Appeals.WholeRecord;
  // The columns with a rule of their own come first, since the general rule below would decide
  // them differently: level 3, for one, may enter nearly everything but not UPZKONTROLOVANO2.
  if (column == "UPZKONTROLOVANO2") return level == 1;
  if (column == "UPVRACENONAFAK") return level == 3;
  if (column == "UPZVEREJNIT") return level >= (whole ? 2 : 3);
  if (column == "UPCISLOARCHU") return whole ? level == 3 : level >= 1;
  // Levels 2 and 3 may enter all other columns, level 0 none, and level 1 goes on to the lists.
  // The names are compared with regard to case, so a control's DataField has to be in capitals.
  if (level != 1) return level > 1;
  static const QStringList both{ "UPDPRIJETIVESK", "UPPOCETLISTU", "UPPOCETPRILOH", "UPULICE",
                                 "UPBYT",          "UPPSC",        "UPMESTO",       "UPSTAT",
                                 "UPTRVADR",       "UPMTYPOSOBY",  "UPMJMENOZAST",  "UPMULICE",
                                 "UPMMESTO",       "UPMSTAT",      "UPMPSC",        "UPMDATNAREVIDC" };
  // What level 1 gets on top depends on the program: UPPOZNAMKA is open to it with the whole
  // record and closed otherwise, UPDDORUCENI the other way round.
  static const QStringList wholeRecord{ "UPMDS", "UPPOZNAMKA" }, applicants{ "UPDVYPRAVENI", "UPDDORUCENI" };
  return both.contains(column) || (whole ? wholeRecord : applicants).contains(column);
}

// ApplyRights keeps these read-only at every level, whatever MayEnter says.
static bool IsComputed(const QString& column) {
  return QStringList{ "UPID", "UPCJ", "UPPID", "UIOTISK" }.contains(column);
}

void AppealPages::ApplyRights() {
  const int level = CurrentRights.akUchPrezk;
  // One check box serves two columns. It is switched before the loop, which judges a control by
  // its DataField: level 1 may enter UPZKONTROLOVANO2 but not UPZKONTROLOVANO.
  if (Variant().Appeals.WholeRecord) {
    dbchkZkontrolovano.DataField = level == 1 ? "UPZKONTROLOVANO2" : "UPZKONTROLOVANO";
    dbchkZkontrolovano.SetText(level == 1 ? "Zkontrolováno brigádnikem" : "Zkontrolováno referentem");
    dbchkZkontrolovano.RowsChanged();
  }
  for (TComponent* component : TSzakladni.Owner->Components) {
    const auto* bound = dynamic_cast<BoundControl*>(component);
    if (!bound || bound->Source() != &DSUPrezkum || component == &Editor) continue;
    const bool enters = !IsComputed(bound->DataField) && MayEnter(bound->DataField, level);
    // SetMode reads this flag later to decide whether a date is offered in a calendar or stays
    // text.
    if (Field* field = bound->BoundField()) field->ReadOnly = !enters;
    // In edits and memos the right is also kept as a Tag, -1 for open and 0 for closed. Those with
    // 99999 keep their mark.
    const bool typed = dynamic_cast<TDBEdit*>(component) || dynamic_cast<TDBMemo*>(component);
    if (typed && component->Tag != 99999) component->Tag = enters ? -1 : 0;
  }
  // A picker follows its code field, so this has to stand behind the loop that has just set the
  // Tag of that field.
  for (const auto& [picker, code] : { std::pair{ &BTUPReferent, &dbeUPREFERENT }, { &BTUPSTAT, &eUPSTAT } }) {
    picker->Tag = code->Tag;
    picker->SetEnabled(editing_ && code->Tag == -1);
  }
  AllowJustification(level > 1);
}

bool AppealPages::MayEditAppeal() {
  if (editing_ || application_.isEmpty() || CurrentRights.akUchPrezk == 0) return false;
  // The window's own condition counts only if it has given one.
  if (IsApplicantFileElsewhere(fileState_) || (host_->MayEdit && !host_->MayEdit())) return false;
  // Without an appeal that a colleague has just cancelled, the list may still show the application.
  if (!HasAppeal()) return handedOver_;
  return !QUPrezkum["UPVRACENONAFAK"].AsFlag() && !QUPrezkum["UPVRACENONAFAKST"].AsFlag();
}

// ---- the two modes

void AppealPages::SetMode(bool editing) {
  // Set first, because the pickers' OnChange and ShowRepresentative below already ask for it.
  editing_ = editing;
  QUPrezkum.Pinned = editing;
  SetFormEditMode(*TSzakladni.Owner, editing);
  for (AppealDate* date : Dates()) {
    if (!date->Label.Visible()) continue;  // of the other program
    // A date that the role may not enter stays a text during the edit, too. Otherwise the picker
    // takes its place and starts from the stored day.
    const bool entered = editing && !QUPrezkum[date->Column].ReadOnly;
    if (entered) date->Picker.SetDate(QUPrezkum[date->Column].AsDay());
    date->Picker.SetVisible(entered);
    date->Shown.SetVisible(!entered);
  }
  std::vector<CheckedItem> required;
  if (editing && Variant().Appeals.WholeRecord) {
    for (AppealDate* date : { &AtFaculty, &AtRectorate }) required.push_back({ date->Picker });
  }
  // Once the date of the result is filled, a referent is required. This is judged by the value at
  // the moment when the mode changes.
  if (editing && !QUPrezkum["UPDVYSLEDEK"].IsNull()) required.push_back({ dbeUPREFERENT });
  MarkRequired(*TSzakladni.Owner, required);
  SetVisible({ BGeneruj, bUplneOduvodneni }, editing);
  pnlTlacitkaExportu.SetVisible(!editing);
  ShowRepresentative();
  // Told last, when the fields, dates and buttons of the tabs have already followed.
  if (host_->ModeChanged) host_->ModeChanged(editing);
}

void AppealPages::EditAppeal() {
  if (editing_ || application_.isEmpty()) return;
  ReturnUser(*TSzakladni.Owner);
  ShowAppeal(application_);  // what others have saved meanwhile is not to be taken for a change of this edit
  // Decided on the row and file state just read, not on those that were on the screen when the
  // user clicked.
  if (!MayEditAppeal())
    throw Error("Odvolání nelze opravit: spis je uzavřen nebo předán, nebo bylo odvolání vráceno na fakultu.");
  if (!HasAppeal()) {
    // The new record is not yet in the query, so it has to be read before Edit can open it.
    CreateAppealRecord(application_.toInt());
    ShowAppeal(application_);
  }
  ForgetUsedReasons();
  QUPrezkum.Edit();
  NameFieldsByLabels(*TSzakladni.Owner, QUPrezkum);
  QUPrezkum["UPNEPLATNY"].Label = "Stornováno";  // these two have no control here
  QUPrezkum["UPVYRAZEN"].Label = "Vyřazeno";
  // The measure by which CancelAppealEdit recognises typed changes. It is taken before SetMode, as
  // from then on the pickers can write into the row.
  untouched_ = SaveFieldValues(QUPrezkum).Values;
  SetMode(true);
  // The edit begins on the tab the user is looking at: at the date of the result on the decisions,
  // otherwise at the receipt by the rectorate. A field to which the user has pointed goes before
  // that, and a first control that cannot take the focus, such as a hidden picker, is left alone.
  const bool decides = TSioduvod.PageControl() && TSioduvod.PageControl()->ActivePage() == &TSioduvod;
  TControl& first = decides ? static_cast<TControl&>(dbeUPDVYSLEDEK) : AtRectorate.Picker;
  if (!GoToPointedField(decides ? TSioduvod : TSzakladni) && first.CanFocus()) first.SetFocus();
}

void AppealPages::EndEdit() {
  // The order matters: the row is released first, and ShowAppeal returns at once for as long as
  // editing_ is true.
  QUPrezkum.Cancel();
  SetMode(false);
  ShowAppeal(application_);
}

bool AppealPages::CancelAppealEdit() {
  // True means that no edit is in the way any more, so the window may close. Without typed changes
  // the edit ends unasked; false leaves it open just as it was.
  if (!editing_) return true;
  if (HasTypedChanges(QUPrezkum, untouched_) &&
      !AskYesNo("Změny odvolání nebyly uloženy. Opravdu je chcete zahodit", true))
    return false;
  ForgetUsedReasons();
  EndEdit();
  return true;
}
