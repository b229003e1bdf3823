/*
 * Holds the user's zoom level and applies it to sizes and windows, carries the values of a window
 * to text and back, and asks for folders and files. ZoomLevel reads the stored level once for each
 * change of user, and ZoomSize and ZoomPercent build on it. CollectFormValues writes lines of the
 * form "name:value", which RestoreFormValues splits again and assigns by component name.
 */
#include "common/forms/zoom_and_forms.h"

#include "common/forms/grid_layout_store.h"
#include "platform/house.h"
#include "shell/base_window.h"
#include "shell/session_state.h"

static struct {
  QString User;
  int Level = 0;
} kept;

// A message about a failing database is a window, too, and asks for the zoom: it gets none and nothing is read again.
int ZoomLevel() {
  if (kept.User != CurrentUserId) {
    kept = { CurrentUserId, 0 };
    // A missing or unreadable value becomes 0, which is no zoom; others are kept within -5 and 10.
    if (!CurrentUserId.isEmpty())
      kept.Level = std::clamp(LoadRoleData(MakeRoleDataKey("ZoomCountApp")).toInt(), -5, 10);
  }
  return kept.Level;
}

void SaveZoomLevel(int level) {
  if (CurrentUserId.isEmpty()) return;
  kept = { CurrentUserId, level };
  // Writes under this computer's own key, so the zoom on other computers stays as it was.
  UlozRoleData(QString::number(level), MakeRoleDataKey("ZoomCountApp", KeyFor::Writing));
}

int ZoomSize(int pixels) {
  const int level = ZoomLevel();
  // At level 2, 100 pixels become 121 and 10 more, 131, while 40 pixels become 48. The extra 10
  // depends on the size before zoom.
  return level == 0 ? pixels : qRound(std::pow(1.1, level) * pixels) + (pixels > 50 ? 10 : 0);
}

static double ScaleAt(int level) { return std::pow(100 / 90.0, level); }

void ZoomForm(TForm& form, int level) {
  if (auto* window = dynamic_cast<TVanteroForm*>(&form)) {
    // A window already at this level is left alone, its menus included.
    if (window->MyFormZoomCount == level) return;
    window->MyFormZoomCount = level;
  }
  // Scales from the present state, not from the design: going from level 1 to 2 is the ratio 12346
  // to 11111. Thus repeated changes do not add up.
  form.ScaleBy(qRound(ScaleAt(level) * 10000), qRound(form.Scale() * 10000));
  for (TComponent* component : form.Components) {
    if (auto* menu = dynamic_cast<TMainMenu*>(component)) menu->ShowZoom(level);
  }
}

// The comma expression installs the function while the program starts; the constant itself only
// gives that assignment a place to run.
static const bool tipsAndMenusFollow = (
    ZoomPercent = [] { return qRound(100 * ScaleAt(ZoomLevel())); }, true);

void FitFormToScreen(TForm& form, const TScrollBox* box, int margin) {
  const int height = DesktopArea().height() - margin;
  // Only shrinks: a window that already fits keeps its size and place.
  if (height >= form.Height()) return;
  form.SetPosition(form.Left(), box ? ZoomSize(10) : 1);
  form.SetSize(form.Width() + (box ? ZoomSize(30) : 0), height);  // the scroll bar takes some room
}

// ---- values of a window as text

static std::optional<QString> ValueOf(const TComponent& component, const QStringList& labels) {
  if (const auto* edit = dynamic_cast<const TEdit*>(&component)) {
    // The text of this one edit is never collected, whatever the case of its name.
    return edit->Name.compare("EDTHESLO", Qt::CaseInsensitive) == 0 ? std::optional<QString>() : edit->Text();
  }
  if (const auto* box = dynamic_cast<const TCheckBox*>(&component)) return box->Checked() ? "1" : "0";
  if (const auto* group = dynamic_cast<const TRadioGroup*>(&component)) return QString::number(group->ItemIndex());
  if (const auto* memo = dynamic_cast<const TMemo*>(&component)) return memo->Text();
  // Labels are collected only when listed, as most captions are no values.
  if (const auto* label = dynamic_cast<const TLabel*>(&component);
      label && labels.contains(label->Name, Qt::CaseInsensitive))
    return label->Text();
  return {};
}

QStringList CollectFormValues(const TForm& form, const QStringList& labels) {
  QStringList values;
  for (const TComponent* component : form.Components) {
    if (const auto value = ValueOf(*component, labels)) values << component->Name + ":" + *value;
  }
  return values << "__FAKULTA__:" + CurrentFaculty;
}

void RestoreFormValues(const QStringList& values, TForm& form, const QStringList& edits) {
  QHash<QString, QString> byName;
  // Going backwards lets the first of several lines with the same name win. Only the first colon
  // separates: "EdTime:10:30" gives "10:30".
  for (auto line = values.crbegin(); line != values.crend(); ++line)
    byName[line->section(':', 0, 0).toUpper()] = line->section(':', 1);
  for (TComponent* component : form.Components) {
    const auto found = byName.constFind(component->Name.toUpper());
    auto* control = dynamic_cast<TControl*>(component);
    if (found == byName.constEnd() || !control) continue;
    const bool isEdit = dynamic_cast<TEdit*>(control);
    // Hidden controls keep their values, except edits that the caller lists.
    if (!control->Visible() && !(isEdit && edits.contains(control->Name, Qt::CaseInsensitive))) continue;
    // A text equal to the control's own name is taken as empty.
    const QString value = *found == control->Name ? QString() : *found;
    if (auto* box = dynamic_cast<TCheckBox*>(control)) {
      box->SetChecked(value == "1");
    } else if (auto* group = dynamic_cast<TRadioGroup*>(control)) {
      bool number = false;
      const int index = value.toInt(&number);
      // Text that is not a number clears the choice.
      group->SetItemIndex(number ? index : -1);
    } else if (isEdit || dynamic_cast<TMemo*>(control) || dynamic_cast<TLabel*>(control)) {
      control->SetText(value);
    }
  }
}

// ---- folders and files

std::optional<QString> ChooseFolder(const QString& caption, const QString& folder) {
  FolderDialog dialog;
  dialog.Title = caption;
  dialog.Folder = folder;
  // Cancelling gives no value, which differs from an empty folder name.
  return dialog.Execute() ? dialog.Folder : std::optional<QString>();
}

std::optional<QString> ChoosePdfImportFolder() {
  return ChooseFolder("Vyberte složku obsahující PDF soubory pro import...");
}

QString ChooseAttachmentPdf(const QString& title, TLabel* shown) {
  TOpenDialog dialog;
  dialog.Title = title.isEmpty() ? "Zvolte přílohu pro připojení" : title;
  dialog.Filter = "*.PDF|*.PDF";
  dialog.ConfirmButton = "Vybrat";
  // On cancelling, the result is empty and the label keeps its text.
  if (!dialog.Execute()) return {};
  if (shown) shown->SetText(dialog.FileName);
  return dialog.FileName;
}

int FindIndex(const QStringList& values, const QString& text) {
  // Ignores case and takes the first match, or -1 when there is none.
  const auto found = std::find_if(values.begin(), values.end(),
                                  [&](const QString& value) { return value.compare(text, Qt::CaseInsensitive) == 0; });
  return found == values.end() ? -1 : int(found - values.begin());
}
