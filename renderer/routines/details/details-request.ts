import { RequestSlot } from '../../request-slot.ts';

/** A routine's details that are wanted elsewhere. The page of its chat shows them. */
const slot = new RequestSlot<{ readonly routineId: string }>();

export const requestRoutineDetails = (routineId: string): void => slot.put({ routineId });
export const { take: takeRoutineDetailsRequest, useWaiting: useRoutineDetailsRequest } = slot;
