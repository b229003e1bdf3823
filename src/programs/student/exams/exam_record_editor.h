// "Oprava zkoušky": the less common columns of the current examination of the student window, from its year of study
// and credits to the notes of its attempts.
#pragma once

bool EditExamRecord();  // true: it was stored, together with what follows for the other part of its subject

// The fault of an ECTS grade beside a result (ZVYSL) and a fulfilment (ZSPLSEM); empty when they agree.
QString EctsGradeFault(const QString& grade, const QString& result, const QString& fulfilment);
