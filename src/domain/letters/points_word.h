// The points of an entrance examination in Czech words, for decisions and invitations.
#pragma once

QString DeclinePointsWord(const QString& number, bool percentile = false);  // "22 body", "7,5 bodu"; else the number
