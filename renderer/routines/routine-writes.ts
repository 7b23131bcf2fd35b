import type { RoutineNotifications } from '../../common/routine-records.ts';
import { RoutineActionError, routineBridge } from './routine-data.ts';

/** What the user changes of a routine beside its chat. */

export type GoalSave =
  { readonly ok: true; readonly goalFull: string; readonly changed: boolean } | { readonly ok: false; readonly reason: string };

/** Replaces the instructions by the user's words. The routine reads them, and answers in its chat what has changed. */
export async function saveRoutineGoal(id: string, goal: string): Promise<GoalSave> {
  const answer = await window.zelu?.routine?.updateGoal({ id, goal });
  if (!answer) return { ok: false, reason: 'unavailable' };
  if (!answer.ok) return { ok: false, reason: answer.reason };
  return { ok: true, goalFull: answer.routine.goalFull || goal, changed: answer.changed };
}

export interface RoutineSettingsChange {
  readonly notifications?: RoutineNotifications;
  readonly showOnListeningTimeline?: boolean;
}

export async function saveRoutineSettings(id: string, change: RoutineSettingsChange): Promise<void> {
  const answer = await routineBridge().updateSettings({ id, ...change });
  if (!answer.ok) throw new RoutineActionError('settings update', answer.reason);
}
