/*
 * Holds whole conversations with the assistant, on a service context in a temporary directory, and
 * checks which routines, to-dos and answers come of them. A test first sets the shared `chat`, by
 * `create` or by hand, because `write` and `answer` work on whatever it holds. `say` stores the
 * user's message, has it answered and stores the reply with its cards, so that a later “2” or
 * “make it 6” meets a chat with a past. `made` then reads the routines back as short strings to
 * compare. Words sent by `create` carry the hidden entry text and can turn a routine on at once;
 * in an ordinary chat the same kind of request mostly ends as a draft.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ChatMessage } from '../../../common/services/chat/chat.ts';
import type { Chat } from '../../chat/chats.ts';
import type { Assistant, Card, Reply } from '../../chat/reply.ts';
import { ServiceContext } from '../../context.ts';
import { libraryFor } from '../../routines/library.ts';
import { createAssistant } from '../assistant.ts';

/**
 * Goes in front of the user's words in the hidden text only. The stored message doesn't contain
 * it, so what the chat shows stays what the user typed.
 */
const ENTRY = '<create-routine-entry>\nMake a routine of it.\n</create-routine-entry>\n\n';
let directory: string;
let context: ServiceContext;
let assistant: Assistant;
let account: number;
/**
 * Not reset between tests: a test that calls `say` before setting it would use a chat of an
 * earlier test, whose context is closed.
 */
let chat: Chat;

// A new directory and account for each test keep the routines of one out of the next, which the
// comparisons of whole lists rely on. Only `Date` is faked, so promises and timers run on as
// usual. In winter Lisbon is at UTC, so it is 11:05 there as well, and nine o'clock has passed for
// the day.
beforeEach(() => {
  // A Wednesday, in the morning in Lisbon.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-30T11:05:00Z') });
  directory = mkdtempSync(join(tmpdir(), 'zelu-create-routine-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  // The outer parentheses make this an assignment to the `account` declared above; without them
  // the brace would open a block.
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email'));
  context.routines.setTimeZone(account, 'Europe/Lisbon');
  assistant = createAssistant(context);
});
// The context is closed before its directory is removed, so that it no longer works in there when
// the files go.
afterEach(() => {
  vi.useRealTimers();
  context.close();
  rmSync(directory, { recursive: true });
});

/** Answers a message, and stores the answer as the service does. */
async function answer(message: ChatMessage, hiddenText = ''): Promise<string> {
  // The assistant may write in several parts. They are joined with nothing between them, so a test
  // that compares with `toBe` sees the reply exactly as a whole.
  const parts: string[] = [];
  const cards: Card[] = [];
  const add = (card: Card) => void cards.push(card);
  // A reply that only collects. Its signal is never aborted, `show` drops what it gets, and `add`
  // and `addBelow` fill the same list, so tests can't tell where a card was placed.
  const reply: Reply = {
    signal: new AbortController().signal,
    write: async (part) => void parts.push(part),
    show: async () => {},
    add: async (card) => add(card),
    addBelow: add,
  };
  await assistant.answer({ chat, message, hiddenText, timezone: 'Europe/Lisbon' }, reply);
  const text = parts.join('');
  // The user's side was stored by `write` before the answer began; with this the chat holds both
  // sides when the next message comes.
  context.chats.messages.add(chat, { role: 'assistant', text, cardsJson: cards.map((card) => JSON.stringify(card)) });
  return text;
}

/**
 * Returns the stored message, which lets a test have the very same one answered again. `say`
 * stores a new one with each call.
 */
const write = (text: string) => context.chats.messages.add(chat, { role: 'user', text });
/**
 * Without a hidden text this passes undefined on, for which `answer` puts its default.
 */
const say = (text: string, hiddenText?: string) => answer(write(text), hiddenText);

/** Begins a conversation with the button "Create". */
function create(text: string): Promise<string> {
  // Leaves `chat` at the new conversation, so whatever a test says next belongs to this one and no
  // longer to the one before.
  chat = context.chats.create(account, { type: 'main_chat' });
  return say(text, `${ENTRY}${text}`);
}

/**
 * One string for each routine that isn't built in, such as “Rent | On the 25th of each month at
 * 8:00 am | active”. Drafts and paused ones count too, so an empty list means that nothing was
 * even offered as a draft. The order is that of the list, and `toEqual` insists on it.
 */
const made = () =>
  context.routines
    .list(account)
    .filter(({ isBuiltin }) => !isBuiltin)
    .map(({ name, triggerText, status }) => [name, triggerText, status].join(' | '));

it('turns on at once what is clear, and makes no second one when it is answered again', async () => {
  chat = context.chats.create(account, { type: 'main_chat' });
  const text = 'Every weekday at 9 list my to-dos';
  // Kept because this one message is answered three times: now, right afterwards, and once more
  // when its routine has been closed.
  const message = write(text);
  expect(await answer(message, `${ENTRY}${text}`)).toBe(
    'It’s on: on weekdays at 9:00 am, I’ll list the to-dos that are due. You’ll find it in [To-dos that are due](zelu://sidekick?id=1).',
  );
  // What this says isn't checked here. That it made no second routine shows further down, where
  // `made` still finds a single one.
  await answer(message, `${ENTRY}${text}`);
  expect(await say('Make it 10 am')).toContain('new time: on weekdays at 10:00 am');
  expect(await say('What does it do?')).toContain('runs on weekdays at 10:00 am');
  expect(await say('Stop it')).toContain('is paused');
  expect(await say('Turn it back on')).toContain('is on');
  // Only the days change. The 10:00 am from “Make it 10 am” stays, just as the weekdays stayed
  // when the hour changed.
  expect(await say('Actually on Mondays')).toContain('new time: on Mondays at 10:00 am');
  const routine = 'To-dos that are due | Mondays at 10:00 am | active';
  expect(made()).toEqual([routine]);
  // The goal has to follow the changes: it says Mondays at 10:00 am, though the user first typed
  // weekdays at 9. `toMatchObject` ignores other fields, but an array must still have the same
  // length.
  expect(context.routines.list(account)).toMatchObject([{ goal: 'On Mondays at 10:00 am, list my to-dos', icon: 'list-checks' }]);

  // Later messages make more, change what there is, or ask for something else.
  await say('And after each meeting the decisions');
  // “It” has passed to the routine made last. The older one stays active and is reached by its
  // name in quotes.
  expect(await say('Pause it')).toContain('“Decisions” is paused');
  expect(await say('When does the “To-dos that are due” routine run?')).toContain('runs on Mondays at 10:00 am');
  expect(await say('Thanks')).toBe('You’re welcome.');
  expect(made()).toEqual([routine, 'Decisions | After each meeting | paused']);
  // The default only satisfies the type where a list could be empty. Here the first entry is the
  // routine about to-dos, the older of the two.
  const [{ id } = { id: '' }] = context.routines.list(account);
  context.routines.setStatus(account, id, 'closed');
  // Answered once more, the message brings word of the deletion instead of a routine made anew.
  expect(await answer(message, `${ENTRY}${text}`)).toContain('“To-dos that are due” was deleted');
});

// A row holds the first message, the answers given one after the other, and the routine that
// results. A number picks from the options of the question before: “2” for Lisbon gives Mondays at
// 8:00 am. Other answers fill the gap in words, as “6 pm” does for “Every day at 6”, which leaves
// the half of the day open.
it.each([
  ['Keep an eye on Lisbon', ['2'], 'Lisbon | Mondays at 8:00 am | active'],
  ['Keep an eye on Lisbon', ['no idea', 'every day at 7 would be good'], 'Lisbon | Every day at 7:00 am | active'],
  ['Every Monday at 9', ['The second one, please'], 'Meetings | Mondays at 9:00 am | active'],
  ['Twice a week sum up my meetings', ['first'], 'Meetings | Mondays and Thursdays at 8:00 am | active'],
  ['Every day at 6 remind me to run', ['1'], 'Run | Every day at 6:00 am | active'],
  ['While I listen, list my to-dos', ['1'], 'To-dos that are due | After each meeting | active'],
  ['Remind me to call Anna', ['1'], 'Call Anna | Every day at 9:00 am | active'],
  ['Remind me tomorrow at 9 to call Anna', ['1'], 'Call Anna | Every day at 9:00 am | active'],
  ['I want to be reminded of my vitamins', ['at 6 pm', '2'], 'My vitamins | Weekdays at 6:00 pm | active'],
  ['Every day at 6 list my to-dos', ['6 pm'], 'To-dos that are due | Every day at 6:00 pm | active'],
  ['Every Friday at 6 send me a summary', ['in the evening'], 'Meetings | Fridays at 6:00 pm | active'],
  ['I am so tired today', ['After each meeting list the open questions'], 'Open questions | After each meeting | active'],
])('asks for what is missing in “%s”', async (first, answers, routine) => {
  await create(first);
  // Nothing may exist yet, or the missing detail would have been guessed instead of asked for.
  expect(made()).toEqual([]);
  // One at a time, since an answer only makes sense once the question before it is stored. After
  // “no idea” the conversation must still be open for “every day at 7 would be good”.
  for (const text of answers) await say(text);
  expect(made()).toEqual([routine]);
});

// One message has to be enough here. The rows also pin down what is assumed when no hour is given:
// a morning is 8:00 am, an evening 7:00 pm, a bare “Sundays” 8:00 am. The time of day decides the
// content as well: today's meetings are listed from the calendar in the morning, but summed up in
// the evening.
it.each([
  ['Each morning list today’s meetings', 'Calendar | Every day at 8:00 am | active'],
  ['Every evening list today’s meetings', 'Meetings | Every day at 7:00 pm | active'],
  ['Every evening tell me which meetings I have tomorrow', 'Calendar | Every day at 7:00 pm | active'],
  ['if a delivery date changes i want to know', 'Changed dates | After each meeting | active'],
  ['Before each meeting tell me what we discussed last time', 'Meeting preparation | An hour before each meeting | active'],
  ['Tell me daily at 7 pm if there is something new about the glue or the dock', 'The glue or the dock | Every day at 7:00 pm | active'],
  ['Every Sunday defrost the freezer', 'Defrost the freezer | Sundays at 8:00 am | active'],
  ['Sundays 6pm meal plan', 'Meal plan | Sundays at 6:00 pm | active'],
  ['Every weekday at 3 pm. Pick up the kids. Don’t let me miss it.', 'Pick up the kids | Weekdays at 3:00 pm | active'],
  ['Every other Friday at 4 I have to send the invoices, please remind me', 'Send the invoices | Every other Friday at 4:00 pm | active'],
  ['Wednesdays at 4, Mia’s got violin and I need telling to leave', 'Mia’s got violin: leave | Wednesdays at 4:00 pm | active'],
  [
    'If there’s anything new about Dad’s hip in my notes, I want to see it on Saturdays at 10',
    'Dad’s hip | Saturdays at 10:00 am | active',
  ],
  ['Every day at eight o’clock sharp remind me to clock in', 'Clock in | Every day at 8:00 am | active'],
  ['Stretching! 4 pm on weekdays. For my shoulders', 'Stretching | Weekdays at 4:00 pm | active'],
  ['8.20 in the morning, Mondays and Fridays, remind me to stretch', 'Stretch | Mondays and Fridays at 8:20 am | active'],
  ['List my promises on Fridays at dinner time, 7.15 pm', 'My promises | Fridays at 7:15 pm | active'],
  ['Two hours ahead of every photo shoot remind me to charge the camera', 'Charge the camera | 2 hours before each photo shoot | active'],
  ['Give me the gist of the tenant meetings right afterwards', 'Meetings | After each tenant meeting | active'],
  ['Show my to-dos every day at 9 am, I read them on my phone', 'To-dos that are due | Every day at 9:00 am | active'],
  ['On Sundays at 10 am I need to feed the sourdough, so ping me there', 'Feed the sourdough | Sundays at 10:00 am | active'],
  ['Every Thursday I write the club newsletter, remind me at 6 pm', 'Write the club newsletter | Thursdays at 6:00 pm | active'],
  ['On the 25th each month: rent, don’t let me forget', 'Rent | On the 25th of each month at 8:00 am | active'],
  ['Knee exercises three times a day: 8, 1 and 7', 'Knee exercises | Every day at 8:00 am, 1:00 pm, and 7:00 pm | active'],
  ['Twice a month, on the 1st and 15th, nudge me to pay Rosa', 'Pay Rosa | On the 1st and 15th of each month at 8:00 am | active'],
  [
    'Brief me for my lessons with Ms Roy, 20 minutes ahead each time',
    'Meeting preparation | 20 minutes before each lesson with Roy | active',
  ],
  ['In my board meetings, keep track of what I take on', 'My promises | After each board meeting | active'],
  ['Each time I’ve met the landlord, list what he promised', 'Promises | After each landlord meeting | active'],
  ['After each choir practice write a summary of it', 'Meetings | After each choir practice | active'],
  ['My promises, Wednesday afternoon, three fifteen, every week', 'My promises | Wednesdays at 3:15 pm | active'],
  ['Keep an eye on the roof repair and report on Mondays', 'The roof repair | Mondays at 8:00 am | active'],
  ['After each meeting: who does what until when. Just that, no summary.', 'Promises | After each meeting | active'],
  [
    'If somebody has promised me something and its day is over, remind me at nine on the next working day',
    'Promises of others | Weekdays at 9:00 am | active',
  ],
  ['Every evening at eight: what does Rufus need tomorrow?', 'Rufus | Every day at 8:00 pm | active'],
])('carries out “%s” at once', async (text, routine) => {
  await create(text);
  expect(made()).toEqual([routine]);
});

// These messages sound complete, yet need a yes, a choice or a missing piece. The answer settles
// just that and the rest stays: “the open questions” takes the place of the news, while “Every
// morning” still gives 8:00 am.
it.each([
  ['Sundays 6pm something with the kids', ['yes'], 'Something with the kids | Sundays at 6:00 pm | active'],
  ['Text the patients every evening at six', ['yes'], 'Text the patients | Every day at 6:00 pm | active'],
  ['Can you feed the cat regularly?', ['2'], 'Feed the cat | Weekdays at 9:00 am | active'],
  ['Every Monday at 7 am search the internet for studies on knees', ['yes'], 'Knees | Mondays at 7:00 am | active'],
  ['Every day at 7 gym', ['at 8, please'], 'Gym | Every day at 8:00 am | active'],
  ['Every day remind me at 4', ['my pills'], 'My pills | Every day at 4:00 pm | active'],
  ['Every day at 7 remind me to stretch', ['2'], 'Stretch | Every day at 7:00 pm | active'],
  ['Every day at half nine remind me to stretch', ['2'], 'Stretch | Every day at 9:30 am | active'],
  ['Every night before bed remind me to stretch', ['1'], 'Stretch | Every day at 9:00 pm | active'],
  ['Whenever a meeting ends, create to-dos from it', ['yes please'], 'Promises | After each meeting | active'],
  ['Visit the museum’s website on Mondays at 10 am', ['yes'], 'Visit the museum’s website | Mondays at 10:00 am | active'],
  ['Start the dishwasher at 9.45 every night', ['yes'], 'Start the dishwasher | Every day at 9:45 pm | active'],
  ['I take my tablets at noon, don’t let me forget', ['1'], 'Take my tablets | Every day at 12:00 pm | active'],
  ['After choir practice, list the open questions', ['1'], 'Open questions | After each choir practice | active'],
  ['Every morning read me the news', ['the open questions'], 'Open questions | Every day at 8:00 am | active'],
])('asks what is meant by “%s”', async (first, answers, routine) => {
  await create(first);
  expect(made()).toEqual([]);
  for (const text of answers) await say(text);
  expect(made()).toEqual([routine]);
});

// A string stands for the whole reply, so one more option would fail the test. The patterns ending
// in `[^“]+$` allow no opening quotation mark after the refusal, so nothing may be quoted there as
// an offer.
it.each([
  ['When a tenant hasn’t paid the rent, tell me the next morning', /^I can’t find that out\. I know only [^“]+$/],
  ['Every evening make me a list of the miles my drivers drove', /^I can’t find that out\. I know only [^“]+$/],
  ['Mondays at 7 write me a report for my boss: sales, costs, what went wrong', /^I can’t write or make up anything of my own\b/],
  [
    'If I have a lesson that ends after six, tell me at noon',
    'I can’t tell you only then, but this comes near. Do you mean this?\n\n1. Every day at 12:00 pm, tell me what is in my calendar.',
  ],
])('says that it can’t do “%s”, and offers only what it really does', async (text, expected) => {
  expect(await create(text)).toEqual(typeof expected === 'string' ? expected : expect.stringMatching(expected));
  // Even the near match in the last row is only offered: without a yes, no routine exists, not
  // even as a draft.
  expect(made()).toEqual([]);
});

// Nobody pressed the button here, so a clear request becomes a draft that waits for “Create”.
// Times are read as above: “Friday at half past four” is 4:30 pm, and “before each meeting”
// without a span means an hour before.
it.each([
  ['After each team meeting I’d like a list of what I promised', 'My promises | After each team meeting | draft'],
  ['What did I promise people? Every Friday at 4', 'My promises | Fridays at 4:00 pm | draft'],
  ['Before each meeting with Ben, remind me what we said last time', 'Meeting preparation | An hour before each Ben meeting | draft'],
  ['Remind me before each meeting what was decided', 'Meeting preparation | An hour before each meeting | draft'],
  ['Could I see my calendar at 7 am, Monday to Friday?', 'Calendar | Weekdays at 7:00 am | draft'],
  ['Sum up the week for me, Friday at half past four', 'Meetings | Fridays at 4:30 pm | draft'],
  ['Remind me to stretch at 4 pm tue thu sun', 'Stretch | Tuesdays, Thursdays, and Sundays at 4:00 pm | draft'],
  ['Monday mornings: the week’s appointments', 'Calendar | Mondays at 8:00 am | draft'],
  ['Every night at 9 show me who I see the next day', 'Calendar | Every day at 9:00 pm | draft'],
  ['Eye drops at 8 am and 4 pm on Tuesdays and Thursdays', 'Eye drops | Tuesdays and Thursdays at 8:00 am and 4:00 pm | draft'],
  [
    'Tune the piano on the first and last Friday of the month at 2 pm',
    'Tune the piano | On the first and last Friday of each month at 2:00 pm | draft',
  ],
  ['Every 2 hours from 9 to 5 on weekdays remind me to stretch', 'Stretch | Weekdays every 2 hours from 9:00 am to 5:00 pm | draft'],
])('offers in an ordinary chat what no to-do can be: “%s”', async (text, routine) => {
  // Set by hand, because `create` would send the entry text along and turn the routine on.
  chat = context.chats.create(account, { type: 'main_chat' });
  expect(await say(text)).toContain('Press “Create”');
  expect(made()).toEqual([routine]);
});

// The value is used in two ways: in lower case inside the message, and as it stands in the option
// and the trigger that are expected.
it.each(['Every day', 'Tuesdays'])(
  'asks in an ordinary chat which hour is meant, and goes on with nothing but an answer: %s',
  async (days) => {
    chat = context.chats.create(account, { type: 'main_chat' });
    expect(await say(`Remind me ${days.toLowerCase()} at seven to water the orchids`)).toContain(`2. ${days} at 7:00 pm`);
    // The result is active and no draft: choosing the hour counts as agreement, so no “Create” is
    // needed after it.
    await say('2');
    expect(made()).toEqual([`Water the orchids | ${days} at 7:00 pm | active`]);
  },
);

// Only a part of either answer is compared, the part that admits the limit or offers a reminder
// instead. The remaining wording is free to change.
it('says in an ordinary chat what it can only remind of', async () => {
  chat = context.chats.create(account, { type: 'main_chat' });
  expect(await say('Phone the pharmacy every Tuesday at 4 pm')).toContain('I can’t call or write to anybody, so I’ll only remind you.');
  expect(await say('Pay the window cleaner on the first and last Thursday of the month at 5 pm')).toContain('but I can remind you');
});

// These mention days, hours or rhythms without asking for a routine: facts, a span from one day to
// another, a single call, a question. The daily reminder at 9 is the close one, for “at 4 pm tue
// thu sun” above does become a draft. As `made` includes drafts, a mere offer would fail here too.
it.each([
  'The team meets every Monday at 9',
  'My daughter has ballet on Mondays and Thursdays at 4 pm',
  'Move the rehearsal from Monday to Tuesday',
  'Book the hotel from Monday to Friday',
  'Prepare me for tomorrow’s call, 10 minutes before',
  'Find the notes of the weekly meeting',
  'Remind me every day at 9 to stretch',
  'What do I have on Mondays?',
])('offers no routine for “%s”', async (text) => {
  chat = context.chats.create(account, { type: 'main_chat' });
  await say(text);
  expect(made()).toEqual([]);
});

it('takes “it” for the routine that was just made, or shown', async () => {
  await create('Each morning list today’s meetings');
  // The content changes along with the time: the morning's calendar turns into a summary of the
  // meetings, and the name from “Calendar” to “Meetings”.
  expect(await say('make it every evening')).toContain('new time: every day at 7:00 pm, I’ll sum up your meetings.');
  // Coming from 7:00 pm, a bare 6 is taken as 6:00 pm without a question.
  await say('make it 6');
  // A word alone deletes nothing: the routine is still active in the next line.
  await say('Delete it');
  expect(made()).toEqual(['Meetings | Every day at 6:00 pm | active']);

  chat = context.chats.create(account, { type: 'main_chat' });
  await say('Every weekday at 9, list my to-dos');
  // Coming from 9 in the morning, a bare 6 could be either half of the day, so here the user is
  // asked.
  expect(await say('make it 6')).toContain('1. Weekdays at 6:00 am');
  expect(await say('2')).toContain('on weekdays at 6:00 pm');
  // The to-do is now what was last spoken of, so the next “it” moves its time and not that of the
  // routine.
  await say('Remind me tomorrow at 9 to call Anna');
  expect(await say('make it 10')).toContain('“Call Anna” is due tomorrow');
});

it('makes nothing but routines unless the user chooses it', async () => {
  expect(await create('Hello')).toBe('Hello! What would you like me to keep doing for you?');
  // The `s` flag lets the dot run across the line breaks between the options. `$` makes the single
  // reminder the third and last of them.
  expect(await create('Remind me tomorrow at 9 to call Anna')).toMatch(
    /^This isn’t a routine, .*\n3\. Remind me tomorrow at 9 to call Anna$/s,
  );
  const todos = () => context.todos.open(account).map(({ content }) => content);
  // Being offered isn't enough: the to-do appears only after the choice in the next step, which is
  // made in words instead of by number.
  expect(todos()).toEqual([]);
  await say('only once');
  expect(todos()).toEqual(['Call Anna']);

  expect(await create('What did we decide about the budget?')).toContain('it’s a question');
  expect(await say('3')).toContain('found nothing about “budget”');
  // The sentence has 16 characters with its space, so this message is 8,000 long. The user is
  // asked to put it in one sentence.
  expect(await create('List my to-dos. '.repeat(500))).toContain('in one sentence');
  await create('Keep an eye on Lisbon');
  // Calls off the question about Lisbon, after which the same chat answers an ordinary question
  // again.
  expect(await say('Never mind')).toBe('All right, I’ve turned nothing on.');
  expect(await say('What is on my list?')).toContain('thing to do');
  expect(made()).toEqual([]);
});

// None of the three can simply be carried out. The words are tried first in the chat where the
// routine was made and then in the routine's own, where the answer must say when it runs and where
// to change it.
it.each(['That is too much, only tell me on Fridays', 'Pause for a week', 'Do it now'])(
  'says in the chat of a routine what can be done about “%s”',
  async (text) => {
    await create('After each meeting sum it up');
    const [{ id } = { id: '' }] = context.routines.list(account);
    expect(await say(text)).not.toContain('into its instructions');
    chat = context.routines.openChat(account, id)!;
    expect(await say(text)).toContain('runs after each meeting. Press its name above');
  },
);

// Two routines stand side by side, and only the one at 8:30 may move. “Half past is too late” must
// not be read as a new time, a remark about today changes nothing, and “the evening list” fits
// neither routine, as both run in the morning.
it.each([
  ['from Monday on the morning overview at eight please, half past is too late', 'Weekdays at 8:00 am'],
  ['Can the morning summary come at 7 instead?', 'Weekdays at 7:00 am'],
  ['The morning overview was short today', 'Weekdays at 8:30 am'],
  ['the evening list at six please', 'Weekdays at 8:30 am'],
])('gives the routine that “%s” means another time, wherever that is said', async (text, time) => {
  await create('Weekdays at half past eight list my to-dos and what is in my calendar');
  await create('Weekdays at nine list what others have promised');
  // In a new chat neither routine was mentioned before, so the description alone has to find the
  // right one.
  chat = context.chats.create(account, { type: 'main_chat' });
  await say(text);
  // The name of the first routine is left open, since only its time matters. The second is
  // compared in full to show that it wasn't touched.
  expect(made()).toEqual([expect.stringContaining(`| ${time} | active`), 'Promises of others | Weekdays at 9:00 am | active']);
});

it('gives a routine another time in its own chat, too', async () => {
  await create('After each meeting sum it up');
  chat = context.routines.openChat(account, context.routines.list(account)[0]?.id ?? '')!;
  // A routine tied to meetings becomes one tied to a day. As no hour was said, it gets 8:00 am,
  // like others without one.
  expect(await say('Make it every Monday')).toContain('new time: on Mondays at 8:00 am, I’ll sum up your meetings.');
});

it('understands in the chat of a routine what is said to it, and nothing that names something else', async () => {
  await create('Every weekday at 15:00 list my to-dos');
  const [{ id } = { id: '' }] = context.routines.list(account);
  // A function, so that the status is read afresh after each message.
  const status = () => context.routines.find(account, id)?.status;
  await say('Take a break until I say so');
  // Said in the chat where the routine was made, the request pauses nothing. The same words do so
  // below, in the routine's own chat.
  expect(status()).toBe('active');
  chat = context.routines.openChat(account, id)!;
  // The order matters, as each row starts from the status that the one before left. “Stop the
  // washing machine” must not pause an active routine, “Go on a diet” must not wake a paused one,
  // and a break with an end, “until Monday”, leaves it running.
  for (const [text, expected] of [
    ['Take a break until I say so', 'paused'],
    ['ok carry on', 'active'],
    ['Stop the washing machine at ten', 'active'],
    ['Give it a rest for now, please', 'paused'],
    ['Go on a diet', 'paused'],
    ['You can start again', 'active'],
    ['Take a break until Monday', 'active'],
  ] as const) {
    await say(text);
    expect(status(), text).toBe(expected);
  }
  // The routine was set to 15:00, and half past four becomes 4:30 pm without a question.
  expect(await say('Half past four suits me better')).toContain('new time: on weekdays at 4:30 pm');
});

it('turns on what the library offers, and first asks for the words that a template lacks', async () => {
  // Turns a template on as a user would from the library: the visible text merely names it, and
  // its seed message travels as the hidden text, in the place where `create` sends the entry text.
  const enable = (id: string) => {
    const { templates } = libraryFor(context.routines.ofTemplates(account), { category: '' });
    const { name, seedMessage } = templates.find(({ templateId }) => templateId === id)!;
    chat = context.chats.create(account, { type: 'main_chat' });
    return say(`„${name}“ für mich aktivieren`, seedMessage);
  };
  // They have to be known beforehand, because the question about the person offers them as its
  // options.
  for (const name of ['Nora', 'Tom']) context.people.add(account, name);
  await enable('due-today');
  await say('Also keep an eye on Falcon');
  // The first option is weekdays at 8:00 am; for Lisbon above, the second gave Mondays.
  await say('1');
  expect(await enable('person')).toBe('Whom shall I keep an eye on for you?\n\n1. Nora\n2. Tom');
  await say('2');
  expect(made()).toEqual([
    'Due today | Weekdays at 9:00 am | active',
    'Falcon | Weekdays at 8:00 am | active',
    'Tom | Mondays at 8:00 am | active',
  ]);
  // Falcon is missing because it came from a message and not from a template, though it was said
  // in the chat of one.
  expect([...context.routines.ofTemplates(account).keys()]).toEqual(['due-today', 'person']);
});
