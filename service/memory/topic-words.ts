import { namesIn, sentencesOf } from '../language/language.ts';
import { stemOf } from '../language/stem.ts';
import { isDateWord } from '../language/when.ts';
import { isFormOfMostSpoken, isMostSpoken, rareWordsOf } from '../listening/everyday-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { count } from '../timeline/topics.ts';
import { mattersIn } from './matters.ts';
import { isRelative } from './somebody.ts';

/** A word that can say what the user's work is about. */
export interface TopicWord {
  /** What all its forms share. */
  readonly stem: string;
  /** With a capital only where it is a name. */
  readonly form: string;
  /** The text is about it, and doesn't only mention it. */
  readonly isTelling: boolean;
  /** A sentence begins with it, or what the text is called: nothing comes before it. */
  readonly isFirst: boolean;
}

/** Texts in other languages hold fewer of the words that English can't do without. */
const LEAST_ENGLISH = 0.25;
const WORD = /^\p{L}[\p{L}-]{2,}$/u;
/** Whatever people talk about, it costs, weighs and measures something. */
export const MEASURE =
  /^(?:costs?|prices?|euros?|dollars?|pounds?|cents?|percent|degrees?|(?:kilo|centi|milli)?(?:gram|met(?:er|re)|lit(?:er|re))s?|kilos?|inch(?:es)?)$/i;
/** What somebody does there: "we repeat", "I'll swim", "you shouldn't worry". */
const DONE = /(?=\p{L})(?<=(?:\b(?:I|we|they|he|she|will|would|can|could|shall|should|must|might)|['’]ll|n['’]t)\s+)\p{L}+/giu;
/** A text with more words names what it is about several times. */
const SHORT_TEXT = 60;

/** No thing by itself: what was done, of which colour it is, what was written of it, how many there are, and the season. */
const NO_THING = new Set(
  `ate blew bore broke chose dealt drank drove dug fed flew froze grew held hid hung laid lay led lent lit met rang rode rose sang sank sat shook shone shrank
  slept slid sold spent spoke spun stole stood struck stuck swam swept swore taught threw tore won woke wore wrote black blue brown gold green grey orange pink
  purple red silver white yellow
  notes note minutes agenda draft summary transcript document documents folder attachment spreadsheet printout
  thirteen fourteen fifteen sixteen seventeen eighteen nineteen forty sixty seventy eighty ninety dozen eleven twelve spring summer autumn winter
  weekend weekends tmrw tmw tomo tues weds thur thurs`.split(/\s+/),
);
/** What comes up in every life and is no matter. What is done there names one: the renovation of the kitchen, the shed in the garden. */
const SURROUNDINGS = new Set(
  `attic balcony bathroom bedroom cellar garden hallway kitchen toilet bed blanket pillow sink sofa stairs tap towel umbrella breakfast
  dinner lunch snack supper laundry dishes groceries fog frost heat hail rain snow storm sunshine thunder weather wind traffic headache nap`.split(
    /\s+/,
  ),
);
const isThing = (word: string) =>
  !SURROUNDINGS.has(word.toLowerCase()) && !NO_THING.has(word.toLowerCase()) && !/\p{L}{2}[^e]ed$/u.test(word);

/** What no text does without in German, Dutch, French, Spanish, Italian, Portuguese or Swedish, and hardly any has in English. */
const FOREIGN = new Set(
  `ich wir sie ihr der das den dem des ein eine einen einem und oder nicht ist sind haben habe mit auf für von zu im bei noch auch
  het een van ik niet dat maar er voor naar met zijn wat ook deze
  le la les du un une est et pas que qui pour dans sur avec je tu il elle nous vous ce
  el los las por con para en es está pero muy su lo gli di che non sono è del della ho lei
  os um uma não com em och att det som på är jag inte`.split(/\s+/),
);

const isForeign = (word: string): boolean => FOREIGN.has(word.toLowerCase());

function isEnglish(words: readonly string[]): boolean {
  const foreign = words.filter(isForeign).length;
  const english = words.filter((word) => isMostSpoken(word) && !isForeign(word)).length;
  return english - foreign >= words.length * LEAST_ENGLISH;
}

/** `stemOf` for the words of a long text, of which most come again and again. */
export function stemmer(): (word: string) => string {
  const stems = new Map<string, string>();
  return (word) => {
    const stem = stems.get(word) ?? stemOf(word);
    stems.set(word, stem);
    return stem;
  };
}

/** Those of a text, matters and names first. `people` are the names that the user knows; a text in another language has none. */
export function topicWordsOf(text: string, people: ReadonlySet<string>, title = ''): TopicWord[] {
  const all = text.match(/\p{L}+/gu) ?? [];
  const matters = mattersIn(text);
  // A list has names and things, and hardly a word between them. "Flower show" is English all the same.
  const isList = matters.length > 0 && !all.some(isForeign);
  if (!isEnglish(all) && !isList) return [];
  const isCalledSo = (word: string) => isFirstName(word) || people.has(word.toLowerCase());
  // Who is in a hurry writes "ediths ladder".
  const isPerson = (word: string) => isCalledSo(word) || (/\p{Ll}s$/u.test(word) && isCalledSo(word.slice(0, -1)));
  const words = rareWordsOf(text.replace(DONE, '')).filter(
    (word) =>
      WORD.test(word) &&
      !isFormOfMostSpoken(word) &&
      !MEASURE.test(word) &&
      !isDateWord(word.replace(/s$/, '')) &&
      !isPerson(word) &&
      isThing(word),
  );
  const names = new Set(namesIn(words, text));
  const counts = count(all.map(stemmer()));
  const entitled = new Set((title.match(/\p{L}+/gu) ?? []).map(stemOf));
  const telling = new Set(words.map(stemOf));
  const isShort = all.length <= SHORT_TEXT;
  const begun = (isShort ? sentencesOf(text) : []).flatMap((sentence) => {
    return (sentence.match(/\p{L}[\p{L}-]+/gu) ?? []).map(stemOf).find((stem) => telling.has(stem)) ?? [];
  });
  const first = new Set([...entitled, ...begun]);
  const found = new Map<string, TopicWord>();
  const named = count(matters.map(({ stem }) => stem));
  const titles = new Set(mattersIn(title).map(({ stem }) => stem));
  for (const { stem, form } of matters) {
    const isTelling = isShort || titles.has(stem) || (named.get(stem) ?? 0) > 1;
    if (!found.has(stem)) found.set(stem, { stem, isTelling, isFirst: true, form: form.toLowerCase() });
  }
  for (const word of [...names, ...words]) {
    const stem = stemOf(word);
    const isTelling = isShort || entitled.has(stem) || (counts.get(stem) ?? 0) > 1;
    // "Mums hip" and "grandpas boat" are about her and him.
    const form = isRelative(word) ? word.replace(/s$/, '') : word;
    if (!found.has(stem)) found.set(stem, { stem, isTelling, isFirst: first.has(stem), form: names.has(word) ? form : form.toLowerCase() });
  }
  return [...found.values()];
}
