import { expect, it } from 'vitest';
import { type Correction, correctText } from './correct-text.ts';

const change = (text: string, correction: Partial<Correction>) => {
  const whole = { originalText: 'Ann', correctedText: 'Anne', occurrenceIndex: 0, contextBefore: '', contextAfter: '', everywhere: false };
  return correctText(text, { ...whole, ...correction });
};
const everywhere = true;

it.each<[string, string, Partial<Correction>, string, number]>([
  ['the selected place alone', 'Ann, Ann, Ann', { occurrenceIndex: 1 }, 'Ann, Anne, Ann', 1],
  ['whole words everywhere', 'Ann and Anna met Ann.', { everywhere }, 'Anne and Anna met Anne.', 2],
  ['a selected part of a word in all words', 'Anna, Ann', { everywhere }, 'Annea, Anne', 2],
  ['names in a script without blanks', '田中さんと田中', { originalText: '田中', correctedText: '田仲', everywhere }, '田仲さんと田仲', 2],
  ['signs that mean something elsewhere', 'a.b axb', { originalText: 'a.b', correctedText: "$&$'", everywhere }, "$&$' axb", 1],
  ['nothing twice', '田中様と田中', { originalText: '田中', correctedText: '田中様', occurrenceIndex: 1, everywhere }, '田中様と田中様', 1],
  [
    'what is drawn, and no addresses',
    '[Ann](zelu://people?name=Ann) ![Ann](Ann.png) `Ann`\n\n```Ann\nAnn\n```',
    { everywhere },
    '[Anne](zelu://people?name=Ann) ![Ann](Ann.png) `Anne`\n\n```Ann\nAnne\n```',
    3,
  ],
  [
    'no address that is written out',
    'Ann, https://a.example/Ann, <mailto:Ann@a.example>, Ann@a.example, @Ann',
    { everywhere },
    'Anne, https://a.example/Ann, <mailto:Ann@a.example>, Ann@a.example, @Anne',
    2,
  ],
  [
    'to what Markdown would take for a tag, except in code',
    'Ann or `Ann`',
    { correctedText: 'List<T>', everywhere },
    'List&#60;T&#62; or `List<T>`',
    2,
  ],
  ['a place that text before it has moved', 'Ann! Ann met Bo', { contextAfter: ' met' }, 'Ann! Anne met Bo', 1],
])('corrects %s', (_, text, correction, corrected, count) => {
  expect(change(text, correction)).toMatchObject({ text: corrected, count });
});

it.each<[string, string, Partial<Correction>, string]>([
  ['there is no such text', 'Bo', {}, 'not-found'],
  ['the text around it has changed', 'Ann left', { contextAfter: ' met' }, 'conflict'],
  ['the place is in an address', '[her](Ann)', {}, 'conflict'],
  ['it could be several places', 'Ann Ann', { occurrenceIndex: 2 }, 'conflict'],
])('leaves the text alone when %s', (_, text, correction, refusal) => {
  expect(change(text, correction)).toBe(refusal);
});
