import { bool, int32, int64, message, type Of, optional, plain, repeated, string } from '../../messages.ts';
import { ChatMessageSourceKind } from '../../native-enumerations.ts';

export { ChatMessageSourceKind };

/** One message of a chat, and what it names. Times are in seconds unless a name says otherwise. */

/** The beginnings of message ids that say what the message is; all other ids are plain. */
export const PENDING_PREFIX = 'pending:';
export const TOOLS_PREFIX = 'tools:';

export const ChatMessageTool = message('ChatMessageTool', {
  id: plain(1, string),
  name: plain(2, string),
  /** Pages show a readable form of the name where it is empty. */
  title: plain(3, string),
  category: plain(4, string),
  icon: plain(5, string),
  summary: plain(6, string),
  /** "calling", then "finish". */
  status: plain(7, string),
  desc: plain(8, string),
});
export type ChatMessageTool = Of<typeof ChatMessageTool>;

export const ChatMessageSource = message('ChatMessageSource', {
  kind: plain(1, ChatMessageSourceKind),
  fromChatId: plain(2, string),
  fromChatType: plain(3, string),
  fromChatTitle: plain(4, string),
  fromMessageId: plain(5, string),
  typed: plain(6, bool),
  listeningId: plain(7, string),
  listeningTitle: plain(8, string),
  listeningStartedAt: plain(9, int64),
  /** Stands in for an absent or empty `triggerKind`. */
  trigger: plain(10, string),
  viaRoutineId: optional(11, string),
  triggerKind: optional(12, string),
  triggerText: optional(13, string),
  phase: optional(14, string),
});
export type ChatMessageSource = Of<typeof ChatMessageSource>;

export const ChatMessageListening = message('ChatMessageListening', {
  listeningId: plain(1, string),
  title: plain(2, string),
  startedAt: plain(3, int64),
});
export type ChatMessageListening = Of<typeof ChatMessageListening>;

export const ChatMessageArtifactReference = message('ChatMessageArtifactReference', {
  type: plain(1, string),
  chatId: plain(2, string),
  action: plain(3, string),
});
export type ChatMessageArtifactReference = Of<typeof ChatMessageArtifactReference>;

/** What the system attached to a message. */
export const ChatMessageSystem = message('ChatMessageSystem', {
  type: plain(1, string),
  listeningChatId: plain(2, string),
  onboardingChatId: plain(3, string),
  /** "done" when what the message tells of has ended. */
  status: plain(4, string),
  startAt: plain(5, int64),
  endAt: plain(6, int64),
  listeningMessageCount: plain(7, int64),
  onboardingMessageCount: plain(8, int64),
  title: plain(9, string),
  sidekickId: plain(10, string),
  sidekickName: plain(11, string),
  proactive: plain(12, bool),
  collapseKey: plain(13, string),
  recapId: optional(14, string),
  episodeId: optional(15, string),
  topicId: optional(16, string),
  momentId: optional(17, string),
  eventType: optional(18, string),
  changeReason: optional(19, string),
  changeLevel: optional(20, string),
  displayType: optional(21, string),
  summary: optional(22, string),
  artifact: optional(23, ChatMessageArtifactReference),
  proactiveRunId: optional(24, string),
  outputRef: optional(25, string),
  outputType: optional(26, string),
  clueType: optional(27, string),
});
export type ChatMessageSystem = Of<typeof ChatMessageSystem>;

/** The routine that a message addresses. */
export const ChatMessageSidekickIntent = message('ChatMessageSidekickIntent', {
  sidekickId: plain(1, string),
  name: plain(2, string),
});
export type ChatMessageSidekickIntent = Of<typeof ChatMessageSidekickIntent>;

/** The page that the user asked from. */
export const ChatPageContext = message('ChatPageContext', {
  page: plain(1, string),
  /** An object that identifies the page's subject. */
  snapshotJson: plain(2, string),
});
export type ChatPageContext = Of<typeof ChatPageContext>;

export const ChatEditorContext = message('ChatEditorContext', {
  viewJson: plain(1, string),
  selectionJson: plain(2, string),
  /** "annotate" or "edit_selection". */
  quickAction: plain(3, string),
});
export type ChatEditorContext = Of<typeof ChatEditorContext>;

/** What a message refers to. It is sent with a message and comes back inside it. */
export const ChatMessageReference = message('ChatMessageReference', {
  quotedText: plain(1, string),
  /** These are also the files attached to the message. */
  resourceIds: repeated(2, string),
  todoIds: repeated(3, string),
  taskIds: repeated(4, string),
  topicIds: repeated(5, string),
  eventIds: repeated(6, string),
  profileIds: repeated(7, string),
  skillIds: repeated(8, string),
  skillEditId: optional(9, string),
  view: optional(10, ChatPageContext),
  editor: optional(11, ChatEditorContext),
  insightIds: repeated(12, string),
  routineIds: repeated(13, string),
  outputIds: repeated(14, string),
  homeContentJson: optional(15, string),
});
export type ChatMessageReference = Of<typeof ChatMessageReference>;

export const ChatMessage = message('ChatMessage', {
  id: plain(1, string),
  /** "user" or "assistant". */
  role: plain(3, string),
  text: plain(4, string),
  thinking: plain(5, string),
  thinkingMs: plain(6, int64),
  cardsJson: repeated(7, string),
  tools: repeated(8, ChatMessageTool),
  system: optional(9, ChatMessageSystem),
  refer: optional(10, ChatMessageReference),
  sidekickIntent: optional(11, ChatMessageSidekickIntent),
  createAt: plain(12, int64),
  /** Older messages are missing before this one, and can be loaded by this token. */
  gapToken: plain(13, string),
  displayType: plain(14, int32),
  /** Orders the messages of a chat when compared by code units. */
  sortKey: plain(15, string),
  streamingCardIds: repeated(16, string),
  source: optional(17, ChatMessageSource),
  listening: optional(19, ChatMessageListening),
  /** The text still grows. */
  textStreaming: plain(20, bool),
});
export type ChatMessage = Of<typeof ChatMessage>;
