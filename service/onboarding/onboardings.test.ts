/*
 * Runs the first conversation and the choice of routines, with a real store in a temporary
 * directory that is closed and deleted when its test ends. The first two tests go through
 * Onboardings and read back what it left in the chats. The others check only the choice by role
 * and need no store. Each call of setUp makes a store of its own, so these tests share no
 * accounts.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { UI_LANGUAGE_CODES } from '../../common/i18n/languages.ts';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { Chats } from '../chat/chats.ts';
import { speakAsAsked } from '../i18n/spoken-language.ts';
import { openStore } from '../store.ts';
import { Onboardings } from './onboardings.ts';
import { offeredRoles, recommendRoutines, routinesSuiting } from './roles.ts';

function setUp() {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-onboarding-'));
  const store = openStore(directory);
  onTestFinished(() => {
    store.close();
    rmSync(directory, { recursive: true });
  });
  const accounts = new Accounts(store, Date.now);
  const enter = (email: string) => accounts.enter({ email }, 'email').account;
  // Has to enter before Onboardings is made, whose migration marks the accounts that exist at that
  // moment as done. Ana enters after it, and so has no row yet.
  const known = enter('known@example.com');
  const broker = new Broker(store, () => {});
  const chats = new Chats(store, broker);
  const onboardings = new Onboardings(store, broker, chats, accounts);
  // Gives the messages in the order they were said, up to nine from each of up to nine listed
  // chats.
  const said = (account: number) =>
    chats.list(account, 9).flatMap((chat) =>
      chats.messages
        .recent(chat, 9)
        .map(({ role, text }) => `${role}: ${text}`)
        .toReversed(),
    );
  return { accounts, chats, onboardings, known, account: enter('ana@example.com'), said };
}

it('asks nobody who was there before', () => {
  const { onboardings, known, account } = setUp();
  expect(onboardings.start(known).status).toBe('closed');
  expect(onboardings.find(account)).toBeUndefined();
});

it('keeps the conversation in a chat, and begins it anew there when it was broken off', () => {
  const { accounts, chats, onboardings, account, said } = setUp();
  const first = onboardings.start(account);
  // The chat exists since start, but it is listed only once something is said in it.
  expect(chats.list(account, 9)).toEqual([]);
  const talk = onboardings.current(account, first)!;
  onboardings.say(talk, 'assistant', 'What should I call you?', 'opening');
  // The same request id again, so nothing is added.
  onboardings.say(talk, 'assistant', 'What should I call you?', 'opening');
  onboardings.setName(talk, 'Ana');
  expect(accounts.profile(account).nickname).toBe('Ana');
  expect(said(account)).toEqual(['assistant: What should I call you?', 'user: Call me Ana.']);

  const second = onboardings.start(account);
  expect(second).toMatchObject({ chatId: first.chatId, status: 'active' });
  // start has emptied the chat and kept its id. It has forgotten the request ids too, or the
  // opening could not be said again below.
  expect(said(account)).toEqual([]);
  expect(onboardings.current(account, first)).toBeUndefined();
  onboardings.say(onboardings.current(account, second)!, 'assistant', 'What should I call you?', 'opening');
  expect(said(account)).toHaveLength(1);

  // The second start replaced the first session id, so that one matches no row. The second matches
  // its row both times, done or not.
  expect([first, second, second].map((session) => onboardings.finish(account, session))).toEqual([false, true, true]);
  expect(onboardings.current(account, second)).toBeUndefined();
  expect(onboardings.start(account).status).toBe('closed');
});

it.each([
  ['Founder', 'Morning brief'],
  ['I teach *physics*', 'Weekly review'],
  ['Baker', 'Morning brief'],
])('recommends to "%s" first of all "%s"', (role, first) => {
  const { text, routines } = recommendRoutines(role);
  // "Baker" fits no pattern and gets the top of the list. "teach" first fits at the weekly review.
  expect([routines.length, routines[0]?.title]).toEqual([3, first]);
  expect(text).not.toContain('*physics*');
});

it('finds the same routines for a role in whatever language it was chosen', () => {
  const rolesIn = (language: string) => speakAsAsked(language, () => offeredRoles().groups.flatMap(({ options }) => options));
  const expected = rolesIn('en').map(routinesSuiting);
  expect(expected.every((routines) => routines.length > 0)).toBe(true);
  // Compares by position, which works because the options keep their order across languages.
  for (const language of UI_LANGUAGE_CODES) expect(rolesIn(language).map(routinesSuiting)).toEqual(expected);
  // The user may speak another one by now.
  expect(speakAsAsked('ja', () => recommendRoutines('Vertrieb')).routines.map(({ title }) => title)[0]).toBe('朝のまとめ');
});
