// The window "Rozeslání SMS": one text for every student of the filter in force who has a mobile number. The messages
// are queued in JOB_SMS, and a service outside sends them.
#pragma once

void ShowBulkSms();
