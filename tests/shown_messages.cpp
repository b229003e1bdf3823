/*
 * Swaps the global AtMessage handler so that a message window is answered at once instead of
 * waiting for a person. A static initialiser installs a default that prints the text and presses
 * the safe button. A ShownMessages object replaces it, collects the texts and tries its own
 * answers, and its destructor puts the former handler back, so nested objects must end in reverse
 * order.
 */
#include "shown_messages.h"

#include <doctest/doctest.h>

#include "platform/ui/string_grid.h"
#include "shell/message_window.h"

// Callers take the first or the last of these without a check, so a message window needs at least
// one visible button with a ModalResult.
static std::vector<TButton*> AnswerButtons(const TForm& window) {
  std::vector<TButton*> buttons;
  for (TComponent* component : window.Components) {
    auto* button = dynamic_cast<TButton*>(component);
    if (button && button->Visible() && button->ModalResult) buttons.push_back(button);
  }
  return buttons;
}

// Buttons are tried before lists and edits, so an answer that equals a caption presses that
// button. Otherwise the first visible edit takes any answer, whatever its text.
static bool Choose(const TForm& window, const QString& answer) {
  for (TComponent* component : window.Components) {
    if (auto* button = dynamic_cast<TButton*>(component);
        button && button->Visible() && button->Caption().remove('&') == answer) {
      button->Click();
      return true;
    }
  }
  for (TComponent* component : window.Components) {
    auto* control = dynamic_cast<TControl*>(component);
    if (!control || !control->Visible()) continue;
    if (auto* options = dynamic_cast<TRadioGroup*>(control); options && options->Items().contains(answer)) {
      options->SetItemIndex(int(options->Items().indexOf(answer)));
    } else if (auto* edit = dynamic_cast<TEdit*>(control)) {
      edit->SetText(answer);
    } else if (auto* grid = dynamic_cast<StringGrid*>(control)) {
      int row = 0;
      while (row < grid->RowCount() && !grid->RowTexts(row).contains(answer)) ++row;
      if (row == grid->RowCount()) continue;
      grid->Select(0, row);
    } else {
      continue;
    }
    const std::vector<TButton*> buttons = AnswerButtons(window);
    REQUIRE_MESSAGE(buttons[0]->Enabled(), "this entry cannot be confirmed: ", answer.toStdString());
    buttons[0]->Click();
    return true;
  }
  return false;
}

static void AnswerSafely(TForm& window) {
  const std::vector<TButton*> buttons = AnswerButtons(window);
  const auto cancel =
      std::find_if(buttons.begin(), buttons.end(), [](const TButton* button) { return button->Cancel(); });
  (cancel == buttons.end() ? buttons.back() : *cancel)->Click();
}

static const bool neverWaits = (
    AtMessage =
        [](TForm& window, const QString& text) {
          std::fprintf(stderr, "message: %s\n", qUtf8Printable(text));
          AnswerSafely(window);
        },
    true);

ShownMessages::ShownMessages(const QStringList& answers) : answers_(answers), before_(AtMessage) {
  AtMessage = [this](TForm& window, const QString& text) {
    texts_ << text.trimmed();
    // A window with one button offers no choice and uses up no answer. With { "Ano", "Ne" } the
    // first question takes "Ano" and all later ones find "Ne".
    if (answers_.isEmpty() || AnswerButtons(window).size() == 1) return AnswerSafely(window);
    const QString answer = answers_.size() > 1 ? answers_.takeFirst() : answers_[0];
    if (Choose(window, answer)) return;
    AnswerSafely(window);
    // The window has been answered by now, so the failure is noted while the program under test
    // goes on.
    FAIL_CHECK("the answer ", answer.toStdString(), " is not offered to: ", text.toStdString());
  };
}

ShownMessages::~ShownMessages() { AtMessage = before_; }

std::string ShownMessages::Take() { return std::exchange(texts_, {}).join('\n').toStdString(); }
