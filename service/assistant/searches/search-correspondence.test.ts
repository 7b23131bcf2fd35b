import { expect, it } from 'vitest';
import type { App } from '../../connectors/apps.ts';
import { missingApp, searchCorrespondence } from './search-correspondence.ts';

const askedWith = (connected: readonly string[], text: string) =>
  missingApp(text, 1, { connectors: { isConnected: (_: number, { name }: App) => connected.includes(name) } as never });

it.each([
  ['What did the caterer write about the price?', 'gmail'],
  ['Has Anna sent the contract?', 'gmail'],
  ['Which hotel did Ben’s brother email me about?', 'gmail'],
  ['What does the last mail from Ben say?', 'gmail'],
  ['Are there any emails about the budget?', 'gmail'],
  ['What was said in Slack about the launch?', 'slack'],
  ['What is Ben’s email?', undefined],
  ['What is Ben’s email address?', undefined],
  ['What did I write about Lisbon?', undefined],
  ['When does the ferry leave?', undefined],
])('%s', (text, app) => {
  expect(askedWith([], text)).toBe(app);
  expect(askedWith(['gmail', 'slack'], text)).toBeUndefined();
});

it('offers no other app to somebody who has connected one that may hold the answer', () => {
  expect(askedWith(['slack'], 'What did the caterer write?')).toBeUndefined();
  expect(askedWith(['slack'], 'Is there something in my inbox about it?')).toBe('gmail');
});

it('tells the newest mails to somebody who asks for nothing that they hold', () => {
  const mail = {
    id: 1,
    app: 'gmail',
    sentAt: Date.parse('2026-05-04') / 1000,
    sender: 'b@example.com',
    senderName: 'Ben',
    place: '',
    text: 'Hi',
  };
  const newest = (_: number, limit: number, from: number, to: number) =>
    [mail].slice(0, limit).filter(({ sentAt }) => sentAt >= from && sentAt < to);
  const correspondence = { newest, search: () => [] };
  const ask = (text: string, ...words: string[]) => {
    const inquiry = { account: 1, text, words, now: Date.parse('2026-05-05T12:00Z') / 1000, timeZone: 'UTC', chat: 0 };
    return searchCorrespondence.find(inquiry, { correspondence } as never).length;
  };
  expect([ask('What does the last mail say?', 'last', 'mail'), ask('Any mails yesterday?', 'mails', 'yesterday')]).toEqual([1, 1]);
  expect([ask('Any mails today?', 'mails', 'today'), ask('Any mails about Lisbon?', 'mails', 'lisbon')]).toEqual([0, 0]);
});
