import { expect, it } from 'vitest';
import { languageReader as reader } from './reader.ts';
import { isWellFormed } from './well-formed.ts';

const wellFormedOf = async (texts: readonly string[]) => {
  const read = await reader.read(texts);
  return texts.filter((_, place) => isWellFormed(read[place]!));
};

it('knows sentences that people write', async () => {
  const sentences = [
    'there are eleven open problems',
    'good idea then we have the fair on the third of july',
    "i think she'll take that",
    'she told me that the team is more important to her than the money',
    'when will the serious problems be gone',
    "let's leave that open until i have talked to them",
    'he was twenty minutes late and he had no idea what we do here',
    'last time i ended up in the hospital',
    'the first one costs nine thousand euros and the second one costs seven thousand',
    'i will bring my tools on saturday',
    'can you send me the list of open problems today',
    "can we say eleven o'clock",
    'the fair costs money too and the invoice for the stand is high',
    'i would cut the advertising and keep the money for the fair',
    'she has to stay at her old job until the end of march so she can only start on the first of april',
  ];
  expect(await wellFormedOf(sentences)).toEqual(sentences);
});

it('knows what was misheard, or is only a part of a sentence', async () => {
  const heaps = [
    'halibut there ever hotel tonight',
    'and then takes care of the serious problems',
    "eight o'clock at the bakery aisle be the one who is still asleep",
    'i have the friday was me to my boss',
    'ten minutes on fed to the old bridge',
    'and you would for a restaurant for friday evening',
    'a hundred and forty euros a night',
    'at the main station in front of the bakery',
  ];
  expect(await wellFormedOf(heaps)).toEqual([]);
});
