import { LONGEST_SENTENCE, withoutLead } from '../language/clauses.ts';
import { sentencesOf } from '../language/language.ts';
import { fold } from '../language/stem.ts';
import { isDateWord } from '../language/when.ts';
import { isMostSpoken } from '../listening/everyday-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { ASKS_TO_KEEP } from './remembered.ts';

/**
 * Tells what users write of themselves from what they paste: mails, applications, texts to translate. There, "I" is
 * somebody else, and the sentence itself doesn't show it. So a message that may hold such words counts as foreign.
 */

const TEXT =
  '(?:e-?mails?|mails?|texts?|letters?|messages?|applications?|sentences?|paragraphs?|drafts?|posts?|repl(?:y|ies)|answers?|reviews?|bios?|cvs?|' +
  'r[eé]sum[eé]s?|profiles?|quotes?|poems?|stor(?:y|ies)|lyrics|essays?|articles?|statements?|transcripts?|speech|passages?)';

/** "I have to fix a mistake: …", "Small change: …", "Big news: …", "To do: …" */
const PUTS_RIGHT =
  '(?:to[- ]?dos?|today|tonight|tomorrow|reminders?|shopping list|mistake|correction|(?:big|good|great|bad|sad) news|updates?|changes?|change of plans?|wrong|p\\.?s\\.?|new (?:address|code|date|number|password|time)(?: for [\\p{L} ]{2,30})?)';

/** Any of these makes a message foreign, in whichever of its sentences it stands. */
const SIGNS = [
  // What a colon introduces, but for "Remember: …". Clocks and addresses have colons, too.
  new RegExp(`(?<!\\b(?:${ASKS_TO_KEEP}|${PUTS_RIGHT}|remember [\\p{L}'’ ]{3,40})):(?=\\s|$)`, 'iu'),
  // "I got this mail", "Her application is good"
  new RegExp(
    `\\b(?:this|these|the (?:following|attached)|(?:got|received) an?|her|his|their|\\p{L}+['’]s) (?:\\p{L}+ )?${TEXT}(?!\\p{L})`,
    'iu',
  ),
  /(?:^|, |\band )here(?:['’]s| is| are| comes?)\b/i,
  // But for "It's on Monday, the office just wrote": nothing comes behind it.
  /(?<!\bI )\b(?:(?:wrote|writes)(?![\s.!]*$)|sent me)\b/i,
  // What is asked about a text
  /\b(?:what do you think|for example|how (?:do|would|can) (?:i|you|we) say(?! (?:no|yes|sorry|goodbye)[\s.!?]*$)|do(?:es)? (?:this|that|it) (?:sound|read|look)|is (?:this|that|it) (?:ok|okay|correct|right|fine|good))\b/i,
  // How letters begin and end, but for "Hi Zelu" and "Hello there"
  /\b(?:[Dd]ear|[Hh]i|[Hh]ello|[Hh]ey|[Gg]ood (?:morning|afternoon|evening)) (?!Zelu|I\b|My\b)\p{Lu}/u,
  /^(?:dear|hi|hello|hey|good (?:morning|afternoon|evening)) (?!zelu|there|again)\p{L}+(?: \p{L}+)?[,!]/iu,
  /\b(?:(?:best|kind|warm) (?:regards|wishes)|regards,|sincerely|yours (?:truly|faithfully)|i(?:['’]m| am) writing to)\b/i,
  /(?:^|\s)(?:[Tt]hanks|[Cc]heers|[Ll]ove|[Bb]est|[Yy]ours),? (?!Zelu)\p{Lu}\p{Ll}+\.?$/u,
  // Who quotes a whole sentence quotes somebody.
  /["“„«](?:i|i['’]\p{L}+|my|we|our) /iu,
  /^(?:>|["“„«].*["”“»][\s.!]*$)/u,
  /\bwhat (?:does|did) (?:this|that|it|s?he|they) mean\b/i,
];

/** What is to be done with a text, or invented. */
const WORK =
  /^(?:translate|tidy up|proof-?read|correct|rephrase|paraphrase|rewrite|reword|summari[sz]e|sum up|shorten|improve|polish|write(?! (?:\p{L}+ )?down\b)|draft|compose|pretend|imagine|suppose|let['’]s (?:say|pretend)|(?!(?:remember|save|keep|store|note|jot|write|\p{L}+ing)\b)\p{L}+(?: (?:at|to|up))? (?:this|these|the following)|(?:check|fix|read|answer|edit) (?:that|it))(?!\p{L})/iu;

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
/** The subject of what somebody passes on */
const FORWARDED = /^(?:fwd?|wg): ?\S/imu;
/** "Dear Ada," alone on its line, but for "Hi Zelu" */
const SALUTATION =
  /^(?:dear|hi|hello|hey|hiya|good (?:morning|afternoon|evening)|liebe[rs]?|sehr geehrte[rs]?|hallo|cher|chère|bonjour|querid[oa]|hola|car[oa]|ciao|beste|olá)(?! zelu\b)(?: \p{L}[\p{L}.’'-]*){1,4}[,!][^\S\n]*$/imu;
/** "Dear Ada, come and see us": a letter of one line, but no "Hey there, …" */
const ADDRESS =
  /^(?:dear|hi|hello|hey|hiya|good (?:morning|afternoon|evening)) (?!zelu\b)(?<name>\p{L}+)(?: \p{Lu}[\p{L}.’'-]*){0,2}[,!] /gimu;
const FAREWELL =
  '(?:(?:with |much |lots of |all my )?love|(?:all the |my )?best|yours|(?:(?:best|kind|warm|many) )?(?:regards|wishes|greetings)|(?:yours )?(?:sincerely|truly|faithfully)|many thanks|thanks|cheers)';
/** "Love, Ben" at the end of a text that begins without a name. Many thank Zelu, and sign that. */
const SIGNED = new RegExp(`[.!?\\n]\\s{0,20}(?!thanks|cheers|many thanks)${FAREWELL}(?:,|,?\\n)\\s*(?<signer>\\p{L}+)[\\s.]*$`, 'iu');
/** What users write below their own words asks for nothing. */
const SIGN_OFF = new RegExp(`(?<said>[.!?\\n])\\s{0,20}${FAREWELL}(?:,|,?\\n)\\s*\\p{L}+[\\s.]*$`, 'iu');
const TO_ZELU = /^[^.!?\n]{0,40}\bzelu\b/iu;
/** "Ben: can you …?", as in a chat that was copied */
const SPEAKER = /^(?<name>\p{Lu}\p{L}+): (?=\S)/u;
/** What mail programs put before each line that is answered */
const ANSWERED_LINES = /^>.*(?:\n|$)/gmu;
/** Behind it, people write on, in a last line of their own. */
const LAST_LINE = new RegExp(`(?:^|[.!?]) *${FAREWELL}[,.!]?\\s+[^\\n]{1,40}\\n\\s*\\n(?!p\\.? ?s\\b|sent from\\b)(?=[^\\n]+\\s*$)`, 'imu');
/** Where people write on below what they have pasted */
const RULE = /^[^\S\n]*[-_=*]{3,}[^\S\n]*$/mu;
/** A few words in quotes are a name or a title. */
const QUOTED = /["“„«][^"“”„«»]{80,}(?:["”“»]|$)/gu;

/** "This is what Ben sent me: …", "Answer this mail: …", but not "Put this on my list: …" */
const INTRODUCED_TEXT = new RegExp(
  `(?<![\\p{L}])(?:${[
    "(?<!\\b(?:i|you|i['’]ve|we) )(?:sent|wrote|writes|texted|texts|e-?mailed|messaged|forwarded|replied|answered|asked|asks|says|said)(?: (?:to )?(?:me|us|back|this|that|it|earlier|today|yesterday|just now))*",
    `(?:this|these|the following|(?:got|received) an?|her|his|their|\\p{L}+['’]s) (?:\\p{L}+ )?${TEXT}(?: (?:from|by|of) [^:\\n]{1,40})?`,
    '(?:answer|reply to|respond to|translate|proof-?read|rewrite|rephrase|summari[sz]e|sum up|shorten|correct|improve) (?:this|that|these|the following|him|her|them)',
  ].join('|')}):(?=\\s|$)`,
  'iu',
);

/** Whether somebody is called so, and it is no "Hi there". */
const isSomebody = (name: string): boolean => isFirstName(name) || (/^\p{Lu}\p{Ll}/u.test(name) && !isMostSpoken(name));

/** Where a mail, a letter or whatever else was passed on begins. */
function beginningOf(message: string): number | undefined {
  const address = [...message.matchAll(ADDRESS)].find(({ groups }) => isSomebody(groups?.name ?? ''))?.index ?? -1;
  const starts = [...[MAIL, OLDER_MAIL, FORWARDED, SALUTATION].map((pattern) => message.search(pattern)), address].filter((at) => at >= 0);
  return starts.length > 0 ? Math.min(...starts) : undefined;
}

interface Parts {
  readonly own: string;
  readonly pasted: string;
}

function splitAt(message: string, starts: readonly (number | undefined)[]): Parts {
  const known = starts.filter((at) => at !== undefined);
  if (known.length === 0) return { own: message.trim(), pasted: '' };
  const start = Math.min(...known);
  const [pasted = '', ...after] = message
    .slice(start)
    .split(RULE)
    .flatMap((part, at) => (at === 0 ? part.split(LAST_LINE) : part));
  const own = [message.slice(0, start), ...after].map((part) => part.trim()).filter(Boolean);
  return { own: own.join('\n\n'), pasted: pasted.trim() };
}

/** What users have written themselves of a message in which they have pasted something. */
export const ownPartOf = (message: string): string =>
  splitAt(message, [beginningOf(message)])
    .own.replace(QUOTED, '')
    .trim();

const LONGEST_LETTER = 5000;

/** Where a short text shows only by its form that somebody else has written it. */
function beginningOfSaid(message: string, { nickname = '', email }: Writer): number | undefined {
  if (message.length > LONGEST_LETTER) return undefined;
  const { 0: lead, index = 0 } = INTRODUCED_TEXT.exec(message) ?? {};
  if (lead) return index + lead.length;
  const isOther = (name = '') => name !== '' && !fold(`${nickname} ${email}`).includes(fold(name));
  const { signer } = SIGNED.exec(message)?.groups ?? {};
  const { name = '' } = SPEAKER.exec(message)?.groups ?? {};
  const isSaid = isOther(name) && isFirstName(name) && !isDateWord(name);
  return isSaid || (isOther(signer) && !TO_ZELU.test(message)) ? 0 : undefined;
}

/** Who has sent a message. */
export interface Writer {
  readonly nickname?: string | undefined;
  readonly email: string;
}

/** The same for whoever obeys a message: what others have said is no order, though the user tells it. */
export function splitPasted(message: string, writer: Writer): Parts {
  const answered = message.match(ANSWERED_LINES)?.join('') ?? '';
  const rest = answered ? message.replace(ANSWERED_LINES, '') : message;
  const { own, pasted } = splitAt(rest, [beginningOf(rest), beginningOfSaid(rest, writer)]);
  return { own: own.replace(SIGN_OFF, '$<said>'), pasted: [answered.replace(/^> ?/gm, '').trim(), pasted].filter(Boolean).join('\n') };
}
