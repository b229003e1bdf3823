/*
 * Asks the records service whether applications have their files there and, for a list, tells the
 * user the result. Both entry points give up when the service is not active for applicants, and
 * both put the question for a row through AskForFile. A refusal is worded by WhyNot, and that
 * wording also decides whether the report on a list may shrink to a single sentence.
 */
#include "domain/applicants/file_verification.h"

#include "common/sql/statements.h"
#include "domain/applicants/file_commands.h"
#include "domain/applicants/file_registration.h"
#include "shell/icon_message_windows.h"

static const QString kExists = "Spis existuje", kMissing = "Spis neexistuje";

static SpslProfile AskForFile(Dataset& application) {
  const SpslCase matter = ApplicantCase(application);
  // The web number takes precedence over the application's own: application 123 of web application
  // 45 is asked for as W45, and without a web number as N123.
  const SpslId document{ matter.WebId.isEmpty() ? "N" + matter.Ident : "W" + matter.WebId,
                         GetZdrojTyp(kSourcePersonFile) };
  // Storing the numbers marks the file as open, which a mere question must not do to one in another state.
  const QString state = application["USPIS"].Text();
  if (!state.isEmpty() && state != "O") return QuerySpslDocumentProfile(matter, document);
  return QuerySpslDocumentProfile(matter, document, application["USKR"].Text());
}

static QString WhyNot(const SpslProfile& profile) {
  const QString unknown = "Chyba - Dokument neexistuje nebo uzivatel neni drzitelem dokumentu";
  // An empty reason and the service's stock text both count as plain absence. Another text is
  // passed on, because the file may exist and the question have failed for a different cause.
  const bool plain = profile.ErrorText.isEmpty() || profile.ErrorText.compare(unknown, Qt::CaseInsensitive) == 0;
  return plain ? kMissing : profile.ErrorText;
}

bool VerifyApplicantFileExists(const QString& application) {
  if (!IsSpslActiveApplicant(true)) return false;
  QueryRows row = Rows("select UIDENT, UWEBID, UPRIJMENI, UJMENO, USKR, USPIS from " + ApplicationTable(application) +
                           " where UIDENT = :ID",
                       { { "ID", application } });
  // An application with no row counts as one without a file, and the service is not asked.
  return !row.Empty() && AskForFile(row).Ok;
}

void VerifyApplicantFilesExist(Dataset& list, bool allRows) {
  if (!IsSpslActiveApplicant(true) || (!allRows && list.Empty())) return;
  if (!allRows) {
    const SpslProfile profile = AskForFile(list);
    return profile.Ok ? ShowInformation(kExists) : ShowError(WhyNot(profile));
  }

  const QString caption = "Ověření existence spisu";
  QStringList existing, missing, existingLines, missingLines;
  bool doubtful = false;  // the service gave another reason than that it has no such file
  const QStringList faults = ForApplicantFiles(list, true, caption, [&](Dataset& row, QStringList&) {
    const SpslProfile profile = AskForFile(row);
    (profile.Ok ? existing : missing) << row["UIDENT"].Text();
    if (profile.Ok) return existingLines.append(ApplicantLine(row, kExists));
    missingLines.prepend(ApplicantLine(row, WhyNot(profile)));
    doubtful = doubtful || WhyNot(profile) != kMissing;
  });
  // One sentence will do when no row had a fault or a doubtful answer and exactly one of the two
  // lists is filled. With 5 existing and 0 missing it is shown; with 5 and 1, or with both empty,
  // the full report follows.
  if (faults.isEmpty() && !doubtful && existing.isEmpty() != missing.isEmpty()) {
    ShowMsg(missing.isEmpty() ? "Všichni vyfiltrovaní uchazeči mají spis řádně založen"
                              : "Všichni vyfiltrovaní uchazeči nemají založen spis");
    return;
  }
  QStringList blocks;
  if (!missing.isEmpty()) blocks << "Neexistující spisy:\r\n" + missingLines.join("\r\n");
  if (!existing.isEmpty()) blocks << "Existující spisy:\r\n" + existingLines.join("\r\n");
  if (!faults.isEmpty()) blocks << faults.join("\r\n");
  if (blocks.isEmpty()) blocks << "Akce ukončena";
  ShowMsgWithIdentLists(caption + "\r\n\r\n" + blocks.join("\r\n\r\n"), existing.join("\r\n"), missing.join("\r\n"),
                        { .AsMemo = true });
}
