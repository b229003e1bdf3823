/*
 * Fills captions with the texts of the faculty and adjusts windows, input fields and labels. The
 * hint of a label or check box carries its text key until ApplyWlangTexts replaces it with the
 * shown text, so CollectWlangModules has to read the form before that. The parts of each key are
 * kept in loadedWlangEntries, where FindWlangText finds them later by component name. The
 * remaining helpers mostly walk the components of a form and pick out controls by their type.
 */
#include "common/form_texts_and_helpers.h"

#include "common/sql_execution.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// ---- texts of the faculty

struct WlangEntry {
  // The four parts of a hint in this order, divided by '@': "M@N@Text@F" gives Module M, Name N,
  // Caption "Text" and Field F. Missing parts stay empty.
  QString Module = {}, Name = {}, Caption = {}, Field = {};
};
static std::map<QString, WlangEntry> loadedWlangEntries;  // by component name; kept for the session

// Hints without '@' are ordinary help texts and are left out, as are controls other than labels
// and check boxes.
static std::vector<TControl*> TextKeys(const TForm& form) {
  std::vector<TControl*> controls;
  for (TComponent* component : form.Components) {
    auto* control = dynamic_cast<TControl*>(component);
    if (control && control->Hint.contains('@') && (dynamic_cast<TLabel*>(control) || dynamic_cast<TCheckBox*>(control)))
      controls.push_back(control);
  }
  return controls;
}

QStringList CollectWlangModules(const TForm& form) {
  QStringList modules;
  for (const TControl* control : TextKeys(form)) modules << GetAtPart(control->Hint, 0);
  modules.removeDuplicates();
  return modules;
}

// The hint gets the full text but is shown only when the caption had to be shortened. This
// overwrites the text key.
static void SetCutCaption(TControl& control, const QString& text) {
  control.SetCaption(FitCaptionWithEllipsis(control, text));
  control.Hint = text;
  control.ShowHint = control.Caption() != text;
}

// Texts come from WLANG for the current faculty; a key without a row there shows the caption from
// its own hint. If the query fails, the function returns before touching any control, so the keys
// stay in the hints.
void ApplyWlangTexts(TForm& form, const QStringList& modules) {
  QStringList names;
  Query query;
  for (const QString& module : modules) {
    // Each module gets its own parameter, :M0, :M1 and so on; mid(1) drops the colon for the
    // parameter's name.
    names << QString(":M%1").arg(names.size());
    query.Params[names.last().mid(1)].Value = module;
  }
  query.Params["FAK"].Value = CurrentFaculty;
  query.SetSql(
      "select nvl(LVALUE_CS, LDEF_CS) NAZEV, upper(LMODUL) LMODUL, upper(LNAME) LNAME from WLANG where LMODUL in (" +
      names.join(", ") + ") and LFAK = :FAK");
  try {
    // Without modules the list in the statement would be "in ()", which is not valid SQL, so the
    // query stays closed and the captions come from the hints.
    if (!modules.isEmpty()) query.Open();
  } catch (const Error& error) {
    ShowMsg("Chyba načítání langů: " + error.Text);
    return;
  }
  for (TControl* control : TextKeys(form)) {
    const QStringList parts = control->Hint.split('@');
    const WlangEntry entry{ parts.value(0), parts.value(1), parts.value(2), parts.value(3) };
    // Must be stored before SetCutCaption below overwrites the hint.
    loadedWlangEntries[control->Name] = entry;
    const bool found =
        query.Active() && query.Locate({ "LMODUL", "LNAME" }, { entry.Module.toUpper(), entry.Name.toUpper() });
    SetCutCaption(*control, found ? query["NAZEV"].Text() : entry.Caption);
  }
}

// An unknown name gives an empty string and leaves an empty entry in the map.
QString FindWlangText(const QString& componentName) { return loadedWlangEntries[componentName].Field; }
// Parts are counted from 0: part 1 of "a@b@c" is "b". A number beyond the last part gives an empty
// string.
QString GetPartAfter(const QString& text, QChar separator, int number) {
  return text.section(separator, number, number);
}
QString GetAtPart(const QString& text, int number) { return GetPartAfter(text, '@', number); }

// Characters are taken off the end until the text fits together with its dots. If nothing fits,
// "..." is returned even when it is wider than maxWidth.
QString EllipsizeText(const QString& text, const TControl& control, int maxWidth) {
  if (control.TextWidth(text) <= maxWidth) return text;
  QString shorter = text;
  do {
    shorter.chop(1);
  } while (!shorter.isEmpty() && control.TextWidth(shorter + "...") > maxWidth);
  return shorter + "...";
}

// A control without a width of its own grows with its caption.
QString FitCaptionWithEllipsis(const TControl& control, const QString& text) {
  return control.FixedWidth() > 0 ? EllipsizeText(text, control, control.FixedWidth()) : text;
}

// ---- the window and its fields

void FitFormToDesktop(TForm& form) {
  const QRect desktop = DesktopArea();
  int left = form.Left(), top = form.Top();
  // QRect::right() is the last column inside, hence the + 1. On a desktop 1920 wide, a form 600
  // wide at 1500 would end at 2100 and moves to 1320.
  if (left + form.Width() > desktop.right() + 1) left = std::max(desktop.right() + 1 - form.Width(), 0);
  // Free for the task bar.
  if (top + form.Height() > desktop.bottom() + 1) top = std::max(desktop.bottom() + 1 - form.Height() - 35, 0);
  // Done last, so that for a form larger than the desktop the upper left corner stays visible.
  left = std::max(left, desktop.left());
  top = std::max(top, desktop.top());
  if (left != form.Left() || top != form.Top()) form.SetPosition(left, top);
}

void TrimFormEdits(TForm& form) {
  for (TComponent* component : form.Components) {
    if (auto* edit = dynamic_cast<TEdit*>(component)) edit->SetText(edit->Text().trimmed());
  }
}

// Does nothing unless the dataset is being edited. Only text that really changes is set, and an
// error in one field is shown without stopping the others.
void TrimDataSetFields(Dataset& dataset) {
  if (!dataset.Editing()) return;
  for (Field* field : dataset.Fields()) {
    if (field->Type != DataType::Text || field->ReadOnly || field->Calculated) continue;
    const QString text = field->Text(), trimmed = text.trimmed();
    if (text == trimmed) continue;
    try {
      field->Set(trimmed);
    } catch (const Error& error) {
      ShowMsg(error.Text);
    }
  }
}

void ResetEditColors(TForm& form) {
  for (TComponent* component : form.Components) {
    auto* control = dynamic_cast<TControl*>(component);
    // A component that is no TControl gives a null pointer; the casts of it are null too, so it is
    // skipped.
    if (dynamic_cast<TEdit*>(control) || dynamic_cast<TDBMemo*>(control) || dynamic_cast<TComboBox*>(control))
      control->SetGround(clWindow);
  }
}

// A limit already set on the memo is kept; only text fields pass on their size.
void SetDBMemoMaxLength(TDBMemo& memo) {
  const Field* field = memo.BoundField();
  if (memo.MaxLength() == 0 && field && field->Type == DataType::Text) memo.SetMaxLength(field->Size);
}

// Measures bytes, not characters: 2000 letters "č" take 4000 bytes, so the limit becomes 2000, the
// present length, and nothing can be added. The limit fits only the text at the time of the call
// and must be set again after changes.
void SetMemoMaxLengthUtf8(TMemo& memo, int maxLength) {
  const QString text = memo.Text();
  memo.SetMaxLength(text.toUtf8().size() < 3997 ? maxLength : int(text.size()));
}

// Whether the table can be queried decides the whole form. If it can, labels tied to a control get
// the double-click handler; if not, labels beginning with '?' are hidden.
void HookLabelHelp(TForm& form, const Event& handler, const QString& tableName) {
  bool journal = true;
  try {
    Query query;
    query.SetSql("select * from " + tableName + " where MASTER_ID = 1");
    query.Describe();
  } catch (const Error&) {
    journal = false;
  }
  for (TComponent* component : form.Components) {
    auto* label = dynamic_cast<TLabel*>(component);
    if (!label) continue;
    const QString caption = label->Caption();
    // Matches captions such as "&1. Name", with one character between '&' and the dot; these get
    // no handler.
    const bool numbered = caption.startsWith('&') && caption.mid(2, 1) == ".";
    if (journal && label->FocusControl() && !numbered) label->OnDblClick = handler;
    if (!journal && caption.startsWith('?')) label->SetVisible(false);
  }
}
