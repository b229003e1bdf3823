/*
 * Checks the row of QStud1 being edited in the student window, one group of fields after another:
 * states, financing, plan, supervisors, distinction and dates of enrolment. ReadEditedStudy takes
 * a snapshot that most checks share, while the remaining values are read from the row through Now
 * and DateNow and compared with the saved ones through Before. A check returns true when nothing
 * stands in the way or the clerk agrees. Some also change the row, clearing fields or setting the
 * diploma type, so a check that runs later sees the changed values.
 */
#include "programs/student/record/study_validation_rules.h"

#include "common/feature_switches.h"
#include "common/sql/sql_execution.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/calendar/open_terms.h"
#include "domain/rules/distinction_check.h"
#include "domain/rules/interruption_days.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_history.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/value_checks.h"
#include "programs/student/record/study_field_editors.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/saved_field_values.h"

static QString Now(const char* column) { return FStudent->QStud1[column].Text(); }
static QDate DateNow(const char* column) { return FStudent->QStud1[column].AsDay(); }
// Without saved values this gives empty text, so a comparison then runs against empty and not
// against another row.
static QString Before(const char* column) { return SavedRowValues ? GetSavedFieldValue(column) : QString(); }

EditedStudy ReadEditedStudy(bool isNew) {
  const QString faculty = Now("SFAK");
  EditedStudy study{ .New = isNew,
                     .Id = FStudent->QStud1["SIDENT"].AsInt(),
                     .Kind = Now("SDRUH").left(1),
                     .Faculty = faculty,
                     .Rules = GetFacultyParams(faculty) };
  // A new study keeps OldState and OldReason at their defaults. The checks therefore ask for New
  // before they take a difference from the old state as a change.
  if (isNew) return study;
  // Only the first letter is kept, and the checks cut the present state in the same way before
  // they compare the two.
  study.OldState = Before("SSTAV").left(1);
  study.OldReason = Before("SPSTAV").left(1);
  return study;
}

// ---- states

void ClearStateGroup(StateGroup group, bool ask) {
  TFStudent& f = *FStudent;
  const bool next = group == StateGroup::Next;
  TDBEdit* const current[] = { &f.EditSSTAV, &f.editSDStav, &f.editSDoStav, &f.EditSRoc,
                               &f.EditSKruh, &f.EditSPSTAV, &f.EditSZSTAV };
  TDBEdit* const ofNextYear[] = { &f.EditSNSTAV, &f.editSDNStav, &f.editSDoNStav, &f.editSNRoc,
                                  &f.editSNKruh, &f.editSNPStav, &f.editSNZStav };
  // Both arrays must keep the same length. With different lengths they would turn into plain
  // pointers here, and the loops below would not compile.
  const auto& fields = next ? ofNextYear : current;
  const bool filled = std::ranges::any_of(fields, [](TDBEdit* edit) { return !edit->Text().isEmpty(); });
  // The question comes only when some field is filled, and a refusal leaves the whole group as it
  // was. Without ask the fields are cleared silently.
  if (filled && ask &&
      !ConfirmComboValue(f.cbSStav,
                         QString("Chcete smazat údaje ") + (next ? "NOVÉHO" : "aktuálního") + " studijního stavu"))
    return;
  // The groups of the new year may have come from a file before its states are prepared.
  const bool keepsGroup =
      next && Before("SNSTAV").isEmpty() && Now("SNKRUH") == Before("SNKRUH") && IsStudying(Now("SSTAV").left(1));
  for (TDBEdit* edit : fields) {
    // The group of the next year survives only if no next state was saved, the group itself was
    // not edited and the current state is one of study. Otherwise it goes with the rest.
    if (edit != &f.editSNKruh || !keepsGroup) ClearEntry(*edit);
  }
}

QString FaultOfNextState(const QString& state, const QString& next) {
  // The caller passes a next state that is not empty, whereas the current one may be. An empty
  // result means that the pair is allowed.
  const QString notThis = "Nový stav nesmí být " + Quoted(GetCodeName("NSTAV", next));
  if (next == "A" || next == "Z") return notThis;
  // Such a stay then begins and ends only with its request, and no next state may do that.
  if (StudyStateVExpired && (state == "V") != (next == "V")) {
    // An empty current state counts as different from V, so V cannot be planned for it here
    // either.
    return state == "V" ? "Nový studijní stav studenta ve výjezdu na stáž smí být jen \"výjezd na stáž\""
                        : "Nový studijní stav \"výjezd na stáž\" smí být jen u studenta ve výjezdu na stáž";
  }
  // Only P and U may not follow themselves. S after S gets through, and so does S after P.
  if (state == next && (state == "P" || state == "U"))
    return "Pro pokračující přerušení nebo pro uzavřené studium nezadávejte nový studijní stav";
  if (state == "A" || state == "Z") return "Po ukončení nesmí následovat žádný nový stav";
  // X is refused after any filled state that got this far, but it passes when there is no current
  // state.
  return !state.isEmpty() && next == "X" ? notThis : QString();
}

// What was planned within the academic year holds now. Left there, it would pass for the preparation of the next one.
static bool TakesPlannedState(const QString& state) {
  const QDate planned = DateNow("SDNSTAV");
  // With P planned from 10 March, entering P from 10 March or later takes the plan over. An
  // earlier day does not, and neither does a change of SSKR, since the plan may then concern
  // another year.
  return Now("SNSTAV") == state && !planned.isNull() && planned <= DateNow("SDSTAV") && Now("SSKR") == Before("SSKR");
}

bool CheckStudyStates(const EditedStudy& study) {
  TFStudent& f = *FStudent;
  const QString state = Now("SSTAV").left(1);
  // With the panel hidden the clerk could not see or correct a next state, so the group is cleared
  // without asking.
  if (!f.PanelNstav.Visible()) {
    ClearStateGroup(StateGroup::Next, false);
  } else if (!study.New && !state.isEmpty() && state != study.OldState && !Now("SNSTAV").isEmpty() &&
             (!IsStudying(state) || TakesPlannedState(state))) {
    // If the clerk refuses, the next state stays and has to pass the checks below.
    ClearStateGroup(StateGroup::Next, true);
  }
  // Read only after the clearing above, otherwise a next state that is already gone would be
  // checked.
  const QString next = Now("SNSTAV").left(1);
  if (state.isEmpty() && next.isEmpty())
    return RefuseEmpty(
        { f.cbSStav, f.PanelNstav.Visible() ? "studijní stav nebo NOVÝ studijní stav" : "studijní stav" });
  // Only a student admitted for a later year may lack a current state. With pmAktSkr 2023,
  // admission in 2024 passes and admission in 2023 is refused.
  if (state.isEmpty() && study.Rules.pmAktSkr >= Now("SROKP").toInt())
    return Refuse({ f.cbSStav }, "Student přijatý v roce " + Now("SROKP") + " musí mít vyplněný aktuální stav");
  const QString fault = next.isEmpty() ? QString() : FaultOfNextState(state, next);
  return fault.isEmpty() || Refuse({ f.cbSNStav }, fault);
}

bool CheckStateAcademicYear(const EditedStudy& study) {
  TFStudent& f = *FStudent;
  const int current = study.Rules.pmAktSkr, year = Now("SSKR").toInt();
  const QString state = Now("SSTAV").left(1), admitted = Now("SROKP");
  // The lower limit applies to a new study or a changed state, so an old record whose state stays
  // the same can still be edited. With pmAktSkr 2023, a change to S in 2022 is refused.
  if ((study.New || state != study.OldState) && IsStudying(state) && year < current) {
    return Refuse({ f.EditSSkr },
                  "Akademický rok (u stud. stavu S,O,D,R,V) nesmí být menší než " + QString::number(current));
  }
  // The upper limit spares those admitted after the current year. For others the next year is the
  // last one allowed: with pmAktSkr 2023, 2024 passes and 2025 does not.
  if (current < admitted.toInt() || year <= current + 1) return true;
  return Refuse({ f.cbSStav }, "Student přijatý v roce " + admitted +
                                   " nesmí mít akad. rok v aktuálním stavu větší než " + QString::number(current + 1));
}

bool CheckDoctoralInterruptionLimit(const EditedStudy& study) {
  static constexpr int kLongest = 1828;
  Dataset& row = FStudent->QStud1;
  const QDate enrolled = DateNow("SDSTUPR");
  if (!AtUniversity() || study.Kind != "D" || enrolled >= QDate(2006, 6, 1)) return true;
  // The query carries the edited state and its dates together with the old state, because the edit
  // is not yet in the saved record.
  InterruptionQuery all{ .Study = study.Id,
                         .From = enrolled,
                         .To = QDate(2099, 12, 31),
                         .Row = &row,
                         .State = Now("SSTAV"),
                         .Reason = Now("SPSTAV"),
                         .StateDate = DateNow("SDSTAV"),
                         .StateEndDate = DateNow("SDOSTAV"),
                         .OldState = study.OldState,
                         .OldReason = study.OldReason };
  // The copy differs only in its reasons, so it must be made once the first query is complete.
  // Days with these reasons are subtracted: 2000 days with 200 of them excused count as 1800 and
  // pass, with 100 excused they count as 1900 and do not.
  InterruptionQuery excused = all;
  excused.Reasons = "*2*M*S*U*Y*Z*";
  const int days = CountInterruptionDaysInPeriod(all) - CountInterruptionDaysInPeriod(excused);
  if (days <= kLongest) return true;
  ShowMsg(
      QString(
          "Celkové přerušení doktoranda (nastoupil před 1.6.2006) je delší než 5 let\r\n(%1 dní, smí mít přerušeno %2 dní)\r\nOpravte přerušení ve studiu nebo v průběhu studia.")
          .arg(days)
          .arg(kLongest));
  return false;
}

bool ConfirmOpenStateEnd(TControl& until) {
  // The message speaks of a new study with financing 11, but neither is tested here. The caller
  // has to make sure of both.
  if (!EnteredText(until).isEmpty()) return true;
  LeadTo(until);
  return ConfirmEditValue(until,
                          "Pozor, u nového studia s financováním 11 není vyplněno\r\ndo kdy platí studijní stav.\r\n" +
                              QString(AtUniversity() ? "Student nebude mít nárok na průkaz.\r\n" : "") +
                              " Má \"do kdy\" zůstat nevyplněné");
}

// ---- financing and language

bool CheckFinancing10() {
  return !AtUniversity() || Now("SFINANCE") != "10" ||
         Refuse({ FStudent->EditSFINANCE }, "Student nemůže mít financování 10 (školné na soukromých VŠ)");
}

bool CheckFinancing12(const EditedStudy& study) {
  // The rule works one way only: 12 needs the right year, kind and programme, but a study that
  // meets them need not have 12.
  return Now("SFINANCE") != "12" || AllowsFinancing12(Now("SROKP").toInt(), study.Kind, Now("SSTUPR")) ||
         Refuse({ FStudent->EditSFINANCE },
                "Student nemůže mít financování 12 - neodpovídá rok přijetí, druh studia nebo stud. program");
}

bool CheckFinancing13() {
  const bool needed = RequiresFinancing13(Now("SFAK"), Now("SOBOR"), DateNow("SDSTUPR"));
  // This rule works both ways: 13 must be there when it is required and must not be there
  // otherwise.
  if (needed == (Now("SFINANCE") == "13")) return true;
  return Refuse(
      { FStudent->EditSFINANCE },
      needed ? "Student musí mít financování 13 - obor N SPPG, datum zápisu do st. programu 1.2.2016-29.2.2016"
             : "Student nesmí mít financování 13 - není obor N SPPG s datem zápisu do st. programu 1.2.2016-29.2.2016");
}

// A trainee stays one from the beginning, or never was one.
static bool CheckTraineeChange(const EditedStudy& study, bool isTrainee) {
  // Only a move into 11 or out of it matters. A change from 1 to 2 passes without a question.
  if (study.New || isTrainee == (Before("SFINANCE") == "11")) return true;
  TControl& edit = FStudent->EditSFINANCE;
  if (!Ask({ edit }, isTrainee ? "Opravdu chcete změnit jiné financování na přijíždějícího stážistu"
                               : "Opravdu chcete změnit přijíždějícího stážistu na jiné financování"))
    return false;
  // A yes to the question is not enough. If SDFINANCE holds a date, the change is refused all the
  // same.
  if (Now("SDFINANCE").isEmpty()) return true;
  return Refuse(
      { edit },
      QString(isTrainee ? "Změna fin. na přijíždějícího stážistu"
                        : "Změna financování přijíždějícího stážisty na jiné") +
          " musí být \"odjakživa\", tj. musí být prázdné datum změny (nesmí mít žádnou dřívějsí změnu financování)");
}

static bool CheckTraineeField(const QString& financing) {
  // Financing 7 goes with any field of study, so it has to leave before the comparison below,
  // which would demand 11 for a trainee field.
  if (!ParVlastniOboryProStaz || financing == "7") return true;
  const bool forTrainees = GetCodeListColumn("OBOR", Now("SOBOR"), "PRO_STAZ") == "A";
  // Both sides must agree: a trainee field needs 11, and 11 needs a trainee field.
  if (forTrainees == (financing == "11")) return true;
  return Refuse(
      { FStudent->btFID },
      forTrainees
          ? "Zvolený obor je určen pouze pro stáže / DZS MŠMT\r\n(financování 7 nebo 11).\r\nNastavte správný obor (musí mít příznak \"PRO_STAZ\" = \"N\") nebo změňte financování."
          : "Zvolený obor není určen pro stáže (financování 11).\r\nNastavte správný obor (musí mít příznak \"PRO_STAZ\" = \"A\") nebo změňte financování.");
}

bool CheckFinancingAndLanguage(const EditedStudy& study) {
  // The row is read only after this call, so that the checks work with whatever it may set there.
  NastavJazykVyuky();
  const QString financing = Now("SFINANCE"), language = Now("SVYJAZYK");
  if (!CheckTraineeChange(study, financing == "11") || !CheckTraineeField(financing)) return false;
  TControl& edit = FStudent->EditSFINANCE;
  // A fault found here is final, whereas the odd pairs further down can be confirmed by the clerk.
  if (const QString fault = FaultOfFinancing(financing, language, study.Kind); !fault.isEmpty())
    return Refuse({ edit }, fault);
  // A saved study that had another language than CZE with the same financing is not asked about
  // again. A new study with financing 1 and a foreign language is.
  const bool asBefore = !study.New && Before("SVYJAZYK") != "CZE" && Before("SFINANCE") == financing;
  return language == "CZE" || !IsOneOf(financing, "134589") || asBefore ||
         Ask({ edit }, "Opravdu má být financování = " + financing + " a jazyk výuky " + language);
}

bool CheckDoctoralFinancing(const EditedStudy& study) {
  TFStudent& f = *FStudent;
  const QString code = Now("SFINANCEDOK");
  // For other kinds both doctoral fields are emptied without a question, so a change of kind
  // leaves nothing of them behind.
  if (study.Kind != "D") {
    ClearEntry(f.editSFinanceDok);
    ClearEntry(f.editSDFinanceDok);
    return true;
  }
  // The code list ties each code to one form of study. An empty code has no form to compare and
  // passes.
  const QString form = code.isEmpty() ? QString() : GetCodeListColumn("FINANCEDOK", code, "FST");
  if (code.isEmpty() || form == Now("SFST")) return true;
  return Refuse({ f.editSFinanceDok }, "Forma studia u nastaveného " + Quoted(f.LSFinanceDok.Caption()) + " (" + form +
                                           ") neodpovídá formě studia studenta (" + Now("SFST") + ").");
}

// ---- what is studied

bool CheckFollowUpProgramme(const EditedStudy& study) {
  return Now("SNAVAZ") != "A" || study.Kind == "N" ||
         Refuse({ FStudent->chbSNavaz }, "Navazující studijní program smí být pouze u druhu studia = navazující");
}

bool CheckLifelongCourse(const EditedStudy& study) {
  TDBEdit& edit = FStudent->EditSCZV;
  const bool named = AtUniversity() || AtInstallation(Settings().LifelongCourseInstallationCode);
  // Where this holds, the course is neither demanded nor cleared. With the feature on, only the
  // kinds I, O, P and U are checked.
  if (!named || (IsFeatureOn(Feature::CoursesOfFewKinds) && !IsOneOf(study.Kind, "IOPU"))) return true;
  const QString course = Now("SCZV").trimmed();
  // A kind that may have a course must have one, and "0" counts as none.
  if (!HasNoCourse(study.Kind)) return (!course.isEmpty() && course != "0") || Refuse({ edit }, "Vyberte kurz CŽV");
  // The clerk is asked only about a course that he can see and edit. A hidden or disabled one is
  // cleared below without a question.
  if (!course.isEmpty() && edit.Visible() && edit.Enabled() &&
      !ConfirmEditValue(edit, "Tomuto studiu není možné evidovat kurz CŽV. Kurz bude smazán. Souhlasíte"))
    return false;
  ClearEntry(edit);
  return true;
}

bool CheckStudyPlan(const EditedStudy& study) {
  TFStudent& f = *FStudent;
  if (!CheckCodeEdit({ f.EditSPlan, "studijní plán" }, { .Table = "PLANY", .OtherFocus = &f.BTSPlan }, &f.EditSFAK))
    return false;
  // The plan is checked against the code list first, so the comparison with credits gets a code
  // that has passed.
  if (CheckCreditPlan(Now("SPLAN"), Now("SKREDITNI") == "A", study.Kind)) return true;
  LeadTo(f.EditSPlan);
  return false;
}

static bool CheckDiplomaType(const QString& mus, const QString& diploma, const QString& ofField) {
  TFStudent& f = *FStudent;
  const QString diplomaLabel = Quoted(f.LSTypDipl.Caption());
  if (mus.isEmpty() != diploma.isEmpty())
    return Refuse({ f.chbMus }, "Položky " + Quoted(f.LSMUS.Caption()) + " a " + diplomaLabel +
                                    "\r\nmusí být buď obě vyplněné nebo obě prázdné.");
  // When the field of study prescribes no type, any filled one will do.
  if (diploma.isEmpty() || ofField.isEmpty() || diploma == ofField) return true;
  if (!Ask({ f.chbMus }, diplomaLabel + " musí být dle číselníku MUS\r\n" + Quoted(GetCodeName("TDIPL", ofField)) +
                             "\r\nMám nastavit správný " + diplomaLabel))
    return false;
  // After a yes the prescribed type goes straight into the row and the check passes. After a no
  // the old type stays and the check fails.
  f.QStud1["STYPDIPL"].Set(ofField);
  return true;
}

bool CheckInteruniversityStudy(const EditedStudy& study) {
  TFStudent& f = *FStudent;
  if (!f.chbMus.Checked()) return true;
  const QString mus = Now("SMUS"), diploma = Now("STYPDIPL");
  // A field without parameters is compared as a default FieldParams, so the comparison below still
  // takes place.
  const FieldParams field = FindFieldParams({ .Fid = Now("SFID") }, UsedFor::Students).value_or(FieldParams());
  if (mus != field.Mus)
    return Refuse({ f.chbMus },
                  "Meziuniverzitní studium " + Quoted(mus) +
                      " musí být shodné s vyplněným parametrem \"Povolené MUS\" v \"Parametrech oborů\" (" +
                      Quoted(field.Mus) + ")");
  // Degree studies need both values or neither. Other kinds may have neither, and the message
  // names just those that are filled.
  if (IsDegreeStudy(study.Kind)) {
    if (!CheckDiplomaType(mus, diploma, field.DiplomaType)) return false;
  } else if (!mus.isEmpty() || !diploma.isEmpty()) {
    QStringList filled;
    if (!mus.isEmpty()) filled << Quoted(f.LSMUS.Caption());
    if (!diploma.isEmpty()) filled << Quoted(f.LSTypDipl.Caption());
    return Refuse(
        { mus.isEmpty() ? static_cast<TControl&>(f.editSTypDipl) : f.chbMus },
        "U druhu studia " + GetCodeName("DRUH", study.Kind) + " musí být \r\n" + filled.join(" a ") + " prázdné.");
  }
  // Only filling or emptying SMUS asks for consent. Replacing one code with another passes here,
  // as it has already matched the parameters of the field.
  if (study.New || Before("SMUS").isEmpty() == mus.isEmpty()) return true;
  return Ask({ f.chbMus }, "Měníte základní parametr studia " + QString(mus.isEmpty() ? "- rušíte" : "na") +
                               " \"meziuniverzitní studium\".\r\nJste si touto změnou jisti");
}

// ---- supervisors and the individual plan

bool CheckSupervisorDate() {
  return !Now("SUCIT").isEmpty() || Now("SDUCIT").isEmpty() ||
         Refuse({ FStudent->EditSDUcit }, "Není-li vyplněn školitel, nelze vyplnit \"datum od kdy je školitelem\"");
}

// Since when somebody has supervised the study, as it was before this edit; null: nobody did. Throws DbError.
static QDate FirstSupervisorSince(int study, const QDate& enrolled, bool consultantsKept) {
  Query first;
  // Min returns one row even when there are no supervisors, and its value is then null. Nvl counts
  // a supervisor without a beginning as there since enrolment. The other query may return no row,
  // and its first row is the one with the lowest HID, not necessarily the earliest day.
  first.SetSql(consultantsKept
                   ? "select Min(Nvl(DOD, :ENROLLED)) HDATUM from ZAM2STUDIUM where TYP = 'S' and SIDENT = :STUDY"
                   : "select HDATUM from PLATNA_HISTORIE where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'U'"
                     " and HPODTYP = 'S' order by HID");
  first.Params["STUDY"].Value = study;
  if (consultantsKept) first.Params["ENROLLED"].Value = enrolled;
  first.Open();
  return first.Empty() ? QDate() : first["HDATUM"].AsDay();
}

bool WarnSupervisorHistory(const EditedStudy& study) {
  if (!AtUniversity() || study.Kind != "D") return true;
  const bool consultantsKept = IsFeatureOn(Feature::DatedSupervisors),
             hadDate = !study.New && !Before("SDUCIT").isEmpty();
  const QDate enrolled = DateNow("SDSTUPR");
  QDate since = DateNow("SDUCIT");
  // The study had a supervisor without a date before this edit, so there is no former day to
  // compare and no warning.
  if (!hadDate && !study.New && !Before("SUCIT").isEmpty()) return true;
  if (hadDate) {
    try {
      // What is stored goes before the day in the form, because after a change of supervisor the
      // form shows only when the latest one began.
      const QDate first = FirstSupervisorSince(study.Id, enrolled, consultantsKept);
      if (!first.isNull())
        since = first;
      else if (!consultantsKept && Now("SUCIT") != Before("SUCIT"))  // the save writes the former one into "Průběh"
        since = std::min(since, DateOf(Before("SDUCIT")));
    } catch (const Error& error) {
      ShowMsg("Chyba (1) zjištění dat z historie: " + error.Text);
      // Only a failed query stops the clerk. The warning below lets him go on.
      return false;
    }
  }
  // Somebody has to supervise from the first day. Enrolment on 1 October with a first supervisor
  // since 1 October passes, with one since 1 March it brings the warning.
  if (enrolled >= since) return true;
  ShowMsg(
      "UPOZORNĚNÍ: Datum změny/začátku platnosti údaje „Od kdy školitelem“ se neshoduje s datem zápisu do studijního programu a zároveň v " +
      QString(
          consultantsKept
              ? "záznamech o školitelích / konzultantech chybí údaj o předchozím školiteli (platném od začátku studia do data změny). Opravte, prosím, údaj o datu změny školitele nebo doplňte údaje o předchozím školiteli."
              : "Průběhu chybí údaj o předchozím školiteli (platném od začátku studia do data změny). Opravte, prosím, údaj o datu změny školitele nebo doplňte údaje o předchozím školiteli do Průběhu studia."));
  return true;
}

bool CheckIspDates() {
  return !Now("SISP").isEmpty() || (Now("SDISP").isEmpty() && Now("SDOISP").isEmpty()) ||
         Refuse({ FStudent->EditSDISP }, "Není-li vyplněn důvod ISP, nelze vyplnit datum od kdy do kdy platí");
}

// ---- the end

bool CheckDistinctionFlag(Dataset& study, TCheckBox& distinction, QStringList* errors) {
  // Without a faculty, at a partner faculty or before SCVYSLSZ is filled, the flag is not compared
  // with the calculation at all.
  if (StudyFaculty.isEmpty() || Settings().PartnerFaculties.Contains(StudyFaculty) || study["SCVYSLSZ"].IsNull())
    return true;
  // The saved state and reason go in as the old ones, while the study itself carries the edited
  // values.
  const Distinction computed = CheckDistinctionConditions(
      study,
      { .AcademicYear = StudyFacultyParams.pmAktSkr, .OldState = Before("SSTAV"), .OldReason = Before("SPSTAV") });
  if (computed.Earned == distinction.Checked()) return true;
  const QString reason = computed.Reasons.isEmpty() ? QString() : "(" + computed.Reasons + ") ";
  const QString difference =
      computed.Earned ? "má nárok na vyznamenání a přesto není" : "nemá nárok na vyznamenání " + reason + "a přesto je";
  // A yes leaves the flag as the clerk set it, even against the calculation. The row is not
  // corrected in either case.
  if (AskYesNo("Podle výpočtu " + difference + " vyznamenání. Je to v pořádku", true)) return true;
  // A caller that passes a list gets the difference there and the focus stays where it is. Without
  // a list the focus goes to the check box.
  if (errors) {
    *errors << difference;
  } else {
    LeadTo(distinction);
  }
  return false;
}

// ---- dates of enrolment that an interruption takes back

namespace {
// Start is the first day of the semester by the calendar of the faculty, and EnrolmentLostBy
// measures the interruption against it.
struct Semester {
  int Year = 0;
  bool Winter = false;
  QDate Start = {};
};
}  // namespace

static std::optional<Semester> SemesterAt(const QString& faculty, const QDate& date, const QString& ofWhat) {
  // A term such as 20231 gives the year 2023 and winter, and 20232 the same year without winter. A
  // result of another length is reported, and the callers then leave the dates alone.
  const QString term = GetOpenTermsAt(faculty, "AKADSEM", date).section('*', 1, 1);
  if (term.size() != 5) {
    ShowMsg("V harmonogramu chybí událost AKADSEM pro datum " + ofWhat + " " + DateToText(date));
    return {};
  }
  const Semester semester{ .Year = term.left(4).toInt(), .Winter = term[4] == '1' };
  const std::optional<QDate> start =
      GetCalendarDate({ .Column = "OD",
                        .Event = "AKADSEM",
                        .Year = semester.Year,
                        .Faculty = faculty,
                        .Condition = { "SEM = :SEMESTER", { { "SEMESTER", term.mid(4) } } } });
  // Without its first day the semester is useless for the comparison, so this counts as not found
  // too.
  if (!start) return {};
  return Semester{ semester.Year, semester.Winter, *start };
}

// The enrolment that no longer holds when the interruption begins on this day; null = none.
static const char* EnrolmentLostBy(const QDate& interrupted, const Semester& semester, int yearOfDates) {
  // From the first day or earlier the enrolment for that same semester is lost, later only the one
  // for the following semester. For dates of 2023, winter 2023 gives SDZAPIS or SDZAPIS2, and its
  // other semester SDZAPIS2 or SDNZAPIS.
  const bool fromItsStart = interrupted <= semester.Start;
  if (semester.Year < yearOfDates) return "SDZAPIS";
  if (semester.Year == yearOfDates && semester.Winter) return fromItsStart ? "SDZAPIS" : "SDZAPIS2";
  if (semester.Year == yearOfDates) return fromItsStart ? "SDZAPIS2" : "SDNZAPIS";
  // In the winter of the next year SDNZAPIS is lost only if he is away from the first day. Once
  // that semester has begun, the enrolment for it was used and stays.
  return semester.Year == yearOfDates + 1 && semester.Winter && fromItsStart ? "SDNZAPIS" : nullptr;
}

void ClearEnrolmentDatesForInterruption(const EditedStudy& study) {
  Dataset& row = FStudent->QStud1;
  static constexpr const char* kEnrolments[] = { "SDZAPIS", "SDZAPIS2", "SDNZAPIS" };
  // With nothing to clear, the calendar is not searched and no message about a missing event can
  // appear.
  if (std::all_of(std::begin(kEnrolments), std::end(kEnrolments),
                  [&](const char* column) { return row[column].IsNull(); }))
    return;
  const int current = study.Rules.pmAktSkr;
  // Only an interruption that is new in this edit counts, so saving an old one again takes no more
  // dates away.
  const auto interrupts = [&](const char* column) {
    return Now(column) == "P" && (study.New || Before(column) != "P");
  };
  if (interrupts("SSTAV")) {
    const QDate since = DateNow("SDSTAV");
    // The dates belong to the year of the study: he may have advanced before the faculty did, or not yet.
    if (const auto semester = SemesterAt(study.Faculty, since, "stud. stavu")) {
      // At most one date is cleared here, the first that the interruption makes void.
      if (const char* lost = EnrolmentLostBy(since, *semester, Now("SSKR").toInt())) row[lost].Clear();
    }
  }
  if (interrupts("SNSTAV")) {
    const QDate since = DateNow("SDNSTAV");
    const auto semester = SemesterAt(study.Faculty, since, "nového stud. stavu");
    // The plan touches only SDNZAPIS and is measured by the year of the faculty, not by SSKR. With
    // the current year 2023, a day in 2023 clears it, and so does one up to the start of winter
    // 2024, but a later one does not.
    if (semester &&
        (semester->Year <= current || (semester->Year == current + 1 && semester->Winter && since <= semester->Start)))
      row["SDNZAPIS"].Clear();
  }
  // The rest is for a student who comes back from P into another academic year.
  if (study.New || Before("SSKR") == Now("SSKR") || study.OldState != "P" || Now("SSTAV") == "P") return;
  // Of the former year. Whoever comes back enrols for the new one before its semester begins.
  for (const char* column : kEnrolments) {
    // A date entered in this edit stays, and so does one from the day of return on. With a return
    // on 1 September, an enrolment of the September before is cleared and one of 20 September is
    // kept.
    if (!row[column].Changed() && !row[column].IsNull() && row[column].AsDate() < row["SDSTAV"].AsDate())
      row[column].Clear();
  }
}
