// "Editace okresu a státu narození": gives the persons of the main window's list their district of birth, derived from
// the place of birth, or one country of birth for all.
#pragma once
class Dataset;

bool DoplnMistoNarozeni(Dataset& list);  // true: a person or a mark was written
