// The one entrance to the letters and decisions, for menus and for windows with a button that makes one.
#pragma once

// Makes the document of this code for the current record. What the parameters mean depends on the document.
void HromadnePIS(const QString& document, const QStringList& letterParams = {});
