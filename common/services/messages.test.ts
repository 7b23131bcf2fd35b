import { expect, it } from 'vitest';
import type { Message } from '../messages.ts';
import * as Messages from './messages.ts';

const { AuthPhase, Outcome } = Messages;

/** A message, a record of it, and the bytes that the native runtime exchanges for it. */
function example<T>(type: Message<T>, record: Partial<T>, bytes: string): [string, Message<unknown>, object, string] {
  return [`${type.name} ${JSON.stringify(record)}`, type as Message<unknown>, record, bytes.replaceAll(' ', '')];
}

it.each([
  example(Messages.AuthState, { phase: AuthPhase.AUTH_PHASE_SIGNED_OUT }, '08 02'),
  example(Messages.AuthState, { phase: AuthPhase.AUTH_PHASE_SIGNED_IN, userId: 42, analyticsUserId: 'a' }, '08 03 10 2a 1a 01 61'),
  example(Messages.AuthState, { userId: -1 }, '10 ff ff ff ff ff ff ff ff ff 01'),
  example(Messages.RestoreSessionRequest, {}, ''),
  example(Messages.RestoreSessionRequest, { imported: { refreshToken: 'r', sessionId: 's', userId: 0 } }, '0a 06 0a 01 72 12 01 73'),
  example(Messages.LoginGoogleRequest, { idToken: 't' }, '0a 01 74'),
  example(Messages.LoginGoogleRequest, { idToken: 't', googleGrantId: '' }, '0a 01 74 22 00'),
  example(
    Messages.LoginAppleRequest,
    { idToken: 't', userInfo: { name: { firstName: '', lastName: '' }, email: '' } },
    '0a 01 74 12 02 0a 00',
  ),
  example(Messages.LoginEmailResponse, { error: 42 }, '08 2a'),
  example(Messages.EditProfileRequest, { privacy: { contentReview: { enabled: false } } }, '22 04 0a 02 08 00'),
  example(
    Messages.EditProfileRequest,
    { privacy: { contentReview: { enabled: true, copyLanguage: 'en' } } },
    '22 08 0a 06 08 01 1a 02 65 6e',
  ),
  example(Messages.ContentReviewConsent, { updatedAt: 0 }, '10 00'),
  example(
    Messages.TelemetryEvent,
    { name: 'x', properties: new Map([['k', { value: { $case: 'flag', flag: true } }]]) },
    '0a 01 78 12 07 0a 01 6b 12 02 10 01',
  ),
  example(Messages.TelemetryValue, { value: { $case: 'flag', flag: false } }, '10 00'),
  example(Messages.TelemetryValue, { value: { $case: 'number', number: 1.5 } }, '21 00 00 00 00 00 00 f8 3f'),
  example(Messages.TelemetryValue, { value: { $case: 'integer', integer: -1 } }, '18 ff ff ff ff ff ff ff ff ff 01'),
  example(Messages.UpdateDeviceRequest, { enabled: false }, '10 00'),
  example(Messages.ListDevicesResponse, { error: Outcome.OUTCOME_OK }, '10 01'),
  example(Messages.SaveEntryRequest, { id: 0, term: '' }, '08 00'),
  example(Messages.DeleteEntriesRequest, {}, '0a 00'),
  example(Messages.ListeningRecapTarget, { recapId: '' }, '1a 00'),
  example(Messages.CorrectTextTarget, { kind: { $case: 'insight', insight: { insightId: '' } } }, '12 00'),
  example(Messages.CorrectTextResponse, { error: 1, correctedCount: 2, dictionaryStatus: 2, currentTurnSeq: 0 }, '08 01 20 02 30 02 50 00'),
  example(Messages.FileSyncResponse, {}, ''),
  example(Messages.SubscribeAgentEventsRequest, {}, '0a 00'),
  example(
    Messages.SubscribeAgentEventsRequest,
    { modules: [1, 5, 2, 3, 9, 4, 7, 8, 10, 13, 6, 12, 11] },
    '0a 0d 01 05 02 03 09 04 07 08 0a 0d 06 0c 0b',
  ),
  example(Messages.AgentEventsConnectionState, { phase: 7, lastSeq: 0 }, '08 07 18 00'),
  example(Messages.TaskEvent, { kind: { $case: 'read', read: { read: false } } }, '42 00'),
  example(Messages.TaskEvent, { kind: { $case: 'cardUi', cardUi: {} } }, '4a 00'),
  example(Messages.TaskEvent, { kind: { $case: 'deleted', deleted: {} } }, '5a 00'),
  example(Messages.TaskArtifactAttached, { outputResourceIds: ['a', 'b', 'a'] }, '12 01 61 12 01 62 12 01 61'),
  example(Messages.ChatTurnFinished, { outcome: '' }, '22 00'),
  example(Messages.ChatTurnMemoryReady, { outcome: '' }, ''),
  example(Messages.TodoEvent, { kind: { $case: 'deleted', deleted: {} } }, '3a 00'),
  example(Messages.TodoFields, { type: 'a', content: 'b', deadlineAt: 5 }, '0a 01 61 12 01 62 30 05'),
  example(Messages.TodoReminderDue, { type: 'a', content: 'b', deadlineAt: 5 }, '0a 01 62 10 05 1a 01 61'),
  example(Messages.TopicEvent, { kind: { $case: 'unrecognized', unrecognized: { kind: 'a', dataJson: '' } } }, 'a2 06 03 0a 01 61'),
  example(Messages.ListeningEvent, { kind: { $case: 'timelineItem', timelineItem: Messages.ListeningTimelineItem.create() } }, '82 01 00'),
  example(Messages.ListeningEvent, { kind: { $case: 'effort', effort: Messages.ListeningEffortChanged.create() } }, '9a 01 00'),
  example(Messages.ListeningControlSnapshot, { endAt: 1, listeningId: 'a' }, 'a8 01 01 b2 01 01 61'),
  example(Messages.ListeningBusinessSnapshot, { endAt: 1, listeningId: 'a' }, '40 01 4a 01 61'),
  example(Messages.ListeningRequester, { deviceId: '' }, '0a 00'),
  example(Messages.ListeningSummaryReady, { contentState: '', recapStatus: '' }, '62 00 6a 00'),
  example(Messages.ListeningRecapItem, { contentState: '' }, ''),
  example(Messages.SetListeningMuteRequest, { muted: true }, '08 01'),
  example(
    Messages.ListeningStateEvent,
    {
      phase: Messages.ListeningPhase.LISTENING_PHASE_RECORDING,
      chatId: '42',
      isThisDevice: true,
      controlKind: Messages.ListeningControlKind.LISTENING_CONTROL_KIND_STOP,
      listeningId: '7',
    },
    '08 03 12 02 34 32 18 01 60 04 6a 01 37',
  ),
  example(Messages.ListeningTranscriptEvent, { systemPartialTail: '' }, '1a 00'),
  example(Messages.ListeningTranscriptEvent, {}, ''),
  example(Messages.EditorDraftChanged, { truncatedTurns: 3 }, '20 03'),
  example(Messages.ResourceEvent, { kind: { $case: 'deleted', deleted: { fields: Messages.ResourceFields.create() } } }, '22 02 0a 00'),
  example(Messages.SidekickEvent, { kind: { $case: 'cardUi', cardUi: {} } }, '12 00'),
  example(Messages.CaptureUpdated, { listeningId: 'a' }, '22 01 61'),
  example(Messages.InsightGenerated, { ids: ['a', '', 'b'] }, '1a 01 61 1a 00 1a 01 62'),
  example(Messages.ChatMessage, { id: 'a', cardsJson: [''], textStreaming: true }, '0a 01 61 3a 00 a0 01 01'),
  example(Messages.ChatMessageReference, { quotedText: 'a', skillEditId: '' }, '0a 01 61 4a 00'),
  example(Messages.ChatSessionEvent, { kind: { $case: 'messageRemoved', messageRemoved: { id: '' } } }, '22 00'),
  example(Messages.ChatSessionBatch, { composer: Messages.ChatComposerState.create() }, '12 00'),
  example(Messages.SendChatMessageRequest, { chatId: '7', text: 'hi', hiddenText: '' }, '0a 01 37 12 02 68 69 2a 00'),
  example(Messages.SendChatMessageRequest, { chatId: '7', refer: Messages.ChatMessageReference.create() }, '0a 01 37 32 00'),
  example(
    Messages.ChatListBatch,
    { events: [{ kind: { $case: 'summaryRemoved', summaryRemoved: { chatId: '7' } } }] },
    '0a 05 12 03 0a 01 37',
  ),
  example(Messages.CreateChatSessionRequest, { listeningReplaceActive: false, routineId: '42' }, '10 00 32 02 34 32'),
  example(Messages.MarkChatSessionReadResponse, { error: -1, replyState: 3 }, '08 ff ff ff ff ff ff ff ff ff 01 18 03'),
  example(Messages.UpdateListeningEffortRequest, { listeningId: '7', level: 'light' }, '0a 01 37 12 05 6c 69 67 68 74'),
  example(Messages.ListeningEffortResponse, {}, ''),
  example(Messages.SubscribeTimelineRequest, { chatId: '42', pageSize: 50 }, '10 32 1a 02 34 32'),
  example(Messages.TimelineBatch, { olderBeforeSeq: 0 }, '10 00'),
  example(
    Messages.TimelineBatch,
    { events: [{ kind: { $case: 'statusChanged', statusChanged: { status: 1, message: '', listeningId: '7' } } }] },
    '0a 07 12 05 08 01 1a 01 37',
  ),
  example(Messages.TimelineItem, { id: 'a', isLoading: true, seq: 5, sortSeq: 9 }, '82 01 01 61 88 01 01 08 05 90 01 09'),
  example(Messages.TimelineItem, { id: 'a', detail: { $case: 'detailJson', detailJson: '{}' } }, '82 01 01 61 72 02 7b 7d'),
  example(Messages.TimelineItem, { detail: { $case: 'capture', capture: Messages.TimelineCapture.create() } }, '62 00'),
  example(Messages.ListeningSource, { recapId: '' }, '1a 00'),
  example(Messages.FetchTimelineRowsRequest, { chatId: '42', limit: 1, seqs: [3, 300] }, '20 01 2a 03 03 ac 02 32 02 34 32'),
  example(Messages.FetchQuickCaptureListRequest, { listeningId: '7', recapId: '9' }, '12 01 39 0a 01 37'),
  example(
    Messages.CreateQuickCaptureRequest,
    { captureType: 'highlight', chatId: '42', highlightedAtMs: 0 },
    '12 09 68 69 67 68 6c 69 67 68 74 42 02 34 32 50 00',
  ),
  example(Messages.PushEvent, { kind: { $case: 'banner', banner: Messages.PushBanner.create() } }, '12 00'),
])('%s', (_, type, record, bytes) => {
  expect(Buffer.from(type.encode(type.create(record)).finish()).toString('hex')).toBe(bytes);
  expect(type.decode(Buffer.from(bytes, 'hex'))).toEqual(type.create(record));
});
