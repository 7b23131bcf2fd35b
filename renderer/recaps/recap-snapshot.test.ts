// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { announceAccountChange } from '../store.ts';
import { normalizeListeningRecapCardData } from './cards/recap-data.ts';
import { persistRecapSnapshot, restoreRecapSnapshot } from './recap-snapshot.ts';

const KEY = 'zelu.recap.snapshot.v1';
const EMPTY = { recapCard: undefined, fishboneGroups: [] };
const recapOf = (chatId: number) => ({
  recapCard: normalizeListeningRecapCardData({
    shell: { listening_chat_id: chatId, status: 'ready', headline: 'Budget', tasks: [] },
    content_ref: { listening_chat_id: chatId, recap_kind: 'session', content_version: 2 },
  }),
  fishboneGroups: [{ id: 'g', title: '', points: [{ id: 'p', title: 'Up', body: '' }] }],
});
const keep = (...chats: number[]) => {
  for (const chat of chats) persistRecapSnapshot(1, chat, recapOf(chat));
};
const stored = () => JSON.parse(localStorage.getItem(KEY) ?? 'null');
const alter = (changes: object) => localStorage.setItem(KEY, JSON.stringify({ ...stored(), ...changes }));

beforeEach(() => {
  vi.stubGlobal('zelu', { app: { version: '2.0' } });
  localStorage.clear();
});

it('keeps the twenty recaps that were last written', () => {
  keep(...Array.from({ length: 20 }, (_, each) => each + 1), 1, 21);
  expect([1, 2, 3, 21].map((chat) => restoreRecapSnapshot(1, chat) !== undefined)).toEqual([true, false, true, true]);
  expect(restoreRecapSnapshot(1, 21)).toEqual(recapOf(21));
});

it('leaves nothing behind when the last one is gone, or the user', () => {
  keep(7);
  persistRecapSnapshot(1, 7, EMPTY);
  expect(localStorage.getItem(KEY)).toBeNull();
  keep(7);
  announceAccountChange();
  expect(localStorage.getItem(KEY)).toBeNull();
});

it.each([
  ['another account', () => alter({ account: 2 })],
  ['another version of the application', () => alter({ version: '1.9' })],
  ['something else', () => localStorage.setItem(KEY, '{')],
])('removes what %s has stored', (_, change) => {
  keep(7);
  change();
  expect([restoreRecapSnapshot(1, 7), localStorage.getItem(KEY)]).toEqual([undefined, null]);
});

it('drops what can’t be read, and a transcript that was stored with a recap', () => {
  keep(7);
  alter({ recaps: [['8', {}], null, [7, { ...recapOf(7), transcript: ['secret'] }]] });
  expect(restoreRecapSnapshot(1, 7)).toEqual(recapOf(7));
  expect(stored().recaps).toEqual([[7, JSON.parse(JSON.stringify(recapOf(7)))]]);
});

it('does without a storage that is full or refuses', () => {
  const refuse = () => {
    throw new Error('refused');
  };
  const storage = { getItem: refuse, setItem: refuse, removeItem: refuse } as unknown as Storage;
  persistRecapSnapshot(1, 7, recapOf(7), storage);
  expect(restoreRecapSnapshot(1, 7, storage)).toBeUndefined();
});
