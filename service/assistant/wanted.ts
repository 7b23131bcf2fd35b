import { clausesOf, LONGEST_SENTENCE, withoutLead, withoutReason } from '../language/clauses.ts';
import { isFollowUp, isQuestion, sentencesOf } from '../language/language.ts';
import { readMoment } from '../language/moments.ts';
import type { LanguageReader, ReadWord } from '../language/reader.ts';
import { asMeant } from '../language/typing.ts';
import { readWishes } from './read-wishes.ts';
import { isSmallTalk } from './small-talk.ts';
import { isLabel, isWorthNoting, namesSomething } from './worth-noting.ts';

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
  /** Whether the message tells something worth finding. */
  readonly isNote: boolean;
  /** The user only tells what becomes of something. Where that is no to-do, nothing is asked for. */
  readonly isTold?: boolean;
}

/** A request that begins with these words. The first that fits counts. */
const BEGINNINGS: readonly (readonly [want: Want, words: RegExp])[] = [
  ['remove', /^(?:don['’]t|do not|stop) remind(?:ing)? me\b/],
  ['chat', /^(?:don['’]t|do not) (?:delete|remove|tick|mark|move|change|add|cancel|postpone)\b/],
  [
    'tell',
    /^(?:remember|note(?: down)?|keep in mind|write down|save|don['’]t forget|(?:make|take|add|write|leave) (?:an?|this) note|memori[sz]e|store)\b(?! to\b)/,
  ],
  [
    'finish',
    /^(?:tick|check|cross|strike) (?:.+ )?(?:off|out)\b(?!.* (?:my|the) (?:[\w-]+ )?(?:list|to-dos?)$)|^(?:tick|finish|complete|close)\b/,
  ],
  [
    'finish',
    /^(?:mark|set|put) .*\b(?:as |to |is )?(?:done|do|finished|completed?|paid|bought|ready|erledigt)\b|^mark .* as (?!important|urgent|flagged|not|open|undone)\p{L}+/u,
  ],
  ['remove', /^(?:delete|remove|erase|trash|scrap|drop|cancel|forget|clear|kill|dismiss|skip|lösche?|entferne?)\b/],
  ['remove', /^(?:throw|get|take|strike|kick|wipe) (?:.+ )?(?:away|out|rid of|off|from) ?/],
  [
    'change',
    /^(?:move|push|postpone|reschedule|re-schedule|shift|delay|snooze|change|rename|edit|extend|flag|unflag|star|untick|uncheck|reopen|undo|verschiebe?)\b/,
  ],
  ['change', /^(?:put|bring|set|mark|make) (?:.+ )?(?:off|back|forward|to|until|till|as (?:important|urgent|flagged)|important|urgent)\b/],
  ['change', /^(?:make (?:it|that|this|them|the)|(?:i meant|i mean|rather|better)) /],
  // "An hour later"
  ['change', /^(?:\w+ ){1,2}(?:minutes?|hours?|days?|weeks?|months?) (?:later|earlier|sooner)$/],
  // "It should be on Friday"
  [
    'change',
    /^(?:it|that|this) (?:should|must|has to|needs to|is supposed to|was supposed to) be (?:on|at|by|for|in|next|tomorrow|today)\b/,
  ],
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
    'let (?!me|us)\\w+ know|tell (?!me|us)\\w+',
    'fax|scan|copy|navigate',
    'schreibe?|übersetze?|buche?|bestelle?',
  ].join('|')})\\b`,
  'i',
);

const SUMMARY =
  /\b(?:summary|summari[sz]e|sum up|gist|(?:main|key|important) (?:points|things|results)|highlights|overview|tl;?dr|in a nutshell|short version|zusammenfassung)\b/i;
const ABOUT_MEETING = new RegExp(
  [
    'what (?:did|have) (?:we|they|you) (?:just )?(?:do|talk|talked|speak|spoken|discuss|discussed|say|said|decide|decided|agree|agreed)(?: about)?(?: (?:in|at|during) .+| on (?:mon|tues|wednes|thurs|fri|satur|sun)day| today| yesterday| earlier| this (?:morning|week)| last \\w+)?$',
    'what (?:did|have|has) (?!you\\b)\\w+ (?:just )?promised?(?: (?:me|us|\\w+))?(?: (?:in|at|during|on) .+| today| yesterday| earlier| last \\w+)?$',
    'what (?:happened|was (?:said|discussed|decided|agreed|it about)|came out|went on|was going on|were the results|did i miss)\\b.*',
    "what(?:['’]s| is| was) (?:the|my|our|yesterday['’]s|today['’]s|this morning['’]s|monday['’]s|tuesday['’]s|last) .*(?:meeting|call|interviews?|session|conversation)\\b.* about$",
    'how (?:did|was|were) .*(?:meeting|call|interviews?|session|conversation)\\b.*',
    "what(?:['’]s| is| was| are| were) (?:still |left )?(?:open|undecided|unclear|decided|agreed) .*(?:meeting|call|interviews?|session)",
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
  /^(?:i(?:['’]m| am) (?:looking|searching) for|i (?:can['’]?t|cannot|don['’]t|do not) (?:find|remember|recall|know)|i(?:['’]ve| have)? (?:forg[oe]t(?:ten)?|lost) (?!to\b)|(?:i )?(?:need|want|would like) (?:the|my|to know|to see)|i(?:['’]d| would) (?:like|love) (?:the|to know|to see)|any (?:idea|clue|news)|do you (?:know|remember|have)|tell me|give me|let me know|look up|look for|search|find|(?:have|take) a look at|look at|check (?:if|whether|when|what|where|who|how))\b/i;
/** "I'm at the gym and can't remember the locker code" */
const MISSING = /\b(?:can['’]?t|cannot|don['’]t|do not) (?:\w+ )?(?:find|remember|recall) (?:the|my|our)\b/i;
/** "Before I call them, I should know who …": the question stands within what is told. */
const WONDERING = new RegExp(
  `\\b(?:${[
    "i(?:['’]d| would)? (?:should|must|need to|have to|want to|wanted to|like to) (?:know|find out|check)",
    "(?:i|we) (?:don['’]t|do not|can['’]t|cannot) (?:\\w+ )?(?:find|remember|recall|know)",
    "(?:i|we)(?: have|['’]ve)? (?:\\w+ )?(?:forgot|forgotten)",
    '(?:tell|show|say|give|remind|interest|help) me',
    'let me know|wondering|wonder|to know|any idea|any clue|no idea|not sure',
  ].join('|')})\\b.*\\b(?:wh(?:at|en|ere|o|om|ose|ich|y|ether)|how|if)\\b`,
  'i',
);
const TELL_ME = /\b(?:tell|show|say|give) me (?:again |once more )?(?:the|my|which|what|on|at)\b/i;

const ends = (sentence: string) =>
  sentence.replace(
    /(?:,? (?:please|bitte|thanks|thank you|thx|zelu|for me|again|now|right now|will you|would you|ok(?:ay)?))*[\s.!?…]*$/iu,
    '',
  );

type Clause = Pick<Wanted, 'want' | 'sentence' | 'isTold'>;

/** "No, at 6": a time alone corrects the one before. */
function timeAlone(sentence: string): string | undefined {
  const time = sentence.replace(
    /^(?:(?:i (?:meant?|said)|i (?:wanted|meant) to say|do (?:it|that|this)|rather|better|make (?:it|that)|instead|for)\s+)+|\s+(?:instead|then|please|(?:is|would be|works|suits me) (?:much )?better)\b/giu,
    '',
  );
  // "Make it ten"
  const isTime = (text: string) => /^\W*$/.test(readMoment(text, 0, 'UTC')?.rest ?? text);
  return time.length < LONGEST_TIME ? [time, `at ${time}`].find(isTime) : undefined;
}
const LONGEST_TIME = 60;

const DONE =
  /\b(?:is|are|am|i['’]m|it['’]s|that['’]s) (?:already |now |finally |all )?(?:done|finished|completed)\b|^(?:i(?:['’]ve| have)? )?(?:already |just |finally )?(?:done|finished)\b/i;
/** "The invoice can wait until Monday" */
const MOVED =
  /^[^,]+ (?:has to|must|can|should|needs to|will have to) (?:wait|be moved|be postponed|move|be done) (?:to|until|till|on|by) /i;
/** "I no longer need the reminder for the rubbish" */
const UNNEEDED =
  /\b(?:no longer need|(?:don['’]t|do not) need) (?:the |that |this )?(?:\w+ )?(?:reminder|to-do|task)\b|\bi (?:no longer (?:need|have) to|(?:don['’]t|do not) (?:need|have) to .+ any ?more$)/i;
/** "My colleague, who is from Spain, …" */
const RELATIVE = /^(?:who|which|whose|where|when)(?:['’]s| (?:is|was|are|were|has|had|will|can))\b/i;

/** Verbs that begin sentences without being asked of anybody: "Love it", "Let me think". */
const THINKING =
  /^(?:need|want|love|hate|like|hope|guess|think|mean|see|let|thank|feel|have|sound|look|bless|welcome|enjoy|tell|remind|say|give|show)\b/i;

/** An order that a clause gives. */
function readOrder(clause: string, read: readonly ReadWord[], isWhole: boolean): Clause | undefined {
  const tidy = ends(withoutReason(ends(withoutLead(clause))));
  // "moving the invoice", after "would you mind"
  const gerund = /^\p{L}+ing\b/iu.exec(tidy)?.[0];
  const base = clause !== tidy && gerund && read.find(({ text }) => text.toLowerCase() === gerund.toLowerCase())?.base;
  const line = base ? tidy.replace(gerund, base) : tidy;
  const time = timeAlone(line);
  const isPut = /^(?:make|do|i (?:meant?|said|wanted)|better|rather)\b/i.test(line);
  // "Until tomorrow" may also be a goodbye.
  if (time && (isPut || !isQuestion(clause)) && !isFollowUp(clause)) return { want: 'change', sentence: time, isTold: !isPut };
  if (SUMMARY.test(line) || ABOUT_MEETING.test(line)) return { want: 'sum up', sentence: line };
  const want = BEGINNINGS.find(([, words]) => words.test(line.toLowerCase()))?.[0];
  if (want) return { want, sentence: line };
  // "I would like to invite Anna" is the user's own plan.
  const isAsked = /\b(?:you|please)\b/i.test(clause.slice(0, clause.length - line.length)) && !isQuestion(line);
  const verb = line.split(' ', 1)[0];
  const isVerb = read.some(({ text, kind }) => text === verb && kind === 'VERB') && !/\bi(?:['’]d| would) \w+ to\b/i.test(clause);
  const isImperative = isWhole && clause.startsWith(line) && !/^\p{L}+(?::| (?:is|was|with|from|at|has|are|will)\b)/iu.test(line);
  const isOutside = OUTSIDE.test(line)
    ? isAsked || isVerb || isImperative
    : isImperative &&
      isVerb &&
      !THINKING.test(line) &&
      !SEEKING.test(line) &&
      verb?.toLowerCase() === read.find(({ text }) => text === verb)?.base;
  return isOutside ? { want: 'do', sentence: line } : undefined;
}

/** "Can you hear me?" asks for nothing that was told. */
const isAboutZelu = (sentence: string, read: readonly ReadWord[]): boolean =>
  /\bwithout you\b|\bwhere was i\b|\byou (?:get|got|know) (?:that|this|it)$|^who (?:made|built|created) you\b/i.test(sentence) ||
  (/\b(?:you|me)\b/i.test(sentence) &&
    !/\b(?:know|remember|remind|tell|told|say|said|find|found|look|show|give|note|noted|when|where|who|which)\b/i.test(sentence) &&
    !namesSomething(sentence, read));

/** What one sentence wants. */
function readSentence(sentence: string, read: readonly ReadWord[], isAlone: boolean): Clause {
  if (sentence.length > LONGEST_SENTENCE) return { want: isQuestion(sentence) ? 'find' : 'tell', sentence };
  const [, ...later] = clausesOf(sentence);
  const line = ends(withoutLead(sentence));
  const order = readOrder(sentence, read, true);
  if (order) return order;
  if (isAboutZelu(line, read)) return { want: 'chat', sentence };
  if (isFollowUp(sentence) || isQuestion(line) || SEEKING.test(line)) return { want: 'find', sentence: line };
  const ordered = later.map((clause) => readOrder(clause, read, false)).find(Boolean);
  if (ordered) return ordered;
  for (const clause of later) {
    const plainly = ends(withoutLead(clause));
    if (isQuestion(plainly) && !RELATIVE.test(plainly)) return { want: 'find', sentence: namesSomething(plainly, read) ? plainly : line };
  }
  if (isQuestion(sentence) || WONDERING.test(line) || MISSING.test(line) || TELL_ME.test(line)) return { want: 'find', sentence: line };
  if (DONE.test(sentence)) return { want: 'finish', sentence, isTold: true };
  if (UNNEEDED.test(line)) return { want: 'remove', sentence: line, isTold: true };
  if (MOVED.test(line)) return { want: 'change', sentence: line, isTold: true };
  // "You can park behind the school" tells something.
  const told = /^(?:you|(?:oh,? )?sorry)\b/i.test(sentence) ? sentence : line;
  if ((isAlone || /\bplease\b/i.test(sentence)) && isLabel(told, read)) return { want: 'find', sentence };
  return { want: isWorthNoting(told, read) ? 'tell' : 'chat', sentence };
}

export async function readWanted(text: string, reader: Pick<LanguageReader, 'read'>): Promise<Wanted> {
  const meant = await asMeant(text, reader);
  if (readWishes(meant).wishes.length > 0) return { want: 'add', kind: 'to-do', sentence: meant, isNote: false };
  if (isSmallTalk(meant)) return { want: 'chat', sentence: meant, isNote: false };
  const sentences = sentencesOf(meant);
  // A longer text was pasted, and is read for what it says.
  const read = meant.length > LONGEST_SENTENCE ? [] : await reader.read(sentences);
  const clauses = sentences.map(
    (sentence, at): Clause =>
      isSmallTalk(sentence) ? { want: 'chat', sentence } : readSentence(sentence, read[at] ?? [], sentences.length === 1),
  );
  const asked = clauses.filter(({ want }) => want !== 'tell' && want !== 'chat');
  // "I want to invite Anna. Where could we go?" asks for an answer.
  const first = asked.find(({ want }) => want !== 'do') ?? asked[0];
  const tells = clauses.some(({ want }) => want === 'tell');
  if (first) {
    const isNote = first.isTold ? !timeAlone(ends(meant)) && isWorthNoting(meant, read.flat()) : tells && meant.length > LONGEST_SENTENCE;
    return { ...first, kind: kindIn(first.sentence), isNote };
  }
  // A list tells something as a whole.
  const isNote = tells || /\S\n\s*\S/.test(meant);
  return { want: isNote ? 'tell' : 'chat', sentence: meant, isNote };
}
