/*
 * Turns the bytes of a bank statement into payments, split into money that came and money that
 * left. The text is decoded by strict rules for the kind of account, then each line that isn't
 * blank, after the heading, is cut into fields, converted and shortened to fit the database. The
 * order of lines matters, because a payment's number comes from its place within its day. Any
 * doubt about the encoding, a line, a date or an amount throws, so the caller gets the whole file
 * or nothing.
 */
#include "domain/fees/bank_file.h"

#include <QRegularExpression>
#include <QStringDecoder>

#include "platform/files/code_page.h"
#include "platform/typed_date.h"

// As long as the columns of a payment are.
constexpr int kSymbolLength = 10, kNameLength = 30, kAccountLength = 35, kTextLength = 250;

QString BankPayment::IdOf(int numberOfDay) const {
  return Credited.toString("yyyyMMdd") + (FromEuroAccount ? "9" : "") +
         QString::number(numberOfDay).rightJustified(3, '0');
}

QString BankPayment::Payer() const { return FromEuroAccount ? AccountName : Account; }

// What makes two payments look alike. Currency, text and, for crowns, the name of the account
// don't count. SaysTheSame and the counting of twins both use this list, so they can't disagree.
static QStringList WhatIsSaid(const BankPayment& payment) {
  return { payment.Credited.toString(Qt::ISODate), QString::number(payment.Amount), payment.VariableSymbol,
           payment.SpecificSymbol, payment.Payer() };
}

bool BankPayment::SaysTheSame(const BankPayment& other) const { return WhatIsSaid(*this) == WhatIsSaid(other); }

static QString Decoded(const QByteArray& bytes, bool euroAccount) {
  // Finds an encoding only by a byte order mark. Without one the bytes are tried as UTF-8.
  // Stateless decoding makes a character cut off at the end of the file an error instead of
  // waiting for more bytes.
  const std::optional<QStringConverter::Encoding> marked = QStringConverter::encodingForData(bytes);
  QStringDecoder decoder(marked.value_or(QStringConverter::Utf8), QStringConverter::Flag::Stateless);
  const QString text = decoder.decode(bytes);
  // Plain text in UTF-16 without a mark would pass as valid UTF-8 with zero characters in between,
  // hence the second test.
  const bool unicode = !decoder.hasError() && !text.contains(QChar(0));
  if (!euroAccount && unicode) return text;
  // Valid UTF-8 has as many characters as bytes only when it is pure ASCII, which reads the same
  // in Windows-1250. A euro file with "č" in two bytes is therefore refused, while the single byte
  // of Windows-1250 usually fails as UTF-8 and gets converted.
  const bool plain = text.size() == bytes.size();
  if (euroAccount && !marked && !bytes.contains('\0') && (!unicode || plain)) return FromCodePage(bytes, 1250);
  throw Error(QString("Soubor není v kódování %1, nebo je neúplný. Nic se nenačetlo.")
                  .arg(euroAccount ? "Windows-1250" : "UTF-8"));
}

// Empty unless the whole line is fields in quotes.
static QStringList FieldsOf(QString line, bool euroAccount) {
  const QString separator = euroAccount ? ";" : ",";
  // A line may end with a separator after its last field; it goes first, so that the test for the
  // closing quote holds.
  if (line.endsWith("\"" + separator)) line.chop(1);
  if (line.size() < 2 || !line.startsWith('"') || !line.endsWith('"') || line.count('"') % 2 != 0) return {};
  // Splitting at quote, separator, quote leaves separators inside a field alone: "1,50","CZK"
  // gives 1,50 and CZK.
  return line.mid(1, line.size() - 2).replace("  ", " ").split("\"" + separator + "\"");
}

// Reads up to field 17 without a check, so PaymentOf must have counted the fields before. The
// amount is filled in there too, and the currency keeps its default of CZK.
static BankPayment CrownPayment(const QStringList& fields) {
  QStringList texts = { fields[10].trimmed(), fields[17].trimmed() };
  texts.removeAll(QString());
  return { .Credited = ReadTypedDate(fields[2]),
           .Account = fields[6],
           .AccountName = fields[3],
           .VariableSymbol = fields[13],
           .SpecificSymbol = fields[12],
           .Text = texts.join(';') };
}

static BankPayment EuroPayment(const QStringList& fields) {
  // Takes the variable symbol from a text such as "/VS20240017/SS/KS", here 20240017. Text of
  // another shape gives an empty symbol, not an error.
  static const QRegularExpression symbol("^[^/]*/VS([^/]*)/[^/]*/");
  const QStringList day = fields[1].trimmed().split('.');
  // The year may have two digits or four: "5.3.24" and "5.3.2024" both give 5 March 2024. An
  // impossible day gives a null date, which PaymentOf refuses.
  return { .Credited = day.size() == 3 ? QDate(2000 + day[2].toInt() % 100, day[1].toInt(), day[0].toInt()) : QDate(),
           .Currency = fields[15].trimmed(),
           .AccountName = fields[11],
           .VariableSymbol = symbol.match(fields[7]).captured(1),
           .Text = fields[4],
           .FromEuroAccount = true };
}

// What is too long for a symbol is none; it goes into the text, where the clerk still finds it.
static void FitToColumns(BankPayment& payment) {
  // Trimming comes first, so spaces don't make a symbol too long. The text is shortened only after
  // the loop, and a symbol moved to its front is therefore not the part that gets cut.
  for (QString* symbol : { &payment.VariableSymbol, &payment.SpecificSymbol }) {
    *symbol = symbol->trimmed();
    if (symbol->size() > kSymbolLength) payment.Text.prepend(std::exchange(*symbol, {}) + ";");
  }
  payment.Account = payment.Account.trimmed().left(kAccountLength);
  payment.AccountName = payment.AccountName.trimmed().left(kNameLength);
  payment.Text = payment.Text.left(kTextLength).trimmed();
}

static BankPayment PaymentOf(const QString& line, int number, bool euroAccount) {
  const auto refuse = [number](const char* why) {
    throw Error(QString("Řádek %1 souboru %2. Nic se nenačetlo.").arg(number).arg(why));
  };
  const QStringList fields = FieldsOf(line, euroAccount);
  // The highest fields read are 15 for euros and 17 for crowns. This test must stay before the
  // conversions, which index the list directly.
  if (fields.size() < (euroAccount ? 16 : 18)) {
    refuse(euroAccount ? "je neúplný, nebo soubor není z EURo účtu" : "je neúplný, nebo soubor není z korunového účtu");
  }
  BankPayment payment = euroAccount ? EuroPayment(fields) : CrownPayment(fields);
  const std::optional<Money> amount = ReadMoney(fields[euroAccount ? 14 : 8]);
  if (payment.Credited.isNull()) refuse("nemá platné datum");
  if (!amount) refuse("nemá platnou částku");
  payment.Amount = *amount;
  FitToColumns(payment);
  return payment;
}

BankFile ReadBankFile(const QByteArray& bytes, bool euroAccount) {
  const QStringList lines = Decoded(bytes, euroAccount).split('\n');
  BankFile file;
  QMap<QDate, int> linesOfDay;
  QHash<QString, int> seen;
  QDate day;
  int numberOfDay = 0;
  for (int at = 1; at < lines.size(); ++at) {
    if (lines[at].trimmed().isEmpty()) continue;
    BankPayment payment = PaymentOf(lines[at].trimmed(), at + 1, euroAccount);
    if (file.DataLines++ == 0) file.FirstDay = payment.Credited;
    // Stores the new day and compares it with the previous one in a single step. Three lines of
    // one day get 0, 1 and 2, and the first line of the next day gets 0 again. Debits take numbers
    // as well.
    numberOfDay = std::exchange(day, payment.Credited) == payment.Credited ? numberOfDay + 1 : 0;
    ++linesOfDay[day];
    payment.Id = payment.IdOf(numberOfDay);
    // The first of equal payments gets 0, the second 1, and so on.
    payment.Twins = seen[WhatIsSaid(payment).join(';')]++;
    (payment.Amount >= 0 ? file.Credits : file.Debits).push_back(payment);
  }
  if (file.DataLines == 0) throw Error("Soubor neobsahuje žádný pohyb na účtu.");
  // Needs a second pass, because the lines of a day are counted completely only at the end. A day
  // of five lines uses 0 to 4, so its credits get 5.
  for (BankPayment& payment : file.Credits) payment.FreeFrom = linesOfDay[payment.Credited];
  return file;
}
