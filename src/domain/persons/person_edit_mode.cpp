// Begins the edit of the person window: of a known person or of a new one, with the data of an application, of the
// filing office or of an identity document. The edit ends in person_save.cpp.
#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "domain/agenda/list_way.h"
#include "domain/persons/application_comparison.h"
#include "domain/persons/application_items.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_save.h"
#include "domain/persons/person_window.h"
#include "domain/rules/person_studies.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "platform/ui/message_keys.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"
#include "shell/session_state.h"

// True means that the caller must stop. The message is left out while a bulk import is active, but
// the edit is refused then as well.
bool RefuseDeferredEdit() {
  if (PersonState.EditDeferred && !PersonState.BulkImportActive) {
    ShowMsg("Opravit osobní údaje u již existující osoby bude možné až po založení nové přihlášky nebo studia");
  }
  return PersonState.EditDeferred;
}

// Says nothing unless the facts are protected. IsEmployee decides the wording throughout, so
// somebody who is both employee and student is described as an employee, with EmploymentText.
void WarnEmployeeOrStudent(bool cannotChange) {
  const PersonFacts& facts = PersonState.Facts;
  if (!facts.Protected()) return;
  const QString who = QString("Osoba je aktuálně ") + (facts.IsEmployee ? "zaměstnancem" : "studentem");
  const QString fact = cannotChange
                           ? "Tento údaj nelze změnit.\r\n" + who + " školy."
                           : "UPOZORNĚNÍ !\r\n" + who + " školy, proto nelze měnit některé základní osobní údaje.";
  ShowMsgLarge(fact + "\r\nV případě potřeby hlašte změny " + (facts.IsEmployee ? "personálnímu" : "studijnímu") +
               " oddělení: \r\n" + (facts.IsEmployee ? facts.EmploymentText : facts.ActiveStudiesText));
}

// Fills only columns that are null, so it can run on a known person and again after data were
// taken over. The order matters, because two defaults are derived from earlier ones: an empty OOBC
// becomes 203 and gives OOBCQ 1, while an OOBC of 999 gives 9. OTRVCR depends on OSTAT in the same
// way.
static void SetNewPersonDefaults(Dataset& person) {
  const auto preset = [&](const char* column, const char* value) {
    if (person[column].IsNull()) person[column].Set(value);
  };
  for (const char* flag : { "OISIC", "OPODEPSALISOUHLAS", "OZEMREL", "OCHMAIL", "OMAILNE" }) preset(flag, "N");
  preset("OJAKAADR", "T");
  preset("OUJAKAADR", "T");
  preset("OKOLCH", "0");
  preset("ORODST", "0");
  preset("OOBC", "203");
  preset("OOBCQ", person["OOBC"].Text() == "999" ? "9" : "1");
  preset("OVZDPR", "K");
  preset("OSTAT", "203");
  preset("OTRVCR", person["OSTAT"].Text() == "203" ? "A" : "N");
  if (!UsesPersonRegistry) preset("OSTATP", "203");
  if (PersonState.VisaTracking) preset("OVIZUMCR", "N");
  if (AtUniversity() && PersonState.Edit.NewPerson && PersonState.InternApplicationMode) {
    // The exit handler of EditORKrok takes 7777 for abroad, so this value does not make it fill
    // ORSTAT with 203.
    preset("ORKROK", "7777");
    preset("OOBEC", "999999");
  }
}

// Red labels show which columns came from the application; none turns them all black again.
static void ColourItemLabels(TFStudos& f, const QStringList& columns) {
  for (TComponent* component : f.Components) {
    auto* label = dynamic_cast<TLabel*>(component);
    TControl* field = label ? label->FocusControl() : nullptr;
    // A field is reached only through a label whose FocusControl points to it. Without such a
    // label it never changes colour.
    if (!field) continue;
    TControl* caption = dynamic_cast<TCheckBox*>(field) || field == &f.rgOJakaAdr ? field : label;
    caption->SetInk(columns.contains(ColumnOf(*field)) ? clRed : clWindowText);
  }
}

// Both callers take this snapshot after the defaults and before the entered or application values.
// The defaults therefore belong to the old state, while what is taken over later can show as a
// change. ConfirmLogin returns to AcceptedLogin when the user refuses a new login.
static void RememberOldValues(TFStudos& f) {
  PersonState.Edit.Before = SaveFieldValues(f.QOsoba);
  PersonState.Edit.AcceptedLogin = f.Now("OLOGIN");
}

static void BeginNewPerson(TFStudos& f) {
  Dataset& person = f.QOsoba;
  const EnteredPerson& entered = PersonState.Entered;
  if (f.HasPerson()) {  // the row that the registry has prepared
    person.Edit();
  } else {
    person.Insert();
    person["OID_OSOBA"].Set(0);
    person["OIDENT"].Set(0);
  }
  SetNewPersonDefaults(person);
  RememberOldValues(f);
  // The entered values are written even when they are empty, so they also replace what a row
  // prepared by the registry holds.
  person["ORODC"].Set(entered.BirthNumber);
  // A birth number takes precedence over the entered date, which counts only where there is no
  // number.
  person["ODATNAR"].Set(entered.BirthNumber.isEmpty() ? entered.BirthDate : BirthNumberToDate(entered.BirthNumber));
  person["OPOHL"].Set(entered.Sex);
  person["OOBCIDOS"].Set(entered.ForeignId);
  person["OSDELENI"].Clear();
  if (PersonState.Edit.ApplicationLoaded) {
    PersonState.Edit.ApplicationBirthState = ApplicationValue(f.QW, "RSTAT");
    // The application comes after the entered values, so its items win where both supply the same
    // column.
    for (const QString& item : PersonalItemsOf(f.QW)) CopyApplicationItem(f.QW, item, person);
    // The defaults ran before the application was copied. An empty row has by now OOBC 203 with
    // OOBCQ 1, and if the application brings 999, the qualifier has to follow it to 9.
    if (f.Now("OOBC") == "999") person["OOBCQ"].Set("9");
  }
  PersonFacts& facts = PersonState.Facts;
  facts.RegisterStudent = IsDegreeStudy(entered.StudyKind);
  facts.RegisterRelevant = IsOneOf(entered.StudyKind, "BDMNIP");
  f.LMatricni.SetText(WorksOnApplications() ? "Matriční uchazeč" : "Matriční student");
  f.ShowCaption(false);
}

// What follows from taking the chosen items; the columns that the user should look at.
static QStringList TakeOverApplicationData(TFStudos& f, const ChosenItems& chosen) {
  Dataset& person = f.QOsoba;
  QStringList columns;
  for (const QString& item : chosen.Items) columns << CopyApplicationItem(f.QW, item, person, chosen.PassportColumn);
  // Only a person with studies gets a date here, and only while the switch is off. An item that
  // was taken but does not differ from the old value leaves its date alone; a citizenship that
  // differs sets ODOBC to today and has it coloured as well.
  if (PersonState.Edit.PersonHasStudies && !IsFeatureOn(Feature::DatedPersonChanges)) {
    for (const auto& [item, date] : { std::pair("OOBC", "ODOBC"), { "OTRVCR", "ODTRVCR" } }) {
      if (!f.Changed(item)) continue;
      person[date].Set(Clock().date());
      columns << date;
    }
  }
  if (!UsesPersonRegistry && !person["OCOBEC"].IsNull() && (f.Changed("OMESTO") || f.Changed("OULICE"))) {
    person["OCOBEC"].Clear();  // it belonged to the former address
    columns << "OCOBEC";
  }
  return columns;
}

// False: the user gave up the comparison with the application.
static bool BeginKnownPerson(TFStudos& f) {
  Dataset& person = f.QOsoba;
  const EnteredPerson& entered = PersonState.Entered;
  person.Edit();
  SetNewPersonDefaults(person);
  RememberOldValues(f);
  // Without an application the only entered value written to a known person is the birth number of
  // a foreigner. The rest of the row stays as it was read, apart from the defaults.
  if (!PersonState.Edit.ApplicationLoaded) {
    if (entered.CitizenshipMarker == kForeigner && !entered.BirthNumber.isEmpty())
      SetBirthNumber(person, entered.BirthNumber);
    return true;
  }
  PersonState.Edit.ApplicationBirthState = ApplicationValue(f.QW, "RSTAT");
  const std::optional<ChosenItems> chosen = CompareApplicationWithPerson(person, f.QW, PersonState.Facts);
  // The row is already in edit at this point. False travels through BeginPersonEdit to EditPerson,
  // whose guard cancels the edit.
  if (!chosen) {
    if (PersonHost.DeleteNewApplication) PersonHost.DeleteNewApplication();
    return false;
  }
  // The entered identifier only fills a gap and never replaces one that the person already has.
  if (person["OOBCIDOS"].IsNull()) person["OOBCIDOS"].Set(entered.ForeignId);
  ColourItemLabels(f, TakeOverApplicationData(f, *chosen));
  // A second pass fills what the take-over has left null. These values come after the snapshot, so
  // they are not part of the old state.
  SetNewPersonDefaults(person);
  return true;
}

// Does nothing when the host offers no inbox or the inbox holds no sender. Only filled values are
// written, so a missing one does not erase what the row already has. Empty house numbers are
// dropped before joining: 12 and 5 give 12/5, while 5 alone gives 5 without a slash.
static void FillFromInboxBuffer(Dataset& person) {
  const std::optional<InboxPerson> sender = PersonHost.Inbox ? PersonHost.Inbox() : std::nullopt;
  if (!sender) return;
  QStringList numbers{ sender->DescriptiveNumber, sender->OrientationNumber };
  numbers.removeAll(QString());
  const std::pair<const char*, QString> values[] = {
    { "OJMENO", sender->FirstName },        { "OPRIJMENI", sender->Surname }, { "OULICE", sender->Street },
    { "OCPORI", numbers.join('/') },        { "OMESTO", sender->Town },       { "OPSC", sender->Postcode },
    { "OSTAT", sender->Country.toUpper() },
  };
  for (const auto& [column, value] : values) {
    if (!value.isEmpty()) person[column].Set(value);
  }
}

bool TFStudos::BeginPersonEdit() {
  PersonEdit& edit = PersonState.Edit;
  const bool inserted = edit.NewPerson && !UsesPersonRegistry;
  // A new person without the registry is opened with an empty identifier. A failed opening is then
  // accepted as long as the dataset is active, because BeginNewPerson inserts the row itself.
  if (!OpenQOsoba(inserted ? QString() : PersonState.PersonId, UsesPersonRegistry) && !(inserted && QOsoba.Active()))
    return false;
  PersonState.KeptTitles.clear();
  PersonState.KeptDataBoxId.clear();
  if (!PersonState.BulkImport) WarnEmployeeOrStudent(false);
  // An empty or non-numeric identifier becomes 0, which exempts a new person from the refusal
  // below.
  const int person = PersonState.PersonId.toInt();
  const PersonStudies studies = CountPersonStudies(person, 'A');
  if (person > 0 && !studies.Any && studies.Count < 0) return false;  // his changes would get no history
  edit.PersonHasStudies = studies.Any;
  // Somebody taken from the registry is begun like a new person only without an application. With
  // one, he goes through the comparison, so the user chooses what is taken over.
  if (edit.NewPerson || (edit.TakeFromRegistry && !edit.ApplicationLoaded)) {
    BeginNewPerson(*this);
  } else if (!BeginKnownPerson(*this)) {
    return false;
  }
  if (PersonState.NewStudyPersonPending) FillFromInboxBuffer(QOsoba);
  // The keys are columns of QOsoba. These values are written last, so they win over the
  // application and the inbox. It must happen after the row has been put into edit above.
  for (auto value = eDok.begin(); value != eDok.end(); ++value) QOsoba[value.key()].Set(value.value());
  OsobaNastavPodlePrav(false);
  NameFieldsByLabels(*this, QOsoba);
  SetEditMode(true);
  ShowMarks();
  if (PersonState.NewStudyPersonPending) Notes.SetActivePage(tsAdresa);
  return true;
}

bool TFStudos::EditPerson() {
  // The guard is set before BeginPersonEdit, so it also cleans up after a refused or abandoned
  // start. At a normal end it runs after Show or Close, which means PersonState.Edit is still
  // filled during the whole edit.
  const auto end = qScopeGuard([&] {  // also after an error, nothing of this edit reaches the next one
    if (QOsoba.Editing()) Attempt([this] { CancelPersonEdit(); });
    QW.Close();
    PersonState.Edit = {};
    PersonState.Entered.BirthNumber.clear();
    PersonState.Entered.BirthDate = {};
    ColourItemLabels(*this, {});
  });
  ReturnUser(*this);
  if (!BeginPersonEdit()) return false;
  // A new study or application is typed next. This window would cover it and take its keys.
  const bool stays = eDok.isEmpty() && !PersonState.NewStudyPersonPending;
  const bool saved = ShowForEdit() == mrOk;
  if (PersonState.BulkImport && PersonHost.ShowImportWindow) PersonHost.ShowImportWindow(true);
  if (stays)
    Show();
  else
    Close();
  return saved;
}

void TFStudos::BOpravaClick(TComponent*) {
  // The refusal comes before the resets, so an edit that is still deferred keeps its state.
  if (RefuseDeferredEdit()) return;
  NameWhoStandsIn(this);
  // Nothing of an application that was taken over before belongs to this person.
  PersonState.Edit = {};
  PersonState.Entered = {};
  PersonState.BulkImport = PersonState.BulkImportActive = PersonState.EditDeferredAtOpen = false;
  EditPerson();
}
