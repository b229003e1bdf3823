/*
 * Gives the demonstration's rows something to open. AddDocuments first inserts delivery rows, then
 * reads back those that have neither DOCYID nor ULOZISTEID, lets PageSaying build a one-page PDF
 * for each and links the stored page by its new id. The studies, people and application
 * attachments must already be in the database, because each step selects from them.
 */
#include "database/demo/documents.h"

#include "database/demo/tools.h"

// The page is written by hand, because the demonstration is also made where there is no screen and no font. The
// reader's own font has no Czech letters, so the accents are left out.
static QByteArray PageSaying(const QStringList& lines) {
  QByteArray content = "BT /F 14 Tf 28 TL 70 720 Td";
  for (const QString& line : lines) {
    // Decomposing comes first: "č" becomes "c" and a separate mark, and only the mark is then
    // dropped. A letter that does not decompose, such as "ł", disappears whole.
    QString plain = line.normalized(QString::NormalizationForm_D);
    plain.removeIf([](QChar letter) { return letter.unicode() > 126; });
    // As hexadecimal, a line may hold brackets or backslashes without escaping. The ' operator
    // moves down by 28 before it writes, so the first line stands at 692, not 720.
    content += " <" + plain.toLatin1().toHex() + "> '";
  }
  content += " ET";
  const QByteArrayList objects{ "<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                                "<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R"
                                "/Resources<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>>>",
                                "<</Length " + QByteArray::number(content.size()) + ">>\nstream\n" + content +
                                    "\nendstream" };
  QByteArray file = "%PDF-1.4\n", places = "xref\n0 5\n0000000000 65535 f \n";
  for (int number = 1; const QByteArray& object : objects) {
    // The offset is taken before the object is appended: 9 for the first, just after the header. A
    // reader counts on entries of exactly 20 bytes, hence the padding and the space before the
    // line end.
    places += QByteArray::number(file.size()).rightJustified(10, '0') + " 00000 n \n";
    file += QByteArray::number(number++) + " 0 obj\n" + object + "\nendobj\n";
  }
  return file + places + "trailer\n<</Size 5/Root 1 0 R>>\nstartxref\n" + QByteArray::number(file.size()) + "\n%%EOF\n";
}

void AddDocuments(TableWriter& writer) {
  // The thirty lowest SIDENT all get ROZS. The remainder by three decides the rest: 100 leaves 1
  // and gets SDELSZ too, 101 leaves 2 and gets SMLOUVA, 102 gets nothing more.
  writer.Run(R"(
    UPDATE TPISEMNOSTI SET PECETENI = 'A' WHERE KOD = 'SDELSZ';
    UPDATE TPISEMNOSTI SET DEFVYPRAVENI = 'O' WHERE KOD = 'SMLOUVA';
    INSERT INTO DORUCOVANI (OIDENT, SIDENT, TYPSOUBORU, KDO, KDY, CJ, REKTORATNI, STORNO, SPSLSEND)
    SELECT s.SOIDENT, s.SIDENT, t.KOD, 2, DEN || ' 08:00:00', 'VQUZ/' || s.SIDENT || t.NUMBER || '/' || ROK || '-1', 'N', 'N', 'A'
      FROM (SELECT SIDENT, SOIDENT FROM STUDIUM WHERE SFAK = '90010' AND SSTAV = 'S' ORDER BY SIDENT LIMIT 30) s,
           (SELECT 'ROZS' KOD, '01' NUMBER UNION ALL SELECT 'SDELSZ', '02' UNION ALL SELECT 'SMLOUVA', '03') t, TODAY
     WHERE t.KOD = 'ROZS' OR s.SIDENT % 3 = CASE t.KOD WHEN 'SDELSZ' THEN 1 ELSE 2 END
     ORDER BY s.SIDENT, t.KOD)");
  for (const QStringList& row : writer.Rows(R"(
         SELECT d.ID, d.TYPSOUBORU, d.KDY, t.NAZEV, o.OJMENO || ' ' || o.OPRIJMENI, d.CJ
           FROM DORUCOVANI d JOIN TPISEMNOSTI t ON t.KOD = d.TYPSOUBORU JOIN OSOBA o ON o.OIDENT = d.OIDENT
          WHERE d.DOCYID IS NULL AND d.ULOZISTEID IS NULL
          ORDER BY d.ID DESC LIMIT 2000)")) {
    const QByteArray page = PageSaying({ row[3], row[4], "Č. j. " + row[5], "Ukázkový dokument" });
    // DOCY keeps the page as base64 text, while UPPRILOHA below gets the bare bytes through a
    // hexadecimal literal.
    const qint64 stored = writer.AddRow(
        "DOCY", { { "DOCTYP", row[1] }, { "KDY", row[2] }, { "DOCUMENT", QString::fromLatin1(page.toBase64()) } });
    writer.Run("UPDATE DORUCOVANI SET DOCYID = " + QByteArray::number(stored) + " WHERE ID = " + row[0].toUtf8());
  }
  // Every third application form is kept as it was printed.
  const QByteArray form = PageSaying({ "Přihláška ke studiu", "Ukázkový dokument" });
  writer.Run("UPDATE UPPRILOHA SET UPPTYPS = 'pdf', UPPSOUBOR = X'" + form.toHex() +
             "' WHERE UPPAPLIKACE = 'PRIHL' AND UPPID % 3 = 0");
}
