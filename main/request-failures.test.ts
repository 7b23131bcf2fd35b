import { beforeEach, expect, it, vi } from 'vitest';
import type { SignInState } from '../common/sign-in.ts';
import type { PageDocument } from '../platform/desktop/api.ts';
import * as analytics from './analytics/analytics.ts';
import type { RequestRegistry } from './bridge/requests.ts';
import { registerChatIpc } from './chat/requests.ts';
import { registerDictionaryIpc } from './dictionary/requests.ts';
import { registerResourceSdkIpc, registerResourceUploadIpc } from './files/requests.ts';
import { registerListeningEffortIpc } from './listening/effort-requests.ts';
import type { ZeluClient } from './native/client.ts';
import { registerRecapIpc } from './recaps/requests.ts';
import { registerRoutineIpc } from './routines/requests.ts';
import { registerTimelineIpc } from './timeline/requests.ts';

const report = vi.spyOn(analytics, 'captureMainException').mockImplementation(() => {});
beforeEach(() => report.mockClear());

/** A native service that has gone. */
const noService = new Proxy({}, { get: () => () => Promise.reject(new Error('no service')) });
const client = new Proxy({}, { get: () => noService }) as ZeluClient;

const handlers = new Map<string, (payload: unknown, sender: PageDocument) => unknown>();
const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
registerChatIpc(requests, client);
registerTimelineIpc(requests, client);
registerRecapIpc(requests, client);
registerRoutineIpc(requests, client);
registerResourceUploadIpc(requests, client);
registerResourceSdkIpc(requests, { getState: () => ({}) as SignInState, subscribe: () => () => {} }, client);
registerDictionaryIpc(requests, client, { showSaveDialog: async () => undefined });
registerListeningEffortIpc(requests, client);
const ask = (channel: string, payload: unknown) => handlers.get(channel)?.(payload, { id: 1 } as PageDocument);

const chatId = '7';
const content = new Uint8Array(1);
const edit = { chatId, title: '', summary: '', body: '', updatedAt: 0 };
const upload = { content, fileName: 'a', resType: 'b', resFrom: 'c', resFromId: '1' };

/** Each request with something that it accepts. One without a refusal accepts everything. */
it.each<[channel: string, payload: object, origin: string, refusal?: string, message?: string]>([
  ['chat.createSession', { chatType: 'main_chat' }, 'chat-create-session', 'invalid-chat-type: invalid chat creation request'],
  ['chat.renameSession', { chatId, title: '' }, 'chat-rename-session', 'rejected: invalid chat rename request'],
  ['chat.deleteSession', { chatId }, 'chat-delete-session', 'rejected: invalid chat delete request'],
  ['chat.markSessionRead', { chatId }, 'chat-mark-session-read', 'rejected: invalid chat mark-read request'],
  ['chat.loadMore', {}, 'chat-load-more'],
  ['chat.loadGap', { chatId, gapToken: 'a' }, 'chat-load-gap', 'invalid: invalid chat gap request'],
  ['chat.sendMessage', { chatId, text: '' }, 'chat-send-message', 'invalid: invalid chat message request'],
  ['chat.interruptSend', { chatId }, 'chat-interrupt-send', 'invalid: invalid chat id'],
  ['timeline.loadOlder', { chatId }, 'timeline-load-older', 'invalid: invalid timeline load-older request'],
  ['timeline.createCapture', { chatId, captureType: 'note' }, 'timeline-create-capture', 'invalid: invalid quick-capture request'],
  [
    'timeline.uploadCapture',
    { chatId, captureType: 'file', fileName: 'a', content },
    'timeline-upload-capture',
    'invalid: invalid quick-capture upload request',
  ],
  ['timeline.fetchCaptureList', { listeningId: '1' }, 'timeline-fetch-capture-list', 'invalid: invalid quick-capture list request'],
  ['timeline.fetchRows', { chatId }, 'timeline-fetch-rows', 'invalid: invalid timeline fetch-rows request'],
  ['recap.fetchList', { chatId }, 'recap-fetch-list', 'invalid: invalid recap list request'],
  ['recap.recapNow', { chatId }, 'recap-now', 'invalid: invalid recap-now request'],
  ['recap.readForEdit', { chatId }, 'recap-read-for-edit', 'invalid: invalid recap edit target'],
  ['recap.edit', edit, 'recap-edit', 'invalid: invalid recap edit request'],
  ['recap.fetchRoutineList', { chatId }, 'recap-fetch-routine-list', 'invalid: invalid routine list request'],
  ['recap.fetchRoutineStarters', { limit: 1 }, 'recap-fetch-routine-starters', 'invalid: invalid routine starters request'],
  ['recap.fetchRoutineResults', { chatId }, 'recap-fetch-routine-results', 'invalid: invalid routine results request'],
  ['routine.list', {}, 'routine-list'],
  [
    'routine.enableTemplate',
    { templateId: 'a', enableRequestId: 'b' },
    'routine-enable-template',
    'invalid: invalid routine template request',
  ],
  ['routine.updateStatus', { id: 'a', status: 'paused' }, 'routine-update-status', 'invalid: invalid routine status request'],
  ['routine.fetchArtifacts', { id: 'a' }, 'routine-fetch-artifacts', 'invalid: Routine id is missing', 'Routine artifacts are unavailable'],
  ['resource.upload', upload, 'resource-upload', 'invalid: the upload request is malformed or exceeds the size limit'],
  ['resource.detail', { resourceId: 'a' }, 'resource-detail', 'invalid: resource id is missing'],
  ['resource.screenshot', { resourceId: 'a' }, 'resource-screenshot', 'invalid: resource id is missing'],
  ['dictionary.correctText', { target: { kind: 'insight' } }, 'dictionary-correct-text'],
  ['listening.fetchEffort', {}, 'listening-effort-fetch', 'invalid_arguments: invalid effort fetch request'],
  ['listening.updateEffort', {}, 'listening-effort-update', 'invalid_arguments: invalid effort update request'],
])(
  '%s reports a failure under its own name, and a refusal not at all',
  async (channel, payload, origin, refusal, message = 'no service') => {
    if (refusal) {
      const [reason, complaint] = refusal.split(': ');
      expect(await ask(channel, 'nonsense')).toMatchObject({ ok: false, reason, message: complaint });
      expect(report).not.toHaveBeenCalled();
    }
    expect(await ask(channel, payload)).toMatchObject({ ok: false, reason: 'unavailable', message });
    expect(report.mock.calls).toEqual([[expect.anything(), { error_origin: origin }]]);
  },
);
