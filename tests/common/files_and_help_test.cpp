/*
 * Checks file names and work copies, the choice of a word processor, text output to a full disk,
 * and the colours and links of windows. The cases use real files, the PATH of the process and
 * global switches; PATH, the desktop hook and the mode flags are put back by scope guards, even
 * when a check throws. ShownMessages gathers what the user would be told, and Take empties it, so
 * a check sees the messages since the last one.
 */
#include <doctest/doctest.h>

#include <QDir>
#include <QUrl>

#include "common/files_and_mime_types.h"
#include "common/test_mode_and_help.h"
#include "common/text/text_file_output.h"
#include "domain/letters/word_processor.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "platform/desktop/open_file.h"
#include "platform/files/file_bytes.h"
#include "shell/base_window.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("attachments get their ending, files a name that every tool can open") {
  TestHouse house;
  const std::pair<const char*, const char*> types[] = {
    { "application/pdf", "pdf" }, { "application/octet-stream", "pdf" },       { "application/vnd.ms-excel", "xlsx" },
    { "image/jpeg", "jpeg" },     { "zz-application/zz-winassoc-cdr", "cdr" }, { "APPLICATION/PDF", "" }
  };
  // The type is compared with regard to case: APPLICATION/PDF gets no ending.
  for (const auto& [type, ending] : types) CHECK(GetMimeExtension(type) == ending);

  const QString folder = WorkDir + "přílohy/", file = folder + "Žádost č. 5+.pdf";
  QDir().mkpath(folder);
  SaveFile(file, "nová");
  // An older copy already has the name that the new one will get; the check of the content below
  // shows that it is overwritten.
  SaveFile(WorkDir + "Zadost c. 5.pdf", "stará");
  const QString copy = MakeSafeWorkCopy(file);
  // The copy loses the accents and the plus sign, and lies in WorkDir itself instead of the
  // subfolder.
  CHECK(copy == WorkDir + "Zadost c. 5.pdf");
  CHECK(LoadFile(copy) == "nová");
  // A file that already has such a name and place is answered as it is; copying it onto itself
  // could cost its content.
  CHECK(MakeSafeWorkCopy(copy) == copy);
  CHECK(LoadFile(copy) == "nová");
  CHECK(MakeSafeWorkCopy(folder + "není.pdf") == folder + "není.pdf");

  CHECK(ExtractFileBaseName("C:\\a\\b.pdf") == "b");
  CHECK(ExtractFileExtNoDot("/tmp.d/soubor") == "");
  const QString first = GetUniqueTempFileName("vantero_test.txt");
  // The file must exist before the next call, because a name counts as taken by the file on the
  // disk; the second call then puts 2_ before it.
  SaveFile(first, "");
  const QString second = GetUniqueTempFileName("vantero_test.txt");
  SaveFile(second, "");
  CHECK(second.endsWith("/2_vantero_test.txt"));
  // The folders in the wanted name are dropped, so ../x/ cannot lead out of the temporary folder.
  CHECK(GetUniqueTempFileName("../x/vantero_test.txt").endsWith("/3_vantero_test.txt"));
  CHECK(GetUniqueTempFileName("vantero_test.txt", true) == first);
  QFile::remove(second);
}

TEST_CASE("the word processor is the one that is wanted and installed") {
  const QByteArray path = qgetenv("PATH");
  const auto restore = qScopeGuard([&] { qputenv("PATH", path); });
  const QString folder = WorkDir + "programy/";
  QDir().mkpath(folder);
  // PATH holds nothing but the empty folder, so programs installed on this computer cannot
  // influence the result.
  qputenv("PATH", folder.toUtf8());
  ShownMessages said;
  CHECK(CreateWordProcessor() == 0);
  CHECK(said.Take() == "Export do DOC není možný. V počítači nebyl nalezen MS Word ani OpenOffice Writer.");
  SaveFile(folder + "soffice", "#!/bin/sh");
  // An executable file named soffice is enough to count as an installed Writer.
  QFile::setPermissions(folder + "soffice", QFile::ReadOwner | QFile::ExeOwner);
  CHECK(CreateWordProcessor() == OfficeWriter);
  CHECK(said.Take() == "");
  // Who asks for MS Word does not get Writer in its place, though it is there.
  CHECK(CreateWordProcessor(MsWord) == 0);
  CHECK(said.Take() == "V počítači se nenachází MS Word, export není možný.");
}

TEST_CASE("a disk that takes no more ends a run of text files with one message") {
  ShownMessages said;
  TextFileWriteFailed = false;
  // This Linux device can be opened, but each write to it fails as on a full disk.
  TextWriter full("/dev/full");
  for (int i = 0; i < 3; ++i) WriteTextLine(full, "text", false);
  CHECK(TextFileWriteFailed);
  SaveListToTextFile({ "a" }, { .FileName = "/není/a.txt", .Kind = 1 });
  CHECK(TextFileWriteFailed);
  // Three failed lines gave one message; the list whose file cannot be opened adds its own.
  CHECK(said.Take() == "Nelze zapisovat do vytvářeného souboru\nNelze otevřít soubor pro uložení chyb");
}

namespace {
struct TestWindow : TVanteroForm {
  UI(TPanel, Box)
  UI(TEdit, Mail, Other)
  TestWindow() : TVanteroForm("FZkusebni", "Zkušební") { Body({ In(Box, { Mail, Other }) }); }
};
}  // namespace

TEST_CASE("test installations are coloured; mails and help pages go to the desktop") {
  TestHouse house;
  QStringList opened;
  // Records the target and answers true, as if the desktop had opened it; no program starts.
  OpenOnDesktop = [&](const QUrl& target) { return opened << target.toString(), true; };
  const auto restore = qScopeGuard([before = ParJenTest, mode = IsRestrictedMode] {
    OpenOnDesktop = {};
    ParJenTest = before;
    IsRestrictedMode = mode;
  });
  TestWindow window;
  window.Box.Tag = 1612;
  ParJenTest = IsRestrictedMode = false;
  ColorFormForTest(window, clMoneyGreen);
  CHECK(window.Mail.Ground() == clWindow);
  ParJenTest = true;
  CHECK(IsTestMode());
  ColorFormForTest(window, clMoneyGreen);
  CHECK(window.Mail.Ground() == clMoneyGreen);
  CHECK(window.Box.Ground() != clMoneyGreen);

  ShownMessages said;
  OpenMailTo(window.Mail);
  CHECK(said.Take() == "");
  window.Mail.SetText("jan@novak");
  OpenMailTo(window.Mail);
  CHECK(said.Take() == "E-mail není správně vyplněn.");
  window.Mail.SetText(" jan@skola.test ");
  OpenMailTo(window.Mail);
  OpenWithShell("https://skola.test/a?b=1");
  // Two targets in the list prove that neither the empty address nor the refused one got as far as
  // the desktop, and that the blanks around the good one were cut off.
  CHECK(opened == QStringList{ "mailto:jan@skola.test", "https://skola.test/a?b=1" });
}
