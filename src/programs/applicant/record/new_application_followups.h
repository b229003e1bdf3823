// What follows the stored new application and cannot be a part of its transaction: the file in the records service, the
// edit of a person whom the registry keeps, and the e-mails.
#pragma once
class Dataset;

// Its reference number comes from the records service only now, and the fee waits for it.
bool AwaitsFile(Dataset& application);
void ChargeAdmissionFee(Dataset& application, QStringList& notes);  // where the faculty keeps it as a fee; posted row

void CompleteNewApplication();  // of NewApplication; shows what fails
