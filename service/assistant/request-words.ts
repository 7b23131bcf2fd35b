import { CLOCK } from '../language/clock-words.ts';
import { WEEKDAY } from '../language/date-words.ts';
import type { Kind, Want } from './wanted.ts';

/** The words by which a request is known. `wanted.ts` says in which order they count. */

/** What is to come again and again is read in English only, but for reminders. */
export const IN_GERMAN_AGAIN =
  /^(?=.*\b(?:jede[nrs]?|täglich|wöchentlich|werktags|(?:mon|diens|donners|frei|sams|sonn)tags|mittwochs)\b)(?:.* )?(?:zeige?|sage?|schreibe?|schicke?|liste|nenne?|erzähle?|gib|fasse?) (?:mir|uns|meine?|alle)\b/i;

/** A request that begins with these words. The first that fits counts. */
export const BEGINNINGS: readonly (readonly [want: Want, words: RegExp])[] = [
  ['remove', /^(?:don['’]t|do not|stop|(?:there is |there['’]s )?(?:no )?need to) remind(?:ing)? me\b/],
  ['change', /^(?:don['’]t|do not|stop) repeat(?:ing)?\b|^(?:it|that|this) (?:should(?:n['’]t| not)|must(?:n['’]t| not)) repeat\b/],
  ['chat', /^(?:don['’]t|do not) (?:delete|remove|tick|mark|move|change|add|cancel|postpone)\b/],
  ['chat', /^(?:leave|keep) (?:it|that|this|them)\b(?! (?:for|until|till|to)\b|:)/],
  [
    'tell',
    /^(?:remember|(?:note|write|jot) (?:(?:this|that|it) )?down|note|keep in mind|save|don['’]t forget|(?:make|take|add|write|leave) (?:an?|this) note|memori[sz]e|store|keep(?= (?:this|that):))\b(?! to\b)/,
  ],
  [
    'finish',
    /^(?:(?:tick|check|cross|strike) (?:.+ )?(?:off|out)|tick|finish|complete|close)\b|^(?:mark|set|put) .*\b(?:as |to |is )?(?:done|do|finished|completed?|paid|bought|ready|erledigt)\b|^mark .* as (?!important|urgent|flagged|not|open|undone)\p{L}+/u,
  ],
  ['finish', /^(?:that|it|this|they|those) (?:can|could|may) (?:now )?be (?:ticked|crossed|checked|struck|marked)\b/],
  [
    'remove',
    /^(?:delete|remove|erase|trash|scrap|scratch|ditch|drop|cancel|forget|clear|kill|dismiss|skip|lösche?|entferne?)\b|^(?:throw|get|take|strike|scratch|kick|wipe) (?:.+ )?(?:away|out|rid of|off|from)\b(?! (?:early|tomorrow|today|work)\b)/,
  ],
  [
    'change',
    /^(?:move|push|bump|swap|repeat|postpone|reschedule|re-schedule|shift|delay|snooze|change|rename|edit|extend|flag|unflag|star|untick|uncheck|reopen|undo|verschiebe?)\b/,
  ],
  [
    'change',
    /^(?:put|bring|set|mark|make|leave|give me) (?:.+ )?(?:off|back|forward|to|until|till|as (?:important|urgent|flagged)|important|urgent|earlier|later)\b/,
  ],
  ['change', /^(?:put|set) .+ (?:on|for) (?:the |next |this )?(?:\w+day|tomorrow|weekend|\d+(?:st|nd|rd|th))\b/],
  [
    'change',
    /^(?:make (?:it|that|this|them|the|\p{L}+ing (?:the|my|our))|(?:call|name) (?:it|that|this)|(?:i meant|i mean|rather|better)) /u,
  ],
  // "I need two more days for the invoice", "For the invoice give me another day"
  [
    'change',
    /^(?=.*\bfor\b)(?:for .+? )?(?:give me|i need) (?:(?:an?|one|two|three|four|five|\d+) more|another) (?:hours?|days?|weeks?)\b/,
  ],
  // "It should be on Friday"
  [
    'change',
    /^(?:it|that|this) (?:should|must|has to|needs to|is supposed to|was supposed to) be (?:on|at|by|for|in|next|tomorrow|today)\b/,
  ],
  [
    'sum up',
    /^(?:sum(?: it| that)? up|sum|summari[sz]e|recap|brief me|give me (?:an? |the )?(?:\w+ )?(?:recap|rundown|briefing)|fill me in|catch me up|update me|fasse?\b.* zusammen)\b/,
  ],
  // "Jeden Werktag um 9 zeig mir …": `refuse.ts` says how to ask for it.
  ['do', IN_GERMAN_AGAIN],
  ['list', /^(?:list|count|go through|run through)\b/],
  ['open', /^(?:open|show|display|view|pull up|bring up|take me to|go to|let me (?:see|read|have a look)|read|zeige?|öffne)\b/],
  // "Find me the price list"; but nobody here can "get me a coffee".
  ['open', /^(?:find|get|fetch|bring|send|hand) me (?!an? |some )(?=\S)/],
];

const THING = '(?:the|my|our) (?!.*\\b(?:out|on|in|up|away|down|back|off) (?:at|for)\\b)(?:\\p{L}+ ){1,2}';
/** "Put the piano at 5 pm", "let's say 4 pm for the vet" */
export const PUT_AT = new RegExp(
  `^(?:put|say) ${THING}(?:at|for) ${CLOCK}\\W*$|^(?:say|go for|make it) (?:at )?${CLOCK} (?:for|with) (?:the|my|our) `,
  'iu',
);

/** What nobody here can do, though people ask for it. */
export const OUTSIDE = new RegExp(
  `^(?:${[
    'book|order|send|call|phone|ring|ping|text|e-?mail|message|write|draft|reply|answer|translate|play|pause the music|pay|buy|get me|fetch|bring me',
    'transfer|print|turn|switch|wake|calculate|compute|sing|dance|draw|paint|design|schedule|invite|reserve|fix|repair|google|browse|record|lock|unlock',
    'drive|cook|clean|make me|make a|make us|tell me a (?:joke|story)|start|stop|set (?:an?|the|my) (?:alarm|timer|clock)|download|install|upload|post|tweet|share|forward|explain',
    'convert|check in|check the|hire|sell|rent|ship|pick up|water|feed|wash|iron|help me (?:write|with)|find me an? |look up .* (?:online|on the (?:web|internet))|search the (?:web|internet)',
    'let (?!me|us)\\w+ know|tell (?!me|us)\\w+',
    'fax|scan|copy|navigate',
    'schreibe?|übersetze?|buche?|bestelle?',
  ].join('|')})\\b`,
  'i',
);

/** Where such an order names a time, nobody wants it done here and now: "Finish the slides by Friday". */
export const OWN_DEED =
  /^(?:finish|complete|close|take|get|throw|drop|clear|read|bring|do|go|change(?!.* to\b)|put(?=.* (?:out|in(?! the (?:morning|afternoon|evening)\b)|on|by|at|away|into|under|up|down|to(?! \d)|together)\b))\b(?! (?:it|that|this|them)\b)(?!.* (?:list|to-dos?|tasks?)$)/i;
/** People count on such services, so an order for one is no plan of their own, unless it begins with its time. */
export const SERVICE =
  /^(?:book|order|reserve|schedule|invite|send|text|e-?mail|message|write|draft|reply|answer|translate|play|transfer|print|turn|switch|start|stop|record|lock|unlock|set|post|share|forward|check in)\b/i;

export const SUMMARY =
  /\b(?:summary|summari[sz]e|sum up|gist|(?:main|key|important) (?:points|things|results)|highlights|overview|tl;?dr|in a nutshell|short version|zusammenfassung)\b/i;
export const ABOUT_MEETING = new RegExp(
  [
    `what (?:did|have) (?:we|they|you) (?:just )?(?:do|talk|talked|speak|spoken|discuss|discussed|say|said|decide|decided|agree|agreed)(?: about)?(?: (?:in|at|during) .+| on ${WEEKDAY}| today| yesterday| earlier| this (?:morning|week)| last \\w+)?$`,
    'what (?:did|have|has) (?!you\\b)\\w+(?: \\w+)? (?:just )?promised?(?: (?:me|us|\\w+))?(?: (?:in|at|during|on) .+| today| yesterday| earlier| last \\w+)?$',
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
export const SEEKING =
  /^(?:i(?:['’]m| am) (?:looking|searching) for|i (?:can['’]?t|cannot|don['’]t|do not) (?:find|remember|recall|know)(?= \S)|i(?:['’]ve| have)? (?:forg[oe]t(?:ten)?|lost) (?!to\b)|(?:i )?(?:need|want|would like) (?:the|my|[\w-]+['’]s|to know|to see)|i(?:['’]d| would) (?:like|love) (?:the|to know|to see)|any (?:idea|clue|news)|do you (?:know|remember|have)|tell me|give me|let me know|look up|look for|search|find|(?:have|take) a look at|look at|check (?:if|whether|when|what|where|who|how))\b/i;
/** "I'm at the gym and can't remember the locker code" */
export const MISSING =
  /\b(?:can['’]?t|cannot|don['’]t|do not) (?:\w+ )?(?:find|remember|recall) (?:the|my|our)\b|\b(?:forgot|forgotten|lost) (?:the|my|our)\b/i;
/** "Before I call them, I should know who …": the question stands within what is told. */
export const WONDERING = new RegExp(
  `\\b(?:${[
    "i(?:['’]d| would)? (?:should|must|need to|have to|want to|wanted to|like to) (?:know|find out|check)",
    "(?:i|we) (?:don['’]t|do not|can['’]t|cannot) (?:\\w+ )?(?:find|remember|recall|know)",
    "(?:i|we)(?: have|['’]ve)? (?:\\w+ )?(?:forgot|forgotten)",
    '(?:tell|show|say|give|remind|interest|help) me',
    '(?:asks?|asked|asking) (?:me|us)|let me know|wondering|wonder|to know|any idea|any clue|no idea|not sure',
  ].join('|')})\\b.*\\b(?:wh(?:at|en|ere|o|om|ose|ich|y|ether)|how|if)\\b`,
  'i',
);

export const DONE =
  /\b(?:is|are|am|i['’]m|it['’]s|that['’]s) (?:already |now |finally |all )?(?:done|finished|completed|settled|sorted)\b|^(?:i(?:['’]ve| have)? )?(?:already |just |finally |all )?(?:done|finished)\b|^[^,]+ (?:sorted|dealt with)$|^(?!(?:the|my|our|his|her|s?he|i|we|they) )\p{L}+ \p{L}+ (?:got|did) (?:it|them)$|[,:] done(?: and \p{L}+)?$/iu;
/** "The invoice can wait until Monday" */
export const MOVED =
  /^[^,]+ (?:is|are) (?:now (?:at|on) .+|(?:at|on) .+ now)$|^[^,]+ (?:is|was|has been|got) (?:moved|postponed|shifted|rescheduled) (?:to|until|till|by) |^[^,]+ (?:has to|must|can|could|should|needs to|will have to) (?:(?:wait|happen|take place|be moved|be postponed|move|be done) (?:to|until|till|on|by) |be at (?=\d|half|quarter|noon|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve)|wait (?:for )?\w+ (?:\w+ )?(?:hours?|days?|weeks?)$|.*(?:earlier|later)$)/i;
/** What asks whether something may come at another time. */
export const MAY =
  /^(?<can>can|could|may|might|shall|(?:is|would) it (?:be )?(?:ok(?:ay)?|possible)(?: if| to)?|i (?:need|have|want) to) (?:(?:(?:i|we) )?(?<own>(?<=(?:i|we|to) ).+)|(?<what>.+?) (?<becomes>(?:wait|happen|take place|move|be) .+))$/i;
/** "I'll call Maria at three instead", "the tickets an hour later": only together with a time. */
export const RATHER =
  /\b(?:instead|rather|(?:is|would be|works|suits me) better)\b|^(?:to|until|till) |\b(?:push|move|shift) (?:to|until|till|by) |\b(?:later|earlier|sooner)$/i;
/** "I no longer need the reminder for the rubbish" */
export const UNNEEDED =
  /\b(?:no longer need|(?:don['’]t|do not) need) (?:the |that |this )?(?:\w+ )?(?:reminder|to-do|task)\b|\bi (?:no longer (?:need|have|want) to|(?:don['’]t|do not) (?:need|have) to .+ any ?more$)|^(?:(?:i['’]m|we['’]re) )?not \w+ing .+ any ?more$|^(?:no need to (?!remind)|never mind (?:about )?(?:the|my|our) )|^[^,]+ (?:can (?:go|come) (?:from|off)|(?:is|are)(?:n['’]t| no longer| not) (?:needed|necessary)\b)/i;
/** "The cat food's in the car you can cross that off": who dictates makes no pause before an order. */
export const POINTED = /(?<=\S) (?=(?:(?:can|could|would) you|you can) (?:please )?\p{L}+ (?:it|that|this|them)\b)/iu;
/** "My colleague, who is from Spain, …" */
export const RELATIVE = /^(?:who|which|whose|where|when)(?:['’]s| (?:is|was|are|were|has|had|will|can))\b/i;

/** Verbs that begin sentences without being asked of anybody: "Love it", "Let me think". */
export const THINKING =
  /^(?:need|want|love|hate|like|hope|guess|think|mean|see|let|thank|wish|feel|have|sound|look|bless|welcome|enjoy|tell|remind|say|give|show)\b/i;

/** Asked of Zelu itself: nothing that the user has can answer it. */
export const ABOUT_ZELU = [
  /\bwithout you\b|\bwhere was i\b|\byou (?:get|got|know) (?:that|this|it)$|^who (?:made|built|created) you\b/i,
  // "Do you like music?"
  /^(?:do|are|can|have|would) you (?:\w+ly |ever |also )?(?:like|love|hate|enjoy|eat|drink|sleep|dream|feel|believe|married)\b(?!.* (?:my|our|the) )/i,
];
