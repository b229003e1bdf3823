// The commands that change the state of all listed studies: admitted students are deleted or begin to study, and
// students are enrolled conditionally.
#include "common/sql/locked_row.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "domain/persons/change_date_dialog.h"
#include "domain/requests/request_rules.h"
#include "domain/rules/dead_people.h"
#include "domain/rules/study_state.h"
#include "platform/data/session.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "programs/student/bulk/admitted_only_batches.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/record/study_deletion.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/record/study_save.h"
#include "programs/student/record/study_save_checks.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"

// Somebody who waits for his visa may have been given a later day than the others.
static QString NameLaterEnrolments(const QString& admitted, int all) {
  const int ahead = CountListed("select count(*) from STUDIUM" + admitted + " and SDSTUPR > sysdate");
  // Only a mixture is worth a word: of 40 studies, 3 with a later day give the text, while 0 or 40
  // give an empty string, and the callers test for that.
  return ahead == 0 || ahead == all ? QString()
                                    : QString("Studia, která mají datum zápisu teprve před sebou: %1").arg(ahead);
}

static void MHromStudXClick(TComponent*) {
  if (!HasListedStudies("Není co mazat")) return;
  const bool faculties = Settings().TeachingPlaceQuestionInstallations.Contains(InstallationCode);
  const QString question =
      "Všichni ve filtru musí mít studijní stav X (Přijat ke studiu)%1\r\nOpravdu chcete smazat všechny studenty ve filtru";
  // The %1 stays in the text on purpose: CountListed puts the listed studies there. The text is
  // glued together after it, so nothing here may call arg() on the result.
  const int admitted =
      CountListed(QString("select count(*) from PRIHLASKA where USIDENT in (%1) and ") + kStillAdmitted);
  const QString again =
      admitted == 0 ? QString()
                    : QString(
                          "Přihlášky, které nejsou v Uchazeči označeny jako nezapsané: %1\r\nPříští převod uchazečů z"
                          " nich založí studium znovu.\r\n\r\n")
                          .arg(admitted);
  const QString ahead = NameLaterEnrolments(" where SIDENT in (%1)", FStudent->QStudVyber.Count()),
                later = ahead.isEmpty() ? ahead : ahead + "\r\n\r\n";
  // Both warnings are empty strings when there is nothing to warn of, so the question may stand
  // alone. Only the question takes the argument, which is empty where faculties are not asked
  // about. A refusal here leaves before anything is touched.
  if (!AskYesNo(again + later + question.arg(faculties ? " a stejnou fakultu" : ""), true)) return;
  FStudent->ShowListTab();
  if (!ShowDeleteAdmittedStudents()) return;
  // The open study may be one of those deleted, so its dataset is closed before the list is read
  // again.
  FStudent->QStud1.Close();
  RefreshStudentList({ .Sident = -2 });
}

// Some may have been given a day of their own.
static QString PresentEnrolmentDays(const QString& admitted) {
  // The map sorts the days, and a null QDate is less than a valid one, so studies without a day
  // come first, as in "nevyplněno (2), ..." followed by the days in order.
  std::map<QDate, int> days;
  ReadListed("select SDSTUPR from STUDIUM" + admitted, [&](Dataset& study) { ++days[study["SDSTUPR"].AsDay()]; });
  QStringList texts;
  for (const auto& [day, count] : days)
    texts << QString("%1 (%2)").arg(day.isNull() ? "nevyplněno" : DateToText(day)).arg(count);
  // One common day needs no mention, nor does an empty selection: the text appears from two
  // different days upwards, a missing day counting as one of them.
  return days.size() < 2 ? QString() : "\r\nDosavadní data zápisu: " + texts.join(", ");
}

// A count of 0 gives an empty text, so the callers can simply add the parts together. The empty
// string added to the names makes the text end with a line break: A and B become "A\r\nB\r\n".
// Names may be missing although the count is not 0; then the heading stands alone.
static QString Told(const QString& whom, int count, const QStringList& names) {
  if (count == 0) return {};
  return "\r\n\r\n" + whom + ": " + QString::number(count) + "\r\n" + (names + QStringList{ QString() }).join("\r\n");
}

// The admission office may have learned since the transfer that somebody will not come, or still awaits his documents.
// Whom the law enrols (F) was never admitted.
static QString NameNotAdmitted(const QString& admitted) {
  // UZAPIS decides before UZAPISU, which is read only where the first is null. An empty UPRIJAT
  // counts as not admitted. The "and" binds more tightly than the "or", so the exception for F
  // belongs to the admission alone. A study without an application is not named.
  const ListedFew few = FindListed("STUDIUM" + admitted + R"( and SIDENT in (
    select USIDENT from PRIHLASKA
     where coalesce(UZAPIS, UZAPISU, '-') = 'N' or nvl(UPRIJAT, 'N') <> 'A' and nvl(UZAPIS, '-') <> 'F'))");
  return Told("V Uchazeči nejsou (už) přijatí, nemají zájem o zápis nebo jsou označení jako nezapsaní", few.Count,
              few.Names);
}

// The deletion of those who never came leaves them out.
static QString NameUngrantedFromDistance(const QString& admitted) {
  // An application with UZAPIS filled in is already decided, so only those with a null there are
  // looked at.
  const ListedFew few =
      FindListed("STUDIUM" + admitted + " and SIDENT in (select USIDENT from PRIHLASKA where UZAPIS is null and " +
                 IsDistanceEnrolmentUngranted("PRIHLASKA.UIDENT") + ")");
  return Told("Požádali o distanční zápis do studia a nebylo jim (zatím) vyhověno", few.Count, few.Names);
}

// Who was admitted to several fields mostly comes to one of them.
static QString NameAdmittedTwice(const QString& admitted) {
  constexpr qsizetype kNamed = 10;
  std::map<int, int> studies;
  ReadListed("select SOIDENT from STUDIUM" + admitted, [&](Dataset& study) { ++studies[study["SOIDENT"].AsInt()]; });
  QStringList persons;
  for (const auto& [person, count] : studies) {
    // Persons are counted here, not studies: somebody with three admitted studies adds one to the
    // count, though all three appear among the names.
    if (count > 1) persons << QString::number(person);
  }
  // The numbers go into the query as a list, so they are named for 1 to 10 persons only. With 11
  // the message gives the count and no names.
  const bool few = !persons.isEmpty() && persons.size() <= kNamed;
  return Told(
      "Přijatí do více studií, začnou studovat všechna", int(persons.size()),
      few ? FindListed("STUDIUM" + admitted + " and SOIDENT in (" + persons.join(", ") + ")").Names : QStringList());
}

// Who never came last year is still admitted, and stands in the list of a course that runs again.
static QString NameAdmittedEarlier(const QString& admitted) {
  int latest = 0;
  ReadListed("select SSKR from STUDIUM" + admitted,
             [&](Dataset& study) { latest = std::max(latest, study["SSKR"].AsInt()); });
  // The newest year among the admitted is the measure, not today's date: with 2025 and 2026 in the
  // list those of 2025 are named, and with a single year nobody is.
  const ListedFew few = FindListed("STUDIUM" + admitted + " and SSKR < " + QString::number(latest));
  return Told("Přijatí už do dřívějšího akad. roku, začnou studovat také", few.Count, few.Names);
}

static void MHromXnaSClick(TComponent*) {
  if (FStudent->CurrentKey().isEmpty()) return ShowInformation("Není co měnit");
  const std::optional<StateXChange> change = AskBulkStateXChange();
  if (!change) return;
  FStudent->ShowListTab();
  // The same change can be made to the present state or to the next one; each has its own pair of
  // columns for the state and its beginning, and the rest of the method uses these two names.
  const QString state = change->OfNextState ? "SNSTAV" : "SSTAV", since = change->OfNextState ? "SDNSTAV" : "SDSTAV";
  // The count, the warnings and the update share this one condition, so that the user is asked
  // about the same studies that are changed. It leaves out the dead and whoever is no longer in
  // state X.
  const QString admitted = " where SIDENT in (%1) and " + state +
                           " = 'X'"
                           " and SOIDENT not in (select OIDENT from OSOBA where OZEMREL = 'A')";
  const QString which =
      QString("%1 stud. stavem\r\n\"přijat ke studiu\"").arg(change->OfNextState ? "NOVÝM" : "AKTUÁLNÍM");
  const int count = CountListed("select count(*) from STUDIUM" + admitted);
  if (count == 0) return ShowError("Ve filtru není žádný student s " + which);

  QString days, doubts;
  // The texts for the question and the columns for the update are collected side by side. Whoever
  // adds a change to one list must add it to the other, or the user would agree to something else
  // than what is stored.
  QStringList asked, set{ "SKDO = :LOGIN", "SDT = SYSDATE" };
  QVariantMap values{ { "LOGIN", CurrentLogin } };
  if (change->ToStudying) {  // who begins to study is enrolled
    asked << "změnit tento stud. stav na \"studuje\"";
    // Without a day from the dialog each study keeps its own: the update copies SDSTUPR of the
    // same row. With a day, the bound value is used, because an update reads the old contents of a
    // column and SDSTUPR would still give the previous day.
    const QString enrolled = change->Enrolled.isNull() ? "SDSTUPR" : ":ENROLLED";
    doubts = NameNotAdmitted(admitted) + NameUngrantedFromDistance(admitted) + NameAdmittedEarlier(admitted) +
             NameAdmittedTwice(admitted);
    set << state + " = 'S'" << (change->OfNextState ? "SDNZAPIS = " : "SDZAPIS = ") + enrolled;
  }
  if (!change->Enrolled.isNull()) {
    asked << "nastavit datum zápisu do st. programu na " + DateToText(change->Enrolled);
    days = PresentEnrolmentDays(admitted);
    set << "SDSTUPR = :ENROLLED" << since + " = :ENROLLED";
    // The value is bound under the same condition under which :ENROLLED gets into the statement,
    // so the two stay together.
    values["ENROLLED"] = change->Enrolled;
  } else if (const QString later = NameLaterEnrolments(admitted, count); !later.isEmpty()) {
    days = "\r\n" + later;
  }
  // The last two texts are put in by one call of arg(), because they contain names from the
  // database: a "%4" inside the first of them is then not taken for a place to fill.
  if (!AskIcon(QString("Počet studií ve filtru s %1: %2%3\r\nChcete jim %4")
                   .arg(which)
                   .arg(count)
                   .arg(days + doubts, asked.join(" a "))))
    return;
  // The condition is evaluated again here, so a study that has left state X while the question was
  // open is not changed, and the number reported may be lower than the one asked about.
  const int changed =
      ChangeListed("update STUDIUM set " + set.join(", ") + admitted, values, "Nepodařila se změna na studuje");
  RefreshIfListed({ "SSTAV" });
  ShowOkInfo(QString("Hotovo\r\nPočet změněných studií: %1").arg(changed));
}

// The checks are those of an edit by the user, and they speak to him.
static void SetStateD(const QDate& since) {
  Dataset& study = FStudent->QStud1;
  // The guard empties the shared StudyEdit on every way out, also when a check throws, so nothing
  // of this study is carried into the next one.
  const auto forget = qScopeGuard([] { StudyEdit = {}; });
  BatchEdit edit(BatchEdit::Changes);
  SetPresentState(study, { .State = "D", .Since = since });
  // The number of failures is taken before the checks and compared after them: it is the
  // difference that matters, since earlier ones may have nothing to do with this study.
  const int failures = MainSession().Failures();
  if (!ValidateStudyBeforeSave(false)) throw Error("studium neprošlo kontrolami");
  // The checks also fill in codes: one that could not be read would be stored as empty.
  if (MainSession().Failures() != failures) throw Error("některé údaje se nepodařilo načíst");
  // The copy is made outside the attempts, so each of them compares with the values that the
  // checks have seen.
  const QStringList stored = StartingValues(study);
  WithAttempts([&] {  // what a colleague has stored meanwhile is not tried away
    if (StartingValues(study) != stored) throw LeftOut{ "studium mezitím změnil jiný uživatel" };
    // Each attempt opens a transaction of its own, and the row is locked before the edit is
    // posted.
    DbTransaction together;
    const LockedRow held("STUDIUM", study["SIDENT"].Value());
    edit.Post();
    together.Commit();
  });
}

static bool GetsStateD(Dataset& study) {
  // These are the letters that the handler below counts for its question; change both together. A
  // study in another state is passed over silently, whereas a dead person is left out with a
  // reason.
  if (!IsOneOf(study["SSTAV"].AsLetter(), "ORSV")) return false;
  if (IsDead(study["SOIDENT"].AsInt())) throw LeftOut{ kPersonDied };
  return true;
}

static void MHromSnaDClick(TComponent*) {
  TFStudent& f = *FStudent;
  f.ShowListTab();
  const QString living =
      "select count(*) from STUDIUM where SIDENT in (%1) and SOIDENT not in (select OIDENT from OSOBA where OZEMREL = 'A')";
  const int count = CountListed(living + " and SSTAV in ('S', 'O', 'R', 'V')");
  const int abroad = CountListed(living + " and SSTAV = 'V'"), divided = CountListed(living + " and SSTAV = 'R'");
  const QString question =
      "U %1 studentů ve filtru bude změněn aktuální studijní stav na D.%2 Souhlasíte s touto změnou";
  QString stays =
      abroad > 0 ? QString("\r\nZ toho %1 je na stáži v zahraničí, která tím skončí.\r\n").arg(abroad) : QString();
  if (divided > 0) stays += QString("\r\nZ toho %1 má rozložený ročník, který tím skončí.\r\n").arg(divided);
  std::optional<QDateTime> since;
  if (count > 0 && AskYesNo(question.arg(count).arg(stays), true))
    since =
        AskDate({ .Label = "změny studijního stavu", .Date = Clock().date().startOfDay(), .After = Future::Allowed });
  // There is no day when nobody qualifies, when the user says no, or when the date dialog is
  // cancelled or left empty: all of them end here with nothing changed.
  if (!since || since->isNull()) {
    ShowMsg("Nikomu se aktuální studijní stav nezměnil.");
    return;
  }
  // The walk opens no transaction because SetStateD commits each study by itself, so those already
  // done stay done if a later one fails. The study is reloaded before its state is judged, as the
  // list may be older than the database.
  const ListWalk walk{ .InTransaction = false,
                       .Followed = true,
                       .OnlyFiltered = true,
                       .Name = NameOfListedStudent,
                       .Before = [](Dataset&) { return GetsStateD(ReloadListedStudy()); } };
  TFPokrok::The().StartAtOnce("Hromadné nastavení stavu D");
  const WalkEnd end = WalkInProgressWindow(f.QStudVyber, walk, [&](Dataset&) { SetStateD(since->date()); });
  f.ShowListTab();
  RefreshIfListed({ "SSTAV" });
  const QString unfinished = end.Why == WalkEnd::Finished ? "" : "Změnu studijního stavu nelze dokončit. ";
  ShowBatchEnd(unfinished + QString("Stav změněn u %1 studentů.").arg(end.Done), end);
}

static const StudentCommands commands([](TFStudent& f) {
  f.MHromStudX.OnClick = MHromStudXClick;
  f.MHromXnaS.OnClick = MHromXnaSClick;
  f.MHromSnaD.OnClick = MHromSnaDClick;
});
