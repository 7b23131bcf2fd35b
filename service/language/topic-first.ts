import { isQuestion } from './language.ts';
import { isOnlyTime, splitTime } from './moments.ts';
import type { LanguageReader, ReadWord } from './reader.ts';

/** Puts in order what names a thing first and then points at it: "The tyres, have them checked on Monday". */

const LONGEST = 200;
const OWN = "(?:i|we)(?:['’]ll|['’]d like to| will| (?:really |still )?(?:need|have|want) to| must| should| would like to)";
/** Orders that point at something are read as they stand: "The milk, tick it off". */
const ORDERS =
  'tick|cross|mark|push|pull|move|shift|put|make|take|delete|remove|scrap|cancel|forget|drop|kick|note|add|remind|postpone|delay|skip|leave|keep|remember|save|set|let|tell|show|love|like|see|know|think|hope|is|was|are|can|could|may|shall|would';
const POINTED = new RegExp(
  `^(?<topic>[^.;:!?]{3,80}?)(?:, (?:and )?(?:(?<own>${OWN}) (?<deed>\\p{L}+)|(?!(?:${ORDERS})\\b)(?<order>\\p{L}+))| (?<plain>do|order|check)) (?<pointer>it|that|this|them|there|him|her)(?= |,|$)(?<rest>.*)$`,
  'iu',
);

const TELLING: ReadonlySet<ReadWord['kind']> = new Set<ReadWord['kind']>(['VERB', 'AUX', 'PRON', 'SCONJ']);
const isOwner = (text: string) => /^(?:my|our|his|her|their)$/i.test(text);

/** "Tyres, 4:30 today, pick up", "tape, need to buy some, tomorrow" */
const LISTED =
  /^(?<topic>[^,.;:!?]{3,60}), (?:(?<first>[^,]+), )?(?:(?:i )?(?:need|have) to )?(?<verb>buy|get|order|pick up|fetch|collect|return|pay)(?: (?:it|them|some|more))?(?:,? (?<last>[^,]+))?[\s.!]*$/iu;

function withVerbFirst(text: string): string {
  const { topic = '', first = '', verb, last = '' } = LISTED.exec(text)?.groups ?? {};
  const time = `${first} ${last}`.trim();
  return verb && time && isOnlyTime(time) && !splitTime(topic) ? `${time} I have to ${verb} ${topic}` : text;
}

/** "On Monday I have to have the tyres checked". Only with a time: else, nobody says that something is to be done. */
export async function withTopicInside(said: string, reader: Pick<LanguageReader, 'read'>): Promise<string> {
  const text = said.length <= LONGEST ? withVerbFirst(said) : said;
  const { topic = '', own = 'I have to', deed, order, plain, rest = '' } = (text.length <= LONGEST && POINTED.exec(text)?.groups) || {};
  const verb = deed ?? order ?? plain;
  const { time, rest: more = '' } = splitTime(rest) ?? {};
  if (!verb || !time || isQuestion(text)) return text;
  const [read = [], [, , , doing] = []] = await reader.read([topic, `I have to ${verb} it`]);
  // "Book the table"
  const isDeed = read[1]?.kind === 'DET' && read[0]?.base === read[0]?.text.toLowerCase() && read[0]?.kind !== 'DET';
  const isThing = !read.some(({ kind, text: word }) => TELLING.has(kind) && !isOwner(word));
  if (doing?.base !== verb.toLowerCase() || !(isDeed ? verb === 'do' : isThing)) return text;
  const done = isDeed ? topic : `${verb} ${topic}`;
  // "The tickets, do it on Friday" moves them.
  if (verb === 'do' && !deed && !isDeed) return `${topic} ${time.trim().replace(/ instead$/i, '')} instead`;
  return `${time.replace(/^[\s,]+/, '')} ${own} ${done} ${more.replace(/^[\s,]+/, '')}`.trim();
}
