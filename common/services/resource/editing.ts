/*
 * Describes the messages for changing a text resource by way of a draft. A draft is started,
 * filled by updates that each add a turn, looked at through its status or its diff, taken back to
 * an earlier turn if need be, and at last committed or discarded. Requests name the resource and
 * no draft, as there can't be two. Answers repeat `resourceId` and report a failure as text in
 * `error`.
 */
import { bool, int64, message, type Of, optional, plain, repeated, string } from '../../messages.ts';

/** A file of text has one draft at most, which nobody else sees until it is committed. */

/** One change of a draft. */
export const ResourceDraftTurn = message('ResourceDraftTurn', {
  turnSeq: plain(1, int64),
  cause: plain(2, string),
  chatId: optional(3, string),
  msgId: optional(4, int64),
  diff: plain(5, string),
  fromSize: plain(6, int64),
  toSize: plain(7, int64),
  createdAt: plain(8, int64),
});
/**
 * `fromSize` and `toSize` give the size before and after this one turn: from 120 to 150 it grew by
 * 30. They don't compare with the active version.
 */
export type ResourceDraftTurn = Of<typeof ResourceDraftTurn>;

/** Opens a draft over the active version. */
export const StartResourceEditRequest = message('StartResourceEditRequest', {
  resourceId: plain(1, string),
  ownerChatId: optional(2, string),
});
export type StartResourceEditRequest = Of<typeof StartResourceEditRequest>;

/**
 * `baseVersion` is the version that the draft was opened over. Keep it: when the `activeVersion`
 * of a later status differs, another version has become active meanwhile.
 */
export const StartResourceEditResponse = message('StartResourceEditResponse', {
  resourceId: plain(1, string),
  draftPath: plain(2, string),
  baseVersion: plain(3, int64),
  currentTurnSeq: plain(4, int64),
  latestTurnSeq: plain(5, int64),
  error: plain(6, string),
});
export type StartResourceEditResponse = Of<typeof StartResourceEditResponse>;

/** Replaces the whole draft. */
export const UpdateResourceContentRequest = message('UpdateResourceContentRequest', {
  resourceId: plain(1, string),
  content: plain(2, string),
});
export type UpdateResourceContentRequest = Of<typeof UpdateResourceContentRequest>;

/**
 * The request replaces everything, so `toSize` is the size of the whole draft and not of the
 * change. `turnSeq` is what a later revert can name.
 */
export const UpdateResourceContentResponse = message('UpdateResourceContentResponse', {
  resourceId: plain(1, string),
  turnSeq: plain(2, int64),
  currentTurnSeq: plain(3, int64),
  latestTurnSeq: plain(4, int64),
  toSize: plain(5, int64),
  error: plain(6, string),
});
export type UpdateResourceContentResponse = Of<typeof UpdateResourceContentResponse>;

/** Makes the draft the next version, and the active one. */
export const CommitResourceEditRequest = message('CommitResourceEditRequest', { resourceId: plain(1, string) });
export type CommitResourceEditRequest = Of<typeof CommitResourceEditRequest>;

/**
 * All turns end up in one version, so single turns can't be picked for a commit. Going back to a
 * turn has to come before it.
 */
export const CommitResourceEditResponse = message('CommitResourceEditResponse', {
  resourceId: plain(1, string),
  newVersion: plain(2, int64),
  activeVersion: plain(3, int64),
  latestVersion: plain(4, int64),
  composedFromTurns: plain(5, int64),
  resSize: plain(6, int64),
  error: plain(7, string),
});
export type CommitResourceEditResponse = Of<typeof CommitResourceEditResponse>;

export const DiscardResourceEditRequest = message('DiscardResourceEditRequest', { resourceId: plain(1, string) });
export type DiscardResourceEditRequest = Of<typeof DiscardResourceEditRequest>;

/**
 * `discarded` stands apart from `error`, so an answer can say that nothing was thrown away without
 * calling it a failure.
 */
export const DiscardResourceEditResponse = message('DiscardResourceEditResponse', {
  resourceId: plain(1, string),
  discarded: plain(2, bool),
  error: plain(3, string),
});
export type DiscardResourceEditResponse = Of<typeof DiscardResourceEditResponse>;

export const FetchResourceDraftStatusRequest = message('FetchResourceDraftStatusRequest', { resourceId: plain(1, string) });
export type FetchResourceDraftStatusRequest = Of<typeof FetchResourceDraftStatusRequest>;

/**
 * Read `hasDraft` first. The two versions belong to the resource and are there in any case, while
 * `ownerChatId` to `latestTurnSeq` describe the draft and may be absent. `turns` is then an empty
 * list, not a missing one.
 */
export const FetchResourceDraftStatusResponse = message('FetchResourceDraftStatusResponse', {
  resourceId: plain(1, string),
  hasDraft: plain(2, bool),
  activeVersion: plain(3, int64),
  latestVersion: plain(4, int64),
  ownerChatId: optional(5, string),
  baseVersion: optional(6, int64),
  startedAt: optional(7, int64),
  currentTurnSeq: optional(8, int64),
  latestTurnSeq: optional(9, int64),
  turns: repeated(10, ResourceDraftTurn),
  error: plain(11, string),
});
export type FetchResourceDraftStatusResponse = Of<typeof FetchResourceDraftStatusResponse>;

export const FetchResourceDraftDiffRequest = message('FetchResourceDraftDiffRequest', { resourceId: plain(1, string) });
export type FetchResourceDraftDiffRequest = Of<typeof FetchResourceDraftDiffRequest>;

/**
 * An empty `diff` alone is ambiguous: there may be no draft, or one without a change. `hasDraft`
 * decides.
 */
export const FetchResourceDraftDiffResponse = message('FetchResourceDraftDiffResponse', {
  resourceId: plain(1, string),
  hasDraft: plain(2, bool),
  diff: plain(3, string),
  activeVersion: optional(4, int64),
  currentTurnSeq: optional(5, int64),
  error: plain(6, string),
});
export type FetchResourceDraftDiffResponse = Of<typeof FetchResourceDraftDiffResponse>;

/** Goes back to an earlier turn, and drops those after it. */
export const RevertResourceDraftToTurnRequest = message('RevertResourceDraftToTurnRequest', {
  resourceId: plain(1, string),
  turnSeq: plain(2, int64),
});
export type RevertResourceDraftToTurnRequest = Of<typeof RevertResourceDraftToTurnRequest>;

/**
 * Going back to turn 3 of 5 leaves `currentTurnSeq` at 3 and names 4 and 5 in `truncatedTurns`. A
 * caller should remove those from its history, since they can't be returned to.
 */
export const RevertResourceDraftToTurnResponse = message('RevertResourceDraftToTurnResponse', {
  resourceId: plain(1, string),
  currentTurnSeq: plain(2, int64),
  latestTurnSeq: plain(3, int64),
  truncatedTurns: repeated(4, int64),
  error: plain(5, string),
});
export type RevertResourceDraftToTurnResponse = Of<typeof RevertResourceDraftToTurnResponse>;
