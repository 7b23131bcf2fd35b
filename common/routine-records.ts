import { bool, int64, message, type Of, optional, plain, string, uint32 } from './messages.ts';
import type { ResourceRecord } from './services/resource.ts';
import type { RoutineArtifactTask } from './services/routine.ts';

/** Of routines, what both the main process and the pages build. */

/** What the user can make of a routine: run it, pause it, or delete it. */
export const ROUTINE_STATUS_CHANGES = ['active', 'paused', 'closed'] as const;
export type RoutineStatusChange = (typeof ROUTINE_STATUS_CHANGES)[number];

/** What a routine has made: its files, and of its tasks what a list shows. */
export interface RoutineArtifacts {
  readonly files: readonly ResourceRecord[];
  readonly tasks: readonly Pick<RoutineArtifactTask, 'idStr' | 'title' | 'target' | 'status'>[];
}

/** Something that a routine works with. */
export const RoutineEnvironmentItem = message('RoutineEnvironmentItem', {
  type: plain(1, string),
  title: plain(2, string),
  ref: plain(3, string),
  connector: plain(4, string),
  auth: plain(5, string),
  addedBy: plain(6, string),
  addedAt: optional(7, int64),
});
export type RoutineEnvironmentItem = Of<typeof RoutineEnvironmentItem>;

/** A chat or another item that the detail links to. */
export const RoutineRelatedItem = message('RoutineRelatedItem', {
  kind: plain(1, string),
  id: plain(2, string),
  title: plain(3, string),
  subtitle: plain(4, string),
  updatedAt: optional(5, int64),
  action: optional(6, string),
  chatId: optional(7, int64),
  chatType: optional(8, string),
});
export type RoutineRelatedItem = Of<typeof RoutineRelatedItem>;

/** What the routine works on at the moment, with the brief of its latest change. */
export const RoutineNow = message('RoutineNow', {
  artifactId: plain(1, string),
  title: plain(2, string),
  version: plain(3, uint32),
  versionCount: plain(4, uint32),
  at: optional(5, int64),
  runId: plain(6, string),
  changeBrief: plain(7, string),
  resourceId: plain(8, string),
  resourceVersion: plain(9, uint32),
  url: plain(10, string),
  draftDirty: plain(11, bool),
});
export type RoutineNow = Of<typeof RoutineNow>;
