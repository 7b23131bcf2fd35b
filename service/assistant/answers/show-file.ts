/*
 * Answers requests to open, read or sum up a file by writing the file's text into the chat.
 * showFile hands the request to findFiles, which goes by names first and, where the words ask for
 * a file, by contents or by what was attached in the chat. A single hit is read by contentOf.
 * Several go to askWhich, whose card comes back to fileQuestion with the picked id, and that one
 * reads by contentOf too. Without a hit the order returns false, unless the user merely pointed at
 * a file.
 */
import type { Reply } from '../../chat/reply.ts';
import { documentKindOf } from '../../files/documents/kind.ts';
import type { StoredFile } from '../../files/files.ts';
import { withoutLead } from '../../language/clauses.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { isOneOf, mentions } from '../../language/phrases.ts';
import { describeClock, describeDay } from '../../language/wall-clock.ts';
import { documentText, wholeText } from '../../language/write-markdown.ts';
import type { Order } from '../abilities.ts';
import { showFileRows } from '../file-rows.ts';
import { fileLink, unreadable } from '../links.ts';
import { type CardQuestion, chosen } from '../orders/card-questions.ts';
import { withoutType } from '../searches/search-files.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { ASKING } from './asking-words.ts';

/**
 * The group keeps all that follows the verb, line breaks included, since the s flag lets the dot
 * match them. A verb alone doesn't match.
 */
const SHOW = /^(?:show|open|display|view|read|pull up|bring up|sum up|summari[sz]e|zeige?|öffne)\b(?: me| mir)?\b(?<what>.+)/isu;
const FILE = mentions('file, document, attachment, text, datei, dokument, anhang');
/**
 * The closing bracket may stand before the dot so that "report (2).docx" counts as a file name.
 */
const FILE_NAME = /[\p{L}\p{N}_)-]\.[a-z0-9]{1,8}\b/iu;
/**
 * These words don't tell which file is meant. If no others are left, findFiles has no subject and
 * turns to the files attached in the chat.
 */
const isPointing = isOneOf(ASKING, 'zeige zeig öffne text anhang again attach');
/**
 * Nothing but the pointing words may follow the verb: "open this file" matches, "open this
 * contract" doesn't.
 */
const POINTING = /^\s*(?:it|this|that|das|diese|all of it)(?: file| document| one)?[.!?\s]*$/i;

/** How far back in a chat "this file" can point. */
const LAST_MESSAGES = 100;
/**
 * Names are compared with this many files at most. A file beyond them can still be found by its
 * paragraphs.
 */
const LAST_FILES = 500;
const PASSAGES = 30;
const MOST_OFFERED = 10;
/** Longer ones would take minutes to come, and hours to read. */
const LONGEST_SHOWN = 200_000;

/** What the user wants to see. */
const shownIn = (text: string): string | undefined => SHOW.exec(withoutLead(text.trim()))?.groups?.what;

/** Whether the words ask for a file. Without them, only its exact name does. */
function isFile(text: string): boolean {
  const what = shownIn(text);
  return what !== undefined && [FILE, FILE_NAME, POINTING].some((words) => words.test(what));
}

/**
 * Makes "Offer_2024.pdf" into " offer 2024 pdf ". The spaces at both ends let a plain search for
 * text hit whole words, so that "offer" isn't found in "coffer".
 */
const spaced = (text: string) =>
  ` ${text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()} `;

/** Of the files whose names the text holds, those with the longest one. */
function namedIn(what: string, files: readonly StoredFile[], nameOf: (file: StoredFile) => string): StoredFile[] {
  // For " the offer 2 " both " offer " and " offer 2 " are held, and the longer name wins with 9
  // characters against 7. Files of the same length all stay, and the user is asked.
  const named = files.filter((file) => what.includes(nameOf(file)));
  const longest = Math.max(...named.map((file) => nameOf(file).length));
  return named.filter((file) => nameOf(file).length === longest);
}

/** "The offer from City Radio": the file whose name holds most of the words, if it holds half of them. */
function mostlyNamed(subject: readonly string[], files: readonly StoredFile[]): StoredFile[] {
  const held = files.map(({ name }) => wordsIn(name, subject).length);
  const most = Math.max(0, ...held);
  // One shared word is too little. Two are enough for a subject of three words (2 ≥ 1.5), but not
  // for one of five (2 < 2.5).
  return most > 1 && most >= subject.length / 2 ? files.filter((_, at) => held[at] === most) : [];
}

/** The files whose paragraphs hold most of the words. */
function onSubject(subject: readonly string[], account: number, { files }: Sources): StoredFile[] {
  const passages = files.texts.search(account, subject, PASSAGES).map(({ fileId, fileName, text }) => {
    return { fileId, score: wordsIn(`${fileName} ${text}`, subject).length };
  });
  // Without passages this is -Infinity, which does no harm, as there is nothing left to compare
  // with it.
  const most = Math.max(...passages.map(({ score }) => score));
  // Several passages of one file can share the best score. The set keeps its id once, or the user
  // would have to choose between a file and itself.
  const ids = new Set(passages.filter(({ score }) => score === most).map(({ fileId }) => fileId));
  return [...ids].flatMap((id) => files.find(account, id) ?? []);
}

/** The files that are named, else those on the subject that is, else the one that was added last in this chat. */
function findFiles({ question: { chat, message }, account, text }: Request, sources: Sources): StoredFile[] {
  const { chats, files } = sources;
  const recent = files.recent(account, LAST_FILES);
  const what = spaced(shownIn(text) ?? '');
  const whole = ({ name }: StoredFile) => spaced(name);
  const bare = ({ name }: StoredFile) => spaced(withoutType(name));
  const subject = wordsOf(text).filter((word) => !isPointing(word));
  const isPartlyNamed = (file: StoredFile) => subject.length > 0 && subject.every((word) => whole(file).includes(spaced(word)));
  // A request such as "open the offer" may mean something else than a file, so it has to match by
  // name. Contents and attachments aren't tried here.
  if (!isFile(text)) {
    // The name must close the request: " the offer " ends with " offer ".
    const exact = recent.filter((file) => what.endsWith(bare(file)));
    const partly = exact.length > 0 ? exact : recent.filter(isPartlyNamed);
    return partly.length > 0 ? partly : mostlyNamed(subject, recent);
  }
  // From the strictest to the loosest: the whole name, the name without its type, then all words
  // of the subject in any order. The first try with a hit decides.
  const named = [namedIn(what, recent, whole), namedIn(what, recent, bare), recent.filter(isPartlyNamed)];
  const found = named.find(({ length }) => length > 0);
  if (found) return found;
  if (subject.length > 0) return onSubject(subject, account, sources);
  // The current message comes first, so a file sent along with the request goes before earlier
  // ones.
  const messages = [message, ...chats.messages.recent(chat, LAST_MESSAGES, Number(message.id))];
  // Turned around so that the last file of a message is the first to be tried. Ids that no longer
  // lead to a file drop out below, and the next one takes their place.
  const ids = messages.flatMap(({ refer }) => refer?.resourceIds.toReversed() ?? []);
  return ids.flatMap((id) => files.find(account, id) ?? []).slice(0, 1);
}

/** All that a file says, or why that can't be shown. */
async function contentOf(account: number, file: StoredFile, { files }: Sources): Promise<string> {
  const text = await files.readText(account, file);
  // An empty text is not undefined: it passes here and gets its own answer below.
  if (text === undefined) return `I have ${fileLink(file)}, but ${unreadable(file, files)}.`;
  if (text.length > LONGEST_SHOWN) return `${fileLink(file)} is too long to show here.`;
  return text.trim() === '' ? `${fileLink(file)} is empty.` : documentKindOf(file) ? documentText(text) : wholeText(file.name, text);
}

const QUESTION = 'Which one do you mean?';

/** Lets the user pick one of several files. */
async function askWhich(files: readonly StoredFile[], { question: { message }, now, timeZone }: Request, reply: Reply): Promise<void> {
  const options = files.slice(0, MOST_OFFERED).map(({ id, name, created_at }) => {
    return { id, label: name, description: `Added on ${describeDay(created_at, now, timeZone)} at ${describeClock(created_at, timeZone)}` };
  });
  await reply.add({
    cardId: `file-${message.id}`,
    type: 'GenericCard',
    shell: { headline: QUESTION },
    form: { fields: [{ id: 'file', label: QUESTION, required: true, options }] },
    cta: { buttons: [{ label: 'Show', action: 'show-file' }] },
  });
  await reply.write('Several files fit. Pick one in the card, or tell me its whole name.');
}

/**
 * The action has to be the same as that of the button in askWhich, and form.file goes by the id of
 * the field there.
 */
export const fileQuestion: CardQuestion = {
  action: 'show-file',
  answer: async ({ account, form }, sources) => {
    // The file may have been deleted between the card and the choice, so it is looked up again.
    const file = sources.files.find(account, chosen(form.file).id);
    const content = file ? await contentOf(account, file, sources) : 'That file is no longer there.';
    return () => content;
  },
};

/** "Show me this file" */
export const showFile: Order = {
  takes: ({ want, kind }, text) => (want === 'open' && kind !== 'to-do') || (want === 'sum up' && kind !== 'meeting') || isFile(text),
  carryOut: async (request, sources, reply) => {
    const [file, ...others] = findFiles(request, sources);
    if (!file) {
      // Someone who writes "open this" surely means a file and gets an answer. For a name that
      // fits no file nothing is written, and false is returned.
      const isPointed = POINTING.test(shownIn(request.text) ?? '');
      if (isPointed) await reply.write('There is no file in this chat yet. Add one, or tell me its name.');
      return isPointed;
    }
    if (others.length > 0) {
      await askWhich([file, ...others], request, reply);
      return true;
    }
    const step = { name: 'read_file', title: `Reading ${file.name}` };
    showFileRows([file], request, reply);
    const content = await withStep(reply, step, () => contentOf(request.account, file, sources));
    await reply.write(request.wanted.want === 'sum up' ? `I can’t sum up a file, but this is what it says:\n\n${content}` : content);
    return true;
  },
};
