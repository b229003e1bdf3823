#include "domain/staff/teacher_window.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/persons/accounts_and_used_values.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/staff/login_names.h"
#include "domain/staff/web_access_dialog.h"
#include "domain/staff/web_logins.h"
#include "domain/validation/value_checks.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"
#include "shell/rights.h"

static QString ShortName(Dataset& person) {
  return person["OPRIJMENI"].Text() + ',' + person["OJMENO"].Text().left(1) + '.';
}

TUcitEdit::TUcitEdit(const TeacherOpening& opening) : TVanteroForm("UcitEdit", "Učitel - školitel"), Opening(opening) {
  LayOut();
  OpenPerson();
  OpenTeacher();
  BindControls();
  SetUpControls();
  ConnectPerson();
  ShowFlags();
  ApplyFacultySettings();
  dsUcit.OnDataChange = [this](Field* field) {
    if (!field && !SingleRecord) ShowFlags();
    if (field ? field->Name == "UFAKULTA" : !SingleRecord) ApplyFacultySettings();
  };
  chbAktivni.OnClick = [this](TComponent*) { ActiveClicked(); };
  chbNeuci.OnClick = [this](TComponent*) {
    if (silent_ || Opening.New || !chbNeuci.Checked()) return;
    chbNeuci.SetChecked(AskYesNo(
        "Učiteli budou odebrány všechny UČITELSKÉ role\r\npro přístup do www aplikací.\r\nOpravdu ho chcete označit jako ne-učitele",
        true));
  };
  bWWW.OnClick = [this](TComponent*) { OpenWebAccess(); };
  bOK.OnClick = [this](TComponent*) {
    if (Editable && LeaveFieldFor(bOK) && SaveTeacher(*this)) ModalResult = mrOk;
  };
}

TUcitEdit::~TUcitEdit() {
  dsUcit.OnDataChange = nullptr;
  for (TOraQuery* rows : { &QOsoba, &QUcit }) {
    if (rows->Editing()) rows->Cancel();
  }
}

QString TUcitEdit::Faculty() { return QUcit["UFAKULTA"].IsNull() ? Opening.Teacher.Faculty : QUcit["UFAKULTA"].Text(); }

TDBEdit& TUcitEdit::CodeEdit() { return IsFeatureOn(Feature::TeachersArePersons) ? EditKodOld : EditKod; }

void TUcitEdit::LayOut() {
  const Item flags = Row(
      { In(pKdoCheck, { Row({ chbExterni("Externí"), chbAktivni("Aktivní"), chbNeuci("Není učitel") }) }),
                            In(pKdoText, { Row({ lExterni("Externí"), lAktivni("Aktivní"), lNeuci }) }),
                                           chbAplUziv("Aplikační uživatel"), chbZemrel("Osoba zemřela"),
                                           lZemrel("Osoba zemřela"), lDZemrel("Datum úmrtí"), editODZemrel, Spring });
  const Item names = Lines({
      { lKod("Kód"), EditKod, Label("Název"), EditONazev },
      { Label("Příjmení"), EditOPrijmeni, Label("Jméno"), EditOJmeno },
      { Label("Titul před jménem"), EditOTitul, Label("Titul za jménem"), EditOTitulZa },
      { Label("Rodné příjmení"), EditOPrijmeniDriv, Label("ORCID (identifikátor autorů)"), EditOOrcid },
      { Label("Rodné číslo"), editRodC, Label("Datum narození"), editDatNar },
      { Label("Stát - občanství"), Coded(editOObc, EObc, bOobc), Label("Pohlaví"), rgPohl },
  });
  const Item teacher =
      In(pUcit, { Lines({
      { lFakulta("Fakulta"), cbUFakulta, editUFakulta, Row({ lKodOld("ID záznamu"), EditKodOld }) },
      { Label("Ústav"), Coded(EditUstav, EUstav, bUstav) },
      { Label("Mateřský ústav externisty"), Coded(EditUstav2, EUstav2, bUstav2) },
      { Label("Budova"), Coded(EditBudova, EBudova, bBudova) },
      { Label("Pracovní e-mail"), EditUMail, chbUChMail("Chybný e-mail") },
      { Label("Pracovní telefon"), EditUTelefon },
      { Label("Max. počet prací: Vedoucí"), EditUMaxPracVedouci, Row({ Label("Oponent"), EditUMaxPracOponent, Spring }) },
      { Label("Koeficient"), EditUKoefUcit, Row({ lHodinyRok("Roční úvazek (hod.)"), EditUHodinyRok, Spring }) },
      { Label("Poznámka"), EditUPoznamka },
  }), Row({ Label("Školení z bezpečnosti práce řidičů platí do"), Spring, EditUBezDo }),
      Row({ Label("Zdravotní prohlídka platí do"), Spring, EditUZdrDo }),
      Row({ Label("Souhlas se srážkou ze mzdy podepsán dne"), Spring, EditUDSrazMzda }) });
  const Item contacts = Col({ Lines({
      { Label("Ulice"), EditOUlice },
      { Label("Město"), EditOMesto, Row({ Label("PSČ"), EditPSC, bPSC }) },
      { Label("Stát"), Coded(editOStat, EStat, bOStat) },
      { Label("Pracoviště"), EditOPracoviste },
      { Label("Telefon"), EditOTelefon, Row({ Label("Fax"), EditOFax }) },
      { Label("URL"), EditOUrl },
      { Label("E-mail"), EditOMail, chbOChMail("Chybný e-mail") },
      { Label("Login"), EditLogin, chbCasLogin("login synchronizován s CAS") },
      { Label("Osobní číslo (ID osoby)"), editOIdos },
  }),
                                                lDbLogin(
                                                    " Login - databázový  (pro změnu nutno zrušit programem Správce) "),
                                                Row({ Spring, bWWW("Přístup do www aplikací") }), Spring });
  const Item hours = Col({ Label("Konzultační hodiny"), Fill(MemoUKonzultace), Label("Konzultační hodiny anglicky"),
                           Fill(MemoUAKonzultace) });
  Body({ names, flags,
         Fill(In(pcUdaje, { In(tsUdaje1("Údaje 1"), { Row({ Fill(teacher), Fill(gUcit), Fill(contacts) }) }),
                            In(tsUdaje2("Údaje 2"), { Fill(hours) }) })),
         Row({ Label("Změnil"), EditOKdo, EditODt, lKdo, eKdoMail, Fill(In(pLegenda, { Legend({ shSync }) })) }),
         Buttons({}, { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       1080, 660);
  rgPohl.SetItems({ "muž", "žena" });
  rgPohl.Values = { "1", "2" };
  rgPohl.SetColumns(2);
  for (TDBEdit* edit : { &editDatNar, &editODZemrel, &EditUBezDo, &EditUZdrDo, &EditUDSrazMzda, &EditPSC })
    edit->SetWidth(86);
  for (TDBEdit* edit : { &EditUMaxPracVedouci, &EditUMaxPracOponent, &EditUKoefUcit }) edit->SetWidth(56);
  for (TDBEdit* edit : { &EditKod, &EditKodOld, &EditLogin }) edit->SetLetters(Letters::Upper);
  EditODt.SetWidth(140);
  EditODt.SetFieldLabel("Datum změny");
  eKdoMail.SetFieldLabel("E-mail autora změny");
  MemoUKonzultace.SetFieldLabel("Konzultační hodiny");
  MemoUAKonzultace.SetFieldLabel("Konzultační hodiny anglicky");
  bPSC.SetSymbol(Symbol::Pick);
  bPSC.SetHint("Výběr PSČ");
  shSync.SetGround(kStaffMarkColor);
  shSync.SetHint("Položka se pravidelně synchronizuje");
  gUcit.AddColumn("UKOD", IsFeatureOn(Feature::TeachersArePersons) ? "ID záznamu" : "Kód", 70);
  gUcit.AddColumn("UFAKULTA", "Fakulta", 60);
  gUcit.AddColumn("UUSTAV", "Ústav", 110);
  gUcit.AddColumn("UAKTIVNI", "Aktivní", 50);
  gUcit.SetFieldLabel("Záznamy učitele");
}

void TUcitEdit::OpenPerson() {
  const StaffPerson& person = Opening.Person;
  QOsoba.SetSql("select * from OSOBAUZIV where OIDENT = :ID", { { "ID", person.Id } });
  RunQuery(QOsoba);
  if (QOsoba.Empty() && !Opening.New) throw Error("Záznam o učiteli neexistuje (OsobaUziv: " + person.Id + ")");
  if (person.Id.isEmpty()) QOsoba.Insert();
  if (!person.StudentId.isEmpty()) {
    QueryRows student = Rows(R"(
      select OIDOS, OPRIJMENI, OJMENO, OTITUL, OTITULZA, OMAIL, OZEMREL, ODZEMREL, OOBC, ORODC, ODATNAR, OPOHL, OUCET,
             OBANKA, OLOGIN
        from OSOBA where OIDENT = :ID)",
                             { { "ID", person.StudentId } });
    for (Field* field : student.Fields()) QOsoba[field->Name].Set(field->Value());
    QOsoba["ONAZEV"].Set(ShortName(QOsoba));
  }
  Editable = Opening.Teacher.Editable && !QOsoba["OZEMREL"].AsFlag();
  if (Opening.New && !Editable) throw Error("Záznam nelze založit. Zvolená osoba je zesnulá.");
  QOsoba.ReadOnly = !Editable;
  HasDb = HasDbLogin(person.Id);
  LoginAtStart = QOsoba["OLOGIN"].Text();
  PersonNoAtStart = QOsoba["OIDOS"].Text();
  birthNumber_ = QOsoba["ORODC"].Text();
  BirthNoConfirmed = !Opening.New;
  if (!Editable) return;
  if (!QOsoba.Editing()) QOsoba.Edit();
  if (QOsoba["OCHMAIL"].IsNull()) QOsoba["OCHMAIL"].Set("N");
  if (person.Id.isEmpty() && QOsoba["OZEMREL"].IsNull()) QOsoba["OZEMREL"].Set("N");
}

void TUcitEdit::OpenTeacher() {
  const TeacherToEdit& teacher = Opening.Teacher;
  Where where{ "UKOD = :CODE", { { "CODE", teacher.Code } } };
  if (teacher.ByPerson) {
    where = { "UOIDENT = :ID", { { "ID", Opening.Person.Id } } };
    Where own = where;
    if (!WorksForWholeInstallation()) AddCondition(own, { "UFAKULTA = :FAK", { { "FAK", CurrentFaculty } } });
    const int records = Value("select count(*) from UCITNUM where " + own.Sql(), own.Values).toInt();
    SingleRecord = records == 1 || (records == 0 && Opening.New && AtUniversity());
    if (SingleRecord) where = own;
  }
  QUcit.ReadOnly = !Editable || !SingleRecord;
  QUcit.SetSql("select * from UCITNUM where " + where.Sql() + " order by UKOD", where.Values);
  RunQuery(QUcit);
  if (QUcit.Empty() && !Opening.New) throw Error("Záznam o učiteli neexistuje (UcitNum), kód: " + teacher.Code);
  if (QUcit.ReadOnly) return;
  if (QUcit.Empty()) {
    QUcit.Insert();
    QUcit["UOIDENT"].Set(QOsoba["OIDENT"].Value());
    QUcit["UKOD"].Set(Opening.GeneratedCode);
    QUcit["UAKTIVNI"].Set("T");
    QUcit["UFAKULTA"].Set(teacher.Faculty);
    if (teacher.ByPerson) QUcit["UNEUCI"].Set("T");
  } else {
    QUcit.Edit();
  }
  if (QUcit["UCHMAIL"].IsNull()) QUcit["UCHMAIL"].Set("N");
}

void TUcitEdit::BindControls() {
  const std::pair<BoundControl*, const char*> columns[] = {
    { &EditKod, IsFeatureOn(Feature::TeachersArePersons) ? "UOIDENT" : "UKOD" },
    { &EditKodOld, "UKOD" },
    { &editUFakulta, "UFAKULTA" },
    { &EditUstav, "UUSTAV" },
    { &EditUstav2, "UUSTAV2" },
    { &EditBudova, "UBUDOVA" },
    { &chbUChMail, "UCHMAIL" },
    { &editRodC, "ORODC" },
    { &editDatNar, "ODATNAR" },
    { &editOObc, "OOBC" },
    { &editOStat, "OSTAT" },
    { &editODZemrel, "ODZEMREL" },
    { &EditPSC, "OPSC" },
    { &EditLogin, "OLOGIN" },
    { &editOIdos, "OIDOS" },
    { &rgPohl, "OPOHL" },
    { &chbZemrel, "OZEMREL" },
    { &chbAplUziv, "OAPLUZIV" },
    { &chbOChMail, "OCHMAIL" },
  };
  for (const auto& [control, column] : columns) control->DataField = column;
  chbAplUziv.ValueChecked = "T";
  chbAplUziv.ValueUnchecked = "F";
  EditKod.SetDataSource(&dsUcit);
  gUcit.SetDataSource(&dsUcit);
  BindFields(pUcit, dsUcit);
  BindFields(tsUdaje2, dsUcit);
  BindFields(*this, dsOsoba);
  NameFieldsByLabels(*this, QOsoba);
  NameFieldsByLabels(*this, QUcit);
  BindCodeList({ .Table = "FAK", .CodeEdit = &editUFakulta, .Picker = &cbUFakulta, .Required = true });
  BindCodeList({ "USTAV", &EditUstav, &EUstav, &bUstav, &editUFakulta });
  BindCodeList({ "USTAV", &EditUstav2, &EUstav2, &bUstav2, AtUniversity() ? nullptr : &editUFakulta });
  BindCodeList({ "BUDOVA", &EditBudova, &EBudova, &bBudova });
  BindCodeList({ "ZEM", &editOObc, &EObc, &bOobc });
  BindCodeList({ "ZEM", &editOStat, &EStat, &bOStat });
}

void TUcitEdit::SetUpControls() {
  const bool inserting = QUcit.State() == DatasetState::Insert;
  const bool wholeSchool = WorksForWholeInstallation();
  for (TDBEdit* edit :
       { &EditKod, &EditKodOld, &EditOOrcid, &EditUBezDo, &EditUZdrDo, &EditUDSrazMzda, &EditOKdo, &EditODt }) {
    edit->SetReadOnly(true);
  }
  CodeEdit().SetReadOnly(!inserting || !Opening.GeneratedCode.isEmpty() ||
                         Settings().GeneratedTeacherCodeInstallations.Contains(InstallationCode));
  editOIdos.SetReadOnly(AtUniversity() && !(CurrentRights.akDoplnOIDOS && PersonNoAtStart.isEmpty()));
  editUFakulta.SetVisible(false);
  SetVisible({ lKodOld, EditKodOld }, IsFeatureOn(Feature::TeachersArePersons));
  SetVisible({ chbCasLogin, pLegenda }, AtUniversity());
  SetVisible({ lHodinyRok, EditUHodinyRok, chbZemrel, lDZemrel, editODZemrel }, !AtUniversity());
  SetVisible({ lFakulta, cbUFakulta }, IsRestrictedMode || IsMultiFaculty);
  SetVisible({ bOK, bNavrat }, Editable);
  lZemrel.SetVisible(AtUniversity() && QOsoba["OZEMREL"].AsFlag());
  lDbLogin.SetVisible(HasDb);
  bZmiz.SetVisible(!Editable);
  pUcit.SetVisible(SingleRecord);
  tsUdaje2.SetTabVisible(SingleRecord);
  gUcit.SetVisible(!SingleRecord);
  pKdoCheck.SetVisible(Editable && SingleRecord);
  pKdoText.SetVisible(!Editable);
  bWWW.SetVisible(CurrentRights.akULoginy && !Opening.New && ProgramManagesWebAccess() &&
                  MayEditOtherDepartment('L', QUcit["UUSTAV"].Text()));
  SetEnabled({ bWWW, bBudova, bOobc, bOStat, bUstav2, bPSC }, Editable);
  cbUFakulta.SetEnabled(IsMultiFaculty && wholeSchool && inserting);
  chbAplUziv.SetEnabled(AgendaLetter() == 'X' && wholeSchool);
  chbCasLogin.SetEnabled(false);
  chbCasLogin.SetChecked(!QOsoba["OCASLOGIN"].IsNull());
  eKdoMail.SetReadOnly(true);
  eKdoMail.OnDblClick = [this](TComponent*) { OpenMailTo(eKdoMail); };
  ShowWebLoginPerson(QOsoba["OKDO"].Text(), eKdoMail, lKdo);
  FollowBirthNumber();
  OnShow = [this] {
    if (!Editable) return bZmiz.SetFocus();
    (EditKod.ReadOnly() ? EditOPrijmeni : EditKod).SetFocus();
  };
}

void TUcitEdit::ConnectPerson() {
  if (!Editable) return;
  for (TDBEdit* country : { &editOObc, &editOStat }) AcceptOnlyKeys(*country, "0123456789S");
  bPSC.OnClick = [this](TComponent*) { PickCodeIntoControls({ .Table = "PSC" }, { .CodeEdit = &EditPSC }); };
  editRodC.OnExit = [this](TComponent*) { LeaveBirthNumber(); };
  for (TDBEdit* name : { &EditOPrijmeni, &EditOJmeno, &EditOPrijmeniDriv }) {
    name->OnExit = [this, name](TComponent*) {
      if (!QOsoba.Editing() || !name->BoundField()->Changed() || TrimEntry(EditOPrijmeni).isEmpty()) return;
      if (name->Modified() && !TrimEntry(EditOJmeno).isEmpty()) QOsoba["ONAZEV"].Set(ShortName(QOsoba));
    };
  }
  editODZemrel.OnExit = [this](TComponent*) {
    if (!QOsoba.Editing() || QOsoba["ODZEMREL"].IsNull() || QOsoba["OZEMREL"].AsFlag()) return;
    QOsoba["OZEMREL"].Set("A");
    OfferDeactivation();
  };
  chbZemrel.OnEnter = [this](TComponent*) { wasDead_ = chbZemrel.Checked(); };
  chbZemrel.OnExit = [this](TComponent*) {
    if (QOsoba.Editing() && chbZemrel.Checked() && !std::exchange(wasDead_, true)) OfferDeactivation();
  };
}

void TUcitEdit::ShowFlags() {
  silent_ = true;
  chbExterni.SetChecked(QUcit["UEXTERNI"].Text() == "T");
  chbAktivni.SetChecked(QUcit["UAKTIVNI"].Text() == "T");
  chbNeuci.SetChecked(QUcit["UNEUCI"].Text() == "T");
  silent_ = false;
  lExterni.SetVisible(chbExterni.Checked());
  lAktivni.SetVisible(chbAktivni.Checked());
  lNeuci.SetText(chbNeuci.Checked() ? "Není učitel" : "Je učitel");
}

void TUcitEdit::ApplyFacultySettings() {
  const QString number = QOsoba["OIDOS"].Text();
  EditLogin.SetReadOnly(HasDb || (ParBlokaceLoginu && !number.isEmpty()) || QOsoba["OCASLOGIN"].Text() == "T" ||
                        (GetFacultyParams(Faculty()).pmBlokLogin && !IsCasLoginDifferent(Opening.Person.Id, number)));
  const bool locked =
      !Opening.New && SameCode(Settings().DepartmentLockFaculty, Faculty()) && !RoleDepartment.isEmpty();
  EditUstav.SetReadOnly(locked);
  bUstav.SetEnabled(Editable && !locked);
  chbAktivni.SetEnabled(!locked || QUcit["UUSTAV"].Text() == RoleDepartment);
  if (AtUniversity() && Editable) MarkSynchronised();
}

void TUcitEdit::MarkSynchronised() {
  const auto mark = [](bool synchronised, std::initializer_list<TControl*> controls, Color plain = clWindow) {
    for (TControl* control : controls) control->SetGround(synchronised ? kStaffMarkColor : plain);
  };
  const TParamsF& params = GetFacultyParams(Faculty());
  mark(params.pmSyncOsob,
       { &EditOJmeno, &EditOPrijmeni, &EditOPrijmeniDriv, &EditOTitul, &EditOTitulZa, &editOObc, &editDatNar });
  mark(params.pmSyncOsob, { &rgPohl }, clBtnFace);
  mark(params.pmSyncMail, { &EditOMail, &EditOTelefon });
  mark(params.pmSyncUcit, { &EditUMail, &EditUTelefon });
  mark(params.pmSyncExter, { &chbExterni }, clBtnFace);
}

void TUcitEdit::FollowBirthNumber() {
  const bool follows = QOsoba["ORODC"].Text().size() > 8;
  editDatNar.SetReadOnly(follows);
  rgPohl.SetEnabled(!follows);
}

void TUcitEdit::LeaveBirthNumber() {
  if (!QOsoba.Editing()) return;
  const QString number = TrimEntry(editRodC);
  if (std::exchange(birthNumber_, number) != number) BirthNoConfirmed = false;
  FollowBirthNumber();
  if (number.size() <= 8) return;
  QOsoba["ODATNAR"].Set(BirthNumberToDateText(number));
  const QString sex = SexOfBirthNumber(number);
  if (sex == QOsoba["OPOHL"].Text()) return;
  if (QOsoba["OPOHL"].IsNull() || Ask({ editRodC }, "Zadáním nového RČ se mění pohlaví.\r\nJe to tak v pořádku")) {
    QOsoba["OPOHL"].Set(sex);
  }
}

void TUcitEdit::OfferDeactivation() {
  if (!chbAktivni.Checked()) return;
  if (AskYesNo(
          "Označili jste osobu za zesnulou.\r\nZruší se příznak \"Aktivní\" (učiteli budou odebrány všechny\r\nrole pro přístup do www aplikací.\r\n\r\nSouhlasíte",
          true)) {
    chbAktivni.SetChecked(false);
  }
  LeadTo(editODZemrel);
}

// The roles that the question speaks of are taken away by the save.
void TUcitEdit::ActiveClicked() {
  if (silent_) return;
  const bool dead = !AtUniversity() && QOsoba["OZEMREL"].AsFlag();
  const bool blocked = GetFacultyParams(Faculty()).pmBlokOsoba;
  bool refused = false;
  if (!chbAktivni.Checked()) {
    refused =
        !dead &&
        !AskYesNo(
            "Učiteli budou odebrány všechny role\r\npro přístup do www aplikací.\r\nOpravdu ho chcete označit jako neaktivního",
            true);
  } else if (dead) {
    refused = ShowMsg("Nelze zaktivnit zesnulého učitele.");
  } else if (AtUniversity() && QOsoba["OIDOS"].IsNull() && (blocked || !CurrentRights.akUzivMuzeVse)) {
    refused = ShowMsg(QString(blocked ? "Není povoleno" : "Nemáte právo") +
                      " zaktivnit učitele bez vyplněného osobního čísla.");
  }
  silent_ = true;
  if (refused) chbAktivni.SetChecked(!chbAktivni.Checked());
  silent_ = false;
}

void TUcitEdit::TakeCasLogin(const QString& login) {
  QOsoba["OLOGIN"].Set(login);
  QOsoba["OCASLOGIN"].Set("T");
  chbCasLogin.SetChecked(true);
  EditLogin.SetReadOnly(true);
}

void TUcitEdit::CheckCasLogin(bool atOpening) {
  if (!AtUniversity() || !Editable) return;
  const std::optional<QString> login = GetCasLogin(QOsoba["OIDOS"].Text().toInt());
  if (!login || *login == QOsoba["OLOGIN"].Text()) return;
  const bool take =
      atOpening && QOsoba["OLOGIN"].IsNull()
          ? ShowMsg("Automaticky doplněn login podle CAS. Prosím, uložte změny.")
          : AskYesNo("Byl zjištěn nesoulad mezi aktualním loginem a loginem CAS, přejete si změnit login dle CAS",
                     true);
  if (take) TakeCasLogin(*login);
}

void TUcitEdit::OpenWebAccess() {
  if (!CheckFilled(EditLogin, "login")) return;
  ShowWebAccess({ .Code = QUcit["UKOD"].Text(),
                  .PersonId = Opening.Person.Id,
                  .Login = QOsoba["OLOGIN"].Text(),
                  .Faculty = Faculty(),
                  .PersonNo = QOsoba["OIDOS"].Text(),
                  .Department = QUcit["UUSTAV"].Text(),
                  .IsTeacher = !chbNeuci.Checked(),
                  .Active = chbAktivni.Checked() });
}
