// The appeal of the application in edit: its entries must agree with each other, and with what the rectorate has
// published.
#pragma once

bool KontrolaOdvolani();
