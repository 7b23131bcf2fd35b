import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { ask } from '../../../tests/support/everyday/ask.ts';
import type { CardForm } from '../../chat/reply.ts';
import { ServiceContext } from '../../context.ts';
import { aboutYou } from '../../memory/about-you-api.ts';
import { forgetQuestion } from './forget-notes.ts';

function setUp() {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-forget-'));
  const context = new ServiceContext({ directory, secret: '', origin: '' });
  onTestFinished(() => {
    context.close();
    rmSync(directory, { recursive: true });
  });
  aboutYou(context);
  const { account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email');
  const chat = context.chats.create(account, { type: 'main_chat', title: 'Me' });
  return {
    say: (text: string) => ask(context, chat, text),
    known: () => context.aboutYou.facts(account).map(({ text }) => text),
    /** Presses the card's button, with all that it offers. */
    forget: async (text: string) => {
      const [card] = (await ask(context, chat, text)).cards;
      if (!card) return undefined;
      const options = (card.form as { fields: { options: { id: string }[] }[] } | undefined)?.fields[0]?.options;
      const form: CardForm = options ? { note: options.map(({ id }) => id) } : {};
      const carryOut = await forgetQuestion.answer({ account, card, form, now: Date.now() / 1000 }, context);
      return carryOut();
    },
  };
}

it('forgets one line of what a message told, and its other lines stay', async () => {
  const { say, known, forget } = setUp();
  await say('I live in Porto. I work for Northwind.');
  await say('I work on the Lisbon report.');
  expect(await forget('Forget that I work for Northwind')).toBe('I’ve forgotten “I work for Northwind.”.');
  expect(known()).toEqual(['I live in Porto.']);
  expect((await say('Where do I work?')).answer).not.toContain('Northwind');
  expect((await say('Where do I live?')).answer).toContain('Porto');
});

it('forgets a message as a whole that told more than "About you" has', async () => {
  const { say, known, forget } = setUp();
  await say('I work for Northwind. The blue key opens the cellar.');
  expect(await forget('Forget that I work for Northwind')).toContain('The blue key');
  expect(known()).toEqual([]);
});

it('offers nothing that lacks the name in the order', async () => {
  const { say, forget } = setUp();
  await say('I work on the Lisbon report.');
  expect(await forget('Forget that I work for Siemens')).toBeUndefined();
});
