// The commands of the applicant window that open a shared window for the current application, or for the whole list.
#include "common/feature_switches.h"
#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/applicant_bulk_commands.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/bulk_fill/bulk_fill_templates.h"
#include "domain/bulk_fill/filled_records.h"
#include "domain/calendar/person_reservations.h"
#include "domain/calendar/reservations_page.h"
#include "domain/ceremonies/matriculation_dialog.h"
#include "domain/checks/error_lines_window.h"
#include "domain/letters/student/graduation_certificates.h"
#include "domain/persons/birth_district_fill.h"
#include "domain/persons/consent_values.h"
#include "domain/persons/notes_window.h"
#include "domain/persons/person_studies_window.h"
#include "domain/persons/person_window.h"
#include "domain/persons/photo_window.h"
#include "domain/persons/study_links_window.h"
#include "domain/reports/ad_hoc_sql.h"
#include "domain/reports/layout_maintenance.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/services/identity_documents.h"
#include "domain/staff/teacher_editor.h"
#include "programs/applicant/admission/admission_recount.h"
#include "programs/applicant/admission/common_exam_parts.h"
#include "programs/applicant/admission/school_points.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/record/application_edit_mode.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/debug_window.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// Both conditions change with the current application and user, so callers ask at the moment of
// the click and do not keep the answer.
static bool MayChange() { return CurrentRights.MayWrite(tbNUCHA) && ApplicationIsOpen(); }

// ---- the current application

static PhotoSubject ListedApplicant(TFUchazec& f) {
  // Everything is taken from the row of the list, so the result is wrong for an application just
  // being entered; the follower below passes an empty subject then. MayEdit looks at the right
  // alone, not at whether the application is open.
  return { .Person = f.Listed("UOIDENT").toInt(),
           .BirthNumber = f.Listed("URODC"),
           .Citizenship = f.Listed("UOBC"),
           .FirstName = f.Listed("UJMENO"),
           .Surname = f.Listed("UPRIJMENI"),
           .Faculty = f.Listed("UFAK"),
           .AdmissionYear = f.Listed("USKR"),
           .Programme = f.Listed("USTUPR"),
           .Kind = f.Listed("UDRUH"),
           .MayEdit = CurrentRights.MayWrite(tbNUCHA) };
}

static const ApplicationFollower follower([](ApplicationEvent event) {
  const bool entering = event == ApplicationEvent::EditMode && ApplicationEdit.Inserting;  // nobody in the list
  // Two events matter: a move to another row, and the start of a new application. Entering the
  // edit mode of an existing one changes neither the person nor the notes.
  if (event != ApplicationEvent::Row && !entering) return;
  // During entry the photo and the notes are emptied, as otherwise those of the applicant last
  // listed would seem to belong to the new one.
  FollowWithPhotoWindow(entering ? PhotoSubject() : ListedApplicant(*FUchazec));
  LoadNotesTexts(entering ? 0 : FUchazec->CurrentKey().toInt());
});

// Only the kind of notes is fixed when the menu is connected. The application and the right to
// change are found out at each click.
static Event ShowingNotes(bool specialNeeds) {
  return WithApplication([specialNeeds](TFUchazec& f) {
    OpenNotesWindow({ f.CurrentKey().toInt(), specialNeeds, MayChange() });
  });
}

// The handler keeps references to the edit and the label, so both have to live as long as the menu
// item that uses it.
static Event ShowingTeacher(TDBEdit& edit, TLabel& label) {
  return [&edit, &label](TComponent*) {
    const QString code = edit.Text().trimmed();
    if (code.isEmpty()) return void(ShowMsg(Quoted(label.Text()) + " není vyplněn"));
    // An unknown code, or a teacher without a faculty, gives an empty text here, and the current
    // faculty takes its place.
    const QString faculty = Value("select FAKULTA from ZAM where KOD = :CODE", { { "CODE", code } }).toString();
    EditTeacher({ code, DefaultIfEmpty(faculty, CurrentFaculty), CurrentRights.akStudUcit,
                  IsFeatureOn(Feature::TeachersArePersons) });
  };
}

// The lock on the application is tested before either dialog opens. Installations with ceremonies
// choose a term, starting from the one shown in the window; the others enter just a date.
static void ChooseMatriculation(TFUchazec& f) {
  if (!ApplicationIsOpen()) throw Error("Přihláška je uzamčena pro úpravy.");
  const Matriculated who{ f.CurrentKey().toInt(), f.Listed("USKR") };
  HasGraduationCeremonies ? EditMatriculationTerm(who, f.eUIdImat.Text()) : EnterMatriculationDate(who);
}

static void ConnectWindowsOfApplication(TFUchazec& window) {
  window.MUchKupony.OnClick =
      WithApplication([](TFUchazec& f) { ShowStudentPhoto(ListedApplicant(f), PhotoPanel::Coupons); }, "Není komu ...");
  window.MZivotopis.OnClick = window.TCV.OnClick = ShowingNotes(false);
  window.TUZvlastni.OnClick = ShowingNotes(true);
  // The notes window calls this back after saving, when the applicant window may already be
  // closed, hence the test of FUchazec.
  NotesSaved = [] {
    if (FUchazec) ReloadApplication();
  };
  window.TSkolitel1.OnClick = ShowingTeacher(window.EditUUcit, window.LUUcit);
  window.TSkolitel2.OnClick = ShowingTeacher(window.EditUUcit2, window.LUUcit2);
  window.TSmlouva.OnClick = WithApplication([](TFUchazec& f) {
    // The list's row is another applicant.
    if (ApplicationEdit.Inserting) return void(ShowMsg("Přihlášku je třeba nejprve uložit."));
    // USIDENT is read from the record of the application, not from the list, and the test above
    // ensures that the record is not a new, unsaved one.
    OpenAgreementChooser({ f.QUcha1["USIDENT"].AsInt(), f.CurrentKey().toInt(), MayChange() });
  });
  window.TAkce.OnClick = WithApplication([](TFUchazec& f) { OpenReservationRecords('U', f.CurrentKey().toInt()); });
  window.TUIdImat.OnClick = Refreshing(ChooseMatriculation);
  window.MStOsobaEdok.OnClick = [](TComponent*) { OpenEDokladySearch(); };
}

// ---- the list

static void ShareAndRecompute(const FilledApplication& filled, std::optional<bool>& movesTerms) {
  if (!filled.SharedColumns.isEmpty()) UlozSpolPrij(filled.Application, filled.SharedColumns, movesTerms);
  // Nobody is admitted by an examination that he has failed or not sat, also where the field has no limit.
  if (filled.Result == "10") {
    // The row is tested again inside the change, so a result that no longer is 10 by then stays as
    // it is.
    ChangeApplication(filled.Application, [](Dataset& row) {
      if (row["UVPR"].Text() == "10") row["UVPR"].Set(ResultIfGiven(row, "10"));
    });
  }
  // If the filling changed data of the person, all applications of that person are recounted,
  // otherwise just this one.
  if (filled.Recomputed)
    PracovniQuery(filled.PersonChanged ? Where("UOIDENT = :ID", { { "ID", filled.Person } })
                                       : Where("UIDENT = :ID", { { "ID", filled.Application } }));
  if (IsAdmittingResult(filled.Result)) {
    // The result is read again because the steps above may have replaced it. If 10 was filled in
    // but the correction stored a result that does not admit, the assessment is not resumed.
    const QVariant stored = Value("select UVPR from PRIHLASKA where UIDENT = :ID", { { "ID", filled.Application } });
    if (IsAdmittingResult(stored.toString())) ResumeAssessment(QString::number(filled.Application));
  }
  // Published has three states: without a value publication was not touched, while both true and
  // false are passed on.
  if (filled.Published) FollowPublication(filled.Application, *filled.Published);
}

// Only the answer yes limits the check to the condition of the list as shown.
static void CheckReferenceNumbers() {
  const bool listed = AskYesNo("Chcete kontrolu provést jen u vyfiltrovaných uchazečů", true);
  ShowNumberRangeCheck({ "NUCHA", "UCJ", listed ? ShownListCondition() : QString() });
}

// The question comes first because the search is slow. It starts from the person of the current
// row, not from the application.
static void ShowSharedReferenceNumbers(TFUchazec& f) {
  if (AskYesNo("Výpočet může trvat i několik minut. Chcete pokračovat", true))
    ShowDuplicateStudies({ f.Listed("UOIDENT"), 'J' });
}

static void ConnectCommandsOfList(TFUchazec& window) {
  window.MHromadne1.OnClick = [&window](TComponent*) {
    // Recording needs either of the two rights, and an item hidden elsewhere stays disabled too.
    // This is done when the menu opens, so it follows the current rights.
    window.MZaznamenaniDPM.SetEnabled(window.MZaznamenaniDPM.Visible() &&
                                      (CurrentRights.MayInsert(tbNUCHA) || CurrentRights.MayWrite(tbNUCHA)));
  };
  // Hands the shared bulk filling the two functions that are particular to applications: what to
  // do after each record, and how a grade average turns into points.
  FillingOfApplications = { ShareAndRecompute, [](int average) { return GradeAverageToPoints(average, 1); } };
  window.MHromVyplnovani.OnClick = [&window](TComponent*) {
    // The key is remembered before the templates open, since the filling can change the list.
    // Afterwards the selection returns to application 4711 if that was current; an empty key gives
    // 0 and is passed as -1.
    const int current = window.CurrentKey().toInt();
    ShowBulkFillTemplates();
    window.ShowListTab();
    RefreshApplicantSelection({ .Application = current ? current : -1 });
  };
  window.MHromVlozSouhlasU.OnClick = Refreshing([](TFUchazec&) { AddConsentToListedPeople(); });
  window.MHromPrilBez.OnClick = Refreshing([](TFUchazec&) { AddAttachmentsWithoutFile(); });
  window.MHromPrilSchval.OnClick = Refreshing([](TFUchazec&) { ApproveAttachmentsBulk(); });
  // This command and the one for certificates work directly on the query of the list, so they
  // cover the applicants selected there.
  window.MDoplnNarozeni.OnClick = Refreshing([](TFUchazec& f) { DoplnMistoNarozeni(f.QUchaVyber); }, {});
  window.MHromPotvrAbsUch.OnClick = [&window](TComponent*) { GenerateGraduationCertificates(window.QUchaVyber); };
  window.MDotazy.OnClick = [](TComponent*) { ShowFreeQueries(); };
  window.MKontrolCJ.OnClick = [](TComponent*) { CheckReferenceNumbers(); };
  window.MDuplCJ.OnClick = WithApplication(ShowSharedReferenceNumbers, "Není co počítat");
}

static const ApplicantCommands commands([](TFUchazec& f) {
  ConnectWindowsOfApplication(f);
  ConnectCommandsOfList(f);
  f.MRezSystem.OnClick = [](TComponent*) { ShowReservations(CurrentFaculty, 'U'); };
  f.MProSpravce.OnClick = [](TComponent*) { ShowSQLStat(); };
  f.MSpravaEDok.OnClick = [](TComponent*) { OpenEDokladyAdmin(); };
  // Outside a debug setup there is no such window, and its buttons are then simply not connected.
  if (TFLadeni* debug = DebugWindow()) {
    debug->b2.OnClick = [](TComponent*) {
      FUchazec->MStOsoba.Click();
      // The click before this may open no student window, so both its existence and its visibility
      // are tested.
      if (FStudos && FStudos->Visible()) FStudos->TZdravOmez.Click();
    };
    debug->b3.OnClick = [](TComponent*) { FUchazec->TZdravOmez.Click(); };
    debug->Button1.OnClick = [](TComponent*) { FUchazec->MHrom_gener_PDFrozhodnuti.Click(); };
  }
});
