// The menus "Spisová služba" and "Hromadné zpracování spisové služby" of the applicant window.
#include "common/sql/statements.h"
#include "domain/agenda/agenda_list.h"
#include "domain/agenda/applicant_file_menus.h"
#include "domain/applicants/appeal_request_result.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/application_and_request_pdfs.h"
#include "domain/applicants/file_commands.h"
#include "domain/applicants/file_verification.h"
#include "domain/applicants/filing_documents.h"
#include "domain/documents/attachments/attachment_rules.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/window/documents_window.h"
#include "domain/requests/incoming_documents.h"
#include "domain/services/data_boxes/data_box_checks.h"
#include "programs/applicant/admission/admission_data_check.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_list.h"
#include "programs/applicant/window/application_tabs.h"
#include "programs/applicant/window/command_rules.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/icon_message_windows.h"
#include "shell/progress_window.h"

// ---- making files

static void LinkLooseAttachments(int application) {
  // Loose means without UPPARENT. A parent type becomes its own parent, which takes it out of this
  // selection on the next run.
  for (Dataset& row : Rows("select UPPID from UPPRILOHA where UPUIDENT = :ID and UPPARENT is null order by UPPID",
                           { { "ID", application } })) {
    const int attachment = row["UPPID"].AsInt();
    if (IsParentAttachmentType(attachment)) {
      Change("update UPPRILOHA set UPPARENT = UPPID where UPPID = :ID", { { "ID", attachment } });
    } else {
      LinkApplicationAttachment(attachment, application);
    }
  }
}

// An empty result means that no attachment of the application lacks its UPSPSLCJ, which the
// callers use to skip the question or the report line.
static QString UnfiledAttachmentTypes(Dataset& application) {
  return SelectValues("UPPRILOHA", "UPPAPLIKACE",
                      { "UPUIDENT = :ID and UPSPSLCJ is null", { { "ID", application["UIDENT"].Value() } } },
                      { .AllRows = true });
}

// The answers "to all" are offered for a list only; remembering them is left to the caller.
static int AskToFileAttachments(bool ofAll) {
  return ShowMessageDlgCz(
      { .Caption = "Info",
        .Text = "Přejete si danému uchazeči zařadit do spisovky i všechny jeho přilohy?",
        .Buttons = ofAll ? std::vector<int>{ mrYes, mrNo, mrYesToAll, mrNoToAll } : std::vector<int>{ mrYes, mrNo } });
}

static QString CreateMissingFile(Dataset& application) {
  ApplicationToRegister missing = ApplicationToRegisterOf(application);
  // Both callers reach this after VerifyApplicantFileExists has said no, so the flag passes that
  // finding on. Keep that check in front of any new call.
  missing.KnownMissing = true;
  return CreateApplicantFile(missing);
}

static void CreateFileOfApplication(TFUchazec& f) {
  Dataset& application = f.QUchaVyber;
  if (!IsSpslActiveApplicant(true)) return;
  // The call also fills in the year that the message quotes.
  if (int year = 0; !KeepsApplicantFile(application, &year)) {
    return void(ShowMsg("Spis se zakládá pouze pro tyto druhy studia " + StudyTypesWithFile() +
                        " a pro akademický rok > " + QString::number(year)));
  }
  const MainWindowLock lock;
  const bool exists = VerifyApplicantFileExists(f.CurrentKey());
  // The number is empty both when the file existed before and when creating it failed, so the
  // messages below need to look at exists too.
  const QString number = exists ? QString() : CreateMissingFile(application);
  if (!number.isEmpty()) Attempt([&] { FileApplicationPdf(application, number); });
  if (exists || !number.isEmpty()) {
    ShowInformation(exists ? "Spis už existuje" : "Spis byl uspěšně založen");
  } else {
    ShowError("Spis se nepovedlo založit");
  }
  // Runs whatever the outcome above, and before the filing of attachments, so that filing meets
  // them already linked.
  LinkLooseAttachments(f.CurrentKey().toInt());
  // The question comes up only for a file created just now that still has unfiled attachments; for
  // a file that existed before, the command ends here.
  if (number.isEmpty() || UnfiledAttachmentTypes(application).isEmpty() || AskToFileAttachments(false) != mrYes) return;
  AttachmentFiling filing = AttachmentsOf(application);
  filing.AskOnFailure = true;
  FileDocumentToApplicantFile(filing);
}

static void CreateFilesOfList(TFUchazec& f) {
  if (!ConfirmLongRun("založení spisu", "založení spisu") || !IsSpslActiveApplicant(true)) return;
  f.ShowListTab();
  const QString caption = "Založení spisu", types = StudyTypesWithFile();
  // Lives outside the lambda, which captures it by reference, so an answer "to all" given at one
  // application holds for the rest of the run.
  int answer = mrNone;
  const auto create = [&](Dataset& application, QStringList& report) {
    if (!KeepsApplicantFile(application)) throw Error("Druh studia mimo povolený typ: " + types);
    // Checked before the test for a file elsewhere, because the text of that error depends on it.
    const bool exists = VerifyApplicantFileExists(application["UIDENT"].Text());
    if (IsApplicantFileElsewhere(application["USPIS"].Text()))
      throw Error(exists ? "Spis už existuje" : "Přihláška je uzamčena pro úpravy");
    // The short circuit keeps a second file from being created where one exists.
    const bool created = !exists && !CreateMissingFile(application).isEmpty();
    report << ApplicantLine(application, exists    ? "Spis už existuje"
                                         : created ? "Spis založen"
                                                   : "Spis se nepovedlo založit");
    LinkLooseAttachments(application["UIDENT"].AsInt());
    if (!created) return;
    // A plain yes or no counts for this application alone, and the next one asks again.
    if (answer != mrYesToAll && answer != mrNoToAll) answer = AskToFileAttachments(true);
    if (answer == mrYes || answer == mrYesToAll) {
      // Successful filing adds no line to the report, a failed one adds its own text.
      if (const FiledAttachments filed = FileDocumentToApplicantFile(AttachmentsOf(application)); !filed)
        report << filed.Report;
    } else if (const QString left = answer == mrNoToAll ? UnfiledAttachmentTypes(application) : ""; !left.isEmpty()) {
      // Reached after "no to all" only. After a plain "no" the user has just decided on this
      // application, and nothing is listed.
      report << ApplicantLine(application, "Nezpracované přílohy: " + left);
    }
  };
  ShowFilesReport(caption, ForApplicantFiles(f.QUchaVyber, true, caption, create));
}

// ---- closing

// Nobody can dispatch the letters of a closed file, be it once more, nor decide there on an appeal that was granted, or
// anew after an annulment.
static QString UnsentDecisions(const QString& applications) {
  // The argument is SQL over NUCHA, and both conditions are bracketed because they may contain
  // "or" at the top level. A count of 0 gives an empty string, so the closing question shows just
  // the warnings that apply.
  const auto line = [&](const QString& text, const QString& condition) {
    const int count = Value("select count(*) from NUCHA where (" + condition + ") and (" + applications + ")").toInt();
    return count == 0 ? QString() : "\r\n" + text + ": " + QString::number(count);
  };
  // Two cases: a letter of a type with PRAVNIMOC that has a document but no dispatch date, or,
  // unless UZASTAVENEPRIJRIZ is A, a UVPRPREZKUM of Z, or of D without a dispatched ROZH2. The
  // test for a non-null UIDENT inside "not in" is essential: a single null there would make the
  // condition match no row at all.
  const QString unsent = R"(
      UIDENT in (select d.UIDENT
                   from DORUCOVANI d join TPISEMNOSTI t on t.KOD = d.TYPSOUBORU left join DOCY y on y.DOCID = d.DOCYID
                  where t.PRAVNIMOC is not null and d.DATUMODESLANI is null
                    and (y.DOCUMENT is not null or d.ULOZISTEID is not null) and )" +
                         NotCancelled("d") + R"()
      or nvl(UZASTAVENEPRIJRIZ, 'N') <> 'A'
         and (UVPRPREZKUM = 'Z'
              or UVPRPREZKUM = 'D' and UIDENT not in
                 (select d.UIDENT from DORUCOVANI d
                   where d.UIDENT is not null and d.TYPSOUBORU = 'ROZH2' and d.DATUMODESLANI is not null and )" +
                         NotCancelled("d") + "))";
  // Looks at first dispatches that came back and asks whether some repetition was sent and has not
  // come back. If the repetition was returned too, the application still counts.
  const QString cameBack = R"(
      UIDENT in (select d.UIDENT from DORUCOVANI d join TPISEMNOSTI t on t.KOD = d.TYPSOUBORU
                  where t.PRAVNIMOC is not null and d.DATUMNEDORUCENI is not null and d.DATUMDORUCENI is null
                    and d.DATUMPRAVNIMOCI is null
                    and not exists (select 1 from DORUCOVANI r
                                     where r.UIDENT = d.UIDENT and r.DATUMODESLANI is not null
                                       and r.DATUMNEDORUCENI is null and )" +
                           IsRepetitionOf("r", "d") + ") and " + IsFirstDispatch("d") + " and " + NotCancelled("d") +
                           ")";
  return line("Počet přihlášek, jejichž rozhodnutí ještě nebylo vypraveno", unsent) +
         line("Počet přihlášek, jejichž rozhodnutí se vrátilo nedoručené a znovu vypraveno nebylo", cameBack);
}

static void RequestClosure(TFUchazec& f, bool ofAll) {
  const QString state = f.Listed("USPIS");
  // A single application is refused outright unless its state is O. For the whole filter, other
  // states are sorted out later and reported.
  if (!ofAll && state != "O")
    throw Error("Nelze podat žádost o uzavření spisu\r\nStav spisu je \"" + GetFileStateText(state) + '"');
  if (ofAll) RefreshApplicantSelection();  // colleagues may have brought others into the filter since
  const QString chosen = ofAll ? ShownListCondition() : "UIDENT = " + QString::number(f.CurrentKey().toLongLong());
  // Narrows the chosen applications to open files. The question, the warnings and the error check
  // use this condition, while the total and the requests use the wider one.
  const QString open = "USPIS = 'O' and " + chosen;
  const auto counted = [&] { return Value("select count(*) from NUCHA where " + open).toString(); };
  const QString whose = ofAll ? "U přihlášek v nastaveném filtru, které mají otevřený spis (celkem " + counted() + "),"
                              : "U přihlášky\r\n" + f.Listed("CJMENO");
  // Nothing has been requested up to here, so refusing leaves the files as they were.
  if (!AskYesNo(whose + "\r\nbude podána žádost o uzavření spisu." + UnsentDecisions(open) + "\r\nMám pokračovat",
                true))
    return;

  QStringList faulty;
  int total = 0;
  try {
    total = Value("select count(*) from NUCHA where " + chosen).toInt();
    // Collected before the requests are made, because PrepareFilesToClose takes the faulty
    // applications as an argument.
    faulty = ApplicationsWithBlockingErrors(open);
  } catch (const DbError& error) {
    throw Error("Podání žádostí o uzavření spisu se nezdařilo\r\n" + error.Text);
  }
  const ClosureRequests requests = PrepareFilesToClose(chosen, faulty);
  // The second number covers the whole choice, not just open files: with 10 chosen, 2 in another
  // state and 1 faulty, 7/10 is to be expected.
  QString text = QString("Podáno žádostí o uzavření spisu: %1/%2").arg(requests.Requested).arg(total);
  if (!requests.OtherStates.isEmpty())
    text += "\r\n\r\nNepodáno žádostí - stav spisu je:\r\n" + requests.OtherStates.join("\r\n");
  if (faulty.isEmpty()) return void(ShowMsg(text));
  // For a list the errors are added to the counts; for one application they replace the text,
  // since a count would say nothing more.
  text = ofAll ? text + "\r\n\r\nNepodáno žádostí z důvodu chyb: " + QString::number(faulty.size())
               : "Žádost nebyla podána z důvodu chyb";
  ShowMsg(text + "\r\nChyby jsou v následujícím chybovém protokolu...");
  ShowAdmissionErrors(open);
}

// ---- the menus

static int SelectedAttachment() {  // 0 = none
  const TFUchazec& f = *FUchazec;
  const bool shown = f.UNotes.ActivePage() == &f.tsPrilohy && f.FDokumenty;
  // The pointer is tested along with the active tab, so the column is read only from an existing
  // list. Text that is no number also gives 0.
  return shown ? f.FDokumenty->Column("UPPID").toInt() : 0;
}

static void EnableFilingItems(TFUchazec& f) {
  EnablePerApplicationCommands();
  const bool onDocument = f.UNotes.ActivePage() == &f.tsPisemnosti && f.FPisemnosti && f.FPisemnosti->HasRow();
  // Dereferences FPisemnosti without a test, so each use has to stand behind onDocument in the
  // same condition.
  const auto has = [&](const char* column) { return !f.FPisemnosti->Column(column).isEmpty(); };
  AllowFiling(f.MZaraditPrilohyDoSpisu, MayFileAttachment(SelectedAttachment()));
  // CJ separates the two commands: a document without it can be filed, one with it can be sent
  // again, provided it was dispatched before.
  AllowFiling(f.MZaraditPisemnostiDoSpisu, onDocument && !has("CJ"));
  AllowFiling(f.MZnovuOdeslatPisemnost, onDocument && has("CJ") && (has("DATUMODESLANI") || has("SPSLVYPRAVENO")));
}

// A static object, so the lambda is handed over during program start, before any window exists;
// the handlers are attached once it is called with one. They keep a reference to that window and
// must not outlive it.
static const ApplicantCommands commands([](TFUchazec& window) {
  ConnectApplicantFileMenus(window, SelectedAttachment);
  window.MSpisovaSluzba.OnClick = [&window](TComponent*) { EnableFilingItems(window); };
  window.MZpracovaniSL.OnClick = [&window](TComponent*) {
    // Evaluated at each click on the menu, so the bulk items follow the current state rather than
    // the one at start.
    SetVisible({ window.MZaraditPrilohyDoSpisuHrom, window.MZaraditPisemnostiDoSpisuHrom }, IsSpslActiveApplicant());
  };
  window.MZalozeniSpisu.OnClick = Refreshing(CreateFileOfApplication);
  window.MZalozeniSpisuHrom.OnClick = Refreshing(CreateFilesOfList);
  // The single and the bulk command share one function, and the flag alone decides between the
  // current application and the whole filter.
  window.MZavritSpis1.OnClick = Refreshing([](TFUchazec& f) { RequestClosure(f, false); });
  window.MZavritSpisHrom.OnClick = Refreshing([](TFUchazec& f) { RequestClosure(f, true); });
  window.mniHromadnaKontrolaDS.OnClick =
      AfterQuestion("Skutečně si přejete zažádat o hromadnou kontrolu datových schránek pro uchazeče?",
                    [] { CheckDataBoxesBulk(true); });
});
