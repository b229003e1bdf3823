/*
 * Carries one message from its values to a judged answer. SendSpslRequest composes the envelope,
 * PostSpslRequest logs it, posts it and repeats it at most once, and JudgeSpslAnswer decides about
 * success and records failures. ProcessSpslMessage surrounds the whole and turns an Error into an
 * answer, so callers read the outcome from the answer. PostToRecordsService is the single post
 * beneath, shared with callers that want the bare HTTP answer.
 */
#include "domain/services/records_service/soap_exchange.h"

#include "common/program_kind.h"
#include "domain/services/partner_wait.h"
#include "domain/services/records_service/endpoints.h"
#include "domain/services/records_service/exchange_log.h"
#include "domain/services/records_service/message_bodies.h"
#include "platform/web/xml_element.h"
#include "shell/message_window.h"

namespace {

constexpr int kCentralTimeout = 30'000, kFacultyTimeout = 300'000;
// Milliseconds before the second post.
constexpr int kShortPause = 1500, kLongPause = 5000;
// Base64 takes four characters for three bytes, so this leaves room for about 60 million bytes of
// content.
constexpr qint64 kLongestAnswer = 80'000'000;  // bytes: the largest scan in Base64 fits

SpslAnswer PostOnce(const SpslAddress& address, const SpslPost& post) {
  HttpAnswer http;
  try {
    // Any Error from the post counts as a failed line. A missing address does not get this far,
    // since PostSpslRequest checks it first.
    http = PostToRecordsService(address, post.Request);
  } catch (const Error& error) {
    return { .Status = "Error", .ErrorText = error.Text, .LineFailed = true };
  }
  const bool accepted = http.Status / 100 == 2;
  SpslAnswer answer = ParseSpslStatus(http.Body, post.DefaultCode);
  answer.Ok = accepted && FindSoapElement(answer, {});
  // An HTTP failure keeps the service's own status and text when the body carries both a SOAP
  // element and an error text. Otherwise the HTTP status takes their place, for example "Error"
  // with a text ending in "503 Service Unavailable".
  if (!accepted && (!FindSoapElement(answer, {}) || answer.ErrorText.isEmpty())) {
    answer.Status = "Error";
    answer.ErrorText = QString("Spisová služba odpověděla stavem %1 %2").arg(http.Status).arg(http.Reason).trimmed();
  }
  return answer;
}

// The answer is 0 when the message is not to be posted again.
int PauseBeforeRetry(const SpslAnswer& answer, const QString& request) {
  // Revoking a settlement has no identifier of its own: done twice, it cancels the document.
  if (request.contains("ZpusobVyrizeni>storno<")) return 0;
  const bool attaching = request.contains("SouborVlozitKDokumentu");
  const QString status = answer.Status.toUpper();
  // PostOnce gives failed lines the status "Error", so they are repeated as well. Status 1002 is
  // worth a second try only when a file is being attached to a document.
  if (status != "ERROR" && status != "500" && !(attaching && status == "1002")) return 0;
  const QString text = answer.ErrorText.toUpper();
  return attaching && text.contains("ERROR") && text.contains("500") ? kLongPause : kShortPause;
}

}  // namespace

void RequireSpslAddress(const SpslAddress& address) {
  if (address.Url.isEmpty()) throw Error("Není nastavena adresa spisové služby (nastavení " + address.Setting + ").");
}

HttpAnswer PostToRecordsService(const SpslAddress& address, const QString& request) {
  RequireSpslAddress(address);
  return ExchangeWithPartner({ .Address = address.Url,
                               .Body = request.toUtf8(),
                               .ContentType = "text/xml; charset=utf-8",
                               .Headers = { { "SOAPAction", "\"\"" } },
                               .Timeout = IsSpslActive() ? kCentralTimeout : kFacultyTimeout,
                               .Limit = kLongestAnswer });
}

SpslAnswer PostSpslRequest(const SpslPost& post) {
  const SpslAddress address = GetSpslEndpoint(post.Interface);
  // Checked before the log is written, so a missing setting leaves neither a log nor a post.
  RequireSpslAddress(address);
  ExchangeLog log{ .Name = post.LogName, .PersonName = post.PersonName, .Request = post.Request };
  // Written before the post, so the request is on record even if the wait does not end normally.
  WriteRecordsServiceLog(log);
  if (post.PauseBefore > 0) PauseForPartner(post.PauseBefore);

  // The second post carries the same identifiers, by which the service refuses to do the work twice.
  SpslAnswer last = PostOnce(address, post);
  // The second answer stands whatever it says; there is no third post.
  const int pause = PauseBeforeRetry(last, post.Request);
  if (pause > 0) {
    PauseForPartner(pause);
    last = PostOnce(address, post);
  }
  // The ending tells how many posts were made.
  log.Name += pause > 0 ? "_navrat-2" : "_navrat-1";
  if (post.LogsAnswer) log.Response = last.Body;
  WriteRecordsServiceLog(log);
  if (last.LineFailed && IsSpslActive()) ShowMsg("Chyba při odeslání požadavku do SPSL: " + last.ErrorText);
  return last;
}

SpslAnswer JudgeSpslAnswer(SpslAnswer answer, const SpslVerdict& verdict) {
  // An accepted status cannot rescue an answer that did not come: Ok can only be lost here, never
  // gained.
  answer.Ok = answer.Ok && (verdict.Accepted || answer.Status == LoadSpslConfig().SuccessCode);
  if (answer.Ok) return answer;
  if (answer.Status.isEmpty() && answer.ErrorText.isEmpty()) answer.ErrorText = "Odpověď spisové služby neuvádí stav.";
  LogSpslErrorToWlog({ .ErrorText = answer.Status + " - " + answer.ErrorText,
                       .Method = verdict.Method,
                       .Request = verdict.Request,
                       .Response = answer.Xml ? answer.Xml->ToText() : QString() });
  return answer;
}

SpslAnswer ProcessSpslMessage(const QString& name, const std::function<SpslAnswer()>& work) {
  // Only Error is turned into an answer; other exceptions pass through.
  try {
    return work();
  } catch (const Error& error) {
    return { .ErrorText = "Chyba zpracování " + name + ": " + error.Text };
  }
}

SpslAnswer SendSpslRequest(const SpslRequest& request) {
  const MessageKind& kind = DescribeKind(request.Kind);
  return ProcessSpslMessage(kind.Name, [&] {
    // The bodies rely on their values by position, so the count is checked before composing. This
    // failure is returned before anything is sent or logged.
    if (request.Params.size() < kind.LeastValues) throw Error(kTooFewValues);
    const QString text = soap::Envelope(kind.Body(request), kind.Prefixes);
    // The prefixes also decide the interface: General goes to the general one, the rest to the
    // student one. For studies the answer to OpenFile is not logged.
    const SpslAnswer answer =
        PostSpslRequest({ .Request = text,
                          .Interface = kind.Prefixes == soap::Prefixes::General ? kGeneralInterface : kStudentInterface,
                          .LogName = QString("soap_") + kind.Name,
                          .PersonName = request.PersonName,
                          .DefaultCode = request.Kind == SpslKind::AssignedList ? "0000" : "",
                          .LogsAnswer = request.Kind != SpslKind::OpenFile || !WorksOnStudies() });
    const QString alternative = LoadSpslConfig().AcceptedCode;
    // Without the test for an empty setting, an answer without a status would equal it and pass as
    // accepted.
    const bool accepted = request.AcceptAlternative && !alternative.isEmpty() && answer.Status == alternative;
    return JudgeSpslAnswer(answer, { kind.Name, text, accepted });
  });
}
