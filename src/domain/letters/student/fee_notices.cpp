/*
 * Prints a notice to pay a fee, in the language that belongs to the letter's code. GenerateVYZVP
 * reads the fee with its study, checks that the chosen instalment is complete and passes the row
 * to PrintFeeNoticeBody, which fills the wording and draws the letter. The prefix in
 * FeeNotice::Instalment selects the fee's columns in both steps. An Error ends as a message and
 * false, while LetterLacks goes on to the caller.
 */
#include "domain/letters/student/fee_notices.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/price_list.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// An invalid date gives an empty text, as QDate::toString does.
static QString Day(const Field& date) { return date.AsDay().toString("d. M. yyyy"); }

// The bank's name is ANAZEV, or NAZEV where that is null. The nvl around NEPLATNOST keeps banks in
// which it is null, since a comparison with null would drop them.
static QVariantMap BankDetails(Dataset& fee) {
  const FeeAccount account = AccountOfStudyFee(fee);
  const QVariant bank = Value("select nvl(ANAZEV, NAZEV) from BANKA where KOD = :CODE and nvl(NEPLATNOST, '-') <> 'T'",
                              { { "CODE", account.BankCode } });
  return { { "account", account.Account == "???" ? QString() : account.Account },
           { "iban", account.Iban },
           { "swift", account.Swift },
           { "bank", bank } };
}

// It joins fees of several decisions and periods; its number and days are those of the joining.
static bool JoinsFees(Dataset& fee) { return fee["TYP"].Text() == "XKONSOL"; }

// A clerk charges a course or a service without any decision, though the fee has a day for it. On study in a foreign
// language the dean decides.
bool IsAssessedByRector(Dataset& fee) {
  // The letter S is enough by itself. Otherwise the fee needs a decision number, and even with one
  // the types XSAMO and XKONSOL give false.
  return fee["TYP"].AsLetter() == 'S' || (!fee["CISJED"].IsNull() && fee["TYP"].Text() != "XSAMO" && !JoinsFees(fee));
}

// Expects a row that has passed the checks of GenerateVYZVP; it does not test the instalment's
// columns again.
static void PrintFeeNoticeBody(const LetterInputs& letter, const FeeNotice& notice, Dataset& fee) {
  const int year = fee["ROK"].AsInt();
  const QString language = GetCodeListColumn("OBOR", fee["SOBOR"].Text(), "JAZYK");
  LetterWording text = WordingFor(letter, "fee_notices");
  text.Add(BankDetails(fee));
  // A due date given by the caller wins over that of the instalment, whose column is made from the
  // prefix: "SP1" gives SP1SPLATNOSTR. The year 2026 becomes "2026/2027", and 0 becomes an empty
  // text. A fee counts as ongoing without an end date and also on its last day.
  text.Add({ { "assessed", MoneyText(fee["ACASTKA"].AsMoney()) },
             { "owed", MoneyText(OwedOf(fee)) },
             { "partly", PaidOf(fee) > 0 },
             { "currency", DefaultIfEmpty(fee["MENA"].Text(), "CZK") },
             { "due", DefaultIfEmpty(notice.DueDate, Day(fee[notice.Instalment + "SPLATNOSTR"])) },
             { "decided", Day(fee["ROZHODNUTI"]) },
             { "decision", fee["CISJED"].Text() },
             { "byRector", IsAssessedByRector(fee) },
             { "delivered", notice.DecisionDelivered },
             { "from", JoinsFees(fee) ? QString() : Day(fee["PLATNOSTOD"]) },
             { "to", Day(fee["PLATNOSTDO"]) },
             { "feeYear", year == 0 ? QString() : QString("%1/%2").arg(year).arg(year + 1) },
             { "ongoing", fee["PLATNOSTDO"].IsNull() || fee["PLATNOSTDO"].AsDay() >= Clock().date() },
             { "ended", IsEnded(letter.Person["STAV"]) },
             { "variableSymbol", fee["VARS"].Text() },
             { "specificSymbol", fee["SPECSYMB"].Text() },
             { "days", notice.DaysToPay },
             { "mail", notice.ReceiptMail },
             { "language", GetLanguageAdjective(language, { 6, letter.English }) } });
  // The prefix works here too: for "SP1" the number comes from SP1VYZVACJ when the letter has none
  // itself.
  const QString number = DefaultIfEmpty(letter.ReferenceNumber, fee[notice.Instalment + "VYZVACJ"].Text());

  int y = BeginLetterWithHead(letter);
  PrintReferenceLine(text("reference"), number, PlaceAndToday(CurrentFaculty, letter.English), y);
  // The code is part of the key, as it is for the body below, so each code needs its own title and
  // body among the texts.
  PrintTitle(text("title" + letter.Code), y, { .Size = 11, .LinesBelow = 2 });
  PrintLetterLine(text("common.dear") + ",", y);
  PrintLineRepeated(2, y);
  PrintClosing(letter, y,
               { .Paragraphs = text.Paragraphs("body" + letter.Code),
                 .Style = { .LineGap = 10 },
                 .LinesBelow = letter.Code == "VYZVP1" ? 2 : 1 });
}

bool GenerateVYZVP(const LetterInputs& given, const FeeNotice& notice) {
  LetterInputs letter = given;
  // Whatever language the caller has set is overridden by the code.
  letter.English = letter.Code == "VYZVP2";  // each exists in one language
  // Stays empty until printing begins, so that a message about the data has no prefix and one
  // about printing does. It stands outside the try block because the handler reads it.
  QString failure;
  try {
    // kStudyFeeTypes is put right after "and", so it must be a complete SQL condition. A fee of
    // another type is treated like one that does not exist.
    QueryRows fee = Rows(R"(
        select p.*, s.SFAK, s.SDRUH, s.SFST, s.SSTUPR, s.SUSTAV, s.SOBOR, s.SCZV, s.SVYJAZYK
          from POPLATKY p join STUDIUM s on s.SIDENT = p.PIDENT
         where s.SIDENT = :STUDY and p.ID = :FEE and )" +
                             kStudyFeeTypes,
                         { { "STUDY", DefaultIfEmpty(notice.Study, letter.Person["IDENT"]).toLongLong() },
                           { "FEE", notice.Fee.toLongLong() } },
                         "Chyba při zjišťování informací pro tisk výzvy");
    // Kinds 3 and 4 do without the day of the decision; the others need it. The amount and the due
    // date of the chosen instalment are needed for every kind.
    const bool decided = !fee["ROZHODNUTI"].IsNull() || notice.OutputKind == 3 || notice.OutputKind == 4;
    const bool complete =
        decided && !fee[notice.Instalment + "CASTKA"].IsNull() && !fee[notice.Instalment + "SPLATNOSTR"].IsNull();
    // The restricted mode lets an incomplete fee through, but not a missing one.
    if (fee.Empty() || (!complete && !IsRestrictedMode)) throw Error("Chybí nějaký údaj pro tisk výzvy!");
    if (notice.OutputKind != 4) return false;
    failure = "Chyba tisku...\n";
    PrintFeeNoticeBody(letter, notice, fee);
    return true;
  } catch (const LetterLacks&) {
    // Passed on unchanged, without a message here, so the caller gets the exception and not false.
    throw;
  } catch (const Error& error) {
    ShowMsg(failure + error.Text);
    return false;
  }
}

// SP1CASTKA and SP1SPLATNOSTR are filled because the check for completeness asks for them; the due
// date lies 30 days back, so the fee is overdue.
static const LetterSample::Setup withUnpaidFee = { .Rows = R"(
    insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, CASTKA, UHRAZENO, MENA, VARS, SPECSYMB, FAKULTA, ROK, CISJED,
                          ROZHODNUTI, PLATNOSTOD, PLATNOSTDO, SP1CASTKA, SP1SPLATNOSTR)
    values (9000001, :ID, 'SDE', 'S', 24000, 24000, 0, 'CZK', '9010031', '26001', '90010', '2026', 'UZ/88120/2026',
            sysdate - 120, sysdate - 130, sysdate + 50, 24000, sysdate - 30))" };

// Turns false into an exception, so that a sample without a letter does not pass for a drawn one.
static void DrawSample(const LetterInputs& letter) {
  if (!GenerateVYZVP(letter,
                     { .Fee = "9000001", .DecisionDelivered = "02.09.2026", .ReceiptMail = "studijni@skola.test" }))
    throw Abort();
}
static const LetterSample first("VYZVP1", withUnpaidFee, DrawSample);
static const LetterSample second("VYZVP2", withUnpaidFee, DrawSample);
