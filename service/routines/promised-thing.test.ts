import { expect, it } from 'vitest';
import { talk } from '../../tests/support/everyday/talk.ts';
import { written } from '../language/talk/spoken-sentences.ts';
import { PromisedThings } from './promised-thing.ts';

it.each([
  {
    when: 'somebody was asked for it, and it was named before that',
    lines: [
      ['Mei', 'And somebody has to make the list with the allergies.'],
      ['Ann', 'Could you do that, Mei? You know the recipes.'],
      ['Mei', 'Yes, okay. You get it Monday.'],
    ],
    about: 'Somebody has to make the list with the allergies. Could you do that, Mei?',
  },
  {
    when: 'others speak of it, and the speaker of something else',
    lines: [
      ['Ann', 'Ben, the quote for the grease trap.'],
      ['Ben', 'I’m sure I made it. It must be on the other laptop. You’ll get it tonight.'],
    ],
    about: 'Ben, the quote for the grease trap.',
  },
  {
    when: 'it is the answer to a question',
    lines: [
      ['Ben', 'Why are there lorries here at half past five in the morning? I have photographs.'],
      ['Ann', 'I’ll ask Marek, and you’ll get an answer from me by Friday.'],
    ],
    about: 'Why are there lorries here at half past five in the morning?',
  },
  {
    when: 'the same speaker goes on from a promise that names it',
    lines: [['Ben', 'I’ll do the new plan for the closure. You’ll have it tomorrow by noon.']],
    said: 'I’ll do the new plan for the closure. You’ll have it tomorrow by noon.',
  },
  {
    when: 'it names its thing itself',
    lines: [
      ['Ann', 'And the pipes behind that wall?'],
      ['Ben', 'I’ll take photos and send them to you tomorrow.'],
    ],
  },
  { when: 'nobody has said', lines: [['Ben', 'Hello. I’ll send it tomorrow.']], isUnclear: true },
] as const)('knows what a promise is about when $when', async ({ when: _, lines, ...expected }) => {
  const sentences = await talk(lines);
  const last = sentences.at(-1);
  const { said, about, isUnclear = false } = new PromisedThings(sentences).read(last!);
  const whole = 'said' in expected ? expected.said : written(last!);
  expect({ said: said.map(written).join(' '), about, isUnclear }).toEqual({ said: whole, about: undefined, isUnclear: false, ...expected });
});

it('drops what somebody can’t do on that day after all', async () => {
  const sentences = await talk([
    ['Ben', 'Put me down for the dishes on Tuesday.'],
    ['Ann', 'Who cooks?'],
    ['Ben', 'Wait. Tuesday is swimming. I can’t do Tuesday. I’ll do the dishes on Thursday.'],
  ]);
  const things = new PromisedThings(sentences);
  expect([things.isDropped(sentences[0]!), things.isDropped(sentences.at(-1)!)]).toEqual([true, false]);
});
