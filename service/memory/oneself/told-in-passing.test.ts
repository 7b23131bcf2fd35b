/*
 * Holds what factsIn takes from messages against two measures. The first test works with rates
 * over a stored set of marked messages, so a few misses are allowed. The table after it wants the
 * exact lines and allows none. The two rates pull against each other, since a looser rule finds
 * more facts but lets more wrong lines through.
 */
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { factsIn } from '../personal-facts.ts';
import { isMarked, type MarkedMessage } from './learn-oneself.ts';

const UNSEEN = new URL('../../../tests/support/oneself/unseen.json', import.meta.url);

it('finds most of what strangers tell of themselves in passing, and of 30 lines at most one that is wrong', () => {
  const messages: readonly MarkedMessage[] = JSON.parse(readFileSync(UNSEEN, 'utf8'));
  // A line is held against the marks of its own message only. The spread keeps `section`, which
  // the filter for wrong lines needs.
  const lines = messages.flatMap(({ text, facts }) => factsIn(text).map((line) => ({ ...line, isRight: isMarked(line.text, facts) })));
  const right = lines.filter(({ isRight }) => isRight);
  // What their friend is called is true as well, but nothing of themselves that would be marked.
  const wrong = lines.filter(({ isRight, section }) => !isRight && section !== 'people');
  const all = messages.flatMap(({ facts }) => facts);
  // Only figures: whoever reads these messages could write rules for them.
  expect(right.length / all.length).toBeGreaterThan(0.6);
  // Lines about people stay in the divisor. The bound is strict: one wrong line of 60 passes, two
  // of 60 are exactly 1/30 and fail.
  expect(wrong.length / lines.length).toBeLessThan(1 / 30);
});

it.each([
  ['Which gloves do I buy for the greenhouse? I’m allergic to latex', ['I’m allergic to latex']],
  ['im allergic to hay, so can I ride a horse?', ["I'm allergic to hay"]],
  ['Any ideas for lunch? I gave up dairy in November', ['I gave up dairy in November']],
  ['Tell them no. I fast on Wednesdays till sunset', ['I fast on Wednesdays till sunset']],
  ['Is it a wren? 31 years teaching botany and I can’t tell', ['31 years teaching botany']],
  ['My mum sold her car, how does she get to the clinic?', []],
  ['My son can’t eat nuts, sesame or egg, so what do I bake?', ['My son can’t eat nuts, sesame or egg']],
  ['If I win, I eat no dairy for a year', []],
  ['What did she mean with “I never eat dairy”?', []],
  ['Write a card for Ida: I gave up dairy for you', []],
  ['The dog gets a cup at noon and a cup in the evening, and never any milk', []],
  ['No coffee for me till Easter', []],
  ['I don’t eat dairy till Easter', []],
  ['I want to give up dairy', []],
  ['I’m allergic to Mondays', []],
  ['Can I get there by train? I don’t drive', ['I don’t drive']],
  ['She paid me for two walls. I’m painting kitchen and hall, then we’ll see', []],
  ['Is Ida with us on the 9th? We swap every Sunday, and this week she’s at home', []],
  ['Ida rang about the play. I take the second half, then she does the rest', []],
  ['Where do we eat? When my father and my aunt cook at once I stay away', []],
  ['My father and my aunt live in Spain, any cheap flights?', []],
  ['Is that mine? My sister’s wedding', []],
  ['Who has the map? I can’t even draw a circle', []],
  ['I’m a plumber, and it’s dripping on my own sofa', ['I’m a plumber']],
  ['I’m a baker and I’m asleep by eight, so when is the film on?', ['I’m a baker']],
  ['I’m a cook and my feet are killing me', ['I’m a cook']],
  ['I live in Porto with my husband and our two kids', ['I live in Porto with my husband and our two kids']],
  ['I’m vegetarian but I eat fish', ['I’m vegetarian but I eat fish']],
])('takes of "%s" only what is said of its writer: %j', (message, told) => {
  expect(factsIn(message).map(({ text }) => text)).toEqual(told);
});
