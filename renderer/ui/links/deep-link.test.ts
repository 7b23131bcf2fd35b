import { expect, it } from 'vitest';
import { type DeepLinkTarget, type DetailType, describeDeepLink, isZeluDeepLink, parseDeepLink } from './deep-link.ts';

const detail = (type: DetailType, id: string, title?: string): DeepLinkTarget => ({
  kind: 'detail',
  detail: { type, id, ...(title && { title }) },
});
const route = (name: string) => ({ kind: 'route', route: name });
const action = (name: string, params: Record<string, string> = {}) => ({ kind: 'action', name, params: new Map(Object.entries(params)) });

it.each<[string, unknown]>([
  // Scheme and splitting
  ['  ZELU://Task/abc  ', detail('task', 'abc')],
  ['zelu:///task//t1', detail('task', 't1')],
  ['zelu:task/t1', null],
  ['zelu://', null],
  ['zelu://?id=1', null],
  ['zelu://unknown/x', null],
  ['zelu://constructor', null],
  ['https://task/t1', null],
  ['zelu://task/t1#t9', detail('task', 't1')],

  // Places
  ['zelu://task', route('for-you')],
  ['zelu://todo', route('for-you')],
  ['zelu://For_You', route('for-you')],
  ['zelu://home', route('for-you')],
  ['zelu://topic', route('memory.topic')],
  ['zelu://sidekick', route('sidekick')],
  ['zelu://memory', route('memory')],
  ['zelu://memory/chronicle', route('memory')],
  ['zelu://memory/person/p1', route('memory')],
  ['zelu://memory/files', route('memory.file')],
  ['zelu://memory/about_you', route('memory.about-you')],
  ['zelu://settings', { kind: 'settings' }],
  ['zelu://settings/other', { kind: 'settings' }],
  ['zelu://settings/connectors', { kind: 'settings', section: 'connectors' }],
  ['zelu://profile', { kind: 'settings', section: 'account' }],

  // One entity
  ['zelu://task/detail/t1', detail('task', 't1')],
  ['zelu://tasks/preview/t1', detail('task', 't1')],
  ['zelu://task/detail', route('for-you')],
  ['zelu://task/t1?id=t2', detail('task', 't2')],
  ['zelu://task?id=%20&task_id=t5', detail('task', 't5')],
  ['zelu://task?id=a&id=b', detail('task', 'b')],
  ['zelu://resource/r1', null],
  ['zelu://resource?resource_id=r1&title=Notes', detail('resource', 'r1', 'Notes')],
  ['zelu://memory/people/p1?name=Mara', detail('people', 'p1', 'Mara')],
  ['zelu://memory/topics/detail/t1', detail('topic', 't1')],
  ['zelu://memory/skill?id=a&skill_id=b', detail('skill', 'b')],

  // Escapes: paths are split first and decoded twice, query values once
  ['zelu://task/a%2Fb', detail('task', 'a/b')],
  ['zelu://task/a+b', detail('task', 'a b')],
  ['zelu://task/a%2520b', detail('task', 'a b')],
  ['zelu://task?id=a%2520b', detail('task', 'a%20b')],
  ['zelu://task/a%ZZb', detail('task', 'a%ZZb')],
  ['zelu://task/a+b%FF', detail('task', 'a+b%FF')],

  // Messages
  ['zelu://action/message?q=hello+world', { kind: 'message', text: 'hello world' }],
  ['zelu://action/message?text=a&hidden_text=b&chat_id=0x10', { kind: 'message', text: 'a', hiddenText: 'b', chatId: 16 }],
  ['zelu://action/message?chat_id=1', null],
  ['zelu://action/message?q=a&chat_id=0', null],
  ['zelu://action/message?q=a&chat_id=-3', null],
  ['zelu://action/message?q=a&chat_id=2.5', null],
  ['zelu://action/message?q=a&chat_id=9007199254740992', null],

  // Tasks and cards
  ['zelu://action', null],
  ['zelu://action/task_accept?id=T1', { kind: 'task-action', action: 'accept', idStr: 'T1' }],
  ['zelu://action/task-view?idStr=T1&title=X', detail('task', 'T1')],
  ['zelu://action/task-archive?id=T1', action('task-archive', { id: 'T1' })],
  ['zelu://action/task-accept', action('task-accept')],
  [
    'zelu://action/approve?chat_id=7&card_id=c9&selection=a,%20b,,c',
    { kind: 'card-action', chatId: 7, cardId: 'c9', button: 'approve', selection: ['a', 'b', 'c'] },
  ],
  [
    'zelu://action/card-action?chatId=-1.5&cardId=c9&cta=go',
    { kind: 'card-action', chatId: -1.5, cardId: 'c9', button: 'go', selection: [] },
  ],
  ['zelu://action/card?chat_id=7&card_id=c9', action('card', { chat_id: '7', card_id: 'c9' })],
  ['zelu://action/approve?card_id=c9', action('approve', { card_id: 'c9' })],
  ['zelu://action/approve?chat_id=Infinity&card_id=c9', action('approve', { chat_id: 'Infinity', card_id: 'c9' })],
  ['zelu://action/connect?toolkit=mail&&=x&note', action('connect', { toolkit: 'mail', note: '' })],
  ['zelu://listening-chat?a=%20b', action('listening-chat', { a: ' b' })],

  // Recaps, shares, handoffs
  ['zelu://listening/recap?listening_chat_id=42&recap_id=r1', { kind: 'listening-recap', chatId: 42, recapId: 'r1' }],
  ['zelu://listening/recap?listening_chat_id=0', null],
  ['zelu://listening/recap', null],
  ['zelu://listening?listening_chat_id=42', null],
  ['zelu://routine-share?k=abc_DEF-123', { kind: 'routine-share', token: 'abc_DEF-123' }],
  ['zelu://routine-share?k=a.b', null],
  ['zelu://routine-share?k=a%2Fb', null],
  [`zelu://routine-share?k=${'a'.repeat(129)}`, null],
  ['zelu://routine-share/abc', null],
  ['zelu://agent-connect?request=h1', { kind: 'agent-connect', handoff: 'h1' }],
  ['zelu://agent-connect/h1', null],
])('reads %s', (link, target) => {
  expect(parseDeepLink(link)).toStrictEqual(target);
});

it('takes nothing but text', () => {
  expect([undefined, null, 7, {}, ['zelu://task/t1']].map(parseDeepLink)).toEqual([null, null, null, null, null]);
  expect([undefined, '', ' Zelu://x', 'zelu:x'].map(isZeluDeepLink)).toEqual([false, false, true, false]);
});

it.each([
  ['zelu://nowhere', 'unrecognized'],
  ['zelu://home', 'route:for-you'],
  ['zelu://task/t1', 'detail:task#t1'],
  ['zelu://task/t1%0Aforged', 'detail:task#t1 forged'],
  ['zelu://action/task-done?id=t1', 'task-action:done id_str=t1'],
  ['zelu://action/message?q=hello&hidden_text=secret', 'message:len=5+hidden'],
  ['zelu://action/go?chat_id=12.0&card_id=c', 'card-action:go card=c chat=12'],
  ['zelu://action/card?chat_id=12&card_id=c&button=zelu%3A%2F%2Faction%2Fmessage%3Fq%3Dhello', 'card-action:message:len=5 card=c chat=12'],
  ['zelu://action/connect?toolkit=mail', 'action:connect'],
  ['zelu://routine-share?k=secret', 'routine-share'],
  ['zelu://settings', 'settings:default'],
])('logs %s as %s', (link, line) => {
  expect(describeDeepLink(parseDeepLink(link))).toBe(line);
});
