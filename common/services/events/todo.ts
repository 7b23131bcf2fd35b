import { bool, int64, member, message, type Of, optional, plain, string } from '../../messages.ts';
import { moduleEvent } from './module-event.ts';

/** What happens to to-dos and topics. */

export const TodoFields = message('TodoFields', {
  type: plain(1, string),
  content: plain(2, string),
  completed: plain(3, bool),
  flagged: plain(4, bool),
  topicId: plain(5, string),
  deadlineAt: plain(6, int64),
  stage: plain(7, string),
  source: plain(8, string),
  sourceRef: plain(9, string),
});

export const TodoCreated = message('TodoCreated', { fields: optional(1, TodoFields) });

export const TodoUpdated = message('TodoUpdated', { fields: optional(1, TodoFields) });

export const TodoCompleted = message('TodoCompleted', { fields: optional(1, TodoFields) });

export const TodoUncompleted = message('TodoUncompleted', { fields: optional(1, TodoFields) });

/** The numbers differ from those of `TodoFields`. */
export const TodoReminderDue = message('TodoReminderDue', {
  content: plain(1, string),
  deadlineAt: plain(2, int64),
  type: plain(3, string),
});

export const TodoDeleted = message('TodoDeleted', {});

export const TodoEvent = moduleEvent('TodoEvent', {
  created: member(2, TodoCreated),
  updated: member(3, TodoUpdated),
  completed: member(4, TodoCompleted),
  uncompleted: member(5, TodoUncompleted),
  reminderDue: member(6, TodoReminderDue),
  deleted: member(7, TodoDeleted),
});
export type TodoEvent = Of<typeof TodoEvent>;

/** Topics name no change of their own. */
export const TopicEvent = moduleEvent('TopicEvent', {});
export type TopicEvent = Of<typeof TopicEvent>;
