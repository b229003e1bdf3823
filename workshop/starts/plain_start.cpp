// What the start of a program is measured against: the least that opens such a window.
#include <QApplication>
#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>

#include <cstdlib>

int main(int argc, char** argv) {
  const QApplication program(argc, argv);
  QWidget window;
  QFormLayout fields(&window);
  QLineEdit login, password;
  QPushButton ok("OK");
  fields.addRow("Login", &login);
  fields.addRow("Heslo", &password);
  fields.addRow(&ok);
  window.show();
  QApplication::processEvents();
  std::_Exit(0);
}
