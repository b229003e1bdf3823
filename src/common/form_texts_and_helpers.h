// What windows call on themselves: texts that a faculty words in its own way, captions cut to their room, trimmed
// entries, limits of memos, a window kept on the desktop.
#pragma once
#include "platform/ui/forms.h"

// Labels and check boxes whose hint is "module@name@default@field" take their texts from the table WLANG.
QStringList CollectWlangModules(const TForm& form);
void ApplyWlangTexts(TForm& form, const QStringList& modules);
QString FindWlangText(const QString& componentName);                     // the field that the component labels
QString GetPartAfter(const QString& text, QChar separator, int number);  // counted from 0; "" when there are fewer
QString GetAtPart(const QString& text, int number);                      // separated by "@"

QString EllipsizeText(const QString& text, const TControl& control, int maxWidth);  // measured in the control's font
QString FitCaptionWithEllipsis(const TControl& control, const QString& text);       // for labels and check boxes, else unchanged

void FitFormToDesktop(TForm& form);
void TrimFormEdits(TForm& form);
void TrimDataSetFields(Dataset& dataset);  // while it is edited; a field left empty becomes NULL
void ResetEditColors(TForm& form);         // takes back the marks of errors
void SetDBMemoMaxLength(TDBMemo& memo);
void SetMemoMaxLengthUtf8(TMemo& memo, int maxLength);                            // for columns of 4000 bytes
void HookLabelHelp(TForm& form, const Event& handler, const QString& tableName);  // double click on a field's label; the table is its journal
