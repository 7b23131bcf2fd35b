import { bool, int32, member, message, type Of, plain, repeated, string } from '../../messages.ts';
import { moduleEvent } from './module-event.ts';

/** What happens to the tasks of the agent. */

export const TaskCreated = message('TaskCreated', {
  status: plain(1, string),
  createScene: plain(2, string),
  target: plain(3, string),
  chatId: plain(4, string),
});

export const TaskStatusChanged = message('TaskStatusChanged', {
  fromStatus: plain(1, string),
  toStatus: plain(2, string),
  outputSummary: plain(3, string),
  taskTitle: plain(4, string),
});

export const TaskArtifactAttached = message('TaskArtifactAttached', {
  resourceId: plain(1, string),
  outputResourceIds: repeated(2, string),
});

export const TaskLinkAttached = message('TaskLinkAttached', {
  url: plain(1, string),
  title: plain(2, string),
  outputLinksJson: plain(3, string),
});

export const TaskUpdated = message('TaskUpdated', { target: plain(1, string), topicId: plain(2, string) });

export const TaskProgress = message('TaskProgress', { step: plain(1, int32), total: plain(2, int32) });

export const TaskRead = message('TaskRead', { read: plain(1, bool) });

export const TaskCardUi = message('TaskCardUi', {});

export const TaskFollowUp = message('TaskFollowUp', {});

export const TaskDeleted = message('TaskDeleted', {});

export const TaskActivityEvent = message('TaskActivityEvent', { eventKind: plain(1, string), payloadJson: plain(2, string) });

export const TaskEvent = moduleEvent('TaskEvent', {
  created: member(2, TaskCreated),
  statusChanged: member(3, TaskStatusChanged),
  artifactAttached: member(4, TaskArtifactAttached),
  linkAttached: member(5, TaskLinkAttached),
  updated: member(6, TaskUpdated),
  progress: member(7, TaskProgress),
  read: member(8, TaskRead),
  cardUi: member(9, TaskCardUi),
  followUp: member(10, TaskFollowUp),
  deleted: member(11, TaskDeleted),
  activityEvent: member(12, TaskActivityEvent),
});
export type TaskEvent = Of<typeof TaskEvent>;
