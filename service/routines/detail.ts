/*
 * Builds a page of what a routine has made. outputGroupsOf reads the stored outputs run by run,
 * and toOutput joins each with the chat message, file or to-do that it refers to, looked up for
 * the output's own account. Where one of these isn't found its fields stay unset, and title and id
 * fall back to what the stored output itself holds.
 */
import { RoutineOutput, RoutineOutputGroup, RoutineResource } from '../../common/services/routine/routine.ts';
import type { ServiceContext } from '../context.ts';
import type { StoredFile } from '../files/files.ts';
import { type Output, quoteOf, runIdOf } from './outputs.ts';

export type Sources = Pick<ServiceContext, 'chats' | 'files' | 'routines' | 'todos'>;

/**
 * Questions and mentions go out under the same type. The Record makes the compiler ask for an
 * entry when Output gains a type.
 */
const TYPES: Readonly<Record<Output['type'], string>> = {
  todo: 'todo',
  question: 'listening_message',
  mention: 'listening_message',
  message: 'chat',
  file: 'artifact',
};

const toResource = ({ id, name, type, size, created_at, updated_at }: StoredFile): RoutineResource =>
  RoutineResource.create({ id, name, resourceType: type, sizeBytes: size, createdAt: created_at, updatedAt: updated_at });

export function toOutput(output: Output, { chats, files, todos }: Sources): RoutineOutput {
  const { id, account, routine, type, object_id, message: msgId, created_at: createdAt } = output;
  const chat = chats.findOfRoutine(account, String(routine));
  const message = chat && msgId !== null ? chats.messages.find(chat, String(msgId)) : undefined;
  const file = type === 'file' ? files.find(account, object_id) : undefined;
  const [todo] = type === 'todo' ? todos.some(account, [object_id]) : [];
  const outputId = String(id);
  // An empty object_id gives way to the message's id, and that to the output's own. The chat's
  // fields are set only if the message was found.
  return RoutineOutput.create({
    outputId,
    type: TYPES[type],
    id: object_id || message?.id || outputId,
    title: file?.name ?? todo?.content ?? quoteOf(output),
    markdown: message?.text,
    cardsJson: message?.cardsJson,
    ...(message && { chatId: chat?.id, msgId: msgId ?? undefined, chatType: chat?.type }),
    createdAt,
    resource: file && toResource(file),
    runId: runIdOf(output),
    viewedWatermark: { runId: runIdOf(output), outputId },
  });
}

/** What a routine has brought forth, a group for each run. The newest comes first. */
export function outputGroupsOf(account: number, routine: string, limit: number, offset: number, sources: Sources) {
  // One run more than asked for is read, only to learn whether another page follows: with a limit
  // of 2 and three runs, three are read, two are told and hasMore is true.
  const runs = sources.routines.outputs.runsOf(account, routine, limit + 1, offset);
  const groups = runs.slice(0, limit).map((outputs) => {
    const items = outputs.map((output) => toOutput(output, sources));
    // The group takes its run and watermark from its last output, but its time from the first.
    const { runId, viewedWatermark } = items.at(-1) ?? {};
    return RoutineOutputGroup.create({ groupId: runId, runId, triggeredAt: items[0]?.createdAt, items, viewedWatermark });
  });
  return { outputs: groups, limit, offset, hasMore: runs.length > limit };
}
