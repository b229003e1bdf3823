/*
 * Reads stored sample archives and archives just written in memory, then damages both kinds byte
 * by byte. LongText is the shared content: its repeated edge makes a decoder look far back, and
 * since it can be computed again, any wrong output shows.
 */
#include "platform/files/zip_archive.h"

#include <doctest/doctest.h>

#include "platform/files/file_bytes.h"
#include "test_files.h"

static const QString kFolder = TestFile("platform/files/");

// 120 bytes, 40,000 times "a" and the same 120 again: further apart than the ordinary method reaches.
static QByteArray LongText() {
  QByteArray edge;
  for (int i = 0; i < 120; ++i) edge += static_cast<char>((i * i * 7 + i * 31) % 251);
  // The two edges start 40,120 bytes apart. Deflate reaches back 32,768 bytes, the 64-bit kind
  // 65,536.
  return edge + QByteArray(40000, 'a') + edge;
}

TEST_CASE("Archives are read by name, also with the 64-bit deflate") {
  CHECK(ZipReader::Open(kFolder + "deflate64.zip").Read("LONG.TXT") == LongText());
  CHECK(ZipReader::Open(kFolder + "zip64.zip").Read("a.txt") == "abc");

  ZipWriter writer;
  writer.Add("číselník/školy.dbf", "abc");
  writer.Add("prázdný", "");
  writer.Add("dlouhý.txt", LongText());
  const ZipReader reader(writer.Finish());
  CHECK(reader.Names() == QStringList{ "číselník/školy.dbf", "prázdný", "dlouhý.txt" });
  CHECK(reader.Read("číselník/školy.dbf") == "abc");
  CHECK(reader.Read("prázdný").isEmpty());
  CHECK(reader.Read("dlouhý.txt") == LongText());
  // The limit is in unpacked bytes: the text has 40,240.
  CHECK_THROWS_WITH_AS(reader.Read("dlouhý.txt", 1000), "Soubor dlouhý.txt v archivu je příliš velký.", Error);
  CHECK_THROWS_WITH_AS(reader.Read("jiný"), "V archivu není soubor jiný.", Error);
}

// Whatever one wrong byte or a cut does, the answer is the right text or an Error.
TEST_CASE("Damaged archives end with an error") {
  ZipWriter writer;
  writer.Add("long.txt", LongText());
  for (const QByteArray& whole : { writer.Finish(), LoadFile(kFolder + "deflate64.zip") }) {
    int refused = 0, wrong = 0;
    const auto Try = [&](const QByteArray& bytes) {
      try {
        const ZipReader reader(bytes);
        // The damage may hit the name itself, so the entries are read under whatever names the
        // archive now lists.
        for (const QString& name : reader.Names()) wrong += reader.Read(name) != LongText();
      } catch (const Error&) {
        ++refused;
      }
    };
    for (qsizetype i = 0; i < whole.size(); ++i) {
      Try(whole.left(i));
      // One of the three may equal the byte already there; the archive is then whole and must read
      // correctly.
      for (const char other : { '\0', '\x7F', '\xFF' }) {
        QByteArray bytes = whole;
        bytes[i] = other;
        Try(bytes);
      }
    }
    CHECK(wrong == 0);
    // Cuts alone give at most whole.size() refusals, so more of them prove that changed bytes are
    // noticed too.
    CHECK(refused > whole.size());
  }
}
