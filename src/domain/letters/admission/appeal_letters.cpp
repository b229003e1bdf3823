/*
 * Prints two answers to an appeal: USNEZPO, which stops it because a defect was not removed, and
 * SDELPNR, which says that it came too early. Both take their common values from AppealWording,
 * which reads the decision in force. USNEZPO also needs the delivered call to mend the appeal: its
 * query supplies the defects and the dates for the paragraph that the caller may have edited. The
 * running program decides whether the wording speaks of the rector or of a dean.
 */
#include "domain/letters/admission/appeal_letters.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_record.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/letters/admission/application_of_letter.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_sample.h"
#include "shell/session_state.h"

static QString Day(const Field& date) { return DateToText(date.AsDay()); }

// Both letters name the decision by the reference number and the delivery day of its first
// dispatch, as DecisionInForce returns them.
static LetterWording AppealWording(const LetterInputs& letter, const LetterApplication& application) {
  QueryRows decision = DecisionInForce(application.Id);
  LetterWording text = WordingFor(letter, "appeal_letters");
  text.Add({ { "decided", application.Decided },
             { "decision", decision["CJ"].Text() },
             { "decisionDelivered", Day(decision["DATUMDORUCENI"]) } });
  return text;
}

// With a representative the appeal's address is his, so the appellant is named with his own.
static QString AppellantWithAddress(const LetterPerson& person) {
  PostalAddress address = AddressOf(person);
  // Adds the house number only where the street lacks it: "Dlouhá" with 12 becomes "Dlouhá 12",
  // and "Dlouhá 12" stays. An empty number adds nothing, since every string contains the empty
  // one.
  if (const QString number = person["CPORI"]; !address.Street.isEmpty() && !address.Street.contains(number))
    address.Street += " " + number;
  if (RunningProgram == 'O' && WorksOnApplications()) {
    // In this program the address given for the appeal is preferred, except when it belongs to a
    // representative.
    if (const AppealContact contact = AppealContactOf(person); !contact.Represented) address = contact.Address;
  }
  return JoinFilled({ person.Name(), address.Street,
                      JoinFilled({ FormatPostalCode(address.PostalCode, address.Country), address.Town }, "  ") });
}

// The rector decides in the appeals program, the user's dean elsewhere.
static QChar GenderOfHead() { return GetDeanGender(RunningProgram == 'O' ? InstallationCode : CurrentFaculty); }

// Fills the markers in the caller's paragraph. The text is taken by value because replace()
// changes it in place. The closing bracket keeps <O> apart from <O3>, so the order of the
// replacements does not matter.
static QString CallParagraph(const LetterInputs& letter, QString text, Dataset& call) {
  const bool woman = letter.Person.IsWoman();
  const bool byDean = RunningProgram == 'O' && !call["REKTORATNI"].AsFlag();  // before the appeal was handed over
  // Any function that contains "rektor" counts, so "prorektorka" does too. A call sent before the
  // handover is the dean's, whoever signs now.
  const bool byRector = !byDean && letter.Signer.Function.contains("REKTOR", Qt::CaseInsensitive);
  // Before the handover the gender is that of the dean of the applicant's own faculty, later that
  // of the head for the running program. Code 102 or 92 then selects the word to decline.
  const QChar gender = byDean ? GetDeanGender(letter.Person["FAK"]) : GenderOfHead();
  return text.replace("<R>", DeclinePersonWord({ .Code = byRector ? 102 : 92, .Gender = gender }))
      .replace("<DV>", DateToText(DayOfDocument(call["ID"].AsInt())))
      .replace("<B>", woman ? "byla" : "byl")
      .replace("<O>", woman ? "odvolatelka" : "odvolatel")
      .replace("<V>", woman ? "vyzvána" : "vyzván")
      .replace("<O3>", woman ? "odvolatelce" : "odvolateli")
      .replace("<DDV>", Day(call["DATUMDORUCENI"]))
      .simplified();
}

// The markers are still in this text; they are filled when it comes back to GenerateUSNEZPO as
// CallParagraph.
QString DefaultAppealCallParagraph() { return LetterWording("appeal_letters", false)("call"); }

// An appeal that came too early is not the one that followed it. The call keeps the days that it gives, whatever is
// entered at the request later.
QueryRows DeliveredAppealCall(const QString& application) {
  // The newest call comes first, and GenerateUSNEZPO reads only that row. The days to respond come
  // from the call, then from the request, then default to 7: an empty value at the call and 10 at
  // the request give 10. The nvl around VADAPREDODV is needed because comparing null with 'A' is
  // not true in SQL and would drop the row.
  return Rows(R"(
      select d.ID, d.DATUMDORUCENI, d.REKTORATNI, d.ID_ZADOSTI, u.VADAPODPIS, u.VADADUVODY, u.VADAPLNAMOC,
             nvl(d.DNYVYJADRENI, nvl(u.DNYVYJADRENI, 7)) DNYVYJADRENI
        from DORUCOVANI d join UZADOSTI u on u.ID = d.ID_ZADOSTI
       where d.TYPSOUBORU = 'VYZVOO' and d.UIDENT = :ID and u.TYP = 'P' and d.DATUMDORUCENI is not null
         and (u.VADAPODPIS = 'A' or u.VADADUVODY = 'A' or u.VADAPLNAMOC = 'A')
         and nvl(u.VADAPREDODV, 'N') <> 'A' and not )" +
                  MendedByAnother("u") + " and " + NotCancelled("d") + R"(
       order by d.ID desc)",
              { { "ID", application } });
}

void GenerateUSNEZPO(const LetterInputs& letter, const AppealStopped& resolution) {
  const LetterApplication application = ApplicationOf(letter.Person);
  QueryRows call = DeliveredAppealCall(application.Id);
  // A missing signature takes precedence: missing grounds or a missing power of attorney are
  // mentioned only if the appeal was signed. With VADAPODPIS 'A' both flags below are therefore
  // false, whatever their columns hold.
  const bool isSigned = !call["VADAPODPIS"].AsFlag();
  LetterWording text = AppealWording(letter, application);
  text.Add({ { "byRector", RunningProgram == 'O' },
             { "headWoman", GenderOfHead() == '2' },
             { "appellant", AppellantWithAddress(letter.Person) },
             { "study", StudyDescriptionOf(letter) },
             { "lacksGrounds", isSigned && call["VADADUVODY"].AsFlag() },
             { "lacksPower", isSigned && call["VADAPLNAMOC"].AsFlag() },
             { "call", CallParagraph(letter, resolution.CallParagraph, call) } });
  // Two lines for a signer in his own right. A named signer gets eight: the dean's name and title,
  // three blank lines, "v zastoupení", then his own name and function.
  QStringList signature = { letter.Signer.Name, letter.Signer.Function };
  if (letter.Signer.Kind == SignerKind::Named)
    signature = QStringList{ resolution.DeanName, resolution.DeanTitle, "", "", "", "v zastoupení" } + signature;

  int y = BeginLetterWithHead(letter, { .ReferenceLine = true });
  PrintLineRepeated(2, y);
  PrintTitle(text("resolution"), y, { .Code = kCentred });
  PrintParagraph(text("decision"), y);
  PrintTitle(text("asFollows"), y, { .Code = kCentred });
  PrintParagraph(text("holding"), y);
  PrintTitle(text("reasoning"), y, { .Code = kCentred });
  PrintParagraphs(text.Paragraphs("facts"), y);
  PrintFormattedParagraph(text("sameRules"), y);
  PrintParagraphs(text.Paragraphs("conclusion"), y);
  // Room kept for the advice, the five blank lines and the signature, so that they start together
  // on one page. With a line of 20, a page of 1000 and a limit of 0.9, the page breaks once y is
  // above 600. A longer signature or advice needs a higher number.
  constexpr int kClosingLines = 15;
  if (y + kClosingLines * LineHeight() > LetterState.Layout.BodyLimit * PrintPageHeight()) BreakLetterPage(y);
  PrintFormattedParagraph(text("advice"), y);
  PrintLineRepeated(5, y);
  for (const QString& line : signature) PrintLetterLine(line, y, { .Code = 4, .Fraction = 1 });
}

void GenerateSDELPNR(const LetterInputs& letter, const PrematureAppeal& appeal) {
  const LetterApplication application = ApplicationOf(letter.Person);
  // It is issued by being posted. The day at the appeal is that of its refusal, and stands in for a decision that was
  // posted by hand.
  const QString posted = DateToText(DecisionInForce(application.Id)["VYDANO"].AsDay());
  LetterWording text = AppealWording(letter, application);
  // The dispatch day found in the database wins over the day given by the caller, which is used
  // only when the first is empty.
  text.Add({ { "filed", appeal.Filed }, { "issued", DefaultIfEmpty(posted, appeal.DecisionIssued) } });
  int y = BeginLetterWithHead(letter, { .ReferenceLine = true, .ExtraLine = text("common.aboveAddress") });
  PrintLineRepeated(2, y);
  PrintParagraph(text("dear"), y);
  (letter.English ? PrintParagraph : PrintFormattedParagraph)(text("request"), y, {});
  PrintParagraphs(text.Paragraphs("tooEarly"), y);
  // The closing text and the signature move to the next page as one block; inside it top takes the
  // place of y.
  KeepOnOnePage(y, [&](int& top) {
    PrintParagraph(text("content"), top);
    PrintLineRepeated(1, top);
    PrintLetterLine(text("regards"), top, { .Code = kCentred });
    PrintLineRepeated(1, top);
    PrintLetterSignature(letter, top);
  });
}

// The rows depend on each other. The call refers to the request by ID 9000001, and the request
// needs type P and a defect flag; without these, or without a delivery day at the call,
// DeliveredAppealCall finds nothing.
static const LetterSample::Setup appealed = {
  .Program = 'U', .Rows = R"(
    update PRIHLASKA set UDROZH = trunc(sysdate) - 60 where UIDENT = :ID;
    insert into UZADOSTI (ID, UIDENT, TYP, CJZ, DZADOST, VADAPODPIS) values (9000001, :ID, 'P', 'UZ/PřF/104217/2026-1', sysdate - 60, 'A');
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, CJ, DATUMDORUCENI) values (:ID, 'ROZH', 'UZ/PřF/104217/2026-1', sysdate - 55);
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, ID_ZADOSTI, KDY, DATUMDORUCENI) values (:ID, 'VYZVOO', 9000001, sysdate - 40, sysdate - 36))"
};
// The letter is taken by value because the signer is replaced. A named signer makes the sample
// show the longer signature, with the dean above.
static const LetterSample stopped("USNEZPO", appealed, [](LetterInputs letter) {
  letter.Signer = { SignerKind::Named, "doc. Mgr. Eva Proděkanová, Ph.D.", "proděkanka pro studium" };
  GenerateUSNEZPO(letter, { DefaultAppealCallParagraph(), "prof. RNDr. Petr Děkan", "děkan" });
});
static const LetterSample premature("SDELPNR", appealed, [](const LetterInputs& letter) {
  GenerateSDELPNR(letter, { .Filed = "20.10.2026", .DecisionIssued = "29.10.2026" });
});
