#include "common/form_texts_and_helpers.h"

QStringList CollectWlangModules(const TForm&) { return {}; }
void ApplyWlangTexts(TForm&, const QStringList&) {}
QString FindWlangText(const QString&) { return {}; }
QString GetPartAfter(const QString&, QChar, int) { return {}; }
QString GetAtPart(const QString&, int) { return {}; }
QString EllipsizeText(const QString& text, const TControl&, int) { return text; }
QString FitCaptionWithEllipsis(const TControl&, const QString& text) { return text; }
void FitFormToDesktop(TForm&) {}
void TrimFormEdits(TForm&) {}
void TrimDataSetFields(Dataset&) {}
void ResetEditColors(TForm&) {}
void SetDBMemoMaxLength(TDBMemo&) {}
void SetMemoMaxLengthUtf8(TMemo&, int) {}
void HookLabelHelp(TForm&, const Event&, const QString&) {}
