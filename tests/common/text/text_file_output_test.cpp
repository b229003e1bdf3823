/*
 * Makes two kinds of writing fail and checks that three failed lines give one message, not three.
 */
#include "common/text/text_file_output.h"

#include <doctest/doctest.h>

#include "common/files_and_mime_types.h"
#include "shown_messages.h"

TEST_CASE("a disk that takes no more ends a run of text files with one message") {
  ShownMessages said;
  // The flag is global and may still be set by an earlier failure.
  TextFileWriteFailed = false;
  TextWriter full("/dev/full");
  for (int i = 0; i < 3; ++i) WriteTextLine(full, "text", false);
  CHECK(TextFileWriteFailed);
  SaveListToTextFile({ "a" }, { .FileName = "/není/a.txt", .Kind = 1 });
  CHECK(TextFileWriteFailed);
  CHECK(said.Take() == "Nelze zapisovat do vytvářeného souboru\nNelze otevřít soubor pro uložení chyb");
}
