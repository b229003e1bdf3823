// Checks of the edited application's delivery address, telephones and e-mail, and of the payer of its services.
#pragma once

bool CheckApplicantContacts();
bool CheckPayer();
