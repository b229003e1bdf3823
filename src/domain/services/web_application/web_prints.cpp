/*
 * Turns a document number into a request to the web application and brings back the PDF.
 * PrintDocumentViaWeb looks up the Order, settles the file name and hands both to a Fetch, which
 * gets a session key, writes the hand-over row, sends the request and sorts the answer. The reply
 * comes by two ways: the HTTP answer carries the file or names a seal to wait for, while the
 * PARAMETRY of the row may carry a complaint or, for a decree, the delivery ID. A file is checked
 * as a work file before it goes to its place.
 */
#include "domain/services/web_application/web_prints.h"

#include <QDir>
#include <QElapsedTimer>
#include <QThread>
#include <QUrlQuery>

#include "common/command_line.h"
#include "common/private_folder.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_file_output.h"
#include "domain/documents/signing/pdf_signer.h"
#include "domain/services/partner_wait.h"
#include "domain/services/web_application/web_decrees.h"
#include "domain/services/web_application/web_requests.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/hourglass.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

namespace {

constexpr int kResults = 2, kAppointment = 3, kSubjects = 8, kTranscript = 9, kAttendance = 18, kDecree = 21;

struct Order {  // what a document's number stands for
  QString Request = {}, Module = {};
  QChar Record = 'S';  // of a study or an application
  QString Params = {}, Name = {};
  // Takes its default from Record, which must therefore stay declared before it. The certificates
  // set it apart: their record is a study, but the program U prints them too.
  QChar Client = Record;  // whose personal session is the key
};

bool IsAmong(int document, std::initializer_list<int> documents) { return std::ranges::count(documents, document) > 0; }

// An unknown number gives an empty optional. Params follows redir.php directly in the address, so
// where no "?redir=" is put before it here, the caller's Params must bring the question mark; for
// a single decree DecreeParams does.
std::optional<Order> OrderOf(const WebPrint& print) {
  const QString &params = print.Params, &name = print.Name;
  // The request is sent twice, as the name of the hand-over row and as typ in the address, so the
  // two cannot differ.
  const auto doctoral = [&](const QString& request, const QString& usualName) {
    return Order{ request, "phdisp", 'S', params + "&typ=" + request, name.isEmpty() ? usualName : name };
  };
  // The one word names the request and the file; print.Name plays no part.
  const auto certificate = [&](const QString& what) {
    return Order{ "Omne_" + what, "omne", 'S', "?redir=potvrz" + params, what, RunningProgram == 'U' ? u'U' : u'S' };
  };
  switch (print.Document) {
    case kResults:
      return Order{ "Tisk_Vysledku_Studenta", "zkous_st", 'S',
                    (print.Bulk ? "?redir=pdf_vysledky" : "") + params + (print.OnlyPassed ? "&jen_splnene=1" : ""),
                    print.Bulk ? name : "vysledky" };
    case kAppointment:
      return doctoral(print.Bulk ? "Tisk_hromadneho_jmenovani_do_funkce" : "Tisk_jmenovani_do_funkce", "jmenovani ISP");
    case 4:
      return doctoral("Tisk_podekovani_za_funkci", "odvolani ISP");
    case 5:
      return doctoral("Tisk_plan_ISP", "plan ISP");
    case 6:
      return doctoral("Tisk_rocni_hodnoceni_ISP", "rocni hodnoceni ISP");
    case 7:
      return doctoral("Tisk_oznameni_doktorand", "oznameni doktorand");
    case kSubjects:
      return Order{ "predmety_pdf", "predmety", 'S', "?redir=pdf_export" + params, "predmety" + name };
    case kTranscript:
      return Order{ "Tisk_Potvrzeni_O_Absolvovani", "transcript", 'S', params, "Potvrzeni_O_Absolvovani" };
    case 10:
      return Order{ name, "uchak", 'U', params, name };
    case 11:
      return certificate("Potvrzeni_O_Studiu");
    case 12:
      return certificate("Potvrzeni_O_Prubehu_Studia");
    case 13:
      return certificate("Potvrzeni_O_Preruseni");
    case 14:
      return certificate("Potvrzeni_O_Absolvovani");
    case 15:
      return Order{ "Omne_ZapList_Uchazec", "omne", 'U', "?redir=zaplist" + params, name };
    case 16:
      return Order{ "Omne_ZapList_Student", "omne", 'S', "?redir=zaplist" + params, name };
    case 17:
      return certificate("Potvrzeni_O_Studiu_Vizum");
    case kAttendance:
      return certificate("Potvrzeni_O_Ucasti_Na_Studiu");
    case 19:
      return certificate("Potvrzeni_O_Absolvovani_Rigo");
    case 20:
      return Order{ "prijimacky_tisk_pdf", "prijimacky", 'U', params, name };
    case kDecree:
      return Order{ "dekret", "phdisp", 'S', params, name.isEmpty() ? "dekret" : name };
  }
  return {};
}

// Is empty when the user chose no file.
QString OutputFile(WebPrint& print, const Order& order) {
  // A decree ends in its delivery row, so the user is not asked for a place.
  if (print.ToWorkFolder || print.Document == kDecree) return PrivateFileName(order.Name + ".pdf");
  if (!print.SaveFolder.isEmpty() && IsAmong(print.Document, { 2, 3, 5, 6, 10, 20 })) {
    // Document 5 gives "plan ISP.pdf" for the first and "plan ISP2.pdf" for the second when no
    // name is set; from document 10 up the first is numbered too.
    const bool numbered = print.SequenceNo != 1 || print.Document >= 10;
    return QDir(print.SaveFolder).filePath(order.Name + (numbered ? QString::number(print.SequenceNo) : "") + ".pdf");
  }
  // Results of the study with SIDENT 4711 in CZE become "vysledky_4711_cze.pdf", and a duplicate
  // "vysledky_4711_dvoj.pdf".
  const QString name = order.Name + "_" + print.Record[order.Record + QString("IDENT")].Text() + "_" +
                       (print.DuplicateCopy ? "dvoj" : print.Language.toLower()) + ".pdf";
  if (!print.Folder.isEmpty() && QDir(print.Folder).exists()) return QDir(print.Folder).filePath(name);
  const auto chosen =
      ChooseSaveFile({ .DefaultExt = "pdf", .Filter = "PDF|*.pdf|Všechny soubory|*.*", .FileName = name });
  // Handed back so that the next print with the same WebPrint goes there without asking.
  if (chosen) print.Folder = LastSaveFolder;
  return chosen.value_or(QString());
}

// The transcript has a parameter of its own, jazyk. Czech is otherwise named only for enrolment
// sheets, 15 and 16, which also carry the user unless they are in English.
QString LanguagePart(const WebPrint& print) {
  const bool english = print.Language == "ENG";
  if (IsAmong(print.Document, { kSubjects, 10 })) return {};
  if (print.Document == kTranscript) return english ? "&jazyk=en" : "&jazyk=cs";
  if (english) return "&lang=en";
  if (!IsAmong(print.Document, { 15, 16 })) return {};
  return (print.Language == "CZE" ? "&lang=cs&uziv=" : "&uziv=") + CurrentUserId;
}

// Returns the storage id of the sealed file; throws what the user is to be told.
QString WaitForSeal(int seal) {
  constexpr int kPatience = 30'000, kBetweenLooks = 2000, kNap = 50;  // milliseconds
  // Declared first, so it is released last, after the progress window has been closed and its
  // buttons restored.
  const MainWindowLock lock;
  TFPokrok& window = TFPokrok::The();
  std::vector<TButton*> hidden;
  for (TButton* button : { &window.BPracuj, &window.BTiskarna, &window.btnPDF, &window.BZmiz }) {
    // Only the visible buttons are noted; restoring all four would show some that were hidden
    // before.
    if (button->Visible()) hidden.push_back(button);
    button->SetVisible(false);
  }
  const auto restore = qScopeGuard([&] {
    window.Close();
    for (TButton* button : hidden) button->SetVisible(true);
  });
  window.StartAtOnce("Generování PDF");
  QElapsedTimer waited;
  waited.start();
  // The short nap keeps the window answering, while the database is asked only when nextLook is
  // due: at 0, 2000, 4000 ms and so on. The loop itself ends only when Step returns false, which
  // is taken as the user's break.
  for (qint64 nextLook = 0; window.Step("Čekejte probíhá generování PDF..."); QThread::msleep(kNap)) {
    if (waited.elapsed() >= nextLook) {
      QueryRows row = Rows("select PHOTOVOFSID from PECETENI where PID = :ID and PSTAV = 'D'", { { "ID", seal } });
      if (!row.Empty()) return row["PHOTOVOFSID"].Text();
      nextLook += kBetweenLooks;
    }
    // Stands after the look, so a seal that is ready in the last pass is still taken.
    if (waited.elapsed() > kPatience) throw Error("Vypršel časový limit pro generování PDF, zkuste akci zopakovat");
  }
  throw Error("Akce přerušena užívatelem");
}

void FetchSealedFile(const QString& answer, const QString& fileName) {
  // "PECETENI:123" gives 123; a missing or unreadable number gives 0.
  const int seal = answer.section(':', 1, 1).trimmed().toInt();
  if (seal == 0) throw Error("Nepovedlo se načíst ID pečeti.");
  const QString file = WaitForSeal(seal);
  const QString key = OneTimeKey(file);
  // Lives outside the try because its destructor deletes the row, which SendWebRequest still
  // needs.
  std::optional<WebHandOver> row;
  try {
    row.emplace("Storage_download", key, file);
  } catch (const DbError&) {
    throw Error("Nepodařilo se zavolat generování PDF souboru, zkuste akci zopakovat");
  }
  // An empty answer means that the reason has been shown; the throw keeps Take from going on
  // without a file.
  if (SendWebRequest({ .Key = key, .Redirect = "storage_download", .FileName = fileName }).isEmpty())
    throw Error("Nepodařilo se připravit PDF soubor, zkuste akci zopakovat");
}

// One document from the hand-over row to the message. Its file is written only from a sound answer.
class Fetch {
 public:
  // Only a decree can be quiet. What goes wrong while its file is taken then goes to print.Errors,
  // or is not told when there is no list.
  Fetch(WebPrint& print, const Order& order)
      : print_(print),
        order_(order),
        decree_(print.Document == kDecree),
        quiet_(decree_ && (print.Bulk || !print.ShowMessages)) {}

  bool Run() {
    const QString key = GetPersSessionId(order_.Client == 'U' ? "VanteroUchazecExe" : "VanteroStudentExe");
    if (key == "-1") return !ShowMsg("Chyba při získávání key ID.");
    bool done = false;
    try {
      Download(key);
      done = Accepted() ? Take() : Refuse();
    } catch (const Error& error) {
      Report("Chyba při ukládání PDF souboru: " + error.Text, "07");
    }
    // Without Keep the row would be deleted together with this object. There is none when the
    // insert itself failed.
    if (!done && row_) row_->Keep();
    return done;
  }

  bool Quiet() const { return quiet_; }

 private:
  void Download(const QString& key) {
    const Hourglass busy;
    // Must come before the address is built. It changes the copy of the order held here, and not
    // the caller's Params.
    if (decree_) order_.Params = DecreeParams(print_);
    // The row has to be there before the request goes out, since the web application finds the
    // request by its key.
    row_.emplace(order_.Request, key, print_.WebParams);
    // Built twice: with asterisks for traces and error files, and with the real key only for the
    // exchange.
    const auto address = [&](const QString& shownKey) {
      return WebAppUrl + "/" + order_.Module + "/redir.php" + order_.Params + "&key=" + shownKey + LanguagePart(print_);
    };
    shownAddress_ = address("***");
    TraceWebRequest(QString("%1_%2_URL").arg(print_.Document).arg(order_.Request),
                    "URL: " + shownAddress_ + "\r\nFileName: " + print_.FileName);
    answer_ = ExchangeWithPartner({ .Address = address(key),
                                    .Headers = { { "User-Agent", "Vantero " + GetModuleName() + " " + ExeVersion } },
                                    .Timeout = kWebRequestTimeout });
    print_.Generated = answer_.Header("x-puvod").toLower() == "generovano";
  }

  // Case and spaces are dropped, so "text/html; charset=UTF-8" matches the literals below.
  QString Type() const { return answer_.Header("Content-Type").toLower().remove(' '); }
  bool Asked(const char* text) const { return order_.Params.contains(text, Qt::CaseInsensitive); }
  // With cert=1 an HTML page can be a proper answer: it names the seal under which the PDF is
  // being made.
  bool SealPage() const { return Type() == "text/html;charset=utf-8" && Asked("&cert=1"); }
  bool FileType() const { return Type() == "application/pdf" || Type() == "application/octet-stream" || SealPage(); }
  // A decree may also come labelled as text; whether it is a PDF is then decided by the checks in
  // Take.
  bool Accepted() const {
    const bool text = Type() == "text/html;charset=utf-8" || Type() == "text/plain;charset=utf-8";
    return answer_.Status == 200 && (FileType() || (text && Asked("typ=dekret")));
  }

  // What the web application wrote into the row in place of our parameters.
  QString Complaint() const {
    const QString text = row_ ? row_->Answer() : QString();
    // Answer trims its text, so the parameters are trimmed too; otherwise a space at their end
    // would pass for a complaint.
    return text == print_.WebParams.trimmed() ? QString() : text;
  }

  bool Take() {
    const WorkFile received("web.pdf");
    const QString complaint = Complaint();
    try {
      // Here the body is only a pointer to the file. FetchSealedFile waits for the seal and
      // downloads the file into the same work file.
      if (!decree_ && SealPage() && answer_.Text().contains("PECETENI:", Qt::CaseInsensitive)) {
        FetchSealedFile(answer_.Text(), received.Path);
      } else {
        SaveFile(received.Path, answer_.Body);
        if (const QString fault = CheckPdfHeader(received.Path); !fault.isEmpty()) throw Error(fault);
        if (!IsWholePdf(answer_.Body)) throw Error("Soubor PDF nedošel celý.");
      }
      if (decree_) {
        // For a decree the row's text is no complaint but the ID of the delivery row; text that is
        // not a number becomes 0. The signer is read back from the query that was sent.
        CompleteDecree(print_, received.Path,
                       { .DeliveryId = complaint.toInt(),
                         .Signer = QUrlQuery(order_.Params.section('?', 1)).queryItemValue("kdopodpis") });
        // A decree is done here: print_.FileName is never written for it and serves only messages
        // and error files.
        return true;
      }
    } catch (const Error& error) {
      if (!quiet_) ShowMsg("Chyba PDF: " + error.Text);
      if (quiet_ && print_.Errors) *print_.Errors << error.Text;
      if (!decree_ && !complaint.isEmpty()) TellComplaint(complaint);
      return false;
    }
    // A complaint stops the print even when the PDF passed its checks.
    if (!complaint.isEmpty()) return TellComplaint(complaint);
    // The only write to the final place, so a failure before it leaves an older file of that name
    // alone.
    SaveFile(print_.FileName, LoadFile(received.Path));
    return true;
  }

  // A list takes the complaint silently. Otherwise Report reads it from the row again by itself,
  // which is why it is not passed on.
  bool TellComplaint(const QString& complaint) {
    if (print_.Errors) {
      *print_.Errors << complaint;
    } else if (print_.Document == kAttendance) {
      ShowMsg("Chyba vytváření PDF souboru");
    } else {
      Report("Chyba vytváření PDF souboru:", "08");
    }
    return false;
  }

  bool Refuse() {
    // A file type gets here only with a status other than 200, as Accepted takes the rest.
    if (FileType()) return Report(QString("Error %1: %2").arg(answer_.Status).arg(answer_.Reason), "02");
    const bool ofCourse = print_.Document == kTranscript && print_.Record["SDRUH"].Text().startsWith('C');
    // With an empty message Report shows the complaint alone, or the path of the error file if
    // there is no complaint.
    if (ofCourse && (answer_.Status == 202 || answer_.Status == 404)) return Report({}, "09");
    const QString page = print_.FileName + ".html";
    // The page lies beside the intended file, as "name.pdf.html".
    SaveFile(page, answer_.Body);
    const QString message = "Chyba: hlášení uloženo do " + page;
    if (quiet_ && print_.Errors) *print_.Errors << message;
    if (quiet_) return false;
    const QString alias = Settings().ProductionDbAlias;
    const bool ofCopy = !alias.isEmpty() && IsCommandLineSwitch(alias);
    return Report(
        message +
            (ofCopy
                 ? "\r\n\r\nMožná příčina chyby: v databázi na veskstud_p1 je odkaz\r\nna neexistující soubor v úložišti (file system). Soubory\r\nv úložišti se nekopírují (velký objem dat)."
                 : ""),
        "03");
  }

  // Writes the error file and shows the message; always false.
  bool Report(const QString& message, const QString& code) {
    QString complaint;
    // The row may be unreadable for the same reason that led here; complaint then stays empty and
    // the error file is still written.
    Attempt([&] { complaint = Complaint(); });
    QStringList lines = { "URL: " + shownAddress_, "", "FileName: " + print_.FileName, "", "Chyba: " + message };
    if (!complaint.isEmpty()) lines << complaint;
    if (answer_.Status)
      lines << ""
            << "StatusCode: " + QString::number(answer_.Status) << ""
            << "StatusText: " + answer_.Reason;
    // Document 2 with the agenda letter S and code 07 gives
    // "2_Tisk_Vysledku_Studenta_Err_S07.TXT". The code tells which branch reported.
    const QString file = QDir(WorkDir).filePath(
        QString("%1_%2_Err_%3%4.TXT").arg(print_.Document).arg(order_.Request, AgendaLetter(), code));
    QStringList said = { message };
    try {
      WriteTextFile(file, lines);
      if (!message.isEmpty() || complaint.isEmpty()) said << "Chyba uložena do " + file;
    } catch (const Error& error) {
      said << "Chybu se nepodařilo uložit do " + file + " z důvodu: \r\n" + error.Text +
                  "\r\n - nastavte nebo zkontrolujte si pracovní adresář!";
    }
    if (!complaint.isEmpty()) (print_.Errors ? *print_.Errors : said) << complaint;
    // An empty message would leave a blank paragraph. If the complaint went to the list and
    // nothing else is left, no window opens.
    said.removeAll(QString());
    if (!said.isEmpty()) ShowMsg(said.join("\r\n\r\n"), { .RichText = true });
    return false;
  }

  WebPrint& print_;
  Order order_;
  // The constructor works out quiet_ from decree_, and members are set in the order of
  // declaration, so decree_ must stay first.
  const bool decree_, quiet_;
  std::optional<WebHandOver> row_;
  QString shownAddress_;
  HttpAnswer answer_;
};

}  // namespace

QString BuildPdfExistsMessage(int document, bool generated, bool lineBreaks) {
  if (generated || !IsAmong(document, { 15, 16 })) return {};
  // Both %1 become a line break or nothing; %2 is the tab, whose name differs between the
  // programs.
  return QString(
             "PDF soubor již existuje, nebyl znovu vygenerován.%1Pro nové generování stornujte existující dokument %1(záložka \"%2\" tlačítko \"Zrušit\").")
      .arg(lineBreaks ? "\r\n" : "", RunningProgram == 'U' ? "Příchozí dokumenty" : "Přílohy");
}

static const QString kNoWebApplication = "V Parametrech není nadefinována cesta k webu Tevor, není možné tisknout.";

void RequireWebPrints() {
  if (!WebAppUrl.isEmpty()) return;
  ShowMsg(kNoWebApplication);
  throw Abort();
}

bool PrintDocumentViaWeb(WebPrint& print) {
  // Both results are reset first, so that an early return does not leave those of an earlier
  // print. After a failed fetch FileName holds the intended path, so go by the return value.
  print.Generated = false;
  print.FileName.clear();
  if (WebAppUrl.isEmpty()) {
    if (!print.Errors) return !ShowMsg(kNoWebApplication);
    // A bulk run comes here for every document; the text is listed once.
    if (!print.Errors->contains(kNoWebApplication)) *print.Errors << kNoWebApplication;
    return false;
  }
  const std::optional<Order> order = OrderOf(print);
  if (!order) return !ShowMsg("Špatný kód!");
  if (!print.Record.Active() || print.Record.Empty()) return !ShowMsg("Není co tisknout.");
  print.FileName = OutputFile(print, *order);
  if (print.FileName.isEmpty()) return false;

  Fetch fetch(print, *order);
  if (!fetch.Run()) return false;
  const bool decree = print.Document == kDecree;
  // Private files and decrees must not change the folder offered to the user next time.
  if (!print.ToWorkFolder && !decree) LastSaveFolder = QFileInfo(print.FileName).path() + '/';
  // One appointment of a numbered run; a message after each would halt the run.
  const bool oneOfMany =
      print.Document == kAppointment && print.SequenceNo != 0 && (!print.ToWorkFolder || print.OpenFile);
  if (print.ShowMessages && !fetch.Quiet() && !oneOfMany) {
    // A sheet taken from the storage was not made anew, so this text replaces the plain success
    // message.
    const QString exists = BuildPdfExistsMessage(print.Document, print.Generated, true);
    ShowMsg(exists.isEmpty() ? "Ukládání PDF souboru proběhlo v pořádku." : exists);
  }
  if (print.ToWorkFolder && print.OpenFile && !decree) OpenWithShell(print.FileName);
  return true;
}
