import type { ResourceRecord } from './services/resource/resource.ts';
import type { RoutineArtifactTask } from './services/routine/routine.ts';

/** Of routines, what both the main process and the pages build. */

/** What the user can make of a routine: run it, pause it, or delete it. */
export const ROUTINE_STATUS_CHANGES = ['active', 'paused', 'closed'] as const;
export type RoutineStatusChange = (typeof ROUTINE_STATUS_CHANGES)[number];

/** Of which outputs a routine tells the user outside of its chat. */
export const ROUTINE_NOTIFICATIONS = ['important_updates', 'off'] as const;
export type RoutineNotifications = (typeof ROUTINE_NOTIFICATIONS)[number];

/** What a routine has made: its files, and of its tasks what a list shows. */
export interface RoutineArtifacts {
  readonly files: readonly ResourceRecord[];
  readonly tasks: readonly Pick<RoutineArtifactTask, 'idStr' | 'title' | 'target' | 'status'>[];
}
