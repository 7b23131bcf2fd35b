import { asksForText } from '../assistant/asks-for-text.ts';
import { LONGEST_SENTENCE, withoutLead, withoutReason } from '../language/clauses.ts';
import { ANY_WEEKDAY, MONTH } from '../language/date-words.ts';
import { wordsOf } from '../language/language.ts';
import { capitalized, listed, shorten } from '../language/wording.ts';
import { readAskedWork, readNearWork } from './asked-work.ts';
import { isSchedule, type JobName, meetingTimeOf, type RoutinePlan, type When } from './plan.ts';
import { COMES_UP } from './read-times.ts';
import type { NewRoutine } from './routines.ts';

/** Reads what a routine is to do, and tells it in words. */

export type Work = Pick<RoutinePlan, 'jobs' | 'words'>;

export interface WorkRead extends Work {
  /** Nothing but the words themselves says that they are what to look for. */
  readonly isGuess?: boolean;
  /** "Text the patients" asks for no reminder: who says so may want it done for them. */
  readonly isBare?: boolean;
  /** "What does Lucky need tomorrow?" names nothing to look for, and no job finds it out. */
  readonly isBeyond?: boolean;
}

/** How people ask to be reminded beside "remind me". */
const NUDGE =
  "i need (?:telling|reminding|nudging|to be told)|i(?:['’]d| would)? (?:want|like|need) an? (?:nudge|reminder|poke)|make sure (?:that )?i(?! (?:know|hear|see|get)\\b)";
/** "I have to send the invoices", said where somebody wants to be helped with it again and again. */
const OWED =
  /^(?:so |and )?i (?:(?:really|always|usually|also|just) )*(?:have to|['’]ve got to|have got to|need to|must|should|ought to|(?:tend to )?forget(?: to)?|keep forgetting(?: to)?) (?!know\b|see\b|hear\b|read\b|get\b|be (?:told|reminded)\b|have\b|like\b|love\b|want\b|appreciate\b)/i;
/** "I write the newsletter, remind me" */
const HABIT = /^i (?=\p{L}+ (?:the|my|our|an?|some)\b)/iu;
/** "The tablets, please remind me" */
const SAID_FIRST =
  /^(?<words>\S.*?)[\s,;:.!–-]+(?:(?:so|and|just|please|can you|could you|would you) )*(?:remind|nudge|ping|poke|prod) me(?: (?:of|about) (?:it|this|that))?(?: (?:on those days|then|there|at that time|in time|beforehand))?[\s.!?]*$/i;
const TELLS_NOTHING = /^(?:i|it|that|this|you|can|could|would|please|and|so|just)\b/i;

/** What stands before "remind me", where that comes last. */
function saidFirst(text: string): string | undefined {
  const words = SAID_FIRST.exec(text)?.groups?.words?.replace(OWED, '').replace(HABIT, '');
  // "I never drink enough at work. Nudge me"
  const isSentence = /^i(?: \S+){3}.*[.!] /i.test(text);
  return words && (isSentence || !TELLS_NOTHING.test(words)) ? words : undefined;
}

/** Nobody can tell what "the practice thing" is, or what is wanted of "something with the kids". */
const VAGUE =
  /^(?:do |make |have |sort )?(?:something|whatever|the usual|things?|stuff)\b|^(?:\p{L}+ )?(?:the|my|our|that|this|those) (?:\S+ ){0,2}(?:things?|stuff)$|^(?:\p{L}+ ){0,2}?(?:the|my|our|that|this|those) (?:\S+ ){0,2}(?:thing|stuff|matter|business) (?:for|with|about|at|on|in|again)\b|\bthe usual$/iu;

const REMINDER = new RegExp(
  `^(?:\\p{L}+, )?(?:(?:(?:at|in|on|when|if|before|after|also|\\p{L}+day) (?:\\S+ ){0,12}?)?remind me|(?<why>(?:\\S+ ){1,20}?)(?:remind me|${NUDGE})(?= (?:to|of|about|that)\\b)|${NUDGE}|i(?:['’]d| would)? (?:want|like|need) to be reminded|(?:an? )?reminder:?|(?:give|send|write) me a (?:reminder|nudge)|(?:get|have|receive) an? reminder|nudge me|ping me|(?:set|create|make) a reminder|tell me(?= to\\b)|don['’]t let me (?:forget|miss))(?: (?:to|of|about|that|for))? (?!(?:it|this|that|them|there|then)\\W*$)(?<words>.+)$`,
  'iu',
);
/** "Water the plants": nobody here can do it, but everybody can be reminded of it. */
const CHORE =
  /^(?!(?!book|buy|cook|order)\p{L}+ me\b)(?:answer|book|brush|buy|call|cancel|change|charge|check (?!whether|if|for|what|(?:(?:in|through) )?(?:all )?(?:my|our|the) (?:own )?(?:notes|files|documents|chats|messages|meetings|recaps|calendar|to-?dos?)\b)|clean|clear|close|cook|do|draft|drink|eat|e-?mail|empty|exercise|feed|file|fill|get up|go|invite|iron|lock|make|meditate|message|move|open (?=the|my)|order|pack|pay|phone|pick up|plan|post|practi[sc]e|prepare|print|put(?! together)|read (?!out\b|me\b)|remind|renew|reply|ring|run|send|sit|sleep|stand|stretch|study|submit|switch|take|text|tidy|transfer|translate|turn|update (?!me)|vacuum|visit|walk|wash|water|work|write (?!down))\b/iu;

/** "Prepare each meeting", "Prepare me for my meetings" */
const PREPARATION =
  /^(?:(?:prepare|brief)(?: me)?|get me ready)(?: (?:for|on|about))?(?: (?:(?:each|every|all|any|my|the|it|this|that|them|him|her)(?: of)? ?)*(?:next |coming |upcoming |day['’]s )?(?:meetings?|calls?|day|week)?)?$/i;
/** Said of what comes before a meeting: "what we discussed last time", "the notes of the last one". */
const EARLIER =
  /\b(?:last time|previous(?:ly)?|earlier|last (?:one|meeting|call|session|notes)|notes|(?:what|everything|all|whatever|anything)(?: that)? i(?:['’]ll)? need|background|context|(?:we|was|were|i) (?:have |had |last )*(?:discussed|talked|said|spoke|agreed|decided|left|promised|need to know|should know)|who(?:['’]s| is| will be| i['’]m| i am))\b/i;
/** "Remind me what is due" asks to be told. */
const REMIND_WHAT =
  /^remind me (?:of |about )?(?=(?:what|which|who|whom|whether|if)\b|(?:(?:my|the|all|any|open|today['’]s|tomorrow['’]s|next|this week['’]s) )+(?:points|items|issues|appointments|meetings|to-?dos|tasks|deadlines|calendar|agenda|promises|questions)$)/i;
/** Other words for "remind me to". */
const PROMPT =
  /\b(?:(?:keep (?:on )?|do )?(?:remind(?:ing)?|nag(?:ging)?|bug(?:ging)?|pester(?:ing)?|prod(?:ding)?) me\b|(?:see to it|make sure|ensure|take care)(?: that)? i(?:['’]m| am| get| be) reminded|i(?:['’]d| would)? (?:like|need|want) reminding|(?:(?:prompt|poke|alert|tell) me|let me know)(?= to\b)|(?:tell|remind) me (?:that |when )?it['’]s time(?= to\b)|give me a (?:heads-?up|shout)\b|(?<=[.!] )(?:tell me|let me know)(?=[\s.!]*$)|(?<=[.!,;–-] )don['’]t let me (?:forget|miss)(?: (?:it|that|this|them))?(?=[\s.!]*$))/gi;
/** "Text me the weather" wants to be told. */
const WRITE_ME = /^(?:text|message|e-?mail) me (?=(?:the|an?|my|what|which|who|how|all|today['’]s)\b)/i;
/** "Ask me if I've logged my hours" */
const ASK_ME = /^ask me (?:if|whether) i(?:['’]ve| have) (?=\S)/i;
const WAKE = /^wake (?:me|us)(?: up)?$/i;
/** What makes to-dos of a meeting: each recap does so by itself. */
const INTO_TODOS =
  /^(?:(?:automatically )?(?:create|make|write|turn|convert|extract|generate|add|put|pull|save|note|set up|give me|get me)\b)(?!.*\b(?:list of|remind me)\b).*\b(?:to-?dos?|to do list|tasks?|action items?|(?:my|the) list)\b/i;
/** "The tasks from it" */
const FROM_MEETING =
  /\b(?:(?:to-?dos?|tasks?|action items?|things to do)\b.*\b(?:from|out of|in|of|that (?:came|come)) (?:it|that|this|there|up|the (?:meeting|call))|new (?:to-?dos?|tasks?)|(?:have|need|got|is there) to do)\b/i;

/** "Write a short summary" is work for a routine, unless somebody else is to get it. */
const REPORT =
  /^(?:write|make|prepare|create|draft|send)(?: me)? (?:an?|the|my) (?:[\w-]+ ){0,2}?(?:summary|overview|list|recap|report)\b(?!.* (?:to|for) (?!me\b|do\b)\p{L})/iu;

const WRITTEN_ANEW = /^(?:write|draft|compose)\b/i;

/** "Let me know of news about Lisbon": how people ask to be told of something. What follows is what they want to know of. */
const WATCH = new RegExp(
  `^(?:(?:${[
    'keep (?:an|one|your) eyes? (?:on|out for)|keep (?:track|watch) (?:of|on|over)|keep me (?:posted|updated|informed|up to (?:date|speed)|in the loop)',
    'watch(?: out)?|monitor|track|follow|observe|look (?:out )?(?:for|after|into)|look at|look up|look(?= and\\b)|and(?= (?:tell|show|let|see)\\b)|see(?= (?:if|whether)\\b)|search|find(?: out)?|check',
    '(?:tell|show|inform|alert|notify|update|brief) me|let me know|(?:give|send|get|write) me|note(?: down)?|write down|collect|gather|list|sum up|summari[sz]e',
    "something new|(?:all|everything|anything|whatever|what|which|news|the news|the latest|updates?|an update|a summary|an overview|a list)(?:['’]s| is| was| are| has been)? ?(?:that )?(?:(?:is |was |gets |has been |has )?(?:new(?: (?:has |have )?come up)?|c[oa]me up|said|told|written|mentioned|discussed|changed|happening|going on|there))?(?: (?:with|from|in))?",
    'any(?:thing)? (?:mentions?|word|talk)(?= (?:of|about)\\b)|(?:some|any)(?:one|body) (?:has |have )?(?:mention(?:s|ed)?|named?|brought up)',
    "(?:if )?there(?:['’]s| is| has been)(?: ever)?|(?:(?:new|latest|recent) )?(?:studies|articles|papers|research|publications)(?= (?:on|about)\\b)",
    "i(?:['’]d| would)? (?:want|like|need|love) to (?:know|hear|see|read)|(?:people|they|we|others|the others) (?:say|said|think|thought|write|wrote|talk(?:ed)?)",
    'the (?:word|name|topic|subject)s?|listen(?: out)? for',
    'about|on|of|for|regarding|concerning|whether|if|when|that',
  ].join('|')})(?=,? |$)[\\s,]*)+`,
  'i',
);

/** Words that ask for a job. Whoever names a subject beside them wants to know of that. */
const JOB_WORDS: readonly (readonly [job: JobName, words: RegExp])[] = [
  [
    'todos',
    /\b(?:(?:did not|didn['’]t|haven['’]t|have not)(?: yet)? (?:get |got |gotten )?(?:done|do|finish(?:ed)?)|(?<!\bas )to-?dos?|to do list|tasks?|reminders|due|overdue|deadlines|priorities|my list|on my plate|what(?:['’]s| is) waiting|(?:have|need|left|got|is there) to do)\b/i,
  ],
  [
    'agenda',
    /\b(?:calendar|agenda|appointments?|diary|schedule|what i(?:['’]ve| have)(?: got)? (?:on )?(?:today|tomorrow|(?:this|next|that) (?:day|week|morning|afternoon))|(?:coming|comes) up|upcoming|(?<!notes for the )(?:day|week|month) ahead|(?:day|week|month|tomorrow|today) (?:will )?looks?|what(?:['’]s| is) (?:on|ahead|planned)|(?:have|has|['’]ve)(?: got)? (?:on|planned|scheduled|ahead)\b|who(?:m)? (?:i['’]m|i am|i|i['’]ll|i will) (?:meet|see)(?:ing)?|(?:tomorrow|next week|today)['’]?s? (?:plans?|programme|program))\b/i,
  ],
  [
    'meetings',
    /\b(?:(?<!\bi['’]m |\bi am )meetings?|calls?|sessions?|recaps?|sum (?:it|this|that|them|everything) up|summari[sz]e(?: (?:it|this|that|them|everything))?$|(?:did|have|what) i miss(?:ed)?|how (?:the|my) (?:day|week|month) (?:went|was)|what i (?:(?:got|have|['’]ve) )?(?:did|done|achieved)|(?:sum(?:mari[sz]e| up)|summary of|review|recap|look back (?:on|at)|overview of)(?: of)? (?:my|the|this|last|the last|the past) (?:day|week|month)|what happened|(?:summary|recap|overview|(?:key|main) points) of (?:it|that|this|them|everything|what)|sum(?:mari[sz]e| up) what|what (?:was|has been|got|we) (?:said|discussed|talked about)|(?:key|main) points|highlights|takeaways|the minutes)\b|\b(?:summary|recap|round-?up)$/i,
  ],
  [
    'questions',
    /\bquestions?\b|\bopen (?:points|items|issues|topics|ends)\b|\b(?:unanswered|undecided|unresolved|unsettled|(?:(?<!\b(?:which|how many) (?!points|items|issues|topics|things)[a-z]+ (?:are|is) )still|stayed|left|leave|kept|remain(?:s|ed)?|what(?:['’]s| is)) open|nobody (?:has )?answered)\b/i,
  ],
  [
    'promises',
    /\b(?:promis(?:e[sd]?|ing)|commitments?|committed|action items?|follow-?ups?|next steps|who (?:(?!said|says|asked|asks|told)[\p{L}’']+ ){1,4}what|owes? me|what i (?:still )?owe|(?:i|we|they|s?he|people) sa(?:id|y) (?:i|we|they|s?he)(?:['’](?:d|ll)| would| will)|agreed to do|what i (?:take|took|['’]ve taken|have taken) on|what (?:they|people|he|she|the \w+) (?:asked|want(?:ed)?)(?: (?:me|us))?(?: for| to do)?)\b/iu,
  ],
  ['notes', /\bnotes for the day ahead\b/i],
  ['decisions', /\b(?:decisions?|decided?|agreed(?! to do)|agreements?|settled|(?<=\b(?:the|any|all|what|our) )(?:outcomes?|results))\b/i],
];
/** "What I promised this week", but not "who promised what". */
const OWN_PROMISES =
  /\bmy (?:own )?(?:[\p{L}-]+ )?(?:promises|commitments|action items|follow-?ups|next steps)\b|\b(?:what|whatever|everything|anything|all|things|promises|commitments)(?: (?:that|which))?(?: did| have| had)? i(?:['’]ve| have| had)? (?:\p{L}+ )?(?:promised?|made|given|committed|agreed?(?= to|\W*$)|sa(?:id|y)|(?:still )?owe|(?:take|took|taken) on|signed up)\b/iu;
const OTHERS = '(?:people|(?:the |all )?others|(?:everybody|everyone|anybody|anyone|somebody|someone)(?: else)?|my (?:team|colleagues))';
/** "What people promised me", "who owes me something", but not "who promised what". */
const PROMISES_OF_OTHERS = new RegExp(
  `\\b(?:promis(?:es|ed)|owes?) (?:to )?(?:me|us)\\b|\\b${OTHERS}(?: ha(?:s|ve|d))? (?:promised|committed|agreed to)\\b|\\bpromises (?:of|by|from) ${OTHERS}\\b`,
  'iu',
);
/** "The decisions of my meetings" names where to look. */
const SOURCE =
  /\b(?:in|from|of|during|at|after|for|about) (?:(?:all|each|every|any|an?)(?: of)? )?(?:my |our |the |these |this |last |(?:the )?(?:day|week|month)['’]s )*(?:meetings?|calls?|sessions?|recaps?|conversations?)\b/gi;
const ASKED = /\b(?:questions?|answered|unanswered)\b/i;
const SUBJECT =
  /\b(?:(?<plainly>about|regarding|concerning)|on|around|for|with) (?!(?:it|that|this|me|them|my (?:list|plate)|the list)\b)(?<words>.+)$/i;
const FILLING =
  /^(?:actually|instead|rather|better|my|the|our|all|any|new|latest|open|day|week|month|today|tomorrow|coming|next|plan|list|ahead|last|past)$/i;

/** "Do it on Sundays, too" */
const POINTING =
  /^(?:also )?(?:(?:do|make|run) )?(?:it|this|that|so|the same|the usual|whatever|something|things|stuff)(?:,? (?:too|also|as well))?$/i;

/** "The budget comes up, note it", but not "what has come up about the budget". */
const MENTIONED = new RegExp(` ${COMES_UP}(?! (?:about|with|on|regarding|for|this|next|today|tomorrow)\\b).*$`, 'i');
const ENDING =
  /(?:, (?:and |please )?(?:note|write|jot|mark) (?:it|that|this)(?: down)?|[\s,]+(?:please|thanks|thank you|for me|to me|again|zelu|(?:will|would|can|could) you|(?<![.!] )(?:and )?(?:let me know|tell me)(?: about it)?(?: (?:straight away|right away|immediately|at once))?|i(?:['’]d| would)? (?:want|like|love|need) to (?:see|know|hear|read)(?: (?:about|of))?(?: (?:it|that|them))?))*[\s.!?…,;:]*$/i;
const ARTICLE = /^(?:(?:the|a|an) (?=\p{L}+$))/iu;

const isTelling = (words: string) => wordsOf(words).some((word) => !FILLING.test(word));

/** "What Greta said" */
const SAYS = /(?<=^\p{Lu}\p{L}+(?: \p{Lu}\p{L}+)?) (?:says?|said|writes?|wrote|thinks?|thought|wants?|wanted)$/u;

/** "Set up a routine that …" */
const ROUTINE =
  /^(?:(?:create|make|set up|add|start|build|i(?:['’]d)? (?:want|need|like)) )?(?:me )?an? (?:new )?routine(?:,|:| (?:that|which|to|for|and))?\s*/i;

/** What a routine is to do, without what only asks for one. */
export const withoutRoutine = (text: string): string => withoutLead(text).replace(ROUTINE, '');

/** What Zelu writes itself, with the user's words in quotes. */
const WRITTEN =
  /^(?:(?<others>.+?),? and )?(?<does>look for what is new about|look through my notes for the day ahead, about|tell me when there was|remind me:|write as told:) “(?<words>[^“”]+)”$/i;

const jobWritten = (does: string): JobName =>
  /notes/i.test(does) ? 'notes' : /^t/i.test(does) ? 'touch' : /^l/i.test(does) ? 'news' : /^w/i.test(does) ? 'text' : 'reminder';

/** "Who brings the key", "I still miss": what somebody wants to know is no subject to look for. In capitals, it can be a name. */
const CLAUSE =
  /^(?:who|whom|whose|what|how|when|where|why|which|whether|[Ii]|we|you|they|he|she|nobody|nothing|(?:some|any|every)(?:body|one|thing)|has|have|had|is|are|was|were)(?!\p{L})/u;

/** Part of a sentence, which nobody would know again as the name of something: "does Lucky need", "late, who's on it and why". */
const WITH_CLAUSE =
  /^to (?=\p{Ll})|(?<!\p{L})(?:who|whom|whose|what|how|when|where|why|which|whether|[Ii]|we|you|they|he|she|do|does|did|is|are|was|were|has|have|had|can|could|would|should|must)(?!\p{L})|n['’]t(?!\p{L})|: |\p{Ll}{4}[.!?] /u;

/** "The new number": nothing says of what, and nobody here can tell "the best quotes". */
const FIGURE =
  /^(?:the )?(?:best|worst|biggest|nicest|funniest|most (?!of\b)\p{L}+) |^(?:(?:the|an?|my|our|new|current|latest|exact|weekly|daily) )*(?:numbers?|totals?|count|sum|amount|score|balance|figures|status|report)$/iu;

/** "Tell me if I have a meeting that ends after four": the calendar is told whole. */
const ONLY_SOME =
  /\b(?:if|when|whether) (?:i(?:['’]ve| have)(?: got)?|i['’]m|there(?:['’]s| is|['’]ll be)) (?:[\p{L}-]+ )+?(?:that|which|after|before|past|until|later|longer|in the|on)\b/iu;

/** "Only that, no summary" */
const NOT_WANTED = /(?<=[.!?,;–-]) *(?:and |but |with )?no (?!one\b|longer\b)[^.!?,;]+/giu;

const NO_NAME = new RegExp(`^(?:${ANY_WEEKDAY}|${MONTH}|I)$`, 'i');
/** "What do Noor and Sami need?" */
const namesIn = (text: string): string =>
  listed((text.match(/(?<=[\p{L}\p{N}],? )\p{Lu}[\p{L}-]+/gu) ?? []).filter((word) => !NO_NAME.test(word)));

/** Nobody's meetings, chats and files have it. */
const WORLD =
  /^(?:(?:the|a|an|today['’]?s|some|latest|new|funny|good|daily|local|random|my) )*(?:weather|forecast|temperature|rain|jokes?|headlines?|world news|stock (?:market|prices?)|share prices?|exchange rates?|traffic|train times|horoscope|(?:football|sports?|match|cricket|soccer|lottery) (?:scores?|results?|news|numbers)|recipes?|quotes?|fun facts?|word of the day|(?:[\w-]+ ){0,3}news$|poems?|stor(?:y|ies))\b/i;

const INTERNET =
  /(?: (?:on|in|through|from|over|across))? ?(?<![\p{L}-])(?:the (?:internet|web)|(?:the|their|its|an?|[\p{L}]+['’]s) (?:[\p{L}'’-]+ ){0,4}?web ?(?:site|page)s?|(?:the )?(?:[\p{L}-]+ ){0,3}[\p{L}]+['’]s (?:site|page|home ?page|portal)(?! visit)|the news sites|google|online)(?![\p{L}-])(?: for)?/iu;
/** "Visit the museum's website": the user can, and Zelu can't. */
const GOES_ONLINE = /^(?:check|visit|open|read|see|browse|go (?:to|on)|have a look at|look at)\b/i;
/** Where news are looked for in any case. */
const OWN_NOTES =
  /(?: (?:in|through|from|across)|(?<=^(?:check|search|scan|read))) (?:all )?(?:of )?my (?:own )?(?:notes|files|documents|chats|messages)(?![\p{L}-])/iu;
/** "…, and give me the best three" */
const AND_TELL =
  /(?<!^(?:look|search|check|go|read)\b[^,]{0,20})(?:,| and|, and) (?:(?:give|tell|send|show|list|let) me\b.*|say (?:what|if|whether|when|how)\b.*|(?:report|say|write)(?: back)?(?: to me)?)$/i;

/** Whether something is to be found that stands in nobody's meetings, chats and files. */
export const isOfWorld = (text: string): boolean => WORLD.test(text) || INTERNET.test(text);
/** Whether the words leave open what is wanted. */
export const isVague = (words: string): boolean => VAGUE.test(words);

/** To sum something up, it has to be over. */
const OVER = /\b(?:sum|summar\w+|recap\w*|review|look back|happened|went|was|were|had|last|since|past|yesterday)\b/i;
const COMING = /\b(?:tomorrow|next|coming|ahead)\b/i;
/** "Today's meetings", "my day": still to come, or over already. */
const OF_DAY =
  /\b(?:(?:today|day|week|this (?:morning|afternoon|week))(?:['’]?s)? (?:meetings?|calls?|sessions?)|(?:meetings?|calls?|sessions?)(?: (?:i have|there are|are|on|for|of|that day|my|the|this))* (?:today|day|week)|(?:my|which|what|all|the) (?:meetings|calls|sessions)|(?:my|the) (?:day|week))\b/i;
const NOON = 12 * 60;
const MID_WEEK = 3;

/** Whether the day, or the week, still lies ahead when a routine runs. */
function isAhead(when: When | undefined, text: string): boolean {
  if (!when || !isSchedule(when)) return false;
  const isEarly = when.times.some((time) => time <= NOON);
  const isOfWeek = /\bweek/i.test(text);
  return isEarly && (!isOfWeek || when.weekdays?.every((day) => day > 0 && day < MID_WEEK) === true);
}

/** The same words ask for something else before a meeting, after it, and in the morning. */
function jobsFor(text: string, jobs: readonly JobName[], when: When | undefined): readonly JobName[] {
  const side = when && meetingTimeOf(when)?.side;
  if (jobInFull(text)) return jobs;
  if (side === 'before' && (EARLIER.test(text) || jobs.some((job) => job === 'meetings' || job === 'agenda'))) return ['preparation'];
  // Who hears of them while somebody talks gets to-dos, which say whose they are.
  const isOwn = OWN_PROMISES.test(text);
  // Who asks for both wants those of everybody.
  if (jobs.includes('promises') && isOwn !== PROMISES_OF_OTHERS.test(text) && when !== 'while-listening')
    return jobs.map((job) => (job === 'promises' ? (isOwn ? 'own-promises' : 'promises-of-others') : job));
  if (side === 'after' && jobs.includes('todos') && FROM_MEETING.test(text)) return ['promises'];
  if (!OVER.test(text) && COMING.test(text)) return [...new Set(jobs.map((job) => (job === 'meetings' ? 'agenda' : job)))];
  if (OVER.test(text) || !OF_DAY.test(text) || !isAhead(when, text)) return jobs;
  if (jobs.length === 0) return ['todos', 'agenda'];
  return [...new Set(jobs.map((job) => (job === 'meetings' ? 'agenda' : job)))];
}

const TODO_WORD = /\b(?:to-?dos?|to do|tasks?|reminders|deadlines|priorities|my list|on my plate|done|finish(?:ed)?)\b/i;

/** So Zelu itself writes what takes several of these words. */
const IN_FULL: readonly (readonly [job: JobName, words: RegExp])[] = [
  ['open', /\bwho still owes whom what\b/i],
  ['dates', /\bwhat got another date\b/i],
  ['status', /\bwhat got done, what is late\b/i],
];

const jobInFull = (text: string): JobName | undefined => IN_FULL.find(([, words]) => words.test(text))?.[0];

function jobsIn(text: string): JobName[] {
  const whole = jobInFull(text);
  if (whole) return [whole];
  const jobs = JOB_WORDS.filter(([, pattern]) => pattern.test(text)).map(([job]) => job);
  // "Which promises are overdue?"
  if (jobs.includes('promises') && !TODO_WORD.test(text)) return jobs.filter((job) => job !== 'todos');
  // "Which to-dos are still open?"
  return jobs.includes('todos') && !ASKED.test(text) ? jobs.filter((job) => job !== 'questions') : jobs;
}

/** The jobs of which a text has words, but for those that only say where to look. */
export function jobsNamedIn(text: string): JobName[] {
  const jobs = jobsIn(text.replace(SOURCE, ''));
  return jobs.length > 0 ? jobs : jobsIn(text);
}

/** "What was promised, what was decided and what is open" names three jobs. */
const AND_WHAT = /(?:,| and|, and) (?=(?:what|who|which)\b)|[.;!?] +/i;

/** The jobs that find some of what a text asks for, where none finds all of it. */
export const nearWork = (text: string): readonly (readonly JobName[])[] => readNearWork(text, jobsNamedIn(text));

/** What the parts ask for, where several do. Before a meeting, all of it is for the preparation. */
function jobsOfEach(text: string, when: When | undefined): readonly JobName[] | undefined {
  const parts = text.split(AND_WHAT);
  if (parts.length < 2 || (when && meetingTimeOf(when)?.side === 'before')) return undefined;
  const asked = parts.map((part) => readAskedWork(part, jobsNamedIn(part)) ?? jobsNamedIn(part));
  if (asked[0]?.length === 0 || asked.filter(({ length }) => length > 0).length < 2) return undefined;
  const jobs = [...new Set(asked.flat())];
  // The calendar says who isn't coming.
  return jobs.includes('agenda') ? jobs.filter((job) => job !== 'absences') : jobs;
}

/** "What's on my list, and do two appointments clash?" wants to hear of the list first. */
const LIST_FIRST =
  /^(?:(?!\b(?:calendar|agenda|diary|schedule|appointments?|meetings?|on today)\b).)*\b(?:my list|to-?dos?|tasks?|due|overdue)\b/i;

/**
 * What is learned of how people ask counts before single words. Only who is about to meet somebody can be prepared for it, and "today's
 * meetings" are over in the evening.
 */
function askedIn(text: string, when: When | undefined): readonly JobName[] | undefined {
  const named = jobsNamedIn(text);
  // So Zelu writes it itself.
  const jobs = named.includes('notes') || jobInFull(text) ? named : (jobsOfEach(text, when) ?? readAskedWork(text, named));
  const isOver = jobs?.includes('agenda') && OF_DAY.test(text) && !isAhead(when, text);
  const isUnprepared = jobs?.includes('preparation') && (!when || meetingTimeOf(when)?.side !== 'before');
  if (isOver || isUnprepared || when === 'while-listening') return undefined;
  return jobs?.join() === 'agenda,todos' && LIST_FIRST.test(text) ? jobs.toReversed() : jobs;
}

/** Whether what is wanted after a meeting is done by its recap. */
export const asksForTodos = (text: string, when: When | undefined): boolean =>
  when !== undefined && meetingTimeOf(when)?.side === 'after' && INTO_TODOS.test(withoutRoutine(text));

/** Whether somebody wants to be reminded, and doesn't say of what. */
export const asksToRemind = (text: string): boolean =>
  saidFirst(withoutRoutine(text).replace(PROMPT, 'remind me')) === undefined &&
  /(?:^|[,.;!] ?(?:so |and |can you |could you |please )*)(?:remind|nudge|ping) me(?: (?:there|then)| (?:of|about|to)(?: (?:it|this|that|(?:the|that) thing|something))?)?[\s.!]*$/i.test(
    withoutRoutine(text).replace(PROMPT, 'remind me'),
  );

/** "Mia has violin, and I need telling to leave": a single word says too little. */
const withReason = (words: string, why: string): string => {
  // "My back hurts. Remind me to stretch"
  if (/[.!?]\s*$/.test(why)) return words;
  const reason = why.replace(/(?:[\s,;:–-]|\b(?:and|so|please|can you|could you))+$/i, '');
  const isWhole = / /.test(words) && !/ (?:it|them|those)$/i.test(words);
  return isWhole || !/ /.test(reason) ? words : `${reason}: ${words}`;
};

/** Nothing where the text doesn't say what to do. */
export function readWork(order: string, when?: When): WorkRead | undefined {
  if (order.length > LONGEST_SENTENCE) return undefined;
  const text = withoutRoutine(order.replace(MENTIONED, '').replace(ENDING, ''))
    .trim()
    .replace(WAKE, 'remind me to get up')
    .replace(PROMPT, 'remind me')
    .replace(REMIND_WHAT, 'tell me ')
    .replace(WRITE_ME, 'tell me ')
    .replace(ASK_ME, 'remind me of have I ');
  if (text === '' || POINTING.test(text) || asksToRemind(text)) return undefined;
  const { others, does = '', words: quoted } = WRITTEN.exec(text)?.groups ?? {};
  if (quoted) return { jobs: [...((others && readWork(others)?.jobs) || []), jobWritten(does)], words: quoted };
  // "Brief me every morning"
  if (PREPARATION.test(text))
    return { jobs: when && isSchedule(when) && !/\b(?:meeting|call)/i.test(text) ? ['todos', 'agenda'] : ['preparation'] };
  const { why = '', words: told } = REMINDER.exec(text)?.groups ?? {};
  const asked = saidFirst(text) ?? (told && withReason(told, why)) ?? (OWED.test(text) ? text.replace(OWED, '') : undefined);
  if (asked) return { jobs: ['reminder'], words: withoutReason(asked) };
  if (GOES_ONLINE.test(text) && INTERNET.test(text)) return { jobs: ['reminder'], words: withoutReason(text), isBare: true, isGuess: true };
  if (CHORE.test(text) && !REPORT.test(text) && !WORLD.test(text.replace(/^\S+ /, ''))) {
    const words = withoutReason(text.replace(/^(\w+) me /, '$1 '));
    return { jobs: ['reminder'], words, isBare: true, ...(isVague(words) && { isGuess: true }) };
  }
  return readTelling(text.replace(NOT_WANTED, ''), when);
}

/** What somebody wants to be told. */
function readTelling(text: string, when: When | undefined): WorkRead | undefined {
  const withoutSource = text.replace(SOURCE, '').replace(OWN_NOTES, '').replace(INTERNET, '');
  const { plainly, words: named = '' } = SUBJECT.exec(withoutSource)?.groups ?? {};
  const learnt = askedIn(text, when);
  // "What's on today and tomorrow" names no subject.
  const subject = plainly || !learnt ? named.trim() : '';
  // "A deadline in a meeting" is to be heard there.
  const jobs = jobsFor(text, learnt ?? (when === 'while-listening' ? jobsIn(withoutSource) : jobsNamedIn(text)), when);
  const isTextAsked = WRITTEN_ANEW.test(text) && asksForText(text) !== undefined && !REPORT.test(text);
  if (jobs.length > 0 && (isTextAsked || (jobs.includes('agenda') && ONLY_SOME.test(text)))) return { jobs, isGuess: true, isBeyond: true };
  if (jobs.includes('notes') && namesIn(text)) return { jobs, words: namesIn(text) };
  if (jobs.length > 0 && !(isTelling(subject) && jobsIn(subject).length === 0 && !jobs.includes('preparation'))) return { jobs };
  const wanted = (jobs.length > 0 ? subject : withoutSource.replace(WATCH, ''))
    .replace(AND_TELL, '')
    .replace(ENDING, '')
    .replace(SAYS, '')
    .replace(ARTICLE, '')
    .trim();
  const isGuess =
    WORLD.test(wanted) ||
    INTERNET.test(text) ||
    isVague(wanted) ||
    CLAUSE.test(wanted) ||
    (jobs.length === 0 && !WATCH.test(withoutSource));
  if (!isTelling(wanted)) return undefined;
  const isBeyond = (!plainly && WITH_CLAUSE.test(wanted)) || FIGURE.test(wanted) || (jobs.length === 0 && asksForText(text) !== undefined);
  return isBeyond ? { jobs: ['news'], words: wanted, isGuess: true, isBeyond: true } : { jobs: ['news'], words: wanted, isGuess };
}

interface Telling {
  readonly name: string;
  readonly icon: string;
  /** What it does, after "I’ll". */
  readonly does: string;
  /** What leads to words without which it works, too. */
  readonly lead?: string;
}

const TELLINGS: Readonly<Record<JobName, Telling>> = {
  todos: { name: 'to-dos that are due', icon: 'list-checks', does: 'list the to-dos that are due' },
  agenda: { name: 'calendar', icon: 'calendar-days', does: 'tell you what is in your calendar' },
  absences: { name: 'who isn’t coming', icon: 'calendar-days', does: 'tell you who isn’t coming to a meeting' },
  preparation: { name: 'meeting preparation', icon: 'notebook-pen', does: 'prepare your meetings' },
  meetings: { name: 'meetings', icon: 'calendar-check', does: 'sum up your meetings' },
  questions: { name: 'open questions', icon: 'message-circle-question', does: 'list the questions that nobody answered' },
  promises: { name: 'promises', icon: 'hand-heart', does: 'list who promised what' },
  'own-promises': { name: 'my promises', icon: 'hand-heart', does: 'list your promises' },
  'promises-of-others': { name: 'promises of others', icon: 'hand-heart', does: 'list what others promised' },
  open: { name: 'what is still open', icon: 'notebook-pen', does: 'tell you who still owes whom what, and what nobody has answered' },
  dates: { name: 'changed dates', icon: 'calendar-clock', does: 'tell you what got another date' },
  status: { name: 'status', icon: 'calendar-check', does: 'write down what got done, what is late and what is to be settled' },
  decisions: { name: 'decisions', icon: 'gavel', does: 'list what was decided' },
  notes: { name: 'notes for the day ahead', icon: 'notebook-pen', does: 'look through your notes for the day ahead', lead: ', about' },
  news: { name: '', icon: 'eye', does: 'look for what is new about' },
  touch: { name: 'people to get in touch with', icon: 'user-round', does: 'tell you when there was' },
  reminder: { name: '', icon: 'bell', does: 'remind you:' },
  text: { name: '', icon: 'notebook-pen', does: 'write as told:' },
};
const LONGEST_NAME = 40;

const tell = ({ jobs, words }: Work, inForm: (does: string) => string): string =>
  `${listed(jobs.map((job) => inForm(TELLINGS[job].does)))}${words ? `${TELLINGS[jobs.at(-1) ?? 'news'].lead ?? ''} “${words}”` : ''}`;

/** What it does, as the end of a sentence that begins with "I’ll". */
export const describeWork = (work: Work): string => tell(work, (does) => does);

/** The same as an order, which can be read back. */
export const instruct = (work: Work): string => tell(work, (does) => does.replace(/\byour?\b/g, (word) => (word === 'you' ? 'me' : 'my')));

/** What it is about: "To-dos that are due and news about “Lisbon”". */
export function describeSubjects({ jobs, words }: Work): string {
  const quoted = words === undefined ? '' : ` “${words}”`;
  const subjects = {
    news: quoted ? `news about${quoted}` : 'news',
    reminder: quoted ? `a reminder:${quoted}` : 'a reminder',
    text: quoted ? `a text:${quoted}` : 'a text',
  };
  return capitalized(
    listed(jobs.map((job) => (job === 'news' || job === 'reminder' || job === 'text' ? subjects[job] : TELLINGS[job].name))),
  );
}

/** A routine is named after what it does. */
export function nameOf(work: Work): Pick<NewRoutine, 'name' | 'tagline' | 'icon'> {
  const { jobs, words } = work;
  const names = jobs.map((job) => TELLINGS[job].name).filter(Boolean);
  // "Lists what was decided"
  const tagline = capitalized(tell(work, (does) => does.replace(/^\w+/, '$&s')));
  return { name: shorten(capitalized(words || listed(names)), LONGEST_NAME - 1), tagline, icon: TELLINGS[jobs[0] ?? 'news'].icon };
}
