import { LONGEST_SENTENCE } from '../language/clauses.ts';

/**
 * What people say beside an order, and every routine keeps to: it reminds nobody of what they have said is done, and makes no sound
 * where it finds nothing.
 */

const UNTIL_END = '[^.!?]*';
const ALREADY = '(?: (?:already|just|since|also|been))*';

/** "…, unless I've already told you it's written" */
const UNLESS_DONE = `(?:unless|except (?:if|when)|but not (?:if|when)) (?:i|we|it|that|they)(?:['’](?:ve|s|d|re)| have| has| had| is| was| are)?${ALREADY} (?:told|said|did|done|finished|written|ticked|let you know|wrote|mentioned)\\b${UNTIL_END}`;
/** "… if I haven't told you that it's done" */
const IF_UNDONE = `(?:(?:but )?only )?(?:if|when) (?:i|we) (?:haven['’]?t|have not|didn['’]?t|did not)${ALREADY} (?:told|said|done|did|do|finished|ticked|let|tell|say)\\b${UNTIL_END}`;

const QUIET =
  "(?:say nothing|(?:just )?leave me (?:alone|in peace)|let me [^.!?]* in peace|(?:i )?(?:don['’]?t|needn['’]?t|do not) (?:need |want |have )?(?:to )?(?:know|hear|tell|write|bother|message|disturb|ping|say)\\b|(?:keep|stay|be) (?:quiet|silent)|no (?:message|word|news|need)\\b|nothing)";
/** "If there's nothing, let me drink my coffee in peace", "Otherwise say nothing" */
const ELSE_QUIET = `(?:if [^.!?,]+,? (?:then )?|(?:or )?(?:otherwise|else),? )(?:please )?${QUIET}${UNTIL_END}`;

/** "Only if there is something" */
const IF_ANY = `(?:and |but )?(?:only|just) (?:if|when) there(?:['’]s| is| are) (?:something|anything|some|any|news)\\b${UNTIL_END}`;

/** "I fetch the kids at four. If a meeting takes longer, tell me": what comes first is only told, and its times are no routine's. */
const TOLD_FIRST =
  /^(?:i|we|my|our)\b(?![^.!?]*\b(?:remind|tell|show|give|send|list|want|need|like)\b)[^!?]*?[.!] (?=(?:if|when(?:ever)?)\b[^.!?]*\b(?:tell me|let me know|remind me)\b)/i;

const ASIDES = new RegExp(
  `(?:^|[\\s,;:.!?–-]+)(?:${[UNLESS_DONE, IF_UNDONE].join('|')})|(?<=[.!?,;–-]) *(?:${IF_ANY}|${ELSE_QUIET})[.!]*`,
  'giu',
);

export const withoutTakenForGranted = (order: string): string =>
  order.length > LONGEST_SENTENCE ? order : order.replace(TOLD_FIRST, '').replace(ASIDES, '').trim() || order;
