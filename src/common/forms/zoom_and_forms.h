// The zoom that a user chose for all windows, sizes in code that follow it, and the values of a window kept as text.
#pragma once
#include "platform/ui/forms.h"

int ZoomLevel();                        // steps of the signed-in user, 0 = none; read once and kept
void SaveZoomLevel(int level);          // for this user on this computer
int ZoomSize(int pixels);               // a size that code gives to a window already shown
void ZoomForm(TForm& form, int level);  // whatever its zoom was before

// One too high for the screen; box: what scrolls in it.
void FitFormToScreen(TForm& form, const TScrollBox* box, int margin);

// "name:value"; of labels only those named.
QStringList CollectFormValues(const TForm& form, const QStringList& labels = {});
// edits: those filled though they are hidden.
void RestoreFormValues(const QStringList& values, TForm& form, const QStringList& edits = {});

std::optional<QString> ChooseFolder(const QString& caption, const QString& folder = {});  // ends with a separator
std::optional<QString> ChoosePdfImportFolder();
QString ChooseAttachmentPdf(const QString& title = {}, TLabel* shown = nullptr);  // "" = none chosen
int FindIndex(const QStringList& values, const QString& text);                    // without regard to case; -1 = none
