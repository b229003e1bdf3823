// What windows call on themselves: texts that a faculty words in its own way, captions cut to their room, trimmed
// entries, limits of memos, a window kept on the desktop.
#pragma once
#include "platform/ui/forms.h"

// Labels and check boxes whose hint is "module@name@default caption@field" take their captions from the table WLANG.
QStringList CollectWlangModules(const TForm& form);
void ApplyWlangTexts(TForm& form, const QStringList& modules);
QString FindWlangText(const QString& componentName);                     // the field behind such a label
QString GetPartAfter(const QString& text, QChar separator, int number);  // counted from 0; "" when there are fewer
QString GetAtPart(const QString& text, int number);                      // separated by "@"

QString EllipsizeText(const QString& text, const TControl& control, int maxWidth);  // measured in the control's font
// For a label or check box of fixed width.
QString FitCaptionWithEllipsis(const TControl& control, const QString& text);

void FitFormToDesktop(TForm& form);  // one that was placed by code
void TrimFormEdits(TForm& form);
void TrimDataSetFields(Dataset& dataset);  // while it is edited; what holds nothing but blanks becomes NULL
void ResetEditColors(TForm& form);         // takes back the marks of errors
void SetDBMemoMaxLength(TDBMemo& memo);
void SetMemoMaxLengthUtf8(TMemo& memo, int maxLength);  // OnChange of memos whose column takes 4000 bytes
// Double clicks on labels of fields; the table is their journal.
void HookLabelHelp(TForm& form, const Event& handler, const QString& tableName);
