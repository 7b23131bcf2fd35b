import { ANY_WEEKDAY, NUMBER } from './date-words.ts';
import { isOnlyTime } from './moments.ts';
import type { ReadWord } from './reader.ts';
import { place } from './what-is-meant.ts';

/** The parts of a sentence of which each can ask for something of its own. */

/** What stands before a request and asks for nothing. */
const LEAD = new RegExp(
  `^(?:(?:${[
    `(?:${[
      'you know what|just to let you know|just so you know|fyi|for your information|by the way|btw|before i forget|one more thing|quick (?:one|question)',
      'hey|hi|hello|ok(?:ay)?|oh|ah|um|uh|erm?|hmm?|ugh|oops|omg|god|gosh|man|damn|wow|phew|argh|oh no|oh dear|anyway|well|so|and|also|but|then|now|actually|therefore|sorry|no|yes|yeah|yep',
      'great|good|right|alright|fine|perfect|cool|thanks|thank you|cheers|just|quickly|maybe|perhaps|zelu|please|kindly|hallo|bitte',
      'wait|hang on|hold on|listen|excuse me|good morning|morning',
    ].join('|')})[,.!:…]*(?: [-–—])?(?= )`,
    '(?:kannst|könntest) du',
    '(?:can|could|shall) we(?= (?:move|push|postpone|shift|delay|put|make|reschedule|do (?:it|that|this|the|my))\\b)',
    '(?:can|could|would|will) you(?: (?:maybe|perhaps|quickly|just|also|please|kindly))*(?! (?:mind|like|have|need|be)\\b)',
    'if you (?:could|would|can|will)(?: please)?(?= (?:be so|remind|put|add|tell)\\b)',
    '(?:(?:can|could|would|will) you )?(?:please )?be so (?:kind|nice|good|friendly) (?:as )?(?:to|and)',
    '(?:would|do) you mind',
    "i(?:['’]ve| have)? forg[oe]t(?:ten)? to (?:mention|say|tell you)(?: that)?",
    'do me a favou?r(?:,| and|:)?',
    "i(?:['’]d| would) (?:like|love|want) (?:you )?to(?! know)",
    '(?:i|can i|may i|could i)(?: (?:would|must|have to|want to|wanted to))? ask you to',
    'i (?:want|need) you to',
    "i(?:['’]d| would) (?:be (?:very |so )?(?:glad|happy|grateful|thankful)|appreciate it|like) (?:if|when|that) you(?: could| would)?",
    '(?:(?:it|that) )?would be (?:very )?(?:great|nice|good|kind|possible|helpful) (?:if|when|that) you(?: could| would)?',
    'would it be possible (?:that you|to)',
    'is it possible to(?= (?:move|push|postpone|shift|delay|change|add|remove|delete|tick|mark)\\b)',
    'you (?:can|could|should|may)(?: (?:now|also|just))?',
    "let['’]s",
    'go ahead and',
  ].join('|')})\\s+)+`,
  'iu',
);

export const withoutLead = (clause: string): string => clause.replace(LEAD, '');

/** Who types or dictates without any mark begins an order like this: "got the milk tick it off", "I have to call Anna remind me at six". */
const UNMARKED =
  "(?<!n['’]t|\\b(?:not|to|will|can|could|would|should|must|does|did|you|stop|please|and|that|let \\p{L}+)) (?=(?:tick|cross|check|mark|push|move|shift|put|make|take|kick|get|delete|remove|scrap) (?:it|that|them) |(?:can|could|would) you (?:please )?(?:put|add|write|note) (?:it|that|this) |put (?:\\p{L}+ ){2,6}on (?:my|the) (?:shopping |to-do )?list\\b|add to (?:my |the )?list\\W*$|(?:(?:can|could|would) you )?(?:please )?(?:remind me\\b|don['’]t let me forget\\b|(?:tell|ping|nudge) me (?:at|on|in|tomorrow|today|tonight)\\b))";
const BORDER = new RegExp(
  `${UNMARKED}|[,;:]\\s+|\\s+[-–—]\\s+|\\s+(?:so|and|but) (?=please\\b|(?:can|could|would) you\\b|(?:tick|mark|cross|delete|remove|move|check|put|add|remind) )`,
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

const PERSON = "(?:i|we|he|she|it|they|you|that|there)(?:['’]\\w+)?";
/** Behind a time, who types or dictates begins a sentence without any mark: "Call Anna at two she has the key". */
const TIME_WORD = `\\b(?:today|tomorrow|tonight|noon|o['’]clock|\\d ?[ap]m|${ANY_WEEKDAY}|(?:at|by) (?:\\d{1,2}(?:[:.]\\d\\d)?|${NUMBER}))`;
/** What such words lead to belongs to what is to be done: "Tell Anna the bus is late". */
const LEADING_ON = [
  '^\\p{L}+ (?:off|out|up|in|on|back|down)|that|if|whether|when|where|once|as|before|after|until|till|because|while|sure|and|or|of|for|to|from|with|at|in|on|by|about|than|all|check',
  'remind me(?:(?! (?:to|about|of) ).)*',
  '(?:tell|ask|show|text|let)(?: \\p{L}+){1,2}',
].join('|');
/** "Move the car the ticket runs out", "Call Anna she's got the key", "scrap the tickets Tom gets them" */
const COMMENT = `(?<=\\S \\S+)(?<!(?<!\\p{L})(?:${LEADING_ON})) (?:(?:the|my|our|his|her|their) (?:(?!(?:the|my|our|an?) )\\p{L}+ ){1,3}?(?:is|are|has|have|needs?|runs out|comes|leaves|starts|opens|closes|ends)(?! to)|(?:he|she|they|we|i)(?:(?:['’](?:s|re|m)| is| are| am)(?! \\p{L}+ing)| (?:comes?|leaves?|closes?|opens?|starts?|shuts?|only|always|won['’]t|can['’]t))|it(?:['’]s| is|s(?= \\p{L}+ing))|(?!(?:who|what|which|that|where)\\b)(?<!(?:the|my|our|his|her|their|an?) )\\p{L}+(?:['’]s|['’]ll| is| does| has| gets| takes| will| can) (?:\\p{L}+ ){0,2}(?:it|them)(?=\\W*$))(?!\\p{L}).*$`;
const REASON = new RegExp(
  `${COMMENT}|,? (?:because|otherwise|so that|as long as|or else)(?!\\p{L}).*$|,? (?:so|or) ${PERSON} .*$|[,;–—-]+ (?:(?:since|as|and|but) )?${PERSON} .*$|, (?:since|as) .*$|, (?:the|my|our) (?:\\p{L}+ ){1,3}(?:is|are|was|were|has|have)(?! to)(?!\\p{L})[^,]*|(?<=\\S .*${TIME_WORD}) (?:he|she|they|we|it)(?:['’]\\p{L}+)? \\p{L}.*$`,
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

/** "Push the call to Friday, on Monday my sister comes": what is only told beside an order says neither which one nor when. */
export function withoutAside(sentence: string, read: readonly ReadWord[]): string {
  const words = place(sentence, read);
  const border = words.find(({ text, start }, at) => {
    const [first, ...others] = words.slice(at + 1);
    // "To Monday, at nine, since …"
    if (text === ',' && isOnlyTime(sentence.slice(start + 1).split(',', 1)[0] ?? '')) return false;
    const isTold = SUBJECT.test(first?.text ?? '') || others.some(({ kind }) => kind === 'VERB' || kind === 'AUX');
    return text === ',' && first && first.kind !== 'VERB' && isTold;
  });
  return sentence.slice(0, border?.start);
}
