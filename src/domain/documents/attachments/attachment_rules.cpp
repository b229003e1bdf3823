/*
 * Answers questions about the attachments of a study and ties an applicant's attachment to its
 * parent one. The type's PARENT column in the code list tells which attachments are parents, and
 * linking uses this to leave parents alone.
 */
#include "domain/documents/attachments/attachment_rules.h"

#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"

// An approval without an end counts as valid for a year from today, so it wins over one that ends
// in a month but not over one that ends in two years.
QDate GetApprovedAttachmentValidTo(int study, const QString& type) {
  if (!study || type.isEmpty()) return {};
  Query attachments;
  attachments.SetSql(
      R"(
        select max(nvl(UPDPLATIDO, sysdate + 365)) PLATIDO
          from UPPRILOHA
         where UPPAPLIKACE = :TYPE and UPSCHVALENO = 'A' and UPSIDENT = :STUDY and nvl(UPSTORNO, '-') <> 'T')");
  attachments.Params["TYPE"].Value = type;
  attachments.Params["STUDY"].Value = study;
  if (!ExecQuery(attachments, { .Caption = "Nepodařilo se dohledat datum platnosti pro \"" + type + "\"" })) return {};
  return attachments["PLATIDO"].AsDay();
}

bool IsParentAttachmentType(int attachment) {
  const QString type = SelectValues("UPPRILOHA", "UPPAPLIKACE", { "UPPID = :ID", { { "ID", attachment } } });
  return !type.isEmpty() && GetCodeListColumn("TYPYPRILOH", type, "PARENT") == "T";
}

// A missing parent is looked up as the application's PRIHL attachment, and a missing application
// is first read from the attachment. If no parent is found, UPPARENT stays as it was.
void LinkApplicationAttachment(int attachment, int application, int parent) {
  if (!WorksOnApplications() || !attachment || IsParentAttachmentType(attachment)) return;
  if (!parent) {
    if (!application)
      application = SelectValues("UPPRILOHA", "UPUIDENT", { "UPPID = :ID", { { "ID", attachment } } }).toInt();
    if (application)
      parent =
          SelectValues("UPPRILOHA", "UPPID", { "UPPAPLIKACE = 'PRIHL' and UPUIDENT = :ID", { { "ID", application } } })
              .toInt();
  }
  if (parent)
    UpdateRows("UPPRILOHA", "UPPARENT = :PARENT", { "UPPID = :ID", { { "PARENT", parent }, { "ID", attachment } } });
}
