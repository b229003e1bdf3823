// Finds the places in a letter's words where a value is missing: "dne .", ", bytem ,", "č. j. ze dne", "Č.j.: Ve
// Městě". LetterProof asks it after every letter, and "./dev letter --lacking" for every sample.
#pragma once

QStringList LetterHoles(const QString& words);  // each with the words around it
