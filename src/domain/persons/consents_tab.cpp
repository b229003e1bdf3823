/*
 * Builds and runs the consent tab: a grid of one person's consents with a panel for entering,
 * changing and deleting them. The statement and its date sit in controls that are not bound to the
 * query, so ShowConsent copies them from the row and TakeStatement writes them back on saving.
 * EditConsent remembers the state before the edit, SaveConsent lets CheckConsent decide before it
 * posts, and AktualizujQSouhlas then reloads the list. Whether studies are offered, and which
 * right, parameter and wording apply, depends on the running program.
 */
#include "domain/persons/consents_tab.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/filters/filtered_list.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_window.h"
#include "domain/rules/consents.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/safe_save.h"
#include "shell/session_state.h"

static constexpr Color kOfListedStudy{ 0xDFFFDF }, kExpired{ 0xE3E3E3 };
static const QString kToTheMinute = "dd.MM.yyyy HH:mm";

// A new consent counts as coming from -1, so one saved without a statement sends nothing, while a
// change from 1 to 0 does. An edit that leaves the state alone sends nothing, even if the date or
// texts change.
bool BudeMailSouhlas(bool isNew, int stateBefore, int stateNow) {
  const TParamsF& params = GetFacultyParams();
  return (WorksOnApplications() ? params.pmUchZmenaSouhlMail : params.pmStudZmenaSouhlMail) &&
         stateNow != (isNew ? -1 : stateBefore);
}

static bool OffersStudies() { return Variant().Persons.ConsentsOfStudies; }
static QString Person() { return FStudos->Now("OIDENT"); }

Item ConsentsTab::ConsentsPage() {
  editTypS.DataField = "TYP";
  // Typing in a bound control must not start an edit by itself: EditConsent has to note the old
  // state and date first.
  dsSouhlas.AutoEdit = false;
  for (BoundControl* control : std::initializer_list<BoundControl*>{ &editTypS, &MemoPopis, &MemoAPopis })
    control->SetDataSource(&dsSouhlas);
  for (TMemo* memo : { &MemoPopis, &MemoAPopis }) memo->SetHeight(64);
  // The order of the items carries meaning: index minus 1 is the state, so 0, 1 and 2 stand for
  // -1, 0 and 1.
  rgStavSouhl.SetItems({ "Nevyjádřil se", "Nesouhlasí", "Souhlasí" });
  rgStavSouhl.SetColumns(3);
  eDatumSouhl.SetMaxLength(19);
  shAktStudium.SetGround(kOfListedStudy);
  shAktStudium.SetHint("akt. studium");
  shExpirovany.SetGround(kExpired);
  shExpirovany.SetHint("expirovany");
  const Items entry = {
    Lines({ { LTypS("Typ souhlasu"), Coded(editTypS, eTypS, bTypS) } }),
            In(pStavSouhl,
               { Row({ rgStavSouhl(" Vyjádření k souhlasu "), LDatumS("Vyjádření platné od"), eDatumSouhl,
                       bTedSouhl("TEĎ"), Spring }) }),
                                 Row({ Col({ Label("Doplňující text k souhlasu"), MemoPopis }),
                                       Col({ Label("Doplňující text k souhlasu (anglicky)"), MemoAPopis }) }),
            };
  return In(tsSouhlas("Souhlasy"),
            { Fill(gSouhlas), Legend({ shAktStudium, shExpirovany }), In(pSouhlas, entry),
              In(pDoleSouhl,
                 { Row({ bSmazatSouhl("Smazat"), Spring, bOprSouhl("Oprava"), bNovySouhl("Nový souhlas") }) }),
              In(pOKCancelSouhl, { Row({ Spring, bSouhlOK("&OK"), bSouhlCancel("&Návrat") }) }) });
}

void ConsentsTab::SetUpConsentGrid() {
  gSouhlas.AddColumn("TYP", "kod souhlasu", 0);
  gSouhlas.AddColumn("TYPNAZEV", "Typ souhlasu", 240);
  gSouhlas.AddColumn("CSTAVTEXT", "Stav", 96);
  gSouhlas.AddColumn("DUDELENI", "Souhlasil", 130);
  gSouhlas.AddColumn("DODVOLANI", "Odvolal", 130);
  gSouhlas.AddColumn("COIDSID", "Platný pro", 100, Align::Center);
  gSouhlas.AddColumn("CFAKZKRSOUHLAS", "Fak. studia", 150);
  gSouhlas.SetFieldLabel("Souhlasy");
  gSouhlas.SetDataSource(&dsSouhlas);
  gSouhlas.OnCellStyle = [this](Field& field, CellStyle& style) {
    const bool expired = qSouhlas["EXPIRACE"].AsInt() == 1;
    const bool listed =
        OffersStudies() && !qSouhlas["SIDENT"].IsNull() && qSouhlas["SIDENT"].Text() == ListedValue("IDENT");
    if (expired) style.Ground = kExpired;
    // On an expired row of the listed study only the COIDSID cell turns green and the rest stays
    // grey, so both facts remain visible.
    if (listed && (!expired || field.Name == "COIDSID")) style.Ground = kOfListedStudy;
  };
  qSouhlas.CalcFields = [this] { CalculateConsentTexts(qSouhlas); };
}

void CalculateConsentTexts(Dataset& consent) {
  const QString faculty = consent["FAKSTUDIA"].Text();
  consent["CSTAVTEXT"].Set(consent["STAV"].IsNull() ? QString() : ConsentStateText(consent["STAV"].AsInt()));
  consent["CFAK"].Set(faculty);
  consent["CFAKZKRSOUHLAS"].Set(GetCodeName("FAK", faculty));
  const bool ofFaculty = consent["VAZBA"].Text() == "F";
  consent["COIDSID"].Set(ofFaculty ? "F (" + GetCodeName("FAK", consent["FAKULTA"].Text()) + ")"
                                   : consent["OIDSID"].Text());
}

void ConsentsTab::ConnectConsents() {
  SetUpConsentGrid();
  eTypS.SetReadOnly(true);
  eTypS.SetTabStop(false);
  shAktStudium.SetVisible(OffersStudies());
  LDatumS.SetHint("Pokud není vyplněn čas, program doplní \"00:00:00\"");
  bTedSouhl.SetHint("Do položky \"Vyjádření platné od\" doplní\r\naktuální datum a čas");
  bTypS.SetHint("Výběr z číselníku");
  bTypS.SetTabStop(true);
  bSouhlOK.SetDefault(true);
  dsSouhlas.OnDataChange = [this](Field*) {
    // During an edit the radio group and the date hold what the user entered; reloading them from
    // the row would overwrite it.
    if (!qSouhlas.Editing()) ShowConsent();
  };
  editTypS.OnChange = [this](TComponent*) { eTypS.SetText(GetCodeName("SOUHLAS", editTypS.Text())); };
  bTypS.OnClick = [this](TComponent*) {
    // Without studies a type bound to a study could not be saved, since FillConsent leaves SIDENT
    // empty and CheckConsent refuses that.
    const Where offered = OffersStudies() ? Where() : Where("VAZBA in ('O', 'F')");
    PickCodeIntoControls({ .Table = "SOUHLAS", .Condition = offered, .Required = true }, { &editTypS, &eTypS });
  };
  bTedSouhl.OnClick = [this](TComponent*) { eDatumSouhl.SetText(GetServerDateTime().toString(kToTheMinute)); };
  rgStavSouhl.OnClick = [this](TComponent*) {
    if (qSouhlas.Editing() && rgStavSouhl.ItemIndex() > 0 && eDatumSouhl.Text().isEmpty()) bTedSouhl.Click();
    ShowStatement();
  };
  eDatumSouhl.OnKeyPress = [](TComponent*, QChar& typed) {
    if (typed >= ' ' && !QString("0123456789 .:S").contains(typed)) typed = QChar();
  };
  bNovySouhl.OnClick = [this](TComponent*) { EditConsent(true); };
  bOprSouhl.OnClick = [this](TComponent*) { EditConsent(false); };
  bSmazatSouhl.OnClick = [this](TComponent*) { DeleteConsent(); };
  bSouhlOK.OnClick = [this](TComponent*) { SaveConsent(); };
  bSouhlCancel.OnClick = [this](TComponent*) {
    if (!FStudos->MayDiscardTyping()) return;
    qSouhlas.Cancel();
    FStudos->ModalResult = mrCancel;
    // Cancel restores only the row; the unbound statement and date have to be reloaded separately.
    ShowConsent();
  };
}

// ---- showing

void ConsentsTab::OpenConsents() {
  const Dataset::Hold hold(qSouhlas);
  qSouhlas.Close();
  if (FStudos->HasPerson()) OpenConsentsOverview(qSouhlas, Person().toInt());
}

QString ConsentsTab::Binding() {
  // The type comes from the edit, so the binding follows a code just picked in a row that is not
  // saved yet.
  const QString type = editTypS.Text().trimmed();
  return type.isEmpty() ? QString() : GetCodeListColumn("SOUHLAS", type, "VAZBA");
}

void ConsentsTab::ShowConsent() {
  const bool any = qSouhlas.Active() && !qSouhlas.Empty();
  const int state = any ? qSouhlas["STAV"].AsInt() : -1;
  rgStavSouhl.SetItemIndex(any ? state + 1 : -1);
  eDatumSouhl.SetText(state < 0 ? QString()
                                : qSouhlas[state ? "DUDELENI" : "DODVOLANI"].AsDate().toString(kToTheMinute));
  NastavTlacitkaSouhlas();
}

void ConsentsTab::ShowStatement() {
  // An expired consent opens for its texts only: the statement and the date stay locked. Otherwise
  // the date can be entered once a refusal or a consent is chosen, and until then it is struck
  // out.
  const bool open = qSouhlas.Editing() && qSouhlas["EXPIRACE"].AsInt() != 1,
             dated = open && rgStavSouhl.ItemIndex() > 0;
  rgStavSouhl.SetEnabled(open);
  bTedSouhl.SetEnabled(dated);
  eDatumSouhl.SetReadOnly(!dated);
  eDatumSouhl.SetGround(dated ? clYellow : clWindow);
  TextFont font = eDatumSouhl.Font();
  font.StrikeOut = open && !dated;
  eDatumSouhl.SetFont(font);
}

void ConsentsTab::NastavTlacitkaSouhlas() {
  const bool editing = qSouhlas.Editing(), inserting = qSouhlas.State() == DatasetState::Insert;
  const bool row = !editing && qSouhlas.Active() && !qSouhlas.Empty();
  const QString binding = row ? qSouhlas["VAZBA"].Text() : QString();
  // The user may change a consent of the person, one of the current faculty and, where studies are
  // offered, one whose study is at that faculty. During an edit or without a row this is false,
  // which switches off both changing and deleting.
  const bool own = binding == "O" || (binding == "F" && qSouhlas["FAKULTA"].Text() == CurrentFaculty) ||
                   (row && OffersStudies() && qSouhlas["FAKSTUDIA"].Text() == CurrentFaculty);
  bNovySouhl.SetEnabled(qSouhlas.Active() && IsFacultyView);
  bOprSouhl.SetEnabled(own);
  bSmazatSouhl.SetEnabled(own && qSouhlas["STAV"].AsInt() == -1);
  pDoleSouhl.SetVisible(!editing && CurrentRights.MayWrite(WorksOnApplications() ? tbNUCHA : tbSTUD));
  pOKCancelSouhl.SetVisible(editing);
  // The type can be chosen only while inserting, because only then are SIDENT and FAKULTA filled
  // to suit it.
  bTypS.SetVisible(inserting);
  editTypS.SetReadOnly(!inserting);
  editTypS.SetGround(inserting ? clYellow : clWindow);
  for (TMemo* memo : { &MemoPopis, &MemoAPopis }) memo->SetGround(editing ? clYellow : clWindow);
  gSouhlas.SetEnabled(!editing);
  ShowStatement();
}

// ---- editing

void ConsentsTab::EditConsent(bool isNew) {
  isNew ? qSouhlas.Insert() : qSouhlas.Edit();
  // OnDataChange does not refresh during an edit, so the statement of the row shown before has to
  // be cleared by hand.
  if (isNew) {
    rgStavSouhl.SetItemIndex(0);
    eDatumSouhl.SetText({});
  }
  // Taken after the reset, so a new consent starts from -1 and an empty date. TakeStatement
  // compares against both values.
  stateBefore_ = rgStavSouhl.ItemIndex() - 1;
  dateBefore_ = eDatumSouhl.Text();
  NastavTlacitkaSouhlas();
  FStudos->EditDetail(qSouhlas, isNew ? editTypS : static_cast<TControl&>(rgStavSouhl));
}

bool ConsentsTab::IsConsentUnique() {
  const QString binding = Binding(), type = qSouhlas["TYP"].Text();
  // The row's own ID is left out, otherwise an edited consent would be found as its own duplicate.
  // Types S and F narrow the search to the same study or faculty below; a consent of the person is
  // compared with all of its type.
  Where same("s2s.TYP = :TYPE and s2s.ID <> :OWN", { { "TYPE", type }, { "OWN", qSouhlas["ID"].AsInt() } });
  QString scope = "osoby";
  if (binding == "S") {
    AddCondition(same, { "s2s.SIDENT = :STUDY", { { "STUDY", qSouhlas["SIDENT"].Value() } } });
    scope = "studia " + qSouhlas["SIDENT"].Text();
  } else if (binding == "F") {
    AddCondition(same, { "s2s.FAKULTA = :FACULTY", { { "FACULTY", qSouhlas["FAKULTA"].Text() } } });
    scope = "osoby pro fakultu " + GetCodeName("FAK", qSouhlas["FAKULTA"].Text());
  }
  Query others;
  if (!OpenConsentsOverview(others, Person().toInt(), same)) return false;
  if (!others.Locate({ "EXPIRACE" }, { "0" })) return true;
  LeadTo(editTypS);
  ShowFieldMsg(26, LTypS.Text(), type, ".\r\nTento souhlas je u " + scope + " již evidovaný.");
  return false;
}

// The other date stays, so that the later of the two gives the state.
bool ConsentsTab::TakeStatement() {
  const int state = rgStavSouhl.ItemIndex() - 1;
  if (state < 0) {
    // With no statement before or now, both dates stay as they are. Going back to no statement
    // clears both, because a remaining one would still count as a statement.
    if (stateBefore_ < 0) return true;
    for (const char* column : { "DUDELENI", "DODVOLANI" }) qSouhlas[column].Clear();
    return true;
  }
  const CheckedItem item{ eDatumSouhl, "\"Vyjádření platné od\"", true };
  if (!CheckDateEdit(item, { .Parts = DateParts::DateTime, .After = Future::Refused })) return false;
  const QDateTime since = EnteredDate(eDatumSouhl);
  eDatumSouhl.SetText(since.toString("dd.MM.yyyy HH:mm:ss"));
  // The field shows minutes only, so a stored 10:15:42 comes back as 10:15:00. Returning here
  // keeps the stored seconds and spares an untouched date the comparison below, which it would
  // fail against another date of 10:15:20.
  if (state == stateBefore_ && since.toString(kToTheMinute) == dateBefore_) return true;
  const Field& other = qSouhlas[state ? "DODVOLANI" : "DUDELENI"];
  // The new date must be strictly later than the opposite one: after a withdrawal at 8:00 a
  // consent from 8:00 is refused and one from 8:01 passes. With equal dates neither would be the
  // later, and DeleteConsent treats them as no statement.
  if (!other.IsNull() && since <= other.AsDate()) {
    const QString fault =
        "%1 zadejte větší než původní \"%2\" (%3)\r\n\r\n- lze použít tlačítko \"TEĎ\"\r\n- při doplnění pouze data, program doplní čas \"00:00:00\"";
    return Refuse(item, fault.arg(item.Label, state ? "Datum odvolání" : "Datum souhlasu", other.Text()));
  }
  qSouhlas[state ? "DUDELENI" : "DODVOLANI"].Set(since);
  return true;
}

// Runs at each attempt to save a new consent, so a type changed after a refusal gets the right
// owner. Type S takes the person's listed record and type F the current faculty; the field that
// does not apply is emptied again.
void ConsentsTab::FillConsent() {
  const QString binding = Binding();
  qSouhlas["ID"].Set(0);
  qSouhlas["OIDENT"].Set(Person());
  qSouhlas["SIDENT"].Set(binding == "S" && OffersStudies() ? ListedRecordOf(Person()) : QString());
  qSouhlas["FAKULTA"].Set(binding == "F" ? CurrentFaculty : QString());
  qSouhlas["ZOBRUCITELI"].Set(GetCodeListColumn("SOUHLAS", qSouhlas["TYP"].Text(), "ZOBRUCITELI"));
}

// The order matters: the type must be valid before its binding can fill the row, and SIDENT and
// FAKULTA must be filled before IsConsentUnique reads them. The question about the e-mail comes
// last, so it is asked only when the rest has passed; answering No stops the save.
bool ConsentsTab::CheckConsent() {
  const bool isNew = qSouhlas.State() == DatasetState::Insert;
  if (!CheckCode({ editTypS, LTypS.Text(), true }, { "SOUHLAS" })) return false;
  if (isNew) FillConsent();
  if (Binding() == "S" && qSouhlas["SIDENT"].IsNull()) {
    return Refuse({ editTypS },
                  "Tento souhlas se váže ke studiu. Vyberte nejprve studium této osoby v programu Student.");
  }
  if (!IsConsentUnique()) return false;
  if (rgStavSouhl.ItemIndex() < 0) return Refuse({ rgStavSouhl }, "Nastavte \"Vyjádření k souhlasu\"");
  // The dates of an attempt that was refused do not count.
  for (const char* column : { "DUDELENI", "DODVOLANI" }) qSouhlas[column].Set(qSouhlas[column].OldValue());
  if (!TakeStatement()) return false;
  mails_ = BudeMailSouhlas(isNew, stateBefore_, rgStavSouhl.ItemIndex() - 1);
  const QString question = "Po uložení se %1 odešle e-mail o %2 souhlasu.\r\n\r\nMám pokračovat";
  return !mails_ ||
         AskYesNo(question.arg(WorksOnApplications() ? "uchazeči" : "studentovi", isNew ? "založení nového" : "změně"));
}

void ConsentsTab::SaveConsent() {
  const int count = qSouhlas.Count() - (qSouhlas.State() == DatasetState::Insert);
  // Copied now, because once Post has ended the edit, ShowConsent may reload the radio group that
  // gives the state.
  const int state = rgStavSouhl.ItemIndex() - 1, before = stateBefore_;
  const auto store = [this](QStringList&) {
    qSouhlas["DT"].Set(Clock());
    qSouhlas["KDO"].Set(CurrentUserId.toInt());
    qSouhlas.Post();
  };
  const auto afterwards = [&] {
    const QString id = qSouhlas["ID"].Text(), type = qSouhlas["TYP"].Text();
    FStudos->ModalResult = mrOk;
    if (mails_) {
      SendConsentChangeMail({ .Record = ListedRecordOf(Person()).toInt(),
                              .Person = Person().toInt(),
                              .Type = type,
                              .Before = before,
                              .Now = state });
    }
    AktualizujQSouhlas(id, count);
  };
  SaveRecord(qSouhlas, { .Check = [this] { return CheckConsent(); }, .Store = store, .Afterwards = afterwards });
}

// The person may have stated something on the web since the row was read.
void ConsentsTab::DeleteConsent() {
  if (!AskYesNo("Zrušit vybraný záznam", true)) return;
  KeptPlace place(qSouhlas, "ID");
  const char statement[] = R"(
    delete from SOUHLAS2STUD
     where ID = :ID and (DUDELENI is null and DODVOLANI is null or DUDELENI = DODVOLANI))";
  Change(statement, { { "ID", qSouhlas["ID"].Value() } }, "Chyba při rušení záznamu");
  // The count is taken before the reload inside the call, so it still includes the deleted row.
  AktualizujQSouhlas({}, qSouhlas.Count());
  place.Return();
}

void ConsentsTab::AktualizujQSouhlas(const QString& id, int countBefore) {
  OpenConsents();
  if (qSouhlas.Active()) qSouhlas.Locate({ "ID" }, { id });
  ShowConsent();
  // The host is refreshed only when the person gains a first consent or loses the last one: from 0
  // to 1 or from 1 to 0, but not from 2 to 3.
  if ((countBefore == 0) != qSouhlas.Empty()) RefreshHostData();
}
