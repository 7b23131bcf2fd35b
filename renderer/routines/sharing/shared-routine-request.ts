import { RequestSlot } from '../../request-slot.ts';

/** A link to somebody's routine that was opened. The page of the routines shows where it leads. */
const slot = new RequestSlot<{ readonly token: string }>();

export const requestSharedRoutine = (token: string): void => slot.put({ token });
export const { take: takeSharedRoutineRequest, useWaiting: useSharedRoutineRequest } = slot;
