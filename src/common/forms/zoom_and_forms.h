// The zoom that a user chose for all windows, sizes in code that follow it, and the values of a window kept as text.
#pragma once
#include "platform/ui/forms.h"

int ZoomLevel();                        // steps of the signed-in user, 0 = none; read once and kept
void SaveZoomLevel(int level);          // for this user on this computer
int ZoomSize(int pixels);               // a size that code gives to a window already shown
void ZoomForm(TForm& form, int level);  // whatever its zoom was before

// Shortens a window that is too high for the screen. The box is the part of it that scrolls.
void FitFormToScreen(TForm& form, const TScrollBox* box, int margin);

// Returns the values of the controls as "name:value". Of the labels it takes only those named.
QStringList CollectFormValues(const TForm& form, const QStringList& labels = {});
// Puts such values back. The named edits are filled even though they are hidden.
void RestoreFormValues(const QStringList& values, TForm& form, const QStringList& edits = {});

std::optional<QString> ChooseFolder(const QString& caption, const QString& folder = {});  // ends with a separator
std::optional<QString> ChoosePdfImportFolder();
QString ChooseAttachmentPdf(const QString& title = {}, TLabel* shown = nullptr);  // "" = none chosen
int FindIndex(const QStringList& values, const QString& text);                    // without regard to case; -1 = none
