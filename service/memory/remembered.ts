import { LONGEST_SENTENCE, withoutLead, withoutReason } from '../language/clauses.ts';
import { MONTH, NUMBER, WEEKDAY } from '../language/date-words.ts';
import { isAsking } from '../language/language.ts';
import type { ReadWord } from '../language/reader.ts';
import { capitalized } from '../language/wording.ts';

/** Finds what is to be kept in an order to remember it: "Remember I don't drink coffee". */

/** "Save this for me: …" These need a colon: "Save this chair" is about a chair. */
const KEEP_THIS =
  "(?:(?:write|jot|note) (?:this|that|it) down|(?:save|keep|store|note|remember|don['’]t forget) (?:this|that)(?: (?:for (?:me|later)|in mind))?)";
/** Whoever begins so only mentions something, which may hold no longer than the moment. */
const MENTION =
  '(?:fyi|f\\.y\\.i\\.|for your information|(?:just )?so (?:that )?you know|just to let you know|for (?:the record|(?:future )?reference))';
/** A colon behind such words introduces nothing that others have written. */
export const ASKS_TO_KEEP = `(?:remember|forget|note(?: to (?:my)?self)?|new (?:rule|habit|routine)|(?:keep|bear) in mind|${KEEP_THIS}|${MENTION})`;

/** "Remember that because I won't": why, and not what */
const WHY = '(?:because(?! of)|cos|in case)(?!\\p{L})';

const ORDER = new RegExp(
  `^(?:(?:${KEEP_THIS}(?=[:,]| [-–—] )|remember|(?:don['’]?t|do not) (?:ever )?forget|(?:keep|bear) in mind|(?:make|take) a note|(?:mental )?note(?: to (?:my)?self)?)(?: (?:for (?:the future|next time|later)|from now on))?(?::|,| [-–—]| that(?!['’]| ${WHY})|))\\s+(?<told>\\S.*)$`,
  'isu',
);
const MENTIONED = new RegExp(`^(?:(?:oh|and|also|hey|hi|ok(?:ay)?|so),? )*${MENTION}(?:[:,.…]| [-–—])? (?:that )?(?<told>\\S.*)$`, 'isu');
const POINTING_ORDER = `(?:${[
  "(?:remember|save|store|keep|(?:don['’]?t|do not) forget|note) (?:that|these|this|those)(?: (?:for (?:me|us|later|next time)|in mind|somewhere|safe))*",
  '(?:keep|save|store|bear|note|remember|write) it (?:for (?:me|us|later|next time)|in mind|somewhere)(?: safe)?',
  'i (?:want|need|have) to remember (?:that|this|it)',
  "that(?:['’]?s| is) (?:the one|one|what) to remember",
  'bear (?:that|this) in mind',
  '(?:make|take) a (?:mental )?note(?: of (?:that|this|it))?',
  '(?:write|jot|note) (?:that|this|it) down(?: for me)?',
].join('|')})`;
const BE = "am|are|is|was|were|has|have|had|do|does|did|can|could|will|would|must|should|may|might|cannot|\\p{L}+n['’]t";
const OFTEN =
  'belong|close|come|cost|drink|eat|expire|get|go|hate|keep|know|like|live|love|mean|need|open|own|pay|play|prefer|remain|run|sleep|speak|start|stay|study|take|teach|want|wear|work';
/** What is told before such an order. "I can't remember that" gives none. */
const TOLD_BEFORE = `^(?<told>.+?)(?:[,;.!]|(?<!(?<!\\p{L})(?:${BE}|always|never|not|to)|['’](?:d|ll)))(?: [-–—])?(?: (?:and|so|do|please|pls|can you|could you|will you|would you))*`;
/** "The museum is shut on the 3rd, keep that in mind" */
const ORDER_BEHIND = new RegExp(
  `${TOLD_BEFORE} ${POINTING_ORDER}(?: for (?:\\p{L}+ ?){1,4}|,? ${WHY}[^;:]*)?(?:,? (?:please|pls|thanks|thank you|cheers|ok(?:ay)?|(?:will|would|could) you))*[\\s.!?]*$`,
  'isu',
);
/** "When it rains the cellar floods" tells something by itself, and "when I ask for a raise" only when something is wanted. */
const WITH_MORE = `(?:(?:the|my|our|an?) )?\\S+ [^,;:]* (?:${[
  "(?:i|we|it|they|s?he|there|nobody|nothing|no|always|never|don['’]t)(?:['’]\\p{L}+)?",
  'ask|bring|call|get|give|make|put|ring|send|take|tell|use',
  `(?:the|my|our|an?) \\p{L}+ (?:${BE}|${OFTEN}|\\p{L}+s)`,
].join('|')})(?!\\p{L})`;
/** "Ben has cancelled again, remember that when he wants the car" */
const WANTED_WHEN = new RegExp(
  `${TOLD_BEFORE} ${POINTING_ORDER},? (?:(?<isFor>for )|(?!\\p{L}+ ${WITH_MORE}))(?<when>(?:if|when(?:ever)?)(?!\\p{L})[^,;:?]+?)(?:,? (?:please|pls|thanks))?[\\s.!?]*$`,
  'isu',
);
/** "Remember that and be strict with me", "Remember that, please, I'll forget", "…, remember that, we're all going" */
const MORE_BEHIND = new RegExp(
  `^(?:(?<order>${POINTING_ORDER})(?:,? and (?!(?:that|this|the|an?|my|our|how|when|what|if|all|please|thanks)(?!\\p{L}))|(?:,? (?:please|pls))?, (?=(?:i|we)(?:['’]\\p{L}+)? ))|(?<told>[^,;]+[,;] (?:please )?${POINTING_ORDER})[,;] (?!please|pls|thanks|thank you|cheers|ok))(?<more>.+)$`,
  'isu',
);
const MENTIONED_BEHIND = new RegExp(`^(?<told>.+?)[,;.!]?(?: [-–—])? ${MENTION}[\\s.!]*$`, 'isu');
/** What follows from it belongs to it: "I can't swim, so don't suggest boats". */
const END =
  /,? (?:(?:and|but)(?: please)? (?:don['’]t|do not)(?!\p{L}).*|(?:and|but|so)(?: please)? (?:remind|tell|ask|add|put|set|make|let|call|buy)(?!\p{L}).*|ok(?:ay)?|please|thanks|thank you|will you|would you)[\s.!?]*$/isu;

/** "The drinks" are no one who drinks. */
const SUBJECT = '(?:(?:the|my|our|an?) |(?!(?:the|my|our|an?) ))(?:\\S+ ){1,5}?';
/** Somebody or something, and what they do: "Anna is left-handed". "The milk" is rather to be bought, and "that song" to be enjoyed. */
const STATEMENT = new RegExp(
  `^(?:(?:i|we|i['’]?m|(?:i|we)['’]\\p{L}+) \\p{L}|${SUBJECT}(?:(?:${BE})(?!\\p{L})|(?:${OFTEN})(?:e?s)? )|\\S+['’]s (?:an?|the|not|\\p{L}+ing|allergic|called|\\p{L}+ed)(?!\\p{L}))`,
  'iu',
);

const DID =
  'becomes?|bought|came|chose|found|gave|got|left|lost|made|met|moves?|paid|said|says?|sent|sold|takes?|took|turns?|went|won|wrote';
/** What has happened is no order to remember: "the tickets I booked". "Sold it to a man" says of nobody that they did. */
const TOLD = new RegExp(`^(?!(?:${DID}) )(?:[^\\s,;:]+ ){1,6}?(?:\\p{L}{2,}ed|${DID})(?!\\p{L})`, 'iu');
/** "Ask Anna if the barn is dry" */
const TO_OTHERS = /^(?:add|ask|bring|buy|call|check|find|get|give|make|please|put|ring|see|send|tell|write)(?!\p{L})/iu;
/** What is never to be, or always: "no calls before ten", "nothing with nuts for Mia", "always an aisle seat" */
const RULE =
  /^(?:(?:no(?! (?:one|more|longer|problem|need|way|idea)\b)|nothing|never(?! to\b)) (?:\S+ )*?(?:on|in|at|for|before|after|during|with|without|to|from|over) \S|(?:always|never) (?!(?:to|again|mind|\p{L}+ed)\b)\p{L}|(?:anything|everything) .*\balways\b)/iu;
/** "When I'm on duty, nothing before nine" */
const CONDITION = /^(?:when(?:ever)?|while|if) (?:i|we)(?!\p{L})[^,]*, (?=\p{L})/iu;
const ANSWERS = '(?:answers|replies|responses|messages)';
const LENGTH =
  '(?:short|brief|concise|simple|plain|formal|informal|casual|friendly|to the point|to (?:an?|one|two|three) (?:few )?(?:lines?|sentences?|words))';
/** What comes again and again: "in the mornings", "before ten", "when I'm on shift" */
const EACH_TIME = `(?:when(?:ever)? (?:i|we|it)(?!\\p{L})|while i(?!\\p{L})|before (?:\\d|${NUMBER}|noon|breakfast|lunch)|after (?:\\d|${NUMBER}|dinner|work)|(?:in the|on) (?:\\p{L}+ )?(?:mornings|afternoons|evenings|${WEEKDAY}s)|at (?:night|weekends|work)|during the week)`;
const EACH = new RegExp(EACH_TIME, 'iu');
/** "Short answers please, I'm driving" */
const DOING = /, (?:i['’]?m|i am|we['’]?re|we are) \p{L}/iu;
/** How Zelu is to write: "Answer me in English even if I write in German", "Use the formal form for my tenants, always" */
const MANNER = new RegExp(
  `^(?:${[
    '(?:always|never) (?:write|answer|reply|respond|use|sign|address|spell|(?:call|talk to) me)(?!\\p{L})',
    '(?:write|answer|reply|respond|use|sign|address|spell)(?!\\p{L}).*,? always[\\s.!]*$',
    '(?:answer|write to|reply to|talk to|call) me (?:.*)(?<!\\p{L})(?:always|even (?:if|when))(?!\\p{L})',
    `(?:keep|make) (?:(?:the|your|all|all your) )?${ANSWERS} (?:\\p{L}+ )?${LENGTH}(?!\\p{L})`,
    `(?:only )?${LENGTH}(?:,? ${LENGTH})? ${ANSWERS}(?: only)?(?:[\\s.!]*$|,? .*${EACH_TIME})`,
    `(?:keep|make) (?:it|things) ${LENGTH} (?:(?!and ).)*${EACH_TIME}`,
    `${EACH_TIME}[^,;.]{0,40},? (?:please )?(?:keep|make) (?:it|things|${ANSWERS}) ${LENGTH}(?: and no \\p{L}+(?: \\p{L}+)?)?(?:,? please)?[\\s.!]*$`,
    `(?:don['’]?t|do not|never) (?:be|get|sound) (?:so |too )?(?:chatty|wordy|formal|funny|cheerful|long-winded|polite|cute)(?!\\p{L})`,
    `no (?:emojis?|smileys|exclamation marks|jargon|small talk|long ${ANSWERS}|bullet points)(?: (?:ever|in (?:your |the )?${ANSWERS}|with me|${EACH_TIME}.*))?[\\s.!]*$`,
  ].join('|')})`,
  'iu',
);
/** Said without "remember", it is meant for good where somebody asks for it. */
const ASKED = /(?<!\b(?:say|says|said|saying) )\bplease\b/i;
/** What Zelu could do to the user is never to be done, though nobody says "please": "Never book me a middle seat" */
const NEVER = new RegExp(
  `^(?:never(?: ever)?|(?:don['’]?t|do not) ever) (?:${[
    'accept|add|arrange|book|call|cancel|confirm|delete|forward|include|invite|mention|move|offer|order|plan|propose|put|recommend|remind|schedule',
    'send|share|show|suggest|wake|(?:ask|give|let|tell) (?:me|my|our|anybody|anyone)',
  ].join('|')}) (?!(?:.* )?(?:(?:it|him|them)(?!\\p{L})|(?:that|this|those|these|her)(?: \\p{L}+)?(?: again)?[\\s.!]*$))`,
  'iu',
);
/** Who "she" is, nobody could tell later, and "you" is Zelu. "What I said" and "to call Anna" are no statements. */
const POINTING =
  /(?<!\p{L})you(?!\p{L})|^(?:s?he|it|they|his|her|its|their|your|this|these|those|that|there|to|about|me|us|who|whom|whose|what|which|when|where|why|how|if|the (?:time|day|night|one|guy|thing|place|scene|song|movie|film|joke|story))(?!\p{L})/iu;

const DAY = `(?:${WEEKDAY}|week|weekend|month|year|morning|afternoon|evening|night|time)`;
/** What holds only for a while isn't true any more when somebody reads it. */
const FOR_NOW = new RegExp(
  `^(?!.*\\b(?:always|every|each|weekdays|weekends|of the (?:month|year)|${WEEKDAY}s|(?:on (?:\\S+ )?|${WEEKDAY} )(?:days|mornings|afternoons|evenings|nights)|${WEEKDAY} (?:to|till|until|through) ${WEEKDAY})\\b).*\\b(?:(?<!\\b(?:opens?|closes?|shuts?|starts|begins|ends|goes|runs|leaves|departs|arrives|sails)(?: now)? )at (?:\\d|${NUMBER}|half|noon)|today|tonight|tomorrow|yesterday|right now|at the moment|soon|later|(?:this|next|last|coming) ${DAY}|in (?:\\S+ )?(?:minutes?|hours?|days|weeks|months)|${WEEKDAY})\\b`,
  'i',
);
/** "I have to call Anna" is done one day, unless it is to be done again and again. */
const TO_DO =
  /^(?:(?:i|we)(?:['’]?ve| have)? )?(?:still |also )?(?:have to|got (?:[^\s,;]+ ){0,3}to|need to|must|should|want to|ought to)\b(?!.* (?:always|never|every|each)\b)/i;

/** "The 7th of May", or "Tuesday the 7th", stays the same day, whichever weekday and time are told with it. */
const DATED = new RegExp(
  `\\b(?:\\d{1,2}(?:st|nd|rd|th)?(?: of)? ${MONTH}|${MONTH} \\d{1,2}|(?:${WEEKDAY},?|on|until|till|from|by) the \\d{1,2}(?:st|nd|rd|th))(?!\\d)`,
  'i',
);
const ON_THAT_DAY = new RegExp(`\\b(?:at (?:\\d|${NUMBER}|half|noon)|${WEEKDAY})`, 'gi');

/** Whether a sentence holds only for a day, or a while. */
export const isForNow = (text: string): boolean => FOR_NOW.test(DATED.test(text) ? text.replace(ON_THAT_DAY, '') : text);

/** Nobody needs an antidote to these. */
export const NUISANCE = `(?:[\\p{L}'’]+ )?(?:${WEEKDAY}s?|people|deadlines?|e-?mails?|jokes?|meetings?|paperwork|mornings?|work|stress|drama|nonsense|small talk)(?!\\p{L})`;
/** "I'm the queen of this kitchen" and "I'm never wrong" are as little meant as what somebody laughs about. */
const JEST = new RegExp(
  `(?<!\\p{L})(?:${[
    `yeah,? (?:right|sure)|allergic to ${NUISANCE}`,
    'lo+l|lmao|rofl|(?:ha|he){2,}h?|(?<!\\d )ha(?=[,.!]|$)|jk|(?:just |only )?(?:kidding|joking)|joke(?=\\))',
    "i(?:['’]?m| am) (?:(?:always|never) (?:right|wrong)|(?:the|an?) (?:\\p{L}+ )?(?:best(?! man)|genius|god(?:dess)?|greatest|hero|king|legend|queen|saint))",
    'owes? (?:me|us) (?:an?|\\d+) [bmz]illion',
  ].join('|')})(?!\\p{L})|[😂🤣😜😹]`,
  'iu',
);
export const isInJest = (text: string): boolean => JEST.test(text);

/** "(only kidding)", "That was a joke." */
const JOKE =
  /^\(?(?:(?:i['’]?m|i was|that['’]?s|that was|it['’]?s) )?(?:(?:just|only|obviously|of course) )*(?:kidding|joking|jk|(?:an? )?joke)(?: (?:obviously|of course))?[\s.!)]*$/iu;
/** Whether a sentence does nothing but call the one before it a joke. */
export const isCallingJoke = (sentence: string): boolean => JOKE.test(sentence);

/** Whether a sentence says of somebody or something what holds for longer than the moment. */
export const isStatement = (text: string): boolean =>
  (STATEMENT.test(text) || TOLD.test(text)) && !TO_OTHERS.test(text) && !POINTING.test(text) && !isForNow(text) && !TO_DO.test(text);

/** What stands at the end of a pasted text would be sought from each of its signs. */
const behind = (order: RegExp, sentence: string): RegExpExecArray | null =>
  sentence.length > LONGEST_SENTENCE ? null : order.exec(sentence);

/** Whether a sentence only asks to remember the one before. */
export const isOrderBehind = (sentence: string): boolean => behind(ORDER_BEHIND, `x ${withoutLead(sentence)}`)?.groups?.told === 'x';

/** A sentence, and what the user says besides once they have asked to remember something. */
export function apartFromOrder(sentence: string): string[] {
  const { order, told = order, more } = MORE_BEHIND.exec(sentence)?.groups ?? {};
  return told && more ? [told, more] : [sentence];
}

/** "I moved to the night shift this month" stays true without its last words. */
const SINCE =
  / (?:this|last) (?:week|month|year)(?=[.!]?$)(?<=\b(?:\p{L}{2,}ed|became|began|bought|changed|found|got|left|lost|made|quit|sold|started|took|went|won)(?!\p{L}).* \p{L}+ \p{L}+)/iu;

/** A sentence as it stays true with the years: "I moved to Porto last year" */
export const withoutSince = (sentence: string): string => sentence.replace(SINCE, '');

/** How somebody or something just is, or what goes on: "The kids are asleep", "Anna is coming" */
const JUST_NOW =
  /(?:\b(?:am|are|is|was|were)|['’](?:m|re|s)) (?:(?:not|just|still|already|back|\p{L}+ly) )*(?:\p{L}{2,}ing(?!\p{L}).*|asleep|awake|away|back|broken|busy|cold|done|down|empty|fine|free|full|gone|here|home|hungry|ill|in|late|off|ok(?:ay)?|on|out|over|ready|sick|there|tired|up)[\s.!]*$/iu;

function mentioned(sentence: string): string {
  const { told = '' } = (MENTIONED.exec(sentence) ?? behind(MENTIONED_BEHIND, sentence))?.groups ?? {};
  return JUST_NOW.test(told) ? '' : told;
}

/** "When he wants the car: Ben has cancelled again" will be true then, whatever day it was. */
const TOLD_FOR_THEN = /(?<=^(?:if|when(?:ever)?)(?!\p{L})[^,;:]+): .*$/isu;

/** What an order wants remembered, whatever it is, as a line that can stand by itself. */
function ordered(sentence: string): string {
  const plain = withoutLead(sentence);
  const told = (ORDER.exec(plain) ?? behind(ORDER_BEHIND, plain))?.groups?.told ?? mentioned(sentence);
  const text = withoutSince(told.replace(/^(?:please,? (?:that )?|new (?:rule|habit|routine)[:,] )/i, '').replace(END, '')).trim();
  const isAsked = /\?$/.test(text) && !/^(?:please )?(?:can|could|would|will) you\b/i.test(sentence);
  return isAsked || isForNow(text.replace(TOLD_FOR_THEN, '')) || isInJest(text) || TO_DO.test(text)
    ? ''
    : capitalized(text.replace(/\?+$/, '.'));
}

/** "Remember: if I'm at the cabin, …", but not "Remember when we were at the cabin" */
const OUTRIGHT = /^[^:]*\b(?:remember|forget|note|mind)(?:(?::| that) (?:if|when(?:ever)?)|, if) (?!(?:to|not)\b)/iu;

/** "Lotte's vaccination: Wed 10 March, 11.15", "my new address, 18 Quay Street": what it is, and what there is to know of it */
const HEADED = new RegExp(
  `^(?!to(?!\\p{L}))(?:(?:(?!the )[^,:;.]{3,50}): (?=\\S)|(?:(?:my|our) |\\p{L}+['’]?s )[^,:;.]{3,40}, \\d|[^,:;.]*(?:\\d{1,2}(?:st|nd|rd|th)?(?: of)? ${MONTH}|${MONTH} \\d{1,2}))`,
  'iu',
);

/** The same where its words show that it is a statement or a rule. */
export function toRemember(sentence: string): string | undefined {
  const text = ordered(sentence);
  if (text && (OUTRIGHT.test(sentence) || (HEADED.test(text) && !TO_OTHERS.test(text) && !POINTING.test(text)))) return text;
  const rule = text.replace(CONDITION, '');
  const isRule = RULE.test(rule);
  return (isRule || STATEMENT.test(text)) && !POINTING.test(isRule ? rule : text) ? text : undefined;
}

/** The same where only a reader of English knows: "The spare key hangs behind the piano" is one, and "The drinks for the party" isn't. */
export function maybeToRemember(sentence: string): string | undefined {
  const text = ordered(sentence);
  return text && !toRemember(sentence) && !POINTING.test(text) && !TO_OTHERS.test(text) ? text : undefined;
}

/** "Remember: penicillin." */
const ONLY_THING = /^[^:]*\b(?:remember|forget|note|mind|self): [^\s,;:.!?]+(?: [^\s,;:.!?]+){0,2}[.!]$/iu;
const DOES_TO = /^(?:(?:i|we|it|they|my|our)(?!\p{L})|(?:brings|gives|makes|sets) \p{L})/iu;
/** What is to be bought: "Remember: eggs. I need them for the cake." */
const LACKED = /(?<!\p{L})(?:need(?:s|ed)?|wants?|none|no more|left|r[au]n out|(?:out|short) of|forg[eo]t)(?!\p{L})/iu;

/** Things to remember, each with what the sentence behind it says that they do: "Remember: penicillin. I come out in a rash." */
export function withWhatTheyDo(sentences: readonly string[]): string[] {
  const joined: string[] = [];
  for (const sentence of sentences) {
    const before = joined.at(-1) ?? '';
    const isThing = ONLY_THING.test(before) && !toRemember(before) && !TO_OTHERS.test(ordered(before));
    const isDone =
      DOES_TO.test(sentence) && !isAsking(sentence) && !JUST_NOW.test(sentence) && !TO_DO.test(sentence) && !isForNow(sentence);
    if (isThing && isDone && !LACKED.test(sentence)) joined.splice(-1, 1, `${before.replace(/[.!]$/, '')}: ${sentence}`);
    else joined.push(sentence);
  }
  return joined;
}

/** "Good morning!" tells nothing. */
const FEWEST_WORDS = 3;

/** What will be wanted at some time, all that was told of it behind that time: "Remember: when he wants the car: Ben has cancelled again." */
export function withWhenWanted(sentences: readonly string[]): string[] {
  const joined: string[] = [];
  for (const sentence of sentences) {
    const { told, when, isFor } = behind(WANTED_WHEN, `x ${withoutLead(sentence)}`)?.groups ?? {};
    if (!told || !when) {
      joined.push(sentence);
      continue;
    }
    const isOther = (each: string) => isAsking(each) || TO_OTHERS.test(withoutLead(each)) || each.split(' ').length < FEWEST_WORDS;
    const all = told === 'x' ? joined.splice(joined.findLastIndex(isOther) + 1) : [told.slice(2)];
    // Alone, "Remember that when I visit Ben sings" may tell something after all.
    if (all.length === 0 && !isFor) joined.push(sentence);
    joined.push(...(all[0] && !POINTING.test(all[0]) ? [`Remember: ${when}: ${all.join(' ')}`] : all));
  }
  return joined;
}

/** "Key" is taken for an adjective, too. */
const SUBJECTS = new Set<string>(['NOUN', 'PROPN', 'PRON', 'ADJ', 'NUM']);

/** Whether somebody or something does something in a text. "The song Anna played" only names it. */
export function saysSomething(words: readonly Pick<ReadWord, 'kind'>[]): boolean {
  const kinds = words.map(({ kind }) => kind).filter((kind) => kind !== 'PUNCT');
  const verb = kinds.findIndex((kind) => kind === 'VERB' || kind === 'AUX');
  return verb > 0 && verb < kinds.length - 1 && kinds.slice(0, verb).some((kind) => SUBJECTS.has(kind));
}

const FROM_NOW = /^(?:from now on|in (?:the )?future),? /i;

/** How somebody wants their days: "From now on put office work on Monday mornings" */
const ARRANGING = /^(?:book|keep|no|only|plan|put|schedule) (?!(?:it|that|them|these|this|those)(?!\p{L}))\p{L}/iu;

/** A wish that holds for good: "Anything for my mother always in Welsh please" */
export function standingWish(sentence: string): string | undefined {
  const said = sentence.replace(/^(?:and|also|oh|so|but),? /i, '');
  // "No" can begin a wish, and be a word that asks for nothing.
  const plain = withoutLead(said).replace(FROM_NOW, '');
  const wishes = [said, plain, withoutLead(plain)].map((text) => withoutReason(text).replace(END, '').trim());
  const isRule = (wish: string) => NEVER.test(wish) || (ASKED.test(sentence) && /\b(?:always|never)\b/i.test(wish) && RULE.test(wish));
  const isForGood = (wish: string) =>
    !POINTING.test(wish.replace(/ when(?:ever)? you(?= \p{L})|^when(?:ever)? (?=(?:i|we)(?!\p{L}))/iu, '')) && !FOR_NOW.test(wish);
  const isFromNow = FROM_NOW.test(withoutLead(said));
  const isNow = isAsking(sentence) || (DOING.test(sentence) && !EACH.test(sentence));
  const wish = isNow
    ? undefined
    : wishes.find((each) => (MANNER.test(each) || isRule(each) || (isFromNow && ARRANGING.test(each))) && isForGood(each));
  return wish && capitalized(wish);
}
