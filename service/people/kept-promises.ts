import { escapePattern } from '../../common/escape-pattern.ts';
import { DAY_SECONDS } from '../../common/wall-clock.ts';
import { ANY_WEEKDAY, NUMBER, TOMORROW } from '../language/date-words.ts';
import { isAsking, isQuestion, sentencesOf, wordsIn } from '../language/language.ts';
import { isDateWord } from '../language/when.ts';
import { stemsIn } from '../memory/taken-back.ts';

/** Tells which promises nobody waits for any more. */

/** "The office has been called", "I asked the brewery" */
const DONE =
  /(?<!\p{L})(?:(?:has|have|had|is|are|was|were|got)(?!\p{L})|['’](?:s|ve|re)(?!\p{L})|done|did|\p{L}{2,}(?:ed|ught|nt)(?!\p{L}))/iu;
/** What somebody was going to do, and the words by which nobody knows again what they did */
const DEED = /(?:['’]ll|(?<!\p{L})will|going to) (?<deed>\p{L}+)/iu;
const DEED_DONE =
  /(?<!\p{L})(?:\p{L}{2,}(?:ught|nt)|done|did|got|came|gave|given|took|taken|made|paid|wrote|written|found|told|chose|chosen|built|sold|met|spoke|spoken)(?!\p{L})/iu;
const NOT_YET =
  /(?<!\p{L})(?:not|never|nobody|yet|will|would|should|must|need|going to|have to|has to|if|when|until|\p{L}+n['’]t)(?!\p{L})|['’]ll(?!\p{L})/iu;
/** So much of a promise comes up again where somebody says that it was kept. */
const SHARE = 2 / 3;
const FEWEST_SHARED = 2;

const RELATIVE_DAY = new RegExp(
  `(?<!\\p{L})(?:(?<today>today|tonight|this (?:morning|afternoon|evening)|after this(?=[\\s.,!]*$|,)|right (?:away|now)|in a (?:bit|minute|moment|second))|${TOMORROW})(?!\\p{L})`,
  'iu',
);

/** What people do for each other. Who says that they'll carry, marry or eat somebody jokes. */
const FOR_SOMEBODY =
  'accompany|add|ask|back|book|bring|buy|call|cc|collect|connect|copy|cover|drive|drop|e-?mail|fetch|find|get|give|help|inform|introduce|invite|join|keep|lend|let|mail|make|meet|message|owe|pay|phone|pick|ping|put|remind|ring|send|show|sign|support|take|teach|tell|text|update|visit|wait|walk|write';
const IN_JEST = new RegExp(
  `(?<!\\p{L})(?:i['’]?ll|i will|i['’]?m going to) (?!(?:${FOR_SOMEBODY})(?!\\p{L}))\\p{Ll}+ (?:you|him|her|them|myself)(?!\\p{L})(?! (?:an?|the|my|your|some|that|those|these|\\d+)(?!\\p{L}))`,
  'iu',
);

/** Who is wished well waits for nothing. */
const KIND_WORDS = new RegExp(
  `(?<!\\p{L})(?:i['’]?ll|i will|i['’]?m going to|we['’]?ll|we will) (?:${[
    '(?:keep|have|cross) (?:my|our|all my|all our) (?:fingers|toes|thumbs)',
    'light an? candle|say an? (?:little )?prayer|(?:raise|lift) an? glass|(?:be )?pray(?:ing)?(?!\\p{L})|drink (?:to|one for)',
    '(?:be )?(?:think(?:ing)?|dream(?:ing)?) (?:of|about) (?:you|him|her|them)',
    '(?:be )?(?:root(?:ing)?|cheer(?:ing)?) (?:for|on)|be (?:there )?(?:with you )?in spirit|(?:be )?miss(?:ing)? (?:you|him|her|them)',
    '(?:send|give) (?:(?:you|him|her|them|everybody|everyone|\\p{Lu}\\p{L}+) )?(?:an? (?:big )?(?:hug|kiss|cuddle)|(?:all )?(?:my|our|your) (?:love|regards|best)|good vibes)',
    'wish (?:you|him|her|them)',
  ].join('|')})`,
  'iu',
);

/** "I've got to get my car out of the garage before I do anything else", "I can't bake, but I can blow out candles" */
const EXCUSE =
  /(?<!\p{L})(?:i['’]ve got to|i have to|i need to|i must|i['’]ve to) .*(?:(?<!\p{L})before i(?!\p{L})|(?<!\p{L})first(?=[\s.!]*$|,))|(?<!\p{L})i (?:can['’]?t|cannot) [^.;]+,? but i can(?!\p{L})/iu;

/** "And I'm moving to Ghent in May": it is their own life, but "I'm driving to Ghent, I can take you" isn't. */
const OWN_NEWS =
  /(?<!\p{L})(?:[Ii]['’]?m|[Ii] am|[Ww]e['’]re|[Ww]e are|(?:[Ii]|[Ww]e)(?:['’]ll| will) be) (?:(?:also|now|just) )?(?:moving (?:to|in|into|out|house|away|back)|flying|travelling|traveling|emigrating|retiring|expecting|turning|sailing|(?:driving|cycling|heading|going|off|away) (?:to (?:\p{Lu}|the (?:sea|coast|mountains|seaside))|on (?:holiday|vacation|leave)|away|abroad|home)|in \p{Lu}|on (?:holiday|vacation|leave)|giving (?:my |in my )?notice|quitting (?:my|the)|getting (?:married|engaged|divorced)|having (?:an? (?:baby|operation)|surgery))(?!.*(?<!\p{L})(?:you|your)(?!\p{L}))/u;

/** "Tomorrow I'm reading at the school": what somebody does anyway, unless others get something of it */
const OWN_DOING =
  /^(?!.*(?<!\p{L})(?:you|your|i['’]ll|i will|i can)(?!\p{L})).*(?<!\p{L})i['’]?m (?:(?:also|already|just) )?(?!going to|(?:bak|book|bring|buy|cook|do|fetch|gett|giv|hand|lend|mak|order|pay|pick|prepar|send)ing(?!\p{L}))\p{L}{2,}ing(?!\p{L})/iu;
/** "I'm writing down: six chairs": it is done as it is said. */
const NOTED_DOWN = /(?<!\p{L})(?:jot|mark|not|pencil|put|writ)(?:e|t?ing)? (?:(?:her|him|it|that|them|this|us|you) )?down(?!\p{L})/iu;

/** "I'll have to ring the council", "I can't drive the van": what somebody must do or can't, they have promised nobody. */
const BOUND =
  /(?<!\p{L})i(?:['’](?:d|ll|m|ve)| will| would| am| still)? (?:have|having|need|(?:have )?got) to(?!\p{L})|(?<!\p{L})i (?:can['’]?t|cannot)(?!\p{L})/giu;
const OFFERS = /(?<!\p{L})(?:i['’]ll|i will|i can(?!['’]?t|not)|i['’]m \p{L}+ing|i['’]d better|you['’]ll (?:get|have))(?!\p{L})/iu;
/** "I can take the train" is open until somebody wants it, and "otherwise I'll ask Ben" may never come. */
const OPEN =
  /^(?:(?:and|but|or|so|then|well),? )*(?:otherwise|or else)(?!\p{L})|(?<!\p{L})i(?:['’]ll| will) (?:just )?(?:get|take) the (?:bus|ferry|plane|train|tram|tube)(?!\p{L})(?!.*(?<!\p{L})(?:you|your|him|her|them|it)(?!\p{L}))|(?<!\p{L})i can (?:always|just|also)? ?(?:take the (?:bus|car|ferry|train|tram|tube)|drive|sleep|stay|wait|walk)(?!\p{L})(?!.*(?<!\p{L})(?:you|your|him|her|them|it)(?!\p{L}))/iu;
function isBound(promise: string): boolean {
  const rest = promise.replace(BOUND, '');
  return rest !== promise && !OFFERS.test(rest);
}

/** Whether nobody counts on it: it is said in jest, as an excuse, to be kind, or only tells how somebody lives. */
export const isOnlySaid = (promise: string): boolean =>
  [IN_JEST, KIND_WORDS, EXCUSE, OWN_NEWS, OWN_DOING, NOTED_DOWN, OPEN].some((pattern) => pattern.test(promise)) || isBound(promise);

const RETRACTS =
  /^(?:(?:oh|ah|uh|um|er|hm+|ok(?:ay)?|well|shit|damn)[\s,.!…]+)*(?:no|wait|stop|hang on|hold on|sorry|actually|(?:scrap|scratch|forget) (?:it|that))(?=[\s,.!…]|$)/iu;
const REFUSES =
  /(?<!\p{L})(?:i (?:won['’]?t|can['’]?t(?! (?:believe|remember|say|see|think|wait))|cannot|didn['’]?t say that|take (?:that|it) back)|(?:scrap|scratch|forget) (?:it|that))(?!\p{L})/iu;
const DAY = new RegExp(`(?<!\\p{L})(?:${ANY_WEEKDAY}|${TOMORROW}|today|tonight|\\d{1,2}(?:st|nd|rd|th))(?!\\p{L})`, 'giu');
/** So many sentences later, it is something else that they take back. */
const AT_ONCE = 2;
/** So many sentences say why. */
const REASONED = 4;

/** Whether somebody takes a promise back, or its day, with what they say `next`: "I'll drive him. No, wait. I can't." */
export function isTakenBack(promise: string, next: readonly string[]): boolean {
  const at = next.slice(0, AT_ONCE).findIndex((sentence) => RETRACTS.test(sentence));
  if (at < 0) return false;
  const days = promise.toLowerCase().match(DAY) ?? [];
  const isOfItsDay = next.slice(at, at + 2).some((sentence) => days.some((day) => sentence.toLowerCase().includes(day)));
  return isOfItsDay || REFUSES.test(next.slice(at, at + REASONED).join(' '));
}

const DECLINES =
  /^(?:(?:ah|but|god|oh|well),? )*(?:no(?:pe)?(?=[,.!]|$)(?!,? (?:problem|worries))|(?:please )?don['’]t(?! (?:forget|worry|you)(?!\p{L}))|no need|wait with (?:it|that)|you(?: will not| won['’]t| can['’]?t| cannot| need(?:n['’]t| not)| don['’]t (?:have|need) to|['’]ll \p{L}+ nothing))(?!\p{L})/iu;

/** Whether somebody else won't have it, by what they say right behind it: "I'll bring flowers." "You'll bring nothing." */
export const isDeclined = (next: string): boolean => DECLINES.test(next) && !isAsking(next);

/** "I can get the part myself": without "I'll", it waits for somebody who wants it. */
const OFFERED = /(?<!\p{L})i (?:can|could)(?! (?:not|only|never)(?!\p{L}))(?!\p{L})/iu;
const GIVEN = /(?<!\p{L})(?:i['’]ll|i will|i['’]m \p{L}+ing|you['’]ll (?:get|have)|you will (?:get|have))(?!\p{L})/iu;
const WELCOMES =
  /^(?:(?:ah|and|oh|um|uh|well),? )*(?:absolutely|brilliant|cheers|could you|deal|definitely|do(?! (?:i|we|you|they)(?!\p{L}))|excellent|fine|go ahead|good|great|lovely|of course|ok(?:ay)?|perfect|please|super|sure|thanks?|that(?:['’][ds]| is| would)|then|wonderful|would you|yeah|yep|yes|you(?:['’]re an? | can))(?!\p{L})/iu;

/** Whether somebody only offers something, and what the others say `next` doesn't take it up. */
export const isLeftOpen = (promise: string, next = ''): boolean =>
  OFFERED.test(promise) && !GIVEN.test(promise) && !(WELCOMES.test(next) && !isDeclined(next));

const TAKES_ON =
  /(?<!\p{L})(?:(?:is|are) (?:on me|mine|my job)|leave (?:it|that|them|the \p{L}+) (?:to|with) me|i (?:can|could|will)(?! (?:not|only|never)(?!\p{L}))|i['’]ll)(?!\p{L})/iu;
const BY_THEN = new RegExp(
  `^(?:just )?give me (?:(?:till|until) \\p{L}|(?:an?|another|${NUMBER}|\\d+|a few|a couple of) (?:days?|weeks?|fortnight|months?)(?!\\p{L}))`,
  'iu',
);

/** Whether somebody takes something on and says by when: "Tables are on me. Give me a week." */
export const isTakenOn = (sentence: string, next: string): boolean =>
  TAKES_ON.test(sentence) && BY_THEN.test(next) && !isAsking(sentence) && !isOnlySaid(sentence);

/** Whether the day is over for which somebody has promised it. Nobody could tell any more which one "tomorrow" was. */
export function isOver(promise: string, saidAt: number, now: number): boolean {
  const { groups } = RELATIVE_DAY.exec(promise) ?? {};
  const end = new Date(saidAt * 1000).setHours(24, 0, 0, 0) / 1000 + (groups?.today ? 0 : DAY_SECONDS);
  return groups !== undefined && now >= end;
}

/** The words by which to look for what came of a promise. */
export const wordsOfPromise = (promise: string): string[] =>
  (promise.replace(/['’]\p{L}+/gu, '').match(/\p{L}+/gu) ?? []).filter(
    (word) => stemsIn(word).length > 0 && !isDateWord(word) && !RELATIVE_DAY.test(word),
  );

/** "The contract", in "I'll send you the contract for the marquee on Thursday" */
const HANDED_OVER =
  /(?<!\p{L})(?:bring|drop|e-?mail|forward|get|give|lend|mail|pass|send|share|text)(?: (?:you|him|her|them|us|it|everybody|everyone|all|back|over|round|off|along|\p{Lu}\p{L}+))* (?<thing>.+?)(?=,? (?:about|after|again|as|at|and|back|before|by|for|from|in|next|of|on|over|round|so|this|to|today|tomorrow|tonight|until|when|with)(?!\p{L})|[,.;!]|$)/u;
const HERE =
  /(?<!\p{L})(?:here(?:['’]s| is| are| you| come)|attach(?:ed|ing)|enclosed|below|as promised|sent|sending|forwarding|sharing|brought|dropped|came|has come|have come|arrived|received|got|gave|is here|are here)(?!\p{L})/iu;
const YOU_WILL_FIND = /(?<!\p{L})you(?:['’]ll| will) find(?!\p{L})/giu;

/** A later sentence that tells what was done, and the stems of its words. */
interface Told {
  readonly text: string;
  readonly stems: ReadonlySet<string>;
}

const WORD_KEPT = /(?<!\p{L})(?:kept (?:his|her|their) (?:word|promise)|called|phoned|rang)(?!\p{L})/iu;
const CALLING = /(?<!\p{L})(?:call|phone|ring) (?:you|him|her|them|back)(?!\p{L})/iu;

/** Whether one of the sentences says of somebody that they kept their word, or that they rang, which they had promised. */
function hasKeptWord(sentences: readonly string[], promise: string, name: string): boolean {
  if (sentences.length === 0) return false;
  const who = `(?<!\\p{L})(?:${name.split(/\s+/).map(escapePattern).join('|')})`;
  const kept = new RegExp(`${who} (?:.*(?<!\\p{L})and )?(?:has )?kept (?:his|her|their) (?:word|promise)(?!\\p{L})`, 'iu');
  // Who "called off the party", or "rang in sick", rang somebody else, if anybody.
  const rang = new RegExp(`${who} (?:has |just |finally )*(?:called|phoned|rang)(?!\\p{L}| (?:in|off)(?!\\p{L}))`, 'iu');
  return sentences.some((sentence) => kept.test(sentence) || (CALLING.test(promise) && rang.test(sentence)));
}

const toldIn = (later: string, telling: RegExp): Told[] =>
  sentencesOf(later)
    .filter((text) => telling.test(text) && !NOT_YET.test(text) && !isQuestion(text))
    .map((text) => ({ text, stems: new Set(stemsIn(text)) }));

/**
 * Tells which promises were kept by what was said later, given by somebody to the user or the other way round. Many may wait for it,
 * and it is read once for all of them.
 */
export function keptBy(later: string): (promise: string, name: string) => boolean {
  const done = toldIn(later, DONE).filter(({ text }) => !isAsking(text));
  const words = toldIn(later, WORD_KEPT).map(({ text }) => text);
  const handedOver = toldIn(later.replace(YOU_WILL_FIND, 'attached'), HERE);
  return (promise, name) =>
    isDoneIn(done, promise) ||
    hasKeptWord(words, promise, name) ||
    (isHandedOverIn(handedOver, promise) && wordsIn(later, [name.split(' ', 1)[0] ?? ''], false).length > 0);
}

/** "Here is the contract. Aron" */
function isHandedOverIn(sentences: readonly Told[], promise: string): boolean {
  if (sentences.length === 0) return false;
  const things = stemsIn(HANDED_OVER.exec(promise)?.groups?.thing ?? '');
  return things.length > 0 && sentences.some(({ stems }) => things.every((thing) => stems.has(thing)));
}

function isDoneIn(sentences: readonly Told[], promise: string): boolean {
  if (sentences.length === 0) return false;
  const promised = [...new Set(wordsOfPromise(promise).flatMap(stemsIn))];
  const [deed = ''] = stemsIn(DEED.exec(promise)?.groups?.deed ?? '');
  return sentences.some(({ text, stems }) => {
    const shared = promised.filter((stem) => stems.has(stem)).length;
    return (stems.has(deed) || DEED_DONE.test(text)) && shared >= FEWEST_SHARED && shared >= promised.length * SHARE;
  });
}
