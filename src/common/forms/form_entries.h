// What a window does with all its entries: trimming, limits of memos, marks of errors and the help on labels.
#pragma once
#include "platform/ui/forms.h"

struct TControl;
struct TForm;

QString GetDBEditFieldText(const TControl& edit);

void TrimFormEdits(TForm& form);
void TrimDataSetFields(Dataset& dataset);  // while it is edited; what holds nothing but blanks becomes NULL
void ResetEditColors(TForm& form);         // takes back the marks of errors
void SetDBMemoMaxLength(TDBMemo& memo);
void SetMemoMaxLengthUtf8(TMemo& memo, int maxLength);  // OnChange of memos whose column takes 4000 bytes
// Connects the handler to double clicks on the labels of fields. The table is the journal of those fields.
void HookLabelHelp(TForm& form, const Event& handler, const QString& tableName);
