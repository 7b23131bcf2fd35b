import { wordsOf } from '../language/language.ts';
import { fold, stemOf } from '../language/stem.ts';
import { isFirstName } from '../people/first-names.ts';

/** Tells what of a text says whose it is. What isn't sure counts as personal: nobody can take back what others have read. */

const DIGIT = '\\p{Nd}';
const APART = '[\\s()./–-]{0,3}';
/** "2026/27" beside no other number is no telephone number. */
const YEARS = new RegExp(`(?<!${DIGIT}${APART})(?:19|20)${DIGIT}{2}(?:[/–-](?:(?:19|20)?${DIGIT}{2}))?(?!${APART}${DIGIT})`, 'gu');
const CONTACTS = [
  // Mail addresses, and names as they are in many networks.
  /@/u,
  // "https://example.com", "example.com/anna"
  /\p{L}:\/\/|[\p{L}\p{N}]\.\p{L}{2,}/u,
  new RegExp(`${DIGIT}(?:${APART}${DIGIT}){5,}`, 'u'),
];
const STREETS = 'street|road|avenue|lane|terrace|crescent|rd|ave';
/** "12 Baker Street", "Rua Augusta 12", "Hauptstraße 5" */
const ADDRESS = new RegExp(
  `\\b\\d+\\p{L}? (?:\\p{L}+ ){1,2}?(?:${STREETS})(?!\\p{L})|(?<!\\p{L})(?:(?:rua|rue|calle|via|plaza|piazza) (?:[\\p{L}’']+ ){1,4}|\\p{L}{3,}(?:stra(?:ß|ss)e|str\\.|weg|platz) )\\d`,
  'iu',
);
/** They are written without spaces between words. */
const UNDIVIDED = /\p{Script=Han}|\p{Script=Hiragana}|\p{Script=Katakana}|\p{Script=Thai}/u;

const wordsIn = (text: string): string[] => text.match(/[\p{L}\p{N}]+/gu) ?? [];
const stemsOf = (words: readonly string[]) => words.map((word) => stemOf(word));

/** "Anna Silva" is also "Anna", "Annas" and "Mrs Silva". */
const partsOf = (name: string): string[] => {
  const [first, ...others] = wordsIn(name);
  return stemsOf([...(first ? [first] : []), ...wordsOf(others.join(' '))]);
};

/** First names that are ordinary words, too: in small letters, they name nobody. */
const ORDINARY = new Set(
  `abbey abbot ally amber archer arty ash ave bard basil beck belle berry bill birch blanche bogey brook brooks buck bud bunny butch carol carter carver
  case chuck clay cliff clover collie coop cooper daffy daisy dale dane dar dee del dill dolly dotty drake drew duff dusty earnest eden emery eve faith fay
  fern ferris flint flora foster fowler frank gabby gage gale gar garland garner garnet garret gene gill glen goober grace gran grove gunner hale hank hardy
  harmony harper hart hazel heath heather herb hilly holly homer hope hunter iris ivy jack jade jasmine jasper jay jean jersey joy kelvin kip kitty lance laurel
  layer lea lee lefty levy lily mace mack mar marge mark marlin marsh marshall mart mason max maxim may mead melody mercy merry midge miller milo min missy mort
  moss myrtle nan nana newton nick ode olive pal palmer pansy parker parry pascal pat patty pearl peg penny perry petunia pip piper pooh poppy porter prentice
  prudence quill rand randy ray reed reg rem rick rob robin rocky roman rose rosemary rosy ruby rusty sandy sawyer saxon scarlet serge shepherd sherry sim sissy
  sloan smith sol spike sterling stern sue sully taffy tally tam tanner teddy thatcher thorn toddy tracy trey turner val vale valentine venus verge violet virgil
  viva wade walker ware warren welch wells welsh wheeler whit will willow willy woody wright yank yorker zed`.split(/\s+/),
);
/** As names are written in the list: "juergen" for "Jürgen". */
const WITHOUT_ACCENTS: Readonly<Record<string, string>> = { ä: 'ae', ö: 'oe', ü: 'ue', ß: 'ss', ø: 'o', å: 'a', æ: 'ae', ł: 'l' };
const spellingsOf = (word: string) => {
  const small = word.toLowerCase().normalize('NFC');
  return [fold(small), small.replace(/[äöüßøåæł]/gu, (letter) => WITHOUT_ACCENTS[letter] ?? letter)];
};

/** Also "Annas", and "Anna-Lena". */
const nameIn = (word: string): string | undefined =>
  spellingsOf(word)
    .flatMap((spelling) => [spelling, spelling.replace(/s$/, '')])
    .find(isFirstName);

const isCalled = (word: string): boolean => {
  const name = nameIn(word);
  return name !== undefined && (/^\p{Lu}/u.test(word) || !ORDINARY.has(name));
};

const NAME = "\\p{Lu}[\\p{L}'’]+";
const CAPITALISED = new RegExp(`${NAME}(?:[ -]${NAME})*`, 'gu');
/** Whoever has a title is a person, however the name is written: "Mr Hansen", "dr weber". */
const TITLED =
  /(?<!\p{L})(?:mr|mrs|ms|mx|miss|dr|prof|professor|herrn?|frau|se[nñ]ora?|monsieur|madame|signora?|dom|dona)\b\.? (?!(?:the|my|our|an?)\b)(?<name>\p{L}+)/giu;
/** These have other meanings where no name follows: "the doctor", "my aunt". */
const ADDRESSED = new RegExp(
  `(?<!\\p{L})(?:[Dd]octor|[Ss]ir|[Ll]ady|[Ll]ord|[Aa]unt(?:ie|y)?|[Uu]ncle|[Cc]ousin|[Gg]rand(?:ma|pa)|[Nn]urse|[Ss]ister|[Bb]rother|[Ff]ather|[Pp]astor|[Rr]abbi|[Cc]oach|[Cc]aptain) (?<name>${NAME}(?:[ -]${NAME})*)`,
  'gu',
);
/** Nobody rings a place, or has lunch with one: "Call Okonkwo", "the talk with Priyanka", "ask mark". */
const MET = new RegExp(
  `(?<!\\p{L})(?:${[
    "(?:[Cc]all|[Rr]ing|[Pp]hone|[Tt]ext|[Ee]-?mail|[Mm]eet|[Aa]sk|[Tt]ell|[Tt]hank|[Rr]emind|[Ww]rite to|(?:talk|lunch|dinner|coffee|drinks|date|chat|call|meeting|interview|appointment) with|birthday of|(?:gift|present) for) (?<name>[\\p{L}'’]+(?:[ -]\\p{Lu}\\p{L}+)*)",
    "(?<owner>(?!(?:the|my|our|an?)\\b)\\p{L}+)(?:['’]s?)? (?:birthday|wedding|flat|house|parents|school|gift|present|salary|health)(?!\\p{L})",
  ].join('|')})`,
  'gu',
);
const isName = (word: string) => /^\p{Lu}/u.test(word) || nameIn(word) !== undefined;

/** Whoever a text calls by a usual first name, with the names that follow it: "Anna Schmidt"; and whoever else it treats as a person. */
export function peopleNamedIn(text: string): string[] {
  const found = (pattern: RegExp) => [...text.matchAll(pattern)].map(({ groups }) => groups?.name ?? groups?.owner ?? '');
  const named = [...found(TITLED), ...found(ADDRESSED), ...found(MET).filter(isName)];
  const called = (text.match(CAPITALISED) ?? []).flatMap((name) => {
    const words = wordsIn(name);
    const first = words.findIndex(isCalled);
    return first === -1 ? [] : words.slice(first).join(' ');
  });
  return [...named, ...called, ...wordsIn(text).filter(isCalled)];
}

/** Answers whether a text names one of these people, or says how somebody can be reached. */
export function personalDetails(names: readonly string[]): (text: string) => boolean {
  const parts = new Set(names.flatMap(partsOf));
  const undivided = names.filter((name) => UNDIVIDED.test(name)).map((name) => fold(name.trim()));
  return (text) =>
    ADDRESS.test(text) ||
    CONTACTS.some((pattern) => pattern.test(text.replace(YEARS, ' '))) ||
    stemsOf(wordsIn(text)).some((stem) => parts.has(stem)) ||
    undivided.some((name) => fold(text).includes(name));
}
