// REFERENT, or the rectorate's officer for appeals, at work on a copy of the demonstration data, with nobody at the
// keyboard: whatever would wait for the user is closed at once, and what goes wrong is collected. The tools that
// picture and inspect windows stand on it.
#pragma once
#include <QTemporaryDir>

#include "platform/ui/forms.h"

class DemoSession {
 public:
  explicit DemoSession(const QString& database = {});           // a file in the place of the demonstration data
  TForm& Open(const QString& window, const QString& key = {});  // by its Picture; it is shown
  void SetZoom(int percent);                                    // for the windows that open from now on
  void Zoom(TForm& form, int percent);
  // Brings each tab to the front in turn, also those inside of tabs. A window without tabs is visited once, with null.
  void EachPage(TForm& form, const std::function<void(TTabSheet* page)>& visit);
  void CloseAllBut(const TForm* kept);

  void Doing(const QString& what);  // heads the faults from now on, and is printed at a crash
  void Fault(const QString& text);  // printed once for each window
  int Faults() const { return int(faults_.size()); }
  QStringList Said;  // the texts of messages

 private:
  void SignIn(QChar program);
  const QString database_;
  QChar program_ = 'S';
  QTemporaryDir folder_;
  QSet<QString> faults_;
  QString doing_;
  int zoom_ = 100;
};

QStringList PicturedWindows();                                    // program by program
void Settle();                                                    // lets queued work and layouts come to rest
QString TakeOption(QStringList& arguments, const QString& name);  // removes it with its value
bool TakeFlag(QStringList& arguments, const QString& name);
bool AreKnown(const QStringList& typed, const QStringList& known);  // names the others on the error output
