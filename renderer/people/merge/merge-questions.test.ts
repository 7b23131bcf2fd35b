import { describe, expect, it } from 'vitest';
import type { PersonListItem } from '../documents/people-list.ts';
import { DealtLayouts } from './layouts.ts';
import { ask, begin, countRemaining, fail, finish, type MergeAnswers, NO_ANSWERS, waitingQuestions } from './merge-answers.ts';
import { mapQuestions, questionView } from './merge-questions.ts';
import { longestFitting } from './name-with-arrow.tsx';

const merge = (id: string, ...people: readonly string[]) => ({
  ...{ candidate_id: id, candidate_type: 'merge', summary: 'Both talked about the budget.', display_name: ' Anna Weber ' },
  target_person_ids: people,
  members: people.map((person) => ({ person_id: person, display_name: `Person ${person}`, description: 'Met once' })),
});
const same = (id: string, ...names: readonly string[]) => ({
  ...{ candidate_id: id, candidate_type: 'identity', review_kind: 'same_person', summary: '' },
  same_person_review: { members: names.map((display_name) => ({ display_name })) },
});

it('keeps the questions that name two people', () => {
  const items = [
    merge('1', 'a', 'b', 'c'),
    merge('2', 'a'),
    merge('', 'a', 'b'),
    same('3', 'Tom', ' ', 'T. Reed', 'Thomas'),
    same('4', 'Tom'),
  ];
  const list = mapQuestions({ items: [...items, null, { candidate_id: '5', candidate_type: 'other' }], pending_total: 7 });
  expect([list.total, mapQuestions({ items }).total, mapQuestions(undefined).total]).toEqual([7, 2, 0]);
  expect(list.questions).toMatchObject([
    { kind: 'merge', id: '1', personIds: ['a', 'b'], proposedName: 'Anna Weber' },
    { kind: 'samePerson', id: '3', names: ['Tom', 'T. Reed', 'Thomas'] },
  ]);
  const listed = { id: 'a', name: 'Anna', headline: 'Leads design' } as PersonListItem;
  const [first, second] = list.questions.map((question) => questionView(question, new Map([['a', listed]])));
  expect([first?.upper, first?.lower]).toEqual([
    { id: 'a', name: 'Anna Weber', openable: true, detail: 'Leads design' },
    { id: 'b', name: 'Person b', openable: false, detail: 'Met once' },
  ]);
  expect([second?.upper.name, second?.lower.name, second?.upper.openable]).toEqual(['Tom', 'T. Reed', false]);
});

describe('answers', () => {
  const list = mapQuestions({ items: ['1', '2', '3'].map((id) => merge(id, `${id}a`, `${id}b`)) });
  const step = (state: MergeAnswers, action: string, questions = list): MergeAnswers => {
    const [name, id = ''] = action.split(' ');
    const next = { yes: begin, fail, next: finish }[name as 'yes'](state, id);
    // The dialog is open all the time.
    return ask(next, waitingQuestions(questions, next)[0]);
  };
  const waitingAfter = (actions: string) => {
    const state = actions.split(', ').reduce((state, action) => step(state, action), ask(NO_ANSWERS, list.questions[0]));
    const waiting = waitingQuestions(list, state).map(({ id }) => id);
    return [waiting.join(''), countRemaining(list, state, waiting.length)];
  };

  it.each([
    ['saved', 'yes 1, next 1', '23', 2],
    ['failed before the cards have moved', 'yes 1, fail 1, next 1', '123', 3],
    ['failed, and then saved', 'yes 1, fail 1, next 1, yes 1, next 1', '23', 2],
    // Whoever is asked by then stays, and the others come before it as well.
    ['failed later', 'yes 1, next 1, fail 1', '231', 3],
    ['failed later, then saved', 'yes 1, next 1, fail 1, yes 2, next 2, yes 3, next 3, yes 1, next 1', '', 0],
    ['failed while the next one was answered', 'yes 1, next 1, yes 2, fail 1, next 2', '31', 2],
    ['failed twice', 'yes 1, next 1, yes 2, next 2, fail 2, fail 1', '321', 3],
  ])('are %s', (_, actions, waiting, remaining) => {
    expect(waitingAfter(actions)).toEqual([waiting, remaining]);
  });

  it('stay with the pair on screen, whatever the service asks by then', () => {
    const state = ask(NO_ANSWERS, list.questions[1]);
    const newer = mapQuestions({ items: [merge('9', 'x', 'y'), merge('1', 'a', 'b')] });
    expect(waitingQuestions(newer, state).map(({ id }) => id)).toEqual(['2', '9', '1']);
    expect(waitingQuestions({ ...list, available: false }, NO_ANSWERS)).toEqual([]);
  });
});

it('finds the length of a name that fits in a few steps', () => {
  let looks = 0;
  const fits = (text: string) => {
    looks++;
    return [...text].length <= 41;
  };
  expect(longestFitting('👩 name '.repeat(300), fits)).toBe(`${[...'👩 name '.repeat(300)].slice(0, 40).join('').trimEnd()}…`);
  expect([looks < 14, longestFitting('Anna', () => false)]).toEqual([true, undefined]);
});

it('deals no two pairs in a row alike, and each one alike again', () => {
  const layouts = new DealtLayouts();
  const dealt = ['1', '2', '3', '4'].map((id) => layouts.of(id));
  expect(dealt.slice(1).every((layout, at) => layout !== dealt[at])).toBe(true);
  expect(['1', '2', '3', '4'].map((id) => layouts.of(id))).toEqual(dealt);
});
