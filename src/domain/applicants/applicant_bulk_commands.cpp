/*
 * Adds attachments without a file, or approves undecided ones, for the applications in the filter
 * of the main window. Both commands ask for a type of attachment and a confirmation. Adding is a
 * single insert over the whole filter, in a transaction and under a table lock. Approval walks the
 * list row by row and gathers its counts and remarks in an Approvals, from which the closing
 * message and the window with error lines are made.
 */
#include "domain/applicants/applicant_bulk_commands.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/applicant_records.h"
#include "domain/checks/error_lines_window.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/attachments/attachment_windows.h"
#include "domain/documents/attachments/shared_attachments.h"
#include "domain/requests/incoming_documents.h"
#include "shell/agenda_tables.h"
#include "shell/list_walk.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"

QString ApplicationHead(Dataset& row) {
  return row["UPRIJMENI"].Text() + ' ' + row["UJMENO"].Text() + " (ID přihl. " + row["UIDENT"].Text() + "): ";
}

// The callers take an empty type as the end of the command.
static QString ChooseType() {
  return ChooseAttachmentType({ .OwnerKind = kAttachmentOfApplication }).value_or(ChosenAttachmentType()).Type;
}

// The listed applications that may be changed; the attachments of the type :TYP that belong to the one in hand.
static QString FromOpenApplications() {
  // Starts with a space and names no columns, so the same condition serves for the count in the
  // question and for the insert.
  return QString(" from ") + TableNames[CurrentAgendaTable] + " where " + OpenFileCondition() + " and " +
         ShownListCondition();
}
// UIDENT and USKR are those of the outer row. The callers add their conditions at the end and put
// the whole into an exists.
static const QString kOfType =
    "select 1 from UPPRILOHA where UPSKR = USKR and UPUIDENT = UIDENT and UPPAPLIKACE = :TYP";
// Without nvl an empty UPSTORNO would make the comparison unknown, and the attachment would drop
// out as if it were cancelled.
static const QString kNotCancelled = " and nvl(UPSTORNO, '-') <> 'T'";

void AddAttachmentsWithoutFile() {
  const QString type = ChooseType();
  if (type.isEmpty()) return;
  // Colleagues may have brought others into the filter since.
  HostMainWindow->RefreshList(HostMainWindow->CurrentKey());
  // A cancelled attachment does not count, so its application gets a new one.
  const QString lacking = FromOpenApplications() + " and not exists (" + kOfType + kNotCancelled + ")";
  const QVariantMap values{ { "TYP", type } };
  if (!AskYesNo("K přihláškám v nastaveném filtru bude přidána příloha bez souboru typu " +
                    Quoted(GetCodeName("TYPYPRILOH", type)) + " (k těm, které ji ještě nemají, celkem " +
                    Value("select count(*)" + lacking, values).toString() + ").\r\nMám pokračovat",
                true))
    return;
  DbTransaction together;
  // Has to come before the insert: its not exists sees only committed rows, so two runs at once
  // would both find the attachment lacking and add it twice. The lock holds until the end of the
  // transaction.
  Change("lock table UPPRILOHA in share row exclusive mode");  // a colleague may run the same
  const int added = Change(
      "insert into UPPRILOHA (UPUIDENT, UPSIDENT, UPPAPLIKACE, UPPNAZEVS, UPSKR)"
      " select UIDENT, USIDENT, :TYP, 'bez souboru', USKR" +
          lacking,
      values, "Chyba při hromadném generování přílohy bez souboru (1)");
  together.Commit();
  // The insert tests the condition again, so this number can differ from the one in the question.
  ShowMsg("Přidáno příloh: " + QString::number(added));
}

// ---- approval

namespace {
struct Approvals {
  QString Type = {};
  int Applications = 0, Attachments = 0;
  bool OthersMarked = false;
  QStringList Lines = {};
};
}  // namespace

// As after the approval of one: whether its documents are supplied, and the result that rests on them.
static void CountAnew(Dataset& row, const Where& educated, Approvals& approvals) {
  MarkDocumentsForFaculty(row["UIDENT"].AsInt(), approvals.Type);
  // What follows concerns only program U, and only where the recount has been registered.
  if (RunningProgram != 'U' || !AfterAttachments.RecountSupplied) return;
  try {
    AfterAttachments.RecountSupplied(row["UIDENT"].AsInt());
  } catch (const Error& error) {
    // The error becomes a remark, so that the recount of one application does not end the walk.
    approvals.Lines << ApplicationHead(row) + error.Text.simplified();
  }
  // Results are counted again only if an approval has changed the education; otherwise the
  // condition is empty.
  if (!educated.Text.isEmpty()) AfterAttachments.RecountResults(educated);
}

static void ApproveAttachmentsOf(Dataset& row, Approvals& approvals) {
  // A file that is elsewhere is left alone and only remarked on.
  if (IsApplicantFileElsewhere(row["USPIS"].Text()))
    return approvals.Lines.append(ApplicationHead(row) + "přihláška je uzamčena pro úpravy");
  const int application = row["UIDENT"].AsInt();
  const SharingApplications sharing{ row["UOIDENT"].AsInt(), row["UFAK"].Text(), row["UDRUH"].Text() };
  int approved = 0;
  bool rejected = false;
  Where educated;
  for (Dataset& attachment :
       Rows("select UPPID, nvl(UPSCHVALENO, 'N') STAV from UPPRILOHA where UPUIDENT = :ID and UPSKR = :SKR"
            " and UPPAPLIKACE = :TYP" +
                kNotCancelled + " order by UPPID",
            { { "ID", application }, { "SKR", row["USKR"].Value() }, { "TYP", approvals.Type } })) {
    // A rejected attachment is noted but keeps its state; only "N", which an empty flag also
    // gives, is approved.
    rejected = rejected || attachment["STAV"].Text() == "Z";
    if (attachment["STAV"].Text() != "N") continue;
    ApprovalChange change{ attachment["UPPID"].AsInt(), "A", application, sharing };
    if (!SetAttachmentApproved(change)) throw Abort();
    ++approved;
    // SetAttachmentApproved fills in what has changed, so these members mean something only after
    // the call.
    if (change.EducationChanged) educated = change.Applications;
    // Other applications that share the attachment are only marked for a recount; the closing
    // message tells the user if there were any.
    if (change.OthersChanged && MarkSharedAttachmentRecompute(sharing, approvals.Type, application).value_or(0) > 0)
      approvals.OthersMarked = true;
  }
  // Once for the application, after all its attachments, so that the recount sees every approval.
  // It runs even if a rejected one leads to a remark below.
  if (approved > 0) CountAnew(row, educated, approvals);
  if (approved == 0 || rejected) {
    approvals.Lines << ApplicationHead(row) + "nemá přílohu " + approvals.Type + " s příznakem schválení \"Neurčeno\"" +
                           (rejected ? " (Z)" : "");
    return;
  }
  ++approvals.Applications;
  approvals.Attachments += approved;
}

void ApproveAttachmentsBulk() {
  Dataset& list = *HostMainWindow->List();
  Approvals approvals{ ChooseType() };
  if (approvals.Type.isEmpty()) return;
  // Counts the whole list, including applications that may not be changed and are later only
  // remarked on.
  const QString name = GetCodeName("TYPYPRILOH", approvals.Type), listed = QString::number(list.Count());
  if (!AskYesNo("U přihlášek v nastaveném filtru (počet záznamů: " + listed +
                    ") budou schváleny všechny přílohy typu " + Quoted(name) +
                    ", které mají příznak schválení \"Neurčeno\".\r\nMám pokračovat",
                true))
    return;
  HostMainWindow->ShowListTab();
  const QString undecided = kOfType + " and nvl(UPSCHVALENO, 'N') = 'N'" + kNotCancelled;
  // Saves a walk through the whole list when no application that may be changed has anything to
  // approve.
  if (Value("select count(*)" + FromOpenApplications() + " and exists (" + undecided + ")",
            { { "TYP", approvals.Type } }, "Chyba při hromadném schvalování příloh (2)") == 0) {
    ShowMsg("Źádná přihláška nemá přílohu typu:\r\n" + Quoted(name) + " s příznakem schválení \"Neurčeno\".");
    return;
  }

  const QString caption = "Hromadné schválení příloh";
  TFPokrok::The().StartAtOnce(caption);
  const WalkEnd end = WalkInProgressWindow(list, { .InTransaction = false },
                                           [&](Dataset& row) { ApproveAttachmentsOf(row, approvals); });
  QString text =
      QString("Celkem přihlášek ve filtru: %1\r\nCelkem schvalovaných přihlášek: %2\r\nCelkem schváleno příloh: %3")
          .arg(listed)
          .arg(approvals.Applications)
          .arg(approvals.Attachments);
  if (approvals.OthersMarked) {
    text +=
        "\r\n\r\nU ostatních přihlášek se spol. přílohou je třeba přepočítat \"Dodal podklady\" (příznak pro přepočet nastaven).";
  }
  // An interrupted walk gets the same counts, since they tell what was approved up to then.
  ShowMsg(end.Why == WalkEnd::Finished ? text : "Zpracování bylo přerušeno.\r\n\r\n" + text);
  for (const QString& fault : end.Faults) approvals.Lines << "Chyba při hromadném schvalování příloh (1):" + fault;
  if (approvals.Lines.isEmpty()) return;
  // The legend is added only after the test for remarks; before it, the window would open every
  // time.
  approvals.Lines << "" << approvals.Type + " = " + name << "Z = příznak schválení: \"ZAMÍTNUTO\"";
  ShowErrorLines({ approvals.Lines, caption });
}
