// ./dev run calls it first: makes the demonstration database where the programs look for theirs, unless one is there.
// One that is there is upgraded, or moved aside when it holds outdated demonstration data.
//   workshop demo [--studies N] [FILE]
#include "database/demo/demo_database.h"
#include "platform/data/session.h"
#include "platform/sql/server/server_link.h"
#include "shell/organisation_settings.h"
#include "workshop/tools.h"

int MakeDemo(const QStringList& arguments) {
  DemoOptions options;
  options.DatabasePassword = [](const QString& typed) {
    return Settings().DbPasswordPrefix + typed + Settings().DbPasswordSuffix;
  };
  options.GuestPassword = Settings().GuestAccountPassword;
  Session session;
  session.Server = Settings().DefaultServerAlias;
  QString file = session.DatabaseFile();
  for (int i = 0; i < arguments.size(); ++i) {
    if (arguments[i] == "--studies") {
      options.Studies = arguments.value(++i).toInt();
      if (options.Studies < 1 || options.Studies > 100'000) throw Error("--studies: 1 to 100000");
    } else {
      file = arguments[i];
    }
  }
  if (IsServerAddress(file)) return 0;
  if (const QString before = RenewDatabase(file); !before.isEmpty()) {
    std::fprintf(stderr, "the database was outdated; its earlier state: %s\n", qPrintable(before));
  }
  if (MakeDemoDatabase(file, options)) std::fprintf(stderr, "demonstration data: %s\n", qPrintable(file));
  return 0;
}
