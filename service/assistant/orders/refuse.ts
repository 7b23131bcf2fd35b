import type { Reply } from '../../chat/reply.ts';
import { LONGEST_SENTENCE } from '../../language/clauses.ts';
import { isQuestion } from '../../language/language.ts';
import { splitTime } from '../../language/moments.ts';
import { begins, either, ends, holds } from '../../language/phrases.ts';
import { capitalized } from '../../language/wording.ts';
import { inQuotes, plain } from '../../language/write-markdown.ts';
import type { Order } from '../abilities.ts';
import { fileLink, todosLink } from '../links.ts';
import { IN_GERMAN_AGAIN } from '../request-words.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { addressee, describeRoutine } from './ask-routine.ts';
import { fileToDelete, isBeyond, sameTodo, whatCannot } from './beyond.ts';
import { callByName, wishedName } from './call-by-name.ts';
import { LONGEST_ORDER } from './read-wishes.ts';

const IN_CARDS = 'You can change your to-dos in each card that shows them: say “Show my to-dos”.';

const OF_ROUTINES =
  'Say “Pause” or “Resume” and the name of a routine. What it does and when stands in its instructions: press its name above its chat.';

/** What an order is about, without where, with whom and when. */
const OBJECT =
  /^\p{L}+ (?<thing>.+?)(?=[\s.?!]*$|,| (?:from|of|with|about|called|named|to|into|as|on|off|in|for|and|now|please)(?![\p{L}-]))/iu;

/** An order for that very thing: "rename the launch meeting", but neither "reschedule the meeting" nor "rename the meeting room". */
function orderFor(deeds: string, things: string): (order: string) => boolean {
  const [deed, thing] = [begins(deeds), ends(things)];
  return (order) => {
    const object = OBJECT.exec(order)?.groups?.thing ?? '';
    return deed.test(order) && (thing.test(object) || (object.endsWith('s') && thing.test(object.slice(0, -1))));
  };
}

const ALTER = 'change, edit, rename, delete, remove, erase, update, share';
const MAKE = 'create, make, add, set up, start, new';
const RECORD = begins('record, listen, transcribe, start recording, start listening, stop recording, stop listening');

/** Where the user can do what the assistant can't. */
const PLACES: readonly (readonly [isAsked: (order: string) => boolean, place: string])[] = [
  [(order) => IN_GERMAN_AGAIN.test(order), 'Ask for it in English, such as “Every weekday at 9, list my to-dos”.'],
  [orderFor(MAKE, 'routine'), 'Tell me what to keep doing for you, and when: “Every weekday at 9, list my to-dos”.'],
  [orderFor(`${ALTER}, pause, resume, stop, turn, switch`, 'routine, brief'), OF_ROUTINES],
  [
    orderFor(
      `${ALTER}, ${MAKE}, move, clear, sort, tick, finish, complete, postpone`,
      'to-do, todo, task, reminder, my list, the list, whole list, shopping list',
    ),
    IN_CARDS,
  ],
  [
    orderFor('change, edit, update, share, correct', 'recap, summary, summaries'),
    'You can edit and share a recap on its own page: say “Open my last recap”.',
  ],
  [(order) => RECORD.test(order), 'Press “Start listening”, and I listen until you stop it.'],
  [
    orderFor(ALTER, 'meeting, session, transcript, recap, summary, summaries'),
    'You can rename and delete its chat in the list of your chats.',
  ],
  [orderFor(ALTER, 'chat, conversation'), 'You can rename and delete chats in their list.'],
  [orderFor(ALTER, 'note, memory, memories'), 'Name what I shall forget, such as “Forget the wifi password”.'],
  [orderFor(ALTER, 'file, document'), 'Say “Open” and its name, and you find that in its menu.'],
  [
    orderFor(
      'change, set, update, edit, choose, turn, switch, enable, disable, mute, log, sign, delete',
      'setting, language, theme, dark mode, light mode, microphone, notification, my name, my picture, my photo, account, out',
    ),
    'You find that in the settings.',
  ],
];
const placeFor = (order: string): string | undefined => PLACES.find(([isAsked]) => isAsked(order))?.[1];

const HOW_TO = /^(?:how|where) (?:do|can|could|would|should) (?:i|you|we|one) (?=\p{L})/iu;

/** "How do I change the language?" */
export const tellHow: Order = {
  takes: ({ sentence }) => HOW_TO.test(sentence) && placeFor(sentence.replace(HOW_TO, '')) !== undefined,
  carryOut: async ({ wanted: { sentence } }, _, reply) => {
    await reply.write(placeFor(sentence.replace(HOW_TO, '')) ?? '');
    return true;
  },
};

/** What people do themselves once they are reminded of it. */
const ERRAND = begins(
  `book, order, send, call, phone, text, email, e-mail, message, write, reply, answer, pay, buy, transfer, print, invite, reserve, fix, repair, clean,
  water, feed, wash, pick up, schedule, cancel`,
);
const LONGEST_ERRAND = 80;

/** "Wake me at 6:30", "Get me up at five" */
const WAKE = /^(?:wake (?:me|us)(?: up)?|get (?:me|us) (?:up|out of bed))(?= )/i;

const PICTURES = /\s*\p{Extended_Pictographic}\uFE0F?/gu;

export const asWaking = (sentence: string): string | undefined =>
  WAKE.test(sentence) && splitTime(sentence) ? sentence.replace(WAKE, 'Remind me to get up').replace(PICTURES, '') : undefined;

/** "Buy milk!" as what the user could say to be reminded of it. */
export function asReminder(sentence: string): string | undefined {
  const waking = asWaking(sentence);
  if (waking) return waking;
  const task = sentence.replace(/[\s.!?]+$|(?:(?<=^\p{L}+)| for) (?:me|us)(?!\p{L})/giu, '');
  const isErrand = ERRAND.test(task) && task.length <= LONGEST_ERRAND && !wishedName(sentence);
  return isErrand ? `Remind me to ${task.charAt(0).toLowerCase()}${task.slice(1)}` : undefined;
}

/** What is to happen at once, or has more to it than a few words, is no reminder that anybody would set. */
const NO_REMINDER = /[,;–]|:(?!\d)|\b(?:it|them|now|right away|immediately|asap|while|that|whether|if|in \w+ minutes)\b/i;

const POINTING = holds('it, this, that');

/** What the user may want in place of what can't be done, as the sentence goes on. */
function instead(sentence: string, { account }: Request, sources: Sources): string {
  const same = sameTodo(sentence, sources.todos.open(account));
  if (same) return `, but ${inQuotes(same.content)} is on your ${todosLink(account, sources)}`;
  const reminder = NO_REMINDER.test(sentence) ? undefined : asReminder(sentence);
  return reminder ? `, but I can remind you: say “${plain(reminder)}”` : '';
}

/** "Change the wifi password to redapple9" */
const NEW_VALUE = /^(?:change|update|correct) (?<thing>(?:the|my|our) .+?) to (?<value>\S+)$/i;

function correctionFor(sentence: string): string | undefined {
  const { thing, value } = NEW_VALUE.exec(sentence)?.groups ?? {};
  return thing && value && `If it has changed, tell me: “${plain(capitalized(thing))} is now ${plain(value)}”.`;
}

/** "Is there any way you can …", "Do our shopping" */
const FOR_USER = either(holds('you'), begins('do our/my/the'));
/** "Will it rain tomorrow?" */
const CANNOT_KNOW = 'I can’t find that out: I only know your own meetings, chats and files.';

/** The answer to a question that nothing here answers. */
export const cannotTell = (sentence: string): string => (FOR_USER.test(sentence) ? 'I can’t do that for you.' : CANNOT_KNOW);

function refusalOf(request: Request, sources: Sources): string {
  const { want, sentence } = request.wanted;
  if (want === 'add' && sentence.length > LONGEST_ORDER) return 'I can’t put that much into one to-do. Tell me in a few words what to do.';
  const file = fileToDelete(request, sources);
  if (file) return `I can’t delete files, but you can, in the menu of ${fileLink(file)}.`;
  const place = placeFor(sentence);
  if (place) return `I can’t do that for you. ${place}`;
  if (want === 'do' && isQuestion(sentence) && !FOR_USER.test(sentence)) return cannotTell(sentence);
  const cannot = whatCannot(sentence);
  if (cannot || want === 'do' || isBeyond(request, sources))
    return `I can’t ${cannot ?? 'do that for you'}${instead(sentence, request, sources)}.`;
  const { routine, said } = addressee(request, sources);
  const isAbout = routine && POINTING.test(said);
  if (isAbout && routine.status === 'closed') return describeRoutine(routine, request);
  if (isAbout) return `I can’t do that with “${plain(routine.name)}”. ${OF_ROUTINES}`;
  return ['I can’t do that: I found nothing that fits.', correctionFor(sentence)].filter(Boolean).join(' ');
}

/** Takes every order that nothing else could carry out. It is never kept as something that the user has told. */
export const refuse: Order = {
  takes: ({ want, isTold }) => !isTold && (want === 'do' || want === 'change' || want === 'finish' || want === 'remove' || want === 'add'),
  carryOut: async (request, sources, reply) => {
    // It only sounds like an order to ring somebody up.
    await reply.write(callByName(request, sources) ?? refusalOf(request, sources));
    return true;
  },
};

/** Says no before a to-do or a note is taken for what is asked of others. */
export async function refuseBeyond(request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const { account, question, wanted } = request;
  if (wanted.sentence.length > LONGEST_SENTENCE) return false;
  // Who writes an errand to their to-dos wants it on the list.
  const isForList = sources.routines.find(account, question.chat.routine_id)?.isBuiltin && asReminder(wanted.sentence) !== undefined;
  if (isForList || !(isBeyond(request, sources) || fileToDelete(request, sources))) return false;
  await reply.write(refusalOf(request, sources));
  return true;
}
