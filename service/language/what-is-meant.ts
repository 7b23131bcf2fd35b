import { isFirstName } from '../people/first-names.ts';
import { ORDINALS } from './date-words.ts';
import { setOf } from './phrases.ts';
import type { ReadWord } from './reader.ts';
import { isDateWord } from './when.ts';

/** Finds out what "it" and "him" are in something to do, so that it can be read without what was said before it. */

/** Such words make verbs of what follows them. */
export const LEAD = 'i will ';
export const LEAD_WORDS = 2;

/** Nouns that say when, how or how much, and not what. */
const VAGUE = new Set(
  `today tomorrow tonight morning noon afternoon evening night day days week weeks weekend month months year years time times hour hours minute
  second moment end bit lot way thing things stuff one ones care euro euros dollar dollars pounds cent cents percent bucks rest course idea point
  sense home work right word words hand look chat something anything nothing everything somebody someone anybody anyone everybody everyone`.split(
    /\s+/,
  ),
);
const isVague = (text: string) =>
  VAGUE.has(text.toLowerCase()) || isDateWord(text.replace(/days$/iu, 'day')) || ORDINALS.includes(text.toLowerCase());
/** Whether a word tells what something is about. */
export const isTelling = ({ kind, text }: ReadWord) => (kind === 'NOUN' || kind === 'PROPN') && !isVague(text);
/** The same where only names have capitals: "text Burke". */
const isNaming = (word: ReadWord) => isTelling(word) || (/^\p{Lu}\p{Ll}/u.test(word.text) && word.kind !== 'DET' && !isVague(word.text));

export interface PlacedWord extends ReadWord {
  readonly start: number;
  readonly end: number;
}

export function place(text: string, read: readonly ReadWord[]): PlacedWord[] {
  let end = 0;
  return read.map((word) => {
    const start = text.indexOf(word.text, end);
    end = start + word.text.length;
    return { ...word, start, end };
  });
}

/** A sentence that was said before, or the beginning of the same one. */
export interface SaidBefore {
  readonly text: string;
  readonly read: readonly ReadWord[];
  /** Whether whoever has something to do has said it: else, "my" was somebody else's. */
  readonly isOwn: boolean;
  /** Whether nothing else was said, so that even what something is done with can be meant: "I go there with the big ladder". */
  readonly isAll?: boolean;
}

const MALE =
  'man men boy boys guy guys father dad grandpa grandad grandfather uncle nephew brother son husband boyfriend king lad grandson mr sir';
const FEMALE =
  'woman women girl girls mother mum mom grandma grandmother aunt niece sister daughter wife girlfriend queen lady granddaughter mrs ms miss';
const ANY_PERSON = `cousin mate mates buddy pal roommate flatmate parent parents partner boss friend friends neighbor neighbors neighbour neighbours colleague colleagues client clients customer
  customers people kid kids child children baby guest guests doctor dentist vet nurse tenant tenants landlord landlady tutor coach referee judge vicar pastor priest
  chef cook agent architect accountant assistant consultant volunteer volunteers volunteers student students intern interns candidate candidates mechanic chaplain
  speaker speakers trainer trainers teacher teachers manager managers driver drivers owner owners seller sellers builder builders painter painters lawyer
  plumber gardener photographer caterer designer developer developers engineer officer caretaker supplier suppliers member members player players locksmith
  electrician musician optician carpenter baker butcher roofer publisher editor printers family couple mayor minister secretary treasurer president
  therapist physio hairdresser barber florist farmer postman cleaner inspector surveyor solicitor broker headmaster headteacher principal librarian curator
  conductor organist singer drummer waiter waitress pharmacist surgeon midwife carer babysitter nanny lodger seamstress tailor`;
/** "Oh my God", "after Easter", "he speaks French": they have capitals, too. */
const NOBODY = setOf(
  'god lord christ jesus christmas easter thanksgiving halloween english french german italian spanish polish portuguese dutch irish welsh scottish american british',
);
/** Several people, of whom one is called. */
const GROUP = `company companies bank office council city insurance school hotel restaurant garage clinic hospital library club team band agency
  shop store museum church university department police church venue court town hall landlords press association authority airline`;
const [MEN, WOMEN, PEOPLE, GROUPS] = [setOf(MALE), setOf(FEMALE), setOf(ANY_PERSON), setOf(GROUP)];

interface Mention {
  /** "the payment page". */
  readonly name: string;
  /** Its place in the sentence. */
  readonly start: number;
  /** "page". */
  readonly noun: string;
  /** "payment page": it with the nouns that stand before it. */
  readonly nouns: string;
  readonly isMany: boolean;
  readonly who: 'man' | 'woman' | 'anybody' | 'group' | undefined;
  /** "At the door" and "of water" only tell more of something else, and so does the man in "the man's hat". */
  readonly isBeside: boolean;
  /** Whether the sentence is about it: "The dentist never paid". */
  readonly isSubject: boolean;
  /** "The piano tuner comes at four": somebody, whatever they are called. */
  readonly isComing: boolean;
  /** Whether nothing else is said: "The boy. Luca." */
  readonly isAlone: boolean;
  /** "He" or "she", where the sentence goes on so: "I rang Gary, and he can do it". */
  readonly sex: 'man' | 'woman' | undefined;
}

const PARTS_OF_NAMES: ReadonlySet<ReadWord['kind']> = new Set<ReadWord['kind']>(['DET', 'ADJ', 'NUM', 'NOUN', 'PROPN']);
/** "Mister Abbott", "the pastor" */
const TITLES = /^(?:mister|mr|missus|misses|mrs|miss|ms|frau|herr|doctor|dr|professor|pastor|father|uncle|aunt)$/i;
const MANY = /^(?:people|children|men|women|police)$/i;
const OWNER = /^(?:my|your|our|his|their)$/i;

function whoIs(phrase: readonly ReadWord[], last: ReadWord): Mention['who'] {
  const words = phrase.map(({ text }) => text.toLowerCase());
  const [noun, base] = [last.text.toLowerCase(), last.base.toLowerCase()];
  const isOne = (persons: ReadonlySet<string>) => persons.has(noun.replace(/-in-law$/, '')) || persons.has(base);
  const title = phrase.length > 1 ? (words.find((word) => TITLES.test(word)) ?? '') : '';
  if (title)
    return /^(?:m[ri]s|aunt|frau)/i.test(title) && !/^mister/i.test(title)
      ? 'woman'
      : /^(?:doctor|dr|prof)/i.test(title)
        ? 'anybody'
        : 'man';
  if (isOne(MEN)) return 'man';
  if (isOne(WOMEN)) return 'woman';
  if (PEOPLE.has(noun) || PEOPLE.has(base)) return 'anybody';
  if (GROUPS.has(noun)) return 'group';
  // Names of things and places mostly have an article, or "in" before them.
  return /^\p{Lu}/u.test(last.text) && phrase[0]?.kind !== 'DET' && !NOBODY.has(noun) ? 'anybody' : undefined;
}

/** "Brother-in-law" and "follow-up" are one word, and nothing is done after "the". */
function joined(words: readonly PlacedWord[], text: string): PlacedWord[] {
  const whole: PlacedWord[] = [];
  for (const word of words) {
    const last = whole.at(-1);
    const isPart = last?.end === word.start && last.text !== '-' && (word.text === '-' || last.text.endsWith('-'));
    if (isPart) whole[whole.length - 1] = { ...last, end: word.end, text: text.slice(last.start, word.end) };
    // "The spare key"
    else whole.push(word.kind === 'VERB' && /^(?:the|an?)$/i.test(last?.text ?? '') ? { ...word, kind: 'ADJ' } : word);
  }
  // A noun is what "the spare …" ends with.
  return whole.map((word, at) => {
    // "The chimney sweep visits us"
    const isVerb =
      word.kind === 'NOUN' &&
      word.text.endsWith('s') &&
      whole[at - 1]?.kind === 'NOUN' &&
      /^(?:me|us|him|them|it)$/i.test(whole[at + 1]?.text ?? '');
    if (isVerb) return { ...word, kind: 'VERB' };
    // "My bike lock got stolen"
    const [before, next] = [whole[at - 1], whole[at + 1]];
    const isThing = word.kind === 'VERB' && word.text === word.base && before?.kind === 'NOUN' && before.text === before.base;
    if (isThing && (next?.kind === 'VERB' || next?.kind === 'AUX')) return { ...word, kind: 'NOUN' };
    const isLast = word.kind === 'ADJ' && whole[at - 1]?.kind === 'ADJ' && whole[at - 2]?.kind === 'DET';
    return isLast && !PARTS_OF_NAMES.has(whole[at + 1]?.kind ?? 'PUNCT') ? { ...word, kind: 'NOUN' } : word;
  });
}

/** Who is called by name is there, and nobody speaks of them as "him": "Thank you, Pete". */
const isCalled = (text: string, start: number, end: number) =>
  /(?:^|,)(?: (?:oh|hey|thanks|thank you|okay|no|yes|and|so|well))?\s*$/iu.test(text.slice(0, start)) && /^(?:,|$)/u.test(text.slice(end));

/** "The man at the market", "the list of problems" */
function endOf(words: readonly PlacedWord[], last: number, isPerson: boolean, isAll: boolean): number {
  const [own, link, ...rest] = words.slice(last);
  const end = own?.end ?? 0;
  if (isAll) {
    // "Invoice 1187"
    const whole = link?.kind === 'NUM' && !/^\p{Lu}/u.test(own?.text ?? '') ? link.end : endOfSubject(words, last);
    if (whole) return whole;
  }
  if (link?.kind !== 'ADP' || !(isPerson ? /^(?:at|from|in|of)$/i : /^of$/i).test(link.text)) return end;
  const length = rest.findIndex(({ kind }) => !PARTS_OF_NAMES.has(kind));
  const phrase = rest.slice(0, length < 0 ? undefined : length);
  const noun = phrase.at(-1);
  return noun && isNaming(noun) ? noun.end : end;
}

/** The noun of a sentence's subject is among so many first words. */
const SUBJECT_WORDS = 4;

/** "The insurance for the barn runs out": what a verb follows is all one name, but not in "I left my umbrella at the office". */
function endOfSubject(words: readonly PlacedWord[], last: number): number | undefined {
  const verb = words.findIndex(({ kind }, at) => at > last && (kind === 'VERB' || kind === 'AUX'));
  const [link, ...rest] = words.slice(last + 1, verb);
  const noun = rest.at(-1);
  const isName =
    link?.kind === 'ADP' && noun && (isNaming(noun) || noun.kind === 'NUM') && rest.every(({ kind }) => PARTS_OF_NAMES.has(kind));
  return last < SUBJECT_WORDS && verb > 0 && isName ? noun.end : undefined;
}

/** What follows is said of something that was named before. */
const IS_SOMETHING = /(?<!\p{L})(?:it|he|she)(?:['’]s| is| was| has)(?: (?:got|like|just|only|really|still))?\s+$/iu;

/** What a sentence names. */
function mentionsIn({ text, read, isOwn, isAll = false }: SaidBefore): Mention[] {
  const words = joined(place(text, read), text);
  const isPart = (word: PlacedWord | undefined) =>
    word !== undefined &&
    !/^i(?:['’]|$)/i.test(word.text) &&
    (PARTS_OF_NAMES.has(word.kind) || OWNER.test(word.text) || (word.kind !== 'ADP' && /^\p{Lu}\p{Ll}/u.test(word.text)));
  const begins = words.flatMap((word, at) =>
    isPart(word) &&
    (!isPart(words[at - 1]) ||
      OWNER.test(word.text) ||
      // "I promised the school 28 copies"
      (isAll && word.kind === 'NUM' && words[at - 1]?.kind === 'NOUN' && words[at + 1]?.kind === 'NOUN') ||
      (TITLES.test(word.text) && words[at - 1]?.kind === 'NOUN') ||
      word.kind === 'DET')
      ? [at]
      : [],
  );
  return begins.flatMap((begin, place) => {
    const length = words.slice(begin).findIndex((word, at) => !isPart(word) || (at > 0 && begin + at === begins[place + 1]));
    const whole = words.slice(begin, length < 0 ? undefined : begin + length);
    // "Mr Vogel wishes to speak"
    const end = whole.findIndex(({ text }, at) => at > 1 && TITLES.test(whole[at - 2]?.text ?? '') && !/^\p{Lu}/u.test(text));
    const phrase = end < 0 ? whole : whole.slice(0, end);
    const last = phrase.findLast(isNaming);
    // "The projector’s bulb", but not "the other one’s Gordon"
    const owner = /^['’]s$/iu.test(words[begin - 1]?.text ?? '') ? words[begin - 2] : undefined;
    const isOwned = place > 0 && isPart(owner) && !/^one$/iu.test(owner?.text ?? '');
    const first = isOwned ? words[begins[place - 1] ?? begin] : phrase[0];
    if (!first || !last) return [];
    // "One of those machines" is a machine.
    const isOneOf = /^of$/i.test(words[begin - 1]?.text ?? '') && /^one$/i.test(words[begin - 2]?.text ?? '');
    const isFamily = /^the$/iu.test(first.text) && /^\p{Lu}\p{Ll}+s$/u.test(last.text);
    const isPlural = last.text.toLowerCase() !== last.base.toLowerCase() && last.text.endsWith('s');
    const isMany = !isOneOf && (isPlural || isFamily || MANY.test(last.text));
    const before = words[(first === phrase[0] ? begin : (begins[place - 1] ?? begin)) - 1];
    // "That guy" only points, too.
    if ([first, before].some((word) => /^(?:that|this|these|those)$/i.test(word?.text ?? '')) && !isOneOf) return [];
    const isName = /^\p{Lu}\p{L}/u.test(last.text);
    const isAlone = first.start === 0 && last.end === text.length;
    if (isName && !isAlone && isCalled(text, first.start, last.end)) return [];
    const after = words[words.indexOf(last) + 1];
    // "A whole box of that", "it was a slow river"
    if (/^of (?:that|it|them|those|these|this)(?!\p{L})/iu.test(text.slice(after?.start ?? text.length))) return [];
    if (IS_SOMETHING.test(text.slice(0, first.start))) return [];
    // "I'm at the dentist" is about a place.
    const isFromSomebody = isAll && (isFirstName(last.text) || TITLES.test(phrase[0]?.text ?? ''));
    const isPlace =
      (/^(?:at|in|from)$/i.test(before?.text ?? '') && !isFromSomebody) ||
      (isName && !isFirstName(last.text) && /^(?:for|to|near|around|past)$/i.test(before?.text ?? ''));
    // "I told the night shift that …"
    const isSpokenTo = isAll && /^(?:tell|ask|promise|owe)$/i.test(before?.base ?? '');
    const who = isPlace ? undefined : (whoIs(phrase, last) ?? (isSpokenTo ? 'anybody' : undefined));
    const isOwner =
      after !== undefined && /^['’]s$/i.test(after.text) && PARTS_OF_NAMES.has(words[words.indexOf(after) + 1]?.kind ?? 'PUNCT');
    const goesOn = /(?<!\p{L})(?:(?<man>he)|she)(?!\p{L})/iu.exec(text.slice(last.end));
    // "Let me check", "by train"
    if (last === first && !isMany && !isName) return [];
    const named = text.slice(
      (isOneOf ? words[begin - 2] : first)?.start,
      endOf(words, words.indexOf(last), who !== undefined && !isName, isAll),
    );
    const name =
      (first.kind === 'DET' && !isOneOf) || (OWNER.test(first.text) && !isOwn)
        ? named
            .replace(/^(?:an?|any|some|no|another|which|what)\s/iu, 'the ')
            .replace(/^(my|your)\s/iu, (owner) => (/^my/i.test(owner) ? 'your ' : 'my '))
        : isName || isOneOf || OWNER.test(first.text) || TITLES.test(first.text) || /^more$/i.test(first.text)
          ? named
          : `the ${named}`;
    const own = phrase.slice(0, phrase.indexOf(last) + 1);
    const nouns = own.slice(own.findLastIndex(({ kind }) => kind !== 'NOUN') + 1);
    const isBeside = isOwner || (before?.kind === 'ADP' && !isOneOf && !(isAll ? /^(?:about|with)$/i : /^about$/i).test(before.text));
    const isSubject = /^(?:VERB|AUX|ADV)$/.test(after?.kind ?? '');
    const isComing = /^(?: is)? (?:comes|coming|visits|visiting|calls|calling|drops|looks) /iu.test(text.slice(last.end));
    const sex = goesOn ? (goesOn.groups?.man ? 'man' : 'woman') : undefined;
    return [
      {
        name: name.replace(/^(?:My|Our|The)(?= )/, (article) => article.toLowerCase()),
        start: first.start,
        noun: last.text,
        nouns: nouns.map(({ text }) => text).join(' ') || last.text,
        isMany,
        who,
        isBeside,
        isSubject,
        isComing,
        isAlone,
        sex,
      },
    ];
  });
}

/** Whoever is called, asked or told something can't be a thing. */
const TO_SOMEBODY = /^(?:call|phone|ring|text|email|mail|message|ask|tell|remind|invite|thank|warn|let|write|talk|speak|meet|visit|sit)$/i;
const POINTERS: readonly (readonly [words: RegExp, fits: (mention: Mention, isToSomebody: boolean) => boolean])[] = [
  [/^(?:him|he|his)$/i, ({ who, isMany, sex }) => (who === 'man' || (who === 'anybody' && sex !== 'woman')) && !isMany],
  [/^(?:her|she)$/i, ({ who, isMany, sex }) => (who === 'woman' || (who === 'anybody' && sex !== 'man')) && !isMany],
  [
    /^(?:them|they|their)$/i,
    ({ who, isMany }, isToSomebody) => (isToSomebody ? who === 'group' || (who !== undefined && isMany) : isMany && !who),
  ],
  [/^(?:these|those|ones)$/i, ({ isMany, who }) => isMany && !who],
  [/^that$/i, ({ who }) => !who || who === 'group'],
  // "Ask IT for a new one"
  [/^(?:[Ii]t|[Tt]his|[Oo]ne)$/, ({ isMany, who }) => !isMany && (!who || who === 'group')],
];
const isPerson = (text: string) => /^(?:him|he|his|her|she|them|they|their)$/i.test(text);

const mayBeSomebody = ({ text, base }: ReadWord) =>
  /^\p{Lu}/u.test(text) ||
  [MEN, WOMEN, PEOPLE, GROUPS].some((persons) => persons.has(text.toLowerCase()) || persons.has(base.toLowerCase()));

/** So many sentences that say something may lie between. */
const NEAR = 3;
/** The same for people. */
const NEAR_PERSON = 8;
const FEWEST_WORDS = 3;

/** The name of what such a word stands for. People are spoken of as "he" from when on they were named. */
function nameFor(pointer: string, isToSomebody: boolean, before: readonly SaidBefore[], there: ReadonlySet<string>): Mention | undefined {
  const [words, fits] = POINTERS.find(([words]) => words.test(pointer)) ?? [];
  if (!words || !fits) return undefined;
  const isLasting = isPerson(pointer);
  const isPointing = ({ read }: SaidBefore) => read.some(({ text }) => words.test(text));
  let distance = 0;
  for (const [at, said] of [...before.entries()].toReversed()) {
    // "He had the baby with him": he was known before.
    const known = isLasting ? place(said.text, said.read).find(({ text }) => words.test(text))?.start : undefined;
    const mentions = mentionsIn(said);
    const fitting = mentions.filter(
      (mention) =>
        fits(mention, isToSomebody) &&
        !there.has(mention.noun) &&
        (isLasting ? mention.start < (known ?? Infinity) : !mention.isBeside) &&
        // "Denise?" is called, and "Luca." is who "he" is after that.
        (!mention.isAlone || !/^\p{Lu}/u.test(mention.noun) || before.slice(at + 1, at + 2).some(isPointing)),
    );
    // "The chimney sweep visits us"
    const comes = (mention: Mention) =>
      said.isAll && !isToSomebody && mention.isComing && !mention.isMany && /^(?:him|her)$/i.test(pointer);
    // "The therapist was in about Mr. Penhale": he is more likely to be "him".
    const found = fitting.find(({ who }) => isLasting && (who === 'man' || who === 'woman')) ?? fitting[0] ?? mentions.find(comes);
    if (found) {
      // "He can't on Thursday. I'm at the dentist": whom they spoke of before is still "he".
      const isName = /^\p{Lu}/u.test(found.noun);
      const isOther =
        isLasting && !isName && !found.isSubject && !isPointing(said) && before.slice(Math.max(0, at - NEAR), at).some(isPointing);
      if (!isOther) return found;
    }
    if (isLasting && isPointing(said)) distance = 0;
    else if (said.read.length >= FEWEST_WORDS) distance++;
    if (distance > (isLasting ? NEAR_PERSON : NEAR)) break;
  }
  return undefined;
}

/** Whether a noun tells what is to be done, and not only where or when: "ring them from the cab". */
function isContent(noun: PlacedWord, words: readonly PlacedWord[]): boolean {
  const before = words.slice(0, words.indexOf(noun)).findLast(({ kind, text }) => !PARTS_OF_NAMES.has(kind) && !OWNER.test(text));
  return before?.kind !== 'ADP' || /^(?:about|of|for|with)$/i.test(before.text);
}

/**
 * The task with the names of what it only points at; nothing where nobody could tell later what that was.
 * `before` is what was said until then, the latest last. Nobody speaks of those who are `there` as "him".
 */
export function withNames(
  task: string,
  read: readonly ReadWord[],
  before: readonly SaidBefore[],
  there: ReadonlySet<string> = new Set(),
): string | undefined {
  const words = place(task, read);
  const isToSomebody = TO_SOMEBODY.test(words[0]?.text ?? '');
  const telling = words.filter((word, at) => at > 0 && isNaming(word));
  let isClear = telling.length > 0;
  let named = '';
  let end = 0;
  // "Text Kyle that we want him"
  let isSomebodyNamed = false;
  for (const [at, word] of words.entries()) {
    const next = words[at + 1];
    const isPointer = POINTERS.some(([pointers]) => pointers.test(word.text));
    const isBesideNoun =
      next !== undefined &&
      PARTS_OF_NAMES.has(next.kind) &&
      !/^(?:today|tonight|tomorrow|first|next|this|the|an?|ones?|some|any|another)$/i.test(next.text) &&
      !isDateWord(next.text) &&
      !/^(?:it|them|him)$/i.test(word.text);
    // "Write to her teacher"
    const owner = isBesideNoun && at > 0 && /^(?:his|her)$/i.test(word.text) && !telling.some((other) => other.end <= word.start);
    const known = owner ? nameFor(word.text, false, before, there) : undefined;
    if (known) {
      named += `${task.slice(end, word.start)}${known.name}’s`;
      end = word.end;
    }
    // "Tell them that we want it", "the serious ones"
    if (at === 0 || !isPointer || isBesideNoun || (/^that$/i.test(word.text) && next?.kind === 'PRON')) continue;
    const isOne = /^ones?$/i.test(word.text);
    // "This one" was shown, and nobody named it.
    if (isOne && /^(?:this|that|the|which|every|each|no|another)$/i.test(words[at - 1]?.text ?? '')) return undefined;
    // "The lemon one" may be a cake.
    const isDescribed = isOne && /^(?:ADJ|NOUN)$/.test(words[at - 1]?.kind ?? '');
    // "Ring Grandma and tell her": it is there. But "take the letter to him" doesn't say to whom.
    const isOnePerson = /^(?:him|he|his|her|she)$/i.test(word.text);
    const isSomebody = !isSomebodyNamed && isOnePerson;
    // "Ask the caretaker for them"
    const isAll = before.at(-1)?.isAll === true;
    const isMany = /^them$/i.test(word.text) && isAll;
    // "Iron a shirt for it"
    const isForOther = isAll && /^(?:it|them)$/i.test(word.text) && /^for$/i.test(words[at - 1]?.text ?? '');
    const inTask = telling.filter(
      (other) =>
        !isDescribed &&
        !(isForOther && other === words[at - 2]) &&
        other.end <= word.start &&
        (!isSomebody || mayBeSomebody(other)) &&
        (!isMany || other.text !== other.base),
    );
    if (inTask.length > 0 || (isClear && named !== '' && !isSomebody && !isAll) || (isAll && isSomebodyNamed && isOnePerson)) continue;
    const found = nameFor(word.text, isToSomebody && at < 3, before, there);
    if (!found) {
      if (!isAll && (!isPerson(word.text) || !telling.some((other) => isContent(other, words)))) return undefined;
      continue;
    }
    const name = isOne ? (isDescribed ? found.nouns : `a ${found.noun}`) : found.name;
    named += task.slice(end, word.start) + name;
    end = word.end;
    isClear = true;
    isSomebodyNamed ||= isPerson(word.text) && (!isAll || found.who !== undefined);
  }
  return isClear ? named + task.slice(end) : undefined;
}
