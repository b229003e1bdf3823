// Certificates of earlier graduations, which the web application makes. Both main windows offer them over their lists.
#pragma once
class Dataset;

void GenerateGraduationCertificates(Dataset& list);  // of earlier studies of all in the list, as one PDF
