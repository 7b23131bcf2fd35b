import type { Todo } from '../../../common/server/api/tasks.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { splitTime } from '../../language/moments.ts';
import { begins, holds } from '../../language/phrases.ts';
import { isDateWord } from '../../language/when.ts';
import { OUTSIDE } from '../request-words.ts';
import { withoutType } from '../searches/search-files.ts';
import type { Request, Sources } from '../searches/searches.ts';
import type { Wanted } from '../wanted.ts';

/**
 * What is asked of the world outside: of people, shops, devices and other programs. Much of it sounds like an order for a
 * to-do: "Move Ben's appointment to Tuesday", "Take out the rubbish".
 */

/** Other programs and devices. */
const PLACES = holds(
  `calendar, calendars, diary, outlook, excel, sheet, spreadsheet, slack, whatsapp, google, ebay, facebook, instagram, system, software, portal,
  dropbox, email, e-mail, e-mails, mailbox, inbox, phone, mobile, computer, laptop, tablet, drive, cloud, server, printer, camera, channel,
  group chat, website, web page, blog, account, database, intranet`,
);
const WHERE = /(?<!\b(?:hand|fill|turn|sign) )\b(?:in(?:to)?|to|from|off|on(?:to)?) (?=(?<place>[\p{L}'’-]+(?: [\p{L}'’-]+){0,3}))/giu;

/** "My Outlook calendar", where something is to be done there. */
const placeIn = (order: string): string | undefined =>
  [...order.matchAll(WHERE)].map(({ groups }) => groups?.place ?? '').find((place) => PLACES.test(place));
const ONLINE = holds('online');
const isInOtherProgram = (order: string): boolean => placeIn(order) !== undefined || ONLINE.test(order);

/** "Ring the garage for me", "Water the plants while I’m away", "Call the school and tell them …" */
const IN_PLACE_OF_USER =
  /\bfor (?:me|us)\b|\bwhile (?:i|we)\S* (?:\w+ )?(?:away|abroad|asleep|gone)\b|^(?:call|ring|(?:tele)?phone)\b.* and (?:ask|tell|say|let|wake|find out|book|order)\b/i;
/** "Put the radio on at six" */
const DEVICE = /^(?:dim|wake (?:me|us)|(?:put|have) .*\b(?:lights?|lamps?|radio|tv|news|music|heating) on)\b/i;

/** Whether an order is to be carried out for the user, though it names a time as a plan of their own does. */
export const isInPlaceOfUser = (order: string): boolean => IN_PLACE_OF_USER.test(order);
/** The same, where the order doesn't begin with its time. */
export const isForMachine = (order: string): boolean => DEVICE.test(order) || isInOtherProgram(order);

/** What is on the user's own list may name any of these. */
const OWN = /\b(?:to-?dos?|tasks?|reminders?|(?:my|the|shopping) list|routines?)\b/i;

const STORED =
  /^(?:delete|erase|wipe) (?:[\p{L}'’-]+ ){0,3}(?:photos?|pictures?|videos?|(?:e-?)?mails?|messages|apps?|folders?|contacts)\b/iu;
const isStored = (order: string): boolean => STORED.test(order) && !OWN.test(order);

const APPOINTMENTS =
  `appointment meeting flight booking reservation session class lesson interview visit delivery shift dentist doctor haircut
  check-up checkup`.split(/\s+/);
const isAppointment = (word: string) => wordsIn(word, APPOINTMENTS, false).length > 0;
const MOVE = begins('move, push, postpone, reschedule, shift, delay, cancel, change, put, bring');

const NO_APPOINTMENTS = 'make or change appointments';

/**
 * What can't be done, as a sentence goes on after "I can't", by the words with which it is asked for. What others do for people again
 * and again comes first, and then what these mostly do by themselves.
 */
const DEEDS = (
  [
    [
      'call or write to anybody',
      'text, email, e-mail, message, send, reply, answer, forward, tell, ask, inform, notify, invite, post, tweet, share',
      'call, phone, ring, let, warn, thank, congratulate, remind',
    ],
    [NO_APPOINTMENTS, '', 'schedule, arrange, organise, organize, plan, set up'],
    [
      'book, buy or pay for anything',
      'order, book, reserve, pay, transfer',
      'buy, top up, rent, hire, sell, get me, get us, bring me, check in',
    ],
    ['control any devices', 'play, dim, print', 'turn, switch, start, lock, unlock, shut, wake, set, charge, scan'],
    ['write or make up anything of my own', 'write, draft, translate, compose', 'design, draw, paint, sing'],
  ] as const
).map(([cannot, served, own]) => ({ cannot, served: begins(served), own: begins(own) }));

/** "I can't book, buy or pay for anything" fits where "Book a table" was asked for. */
export function whatCannot(order: string): string | undefined {
  if (isInOtherProgram(order) || isStored(order)) return 'change anything in other programs or on your devices';
  if (MOVE.test(order) && thingIn(order).some(isAppointment)) return NO_APPOINTMENTS;
  return DEEDS.find(({ served, own }) => served.test(order) || own.test(order))?.cannot;
}

/** Whether nobody means themselves who wants that done again and again. */
export const isServed = (order: string): boolean =>
  isForMachine(order) || isStored(order) || DEEDS.some(({ served }) => served.test(order));

const holdsAll = (text: string, words: readonly string[]) => words.length > 0 && wordsIn(text, words, false).length === words.length;

const verbOf = (sentence: string) => sentence.split(' ', 1)[0] ?? '';

/** The to-do that says the same: "Pay the electricity bill, please". "Pay the hall rent for the club" is no "Pay the rent". */
export const sameTodo = (sentence: string, todos: readonly Todo[]): Todo | undefined =>
  todos.find(({ content }) => {
    const words = wordsOf(content);
    const isMore = wordsOf(splitTime(sentence)?.rest ?? sentence).length > words.length + 1;
    return words.length > 1 && !isMore && holdsAll(sentence, words) && wordsIn(verbOf(sentence), [verbOf(content)]).length > 0;
  });

/** Whose something is, or with whom. */
const PERSONS = /\p{L}+['’]s(?!\p{L})|\b(?:with|for) \p{Lu}\p{L}+(?:(?:, | and )\p{Lu}\p{L}+)*/gu;

/** What a sentence is about: neither what becomes of it, nor whose it is. */
const thingIn = (sentence: string): string[] =>
  wordsOf((splitTime(sentence)?.rest ?? sentence).replace(/^\S+| (?:to|until|till|by) .*$/gi, '').replace(PERSONS, ''));

const namesIn = (sentence: string): string[] =>
  (sentence.match(PERSONS) ?? []).flatMap((person) => wordsOf(person).filter((word) => word !== word.toLowerCase() && !isDateWord(word)));

/** "Save the contract to my drive", "Add lunch with Bob to Outlook"; but "Add reply to Anna's e-mail" is a to-do. */
function isPutElsewhere(sentence: string): boolean {
  // "Add to my calendar: …"
  const [order = ''] = (splitTime(sentence)?.rest ?? sentence).split(':', 1);
  const what = /^(?:save|store|copy|put|add|enter) (?<what>.+)$/i.exec(order)?.groups?.what;
  return what !== undefined && !OUTSIDE.test(what) && what.endsWith(placeIn(what) ?? '…');
}

/** "Delete the photos from my phone"; but "Move the answer to Anna's e-mail to Monday" may be about a to-do. */
function isElsewhere(sentence: string, todos: readonly Todo[]): boolean {
  const place = placeIn(sentence);
  const isMeant = ({ content }: Todo) => placeIn(content) !== undefined && wordsIn(content, wordsOf(sentence), false).length > 1;
  return isStored(sentence) || (place !== undefined && !todos.some(isMeant));
}

const GIVEN_UP = begins('cancel, clear, throw, wipe, take');
const RENAMED = begins('rename, edit');

/** "Push Laura's call back to Friday", where the user has none with her on the list; "Cancel the hotel". */
function isUnlisted({ want, sentence }: Wanted, todos: readonly Todo[]): boolean {
  const isGivenUp = GIVEN_UP.test(sentence);
  if (!isGivenUp && (want !== 'change' || RENAMED.test(sentence))) return false;
  const isListed = (words: readonly string[]) => todos.some(({ content }) => wordsIn(content, words, false).length > 0);
  const [thing, names] = [thingIn(sentence), namesIn(sentence)];
  const isOnlyThere = isGivenUp || thing.some(isAppointment);
  // "Cancel the hotel booking" is about the hotel.
  const named = thing.filter((word) => !isAppointment(word));
  return (names.length > 0 && !isListed(names)) || (isOnlyThere && thing.length > 0 && !isListed(named.length > 0 ? named : thing));
}

/** "Ask Anna whether she comes" sounds like a question. */
const ASK = /^(?:ask|inform|notify|warn|thank) (?!me\b|us\b|you\b)/i;

const REMINDER_ON = /^(?:put|set|make|add) an? (?:reminder|note|alarm) (?:on|in|into|to) /i;

/** "Put a reminder on Anna's phone" */
const isForAnother = (sentence: string): boolean => REMINDER_ON.test(sentence) && /['’]s /.test(placeIn(sentence) ?? '');

/** Whether an order is for somebody else, though there may be a to-do or a note with the same words. */
export function isBeyond({ wanted, account }: Request, sources: Sources): boolean {
  const { want, sentence, isTold, wishes } = wanted;
  if (isForAnother(sentence)) return true;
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
  return isTodo ? undefined : files.recent(account, MOST_FILES).find(({ name }) => isNamed(withoutType(name)));
}
const MOST_FILES = 500;
