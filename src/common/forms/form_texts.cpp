/*
 * Replaces the keys that a design leaves in hints with captions from WLANG. CollectWlangModules
 * has to run first, because ApplyWlangTexts overwrites the hints from which it reads the modules.
 * The parts of each key live on in loadedWlangEntries, where FindWlangText looks them up. Captions
 * pass through FitCaptionWithEllipsis, and the whole text becomes the new hint.
 */
#include "common/forms/form_texts.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/text/separated_text.h"
#include "platform/ui/forms.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

namespace {
struct WlangEntry {
  QString Module = {}, Name = {}, Caption = {}, Field = {};
};
}  // namespace
static std::map<QString, WlangEntry> loadedWlangEntries;  // by component name; kept for the session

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

static void SetCutCaption(TControl& control, const QString& text) {
  control.SetCaption(FitCaptionWithEllipsis(control, text));
  // The key is gone from here on; TextKeys finds the control again only if the text itself has an
  // "@".
  control.Hint = text;
  control.ShowHint = control.Caption() != text;
}

void ApplyWlangTexts(TForm& form, const QStringList& modules) {
  QStringList names;
  Query query;
  for (const QString& module : modules) {
    // Two modules give ":M0, :M1"; the parameter's name is the same without the colon.
    names << QString(":M%1").arg(names.size());
    query.Params[names.last().mid(1)].Value = module;
  }
  query.Params["FAK"].Value = CurrentFaculty;
  query.SetSql(
      "select nvl(LVALUE_CS, LDEF_CS) NAZEV, upper(LMODUL) LMODUL, upper(LNAME) LNAME from WLANG where LMODUL in (" +
      names.join(", ") + ") and LFAK = :FAK");
  try {
    // Without modules the list in the statement would be empty, which is not valid SQL. The query
    // stays closed and the default captions are used.
    if (!modules.isEmpty()) query.Open();
  } catch (const Error& error) {
    ShowMsg("Chyba načítání langů: " + error.Text);
    return;
  }
  for (TControl* control : TextKeys(form)) {
    const QStringList parts = control->Hint.split('@');
    const WlangEntry entry{ parts.value(0), parts.value(1), parts.value(2), parts.value(3) };
    // The component's name alone is the key, so a later window with a label of the same name
    // replaces the entry.
    loadedWlangEntries[control->Name] = entry;
    const bool found =
        query.Active() && query.Locate({ "LMODUL", "LNAME" }, { entry.Module.toUpper(), entry.Name.toUpper() });
    SetCutCaption(*control, found ? query["NAZEV"].Text() : entry.Caption);
  }
}

// A name that was not loaded gives an empty text.
QString FindWlangText(const QString& componentName) { return loadedWlangEntries[componentName].Field; }

QString EllipsizeText(const QString& text, const TControl& control, int maxWidth) {
  if (control.TextWidth(text) <= maxWidth) return text;
  QString shorter = text;
  // At least one character goes, as the whole text is known to be too wide. If nothing fits, "..."
  // alone remains.
  do {
    shorter.chop(1);
  } while (!shorter.isEmpty() && control.TextWidth(shorter + "...") > maxWidth);
  return shorter + "...";
}

// A control without a width of its own grows with its caption.
QString FitCaptionWithEllipsis(const TControl& control, const QString& text) {
  return control.FixedWidth() > 0 ? EllipsizeText(text, control, control.FixedWidth()) : text;
}

int GetFormTextIndex(const QString& formName) { return formName == "DiplEdit" ? 0 : 1; }
