// The user changes the password of his database account. It holds from the next login on.
#pragma once

bool ChangeDatabasePassword();  // false: cancelled, or refused with a message
