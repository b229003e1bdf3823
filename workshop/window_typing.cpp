/*
 * Types into a window and checks that the text survives leaving by Esc, leaving by the cross, and
 * a save that the database refuses. CheckTyping opens the window anew for each trial; OpenAndType
 * finds a field and, if needed, begins an edit, and Typed remembers what must still be there
 * afterwards. The trials replace global handlers such as AskUser and OnError for their duration
 * and put them back, so they cannot run at the same time in one process.
 */
#include "workshop/window_typing.h"

#include <QLineEdit>

#include "platform/data/session.h"
#include "platform/house.h"
#include "platform/ui/widget_support.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "tests/user_hand.h"
#include "workshop/demo_session.h"
#include "workshop/window_commands.h"

namespace {
// Name and Life are filled from the members before them, so Window and Field must be given. The
// name is copied because it is reported even when the field is gone.
struct Typed {
  TForm* Window = nullptr;
  TControl* Field = nullptr;
  QString Text = {}, Name = Field->Name;
  std::weak_ptr<const void> Life = Window->Life();
  bool Kept() const {
    // The order matters: Window and Field may be read only while Life has not expired.
    return !Life.expired() && Window->Visible() && Window->ModalResult == mrNone && Field->Text() == Text;
  }
};
}  // namespace

static bool TakesText(TComponent* component) {
  const auto* edit = dynamic_cast<const TEdit*>(component);
  const auto* memo = dynamic_cast<const TMemo*>(component);
  if (!(edit && !edit->ReadOnly()) && !(memo && !memo->ReadOnly())) return false;
  const auto* bound = dynamic_cast<const BoundControl*>(component);
  const auto* line = edit ? qobject_cast<const QLineEdit*>(edit->Widget()) : nullptr;
  if (line && line->echoMode() != QLineEdit::Normal) return false;  // a password is soon typed again
  // A control bound to a source must let its field be edited; an unbound one is judged by its view
  // alone.
  return IsInView(static_cast<TControl&>(*component)) && (!bound || !bound->Source() || bound->FieldEditable());
}

static bool EditsRecord(const TForm& form) {
  return std::ranges::any_of(form.Components, [](const TComponent* component) {
    const auto* bound = dynamic_cast<const BoundControl*>(component);
    return bound && bound->Source() && bound->Source()->Data() && bound->Source()->Data()->Editing();
  });
}

// The options of a command may go; its own handler of "Návrat" says so.
static bool MustAsk(const TForm& form) {
  const TButton* cancel = CancelButton(form);
  // An open edit of a record must ask in any case; AsksAtEscape is set aside when a usable cancel
  // button has its own handler.
  return EditsRecord(form) || (form.AsksAtEscape && !(cancel && cancel->OnClick));
}

static std::optional<Typed> TypeInto(TForm& form) {
  // A copy, since typing runs handlers that may change the list during the walk.
  for (TComponent* component : std::vector(form.Components)) {
    if (!TakesText(component)) continue;
    auto& field = static_cast<TControl&>(*component);
    const QString before = field.Text();
    field.SetFocus();
    Press("Ctrl+A");
    // Each text is tried only while the field is unchanged: a field for digits refuses the first
    // and takes "7", and "A" is left for one that already held "7".
    for (const char* text : { "Rozepsáno", "7", "A" }) {
      if (field.Text() == before) Type(text);
    }
    if (field.Text() != before) return Typed{ &form, &field, field.Text() };
  }
  return {};
}

// A list begins an edit by its button.
static std::optional<Typed> OpenAndType(DemoSession& session, const QString& window) {
  TForm& form = session.Open(window);
  // MustAsk comes after the typing, which may itself have begun the edit.
  if (std::optional<Typed> typed = TypeInto(form); typed && MustAsk(form)) return typed;
  for (const char* begins : { "Oprava", "Nov" }) {
    for (TComponent* component : std::vector(form.Components)) {
      if (!dynamic_cast<TButton*>(component) || !IsCommand(*component) || !CaptionOf(*component).startsWith(begins))
        continue;
      PressCommand(*component);
      Settle();
      if (form.Visible() && EditsRecord(form)) return TypeInto(form);
    }
  }
  return {};  // it edits nothing, and says so by AsksAtEscape
}

static void CheckLeaving(DemoSession& session, const QString& window, const QString& way) {
  const std::optional<Typed> typed = OpenAndType(session, window);
  if (!typed) return;
  bool asked = false;
  // The answer is no, so the window and its text must stay.
  const auto ask = std::exchange(AskUser, [&](const QString&) {
    asked = true;
    return false;
  });
  session.Said.clear();
  way == "Esc" ? Press(way) : void(typed->Window->Widget()->close());
  ProcessMessages();
  AskUser = ask;
  // A message counts as a question: either way the user was told.
  asked |= !session.Said.isEmpty();
  if (!asked && typed->Kept()) session.Fault(way + " does nothing during an edit, and does not say why.");
  if (!asked && !typed->Kept())
    session.Fault(way + " drops what is typed into " + typed->Name + " without a question.");
  if (asked && !typed->Kept()) session.Fault(way + " drops it after \"Ne\".");
}

static void CheckFailedSave(DemoSession& session, const QString& window) {
  const std::optional<Typed> typed = OpenAndType(session, window);
  TButton* save = typed ? MainButton(*typed->Window) : nullptr;
  if (!save) return;
  int refused = 0;
  const auto told = std::exchange(MainSession().OnError, [&](const DbError&) { ++refused; });
  const auto report = std::exchange(ReportError, [](const std::exception&) {});
  // Makes the write fail, whatever the window stores.
  MainSession().Database().SetReadOnly(true);
  save->Click();
  ProcessMessages();
  MainSession().Database().SetReadOnly(false);
  if (MainSession().InTransaction()) MainSession().Rollback();
  MainSession().OnError = told;
  ReportError = report;
  // If no error was reported, the save never met the refusal and proves nothing.
  if (refused > 0 && !typed->Kept())
    session.Fault(save->Name + " drops what is typed into " + typed->Name + " when it cannot be stored.");
}

void CheckTyping(DemoSession& session, const QString& window) {
  const auto finish = [&] {
    // Answers yes, so that windows with typed text let themselves be closed before the next trial.
    const auto yes = std::exchange(AskUser, [](const QString&) { return true; });
    session.CloseAllBut(nullptr);
    AskUser = yes;
  };
  for (const char* way : { "Esc", "The cross" }) {
    CheckLeaving(session, window, way);
    finish();
  }
  CheckFailedSave(session, window);
  finish();
}
