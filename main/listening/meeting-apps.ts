/** The name of a meeting's application in reports. No application is known yet, so each of them is "other". */
export const meetingAppAnalyticsToken = (_name: string): string => 'other';
