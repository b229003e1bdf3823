// Whether a study may pass into another programme on the asked day. TransferOneStudy asks before it writes.
#pragma once

class Dataset;
struct StudyTransfer;

// The reason against it; empty = it may. It may ask the user, naming the student so.
QString WhyNotTransferred(const StudyTransfer& transfer, Dataset& study, const QString& name);
QString LanguageOf(const StudyTransfer& transfer);  // in which the new field is taught
