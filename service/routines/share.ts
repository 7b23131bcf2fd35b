import { setTimeout as sleep } from 'node:timers/promises';
import { object } from 'valibot';
import type { RoutineShareLink, RoutineSharePreview, SharedRoutine, SharedRoutineRecipient } from '../../common/server/api/share.ts';
import { ERR_SHARE_TARGET_INVALID, ERROR_SHARE_GONE } from '../../common/server/errors.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { requiredText } from '../input.ts';
import { shareUrl } from '../sharing/links.ts';
import { peopleNamedIn, personalDetails } from './personal-details.ts';
import { writeInstructions } from './read-instructions.ts';
import { nameOf } from './read-work.ts';
import { copyOf, lacksWords, type SharedCopy, toSnapshot } from './shared-copy.ts';
import type { Basis, PreparedCopy } from './shares.ts';

/** How users give a copy of a routine away, and turn on what somebody else gave them. */

const Previewed = object({ routine_id: requiredText });
const Enabled = object({ token: requiredText });

interface Sharable extends SharedCopy {
  /** A copy that was prepared before one of these has changed can't be shared any more. */
  readonly basis: Basis;
}

/** What can be shared: a routine that somebody has turned on. Those of the makers everybody has. */
function sharable({ routines }: ServiceContext, account: number, id: string): Sharable | undefined {
  const [routine, instructions] = [routines.find(account, id), routines.instructionsOf(account, id)];
  if (!routine || !instructions || routine.isBuiltin || !['active', 'paused'].includes(routine.status)) return undefined;
  const { name, tagline, icon, triggerText } = routine;
  return { name, tagline, icon, plan: instructions.plan, basis: [name, triggerText, instructions.goal] };
}

/** While others see a copy already, the owner sees the same one. */
function previewOf(context: ServiceContext, account: number, id: string): RoutineSharePreview {
  const { people, routines } = context;
  const routine = sharable(context, account, id);
  if (!routine) throw new ApiFailure(NOT_FOUND, 'there is no such routine');
  const linked = routines.shares.linked(id);
  if (linked) {
    const { copy, key } = linked;
    // The owner is about to copy it again.
    routines.shares.renew(key);
    return { snapshot_id: copy.id, snapshot: toSnapshot(copy.content), shared: true, existing_link: linkOf(context, key) };
  }
  const { name, plan, basis } = routine;
  // The user may know people of whom the account doesn't. Names that Zelu gives begin with a capital, whoever they are about.
  const own = name === nameOf(plan).name ? '' : name;
  const named = [own, plan.words ?? ''].flatMap(peopleNamedIn);
  const isPersonal = personalDetails([...people.names(account), ...named]);
  const copy = routines.shares.prepare(account, id, copyOf(routine, isPersonal), basis);
  return { snapshot_id: copy.id, snapshot: toSnapshot(copy.content), shared: false, existing_link: null };
}

const linkOf = (context: ServiceContext, key: string): RoutineShareLink => ({ share_url: shareUrl(context, 'routine', key) });

/** Has the owner's windows read what is shared. */
const tellOwner = ({ broker }: ServiceContext, account: number, id: string) => broker.emit(account, 'sidekick', 'cardUi', id);

/** Links to a copy that the owner has seen. */
export function shareRoutine(context: ServiceContext, account: number, snapshot: string): RoutineShareLink {
  const { broker, routines } = context;
  const copy = routines.shares.find(account, snapshot, (id) => sharable(context, account, id)?.basis);
  if (!copy) throw new ApiFailure(ERR_SHARE_TARGET_INVALID, 'the routine has changed since');
  const known = routines.shares.linked(String(copy.routine));
  if (known?.copy.id === copy.id) return linkOf(context, known.key);
  return broker.commit(() => {
    const { key } = routines.shares.link(copy);
    tellOwner(context, account, String(copy.routine));
    return linkOf(context, key);
  });
}

/** What somebody has of a copy. The owner has the routine itself, unless they deleted it and took the copy in its place. */
function recipientOf({ chats, routines }: ServiceContext, account: number, copy: PreparedCopy): SharedRoutineRecipient {
  const { routine, chat } = routines.shares.received(account, copy) ?? { routine: copy.routine, chat: 0 };
  const { id = '', status = 'closed' } = routines.find(account, String(routine)) ?? {};
  if (status === 'active' || status === 'paused') return { routine_status: 'added', added_routine_id: id };
  // A chat that was deleted meanwhile asks nothing any more.
  return { routine_status: '', ...(status === 'draft' && chat && chats.find(account, chat)?.is_listed && { chat_id: chat }) };
}

/** Makes a routine of a copy, or begins the chat that asks for its words. Whoever has it already gets what they have. */
function enable(context: ServiceContext, account: number, copy: PreparedCopy): SharedRoutineRecipient {
  const { broker, chats, routineEntryPoints, routines } = context;
  const known = recipientOf(context, account, copy);
  if (known.added_routine_id || known.chat_id) return known;
  const { plan, ...texts } = copy.content;
  const isOpen = lacksWords(plan);
  return broker.commit(() => {
    const { id } = routines.create(
      account,
      { ...texts, plan, goal: writeInstructions(plan) },
      crypto.randomUUID(),
      isOpen ? 'draft' : 'active',
    );
    if (!isOpen) {
      routines.shares.receive(account, copy, { routine: Number(id), chat: 0 });
      return { routine_status: 'added', added_routine_id: id };
    }
    const chat = chats.create(account, { type: 'main_chat', title: texts.name, isListed: true });
    const question = plan.jobs.includes('reminder') ? 'What shall I remind you of?' : 'What shall I keep an eye on for you?';
    const { id: message } = chats.messages.say(chat, { text: question });
    routineEntryPoints.note(chat, { message: Number(message), template: '', draft: Number(id) });
    routines.shares.receive(account, copy, { routine: Number(id), chat: chat.id });
    return { routine_status: '', chat_id: chat.id };
  });
}

export function routineSharing(context: ServiceContext): void {
  const { api, broker, control, routines } = context;
  const open = (key: string): PreparedCopy => {
    const copy = routines.shares.opened(key);
    if (!copy) throw new ApiFailure(ERROR_SHARE_GONE, 'this routine is no longer shared', { status: 410 });
    return copy;
  };
  api
    .on('POST /share/routine/preview', Previewed, async ({ account, body: { routine_id: id } }) => {
      await sleep(control.take<number>('previewDelay') ?? 0);
      return previewOf(context, account, id);
    })
    .on('POST /share/routine/chat', Enabled, ({ account, body: { token } }) => enable(context, account, open(token)))
    .on('GET /share/:token', ({ account, params: { token = '' } }): SharedRoutine => {
      const copy = open(token);
      return { type: 'routine', snapshot: toSnapshot(copy.content), recipient: recipientOf(context, account, copy) };
    })
    .on('DELETE /share/routine/:id', ({ account, params: { id = '' } }) =>
      broker.commit(() => {
        routines.shares.stop(account, id);
        tellOwner(context, account, id);
        return { shared: false };
      }),
    );
}
