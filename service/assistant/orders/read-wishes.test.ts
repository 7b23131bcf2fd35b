import { expect, it } from 'vitest';
import { ALL_SENTENCES } from '../../../tests/support/everyday/all-sentences.ts';
import { withoutReason } from '../../language/clauses.ts';
import { sentencesOf } from '../../language/language.ts';
import { readMoment, splitTime } from '../../language/moments.ts';
import { readWishes } from './read-wishes.ts';

const NOW = Date.UTC(2027, 0, 13, 9) / 1000;

/** What would be put on the list, when, and how often. */
function read(text: string) {
  const [{ thing = '', time = '', repeat } = {}] = readWishes(text).wishes;
  return { task: thing.toLowerCase(), at: readMoment(time, NOW, 'UTC')?.at, repeats: repeat?.recurrence };
}

const TASKS = ['change the filter', 'call Anna about the tickets for Friday', 'cancel the 10 o’clock meeting'];
const TIMES = ['tomorrow at 10', 'on Friday at half past three', 'in two hours', 'every Monday at 9', 'every day at 1 pm', 'on 3 March'];

it.each(TASKS.flatMap((task) => TIMES.map((time) => [task, time])))('reads "%s" and "%s" in any order', (task, time) => {
  const meant = read(`Remind me to ${task} ${time}`);
  expect(meant).toMatchObject({ task: task.toLowerCase(), at: expect.any(Number) });
  const others = [
    `${time}, remind me to ${task}`,
    `${time} remind me to ${task}`,
    `Remind me ${time} to ${task}`,
    `Could you ${time} remind me to ${task}?`,
    `Could you remind me to ${task} ${time}?`,
    `remind me ${time}: ${task}`,
  ];
  expect(others.map((other) => [other, read(other)])).toEqual(others.map((other) => [other, meant]));
});

it('reads what people say in a week just as well with its time in front', () => {
  const rows = ALL_SENTENCES.flatMap(({ say }) => {
    const { time = '', rest = '' } = splitTime(say) ?? {};
    // Who corrects a time leaves the old one in the sentence, and who counts from one or says "that's Friday" needs it where it is.
    // What is only typed in a hurry is mended before. "Saturday looks dry" tells of the day.
    if (
      !time ||
      /\b(?:no|sorry|wait|before|that|pls|u|gotta|latest|always|remind me again|looks|stays)\b/i.test(say) ||
      readWishes(say).wishes.length !== 1
    )
      return [];
    // Of two times, or of two sentences, each has its place.
    if (splitTime(rest) || (sentencesOf(say).length > 1 && !say.startsWith(time))) return [];
    // "Today: move the cat to Friday" has that day in what is to be done.
    if (readWishes(say).wishes.some(({ thing }) => thing.toLowerCase().endsWith(time.toLowerCase()))) return [];
    // "They close at six" says when of something else.
    if (splitTime(withoutReason(say))?.time !== time) return [];
    const order = rest.replace(/\W+$/, '');
    const asked = /^(?:remind|add|put|set|write)\b/i.test(order) ? [`Could you ${time} ${order}`] : [];
    return [`${time}, ${order}`, `${time} ${order}`, `${time} ${order}`.toLowerCase(), ...asked].map((other) => ({ say, other }));
  });
  expect(rows.map(({ other }) => [other, read(other)])).toEqual(rows.map(({ say, other }) => [other, read(say)]));
}, 60_000);

it.each([
  ['Remind me an hour before my appointment on Friday at 4 pm', 'My appointment', '2027-01-15T15:00'],
  ['The ferry leaves on Saturday at 8 am, so remind me the evening before to pack', 'Pack', '2027-01-15T19:00'],
  ['Remind me 15 minutes before the 2 pm interview', 'Interview', '2027-01-13T13:45'],
  ['The rehearsal is tomorrow at 7 pm. Remind me half an hour before.', 'The rehearsal', '2027-01-14T18:30'],
  ['My train leaves tomorrow at 17:40, remind me an hour before to pack', 'Pack', '2027-01-14T16:40'],
  ['My interview is on the 22nd at ten, remind me the day before at six to iron a shirt', 'Iron a shirt', '2027-01-21T18:00'],
  ['Friday is bin day, remind me the evening before at eight', 'Bin day', '2027-01-14T20:00'],
  ['We sing on 6 February, and a week before that I have to ring the caretaker, remind me', 'Ring the caretaker', '2027-01-30T09:00'],
  ['The test is on 9 March, remind me on that day to pack a pen', 'Pack a pen', '2027-03-09T09:00'],
  ['Remind me the Wednesday before 5 March to order the cake', 'Order the cake', '2027-03-03T09:00'],
  ['Remind me the Sunday before 12 May to call Anna', 'Call Anna', '2027-05-09T09:00'],
  ['We move on Saturday the thirtieth, remind me on the Friday before that at noon to get the van', 'Get the van', '2027-01-29T12:00'],
  ['I meet Ruth at five on Friday, remind me half an hour before', 'Meet Ruth', '2027-01-15T16:30'],
  ['The match is tonight at 8 pm, remind me ten minutes before it starts to make tea', 'Make tea', '2027-01-13T19:50'],
  ['An hour before the 3 pm call on Friday, remind me to charge my headset', 'Charge my headset', '2027-01-15T14:00'],
])('counts from the time of what it is about: %s', (text, thing, at) => {
  const [wish] = readWishes(text).wishes;
  const due = readMoment(wish?.time ?? '', NOW, 'UTC')?.at ?? 0;
  expect([wish?.thing, new Date(due * 1000).toISOString().slice(0, 16)]).toEqual([thing, at]);
});

it.each([
  ['Remind me tomorrow at 6.45 to take the bus', 'Take the bus', '2027-01-14T06:45'],
  ['Remind me tomorrow at 6.45 to call Anna', 'Call Anna', '2027-01-14T18:45'],
  ['Remind me to take my pills with breakfast at 7 every day', 'Take my pills with breakfast', '2027-01-14T07:00'],
  ['Set a reminder for the parents’ evening at 7 on Thursday', 'Parents’ evening', '2027-01-14T19:00'],
  ['At five, remind me that the guests arrive at six', 'The guests arrive at six', '2027-01-13T17:00'],
  ['The guests come at four tomorrow, so remind me at three to cook', 'Cook', '2027-01-14T15:00'],
  ['Remind me to order glue, the tin is empty, on Thursday', 'Order glue', '2027-01-14T09:00'],
  ['Remind me to send the quote, it has to be in by Friday', 'Send the quote', '2027-01-15T09:00'],
  ['It has to be done by noon: remind me to send the roster', 'Send the roster', '2027-01-13T12:00'],
  ['My shift ends at 3, remind me then to call Anna', 'Call Anna', '2027-01-13T15:00'],
  ['Add milk to the list, for tomorrow', 'Milk', '2027-01-14T09:00'],
  ['Remind me at 5 to ring the timber yard, not at 4', 'Ring the timber yard', '2027-01-13T17:00'],
  ['I need to return the dish, could you remind me this evening at seven?', 'Return the dish', '2027-01-13T19:00'],
  ['Remind me, because I always forget, at one to feed the hens', 'Feed the hens', '2027-01-13T13:00'],
  ['Remind me tomorrow after work to buy screws', 'Buy screws', '2027-01-14T09:00'],
  ['The permit has to be in by Friday, put it on my list', 'The permit', '2027-01-15T09:00'],
  ['The hay is nearly gone put order hay on my list for Friday', 'Order hay', '2027-01-15T09:00'],
  ['Remind me at 5, before I leave, to lock the shed', 'Lock the shed', '2027-01-13T17:00'],
  ['The bride wants her cake on Saturday, remind me at 5 pm to buy eggs', 'Buy eggs', '2027-01-13T17:00'],
  ['On Saturday we want to have friends over, remind me at 5 pm to invite them', 'Invite them', '2027-01-13T17:00'],
  ['If it rains on Saturday, remind me at nine to bring the cushions in', 'Bring the cushions in', '2027-01-16T09:00'],
  ['Remind me on Tuesday, when the course ends at nine in the evening, to lock up', 'Lock up', '2027-01-19T21:00'],
  ["At 2 remind me to book a room for tomorrow's 10 o'clock", "Book a room for tomorrow's 10 o'clock", '2027-01-13T14:00'],
  ['Ben is away and I promised to water his plants. Remind me at 6', 'Water his plants', '2027-01-13T18:00'],
  ['remind me to buy bread till Friday', 'Buy bread', '2027-01-15T09:00'],
  ['put the accounts on my list for tomorrow 9', 'The accounts', '2027-01-14T09:00'],
  ['jot down bread for tomorrow', 'Bread', '2027-01-14T09:00'],
  ['Set a reminder: dentist, 4 March, 2 pm', 'Dentist', '2027-03-04T14:00'],
  ['every Thursday the boxes go to the market, remind me at six in the morning', 'The boxes go to the market', '2027-01-14T06:00'],
])('keeps what belongs to the thing from what says when: %s', (text, thing, at) => {
  const [wish] = readWishes(text).wishes;
  const due = readMoment(wish?.time ?? '', NOW, 'UTC')?.at ?? 0;
  expect([wish?.thing, new Date(due * 1000).toISOString().slice(0, 16)]).toEqual([thing, at]);
});
