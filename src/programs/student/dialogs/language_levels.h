// "Dosažená jazyková úroveň": the language examinations that a student has passed. The main window opens it from the
// tab of examinations.
#pragma once

bool ShowLanguageLevels(const QString& sident, bool mayEdit);  // always true
