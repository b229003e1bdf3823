/*
 * Builds pieces of SQL conditions as text: which rows of a table count, and when a column is
 * filled. The rules for rows look into the statement's text with Names and give way when it
 * mentions a marking column. FilledSql asks CodeOfNothing, which has its own codes first and then
 * falls back on ValueWhenEmpty, so a change to the latter can also alter the conditions for filled
 * columns.
 */
#include "domain/filters/valid_rows.h"

#include <QRegularExpression>

namespace {
struct Validity {
  // Valid is the view, Key the column that it shares with the table, and Mark the column that
  // lifts the condition when named; null means that nothing lifts it.
  const char *Valid, *Key, *Mark;
};
}  // namespace

static bool Names(const QString& text, const char* column) {
  // Only a whole word without a quote right beside it counts, in capitals or not: "d.storno" names
  // STORNO, but "UPSTORNO" and "'STORNO'" do not.
  return text.contains(QRegularExpression(QString("(?<!['\"])\\b%1\\b(?!['\"])").arg(column),
                                          QRegularExpression::CaseInsensitiveOption));
}

QString OnlyValidRows(const QString& table, const QString& text) {
  static const std::map<QString, Validity> tables = { { "POPLATKY", { "PLATNE_POPLATKY", "ID", nullptr } },
                                                      { "DORUCOVANI", { "PLATNE_PISEMNOSTI", "ID", "STORNO" } },
                                                      { "UPPRILOHA", { "PLATNE_PRILOHY", "UPPID", "UPSTORNO" } },
                                                      { "HIST", { "PLATNA_HISTORIE", "HID", "HTRIDA" } } };
  if (table == "PISEMNOSTI")  // deliveries and calls together
    return Names(text, "STORNO") || Names(text, "SVSTAV") ? ""
                                                          : R"(Nvl(STORNO, "N") <> "A" and Nvl(SVSTAV, "-") <> "S")";
  const auto found = tables.find(table);
  if (found == tables.end() || (found->second.Mark && Names(text, found->second.Mark))) return {};
  const auto& [valid, key, mark] = found->second;
  // DORUCOVANI gives: exists (select 1 from PLATNE_PISEMNOSTI valid where valid.ID =
  // DORUCOVANI.ID).
  return QString("exists (select 1 from %1 valid where valid.%2 = %3.%2)").arg(valid, key, table);
}

QString OnlyCountedRows(const QString& table, const QString& text) {
  if (table != "DIPL") return OnlyValidRows(table, text);
  // Any one of the three columns in the text lifts the whole condition. Otherwise a row drops out
  // when DUZAVRENO is V, W or X and DEXPORT is N; an empty DUZAVRENO or DEXPORT keeps it.
  const bool asked = Names(text, "DUZAVRENO") || Names(text, "DEXPORT") || Names(text, "DNEDOKONCENIDUVOD");
  return asked ? "" : R"(not (Nvl(DUZAVRENO, "-") in ("V", "W", "X") and Nvl(DEXPORT, "-") = "N"))";
}

// The result is an SQL expression, so text values carry their quotes. For ROK, a study fee whose
// period begins in September 2026 goes back eight months to January and gives 2026; an applicant's
// fee of the same month goes forward four and gives 2027.
QString ValueWhenEmpty(const QString& column) {
  static const QStringList flags = QString(R"(
    SNEPOPLATKY SDIPLNE SSTIP SSMIPOSLSZ SPRUKZDARMA SPLUSCSSZ SZAPLATIL SNAVAZ SSPLKONTROLA
    SSZKONTROLA SPOCHVALASP SPOCHVALASZZ SUZAVRENYSPIS SJESTAZ STEVORJAZYKENG UNELZEPR UCHMAIL UPODKLADY UVZDELANI
    UTISKPRIHL UTEVORJAZYKENG UVPRPREPOCITAT ODPIS PRAVNIMOC REKTORATNI UPSCHVALENO UPOVERENO BANKA PUTISK UPVYRAZEN
    UPZKONTROLOVANO UPZKONTROLOVANO2 UPVYSLEDEK UPZVEREJNIT UPVRACENONAFAK UPMAVADY UPZPETVZETI UPIROPOZD UPIRNEOPR
    UPZRUSENOVPR UPIRCHYBI UPIRNENI UPRIJAT UZASTAVENEPRIJRIZ UPREZKUM UPREZKUMPREDAN UDOPLNOVACI UPRBEZPR UZVLASTNI
    UBONIFIKACE UNT1 UNT3 UTERMINVEREJNY UZAMEKUCHAK NASPLATKY PREDANOPRAVNIKUM SPOPRVE)")
                                       .simplified()
                                       .split(' ');
  if (column == "VYPLATIT") return R"("A")";
  if (column == "UBEH" || column == "SBEH") return R"("1")";
  if (column == "UVYJAZYK" || column == "SVYJAZYK") return R"("CZE")";
  if (column == "ZZAPVYSL") return R"("-")";
  // Of a fee: a study fee belongs to the academic year in which its period begins, an applicant's one to the year that
  // he applies for, another one to that of its origin. In summer the coming year is charged, whose period begins later.
  if (column == "ROK")
    return R"(to_char(case when TYP like "U%" or TYP = "XNOSTRI" then add_months(VZNIK, 4))"
           R"( when TYP like "S%" then add_months(Nvl(PLATNOSTOD, VZNIK), -8) else)"
           R"( add_months(greatest(VZNIK, Nvl(PLATNOSTOD, VZNIK)), -8) end, "YYYY"))";
  return flags.contains(column) ? R"("N")" : column == "UHRAZENO" ? "0" : "";
}

// Codes that say that there is nothing yet.
static QString CodeOfNothing(const QString& column) {
  static const std::pair<const char*, QStringList> codes[] = {
    { "-", { "ZVYSL" } },
    { "0", { "ZPOKUS", "ZVT" } },
    { "90", { "UVPR" } },
    { "X", { "UVPRPREZKUM", "UVPRDOPLNOVACI", "VYSLEDEKF", "VYSLEDEKR" } },
    { "N",
      { "ZSPLSEM", "ZSPLCELK", "UPLATBA", "UVYSLVEREJNY", "SKREDITNI", "STRVCR", "STORNO", "DORUCENO_ROZHOD",
        "UPMTYPOSOBYAN", "STERMOK", "SNTERMOK" } },
  };
  for (const auto& [code, columns] : codes) {
    if (columns.contains(column)) return QString("\"%1\"").arg(code);
  }
  const QString empty = ValueWhenEmpty(column);
  // Just "N", "-" and 0 pass for nothing. Defaults such as "CZE" or "1" are real values, so their
  // columns get a plain test for null.
  return QStringList{ R"("N")", R"("-")", "0" }.contains(empty) ? empty : QString();
}

QString FilledSql(const QString& column, bool filled) {
  const QString nothing = CodeOfNothing(column);
  if (nothing.isEmpty()) return column + (filled ? " is not null" : " is null");
  // BANKA filled gives Nvl(BANKA, "N") <> "N", and UVPR not filled gives Nvl(UVPR, "90") = "90",
  // so an empty column and the code for nothing are treated alike.
  return "Nvl(" + column + ", " + nothing + (filled ? ") <> " : ") = ") + nothing;
}
