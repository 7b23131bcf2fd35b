/*
 * Checks what can be read about a named person from casual notes: relation, job, origin, family
 * and news. Each table row passes through `sentencesOf` first, because a reader may need the
 * sentence before to know whom "my wife" or "she’s" means. Many rows expect undefined, and these
 * guard against pinning a remark on the wrong person.
 */
import { expect, it } from 'vitest';
import { sentencesOf } from '../language/language.ts';
import { familyNamedIn, jobToldIn, newsToldIn, originToldIn, relationToldIn } from './introduced.ts';

// Columns are the text, the relation and the introduction. Rows often come in near pairs: "my wife
// never cooked" counts after "ida cooked tonight" because both share "cooked", while "my wife was
// asleep" shares nothing with "ida called".
it.each<[string, string | undefined, string | undefined]>([
  ['so ida may get a part in a film. my wife. i’m thrilled', 'wife', undefined],
  ['ida’s school play is on the 26th. our daughter, 7', 'daughter', undefined],
  ['tea with ida, my boss', 'boss', undefined],
  ['ida from the club is 40 on friday. she’s a baker, has a shop in hove, bring cake', undefined, '“She’s a baker, has a shop in hove”'],
  ['ida from the clinic rang', undefined, 'From the clinic'],
  ['ida from the nursery at 3', undefined, undefined],
  ['ida is a terrible driver', undefined, undefined],
  ['ida called. she’s a monster', undefined, undefined],
  // Somebody else may be meant.
  ['my sister’s friend ida cooks', undefined, undefined],
  ['ida called Ben. my brother', undefined, undefined],
  ['ida called Ben. he’s a plumber', undefined, undefined],
  ['ida cooked tonight. my wife never cooked in her life', 'wife', undefined],
  ['ida called. my wife was asleep', undefined, undefined],
  ['our kids ben, ida and tom want a dog', 'child', undefined],
  ['ben and ida, my sisters', 'sister', undefined],
  ['my little sister ida won', 'sister', undefined],
  ['ida isn’t the manager here. ida is my deputy', 'deputy', undefined],
  ['i’m tom, i fix bikes. wife is ida, we live in Hull', 'wife', undefined],
  ['ida is 9 and is our foster daughter', 'foster daughter', undefined],
  ['is ida my boss?', undefined, undefined],
  // What somebody else takes for true
  ['the neighbours think ida is my sister', undefined, undefined],
  ['the neighbours think ida is my sister. she’s not, she’s my wife', 'wife', undefined],
  ['the neighbours think my sister ida is a nurse', 'sister', undefined],
  ['ida is my dog', undefined, undefined],
])('reads of “%s” who Ida is', (text, relation, introduction) => {
  const sentences = sentencesOf(text);
  // A job wins over an origin: the baker from the club would otherwise give "From the club".
  expect([relationToldIn(['Ida'], sentences), jobToldIn(['Ida'], sentences) ?? originToldIn(['Ida'], sentences)]).toEqual([
    relation,
    introduction,
  ]);
});

it('knows the names of family, however they are written', () => {
  // Joan precedes Gav because names behind a relation are gathered before names in front of one,
  // whatever their order in the text.
  expect(familyNamedIn('gav is my brother, and my aunt joan rang my mum again')).toEqual(['Joan', 'Gav']);
});

// Only the first clause is kept, so ", poor thing" goes. "Felix needs the Wednesdays" reaches the
// minimum of four words, but a weekday as the thing needed rules it out.
it.each<[string, string | undefined]>([
  ['My brother Felix wants to borrow the caravan in June.', '“My brother Felix wants to borrow the caravan in June”'],
  ['Felix broke his arm at football, poor thing', '“Felix broke his arm at football”'],
  ['Felix is moving to Oslo in March, new job, and asked if I take his cat', '“Felix is moving to Oslo in March”'],
  ['Felix needs the Wednesdays', undefined],
  ['Felix has the keys', undefined],
  ['Felix lost his job in May', '“Felix lost his job in May”'],
  ['Felix lost a glove in May', undefined],
  ['Felix wants to go home now, at 5', undefined],
  ['Felix wants to borrow it', undefined],
  ['Does Felix want a new bike?', undefined],
])('keeps of “%s” what is worth knowing of Felix', (text, news) => {
  expect(newsToldIn(['Felix'], sentencesOf(text))).toBe(news);
});
