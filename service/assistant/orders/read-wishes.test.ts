import { expect, it } from 'vitest';
import { ALL_SENTENCES } from '../../../tests/support/everyday/all-sentences.ts';
import { readMoment, readRepeat, splitTime } from '../../language/moments.ts';
import { readWishes } from './read-wishes.ts';

const NOW = Date.UTC(2027, 0, 13, 9) / 1000;

/** What would be put on the list, when, and how often. */
function read(text: string) {
  const [wish] = readWishes(text).wishes;
  const repeat = wish && readRepeat(wish.task);
  const when = wish && readMoment(repeat?.first ?? wish.task, NOW, 'UTC');
  const task = (when?.rest ?? wish?.task ?? '').replace(/^[\s,:]*(?:to )?|[\s,.!]+$/g, '').toLowerCase();
  return { task, at: when?.at, repeats: repeat?.recurrence };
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
    // Who corrects a time leaves the old one in the sentence.
    if (!time || /\b(?:no|sorry|wait)\b/i.test(say) || readWishes(say).wishes.length !== 1) return [];
    const order = rest.replace(/\W+$/, '');
    const asked = /^(?:remind|add|put|set|write)\b/i.test(order) ? [`Could you ${time} ${order}`] : [];
    return [`${time}, ${order}`, `${time} ${order}`, `${time} ${order}`.toLowerCase(), ...asked].map((other) => ({ say, other }));
  });
  expect(rows.map(({ other }) => [other, read(other)])).toEqual(rows.map(({ say, other }) => [other, read(say)]));
});
