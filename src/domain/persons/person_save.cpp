#include "domain/persons/person_save.h"

#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/agenda/list_way.h"
#include "domain/appeals/appeal_record.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/attachments/shared_attachments.h"
#include "domain/filters/filter_slots.h"
#include "domain/persons/accounts_and_used_values.h"
#include "domain/persons/birth_code_generator.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/persons/person_checks.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_mails.h"
#include "domain/persons/person_search.h"
#include "domain/persons/person_window.h"
#include "domain/rules/archive_names.h"
#include "domain/rules/diploma_number.h"
#include "domain/rules/history_rows.h"
#include "domain/rules/identifiers.h"
#include "domain/rules/person_studies.h"
#include "domain/rules/person_titles.h"
#include "domain/staff/web_logins.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"
#include "shell/session_state.h"

static constexpr int kRegistryHoldsPerson = -1000;  // see PostAndGetId

void SetBirthNumber(Dataset& person, const QString& number) {
  person["ORODC"].Set(number);
  if (const QDate born = BirthNumberToDate(number); born.isValid()) person["ODATNAR"].Set(born);
}

bool IsBirthNumberOfAnother(Dataset& person, const QString& number) {
  if (number.isEmpty()) return false;
  const QString failure = "Nelze zkontrolovat duplicitu osoby, zopakujte akci později.";
  if (!UsesPersonRegistry) Change("lock table OSOBA in share row exclusive mode", {}, failure);
  const QVariantMap values{ { "NUMBER", number }, { "OWN", person["OIDENT"].AsInt() } };
  return Value("select count(*) from OSOBA where ORODC = :NUMBER and OIDENT <> :OWN", values, failure).toInt() > 0;
}

void DoplnTituly(int registryId) {
  const QString titles = std::exchange(PersonState.KeptTitles, {});
  if (!titles.isEmpty()) SyncPersonTitles(registryId, titles);
}

// The state register keeps a foreigner's studies under his code. Those under a citizen's wrong number may be of the one
// whose number it is.
static void FollowBirthNumber(const Field& number) {
  const QString former = number.OldText(), now = number.Text();
  if (former == now || former.isEmpty() || now.isEmpty() || (IsRealBirthNumber(former) && IsRealBirthNumber(now)))
    return;
  for (const QString table : { "POPSIMS", "POPLATKY_ODST_DOBA" })
    Change("update " + table + " set RODC = :NOW where RODC = :FORMER", { { "NOW", now }, { "FORMER", former } });
}

// Answers the person's key, or kRegistryHoldsPerson. Every other failure throws.
static int PostOsoba(Dataset& person, bool replicate) {
  person["OKDO"].Set(CurrentLogin);
  person["ODT"].Set(GetServerDateTime());
  person["OSTAVREPLIKACE"].Set(replicate ? "X" : "");
  TrimDataSetFields(person);
  const AppealsAtOwnAddress appeals(person["OIDENT"].Value());
  FollowBirthNumber(person["ORODC"]);
  const QStringList untouched = UntouchedFields(person);
  QStringList errors;
  const int id = PostAndGetId(person, { .Table = "OSOBA", .IdField = "OIDENT", .PersonMode = true, .Errors = &errors });
  if (id <= 0 && (id != kRegistryHoldsPerson || !PersonState.Edit.Fresh())) throw Error(errors.join("\r\n"));
  if (!PersonState.Edit.Fresh()) TakeColleaguesValues(person, untouched, PersonState.Edit.Before);
  appeals.Follow();
  return id;
}

// ---- the history

static void NoteHistory(int row, const QString& item, const QStringList& errors, QStringList& written) {
  if (row <= 0) throw Error("Nepodařil se zápis do historie: " + item + "\r\n" + errors.join("\r\n"));
  written << item;
  CurrentFilters[tbHIST].Zmeneno = true;
}

static void WriteHistory(HistoryRow row, const QString& item, QStringList& written) {
  QStringList errors;
  row.Table = 'O';
  row.Errors = &errors;
  NoteHistory(InsertHistoryRow(row), item, errors, written);
}

void WriteBirthNumberHistory(int person, const QString& formerNumber, const QString& item, QStringList& written) {
  QStringList errors;
  const int row = InsertBirthNumberHistory(person, formerNumber, &errors);
  if (row != -999) NoteHistory(row, item, errors, written);
}

// The former values go into the history. The registry keeps that of citizenship and birth number itself.
static QStringList WriteItemHistories(TFStudos& f, int person) {
  const QDateTime now = GetServerDateTime();
  QStringList written;
  const auto tracked = [&](const char* column, const char* date, const QString& item, const QString& subtype) {
    if (f.Before(column).isEmpty() || !f.Changed(column)) return;
    if (UsesPersonRegistry) return written.append(item);
    const bool dated = !f.Now(date).isEmpty();
    const QDate since = dated ? GetHistoryValidFrom(f.QOsoba, 'O', date, PersonState.Edit.Before) : now.date();
    WriteHistory({ .Id = person,
                   .Type = dated ? "M" : "N",
                   .Subtype = subtype,
                   .Since = since,
                   .Info = f.Before(column),
                   .Changed = now },
                 item, written);
  };
  tracked("OOBC", "ODOBC", "stát občanství", "S");
  tracked("OOBCQ", "ODOBCQ", "kvalifikátor občanství", "Q");
  tracked("OTRVCR", "ODTRVCR", "trvalý pobyt", "T");
  if (f.Changed("ORODC")) {
    UsesPersonRegistry ? written.append("rodné číslo")
                       : WriteBirthNumberHistory(person, f.Before("ORODC"), "rodné číslo", written);
  }
  const QString bank = f.Before("OBANKA"), account = f.Before("OUCET"), symbol = f.Before("OSPECSYM");
  if (!(bank + account + symbol).isEmpty() && (f.Changed("OBANKA") || f.Changed("OUCET") || f.Changed("OSPECSYM"))) {
    const QString note =
        (account.isEmpty() ? "" : "účet: " + account) + (symbol.isEmpty() ? "" : " sp.symb.: " + symbol);
    WriteHistory({ .Id = person,
                   .Type = "Z",
                   .Subtype = "U",
                   .Since = now.date(),
                   .Info = bank,
                   .Note = note.trimmed(),
                   .Changed = now },
                 "banka-účet", written);
  }
  if (AtInstallation(Settings().CategoryInstallation) && f.Changed("OOREZ1") && !f.Before("OOREZ1").isEmpty()) {
    const QString note = "změna z: " + GetCodeName("OREZ1", f.Before("OOREZ1"));
    WriteHistory({ .Id = person, .Type = "*", .Since = now.date(), .Note = note, .Changed = now }, "změna kategorie",
                 written);
  }
  return written;
}

constexpr char kDiplomaToCome[] =
    "SSTAV in ('A', 'Z') and SDSTAV > add_months(sysdate, -12) and nvl(SDDIPLPREDAN, sysdate) >= trunc(sysdate)";

// The names at the end of a study stand on the diploma. Who marries later keeps them, but before he has his diploma an
// error is put right, and so is what had changed by then and was only entered later.
static QStringList CorrectNamesAtEnd(TFStudos& f, int person) {
  if (!f.Changed("OPRIJMENI") && !f.Changed("OJMENO")) return {};
  QDate since(1900, 1, 1);
  if (f.Now("ODUVODZMEN") != "E") {
    for (const auto& [name, day] : { std::pair("OPRIJMENI", "ODPRIJMENI"), std::pair("OJMENO", "ODJMENO") }) {
      if (f.Changed(name)) since = std::max(since, f.Changed(day) ? f.QOsoba[day].AsDay() : Clock().date());
    }
  }
  QStringList corrected;
  for (Dataset& study : Rows(R"(
         select SIDENT from STUDIUM
          where SOIDENT = :PERSON and SDSTAV >= :SINCE and SARCPRIJMENI = :SURNAME and nvl(SARCJMENO, '-') = nvl(:NAME, '-')
            and )" + QString(kDiplomaToCome) +
                                 " order by SIDENT for update",
                             { { "PERSON", person },
                               { "SINCE", since },
                               { "SURNAME", f.Before("OPRIJMENI") },
                               { "NAME", f.Before("OJMENO") } })) {
    Change(R"(
      update STUDIUM set SARCPRIJMENI = :SURNAME, SARCJMENO = :NAME, SKDO = :LOGIN, SDT = sysdate where SIDENT = :STUDY)",
           { { "SURNAME", f.Now("OPRIJMENI") },
             { "NAME", f.Now("OJMENO") },
             { "LOGIN", CurrentLogin },
             { "STUDY", study["SIDENT"].Value() } });
    corrected << study["SIDENT"].Text();
  }
  return corrected;
}

bool CorrectSexAtEnd(int person, const QString& sex, QStringList& notes) {
  const QString sql =
      "update STUDIUM set SARCPOHL = :SEX, SKDO = :LOGIN, SDT = sysdate"
      " where SOIDENT = :PERSON and nvl(SARCPOHL, '-') <> :SEX and ";
  if (Change(sql + kDiplomaToCome, { { "SEX", sex }, { "LOGIN", CurrentLogin }, { "PERSON", person } }) == 0)
    return false;
  notes << "Opraveno i pohlaví při ukončení studia.";
  return true;
}

void NoteSentDiplomas(int person, QStringList& notes) {
  for (Dataset& study : Rows("select SIDENT from STUDIUM where SOIDENT = :PERSON and SDKONTRTISKDIPL is not null"
                             " and nvl(SDDIPLPREDAN, sysdate) >= trunc(sysdate) order by SIDENT",
                             { { "PERSON", person } }))
    notes << DiplomaDataSent(study["SIDENT"].AsInt());
  notes.removeAll(QString());
}

static void FollowDiplomas(TFStudos& f, int person, QStringList& notes) {
  const QStringList corrected = CorrectNamesAtEnd(f, person);
  if (!corrected.isEmpty()) {
    notes << "Opraveno i jméno při ukončení studia, ID studia: " + corrected.join(", ");
    // The correction is what the question for the document proposes, also to who enters a marriage.
    if (f.Now("ODUVODZMEN") == "E") notes << "Změnilo-li se jméno až po absolvování, vraťte tam původní.";
  }
  if (f.Changed("OTITUL") || f.Changed("OTITULZA")) notes << TitlesKeptOnDiplomas(person);
  notes.removeAll(QString());
  const bool sex = f.Changed("OPOHL") && CorrectSexAtEnd(person, f.Now("OPOHL"), notes);
  if (!corrected.isEmpty() || sex || f.Changed("ODATNAR") || f.Changed("ORMISTO") || f.Changed("OROZEN"))
    NoteSentDiplomas(person, notes);
}

// ---- the end of an edit

static void EndEdit(TFStudos& f, int result) {
  PersonState.Edit = {};
  f.SetEditMode(false);
  f.ModalResult = result;
}

// The registry's copy holds a new person from the start of the edit; one who was never saved has no surname.
static void DropPreparedRow(const QString& person) {
  Change("delete from STOSOBA where OIDENT = :ID and OPRIJMENI is null and OKDO is null", { { "ID", person } });
}

void CancelPersonEdit() {
  TFStudos& f = PersonWindow();
  const QString prepared = UsesPersonRegistry && PersonState.Edit.NewPerson ? f.Now("OIDENT") : QString();
  const bool forNewRecord = std::exchange(PersonState.NewStudyPersonPending, false);
  PersonState.KeptTitles.clear();
  PersonState.KeptDataBoxId.clear();
  f.QOsoba.Cancel();
  EndEdit(f, mrCancel);
  f.OpenQOsoba(forNewRecord ? ListedValue("OIDENT") : PersonState.PersonId);
  if (!prepared.isEmpty()) DropPreparedRow(prepared);
}

void AbandonEditedPerson() {
  if (PersonState.BulkImport && WorksOnApplications()) {
    const bool editByHand = AskWithButtons(
        { .Text =
              "Bylo stisknuté tlačítko \"Návrat\". Přejete si přihlášku do Uchazeče nenačítat a zaevidovat později nebo opravit osobní údaje ručně",
          .YesCaption = "Opravit osobní údaje ručně",
          .NoCaption = "Přihlášku zaevidovat\r\npozději",
          .AddQuestionMark = true });
    if (editByHand) return;
    PersonState.ImportReturnPressed = true;
    if (PersonHost.DeleteNewApplication) PersonHost.DeleteNewApplication();
  } else if (!PersonWindow().MayDiscardTyping()) {
    return;
  }
  CancelPersonEdit();
}

namespace {

class PersonSave {
 public:
  void Run();

 private:
  bool Check();
  void Tidy();
  void Complete();
  void Store(QStringList& notes);
  void Afterwards();
  void GiveMissingIdentifiers();
  void ContinueWithRegistryPerson();

  TFStudos& f_ = PersonWindow();
  Dataset& person_ = f_.QOsoba;
  const PersonEdit edit_ = PersonState.Edit;
  bool townCodeDefaulted_ = false, duplicate_ = false;
  QString report_;
  int id_ = 0;
};

}  // namespace

void PersonSave::Tidy() {
  TrimDataSetFields(person_);
  for (TDBEdit* prefix : { &f_.EditOPredMobil, &f_.EditOPredTelef1, &f_.EditOPredTelef2 }) {
    if (!prefix->ReadOnly() && prefix->Text().startsWith("00")) prefix->BoundField()->Set("+" + prefix->Text().mid(2));
  }
  for (TDBEdit* number : { &f_.EditOMobil, &f_.EditOTelef1, &f_.EditOTelef2 }) {
    if (!number->ReadOnly()) number->BoundField()->Set(RemoveSpaces(number->Text()));
  }
  const QString country = f_.Now("OSTAT");
  townCodeDefaulted_ = PersonState.Facts.RegisterRelevant && f_.Now("OTRVCR") != "A" && !country.isEmpty() &&
                       country != "203" && f_.Now("OOBEC").isEmpty();
  if (townCodeDefaulted_) person_["OOBEC"].Set("999999");
}

void PersonSave::Complete() {
  const QString sex = SexOfBirthNumber(f_.Now("ORODC"));
  if (f_.Now("OPOHL").isEmpty() && !sex.isEmpty()) {
    person_["OPOHL"].Set(sex);
    ShowMsg("Doplněno pohlaví podle rodného čísla");
  }
  if (!f_.Now("ODZEMREL").isEmpty()) {
    person_["OZEMREL"].Set("A");
  } else if (f_.Changed("ODZEMREL") && f_.Now("OZEMREL") == "A" && !f_.Changed("OZEMREL") &&
             !AskYesNo("Datum úmrtí bylo zrušeno. Má osoba zůstat vedena jako zesnulá", true)) {
    person_["OZEMREL"].Set("N");  // the date had set it, and nobody writes to the dead
  }
}

bool PersonSave::Check() {
  Tidy();
  const std::optional<QString> report = ValidatePersonBeforeSave(f_, townCodeDefaulted_);
  if (!report) return false;
  report_ = *report;
  Complete();
  return true;
}

void PersonSave::Store(QStringList& notes) {
  duplicate_ = (edit_.Fresh() || f_.Changed("ORODC")) && IsBirthNumberOfAnother(person_, f_.Now("ORODC"));
  if (duplicate_) throw Abort();
  id_ = PostOsoba(person_, UsesPersonRegistry);
  if (id_ == kRegistryHoldsPerson) throw Abort();
  if (f_.Now("OZEMREL") == "A" && f_.Before("OZEMREL") != "A") {
    const QStringList running = WhatStillRuns(id_);
    if (!running.isEmpty()) notes << "Osoba je vedena jako zesnulá. Ještě je třeba ukončit:\r\n" + running.join("\r\n");
  }
  if (!edit_.Fresh() && f_.Changed("OOBC")) MarkDocumentsOfForeigner(id_);
  if (!edit_.Fresh()) FollowDiplomas(f_, id_, notes);
  if (edit_.Fresh() || !edit_.PersonHasStudies) return;
  const QStringList written = WriteItemHistories(f_, id_);
  if (!written.isEmpty()) notes << "Zápis do historie: " + written.join(", ");
}

void PersonSave::GiveMissingIdentifiers() {
  const OrganisationSettings& settings = Settings();
  const bool noLogin = f_.Now("OLOGIN").isEmpty();
  if (!(noLogin && !settings.CentralPasswordInstallations.Contains(InstallationCode)) &&
      !(f_.Now("OMAIL").isEmpty() && settings.ApplicantMailInstallations.Contains(InstallationCode)) &&
      !(f_.Now("OOSCISLO").isEmpty() && SameCode(settings.OrgFac15, CurrentFaculty))) {
    return;
  }
  if (noLogin && !GetSavedFieldValue("OLOGIN", edit_.Before).isEmpty()) {
    SetPersonLoginPassword({ .PersonId = QString::number(id_), .ValidTo = DateOrToday(true, {}) });
  }
  GenerateMissingIdentifiers(CurrentFaculty);
}

// Each step stands by itself: the person is saved whatever fails here.
void PersonSave::Afterwards() {
  const QString login = f_.Now("OLOGIN"), number = f_.Now("ORODC");
  Attempt([&] {
    const auto isNew = [&](const char* column) { return edit_.Fresh() || f_.Changed(column); };
    if (CheckUsedBirthNumbers && !number.isEmpty() && isNew("ORODC")) RecordUsedValue(number, UsedValue::BirthCode);
    if (CheckUsedLogins && !login.isEmpty() && isNew("OLOGIN")) RecordUsedValue(login, UsedValue::Login);
    if (!edit_.Fresh()) GiveMissingIdentifiers();
  });
  if (UsesPersonRegistry && PersonState.EditDeferredAtOpen) Attempt([&] { DoplnTituly(person_["OID_OSOBA"].AsInt()); });
  // An applicant who did not get the data box of his application is told so when the application is saved.
  if (!WorksOnApplications() || PersonState.KeptDataBoxId == f_.Now("ODS")) PersonState.KeptDataBoxId.clear();
  if (!report_.isEmpty()) Attempt([&] { MailChangesToReferents(person_, report_); });
  EndEdit(f_, mrOk);
  f_.OpenQOsoba(QString::number(id_));
  if (!PersonState.NewStudyPersonPending && !PersonState.EditDeferredAtOpen) RefreshHostList();
  if (HostMainWindow) KeepSaved(f_);
}

// The registry knows the person already: the user finds him there, and the new study goes on with him.
void PersonSave::ContinueWithRegistryPerson() {
  const QString number = f_.Now("ORODC"), prepared = f_.Now("OIDENT");
  const int found = FindPerson({ .FirstName = f_.Now("OJMENO"),
                                 .Surname = f_.Now("OPRIJMENI"),
                                 .BirthNumber = number,
                                 .IdentityCard = f_.Now("OOP"),
                                 .Passport = f_.Now(f_.Now("OCPAS1").isEmpty() ? "OCPAS2" : "OCPAS1"),
                                 .BirthDate = BirthNumberToDate(number) });
  PersonState.EditDeferred = true;
  if (found <= 0) return CancelPersonEdit();
  const QString local = Value("select OIDENT from OSOBA where OID_OSOBA = :ID", { { "ID", found } }).toString();
  const int id = FillStOsoba(
      { .Id = local.isEmpty() ? "-2" : local, .BirthNumber = number, .RegistryId = "*" + QString::number(found) });
  if (id < 0) return CancelPersonEdit();
  person_.Cancel();
  EndEdit(f_, mrOk);
  f_.OpenQOsoba(QString::number(id), true);
  if (prepared != PersonState.PersonId) DropPreparedRow(prepared);
  RefuseDeferredEdit();
}

static int savesBegun = 0;

void PersonSave::Run() {
  if (!LeaveFieldFor(f_.BOK)) return;
  ++savesBegun;
  if (SaveRecord(person_, { .Check = [this] { return Check(); },
                            .Store = [this](QStringList& notes) { Store(notes); },
                            .Afterwards = [this] { Afterwards(); } })) {
    return;
  }
  if (duplicate_) {
    ShowMsg("Mezitím někdo založil osobu se stejným rodným číslem, zopakujte akci ještě jednou.");
    CancelPersonEdit();
  } else if (id_ == kRegistryHoldsPerson) {
    ContinueWithRegistryPerson();
  } else if (PersonState.BulkImport && PersonHost.ShowImportWindow) {
    PersonHost.ShowImportWindow(false);  // it would hide the faulty item
    f_.BringToFront();
  }
}

void SaveEditedPerson() {
  if (PersonWindow().QOsoba.Editing()) PersonSave().Run();
}

void SaveAfterQuestion() {
  Later([begun = savesBegun] {
    if (FStudos && begun == savesBegun) SaveEditedPerson();
  });
}

bool ChangeShownPerson(const PersonChange& change) {
  TFStudos& f = PersonWindow();
  const QString id = PersonState.PersonId;
  if (!f.OpenQOsoba(id, UsesPersonRegistry)) return false;
  f.QOsoba.Edit();
  const bool saved = SaveRecord(f.QOsoba, { .Store =
                                                [&](QStringList& notes) {
                                                  change.Change(f.QOsoba);
                                                  PostOsoba(f.QOsoba, UsesPersonRegistry && change.Replicate);
                                                  if (change.AlsoStore) change.AlsoStore(notes);
                                                },
                                            .Failure = change.Failure });
  if (!saved) f.QOsoba.Cancel();
  f.OpenQOsoba(id);
  return saved;
}
