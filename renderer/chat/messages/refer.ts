/*
 * Translates what a message refers to between the page's snake_case record and the service's
 * camelCase one. `messageReference` reads a stored reference and parses its JSON texts into
 * values; `sendReference` goes the other way, turns those values into texts and merges in the
 * newly attached files. A field added to one direction usually needs its counterpart in the other.
 */
import type { ZeluMethods } from '../../../bridge/contract.ts';
import { parseJson, withoutAbsent } from '../../../common/loose-values.ts';
import { isRecord } from '../../../common/server/answers.ts';
import type { ChatMessageReference } from '../../../common/services/chat/chat.ts';
import type { HomeContent, MessageRefer } from '../../workspace/chat-records.ts';
import { HOME_CONTENT_KINDS } from '../../workspace/chat-records.ts';

/**
 * Taken from the bridge method's own parameter, so the `satisfies` checks below stop compiling
 * when the two drift apart.
 */
type SendReference = NonNullable<Parameters<ZeluMethods['chat']['sendMessage']>[0]['refer']>;

/** A copy, so that the caller may go on to change the original. */
export const snapshotChatRefer = <R extends MessageRefer | undefined>(refer: R): R => structuredClone(refer);

export function homeContent(json: string | undefined): HomeContent | undefined {
  const content = json ? parseJson(json) : undefined;
  // Only `kind` is checked; the cast takes the other fields as they come.
  return isRecord(content) && HOME_CONTENT_KINDS.some((kind) => kind === content.kind) ? (content as HomeContent) : undefined;
}

/** What a stored message refers to. */
export function messageReference(refer: ChatMessageReference | undefined): MessageRefer | undefined {
  if (!refer) return undefined;
  const { view, editor, routineIds, outputIds } = refer;
  // Empty routine and output lists are left out, whereas the other lists stay even when empty. A
  // missing `skill_edit_id` becomes null here, and `sendReference` turns null back into absent.
  return withoutAbsent({
    quoted_text: refer.quotedText,
    home_content: homeContent(refer.homeContentJson),
    resource_ids: refer.resourceIds,
    todo_ids: refer.todoIds,
    task_ids: refer.taskIds,
    routine_ids: routineIds.length > 0 ? routineIds : undefined,
    output_ids: outputIds.length > 0 ? outputIds : undefined,
    topic_ids: refer.topicIds,
    event_ids: refer.eventIds,
    profile_ids: refer.profileIds,
    skill_ids: refer.skillIds,
    skill_edit_id: refer.skillEditId ?? null,
    view: view && { page: view.page, snapshot: parseJson(view.snapshotJson) },
    editor: editor && { view: parseJson(editor.viewJson), selection: parseJson(editor.selectionJson), quick_action: editor.quickAction },
  });
}

/**
 * `JSON.stringify` returns undefined for undefined, and the fallback keeps the result a string.
 */
const toJson = (value: unknown) => JSON.stringify(value) ?? 'null';

/** What a new message refers to, as it travels. A list travels also when it is empty, an absent one doesn't. */
export function sendReference({ refer, resourceIds }: { refer?: MessageRefer; resourceIds: readonly string[] }) {
  // A Set keeps the first place of each id: `a, b` with `b, c` gives `a, b, c`.
  const resources = [...new Set([...(refer?.resource_ids ?? []), ...resourceIds])];
  // Without a `refer`, no files means no reference at all; with one, `resourceIds` travels even
  // when empty.
  if (!refer) return resources.length > 0 ? ({ resourceIds: resources } satisfies SendReference) : undefined;
  const { home_content: content, view, editor } = refer;
  return withoutAbsent({
    homeContentJson: content && toJson(content),
    quotedText: refer.quoted_text,
    resourceIds: resources,
    todoIds: refer.todo_ids,
    taskIds: refer.task_ids,
    routineIds: refer.routine_ids,
    outputIds: refer.output_ids,
    topicIds: refer.topic_ids,
    eventIds: refer.event_ids,
    profileIds: refer.profile_ids,
    skillIds: refer.skill_ids,
    skillEditId: refer.skill_edit_id ?? undefined,
    view: view ? { page: view.page, snapshotJson: toJson(view.snapshot) } : undefined,
    editor: editor
      ? { viewJson: toJson(editor.view), selectionJson: toJson(editor.selection), quickAction: editor.quick_action }
      : undefined,
  }) satisfies SendReference;
}
