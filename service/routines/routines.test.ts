import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type ChatSessionBatch, SendChatMessageRequest } from '../../common/services/chat/chat.ts';
import { Broker } from '../broker.ts';
import { Chats } from '../chat/chats.ts';
import { Conversations } from '../chat/conversations.ts';
import { speakAsAsked } from '../i18n/spoken-language.ts';
import { openStore, type Store } from '../store.ts';
import { routineCard } from './routine-card.ts';
import { Routines } from './routines.ts';
import { ROUTINE_TEMPLATES } from './templates.ts';

const ACCOUNT = 1;
const BRIEF = { templateId: 'morning-brief', enableRequestId: 'once' };
const BRIEF_TEMPLATE = ROUTINE_TEMPLATES.find(({ templateId }) => templateId === BRIEF.templateId)!;
let directory: string;
let store: Store;
let chats: Chats;
let routines: Routines;
let events: string[];

beforeEach(() => {
  // A Wednesday, in the morning in Lisbon.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-30T11:05:00Z') });
  directory = mkdtempSync(join(tmpdir(), 'zelu-routines-'));
  store = openStore(directory);
  store.exec('CREATE TABLE account (id INTEGER PRIMARY KEY); INSERT INTO account VALUES (1), (2)');
  const broker = new Broker(store, () => {});
  events = [];
  broker.subscribe(ACCOUNT, ({ module, case: $case, objectId }) => events.push(`${module} ${objectId} ${$case}`));
  chats = new Chats(store, broker);
  routines = new Routines(store, broker, chats);
});
afterEach(() => {
  vi.useRealTimers();
  store.close();
  rmSync(directory, { recursive: true });
});

it('makes one routine for a repeated request, and none for an unknown template', () => {
  const first = routines.enable(ACCOUNT, BRIEF);
  expect(routines.enable(ACCOUNT, BRIEF)).toEqual(first);
  expect(routines.enable(2, BRIEF)?.id).not.toBe(first?.id);
  expect(routines.enable(ACCOUNT, { templateId: 'unknown', enableRequestId: 'twice' })).toBeUndefined();
  expect(routines.setStatus(ACCOUNT, '1', 'paused')).toMatchObject({ status: 'paused', pausedAt: expect.any(Number) });
  expect(routines.setStatus(2, '1', 'active')).toBeUndefined();
  expect(routines.setStatus(ACCOUNT, '1', 'closed')).toMatchObject({ status: 'closed' });
  expect(routines.setStatus(ACCOUNT, '1', 'active')).toBeUndefined();
  expect(routines.list(ACCOUNT)).toEqual([]);
  expect(events).toEqual(['chat 1 created', 'sidekick 1 statusChanged', 'sidekick 1 statusChanged', 'sidekick 1 statusChanged']);
});

it('gives a routine one chat when it becomes active, and keeps that when the routine is deleted', () => {
  const { id } = routines.draft(ACCOUNT, BRIEF_TEMPLATE, 'message 1');
  expect(routines.draft(ACCOUNT, BRIEF_TEMPLATE, 'message 2').id).toBe(id);
  expect(chats.list(ACCOUNT, 9)).toEqual([]);

  const { chatId } = routines.setStatus(ACCOUNT, id, 'active')!;
  const listed = () => chats.list(ACCOUNT, 9).map((chat) => [chat.id, chat.type, chat.title, routines.referTo(chat)?.capabilities]);
  expect(listed()).toEqual([[chatId, 'routine_chat', 'Morning brief', { builtin: '', canPause: true, canDelete: true }]]);
  routines.setStatus(ACCOUNT, id, 'paused');
  routines.setStatus(ACCOUNT, id, 'active');
  expect(routines.openChat(ACCOUNT, id)).toMatchObject({ id: chatId });
  expect(routines.openChat(2, id)).toBeUndefined();

  // A chat that the user has deleted begins anew, under its name.
  chats.delete(chats.find(ACCOUNT, chatId)!);
  expect(listed()).toEqual([]);
  expect(routines.openChat(ACCOUNT, id)).toMatchObject({ id: chatId, title: 'Morning brief', is_listed: 1 });

  routines.setStatus(ACCOUNT, id, 'closed');
  expect(listed()).toEqual([[chatId, 'routine_chat', 'Morning brief', { builtin: '', canPause: false, canDelete: false }]]);
});

it('shows routines in chats as they stand, also where they are being read', () => {
  const assistant = { answer: async () => {} };
  const files = { find: () => undefined };
  const conversations = new Conversations({ chats, routines, assistant, files, takeFailure: () => false, pace: () => undefined });
  routines.onChange((account, id) => conversations.tellRoutine(account, id));
  const { id } = routines.draft(ACCOUNT, BRIEF_TEMPLATE, 'message 1');
  const chat = chats.create(ACCOUNT, { type: 'main_chat' });
  const other = { cardId: 'other', type: 'SidekickCard', props: { id, status: 'draft' } };
  chats.messages.add(chat, { text: 'Here it is', cardsJson: [JSON.stringify(routineCard('card', id)), JSON.stringify(other)] });

  const states = ({ events }: ChatSessionBatch) =>
    events.flatMap(({ kind }) =>
      kind?.$case === 'messageChanged' ? kind.messageChanged.message!.cardsJson.map((card) => JSON.parse(card).props.status) : [],
    );
  const told: unknown[] = [];
  conversations.open(chat, 'ada', 0, (batch) => told.push([states(batch), batch.details?.routineRef?.name]));
  const { chatId } = routines.setStatus(ACCOUNT, id, 'active')!;
  conversations.open(chats.find(ACCOUNT, chatId)!, 'ada', 0, (batch) => told.push(batch.details?.routineRef?.capabilities?.canPause));
  routines.setStatus(ACCOUNT, id, 'closed');
  expect(told).toEqual([[['draft', 'draft'], undefined], [['active', 'draft'], undefined], true, [['closed', 'draft'], undefined], false]);

  // Its chat keeps that name, also when the user clears it and writes on.
  chats.delete(chats.find(ACCOUNT, chatId)!);
  conversations.send(chats.find(ACCOUNT, chatId)!, { id: 'ada', timezone: '' }, SendChatMessageRequest.create({ text: 'Hello' }));
  expect(chats.find(ACCOUNT, chatId)).toMatchObject({ title: 'Morning brief', is_listed: 1 });
});

it('offers a draft in the language of whoever looks, and keeps the name that it is turned on with', () => {
  const { id } = speakAsAsked('en', () => routines.draft(ACCOUNT, BRIEF_TEMPLATE, 'message 1'));
  const nameIn = (language: string) => speakAsAsked(language, () => routines.find(ACCOUNT, id)?.name);
  expect(['en', 'ja', 'de'].map(nameIn)).toEqual(['Morning brief', '朝のまとめ', 'Morgenüberblick']);
  speakAsAsked('de', () => routines.setStatus(ACCOUNT, id, 'active'));
  expect(['en', 'ja'].map(nameIn)).toEqual(['Morgenüberblick', 'Morgenüberblick']);
  expect(chats.findOfRoutine(ACCOUNT, id)?.title).toBe('Morgenüberblick');
  // The assistant says it in English, and reads it again; pages show it in their own language.
  expect([routines.find(ACCOUNT, id), routines.find(ACCOUNT, id, 'de')].map((entry) => entry?.triggerText)).toEqual([
    'Weekdays at 8:00 am',
    'Werktags um 8:00 am',
  ]);
});
