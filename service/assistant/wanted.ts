import { isQuestion, sentencesOf, wordsOf } from '../language/language.ts';
import { readMoment } from '../language/moments.ts';
import type { LanguageReader, ReadWord } from '../language/reader.ts';
import { asMeant } from '../language/typing.ts';
import { readWishes } from './read-wishes.ts';
import { isSmallTalk } from './small-talk.ts';

/** Reads a request once: what is wanted, and of which kind. Each ability says which of these it takes. */

export type Want =
  | 'find'
  | 'list'
  | 'add'
  | 'change'
  | 'finish'
  | 'remove'
  | 'open'
  | 'sum up'
  /** Something in the world outside, which nobody here can do. */
  | 'do'
  /** The user tells something, which a later question may ask for. */
  | 'tell'
  | 'chat';

export type Kind = 'to-do' | 'meeting' | 'recap' | 'file' | 'note' | 'chat' | 'person';

export interface Wanted {
  readonly want: Want;
  /** Where the words name one. */
  readonly kind?: Kind | undefined;
  /** The sentence that asks, without what is only polite. */
  readonly sentence: string;
  /** Whether the message also tells something worth finding. */
  readonly isNote: boolean;
}

/** What stands before a request and asks for nothing. */
const POLITE = new RegExp(
  `^(?:(?:${[
    '(?:hey|hi|hello|ok(?:ay)?|oh|ah|um|well|so|and|also|but|then|now|actually|sorry|no|yes|yeah|great|good|right|alright|thanks|thank you|just|quickly|maybe|perhaps|zelu|please|hallo|bitte)[,.!:]*(?= )',
    '(?:can|could|would|will) you(?: (?:maybe|perhaps|quickly|just|also|please|kindly))*(?: be so (?:kind|nice|good) (?:as )?(?:to|and))?(?! (?:mind|like|have|need)\\b)',
    '(?:would|do) you mind',
    'be so (?:kind|nice|good) (?:as )?(?:to|and)',
    'do me a favou?r(?:,| and|:)?',
    "i(?:['’]d| would) (?:like|love|want) (?:you )?to(?! know)",
    'i (?:want|need) you to',
    "i(?:['’]d| would) (?:be glad|appreciate it) if you (?:could|would)?",
    '(?:it would be|that would be) (?:great|nice|good) if you (?:could|would)?',
    'you (?:can|could|should|may)(?: (?:now|also|just))?',
    "let['’]s",
    'go ahead and',
  ].join('|')})\\s+)+`,
  'iu',
);

/** A request that begins with these words. The first that fits counts. */
const BEGINNINGS: readonly (readonly [want: Want, words: RegExp])[] = [
  [
    'tell',
    /^(?:remember|note(?: down)?|keep in mind|write down|save|don['’]t forget|make a note|take a note|memori[sz]e|store)\b(?! to\b)/,
  ],
  [
    'finish',
    /^(?:tick|check|cross|strike|take) (?:.+ )?(?:off|out)\b(?!.* (?:my|the) (?:list|to-dos?)$)|^(?:tick|finish|complete|close)\b/,
  ],
  [
    'finish',
    /^(?:mark|set|put) .*\b(?:as |to |is )?(?:done|do|finished|completed?|paid|bought|ready|erledigt)\b|^mark .* as (?!important|urgent|flagged|not|open|undone)\p{L}+/u,
  ],
  ['remove', /^(?:delete|remove|erase|trash|scrap|drop|cancel|forget|clear|kill|dismiss|lösche?|entferne?)\b/],
  ['remove', /^(?:throw|get|take|strike|kick|wipe) (?:.+ )?(?:away|out|rid of|off|from) ?/],
  [
    'change',
    /^(?:move|push|postpone|reschedule|re-schedule|shift|delay|snooze|change|rename|edit|extend|flag|unflag|star|untick|uncheck|reopen|verschiebe?)\b/,
  ],
  ['change', /^(?:put|bring|set|mark|make) (?:.+ )?(?:off|back|forward|to|until|till|as (?:important|urgent|flagged)|important|urgent)\b/],
  ['change', /^(?:make (?:it|that|this|them|the)|(?:i meant|i mean|rather|better|not .+ but)) /],
  ['sum up', /^(?:sum(?: it| that)? up|sum|summari[sz]e|recap|brief me|fill me in|catch me up|update me|fasse?\b.* zusammen)\b/],
  ['list', /^(?:list|count|go through|run through)\b/],
  ['open', /^(?:open|show|display|view|pull up|bring up|take me to|go to|let me (?:see|read|have a look)|read|zeige?|öffne)\b/],
];

/** What nobody here can do, though people ask for it. */
const OUTSIDE = new RegExp(
  `^(?:${[
    'book|order|send|call|phone|ring|text|e-?mail|message|write|draft|reply|answer|translate|play|pause the music|pay|buy|get me|fetch|bring me',
    'transfer|print|turn|switch|wake|calculate|compute|sing|dance|draw|paint|design|schedule|invite|reserve|fix|repair|google|browse|record|lock|unlock',
    'drive|cook|clean|make me|make a|make us|tell me a (?:joke|story)|start|stop|set (?:an?|the|my) (?:alarm|timer|clock)|download|install|upload|post|tweet|share|forward|explain',
    'convert|check in|check the|hire|sell|rent|ship|pick up|water|feed|wash|iron|help me (?:write|with)|find me an? |look up .* (?:online|on the (?:web|internet))|search the (?:web|internet)',
    'schreibe?|übersetze?|buche?|bestelle?',
  ].join('|')})\\b`,
  'i',
);

const SUMMARY =
  /\b(?:summary|summari[sz]e|sum up|gist|(?:main|key|important) (?:points|things|results)|highlights|overview|tl;?dr|in a nutshell|short version|zusammenfassung)\b/i;
const ABOUT_MEETING = new RegExp(
  [
    'what (?:did|have) (?:we|they|you) (?:just )?(?:talk|talked|speak|spoken|discuss|discussed|say|said|decide|decided|agree|agreed)(?: about)?(?: (?:in|at|during) .+| on (?:mon|tues|wednes|thurs|fri|satur|sun)day| today| yesterday| earlier| this (?:morning|week)| last \\w+)?$',
    'what (?:happened|was (?:said|discussed|decided|agreed|it about)|came out|went on|was going on|were the results|did i miss)\\b.*',
    "what(?:['’]s| is| was) (?:the|my|our|yesterday['’]s|today['’]s|this morning['’]s|monday['’]s|tuesday['’]s|last) .*(?:meeting|call|interviews?|session|conversation)\\b.* about$",
    'how (?:did|was|were) .*(?:meeting|call|interviews?|session|conversation)\\b.*',
    'worum ging es\\b.*',
  ].join('|'),
  'i',
);

const KINDS: readonly (readonly [kind: Kind, words: RegExp])[] = [
  // Whatever else its name says.
  ['file', /[\p{L}\p{N}_)-]\.(?:md|txt|csv|json|html?|pdf|docx?|xlsx?|pptx?|png|jpe?g|gif|webp|svg|zip)\b/iu],
  ['to-do', /\b(?:to-?dos?|to do list|tasks?|reminders?|(?:my|the|shopping) list|aufgaben?)\b/i],
  ['recap', /\b(?:recaps?|summar(?:y|ies)|minutes of)\b/i],
  ['file', /\b(?:files?|documents?|pdfs?|attachments?|datei(?:en)?|dokumente?)\b/i],
  ['meeting', /\b(?:meetings?|calls?|sessions?|interviews?|conversations?|discussions?)\b/i],
  ['note', /\b(?:notes?|memory|memories|notizen?)\b|\bi (?:\w+ )?(?:wr[io]te|written|tell you|told you|noted?)\b/i],
  ['chat', /\b(?:chats?|messages?)\b/i],
  ['person', /\b(?:who|people|somebody|anybody|contacts?)\b/i],
];

export const kindIn = (sentence: string): Kind | undefined => KINDS.find(([, words]) => words.test(sentence))?.[0];

/** Questions that aren't put as such. */
const SEEKING =
  /^(?:i(?:['’]m| am) (?:looking|searching) for|i (?:can['’]?t|cannot|don['’]t) (?:find|remember|recall|know)|i(?:['’]ve| have)? forg[oe]t(?:ten)? (?!to\b)|i (?:need|want|would like) (?:the|my|to know|to see)|i(?:['’]d| would) (?:like|love) (?:the|to know|to see)|i(?:['’]m| was| am) wondering|i wonder|any (?:idea|clue|news)|do you (?:know|remember|have)|tell me|give me|remind me (?:of |again )?(?:wh|how)|look up|look for|search|find|check (?:if|whether|when|what|where|who|how))\b/i;

const ends = (sentence: string) =>
  sentence.replace(/(?:,? (?:please|bitte|thanks|thank you|thx|zelu|for me|again|now|right now|ok(?:ay)?))*[\s.!?…]*$/iu, '');

const VERBS = new Set<ReadWord['kind']>(['VERB', 'AUX']);
/** A few words without a verb look for what there is about them, unless they name a day or a number: then they tell something. */
function isLabel(sentence: string, read: readonly ReadWord[]): boolean {
  const words = sentence.match(/[\p{L}\p{N}]+/gu) ?? [];
  return words.length > 0 && words.length <= 4 && !/[\d:\n]/.test(sentence) && !read.some(({ kind }) => VERBS.has(kind));
}

/** "…, mark it as done": the request follows what it is about. */
const clausesOf = (sentence: string): string[] => [
  sentence,
  ...sentence.split(/,\s+(?:(?:so|and|but)\s+)?|\s+(?:so|and) (?=please|tick|mark|cross|delete|remove|move|check)|\s+-\s+|;\s+/i).slice(1),
];

interface Clause {
  readonly want: Want;
  readonly sentence: string;
}

/** "No, at 6": a time alone corrects the one before. */
function isTimeOnly(sentence: string): boolean {
  const plainly = sentence
    .replace(/^(?:i meant?|rather|better|make it|instead|sorry|on|at|for)\s+(?=\S)/iu, 'at ')
    .replace(/\binstead\b/i, '');
  return plainly.length < LONGEST_TIME && /^\W*$/.test(readMoment(plainly, 0, 'UTC')?.rest ?? sentence);
}
const LONGEST_TIME = 60;

/** What one sentence wants. */
function readSentence(sentence: string, read: readonly ReadWord[], isAlone: boolean): Clause {
  if (sentence.length > LONGEST_ORDER) return { want: isQuestion(sentence) ? 'find' : 'tell', sentence };
  if (/^what an? (?!.*\?)/i.test(sentence)) return { want: 'tell', sentence };
  for (const clause of clausesOf(sentence)) {
    const tidy = ends(clause.replace(POLITE, ''));
    // "moving the invoice", after "would you mind"
    const gerund = /^\p{L}+ing\b/iu.exec(tidy)?.[0];
    const base = clause !== tidy && gerund && read.find(({ text }) => text.toLowerCase() === gerund.toLowerCase())?.base;
    const line = base ? tidy.replace(gerund, base) : tidy;
    if (isTimeOnly(line) && !isQuestion(clause)) return { want: 'change', sentence: line };
    if (SUMMARY.test(line) || ABOUT_MEETING.test(line)) return { want: 'sum up', sentence: line };
    const order = BEGINNINGS.find(([, words]) => words.test(line.toLowerCase()))?.[0];
    if (order) return { want: order, sentence: line };
    const isAsked = clause !== tidy && /\byou\b/i.test(clause) && !isQuestion(line);
    if (isAsked && OUTSIDE.test(line)) return { want: 'do', sentence: line };
    if (clause === sentence && (isQuestion(clause) || isQuestion(line) || SEEKING.test(line))) return { want: 'find', sentence: line };
    if (OUTSIDE.test(line) && !/^\p{L}+ (?:is|was|with|from|at|has|are|will)\b/iu.test(line)) return { want: 'do', sentence: line };
  }
  if (
    /\b(?:is|are|am|i['’]m|it['’]s|that['’]s) (?:already |now |finally |all )?(?:done|finished|completed)\b|^(?:i(?:['’]ve| have)? )?(?:already |just |finally )?(?:done|finished)\b/i.test(
      sentence,
    )
  ) {
    return { want: 'finish', sentence };
  }
  return { want: isAlone && isLabel(sentence, read) && !FLEETING.test(sentence) ? 'find' : 'tell', sentence };
}

/** What passes, and nobody would ask for later. */
const FLEETING =
  /^(?:(?:i(?:['’]m| am)|i feel|feeling|we(?:['’]re| are)) (?:so |very |really |quite |a bit |just |still |already |totally |too )*(?:tired|hungry|thirsty|bored|happy|sad|sick|stressed|busy|late|back|here|ready|done|confused|excited|annoyed|angry|cold|hot|fine|good|great|ok(?:ay)?|sorry|lost|at|in|on|off|going|leaving|looking|not sure)\b|i (?:hope|wish|love you|hate (?:mondays|this)|need (?:a|some) (?:break|coffee|holiday|sleep|nap))|what an? |it(?:['’]s| is) (?:so |very |really |too )?(?:raining|snowing|cold|hot|late|early|sunny|monday|friday|nice|great|sad|funny)\b|the weather\b|have a (?:nice|good|great)|see you|never ?mind)/i;

const LONGEST_FLEETING = 60;

const tells = ({ want, sentence }: Clause) => want === 'tell' && !(FLEETING.test(sentence) && sentence.length <= LONGEST_FLEETING);

/** Nobody asks for something in a longer sentence. With a pasted text, the patterns would hold up the service. */
const LONGEST_ORDER = 500;

export async function readWanted(text: string, reader: Pick<LanguageReader, 'read'>): Promise<Wanted> {
  const meant = asMeant(text);
  const sentences = sentencesOf(meant);
  const { wishes, before } = readWishes(meant);
  if (wishes.length > 0) {
    const others = before.filter((sentence) => !isQuestion(sentence) && !isSmallTalk(sentence) && !FLEETING.test(sentence));
    return { want: 'add', kind: 'to-do', sentence: meant, isNote: others.length > 0 };
  }
  if (isSmallTalk(meant)) return { want: 'chat', sentence: meant, isNote: false };
  // A longer text was pasted, and is read for what it says.
  const read = meant.length > LONGEST_ORDER ? [] : await reader.read(sentences);
  const clauses = sentences.map(
    (sentence, at): Clause =>
      isSmallTalk(sentence) ? { want: 'chat', sentence } : readSentence(sentence, read[at] ?? [], sentences.length === 1),
  );
  const asked = clauses.find(({ want }) => want !== 'tell' && want !== 'chat');
  const isOrder = asked !== undefined && asked.want !== 'find' && asked.want !== 'list' && asked.want !== 'sum up';
  const isNote = !isOrder && clauses.some(tells);
  if (!asked) return { want: isNote ? 'tell' : 'chat', sentence: meant, isNote };
  const kind = kindIn(asked.sentence);
  return { ...asked, kind, isNote: isNote && wordsOf(meant).length > 0 };
}
