/*
 * Works out the SQL statements that bring the seeded rows of an existing database up to date, and
 * leaves running them to the caller. MendedTexts reads the database through one function, stored,
 * and the present seed through another, wanted. It first offers the codes the database has not
 * been offered yet, then replaces each text whose digest shows that it is still a former one. A
 * text that an office has changed matches no digest and stays as it is.
 */
#include "database/mended_texts.h"

#include <QCryptographicHash>

namespace {
// With a Row other than 0 the condition is the Key column equal to that number. With 0, Key is the
// condition itself and goes into the SQL unchanged. One column of one row may stand here several
// times, once for each wording it has had.
struct FormerText {
  const char *Table, *Key;  // a numeric one; or the whole condition, with Row 0
  int Row;
  const char* Column;
  const char* Digest;  // of the text as it was: printf %s 'TEXT' | sha256sum | cut -c1-8
};
}  // namespace

// Whoever mends a text of the seed adds the former one. Payment B keeps its name, 'bankovním převodem': offices have
// recorded transfers under it, and nothing else would tell that they were paid.
static constexpr FormerText kFormer[] = {
  { "FF", "BCISLO", 101, "SQL", "37c0fbf1" },
  { "FF", "BCISLO", 103, "SQL", "faa0f57a" },
  { "FF", "BCISLO", 104, "SQL", "9ec81e54" },
  { "FF", "BCISLO", 107, "SQL", "f12182b0" },
  { "FF", "BCISLO", 108, "SQL", "7dd662b4" },
  { "FF", "BCISLO", 111, "SQL", "65efc86b" },
  { "FF", "BCISLO", 112, "SQL", "4c68931a" },
  { "FF", "BCISLO", 113, "SQL", "e99bd0fd" },
  { "FF", "BCISLO", 114, "SQL", "2e3ddbd3" },
  { "FF", "BCISLO", 116, "SQL", "2d113196" },
  { "FF", "BCISLO", 117, "SQL", "15f6dfc8" },
  { "FF", "BCISLO", 118, "SQL", "243c73ef" },
  { "FF", "BCISLO", 120, "SQL", "dbe82b3b" },
  { "FF", "BCISLO", 201, "SQL", "8f507475" },
  { "FF", "BCISLO", 202, "SQL", "2ce8e108" },
  { "FF", "BCISLO", 203, "SQL", "d02a955f" },
  { "FF", "BCISLO", 206, "SQL", "63b46f32" },
  { "FF", "BCISLO", 208, "SQL", "375dfc75" },
  { "FF", "BCISLO", 103, "SQL", "619623a4" },
  { "FF", "BCISLO", 107, "SQL", "2face0b7" },
  { "FF", "BCISLO", 112, "SQL", "1260ac4a" },
  { "FF", "BCISLO", 103, "SQL", "a3f8a7fb" },
  { "FF", "BCISLO", 107, "SQL", "8d01f91d" },
  { "FF", "BCISLO", 112, "SQL", "bca795ed" },
  { "FF", "BCISLO", 1031, "SQL", "38d84c9f" },
  { "FF", "BCISLO", 2902, "SQL", "7e53003e" },
  { "FF", "BCISLO", 2903, "SQL", "87fd30dd" },
  { "FF", "BCISLO", 2904, "SQL", "7aacca98" },
  { "FF", "BCISLO", 2902, "SQL", "74ee4a53" },
  { "FF", "BCISLO", 2903, "SQL", "76e04eed" },
  { "FF", "BCISLO", 2904, "SQL", "a6188ffd" },
  { "FF", "BCISLO", 5201, "SQL", "67ebe3f2" },
  { "FF", "BCISLO", 5202, "SQL", "1b242687" },
  { "FF", "BCISLO", 5203, "SQL", "4959ab6b" },
  { "FF", "BCISLO", 1086, "NAZEV", "9bff0e69" },
  { "FF", "BCISLO", 7086, "NAZEV", "9bff0e69" },
  { "FF", "BCISLO", 1086, "NADPIS", "9bff0e69" },
  { "FF", "BCISLO", 7086, "NADPIS", "9bff0e69" },
  { "FF", "BCISLO", 6803, "SQL", "c3faa190" },
  { "FF", "BCISLO", 160214, "NAZEV", "31c9d0ef" },
  { "FF", "BCISLO", 160215, "NAZEV", "7013c446" },
  { "FF", "BCISLO", 160214, "NADPIS", "31c9d0ef" },
  { "FF", "BCISLO", 160215, "NADPIS", "7013c446" },
  { "FF", "BCISLO", 160300, "NAZEV", "c9467ec0" },
  { "FF", "BCISLO", 160301, "NAZEV", "7d702b77" },
  { "FF", "BCISLO", 160302, "NAZEV", "327b820a" },
  { "FF", "BCISLO", 160303, "NAZEV", "21f70e7c" },
  { "FF", "BCISLO", 160300, "NADPIS", "c9467ec0" },
  { "FF", "BCISLO", 160301, "NADPIS", "7d702b77" },
  { "FF", "BCISLO", 160302, "NADPIS", "327b820a" },
  { "FF", "BCISLO", 160303, "NADPIS", "21f70e7c" },
  { "SESTAVA", "RID", 2, "POPIS", "609acfda" },
  { "SESTAVA", "RID", 10, "POPIS", "c4337ad3" },
  { "SESTAVA", "RID", 11, "POPIS", "e13962ab" },
  { "SESTAVA", "RID", 12, "POPIS", "f9be722b" },
  { "SESTAVA", "RID", 18, "POPIS", "8fc93f39" },
  { "SESTAVA", "RID", 18, "POPIS", "0274bab0" },
  { "SESTAVA", "RID", 18, "POPIS", "6a6100be" },
  { "SESTAVA", "RID", 26, "POPIS", "fbc28021" },
  { "SESTAVA", "RID", 28, "POPIS", "38b449f8" },
  { "SESTAVA", "RID", 34, "POPIS", "4b18acfd" },
  { "SESTAVA", "RID", 35, "POPIS", "86e590a5" },
  { "SESTAVA", "RID", 37, "POPIS", "7b9ef270" },
  { "SESTAVA", "RID", 38, "POPIS", "3fb0aeac" },
  { "SESTAVA", "RID", 50, "POPIS", "fac5a5f7" },
  { "SESTAVA", "RID", 51, "POPIS", "bfca6258" },
  { "SESTAVA", "RID", 53, "POPIS", "2a766131" },
  { "SESTAVA", "RID", 54, "POPIS", "31e8be6f" },
  { "SESTAVA", "RID", 61, "POPIS", "8fab4b2c" },
  { "SESTAVA", "RID", 63, "POPIS", "e8afab6b" },
  { "SESTAVA", "RID", 66, "POPIS", "695b5961" },
  { "SESTAVA", "RID", 69, "POPIS", "363ac257" },
  { "SESTAVA", "RID", 71, "POPIS", "65a5853b" },
  { "SESTAVA", "RID", 71, "NAZEV", "4a722339" },
  { "VARIANTY", "ID", 1, "SQL", "3b5be8ff" },
  { "VARIANTY", "ID", 3, "SQL", "d571dfb3" },
  { "VARIANTY", "ID", 4, "SQL", "3007db76" },
  { "RYCHLYVYBER", R"("FOIDENT" = 0 and "TABULKA" = 'STUD' and "CISLO" = '1')", 0, "USTYP", "86be9a55" },
  { "RYCHLYVYBER", R"("FOIDENT" = 0 and "TABULKA" = 'NUCHA' and "CISLO" = '1')", 0, "USTYP", "86be9a55" },
  { "RYCHLYVYBER", R"("FOIDENT" = 0 and "TABULKA" = 'NUCHA' and "CISLO" = '9')", 0, "USTYP", "86be9a55" },
  { "RYCHLYVYBER", R"("FOIDENT" = 0 and "TABULKA" = 'ODVONUCHA' and "CISLO" = '1')", 0, "USTYP", "86be9a55" },
  { "ZVYSL", R"("KOD" = 'K')", 0, "NAZEV", "f3cc9400" },
  { "ZVYSL", R"("KOD" = 'K')", 0, "ANAZEV", "cb3730d3" },
  { "FF", "BCISLO", 115, "SQL", "056eb8fb" },
  { "TZADOSTI", R"("KOD" = 'Z')", 0, "NAZEV", "b89ba57a" },
  { "TZADOSTI", R"("KOD" = 'Z')", 0, "ANAZEV", "b10bdaa7" },
  { "TYPYPRILOH", R"("KOD" = 'DFZA')", 0, "NAZEV", "130b7a53" },
  { "TYPYPRILOH", R"("KOD" = 'DFZA')", 0, "ANAZEV", "d0d390a4" },
  { "NSTAV", R"("KOD" = 'N')", 0, "NAZEV", "49cadbd9" },
  { "NSTAV", R"("KOD" = 'N')", 0, "ANAZEV", "534cb620" },
  { "ZAPIS", R"("KOD" = 'F')", 0, "NAZEV", "5fdcfe49" },
  { "ZAPIS", R"("KOD" = 'F')", 0, "ANAZEV", "93f0d56f" },
  { "VDR", R"("KOD" = 'X')", 0, "NAZEV", "ce23beac" },
  { "VDR", R"("KOD" = 'X')", 0, "ANAZEV", "9d42d0ce" },
  { "FF", "BCISLO", 3106, "NUMNAME", "3176f316" },
  { "DOD", R"("KOD" = '5')", 0, "NAZEV", "cb03dd90" },
  { "DOD", R"("KOD" = '5')", 0, "ANAZEV", "a4ef304b" },
  { "DOD", R"("KOD" = '6')", 0, "NAZEV", "a4c12bb6" },
  { "DOD", R"("KOD" = '6')", 0, "ANAZEV", "a9491f4c" },
  { "DOD", R"("KOD" = '8')", 0, "NAZEV", "3609d4ac" },
  { "DOD", R"("KOD" = '8')", 0, "ANAZEV", "40d6876d" },
  { "ZASTAZ", R"("KOD" = 'U')", 0, "NAZEV", "c51a0d55" },
  { "ZASTAZ", R"("KOD" = 'U')", 0, "ANAZEV", "b6fbf4f7" },
  { "FF", "BCISLO", 1107, "HUSED", "e3b98a4d" },
  { "FF", "BCISLO", 2118, "SQL", "67babd2f" },
  { "UODVDUVODY", R"("KOD" = '1')", 0, "TEXT", "98ef876c" },
  { "UODVDUVODY", R"("KOD" = '2')", 0, "TEXT", "f94b8c9e" },
  { "UODVDUVODY", R"("KOD" = '2')", 0, "TEXT", "c9cc859c" },
  { "PRTYP", R"("KOD" = 'IP')", 0, "KMEN", "bf550517" },
  { "FF", "BCISLO", 115, "SQL", "94ebb259" },
  { "FF", "BCISLO", 104, "SQL", "a5ee6964" },
  { "FF", "BCISLO", 115, "SQL", "85571a5a" },
  { "FF", "BCISLO", 1158, "NAZEV", "40e2ea15" },
  { "FF", "BCISLO", 2103, "NAZEV", "7190c52a" },
  { "FF", "BCISLO", 7158, "NAZEV", "40e2ea15" },
  { "FF", "BCISLO", 1158, "NADPIS", "40e2ea15" },
  { "FF", "BCISLO", 2103, "NADPIS", "7190c52a" },
  { "FF", "BCISLO", 7158, "NADPIS", "40e2ea15" },
};

// Each faculty that comes with the system has its own copy of an e-mail, signed with its name.
static constexpr const char* kFaculties[] = { "90000", "90010", "90020", "90190" };

namespace {
// Digests stand in the order of kFaculties, and the array takes its length from there. A mail
// whose text does not name the faculty simply has the same digest four times.
struct FormerMail {
  const char *Application, *Mail, *Column;
  const char* Digests[std::size(kFaculties)];
};
}  // namespace

// A mail listed twice has had two former wordings. Each entry needs a digest for every faculty,
// since a shorter list would compile and leave null pointers at its end.
static constexpr FormerMail kFormerMails[] = {
  { "prijimacky", "zmena_1", "TEXT", { "bcab538e", "4240758c", "6e353e12", "bf7d72e5" } },
  { "prijimacky", "zmena_1", "TEXT", { "9894ec18", "c64aad3d", "2ceb052a", "10758ec7" } },
  { "prijimacky", "zmena_akce_ucha", "TEXT", { "dc1a03c2", "3e627302", "b61a31ef", "78d2807f" } },
  { "uchazec", "zmena_souhlasu_ucha", "TEXT", { "168f0db9", "8366967f", "a169b047", "72edce00" } },
  { "uchazec", "pisemnost_zpracovani", "TEXT", { "98ea34a2", "0cbc1a81", "a8d271c5", "797fdc30" } },
  { "student", "zmena_souhlasu_stud", "TEXT", { "168f0db9", "8366967f", "a169b047", "72edce00" } },
  { "student", "stud_prezkumy", "SUBJECT", { "b2ce545e", "b2ce545e", "b2ce545e", "b2ce545e" } },
  { "student", "stud_prezkumy", "TEXT", { "f01a03a7", "0e1bf558", "8ad88cb2", "0af590b9" } },
  { "student", "pisemnost_zpracovani", "TEXT", { "98ea34a2", "0cbc1a81", "a8d271c5", "797fdc30" } },
  { "term_st2", "zmena_akce", "TEXT", { "dc1a03c2", "3e627302", "b61a31ef", "78d2807f" } },
  { "stev", "zaslani_pisemnosti_spsl", "TEXT", { "fbd31b81", "0c0129c0", "e472f504", "d7cfe26a" } },
};

namespace {
// Code is the value of KOD, except for the table FF, where it is a range of BCISLO with both ends
// included. More names further columns to fill, parted by spaces; the range entries do without it.
struct AddedCode {
  const char *Table, *Code;
  const char* More = "";  // what the row says besides its names
};
}  // namespace

// Codes that a program writes or asks for, and that the system's lists gained after databases had been made with them.
// Each database is offered each of them once, so new ones stand last. ODKUD 7, TZASTAVENEPR Z and ZSTAV 5 stay away:
// older lists give their names to other codes that the programs know, and nobody could tell the two apart.
static constexpr AddedCode kAddedCodes[] = {
  { "NSTAV", "D", "NEPLATNOST" },
  { "PSTAV", "Z" },
  { "ZSTAV", "M" },
  { "ZSTAV", "P" },
  { "ZPUSOBPLATBY", "C", "ZAPLACENO" },
  { "VZDZAHRDOKLAD", "20", "JEPOPLATEK STUPENVZD" },
  { "VZDZAHRDOKLAD", "25", "JEPOPLATEK STUPENVZD" },
  { "VZDZAHRDOKLAD", "50", "JEPOPLATEK STUPENVZD" },
  { "VZDZAHRDOKLAD", "60", "JEPOPLATEK STUPENVZD" },
  { "ZVYSL", "=" },
  { "ZVYSL", "A", "KOEFZNAMKY" },
  { "ZVYSL", "B", "KOEFZNAMKY" },
  { "ZVYSL", "C", "KOEFZNAMKY" },
  { "ZVYSL", "D", "KOEFZNAMKY" },
  { "ZVYSL", "E", "KOEFZNAMKY" },
  { "ZVYSL", "F", "KOEFZNAMKY" },
  { "DRUH", "7" },
  { "FST", "X" },
  { "UREZ5", "PT" },
  { "UREZ5", "PX" },
  { "UREZ5", "PN" },
  { "UREZ5", "HT" },
  { "UREZ5", "HX" },
  { "UREZ5", "HN" },
  { "PRTYP", "N", "KMEN" },
  { "PRTYP", "S", "KMEN" },
  { "PRTYP", "V", "KMEN" },
  { "PRTYP", "VD", "KMEN" },
  { "PRTYP", "VJ", "KMEN" },
  { "KTERMIN", "4Z" },
  { "KTERMIN", "5Z" },
  { "KTERMIN", "6" },
  { "KTERMIN", "6Z" },
  { "FF", "1149-1173" },  // fields and conditions of the catalogue, by their places
  { "FF", "2033-2074" },
  { "FF", "3525-3531" },
  { "FF", "3605-3605" },
  { "FF", "7149-7173" },
  { "POTYPX", "XCZVZ", "POUZITI" },  // without a variable symbol, which may be another fee's there
  { "POTYPXS", "XCZVZ" },
  { "POTYPXU", "XCZVZ" },
  { "FF", "2075-2121" },
  { "FF", "3028-3034" },
  { "FF", "1174-1176" },
  { "FF", "2122-2124" },
  { "FF", "7174-7176" },
  { "FF", "3606-3608" },
  { "FF", "2905-2907" },
  { "FF", "328-330" },
  { "VZDPR", "C" },
  { "VZDPR", "H" },
  { "VZDPR", "N" },
  { "RODST", "3" },
  { "RODST", "4" },
  { "ZSTAV", "8" },
  { "JAZYK", "SLO" },
  { "JAZYK", "RUS" },
  { "JAZYK", "SPA" },
  { "JAZYK", "FIN" },
  { "JAZYK", "CSE" },
  { "FF", "1177-1198" },
  { "FF", "2125-2151" },
  { "FF", "3035-3045" },
  { "FF", "7177-7198" },
  { "FF", "3424-3426" },
  { "FF", "3714-3715" },
  { "FF", "2908-2908" },
  { "FF", "1199-1199" },
  { "PRTYP", "F", "KMEN" },
  { "PRTYP", "E1", "KMEN" },
  { "PRTYP", "EZ", "KMEN" },
  { "FF", "122-122" },
  { "FF", "160575-160577" },
  { "FF", "160579-160581" },
  { "FF", "160583-160585" },
  { "FF", "160587-160589" },
  { "FF", "160591-160593" },
  { "FF", "160595-160597" },
};

// The number a database's ADDED_CODES is compared with: at 40, the entries from index 40 on are
// still to be offered. Removing or reordering entries would shift those indexes for databases that
// already exist.
int CountOfAddedCodes() { return std::size(kAddedCodes); }

// A text that changes whenever a code is added or a former text is recorded, so comparing it tells
// whether the lists have grown. Codes enter by their count alone and mails by the digest of the
// first faculty.
QByteArray MarkOfMendedTexts() {
  QByteArray digests = QByteArray::number(CountOfAddedCodes());
  for (const FormerText& text : kFormer) digests += text.Digest;
  for (const FormerMail& mail : kFormerMails) digests += mail.Digests[0];
  return digests;
}

// Puts a text between single quotes and doubles those inside, as SQL wants it: it's becomes
// 'it''s'. The parameter is a copy, so the caller's text stays unchanged.
static QString Literal(QString text) { return '\'' + text.replace("'", "''") + '\''; }

// Leaves a list alone that the office keeps empty.
static QString AddCode(const AddedCode& added, const AskText& wanted) {
  // The condition serves twice: it finds the row in the seed, from which the values come, and it
  // checks that the database has no such row yet.
  const QString table = added.Table, condition = QString("\"KOD\" = '%1'").arg(added.Code);
  QStringList columns{ "KOD", "NAZEV", "ANAZEV" }, values;
  // Skipping empty parts matters for the codes without More, which would otherwise gain a column
  // with an empty name.
  columns << QString(added.More).split(' ', Qt::SkipEmptyParts);
  for (const QString& column : columns) values << Literal(wanted(column, table, condition));
  // A SELECT without a table gives one row, and its WHERE can hold that row back, which VALUES
  // could not do. The two halves are filled in separately and each in a single pass, so a text
  // that contains a percent sign and a digit is not mistaken for a placeholder.
  return QString(R"(INSERT INTO "%1" ("%2") SELECT %3)").arg(table, columns.join(R"(", ")"), values.join(", ")) +
         QString(R"( WHERE EXISTS (SELECT 1 FROM "%1") AND NOT EXISTS (SELECT 1 FROM "%1" WHERE %2))")
             .arg(table, condition);
}

// An office may have entered the column itself.
static QString AddField(int place, const AskText& wanted) {
  // Unlike AddCode, this asks for no existing rows, so an empty FF is filled too.
  const QString condition = QString("\"BCISLO\" = %1").arg(place);
  const auto text = [&](const QString& column) { return wanted(column, "FF", condition); };
  // BCISLO is written as a bare number and always present; the other columns follow only if the
  // seed has something in them.
  QStringList columns{ "BCISLO" }, values{ QString::number(place) };
  for (const QString column :
       { "TYP",   "VSELE",  "CISLO",     "NAZEV", "NADPIS", "SQL",   "DTYP", "T",      "NUMNAME", "FUSED",
         "IUSED", "SHOWAL", "DBFNADPIS", "SHOWV", "HUSED",  "RUSED", "KODY", "FUNKCE", "GRUPA",   "DELKA" }) {
    const QString value = text(column);
    // An empty value is left out of the statement, so the column gets its default in the database
    // and not an empty text.
    if (value.isEmpty()) continue;
    columns << column;
    // GRUPA and DELKA go in without quotes, as numbers; the other columns become text literals.
    values << (column == "GRUPA" || column == "DELKA" ? value : Literal(value));
  }
  // Recognises the same field under another BCISLO: VSELE and TYP agree, and so does either CISLO
  // or SQL. An SQL of '-' does not count, or else all fields that have it would look alike. AND
  // binds tighter than OR in SQL, so the last two comparisons belong together.
  const QString same =
      QString(R"("VSELE" = %1 AND "TYP" = %2 AND ("CISLO" = %3 OR "SQL" <> '-' AND "SQL" = %4))")
          .arg(Literal(text("VSELE")), Literal(text("TYP")), Literal(text("CISLO")), Literal(text("SQL")));
  // The row is added only if its number is free and no equal field exists. A number taken by
  // something else therefore also keeps the new field out.
  return QString(R"(INSERT INTO "FF" ("%1") SELECT %2)").arg(columns.join(R"(", ")"), values.join(", ")) +
         QString(R"( WHERE NOT EXISTS (SELECT 1 FROM "FF" WHERE %1 OR %2))").arg(condition, same);
}

// Gives one statement for a code of an ordinary list and one for each number of an FF range:
// "1174-1176" makes three, for 1174, 1175 and 1176, and "3605-3605" makes one.
static QStringList Added(const AddedCode& added, const AskText& wanted) {
  if (QString(added.Table) != "FF") return { AddCode(added, wanted) };
  const QStringList places = QString(added.Code).split('-');
  QStringList fields;
  for (int place = places[0].toInt(); place <= places[1].toInt(); ++place) fields << AddField(place, wanted);
  return fields;
}

// Every reading of the database happens while the list is being built, before any of its
// statements can have run. No check here sees the effect of an earlier statement, so the rows just
// offered are not examined for former texts.
QStringList MendedTexts(const AskText& stored, const AskText& wanted) {
  QStringList statements;
  // A mark that is empty or not a number counts as 0, and then all codes are offered. That does no
  // harm to codes already there, as each statement checks for its own row. None of the statements
  // returned moves the mark.
  for (int n = stored("ADDED_CODES", "DATABASE_MARKS", "1 = 1").toInt(); n < CountOfAddedCodes(); ++n)
    statements << Added(kAddedCodes[n], wanted);
  // Replaces one column of one row, provided that it still holds the former text. The new text
  // comes from the seed under the same table, column and condition, so the condition must fit
  // both.
  const auto renew = [&](const QString& table, const QString& condition, const QString& column, const char* digest) {
    const QString text = stored(column, table, condition);
    // The recorded digest is the beginning of the SHA-256 in lower-case hexadecimal, which is how
    // toHex writes it. The text is hashed as UTF-8 without a line end, so a single different space
    // already counts as an office's own change.
    if (!QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha256).toHex().startsWith(digest)) return;
    // The new text is joined on with a plus and not through arg, so percent signs in it stay
    // untouched.
    statements << QString("UPDATE \"%1\" SET \"%2\" = ").arg(table, column) +
                      Literal(wanted(column, table, condition)) + " WHERE " + condition;
  };
  // Row 101 of BCISLO gives the condition "BCISLO" = 101. Where a column has several former
  // wordings, each is compared with the same stored text, so the order of the entries does not
  // matter.
  for (const auto& [table, key, row, column, digest] : kFormer)
    renew(table, row ? QString("\"%1\" = %2").arg(key).arg(row) : QString(key), column, digest);
  const QString ofFaculty = R"("APLIKACE" = '%1' and "MAIL" = '%2' and "FAKULTA" = '%3')";
  for (const FormerMail& mail : kFormerMails) {
    // The index pairs faculty and digest: at n = 1 the copy of 90010 is compared with the second
    // digest. Each faculty's copy is judged alone, so one that was edited stays while the others
    // are renewed.
    for (size_t n = 0; n < std::size(kFaculties); ++n)
      renew("WTEMPLATE_MAIL", ofFaculty.arg(mail.Application, mail.Mail, kFaculties[n]), mail.Column, mail.Digests[n]);
  }
  return statements;
}
