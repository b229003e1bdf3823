// What the batches over the listed applications share: how they open, how their messages name an applicant, and the
// writing of columns from which no result is computed (groups, terms, places).
#pragma once
#include "platform/ui/forms.h"
class Dataset;

// For the command of a batch window that stays open beside the main one: brings it to the front, or starts it.
Event OpeningBatch(const std::function<TForm&()>& window, const std::function<void()>& start, const QString& refusal);

QString NameOfListedApplicant(Dataset& listed);

// Sets columns ("UKOM = :GROUP") with the stamps of the change. Throws LeftOut when the file was closed meanwhile or
// the application is gone.
void WriteListedApplication(Dataset& listed, const QString& columns, const QVariantMap& values);
