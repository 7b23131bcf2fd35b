import { expect, it } from 'vitest';
import type { App } from '../connectors/apps.ts';
import { missingApp } from './search-correspondence.ts';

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
