// The applications on which the batches of the admission are measured: 100 000 of one faculty, with keys from 2000001.
#pragma once

void SignInToApplications();
