// Turns the granted requests of the current study into examinations. The further action of the tab "Žádosti" calls it.
#pragma once

class Dataset;

// Goes through all requests of the tab: those that list codes are enrolled, foreign courses are recognised.
void SPrezkum_ZapisPredm();

// Whole or in part: its approved courses can be taken over.
bool GrantsCourses(Dataset& request);

// Makes a subject and a recognised examination of every approved course of these requests that was not taken over yet,
// all or none, for the year and with the reason of ExamCheckSettings.
void ZapisCiziZkZeZadosti(const QList<int>& requests);
