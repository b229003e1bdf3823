/*
 * Shows the parameters of a query in nine rows and takes the values from them. Show must come
 * first: it fills the shared VaultParameters and keeps the query text, on which Pick and
 * TakeValues work. Row i belongs to VaultParameters[i - 1]. What is typed or picked stays in the
 * edit field until TakeValues has checked it and put it into the parameter.
 */
#include "domain/codelists/vault_parameter_panel.h"

#include "common/program_kind.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/codelists/sql_vault_parameters.h"
#include "domain/codelists/vault_choice_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

VaultParameterPanel::VaultParameterPanel() {
  pSQLParam.SetCaption(" Parametry dotazu ");
  pSQLParam.SetWidth(420);
  bDefault.SetCaption("&Default");
  for (int i = 1; i <= 9; ++i) {
    Bpar[i].SetSymbol(Symbol::Pick);
    Bpar[i].OnClick = [this, i](TComponent*) { Pick(i); };
    // Alt and the down arrow do the same as the button, where the row shows one. The code is set
    // to 0 so that the key has no further effect in the field.
    Epar[i].OnKeyDown = [this, i](TComponent*, KeyStroke& key) {
      if (key.Code != keyDown || !key.Alt || !Bpar[i].Visible()) return;
      key.Code = 0;
      Pick(i);
    };
  }
}

Item VaultParameterPanel::Layout() {
  std::vector<Items> lines;
  for (int i = 1; i <= 9; ++i) lines.push_back({ Lpar[i], Epar[i], Bpar[i] });
  return In(pSQLParam, { Lines(lines), Row({ Spring, bDefault }) });
}

void VaultParameterPanel::Show(const QStringList& query) {
  query_ = query;
  QStringList problems;
  VaultParameters = ReadVaultParameters(query, problems);
  for (int i = 1; i <= 9; ++i) {
    const bool used = i <= int(VaultParameters.size());
    // Rows beyond the last parameter get an empty one, which clears what a former query left there
    // and hides the button.
    const VaultParameter parameter = used ? VaultParameters[size_t(i) - 1] : VaultParameter();
    // A parameter named FAKULTA without a value is offered the user's own faculty, unless he works
    // for all of them.
    const bool ownFaculty =
        parameter.Name.toUpper() == "FAKULTA" && parameter.Value.isEmpty() && !WorksForAllFaculties();
    TEdit& edit = Epar[i];
    Lpar[i].SetVisible(used);
    Lpar[i].SetText(parameter.Label);
    edit.SetVisible(used);
    edit.SetText(ownFaculty ? CurrentFaculty : parameter.Value);
    edit.Hint = edit.Text();
    edit.ShowHint = parameter.Picked();
    edit.SetReadOnly(parameter.Fixed());
    edit.SetTabStop(!parameter.Fixed());
    edit.SetGround(parameter.Fixed() ? clSilver : clWindow);
    Bpar[i].SetVisible(parameter.Picked());
  }
  pSQLParam.SetVisible(!VaultParameters.empty());
  // The message captures the list by value, as the local one is gone when it runs.
  if (!problems.isEmpty()) Later([problems] { ShowMsg(problems.join("\r\n")); });
}

void VaultParameterPanel::Pick(int number) {
  const VaultParameter& parameter = VaultParameters[size_t(number) - 1];
  TEdit& edit = Epar[number];
  if (parameter.Kind == "V") {
    CodeChoice choice{ .Table = parameter.Source,
                       .Faculty = WorksForAllFaculties() ? "-" : "",
                       .AllowFacultyChange = WorksForAllFaculties(),
                       .Code = edit.Text() };
    if (!PickCode(choice)) return;
    edit.SetText(choice.Code);
    // The field has room for the code only; its name is shown as the hint.
    edit.Hint = choice.Name;
    return;
  }
  // What the field holds now decides the ticks: 'A', 'B' ticks A and B. A list typed badly ticks
  // what can be read up to the fault.
  const QStringList before = parameter.Several() ? SplitVaultValues(edit.Text()) : QStringList{ edit.Text() };
  VaultChoice choice{ .Caption = "Výběr hodnot", .Several = parameter.Several(), .Required = true };
  try {
    for (const VaultValue& value : ListVaultValues(parameter, query_))
      choice.Items.push_back({ value.Text, value.Code, before.contains(value.Code) });
  } catch (const Error& error) {
    ShowMsg("Chyba při přípravě číselníku: " + error.Text);
    return;
  }
  if (ChooseForVault(choice) != VaultChoiceEnd::Chosen) return;
  QStringList codes;
  for (const VaultChoiceItem& item : choice.Items) {
    if (item.Ticked) codes << item.Code;
  }
  // At least one code is there, since the choice was required. Several are quoted and joined as
  // TakeVaultValue expects them; a single one goes in plain.
  edit.SetText(parameter.Several() ? JoinVaultValues(codes) : codes.value(0));
  edit.Hint = edit.Text();
}

// Stops at the first refused value and puts the focus there. The parameters before it already have
// their new values and those after it the old ones, so the set fits together only after true. An
// Error from the check of a code list passes on to the caller.
bool VaultParameterPanel::TakeValues() {
  for (size_t i = 0; i < VaultParameters.size(); ++i) {
    TEdit& edit = Epar[int(i) + 1];
    const auto fault = TakeVaultValue(VaultParameters[i], edit.Text());
    if (fault) return !ShowMsgAndFocus(edit, *fault);
  }
  return true;
}
