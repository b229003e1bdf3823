/*
 * Computes "Od kdy platit" and the length of a study in days. The day comes either from the full
 * computation of the fee obligation or from the end of the standard length of study, as the
 * installation is set. The command for one study writes through the study's edit and post, while
 * the one for the list updates each row directly in the database. Both store the day of the
 * computation beside the result, and then have the two columns refreshed in the list.
 */
#include "programs/student/record/fee_liability.h"

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "domain/fees/obligation_rule.h"
#include "domain/rules/interruption_days.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_length.h"
#include "platform/house.h"
#include "programs/student/record/study_post.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"

// Besides a missing state, N and X also mean that the study has not begun.
static bool HasBegun(Dataset& study) { return !study["SSTAV"].IsNull() && !IsOneOf(study["SSTAV"].Text(), "NX"); }

static QDate ComputeFeeLiabilityDateByFees(int studyId) {
  TStudP study = LoadFeeStudyData(studyId);
  int lastErrorStudy = 0;
  ComputeObligation(study, lastErrorStudy);
  if (study.OwesFrom.isNull()) throw Error(kOriginUnknown);
  return study.OwesFrom;
}

QDate ComputeFeeLiabilityDate(Dataset& study, QString& length) {
  if (!HasBegun(study)) return {};
  if (Settings().FeeRuleInstallations.Contains(InstallationCode))
    return ComputeFeeLiabilityDateByFees(study["SIDENT"].AsInt());
  QStringList errors;
  // The length passes in from the caller and comes back in `standard`, so a caller that keeps the
  // string spares the next study of the field the reading.
  const StandardLength standard = ComputeStandardLengthEnd(
      study, { .AddYear = IsBachelorOrMaster(study["SDRUH"].Text()), .Length = length, .Errors = &errors });
  if (!standard.Known) throw Error(errors.isEmpty() ? "Není známa standardní doba studia." : errors.join("\r\n"));
  length = standard.Length;
  // An interruption that still runs has been counted until today.
  const QDate today = Clock().date(), back = study["SSTAV"].Text() == "P" ? study["SDOSTAV"].AsDay() : QDate();
  // The rest of a running interruption is added while the standard end lies ahead. On 10 March,
  // with a return on 30 June, 112 days are added, so an end on 1 September moves to 22 December. A
  // null return compares as earlier than today and adds nothing.
  return standard.End > today && back > today ? standard.End.addDays(today.daysTo(back)) : standard.End;
}

int CountStudyDays(Dataset& study, const QDate& until) {
  const QString state = study["SSTAV"].Text();
  if (!HasBegun(study) || (IsEnded(state) && !until.isNull())) return 0;
  const QDate start = study["SDSTUPR"].AsDay();
  // `end` is the first day not counted: from 1 October until 3 October it is 4 October, which
  // gives 3 days before interruptions are taken off. For an ended study it is the day of its
  // state.
  const QDate end =
      IsEnded(state) ? study["SDSTAV"].AsDay() : (until.isNull() ? GetServerDateTime().date() : until).addDays(1);
  if (start.isNull() || end < start) return 0;
  const QString reason = study["SPSTAV"].Text();
  // The former state and reason are given as equal to the present ones, since no change of state
  // is being made here.
  return int(start.daysTo(end)) - CountInterruptionDaysInPeriod({ .Study = study["SIDENT"].AsInt(),
                                                                  .From = start,
                                                                  .To = end,
                                                                  .Row = &study,
                                                                  .State = state,
                                                                  .Reason = reason,
                                                                  .StateDate = study["SDSTAV"].AsDay(),
                                                                  .StateEndDate = study["SDOSTAV"].AsDay(),
                                                                  .OldState = state,
                                                                  .OldReason = reason });
}

static const QString kNotWritten = "Nepodařilo se zapsat \"Od kdy platit\"";

static void ComputeForCurrentStudy(Dataset& study) {
  // Reloaded first, so that the day is computed from the stored study. The computation comes
  // before Edit, so its error leaves the study untouched; a failed post is cancelled to leave no
  // open edit behind.
  ReloadCurrentStudy();
  QString length;
  const QDate from = ComputeFeeLiabilityDate(study, length);
  study.Edit();
  study["SDKCOD"].Set(from);
  study["SDKCKDY"].Set(GetServerDateTime().date());
  if (QStringList errors; PostStudyRecord(study, true, &errors) < 0) {
    study.Cancel();
    throw Error(kNotWritten + "\r\n" + errors.join("\r\n"));
  }
}

static bool RecomputeFeeLiabilityDates(Dataset& list) {
  const MainWindowLock lock;
  TFPokrok& progress = TFPokrok::The();
  if (!progress.WaitForStart("Přepočet \"od kdy platit\"", "Spusťte výpočet", OnListed("&Přepočítat", list.Count())))
    return false;
  progress.Step("Čekejte prosím, počítám \"Od kdy platit\" ...");
  // The walk moves through the list, so the study it started from is remembered and found again
  // afterwards.
  const int first = list["SIDENT"].AsInt();
  // Read once, so that all studies of one run carry the same day even if it passes midnight.
  const QDate today = GetServerDateTime().date();
  QHash<QString, QString> lengths;  // by faculty, kind, form and field
  const WalkEnd end = WalkInProgressWindow(list, { .Key = "SIDENT", .Name = NameOfListedStudent }, [&](Dataset& row) {
    const QVariant key = row["SIDENT"].Value();
    QueryRows study = Rows("select * from STUDIUM where SIDENT = :ID", { { "ID", key } });
    const QStringList field{ study["SFAK"].Text(), study["SDRUH"].Text(), study["SFST"].Text(), study["SOBOR"].Text() };
    // The first study of a field finds an empty length, has it read, and leaves it in the hash for
    // the others. A study that has not begun gets a null, which also clears an older date.
    Change("update STUDIUM set SDKCOD = :SINCE, SDKCKDY = :TODAY where SIDENT = :ID",
           { { "SINCE", ComputeFeeLiabilityDate(study, lengths[field.join('*')]) }, { "TODAY", today }, { "ID", key } },
           kNotWritten + ": ");
  });
  LocateStudyInList(first);
  ShowWalkFaults(end);
  ShowMsg(end.Why == WalkEnd::Finished ? "Přepočet dokončen" : "Přepočet přerušen");
  return true;
}

static const StudentCommands commands([](TFStudent& f) {
  f.TDKc.OnClick = f.MHromKc.OnClick = [&f](TComponent* sender) {
    // Both menu items share this handler and are told apart by the sender. A list run that was not
    // started returns before the refresh, while an interrupted one is refreshed, as part of its
    // rows may already be written.
    if (f.CurrentKey().isEmpty()) throw Error("Není co počítat");
    if (sender == &f.MHromKc) {
      f.ShowListTab();
      if (!RecomputeFeeLiabilityDates(f.QStudVyber)) return;
    } else {
      ComputeForCurrentStudy(f.QStud1);
    }
    RefreshIfListed({ "SDKCOD", "SDKCKDY" });
  };
});
