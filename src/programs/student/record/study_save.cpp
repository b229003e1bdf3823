#include "programs/student/record/study_save.h"

#include "common/forms/form_entries.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/checks/error_lines_window.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/reminder_states.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/archive_names.h"
#include "domain/rules/diploma_number.h"
#include "domain/rules/history_rows.h"
#include "domain/rules/identifiers.h"
#include "domain/rules/state_exam_recomputation.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_field_rules.h"
#include "domain/rules/study_length.h"
#include "domain/staff/web_logins.h"
#include "domain/theses/thesis_assignment_rules.h"
#include "domain/validation/study_state_checks.h"
#include "platform/house.h"
#include "platform/ui/screen.h"
#include "programs/student/changes/graduation_followups.h"
#include "programs/student/record/later_day.h"
#include "programs/student/record/new_study.h"
#include "programs/student/record/new_study_followups.h"
#include "programs/student/record/regular_scholarships.h"
#include "programs/student/record/state_taken_back.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/record/study_notices.h"
#include "programs/student/record/study_post.h"
#include "programs/student/record/study_row_events.h"
#include "programs/student/record/study_save_checks.h"
#include "programs/student/record/study_stop.h"
#include "programs/student/record/study_withdrawal.h"
#include "programs/student/record/transfer_day.h"
#include "programs/student/theses/supervisor_rewards.h"
#include "programs/student/theses/thesis_archiving.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_header.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"
#include "shell/role_reach.h"

namespace {

// The three steps of SaveRecord for a study, and the values that they share.
class StudySave {
 public:
  StudySave() : f_(*FStudent), study_(f_.QStud1), isNew_(NewStudyMode) {}
  StudySaved Run();

 private:
  // Before
  bool MeetsColleague();
  bool Check();
  void FillDependentColumns();
  bool ScholarshipEndedWithState();
  void AskWhatFollows();
  bool EndFollowedInterruption() const;
  // Inside the transaction. What fails throws, and nothing of the save remains
  void Store();
  void StoreChange();
  void StoreStateChange();
  void GraduateInsteadOfEnd(const QDate& ended);
  bool Returns() const;
  void NameLossesOfReturn();
  void NamePaidFees();
  bool FailedBeforeInterruption(const QDate& since) const;
  void TakeOverEnrolments();
  // Afterwards
  void Tell();
  bool TakesOverStay();
  void TellChange();
  void RecomputeStateExamConditions();

  QString Now(const char* column) const { return study_[column].Text(); }
  QString Before(const char* column) const { return isNew_ ? QString() : GetSavedFieldValue(column); }
  QString Name() const { return f_.LidCJmeno.Caption(); }
  bool Becomes(QChar state) const { return newState_ == state && oldState_ != state; }
  bool Leaves(QChar state) const { return oldState_ == state && newState_ != state; }
  bool HasThesis() const { return IsDegreeOrRigorous(kind_); }
  bool OfOtherField() const { return Before("SOBOR") != Now("SOBOR"); }
  bool MayNeedOtherPlan() const {
    return OfOtherField() || Before("SFST") != Now("SFST") || Before("SSPEC") != Now("SSPEC");
  }

  TFStudent& f_;
  Dataset& study_;
  const bool isNew_;
  QString kind_, oldState_, newState_;  // first letters
  QDate end_;                           // the study ends on it; null = it does not
  bool endWasReturn_ = false;           // an end is corrected into the return from an interruption
  int interruption_ = 0;                // the change into the one that he leaves
  StudyStop stop_{ study_ };
  std::optional<StateTakenBack> takenBack_;
  bool notify_ = false;
  StudySaved saved_;
  FieldValues typed_;     // the row before the database completed it
  QStringList notes_;     // told together at the end
  QStringList messages_;  // each by itself
};

}  // namespace

// ---- before

// The checks compare what was typed with the stored history. After a colleague's transfer or new state they would blame
// the typed dates, so his change is told first, and the edit goes on from it.
bool StudySave::MeetsColleague() {
  if (isNew_) return false;
  QueryRows now = Rows("select SSTAV, SDSTAV, SDOSTAV, SSKR, SFAK from STUDIUM where SIDENT = :ID",
                       { { "ID", study_["SIDENT"].Value() } });
  const auto same = [&](const Field* field) { return field->Text() == study_[field->Name].OldText(); };
  if (now.Empty() || std::ranges::all_of(now.Fields(), same)) return false;
  QStringList errors;
  {
    const DbTransaction onlyCompares;
    PostStudyRecord(study_, true, &errors);
  }
  if (!errors.isEmpty()) ShowMsg(errors.first());
  return !errors.isEmpty();
}

bool StudySave::Check() {
  const QString gone = isNew_ ? QString() : WhyOutOfReach(study_["SIDENT"].Value());
  if (!gone.isEmpty()) return !ShowMsg(gone);
  if (MeetsColleague()) return false;
  TrimDataSetFields(study_);
  SetPreferEnglish(f_.chbSTevorJazykEng.Checked());
  newState_ = Now("SSTAV").left(1);
  oldState_ = Before("SSTAV").left(1);
  kind_ = Now("SDRUH").left(1);
  if (!ValidateStudyBeforeSave(isNew_)) return false;
  return !AtUniversity() || kind_ != "D" || !Becomes('A') ||
         CheckRewardCoefficients(Now("SUCIT"), study_["SDSTAV"].AsDay());
}

// The doctoral one, which then follows a corrected day or state. A section that the history keeps had an end of its
// own.
bool StudySave::ScholarshipEndedWithState() {
  const StateChange change{ .Before = ReadStateBeforeEdit(study_),
                            .Now = ReadStudyState(study_),
                            .ParenthoodChanged = ParenthoodRecordNow != ParenthoodRecordAtEdit };
  const QDate before = study_["SDSTAV"].OldValue().toDate();
  return IsOneOf(oldState_, "APZ") && IsOneOf(newState_, "APZ") && !IsStateHistoryNeeded(change) && !before.isNull() &&
         !study_["SDSTAVPHDSTIP"].Changed() && study_["SDSTAVPHDSTIP"].AsDay() == before;
}

void StudySave::FillDependentColumns() {
  newState_ = Now("SSTAV").left(1);  // the checks may have changed it
  EnrolWhoBegins(study_, isNew_);
  if (!isNew_) ClearDaysOfReturn(study_);

  if (kind_ != "R") {
    study_["SKONECRIGO"].Clear();
  } else if (Becomes('A')) {
    study_["SCVYSLSZ"].Set("P");
  } else if (Leaves('A')) {
    study_["SCVYSLSZ"].Clear();
  }

  if (isNew_) return;
  FollowTransferDay(study_);
  if (MayNeedOtherPlan() && !Now("SPLAN").isEmpty() && Now("SPLAN") == Before("SPLAN")) {
    // A form or specialisation without a plan of its own goes by that of the former one.
    const QString plan = PlanOfField(study_, OfOtherField() ? QString() : Now("SPLAN"));
    // Two merged studies whose double field has no plan of its own keep the plan of the first.
    if (!plan.isEmpty() || StudyEdit.MergeSourceStudyId.isEmpty()) study_["SPLAN"].Set(plan);
  }
  const QString scholarship = Now("SSTAVPHDSTIP").left(1);
  const auto end = [&](const char* date) {
    study_["SSTAVPHDSTIP"].Set("2");
    study_["SDSTAVPHDSTIP"].Set(study_[date].Value());
  };
  if (scholarship.isEmpty() && kind_ == "D") {
    study_["SSTAVPHDSTIP"].Set("0");
    study_["SDSTAVPHDSTIP"].Clear();
  } else if (scholarship == "1" && Before("SFST") == "D" && Now("SFST") != "D") {
    end("SDDRUHFST");
  } else if ((scholarship == "1" && Becomes('P')) || (scholarship == "2" && ScholarshipEndedWithState())) {
    end("SDSTAV");
  }
  if (Leaves('A')) {  // the next graduation computes the average, and its data are to be checked then
    for (const char* column : { "SABSPRUM", "SDKONTRTISKDIPL", "SKDOKONTRTISKDIPL" }) study_[column].Clear();
  }
  takenBack_ = StateTakenBack::In(study_);
  if (takenBack_) takenBack_->GiveBackColumns(study_);
}

bool StudySave::EndFollowedInterruption() const {
  if (!IsEnded(oldState_) || !IsStudyingOrClosed(newState_)) return false;
  const QVariant before = Value(R"(
    select HPODTYP from PLATNA_HISTORIE
     where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S' and HDATUM <= :SINCE
     order by HDATUM desc, HID desc)",
                                { { "STUDY", study_["SIDENT"].AsInt() }, { "SINCE", study_["SDSTAV"].AsDay() } });
  return before.toString() == "P";
}

void StudySave::AskWhatFollows() {
  if (isNew_) return;
  end_ = GetEndInEdit(study_);
  endWasReturn_ = EndFollowedInterruption();
  if (Leaves('P') || endWasReturn_) interruption_ = ChangeIntoStop(study_["SIDENT"].AsInt(), "P");
  stop_.Ask();
}

// ---- inside the transaction

// His fulfilment goes with the academic year in which he left. Who missed a part of its lessons fails anyway.
bool StudySave::FailedBeforeInterruption(const QDate& since) const {
  const int year = Before("SSKR").toInt() + 1;
  return (Before("SSPLNIL2") == "N" && since >= QDate(year, 5, 1)) ||
         (Before("SSPLNIL1") == "N" && !IsOneOf(Before("SSPLNIL2"), "SDO") && since >= QDate(year, 1, 15));
}

// From an interruption that holds. One that is taken back in its own academic year leaves nothing to return from.
bool StudySave::Returns() const {
  return oldState_ == "P" && IsStudyingOrClosed(newState_) && !(takenBack_ && Before("SSKR") == Now("SSKR"));
}

// Who passed before his end was entered has graduated. It has archived his thesis when the result came after it, and
// has taken him off the ceremony.
void StudySave::GraduateInsteadOfEnd(const QDate& ended) {
  const int study = saved_.Study;
  if (!DefenceWithoutThesis(study).isNull() && ReopenTheses(study, ended, notes_) > 0) {
    notes_ << "Studentská práce už není archivovaná jako nedokončená.";
    StudyEdit.ThesisToFinalise = CountActiveTheses(study).value_or(ActiveTheses()).Thesis;
  }
  const QDate ceremony = Value(R"(
    select SDDIPL from ZZZL_STUDIUM
     where SIDENT = :STUDY and SDDIPL > sysdate
       and MASTER_ID = (select max(MASTER_ID) from ZZZL_STUDIUM
                         where SIDENT = :STUDY and nvl(SSTAV, '-') not in ('A', 'Z')))",
                               { { "STUDY", study } }, "Nepodařilo se zjistit termín promoce před koncem studia.")
                             .toDate();
  if (!ceremony.isNull() && study_["SDDIPL"].IsNull())
    notes_ << "Zkontrolujte a případně zadejte znovu: termín promoce " + DateToText(ceremony) + ".";
}

void StudySave::StoreStateChange() {
  const int study = saved_.Study;
  const QDate since = study_["SDSTAV"].AsDay(), left = DateOf(Before("SDSTAV"));
  const bool returns = Returns();
  // An interruption that began with the advance has kept his unfinished subjects in the former year.
  const bool neverWent = oldState_ == "P" && IsStudying(newState_) && !returns;
  if (Leaves('A')) messages_ << TakeBackGraduation(study_);
  if (Becomes('Z') && HasThesis()) {
    notify_ = oldState_ != "A";
    LeaveTheses(study, since, notes_);
  } else if (Becomes('A')) {
    notify_ = oldState_ != "Z";
    if (oldState_ == "Z") GraduateInsteadOfEnd(left);
    saved_.PersonChanged = CompleteGraduation(
        { .Study = study_, .Thesis = StudyEdit.ThesisToFinalise, .AssignTitle = HasThesis() && AtUniversity() },
        notes_);
  } else if (oldState_ == "A" && newState_ == "A" && left != since) {
    saved_.PersonChanged = CorrectGraduationDay(study_, left, notes_);
  } else if (returns || neverWent ||
             ((IsStudying(oldState_) || oldState_ == "Z") && IsStudying(newState_) && Now("SSKR") > Before("SSKR"))) {
    CarryOverUnfinishedExams({ .Study = study,
                               .AcademicYear = Now("SSKR"),
                               .YearOfStudy = Now("SROC"),
                               .Kind = kind_,
                               .HasPlan = !Now("SPLAN").isEmpty(),
                               .AfterInterruption = returns });
    // An interruption since October that was entered before the advance has kept him in the year that he had passed.
    // Nor does the edit raise the year of study of whom the advance has left behind.
    if ((returns || newState_ != "O") && Now("SSKR") > Before("SSKR") && Now("SROC") == Before("SROC") &&
        IsOneOf(Before("SSPLNIL2"), "SD") && Now("SROC") < GetFdoparamColumnById("MAXROC", Now("SFID")))
      notes_ << Now("SROC") + ". ročník už měl/a splněný, zkontrolujte, do kterého nastupuje.";
    if (returns && Now("SSKR") > Before("SSKR") && FailedBeforeInterruption(left))
      notes_ << "Před přerušením nesplnil/a studijní povinnosti, ověřte, zda smí pokračovat.";
  }
  if (Leaves('Z') && newState_ != "A" && !takenBack_) notes_ << NameArchivedTheses(study, 'Z');
  if (const QString others = Leaves('Z') && newState_ != "A" ? StudiesRepeatedBy(study_, study) : ""; !others.isEmpty())
    notes_ << "Obnovené studium je duplicitní k ID studia " + others + ".";
  if (oldState_ == "Z" && newState_ == "Z" && left != since) {
    for (const QChar reason : { 'Z', 'P' })  // also those that a transfer to another study has archived
      MoveArchivingDay({ .Study = study, .Reason = reason, .From = left, .To = since });
  }
}

// After what is given back: the rest has to be entered by hand.
void StudySave::NameLossesOfReturn() {
  const int study = saved_.Study;
  const QDate since = study_["SDSTAV"].AsDay();
  if (Now("SFST") == "D") notes_ << NameMissingProposals(study, since);
  if (Now("SFST") == "D" && Now("SSTAVPHDSTIP") == "2" && Now("SDSTAVPHDSTIP") == Before("SDSTAV"))
    notes_ << "Doktorské stipendium skončilo přerušením studia. Pokud má trvat, zadejte je znovu.";
  if (const QString lost = NameScholarshipsLost(study, interruption_, since); !lost.isEmpty()) notes_ << lost;
  if (const int fees = FollowFeesAgain(study, interruption_, since))
    notes_ << QString("Obnoveno sledování poplatků za studium, jejichž období začíná po návratu (%1×).").arg(fees);
}

// As the end of a study does it. An interruption is mostly planned before the year begins, and a scholar of the state
// may have paid as a self-payer.
void StudySave::NamePaidFees() {
  const auto changed = [this](const char* column) { return Before(column) != Now(column); };
  const auto name = [this](const TimeNotOwed& time) {
    if (const QString paid = NamePaidInVain(saved_.Study, time); !paid.isEmpty()) notes_ << paid;
  };
  const struct {
    const char *State, *Since, *Until;
  } states[] = { { "SSTAV", "SDSTAV", "SDOSTAV" }, { "SNSTAV", "SDNSTAV", "SDONSTAV" } };
  for (const auto& [state, since, until] : states) {
    if (Now(state) == "P" && (changed(state) || changed(since) || changed(until)))
      name({ "přerušení", study_[since].AsDay(), study_[until].AsDay(), kFeesForStudying });
  }
  if (Before("SFINANCE") == "6" && changed("SFINANCE"))
    name({ .What = "po změně financování", .Since = study_["SDFINANCE"].AsDay(), .Fees = "TYP = 'XSAMO'" });
}

// Moves the preliminary enrolments of the merged study to this one, except those that this one has already.
void StudySave::TakeOverEnrolments() {
  if (StudyEdit.MergeSourceStudyId.isEmpty()) return;
  const QVariantMap ids{ { "STUDY", saved_.Study }, { "SOURCE", StudyEdit.MergeSourceStudyId } };
  Change(
      R"(
        update PZAPIS p
           set PZSIDENT = :STUDY
         where PZSIDENT = :SOURCE and PZVERSE = '1'
           and not exists (select 1 from PZAPIS x
                            where x.PZSIDENT = :STUDY and x.PZSKR = p.PZSKR and x.PZSEMZAC = p.PZSEMZAC
                              and x.PZPOVINN = p.PZPOVINN)
           and not exists (select 1 from ZKOUS
                            where ZIDENT = :STUDY and ZSKR = p.PZSKR and ZSEM = p.PZSEMZAC and ZPOVINN = p.PZPOVINN))",
      ids, "Chyba slučování studií 1");
  Change("update PZAPIS set PZVERSE = '2' where PZSIDENT = :SOURCE and PZVERSE = '1'",
         { { "SOURCE", StudyEdit.MergeSourceStudyId } }, "Chyba slučování studií 2");
  // Else it would become a study again once the other one is deleted.
  Change("update PRIHLASKA set USIDENT = :STUDY where USIDENT = :SOURCE", ids, "Chyba slučování studií 3");
  Change("update UPPRILOHA set UPSIDENT = :STUDY where UPSIDENT = :SOURCE", ids, "Chyba slučování studií 4");
  notes_ << "Sloučené studium (ID studia " + StudyEdit.MergeSourceStudyId + ") zůstalo mezi přijatými. Vymažte je.";
}

void StudySave::StoreChange() {
  if (!end_.isNull()) messages_ << WithdrawEndingStudy({ .Study = saved_.Study, .End = end_ });
  StoreStateChange();
  const auto emptied = [this](const char* column) { return !Before(column).isEmpty() && Now(column).isEmpty(); };
  if (Before("SPLAN") != Now("SPLAN") && (emptied("SSPLNIL1") || emptied("SSPLNIL2")))
    notes_ << "Plnění studijních povinností bylo podle původního plánu, proto je vymazáno.";
  if (takenBack_) takenBack_->GiveBackRows(notes_);
  if (Returns() || endWasReturn_) NameLossesOfReturn();
  NamePaidFees();
  const QDate paidUntil = study_["SDOSOCSTIP"].AsDay();
  if (Becomes('P') && !study_["SDSOCSTIP"].IsNull() && (paidUntil.isNull() || paidUntil > study_["SDSTAV"].AsDay()))
    notes_ << "Sociální stipendium přerušením studia neskončilo. Zkontrolujte jeho konec.";
  const bool paidOtherwise = Before("SDSOCSTIP") != Now("SDSOCSTIP") || Before("SDOSOCSTIP") != Now("SDOSOCSTIP");
  if (paidOtherwise && !Now("SDSOCSTIP").isEmpty() && !IsEnded(newState_)) {
    if (const QString other = NameOtherSocialScholarship(study_); !other.isEmpty()) notes_ << other;
  }
  if (kind_ == "D" && Before("SFST") == "E" && Now("SFST") == "D" && Now("SSTAVPHDSTIP") == "2")
    notes_ << "Doktorské stipendium skončilo změnou formy studia. Pokud má trvat, zadejte je znovu.";
  if (AtUniversity() && oldState_ == "A" && newState_ == "A" && Before("SUCIT") != Now("SUCIT"))
    CorrectRewardedSupervisor(saved_.Study, Before("SUCIT"), notes_);
  if (oldState_ == "A" && newState_ == "A" && HasThesis() && OfOtherField()) CompareTitleWithField(study_, notes_);
  static const char* const onDiploma[] = { "SARCJMENO", "SARCPRIJMENI", "SARCTITUL", "SARCTITULZA",    "SCVYSL",
                                           "SCVYSLSZ",  "SDSTAV",       "SSTUPR",    "SOBOR",          "SDIPLOBOR",
                                           "SFST",      "SVYJAZYK",     "STYPDIPL",  "SDIPLRODNEPRIJ", "SDIPL" };
  const auto changed = [this](const char* column) { return Before(column) != Now(column); };
  const QString sent = oldState_ == "A" && std::ranges::any_of(onDiploma, changed) ? DiplomaDataSent(saved_.Study) : "";
  if (!sent.isEmpty()) notes_ << sent;
  notes_ << FollowLaterDay(study_);
  MoveRowsOfTransfer(study_);
  if (const QString next = NameStudyThatFollows(study_); !next.isEmpty()) notes_ << next;
  stop_.Store(notes_);
  TakeOverEnrolments();
  QStringList errors;
  UpdateStudentLoginValidity(Now("SOIDENT"), study_["SDSTAV"].AsDay(), &errors);
  if (!errors.isEmpty()) throw Error(errors.join("\r\n"));
}

// The stay of a request begins with this save; another one may have lasted until then.
bool StudySave::TakesOverStay() {
  const std::optional<StayEdit>& stay = StudyEdit.InternshipEditActive;
  if (!stay) return false;
  const char* column = stay->NextState ? "SNSTAV" : "SSTAV";
  const char* since = stay->NextState ? "SDNSTAV" : "SDSTAV";
  const bool begins = !Before(column).startsWith('V') || Before(since) != Now(since);
  return Now(column).startsWith('V') && begins && Now("SSTAZ") == stay->Type && Now("SSTAZSTAT") == stay->Country;
}

void StudySave::Store() {
  saved_.Study = PostStudyRecord(study_, true, &notes_);
  if (saved_.Study < 0) throw Error(notes_.join("\r\n"));
  isNew_ ? StoreNewStudy(study_, saved_.Study) : StoreChange();
  if (StudyEdit.DropPartnerSchools && Now("SMUS").isEmpty())
    Change("delete from STUDIUM2ZAHRVS where SIDENT = :STUDY", { { "STUDY", saved_.Study } });
  if (TakesOverStay()) {
    Change("update STAZ2STUD set ZADOST = 'U' where ID = :ID and ZADOST = 'S'",
           { { "ID", StudyEdit.InternshipEditActive->Request } });
  }
  if (kind_ == "D" && SameCode(Settings().SupervisorUpdateFaculty, Now("SFAK"))) {
    Change("BEGIN proc_aktualizuj_skolitele1(:P_SIDENT); END;", { { "P_SIDENT", saved_.Study } },
           "Nepodařilo se aktualizovat údaje o školitelích");
  }
}

// ---- afterwards

void StudySave::RecomputeStateExamConditions() {
  if (!MovesStateExamConditions(study_)) return;
  RecalcStateExamConditions(saved_.Study);
  f_.QTSZ.Close();  // its tab reads it again
}

void StudySave::TellChange() {
  if (TakesOverStay() && kind_ == "D")
    SendInternshipTakeoverMail(study_, Name(), StudyEdit.InternshipEditActive->Request);
  if (!StudyFacultyParams.pmEmailViza.isEmpty() && oldState_ != newState_ && IsOneOf(newState_, "AXZP"))
    SendVisaMailOfCurrentStudy(StudyFacultyParams.pmEmailViza);
  if (takenBack_) messages_ << takenBack_->Report();
  if (Becomes('A')) MailGraduate(study_, notes_);
  if (const QString plan = DescribePlanChange(Before("SPLAN"), Now("SPLAN")); MayNeedOtherPlan() && !plan.isEmpty())
    notes_ << plan;
  RecomputeStateExamConditions();
  if (notify_)
    CheckDatesAfterStudyEnd(
        { .Study = saved_.Study, .End = study_["SDSTAV"].AsDate(), .Enrolled = study_["SDSTUPR"].AsDate() });
}

void StudySave::Tell() {
  // Other students do not begin like a trainee from abroad.
  if (isNew_ && !TraineeNewStudy && (!SavedNewStudyDefaults || f_.chbStudDefault.Checked()))
    SavedNewStudyDefaults = typed_;
  Attempt([&] {
    const bool ended = IsEnded(newState_);
    const QDate date = study_[ended ? "SDSTAV" : "SDOSTAV"].AsDay();
    CheckMaxStudyLength({ .Study = saved_.Study,
                          .AtDate = ended ? date : QDate(),
                          .StateEnd = ended ? QDate() : date,
                          .Errors = &notes_ });
  });
  Attempt([&] { isNew_ ? TellNewStudy(study_, saved_.Study, notes_) : TellChange(); });
  if (AtUniversity() && IsDegreeStudy(kind_) && IsBirthCountryMissing(study_["SOIDENT"].AsInt()))
    messages_ << "V osobních údajích není vyplněn Stát narození. Doplňte jej, je-li znám.";
  for (const QString& message : messages_) {
    if (!message.isEmpty()) ShowMsg(message);
  }
  Attempt([&] {
    ShowErrorLines({ .Lines = notes_, .Caption = "Informace o provedených změnách při změně dat o studiu" });
  });
}

StudySaved StudySave::Run() {
  const auto ask = [this] {
    if (!Check()) return false;
    CurrentFilters[tbZKOUS].Zmeneno = true;
    FillDependentColumns();
    AskWhatFollows();
    typed_ = SaveFieldValues(study_);
    return true;
  };
  const bool saved = SaveRecord(study_, { .Check = ask,
                                          .Store = [this](QStringList&) { Store(); },
                                          .Afterwards = [this] { Tell(); },
                                          .Failure = "Nepodařil se zápis do databáze" });
  return saved ? saved_ : StudySaved();
}

QStringList StartingValues(Dataset& study) {
  QStringList values;
  for (const Field* field : study.Fields()) values << field->OldText();
  return values;
}

// A save that met a colleague's goes on from his row, so that a second "&OK" writes the right history.
static void TakeColleaguesChanges(Dataset& study, const QStringList& before) {
  const QStringList now = StartingValues(study);
  for (qsizetype i = 0; SavedRowValues && i < now.size(); ++i) {
    if (now[i] == before[i]) continue;
    const QString& column = SavedRowValues->Names[i];
    SavedRowValues->Values[i] = now[i];
    if (!study[column].Changed()) ShowUnboundControl(column);
    if (column == "SSTAV") FollowEndWithNames(study, IsEnded(now[i]), IsEnded(study[column].Text()));
  }
}

StudySaved SaveEditedStudy() {
  Dataset& study = FStudent->QStud1;
  const QStringList before = StartingValues(study);
  NameFieldsByLabels(*FStudent, study);
  study["SDKONTRTISKDIPL"].Label = "Kontrola údajů pro doklady o absolvování";  // has no field of its own
  const StudySaved saved = StudySave().Run();
  if (saved.Study < 0) {
    LastHistoryRow = 0;
    TakeColleaguesChanges(study, before);
  }
  return saved;
}
