/*
 * Judges the present state, the next state and the end of a study, each check returning false as
 * soon as a rule fails or the user declines a question. The checks compare the edited row, read
 * through `Now` and `DateNow`, with the stored one, read through `Before`, so that many questions
 * arise only from a change. For a new study `Before` is empty and `Becomes` is false. Some checks
 * also write: they clear the fields of a state that is gone, set the average of a graduate, and
 * leave the thesis and parenthood records found for the present state to other code.
 */
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/rules/archive_names.h"
#include "domain/rules/state_exam_result.h"
#include "domain/rules/study_averages.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_state.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/study_state_checks.h"
#include "domain/validation/value_checks.h"
#include "programs/student/record/reference_number_check.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/record/study_row_events.h"
#include "programs/student/record/study_save_steps.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// ---- the tab "Stav"

bool SaveChecks::CheckState(bool next) {
  // The initialisers go by position, so their order must match the struct. The ninth is the state
  // of the other group, and the stay controls after it are the same in both groups.
  const StudyStateControls current{ f_.EditSSTAV,   f_.editSDStav, f_.editSDoStav,   f_.EditSPSTAV,
                                    f_.EditSZSTAV,  f_.cbSStav,    f_.cbSPStav,      f_.cbSZstav,
                                    f_.EditSNSTAV,  f_.EditSStaz,  f_.EditSStazStat, f_.EditSStazSml,
                                    f_.EditSPoStaz, f_.cbSStaz,    f_.btSStazStat,   f_.BTSStazSml };
  const StudyStateControls ofNextYear{ f_.EditSNSTAV,  f_.editSDNStav, f_.editSDoNStav,  f_.editSNPStav,
                                       f_.editSNZStav, f_.cbSNStav,    f_.cbSNPStav,     f_.cbSNZStav,
                                       f_.EditSSTAV,   f_.EditSStaz,   f_.EditSStazStat, f_.EditSStazSml,
                                       f_.EditSPoStaz, f_.cbSStaz,     f_.btSStazStat,   f_.BTSStazSml };
  StudyStateValues before;
  if (!new_) before = ReadStateBeforeEdit(row_);
  // Only these five values differ for the next state. Whatever else `ReadStateBeforeEdit` filled
  // in stays that of the present row, so this must come after it.
  if (next) {
    before.State = Before("SNSTAV");
    before.InterruptionReason = Before("SNPSTAV");
    before.LeavingReason = Before("SNZSTAV");
    before.Since = DateOf(Before("SDNSTAV"));
    before.Until = DateOf(Before("SDONSTAV"));
  }
  FoundRecords found;
  // The next state is judged in the year after the current one of the faculty, not after the year
  // of the study: with `pmAktSkr` 2023 it is 2024, even if `SSKR` still says 2022.
  const bool passed = CheckNewStudyState({ .Controls = next ? ofNextYear : current,
                                           .Study = row_,
                                           .Before = before,
                                           .ParenthoodBefore = ParenthoodRecordAtEdit,
                                           .Year = next ? QString::number(study_.Rules.pmAktSkr + 1) : Now("SSKR"),
                                           .Faculty = study_.Faculty,
                                           .Financing = Now("SFINANCE"),
                                           .NextState = next,
                                           .NewStudy = new_,
                                           .HistoryForced = !next && StudyEdit.TakesPresentStay() },
                                         found);
  // Only the present state hands on its records. The call for the next state would otherwise
  // replace them with its own.
  if (!next) {
    StudyEdit.ThesisToFinalise = found.Thesis;
    ParenthoodRecordNow = found.Parenthood;
  }
  return passed;
}

// Without a present state its group is cleared and none of the checks below run, not even those of
// the year and the specialisation.
bool SaveChecks::CheckCurrentState() {
  if (Now("SSTAV").isEmpty()) {
    ClearStateGroup(StateGroup::Current, !study_.OldState.isEmpty());
    return true;
  }
  // One year ahead is allowed for a new study, or for one already stored there. With 2023 as the
  // current year, a study stored in 2023 may have at most 2023, one stored in 2024 may keep 2024.
  const int current = study_.Rules.pmAktSkr, latest = current + int(new_ || Before("SSKR").toInt() > current);
  // The order counts, as the first failure stops the rest. The question about repeating comes
  // last, when the academic year and the year of study have passed their own checks.
  return CheckState(false) && CheckFinancing10() &&
         (new_ ||
          ConfirmCeremonyRemoval({ f_.cbSStav, f_.EditSIdDipl, f_.EditSDDipl, f_.EditSDDiplPredan, Before("SSTAV"),
                                   Before("SNSTAV"), Now("SSTAV"), Now("SNSTAV"), study_.Id })) &&
         (!f_.EditSSkr.Enabled() ||
          CheckAcademicYearRange({ .Control = f_.EditSSkr, .Required = true }, { .Min = 1930, .Max = latest })) &&
         CheckStateAcademicYear(study_) &&
         CheckSpecialization({ f_.editSSpec },
                             { .Faculty = study_.Faculty, .Kind = study_.Kind, .Field = Now("SOBOR") }) &&
         CheckReferenceNumberUnique(f_.EditSCJ, study_.Id) &&
         CheckStudyYear({ .Control = f_.EditSRoc, .Required = true }, Now("SFID")) && ConfirmRepeatedYear();
}

// Who was enrolled into the next year of study on condition, and has to repeat, goes back into his former one.
bool SaveChecks::ConfirmRepeatedYear() {
  if (!Becomes("SSTAV", "O")) return true;
  // The newest entry from an earlier academic year comes first, and of two on the same day the one
  // with the higher `HID`. Only that first row is read.
  QueryRows former = Rows(R"(
    select HROC from PLATNA_HISTORIE
     where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S' and HSKR < :SKR
     order by HDATUM desc, HID desc)",
                          { { "STUDY", study_.Id }, { "SKR", Now("SSKR") } });
  // The years are compared as text, which orders them rightly while they have the same number of
  // digits.
  const bool beginsYear = Before("SSKR") < Now("SSKR");  // his present row is not in the history yet
  const int last = beginsYear       ? Before("SROC").toInt()
                   : former.Empty() ? 0
                                    : former["HROC"].Text().toInt(),
            year = Now("SROC").toInt();
  // Zero means that no former year is known, so nothing is asked. After year 3, another year 3
  // passes silently and year 4 brings the question.
  return last == 0 || year <= last ||
         Ask({ f_.EditSRoc }, QString("V minulém akad. roce byl student v ročníku %1.\r\nOpravdu má opakovat ročník %2")
                                  .arg(last)
                                  .arg(year));
}

// The advance would leave a history that goes back.
bool SaveChecks::ConfirmLowerYear() {
  const QString year = Now("SNROC"), present = Now("SROC");
  // Equal years pass, and so does a lower one that was stored before and is not touched by this
  // save.
  return year.isEmpty() || year.toInt() >= present.toInt() || (!Changed("SNROC") && !Changed("SROC")) ||
         Ask({ f_.editSNRoc },
             QString("Opravdu chcete zadat nový ročník %1, když je student už v ročníku %2").arg(year, present));
}

// After the preparation he is to repeat, or has passed after all, or his present year is put right.
bool SaveChecks::ConfirmYearOfNextState() {
  // An empty year counts as 0 here, so it is questioned too unless 0 is what fits.
  const int entered = Now("SNROC").toInt(),
            fitting = FittingNextYear(row_, { Before("SNSTAV"), Before("SROC").toInt() });
  return entered == fitting ||
         Ask({ f_.editSNRoc },
             QString(
                 "Aktuálnímu ročníku a NOVÉMU studijnímu stavu odpovídá nový ročník %1.\r\nOpravdu chcete zadat nový ročník %2")
                 .arg(fitting)
                 .arg(entered));
}

// While the panel is hidden the next state is neither checked nor cleared, so its values stay in
// the row.
bool SaveChecks::CheckNextState() {
  if (!f_.PanelNstav.Visible()) return true;
  if (!Now("SNSTAV").isEmpty())
    return CheckState(true) && CheckStudyYear({ f_.editSNRoc }, Now("SFID")) && ConfirmLowerYear() &&
           ConfirmYearOfNextState();
  ClearStateGroup(StateGroup::Next, !Before("SNSTAV").isEmpty());
  return true;
}

// ---- the end of the study

bool SaveChecks::CheckGraduation() {
  const bool graduated = Now("SSTAV") == "A", willGraduate = Now("SNSTAV") == "A";
  // This runs for every study that is not graduating, so taking a graduation back also drops the
  // distinction and the result, except for the three results listed.
  if (!graduated && !willGraduate) {
    f_.chbCVysl.SetChecked(false);
    if (!QStringList{ "4", "F", "=" }.contains(Now("SCVYSLSZ"))) row_["SCVYSLSZ"].Clear();
    return true;
  }
  // The average is set only when the state turns to graduated. A later correction of a graduate
  // leaves the stored one alone.
  if (graduated && Before("SSTAV") != "A") row_["SABSPRUM"].Set(AverageAtGraduation(study_.Id, study_.Faculty));
  if (!IsDegreeStudy(study_.Kind)) return true;
  // `codes_` must be filled before this check. If both states are graduations, the date of the
  // present one decides.
  if (!CheckAccreditation({ .Fid = Now("SFID"),
                            .Programme = codes_.Programme,
                            .Programme2 = codes_.Programme2,
                            .Field1 = codes_.Field1,
                            .Field2 = codes_.Field2,
                            .Date = DateNow(graduated ? "SDSTAV" : "SDNSTAV"),
                            .Purpose = AccreditedFor::Graduation }))
    return false;
  if (study_.Kind == "D") return true;
  // The result is required only at the moment of graduating, so an old graduate without one can
  // still be corrected.
  const bool graduates = Before(graduated ? "SSTAV" : "SNSTAV") != "A", needsResult = AtUniversity() && graduates,
             withoutCredits = AtUniversity() && Now("SKREDITNI") != "A";
  // A university study without credits skips the result and the distinction, but not the
  // conditions below. Those are asked about when the study graduates or the day of its graduation
  // changes.
  return (withoutCredits ||
          (CheckStateExamResult({ .Control = f_.EditSCVyslSZ, .Required = needsResult }, study_.Faculty) &&
           CheckDistinctionFlag(row_, f_.chbCVysl))) &&
         // It was confirmed with the graduation, and is not asked again at each correction of a graduate.
         ((!graduates && !Changed(graduated ? "SDSTAV" : "SDNSTAV")) ||
          ConfirmStateExamConditionsBeforeGraduation(row_));
}

// Concerns only new studies with financing 11. The next state is looked at only when there is no
// present one, and with neither the check does not pass.
bool SaveChecks::CheckTraineeEnd() {
  if (!new_ || Now("SFINANCE") != "11") return true;
  if (!Now("SSTAV").isEmpty()) return ConfirmOpenStateEnd(f_.editSDoStav);
  return !Now("SNSTAV").isEmpty() && ConfirmOpenStateEnd(f_.editSDoNStav);
}

bool SaveChecks::CheckNamesAtEnd() {
  if (!IsEnded(Now("SSTAV"))) return true;
  if (!CheckFilled(f_.EditSArcPrijmeni, "příjmení při ukončení studia")) return false;
  // An ended study needs a surname in any case, while the questions about a later surname or title
  // come only when a stored study turns to graduated. An empty text means that there is nothing to
  // ask.
  if (Becomes("SSTAV", "A") && IsDegreeOrRigorous(study_.Kind)) {
    const QString surname = QuestionOfLaterSurname(row_), title = QuestionOfLaterTitle(row_);
    if (!surname.isEmpty() && !Ask({ f_.EditSArcPrijmeni }, surname)) return false;
    if (!title.isEmpty() && !Ask({ f_.EditSArcTitul }, title)) return false;
  }
  if (!Now("SARCJMENO").isEmpty()) return true;
  const bool czech =
      SelectValues("OSOBA", "OOBC", { "OIDENT = :PERSON", { { "PERSON", row_["SOIDENT"].Value() } } }) == "203";
  // A foreigner may be left without a first name after a yes. A no goes on to the same demand for
  // the name that a Czech gets at once.
  return (!czech && AskYesNo("Cizinec nemá vyplněné jméno. Opravdu ho chcete nechat prázdné", true)) ||
         CheckFilled(f_.EditSArcJmeno, "jméno při ukončení studia");
}

// After the enrolments that the interruption takes back.
bool SaveChecks::ConfirmEnrolmentWhileInterrupted() {
  const QDate since = DateNow("SDSTAV");
  for (const auto& [edit, column] : { std::pair(&f_.EditSDZapis, "SDZAPIS"), { &f_.EditSDZapis2, "SDZAPIS2" } }) {
    const QDate enrolled = DateNow(column);
    const bool entered = Changed(column) || Changed("SSTAV") || Changed("SDSTAV");
    // Enrolment on the very day of the interruption is accepted: with an interruption from 1
    // March, 1 March passes and 2 March is questioned. A pair of dates already stored is not asked
    // about again.
    if (Now("SSTAV") != "P" || enrolled.isNull() || enrolled <= since || !entered) continue;
    if (!Ask({ *edit }, QString("Opravdu chcete zadat zápis %1, když je studium od %2 přerušeno")
                            .arg(DateToText(enrolled), DateToText(since))))
      return false;
  }
  return true;
}

// They can no longer be corrected.
bool SaveChecks::ConfirmResultsWhileAbsent() {
  const bool interrupted = Now("SSTAV") == "P";
  if (new_ || !(interrupted || Now("SSTAV") == "Z") || !(Changed("SSTAV") || Changed("SDSTAV"))) return true;
  const QDate since = DateNow("SDSTAV"), until = DateNow("SDOSTAV");
  QStringList results;
  // An interruption counts from its first day, leaving from the day after: for 10 May the search
  // starts on 10 May or on 11 May, so an exam on the day of leaving is no obstacle. Without an end
  // date, `nvl` compares each exam with its own date and leaves the range open.
  for (Dataset& exam : Rows(R"(
         select ZPOVINN, ZDATUM from ZKOUS
          where ZIDENT = :STUDY and ZDATUM between :FIRST and nvl(:LAST, ZDATUM) and nvl(ZVYSL, '-') <> '-'
          order by ZDATUM, ZPOVINN)",
                            { { "STUDY", study_.Id }, { "FIRST", since.addDays(!interrupted) }, { "LAST", until } }))
    results << exam["ZPOVINN"].Text() + " " + DateToText(exam["ZDATUM"].AsDay());
  return results.isEmpty() ||
         Ask({ f_.editSDStav }, "Student má po tomto dni výsledky zkoušek: " + results.join(", ") +
                                    ".\r\nOpravdu chcete zadat studijní stav od " + DateToText(since));
}

// The study keeps an end that it goes on after. One that never was has to be taken back since its own day, or the time
// between stays without what the end had stopped.
bool SaveChecks::ConfirmGapAfterEnd() {
  const QDate ended = DateOf(Before("SDSTAV")), since = DateNow("SDSTAV");
  // Going on from the day of the end itself, or from an earlier one, closes the gap and needs no
  // question. With an end on 30 June, a state since 30 June passes and one since 1 September is
  // asked about.
  if (!IsEnded(Before("SSTAV")) || Now("SSTAV").isEmpty() || IsEnded(Now("SSTAV")) || since <= ended) return true;
  return Ask(
      { f_.editSDStav },
      QString("Podle záznamu student od %1 do %2 nestudoval.\r\nByl-li konec studia zadán omylem, odpovězte Ne a "
              "vraťte nejprve původní studijní stav ke dni %1.\r\nOpravdu studium pokračuje až od %2")
          .arg(DateToText(ended), DateToText(since)));
}

// The newest decision to end his study counts: after an annulment the faculty may have decided anew. One that was
// cancelled ends nothing. Whoever leaves for another reason needs none.
bool SaveChecks::ConfirmAppealedEnd() {
  if (!Becomes("SSTAV", "Z") || !IsOneOf(Now("SZSTAV"), "1M")) return true;
  const QString left = DayOfLeaving("d");
  // Decisions that are not cancelled sort first, then the highest `ID`. A cancelled one is
  // therefore reached only if no valid one was sent within the last twelve months, and older
  // decisions count as none. The inserted conditions rely on the alias `d`.
  QueryRows decision = Rows(QString(R"(
    select %1 SENT, case when %2 then 'A' end STANDS, case when %4 then 'A' end VALID from DORUCOVANI d
     where d.SIDENT = :STUDY and d.TYPSOUBORU = 'ROZUKS' and %1 >= add_months(sysdate, -12) and %3
     order by VALID nulls last, d.ID desc)")
                                .arg(left, NotAppealed("d"), IsFirstDispatch("d"), NotCancelled("d")),
                            { { "STUDY", study_.Id } });
  const bool valid = decision["VALID"].AsFlag();
  // No decision, or a valid one that stands, lets the end pass. What remains is a valid one under
  // appeal or a cancelled one, and the question tells them apart by `valid`.
  if (decision.Empty() || (valid && decision["STANDS"].AsFlag())) return true;
  const QString day = DateToText(decision["SENT"].AsDay());
  return Ask({ f_.cbSStav },
             (valid ? "Proti rozhodnutí o ukončení studia ze dne " + day +
                          " bylo podáno odvolání, kterému bylo vyhověno, nebo které ještě není vyřízené."
                    : "Rozhodnutí o ukončení studia ze dne " + day + " je stornované a nové odesláno nebylo.") +
                 "\r\nOpravdu chcete studium ukončit");
}
