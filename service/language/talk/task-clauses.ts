import type { ReadWord } from '../reader.ts';
import { place } from '../what-is-meant.ts';
import { readWhen } from '../when.ts';
import { readTalk } from './read-talk.ts';

/** Cuts what is to be done out of its sentence: "print the tickets" out of "Okay, I'll print the tickets, no problem". */

export interface TaskClause {
  /** A promise is its speaker's, and a request somebody else's. What "somebody has to" do is nobody's yet. */
  readonly kind: 'promise' | 'request' | 'need';
  /** Plain words, with a comma where the speaker paused. */
  readonly task: string;
  /** Where it begins in its sentence. */
  readonly start: number;
  /** Whether it is only to be done once somebody agrees: "Can you …?", "Who brings …?" */
  readonly isAsked: boolean;
  /** Whether the speaker would do it: "Should I ask them?" */
  readonly isOffer?: boolean;
  /** Whether it may as well be something else: only "Will do" makes it certain, or "Would you?" */
  readonly isUnsure?: boolean;
  /** Whether it is for whoever takes it on: "Somebody has to …" */
  readonly isFree?: boolean;
}

const SOMEBODY = '(?:(?:somebody|someone|anybody|anyone)(?: else)?|(?:one|some|any) of (?:you|us)|everybody|everyone)';
const HAS_TO =
  "(?:ha(?:ve|s) to|needs? to|must|should|ought to|['’]ll have to|will have to|would have to|['’]d have to|['’]ve got to|['’]s got to)";
const AFTER_QUESTION_WORD =
  "(?<!\\b(?:if|when|what|how|why|where|who|which|until|before|after|whether|because|that|than|as|once|unless|n['’]t think|or|so(?= \\p{L}+ (?:can|could|would|might|won['’]t))|something|thing|things|one|do|did|don['’]t) )";

/** "You know" and "you said" ask for nothing. */
const NO_DEED =
  "(?:can|could|will|would|should|must|may|might|do(?! (?:the|an?|my|your|our|that|this|all)(?!\\p{L}))|did|don['’]t|have|had|are|were|know|think|mean|say|said|want|need|like|see|saw|guess|always|never|just|\\p{L}+ed)(?!\\p{L})";

/** "You’ll have a draft by Friday", but neither "You’ll have to wait" nor "You’ll get wet". */
const GETS = "you(?:['’]ll| will) (?:have|get)(?= (?:it|them|that|those|the|an?|my|our|some|half|all) )(?!.*\\?$)";

/** How people say that something is to be done. What is only `likely` to say so does it where the sentence as a whole does. */
const OPENINGS: readonly {
  readonly kind: TaskClause['kind'];
  readonly isAsked?: boolean;
  readonly isLikely?: boolean;
  readonly isFree?: boolean;
  /** Whether others have to want it first: "I could ask him." */
  readonly isPossible?: boolean;
  readonly words: string;
}[] = [
  { kind: 'promise', words: "(?:i(?: will|['’]ll)|let me(?= (?:ask|call|ring|text|email|write to|talk to|speak to|check with) ))" },
  {
    kind: 'promise',
    isLikely: true,
    words: `(?:we(?: will|['’]ll)|i can(?! (?:still|only|always|never|hardly|just about) )|i(?:['’]m| am) (?:going to|gonna|happy to|glad to)|i(?:['’]d| would) be happy to|i promise to|i(?:['’]ve got| have|['’]ve| need) to|i(?:['’]ve)? gotta|i must)`,
  },
  { kind: 'promise', words: "i(?: still (?:have|need) to|['’]d better)" },
  // "I’m cancelling the cable"
  {
    kind: 'promise',
    isLikely: true,
    words: `i(?:['’]m| am)(?= (?!going|being|having|doing|looking|sitting|trying|getting|not)\\p{L}{2,}ing )`,
  },
  { kind: 'promise', words: GETS },
  { kind: 'promise', isPossible: true, words: "i(?: could| might|['’]d have to| would have to)" },
  { kind: 'request', isAsked: true, words: `(?:can|could|would|will) (?:you(?: \\p{L}+)? please|you|${SOMEBODY})` },
  { kind: 'request', isAsked: true, isLikely: true, words: '(?:maybe|perhaps) you could' },
  { kind: 'request', isAsked: true, words: 'are you (?:going to|gonna|okay to|ok to|all right to|happy to|able to)' },
  // "You’re still all right to fetch them?"
  { kind: 'request', isAsked: true, words: "you(?:['’]re| are)(?: still)? (?:okay|ok|all right|happy|able|free) to(?=.*\\?$)" },
  // "You’ll do the shopping, then?"
  { kind: 'request', isAsked: true, words: "you(?:['’]ll| will)(?=.*\\?$)" },
  // "You do the keys and I’ll do the flowers", "I’ll bring the salad and you bring the bread"
  {
    kind: 'request',
    words: `you(?= (?!${NO_DEED})[^,]+(?:, |,? and )i(?:['’]ll| will) )|(?<=\\bi(?:['’]ll| will) (?!.*\\b(?:when|if|until|before|after|so)\\b).+ and )you(?= (?!${NO_DEED}))`,
  },
  { kind: 'request', words: '(?:please|i (?:need|want) you to|if you could)' },
  { kind: 'request', isLikely: true, words: `you(?:['’]d better|(?: |(?=['’]))${HAS_TO})` },
  { kind: 'need', isFree: true, words: `${SOMEBODY}(?: |(?=['’]))${HAS_TO}` },
  { kind: 'need', words: 'we need to' },
  { kind: 'need', isLikely: true, words: "we(?: have to|['’]ve got to)" },
];
const OPENING = new RegExp(
  `${AFTER_QUESTION_WORD}(?<![\\p{L}'’])(?:${OPENINGS.map(({ words }, at) => `(?<o${at}>${words})`).join('|')}),?\\s+`,
  'giu',
);

const FILLERS =
  /^(?:(?:also|just|then|now|really|definitely|certainly|quickly|probably|maybe|please|both|all|still|actually|only|kindly|always|first|at least|um|uh),? )+/iu;
/** What leads to a promise without being a part of it: "and tonight i'll …". */
const CONNECTIVES = /^(?:(?:and|but|so|okay|ok|well|yes|yeah|sure|good|great|then|or|oh|right|fine|perfect),? )*/iu;
const PERSON = "(?:i|we|you|he|she|it|they|people|that|there|this|what|who|let|everybody|everyone|nobody|somebody|someone)(?:['’]\\w+)?";
/** "Ask her if we need a permit" goes on. */
const ASKING = '\\b(?:ask|check|see|find out|know|decide|look)(?: (?!and|but|so|because)\\p{L}+){0,2}';
/** Where another sentence begins. */
const NEXT_SENTENCE = [
  // "Swap the bad ones and have a look at the — ah, no": that part was broken off.
  /(?:,? and (?:(?! and ).)*)? (?:the|an?|my|your|our|their|his|her|to|at|of|with|for|and) ,.*$/iu,
  new RegExp(
    `(?<!${ASKING}),? (?:and|but|so|because|then|or|if|when|while|okay|before|until|after|once|unless|since|as soon as|now that|though|although|as) (?:then )?(?:(?:my|your|our|his|her|their|the) \\p{L}+ (?:is|are|was|has|can|will)|${PERSON}) .*$`,
    'iu',
  ),
  // "Ask Pastor Jim, he won't mind"; but "whatever it costs, on Friday" goes on.
  new RegExp(`, (?:(?:and|but|so|because) )?(?:${PERSON}|(?:my|your|our|his|her|their|the) \\p{L}+(?:['’]s)?) (?!and\\b|or\\b).*$`, 'iu'),
  /, (?:no problem|no worries|if you like|if that['’]?s .*|if it['’]?s .*|okay|all right|right|or .*|what .*|don['’]t .*|otherwise.*|which .*|just (?:in case|so|to)(?: .*)?|nothing .*|even .*|all of you.*|but .*|whatever .*|so that .*|not .*|except .*|in case .*|or else.*|would you.*|will you.*|can you.*|could you.*)$/iu,
  /(?<!\b(?:sure|that|if|whether|how|what|when|where|why|which)) (?:it|there)(?:['’](?:s|ll|d)| (?:is|was|will|has|had|would|can|could|takes?|took|needs?|costs?)) .*$/iu,
  /,? (?:i|you) (?:think|guess|hope|mean|know|suppose)(?: .*)?$/iu,
  / (?:and|but|so) \p{Lu}\p{L}+ (?:\p{L}+(?<!thi|hi|u|a)s|will|can) .*$/u,
  / (?:so that|because|in case|otherwise|as long as) .*$/iu,
];
/** "Write the new lease, anyway, and send it to you" */
const MOMENT =
  /\b(?:hang on|hold on|just a (?:second|moment|minute|sec)|one (?:second|moment|sec)|(?:have|need|got|must|gotta)(?: to)? (?:go|run|dash|leave)(?=,|$))(?!\p{L})/iu;
const ASIDES =
  /,? (?:anyway|by the way|though|you know|um|uh|er|like|of course|i mean|maybe|(?<=,\s)then|if you (?:can|could|like|want|would))(?=,|$),?/giu;
const ENDING =
  /(?:,? (?:please|thanks|thank you|okay|ok|all right|right|then|for me|again|(?<!\btell .*)yes|yeah|bye|and|but|so|or|because|if|when|the|an?|my|your|our|their|i|we|i['’]m|too|myself|yourself|as well|instead|afterwards|first|darling|dear|love|guys|(?<!right )now|just|all of you|as (?:long|soon)|about (?:it|this|that|them)|somewhere|or something|at least|(?:before|after|with|by|like|until) (?:that|this|then|it)))+$|,$/iu;
/** "Ring Niall and tell him Dad’s": how that ends was lost. */
const HALF =
  /(?: and(?: then)? (?:tell|ask|say|see|find out|check|let|make sure|know|explain|show)(?: (?:him|her|them|you|me|us|it))?(?: \p{L}+['’](?:s|re|ll|d|ve))?| (?:whether|(?<=(?:him|her|them) )that|what|how|where|why|who|which|be|(?<!\b(?:what|how|where|when|who|which|\p{L}+ever)\b.* )(?:is|are|was|were|has|had|will|can)))$/iu;
/** "Ring him back, Hanna" */
const CALLED_LAST = /, \p{Lu}\p{L}+$/u;
/** Whom something is for is known to those who were there: "for all three of us". */
const FOR_ALL = / for (?:all|both)(?: \w+)? of (?:us|you|them|those)$/iu;
/** What is said this way and leaves nothing to do. */
const IDLE =
  /^(?:not|never|be|become|see|say|think|admit|guess|believe|imagine|hear|lose|put the kettle on|make (?:some |us )?(?:coffee|tea)|wear|remember|repeat|explain|understand|know|wait|hold|hang on|stop|continue|excuse|forgive|forget|sit(?! down with)|stand|sleep|listen|need|want|like|love|hope|miss|stay|live|feel|die|worry|relax|enjoy|agree|trust|rather|prefer|wish|bet|swear|mean|mind|handle it|end up|start(?! \p{L}+ing)|go(?! (?:to|and|in|into|round|over|through|by) )|come|have(?! (?:an? (?:\p{L}+ )?(?:look (?:at|in|into|through|for)|(?:word|chat|talk) with)|(?:it|them|that) (?:in|on|with) .+ (?:by|before|on|tomorrow|tonight)|.+ (?:back up|ready|done|finished|\p{L}+ed))(?!\p{L}))|get to|give you a (?:shout|ring|call)|let(?: (?:me|us)|['’]s)|tell (?:you|me|us)|show you(?! how)|do (?:so|my best|what)|take (?:a|your) (?:seat|look|time|break|breath)|(?:talk|speak)(?! (?:to|with) (?!you(?!\p{L})))|keep in mind|bear with|note|try(?! to )|get (?:home|there|back|used|going|it right|worse|better)|give up|make (?:it|sure of|do|sense)|look (?:at (?:it|that|this)|forward)|put up with|afford|use|eat|drink|hate|seem|happen|work|turn (?:up|out)|help you|get \p{L}+ on it|ask (?:me|yourself)|give (?:you|him|her|them) (?:that|it)$|take (?:it|that|this) (?:as|easy|slow|from)|keep (?:my|your) fingers|keep (?:it|this|that) (?:short|brief|quick|simple|light)|(?:take|walk|talk|run|guide) (?:you|us|everybody|everyone) through|hold (?:my|your) breath|show \p{L}+ who|give .*(?:hug|kiss|love|regards|wave|pat|treat)|(?:bring|pass|hand|save|grab|keep|play|sing|read|pour) (?:me|you|us)|(?:put|count) me|leave (?:it|that|this|him|her|them|me|us|out|.+ (?:to|with) me$)|do (?:have|with|know|look|like|sound|want|need))(?!\p{L})/iu;
/** It is done before anybody reads of it. */
const AT_ONCE =
  / (?:right (?:away|now)|now|in a (?:second|minute|moment)|in (?:\p{L}+ )+minutes|for a (?:second|minute|moment))(?!\p{L})/iu;

/** "Don't forget to lock the shed", "make sure you lock it" */
const REMINDED =
  /^(?:(?:have|need) to|(?:don['’]t|do not|not) forget to|remember to|remind me to|make sure (?:to|you|that you)|try to|try and|be sure to|go and(?! see)|go ahead and|come (?:(?:over|round|around|by|down|up|along|in) )?and) /iu;

/** "Hartley’s, the outdoor shop, and …" */
const EXPLAINED = /(?<=\p{Lu}[\p{L}'’]*), (?:the|an?|my|our|his|her|their) (?:\p{L}+ )?\p{L}+,(?= and )/gu;

function cleaned(clause: string): string {
  const own = clause
    .replace(EXPLAINED, '')
    .replace(FILLERS, '')
    .replace(REMINDED, '')
    .replace(ASIDES, (aside) => (aside.endsWith(',') ? ',' : ''));
  const task = NEXT_SENTENCE.reduce((rest, next) => rest.replace(next, ''), ` ${own}`).trim();
  return task.replace(CALLED_LAST, '').replace(ENDING, '').replace(FOR_ALL, '').replace(ENDING, '').replace(HALF, '').trim();
}

export const saysOnlyWhen = (text: string) => readWhen(text, 0, '')?.rest === '';

/** "Shut the window" is done by the time that anybody reads it, unless it is for later. */
const AT_HAND = new RegExp(
  `^(?:${[
    '(?:pass|grab|share|skip|pour|hand(?! .*\\bin\\b)|mute|unmute|read .* (?:out|aloud))',
    'put .* (?:on|off) (?:speaker|hold|mute|the kettle)',
    'let (?:the|my|your|our) (?:cat|dog|kids) (?:in|out)',
    '(?:get|find|fetch|take) (?:the|my|your|a) (?:door|phone|glasses|coat|jacket|pen|charger|calendar|diary|drink|coffee|tea|chair|(?:\\p{L}+ )?seat)$',
    'make (?:\\p{L}+ )?(?:some |an? )?(?:tea|coffee|drink|sandwich)',
    '(?:shut|close|open|turn|switch|lift|hold|pull|push|move|put (?:on|off|down)) .*\\b(?:window|door|lights?|lamp|radio|music|telly|tv|television|camera|microphone|mic|volume|sound|speakers?|blinds?|curtains?|lid|tap|kettle|heating|heater|fan|phone|laptop|screen)',
    'turn .*\\b(?:up|down|on|off)',
  ].join('|')})(?!\\p{L})`,
  'iu',
);

/** Whether it leaves something to do. */
export const isTask = (task: string) =>
  task !== '' &&
  !IDLE.test(task) &&
  !/^don['’]t/iu.test(task) &&
  !AT_ONCE.test(` ${task}`) &&
  (!AT_HAND.test(task) || readWhen(task, 0, '') !== undefined);

/** "I can lend you my tent" */
const GIVEN = /^\p{L}+ you (?:an?|the|my|some|one|two|our) /iu;

/** What others will have by a certain time is to be given to them; "it" is told by what was said before. */
function givenTo(task: string): string {
  if (!readWhen(task, 0, '')) return '';
  return /^(?:it|them|that|those)(?!\p{L})/iu.test(task) ? `have ${task}` : `give you ${task}`;
}

/** "I can throw in two if you take ten" */
const ON_CONDITION = /^i can .* if (?:you|they|we) (?!like|want|wish|can|could|need|prefer|don['’]t)/iu;

const IS_DOING = /^i(?:['’]m| am),? $/iu;

/** How sure it has to be that a sentence asks for something, or promises it, as a whole. */
const LIKELY = 0.25;

function afterOpenings(text: string, read: readonly ReadWord[], end: string): TaskClause[] {
  const openings = [...(end === '?' ? `${text}?` : text).matchAll(OPENING)];
  return openings.flatMap(({ 0: opening, index, groups = {} }, number) => {
    const {
      kind,
      isAsked = false,
      isLikely = false,
      isFree = false,
      isPossible = false,
    } = OPENINGS.find((_, at) => groups[`o${at}`]) ?? { kind: 'need' as const };
    const start = index + opening.length;
    const clause = text.slice(start, openings[number + 1]?.index);
    if (kind === 'promise' && ON_CONDITION.test(`${opening}${clause}`)) return [];
    let isUnsure = isPossible;
    // "Would you mind calling the printer?"
    const minded = /^mind (?=\p{L}+ing )/iu.exec(clause)?.[0].length ?? 0;
    const isGoingOn = kind === 'promise' && IS_DOING.test(opening);
    const verb = minded > 0 || isGoingOn ? place(text, read).find((word) => word.start === start + minded) : undefined;
    const said = cleaned(verb ? verb.base + clause.slice(minded + verb.text.length) : clause);
    const isGiving = kind === 'promise' && /^you/iu.test(opening);
    const task = isGiving ? givenTo(said) : said;
    if (isGiving && !task) return [];
    if (isLikely && kind !== 'need' && !GIVEN.test(task)) {
      // The rest of the sentence may do something else.
      const readings = [text, `${opening}${task}`].map((words) => readTalk({ words: words.replaceAll(',', ''), end: '.' }));
      isUnsure ||= Math.max(...readings.map((reading) => reading[kind])) < LIKELY;
    }
    if (isUnsure && kind === 'request') return [];
    const lead = number === 0 ? text.slice(0, index).replace(CONNECTIVES, '').replace(/,\s*$/, '').trim() : '';
    // "Go on one of those sites and get a few quotes"
    const second = /^go (?!to|into|and|in|round|over|through|by)[^,]* and (?<then>\p{L}+ .+)$/iu.exec(task)?.groups?.then;
    if (second) return [{ kind, task: second, start: start + clause.indexOf(second), isAsked, isFree, isUnsure }];
    const whole = saysOnlyWhen(lead) && !readWhen(task, 0, '') ? `${task} ${lead}` : task;
    return [{ kind, task: whole, start, isAsked, isFree, isUnsure }];
  });
}

const CALLED = /^(?:\p{Lu}\p{L}+,? )?(?:you )?/u;
const LEADING =
  '(?:(?:and|but|then|so|okay|ok|oh|yes|yeah|yep|no|well|maybe|just|also|now|right|all right|good|great|um|uh|sorry|fine),? )*';
const LEADS = new RegExp(`^${LEADING}`, 'iu');
const ASKED_FOR = 0.6;

/** "Ask the caterer about nuts": nothing stands before its verb but a name. */
function imperativeIn(text: string, read: readonly ReadWord[], end: string): TaskClause[] {
  const lead = LEADS.exec(text)?.[0].length ?? 0;
  const called = CALLED.exec(text.slice(lead))?.[0] ?? '';
  const start = lead + called.length;
  // "You put it next to the bed" may only tell how it works.
  const isAsking = !/you $/u.test(called) && readTalk({ words: text.replaceAll(',', ''), end }).request > ASKED_FOR;
  const isSure = isAsking || / please$/iu.test(text);
  const first = place(text, read).find((word) => word.start >= start);
  const isVerb = first?.kind === 'VERB' || /^(?:do|have|text|ring|book|print|email|phone|water)$/i.test(first?.text ?? '');
  if (!first || first.start !== start || !isVerb || first.text.toLowerCase() !== first.base.toLowerCase()) return [];
  const task = cleaned(text.slice(start));
  // Who wants to be reminded does it themselves.
  const kind = /^remind me /iu.test(text.slice(start)) ? 'promise' : 'request';
  return !isTask(task) ? [] : [{ kind, task, start, isAsked: !isSure, isUnsure: !isSure }];
}

/** "Who brings the projector", "should I ask them", "did anybody call the bank": whoever takes it on does it. */
const OFFERED = /\b(?:(?:should|shall) i|do you want me to) $/iu;
const ASKED = new RegExp(
  `^${LEADING}(?:who(?:['’]s| is| are| will|['’]ll| can| could| would| wants to| has to| else)?(?: going to| gonna)?|(?:should|shall) (?:i|we)|do you want me to|(?:did|has|have|does|do) (?:you|we|anybody|anyone|somebody|someone)(?: ever| already)?) `,
  'iu',
);

/** "Somebody calls them, then", "one of you ask Grandad", "nobody has paid the electrician" */
const SOMEBODY_DOES = new RegExp(
  `^${LEADING}(?:${SOMEBODY}|(?:we|i|you)(?: still)? have(?:n['’]t| not)(?: even)?|(?:nobody|no one)(?:['’]s| has)(?: even)?) `,
  'iu',
);

function leftOpenIn(text: string, read: readonly ReadWord[], isQuestion: boolean): TaskClause[] {
  const opening = (isQuestion ? ASKED : SOMEBODY_DOES).exec(text)?.[0];
  if (!opening) return [];
  const words = place(text, read);
  const verb = words.find(({ start }) => start >= opening.length);
  // "Who's got the key?"
  if (verb?.kind !== 'VERB' || /^(?:got|have|has|know|knows|want|wants|need|needs|think|thinks)$/iu.test(verb.text)) return [];
  return [
    {
      kind: 'need',
      task: cleaned(verb.base + text.slice(verb.end)),
      start: verb.start,
      isAsked: true,
      isOffer: OFFERED.test(opening),
      isFree: true,
    },
  ];
}

export function taskClausesIn(text: string, read: readonly ReadWord[], end: string): TaskClause[] {
  const isQuestion = end === '?';
  // "If it isn't there, I'll call him": mostly, it is.
  if (/^(?:(?:and|but|so|or),? )*(?:if|unless) /iu.test(text) || MOMENT.test(text)) return [];
  const found = afterOpenings(text, read, end);
  if (found.length > 0) return found;
  const open = leftOpenIn(text, read, isQuestion);
  // "Ask him, would you?"
  return open.length > 0 || (isQuestion && !/, (?:would|will|can|could) you$/iu.test(text)) ? open : imperativeIn(text, read, end);
}
