#include "domain/rules/form_field_rights.h"

#include "common/sql/sql_dialect.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/filters/filter_slots.h"
#include "shell/message_window.h"

static void ApplyToControl(TControl& control, bool readable, bool writable) {
  if (dynamic_cast<TDBText*>(&control)) {
    control.SetVisible(readable);
    return;
  }
  auto* edit = dynamic_cast<TDBEdit*>(&control);
  auto* memo = dynamic_cast<TDBMemo*>(&control);
  const bool ticked = dynamic_cast<TDBCheckBox*>(&control) || dynamic_cast<TDBRadioGroup*>(&control);
  if (!edit && !memo && !ticked) return;
  control.SetVisible(readable);
  if (!readable) return;
  control.Tag = writable ? -1 : 0;
  if (ticked) {
    control.SetEnabled(writable);
    return;
  }
  control.SetGround(clWindow);
  if (edit) edit->SetReadOnly(!writable);
  if (memo) memo->SetReadOnly(!writable);
}

void ApplyFieldRightsToForm(Dataset& dataset, TForm& form, int readMask, int writeMask) {
  const auto allows = [](int mask, const Field& field) { return (mask >> (field.Group & 31) & 1) != 0; };
  for (TComponent* component : form.Components) {
    if (component->Tag > 10000) continue;
    if (auto* picker = dynamic_cast<TButton*>(component); picker && picker->Tag == 50) {
      const Field* field = dataset.FindField(picker->Name.mid(2));
      if (!field) continue;
      picker->SetVisible(allows(readMask, *field));
      if (allows(readMask, *field)) picker->Tag = allows(writeMask, *field) ? -1 : 0;
      continue;
    }
    const auto* bound = dynamic_cast<BoundControl*>(component);
    if (!bound || !bound->Source() || bound->Source()->Data() != &dataset) continue;
    const Field* field = bound->BoundField();
    if (!field) throw Error("Field '" + component->Name + "' not found");
    ApplyToControl(static_cast<TControl&>(*component), allows(readMask, *field), allows(writeMask, *field));
  }
  ApplyCodeListRights(dataset, readMask, writeMask);
}

QString CountRecordsInFilter(bool showResult) {
  SetScreenPointer(Pointer::Wait);
  QString count, failure;
  try {
    FilterTable = CurrentAgendaTable;
    const QStringList conditions = GetListConditions(CurrentAgendaTable);
    QString sql = QString("Select Count(*) POCET from ") + TableNames[CurrentAgendaTable];
    if (!conditions.isEmpty()) sql += "\n where " + conditions.join("\n  AND ");
    Query records;
    records.SetSql(PrepareSql(sql));
    records.Open();
    count = records["POCET"].Text();
  } catch (const Error& error) {
    failure = error.Text;
  }
  SetScreenPointer(Pointer::Default);
  if (!failure.isEmpty()) {
    ShowMsg("Chyba při zjišťování počtu záznamů v aktuálním filtru: " + failure);
  } else if (showResult) {
    ShowMsg("Počet záznamů v aktuálním filtru: " + count);
  }
  return count;
}

static bool IsForeign(const QString& country) { return !country.isEmpty() && country != "203" && country != "999"; }

QString GetForeignCountryName(const QString& country) {
  return IsForeign(country) ? GetCodeName("ZEM", country) : QString();
}

QString GetForeignCountryNameEn(const QString& country) {
  return IsForeign(country) ? GetCodeNameEn("ZEM", country) : QString();
}

QString GetDistrictByPostcode(const QString& postcode) {
  bool whole = false;
  const QString code = QString::number(postcode.trimmed().toInt(&whole));
  return whole && code.size() == 5 ? GetCodeListColumn("PSC", code, "KROK") : QString();
}

// Other districts lie abroad, or are not known.
static Where OfDistrict(const QString& district) {
  if (district.isEmpty() || district >= "5000") return {};
  // One for the whole capital.
  return { "KROK = :KROK", { { "KROK", district.startsWith("31") ? "3100" : district } } };
}

void PickPostcode(const QString& district, TEdit& target) {
  CodeChoice choice{ .Table = "PSC", .Condition = OfDistrict(district), .AllowLiftRestriction = true };
  PickCodeIntoEdits(choice, { .CodeEdit = &target });
}

void PickObec(const QString& town, const QString& district, const TownTargets& targets) {
  CodeChoice choice{ .Table = "OBEC",
                     .Condition = OfDistrict(district),
                     .AllowLiftRestriction = true,
                     .NameFilter = town.trimmed().section(' ', 0, 0) };
  PickCodeIntoEdits(choice, { .CodeEdit = &targets.Code, .NameEdit = &targets.Name });
}
