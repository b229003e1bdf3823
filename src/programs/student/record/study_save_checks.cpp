/*
 * Decides whether the study in edit may be posted, and fills in columns of its row on the way.
 * ValidateStudyBeforeSave builds a SaveChecks, whose Run takes it through the tabs in a fixed
 * order; the first check that returns false ends the run, so later ones neither ask nor write. The
 * checks are not read-only: some set columns that later ones depend on, such as SFID, by which the
 * register codes are looked up. Those codes and the user's answer about a changed programme are
 * kept in the object and used by the steps that follow. Whoever calls it has to read the row again
 * afterwards.
 */
#include "programs/student/record/study_save_checks.h"

#include "common/feature_switches.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/persons/change_date_dialog.h"
#include "domain/rules/credit_studies.h"
#include "domain/rules/diploma_number.h"
#include "domain/rules/offered_courses.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_state.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/study_state_checks.h"
#include "domain/validation/value_checks.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/record/study_save_steps.h"
#include "programs/student/record/study_withdrawal.h"
#include "programs/student/window/study_header.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Collects the entries that must not be empty, each with the name that the user is told. The list
// depends on what the row holds at the moment: without a next state, a current state P asks for
// its end and its reason besides the state, its first day, the academic year and the year of
// study, while Z asks for a reason but no end.
std::vector<CheckedItem> RequiredInStudy() {
  TFStudent& f = *FStudent;
  const QString kind = f.QStud1["SDRUH"].Text().left(1);
  std::vector<CheckedItem> items;
  const auto need = [&](TControl& control, const QString& label) { items.push_back({ control, label }); };
  // Tag -1 is the mark that CheckAdmission takes for an editable control. One without it is not
  // demanded, since the user could not fill it.
  if (f.EditSDSTUPR.Tag == -1) need(f.EditSDSTUPR, "datum zápisu do st. programu - studia");
  if (f.EditSROKP.Tag == -1) need(f.EditSROKP, "rok přijetí na fakultu");
  if (IsDegreeStudy(kind)) need(f.EditSFINANCE, "financování studia");
  if (IsOneOf(kind, "BMND")) need(f.CBSVzdPredch, "předchozí vzdělání");
  // The return leaves out everything about the current state as soon as a next state is entered,
  // so what is added below is required only while SNSTAV is empty.
  if (!f.QStud1["SNSTAV"].IsNull()) return items;  // a study of the next year only
  // While the panel of the next state is visible, the message names both states, because entering
  // the next one lifts this requirement, too.
  need(f.cbSStav, f.PanelNstav.Visible() ? "studijní stav nebo NOVÝ studijní stav" : "studijní stav");
  need(f.editSDStav, "od kdy platí studijní stav");
  const QChar state = f.QStud1["SSTAV"].AsLetter();
  if (IsOneOf(state, "PV")) need(f.editSDoStav, "do kdy platí studijní stav");
  if (state == 'P') need(f.cbSPStav, "důvod přerušení");
  if (state == 'Z') need(f.cbSZstav, "důvod zanechání");
  need(f.EditSSkr, "akademický rok");
  need(f.EditSRoc, "ročník");
  return items;
}

// Runs before the checks, so that they meet the year and the credit flag that it sets. The last
// rule compares the year of SDSTAV less six months with SROKP: with SROKP 2024 and SSKR 2023, a
// new study from 1 July 2024 gives 1 January 2024 and moves to SSKR 2024, while 30 June gives 30
// December 2023 and stays in 2023.
void SaveChecks::Prepare() {
  // StudyEdit outlives a refused save. StoreStateChange passes this thesis on to
  // CompleteGraduation, so one left from an earlier attempt must not survive into this one.
  StudyEdit.ThesisToFinalise = 0;
  // Only a new study has its flag worked out from faculty, kind and admission year; a stored one
  // keeps the flag it has.
  if (new_)
    row_["SKREDITNI"].Set(IsCreditStudy({ .Faculty = study_.Faculty,
                                          .Kind = study_.Kind,
                                          .AdmissionYear = row_["SROKP"].AsInt(),
                                          .OwnFlag = row_["SKREDITNI"].AsFlag() })
                              ? "A"
                              : "N");
  // A study that has only a next state belongs to the coming academic year: with pmAktSkr 2023 it
  // gets 2024.
  if (Now("SSTAV").isEmpty() && !Now("SNSTAV").isEmpty()) row_["SSKR"].Set(study_.Rules.pmAktSkr + 1);
  // Whoever is entered in summer for the coming year, mostly for a stay, begins in it, as admitted applicants do. Else
  // September's advance would take him into his second year.
  if (new_ && row_["SROKP"].AsInt() > row_["SSKR"].AsInt() &&
      DateNow("SDSTAV").addMonths(-6).year() == row_["SROKP"].AsInt())
    row_["SSKR"].Set(Now("SROKP"));
}

// Checks a value that is kept in the history together with the day since which it holds. Value and
// day are compared with what was saved, and CheckHistoryValidFrom judges the two differences
// against the history rows of the given type and subtype. A new study has no earlier value to be
// replaced, so it passes at once.
bool SaveChecks::HoldsSince(const Tracked& value) const {
  if (new_) return true;
  const auto changed = [](const TDBEdit& edit) {
    return edit.BoundField()->Text() != GetSavedFieldValue(edit.BoundField()->Name);
  };
  const bool valueChanged = changed(value.Value);
  if (valueChanged && value.Value.Visible()) {  // the user may be led to the date
    value.Since.SetVisible(true);
    value.SinceLabel.SetVisible(true);
  }
  // Only for an ended study is SDSTAV the day of its end. In any other state it is the day when
  // that state began, so a null date is passed instead.
  const QDate end = IsEnded(Now("SSTAV")) ? DateNow("SDSTAV") : QDate();
  return CheckHistoryValidFrom({ .Control = value.Since, .Label = value.Name },
                               { .Id = study_.Id,
                                 .Type = value.Type,
                                 .Subtype = value.Subtype,
                                 .ValueChanged = valueChanged,
                                 .DateChanged = changed(value.Since),
                                 .Enrolled = DateNow("SDSTUPR"),
                                 .End = end,
                                 .Replaced = DateOf(GetSavedFieldValue(value.Since.BoundField()->Name)) });
}

// ---- the tab "Škola"

// Faculty, kind and form can be typed: what the study takes from the parameters of its field must be theirs.
void SaveChecks::TakeFieldParams() {
  // The four codes that tie SFID to the study. Faculty and kind come from the study being checked,
  // form and field from the row as typed.
  const std::pair<const char*, QString> codes[] = {
    { "FAKULTA", study_.Faculty }, { "DRUH", study_.Kind }, { "FST", Now("SFST") }, { "OBOR", Now("SOBOR") }
  };
  // An SFID that agrees in all four is kept. A single difference, such as a newly typed form, is
  // enough to look for another one.
  if (std::all_of(std::begin(codes), std::end(codes),
                  [&](const auto& code) { return GetCodeListColumn("FDOP", Now("SFID"), code.first) == code.second; }))
    return;
  // When nothing is found, the former SFID stays in the row, and CheckRegisterCodes goes by it.
  if (const auto field = FindFieldParams(
          { .Faculty = study_.Faculty, .Kind = study_.Kind, .Form = Now("SFST"), .Field = Now("SOBOR") },
          UsedFor::Students))
    row_["SFID"].Set(field->Fid);
}

// The field is checked against faculty, kind and form before TakeFieldParams looks up the SFID, so
// the lookup works with a combination that has passed. This has to come before CheckRegisterCodes,
// which reads that SFID.
bool SaveChecks::CheckField() {
  // An ended study whose faculty, kind, form and field are untouched skips the check of its field,
  // so a correction elsewhere in it is not held up by a field that would no longer pass. It keeps
  // its SFID as well.
  const bool endedAsBefore =
      !new_ && IsEnded(Now("SSTAV")) && !Changed("SFAK") && !Changed("SDRUH") && !Changed("SFST") && !Changed("SOBOR");
  if (!HoldsSince({ f_.EditSFST, f_.EditSDDruhFST, f_.LSDDruhFST, "M", "F", "FST" })) return false;
  if (!endedAsBefore) {
    if (!CheckFieldOfStudy({ f_.editSObor, "obor studia", true },
                           { .Faculty = study_.Faculty, .Kind = study_.Kind, .Form = Now("SFST") }, UsedFor::Students))
      return false;
    TakeFieldParams();
  }
  // A field entered for the first time replaces nothing, so no day of change is asked for.
  return (Before("SOBOR").isEmpty() ||
          HoldsSince({ f_.editSObor, f_.EditSDObor, f_.LSDObor, "M", "O", "obor studia" })) &&
         CheckCodeEdit({ f_.EditSCZV, Quoted(f_.LSCZV.Caption()) }, { .Table = "CZV", .OtherFocus = &f_.BTSCzv },
                       &f_.EditSFAK) &&
         CheckInteruniversityStudy(study_);
}

// Entries that cannot be edited are passed over, as the user could not correct them. The day of
// enrolment is checked before the year of admission, because the year is then compared with that
// day.
bool SaveChecks::CheckAdmission() {
  const auto editable = [](const TControl& edit) { return edit.Tag == -1; };
  // It lies ahead for whoever is only admitted.
  const DateRule ofEnrolment{ .After = Changed("SDSTUPR") ? Future::Asked : Future::Allowed };
  return (!editable(f_.EditSDSTUPR) ||
          CheckDateEdit({ f_.EditSDSTUPR, "datum zápisu do st. programu - studia", true }, ofEnrolment)) &&
         (!editable(f_.EditSROKP) || CheckYearNearDate({ f_.EditSROKP, "Rok přijetí na fakultu", true },
                                                       "Vyplňte podle zápisu do stud. programu", DateNow("SDSTUPR"))) &&
         (!editable(f_.EditSBEH) || CheckIntRange({ f_.EditSBEH, "běh přijímacího řízení", true }, 1, 2)) &&
         CheckFollowUpProgramme(study_);
}

// Each of the two financing codes is checked, with the rules that depend on it, before its
// HoldsSince, so the day of a change is judged only for a value that stands.
bool SaveChecks::CheckFinancing() {
  return CheckCodeEdit({ f_.EditSFINANCE, "financování studia", IsDegreeStudy(study_.Kind) },
                       { .Table = "FINANCE", .OtherFocus = &f_.BTSFinance }, nullptr) &&
         CheckFinancingAndLanguage(study_) && CheckFinancing12(study_) && CheckFinancing13() &&
         HoldsSince({ f_.EditSFINANCE, f_.EditSDFinance, f_.LSDFinance, "M", "N", "financování studia" }) &&
         CheckCodeEdit({ f_.editSFinanceDok, f_.LSFinanceDok.Caption() },
                       { .Table = "FINANCEDOK", .OtherFocus = &f_.btSFinanceDok }, nullptr) &&
         CheckDoctoralFinancing(study_) &&
         // The same rows of the history.
         HoldsSince(
             { f_.editSFinanceDok, f_.editSDFinanceDok, f_.LSDFinanceDok, "M", "N", "financování studia doktorandů" });
}

bool SaveChecks::CheckPreviousStudyAndTeaching() {
  const QString education = Now("SVZDPREDCH");
  // An empty string has no first character to read, so a study without previous education passes a
  // blank to CheckPreviousEducation.
  return CheckCodeListBinding(f_.CBSVzdPredch, "předchozí vzdělání") &&
         CheckPreviousEducation(&f_.CBSVzdPredch, education.isEmpty() ? QChar(' ') : education[0], study_.Kind,
                                "předchozí vzdělání") &&
         CheckCodeListBinding(f_.btSStatVzdPr, "Stát předchozího vzdělávání") &&
         CheckCodeListBinding(f_.BTSVyobec, "kód obce místa výuky") &&
         HoldsSince({ f_.EditSVYOBEC, f_.EditSDVyObec, f_.LSDVyObec, "M", "M", "obec výuky" }) &&
         CheckComboSelected(f_.CBSVyJazyk, "jazyk výuky") &&
         HoldsSince({ f_.EditSVyJazyk, f_.EditSDVyJazyk, f_.LSDVyJazyk, "M", "J", "jazyk výuky" });
}

// ---- the tabs "Studium" and "Informace"

bool SaveChecks::CheckTeachers() {
  // The faculty entry goes along with the teacher's code only where AtUniversity holds; elsewhere
  // null is passed, as for the financing codes. For both teachers the code is checked before its
  // day in the history.
  return CheckDateEdit({ f_.EditSDTiskPromoce, "Datum tisku pozvánky na promoci" }) &&
         CheckCodeListBinding(f_.BTSRef, "referent") &&
         CheckCodeEdit({ f_.EditSucit, Quoted(f_.LSUcit.Caption()) }, { .Table = "ZAM", .OtherFocus = &f_.BTSUcit },
                       AtUniversity() ? &f_.EditSFAK : nullptr) &&
         CheckSupervisorDate() &&
         HoldsSince({ f_.EditSucit, f_.EditSDUcit, f_.LSDUcit, "U", "S", "\"učitel/školitel\"" }) &&
         WarnSupervisorHistory(study_) && CheckCodeListBinding(f_.BTSUcit2, Quoted(f_.LSUcit2.Caption())) &&
         HoldsSince({ f_.EditSucit2, f_.EditSDUcit2, f_.LSDUcit2, "U", "K", "\"učitel/školitel 2\"" }) &&
         CheckCodeListBinding(f_.BTsustav, "ústav") && CheckCodeListBinding(f_.BTsustav2, "ústav 2");
}

// In autumn an end in spring is typed without its year, and in January a beginning in December.
bool SaveChecks::AcceptsYear(YearQuestion isRight, TDBEdit& edit, const QString& label, const char* column) {
  // An unchanged date passes without the question. Otherwise an unusual but correct date would be
  // asked about again at every later save.
  return !Changed(column) || isRight({ edit, label }, DateNow(column));
}

// The sheets of December are often typed in January.
bool SaveChecks::AcceptsEnrolments() {
  const std::tuple<TDBEdit*, TLabel*, const char*> days[] = { { &f_.EditSDZapis, &f_.LZapisAkt, "SDZAPIS" },
                                                              { &f_.EditSDZapis2, &f_.LZapisLeto, "SDZAPIS2" },
                                                              { &f_.EditSDNZapis, &f_.LZapisNovy, "SDNZAPIS" },
                                                              { &f_.EditSDZadostPoPrer, &f_.LSDZadostPoPrer,
                                                                "SDZADOSTPOPRER" } };
  // The days are asked about in the order of the table, and the first one that is not accepted
  // ends the questions and the save.
  return std::ranges::all_of(days, [this](const auto& day) {
    const auto& [edit, label, column] = day;
    return AcceptsYear(AcceptsComingDay, *edit, label->Caption(), column);
  });
}

bool SaveChecks::CheckSocialScholarship() {
  const DateRule anyDay{ .After = Future::Allowed };
  const QString begin = "datum od (soc. stipendium)", end = "datum do (soc. stipendium)";
  // Both days must pass by themselves before they are compared. The comparison runs only for an
  // end that was changed and is not empty; an open end is allowed. AcceptsPeriod comes last and
  // sees the pair even when neither day was changed.
  return CheckDateEdit({ f_.EditSDSocStip, begin }, anyDay) && CheckDateEdit({ f_.EditSDoSocStip, end }, anyDay) &&
         (!Changed("SDOSOCSTIP") || Now("SDOSOCSTIP").isEmpty() ||
          CheckDateNotBefore(f_.EditSDoSocStip, "Konec sociálního stipendia musí být >= než\r\njeho začátek, tj.",
                             DateNow("SDSOCSTIP"))) &&
         AcceptsYear(AcceptsComingDay, f_.EditSDSocStip, begin, "SDSOCSTIP") &&
         AcceptsPeriod("Sociální stipendium", f_.EditSDSocStip, f_.EditSDoSocStip);
}

// The social scholarship is checked here first, whether or not the study has an individual plan.
bool SaveChecks::CheckIndividualPlan() {
  const DateRule anyDay{ .After = Future::Allowed };
  if (!CheckSocialScholarship() || !CheckIspDates()) return false;
  const QString reason = Now("SISP");
  // Without a reason there is no plan, so its days are neither required nor compared.
  if (reason.isEmpty()) return true;
  // The beginning is always required here, the end only for reason R. For other reasons an empty
  // end passes and its comparison with the beginning is skipped.
  return CheckDateEdit({ f_.EditSDISP, "začátek ISP", true }, anyDay) &&
         CheckDateNotBefore(f_.EditSDISP, "Začátek ISP musí být >= než\r\nzápis do stud. programu, tj.",
                            DateNow("SDSTUPR")) &&
         CheckDateEdit({ f_.EditSDOISP, "konec ISP", reason == "R" }, anyDay) &&
         (Now("SDOISP").isEmpty() ||
          CheckDateNotBefore(f_.EditSDOISP, "Konec ISP musí být >= než\r\nzačátek ISP, tj.", DateNow("SDISP"))) &&
         AcceptsYear(AcceptsComingDay, f_.EditSDISP, "začátek ISP", "SDISP") &&
         AcceptsPeriod("ISP", f_.EditSDISP, f_.EditSDOISP);
}

bool SaveChecks::CheckSupplements() {
  // The day of handover raises no question while it equals that of the ceremony, which includes
  // both being empty. With a ceremony on 20 May, a handover on 20 May passes at once, while a
  // changed one on 27 May goes to AcceptsYear.
  return CheckStudyPlan(study_) && CheckCodeListBinding(f_.cbSKonecRigo, f_.LSKonecRigo.Caption()) &&
         CheckTypedDiplomaNumber(row_, f_.EditSDipl) &&
         (!AtUniversity() ||
          CheckCeremonyDate({ f_.EditSDDipl },
                            { .Term = Now("SIDDIPL"), .State = Now("SSTAV"), .NextState = Now("SNSTAV") })) &&
         (DateNow("SDDIPLPREDAN") == DateNow("SDDIPL") ||  // that of the chosen ceremony
          AcceptsYear(AcceptsComingDay, f_.EditSDDiplPredan, f_.LSDDiplPredan.Caption(), "SDDIPLPREDAN")) &&
         CheckCodeListBinding(f_.BTSSRez1, "dopl.údaj 1") && CheckCodeListBinding(f_.BTSSRez2, "dopl.údaj 2") &&
         CheckCodeListBinding(f_.BTSSRez3, "dopl.údaj 3") && CheckDateEdit({ f_.EditSDREZ1, f_.LSDRez1.Caption() }) &&
         CheckDateEdit({ f_.EditSDREZ2, f_.LSDRez2.Caption() }) &&
         CheckDateEdit({ f_.EditSDPosta, f_.LSDPosta.Caption() }) &&
         CheckCodeListBinding(f_.BTSAbsVS, "absolvovaná fakulta") &&
         CheckCodeListBinding(f_.BTSAbsStuPr, "studijní program") &&
         CheckAcademicYear({ f_.EditSAbsRok, "rok ukončení" }) &&
         CheckCodeListBinding(f_.cbSVPR, "rozhodnutí děkana v 1. stupni") &&
         CheckCodeListBinding(f_.CBSVPRDop, "rozhodnutí v doplňovacím řízení") &&
         CheckCodeListBinding(f_.CBSVPRPrezk, "rozhodnutí v odvolání");
}

// ---- programme and field in the ministry's register

bool SaveChecks::CheckRegisterCodes() {
  // Fills codes_ from SFID and the year of admission. ConfirmProgrammeChange,
  // CheckSpecialisations, WriteRegisterCodes and CheckCourse use them, so this has to succeed
  // before any of those runs.
  if (!CheckSimsCodes(Now("SFID"), row_["SROKP"].AsInt(), AccreditedFor::Existence, codes_)) return false;
  // CheckDuplicateProgramme answers true when it objects, unlike the other checks, hence the
  // negation.
  return !CheckDuplicateProgramme({ .Faculty = study_.Faculty,
                                    .Programme = codes_.Programme,
                                    .Kind = study_.Kind,
                                    .Person = row_["SOIDENT"].AsInt(),
                                    .Study = study_.Id,
                                    .Enrolled = DateNow("SDSTUPR"),
                                    .Purpose = DuplicateFor::NewStudy });
}

bool SaveChecks::ConfirmProgrammeChange() {
  // A new study has no former programme to lose, and other kinds of study or those without a
  // current state are not asked about either.
  if (new_ || !IsDegreeStudy(study_.Kind) || Now("SSTAV").isEmpty()) return true;
  const QString before = Before("SSTUPR"), secondBefore = Before("SSTUPR2");
  // An empty former code does not count as a change, so filling one in for the first time raises
  // no question. Going from one programme to the same one plus a second passes, too; replacing or
  // losing a stored code does not.
  if ((before.isEmpty() || before == codes_.Programme) && (secondBefore.isEmpty() || secondBefore == codes_.Programme2))
    return true;
  if (IsDebugSession)
    ShowMsg("sstupr " + before + " " + codes_.Programme + "\r\nsstupr2 " + secondBefore + " " + codes_.Programme2);
  // A changed kind explains the new programme by itself, so the question is tied to the button
  // btFID. With the same kind it is tied to the field, and its wording depends on whether another
  // study is being merged into this one.
  if (study_.Kind != Before("SDRUH").left(1)) {
    programmeChanged_ = ConfirmButtonAction(
        f_.btFID, "Mění se stud. program - problémy v matrice MŠ.\r\nOpravdu chcete změnit st. program studenta");
  } else {
    programmeChanged_ = ConfirmEditValue(
        f_.editSObor,
        StudyEdit.MergeSourceStudyId.isEmpty()
            ? "Změnou oboru se změní st. program.\r\nPoužijte \"Nové studium - převod\".\r\nOpravdu chcete opravit chybu a změnit st. program"
            : "Dojde ke změně studijního programu. Přejete si pokračovat");
  }
  // The answer is also kept for CheckSpecialisations, which passes it on as AskToClear.
  return programmeChanged_;
}

bool SaveChecks::CheckSpecialisations() {
  if (!CheckSpecializationForProgramme({ f_.editSOborSpec }, { .Faculty = study_.Faculty,
                                                               .Programme = codes_.Programme,
                                                               .MainField = Now("SOBOR"),
                                                               .MainFieldInRegister = codes_.Field1,
                                                               .NewFocus = Now("SSPECPUL1"),
                                                               .AskToClear = programmeChanged_ }))
    return false;
  // It goes with the field that the student had chosen, and could not be corrected beside another one.
  if (Now("SOBORSPEC").isEmpty() && f_.EditSSpecPul1.ReadOnly()) ClearEntry(f_.EditSSpecPul1);
  // Has to follow the clearing above; otherwise a leftover specialisation would be checked against
  // an empty SOBORSPEC, in an entry that the user cannot edit.
  return CheckSpecialization({ f_.EditSSpecPul1 },
                             { .Faculty = study_.Faculty, .Kind = study_.Kind, .Field = Now("SOBORSPEC") }) &&
         CheckDoctoralInterruptionLimit(study_);
}

// Copies the codes into the row once the main chain of checks has passed. It must precede
// WriteWhatFollows, which picks the field for the diploma from SNOBOR1 and SNOBOR2.
void SaveChecks::WriteRegisterCodes() {
  row_["SSTUPR"].Set(codes_.Programme);
  row_["SSTUPR2"].Set(codes_.Programme2);
  row_["SNOBOR1"].Set(codes_.Field1);
  row_["SNOBOR2"].Set(codes_.Field2);
  row_["SCVYSL"].Set(f_.chbCVysl.Checked() ? "1" : "");
  if (!IsMultiFaculty) return;
  const FieldParams field = FindFieldParams({ .Fid = Now("SFID") }, UsedFor::Anything).value_or(FieldParams());
  // If SFAK2 is already the right faculty, nothing is written, so an SREF2 entered for it is kept.
  // When the field has no second faculty or its parameters are not found, both columns also stay
  // as they are.
  if (field.SecondFaculty.isEmpty() || field.SecondFaculty == Now("SFAK2")) return;
  row_["SFAK2"].Set(field.SecondFaculty);
  row_["SREF2"].Set(field.SecondReferent);
  ShowSecondFacultyLabels();
}

bool SaveChecks::CheckCourse() {
  if (!AtUniversity() && !AtInstallation(Settings().LifelongCourseInstallationCode)) return true;
  // An empty course is filled from the register codes first, so that the count below checks the
  // course that will be stored.
  if (Now("SCZV").isEmpty() && !codes_.Course.isEmpty()) row_["SCZV"].Set(codes_.Course);
  // A stored study is checked again only when its course or field changes; a course that has
  // closed since does not block other edits.
  if (Now("SCZV").isEmpty() || (!new_ && !Changed("SCZV") && !Changed("SOBOR"))) return true;
  const int open = CountCzvCourses({ .Faculty = study_.Faculty,
                                     .Kind = study_.Kind,
                                     .Field = Now("SOBOR"),
                                     .Year = row_["SROKP"].AsInt(),
                                     .Code = Now("SCZV") })
                       .Count;
  return open > 0 ||
         Refuse(
             { f_.EditSCZV },
             "Pro zadanou fakultu, ak. rok, druh studia a obor neexistuje otevřený kurz CŽV.\r\nOtevřený kurz má v číselníku kurzů ve sloupci \"Neveřejný\" P, K nebo U.");
}

// A change of this flag must be stored with its day. If the user gives none, he is led back to the
// check box and the save is refused, so the flag cannot change alone.
bool SaveChecks::AskInsuranceChange() {
  if (new_ || !f_.PanelSocka.Visible() || !Changed("SPLUSCSSZ")) return true;
  const std::optional<QDate> since =
      AskChangeDate({ .Caption = "Změnilo se pojištění pro ČSSZ", .Date = DateNow("SDPLUSCSSZ"), .ShowHint = true });
  if (since) {
    row_["SDPLUSCSSZ"].Set(*since);
  } else {
    LeadTo(f_.DChBSPlusCSSZ);
  }
  return since.has_value();
}

// ---- columns that follow from the others

void SaveChecks::WriteWhatFollows() {
  // Compares the state before the edit with the present one, which a new study cannot do as it has
  // no former state.
  if (!new_ && BeginsAcademicYear(ReadStateBeforeEdit(row_), ReadStudyState(row_))) BeginAcademicYear(row_);
  // Exactly one of these branches runs at most. A new end closes what goes with the study; an end
  // moved to an earlier day touches only the social scholarship; and only when neither applies
  // does a changed scholarship period get its day of change here, taken from the server's clock.
  if (Becomes("SSTAV", "A") || Becomes("SSTAV", "Z")) {
    EndWithStudy(row_);
  } else if (!new_ && (BeginsSooner(row_, 'A') || BeginsSooner(row_, 'Z'))) {
    EndSocialScholarship(row_);
  } else if (Changed("SDSOCSTIP") || Changed("SDOSOCSTIP")) {
    row_["SDZMSOCSTIP"].Set(GetServerDateTime().date());
  }

  // The permanent lock cannot stay on a study that is not ended. It is replaced by the previous
  // academic year followed by 2: with pmAktSkr 2024 the column becomes 20232.
  if (Now("SZAMSKRSEM") == kExamsLockedForGood && !IsEnded(Now("SSTAV")))
    row_["SZAMSKRSEM"].Set(QString::number(StudyFacultyParams.pmAktSkr - 1) + "2");

  // The position in this list is the index of the radio button: 1 gives the first field, 2 the
  // second, 3 the text XXXXX.
  const QStringList fields{ "", Now("SNOBOR1"), Now("SNOBOR2"), "XXXXX" };
  // Without a second field there is nothing to choose, so the column is emptied whatever the
  // button says. No selection has index -1, for which value() returns an empty string.
  row_["SDIPLOBOR"].Set(Now("SNOBOR2").isEmpty() ? QString() : fields.value(f_.RGDiplObor.ItemIndex()));
  row_["SDIPLRODNEPRIJ"].Set(QStringList{ "", "A", "N" }.value(f_.rgSDiplRodnePrij.ItemIndex()));
  // The enrolment day belongs to the next state and goes when that state is removed.
  if (!Before("SNSTAV").isEmpty() && Now("SNSTAV").isEmpty()) row_["SDNZAPIS"].Clear();
  ClearEnrolmentDatesForInterruption(study_);
}

bool SaveChecks::Run() {
  Prepare();
  // The order matters: required entries come first, so later checks can rely on them, and
  // CheckField settles SFID before CheckRegisterCodes reads it.
  const bool passed = CheckAllFilled(RequiredInStudy()) && CheckField() && CheckAdmission() && CheckFinancing() &&
                      CheckPreviousStudyAndTeaching() &&
                      CheckDigits({ f_.editSDnyPoMaxDoba, f_.LSDnyPoMaxDoba.Caption() }, !AtUniversity()) &&
                      CheckStudyStates(study_) && CheckCurrentState() && CheckNextState() && CheckTeachers() &&
                      CheckIndividualPlan() && CheckSupplements() && CheckRegisterCodes() && ConfirmProgrammeChange() &&
                      CheckSpecialisations() && CheckGraduation() && CheckTraineeEnd();
  if (!passed) return false;
  WriteRegisterCodes();
  // These can still refuse, although the register codes are already in the row by then.
  if (!CheckCourse() || !CheckLifelongCourse(study_) || !CheckNamesAtEnd() || !AskInsuranceChange()) return false;
  WriteWhatFollows();
  // The questions about unusual dates come after WriteWhatFollows, which may clear enrolment days;
  // asked earlier, they could concern a day that is about to vanish. The end of the state is asked
  // about only for P and V, the states for which RequiredInStudy demands one.
  return AcceptsEnrolments() && ConfirmEnrolmentWhileInterrupted() &&
         AcceptsYear(AcceptsDeadline, f_.EditSDNTPrer, f_.LSDNTPrer.Caption(), "SDNTPRER") &&
         (!IsOneOf(Now("SSTAV"), "PV") ||
          AcceptsYear(AcceptsDeadline, f_.editSDoStav, "do kdy platí studijní stav", "SDOSTAV")) &&
         ConfirmAppealedEnd() && ConfirmResultsWhileAbsent() && ConfirmGapAfterEnd();
}

// Each attempt gets a fresh SaveChecks, so neither the register codes nor a confirmed change of
// programme carries over from a refused save.
bool ValidateStudyBeforeSave(bool isNew) { return SaveChecks(isNew).Run(); }
