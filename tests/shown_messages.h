// What the programs said to the user, and the user's answers. Everywhere in tests a message is answered at once: it
// is printed, and its safe button pressed ("&OK", "&Ne"). To check texts or to answer otherwise:
//
//   ShownMessages said({ "Ano", "Ne" });    // the answers to questions in turn; the last one stays
//   SaveStudy();
//   CHECK(said.Take() == "Uložit záznam?\nUloženo");
//
// An answer is a button without its "&", or an option or row of a list, or what is typed into the prompt for a date.
// Windows that are no messages come to AtModal as ever.
#pragma once
#include "platform/ui/forms.h"

class ShownMessages {
 public:
  explicit ShownMessages(const QStringList& answers = {});
  ~ShownMessages();
  ShownMessages(const ShownMessages&) = delete;
  std::string Take();  // the texts since the last time, one a line, without blanks around

 private:
  QStringList texts_, answers_;
  std::function<void(TForm&, const QString&)> before_;
};
