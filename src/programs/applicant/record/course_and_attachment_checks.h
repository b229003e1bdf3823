// Checks of the edited application against its course of lifelong learning and its attachments.
#pragma once

// A full course is told; only when `blocking` does it refuse the application.
bool CheckCourseCapacity(bool blocking);
