/*
 * Asks the web application to deliver or copy files, print assignments and send mails, and tells
 * the user when that fails. Files go through Download under the user's session id, prints and
 * mails through Send with a one-time key. Either way a hand-over row with the parameters is made
 * first and has to stay in scope until the answer is there. A request that got through can still
 * have failed, so the text of the answer is examined as well.
 */
#include "domain/theses/thesis_web_module.h"

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>

#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/services/partner_wait.h"
#include "domain/services/web_application/web_requests.h"
#include "domain/theses/thesis_assignment_rules.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/hourglass.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/message_window.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

namespace {

// One download under the user's sign-in.
struct Download {
  int Code = -1;  // stands behind the text of a failure: -1 before the download, 0 after a good one
  const QString SignIn = GetPersSessionId(GetProgramExeKey());

  // Returns the body of a 200 answer and throws in every other case. Code then tells the failures
  // apart: a 404 leaves 404, while a missing sign-in or a broken connection leaves -1.
  QByteArray Get(const QString& name, const QString& key, const QString& query) {
    if (SignIn == "-1") throw Error("Chyba při získávání key ID.");
    // A named object, because a temporary would be gone before the exchange below begins.
    const WebHandOver row(name, SignIn + "|" + key);
    const QString address = WebAppUrl + "/dipl_uc/redir.php?redir=" + query + "&key=";
    // Traced without the session id, which is added only for the request itself.
    TraceWebRequest(name, address);
    const Hourglass busy;
    HttpAnswer answer;
    try {
      answer = ExchangeWithPartner({ .Address = address + SignIn, .Timeout = kWebRequestTimeout });
    } catch (const HttpError&) {
      throw Error("Chyba při stahování ze zadaného zdroje.");
    }
    Code = answer.Status == 200 ? 0 : answer.Status;
    if (Code != 0) throw Error("Chyba při stahování ze zadaného zdroje.");
    return answer.Body;
  }

  // A 0 in the brackets means that the download went well and the failure came later, in the
  // content or in saving.
  void ShowFailure(const QString& heading, const Error& error) const {
    ShowError(heading + error.Text + " (" + QString::number(Code) + ")");
  }
};

}  // namespace

// ---- files

static QString lastFolder;

// Returns an empty path if the user cancels. For "prace.pdf" the filter starts with "PDF|*.pdf|";
// a name without an ending gets just the filter for all files.
static QString AskTarget(const QString& name) {
  const QString ending = QFileInfo(name).suffix();
  TSaveDialog dialog;
  dialog.FileName = name;
  dialog.InitialDir = lastFolder;
  dialog.DefaultExt = ending.toUpper();
  dialog.Filter = (ending.isEmpty() ? QString() : ending.toUpper() + "|*." + ending + "|") + "Všechny soubory|*.*";
  return dialog.Execute() ? dialog.FileName : QString();
}

QString DownloadThesisFile(const ThesisDownload& file) {
  Download download;
  try {
    if (WebAppUrl.isEmpty())
      throw Error("V Parametrech není nadefinována cesta k webu Tevor, není možné uložit/otevřít požadovaný soubor.");
    // The name comes from a student, so it must not lead out of the folder.
    static const QRegularExpression folders(R"([/\\:])");
    // Keeps what follows the last slash, backslash or colon: "../a\b.pdf" becomes "b.pdf".
    QString name = file.Name.section(folders, -1);
    // True for a name of dots only, such as "..", and for an empty one, where 0 equals 0. Neither
    // could be saved as a file.
    if (name.count('.') == name.size()) name = "soubor";
    const QString path = file.AskWhere ? AskTarget(name) : QDir(WorkDir).filePath(name);
    // Cancelling is no failure: nothing is shown and the web is not asked.
    if (path.isEmpty()) return {};

    const QByteArray bytes = download.Get("Stahnuti_Souboru_Prace", QString("%1|%2").arg(file.Thesis).arg(file.File),
                                          QString("soubor&did=%1&fid=%2").arg(file.Thesis).arg(file.File));
    // An error message arrives as a short body with status 200. The limit on size lets a long file
    // that happens to begin with "CHYBA" be saved; a short one without that word is saved too, but
    // with a warning.
    const bool small = bytes.size() <= 256;
    if (small && bytes.startsWith("CHYBA")) throw Error("Ukládání souboru selhalo");
    SaveFile(path, bytes);
    // Set only after a successful save; the next dialog opens there.
    lastFolder = QFileInfo(path).absolutePath();
    if (small) ShowWarning("Ukládání souboru proběhlo v pořádku, je ale podezřele malý.");
    if (!small && file.AskWhere) ShowInformation("Ukládání souboru proběhlo v pořádku.");
    return path;
  } catch (const Error& error) {
    download.ShowFailure("Chyba při ukládání souboru: ", error);
    return {};
  }
}

bool CopyThesisFiles(int source, int copy) {
  Download download;
  try {
    if (WebAppUrl.isEmpty())
      throw Error("V Parametrech není nadefinována cesta k webu Tevor, nelze zkopírovat přílohy ke stud. práci.");
    const QByteArray answer =
        download.Get("Kopie_Souboru_Prace", QString("%1|%2|rigorozni").arg(source).arg(copy),
                     QString("kopie_souboru&did_zdroj=%1&did_cil=%2&typ_kopie=rigorozni").arg(source).arg(copy));
    // Only the first line counts, and text may follow the "OK". Any other line is quoted to the
    // user as the reason.
    const QString line = QString::fromUtf8(answer).section('\n', 0, 0).trimmed();
    if (!line.startsWith("OK")) throw Error("Kopírování příloh ke stud. práci se nezdařilo. (" + line + ")");
    return true;
  } catch (const Error& error) {
    download.ShowFailure("Kopírování příloh: ", error);
    return false;
  }
}

// ---- requests with a one-time key

namespace {
struct Errand {
  int Thesis = 0;
  QString Name = {}, Redirect = {}, Parameters = {};
  QString Failure = {};  // stands before the answer in the message
};
}  // namespace

// An exception and a refusal both end up as the answer, so one message serves for both. Unlike the
// copying of files, the whole trimmed answer must be "OK", in upper or lower case.
static bool Send(const Errand& errand) {
  QString answer;
  try {
    const QString key = OneTimeKey(QString::number(errand.Thesis));
    const WebHandOver row(errand.Name, key, errand.Parameters);
    answer = SendWebRequest({ .Kind = 7, .Key = key, .Redirect = errand.Redirect }).trimmed();
  } catch (const Error& error) {
    answer = error.Text;
  }
  if (answer.toUpper() == "OK") return true;
  ShowMsg(errand.Failure + answer);
  return false;
}

static bool AssignmentsAreFiledInRecordsService() {
  return ThesisSetting({ .Name = "zadani_spisovka", .ErrorCaption = "Zjišťování konfig. parametru (chyba): " }) == "1";
}

// Where the records service is in use the result is true whatever DIPL2DOC holds, so the count
// decides only for the others.
bool HasPrintedAssignment(int thesis) {
  return Value("select count(*) from DIPL2DOC where DID = :DID and FTYP = 'ZA'", { { "DID", thesis } }).toInt() > 0 ||
         AssignmentsAreFiledInRecordsService();
}

bool PrintThesisAssignment(int thesis, int study, AssignmentPrints needed) {
  const auto print = [&](const QString& kind) {
    return Send({ .Thesis = thesis,
                  .Name = "Tisk_Zadani_" + kind,
                  .Redirect = "zadani_" + kind.toLower(),
                  .Parameters = QString("%1|%2").arg(thesis).arg(study),
                  .Failure = "Nepodařilo se vygenerovat PDF se zadáním práce (" + kind.toUpper() +
                             "). Akce bude přerušena. \r\nERROR: " });
  };
  const bool recordsService = AssignmentsAreFiledInRecordsService();
  // A failed print for the records service ends the job before the file is tried, so Any forgives
  // only a failed file.
  if (recordsService && !print("Spsl")) return false;
  // With neither way in use nothing is printed and the result is true. With both in use, "Spsl"
  // done and "Soubor" failed, Any gives true and All gives false.
  return !GetFacultyParams().pmWZadaniJakoSoubor || print("Soubor") ||
         (recordsService && needed == AssignmentPrints::Any);
}

bool SendOpponentLoginMail(int thesis, int opponent, const QString& name) {
  if (WebAppUrl.isEmpty()) {
    ShowMsg("V Parametrech není nadefinována cesta k webu Tevor, není možné odeslat e-mail.");
    return false;
  }
  if (!AskYesNo("Oponentovi " + Quoted(name) + " se odešle e-mail pro přihlášení.\r\n\r\nMám pokračovat", true))
    return false;
  // The request carries the thesis and the opponent's number; the name serves only for the
  // question above.
  const bool sent = Send({ .Thesis = thesis,
                           .Name = "Mail_Externi_Oponent",
                           .Redirect = "mail_externi_oponent",
                           .Parameters = QString(R"({"did":%1,"oponent":%2})").arg(thesis).arg(opponent),
                           .Failure = "Nepodařilo se odeslat e-mail pro přihlášení: \r\nCHYBA: " });
  if (sent) ShowMsg("E-mail odeslán");
  return sent;
}
