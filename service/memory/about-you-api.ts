import * as v from 'valibot';
import { ABOUT_YOU_EDIT_PATH, ABOUT_YOU_PATH } from '../../common/server/api/memory-document.ts';
import type { ChatMessage } from '../../common/services/chat/chat.ts';
import type { ServiceContext } from '../context.ts';
import { boolean, integer, requiredText, text } from '../input.ts';
import { catchUp } from '../store.ts';
import { factsIn } from './personal-facts.ts';

const Edit = v.variant('action', [
  v.object({ action: v.literal('replace'), text, rev: text }),
  v.object({ action: v.literal('resolve'), profile_id: requiredText, accept: boolean, rev: text }),
]);

/** For changes of a document that come from elsewhere while somebody edits it. */
const OutsideChange = v.object({ account: integer, text });

const OLD_ROLES = "SELECT account, role FROM onboarding WHERE role <> ''";
/** Without those that the user wanted forgotten. */
const OLD_NOTES = 'SELECT account, CAST(id AS TEXT) AS id, text, created_at AS createAt FROM chat_message WHERE is_note = 1 ORDER BY id';

/** What Zelu knows about the user, who can read and change it. */
export function aboutYou({ store, agent, api, chats, aboutYou }: ServiceContext): void {
  const hear = (account: number, { id, text, createAt }: Pick<ChatMessage, 'id' | 'text' | 'createAt'>) => {
    const origin = { date: createAt, source: 'chat', source_label: '', message: id };
    for (const fact of factsIn(text)) aboutYou.learn(account, fact.text, fact.section, origin);
  };
  chats.messages.writeAlso(({ account }, message) => hear(account, message));
  chats.messages.noteAlso((account, id) => {
    if (chats.messages.note(account, id) === undefined) aboutYou.forgetMessage(account, id);
  });
  catchUp(store, 'what was told before about you', () => {
    const roles = store.prepare<[], { readonly account: number; readonly role: string }>(OLD_ROLES).all();
    for (const { account, role } of roles) aboutYou.learnRole(account, role);
    const notes = store.prepare<[], ChatMessage & { readonly account: number }>(OLD_NOTES).all();
    for (const note of notes) hear(note.account, note);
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
