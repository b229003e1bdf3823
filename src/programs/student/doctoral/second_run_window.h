// "Postup PHD studentů 2. běhu": gives the listed doctoral students who began in a summer semester their next year of
// study.
#pragma once

void StartDoctoralSecondRunAdvance();  // a window that is open already comes to the front
