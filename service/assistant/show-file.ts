import type { StoredFile } from '../files/files.ts';
import type { Order, Request, Sources } from './abilities.ts';
import { wordsOf } from './language.ts';
import { fileLink, unreadable, wholeText } from './markdown.ts';
import { withStep } from './steps.ts';

const SHOW =
  /^(?:(?:please|bitte|now)[, ]+)?(?:(?:can|could|would|will) you (?:please )?)?(?:show|open|display|zeige?|öffne)\b(?: me| mir)?\b(?<what>.+)/isu;
const FILE = /\b(?:file|document|attachment|text|datei|dokument|anhang)\b|[\p{L}\p{N}_)-]\.[a-z0-9]{1,8}\b/iu;
const POINTING_WORD = /^(?:open|display|zeige?|öffne|text|anhang|last|whole|again|attached)$/i;
const POINTING = /^\s*(?:it|this|that|das|diese|all of it)(?: file| document| one)?[.!?\s]*$/i;

/** How far back in a chat "this file" can point. */
const LAST_MESSAGES = 100;
const LAST_FILES = 500;
/** Longer ones would take minutes to come, and hours to read. */
const LONGEST_SHOWN = 200_000;

/** Whether the words ask for a file. Without them, only its exact name does. */
function isFile(text: string): boolean {
  const what = SHOW.exec(text.trim())?.groups?.what;
  return what !== undefined && (FILE.test(what) || POINTING.test(what));
}

const spaced = (text: string) =>
  ` ${text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()} `;

/** The file that is named, else one on the subject that is, else the one that was added last in this chat. */
function findFile({ question: { chat, message }, account, text }: Request, { chats, files }: Sources): StoredFile | undefined {
  const recent = files.recent(account, LAST_FILES);
  const what = spaced(SHOW.exec(text.trim())?.groups?.what ?? '');
  const withoutType = (name: string) => spaced(name.replace(/\.\w+$/, ''));
  if (!isFile(text)) return recent.find(({ name }) => what.replace(/^ (?:the|my) /, ' ') === withoutType(name));
  const named = recent.find(({ name }) => what.includes(spaced(name))) ?? recent.find(({ name }) => what.includes(withoutType(name)));
  if (named) return named;
  const subject = wordsOf(text).filter((word) => !POINTING_WORD.test(word));
  if (subject.length > 0) return files.find(account, files.texts.search(account, subject, 1)[0]?.fileId ?? '');
  const messages = [message, ...chats.messages.recent(chat, LAST_MESSAGES, Number(message.id))];
  const ids = messages.flatMap(({ refer }) => refer?.resourceIds.toReversed() ?? []);
  return ids.map((id) => files.find(account, id)).find((file) => file !== undefined);
}

/** "Show me this file" */
export const showFile: Order = {
  isMeant: (text) => isFile(text) || /^\s*show me /i.test(text),
  carryOut: async (request, sources, reply) => {
    const file = findFile(request, sources);
    if (!file) {
      const isPointed = POINTING.test(SHOW.exec(request.text.trim())?.groups?.what ?? '');
      if (isPointed) await reply.write('There is no file in this chat yet. Add one, or tell me its name.');
      return isPointed;
    }
    const text = await withStep(reply, { name: 'read_file', title: `Reading ${file.name}` }, () =>
      sources.files.readText(request.account, file),
    );
    if (text === undefined) await reply.write(`I have ${fileLink(file)}, but ${unreadable(file)}.`);
    else if (text.length > LONGEST_SHOWN) await reply.write(`${fileLink(file)} is too long to show here.`);
    else if (text.trim() === '') await reply.write(`${fileLink(file)} is empty.`);
    else await reply.write(wholeText(file.name, text));
    return true;
  },
};
