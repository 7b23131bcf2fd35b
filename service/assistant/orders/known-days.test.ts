import { expect, it } from 'vitest';
import type { Request, Sources } from '../searches/searches.ts';
import { withKnownDay } from './known-days.ts';

const at = (time: string) => Date.parse(`${time}Z`) / 1000;
const request = { account: 1, now: at('2027-01-13T10:00'), timeZone: 'UTC' } as Request;
const NOTES = [
  { text: 'Anna’s birthday is on March 3.', createdAt: at('2026-02-01T10:00') },
  { text: 'Mum’s plane lands on Friday at 4:20 pm.', createdAt: at('2027-01-12T10:00') },
  { text: 'I want a cake for Ben’s birthday on Sunday.', createdAt: at('2027-01-12T11:00') },
];
const sources = {
  chats: { messages: { search: () => NOTES } },
  calendar: {
    between: () => [
      { title: 'Meeting about the roof', startsAt: at('2027-01-14T08:00') },
      { title: 'Standup', startsAt: at('2027-01-14T09:30') },
    ],
  },
} as unknown as Sources;

it.each([
  ['The day before Anna’s birthday remind me to order flowers for her', 'The day before 3 march 2027 remind me to order flowers for Anna'],
  ['On annas birthday remind me to call her', 'On 3 march 2027 remind me to call Anna'],
  ['Order a cake for Anna, remind me two days before her birthday', 'Order a cake for Anna, remind me two days before 3 march 2027'],
  ['Remind me an hour before Mum lands to leave', 'Remind me an hour before 15 january 2027 at 16:20 to leave'],
  ['Remind me ten minutes before the standup', 'Remind me ten minutes before 14 january 2027 at 09:30'],
  // Nobody has told when these are.
  ['Remind me the day before Ben’s birthday to bake', undefined],
  ['Remind me an hour before the meeting to print the plan', undefined],
  ['Remind me an hour before the party on Friday', undefined],
])('knows the day in “%s”', (text, known) => {
  expect(withKnownDay(text, request, sources)).toBe(known);
});
