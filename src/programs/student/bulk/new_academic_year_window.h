// The two windows that prepare the listed studies for the next academic year: the settings, and the batch. And the
// question before anything is done for a year that is still far away.
#pragma once

// In autumn latecomers are prepared and advanced once more, often with the whole list. Where the faculty has raised its
// year by then, all others would go on into the year after: false when the user does not want that.
bool ConfirmYearThatBegins(const QString& work = "studia připravit nebo postoupit");

void EditNewYearSettings();
void StartNewYearPreparation();  // a window that is open already comes to the front
