import type { Todo } from '../../../common/server/api/tasks.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { splitTime } from '../../language/moments.ts';
import { isDateWord } from '../../language/when.ts';
import { OUTSIDE } from '../request-words.ts';
import type { Request, Sources } from '../searches/searches.ts';
import type { Wanted } from '../wanted.ts';

/**
 * What is asked of the world outside: of people, shops, devices and other programs. Much of it sounds like an order for a
 * to-do: "Move Ben's appointment to Tuesday", "Take out the rubbish".
 */

const ARTICLE = "(?:(?:the|my|our|his|her|their|an?|\\p{L}+['’]s) )";
/** Other programs and devices. */
const PLACE =
  '(?:calendars?|diary|outlook|excel|spreadsheets?|time ?sheets?|slides? deck|slack|whatsapp|google|ebay|facebook|instagram|systems?|software|portal|dropbox|e-?mails?|mailbox|inbox|phone|mobile|smartphone|computer|laptop|tablet|desktop|hard drive|drive|cloud|server|printer|camera|usb stick|channel|group chat|web ?(?:page|site)|home ?page|blog|internet|account|database|crm|wiki|intranet)';
const ELSEWHERE = new RegExp(
  `(?<!\\b(?:hand|fill|turn|sign) )\\b(?:in|into|to|from|off|on|onto) ${ARTICLE}?(?:[\\p{L}-]+ ){0,2}?(?<place>${PLACE})(?![\\p{L}-]|['’]s)|\\bonline\\b`,
  'iu',
);
/** "Ring the garage for me", "Call the school and tell them …" */
const IN_PLACE_OF_USER =
  /\bfor (?:me|us)\b|^(?:call|phone|ring|telephone)\b.* and (?:ask|tell|say|let|wake|find out|invite|book|order|make)\b/i;
/** "Put the radio on at six" */
const DEVICE =
  /^dim\b|^(?:put|have) (?:the |my |some )?(?:\p{L}+ )?(?:lights?|lamps?|radio|tv|television|telly|music|heating|alarm|news) on\b/iu;

/** Whether an order is to be carried out for the user, though it names a time as a plan of their own does. */
export const isInPlaceOfUser = (order: string): boolean => IN_PLACE_OF_USER.test(order);
/** The same, where the order doesn't begin with its time. */
export const isForMachine = (order: string): boolean => DEVICE.test(order) || ELSEWHERE.test(order);

/** What is on the user's own list may name any of these. */
const OWN = /\b(?:to-?dos?|tasks?|reminders?|(?:my|the|shopping) list|routines?)\b/i;

const THINGS = '(?:photos?|pictures?|videos?|e-?mails?|messages|apps?|folders?|contacts|screenshots?|downloads?)';
const STORED = new RegExp(`^(?:delete|erase|wipe) (?:all |both )*${ARTICLE}?(?:[\\p{L}-]+ ){0,2}?${THINGS}\\b`, 'iu');

const APPOINTMENTS =
  `appointment meeting flight booking reservation session class lesson interview visit delivery shift dentist doctor haircut
  check-up checkup`.split(/\s+/);
const isAppointment = (word: string) => wordsIn(word, APPOINTMENTS, false).length > 0;

const NO_APPOINTMENTS = 'make or change appointments';

/** What can't be done, as a sentence goes on after "I can't". The first that fits counts. */
const DEEDS: readonly (readonly [asked: RegExp, cannot: string])[] = [
  [
    /^(?:call|phone|ring|text|e-?mail|message|tell|ask|let|invite|send|reply|answer|forward|share|post|tweet|fax|inform|notify|warn|thank|congratulate|remind|get \p{Lu}\p{Ll}+ to|(?:write|drop|shoot) (?:to |back|\p{Lu}|(?:an? )?(?:\p{L}+ )?(?:e-?mail|message|letter|line)))(?!\p{L})/u,
    'call or write to anybody',
  ],
  [/^(?:schedule|arrange|organi[sz]e|plan|set up)\b/, NO_APPOINTMENTS],
  [
    /^(?:buy|order|book|reserve|pay|top up|transfer|rent|hire|sell|ship|(?:get|fetch|bring) (?:me|us)|check in)\b/,
    'book, buy or pay for anything',
  ],
  [/^(?:turn|switch|start|stop(?! remind)|play|lock|unlock|dim|shut|wake|set|charge|print|scan)\b/, 'control any devices'],
  [/^(?:write|draft|translate|compose|design|draw|paint|sing)\b/, 'write or make up anything of my own'],
];

/** "I can't book, buy or pay for anything" fits where "Book a table" was asked for. */
export function whatCannot(sentence: string): string | undefined {
  const order = sentence.charAt(0).toLowerCase() + sentence.slice(1);
  if (ELSEWHERE.test(order) || STORED.test(order)) return 'change anything in other programs or on your devices';
  const isMoved =
    /^(?:move|push|postpone|reschedule|shift|delay|cancel|change|put|bring)\b/.test(order) && thingIn(order).some(isAppointment);
  return isMoved ? NO_APPOINTMENTS : DEEDS.find(([asked]) => asked.test(order))?.[1];
}

const holdsAll = (text: string, words: readonly string[]) => words.length > 0 && wordsIn(text, words, false).length === words.length;

const verbOf = (sentence: string) => sentence.split(' ', 1)[0] ?? '';

/** The to-do that says the same: "Pay the electricity bill, please" */
export const sameTodo = (sentence: string, todos: readonly Todo[]): Todo | undefined =>
  todos.find(({ content }) => {
    const words = wordsOf(content);
    return words.length > 1 && holdsAll(sentence, words) && wordsIn(verbOf(sentence), [verbOf(content)]).length > 0;
  });

const NAME = '\\p{Lu}\\p{L}+';
/** Whose something is, or with whom. */
const PERSONS = new RegExp(`(?<!\\p{L})\\p{L}+['’]s(?!\\p{L})|\\b(?:with|for) ${NAME}(?:(?:, | and )${NAME})*`, 'gu');

/** What a sentence is about: neither what becomes of it, nor whose it is. */
const thingIn = (sentence: string): string[] =>
  wordsOf(
    (splitTime(sentence)?.rest ?? sentence)
      .replace(/^\S+/, '')
      .replace(/ (?:to|until|till|by) .*$/i, '')
      .replace(PERSONS, ''),
  );

const namesIn = (sentence: string): string[] =>
  (sentence.match(PERSONS) ?? []).flatMap((person) => wordsOf(person).filter((word) => /^\p{Lu}/u.test(word) && !isDateWord(word)));

/** "Save the contract to my drive", "Add lunch with Bob to Outlook"; but "Add reply to Anna's e-mail" is a to-do. */
function isPutElsewhere(sentence: string): boolean {
  // "Add to my calendar: …"
  const [order = ''] = (splitTime(sentence)?.rest ?? sentence).split(':', 1);
  const what = /^(?:save|store|copy|put|add|enter) (?<what>.+)$/i.exec(order)?.groups?.what;
  return what !== undefined && !OUTSIDE.test(what) && what.endsWith(ELSEWHERE.exec(what)?.[0] ?? '…');
}

/** "Delete the photos from my phone"; but "Move the answer to Anna's e-mail to Monday" may be about a to-do. */
function isElsewhere(sentence: string, todos: readonly Todo[]): boolean {
  const place = ELSEWHERE.exec(sentence)?.groups?.place;
  const isMeant = ({ content }: Todo) => holdsAll(content, [place ?? '']) && wordsIn(content, wordsOf(sentence), false).length > 1;
  return STORED.test(sentence) || (place !== undefined && !todos.some(isMeant));
}

const GIVEN_UP = /^(?:cancel|clear|throw .*out|wipe|take)\b/i;

/** "Push Laura's call back to Friday", where the user has none with her on the list; "Cancel the hotel". */
function isUnlisted({ want, sentence }: Wanted, todos: readonly Todo[]): boolean {
  const isGivenUp = GIVEN_UP.test(sentence);
  if (!isGivenUp && (want !== 'change' || /^(?:rename|edit)\b/i.test(sentence))) return false;
  const isListed = (words: readonly string[]) => todos.some(({ content }) => wordsIn(content, words, false).length > 0);
  const [thing, names] = [thingIn(sentence), namesIn(sentence)];
  const isOnlyThere = isGivenUp || thing.some(isAppointment);
  // "Cancel the hotel booking" is about the hotel.
  const named = thing.filter((word) => !isAppointment(word));
  return (names.length > 0 && !isListed(names)) || (isOnlyThere && thing.length > 0 && !isListed(named.length > 0 ? named : thing));
}

/** "Ask Anna whether she comes" sounds like a question. */
const ASK = /^(?:ask|inform|notify|warn|thank) (?!me\b|us\b|you\b)/i;

/** "Put a reminder on Anna's phone" */
const FOR_ANOTHER = new RegExp(
  `^(?:put|set|make|add) an? (?:reminder|note|alarm) (?:on|in|into|to) (?:my |our )?\\p{L}+['’]s ${PLACE}\\b`,
  'iu',
);

/** Whether an order is for somebody else, though there may be a to-do or a note with the same words. */
export function isBeyond({ wanted, account }: Request, sources: Sources): boolean {
  const { want, sentence, isTold, wishes } = wanted;
  if (FOR_ANOTHER.test(sentence)) return true;
  if (isTold || OWN.test(sentence)) return false;
  if (want === 'find') return ASK.test(sentence);
  if (want === 'tell') return isPutElsewhere(sentence);
  if (want === 'add' && wishes?.some(({ isPlan }) => isPlan))
    return sameTodo(sentence, sources.todos.open(account))?.recurrence !== undefined;
  if (want === 'add') return isPutElsewhere(sentence) && !wishes?.some(({ isReminder }) => isReminder);
  if (want !== 'finish' && want !== 'change' && want !== 'remove') return false;
  const todos = sources.todos.open(account);
  return (
    isElsewhere(sentence, todos) ||
    // "Take out the rubbish" is the to-do itself, and says nothing of what becomes of it.
    sameTodo(sentence, todos) !== undefined ||
    isUnlisted(wanted, todos)
  );
}

const DELETE = /^(?:throw away|get rid of|throw|delete|remove|erase|trash|scrap|ditch|drop|clear|kill|wipe) /i;

/** The file that is to be deleted. */
export function fileToDelete({ wanted: { sentence }, account }: Request, { files, todos }: Sources) {
  if (!DELETE.test(sentence) || OWN.test(sentence)) return undefined;
  const thing = wordsOf((splitTime(sentence)?.rest ?? sentence).replace(DELETE, ''));
  const isTodo = todos.open(account).some(({ content }) => holdsAll(content, thing));
  // "Delete the meeting from yesterday" names no "Minutes of the meeting".
  const isNamed = (name: string) => thing.length >= Math.min(2, wordsOf(name).length) && holdsAll(name, thing);
  return isTodo ? undefined : files.recent(account, MOST_FILES).find(({ name }) => isNamed(name.replace(/\.\w+$/, '')));
}
const MOST_FILES = 500;
