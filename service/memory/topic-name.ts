import { capitalized } from '../language/wording.ts';
import { beginningOf, count, tellingWords } from '../timeline/topics.ts';
import type { Topic, Topics } from './topics.ts';

/** So many tell how a topic is named. */
const PASSAGES_READ = 20;
/** Whatever stands before a thing, and before no stuff. By the time that Zelu tells of it, both sides know it. */
const KNOWN = /^(?:an?|the|this|that|our|my|your|their)$/i;

/** Most of them have it, and not by chance. */
const isUsual = (times: number, all: number) => times > 1 && times * 2 > all;

/**
 * How a sentence names a common word that comes back: where it mostly stands beside the same other one, both make the thing,
 * as in "the printing company".
 */
export function thingNamedBy(word: string, passages: readonly string[]): string {
  const found = passages.flatMap((passage) => {
    const words = passage.match(/[\p{L}\p{N}'’-]+/gu) ?? [];
    const at = words.findIndex((each) => each.toLowerCase() === word);
    return at < 0 ? [] : [{ words, at }];
  });
  const beside = (step: number) => {
    const telling = found.flatMap(({ words, at }) => tellingWords(words[at + step] ?? '').map((each) => each.toLowerCase()));
    const [most] = [...count(telling.map(beginningOf))].toSorted(([, one], [, other]) => other - one);
    return most && isUsual(most[1], found.length) ? telling.find((each) => beginningOf(each) === most[0]) : undefined;
  };
  const next = beside(1);
  const before = next ? undefined : beside(-1);
  const known = found.filter(({ words, at }) => KNOWN.test(words[at - (before ? 2 : 1)] ?? '')).length;
  return [isUsual(known, found.length) && 'the', before, word, next].filter(Boolean).join(' ');
}

/** What a sentence calls a topic. A name, or what the user has called it, stands for itself. */
export function nameInSentence(topic: Topic, topics: Pick<Topics, 'moments' | 'wordsOf'>): string {
  const word = topics.wordsOf(topic).find((each) => each === each.toLowerCase() && capitalized(each) === topic.title);
  if (!word) return topic.title;
  return thingNamedBy(
    word,
    topics.moments(topic, 'told', PASSAGES_READ).map(({ passage }) => passage),
  );
}
