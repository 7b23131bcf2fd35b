/*
 * Defines the events of two modules: the editor, for drafts and versions of a resource, and
 * resources themselves. Editor payloads each name their resource by `resourceId`, while the
 * resource events share ResourceFields, which has no such id and leaves it to the header.
 * `moduleEvent` wraps both sets in the same way.
 */
import { int64, member, message, type Of, optional, plain, string } from '../../messages.ts';
import { moduleEvent } from './module-event.ts';

/** What happens to resources, their edit drafts and their versions. */

export const EditorDraftStarted = message('EditorDraftStarted', {
  resourceId: plain(1, string),
  ownerChatId: plain(2, string),
  baseVersion: plain(3, int64),
});

export const EditorDraftChanged = message('EditorDraftChanged', {
  resourceId: plain(1, string),
  turnSeq: plain(2, int64),
  cause: plain(3, string),
  truncatedTurns: plain(4, int64),
});

/**
 * `currentTurnSeq` is a position and `truncatedTurns` an amount, so the two int64 values are not
 * interchangeable.
 */
export const EditorDraftReverted = message('EditorDraftReverted', {
  resourceId: plain(1, string),
  currentTurnSeq: plain(2, int64),
  truncatedTurns: plain(3, int64),
});

export const EditorDraftDiscarded = message('EditorDraftDiscarded', { resourceId: plain(1, string) });

export const EditorVersionCreated = message('EditorVersionCreated', {
  resourceId: plain(1, string),
  newVersion: plain(2, int64),
  composedFromTurns: plain(3, int64),
});

/**
 * Creation and activation are separate events: after EditorVersionCreated with `newVersion` 4,
 * version 3 may still be the active one until this event names 4.
 */
export const EditorVersionActivated = message('EditorVersionActivated', {
  resourceId: plain(1, string),
  previousActive: plain(2, int64),
  activeVersion: plain(3, int64),
});

export const EditorEvent = moduleEvent('EditorEvent', {
  draftStarted: member(2, EditorDraftStarted),
  draftChanged: member(3, EditorDraftChanged),
  draftReverted: member(4, EditorDraftReverted),
  draftDiscarded: member(5, EditorDraftDiscarded),
  versionCreated: member(6, EditorVersionCreated),
  versionActivated: member(7, EditorVersionActivated),
});
export type EditorEvent = Of<typeof EditorEvent>;

/**
 * Shared by the created, updated and deleted events, so a field added or renumbered here changes
 * all three.
 */
export const ResourceFields = message('ResourceFields', {
  name: plain(1, string),
  resourceType: plain(2, string),
  size: plain(3, int64),
  source: plain(4, string),
  sourceId: plain(5, string),
  path: plain(6, string),
  tag: plain(7, string),
});

export const ResourceCreated = message('ResourceCreated', { fields: optional(1, ResourceFields) });

/**
 * Does not say which fields changed; a receiver that needs to know has to compare them with what
 * it held before.
 */
export const ResourceUpdated = message('ResourceUpdated', { fields: optional(1, ResourceFields) });

export const ResourceDeleted = message('ResourceDeleted', { fields: optional(1, ResourceFields) });

export const ResourceEvent = moduleEvent('ResourceEvent', {
  created: member(2, ResourceCreated),
  updated: member(3, ResourceUpdated),
  deleted: member(4, ResourceDeleted),
});
export type ResourceEvent = Of<typeof ResourceEvent>;
