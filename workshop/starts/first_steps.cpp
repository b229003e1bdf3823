// A user at the keyboard of a real program. Tests plug him in as an input device, by the variables
// QT_QPA_GENERIC_PLUGINS=first_steps and FIRST_STEPS=LOGIN/PASSWORD: he signs in, waits for the list, prints the key of
// its current record and leaves.
#include <QGenericPlugin>
#include <QTimer>

#include "shell/main_window.h"
#include "tests/user_hand.h"

namespace {
class User : public QObject {
 public:
  User() {
    QTimer::singleShot(0, this, [this] { Look(); });
  }

 private:
  void Look();
  void SignIn();
  bool signedIn_ = false;
  bool typing_ = false;
  bool listSeen_ = false;
};

class Device : public QGenericPlugin {
  Q_OBJECT
  Q_PLUGIN_METADATA(IID QGenericPluginFactoryInterface_iid FILE "first_steps.json")
 public:
  QObject* create(const QString&, const QString&) override { return new User; }
};
}  // namespace

void User::SignIn() {
  typing_ = true;  // on a slow computer he would otherwise look up, and press Enter, between two letters
  const QStringList account = qEnvironmentVariable("FIRST_STEPS").split('/');
  Type(account.value(0));
  Press("Tab");
  Type(account.value(1));
  typing_ = false;
  Press("Enter");
}

void User::Look() {
  QTimer::singleShot(50, this, [this] { Look(); });  // first, for what follows may open a window that waits
  const TForm* window = ActiveForm();
  if (typing_ || !window || !window->Visible()) return;
  if (!HostMainWindow || window != &HostMainWindow->Form()) {
    std::exchange(signedIn_, true) ? Press("Enter") : SignIn();
  } else if (const QString record = HostMainWindow->CurrentKey(); !record.isEmpty()) {
    if (!std::exchange(listSeen_, true)) std::printf("%s\n", qPrintable(record));
    Press("Alt+F4");
  }
}

#include "first_steps.moc"
