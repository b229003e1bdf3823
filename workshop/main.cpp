// The developers' tools in one program; ./dev calls it with the name of one.
#include <QApplication>
#include <QTemporaryFile>

#include "platform/house.h"
#include "platform/ui/screen.h"
#include "workshop/tools.h"

static const struct {
  const char* Name;
  int (*Run)(const QStringList& arguments);
} tools[] = {
  { "sql", SqlConsole },
  { "demo", MakeDemo },
  { "shot", Shot },
  { "windows", InspectWindows },
  { "commands", RunCommands },
  { "bench", Benchmarks },
  { "server", ServerTool },
  { "partners", RunWithPartners },
  { "letter", MakeLetters },
  { "consistency", CheckConsistency },
  { "office", PlayOffice },
  { "effects", CompareEffects },
};

int RunTool(const QString& name, const QStringList& arguments) {
  for (const auto& tool : tools) {
    if (name == tool.Name) return tool.Run(arguments);
  }
  std::fprintf(stderr, "unknown tool: %s\n", qPrintable(name));
  return 2;
}

// No screen, but as large as an ordinary one, or as the variable SCREEN says ("1280x800"): windows fit themselves into
// it.
static void DescribeScreen(QTemporaryFile& file, const QByteArray& tool) {
  if (!file.open()) return;
  const QByteArrayList size =
      qEnvironmentVariable("SCREEN", tool == "windows" ? "1366x768" : "1920x1080").toUtf8().split('x');
  file.write(R"({ "screens": [ { "name": "1", "x": 0, "y": 0, "width": )" + size.value(0) + R"(, "height": )" +
             size.value(1) + R"(, "logicalDpi": 96, "logicalBaseDpi": 96, "dpr": 1 } ] })");
  file.flush();
  qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + file.fileName().toUtf8());
}

// What checks and pictures find must not depend on the moment: their clock stands, and not at a whole minute. The
// variable NOW chooses another day and time ("2027-01-01T00:00:05"), for all tools.
static void SetClock(const QByteArray& tool) {
  QDateTime now = QDateTime::fromString(qEnvironmentVariable("NOW"), Qt::ISODate);
  if (!now.isValid()) {
    if (!QByteArrayList{ "windows", "commands", "letter", "shot" }.contains(tool)) return;
    now = QDateTime(Clock().date(), QTime(10, 0, 17));
  }
  Clock = [now] { return now; };
}

int main(int argc, char** argv) {
  HushScreenless();
  QTemporaryFile screen;
  const QByteArray tool = argc > 1 ? argv[1] : "";
  DescribeScreen(screen, tool);
  SetClock(tool);
  QApplication application(argc, argv);
  QLocale::setDefault({ QLocale::Czech, QLocale::Czechia });  // as the programs do
  const QStringList arguments = QApplication::arguments();
  try {
    return RunTool(arguments.value(1), arguments.mid(2));
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
