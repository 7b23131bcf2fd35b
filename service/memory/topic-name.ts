import { capitalized } from '../language/wording.ts';
import { beginningOf, count, tellingWords } from '../timeline/topics.ts';
import { wholeMatter } from './matters.ts';
import type { Topic, Topics } from './topics.ts';

const PASSAGES_READ = 20;
/** Whatever stands before a thing, and before no stuff. By the time that Zelu tells of it, both sides know it. */
const KNOWN = /^(?:an?|the|this|that|our|my|your|their)$/i;

/** Where a thing is doesn't belong to its name: "the caravan across the road" */
const WHERE =
  /^(?:across|along|alongside|around|behind|below|beneath|beside|between|beyond|during|inside|near|onto|opposite|outside|past|through|throughout|towards?|under|underneath|until|upon|within|without)$/i;

/** Neither does how long it is had: "two months' rent" */
const TIMES = /^(?:minutes|hours|days|nights|weeks|months|quarters|years)$/i;

/** Most of them have it, and not by chance. */
const isUsual = (times: number, all: number) => times > 1 && times * 2 > all;

interface Thing {
  readonly name: string;
  /** Both sides know it. */
  readonly isKnown: boolean;
}

/** The thing that a word names: where it mostly stands beside the same other one, both do, as in "printing company" or "Banks cello". */
function thingOf(word: string, passages: readonly string[]): Thing {
  const found = passages.flatMap((passage) => {
    // What a comma parts isn't one thing.
    const words = passage.match(/[\p{L}\p{N}'’-]+|[,;:.!?()]/gu) ?? [];
    const at = words.findIndex((each) => each.toLowerCase() === word.toLowerCase());
    return at < 0 ? [] : [{ words, at }];
  });
  const beside = (step: number) => {
    const telling = found.flatMap(({ words, at }) =>
      tellingWords(words[at + step] ?? '').filter((each) => !WHERE.test(each) && !TIMES.test(each)),
    );
    const [most] = [...count(telling.map(beginningOf))].toSorted(([, one], [, other]) => other - one);
    if (!most || !isUsual(most[1], found.length)) return undefined;
    // Who writes it small once knows that it is no name, or is in a hurry.
    const forms = count(telling.filter((each) => beginningOf(each) === most[0]));
    return [...forms].toSorted(([, one], [, other]) => other - one)[0]?.[0];
  };
  const next = beside(1);
  const before = next ? undefined : beside(-1);
  const known = found.filter(({ words, at }) => KNOWN.test(words[at - (before ? 2 : 1)] ?? '')).length;
  return { name: [before, word, next].filter(Boolean).join(' '), isKnown: isUsual(known, found.length) };
}

/** How a sentence names a common word that comes back. */
export function thingNamedBy(word: string, passages: readonly string[]): string {
  const { name, isKnown } = thingOf(word, passages);
  return isKnown ? `the ${name}` : name;
}

/** What Zelu calls the topic that a word names. */
export const titleOf = (word: string, passages: readonly string[]): string =>
  capitalized(word.includes(' ') ? wholeMatter(word, passages) : thingOf(word, passages).name);

/** So many tell how a topic is named. */
export const passagesOf = (topic: Pick<Topic, 'id'>, topics: Pick<Topics, 'moments'>): string[] =>
  topics.moments(topic, 'told', PASSAGES_READ).map(({ passage }) => passage);

/** What a sentence calls a topic. A name, or what the user has called it, stands for itself. */
export function nameInSentence(topic: Topic, topics: Pick<Topics, 'moments' | 'wordsOf'>): string {
  const passages = passagesOf(topic, topics);
  const word = topics.wordsOf(topic).find((each) => each === each.toLowerCase() && titleOf(each, passages) === topic.title);
  return word ? thingNamedBy(word, passages) : topic.title;
}
