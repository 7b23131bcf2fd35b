import { withoutLead } from '../language/clauses.ts';
import type { When } from './plan.ts';
import { asksToRemind, readWork, type WorkRead } from './read-work.ts';

/**
 * Finds what a routine is to do in all that people say around it: "My back hurts, so tell me to stretch, or I’ll forget". What
 * only says why, who asks for it or what it is good for is no part of the order.
 */

/** Who speaks or dictates says them without meaning anything. */
const SOUNDS = /\b(?:um+|uh+|erm?|you know|sort of|kind of|right so|ok(?:ay)? so)\b,? ?/gi;

/** What an order begins with wherever it stands. */
const ORDER =
  "(?:(?:please|kindly|do|just|can you|could you|would you|will you) )*(?:remind|nudge|ping|tell|show|list|give|send|sum|summari[sz]e|prepare|brief|look|check|search|find|let me know|keep (?:me|an eye|track)|i(?:['’]d| would)? (?:like|need|want) (?:an?|the|my|to (?:see|know|hear|be)|reminding|telling)) ?";
/** "I always forget them, so …": behind it stands the order, and before it the reason. */
const REASON_FIRST = new RegExp(
  `^(?:as|since|because|i(?!['’]d)|we|my|our|it|there)(?:['’]\\w+)? [^.!?]*?(?:,? so(?: that['’]s why)?,?|,(?: and)?|[.!?–-]) (?=${ORDER})`,
  'iu',
);

/** "…, so my husband and I can plan", "…, I forget otherwise", "… or gran kills me", "… while I am away" */
const GOOD_FOR = new RegExp(
  `(?:${[
    "[\\s,;–-]+so (?:that )?(?:i|we|he|she|they|it|nobody|no one|everybody|my|our|the)(?:['’]\\p{L}+)? (?!.*\\b(?:remind|tell|show) me\\b).+",
    "[\\s,;.!–-]+(?:or(?: else)?|otherwise|because) (?:i|we|he|she|they|it|nobody|gran|mum|dad)(?:['’]\\p{L}+)? .+",
    // But not "the glue or the dock"
    '(?:[,;.!–-]+ ?or(?: else)?|[\\s,;.!–-]+(?:or else|otherwise|because)) (?:my|our|the) .+',
    "[,;.!–-]+ ?(?:and |but )?(?:i|we) (?:always|keep|never|tend|usually|often|forget|lose|can['’]t|won['’]t|don['’]t)\\b(?!.*\\b(?:remind|tell|show) me\\b).*",
    "[,;.!–-]+ ?(?:my|the|our) \\p{L}+(?:['’]s| is| are) \\p{L}+ing\\b.*",
    // "…, I read them on my phone"
    '[,;–-]+ ?(?:and |but )?(?:i|we) (?!(?:want|need|would|must|should|wish|like|have to|promis\\p{L}+|said)\\b)\\p{L}+ (?:it|them|that|this)\\b(?!.*\\b(?:remind|tell|show) me\\b).*',
    " while i(?:['’]m| am) .+",
    '[,;.!–-]+ ?(?:thanks|thank you|cheers)\\b.*',
  ].join('|')})$`,
  'iu',
);
/** What such words stand for was said before. */
const POINTS_BACK = /\b(?:it|them|that|those|this|the lot)\b|^(?:tell me|let me know)\W*$/i;

/** The order alone, or the whole where it would lack what it is about. */
function withoutFrame(asked: string): string {
  const text = withoutLead(asked.replace(SOUNDS, '').trim());
  const before = REASON_FIRST.exec(text)?.[0] ?? '';
  const order = text.slice(before.length).replace(GOOD_FOR, '').trim();
  return before && (POINTS_BACK.test(order) || asksToRemind(order)) ? text.replace(GOOD_FOR, '').trim() : order || text;
}

/** "Stretching! For my shoulders": what begins so only says more of what stands before. */
const BESIDE = /^(?:for|because|since|as|so|due to|round|around|with|without|in|at|to|from)\b/i;

const isSure = (work: WorkRead | undefined) => work !== undefined && !work.isGuess;

/** The work that a text asks for. Of several sentences, one says it, and others why: "Pick up the kids. Don’t let me miss it." */
export function readOrder(asked: string, when?: When): WorkRead | undefined {
  const text = withoutFrame(asked);
  const whole = readWork(text, when);
  const sentences = whole?.words || !whole ? text.split(/(?<=[.!?]) +/) : [];
  if (sentences.length < 2) return whole;
  const works = sentences
    .filter((sentence, at) => at === 0 || !BESIDE.test(sentence))
    .flatMap((sentence) => readWork(withoutFrame(sentence), when) ?? []);
  return works.find(isSure) ?? (isSure(whole) ? whole : works[0]) ?? whole;
}
