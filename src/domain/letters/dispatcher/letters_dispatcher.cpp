/*
 * Makes the letters of one document code for a single row, for a whole list or as one step of a
 * series. HromadnePIS builds a LetterRun, Prepare sets up its dialog, AskHow collects the options,
 * and MakeOrReport makes each letter, for a list by way of MakeForList. Make checks a letter in a
 * fixed order: its conditions, repetition, template, stored row and waiting letters; only then is
 * it laid out. A LetterRefused drops one letter, an Error or Abort ends the run unless the code
 * has kGoesOn, and RunBroken ends it in either case. Answers meant for many letters are kept in
 * the run or in the series.
 */
#include "domain/letters/dispatcher/letters_dispatcher.h"

#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/bulk/bulk_document_actions.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/dispatch_conditions.h"
#include "domain/documents/dispatch/outdated_letters.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/documents/signing/signing_token.h"
#include "domain/letters/dispatcher/letter_conditions.h"
#include "domain/letters/dispatcher/letter_run.h"
#include "domain/letters/engine/letter_head_and_signature.h"
#include "domain/letters/options/print_templates.h"
#include "domain/rules/dead_people.h"
#include "domain/services/data_boxes/data_box_checks.h"
#include "shell/faculty_parameters.h"
#include "shell/list_walk.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "shell/records_service_use.h"

static const QString kNotPrepared = "Nepodařilo se připravit písemnost typu ",
                     kNotRepeated = "- není povolené opakované vkládání písemnosti";

static LetterCode CodeOf(const QString& code) {
  const LetterCodes codes = RunningProgram == 'U'   ? ApplicantLetterCodes()
                            : RunningProgram == 'O' ? AppealLetterCodes()
                                                    : StudentLetterCodes();
  const auto found = codes.find(code);
  // An unknown code is made Plain on purpose: the default kind is Template, which would pass
  // requireLayout. As Plain without a Layout it is refused in Prepare.
  return found == codes.end() ? LetterCode{ .Kind = LetterKind::Plain } : found->second;
}

// Looks up the template for the current row. A code that needs one aborts the run when none is
// found; a code with kTemplateIfAny then simply keeps its layout. When one is found, the run's own
// copy of the code turns into a template code, so FromTemplate answers true from here on.
static void FindTemplate(LetterRun& run) {
  const bool needed = run.Code.FromTemplate();
  if (!needed && !run.Code.Has(kTemplateIfAny)) return;
  auto& chosen = run.Options.Template;
  const PrintTemplate found = LoadPrintTemplate({ .Record = run.List,
                                                  .Code = run.Request.Code,
                                                  .Language = DefaultIfEmpty(chosen.Language, "CZE"),
                                                  .ShowMessages = needed });
  if (!found.Found()) {
    if (needed) throw Abort();
    return;
  }
  // The layout's handler rule no longer fits once a template takes its place.
  if (!needed) run.Code.Handler = run.Request.Code == "ROZHUP" ? HandlerRule::RecordWithTitles : HandlerRule::Referent;
  run.Code.Kind = LetterKind::Template;
  run.TemplateId = found.Id;
  chosen.Type = found.TypeCode;
  // The Id is kept only when a language was chosen; with none, the lookup above fell back to CZE.
  if (!chosen.Language.isEmpty()) chosen.Id = QString::number(found.Id);
  chosen.ReferenceNumber = run.Request.ReferenceNumber;
  chosen.RequestId = run.Request.RequestId;
  if (!run.Request.RecordId.isEmpty()) chosen.RecordId = run.Request.RecordId;
}

static QString TitleOf(const LetterRun& run) {
  const LetterRequest& request = run.Request;
  if (request.Series) return "Hromadné generování písemnosti: " + request.Code;
  if (!run.Code.Title.isEmpty()) return run.Code.Title;
  // A template code is named by the code list even if the menu gave a caption. A caption loses its
  // accelerator mark, so "&Potvrzení" becomes "Potvrzení".
  const bool named = run.Code.FromTemplate() || request.Caption.isEmpty();
  return "Generování písemnosti: " +
         (named ? GetCodeName("TPISEMNOSTI", request.Code) : QString(request.Caption).remove('&'));
}

// From the menu, a letter that answers requests is made for any that has none yet.
static bool MayBeMade(LetterRun& run) {
  // Without requests to go through, the question is put once, for the letter itself. Otherwise one
  // open request is enough: with three requests, two of them answered, the result is still true.
  const QStringList requests =
      run.Code.Requests && run.Request.RequestId.isEmpty() ? run.Code.Requests(run.Person()) : QStringList();
  return requests.isEmpty() ? MayCreateAgain({ run }) : std::ranges::any_of(requests, [&](const QString& id) {
    return MayCreateAgain({ .Run = run, .RequestId = id });
  });
}

// The order matters. The code's own Prepare sets defaults, among which FindTemplate looks for the
// language, and FindTemplate may change the kind and the handler rule that the dialog takes over
// below.
static void Prepare(LetterRun& run) {
  const LetterRequest& request = run.Request;
  const LetterCode& code = run.Code;
  const auto requireLayout = [&] {
    if (!code.FromTemplate() && !code.Layout) throw Error(kNotPrepared + request.Code + " - není v tomto programu.");
  };
  if (const auto* query = dynamic_cast<const Query*>(&run.List); query && IsDebugAccount())
    SaveDebugSql(*query, "sqlProPisemnost", "txt");
  // A code with kTemplateIfAny may do without a layout if a template turns up, so it is judged
  // only after the lookup. Others are refused before their Prepare runs.
  if (!code.Has(kTemplateIfAny)) requireLayout();
  run.Options.Place = { GetFacultyParams().KdeTisk, GetFacultyParams().KdeTiskA };
  if (code.Prepare) code.Prepare(run);
  FindTemplate(run);
  requireLayout();

  LetterDialog& dialog = run.Dialog;
  dialog.Kind = code.Kind;
  dialog.Code = request.Code;
  dialog.Caption = TitleOf(run);
  dialog.Ident = run.Person()["IDENT"];
  dialog.List = &run.List;
  dialog.Referent = GetCodeName("REFERENT", run.Person()["REF"]);
  dialog.Handler = HandlerByParameter(*dialog.Referent, code.Handler);
  dialog.ShowSignature = !code.Has(kUnsigned);
  dialog.ShowPrinter = !code.Has(kWithoutPrinter);
  dialog.ShowPrintOptions = !code.Has(kWithoutPrintBand);
  // The button stays hidden if Prepare has hidden it. For a list or a series the current row
  // proves nothing about the rest, so MayBeMade is left out and Make checks each letter.
  dialog.ShowPdfButton = dialog.ShowPdfButton && (request.WholeList || request.Series || MayBeMade(run));
  dialog.ShowPdfOptions = dialog.ShowPdfButton && !code.Has(kWithoutPdfBand);
  dialog.AllowPreview = !request.Series && !(request.WholeList && !code.FromTemplate());
  dialog.ForceBulk = request.WholeList;
  dialog.OfRectorate = request.OfRectorate;
}

static QString MessageOf(const Letter& letter, const LetterRefused& refused) {
  return DefaultIfEmpty(refused.Message, "Pro studenta/uchazeče " + letter.Label() + refused.Why);
}

static bool HasFields(const TemplateValues& values) {
  return !(values.Texts + values.Areas + values.Codes + values.Choices + values.MultiChoices).isEmpty();
}

// Why the letter cannot be made as the dialog says. In a run for a list only what is typed there counts: whoever lacks
// something else is left out.
static QString HindranceTo(const Letter& asked, const LetterOptions& options) {
  // Works on a copy, so that the options, logos and answers of the trial don't reach the real run.
  // Templates are passed over because TryLetter draws with Layout, which they need not have.
  LetterRun run = asked.Run;
  if (run.Code.FromTemplate()) return {};
  // Has to be read before run.Options is replaced. The page shown for one person inside a bulk run
  // is thus still judged as part of a list, whatever its own options say of Bulk.
  const bool forList = options.Bulk || run.Options.Bulk || run.Request.WholeList;
  run.Options = options;
  run.Options.Action = LetterAction::Preview;  // nothing is asked or stored
  Letter letter{ .Run = run, .RequestId = asked.RequestId };
  try {
    RequireTrue(letter);
    if (run.Code.Check) run.Code.Check(letter);
    TryLetter(letter);
  } catch (const LetterRefused& refused) {
    // For a list, a person who lacks something of his own doesn't block the dialog; Make will
    // leave him out later. A value missing in the dialog blocks it, as it would fail for
    // everybody.
    if (!forList || refused.OfDialog) return MessageOf(letter, refused);
  } catch (const Error&) {
    if (!forList) throw;
  }
  return {};
}

// Asks for what a letter says of its own person: his reasons, his days, the fields of the template. Everything else
// holds for the whole run. False: cancelled.
static bool AskAboutPerson(const Letter& letter, LetterOptions& options) {
  const LetterRun& run = letter.Run;
  const auto& request = options.Request;
  // For ROZHNT, result 2 asks each time, while an odd result asks only if its date is empty. So 1
  // with a date passes without a question, 1 without one asks, and 0 or 4 does not.
  const bool lacks = run.Code.Kind == LetterKind::RequestDecision && run.Request.Code == "ROZHNT" &&
                     (request.Result == 2 || (request.Result % 2 == 1 && request.Date.isEmpty()));
  if (!lacks && !run.Code.Has(kOwnPage) && !(run.Code.FromTemplate() && HasFields(options.Template.Values)))
    return true;
  LetterDialog dialog = run.Dialog;
  const LetterPerson person = run.Person();
  dialog.Ident = person["IDENT"];
  dialog.Caption += " - " + person["PRIJMENI"] + " " + person["JMENO"];
  dialog.OnlyPage = dialog.ShowPdfButton = true;
  dialog.ForceBulk = false;
  // Starts from the values given so far but without the reasons and days, which belong to the
  // person before. The rest is offered as a default.
  LetterOptions own = options;
  own.Request.Reasons.clear();
  own.Fee.Delivered.clear();
  own.Fee.Posted.clear();
  dialog.Hindrance = [&](const LetterOptions& answered) { return HindranceTo(letter, answered); };
  if (!ShowLetterPrintDialog(dialog, own)) return false;
  // Only these three groups are taken back. Signers, action and the other options stay as the run
  // has them, even if the page returned something else.
  options.Request = own.Request;
  options.Fee = own.Fee;
  options.Template.Values = own.Template.Values;
  return true;
}

static void FollowPerson(Letter& letter) {
  const LetterCode& code = letter.Run.Code;
  // The trait kUnsigned counts here only while the code has its own layout; once a template has
  // taken over, it is ignored.
  TakeOwnSigners(letter.Options, letter.Person,
                 { code.Handler, code.FromTemplate(), code.Has(kUnsigned) && !code.FromTemplate() });
}

static QStringList Names(const QStringList& lines) {  // "TABLE__name:label" asks for what "name:value" tells
  QStringList names;
  // Takes what stands before the first colon, and of that the part after the last "__":
  // "TAB__DEN:Den" and "DEN:5" both give DEN.
  for (const QString& line : lines) names << line.section(':', 0, 0).section("__", -1).trimmed();
  return names;
}

// The values were typed for the template of the run's first person. Another one may ask for others. Who left all empty
// needs none; nobody was asked when that template has no fields.
static bool LacksTypedValue(const TemplateFields& fields, const TemplateValues& typed) {
  const QStringList lines = typed.Texts + typed.Areas + typed.Codes + typed.Choices + typed.MultiChoices;
  // Everything after the first colon is the value, so "CAS:10:30" counts as filled with "10:30".
  const bool any = std::ranges::any_of(lines, [](const QString& line) { return !line.section(':', 1).isEmpty(); });
  const QStringList given = Names(lines);
  // Typed "DEN:5" against a template that asks for DEN and MISTO gives true, since MISTO is
  // missing. "DEN:" alone gives false, as all was left empty. No lines at all means nobody was
  // asked, so any field of the template gives true.
  return (any || lines.isEmpty()) &&
         std::ranges::any_of(Names(fields.Texts + fields.Areas + fields.Codes + fields.Choices + fields.MultiChoices),
                             [&](const QString& name) { return !given.contains(name); });
}

static void FollowTemplate(Letter& letter) {
  // The search goes by the current row of the list, so it can find another template than the one
  // the dialog was shown for. Messages are off because the refusal below reports it.
  const PrintTemplate found = LoadPrintTemplate({ .Record = letter.Run.List,
                                                  .Code = letter.Code,
                                                  .Language = letter.Options.Template.Language,
                                                  .ShowMessages = false });
  if (!found.Found()) throw LetterRefused{ "- nenalezena šablona pro " + letter.Code };
  if (LacksTypedValue(found.Fields, letter.Options.Template.Values))
    throw LetterRefused{ "- jeho šablona se ptá na jiné údaje, vygenerujte ji zvlášť" };
  letter.Options.Template.Type = found.TypeCode;
}

// What tells a person once that his study has ended, where he graduates, or that he is a qualified nurse, and the
// contract and the certificate that follow his admission. For a single one the user knows why he repeats it; a run for
// a list, which grows, leaves out who has such a letter that is still true.
static void RefuseRepeated(const Letter& letter) {
  if (!letter.Run.Options.Bulk ||
      !QStringList{ "SDELZS", "PREK01", "POZVPROM", "PRSE", "SMLOUVA", "STUDPOTV" }.contains(letter.Code))
    return;
  // Takes letters that were dispatched and not cancelled, newest first; only the newest one is
  // looked at below.
  QueryRows sent =
      Rows(QString("select ID, KDY, DATUMODESLANI, %1IDENT OWN from DORUCOVANI d where ").arg(AgendaLetter()) +
               OfEitherOffice() + R"(
       and TYPSOUBORU = :CODE and DATUMODESLANI is not null and )" +
               IsFirstDispatch("d") + " and " + NotCancelled("d") +
               " order by ID desc",  // a repetition says what the first one said
           { { "ID", letter.Ident }, { "CODE", letter.Code } });
  if (sent.Empty()) return;
  const bool ofTheEnd = letter.Code == "SDELZS" || letter.Code == "PREK01";
  // A notice older than the day in DSTAV speaks of an earlier end of study and bars nothing. For
  // example, one written in March lets a new one pass if DSTAV is in June. For other codes DSTAV
  // isn't read.
  const bool beforeTheEnd = ofTheEnd && sent["KDY"].AsDay() < letter.Person.Find("DSTAV")->AsDay();
  // Without an identifier in the row, the sent document isn't compared with the present state and
  // counts as still true.
  const bool compared = !sent["OWN"].IsNull();
  if (beforeTheEnd || (compared && !WhyOutdated(ReadOutgoingDocument(sent["ID"].AsInt())).isEmpty())) return;
  const QString day = DateToText(sent["DATUMODESLANI"].AsDay());
  std::optional<bool>& again = letter.Run.DecidesAgain;
  // Other conditions may have been agreed on with all, or another day been set for their enrolment.
  const bool mayChange = letter.Code == "SMLOUVA" || letter.Code == "STUDPOTV";
  // Asked at the first such person and kept in the run, so the answer holds for those after him.
  // The other codes are not asked about here, and an answer that is not set refuses.
  if (mayChange && !again) {
    again = AskYesNo(letter.Label() + "už má písemnost " + Quoted(GetCodeName("TPISEMNOSTI", letter.Code)) +
                         ", odeslanou " + day + ".\r\nMá se vytvořit další i těm, kteří ji už dostali",
                     true);
  }
  if (!again.value_or(false)) throw LetterRefused{ "- písemnost už má, odeslána " + day };
}

// Tells whether the waiting document names another day or text than the one now typed. It needs
// the row found by FindLetterDeliveryRow. An empty note, or one that is just the person's
// identifier, says nothing of typed values and never counts as different.
static bool SaysOtherwise(const Letter& letter) {
  if (letter.RowId == 0 || !letter.Run.Code.Typed) return false;
  const QString kept = Value(R"(
    select d.POZNAMKA from DORUCOVANI d join DOCY y on y.DOCID = d.DOCYID
     where d.ID = :ID and y.DOCUMENT is not null)",
                             { { "ID", letter.RowId } })
                           .toString();
  return !kept.isEmpty() && kept != letter.Ident && kept != letter.Run.Code.Typed(letter.Options);
}

// A yes lets this letter and later ones pass. A no is remembered as well and refuses each later
// letter that gets here, without asking again.
static void AskOnce(std::optional<bool>& answer, const QString& question, const QString& waits) {
  if (!answer) answer = AskYesNo(question, true);
  if (!*answer) throw LetterRefused{ "- " + waits + " už čeká na odeslání" };
}

// The day of the letter that a new one would take the place of, when that may have been posted. Elsewhere than at the
// university letters leave on paper, too, and stay unsent here. Protocols stay in the office.
static QDate MayHaveLeftOn(const Letter& letter) {
  // An invalid date means that nothing can have left. A document made today doesn't count, because
  // the query wants a day before today.
  if (AtUniversity() || letter.RowId == 0 || letter.Code == "PROT") return {};
  return Value(R"(
    select d.KDY from DORUCOVANI d join DOCY y on y.DOCID = d.DOCYID
     where d.ID = :ID and d.KDY < trunc(sysdate) and y.DOCUMENT is not null)",
               { { "ID", letter.RowId } })
      .toDate();
}

static void AskAboutPosted(const Letter& letter, std::optional<bool>& replaces) {
  // An earlier yes spares the queries. An earlier no cannot, since it refuses only those whose
  // letter may really have left.
  if (replaces.value_or(false)) return;
  const QDate made = MayHaveLeftOn(letter);
  if (!made.isValid()) return;
  // Whose letter is no longer true gets another one, but not a second decision on his fee with the day of the first.
  if (letter.FeeId.isEmpty() && !WhyOutdated(ReadOutgoingDocument(letter.RowId)).isEmpty()) return;
  if (!replaces)
    replaces = AskYesNo("Některým už byla písemnost vytvořena dříve a mohla odejít poštou. Má se nahradit i jim", true);
  if (!*replaces) throw LetterRefused{ "- písemnost už má, ze dne " + DateToText(made) };
}

// A decision that is made for one person. One that has left stays, and bars this one as if its posting had been
// recorded in time.
static void KeepPostedDecision(Letter& letter) {
  const LetterCode& code = letter.Run.Code;
  const bool decides =
      HasLegalForceDocument(letter.Code) || code.Has(kOncePerReview) || !IsMultiKodAllowed(AgendaLetter(), letter.Code);
  // Each confirmed posting turns the waiting row into a sent one. The letter is then checked again
  // as a repetition, and the next older row is looked for. The loop ends when no such row is left
  // or when ConfirmPosting returns false.
  while (decides && MayHaveLeftOn(letter).isValid() && ConfirmPosting(letter.RowId)) {
    if (!MayCreateAgain(letter)) throw LetterRefused{ kNotRepeated };
    letter.RecordId = letter.Run.Request.RecordId;  // the check looks for the decision anew
    // Fetched before the check and the row lookup, so that both work with the new number.
    if (letter.Run.Request.NextNumber) letter.ReferenceNumber = letter.Run.Request.NextNumber();
    if (code.Check) code.Check(letter);
    FindLetterDeliveryRow(letter);  // an older one may wait behind it
  }
}

// Nobody can make it again.
static void AskAboutOwnFile(const Letter& letter) {
  // True when the row this letter would overwrite holds a document from the office itself, not one
  // made by the program.
  const bool own = !Value(
                        "select 1 from DORUCOVANI d join DOCY y on y.DOCID = d.DOCYID"
                        " where d.ID = :ID and y.DOCUMENT is not null and " +
                            WrittenByOffice("d"),
                        { { "ID", letter.RowId } })
                        .isNull();
  // That on the same fee or scholarship is not replaced when it stands in a row of its own.
  const bool decides = !letter.FeeId.isEmpty() || letter.Code == "ROZS04" || IsDoctoralDecision(letter.Code);
  // The uploaded file stands in another row, so yes means a further document beside it, not a
  // replacement. Only decisions are asked about in this way.
  const bool beside = !own && decides && WaitsAsFile(letter);
  if ((own || beside) && !AskYesNo(QString("Na odeslání už čeká písemnost, která byla nahrána ze souboru.\r\n") +
                                       (own ? "Má se nahradit nově vytvořenou" : "Má se vytvořit další"),
                                   true))
    throw LetterRefused{ "- písemnost nahraná ze souboru už čeká na odeslání" };
}

// A run for latecomers meets the letters of those before: edited for one person, or signed elsewhere, signed since, or
// made for him alone with another day or text. A new one would take their place, or leave beside them.
static void AskAboutWaiting(Letter& letter) {
  const LetterRun& run = letter.Run;
  // A single letter gets its questions directly, with no stored answer: first about the uploaded
  // file, then about a posted decision.
  if (!run.Collects()) {
    AskAboutOwnFile(letter);
    return KeepPostedDecision(letter);
  }
  // Each step of a series has a LetterRun of its own, so answers kept there would be asked for
  // again at every step. The series keeps them instead.
  WaitingAnswers& answers = run.Request.Series ? run.Request.Series->Waiting : letter.Run.Waiting;
  // Whoever has an uploaded file waiting gets only this question; the ones below about posting,
  // signature and typed values are passed over.
  if (WaitsAsFile(letter)) {
    return AskOnce(
        answers.RepeatsFiles,
        "Některým už čeká na odeslání písemnost, která byla nahrána ze souboru. Má se i jim vygenerovat nová",
        "písemnost nahraná ze souboru");
  }
  AskAboutPosted(letter, answers.ReplacesPosted);
  const bool unsignedRun = !IsLetterSigned(letter.Options) && SigningMode != kSeal;
  // The stored signature is looked up only when it can matter: for an unsigned run, an existing
  // row and no earlier yes.
  if (unsignedRun && letter.RowId != 0 && !answers.ReplacesSigned.value_or(false) && IsStoredSigned(letter.RowId)) {
    AskOnce(answers.ReplacesSigned,
            "Některé písemnosti jsou už podepsané a čekají na odeslání. Mají se nahradit nepodepsanými",
            "podepsaná písemnost");
  }
  if (SaysOtherwise(letter)) {
    AskOnce(
        answers.ReplacesOthers,
        "Některým už čeká na odeslání písemnost, která uvádí jiné údaje, například jiný den nebo jiné vady. Má se nahradit i jim",
        "písemnost s jinými údaji");
  }
}

// Makes one letter or throws the reason why not. The cheap reasons come first, then what is asked
// of the user, then the search for the stored row, which the questions about waiting letters
// depend on. Nothing is counted or handed on until the document has been saved.
static void Make(Letter& letter) {
  const LetterRun& run = letter.Run;
  if (!letter.Person.Exists()) throw LetterRefused{ "- " + RowIsGone().Text };
  // MakeForList fills the set of the dead once for its run. A step of a series has no such set and
  // asks for its one person.
  if (run.Dead.contains(letter.Person["OIDENT"]) || (run.Request.Series && IsDead(letter.Person["OIDENT"].toInt())))
    throw LetterRefused{ "- " + kPersonDied };
  if (run.Options.Bulk && run.Options.Unverified.contains(letter.Ident))
    throw LetterRefused{ "- " + kDataBoxUnverified };
  if (run.Collects()) FollowPerson(letter);
  // The dialog was answered for its own person and request. In a bulk run begun at person A, the
  // letter of A isn't asked about again while that of B is; with request 7 given, a letter for
  // request 8 is, too.
  const bool ofAnother = letter.Ident != run.Dialog.Ident ||
                         (!run.Request.RequestId.isEmpty() && letter.RequestId != run.Request.RequestId);
  const bool asks = run.Options.Bulk && (run.Code.Requests || run.Code.Has(kOwnPage)) && ofAnother;
  if (asks) letter.Options.Fee.Posted.clear();  // that of the first person says nothing of this one
  // Run before the person's page is shown, so that nobody types values for a letter that is
  // refused anyway.
  RequireTrue(letter);
  if (run.Code.Check) run.Code.Check(letter);
  if (asks) {
    // Cancelling the page of one person breaks off the whole run, even one that goes on after
    // failures.
    if (!AskAboutPerson(letter, letter.Options)) throw RunBroken("přerušeno uživatelem");
    RequireTrue(letter);  // also by what was typed for him
  }
  RefuseRepeated(letter);
  // A preview stores nothing, so neither the ban on repetition nor the questions about waiting
  // letters apply to it.
  if (!run.Preview() && !MayCreateAgain(letter)) throw LetterRefused{ kNotRepeated };
  // Looked up again when the person may differ from the dialog's, or when the letter's code is no
  // longer the requested one.
  if (run.Code.FromTemplate() && (run.Collects() || letter.Code != run.Request.Code)) FollowTemplate(letter);
  if (run.Code.Typed) letter.Note.clear();  // one with another text is the same letter
  FindLetterDeliveryRow(letter);
  if (!run.Preview()) AskAboutWaiting(letter);
  // Set only after the lookup, and written with the row, where SaysOtherwise compares it in a
  // later run. A template code with nothing typed falls back to the identifier.
  if (run.Code.Typed)
    letter.Note = DefaultIfEmpty(run.Code.Typed(letter.Options), run.Code.FromTemplate() ? letter.Ident : QString());
  if (run.Code.FromTemplate())
    ProduceWebLetter(letter);
  else
    ProduceLetter(letter);
  // Previews and letters for the word processor end here, as no document of theirs was stored.
  if (!letter.Saved) return;
  // Counted before the steps that can still throw: a stored letter stays counted even if handing
  // it over fails and is reported.
  ++letter.Run.StoredCount;
  if (run.Code.Stored) run.Code.Stored(letter);
  HandLetterToRecordsService(letter);
  if (!run.Collects()) ShowMsg("PDF bylo úspěšně uloženo.");
}

// Returns whether the run may go on.
static bool MakeOrReport(Letter letter) {
  // The letter is taken by value, so its changes end here, while the run behind its reference
  // keeps the faults and the count.
  LetterRun& run = letter.Run;
  const auto report = [&](const QString& why, const QString& message) {
    if (run.Collects())
      run.Faults << letter.Label() + why;
    else
      ShowMsg(message);
  };
  try {
    Make(letter);
    return true;
  } catch (const LetterRefused& refused) {
    report(refused.Why, MessageOf(letter, refused));
    // A refusal concerns this letter only, so the run goes on whether or not the code has kGoesOn.
    return true;
  } catch (const RunBroken& broken) {
    report("- " + broken.Text, broken.Text);
    if (run.Request.Series) run.Request.Series->Interrupted = true;
    return false;
  } catch (const Error& error) {
    report("- " + error.Text, error.Text);
  } catch (const Abort&) {
    report("- " + kNotPrepared + letter.Code, kNotPrepared + letter.Code);
  }
  // Reached after an Error or an Abort. Even a code with kGoesOn stops when the connection is
  // lost, since the next letters would need it, too.
  return run.Code.Has(kGoesOn) && MainSession().Connected();
}

static bool MakeForRow(LetterRun& run) {
  if (!run.Code.Requests) return MakeOrReport({ run });
  const QStringList requests = run.Code.Requests(run.Person());
  // A person without requests is listed as a fault, and the walk goes on, as all_of is true for an
  // empty list. With three requests, a stop at the second leaves the third untried and ends the
  // walk.
  if (requests.isEmpty()) run.Faults << Letter{ run }.Label() + "- nemá žádost";
  return std::ranges::all_of(requests,
                             [&](const QString& id) { return MakeOrReport({ .Run = run, .RequestId = id }); });
}

static void MakeForList(LetterRun& run) {
  // The walk moves the cursor of the list the user is looking at; the row is restored after it.
  const int row = run.List.Row();
  bool failed = false;
  run.Dead = DeadPeople();
  TFPokrok::The().StartAtOnce("Generování PDF");
  TFPokrok::The().LCoDelam.SetText("Čekejte, probíhá generování PDF");
  const WalkEnd end = WalkInProgressWindow(run.List, { .InTransaction = false }, [&](Dataset&) {
    failed = !MakeForRow(run);
    // Abort is the way to end the walk from inside; the flag remembers that the stop came from a
    // letter and not from the user.
    if (failed) throw Abort();
  });
  run.List.GoTo(row);
  run.Faults << end.Faults;
  if (failed || end.Why == WalkEnd::Failed) run.Faults << "Další záznamy už zpracovány nebyly.";

  const bool counted = run.Request.Code == "VYZVOV" && run.StoredCount > 0;
  QString count = counted ? QString("\r\nPočet vygenerovaných dokumentů: %1").arg(run.StoredCount) : QString();
  if (run.KeptDays > 0)
    count +=
        QString("\r\nPočet rozhodnutí, která si ponechala dřívější datum z detailu poplatku: %1").arg(run.KeptDays);
  const bool interrupted = end.Why == WalkEnd::Stopped && !failed;
  if (interrupted) ShowMsg("Akce přerušena referentem.");
  // With faults, the counts are added to their list. An interrupted run without faults shows
  // neither message, as the user has been told already.
  if (!run.Faults.isEmpty()) {
    ShowMsg(QString("Nepovedlo se provést hromadné generování PDF pro následující ") +
                (WorksOnApplications() ? "uchazeče: " : "studenty: ") + "\r\n\r\n" + run.Faults.join("\r\n") + count,
            { .Alignment = Align::Left, .AsMemo = true });
  } else if (!interrupted) {
    ShowMsg("Hromadná akce generování PDF ukončena." + count);
  }
}

// While the dialog stays open.
static void PreviewLetter(const LetterRun& asked, const LetterOptions& options) {
  // Previews from a copy, so that faults and answers given during it don't stay in the run whose
  // dialog is still open.
  LetterRun run = asked;
  run.Options = options;
  run.Stamp = GenerationTime();
  MakeOrReport({ run });
}

static bool AskHow(LetterRun& run) {
  LetterSeries* series = run.Request.Series;
  if (series && series->Answers) {
    // Saved before the series' answers overwrite them: result, its date and whether it was granted
    // belong to this step's own request. Everything else is taken from the first dialog, and only
    // the person's page may still be shown.
    const auto own = run.Options.Request;
    run.Options = *series->Answers;
    run.Options.Request.Granted = own.Granted;
    run.Options.Request.Result = own.Result;
    run.Options.Request.Date = own.Date;
    return AskAboutPerson({ run }, run.Options);
  }
  // Both callbacks hold the run by reference, and it outlives the dialog because HromadnePIS owns
  // it.
  run.Dialog.Preview = [&run](const LetterOptions& options) { PreviewLetter(run, options); };
  run.Dialog.Hindrance = [&run](const LetterOptions& options) { return HindranceTo({ run }, options); };
  if (!ShowLetterPrintDialog(run.Dialog, run.Options)) return false;
  RememberLetterValues(run.Request.Code, run.Options);
  // A series never counts as bulk: each of its steps makes the letters of one row, and Run then
  // passes the faults on.
  run.Options.Bulk = !series && (run.Options.Bulk || run.Request.WholeList);
  if (series) {  // the login to the token lasts as long as the series
    // The deleter runs when the last holder lets go of the answers, and stops the PIN thread then.
    // That is why HromadnePIS doesn't stop it for a series.
    series->Answers.reset(new LetterOptions(run.Options), [](LetterOptions* answers) {
      delete answers;
      StopAutoPinThread();
    });
  }
  return true;
}

static void Run(LetterRun& run) {
  LetterSeries* series = run.Request.Series;
  Prepare(run);
  // Assumed until the letter is really begun, so that a cancelled dialog, or an exception from the
  // checks below, leaves the series marked as interrupted.
  if (series) series->Interrupted = true;
  if (!AskHow(run)) return;
  if (run.Options.Action == LetterAction::Pdf) {
    IsSpslActive(run.Person()["FAK"], true);  // an announced outage ends the run before its first letter
    if (!run.Options.Bulk) RequirePersonFile(run.Person());
  }
  if (series) series->Interrupted = false;
  // Taken once, so that all letters of the run bear the same stamp.
  run.Stamp = GenerationTime();
  if (run.Options.Bulk) return MakeForList(run);
  SetScreenPointer(Pointer::Wait);
  MakeOrReport({ run });
  if (series) series->Faults << run.Faults;
}

int HromadnePIS(const LetterRequest& asked) {
  // A copy, because the request shown on the screen may be filled in. LetterRun only refers to it,
  // so it has to live as long as the run.
  LetterRequest request = asked;
  if (request.RequestId.isEmpty() && !request.WholeList && RequestOnScreen)
    request.RequestId = RequestOnScreen(request.Code);
  Dataset* list = request.List ? request.List : DocumentActionList;
  // A letter reads its person from the current row, so a list without rows ends here with a count
  // of 0.
  if (!list || !list->Active() || list->Empty()) return 0;

  LetterRun run{ request, *list, CodeOf(request.Code) };
  try {
    Run(run);
  } catch (const Error& error) {
    // What gets here failed outside a single letter, for example in Prepare. A series collects it
    // under the person's label, otherwise it is shown at once.
    if (request.Series)
      request.Series->Faults << Letter{ run }.Label() + "- " + error.Text;
    else
      ShowMsg(error.Text);
  } catch (const Abort&) {
    // The user knows why.
  }
  SetScreenPointer(Pointer::Default);
  // A step of a series leaves the PIN thread running for the next one and doesn't refresh the
  // window.
  if (request.Series) return run.StoredCount;
  StopAutoPinThread();
  // The window is refreshed only if something was stored, and not while the user is editing in it.
  if (HostMainWindow && run.StoredCount > 0 && !HostMainWindow->Editing()) {
    if (RunningProgram == 'U') HostMainWindow->RefreshList(HostMainWindow->CurrentKey());
    HostMainWindow->RefreshTabs();
  }
  return run.StoredCount;
}
