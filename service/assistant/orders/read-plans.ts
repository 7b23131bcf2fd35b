import { BEFORE_OWN, clausesOf, withoutLead, withoutReason } from '../../language/clauses.ts';
import { WEEKDAY } from '../../language/date-words.ts';
import { isQuestion, sentencesOf } from '../../language/language.ts';
import { isOnlyTime, readMoment, splitTime, withFirstDay } from '../../language/moments.ts';
import type { LanguageReader, ReadWord } from '../../language/reader.ts';
import { withStart } from '../../language/spans.ts';
import { bare, inOneLine } from '../../language/wording.ts';
import { withoutAsides } from './beside-orders.ts';
import { NEED, readTask, type Wish } from './read-wishes.ts';
import { isTold } from './wanted-again.ts';

/** Finds what the user is to do where no word orders it: "I have to pack tonight", "Lunch with Ben tomorrow at 12". */

const LONGEST_PLAN = 200;
/** What was, what has a name of its own ("Idea: …"), and what others are free to do. */
const NO_PLAN =
  /\b(?:yesterday|ago|last (?:night|week|month|year|\w+day)(?!['’]s)|since|if|when|(?<!\b(?:need|have|must)\b.*)(?:until|till)|not|never|(?:remember|mind|note|know|forget) that)\b|n['’]t\b|^\p{L}+:|\b(?:(?:opening|office|visiting) hours|told me)\b|\bfrom .+ (?:to|till|until)\b|\d ?(?:to|till|until|-|–) ?\d/iu;

const ABOUT_SOMEBODY = /^(?:i|we|you|s?he|it|they|there|that|this)(?![\p{L}-])/iu;
/** "My", "it" and the like belong to a deed, but "I" and "she" tell something. */
const OF_DEEDS: readonly string[] = ['my', 'our', 'your', 'it', 'them', 'him', 'her', 'me', 'us'];

const NAMES: ReadonlySet<ReadWord['kind'] | undefined> = new Set<ReadWord['kind'] | undefined>(['NOUN', 'PROPN', 'ADJ', 'VERB']);

/** Whether some words only name a thing or a deed: in "The plumber comes" and "Left my keys", a verb tells something. */
function isNamed(read: readonly ReadWord[]): boolean {
  const tells = ({ kind, text, base }: ReadWord, at: number) =>
    (kind === 'PRON' && !OF_DEEDS.includes(text.toLowerCase())) ||
    (kind === 'AUX' && at > 0) ||
    // "Shop open"
    (kind === 'ADJ' && at > 0 && !NAMES.has(read[at + 1]?.kind)) ||
    (kind === 'VERB' && base !== text.toLowerCase());
  return read.length > 1 ? !read.some(tells) : read[0]?.kind === 'NOUN' || read[0]?.kind === 'PROPN';
}

/** "The curtains must go to the cleaner's", "The gutters need cleaning" */
const IS_DUE =
  /^(?!(?:i|we|you|s?he|it|they|there|that|this)\b)(?:[\p{L}'’-]+ ){1,7}(?:(?:must|has to|have to|needs? to) (?:go (?:out|back|in|to)|(?:be|get) (?:back|in|out|\p{L}+(?:ed|en|wn|t)))|(?:need|want)s? (?:\p{L}+ )?(?!\p{L}*thing\b)\p{L}{3,}ing(?=\W*$| (?:again|soon|too|before|by|in|on|out|up|off|down)\b))(?!\p{L})/iu;
/** "I have to admit" is no deed. */
const NEEDED = new RegExp(`^${NEED.source}(?!(?:admit|say|confess|think|laugh|know)\\b)`, 'i');
/** "We want to paint the hall" is no duty, and "I have to be careful" nothing that gets done. */
const DUTY =
  /^(?:(?:i|we)(?!['’]d)\S* )?(?:(?:will|still|also|really|just) )*(?:(?:have|need|got|ought|supposed) (?:got )?to|must) (?!(?:admit|say|confess|think|laugh|know|agree|ask|add|be|have|wear|live|stay|wait|go|leave|run|see|work|sleep|eat|talk|speak|understand|find|stop|get (?:to|up|going|home|out))\b)(?=\p{L}+ )/iu;
export const isDuty = (line: string): boolean => DUTY.test(withoutTime(withoutLead(line)));
/** "I should clean out the box at some point" is to be done, though nobody says when. "I should sleep more" isn't. */
const SOME_DAY = /,? ?\b(?:at some point|some ?(?:time|day)|one of these days|sooner or later)(?! ago)\b,? ?/iu;
const SHOULD = /^(?:i|we) (?:really )?should (?!(?:be|go|sleep|know|have (?:\p{L}+ed|been|gone|known|done))\b)(?=\p{L}+ \p{L})/iu;
const withoutTime = (text: string) => splitTime(text)?.rest ?? text;

/** "Dentist Thursday": who names a thing and its day, and nothing else, wants to be reminded. "Weather tomorrow" is asked for. */
export const DAY_BEHIND = new RegExp(
  `^(?!.*\\b(?:weather|forecast|news|plans?|schedule|agenda|appointments|calendar|events?|menu|trains?|flights?|times?)\\b)(?:[\\p{L}'’-]+ (?:[\\p{L}'’-]+, )?)+(?<!\\b(?:on|for|by|from|since|until|till|before|after|next|this|last|and|or|of|the|is|about) )(?:today|tomorrow|tonight|${WEEKDAY})[\\s.!]*$`,
  'iu',
);

/** "Damn, the aquarium! I must clean it on Sunday", "I'll have to defrost the fridge": the user's own, even where no day is named. */
function readDuty(text: string): Wish | undefined {
  if (text.length > LONGEST_PLAN || isQuestion(text) || NO_PLAN.test(text)) return undefined;
  const sentences = sentencesOf(text).map((each) => withoutAsides(withoutLead(bare(each))));
  const vague = SOME_DAY.test(text)
    ? sentences.map((each) => each.replace(SOME_DAY, ' ').trim()).find((each) => SHOULD.test(each))
    : undefined;
  const own = sentences.find((each) => isDuty(each)) ?? vague;
  if (!own) return undefined;
  const others = sentences.filter((each) => each !== own);
  // "Parrot food. Sunday. Must get some."
  const time = splitTime(own) ? '' : (others.find(isOnlyTime) ?? '');
  if (!time && !splitTime(own) && others.length > 1) return undefined;
  const told = others.find((each) => !isOnlyTime(each));
  const deed = withoutReason(own).replace(NEED, '');
  // "Parrot food. Must get some."
  const isTitle = told !== undefined && told.split(' ').length < 4 && deed.endsWith(' some');
  const line = isTitle ? `${deed} ${told.toLowerCase()}`.replace(' some ', ' ') : deed;
  return { ...readTask(`${line} ${time}`.trim()), isReminder: true, isPlan: true, ...(told && { told }) };
}

const OWN_NEED = '(?:i|we) (?:still |really )*(?:have|need|must|ought)\\b';
/** "Tomorrow at eight, when they open, I have to ring them", "I need to buy wool when I'm in town on Saturday": only its time counts. */
const OCCASION = new RegExp(
  `(?<!\\b(?:minutes?|hours?|days?|weeks?|months?|evening|night))(?:^|,? )(?:when|while|once|(?:before|after)(?=.* ${OWN_NEED})) (?:(?!${OWN_NEED}).)+(?=${OWN_NEED}|$)`,
  'iu',
);
const withoutOccasion = (text: string): string => inOneLine(text.replace(OCCASION, (occasion) => ` ${splitTime(occasion)?.time ?? ''} `));

/** "The steamer is leaking. I want to bring it back on Saturday": one sentence says what is to be done, and the others why. */
async function readExplained(said: string, reader: Pick<LanguageReader, 'read'>): Promise<Wish | undefined> {
  const sentences = said.length > LONGEST_PLAN ? [] : sentencesOf(said);
  const own = sentences.filter((each) => splitTime(each) && NEEDED.test(withoutLead(withoutTime(each))));
  const [plan, ...others] = sentences.length > 1 && !sentences.some((each) => isQuestion(each)) ? own : [];
  const wish = plan && others.length === 0 && !readDuty(said) ? await readPlan(plan, reader) : undefined;
  return wish && { ...wish, told: sentences.slice(0, sentences.indexOf(plan ?? '')).join(' ') };
}

export async function readPlan(said: string, reader: Pick<LanguageReader, 'read'>): Promise<Wish | undefined> {
  const explained = await readExplained(said, reader);
  if (explained) return explained;
  const plain = NEED.test(said) && said.length <= LONGEST_PLAN ? withoutOccasion(said) : said;
  const text = withStart(withFirstDay(splitTime(plain) ? plain : said));
  // "The boiler is off again, I have to call the plumber at one"
  const needed = [...clausesOf(text).slice(1), ...text.split(BEFORE_OWN).slice(1)].find((clause) => NEEDED.test(clause));
  if (needed && !NEEDED.test(withoutLead(withoutTime(text))) && (splitTime(needed) || (isDuty(needed) && !splitTime(text)))) {
    const plan = await readPlan(needed, reader);
    return plan && { ...plan, told: text.slice(0, -needed.length) };
  }
  const duty = readDuty(text);
  if (duty) return duty;
  const { time, rest = '' } = (text.length <= LONGEST_PLAN && splitTime(text)) || {};
  if (!time || isQuestion(text) || NO_PLAN.test(text) || sentencesOf(text).length > 1) return undefined;
  const wish = (line: string): Wish => ({ ...readTask(line), isReminder: true, isPlan: true });
  const [line = '', own = ''] = [text, rest].map((each) => bare(withoutReason(withoutLead(each))));
  // "Dentist to Friday" moves one, and names none.
  if (/ (?:to|until|till)$/i.test(own)) return undefined;
  if (NEEDED.test(own)) return wish(line.replace(NEED, ''));
  if (IS_DUE.test(own)) return wish(line);
  // A day alone says when something is, as in "Dinner with Ben on Friday": nobody asks to be reminded.
  const task = wish(line);
  const { hasDay = false, hasClock = false } = readMoment(time, 0, 'UTC') ?? {};
  const isExact =
    task.repeat?.recurrence !== undefined || (hasDay && hasClock) || DAY_BEHIND.test(text) || /\bplease\b|^by /i.test(`${time} ${text}`);
  // "Look at the cow that's ill"
  const [read = []] = await reader.read([own.replace(/ (?:that|who|which)(?!\p{L}).*$/iu, '')]);
  return isExact && !ABOUT_SOMEBODY.test(own) && isNamed(read) && !isTold(read) ? task : undefined;
}
