import { ANY_WEEKDAY, NUMBER } from './date-words.ts';
import { isOnlyTime } from './moments.ts';
import { anyPhrase } from './phrases.ts';
import type { ReadWord } from './reader.ts';
import { place } from './what-is-meant.ts';

/** The parts of a sentence of which each can ask for something of its own. */

/** Words that people begin with, and that ask for nothing. */
const FILLERS =
  anyPhrase(`you know what, just to let you know, just so you know, fyi, for your information, by the way, btw, before i forget, one more thing,
  quick one, quick question, hey, hi, hello, hallo, ok, okay, oh, ah, um, uh, er, erm, hm, hmm, ugh, oops, omg, god, gosh, man, damn, wow, phew, argh, oh no, oh dear,
  anyway, well, so, and, also, but, then, now, actually, therefore, sorry, no, yes, yeah, yep, great, good, right, alright, fine, perfect, cool, thanks, thank you,
  cheers, after that, afterwards, just, quickly, maybe, perhaps, zelu, please, kindly, bitte, wait, hang on, hold on, listen, excuse me, good morning, morning`);
/** What stands before a request and asks for nothing. */
const LEAD = new RegExp(
  `^(?:(?:${[
    `${FILLERS}[,.:!…]*(?: [-–—])?(?= )`,
    '(?:kannst|könntest) du',
    '(?:can|could|shall) we(?= (?:move|push|postpone|shift|delay|put|make|reschedule|do (?:it|that|this|the|my))\\b)',
    '(?:can|could|would|will) you(?: (?:maybe|perhaps|quickly|just|also|please|kindly))*(?! (?:mind|like|have|need|be)\\b)',
    '(?:(?:if )?(?:\\w+ )?you (?:\\w+ )?)?(?:please )?be so \\w+ (?:as )?(?:to|and)',
    '(?:would|do) you mind|if you (?:can|could|would)(?: please)?(?= (?:remind|put|add|tell)\\b)',
    "i(?:['’]ve| have)? forg[oe]t(?:ten)? to (?:mention|say|tell you)(?: that)?",
    'do me a favou?r(?:,| and|:)?',
    '(?:can|could|may) i (?:please )?(?:get|have)(?= an? (?:reminder|nudge|shout|buzz)\\b)',
    "i(?:(?:['’]d| would) (?:like|love|want) (?:you )?| (?:want|need) you )to(?! know)",
    '(?:can |may |could )?i(?: \\w+){0,3} ask you to',
    // "It would be great if you could", "I'd be glad if you"
    "(?:would|(?:i|it|that)(?:['’]d| would)) (?:be|like|appreciate)(?: \\w+){0,2} (?:if|when|that) you(?: could| would)?",
    '(?:would it be|is it) possible (?:that you|to)(?= (?:remind|put|add|move|push|postpone|shift|change|remove|delete|tick|mark)\\b)',
    'you (?:can|could|should|may)(?: (?:now|also|just))?',
    "let['’]s|go ahead and",
  ].join('|')})\\s+)+`,
  'iu',
);

export const withoutLead = (clause: string): string => clause.replace(LEAD, '');

const CHANGES = anyPhrase(
  'tick, cross, check, mark, push, move, shift, put, make, take, kick, get, delete, remove, scrap, add, write, note',
);
/** What an order doesn't begin behind: "I can't get it", "don't let Anna take it". */
const LED_BY = anyPhrase('not, to, will, can, could, would, should, must, does, did, you, stop, please, and, that');
/** Who types or dictates without any mark begins an order like this: "got the milk tick it off", "I have to call Anna remind me at six". */
const UNMARKED = `(?<!n['’]t|\\b${LED_BY}|\\blet \\p{L}+) (?=(?:(?:can|could|would) you )?(?:please )?(?:${CHANGES} (?:it|that|them) |put (?:\\p{L}+ ){2,6}on (?:my|the) (?:\\S+ )?list\\b|add to (?:my |the )?list\\W*$|remind me\\b|i (?:want|need) a reminder\\b|don['’]t let me forget\\b|(?:tell|ping|nudge) me (?:at|on|in|to\\w{3,})\\b))`;
const BORDER = new RegExp(
  `${UNMARKED}|[,;:]\\s+|\\s+[-–—]\\s+|\\s+(?:so|and|but) (?=please\\b|(?:can|could|would) you\\b|(?:tick|mark|cross|delete|remove|move|check|put|make|do|add|remind) )`,
  'giu',
);
/** Nobody asks for something in a longer sentence. With a pasted text, the patterns would hold up the service. */
export const LONGEST_SENTENCE = 500;

/** In a list of more, nobody hides an order. */
const MOST_CLAUSES = 12;

/** The sentence, and all that follows each of its commas: "I called Anna, mark it as done". */
export const clausesOf = (sentence: string): string[] =>
  sentence.length > LONGEST_SENTENCE
    ? [sentence]
    : [
        sentence,
        ...[...sentence.matchAll(BORDER)].slice(0, MOST_CLAUSES).map(({ 0: border, index }) => sentence.slice(index + border.length)),
      ];

/** "My aunt comes on Saturday and I have to air the room": what somebody has to do stands for itself. */
export const BEFORE_OWN = /,? (?:and|so|but|because|as) (?=(?:i|we)(?!\p{L}))/iu;

const PERSON = "(?:i|we|he|she|it|they|you|that|there)(?:['’]\\w+)?";
/** Behind a time, who types or dictates begins a sentence without any mark: "Call Anna at two she has the key". */
const TIME_WORD = `\\b(?:today|tomorrow|tonight|noon|o['’]clock|\\d ?[ap]m|${ANY_WEEKDAY}|(?:at|by) (?:\\d{1,2}(?:[:.]\\d\\d)?|${NUMBER}))`;
/** What such words lead to belongs to what is to be done: "Tell Anna the bus is late". */
const LEADING_ON = `${anyPhrase(
  'that, if, whether, when, where, once, as, before, after, until, till, because, while, sure, and, or, of, for, to, from, with, at, in, on, by, about, than, all, check',
)}|^\\p{L}+ (?:off|out|up|back|down)|remind me(?:(?! (?:to|about|of) ).)*|(?:tell|ask|show|text|let)(?: \\p{L}+){1,2}`;
const OWNER = anyPhrase('the, my, our, his, her, their');
const HAPPENS = anyPhrase('is, are, has, have, need, needs, runs out, comes, leaves, starts, opens, closes, ends');
const THEY_DO = anyPhrase(
  "come, comes, leave, leaves, close, closes, open, opens, start, starts, shut, shuts, only, always, won’t, won't, can’t, can't",
);
/** "The plants when Ben leaves" tells nothing. */
const WHEN = anyPhrase('when, once, before, after, until, till, if, as, while, who, that, which, because');
/** "Move the car the ticket runs out", "Call Anna she's got the key", "scrap the tickets Tom gets them" */
const COMMENT = `(?<=\\S \\S+)(?<!(?<!\\p{L})(?:${LEADING_ON})) (?:${OWNER} (?:(?!${OWNER} |an? |${WHEN} )\\p{L}+ ){1,3}?${HAPPENS}(?! to)|(?:he|she|they|we|i)(?:(?:['’](?:s|re|m)| is| are| am)(?! \\p{L}+ing)| ${THEY_DO})|it(?:['’]s| is|s(?= \\p{L}+ing)| (?:runs|comes|leaves|closes|opens|starts|ends|needs))|(?!wh|that)(?<!${OWNER} |an? )\\p{L}+(?:['’](?:s|ll)| is| does| has| gets| takes| will| can) (?:\\p{L}+ ){0,2}(?:it|them)(?=\\W*$))(?!\\p{L}).*$`;
const REASON = new RegExp(
  `${COMMENT}|,? (?:because|otherwise|so that|as long as|or else)(?!\\p{L}).*$|,? (?:so|or) ${PERSON} .*$|[,;–—-]+ (?:(?:since|as|and|but) )?${PERSON} .*$|, (?:since|as) .*$|, (?:who|which|whose) [^,]*$|, (?:the|my|our) (?:\\p{L}+ ){1,3}(?:is|are|was|were|has|have)(?! to)(?!\\p{L})[^,]*|(?<=\\S .*${TIME_WORD}) (?:he|she|they|we|it)(?:['’]\\p{L}+)? \\p{L}.*$|(?<=\\bto \\p{L}+ .*${TIME_WORD}) (?:the|my|our) (?:\\p{L}+ ){1,3}?\\p{L}{2,}s (?:\\p{L}+ )?(?:at|by|on) .*$`,
  'isu',
);

/** "Buy jam, we're nearly out, tomorrow": what says when stays. */
function lastTime(reason: string): string {
  const last = /(?<=\S), [^,]+$/.exec(reason)?.[0] ?? '';
  return isOnlyTime(last) ? last : '';
}

/** An order without why it is given: "…, because I always forget", "…, he has the key". */
export const withoutReason = (order: string): string => {
  const at = order.search(REASON);
  // "Once a year the tractor needs its inspection": what only a time stands before is no reason.
  const isAll = at >= 0 && isOnlyTime(order.slice(0, at));
  return isAll ? order : order.replace(REASON, lastTime);
};

/** "I'm" is sometimes read as one word. */
const SUBJECT = /^(?:i|we|you|s?he|it|they)['’]/i;

const ASIDE_OF_TIME = /,| (?:when|if|while|once|before|after|because|since|as)(?= )/i;

/** "Push the call to Friday, on Monday my sister comes": what is only told beside an order says neither which one nor when. */
export function withoutAside(sentence: string, read: readonly ReadWord[]): string {
  const words = place(sentence, read);
  const border = words.find(({ text, start }, at) => {
    if (text !== ',') return false;
    const [first, ...others] = words.slice(at + 1);
    // "To Monday, at nine, since …", "…, Saturday at three when they are in"
    if (isOnlyTime(sentence.slice(start + 1).split(ASIDE_OF_TIME, 1)[0] ?? '')) return false;
    const isTold = SUBJECT.test(first?.text ?? '') || others.some(({ kind }) => kind === 'VERB' || kind === 'AUX');
    return first && first.kind !== 'VERB' && isTold;
  });
  return sentence.slice(0, border?.start);
}
