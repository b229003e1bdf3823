/*
 * Lays out two papers about one fee: an agreement on instalments, whose data are read here, and a
 * payment sheet, whose values the caller hands over. For the agreement the open instalments and
 * the fee's row are read first, then the wording is filled from that row, and the layout prints
 * it. One vertical position is passed by reference from part to part, so the order of the calls is
 * the order on the paper. Both layouts run inside the callback of PrintOnChosenPrinter. The two
 * samples at the end run them with sample data.
 */
#include "domain/letters/student/fee_agreement_and_sheet.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/places.h"
#include "domain/fees/money.h"
#include "domain/fees/price_list.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/letters/student/fee_notices.h"
#include "domain/rules/letter_texts.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// The faculty stored at the fee wins; that of the study stands in when the fee has none.
static QString FacultyOf(Dataset& fee) { return DefaultIfEmpty(fee["FAKULTA"].Text(), fee["SFAK"].Text()); }

// An empty currency counts as crowns, so both it and CZK are printed as Kč. Another code, such as
// EUR, is printed as it is.
static QString CurrencyOf(Dataset& fee) {
  const QString currency = fee["MENA"].Text();
  return currency.isEmpty() || currency == "CZK" ? "Kč" : currency;
}

// The row must hold the columns of the fee and those of the study, which start with S. The whole
// row also goes to AccountOfStudyFee and IsAssessedByRector, so a column that is not read here may
// still be needed; IsAssessedByRector, for one, reads TYP.
static LetterWording AgreementWording(Dataset& fee, int instalments) {
  const auto column = [&](const char* name) { return fee[name].Text().trimmed(); };
  const FeeAccount account = AccountOfStudyFee(fee);
  LetterWording text("instalment_agreement", false, NamesOfSchool(FacultyOf(fee), false));
  text.Add({ { "facultyAddress", GetCodeListColumn("FAK", FacultyOf(fee), "ADRESATISK") },
             { "debtor", FormatNameWithTitles(column("SJMENO") + " " + column("SPRIJMENI"), column("STITUL"),
                                              column("STITULZA")) },
             { "personNumber", column("SIDOS") },
             { "birthNumber", column("SRODC") },
             { "residence",
               JoinFilled({ column("SULICE"), column("SBYT"),
                            JoinFilled({ FormatPostalCode(column("SPSC"), column("SSTAT")), column("SMESTO") }, "  "),
                            GetForeignCountryNameEn(column("SSTAT")) }) },
             { "debt", MoneyText(fee["DLUH"].AsMoney()) },
             { "currency", CurrencyOf(fee) },
             { "decided", DateToText(fee["ROZHODNUTI"].AsDay()) },
             { "decision", column("CISJED") },
             { "byRector", IsAssessedByRector(fee) },
             { "due", DateToText(fee["ASPLATNOST"].AsDay()) },
             { "count", instalments },
             { "single", instalments == 1 },
             { "bank", GetCodeName("BANKA", account.BankCode) },
             { "account", account.Account == "???" ? QString() : account.Account },
             { "variableSymbol", column("VARS") },
             { "specificSymbol", column("SPECSYMB") } });
  return text;
}

static void PrintAgreementParties(const LetterWording& text, int& y) {
  // The empty strings print as blank lines around the title and its subtitle.
  for (const QString line : { "", "SPLÁTKOVÝ KALENDÁŘ", "", "(Dohoda o splátkách)", "" })
    PrintLetterLine(line, y, { .Code = kCentred });
  for (const QString party : { "creditor", "debtor" }) {
    for (const QString& line : text.Paragraphs(party)) PrintFormattedParagraph(line, y);
    PrintLineRepeated(1, y);
  }
}

// The number of instalments in the wording is that of the rows read, so the text and the list
// below it agree.
static void LayoutInstalmentAgreement(Dataset& fee, QueryRows& instalments) {
  const LetterWording text = AgreementWording(fee, instalments.Count());
  SetLetterFont({ .Size = 12 });
  int y = 200;
  PrintAgreementParties(text, y);
  for (const QString article : { "article1", "article2", "article3" }) {
    // The first paragraph of an article is its title, and the rest is its body. For an article
    // without paragraphs value(0) gives an empty text and mid(1) an empty list, so neither reads
    // past the end.
    const QStringList paragraphs = text.Paragraphs(article);
    PrintTitle(paragraphs.value(0), y, { .Code = kCentred, .LinesBelow = 0 });
    y += 20;
    PrintParagraphs(paragraphs.mid(1), y, { .Indent = true });
  }
  for (Dataset& instalment : instalments) {
    // Row() counts from zero, hence the + 1. The padding gives the parts a constant number of
    // characters: "1. splátka ve výši " has 19 and "10. splátka ve výši " has 20, and both are
    // filled up to 21.
    const QString line = (QString::number(instalment.Row() + 1) + ". splátka ve výši ").leftJustified(21) +
                         MoneyText(instalment["NEDOPLATEK"].AsMoney()).rightJustified(8) + "  " +
                         CurrencyOf(fee).leftJustified(8) + "splatná do  " +
                         DateToText(instalment["DSPLATNOSTI"].AsDay());
    PrintWrappedText(line, y, { .Indent = 280, .MoveShortWords = false });
  }
  PrintLineRepeated(1, y);
  const QString place = GetFacultyParams(FacultyOf(fee)).KdeTisk;
  // Forty times ". " makes 80 characters; trimming takes off the last space and leaves 79.
  const QString dots = QString(". ").repeated(40).trimmed();
  // The account and the signatures are drawn as one block so that a page break does not part them.
  // Inside the block everything must use `top`, the position that KeepOnOnePage hands in, and not
  // the outer y.
  KeepOnOnePage(y, [&](int& top) {
    const auto pair = [&](const QString& creditor, const QString& debtor, int linesAbove) {
      PrintLineRepeated(linesAbove, top);
      PrintLineBeside(creditor, top, { .Code = 7 });
      PrintLetterLine(debtor, top, { .Code = 8 });
    };
    PrintFormattedParagraph(text("account"), top, { .Indent = true });
    // The creditor's side gets the place with today's date, the debtor's side the place alone, so
    // his date stays open.
    pair(place + " " + Clock().toString("d.M.yyyy"), place, 2);
    pair("Podpis věřitele: ", "Podpis dlužníka: ", 2);
    pair(dots, dots, 3);
  });
  // An agreement that ends on its first page gets no footer from here.
  if (PrintMetrics.CurrentPage != 1) PrintPageFooter();
}

// Reads everything before it asks for the printer, so missing data end the work before a print job
// exists.
void PrintInstalmentAgreement(const QString& study, const QString& fee, int instalmentCount) {
  // An instalment with the state F is left out. The rest to pay is the amount less what was paid,
  // so 14000 with 4000 paid gives 10000; without nvl an unpaid one would give null instead of
  // 14000. The ID in the order keeps the numbering steady when two fall due on the same day.
  QueryRows instalments = Rows(R"(
      select DSPLATNOSTI, CASTKA - nvl(UHRAZENO, 0) NEDOPLATEK
        from POPSPLATKY
       where STAV <> 'F' and IDPOP = :FEE
       order by DSPLATNOSTI, ID)",
                               { { "FEE", fee } }, "Chyba při přípravě splátkového kalendáře (1)");
  // The caller's count serves for this comparison alone; the wording and the list use the rows
  // read above.
  if (instalments.Count() != instalmentCount) {
    ShowMsg(QString("Chyba při přípravě splátkového kalendáře (3): Nesouhlasí počet splátek (%1/%2)")
                .arg(instalments.Count())
                .arg(instalmentCount));
  }
  Query row;
  // Both keys are in the condition, so a fee that belongs to another study gives no row.
  row.SetSql(R"(
      select SJMENO, SPRIJMENI, STITUL, STITULZA, SRODC, SIDOS, SFAK, SULICE, SBYT, SPSC, SMESTO, SSTAT,
             SDRUH, SFST, SSTUPR, SOBOR, SUSTAV, SVYJAZYK, SCZV, TYP, ROK, ROKPOPCENY, ZALOZENA,
             CISJED, ROZHODNUTI, MENA, ASPLATNOST, VARS, SPECSYMB, FAKULTA, ACASTKA - nvl(UHRAZENO, 0) DLUH
        from POPLATKY p join STUD on STUD.SIDENT = p.PIDENT
       where STUD.SIDENT = :STUDY and p.ID = :FEE)",
             { { "STUDY", study }, { "FEE", fee } });
  // A failed query and an empty result end the same way, without a printout.
  if (!ExecQuery(row, { .Caption = "Chyba při zjišťování informací pro tisk splátkového kalendáře" }) || row.Empty()) {
    ShowMsg("Chybí některý z údajů pro tisk splátkového kalendáře!");
    return;
  }
  PrintOnChosenPrinter([&] {
    if (AtUniversity()) LayoutInstalmentAgreement(row, instalments);
  });
}

// Prints the fee at the top and then a fixed form of payments.
static void LayoutPaymentSheet(const FeePaymentSheet& sheet, Dataset& payments) {
  constexpr int kPayments = 5;
  BeginLetter({ .LetterFontName = "Arial" });
  int y = 500;
  // Prints two texts on one line. The page is broken before either is drawn, so the pair stays
  // together. The right text fixes the column, and the left one must fit into what remains before
  // it, less one line height as a gap.
  const auto row = [&](const QString& left, const QString& right, int below) {
    BreakPageIfFull(y);
    const int column = GetAlignedX(right, 3);
    // The left text gets its own copy of the position, so both start at the same height and it
    // does not move y.
    int top = y;
    PrintTextFitted(left, top, { PrintLeftMargin(), column - PrintLeftMargin() - LineHeight() });
    PrintTextFitted(right, y, { column, PrintPageWidth() - column });
    y += below;
  };
  // Sets the plain font again after the heading; the rows that follow rely on it.
  const auto heading = [&](const QString& text, int below) {
    SetLetterFont({ .Bold = true, .Underline = true });
    PrintLetterLine(text, y);
    SetLetterFont({});
    y += below;
  };
  // This font holds for the two rows about the person, until the first heading replaces it.
  SetLetterFont({ .Size = 13, .Bold = true });
  row(sheet.PersonName, "Rodné číslo: " + sheet.BirthNumber, 100);
  row(sheet.FieldName, "ID studia: " + sheet.StudyId, 300);
  heading(GetCodeName("POTYPX", sheet.FeeTypeCode), 175);
  row("Poplatek na období: od " + DateToText(sheet.ValidFrom) + " do " + DateToText(sheet.ValidTo),
      "Výše poplatku: " + sheet.Amount + " " + sheet.Currency, 100);
  row("Č.j. poplatku: " + sheet.RefNo, "Splatnost: " + DateToText(sheet.DueDate), 100);
  row("Variabilní symbol: " + sheet.VarSymbol, "Specifický symbol: " + sheet.SpecSymbol, 300);
  heading("Úhrada poplatku", 100);
  row("Uhrazená částka: " + sheet.PaidAmount + " " + sheet.Currency, "Splaceno: " + DateToText(sheet.PaidOn), 400);
  // The form has five places whatever the number of payments. With one payment the first place is
  // filled and the other four show their labels with nothing behind them; a sixth payment is not
  // printed.
  for (int i = 0; i < kPayments; ++i) {
    QString amount, credited;
    if (i < payments.Count()) {
      // Moves the cursor to the payment for this block only, as the caller expects to find it
      // where it was.
      const Dataset::RowScope payment(payments, i);
      const QString currency = payments["CASTKA_MENA"].Text();  // what came in euro is stored in crowns
      // The currency is added only where it differs from that of the sheet: a payment in CZK gets
      // its code on a sheet in EUR, but not on one in CZK.
      amount = payments["CASTKA"].DisplayText() + (currency == sheet.Currency ? QString() : " " + currency);
      credited = payments["PRIPSANO"].Text();
    }
    heading("Splátka " + QString::number(i + 1) + ":", 100);
    row("Částka: " + amount, "Datum platby: " + credited, 100);
  }
  y += 300;
  // The text is both the flag and the detail: empty means that no notice was sent.
  PrintLetterLine(sheet.NoticeSent.isEmpty() ? "Výzva: NE" : "Výzva: ANO (" + sheet.NoticeSent + ")", y);
}

void PrintFeePaymentSheet(const FeePaymentSheet& sheet, Dataset& payments) {
  PrintOnChosenPrinter([&] { LayoutPaymentSheet(sheet, payments); });
}

// The two instalments, 14000 and 10000, add up to the fee of 24000. The 2 passed below must match
// their number, or the message about the count appears.
static const LetterSample agreement("DOHODA", { .On = LetterSample::Surface::Printer, .Rows = R"(
    insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, CASTKA, MENA, VARS, SPECSYMB, CISJED, ROZHODNUTI, ASPLATNOST)
    values (9000001, :ID, 'SDE', 'S', 24000, 24000, 'CZK', '9010031', '26001', 'UZ/88120/2026', sysdate - 30, sysdate + 60);
    insert into POPSPLATKY (ID, IDPOP, STAV, CASTKA, DSPLATNOSTI) values (9000001, 9000001, 'S', 14000, sysdate + 60);
    insert into POPSPLATKY (ID, IDPOP, STAV, CASTKA, DSPLATNOSTI) values (9000002, 9000001, 'S', 10000, sysdate + 120))" },
                                    [](const LetterInputs& letter) {
                                      PrintInstalmentAgreement(letter.Person["IDENT"], "9000001", 2);
                                    });

// NoticeSent is left empty, so this sample ends with "Výzva: NE", and its single payment leaves
// four places blank.
static const LetterSample sheet("PLATBY", { .On = LetterSample::Surface::Printer }, [](const LetterInputs& letter) {
  const QDate today = Clock().date();
  QueryRows payments = Rows("select 14000 CASTKA, 'CZK' CASTKA_MENA, trunc(sysdate) PRIPSANO from dual");
  PrintFeePaymentSheet({ .PersonName = letter.Person.Name(),
                         .BirthNumber = letter.Person["RODC"],
                         .FieldName = GetCodeName("OBOR", letter.Person["OBOR"]),
                         .StudyId = letter.Person["IDENT"],
                         .FeeTypeCode = "SDE",
                         .Amount = "24000",
                         .PaidAmount = "14000",
                         .Currency = "CZK",
                         .RefNo = "UZ/88120/2026",
                         .VarSymbol = "9010031",
                         .SpecSymbol = "26001",
                         .ValidFrom = today,
                         .ValidTo = today.addMonths(6),
                         .DueDate = today.addMonths(3) },
                       payments);
});
