// Rewards of supervisors for a doctoral student who graduates.
#pragma once

bool SmazOdmenySkolitelum(int study);  // the graduation was taken back; inside a transaction a part of it
