/*
 * Answers requests to save or delete filters and sorts without storing anything: true or false
 * results are false, and a key comes back unchanged.
 */
#include "filters/filter_saving.h"

void SaveCurrentFilters() {}
bool UlozFiltry(const SavedDefinition&, int&) { return false; }
bool UlozTrideni(const SavedDefinition&, int&) { return false; }
int UlozHarFiltr(int key, tCo) { return key; }
int UlozAkceFiltr(int key, tCo) { return key; }
int UlozFDOFiltr(int key, tCo) { return key; }
int UlozZadFiltr(int key, tCo) { return key; }
int UlozMailFiltr(int key, tCo) { return key; }
bool VymazFiltr(int) { return false; }
bool VymazTrideni(int) { return false; }
