/*
 * Mails an applicant about a cancelled attachment, and marks applications whose supporting
 * documents have to be evaluated again. The mail is put together from the applicant's row, the
 * code list and the reference number, and the user is told how it went. The marking functions
 * compute nothing themselves: they set UPODKLADYPREPOCITAT to 'A' in PRIHLASKA, each choosing the
 * applications in its own way, but all within OpenFileCondition.
 */
#include "domain/documents/attachments/shared_attachments.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "common/text/wording.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_summary.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/templated_mail.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/records_service_use.h"

// The text of the faculty in WLANG goes first. The built-in one replaces a missing row or a single
// empty language, and being Czech it then stands in the English part as well.
static Wording WhyNoReferenceNumber() {
  const bool inUse = IsSpslActive();
  const QString usual = inUse ? "[nebylo přiděleno z důvodu technické chyby spisové služby]"
                              : "[spisová služba se na této fakultě nepoužívá]";
  QueryRows text =
      Rows("select LDEF_CS, LDEF_EN from WLANG where LFAK = :FAKULTA and LMODUL = 'prijimacky' and LNAME = :NAZEV",
           { { "FAKULTA", CurrentFaculty }, { "NAZEV", inUse ? "error.spisovka_cj" : "info.spisovka_off" } });
  if (text.Empty()) return { usual, usual };
  return { DefaultIfEmpty(text["LDEF_CS"].Text(), usual), DefaultIfEmpty(text["LDEF_EN"].Text(), usual) };
}

static bool QueueCancelledMail(const CancelledAttachment& attachment) {
  QueryRows applicant = Rows("select UOIDENT, UWEBID, UJMENO, UPRIJMENI from NUCHA where UIDENT = :ID",
                             { { "ID", attachment.Application } });
  if (applicant.Empty()) return false;
  const QString& given = attachment.ReferenceNumber;
  // A real number reads the same in both languages; only the explanation for a missing one is
  // translated.
  const Wording number = given.isEmpty() ? WhyNoReferenceNumber() : Wording{ given, given };
  const QString application = QString::number(attachment.Application);
  return SendMailNG({ .Application = "uchazec",
                      .Template = "zamitnuta_povinna_priloha",
                      .Faculty = CurrentFaculty,
                      .Tags = { { "<jmeno>", applicant["UJMENO"].Text() + " " + applicant["UPRIJMENI"].Text() },
                                { "<uwebid>", DefaultIfEmpty(applicant["UWEBID"].Text(), application) },
                                { "<uident>", application },
                                { "<typ>", GetCodeName("TYPYPRILOH", attachment.Type) },
                                { "<typ_en>", GetCodeNameEn("TYPYPRILOH", attachment.Type) },
                                { "<soubor>", attachment.FileName },
                                { "<cisjed>", number.Czech },
                                { "<cisjed_en>", number.English } },
                      .Persons = { applicant["UOIDENT"].Text() },
                      .Applications = { application } });
}

void SendAttachmentCancelledMail(const CancelledAttachment& attachment) {
  const QString about = "o stornování přílohy (" + GetCodeName("TYPYPRILOH", attachment.Type) + ")";
  // Outside the applicant program no mail is tried; the user just learns that it cannot be sent.
  if (!WorksOnApplications()) {
    ShowMsg("Nelze odeslat e-mail " + about + ".\r\nNedostatečná data pro odeslání.");
    return;
  }
  // Starts as false, so both an attempt that broke off and an applicant who was not found end in
  // the message of failure.
  bool queued = false;
  Attempt([&] { queued = QueueCancelledMail(attachment); });
  const QString again = " k jejímu opětovnému nahrání v modulu Přijímací řízení.";
  ShowMsg(queued ? "Uchazeči byl odeslán e-mail " + about + " a výzva" + again
                 : "Nezdařilo se odeslání e-mailu uchazeči " + about + " s výzvou" + again);
}

std::optional<int> MarkSharedAttachmentRecompute(const SharingApplications& sharing, const QString& attachmentType,
                                                 int application) {
  // 0 means that nothing had to be marked, here because the faculty has uchPovPril off. An empty
  // optional is left for a database error, which has been shown.
  if (!GetFacultyParams(sharing.Faculty).uchPovPril) return 0;
  try {
    // Picks the person's other applications of the same faculty, study kind and year that hold an
    // attachment of this type. Those already marked are passed over, so the result counts the
    // newly marked ones; nvl is needed because a null mark compared with 'A' would exclude the
    // row.
    return Change(R"(
        update PRIHLASKA set UPODKLADYPREPOCITAT = 'A'
         where UIDENT in (select N.UIDENT
                            from NUCHA N join UPPRILOHA P on P.UPUIDENT = N.UIDENT and P.UPSKR = N.USKR
                           where N.UOIDENT = :OSOBA and N.UIDENT <> :ID and N.UFAK = :FAKULTA and N.UDRUH = :DRUH
                             and N.USKR = (select USKR from PRIHLASKA where UIDENT = :ID)
                             and P.UPPAPLIKACE = :TYP and nvl(N.UPODKLADYPREPOCITAT, 'N') <> 'A'
                             and )" +
                      OpenFileCondition("N.") + ")",
                  { { "OSOBA", sharing.Person },
                    { "FAKULTA", sharing.Faculty },
                    { "DRUH", sharing.StudyKind },
                    { "TYP", attachmentType },
                    { "ID", application } },
                  "Chyba - Nastavení příznaku pro přepočet \"Dodal podklady\" u ostatních přihlášek se spol. přílohou");
  } catch (const DbError& error) {
    ShowMsg(error.Text);
    return {};
  }
}

bool MarkDocumentsForFaculty(int application, const QString& attachmentType) {
  if (RunningProgram == 'U') return false;  // it counts them at once
  // The whole row is read because it is handed to CompulsoryAttachments, which derives the list
  // from it.
  QueryRows row = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", application } });
  const auto isOfType = [&](const CompulsoryAttachment& attachment) { return attachment.Type == attachmentType; };
  // An attachment that is not compulsory for this application cannot change the outcome, so it
  // sets no mark.
  if (row.Empty() || std::ranges::none_of(CompulsoryAttachments(row), isOfType)) return false;
  // True only if a row was changed: an application that fails OpenFileCondition gives 0 and so
  // false.
  return Change("update PRIHLASKA set UPODKLADYPREPOCITAT = 'A' where UIDENT = :ID and " + OpenFileCondition(),
                { { "ID", application } }) > 0;
}

// Considers applications that have no study yet and whose UFID has an entry with FPPOVINNA = '2'.
// They may belong to different faculties, so the settings are fetched for each one.
void MarkDocumentsOfForeigner(int person) {
  for (Dataset& application : Rows(R"(
         select UIDENT, UFAK, USKR, UBEH from PRIHLASKA
          where UOIDENT = :ID and USIDENT is null and UFID in (select FPID from FDOP2PRILOHY where FPPOVINNA = '2') and )" +
                                       OpenFileCondition(),
                                   { { "ID", person } })) {
    const TParamsF& faculty = GetFacultyParams(application["UFAK"].Text());
    // Older years are skipped, and UBEH "2" has its own limit. With uchSkR 2025 and uchSkR2 2024,
    // an application of 2024 is marked if its UBEH is "2" and skipped otherwise.
    if (application["USKR"].AsInt() < (application["UBEH"].Text() == "2" ? faculty.uchSkR2 : faculty.uchSkR)) continue;
    Change("update PRIHLASKA set UPODKLADYPREPOCITAT = 'A' where UIDENT = :ID",
           { { "ID", application["UIDENT"].Value() } });
  }
}
