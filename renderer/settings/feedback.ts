/** What a report may be about, and what may be attached to it. A category's label is "feedback.category." and its name. */
export const CATEGORIES = ['bugOrCrash', 'experience', 'others'] as const;

export const SCREENSHOT_TYPES: readonly string[] = ['image/png', 'image/jpeg', 'image/webp'];
export const SCREENSHOT_ACCEPT = SCREENSHOT_TYPES.join(',');
export const SCREENSHOT_MAX_BYTES = 10 * 1024 * 1024;
