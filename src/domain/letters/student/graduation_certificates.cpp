/*
 * Goes through the listed studies or applications, looks for an earlier finished study of the same
 * person, has a certificate of it made by the web print and joins the certificates into one PDF.
 * Each file's pages are added to a document in memory during the walk. Records without a
 * certificate and errors are gathered meanwhile and shown in one report at the end, after which
 * the joined file is saved and opened.
 */
#include "domain/letters/student/graduation_certificates.h"

#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "domain/documents/pdf/pdf_kit.h"
#include "domain/services/web_application/web_prints.h"
#include "platform/desktop/open_file.h"
#include "shell/list_walk.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"

// The columns of the list carry the letter of the agenda as a prefix, so the same code reads
// studies and applications.
static Field& Of(Dataset& listed, const char* column) { return listed[AgendaLetter() + QString(column)]; }

// Of the same person: bachelor's studies come first, then those of the same faculty, then the latest.
static bool OpenEarlierGraduation(Query& earlier, Dataset& listed) {
  // For a listed D the decode puts X in the place of B, so bachelor's studies are not offered; for
  // an N they are, and they come first.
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

// Uses the row on which the query stands after opening, which is the best match. Messages are
// switched off so that they do not interrupt the walk; the errors go to the final report.
static QString MakeCertificate(Query& study, QStringList& errors) {  // its file; empty = none was made
  WebPrint print{ .Record = study,
                  .Document = 14,
                  .Params = "&kod=abs&sident=" + study["SIDENT"].Text() + "&uziv=" + CurrentUserId + "&logo=1",
                  .Language = "CZE",
                  .ToWorkFolder = true,
                  .ShowMessages = false,
                  .Errors = &errors };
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
  const bool started = progress.WaitForStart(caption, "Spusťte generování", OnListed("&Projít", list.Count()));
  QStringList without, errors;
  QString allFile;
  PdfKit all;
  int count = 0;
  const auto name = [](Dataset& listed) {
    return Of(listed, "IDENT").Text() + " - " + Of(listed, "PRIJMENI").Text() + " " + Of(listed, "JMENO").Text();
  };
  const auto addCertificate = [&](Dataset& listed) {
    // Other kinds are passed over and do not appear among those without a certificate.
    if (Of(listed, "DRUH").Text() != "D" && Of(listed, "DRUH").Text() != "N") return;
    Query earlier;
    const QString file = OpenEarlierGraduation(earlier, listed) ? MakeCertificate(earlier, errors) : QString();
    // No earlier study and a failed print both end here; in the second case the errors may tell
    // the reason.
    if (file.isEmpty()) {
      without << name(listed);
      return;
    }
    ++count;
    try {
      PdfKit certificate;
      certificate.LoadFromFile(file);
      if (!all.IsOpen()) all.CreateMemDocument();
      all.AddPagesFrom(certificate);
      // Named after the first certificate: "a.pdf" gives "a.pdf_all.pdf". While it is empty there
      // is nothing to save.
      if (allFile.isEmpty()) allFile = file + "_all.pdf";
    } catch (const Error& error) {
      throw Error("Chyba vytvoření PDF dokumentu: " + error.Text);
    }
  };
  progress.LCoDelam.SetText("Čekejte prosím, generuji potvrzení o absolvování ...");
  // The walk moves the cursor, so the row is remembered and set again afterwards.
  const int current = list.Row();
  // Stopped is the initial value, so that a run that was never started is reported as interrupted.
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
  // The same error can come back for many records; it is shown once.
  errors.removeDuplicates();
  if (!errors.isEmpty()) text += "\r\n\r\n" + errors.join("\r\n");
  ShowMsg(text, { .Alignment = Align::Left, .AsMemo = true });
  if (allFile.isEmpty()) return;
  all.SaveToFile(allFile);
  OpenDocument(allFile);
}
