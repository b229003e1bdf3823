/*
 * Gives neutral answers for zoom and form values: level 0, sizes unchanged, forms left alone,
 * nothing collected, chosen or found. It keeps no state, so the order of calls does not matter.
 */
#include "common/zoom_and_forms.h"

int ZoomLevel() { return 0; }
void SaveZoomLevel(int) {}
// Agrees with level 0 above: 100 pixels stay 100.
int ZoomSize(int pixels) { return pixels; }
void ForgetZoomLevel() {}
void ZoomForm(TForm&, int) {}
void ZoomFormStep(TForm&, int, int, int) {}
void FitFormToScreen(TForm&, TScrollBox*, int) {}
QStringList CollectFormValues(const TForm&, const QString&) { return {}; }
void RestoreFormValues(const QStringList&, TForm&, const QString&) {}
std::optional<QString> ChooseFolder(const QString&, const QString&) { return {}; }
std::optional<QString> ChoosePdfImportFolder() { return {}; }
std::optional<QString> ChooseAttachmentPdf(const QString&, TLabel*) { return {}; }
int FindIndex(const QStringList&, const QString&) { return -1; }
