/*
 * Exercises what the programs ask of the desktop: stored settings, the single running instance,
 * opening documents and addresses, starting other programs and spelling. Folders are redirected
 * through environment variables, and the desktop and its dialogs through the global hooks
 * OpenOnDesktop and AtDialog. Scope guards put variables and hooks back, because other tests share
 * the same process.
 */
#include <doctest/doctest.h>

#include <QCoreApplication>
#include <QDir>
#include <QTemporaryDir>
#include <QUrl>

#include "platform/desktop/open_file.h"
#include "platform/desktop/processes.h"
#include "platform/desktop/settings_store.h"
#include "platform/desktop/single_instance.h"
#include "platform/desktop/spelling.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/dialogs.h"

// Returns the guard that restores the variable. The caller has to keep it under a name, otherwise
// the old value would be back before the next statement. A variable that was not set before is
// removed again, not left empty.
static auto WithVariable(const char* name, const QString& value) {
  const QByteArray old = qgetenv(name);
  qputenv(name, value.toUtf8());
  return qScopeGuard([=] { old.isNull() ? qunsetenv(name) : qputenv(name, old); });
}

TEST_CASE("The user's settings come first, the machine's stand behind them") {
  QTemporaryDir user, machine;
  const auto restoreUser = WithVariable("VANTERO_SETTINGS", user.path()),
             restoreMachine = WithVariable("XDG_CONFIG_DIRS", machine.path());
  REQUIRE(QDir(machine.path()).mkdir("vantero"));
  // The comma in the path must not split the value into a list when it is read.
  SaveFile(machine.filePath("vantero/workstation.conf"),
           "[software]\nvantero\\student\\Documents=/srv/a, b\nvantero\\student\\LastLogin=KDOSI\n");

  SettingsStore store("Software\\Vantero\\Student\\");
  CHECK(store.Read("Documents") == "/srv/a, b");
  // ReadOwn leaves out the machine's settings, so it is empty where Read has just found a value.
  CHECK(store.ReadOwn("Documents") == "");
  // Spaces at both ends, quotes, a semicolon, a backslash, a line break and an @ all have a
  // meaning in settings files and must come back unchanged.
  const QString odd = " Žluť, \"kůň\";\\\n@x ";
  store.Write("LastLogin", odd);
  store.Write("G_novak-1", "00FF");
  // The path is in other letter case and lacks the final backslash, yet it means the same place.
  CHECK(SettingsStore("software\\vantero\\STUDENT").Read("lastlogin") == odd);
  // Only values directly at this level are listed, not those one level down under Student.
  CHECK(SettingsStore("Software\\Vantero").Names().isEmpty());
  CHECK(store.Names() == QStringList{ "G_novak-1", "LastLogin" });
  store.Remove("g_NOVAK-1");
  // An empty value keeps its name in the list but counts as not set, so Read falls through to the
  // machine's KDOSI.
  store.Write("LASTLOGIN", "");
  CHECK(store.Names() == QStringList{ "LastLogin" });
  CHECK(store.Read("LastLogin") == "KDOSI");
  // In Qt's permission flags these bits belong to the group and to others; neither may have access
  // to the file.
  CHECK((QFile::permissions(user.filePath("workstation.conf")) & 0x0077) == 0);
}

TEST_CASE("A second start asks the first to come forward") {
  QTemporaryDir folder;
  const auto restore = WithVariable("XDG_RUNTIME_DIR", folder.path());
  int shown = 0;
  auto first = std::make_unique<SingleInstance>("Student");
  first->OnShow = [&] { ++shown; };
  // The second name has a space, a slash and an accent. It must count as a different program and
  // not fail as a file name.
  const SingleInstance second("Student"), other("Uchazeč / 1");
  CHECK(first->IsFirst());
  CHECK(other.IsFirst());
  REQUIRE_FALSE(second.IsFirst());
  CHECK(second.AskFirstToShow());
  // The request reaches the first instance through the event loop; until that runs, the counter
  // stays at 0.
  QCoreApplication::processEvents();
  CHECK(shown == 1);
  // The name is free once the first instance is gone, even though the refused second one still
  // exists.
  first.reset();
  CHECK(SingleInstance("Student").IsFirst());
}

TEST_CASE("Only harmless documents are opened, others can be saved") {
  QTemporaryDir folder;
  QStringList opened;
  OpenOnDesktop = [&](const QUrl& target) { return opened << target.toString(QUrl::FullyEncoded), true; };
  // The cast holds because the only dialog expected in this test is the one for saving. Each save
  // goes to the same file, so the last one wins.
  AtDialog = [&](CommonDialog& dialog) {
    return static_cast<TSaveDialog&>(dialog).FileName = folder.filePath("uloženo"), true;
  };
  const auto restore = qScopeGuard([] { OpenOnDesktop = {}, AtDialog = {}; });
  // Only the real ending counts, in any letter case: "a.pdf.exe" is a program, and the blank in
  // "a.pdf " makes it a different ending. Each file contains its own name, so the saved copy shows
  // where it came from.
  for (const char* name : { "Žádost č. 5.PDF", "a.pdf.exe", "a.html", "a.desktop", "bez přípony", "a.pdf " }) {
    CAPTURE(name);
    SaveFile(folder.filePath(name), name);
    CHECK(OpenDocument(folder.filePath(name)) == QString(name).endsWith("PDF"));
  }
  CHECK(opened == QStringList{ QUrl::fromLocalFile(folder.filePath("Žádost č. 5.PDF")).toString(QUrl::FullyEncoded) });
  CHECK(LoadFile(folder.filePath("uloženo")) == "a.pdf ");
  CHECK_THROWS_AS(OpenDocument(folder.filePath("neni.pdf")), Error);

  opened.clear();
  OpenAddress("www.example.cz/č?a=1");
  // The question mark is encoded as %3F, so the rest stays part of the recipient and cannot add a
  // hidden copy to the mail.
  OpenMail("novak@example.cz?bcc=jiny@example.cz");
  CHECK(opened == QStringList{ "http://www.example.cz/%C4%8D?a=1", "mailto:novak@example.cz%3Fbcc=jiny@example.cz" });
  for (const char* address : { "file:///etc/passwd", "/etc/passwd", "javascript:alert(1)", "" })
    CHECK_THROWS_AS(OpenAddress(address), Error);
}

TEST_CASE("Programs get their arguments as they are, and end in time") {
  // The shell takes "sh" as $0 and the next argument as $1. First cat passes on the input x, then
  // printf adds the argument with its quotes and $HOME untouched. An exit code of 3 is a result,
  // not an error.
  const ProgramResult result = RunProgram(
      { .Program = "sh", .Arguments = { "-c", "cat; printf %s \"$1\"; exit 3", "sh", "a \"b\" $HOME" }, .Input = "x" });
  CHECK(result.Output == "xa \"b\" $HOME");
  CHECK(result.ExitCode == 3);
  // The program would run for 5 seconds but is given 20 milliseconds; running out of time is an
  // error.
  CHECK_THROWS_AS(RunProgram({ .Program = "sleep", .Arguments = { "5" }, .Timeout = 20 }), Error);
  CHECK_THROWS_AS(RunProgram({ .Program = "/neni" }), Error);
  CHECK(CountRunningProcesses("ALL_TESTS.exe") >= 1);
  CHECK(CountRunningProcesses("neni") == 0);
}

TEST_CASE("Misspelt Czech words are found where they stand") {
  // The same mistake stands twice, and neither the <NL> mark nor "2a" may be reported as a word.
  const QString text = "Žádost byla zamýtnuta.<NL>Děkan 2a rozhodl; žádost zamýtnuta.";
  const auto found = CheckSpelling(text);
  REQUIRE(found.size() == 2);
  CHECK(text.mid(found[1].Start, found[1].Length) == "zamýtnuta");
  // Positions count from the start of the whole text, beyond the line mark, and the length leaves
  // out the full stop.
  CHECK(found[1].Start == text.lastIndexOf("zamýtnuta"));
  CHECK(found[0].Suggestions.contains("zamítnuta"));
  CHECK_THROWS_AS(CheckSpelling("slovo", "xx_XX"), Error);
}
