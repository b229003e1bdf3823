// Saves pictures of windows. Without arguments it lists the windows.
//   shot WINDOW FILE.png [KEY] [--tab PAGE] [--click COMPONENT] [--zoom 150]
//   shot --all FOLDER [WINDOW...] [--zoom 150]     each window with each of its tabs
#include <QDir>

#include "platform/ui/pictures.h"
#include "workshop/demo_session.h"
#include "workshop/tools.h"

static void ShootAll(DemoSession& session, const QDir& folder, const QStringList& only) {
  for (const QString& name : PicturedWindows()) {
    if (!only.isEmpty() && !only.contains(name)) continue;
    session.Doing(name);
    TForm& form = session.Open(name);
    session.EachPage(form, [&](const TTabSheet* page) {
      form.SavePicture(folder.filePath(name + (page ? "-" + page->Name : QString()) + ".png"));
    });
    form.Hide();
  }
}

int Shot(const QStringList& given) {
  QStringList arguments = given;
  const int zoom = std::max(50, TakeOption(arguments, "--zoom").toInt() ?: 100);
  const QString tab = TakeOption(arguments, "--tab");
  const QString clicked = TakeOption(arguments, "--click");
  const QString folder = TakeOption(arguments, "--all");
  if (!folder.isEmpty() && !AreKnown(arguments, PicturedWindows())) return 2;
  if (folder.isEmpty() && (!Picture::All().contains(arguments.value(0)) || arguments.size() < 2)) {
    for (const auto& [name, open] : Picture::All()) std::printf("%s\n", qPrintable(name));
    return arguments.isEmpty() ? 0 : 2;
  }
  // Signing in changes the current folder.
  const QString target = QFileInfo(folder.isEmpty() ? arguments[1] : folder).absoluteFilePath();
  DemoSession session;
  session.SetZoom(zoom);
  if (!folder.isEmpty()) {
    QDir().mkpath(target);
    ShootAll(session, target, arguments);
  } else {
    session.Doing(arguments[0]);
    TForm& form = session.Open(arguments[0], arguments.value(2));
    TComponent* command = clicked.isEmpty() ? nullptr : form.FindComponent(clicked);
    if (auto* item = dynamic_cast<TMenuItem*>(command)) item->Click();
    if (auto* button = dynamic_cast<TControl*>(command)) button->Click();
    auto* page = dynamic_cast<TTabSheet*>(tab.isEmpty() ? nullptr : form.FindComponent(tab));
    if (page) {
      page->PageControl()->SetActivePage(*page);
      Fire(page->PageControl()->OnChange, page->PageControl());  // as after a click on the tab
    }
    Settle();
    form.SavePicture(target);
  }
  for (const QString& text : session.Said) std::fprintf(stderr, "%s\n", qUtf8Printable(text));
  return 0;
}
