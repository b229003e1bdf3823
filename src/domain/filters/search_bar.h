// The field "Vyhledat:" above the trees and lists of the filter windows, with steps from match to match; and what users
// find by typing into the list itself.
#pragma once
#include <QElapsedTimer>

#include "platform/ui/forms.h"

enum class SearchStep { First, Next, Prior };

struct SearchBar {
  TEdit Text;
  TSpeedButton Find, FindNext, FindPrior;
  std::function<bool(SearchStep step)> GoTo;  // selects the match; false = there is none
  std::function<void()> OnLeave;              // the arrow down: into the list
  QString NothingFoundText = "Neodpovídá žádnemu záznamu !";
  explicit SearchBar(const QString& place);  // part of the components' names
  virtual ~SearchBar() = default;
  virtual Items Parts() { return { Label("&Vyhledat:"), Fill(Text), Find, FindNext, FindPrior }; }  // of a row
  virtual void Start() { Step(SearchStep::First); }
  void Step(SearchStep step);
  void StepKey(KeyStroke& key);  // F3 and Shift+F3, also from the list itself
  void Reset();
  void ShowNothingFound();         // in the field, for a second
  void Take(const QString& text);  // found without the field: steps go on from there

 protected:
  virtual bool MayStep() const { return true; }
  void ShowSteps(bool next, bool prior);

 private:
  void KeyDown(KeyStroke& key);
  void EndNotice();
  void SetSilently(const QString& text);
  TTimer notice_;
  QString kept_;
  bool continues_ = false, silent_ = false;
};

QString SoughtForm(const QString& text);  // without accents, in capitals

class TypedWord {  // letters typed into a list within a second of each other
 public:
  bool Open() const { return !word_.isEmpty() && last_.elapsed() <= Pause; }
  QString Add(QChar& character);  // the word so far; takes the character. "" = it is neither letter nor digit

 private:
  static constexpr qint64 Pause = 1000;  // milliseconds
  QString word_;
  QElapsedTimer last_;
};
