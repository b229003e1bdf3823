// Joins the windows of one person to the student window: their commands, and that they follow the list.
#include "domain/persons/agreement_window.h"
#include "domain/persons/birth_district_fill.h"
#include "domain/persons/duplicate_counts.h"
#include "domain/persons/notes_window.h"
#include "domain/persons/other_studies.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/persons/photo_window.h"
#include "domain/persons/specific_needs.h"
#include "domain/persons/specific_needs_summary.h"
#include "domain/persons/undelivered_mail.h"
#include "domain/rules/study_codes.h"
#include "programs/student/changes/graduation_data_check.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "programs/student/window/study_header_indicators.h"
#include "programs/student/window/study_tabs.h"
#include "programs/student/window/window_rights.h"
#include "shell/message_window.h"
#include "shell/rights.h"

constexpr int kPhotoFieldGroup = 12;

// The study and its person both come from the list's row, not from the open record. With an empty
// list the key converts to 0 and the summary is asked for that.
static void ShowSpecificNeedsOfStudy(TFStudent& f) {
  const NeedsQuestion study{ .Kind = "S", .Id = f.CurrentKey().toInt(), .Person = ListedValue("OIDENT").toInt() };
  f.LZdravOmez.SetText(GetSpecificNeedsSummary(study));
}

static void EditSpecificNeedsOfStudy(TFStudent& f) {
  // The checks run from the loudest to the quietest: an unsaved study and a missing right end with
  // a message, an empty list just returns. The window also opens for an ended study, but then
  // MayEdit is false whatever the user's rights are. The label is read anew afterwards.
  RequireSavedStudy(f);
  if (CurrentRights.akZdravOmez == 0) throw Error("Nemáte nastavené právo \"Specifické potřeby\"");
  if (f.CurrentKey().isEmpty()) return;
  ShowSpecificNeeds({ .Record = f.Detail(),
                      .Kind = 'S',
                      .RecordId = f.CurrentKey(),
                      .PersonId = ListedValue("OIDENT"),
                      .MayEdit = MayEditSpecificNeeds() && !IsEnded(ListedValue("STAV")) });
  ShowSpecificNeedsOfStudy(f);
}

// Reads the current row of the list, so callers make sure first that CurrentKey is not empty.
static PhotoSubject ListedStudent(TFStudent& f) {
  Dataset& row = f.QStudVyber;
  return { .Person = row["SOIDENT"].AsInt(),
           .BirthNumber = row["SRODC"].Text(),
           .Citizenship = row["SOBC"].Text(),
           .FirstName = row["SJMENO"].Text(),
           .Surname = row["SPRIJMENI"].Text(),
           .Faculty = row["SFAK"].Text(),
           .AdmissionYear = row["SROKP"].Text(),
           .Programme = row["SSTUPR"].Text(),
           .Kind = row["SDRUH"].Text(),
           .MayEdit = CurrentRights.MayWriteGroup(kPhotoFieldGroup) };
}

// These commands do nothing but say so when the list is empty.
static Event ForListedStudent(const QString& refusal, const std::function<void(TFStudent&)>& command) {
  // The handler outlives this call, so it keeps its own copies of the refusal and the command. The
  // window is looked up through FStudent at the click. An unsaved study is refused before the key
  // is tested, because the listed row then belongs to somebody else.
  return [=](TComponent*) {
    RequireSavedStudy(*FStudent);
    if (FStudent->CurrentKey().isEmpty()) {
      ShowMsg(refusal);
    } else {
      command(*FStudent);
    }
  };
}

static void ConnectWindowsOfOneStudent(TFStudent& window) {
  const QString nobody = "Není vybrán žádný student";
  window.MStFoto.OnClick =
      ForListedStudent("Není komu ...", [](TFStudent& f) { ShowStudentPhoto(ListedStudent(f), PhotoPanel::Photo); });
  window.MStKupony.OnClick =
      ForListedStudent("Není komu ...", [](TFStudent& f) { ShowStudentPhoto(ListedStudent(f), PhotoPanel::Coupons); });
  window.MStJinaVS.OnClick = ForListedStudent(
      nobody, [](TFStudent& f) { ShowOtherStudies(ListedValue("OIDENT").toInt(), f.MayWrite("SOIDENT")); });
  window.MstNeZasil.OnClick = ForListedStudent(nobody, [](TFStudent& f) {
    const TPrava& rights = CurrentRights;
    // Any one of the three rights on tbSTUD is enough to edit the undelivered mail.
    ShowUndeliveredMail(f.QStudVyber, f.LidCJmeno.Text(),
                        rights.MayWrite(tbSTUD) || rights.MayInsert(tbSTUD) || rights.MayDelete(tbSTUD));
  });
  window.TSNotes.OnClick =
      ForListedStudent(nobody, [](TFStudent& f) { OpenNotesWindow({ .Record = f.CurrentKey().toInt() }); });
  window.TSStazSml.OnClick = [&window](TComponent*) {
    // The agreement's code is in the study's record, not in the list, so this command does not go
    // through ForListedStudent. A closed record counts as having no agreement.
    const QString agreement = window.QStud1.Active() ? window.QStud1["SSTAZSML"].Text() : QString();
    if (agreement.isEmpty()) {
      ShowMsg("Žádná smlouva není vybrána");
    } else {
      ShowAgreementDetail({ .Code = agreement });
    }
  };
  NotesSaved = [] {
    // Reading the list again is put off while a study is edited; the text below is shown in both
    // cases.
    if (!FStudent->Editing()) FStudent->RefreshList();  // the list marks who has a notebook
    ShowSpecialNeedsText();
  };
}

static void ConnectBatchesOverPersons(TFStudent& window) {
  window.MDoplnMNarozeni.OnClick = ForListedStudent("Prázdný výběr!!", [](TFStudent& f) {
    // After a run that reports success, the shown person and the study's record are closed before
    // the list is read, so that neither keeps values from before the batch.
    if (!DoplnMistoNarozeni(f.QStudVyber)) return;
    CloseShownPerson();
    f.QStud1.Close();
    f.RefreshList();
  });
  window.MDuplicity.OnClick = [](TComponent*) {
    if (!RecountPersonDuplicates()) return;
    CloseShownPerson();
    RefreshIfListed({ "SDUPL" });
  };
}

// A static object, so its constructor takes the lambda at program start, when there is no window
// yet; the handlers may be set only through the f that the lambda is given.
static const StudentCommands commands([](TFStudent& f) {
  ConnectWindowsOfOneStudent(f);
  ConnectBatchesOverPersons(f);
  f.TZdravOmez.OnClick = [&f](TComponent*) { EditSpecificNeedsOfStudy(f); };
  f.MStOsoba.OnClick = [](TComponent*) { ShowListedPerson(PersonMode::Show); };
  f.MStEditOsoba.OnClick = [](TComponent*) { ShowListedPerson(PersonMode::Edit); };
  PersonHost = { .QuickSelection = [] { FStudent->MRychlyFiltr.Click(); },
                 .RefreshData = [] { FStudent->MObnovaClick(); },
                 .SpecificNeedsChanged = [] { ShowSpecificNeedsOfStudy(*FStudent); },
                 .PersonShown = FollowGraduationDataCheck };
});

static const StudyFollower follower([](StudyEvent event) {
  // A new list moves just the person's window, while a change of row also moves the photo and the
  // notes. For a row event on an empty list the photo window gets a blank subject and the notes
  // are loaded for key 0, so nothing of the previous student stays.
  if (event == StudyEvent::Row || event == StudyEvent::NewList) FollowListedPerson();
  if (event != StudyEvent::Row) return;
  FollowWithPhotoWindow(FStudent->CurrentKey().isEmpty() ? PhotoSubject() : ListedStudent(*FStudent));
  LoadNotesTexts(FStudent->CurrentKey().toInt());
});
