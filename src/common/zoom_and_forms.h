// The zoom that a user chose for all windows, sizes in code that follow it, and values of a window kept as text.
#pragma once
#include "platform/ui/forms.h"

int ZoomLevel();                // steps of the signed-in user, 0 = none; read once and kept
void SaveZoomLevel(int level);  // for this user on this computer
int ZoomSize(int pixels);       // a size written in code, for the user's zoom
void ForgetZoomLevel();         // somebody else signs in

void ZoomForm(TForm& form, int level);  // one at level 0, or on the way there
// One step towards the level; for a main window all windows that are open take it.
void ZoomFormStep(TForm& form, int level, int numerator, int denominator);

void FitFormToScreen(TForm& form, TScrollBox* box, int margin);  // lower when the screen is too low for it

QStringList CollectFormValues(const TForm& form, const QString& labelNames = {});               // "name:value"; names in lists stand between ";"
void RestoreFormValues(const QStringList& values, TForm& form, const QString& editNames = {});  // editNames: those filled though they are hidden

std::optional<QString> ChooseFolder(const QString& caption, const QString& folder = {});  // ends with a separator
std::optional<QString> ChoosePdfImportFolder();
std::optional<QString> ChooseAttachmentPdf(const QString& title = {}, TLabel* shown = nullptr);
int FindIndex(const QStringList& values, const QString& text);  // without regard to case; -1 = none
