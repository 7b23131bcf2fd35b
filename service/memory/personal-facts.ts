import { WEEKDAY } from '../language/date-words.ts';
import { isAsking, isQuestion, sentencesOf } from '../language/language.ts';
import { fold } from '../language/stem.ts';
import { isDateWord } from '../language/when.ts';
import { capitalized, closed } from '../language/wording.ts';
import { isMostSpoken } from '../listening/everyday-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { BELIEVED, jobAlone, RELATIVE, readFact, relativeIn, type SectionKey, SPOKEN, UNREAL } from './fact-forms.ts';
import { inFull } from './in-full.ts';
import { clausesTold } from './oneself/clauses-told.ts';
import { isLasting } from './oneself/lasting.ts';
import { isMeant, toldInPassing } from './oneself/told-in-passing.ts';
import { isWholeLine } from './oneself/whole-lines.ts';
import { isInOwnWords } from './own-words.ts';
import { putRight } from './put-right.ts';
import {
  apartFromOrder,
  isCallingJoke,
  isForNow,
  isInJest,
  isOrderBehind,
  isStatement,
  maybeToRemember,
  standingWish,
  toRemember,
  withoutSince,
  withWhatTheyDo,
  withWhenWanted,
} from './remembered.ts';
import { isOrder, takesBack, withoutMarks } from './taken-back.ts';

/** Finds what users tell of themselves in a message, outright or in passing, and what they want remembered. */

const OF_ONESELF =
  /^(?:(?:on )?\p{L}+days?(?: and \p{L}+days?)?,? (?:is|are) |(?:on )?\p{L}+days,? )?(?:i|i['’](?:m|ve)|my|our|we|we['’](?:re|ve))\s/iu;
const GREETING = /^(?:(?:hi|hey|hello|good (?:morning|afternoon|evening))(?:,? zelu)?|zelu)[,!]? (?=\S)/i;

export interface ToldFact {
  readonly text: string;
  readonly section: SectionKey;
}

/** Who begins without a subject speaks of themselves: "Allergic to penicillin btw" */
const UNSAID = [
  [/^(?=allergic to |from \p{L}+ originally|married to )/iu, 'I’m '],
  [/^(?=been (?:an?|in|at|on|with|married|single|sober|vegan|vegetarian|living|working|playing|teaching)(?!\p{L}))/iu, 'I’ve '],
  [/^(?=(?:can['’]t|haven['’]t|grew up in|was born in|live in|work (?:at|for|as))(?!\p{L}))/iu, 'I '],
] as const;
function withSubject(sentence: string): string {
  const [beginning, subject = ''] = UNSAID.find(([pattern]) => pattern.test(sentence)) ?? [];
  return beginning ? subject + sentence.charAt(0).toLowerCase() + sentence.slice(1) : sentence;
}

const CLAUSE = /,? (?:and|but) (?=(?:my|our|i|we|been)(?!\p{L}))|, (?=(?:my|our|i|we)(?!\p{L}))/iu;
/** "I'm 43 and a single dad" */
const TWO_THINGS = /^(?<who>i['’]m|i am) (?<one>[^,;]+?),? and (?=(?:an?(?! half)|also|from|allergic|married|divorced) )(?<other>.+)$/iu;

const clausesIn = (sentence: string): string[] =>
  sentence
    .split(CLAUSE)
    .flatMap((clause) => {
      const { who, one, other } = TWO_THINGS.exec(clause)?.groups ?? {};
      return who ? [`${who} ${one}`, `${who} ${other}`] : clause;
    })
    .map((clause) => capitalized(withSubject(clause)));

/** "My wife is called Eva and my son is called Leo" is two facts, if each part is one. */
function partsOf(sentence: string): readonly string[] {
  const parts = clausesIn(sentence);
  return parts.every((part) => readFact(part)) ? parts : [sentence];
}

/** "My sister Non", "Delyth, my receptionist" */
const NAMED_BESIDE = [
  new RegExp(`(?<!\\p{L})(?:[Mm]y|[Oo]ur) (?<who>${RELATIVE}),? (?<name>\\p{L}+)(?![\\p{L}'’-]| \\p{Lu})`, 'gu'),
  new RegExp(`(?<!\\p{L})(?:(?<before>\\p{Lu}\\p{L}+) )?(?<name>\\p{Lu}\\p{L}+)(?:, | \\()my (?<who>${RELATIVE})(?=[,.)!?]|$)`, 'gu'),
];
/** "My partner is Wim", but not "my boss is German" */
const NAMED_BY_IS = new RegExp(
  `(?<!\\p{L})(?:[Mm]y|[Oo]ur)(?<!${BELIEVED}) (?<who>${RELATIVE}) is (?<name>\\p{Lu}\\p{L}+)(?![\\p{L}'’-])`,
  'gu',
);
const OF_A_KIND = new RegExp(`^(?:${SPOKEN}|\\p{L}+(?:ish|ese|an|ic|ist))$`, 'iu');
/** Nobody likes to be told what those are called who are no more. */
const IS_PAST = /\b(?:die[ds]?|dead|late|lost|passed|ex|former|old|used to|was|were|funeral|grave)\b/i;

/** Whom a sentence names in passing, each as a sentence of their own. */
function relativesIn(sentence: string): string[] {
  if (IS_PAST.test(sentence)) return [];
  const named = [...sentence.matchAll(NAMED_BY_IS)].flatMap(({ groups: { who = '', name = '' } = {} }) =>
    isFirstName(name) || !(isMostSpoken(name) || isDateWord(name) || OF_A_KIND.test(name)) ? `My ${who} is called ${name}.` : [],
  );
  const beside = NAMED_BESIDE.flatMap((pattern) => [...sentence.matchAll(pattern)]).flatMap(
    ({ groups: { who = '', before = '', name = '' } = {} }) => {
      // "Ask Delyth, my accountant", but not "Tom Reed, my brother"
      if (before && !isMostSpoken(before)) return [];
      const isName = isFirstName(name) || (/^\p{Lu}\p{Ll}/u.test(name) && !isMostSpoken(name) && !isDateWord(name));
      return isName ? `My ${who} is called ${capitalized(name)}.` : [];
    },
  );
  return [...named, ...beside];
}

const relativesToldIn = (sentence: string): ToldFact[] => relativesIn(sentence).map((text) => ({ text, section: 'people' }));

/** What follows from it is wanted just now: "I live in Porto, so the nine o’clock train won’t do" */
const CONSEQUENCE =
  /,? (?:so(?! (?:called|far|many|much)(?!\p{L}))|cos|coz|cuz|because)(?!\p{L}).*$|, (?:any|can|could|do|does|how|is|are|please|pls|what|when|where|which|who|why)(?!\p{L}).*$/isu;

/** Behind a fact, what has a subject of its own. "My daughter is called Mia and she's four" goes on with hers. */
const MORE_SAID =
  /^(?<fact>.+?),? (?:and|but) (?<more>(?:i|we|my|our|it|that|the|this|there|they|you|everybody|nobody|what)(?:['’]\p{L}+)? .*)$/isu;
const ALSO_LASTS = /^(?:i|we) /iu;

/** "I'm a nurse, and it's next to my cooker" as "I'm a nurse", but "I'm allergic to latex and I work with gloves" */
function factAlone(text: string): string {
  const { fact, more = '' } = MORE_SAID.exec(text)?.groups ?? {};
  return fact && readFact(fact) && isWholeLine(more) && !(ALSO_LASTS.test(more) && isLasting(more)) ? fact : text;
}

/** "My wife is called ILSE, not Elsa" */
const SPELT_OUT = /(?<=^(?:my|our) .*(?:called|named|name is|name['’]s) )(?<name>\p{L}+), not \p{L}+[\s.!]*$/iu;
const withPlainName = (text: string): string =>
  text.replace(SPELT_OUT, (_, name: string) => (name === name.toUpperCase() ? capitalized(name.toLowerCase()) : name));

function toldOutright(sentences: readonly string[]): ToldFact[] {
  return sentences.flatMap((sentence) => {
    const text = withPlainName(sentence.replace(CONSEQUENCE, ''));
    const section = OF_ONESELF.test(text) && !isAsking(text) ? readFact(text)?.section : undefined;
    return section ? [{ text: jobAlone(withoutSince(factAlone(text))), section }] : [];
  });
}

/** What stands behind a comma, unless it takes something back, or says who says so, and why somebody says it */
const ASIDE =
  /(?:,(?! (?:(?:or|not|kind|sort|almost|nearly|at least|until|when|except|unless|but not|as if|on|in(?! case)|at|from|said|says)(?!\p{L})|(?:s?he|they|\p{Lu}\p{L}+) (?:said|says|wrote|claims?)(?!\p{L})))| (?:btw|by the way|so|because)(?!\p{L})).*$/su;

/** "And yes, I play the tuba" */
const BESIDES = /^(?:(?:and|also|plus|oh|yes|yeah|yep|well|so|ok(?:ay)?|by the way|btw|p\.? ?s\.?)[,.:!…]* )+(?=\S)/iu;

/** "I used to race, but now I teach" */
const SINCE_THEN = /,? (?:but )?(?:now|these days),? (?=(?:i|we)(?!\p{L}))/iu;
/** "Off to bed, I'm up at five every day", but not "Tom said, I'm a fool" */
const LED =
  /^(?!(?:i|my|our|we)(?!\p{L}))(?!.*\b(?:ask|answer|if|like|said|says?|sing|sings|tell|tells|think|thinks|told|unless|when|write)\b)[^,;:]{3,40}, (?=(?:i|my|we|our)(?!\p{L}))/iu;

/** What somebody says of themselves in a sentence, by the way or outright. */
export function toldBy(said: string): ToldFact[] {
  const [before = '', ...now] = said.split(SINCE_THEN);
  const sentence = (now.at(-1) ?? before).replace(BESIDES, '').replace(LED, '');
  const whole = toldOutright(partsOf(capitalized(sentence)));
  if (whole.length > 0) return whole;
  // "I sing in a choir every Tuesday and my husband cooks", "I live in Porto, help"
  const isMeant = OF_ONESELF.test(sentence) && !isAsking(sentence) && !UNREAL.test(sentence);
  const clauses = isMeant ? clausesIn(sentence).map((clause) => clause.replace(ASIDE, '')) : [];
  const told = toldOutright(clauses);
  const named = new Set(told.map(({ text }) => relativeIn(text)?.name));
  return [...told, ...relativesToldIn(sentence).filter(({ text }) => !named.has(relativeIn(text)?.name))];
}

/** "i live in Porto. my son is called Leo": who writes without capitals ends sentences all the same. "Tell them no. I fast on Fridays" has no number. */
export const inSmallLetters = (sentence: string): string[] =>
  sentence.split(
    / (?=\p{Ll})(?<=(?:\p{L}{3}|\b(?:to|till|until) \d{1,2})[.!?]+ )|(?<=\d[.!?]) (?=(?:and|also|but|i|i['’]?m|we|my|our)(?!\p{L}))| (?<=(?<!\p{L})no\. )(?=\p{L})/u,
  );

const AS_JOKE = '(just kidding)';
/** "The new one comes on the 21st" says what only with the sentence before it. */
const GOES_ON = /^(?:(?:the|a) )?(?:(?:new|old|other) one|it|he|she|they|that|this)(?!\p{L})/iu;

/** "The museum is shut on the 3rd. Keep that in mind.", "I'm moving to the moon. (only kidding)" */
const withWhatIsMeant = (sentences: readonly string[]): string[] =>
  sentences.map((sentence, at) => {
    const before = sentences[at - 1];
    if (!before || isAsking(before)) return sentence;
    if (isCallingJoke(sentence)) return `${before} ${AS_JOKE}`;
    const first = sentences[at - 2] ?? '';
    const isWhole = !GOES_ON.test(before) || !first || isAsking(first) || isOrder(first);
    return isOrderBehind(sentence) ? `${isWhole ? before : `${first} ${capitalized(before)}`} ${sentence}` : sentence;
  });

/** "Thanks!" */
const FEWEST_TO_KEEP = 3;
/** "Keep this. The pump holds 14 litres. How much is that in pints?": all up to the question */
function withOrderFirst(sentences: readonly string[]): readonly string[] {
  const [order = '', ...others] = sentences;
  if (!isOrderBehind(order)) return sentences;
  const end = others.findIndex((sentence) => isQuestion(sentence) || isOrder(sentence) || sentence.split(' ').length < FEWEST_TO_KEEP);
  const told = others.slice(0, end < 0 ? undefined : end);
  if (told.length === 0) return sentences;
  return [`Remember: ${told.map(capitalized).join(' ')}`, ...sentences.slice(1 + told.length)];
}

/** "Only walnuts, almonds are fine" says more of what was to be remembered right before. */
const MORE_OF_IT =
  /^(?:but )?(?:only|not|except|nothing|no(?! (?:idea|problem|worries|rush|hurry)\b))(?!\p{L})(?!.*(?:\?|\b(?:today|tonight|tomorrow|now|sure)\b))/iu;

/** "I'm staying the night with him", behind "Grandpa is operated on 5 June" */
const OF_IT = /(?<!\p{L})(?:s?he|him|her|his|they|them|their|it|its|there)(?!\p{L})/iu;
/** Of what is just going on, nobody wants to read later. */
const GOING_ON = /^(?:it|there)(?:['’]s| is) \p{L}+ing(?!\p{L})/iu;
/** "We are bringing the cake", behind "Ida's wedding is on 8 May" */
const ARRANGED =
  /^(?:we(?:['’]re| are)|(?:me|\p{L}+) and (?:me|i|my|\p{L}+)(?: \p{L}+){0,2} are) (?:all )?(?:bringing|camping|cooking|driving|flying|giving|going|hosting|making|meeting|staying|taking|travelling|walking)(?!\p{L})/iu;
/** "Cotton gloves are fine", behind what somebody can't have */
const ALLOWED =
  /^(?:but )?(?!(?:i|we|you|s?he|it|they|that|the|my|our|kids|all|today|tomorrow|tonight|now)(?!\p{L}))[\p{L} -]+ (?:is|are) (?:allowed|fine|ok(?:ay)?|safe)[\s.!]*$/iu;
const isMoreOfIt = (sentence: string): boolean =>
  MORE_OF_IT.test(sentence) ||
  ALLOWED.test(sentence) ||
  ((OF_IT.test(sentence) || ARRANGED.test(sentence)) &&
    !GOING_ON.test(sentence) &&
    !isQuestion(sentence) &&
    !isOrder(sentence) &&
    !isForNow(sentence));

/** "I'm allergic to penicillin, they asked at the desk": how it came up says nothing of oneself. */
const CIRCUMSTANCE =
  /, (?:and |but )?(?:i|it|s?he|they|we) (?:just )?(?:\p{L}{2,}ed|did|found|got|had|made|rang|said|told|took|was|went|were)(?!\p{L}).*$/isu;
function withoutCircumstance(told: string): string {
  const plain = told.replace(CIRCUMSTANCE, '');
  return OF_ONESELF.test(plain) && readFact(plain) ? plain : told;
}

/** What was to be remembered, with what the sentences behind it put right or add to it. */
function withMore(told: string, after: readonly string[]): string {
  let text = told;
  for (const [at, sentence] of after.entries()) {
    if (at > 0 && sentence.startsWith(`${after[at - 1]} `)) {
      // It stands there already.
      if (!sentence.endsWith(AS_JOKE)) continue;
      return `${closed(text)} ${AS_JOKE}`;
    }
    const isCorrection = takesBack(sentence, text);
    const isOwnLine = BESIDES_IT.test(sentence) && ON_DAYS.test(sentence.replace(BESIDES, ''));
    if (!isCorrection && (isOwnLine || !isMoreOfIt(sentence) || readFact(told))) break;
    const right = isCorrection ? putRight([text], sentence)?.[0] : undefined;
    text = right ?? [closed(text), capitalized(sentence)].join(' ');
  }
  return text;
}

/** Without those that the next one takes back: "I live in Porto. No, sorry, in Braga." */
export const standingIn = (sentences: readonly string[]): string[] =>
  sentences.flatMap((sentence, at) => (takesBack(sentences[at + 1] ?? '', sentence) ? [] : withoutMarks(sentence)));

const sentencesIn = (message: string): string[] =>
  withWhatIsMeant(withWhenWanted(withWhatTheyDo(withOrderFirst(sentencesOf(message).flatMap(inSmallLetters)).flatMap(apartFromOrder))));

/** What the user may want remembered besides: a reader of English has to say whether it is a statement. */
export const maybeFactsIn = (message: string, names?: readonly string[]): string[] =>
  isInOwnWords(message, names) ? sentencesIn(inFull(message)).flatMap((sentence) => maybeToRemember(sentence) ?? []) : [];

/** Whether a message does nothing but have something kept. */
export function isOnlyToKeep(message: string): boolean {
  const [first = '', ...others] = sentencesIn(message);
  return others.length === 0 && (toRemember(first) ?? maybeToRemember(first)) !== undefined;
}

const INTRODUCTIONS = [
  /^(?:(?:it['’]s|this is) )?(?<name>\p{L}+) (?:here|speaking)(?: again)?(?:[,.!:;]| [-–—])* (?=\S)/iu,
  /^(?:i['’]m|i am|my name is|my name['’]s) (?<name>\p{Lu}\p{L}+)(?: \p{Lu}[\p{L}-]+)?(?:,? and|,| [-–—]) (?=\S)/iu,
];
/** "I'm Ada, district nurse at St Bede's" */
const ONLY_JOB = /^(?:(?<article>an?|the) )?(?<job>\p{Ll}[^,;.!?]*)/u;

/** What somebody says behind their own name: "Ada here, I …" */
function withoutIntroduction(sentence: string, names: readonly string[]): string {
  const found = INTRODUCTIONS.map((pattern) => pattern.exec(sentence)).find(Boolean);
  const name = found?.groups?.name ?? '';
  const isOwn = names.length > 0 ? names.some((each) => fold(each).includes(fold(name))) : isFirstName(name);
  if (!found || !isOwn) return sentence;
  const said = sentence.slice(found[0].length);
  const { article, job = '' } = ONLY_JOB.exec(said)?.groups ?? {};
  const asJob = `I’m ${article ?? (/^[aeiou]/i.test(job) ? 'an' : 'a')} ${job.trim()}`;
  return readFact(asJob)?.section === 'work' ? asJob : said;
}

/** "And on Saturdays I'm never home", behind what was to be remembered */
const ON_DAYS = new RegExp(`^(?:on )?${WEEKDAY}s?(?: (?:mornings|afternoons|evenings|nights))?,? (?:i|we|my|our)(?!\\p{L})`, 'iu');
const BESIDES_IT = /^(?:and|also|plus)(?!\p{L})/iu;

/** Where something stands that was to be remembered. */
const sectionOf = (text: string): SectionKey => (OF_ONESELF.test(text) && readFact(text)?.section) || 'notes';

/** What the user tells of themselves in a message, or wants remembered. Who goes by none of `names` is somebody else. */
export function factsIn(typed: string, names: readonly string[] = []): ToldFact[] {
  const message = withSubject(inFull(typed));
  const isOwn = isInOwnWords(message, names);
  if (!isOwn && !isInOwnWords(message, names, { toZelu: true })) return [];
  const sentences = sentencesIn(message);
  const clauses = clausesTold(sentences);
  const facts = sentences.flatMap((each, at): ToldFact[] => {
    // The order to remember it stands behind.
    if (sentences[at + 1]?.startsWith(`${each} `)) return [];
    const sentence = withoutIntroduction(each.replace(GREETING, ''), names);
    const wish = standingWish(sentence);
    if (wish) return [{ text: wish, section: 'preferences' }];
    if (!isOwn) return [];
    const told = toRemember(sentence);
    const whole = told && withMore(withoutCircumstance(told), sentences.slice(at + 1));
    if (whole?.endsWith(AS_JOKE)) return [];
    if (told && whole) return [...partsOf(whole).map((text) => ({ text, section: sectionOf(text) })), ...relativesToldIn(told)];
    const besides = BESIDES_IT.test(sentence) ? sentence.replace(BESIDES, '') : '';
    const isKept = besides !== '' && (isStatement(besides) || (ON_DAYS.test(besides) && !isForNow(besides)));
    if (isKept && toRemember(sentences[at - 1] ?? '') && !isQuestion(besides) && !isOrder(besides))
      return [{ text: capitalized(besides), section: sectionOf(besides) }];
    const [standing] = standingIn([sentence, sentences[at + 1] ?? '']).slice(0, -1);
    if (standing === undefined || isInJest(sentence) || maybeToRemember(sentence)) return [];
    const outright = toldBy(standing).filter(({ text }) => isMeant(text, clauses[at] ?? []));
    return [...outright, ...toldInPassing(clauses[at] ?? [], outright)];
  });
  // What stands with something that was to be remembered needs no line of its own.
  return facts.filter(({ text }, at) => !facts.slice(0, at).some((before) => fold(before.text).includes(fold(text))));
}
