import { formatClock } from '../ui/dates.ts';

/** The time of day at which a row came; nothing when it isn't known. */
export const timelineTime = (createdAt: number): string | undefined => (createdAt > 0 ? formatClock(new Date(createdAt)) : undefined);
