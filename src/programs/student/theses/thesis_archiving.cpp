/*
 * Archives, finalises and reopens theses through the database function DIPLARCHFIN, and releases a
 * student from theses he has not handed in. A single call sorts its outcome into success, warnings
 * or failure; the wrapper around it repeats the call with an override once the user accepts the
 * warnings. A list for notes switches to silent work: messages are collected, nobody is asked and
 * warnings count as a refusal. For a student who leaves, archiving comes first and the release
 * takes what is still open.
 */
#include "programs/student/theses/thesis_archiving.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/filters/filter_slots.h"
#include "domain/theses/thesis_assignment_rules.h"
#include "domain/validation/study_state_checks.h"
#include "platform/house.h"
#include "shell/error_list_window.h"
#include "shell/icon_message_windows.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static QString ThesisActionName(QChar action) {
  const QStringList verbs = { "Archivace", "Odarchivace", "Finalizace", "Odfinalizace" };
  // The position of the letter in ABFG is the position of its name, so both must keep the same
  // order. An unknown letter gives an empty name.
  return Quoted(verbs.value(QString("ABFG").indexOf(action)) + " studentské práce");
}

// True means that the user wants to go on in spite of the warnings.
static bool ShowCheckResults(const ThesisAction& action, const QString& codes, bool warnings) {
  const QString name = ThesisActionName(action.Action);
  if (action.Notes) {
    // The commas around both sides keep one code from matching inside another: 1 is not found in
    // ",11,12,", but 11 is.
    for (Dataset& row : Rows("select INFO from KOA_DEFINICE where Instr(:KODY, ',' || ID || ',') > 0 order by ID",
                             { { "KODY", "," + codes + "," } }))
      *action.Notes << QString("%1 (ID %2): %3").arg(name).arg(action.Thesis).arg(row["INFO"].Text());
    // There is no one to ask, so the warnings are not overridden.
    return false;
  }
  TSeznamChyb list;
  warnings ? list.OtevriVarovani(codes, name) : list.OtevriChyby(codes, name);
  return list.ShowModal() == mrYes;
}

// True means done. After false, filled warnings mean that a second call with Override may succeed;
// empty ones mean a final failure that has already been shown or noted.
bool CallDiplArchFin(const ThesisAction& action, QString& warnings) {
  warnings.clear();
  // Without a valid date the present moment is used, so the stored day can carry a time of day.
  ParamList values{ { "PID", action.Thesis },
                    { "PAKCE", QString(action.Action) },
                    { "PDUVOD", action.Reason },
                    { "PDATUM", action.Date.isValid() ? action.Date.startOfDay() : Clock() },
                    { "PPROTLACIT", int(action.Override) },
                    { "PKDO", CurrentLogin } };
  try {
    DbTransaction together;
    // The function writes RESULT, ERRCODE and the texts back into the same list, which is read
    // below.
    MainSession().Call("DIPLARCHFIN", values);
    together.Commit();
  } catch (const Error& error) {
    const QString failure = "Nepodařilo se spustit funkci DiplArchFin! " + error.Text;
    // With a list the failure of the call itself is thrown, so a caller does not take it for a
    // thesis that was merely refused.
    if (action.Notes) throw Error(failure);
    ShowMsg(failure);
    return false;
  }
  if (values["RESULT"].Value.toInt() != 0) return true;
  const int code = values["ERRCODE"].Value.toInt();
  // Code 101 brings warnings, which are left to the caller; code 100 brings errors of the checks,
  // which are final. Other codes come with their own text.
  if (code == 101) {
    warnings = values["WARNKODY"].Value.toString();
  } else if (code == 100) {
    ShowCheckResults(action, values["ERRKODY"].Value.toString(), false);
  } else {
    const QString text = QString("CHYBA %1 (funkce DiplArchFin): %2").arg(code).arg(values["ERRTEXT"].Value.toString());
    action.Notes ? action.Notes->append(text) : ShowError(text);
  }
  return false;
}

bool RunThesisAction(ThesisAction action) {
  QString warnings;
  if (CallDiplArchFin(action, warnings)) return true;
  if (warnings.isEmpty() || !ShowCheckResults(action, warnings, true)) return false;
  // The action is a copy, so the override holds for this one repetition. Warnings that the second
  // call may bring are not offered again.
  action.Override = true;
  return CallDiplArchFin(action, warnings);
}

void ArchiveStudyTheses(const ThesesToArchive& theses) {
  QStringList overdue, message;
  bool failed = false;
  for (const QString& listed : ListActiveThesesOutside(theses.Study, theses.KeptFaculties)) {
    // An item is the key of the thesis, a star and the day of its planned defence.
    const QString thesis = listed.section('*', 0, 0);
    // A defence planned for the archiving day or earlier stops the archiving. Such a thesis is
    // named in the message, and the others go on even after one fails.
    if (DateOf(listed.section('*', 1)) <= theses.Date) {
      overdue << thesis;
    } else if (!RunThesisAction(
                   { .Thesis = thesis.toInt(), .Reason = theses.Reason, .Date = theses.Date, .Notes = theses.Notes })) {
      failed = true;
    }
  }
  if (failed) message << "Nepodařilo se archivovat jednu nebo více\r\nstud. prací - nutno dořešit.";
  if (!overdue.isEmpty())
    message << "Následující práce nebyly archivovány z důvodu prošlé lhůty plánované obhajoby: " + overdue.join(", ");
  if (message.isEmpty()) return;
  if (theses.Notes) return theses.Notes->append(message.join("\r\n\r\n"));
  ShowMsgLarge(message.join("\r\n\r\n"));
}

// Moves just the theses archived for this reason from exactly the old day. Those with another day
// were closed on their own and keep it. The time is cut off before the comparison, because the
// column may contain one.
void MoveArchivingDay(const ArchivingDay& moved) {
  Change(R"(
    update DIPL set DDNEDOKONCENIDUVOD = :TO_DAY, DKDO = :LOGIN, DDT = sysdate
     where DIDENT = :STUDY and DUZAVRENO = 'W' and DNEDOKONCENIDUVOD = :REASON
       and trunc(DDNEDOKONCENIDUVOD) = :FROM_DAY)",
         { { "STUDY", moved.Study },
           { "REASON", QString(moved.Reason) },
           { "FROM_DAY", moved.From },
           { "TO_DAY", moved.To },
           { "LOGIN", CurrentLogin } },
         "Nepodařilo se opravit den, od kterého je studentská práce nedokončená.");
}

// Reopens what the end of the study had archived, recognised by the reason Z and the day, and
// returns how many succeeded. Refusals go to the notes and do not stop the rest.
int ReopenTheses(int study, const QDate& ended, QStringList& notes) {
  QueryRows archived = Rows(R"(
    select DID from DIPL
     where DIDENT = :STUDY and DUZAVRENO = 'W' and DNEDOKONCENIDUVOD = 'Z' and trunc(DDNEDOKONCENIDUVOD) = :ENDED
     order by DID)",
                            { { "STUDY", study }, { "ENDED", ended } });
  int reopened = 0;
  for (Dataset& thesis : archived)
    reopened += int(RunThesisAction({ .Thesis = thesis["DID"].AsInt(), .Action = 'B', .Notes = &notes }));
  if (reopened == 0) return 0;
  if (reopened == archived.Count()) TakePassedDefence(study);  // else it may have been the defence of the other one
  CurrentFilters[tbDIPL].Zmeneno = true;
  return reopened;
}

// An empty faculty reaches the database as null and turns its condition off, so theses of all
// faculties are named.
QStringList NameArchivedTheses(int study, QChar reason, const QString& faculty) {
  QStringList notes;
  for (Dataset& thesis : Rows(R"(
         select DNAZEV from DIPL
          where DIDENT = :STUDY and DUZAVRENO = 'W' and DEXPORT = 'N' and DNEDOKONCENIDUVOD = :REASON
            and (:FACULTY is null or DFAK = :FACULTY)
          order by DID)",
                              { { "STUDY", study }, { "REASON", QString(reason) }, { "FACULTY", faculty } }))
    notes << "Studentská práce zůstala archivovaná: " + ShortThesisTitle(thesis["DNAZEV"].Text());
  return notes;
}

int ReleaseStudentFromTheses(int study, QStringList* notes, const QString& keptFaculties) {
  // Each kept faculty must stand between stars, as in *A*B*, because its code is searched for
  // together with them. With an empty list nothing is found and no thesis is kept back.
  const QString failure = "U studenta se nepodařilo zrušit jeho přihlášení ke stud. práci ",
                his =
                    " where DIDENT = :ID"
                    " and DID not in (select DID from DIPL where instr(:KEPT, '*' || DFAK || '*') > 0)";
  const QVariantMap values{ { "ID", study }, { "KEPT", keptFaculties } };
  DbTransaction together;
  const int candidacies = Change("delete from DIPLRESIT" + his, values, failure + "(DIPLRESIT)");
  // What is closed or handed in stays the work of its student.
  const QString open = his + " and DZAMEK is null and nvl(DUZAVRENO, '-') not in ('V', 'W', 'X') and ";
  // The same condition is used twice: with the handed-in test it names the theses that stay, and
  // with its negation it picks those to be freed below.
  for (Dataset& thesis :
       Rows("select DNAZEV from DIPL" + open + kHandedInThesis + " order by DID", values, failure + "(DIPL)"))
    TellOrCollect("Odevzdaná studentská práce zůstala u studia, její zadání není potvrzené: " +
                      ShortThesisTitle(thesis["DNAZEV"].Text()),
                  notes);
  // Who takes it next has days of his own.
  const int freed =
      Change("update DIPL set DIDENT = null, DDPRIHLASEN = null, DDZADANO = null, DDTERMINODEVZDANI = null" + open +
                 "not " + kHandedInThesis,
             values, failure + "(DIPL)");
  together.Commit();
  if (IsDebugAccount())
    TellOrCollect(QString("LADĚNÍ - smazáno záznamů:\r\nDIPLRESIT: %1\r\nDIPL: %2").arg(candidacies).arg(freed), notes);
  // Candidacies and freed theses are counted together, so zero means that the student had nothing
  // to be released from.
  return candidacies + freed;
}

void LeaveTheses(int study, const QDate& since, QStringList& notes) {
  // Must come before the release, which clears DIDENT: a freed thesis would no longer be found
  // under the study. What is archived here is closed with W, and the release passes it over.
  ArchiveStudyTheses({ .Study = study, .Reason = 'Z', .Date = since, .Notes = &notes });
  ReleaseStudentFromTheses(study, &notes);
  CurrentFilters[tbDIPL].Zmeneno = true;
}
