#include <QRegularExpression>

#include "common/text/text_functions.h"
#include "domain/filters/filter_sql_builder.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/typed_date.h"
#include "shell/icon_message_windows.h"

// Birth numbers, our postcodes and telephone numbers are stored without what divides their digits on paper.
static QString AsStored(QString text, const QString& column) {
  static const QRegularExpression postcode("^(\\d{3}) (\\d{2})$");
  if (column.endsWith("RODC")) return text.remove('/').remove(' ');
  if (column.endsWith("MOBIL")) return text.remove(' ');
  return column.contains("PSC") ? text.replace(postcode, "\\1\\2") : text;
}

bool ValidateConditionValue(TEdit& edit, bool required, const TPolozka_Row& item) {
  const QString text = AsStored(edit.Text().trimmed(), item.SQLDotaz);
  edit.SetText(text);
  if (text.isEmpty()) {
    if (!required) return true;
    LeadTo(edit);
    ShowError("Hodnota položky není vyplněná.");
    return false;
  }
  const CheckedItem checked{ edit, item.nazev, true };
  switch (item.DPodTyp.isEmpty() ? '\0' : item.DPodTyp[0].toLatin1()) {
    case 'C':  // a day alone stays one: it stands for all its hours, midnight would cut the last day off
      if (!ReadTypedDate(text).isValid()) return CheckDateTimeEdit(checked);
      [[fallthrough]];
    case 'D':
      return CheckDateEdit(checked, { .After = Future::Allowed });
    case 'I': {  // also patterns
      edit.SetText(QString(text).remove('%').remove('_'));
      const bool digits = edit.Text().isEmpty() || CheckDigits(checked);
      edit.SetText(text);
      return digits;
    }
    case 'R':
      return CheckAcademicYear(checked);
    case 'U':
      edit.SetText(text.toUpper());
      return true;
    case 'f': {
      if (!CheckRealNumber(checked)) return false;
      edit.SetText(FormatDecimal(-5, false, StrToFloatSafe(text)));
      return true;
    }
    case 'i':
    case 'p':  // averages are kept times 100
      return CheckDigits(checked);
    default:
      return true;
  }
}
