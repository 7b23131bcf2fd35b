/*
 * Plays short chats against a ServiceContext on a temporary directory and compares the to-do list
 * before and after the user's answer. A message goes in through `ask`, which gives back cards and
 * words, while `listed` reads the open to-dos from the same context. An answer is matched to a
 * question found in the earlier messages of the chat, so the order of the `say` calls matters in
 * each test. The context, account and chat are made anew each time, and the clock stands still
 * unless a test moves it.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ask } from '../../../tests/support/everyday/ask.ts';
import { NOW, ZONE } from '../../../tests/support/everyday/load-world.ts';
import { CardForms } from '../../chat/card-forms.ts';
import type { Chat } from '../../chat/chats.ts';
import type { Card } from '../../chat/reply.ts';
import { ServiceContext } from '../../context.ts';
import { toWall } from '../../language/wall-clock.ts';

let directory: string;
let context: ServiceContext;
let account: number;
let chat: Chat;

beforeEach(() => {
  // Only `Date` is replaced: real timers keep running, so awaited work that rests on them can
  // still end. The expected dates count from here: "tomorrow" is 14 January 2027.
  vi.useFakeTimers({ toFake: ['Date'], now: NOW });
  directory = mkdtempSync(join(tmpdir(), 'zelu-ask-first-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email'));
  context.routines.forTodos(account);
  chat = context.chats.create(account, { type: 'main_chat', title: 'Errands' });
});
afterEach(() => {
  vi.useRealTimers();
  // Closed before its directory is removed, so that nothing is deleted under a context still at
  // work.
  context.close();
  rmSync(directory, { recursive: true });
});

const say = async (text: string): Promise<readonly Card[]> => (await ask(context, chat, text)).cards;

/**
 * Only open to-dos: one that is ticked off vanishes from here, as if it had been removed.
 */
const listed = () =>
  context.todos.open(account).map(({ content, deadline_at }) => {
    // `deadline_at` counts seconds. The wall clock of the zone is read out as if it were UTC, so
    // 10:00+01:00 gives "2027-01-18T10:00"; 16 characters end at the minutes.
    const when = deadline_at === null ? '' : toWall(deadline_at, ZONE).toISOString().slice(0, 16);
    return `${content} ${when}`.trim();
  });

/** What nobody can be sure of: whether it is an errand of the user's own. */
const UNSURE = 'get scrim tape and beads';

// A "No" with a time agrees to the to-do, but with that time. The last answer is an order of its
// own: it adds "Tape" and doesn't count as a "Yes" to the card.
it.each([
  ['yes', ['Get scrim tape and beads']],
  ['no', []],
  ['No, tomorrow at 8 am', ['Get scrim tape and beads 2027-01-14T08:00']],
  ['add tape to my to-dos', ['Tape']],
])('puts nothing on the list before the user agrees, and takes “%s” for an answer', async (answer, todos) => {
  const [card] = await say(UNSURE);
  expect([card?.shell, listed()]).toEqual([{ headline: 'Put “Get scrim tape and beads” on your list, without a time?' }, []]);
  await say(answer);
  expect(listed()).toEqual(todos);
});

it('does it once, however often its button is pressed', async () => {
  const [card] = await say(UNSURE);
  const forms = new CardForms(context);
  const press = (button: string) => forms.answer(account, { chat_id: chat.id, card_id: card?.cardId ?? '', button, form: {} });
  await press('agree');
  expect(listed()).toEqual(['Get scrim tape and beads']);
  // In the place of what only held before.
  expect(context.chats.messages.recent(chat, 1)).toMatchObject([{ text: expect.stringMatching(/^“Get scrim tape and beads” is on your/) }]);
  await expect(press('agree')).rejects.toThrow('no such button');
  expect(listed()).toHaveLength(1);
});

/** It may be only told. */
const NAMED = 'hoof trimmer comes 26 January';

it.each([
  ['Yes', ['Hoof trimmer comes 2027-01-26T09:00'], undefined],
  ['No', [], NAMED],
])('keeps what is only named as a note, and makes a to-do of it on a “%s”', async (answer, todos, note) => {
  const [card] = await say(NAMED);
  // The id comes from the card as first shown, since the answered one no longer holds it. A "Yes"
  // forgets the note, a "No" leaves it.
  const noted = () => context.chats.messages.note(account, String(card?.note));
  expect([listed(), noted()]).toEqual([[], NAMED]);
  await say(answer);
  expect([listed(), noted()]).toEqual([todos, note]);
});

// Only the day changes: the to-do keeps its 10:00, as neither the order nor the answer gives it
// another hour.
it.each([
  ['push the insurance to Tuesday, on Wednesday at 3 I have a meeting', 'yes', '2027-01-19T10:00'],
  ['push the insurance to the first weekend of March', 'No, on 6 March', '2027-03-06T10:00'],
])('moves nothing before the user agrees where a time is left over: “%s”, “%s”', async (text, answer, at) => {
  context.todos.create(account, { content: 'Call the insurance', deadline_at: Date.parse('2027-01-18T10:00+01:00') / 1000 });
  await say(text);
  expect(listed()).toEqual(['Call the insurance 2027-01-18T10:00']);
  await say(answer);
  expect(listed()).toEqual([`Call the insurance ${at}`]);
});

it.each([
  ['chimney sweep Thursday 10am', 'Chimney sweep 2027-01-28T09:00', 'Chimney sweep 2027-01-14T10:00'],
  ['dentist Monday at 8', 'Dentist 2027-02-12T15:00', 'Dentist 2027-01-18T08:00'],
])('moves nothing to another day unasked where a message only names it: “%s”', async (text, before, after) => {
  // Splits just at the space before the year, so a name of two words stays whole: "Chimney sweep"
  // and "2027-01-28T09:00".
  const [content = '', at = ''] = before.split(/ (?=2027)/);
  context.todos.create(account, { content, deadline_at: Date.parse(`${at}+01:00`) / 1000 });
  await say(text);
  expect(listed()).toEqual([before]);
  await say('yes');
  expect(listed()).toEqual([after]);
});

it('shows all that the user agrees to, also where that is too long for a headline', async () => {
  const name =
    'Get scrim tape, beads, brackets, hinges, screws, glue, sandpaper, primer, paint and brushes for the shelf in the cellar of my uncle';
  const [card] = await say(name);
  // The name has 131 characters and would fit the limit of 140, but the whole question has 167 and
  // so moves from the headline into a text below it.
  expect(card).toMatchObject({ components: [{ type: 'Text', props: { text: `Put “${name}” on your list, without a time?` } }] });
});

// In the last row two questions are open, and "yes" goes to the one asked just before it; the
// scrim tape stays off the list.
it.each([
  ['what time is it?', 'yes', ['Get scrim tape and beads'], /is on your/],
  ['what time is it?', 'no', [], /nothing has changed/],
  ['thanks a lot', 'yes', ['Get scrim tape and beads'], /is on your/],
  ['remind me to oil the gate on Friday at 9', 'yes', ['Oil the gate 2027-01-15T09:00', 'Get scrim tape and beads'], /is on your/],
  ['get plaster and sand', 'yes', ['Get plaster and sand'], /is on your/],
])('takes an answer after something else was said: “%s”, “%s”', async (between, answer, todos, said) => {
  await say(UNSURE);
  await say(between);
  expect((await ask(context, chat, answer)).answer).toMatch(said);
  expect(listed()).toEqual(todos);
});

it('says that it can’t tell which question is answered, where that may be another one', async () => {
  await say(UNSURE);
  await say('get plaster and sand');
  // With this in between, neither open question is the last thing said, so a bare "yes" could mean
  // either.
  await say('what time is it?');
  expect((await ask(context, chat, 'yes')).answer).toMatch(/which/);
  expect(listed()).toEqual([]);
});

it.each(['ok', 'sure', 'y', '👍', 'yes please, thanks', 'Yes, put it on', 'okay, go ahead'])('takes “%s” for a “Yes”', async (answer) => {
  await say(UNSURE);
  await say(answer);
  expect(listed()).toEqual(['Get scrim tape and beads']);
});

// Had the answer counted as a "Yes", the list would be empty. A day without an hour keeps 10:00,
// and "at 5" becomes 17:00.
it.each([
  ['no, on saturday at 5', 'Fix the boiler 2027-01-16T17:00'],
  ['no, friday', 'Fix the boiler 2027-01-15T10:00'],
  ['tomorrow', 'Fix the boiler 2027-01-14T10:00'],
])('leaves a to-do open of which “%s” is said, asked whether it is done', async (answer, todo) => {
  context.todos.create(account, { content: 'Fix the boiler', deadline_at: Date.parse('2027-01-18T10:00+01:00') / 1000 });
  const [card] = await say('the boiler works again');
  expect(card?.shell).toEqual({ headline: 'Is “Fix the boiler” done?' });
  await say(answer);
  expect(listed()).toEqual([todo]);
});

it('takes a later time once the one that it has asked about has passed', async () => {
  const [card] = await say('hoof trimmer comes 14 January');
  // Two days on it is 15 January, so the 14th is over and "tomorrow" means the 16th.
  vi.setSystemTime(Number(NOW) + 2 * 24 * 3600 * 1000);
  expect((await ask(context, chat, 'yes')).answer).toMatch(/passed already/);
  const forms = new CardForms(context);
  // A time that has passed leaves the card open, so its button can still be pressed, and the
  // question still takes a new time.
  await forms.answer(account, { chat_id: chat.id, card_id: card?.cardId ?? '', button: 'agree', form: {} });
  await say('tomorrow at 5 pm');
  expect(listed()).toEqual(['Hoof trimmer comes 2027-01-16T17:00']);
});

it('takes a later time for what it was just asked to move, and not for what an older card asks about', async () => {
  context.todos.create(account, { content: 'Pay the invoice', deadline_at: Date.parse('2027-01-14T10:00+01:00') / 1000 });
  // This question stays unanswered, so that two things could take the time that follows.
  await say(UNSURE);
  expect((await ask(context, chat, 'move the invoice to today at 1 am')).answer).toMatch(/passed already/);
  await say('tomorrow at 5 pm');
  expect(listed()).toEqual(['Pay the invoice 2027-01-14T17:00']);
});

it('tells what else there is to say once the user agrees', async () => {
  await say('I have to sort it out with the ladder people and the other one some time');
  expect(listed()).toEqual([]);
  expect((await ask(context, chat, 'yes')).answer).toMatch(/ is on your .* You named no time/);
});

it('moves nothing that was ticked off since it has asked', async () => {
  const { id_str } = context.todos.create(account, { content: 'Dentist', deadline_at: Date.parse('2027-02-12T15:00+01:00') / 1000 });
  await say('dentist Monday at 8');
  context.todos.update(account, id_str, { completed: 1 });
  expect((await ask(context, chat, 'yes')).answer).toMatch('“Dentist” is done already.');
  // Looked up by id, because `listed` leaves out what is done. The old deadline shows that the
  // late "yes" didn't move it.
  expect(context.todos.some(account, [id_str])).toMatchObject([{ deadline_at: Date.parse('2027-02-12T15:00+01:00') / 1000 }]);
});

it.each([
  ['Milk', 'cheese turner 28 January', 'Cheese turner 2027-01-28T09:00'],
  ['Tyres', 'wheel balancing 11 february', 'Wheel balancing 2027-02-11T09:00'],
  ['Eggs', 'egg hunt 13 february', 'Egg hunt 2027-02-13T09:00'],
])('leaves “%s” alone where “%s” names a thing of its own', async (content, text, added) => {
  context.todos.create(account, { content });
  await say(text);
  await say('yes');
  // Two entries prove that the old to-do was neither renamed nor moved; sorting keeps the order of
  // the list out of it.
  expect(listed().toSorted()).toEqual([content, added].toSorted());
});

it('turns on the routine that a card has offered', async () => {
  // Built-in routines are left out, so only the state of the offered one remains.
  const drafts = () => context.routines.list(account).flatMap(({ isBuiltin, status }) => (isBuiltin ? [] : status));
  await say('Every weekday at 9 list my open to-dos');
  expect(drafts()).toEqual(['draft']);
  expect((await ask(context, chat, 'yes')).answer).toMatch(/is on/);
  expect(drafts()).toEqual(['active']);
});
