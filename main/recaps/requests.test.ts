import { expect, it, vi } from 'vitest';
import {
  EditRecapResponse,
  FetchRecapCardsResponse,
  FetchRecapListResponse,
  RecapCard,
  RecapListRow,
  RecapNowResponse,
} from '../../common/services/recap.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { registerRecapIpc } from './requests.ts';

const SESSION = { recapId: '', status: 'ready' };

function setUp({ list = {}, cards = {}, edit = {}, now = {} } = {}) {
  const recap = {
    fetchRecapList: vi.fn(async () => FetchRecapListResponse.create(list)),
    fetchRecapCards: vi.fn(async () => FetchRecapCardsResponse.create(cards)),
    editRecap: vi.fn(async () => EditRecapResponse.create(edit)),
    recapNow: vi.fn(async () => RecapNowResponse.create(now)),
  };
  const handlers = new Map<string, (payload: unknown, sender: PageDocument) => unknown>();
  const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
  registerRecapIpc(requests, { recap, timeline: {} } as unknown as ZeluClient);
  return { recap, ask: async (name: string, payload?: unknown) => handlers.get(`recap.${name}`)?.(payload, {} as PageDocument) };
}

const edit = { chatId: '1', title: '', summary: '', body: '', updatedAt: 0 };

it.each([
  ['fetchList', {}],
  ['recapNow', { chatId: 1 }],
  ['readForEdit', { chatId: '1', recapId: ' ' }],
  ['readForEdit', { chatId: '1', recapId: null }],
  ['edit', { ...edit, updatedAt: -1 }],
  ['edit', { ...edit, updatedAt: 2 ** 53 }],
  ['edit', { ...edit, title: undefined }],
])('refuses %s of %o without asking the service', async (name, payload) => {
  const { ask, recap } = setUp();
  expect(await ask(name, payload)).toMatchObject({ ok: false, reason: 'invalid' });
  for (const method of Object.values(recap)) expect(method).not.toHaveBeenCalled();
});

it.each([
  ['its number', '007', { cards: [RecapCard.create({ listeningChatId: '12' })] }, 12],
  ['nothing for no listening', '000', { cards: [RecapCard.create({ listeningChatId: '12' })] }, undefined],
  ['nothing for a number', 7, { cards: [RecapCard.create({ listeningChatId: '12' })] }, undefined],
  ['nothing without a card', '7', {}, undefined],
  ['nothing for a card without a chat', '7', { cards: [RecapCard.create({})] }, undefined],
  ['nothing after a refusal', '7', { cards: [RecapCard.create({ listeningChatId: '12' })], error: 'closed' }, undefined],
])("answers %s when asked for a listening's chat", async (_, listeningId, cards, chat) => {
  expect(await setUp({ cards }).ask('resolveListeningChat', listeningId)).toBe(chat);
});

it('reads a recap with the time that its edit must name', async () => {
  const cards = { cards: [RecapCard.create({ ...SESSION, headline: 'Budget', summary: 'Less.', body: '## Now' })] };
  const list = { items: [RecapListRow.create({ recapId: '4' }), RecapListRow.create({ ...SESSION, updatedAt: 9 })] };
  const { ask, recap } = setUp({ list, cards });
  const snapshot = { title: 'Budget', summary: 'Less.', body: '## Now', updatedAt: 9 };
  expect(await ask('readForEdit', { chatId: '1' })).toEqual({ ok: true, snapshot });
  expect(recap.fetchRecapCards).toHaveBeenCalledWith({ listeningId: '', chatId: '1', recapIds: [] });
});

it.each([
  ['not_found', 'recap not found', {}],
  ['not_ready', 'recap is not ready', { list: { items: [RecapListRow.create({ recapId: '', status: 'processing' })] } }],
  ['not_found', 'recap card not found', { list: { items: [RecapListRow.create(SESSION)] } }],
  ['rejected', 'closed', { list: { error: 'closed', items: [RecapListRow.create(SESSION)] } }],
])('reads nothing for an edit: %s, %s', async (reason, message, answers) => {
  expect(await setUp(answers).ask('readForEdit', { chatId: '1' })).toEqual({ ok: false, reason, message });
});

it.each([
  ['conflict', 'conflict'],
  ['storage', 'rejected'],
  ['', 'rejected'],
])('tells an edit refused as "%s" as "%s"', async (reason, told) => {
  const { ask } = setUp({ edit: { error: 'no', reason } });
  expect(await ask('edit', edit)).toEqual({ ok: false, reason: told, message: 'no' });
});

it('tells why there is no recap now, where the service says it', async () => {
  const refused = { ok: false, reason: 'rejected', message: 'no' };
  const ask = (now: object) => setUp({ now }).ask('recapNow', { chatId: '1' });
  expect(await ask({ error: 'no', reason: 'too_short' })).toEqual({ ...refused, rejectionReason: 'too_short' });
  expect(await ask({ error: 'no' })).toEqual(refused);
  expect(await ask({ status: 'processing', recapId: '5' })).toEqual({ ok: true, status: 'processing', recapId: '5' });
});
