// The menus "Spisová služba" and "Hromadné zpracování spisové služby" of the applicant window.
#include "common/sql/statements.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/appeal_request_result.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/application_and_request_pdfs.h"
#include "domain/applicants/file_commands.h"
#include "domain/applicants/file_verification.h"
#include "domain/applicants/filing_documents.h"
#include "domain/documents/window/documents_window.h"
#include "domain/requests/incoming_documents.h"
#include "domain/rules/person_studies.h"
#include "domain/services/data_boxes/data_box_checks.h"
#include "domain/services/data_boxes/data_box_results_window.h"
#include "programs/applicant/admission/admission_data_check.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "programs/applicant/window/command_rules.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/icon_message_windows.h"
#include "shell/progress_window.h"

static AttachmentFiling AttachmentsOf(Dataset& application) {
  return { application["UIDENT"].Text(), application["UWEBID"].Text(), application["USKR"].Text() };
}

// ---- making files

static void LinkLooseAttachments(int application) {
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

static QString UnfiledAttachmentTypes(Dataset& application) {
  return SelectValues("UPPRILOHA", "UPPAPLIKACE",
                      { "UPUIDENT = :ID and UPSPSLCJ is null", { { "ID", application["UIDENT"].Value() } } },
                      { .AllRows = true });
}

static int AskToFileAttachments(bool ofAll) {
  return ShowMessageDlgCz(
      { .Caption = "Info",
        .Text = "Přejete si danému uchazeči zařadit do spisovky i všechny jeho přilohy?",
        .Buttons = ofAll ? std::vector<int>{ mrYes, mrNo, mrYesToAll, mrNoToAll } : std::vector<int>{ mrYes, mrNo } });
}

static QString CreateMissingFile(Dataset& application) {
  ApplicationToRegister missing = ApplicationToRegisterOf(application);
  missing.KnownMissing = true;
  return CreateApplicantFile(missing);
}

static void CreateFileOfApplication(TFUchazec& f) {
  Dataset& application = f.QUchaVyber;
  if (!IsSpslActiveApplicant(true)) return;
  if (int year = 0; !KeepsApplicantFile(application, &year)) {
    return void(ShowMsg("Spis se zakládá pouze pro tyto druhy studia " + StudyTypesWithFile() +
                        " a pro akademický rok > " + QString::number(year)));
  }
  const MainWindowLock lock;
  const bool exists = VerifyApplicantFileExists(f.CurrentKey());
  const QString number = exists ? QString() : CreateMissingFile(application);
  if (!number.isEmpty()) Attempt([&] { FileApplicationPdf(application, number); });
  if (exists || !number.isEmpty()) {
    ShowInformation(exists ? "Spis už existuje" : "Spis byl uspěšně založen");
  } else {
    ShowError("Spis se nepovedlo založit");
  }
  LinkLooseAttachments(f.CurrentKey().toInt());
  if (number.isEmpty() || UnfiledAttachmentTypes(application).isEmpty() || AskToFileAttachments(false) != mrYes) return;
  AttachmentFiling filing = AttachmentsOf(application);
  filing.AskOnFailure = true;
  FileDocumentToApplicantFile(filing);
}

// For the commands that ask the service about every row.
static bool ConfirmLongRun(TFUchazec& f, const QString& longRun, const QString& run) {
  constexpr int kManyRows = 100;
  const QString warning =
      QString("Hromadné %1 pro víc jak %2 uchazečů může být časově náročná akce. Přejete si pokračovat?");
  if (f.QUchaVyber.Count() > kManyRows && !AskYesNo(warning.arg(longRun).arg(kManyRows))) return false;
  return AskYesNo("Skutečně si přejete spustit hromadné " + run + " pro uchazeče?");
}

static void CreateFilesOfList(TFUchazec& f) {
  if (!ConfirmLongRun(f, "založení spisu", "založení spisu") || !IsSpslActiveApplicant(true)) return;
  f.ShowListTab();
  const QString caption = "Založení spisu", types = StudyTypesWithFile();
  int answer = mrNone;
  const auto create = [&](Dataset& application, QStringList& report) {
    if (!KeepsApplicantFile(application)) throw Error("Druh studia mimo povolený typ: " + types);
    const bool exists = VerifyApplicantFileExists(application["UIDENT"].Text());
    if (IsApplicantFileElsewhere(application["USPIS"].Text()))
      throw Error(exists ? "Spis už existuje" : "Přihláška je uzamčena pro úpravy");
    const bool created = !exists && !CreateMissingFile(application).isEmpty();
    report << ApplicantLine(application, exists    ? "Spis už existuje"
                                         : created ? "Spis založen"
                                                   : "Spis se nepovedlo založit");
    LinkLooseAttachments(application["UIDENT"].AsInt());
    if (!created) return;
    if (answer != mrYesToAll && answer != mrNoToAll) answer = AskToFileAttachments(true);
    if (answer == mrYes || answer == mrYesToAll) {
      if (const FiledAttachments filed = FileDocumentToApplicantFile(AttachmentsOf(application)); !filed)
        report << filed.Report;
    } else if (const QString left = answer == mrNoToAll ? UnfiledAttachmentTypes(application) : ""; !left.isEmpty()) {
      report << ApplicantLine(application, "Nezpracované přílohy: " + left);
    }
  };
  ShowFilesReport(caption, ForApplicantFiles(f.QUchaVyber, true, caption, create));
}

// ---- filing

static bool IsAttachmentFiled(int attachment) {
  return !Value("select UPSPSLCJ from UPPRILOHA where UPPID = :ID", { { "ID", attachment } }).isNull();
}

static int SelectedAttachment(TFUchazec& f) {  // 0 = none
  const bool shown = f.UNotes.ActivePage() == &f.tsPrilohy && f.FDokumenty;
  return shown ? f.FDokumenty->Column("UPPID").toInt() : 0;
}

static void FileSelectedAttachment(TFUchazec& f) {
  const int attachment = SelectedAttachment(f);
  if (!attachment) return;
  if (!VerifyApplicantFileExists(f.CurrentKey()))
    throw Error("Pro vybraného uchazeče se nepodařilo načíst spis ze SPSL. Akce bude přerušena.");
  if (!KeepsApplicantFile(f.QUchaVyber))
    throw Error("Vybraný uchazeč nemá povolený druh studia, příloha nebude zařazena do SPSL.");
  AttachmentFiling filing = AttachmentsOf(f.QUchaVyber);
  filing.Attachments << QString::number(attachment);
  filing.AskOnFailure = true;
  Attempt([&] { FileDocumentToApplicantFile(filing); });
  ShowMsg(IsAttachmentFiled(attachment) ? "Dokument byl úspěšně zařazen do spisu."
                                        : "Dokument se nepodařilo zařadit do spisu.");
}

static void FileAttachmentsOfList(TFUchazec& f) {
  if (!AskYesNo(
          "Skutečně si přejete spustit hromadné zpracování nezařazených příloh do uchazečských spisů? Může se jednat o časově náročnější akci."))
    return;
  const QString caption = "Zpracování nezařazených příloh";
  const auto file = [](Dataset& application, QStringList& report) {
    if (IsApplicantFileElsewhere(application["USPIS"].Text()))
      throw Error("Přihláška je uzamčena pro úpravy, zpracování dokumentu do spisové služby není možné.");
    AttachmentFiling filing = AttachmentsOf(application);
    filing.Name = PersonNameOf(&application);
    const FiledAttachments filed = FileDocumentToApplicantFile(filing);
    report << filed.Report;
    if (!filed) throw Abort();
  };
  ShowFilesReport(caption, ForApplicantFiles(f.QUchaVyber, true, caption, file));
}

// ---- closing

static void RequestClosure(TFUchazec& f, bool ofAll) {
  const QString state = f.Listed("USPIS");
  if (!ofAll && state != "O")
    throw Error("Nelze podat žádost o uzavření spisu\r\nStav spisu je \"" + GetFileStateText(state) + '"');
  const QString whose =
      ofAll ? "U přihlášek v nastaveném filtru, které mají otevřený spis," : "U přihlášky\r\n" + f.Listed("CJMENO");
  if (!AskYesNo(whose + "\r\nbude podána žádost o uzavření spisu.\r\nMám pokračovat", true)) return;

  const QString chosen = ofAll ? ShownListCondition() : "UIDENT = " + QString::number(f.CurrentKey().toLongLong());
  const QString open = "USPIS = 'O' and " + chosen;
  QStringList faulty;
  int total = 0;
  try {
    total = Value("select count(*) from NUCHA where " + chosen).toInt();
    faulty = ApplicationsWithBlockingErrors(open);
  } catch (const DbError& error) {
    throw Error("Podání žádostí o uzavření spisu se nezdařilo\r\n" + error.Text);
  }
  const ClosureRequests requests = PrepareFilesToClose(chosen, faulty);
  QString text = QString("Podáno žádostí o uzavření spisu: %1/%2").arg(requests.Requested).arg(total);
  if (!requests.OtherStates.isEmpty())
    text += "\r\n\r\nNepodáno žádostí - stav spisu je:\r\n" + requests.OtherStates.join("\r\n");
  if (faulty.isEmpty()) return void(ShowMsg(text));
  text = ofAll ? text + "\r\n\r\nNepodáno žádostí z důvodu chyb: " + QString::number(faulty.size())
               : "Žádost nebyla podána z důvodu chyb";
  ShowMsg(text + "\r\nChyby jsou v následujícím chybovém protokolu...");
  ShowAdmissionErrors(open);
}

// ---- the menus

static void EnableFilingItems(TFUchazec& f) {
  EnablePerApplicationCommands();
  const auto narrow = [](TMenuItem& item, bool applies) {
    item.SetVisible(IsSpslActiveApplicant());
    item.SetEnabled(item.Enabled() && applies);
  };
  const int attachment = SelectedAttachment(f);
  narrow(f.MZaraditPrilohyDoSpisu, attachment != 0 && !IsAttachmentFiled(attachment));

  const bool onDocument = f.UNotes.ActivePage() == &f.tsPisemnosti && f.FPisemnosti && f.FPisemnosti->HasRow();
  const auto has = [&](const char* column) { return !f.FPisemnosti->Column(column).isEmpty(); };
  narrow(f.MZaraditPisemnostiDoSpisu, onDocument && !has("CJ"));
  narrow(f.MZnovuOdeslatPisemnost, onDocument && has("CJ") && (has("DATUMODESLANI") || has("SPSLVYPRAVENO")));
}

static Event AfterQuestion(const QString& question, const std::function<void()>& work) {
  return Refreshing([=](TFUchazec& f) {
    if (!AskYesNo(question)) return;
    f.ShowListTab();
    work();
  });
}

static const ApplicantCommands commands([](TFUchazec& window) {
  window.MSpisovaSluzba.OnClick = [&window](TComponent*) { EnableFilingItems(window); };
  window.MZpracovaniSL.OnClick = [&window](TComponent*) {
    SetVisible({ window.MZaraditPrilohyDoSpisuHrom, window.MZaraditPisemnostiDoSpisuHrom }, IsSpslActiveApplicant());
  };

  window.MZalozeniSpisu.OnClick = Refreshing(CreateFileOfApplication);
  window.MZalozeniSpisuHrom.OnClick = Refreshing(CreateFilesOfList);
  window.MOvereniExistSpis.OnClick = Refreshing([](TFUchazec& f) { VerifyApplicantFilesExist(f.QUchaVyber, false); });
  window.MOvereniExistSpisHrom.OnClick = Refreshing([](TFUchazec& f) {
    if (!ConfirmLongRun(f, "zpracování spisové služby", "ověření spisu")) return;
    f.ShowListTab();
    VerifyApplicantFilesExist(f.QUchaVyber, true);
  });
  window.MOtevreniUzavrenehoSpisuU.OnClick =
      Refreshing([](TFUchazec& f) { ReopenApplicantFiles(f.QUchaVyber, false); });
  window.mOtevreniUzavrenehoSpisuUHrom.OnClick = Refreshing([](TFUchazec& f) {
    f.ShowListTab();
    ReopenApplicantFiles(f.QUchaVyber, true);
  });
  window.MZaraditPrilohyDoSpisu.OnClick = Refreshing(FileSelectedAttachment);
  window.MZaraditPrilohyDoSpisuHrom.OnClick = Refreshing(FileAttachmentsOfList);
  window.MZaraditPisemnostiDoSpisu.OnClick =
      Refreshing([](TFUchazec& f) { FileUnfiledDocuments(f.QUchaVyber, false); });
  window.MZaraditPisemnostiDoSpisuHrom.OnClick =
      Refreshing([](TFUchazec& f) { FileUnfiledDocuments(f.QUchaVyber, true); });
  window.MZavritSpis1.OnClick = Refreshing([](TFUchazec& f) { RequestClosure(f, false); });
  window.MZavritSpisHrom.OnClick = Refreshing([](TFUchazec& f) { RequestClosure(f, true); });

  window.mniZkontrolovatDS.OnClick = Refreshing([](TFUchazec&) {
    const MainWindowLock lock;
    CheckDataBoxesBulk(false);
  });
  window.mniHromadnaKontrolaDS.OnClick =
      AfterQuestion("Skutečně si přejete zažádat o hromadnou kontrolu datových schránek pro uchazeče?",
                    [] { CheckDataBoxesBulk(true); });
  window.mniHromadnaVerifikaceDS.OnClick =
      AfterQuestion("Skutečně si přejete zažádat o hromadnou verifikaci datových schránek pro vybrané uchazeče?",
                    [] { VerifyDataBoxesBulk(); });
  window.mniZobrazitblacklistdatovchschrnek.OnClick =
      AfterQuestion("Skutečně si přejete zažádat o kontrolu datových schránek na black listu pro vybrané uchazeče?",
                    ShowDataBoxBlacklist);
});
