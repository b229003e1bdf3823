// "Jiná studia na vysoké škole": what a person studied elsewhere, as far as no study of ours records it.
#pragma once

void ShowOtherStudies(int person, bool mayEdit);
