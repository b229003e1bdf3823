/*
 * Handles papers and records that go with the end of a study. A diploma number is given by a
 * database procedure and read back afterwards. Certificates are printed through the web one by
 * one, gathered in a single PDF in memory, and saved and opened at the end. The remaining
 * functions change or check rows about micro-credentials and contracts, or have the web
 * application move an attachment. AgendaLetter decides whether columns of studies (S) or of
 * applications (U) are read.
 */
#include "domain/rules/graduation_documents.h"

#include <QUrl>

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "domain/documents/pdf/pdf_kit.h"
#include "domain/rules/study_codes.h"
#include "domain/services/partner_wait.h"
#include "domain/services/web_application/web_prints.h"
#include "platform/desktop/open_file.h"
#include "shell/list_walk.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"

QString FillDiplomaNumber(Dataset& study) {
  const QString kind = study["SDRUH"].Text().left(1);
  // The state must date from after 1 January 2014; that day itself still gives "0".
  const bool due = study["SDIPL"].IsNull() && study["SSTAV"].Text() == "A" && IsDegreeOrRigorous(kind) &&
                   study["SDSTAV"].AsDay() > QDate(2014, 1, 1);
  if (!due) return "0";
  const QString id = study["SIDENT"].Text();
  try {
    Query block;
    // With the feature on, the call gets a fourth argument: ":ROK, 'A'" instead of ":ROK".
    block.SetSql(QString("BEGIN STDOWNER.PROC_DOPLN_CISLO_DIPLOMU(:SIDENT, :LOGIN, :ROK%1); END;")
                     .arg(IsFeatureOn(Feature::DiplomaNumberMode) ? ", 'A'" : ""));
    // The year comes from the server, so a wrong clock on the workstation does not matter.
    block.Params = { { "SIDENT", id },
                     { "LOGIN", CurrentLogin },
                     { "ROK", QString::number(GetServerDateTime().date().year()) } };
    block.Execute();
    // The block hands nothing back, so the number is read from the study; if it is still empty,
    // the result is "-2".
    const QString number = SelectValues("STUDIUM", "SDIPL", { "SIDENT = :ID", { { "ID", id } } });
    return number.isEmpty() ? "-2" : number;
  } catch (const Error& error) {
    ShowMsg("SIDENT: " + id + "\r\nChyba při generování čísla diplomu: " + error.Text);
    return "-1";
  }
}

// ---- certificates of earlier graduations

static Field& Of(Dataset& listed, const char* column) { return listed[AgendaLetter() + QString(column)]; }

// Of the same person: bachelor's studies come first, then those of the same faculty, then the latest.
static bool OpenEarlierGraduation(Query& earlier, Dataset& listed) {
  // For a doctoral student the decode turns 'B' into 'X', so bachelor's studies are not searched;
  // for the other kinds they are. Only the first row is used, so the order decides which study
  // gets the certificate.
  earlier.SetSql(
      R"(
        select *
          from STUD
         where SSTAV = 'A' and SOIDENT = :PERSON and SIDENT <> :ID
           and SDRUH in (decode(:DRUH, 'D', 'X', 'B'), 'M', 'N', 'D')
         order by decode(SDRUH, 'B', 1, 'M', 2, 'N', 3, 'D', 4), decode(SFAK, :FAK, 1, 2), SDSTAV desc)");
  earlier.Params = { { "PERSON", Of(listed, "OIDENT").Value() },
                     { "ID", WorksOnStudies() ? Of(listed, "IDENT").Value() : 0 },  // an application is no study
                     { "DRUH", Of(listed, "DRUH").Value() },
                     { "FAK", Of(listed, "FAK").Value() } };
  return OpenQuery(earlier) && !earlier.Empty();
}

static QString MakeCertificate(Query& study, QStringList& errors) {  // its file; empty = none was made
  // Messages are switched off so that a long run is not held up; faults gather in errors and are
  // shown together at the end.
  WebPrint print{ .Record = study,
                  .Document = 14,
                  .Params = "&kod=abs&sident=" + study["SIDENT"].Text() + "&uziv=" + CurrentUserId + "&logo=1",
                  .Language = "CZE",
                  .ToWorkFolder = true,
                  .ShowMessages = false,
                  .Errors = &errors };
  // The file name is read from print only after printing has succeeded.
  return PrintDocumentViaWeb(print) ? print.FileName : QString();
}

void GenerateGraduationCertificates(Dataset& list) {
  if (list.Empty()) {
    ShowMsg("Není co generovat");
    return;
  }
  if (HostMainWindow) HostMainWindow->ShowListTab();
  const QString caption = "Generování potvrzení o absolvování";
  TFPokrok& progress = TFPokrok::The();
  const bool started = progress.WaitForStart(caption, "Spusťte generování");
  QStringList without, errors;
  QString allFile;
  PdfKit all;
  int count = 0;
  const auto name = [](Dataset& listed) {
    return Of(listed, "IDENT").Text() + " - " + Of(listed, "PRIJMENI").Text() + " " + Of(listed, "JMENO").Text();
  };
  const auto addCertificate = [&](Dataset& listed) {
    // Students of other kinds are passed over: they are neither counted nor named as left without
    // a certificate.
    if (Of(listed, "DRUH").Text() != "D" && Of(listed, "DRUH").Text() != "N") return;
    Query earlier;
    const QString file = OpenEarlierGraduation(earlier, listed) ? MakeCertificate(earlier, errors) : QString();
    // No earlier study and a failed print end alike, with the name on the list; a print also
    // leaves its reason in errors.
    if (file.isEmpty()) {
      without << name(listed);
      return;
    }
    ++count;
    try {
      PdfKit certificate;
      certificate.LoadFromFile(file);
      // Created with the first certificate. If there is none, allFile stays empty too, and nothing
      // is saved or opened below.
      if (!all.IsOpen()) all.CreateMemDocument();
      all.AddPagesFrom(certificate);
      // Named after the first certificate: "a.pdf" gives "a.pdf_all.pdf".
      if (allFile.isEmpty()) allFile = file + "_all.pdf";
    } catch (const Error& error) {
      throw Error("Chyba vytvoření PDF dokumentu: " + error.Text);
    }
  };
  progress.LCoDelam.SetText("Čekejte prosím, generuji potvrzení o absolvování ...");
  // The walk moves through the list, so the user's row is remembered and restored.
  const int current = list.Row();
  // Stays Stopped if the user never starts, and the summary then says that it was interrupted.
  WalkEnd end{ .Why = WalkEnd::Stopped };
  if (started) end = WalkInProgressWindow(list, { .InTransaction = false, .Name = name }, addCertificate);
  list.GoTo(current);
  errors += end.Faults;
  QString text = caption + (end.Why == WalkEnd::Finished ? " dokončeno" : " přerušeno") +
                 ", počet potvrzení: " + QString::number(count);
  if (!without.isEmpty()) {
    text += QString("\r\n\r\nPro následující %1 nebylo generováno potvrzení:\r\n")
                .arg(WorksOnStudies() ? "studenty" : "uchazeče") +
            without.join("\r\n");
  }
  // A fault that struck many students is shown once.
  errors.removeDuplicates();
  if (!errors.isEmpty()) text += "\r\n\r\n" + errors.join("\r\n");
  ShowMsg(text, { .Alignment = Align::Left, .AsMemo = true });
  if (allFile.isEmpty()) return;
  all.SaveToFile(allFile);
  OpenDocument(allFile);
}

// ---- records that others read

bool ProcessMicrocredentialRequest(Microcredential action, Dataset& study) {
  Query request;
  request.Params = { { "SIDENT", study["SIDENT"].Value() }, { "CID", study["SCZV"].Value() } };
  // Shared by Revoke and Check: only the request marked with PLATNY = 1 is meant. Revoke keeps its
  // row and changes the state.
  const QString valid = " where SIDENT = :SIDENT and CID = :CID and PLATNY = 1";
  switch (action) {
    case Microcredential::Revoke:
      request.SetSql("update CZV_MC_MUNI set STAV = 'R', STAVKDY = SYSDATE, STAVTXT = 'k revokaci'" + valid);
      ExecQuery(request, { .Execute = true, .Caption = "Zneplatnění žádosti MUNI Brno se nezdařilo" });
      return true;
    case Microcredential::Submit:
      request.SetSql(
          R"(
            insert into CZV_MC_MUNI (SIDENT, CID, CISLOABS, STAV, DZADANI, PLATNY)
            values (:SIDENT, :CID, 0, 'V', sysdate, 1))");
      ExecQuery(request, { .Execute = true, .Caption = "Podání žádosti MUNI Brno se nezdařilo" });
      return true;
    case Microcredential::Check:
      break;
  }
  // Only Check can return false. It does so when the query fails as well, so a graduation is not
  // cancelled while it is unknown whether a certificate exists. Without one the user is not asked.
  request.SetSql("select 1 POCET from CZV_MC_MUNI" + valid + " and STAV = 'D'");
  if (IsDebugAccount()) SaveDebugSql(request, "ZpracujZadostMC_kontrola cert", "txt");
  if (!ExecQuery(request, { .Caption = "Zjišťování existence certifikátu" })) return false;
  return request.Empty() ||
         AskYesNo(
             "POZOR!\r\nChystáte se zrušit absolvování, ale již existuje\r\ncertifikát o absolvování.\r\nMám pokračovat",
             true);
}

bool DeleteForeignContracts(int record, int contract, bool byItself) {
  // The column of this program and that of the other: among applications mine is UIDENT and other
  // SIDENT, among studies the reverse.
  const QString mine = QString(AgendaLetter()) + "IDENT", other = mine == "UIDENT" ? "SIDENT" : "UIDENT";
  Query contracts;
  // With a contract given, its ID alone selects the row, and record is not used.
  contracts.SetSql("select ID, UIDENT, SIDENT from STUDIUM2SMLOUVA where " + (contract ? QString("ID") : mine) +
                   " = :ID order by ID");
  contracts.Params["ID"].Value = contract ? contract : record;
  if (!ExecQuery(contracts, { .Caption = "Nepodařilo se zjistit existenci smluv se zahr. fakultami" })) return false;
  for (; !contracts.Eof(); contracts.Next()) {
    Query change;
    // A row that the other side still refers to loses only this side's key; deleting it would take
    // the contract from the other one too.
    change.SetSql(contracts[other].IsNull() ? "delete from STUDIUM2SMLOUVA where ID = :ID"
                                            : "update STUDIUM2SMLOUVA set " + mine + " = null where ID = :ID");
    change.Params["ID"].Value = contracts["ID"].Value();
    // The first failure ends the loop; changes already made to earlier rows are not undone here.
    if (!ExecQuery(change, { .Execute = true,
                             .Caption = byItself ? "Nepodařilo se smazat smlouvu/-y se zahr. univerzitami"
                                                 : "Nepodařil se výmaz z databáze - STUDIUM2SMLOUVA" }))
      return false;
  }
  return true;
}

QString MoveMailAttachmentToFileManager(const QString& mail) {
  if (mail.isEmpty()) return {};
  QString failure;
  try {
    // The encoding keeps characters such as "&" in the name from being read as part of the
    // address.
    const HttpAnswer answer = ExchangeWithPartner(
        { .Address = WebAppUrl + "/stev/mail_attach.php?mail=" + QString::fromLatin1(QUrl::toPercentEncoding(mail)),
          .Timeout = 600000 });
    // Thrown to the catch just below, so a bad status and a failed connection are reported in the
    // same way.
    if (answer.Status != 200)
      throw Error("Status kód funkce GET = " + QString::number(answer.Status) + " : " + answer.Reason);
    // Only the exact answer "OK" is success. Any other text with status 200 leaves failure empty,
    // and the general sentence at the end is returned alone.
    if (answer.Text() == "OK") return {};
  } catch (const Error& error) {
    failure = "HTTP.get: chyba při přesouvání přílohy e-mailu [" + mail + "] do souborového manažeru: " + error.Text;
  }
  return failure + "\r\nNepodařilo se přesunout přílohu e-mailu do souborového manažeru. [" + mail + "]";
}
