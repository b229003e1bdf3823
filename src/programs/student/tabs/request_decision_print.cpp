// The written answer to the current request: a template letter by the request's stem, else the decision on its review.
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/letters/engine/letter_output.h"
#include "domain/letters/options/print_dialog.h"
#include "domain/letters/print_graphics.h"
#include "domain/letters/student/review_decision.h"
#include "domain/requests/review_request_rules.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Shown when a stem has no letter for this particular request, and when there are no words for a
// decision on a review.
static const QString kNoPrint = "Nepodařilo se nalézt tiskovou sestavu";

// None: the stem has no letter. Empty: it has, but not for this request.
static std::optional<QString> DocumentOf(Dataset& request) {
  const QString type = request["TYP"].Text();
  const QString result = ResultOfReview(request);
  // These entries depend on the request itself. Stem S with result V gives SDELSZ, with N gives
  // SDELZZ, and with anything else an empty code, which PrintDecision answers with kNoPrint.
  std::map<QString, QString> documents = {
    { "E1", type == "E1" ? "ROZS" : "" },
    { "R", "USNEIS" },
    { "S", result == "V"   ? "SDELSZ"
           : result == "N" ? "SDELZZ"
                           : "" },
    { "SP", AtInstallation(Settings().InstallationB) ? "ROZSP" : "" },
  };
  documents.insert(kAnswersToRequests.begin(), kAnswersToRequests.end());  // keeps those above
  // The search goes by the stem of the type, not the type itself. A stem found in neither list
  // returns no value, and PrintDecision then prints the decision on the review instead.
  const auto found = documents.find(GetCodeListColumn("PRTYP", type, "KMEN"));
  return found == documents.end() ? std::optional<QString>() : found->second;
}

static void PrintDecisionOnReview(Dataset& request, Dataset& study) {
  // The state also picks the source of the result below: "2" reads VYSLEDEKF, "8" reads VYSLEDEKR
  // and marks the letter as the rectorate's.
  const QString state = request["STAV"].Text();
  if (state != "2" && state != "8")
    return void(ShowMsg(R"(Žádost o přezkum není ve stavu "schváleno fakultou" nebo "rozhodnutí rektorátu".)"));
  // A request that names no decision is cited by its own day and number.
  QueryRows reviewed = Rows("select CJ, KDY from DORUCOVANI where ID = :ID", { { "ID", request["IDPUVDOC"].Value() } });
  const QDate decidedOn = reviewed.Empty() ? request["OBDRZENO"].AsDay() : reviewed["KDY"].AsDay();
  const ReviewDecision decision{ .State = state,
                                 .Kind = request["TYP"].Text(),
                                 .Result = request[state == "2" ? "VYSLEDEKF" : "VYSLEDEKR"].Text(),
                                 .Justification = request["ODUVODNENI"].Text(),
                                 .RectorsReference = request["CJREK"].Text(),
                                 .DeansReference = DefaultIfEmpty(reviewed["CJ"].Text(), request["CJFAK"].Text()),
                                 .DecidedOn = DateToText(decidedOn) };
  // Asked before the dialog opens, so nobody chooses options for a letter that cannot be worded.
  if (!HasWordsFor(decision)) return void(ShowMsg(kNoPrint));
  LetterOptions options;
  if (!ShowLetterPrintDialog({ .Kind = LetterKind::Print,
                               .Caption = "Rozhodnutí",
                               .Ident = study["SIDENT"].Text(),
                               .ShowPdfOptions = false,
                               .ShowPdfButton = false,
                               .OfRectorate = state == "8" },
                             options))
    return;
  // Set before the output is created, so that it is closed on each way out from here, including a
  // failed creation and an exception.
  const auto close = qScopeGuard(CloseLetterOutput);
  if (!CreateLetterPdf({ .Target = LetterTarget::Printer })) return;
  PrintReviewDecision(
      { .Person = LetterPerson::AsItIsNow(study),
        .English = options.English,
        .Signer = options.Signer,
        .Logo = LoadReportPicture({ .Faculty = CurrentFaculty, .Type = "L", .English = options.English }) },
      decision);
  // Has to stand before the finish: if it throws, FinishLetterOutput is skipped and only the guard
  // closes the output.
  RequireWholeLetter();
  FinishLetterOutput();
}

// What has left keeps its number on the matter, also when the faculty has decided otherwise since. The notice of a
// cancelled answer names that, too.
static QString NumberOfAnswer(const QString& request, const QString& matter) {
  if (matter.isEmpty()) return {};
  // Counts different numbers already sent, so two documents with the same CJ count once and unsent
  // ones do not count. The hyphen belongs to the comparison: without it, matter "12/3" would also
  // count "12/34-1". With "12/3-1" and "12/3-2" sent, the result is "12/3-3".
  const int sent = Value(R"(
    select count(distinct CJ) from DORUCOVANI
     where ID_SPREZKUMY = :ID and DATUMODESLANI is not null and instr(CJ, :MATTER || '-') = 1)",
                         { { "ID", request }, { "MATTER", matter } })
                       .toInt();
  return matter + "-" + QString::number(sent + 1);
}

// The tab may show the request as it was in the morning, and a colleague has decided otherwise since.
static void PrintDecision(TFStudent& window) {
  Dataset& shown = window.QSP;
  if (!shown.Active() || shown.Empty()) return;
  const QString id = shown["ID"].Text();
  // Only the ID is taken from the shown row; all decisions below rest on this fresh copy.
  QueryRows request = Rows("select * from SPREZKUMY where ID = :ID", { { "ID", id } });
  if (request.Empty()) throw Error("Žádost mezitím smazal jiný uživatel.");
  const std::optional<QString> document = DocumentOf(request);
  if (!document) return PrintDecisionOnReview(request, window.QStudVyber);
  if (document->isEmpty()) return void(ShowMsg(kNoPrint));
  // Both must hold: the user works for the whole installation and the rectorate has decided.
  // Otherwise the answer goes out under the faculty's number.
  const bool ofRectorate = WorksForWholeInstallation() && HasRectorateDecided(request);
  // Called once for the first number and handed on as NextNumber, so a later call counts the sent
  // documents again. It refers to local variables of this function and must not be kept after the
  // return.
  const auto number = [&] { return NumberOfAnswer(id, request[ofRectorate ? "CJREK" : "CJFAK"].Text()); };
  HromadnePIS({ .Code = *document,
                .ReferenceNumber = number(),
                .RequestId = id,
                .OfRectorate = ofRectorate,
                .NextNumber = number });
  // Puts the cursor back on the printed request, provided the query is still open after the
  // letter.
  if (shown.Active()) shown.Locate({ "ID" }, { id });
}

static const StudentCommands commands([](TFStudent& window) {
  window.bSPTiskRozhodnuti.OnClick = [&window](TComponent*) { PrintDecision(window); };
});
