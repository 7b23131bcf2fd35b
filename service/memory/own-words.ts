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

/** Whether all of a message is said by the user. Who introduces themselves by none of `names` is somebody else. */
export function isInOwnWords(message: string, names: readonly string[] = []): boolean {
  const text = message.trim();
  if (text.length > LONGEST_SENTENCE || text.includes('\n')) return false;
  const name = fold(INTRODUCED.exec(text)?.groups?.name ?? '');
  if (names.length > 0 && !names.some((known) => fold(known).includes(name))) return false;
  return !sentencesOf(text).some((sentence) => WORK.test(withoutLead(sentence)) || SIGNS.some((sign) => sign.test(sentence)));
}
