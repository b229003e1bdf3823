// Captions that a faculty words in its own way, and captions cut to their room.
#pragma once
#include "platform/ui/forms.h"

struct TControl;

// Labels and check boxes whose hint is "module@name@default caption@field" take their captions from the table WLANG.
QStringList CollectWlangModules(const TForm& form);
void ApplyWlangTexts(TForm& form, const QStringList& modules);
QString FindWlangText(const QString& componentName);  // the field behind such a label

QString EllipsizeText(const QString& text, const TControl& control, int maxWidth);  // measured in the control's font
// Cuts the text to what a label or check box of fixed width can show.
QString FitCaptionWithEllipsis(const TControl& control, const QString& text);

int GetFormTextIndex(const QString& formName);
