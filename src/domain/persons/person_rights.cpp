// What the user may see and change in the person window: by the role's rights, the installation, the agenda and the
// person. Everything is arranged anew from these each time, so nothing of the person shown before stays.
#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/persons/person_checks.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_window.h"
#include "domain/rules/form_field_rights.h"
#include "domain/rules/person_studies.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/form_edit_modes.h"
#include "shell/main_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/records_service_use.h"
#include "shell/rights.h"
#include "shell/session_state.h"

using Controls = std::initializer_list<TControl*>;

// Marks kept in the Tag of a control. ApplyFieldRights clears them at the start of each
// arrangement, so a lock lasts only until the next one.
static constexpr int kLocked = 99999, kFollowsField = 50;

// The list serves twice: OsobaNumStart binds the pickers by it, and ApplyFieldRights finds by it
// the pickers that go with the person's fields. A new picker of such a field belongs here, or its
// old lock would outlast a change of person. A null in the third place means that there is no edit
// for the name.
static std::vector<CodeListBinding> CodeLists(TFStudos& f) {
  constexpr bool required = true;
  return {
    { "BANKA", &f.EditOBanka, &f.EOBanka, &f.BTOBanka },
    { "BANKA", &f.EditOCBanka, &f.EOCBanka, &f.BTOCBanka },
    { "ICO", &f.EditOICO, &f.EOICO, &f.BTOICO },
    { "ZEM", &f.EditOStatSS, &f.EOStatSS, &f.btOStatSS },
    { "KOLEJ", &f.EditOKolej, &f.eOKolej, &f.btOKolej },
    { "ZPOJ", &f.EditOZPojistovna, &f.eOZPojistovna, &f.btOZPojistovna },
    { "CMENACIZI", &f.EditOCMena, nullptr, &f.cbOCMena },
    { "CMENA", &f.EditOZMena, nullptr, &f.cbOZMena },
    { "KOLCH", &f.EditOKolch, nullptr, &f.cbOKolch },
    { "KROK", &f.EditOKrok, &f.EOKrok, &f.BTOKrok },
    { "KROK", &f.EditOKrokP, &f.EOKrokP, &f.BTOKrokP },
    { "KROK", &f.EditORKrok, &f.EORKrok, &f.BTORKrok },
    { "ZEM", &f.EditORStat, &f.EORStat, &f.BTORStat },
    { "OBCQ", &f.EditOObcQ, nullptr, &f.CBOobcq },
    { "OREZ1", &f.EditOORez1, &f.EOORez1, &f.BTOORez1 },
    { "OREZ2", &f.EditOORez2, &f.EOORez2, &f.BTOORez2 },
    { "MHD", &f.EditOMHD, nullptr, &f.CBOMHD },
    { "PRUKST", &f.EditOPrukStav, nullptr, &f.CBOPrukStav },
    { "VZDPR", &f.EditOVzdPr, nullptr, &f.CBOVzdPr, nullptr, required },
    { "RODST", &f.EditORodSt, nullptr, &f.cbORodSt },
    { "SSOBORK", &f.EditOOborSK, &f.EOOborSK, &f.BTOOborSK },
    { "ZDRAVI", &f.EditOZdravi, nullptr, &f.cbOZdravi },
    { "ZDRAVI", &f.EditOZdravi2, nullptr, &f.cbOZdravi2 },
    { "ZDRAVI", &f.EditOZdravi3, nullptr, &f.cbOZdravi3 },
    { "ZEM", &f.EditOObc, &f.eOObc, &f.btOObc, nullptr, required },
    { "ZEM", &f.EditOObc2, &f.eOObc2, &f.btOObc2 },
    { "ZEM", &f.EditOStat, &f.EOStat, &f.BTOStat, nullptr, required },
    { "ZEM", &f.EditOStatP, &f.EOStatP, &f.BTOStatP, nullptr, required },
    { "ZTP", &f.EditOZTP, nullptr, &f.cbOZTP },
    { "PREDVOLBY", &f.EditOPredMobil, nullptr, &f.BTMobil },
    { "PREDVOLBY", &f.EditOPredTelef1, nullptr, &f.BTTelef1 },
    { "PREDVOLBY", &f.EditOPredTelef2, nullptr, &f.BTTelef2 },
    { "ZEM", &f.editStatS, &f.eStatS, &f.bStatS, nullptr, required },
    { "NOSTRVYSL", &f.editVyslDuvodNe, nullptr, &f.cbVyslDuvodNe },
    { "FAK", &f.editFakVysl, nullptr, &f.cbFakVysl },
  };
}

// The bindings end with the window or with the login.
void TFStudos::OsobaNumStart() {
  for (const CodeListBinding& binding : CodeLists(*this)) BindCodeList(binding);
}

// ---- the fields

static bool ShowsPerson(TFStudos& f, const TComponent* component) {
  // A null component gives false, because dynamic_cast passes null on; ShowLabelsOfVisibleFields
  // relies on this for labels without a control.
  const auto* bound = dynamic_cast<const BoundControl*>(component);
  return bound && bound->Source() == &f.dsOsoba;
}

// The edit mode leaves such controls alone.
static void Lock(Controls controls) {
  // There is no opposite function. A lock is lifted only by clearing the tag in ApplyFieldRights,
  // which therefore has to run before the locks and never after them.
  for (TControl* control : controls) {
    control->Tag = kLocked;
    if (auto* edit = dynamic_cast<TEdit*>(control)) {
      edit->SetReadOnly(true);
    } else if (auto* memo = dynamic_cast<TMemo*>(control)) {
      memo->SetReadOnly(true);
    } else {
      control->SetEnabled(false);
    }
  }
}

// The catalogue knows only the columns of the agenda's list. Another column of the person has the group of its kin, so
// that a role which may not read birth numbers does not read passports, diagnoses or foreign accounts.
static QStringList WithKindredColumns(QStringList groups) {
  // The order of the rows matters. RODC hands its group to UCET and MESTO, and only then do these
  // two hand theirs to the accounts and addresses. Moved above RODC, they would pass on nothing
  // whenever the catalogue does not list them itself.
  static const std::pair<const char*, const char*> kin[] = {
    { "PRIJMENI", "STREDJMENO ROZEN TITUL TITULZA PRIJMENI2 JMENO2 PRIJMENI3 JMENO3 DPRIJMENI DJMENO" },
    { "OBC", "OBCQ OBC2 TRVCR DOBC DOBCQ DOBC2 DTRVCR" },
    { "RODC",
      "DRODC RMISTO RKROK RSTAT RODST DRODST OBCIDOS OP DOP CPAS1 DCPAS1 CPAS2 DCPAS2 ZASTUPCE ZASTUPCE2 ZPOJISTOVNA "
      "DZPOJISTOVNA ZTP DZTP ZDRAVI ZDRAVI2 ZDRAVI3 DZDRAVI POZDRAVI DPREZKOUSENIZSTAVU UCET MESTO" },
    { "MAIL",
      "UMAIL CHMAIL MAILNE DMAIL DS PREDMOBIL MOBIL POZNMOBIL DMOBIL PREDTELEF1 TELEF1 POZNTELEF1 DTELEF1 PREDTELEF2 "
      "TELEF2 POZNTELEF2 DTELEF2" },
    { "UCET",
      "BANKA SPECSYM IBAN MAJITEL CBANKA CUCET CMENA CIBAN CMAJITEL ZUCET ZMENA ZBANKANAZEV ZSWIFT ZIBAN ZMAJITEL "
      "ZMESTO ZADRESA" },
    { "MESTO",
      "ULICE CPORI BYT PSC OBEC COBEC KROK STAT DADR ULICEP CPORIP BYTP MESTOP PSCP OBECP COBECP KROKP STATP DADRP "
      "KOLEJ KOLPOKOJ" },
  };
  for (const auto& [known, columns] : kin) {
    QString group;  // with the letter of the table; of several lines for a column the last counts
    // The first four characters are the group and the rest is the column: from "S010RODC" the
    // group is "S010", and UCET gets the line "S010UCET".
    for (const QString& line : groups) {
      if (line.mid(4) == known) group = line.left(4);
    }
    if (group.isEmpty()) continue;
    // The new lines go to the front, so a line of the catalogue for the same column comes later
    // and wins. With "S020UCET" in the catalogue, the accounts get S020 and not the S010 of the
    // birth number.
    for (const QString& column : QString(columns).split(' ')) groups.prepend(group + column);
  }
  return groups;
}

static void ApplyFieldRights(TFStudos& f) {
  // Marks left from the person shown before are removed first; otherwise a field locked for one
  // person would stay locked for the next.
  for (TComponent* component : f.Components) {
    if (ShowsPerson(f, component)) component->Tag = 0;
  }
  // A picker need not show a field itself, so it is recognised by the edit of its code.
  for (const CodeListBinding& binding : CodeLists(f)) {
    if (ShowsPerson(f, binding.CodeEdit)) binding.Picker->Tag = 0;
  }
  // These six are not in CodeLists, so the loop above misses them. They start disabled with a mark
  // of their own, which a later Lock may replace, as it does for the second address in the program
  // for applicants.
  for (TButton* picker : { &f.BTOObec, &f.BTOCobec, &f.BTOPsc, &f.BTOObecP, &f.BTOCobecP, &f.BTOPscP }) {
    picker->SetEnabled(false);
    picker->Tag = kFollowsField;
  }
  ApplyFieldRightsToForm(f.QOsoba, f, CurrentRights.StudPolozkyCist, CurrentRights.StudPolozkyPsat);
}

// The university's other systems keep logins, cards and insurers.
static void LockByInstallation(TFStudos& f) {
  // These are locked at every installation, whatever the role may write.
  Lock({ &f.EditOIdent, &f.EditOIdos, &f.EditORodC, &f.EditOSDupl, &f.EditOSDuplS });
  if (AtUniversity()) {
    Lock({ &f.EditOLogin, &f.EditOMHD, &f.CBOMHD, &f.EditOOsCislo, &f.EditOPrukaz, &f.EditOCipCislo, &f.EditODPrukaz,
           &f.chbOISIC, &f.EditOZPojistovna, &f.editODZPojistovna, &f.btOZPojistovna });
    f.chbOISIC.SetVisible(false);
  }
  // Outside the university the state of the card is always locked. At the university it can be
  // changed only while the present state is one of the six listed, so the outcome depends on the
  // person and has to be worked out again for each.
  if (!AtUniversity() || !IsOneOf(f.Now("OPRUKSTAV"), "CDFLUV")) {
    Lock({ &f.EditOPrukStav, &f.CBOPrukStav, &f.EditODPrukStav });
  }
  if (UsesPersonRegistry) Lock({ &f.EditOTitul, &f.EditOTitulZa });
  if (IsMultiFaculty) Lock({ &f.EditOStredJmeno });
  // ArrangeByInstallation sets this visibility, so it has to run before this function.
  if (f.TZdravOmez.Visible()) {  // the records of specific needs have taken their place
    Lock({ &f.MemoOPoZdravi, &f.EditOZdravi, &f.cbOZdravi, &f.EditOZdravi2, &f.cbOZdravi2, &f.EditOZdravi3,
           &f.cbOZdravi3, &f.EditODPrezkouseniZStavu });
  }
}

// Where the school gives the address, the person's own one is edited in its place.
static void ArrangeMailAddresses(TFStudos& f) {
  if (WorksOnApplications() || !Settings().ApplicantMailInstallations.Contains(InstallationCode))
    f.EditOUMail.SetVisible(false);
  const QString domain = GetFacultyParams().pmMail;
  if (!AtInstallation(Settings().InstallationD)) return Lock({ &f.EditOUMail });
  // Without a visible second address, a domain or a person there is nothing to compare, and
  // neither address is locked here.
  if (!f.EditOUMail.Visible() || domain.isEmpty() || !f.HasPerson()) return;
  // The address is the school's when it consists of the login and the faculty's domain; case is
  // ignored, so login "x12" also matches "X12". The school's address is then locked and the second
  // one stays open; with any other address it is the other way round.
  const bool ofSchool = f.Now("OMAIL").compare(f.Now("OLOGIN") + '@' + domain, Qt::CaseInsensitive) == 0;
  Lock({ ofSchool ? &f.EditOMail : &f.EditOUMail });
}

// An applicant's contacts and school stand in the application.
static void LockFieldsForApplicantProgram(TFStudos& f) {
  Lock({ &f.EditOUliceP, &f.EditOCPoriP, &f.EditOBytP, &f.EditOMestoP, &f.EditOPscP, &f.BTOPscP, &f.EditOObecP,
         &f.BTOObecP, &f.EditOCobecP, &f.BTOCobecP, &f.EditOKrokP, &f.BTOKrokP, &f.EditOStatP, &f.BTOStatP,
         &f.EditODAdrP, &f.rgOJakaAdr });
  Lock({ &f.EditOMail, &f.chbOChMail, &f.chbOMailNe, &f.EditOPredMobil, &f.BTMobil, &f.EditOMobil, &f.EditOPoznMobil,
         &f.EditOPredTelef1, &f.BTTelef1, &f.EditOTelef1, &f.EditOPoznTelef1, &f.EditOPredTelef2, &f.BTTelef2,
         &f.EditOTelef2, &f.EditOPoznTelef2 });
  Lock({ &f.EditOICO, &f.BTOICO, &f.EditOOborSK, &f.BTOOborSK, &f.EditORMat, &f.EditOStatSS, &f.btOStatSS });
  // The data box stays open where both the registry and the Spsl service are in use. With the
  // service alone it is locked, and at the university it is locked unless both are there.
  // Elsewhere, without the service, it stays open.
  const bool verifiedHere = UsesPersonRegistry && IsSpslActive();
  if (!verifiedHere && (AtUniversity() || IsSpslActive())) Lock({ &f.editODS });
}

// Codes are locked together with their pickers, because an open picker could still change a locked
// code.
static void LockBasicPersonFields(TFStudos& f) {
  Lock({ &f.EditOJmeno, &f.EditOPrijmeni, &f.EditORozen, &f.EditOStredJmeno, &f.EditOTitul, &f.EditOTitulZa,
         &f.EditOObc, &f.btOObc, &f.EditODObc, &f.EditOObc2, &f.btOObc2, &f.chbOTrvCR, &f.EditORodSt, &f.cbORodSt });
  Lock({ &f.EditOByt, &f.EditOUlice, &f.EditOCPori, &f.EditOMesto, &f.EditOPsc, &f.BTOPsc, &f.EditOStat, &f.BTOStat,
         &f.EditODAdr, &f.EditORMisto, &f.EditOOP, &f.EditOCPas1, &f.EditOCPas2 });
}

// The group is read from the field of the open query, so the answer is no while the query is
// closed. The fields need their groups from ApplyFieldGroupTags first.
static bool MayRead(TFStudos& f, const char* column) {
  return f.QOsoba.Active() && CurrentRights.MayReadGroup(f.QOsoba[column].Group);
}
static bool MayWrite(TFStudos& f, const char* column) {
  return f.QOsoba.Active() && CurrentRights.MayWriteGroup(f.QOsoba[column].Group);
}

// Of addresses and education, for those whom the register knows. With the switch, change dates are texts.
static void ShowChangeDates(TFStudos& f) {
  const bool asTexts = IsFeatureOn(Feature::DatedPersonChanges);
  // The date edits appear only for a saved person, to a referent who may write persons and with
  // the switch off. Outside the university the person must also have a study; that count comes
  // last, so it is made only when all else holds.
  const bool kept = !asTexts && f.HasPerson() && !PersonState.Edit.Fresh() && CurrentRights.MayWrite(tbSTUD) &&
                    !RoleReferent.isEmpty() && (AtUniversity() || CountPersonStudies(f.Now("OIDENT").toInt(), 'P').Any);
  for (TControl* control : Controls{ &f.TDAdr, &f.EditODAdr, &f.TDAdrP, &f.EditODAdrP, &f.TDVzdPr, &f.EditODVzdPr }) {
    control->SetVisible(kept);
  }
  for (const ChangeDateItem& item : ChangeDateItems()) {
    // Each item of ChangeDateItems needs a control of this name in the window, since the result is
    // used at once.
    auto& text = dynamic_cast<TControl&>(*f.FindComponent(QString("T") + item.Column));
    const bool filled = !f.Now(item.Column).isEmpty();
    // An item with its own edit shows the text whenever the switch is on, even without a date. Any
    // other item shows it only when there is a date, whatever the switch says.
    text.SetVisible(MayRead(f, item.Column) && (item.HasEdit ? asTexts : filled));
    text.SetHint(filled ? QString("Datum, od kdy ") + item.Hint : QString());
    if (item.HasEdit) text.SetMinWidth(24);  // an empty one can be clicked, too
  }
}

static void ArrangeByInstallation(TFStudos& f) {
  const bool university = AtUniversity(),
             ownPasswords =
                 !WorksOnApplications() && !Settings().CentralPasswordInstallations.Contains(InstallationCode);
  SetVisible({ f.LODSVer, f.edtVerDS, f.TExterniOsData, f.THesloCAS, f.LISIC, f.LNaroky }, university);
  SetVisible({ f.TWebHeslo, f.TWebZrus }, ownPasswords);
  f.gbWeb.SetVisible(university || ownPasswords);
  f.pZmena.SetVisible(!university);
  // At the university this button and the panel below exclude each other: loaded faculty
  // parameters show the button, missing ones the panel.
  f.bKdoKdyLog.SetVisible(FacultyParamsLoaded);
  f.pInfoZZZL.SetVisible(university && !FacultyParamsLoaded);
  LabelOf(f.editODS).SetText(university ? "ID dat. schránky k ověření" : "ID dat. schránky");
  f.bTituly.SetVisible(UsesPersonRegistry);
  f.TPlatby.SetVisible(IsFacultyView && Settings().PaymentsFaculties.Contains(CurrentFaculty));
  // More than layout: LockByInstallation reads this visibility and, when it is on, locks the
  // health fields.
  SetVisible({ f.TZdravOmez, f.LZdravOmez }, CurrentRights.akZdravOmez > 0 || IsFeatureOn(Feature::SpecificNeeds));
  SetVisible({ f.TVizum, f.LVizum }, PersonState.VisaTracking);
  f.LSdeleni.SetHint(QString(WorksOnApplications() ? "Uchazeč" : "Student") +
                     " souhlasí se zasíláním ne/komerčních sdělení");
  f.TUvazky.SetHint(QString("Zaměstnanecké úvazky ") + (WorksOnApplications() ? "uchazeče" : "studenta"));
}

// With all set, everything that depends on the login is built first: groups, bindings, layout and
// colours. Without it only the part that depends on the person is done again, which is enough when
// another row is shown.
void TFStudos::OsobaNastavPodlePrav(bool all) {
  if (all) {
    FieldGroups = WithKindredColumns(LoadFieldGroups(WorksOnApplications() ? tbNUCHA : tbSTUD));
    OsobaNumStart();
    ArrangeByInstallation(*this);
    OsobaNastavColor();
  }
  // The layout above does not need a person, but the rest reads fields. The query has to be open
  // during a full pass for its fields to get their groups.
  if (!QOsoba.Active()) return;
  if (all) ApplyFieldGroupTags(QOsoba, FieldGroups);
  // The rights come first because they clear the old marks. The steps that follow lock further
  // controls on top of them, so a lock wins over a right to write.
  ApplyFieldRights(*this);
  LockByInstallation(*this);
  ArrangeMailAddresses(*this);
  if (WorksOnApplications()) LockFieldsForApplicantProgram(*this);
  if (PersonState.Facts.Protected()) LockBasicPersonFields(*this);
  if (!Now("ORODC").isEmpty()) Lock({ &rgOPohl, &EditODatNar });  // they follow from the birth number
  ShowChangeDates(*this);
  TDPrukaz.SetVisible(!AtUniversity() && MayWrite(*this, "ODPRUKAZ"));
}

// ---- browsing and editing

static void EnableCommands(TFStudos& f, bool editing) {
  // Commands work on the saved person, so all that depend on this are off during editing and when
  // no person is shown.
  const bool person = !editing && f.HasPerson(), writes = person && CurrentRights.MayWrite(tbSTUD);
  const bool ownNumber = writes && !PersonState.Facts.Protected();
  const QString number = f.Now("ORODC");
  SetEnabled({ f.TRodic, f.TZdravOmez, f.TVizum, f.TUvazky, f.TPlatby, f.TStud, f.TNUcha, f.TAUcha, f.TExterniOsData,
               f.bKdoKdyLog, f.THesloCAS, f.TDuplicNUcha, f.TDPrukaz },
             person);
  SetEnabled({ f.BOprava, f.TDAdr, f.TDVzdPr }, writes);
  // The program for applicants locks the second address, so the command for its date is off there,
  // too.
  f.TDAdrP.SetEnabled(writes && !WorksOnApplications());
  f.BOprRC.SetEnabled(ownNumber);  // also of a foreigner who had none
  // The length is tested before the ninth character is read. "123456789" passes, "12345678" is too
  // short and "12345678X1" fails on the X.
  f.bRKod.SetEnabled(ownNumber && f.Now("OOBC") != "203" && number.size() >= 9 && number[8].isDigit());
  f.bTituly.SetEnabled(person && MayWrite(f, "OTITUL"));
  f.TDuplicStud.SetEnabled(person && MayWrite(f, "OSDUPL") && MayWrite(f, "OSDUPLS"));
  // The right to write examinations is enough here, even without the right to write persons.
  SetEnabled({ f.TWebHeslo, f.TWebZrus },
             person && !RoleReferent.isEmpty() && (CurrentRights.MayWrite(tbSTUD) || CurrentRights.MayWrite(tbZKOUS)));
  SetVisible({ f.Bprior, f.Bnext }, HostMainWindow && f.eDok.isEmpty());
}

// Without the switch the dates of citizenship and residence are typed beside their items, once there is one.
static void ShowCitizenshipDates(TFStudos& f, bool editing) {
  const PersonEdit& edit = PersonState.Edit;
  // While browsing, the switch alone decides. While editing, the person must also be saved already
  // and have studies.
  const bool tracked =
      !IsFeatureOn(Feature::DatedPersonChanges) && (!editing || (!edit.Fresh() && edit.PersonHasStudies));
  const std::pair<TDBEdit*, const char*> dates[] = { { &f.EditODObc, "OOBC" },
                                                     { &f.EditODObcQ, "OOBCQ" },
                                                     { &f.EditODTrvCR, "OTRVCR" } };
  // The right is that of the item and not of its date: who may not read OOBC does not see since
  // when it holds.
  for (const auto& [date, item] : dates) date->SetVisible(tracked && MayRead(f, item) && !date->Text().isEmpty());
}

// What the programs give by themselves is not offered for typing.
static void ShowIdentifiers(TFStudos& f, bool editing) {
  const OrganisationSettings& settings = Settings();
  // Outside editing this is false, so both identifiers below depend on the right to read alone.
  const bool given = editing && !AtInstallation(settings.OwnLoginInstallation);
  const bool loginShown =
      IsRestrictedMode || AtInstallation(settings.LoginShownInstallation) || !f.Now("OLOGIN").isEmpty();
  // Only an empty number is hidden; one that is already filled stays visible during editing.
  const bool numberHidden =
      settings.HiddenPersonalNumberFaculties.Contains(CurrentFaculty) && f.Now("OOSCISLO").isEmpty();
  f.EditOLogin.SetVisible(MayRead(f, "OLOGIN") && (!given || loginShown));
  f.EditOOsCislo.SetVisible(MayRead(f, "OOSCISLO") && !(given && numberHidden));
}

// Labels copy the visibility that the fields have at this moment, so this has to follow every step
// that shows or hides a field.
void ShowLabelsOfVisibleFields(TFStudos& f) {
  for (TComponent* component : f.Components) {
    auto* label = dynamic_cast<TLabel*>(component);
    if (label && ShowsPerson(f, label->FocusControl())) label->SetVisible(label->FocusControl()->Visible());
  }
  // These edits hold the names that belong to the codes and have no field of their own, so they
  // follow the edit of the code.
  const std::pair<TEdit*, TEdit*> names[] = { { &f.EOObec, &f.EditOObec },
                                              { &f.EOCobec, &f.EditOCobec },
                                              { &f.EOObecP, &f.EditOObecP },
                                              { &f.EOCobecP, &f.EditOCobecP } };
  for (const auto& [name, code] : names) name->SetVisible(code->Visible());
  f.LPohlNazev.SetVisible(f.rgOPohl.Visible());
}

void TFStudos::SetEditMode(bool editing) {
  // The two tabs are hidden during editing, so the window leaves them before they disappear.
  if (editing && (Notes.ActivePage() == &tsVzd || Notes.ActivePage() == &tsSouhlas)) Notes.SetActivePage(tsAdresa);
  tsVzd.SetTabVisible(!editing && qUznani.Active());
  tsSouhlas.SetTabVisible(!editing && qSouhlas.Active());
  PanelOKCanc.SetVisible(editing);
  PanelZmiz.SetVisible(!editing);
  // This treats the whole form at once, so the steps for single commands and fields come after it
  // and have the last word.
  SetFormEditMode(*this, editing);
  EnableCommands(*this, editing);
  ShowCitizenshipDates(*this, editing);
  ShowIdentifiers(*this, editing);
  ShowLabelsOfVisibleFields(*this);
  // Outside editing the empty list takes the marks of required fields away.
  MarkRequired(*this, editing ? RequiredOfPerson(*this) : std::vector<CheckedItem>());
}
