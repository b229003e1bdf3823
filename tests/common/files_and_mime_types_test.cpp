/*
 * Checks the endings given to attachment types and the names given to files, with real files in
 * WorkDir and the temporary folder.
 */
#include "common/files_and_mime_types.h"

#include <doctest/doctest.h>
#include <QDir>

#include "platform/files/file_bytes.h"
#include "shell/session_state.h"
#include "test_house.h"

TEST_CASE("attachments get their ending, files a name that every tool can open") {
  TestHouse house;
  const std::pair<const char*, const char*> types[] = {
    { "application/pdf", "pdf" }, { "application/octet-stream", "pdf" },       { "application/vnd.ms-excel", "xlsx" },
    { "image/jpeg", "jpeg" },     { "zz-application/zz-winassoc-cdr", "cdr" }, { "APPLICATION/PDF", "" }
  };
  for (const auto& [type, ending] : types) CHECK(GetMimeExtension(type) == ending);

  const QString folder = WorkDir + "přílohy/", file = folder + "Žádost č. 5+.pdf";
  QDir().mkpath(folder);
  SaveFile(file, "nová");
  // This older file stands where the copy will go, so reading "nová" below proves that it was
  // replaced.
  SaveFile(WorkDir + "Zadost c. 5.pdf", "stará");
  const QString copy = MakeSafeWorkCopy(file);
  CHECK(copy == WorkDir + "Zadost c. 5.pdf");
  CHECK(LoadFile(copy) == "nová");
  CHECK(MakeSafeWorkCopy(copy) == copy);
  CHECK(LoadFile(copy) == "nová");
  // A file that does not exist is answered by its own path, without an error.
  CHECK(MakeSafeWorkCopy(folder + "není.pdf") == folder + "není.pdf");

  CHECK(ExtractFileBaseName("C:\\a\\b.pdf") == "b");
  // The dot belongs to the folder, so the file has no ending.
  CHECK(ExtractFileExtNoDot("/tmp.d/soubor") == "");
  const QString first = GetUniqueTempFileName("vantero_test.txt");
  SaveFile(first, "");
  const QString second = GetUniqueTempFileName("vantero_test.txt");
  SaveFile(second, "");
  CHECK(second.endsWith("/2_vantero_test.txt"));
  // Two names are taken by now, hence 3_; the folders before the name are ignored.
  CHECK(GetUniqueTempFileName("../x/vantero_test.txt").endsWith("/3_vantero_test.txt"));
  CHECK(GetUniqueTempFileName("vantero_test.txt", true) == first);
  QFile::remove(second);
}
