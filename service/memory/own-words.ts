import { LONGEST_SENTENCE, withoutLead } from '../language/clauses.ts';
import { sentencesOf } from '../language/language.ts';
import { fold } from '../language/stem.ts';

/**
 * Tells what users write of themselves from what they paste: mails, applications, texts to translate. There, "I" is
 * somebody else, and the sentence itself doesn't show it. So a message that may hold such words counts as foreign.
 */

const TEXT =
  '(?:e-?mails?|mails?|texts?|letters?|messages?|applications?|sentences?|paragraphs?|drafts?|posts?|repl(?:y|ies)|answers?|reviews?|bios?|cvs?|' +
  'r[eé]sum[eé]s?|profiles?|quotes?|poems?|stor(?:y|ies)|lyrics|essays?|articles?|statements?|transcripts?|speech|passages?)';

/** Any of these makes a message foreign, in whichever of its sentences it stands. */
const SIGNS = [
  // What a colon introduces, but for "Remember: …". Clocks and addresses have colons, too.
  /(?<!\b(?:remember|forget)(?: this)?):(?=\s|$)/iu,
  // "I got this mail", "Her application is good"
  new RegExp(
    `\\b(?:this|these|the (?:following|attached)|(?:got|received) an?|her|his|their|\\p{L}+['’]s) (?:\\p{L}+ )?${TEXT}(?!\\p{L})`,
    'iu',
  ),
  /(?:^|, |\band )here(?:['’]s| is| are| comes?)\b|(?<!\bI )\b(?:wrote|writes|sent me)\b/i,
  // What is asked about a text
  /\b(?:what do you think|for example|how (?:do|would|can) (?:i|you|we) say|do(?:es)? (?:this|that|it) (?:sound|read|look)|is (?:this|that|it) (?:ok|okay|correct|right|fine|good))\b/i,
  // How letters begin and end, but for "Hi Zelu" and "Hello there"
  /\b(?:[Dd]ear|[Hh]i|[Hh]ello|[Hh]ey|[Gg]ood (?:morning|afternoon|evening)) (?!Zelu|I\b|My\b)\p{Lu}/u,
  /^(?:dear|hi|hello|hey|good (?:morning|afternoon|evening)) (?!zelu|there|again)\p{L}+(?: \p{L}+)?[,!]/iu,
  /\b(?:(?:best|kind|warm) (?:regards|wishes)|regards,|sincerely|yours (?:truly|faithfully)|i(?:['’]m| am) writing to)\b/i,
  /(?:^|\s)(?:[Tt]hanks|[Cc]heers|[Ll]ove|[Bb]est|[Yy]ours),? (?!Zelu)\p{Lu}\p{Ll}+\.?$/u,
  // Who quotes a whole sentence quotes somebody.
  /["“„«](?:i|i['’]\p{L}+|my|we|our) /iu,
];

/** What is to be done with a text, or invented. */
const WORK =
  /^(?:translate|tidy up|proof-?read|correct|rephrase|paraphrase|rewrite|reword|summari[sz]e|sum up|shorten|improve|polish|write(?! (?:\p{L}+ )?down\b)|draft|compose|pretend|imagine|suppose|let['’]s (?:say|pretend)|(?!remember\b)\p{L}+(?: (?:at|to|up))? (?:this|these|the following)|(?:check|fix|read|answer|edit) (?:that|it))(?!\p{L})/iu;

const INTRODUCED = /\b[Mm]y name(?: is|['’]s) (?<name>\p{Lu}\p{L}+)/u;

/**
 * Whether all of a message is said by the user. Who introduces themselves by none of `names` is somebody else. With `toZelu`, what
 * is only to be written yet makes no message foreign: nobody tells a text how it is always to be.
 */
export function isInOwnWords(message: string, names: readonly string[] = [], { toZelu = false } = {}): boolean {
  const text = message.trim();
  if (text.length > LONGEST_SENTENCE || text.includes('\n')) return false;
  const name = fold(INTRODUCED.exec(text)?.groups?.name ?? '');
  if (names.length > 0 && !names.some((known) => fold(known).includes(name))) return false;
  return !sentencesOf(text).some((sentence) => (!toZelu && WORK.test(withoutLead(sentence))) || SIGNS.some((sign) => sign.test(sentence)));
}

/** "From: …", above the other lines that programs put before a mail */
const MAIL = /^(?:from|von|de|da|van|från): ?\S.*\n(?:(?:\p{L}+: ?.*)\n)+/imu;
const OLDER_MAIL = /^(?:on .+ wrote:|am .+ schrieb .+:|-{2,} ?(?:original|forwarded) message ?-{2,})[^\S\n]*$/imu;
/** "Dear Ada," alone on its line, but for "Hi Zelu" */
const SALUTATION =
  /^(?:dear|hi|hello|hey|hiya|good (?:morning|afternoon|evening)|liebe[rs]?|sehr geehrte[rs]?|hallo|cher|chère|bonjour|querid[oa]|hola|car[oa]|ciao|beste|olá)(?! zelu\b)(?: \p{L}[\p{L}.’'-]*){1,4},/imu;
/** Where people write on below what they have pasted */
const RULE = /^[^\S\n]*[-_=*]{3,}[^\S\n]*$/mu;
/** A few words in quotes are a name or a title. */
const QUOTED = /["“„«][^"“”„«»]{80,}(?:["”“»]|$)/gu;

/** What users have written themselves of a message in which they have pasted something. */
export function ownPartOf(message: string): string {
  const starts = [MAIL, OLDER_MAIL, SALUTATION].map((pattern) => message.search(pattern)).filter((at) => at >= 0);
  const start = Math.min(...starts);
  if (starts.length === 0) return message.replace(QUOTED, '').trim();
  const [, ...after] = message.slice(start).split(RULE);
  return [message.slice(0, start), ...after]
    .map((part) => part.replace(QUOTED, '').trim())
    .filter(Boolean)
    .join('\n\n');
}
