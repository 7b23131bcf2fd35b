/*
 * Describes the messages of recaps and of routines in a listening, and binds them to calls in the
 * `Recap` service at the end. Data goes from short to full: a list or the library gives rows, and
 * the id in a row then leads to its card, its tree, its transcript or a change of its text.
 * Requests that name a listening in either way share two sets of fields, `ofListening` and
 * `severalOfListening`. Routine results come one by one or in groups, and may still grow while
 * they are read.
 */
import { bool, int32, int64, type Message, map, message, type Of, optional, plain, repeated, string, uint32, uint64 } from '../messages.ts';
import { call, service } from '../service.ts';
import { ShareError } from './core.ts';
import { TimelineCapture, TimelineRecap } from './timeline.ts';

/**
 * Recaps, and what routines do during a listening. A failure is a text in
 * `error`. A listening is named by its own id or by that of its chat; the other
 * one stays empty.
 *
 * The recap of a whole session has an empty id, and an empty list of ids asks
 * for it.
 */

// Recaps

/** A recap without its text. Its times are in seconds, `updatedAt` in milliseconds: an edit names it as what it changes. */
export const RecapListRow = TimelineRecap;
/**
 * `RecapListRow` is the very message of the timeline under a second name, not a copy. A field
 * changed there changes in the lists, the library and the answer of `recapNow` as well.
 */
export type RecapListRow = Of<typeof RecapListRow>;

/**
 * Not a message but a set of fields to build messages from. It takes the numbers 1 and 2, so
 * whatever spreads it goes on with 3, as `RecapLibraryListening` and `EditRecapRequest` do. A chat
 * is named by filling `chatId` and leaving `listeningId` empty.
 */
const ofListening = { listeningId: plain(1, string), chatId: plain(2, string) };

export const RecapNowRequest = message('RecapNowRequest', ofListening);
/**
 * `row` has the same shape as the items of a recap list, so a new recap can be put into a list
 * without fetching it again. `error` is the text of a failure, while `reason` is the word to
 * branch on.
 */
export const RecapNowResponse = message('RecapNowResponse', {
  status: plain(1, string),
  recapId: plain(2, string),
  startedAt: plain(3, int64),
  endAt: plain(4, int64),
  error: plain(5, string),
  /** What kind of refusal it is. */
  reason: plain(6, string),
  row: optional(7, RecapListRow),
});

export const FetchRecapListRequest = message('FetchRecapListRequest', ofListening);
/**
 * `items` is empty both when the listening has no recaps and when the call failed. Only `error`
 * tells the two apart.
 */
export const FetchRecapListResponse = message('FetchRecapListResponse', { items: repeated(1, RecapListRow), error: plain(2, string) });

export const RecapNextStepAction = message('RecapNextStepAction', { label: plain(1, string), action: plain(2, string) });
export const RecapTopic = message('RecapTopic', { id: plain(1, string), title: plain(2, string) });

/**
 * The ids are text, which keeps every digit. The `int64` fields are read as JavaScript numbers,
 * exact only up to 9007199254740991. `completed` says whether it is done, `completedAt` when, and
 * the latter may be absent.
 */
export const RecapTodo = message('RecapTodo', {
  idStr: plain(1, string),
  type: plain(2, string),
  /** "suggestion", or "formal" once it is on the user's list. */
  stage: plain(3, string),
  content: plain(4, string),
  completed: plain(5, bool),
  flagged: plain(6, bool),
  overdue: plain(7, bool),
  deadlineAt: optional(8, int64),
  recurrence: optional(9, string),
  attachmentResourceIdStrs: repeated(10, string),
  createdAt: plain(11, int64),
  updatedAt: plain(12, int64),
  completedAt: optional(13, int64),
});

/** A part of a session that has a recap of its own. */
export const RecapEpisodeRef = message('RecapEpisodeRef', {
  episodeId: plain(1, string),
  recapId: plain(2, string),
  title: plain(3, string),
  summary: plain(4, string),
  startedAt: plain(5, int64),
  endAt: plain(6, int64),
});

/**
 * One shape serves the whole session and a single episode. States such as `status` and
 * `chatStatus` are plain text and not enumerations, so a word that a reader doesn't know passes
 * the compiler and needs a branch of its own. `contentRefJson` and `cardJson` are JSON inside a
 * string: `JSON.parse` throws when there is none, so look before parsing.
 */
export const RecapCard = message('RecapCard', {
  recapId: plain(1, string),
  recapKind: plain(2, string),
  episodeId: plain(3, string),
  headline: plain(4, string),
  status: plain(5, string),
  /** "active" or "closed". */
  chatStatus: plain(6, string),
  startedAt: plain(7, int64),
  endAt: plain(8, int64),
  durationMinutes: plain(9, int64),
  summary: plain(10, string),
  contentState: plain(11, string),
  body: plain(12, string),
  conclusions: repeated(13, string),
  nextSteps: repeated(14, string),
  nextStepActions: repeated(15, RecapNextStepAction),
  insights: plain(16, string),
  topics: repeated(17, RecapTopic),
  tasks: repeated(18, string),
  todos: repeated(19, RecapTodo),
  episodeRefs: repeated(20, RecapEpisodeRef),
  listeningChatId: plain(21, string),
  scene: plain(22, string),
  userRole: plain(23, string),
  outcome: plain(24, string),
  episodeIsFinal: plain(25, bool),
  /** How far the proposal of an episode's recap is: "awaiting_confirmation", "validating", "generating", "committed", "failed", "cancelled" or "rejected". */
  episodeRecapStatus: plain(26, string),
  episodeRecapReason: plain(27, string),
  episodeRecapSource: plain(28, string),
  contentRefJson: plain(29, string),
  cardJson: plain(30, string),
  failureReason: plain(31, string),
});
export type RecapCard = Of<typeof RecapCard>;

/**
 * Here `recapIds` has the number 2 and `chatId` the number 3, while `ofListening` gives 2 to
 * `chatId`. The two sets can't take each other's place, nor be spread into the same message.
 */
const severalOfListening = { listeningId: plain(1, string), recapIds: repeated(2, string), chatId: plain(3, string) };

/** Ids that the service doesn't know are left out of the answer. */
export const FetchRecapCardsRequest = message('FetchRecapCardsRequest', severalOfListening);
/**
 * The answer can be shorter than the request: of the ids a, b and c with b unknown, two cards come
 * back. Match them by `recapId` and not by position.
 */
export const FetchRecapCardsResponse = message('FetchRecapCardsResponse', { cards: repeated(1, RecapCard), error: plain(2, string) });

/**
 * Asked for a and b when b was read before, the answer names only a. An unread counter should go
 * down by the length of `readRecapIds`, not by the number of ids sent.
 */
export const MarkRecapsReadRequest = message('MarkRecapsReadRequest', severalOfListening);
/** Names those that were new until now. */
export const MarkRecapsReadResponse = message('MarkRecapsReadResponse', { readRecapIds: repeated(1, string), error: plain(2, string) });

// The library: the recaps of all listenings

export const RecapLibraryListening = message('RecapLibraryListening', {
  ...ofListening,
  startedAt: plain(3, int64),
  endAt: plain(4, int64),
  active: plain(5, bool),
});
/**
 * `listening` and `row` are both optional, so a reader has to cope with an entry that has just its
 * `fileId`.
 */
export const RecapLibraryEntry = message('RecapLibraryEntry', {
  fileId: plain(1, string),
  listening: optional(2, RecapLibraryListening),
  row: optional(3, RecapListRow),
});

/**
 * Used by two calls, `fetchRecapLibrary` and `readCachedRecapLibrary`, so a change of its fields
 * touches both. For the page that follows, `cursor` takes the `nextCursor` of the answer before.
 */
export const FetchRecapLibraryRequest = message('FetchRecapLibraryRequest', { cursor: plain(1, string), limit: plain(2, int32) });
/**
 * Also travels whole inside `ReadCachedRecapLibraryResponse`, so a page from the cache can be
 * handled by the same code as a fetched one.
 */
export const FetchRecapLibraryResponse = message('FetchRecapLibraryResponse', {
  entries: repeated(1, RecapLibraryEntry),
  nextCursor: plain(2, string),
  error: plain(3, string),
});
/** Without `data` when nothing is cached. */
export const ReadCachedRecapLibraryResponse = message('ReadCachedRecapLibraryResponse', { data: optional(1, FetchRecapLibraryResponse) });

// The summary as a tree

export interface RecapFishboneNode {
  id: string;
  title: string;
  body: string;
  /**
   * The `int64` fields of the message appear as plain numbers. A time in milliseconds, such as
   * 1700000000000, is far below the limit of exact integers.
   */
  createdAt: number;
  updatedAt: number;
  /**
   * A leaf has an empty array here, never a missing one, so a walk down the tree needs no check
   * before its loop.
   */
  children: RecapFishboneNode[];
}
/**
 * The interface is written by hand because the message refers to itself, and TypeScript can't
 * infer the type of a constant from its own initializer. The annotation keeps the two in step.
 * `children` takes a function for a like reason at run time: it puts off reading
 * `RecapFishboneNode` until the constant has its value, where a direct reference would throw a
 * ReferenceError as the module loads.
 */
export const RecapFishboneNode: Message<RecapFishboneNode> = message('RecapFishboneNode', {
  id: plain(1, string),
  title: plain(2, string),
  body: plain(3, string),
  createdAt: plain(4, int64),
  updatedAt: plain(5, int64),
  children: repeated(6, () => RecapFishboneNode),
});
/**
 * `tree` is a list, so there can be several roots and not one. The shape sets no limit to the
 * depth.
 */
export const RecapFishbone = message('RecapFishbone', {
  chatId: plain(1, string),
  updatedAt: plain(2, int64),
  tree: repeated(3, RecapFishboneNode),
});
export type RecapFishbone = Of<typeof RecapFishbone>;

/**
 * `recapId` may be left out, which the type keeps apart from the empty id that the recap of a
 * whole session has.
 */
export const FetchRecapFishboneRequest = message('FetchRecapFishboneRequest', { ...ofListening, recapId: optional(3, string) });
/**
 * `fishbone` may be missing, so test it as well as `error` before reading `tree`.
 */
export const FetchRecapFishboneResponse = message('FetchRecapFishboneResponse', {
  fishbone: optional(1, RecapFishbone),
  error: plain(2, string),
});

// The transcript, and what goes with it

/** A paragraph: one or more stored segments of one speaker. Its times count from the start of the session. */
export const RecapTranscriptSegment = message('RecapTranscriptSegment', {
  absoluteStartMs: plain(1, int64),
  absoluteEndMs: plain(2, int64),
  speaker: plain(3, string),
  text: plain(4, string),
  sourceSeq: plain(5, int64),
  src: plain(6, string),
  segmentId: optional(7, string),
  segmentIds: repeated(8, string),
  segmentCount: optional(9, uint64),
  speakerIndex: optional(10, int64),
  speakerIsUnknown: optional(11, bool),
  speakerName: optional(12, string),
  speakerLabelId: optional(13, string),
});
/**
 * Pairs stand in a list, which by itself doesn't keep `asrLabel` unique. A `Map` built from it
 * keeps the last pair of a label.
 */
export const RecapSpeakerBinding = message('RecapSpeakerBinding', { asrLabel: plain(1, string), labelId: plain(2, string) });
/**
 * Repeats `offset` and `limit`, so a caller sees which part it holds even when it asked for the
 * tail and named no offset. With `offset` 0, `limit` 100 and `total` 250, more is left and
 * `hasMore` is true. `limit` is the size asked for; the length of `items` is what came.
 */
export const RecapTranscriptPage = message('RecapTranscriptPage', {
  items: repeated(1, RecapTranscriptSegment),
  offset: plain(2, uint64),
  limit: plain(3, uint64),
  total: plain(4, uint64),
  hasMore: plain(5, bool),
  speakers: map(6, string),
  speakerBindings: repeated(7, RecapSpeakerBinding),
  format: optional(8, string),
  revision: optional(9, string),
});

/**
 * Carries two pagings side by side, one for the transcript and one for the messages, each with its
 * own offset and limit. Moving on in one needs the other set too, since both parts belong to the
 * same answer.
 */
export const FetchRecapArtifactRequest = message('FetchRecapArtifactRequest', {
  ...ofListening,
  recapId: optional(3, string),
  transcriptOffset: plain(4, uint64),
  transcriptLimit: plain(5, uint32),
  messageOffset: plain(6, uint64),
  messageLimit: plain(7, uint32),
});
/**
 * The transcript has its paging inside its own page, but that of the messages lies here at the
 * top. `chatJson` is one JSON text, whereas `topicsJson` and `messagesJson` hold one text per
 * item, each to be parsed by itself.
 */
export const FetchRecapArtifactResponse = message('FetchRecapArtifactResponse', {
  recapId: optional(1, string),
  summary: optional(2, RecapFishbone),
  transcript: optional(3, RecapTranscriptPage),
  chatJson: plain(4, string),
  topicsJson: repeated(5, string),
  messagesJson: repeated(6, string),
  messageOffset: plain(7, uint64),
  messageLimit: plain(8, uint64),
  messagesHasMore: plain(9, bool),
  error: plain(10, string),
});

/** Answers only what `include` names. */
export const FetchRecapArtifactSelectionRequest = message('FetchRecapArtifactSelectionRequest', {
  ...ofListening,
  recapId: optional(3, string),
  include: repeated(4, string),
  transcriptOffset: optional(5, uint64),
  transcriptLimit: plain(6, uint32),
  transcriptTail: plain(7, bool),
  messageOffset: plain(8, uint64),
  messageLimit: plain(9, uint32),
  transcriptFormat: optional(10, string),
});
/**
 * Wraps a single list so that `topics` can be absent. A bare list would be empty both when nobody
 * asked for topics and when there are none; here no object means the first and an empty
 * `itemsJson` the second.
 */
export const RecapArtifactTopics = message('RecapArtifactTopics', { itemsJson: repeated(1, string) });
/**
 * The same two fields as in `RecapTranscriptPage`, without the paragraphs, so names can be fetched
 * anew while the text stays as it is.
 */
export const RecapArtifactSpeakerIdentity = message('RecapArtifactSpeakerIdentity', {
  speakers: map(1, string),
  speakerBindings: repeated(2, RecapSpeakerBinding),
});
/**
 * Keeps the paging with its items, where `FetchRecapArtifactResponse` spreads the same four things
 * over its own fields.
 */
export const RecapArtifactMessages = message('RecapArtifactMessages', {
  itemsJson: repeated(1, string),
  offset: plain(2, uint64),
  limit: plain(3, uint64),
  hasMore: plain(4, bool),
});
/**
 * Every part is optional, because only the chosen ones are answered. Treat an absent part as not
 * delivered and keep what is already shown, rather than clearing it as if it were empty.
 */
export const FetchRecapArtifactSelectionResponse = message('FetchRecapArtifactSelectionResponse', {
  recapId: optional(1, string),
  chatJson: optional(2, string),
  summary: optional(3, RecapFishbone),
  topics: optional(4, RecapArtifactTopics),
  transcript: optional(5, RecapTranscriptPage),
  speakerIdentity: optional(6, RecapArtifactSpeakerIdentity),
  messages: optional(7, RecapArtifactMessages),
  error: plain(8, string),
});

// Changing and sharing

/** Replaces title, summary and body of a finished recap that nobody has changed since `expectedUpdatedAt`. */
export const EditRecapRequest = message('EditRecapRequest', {
  ...ofListening,
  recapId: plain(3, string),
  expectedUpdatedAt: plain(4, int64),
  title: plain(5, string),
  summary: plain(6, string),
  body: plain(7, string),
});
/**
 * `updatedAt` is what the next edit has to send as `expectedUpdatedAt`, in milliseconds and
 * unchanged. If an edit based on 1700000000123 answers 1700000005456, a second one that still
 * sends the first number meets a recap changed since then. Rounding to seconds would break the
 * comparison too.
 */
export const EditRecapResponse = message('EditRecapResponse', {
  title: plain(1, string),
  summary: plain(2, string),
  body: plain(3, string),
  updatedAt: plain(4, int64),
  contentVersion: plain(5, int64),
  error: plain(6, string),
  /** "invalid", "not_found", "not_ready", "legacy", "conflict", or another word for any other refusal. */
  reason: plain(7, string),
});

/**
 * `chatId` is an `int64` here, while the requests for recaps take it as text. A caller has to
 * convert it, which is exact only up to 9007199254740991.
 */
export const CreateListeningRecapShareRequest = message('CreateListeningRecapShareRequest', {
  chatId: plain(1, int64),
  recapId: optional(2, string),
});
/**
 * Here `error` is a value of `ShareError` and the text is in `errorMessage`, while the other
 * answers have their text in `error`. Code that shows `error` as it comes would print the
 * enumeration's value. `expiresAt` is text too, not a number.
 */
export const CreateListeningRecapShareResponse = message('CreateListeningRecapShareResponse', {
  shareUrl: plain(1, string),
  sharePath: plain(2, string),
  shareToken: plain(3, string),
  expiresAt: plain(4, string),
  errorMessage: plain(5, string),
  error: plain(6, ShareError),
});

// What routines do during a listening

/** Something that a routine has made during a listening. */
export const RoutineListeningResult = message('RoutineListeningResult', {
  outputId: plain(1, string),
  /** What it made: "task", "todo" or "artifact", with its id and more of it as JSON. */
  type: plain(2, string),
  id: plain(3, string),
  title: plain(4, string),
  createdAt: plain(5, int64),
  detailJson: plain(6, string),
  capture: optional(7, TimelineCapture),
  markdown: plain(8, string),
  cardsJson: plain(9, string),
  /** The message that carries it. */
  chatId: optional(10, int64),
  msgId: optional(11, int64),
  chatType: plain(12, string),
  body: optional(13, string),
  changeBrief: plain(14, string),
});
/**
 * `outputId` names the output of the routine and `id` the thing that it made, so the two aren't
 * interchangeable.
 */
export type RoutineListeningResult = Of<typeof RoutineListeningResult>;

/**
 * Results under the routine that made them. The items don't name their routine, so `routineId` has
 * to be kept when a group is taken apart.
 */
export const RoutineListeningResultGroup = message('RoutineListeningResultGroup', {
  routineId: plain(1, string),
  name: plain(2, string),
  items: repeated(3, RoutineListeningResult),
});
export type RoutineListeningResultGroup = Of<typeof RoutineListeningResultGroup>;

/**
 * The fields don't stand in the order of their numbers. The number belongs to the field, so lines
 * may move, but numbers must stay as they are. There are two ways of paging: `cursor` goes with
 * the `nextCursor` of the answer, `offset` with its `offset`, `total` and `hasMore`.
 */
export const FetchRoutineListeningResultsRequest = message('FetchRoutineListeningResultsRequest', {
  /** Those of every routine, in groups. */
  all: plain(7, bool),
  cursor: plain(6, string),
  routineId: optional(5, string),
  listeningId: plain(1, string),
  recapId: optional(2, string),
  offset: plain(3, uint64),
  limit: plain(4, uint32),
});
export type FetchRoutineListeningResultsRequest = Of<typeof FetchRoutineListeningResultsRequest>;

/**
 * Has room for both forms: `groups` with `nextCursor` when the request set `all`, otherwise
 * `items` with its counts. A false `hasMore` isn't the end while `settlementStatus` is "settling",
 * because further results can still appear; only "settled" ends the asking.
 */
export const FetchRoutineListeningResultsResponse = message('FetchRoutineListeningResultsResponse', {
  listeningId: plain(1, string),
  recapId: optional(2, string),
  groups: repeated(12, RoutineListeningResultGroup),
  nextCursor: plain(13, string),
  routineId: optional(10, string),
  items: repeated(11, RoutineListeningResult),
  total: plain(4, uint64),
  offset: plain(5, uint64),
  limit: plain(6, uint64),
  hasMore: plain(7, bool),
  /** "settling" while more may come, then "settled". */
  settlementStatus: plain(8, string),
  error: plain(9, string),
});
export type FetchRoutineListeningResultsResponse = Of<typeof FetchRoutineListeningResultsResponse>;

/**
 * A short form for the list of routines, without content. The `outputId` leads to the full
 * `RoutineListeningResult`.
 */
export const RoutineListeningListOutput = message('RoutineListeningListOutput', {
  runId: plain(1, string),
  outputId: plain(2, string),
  title: plain(3, string),
  createdAt: plain(4, int64),
});

/**
 * `category` tells where to show the routine in this listening and is a field apart from `status`.
 * `latestOutput` and `lastOutputAt` are optional, so an entry can come without any output.
 */
export const RoutineListeningListEntry = message('RoutineListeningListEntry', {
  id: plain(1, string),
  /** "listening" for one that works in it, "paused", or "background". */
  category: plain(2, string),
  name: plain(3, string),
  tagline: plain(4, string),
  icon: plain(5, string),
  iconUrl: plain(6, string),
  isBuiltin: plain(7, bool),
  status: plain(8, string),
  chatId: optional(9, int64),
  lastOutputAt: optional(10, int64),
  pausedAt: optional(11, int64),
  hasUnread: plain(12, bool),
  unreadCount: plain(13, uint64),
  latestOutput: optional(14, RoutineListeningListOutput),
});
export type RoutineListeningListEntry = Of<typeof RoutineListeningListEntry>;

/**
 * Takes the listening's own id only. The id of its chat, which the recap requests accept instead,
 * has no field here.
 */
export const FetchRoutineListeningListRequest = message('FetchRoutineListeningListRequest', { listeningId: plain(1, string) });
/**
 * Repeats `listeningId`, so an answer that arrives late can be dropped when another listening is
 * on screen.
 */
export const FetchRoutineListeningListResponse = message('FetchRoutineListeningListResponse', {
  listeningId: plain(1, string),
  routines: repeated(2, RoutineListeningListEntry),
  error: plain(3, string),
});
export type FetchRoutineListeningListResponse = Of<typeof FetchRoutineListeningListResponse>;

/** A question that a routine at work can answer. */
export const RoutineListeningStarter = message('RoutineListeningStarter', {
  routineId: plain(1, string),
  name: plain(2, string),
  iconUrl: plain(3, string),
  prompt: plain(4, string),
});
export type RoutineListeningStarter = Of<typeof RoutineListeningStarter>;

/**
 * Names no listening, only how many starters are wanted.
 */
export const FetchRoutineListeningStartersRequest = message('FetchRoutineListeningStartersRequest', { limit: plain(1, uint32) });
/**
 * With two `items` and a `pending` of 3, the list isn't complete yet and is worth asking for
 * again. An empty list with `pending` above zero doesn't mean that there are no starters.
 */
export const FetchRoutineListeningStartersResponse = message('FetchRoutineListeningStartersResponse', {
  items: repeated(1, RoutineListeningStarter),
  /** How many are still being written. */
  pending: plain(2, uint32),
  error: plain(3, string),
});
export type FetchRoutineListeningStartersResponse = Of<typeof FetchRoutineListeningStartersResponse>;

/**
 * Ties each pair of request and answer to a number that occurs once in this service. A new call
 * needs a number of its own, and the existing ones have to keep theirs, since both sides must mean
 * the same call by it.
 */
export const Recap = service(11, 'Recap', {
  recapNow: call(1, RecapNowRequest, RecapNowResponse),
  fetchRecapList: call(2, FetchRecapListRequest, FetchRecapListResponse),
  fetchRecapCards: call(3, FetchRecapCardsRequest, FetchRecapCardsResponse),
  markRecapsRead: call(4, MarkRecapsReadRequest, MarkRecapsReadResponse),
  fetchRecapLibrary: call(5, FetchRecapLibraryRequest, FetchRecapLibraryResponse),
  fetchRecapArtifact: call(6, FetchRecapArtifactRequest, FetchRecapArtifactResponse),
  fetchRecapFishbone: call(7, FetchRecapFishboneRequest, FetchRecapFishboneResponse),
  fetchRoutineListeningResults: call(8, FetchRoutineListeningResultsRequest, FetchRoutineListeningResultsResponse),
  readCachedRecapLibrary: call(9, FetchRecapLibraryRequest, ReadCachedRecapLibraryResponse),
  fetchRecapArtifactSelection: call(10, FetchRecapArtifactSelectionRequest, FetchRecapArtifactSelectionResponse),
  editRecap: call(11, EditRecapRequest, EditRecapResponse),
  createListeningRecapShare: call(12, CreateListeningRecapShareRequest, CreateListeningRecapShareResponse),
  fetchRoutineListeningList: call(13, FetchRoutineListeningListRequest, FetchRoutineListeningListResponse),
  fetchRoutineListeningStarters: call(14, FetchRoutineListeningStartersRequest, FetchRoutineListeningStartersResponse),
});
