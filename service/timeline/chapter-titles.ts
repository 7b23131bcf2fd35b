import { withCapitals } from '../../common/spoken-words.ts';
import { ORDINALS, WEEKDAYS } from '../language/date-words.ts';
import { stemOf } from '../language/stem.ts';
import { readTalk, TALK_KINDS, type TalkReading } from '../language/talk/read-talk.ts';
import { type Sentence, written } from '../language/talk/spoken-sentences.ts';
import { listed } from '../language/wording.ts';
import { asWritten, namesIn, withNames } from '../language/written-words.ts';
import { isMostSpoken, rareWordsOf } from '../listening/everyday-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { type Clues, type ClueWeights, weigh } from './clues.ts';
import learned from './title-weights.json' with { type: 'json' };
import { count, tellingWords } from './topics.ts';

/** Chapters are called after the things that are named in them again and again, best from their beginning on. */

export type TitledSentence = Pick<Sentence, 'words' | 'written' | 'end' | 'things'>;

/**
 * A second thing stands in a title where so much speaks for it, less what it lacks to the first one: where one thing is clearly
 * the subject, another one hardly belongs to it.
 */
const LEAST_FOR_SECOND = -1.5;
/** In the small talk with which people begin, nothing is named so often. */
const OPENING_TIMES = 3;

/** Whom people talk to: "Thank you, Linda." What stands there at the beginning of a sentence can be anything. */
const ADDRESSED = /(?<=, |^)\p{Lu}\p{L}+(?=[,.?!])/gu;
const addressedIn = (text: string) =>
  [...text.matchAll(ADDRESSED)].flatMap(({ 0: name, index }) => (index > 0 || isFirstName(name) ? [name] : []));

const stemsOf = (words: string) => new Set(words.split(/\s+/).map(stemOf));
/** Relatives and other people, and parts of the body: they come up in talk about anything. */
const ANYBODYS = stemsOf(
  `mum mom mummy mommy mother dad daddy father parent grandma grandpa granny gran nan grandmother grandfather grandson granddaughter son daughter
  sister brother wife husband aunt uncle cousin niece nephew twin baby child children kid boy girl lad lass lady gentleman bloke chap fellow folk
  friend mate neighbour neighbor stranger sweetie darling honey god
  body head hair face eye ear nose mouth tooth teeth tongue lip chin cheek neck throat shoulder arm elbow hand finger thumb back belly stomach
  hip leg knee foot feet toe skin bone`,
);
/** How people tell each other something, measures, times, and parts of all things. Such a word seldom is the subject. */
const COMMON = stemsOf(
  `phone email mail text letter note message list name word line page paper calendar diary
  ${WEEKDAYS.join(' ')}
  degree inch quarter penny quid fiver spring summer autumn winter season holiday weekend
  corner middle bottom top edge spot shape size noise timing trouble worry mistake fault`,
);

/** Without an article, it needs a word that leads on, else it may be an answer: "Food." */
const NAMES_ALONE =
  /^((?:(?:oh|and|um|uh|er|ok|okay|right|well|good|so|now|all right|anyway) )*)((?:the|my|your|our) )?(\p{L}+(?: \p{L}+)?)$/iu;

/** What a sentence names without saying anything about it: "So, the rent.", "Right, food." */
function namedAloneIn({ words, things }: TitledSentence): string | undefined {
  const [, lead, article, name = ''] = NAMES_ALONE.exec(words) ?? [];
  const isTelling = rareWordsOf(name).length === name.split(' ').length;
  return isTelling && (article || (lead && things.length > 0)) ? name : undefined;
}

const lastWordOf = (thing: string) => thing.slice(thing.lastIndexOf(' ') + 1);

interface ReadSentence extends TitledSentence {
  readonly reading: TalkReading;
}

/** Something that is named in a chapter under one name or several. */
interface Named {
  readonly things: string[];
  /** The sentences that name it. */
  readonly texts: string[];
  /** Where it is named first. */
  readonly place: number;
  /** All sentences that say the word: the model doesn't see a thing in each of them. */
  readonly said: readonly ReadSentence[];
  isAlone: boolean;
}

function namedIn(chapter: readonly TitledSentence[], people: ReadonlySet<string>): Named[] {
  const kinds = new Map<string, Named>();
  const sentences = chapter.map((said) => ({ ...said, reading: readTalk(said) }));
  const saying = new Map<string, ReadSentence[]>();
  for (const said of sentences) {
    for (const stem of new Set(rareWordsOf(said.words).map(stemOf))) {
      const all = saying.get(stem) ?? [];
      all.push(said);
      saying.set(stem, all);
    }
  }
  sentences.forEach((said, place) => {
    const alone = namedAloneIn(said);
    // The model takes some names that stand alone for verbs.
    for (const thing of said.things.length === 0 && alone ? [alone] : said.things) {
      // The last word of "payment page" names the thing, and the one before it says which.
      const [last = ''] = rareWordsOf(lastWordOf(thing)).flatMap(tellingWords);
      const isNone = (word: string) => people.has(word) || ORDINALS.includes(word);
      const kind = stemOf(last);
      if (!last || ANYBODYS.has(kind) || thing.toLowerCase().split(' ').some(isNone)) continue;
      const named = kinds.get(kind) ?? { things: [], texts: [], place, said: saying.get(kind) ?? [said], isAlone: false };
      named.things.push(thing);
      named.texts.push(written(said));
      named.isAlone ||= alone !== undefined;
      kinds.set(kind, named);
    }
  });
  return [...kinds.values()];
}

/** How it is called most often; the longer one of two such names tells more. */
export function nameOf({ things, texts }: Pick<Named, 'things' | 'texts'>): string {
  const names = [...count(things)].toSorted(([one, times], [other, otherTimes]) => otherTimes - times || other.length - one.length);
  const name = withNames(asWritten(names[0]?.[0] ?? '', texts), namesIn(texts));
  // Where the speaker paused, one thing ended: "Rockport, Bluebell".
  return name.replace(/^.*[,;:–—] /u, '');
}

/** Who begins with something names it in one of so many sentences. */
const BEGINNING = 4;

/** The words beside it where it is said first: people speak of "the tickets", but of "a banana". */
function besideIt(said: TitledSentence | undefined, thing: string): Clues {
  const words = said?.words.toLowerCase().split(' ') ?? [];
  const at = words.findIndex((word) => stemOf(word) === stemOf(thing));
  return [
    [`after ${words[at - 1] ?? '^'}`, 1],
    [`before ${words[at + 1] ?? '$'}`, 1],
    ['words beside it', Math.log1p(words.length)],
  ];
}

/** What speaks for it as the title of its chapter. */
const cluesOf = ({ things, said, place, isAlone }: Named): Clues => {
  const last = lastWordOf(things[0] ?? '');
  return [
    ['times', Math.log(said.length)],
    ['early', 1 / (1 + place / BEGINNING)],
    ['at the beginning', Number(place < BEGINNING)],
    ['sentences before', Math.log1p(place)],
    ['alone', Number(isAlone)],
    ['everyday word', Number(isMostSpoken(last))],
    ['common word', Number(COMMON.has(stemOf(last)))],
    // People say which "report" they mean where it matters.
    ['with a word of its own', things.filter((thing) => thing.includes(' ')).length / things.length],
    ['asked', Number(said.some(({ end }) => end === '?'))],
    // What is settled or asked for is the subject more often than what people joke about.
    ...TALK_KINDS.map((kind): [string, number] => [`in ${kind}`, Math.log1p(said.reduce((sum, { reading }) => sum + reading[kind], 0))]),
    ...besideIt(said[0], last),
  ];
};

/** All that could name a chapter. */
export const titleChoices = (chapter: readonly TitledSentence[], people: ReadonlySet<string>) =>
  namedIn(chapter, people).map((named) => ({ ...named, clues: cluesOf(named) }));

/** Whom people talk to or are, in small letters. */
export function peopleIn(sentences: readonly TitledSentence[], speakers: readonly string[]): ReadonlySet<string> {
  const addressed = sentences.flatMap((said) => addressedIn(written(said)));
  return new Set([...addressed, ...speakers.flatMap((name) => name.split(' '))].map((name) => name.toLowerCase()));
}

/**
 * The titles of a talk's chapters from that one on, `speakers` being those whose names are known. The first chapter has none
 * as long as people haven't begun with anything.
 */
export function chapterTitles(
  chapters: readonly (readonly TitledSentence[])[],
  speakers: readonly string[],
  from = 0,
  weights: ClueWeights = learned,
): string[] {
  const all = chapters.flat();
  const people = peopleIn(all, speakers);
  // Where a name begins each sentence of its chapter, only others show its capital.
  const inCapitals = (name: string) => {
    const last = lastWordOf(name).toLowerCase();
    return withNames(name, namesIn(all.flatMap((said) => (said.words.toLowerCase().includes(last) ? written(said) : []))));
  };
  return chapters.slice(from).map((chapter, at) => {
    const things = titleChoices(chapter, people)
      .map((choice) => ({ ...choice, weight: weigh(weights, choice.clues) }))
      .toSorted((one, other) => other.weight - one.weight)
      .slice(0, 2)
      .filter(({ weight }, place, [first]) => place === 0 || weight - ((first?.weight ?? 0) - weight) > LEAST_FOR_SECOND);
    // "Realtor" tells more than "Gail and realtor".
    const telling = things.filter(({ things: [thing = ''] }) => !isFirstName(thing));
    const isSmallTalk = from + at === 0 && !things.some(({ said }) => said.length >= OPENING_TIMES);
    return isSmallTalk ? '' : withCapitals(listed((telling.length > 0 ? telling : things).map(nameOf).map(inCapitals)));
  });
}
