import * as v from 'valibot';
import { createLogger } from '../../common/logger.ts';
import { ABOUT_YOU_EDIT_PATH, ABOUT_YOU_PATH } from '../../common/server/api/memory-document.ts';
import type { ChatMessage } from '../../common/services/chat/chat.ts';
import type { ServiceContext } from '../context.ts';
import { boolean, integer, requiredText, text } from '../input.ts';
import { isQuestion, wordsIn, wordsOf } from '../language/language.ts';
import { fold } from '../language/stem.ts';
import { catchUp } from '../store.ts';
import type { KnownFact } from './about-you.ts';
import type { Origin } from './documents.ts';
import { learnFromMeetings, sessionOf } from './heard-facts.ts';
import { inFull } from './in-full.ts';
import { isInOwnWords } from './own-words.ts';
import { factsIn, maybeFactsIn } from './personal-facts.ts';
import { saysSomething } from './remembered.ts';
import { isCorrection, takesBack } from './taken-back.ts';

const logger = createLogger('service');

const Edit = v.variant('action', [
  v.object({ action: v.literal('replace'), text, rev: text }),
  v.object({ action: v.literal('resolve'), profile_id: requiredText, accept: boolean, rev: text }),
]);

/** For changes of a document that come from elsewhere while somebody edits it. */
const OutsideChange = v.object({ account: integer, text });

const OLD_ROLES = "SELECT account, role FROM onboarding WHERE role <> ''";
/** Without those that the user wanted forgotten. */
const OLD_NOTES = 'SELECT account, CAST(id AS TEXT) AS id, text, created_at AS createAt FROM chat_message WHERE is_note = 1 ORDER BY id';

/** The message of the only fact that a question may have asked for: people put right what they are told, too. */
function answerTo(question: string, facts: readonly KnownFact[]): Pick<ChatMessage, 'id' | 'text'> | undefined {
  const words = wordsOf(question);
  const held = words.length > 0 ? facts.filter(({ text }) => wordsIn(text, words, false).length === words.length) : [];
  // "My birthday" is nobody else's.
  const [mine = ''] = /(?<!\p{L})my \p{L}+/iu.exec(question) ?? [];
  const own = held.filter(({ text }) => mine && fold(text).includes(fold(mine)));
  const [found, ...others] = own.length > 0 ? own : held;
  const [id = ''] = found?.message.split(' ') ?? [];
  return found && id && others.length === 0 ? { id, text: found.text } : undefined;
}

/** What Zelu knows about the user, who can read and change it. */
export function aboutYou(context: ServiceContext): void {
  const { store, agent, api, chats, identity, languages, aboutYou, reader } = context;
  const isThere = store.prepare<[string, number], number>('SELECT 1 FROM chat_message WHERE id = ? AND account = ?').pluck();
  const hear = (account: number, message: Pick<ChatMessage, 'id' | 'text' | 'createAt'>) => {
    const { id, createAt } = message;
    const text = inFull(message.text);
    const origin = { date: createAt, source: 'chat', source_label: '', message: id };
    const { nickname = '', email } = identity.accounts.profile(account);
    // Nobody has chosen a name that only repeats the address.
    const names = fold(email).startsWith(fold(nickname)) ? [] : [nickname, email];
    const facts = factsIn(text, names);
    const [before] = chats.messages.near(account, message, 'before');
    const isOwn = isInOwnWords(text, names);
    const said = facts.map((fact) => fact.text);
    const isAnswer = isOwn && before !== undefined && !before.isNote && isQuestion(before.text);
    const earlier = isAnswer ? answerTo(before.text, aboutYou.facts(account)) : before?.isNote ? before : undefined;
    const answered = isOwn && earlier && takesBack(text, earlier.text) ? earlier.id : undefined;
    const left = isOwn ? aboutYou.correct(account, text, said, origin, answered) : undefined;
    // Whoever finds what was told has to find what holds in its place, and whoever reads it on a page can ask for it.
    if (answered || left || facts.length > 0) chats.messages.remember(message);
    const isRight = isOwn && isCorrection(text);
    for (const fact of facts) if (!left || left.includes(fact.text)) aboutYou.learn(account, fact.text, fact.section, origin, isRight);
    const unsure = maybeFactsIn(text, names);
    if (unsure.length > 0)
      readOn(account, id, unsure, origin).catch((failure) => logger.warn('What was to be remembered could not be read:', failure));
  };
  const readOn = async (account: number, message: string, texts: readonly string[], origin: Origin) => {
    const read = await reader.read(texts);
    // Meanwhile, its chat may have gone.
    if (!isThere.get(message, account)) return;
    const said = texts.filter((_, at) => saysSomething(read[at] ?? []));
    if (said.length > 0) chats.messages.remember({ id: message });
    for (const text of said) aboutYou.learn(account, text, 'notes', origin);
  };
  chats.messages.writeAlso(({ account }, message) => hear(account, message));
  learnFromMeetings(context);
  chats.clearAlso((chat) => {
    const isGone = (message: string) => message === sessionOf(chat.id) || chats.messages.find(chat, message) !== undefined;
    aboutYou.forgetMessages(chat.account, isGone);
  });
  catchUp(store, 'what was told before about you', () => {
    const roles = store.prepare<[], { readonly account: number; readonly role: string }>(OLD_ROLES).all();
    for (const { account, role } of roles) languages.speakTo(account, () => aboutYou.learnRole(account, role));
    const notes = store.prepare<[], ChatMessage & { readonly account: number }>(OLD_NOTES).all();
    for (const note of notes) languages.speakTo(note.account, () => hear(note.account, note));
  });
  catchUp(store, 'what deleted chats had told about you', () => {
    for (const account of store.prepare<[], number>('SELECT id FROM account').pluck().all())
      aboutYou.forgetMessages(account, (message) => isThere.get(message, account) === undefined);
  });

  agent
    .on(`POST ${ABOUT_YOU_PATH}`, ({ account }) => aboutYou.read(account))
    .on(`POST ${ABOUT_YOU_EDIT_PATH}`, Edit, ({ account, body }) =>
      body.action === 'replace'
        ? aboutYou.replace(account, body.text, body.rev)
        : aboutYou.resolve(account, body.profile_id, body.accept, body.rev),
    );
  api.onPrivate('POST /control/about-you', OutsideChange, ({ body: { account, text } }) =>
    aboutYou.replace(account, text, aboutYou.read(account).rev),
  );
}
