// From when a study is liable to the fee for studying too long, and how many days it has lasted.
#pragma once

class Dataset;

int CountStudyDays(Dataset& study, const QDate& until = {});  // without interruptions; a row of STUDIUM
