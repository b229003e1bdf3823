// The developers' tools in one program; ./dev calls it with the name of one.
#include <QApplication>

#include "workshop/tools.h"

// Finds the tool named by the first argument, hands it the remaining ones and ends with its exit
// code. An unknown name ends with 2, a standard exception with 1, both with a line on stderr.
static const struct {
  const char* Name;
  int (*Run)(const QStringList& arguments);
} tools[] = {
  { "sql", SqlConsole },
  { "demo", MakeDemo },
  { "shot", Shot },
  { "bench", Benchmarks },
};

int RunTool(const QString& name, const QStringList& arguments) {
  for (const auto& tool : tools) {
    if (name == tool.Name) return tool.Run(arguments);
  }
  std::fprintf(stderr, "unknown tool: %s\n", qPrintable(name));
  return 2;
}

int main(int argc, char** argv) {
  // Has to come before QApplication, which chooses its platform when it is built; offscreen needs
  // no display.
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QApplication application(argc, argv);
  const QStringList arguments = QApplication::arguments();
  try {
    // Without arguments value(1) is an empty string, which matches no tool. For "demo x" the tool
    // gets only "x".
    return RunTool(arguments.value(1), arguments.mid(2));
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
