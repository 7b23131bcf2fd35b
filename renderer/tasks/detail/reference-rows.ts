/*
 * Builds the rows that tell what a task is about and what it has made, out of ids and records
 * whose fields may be missing or malformed. For what it is about, referenceRowsFromIds first looks
 * for a Gmail connector, then sends each remaining id through referenceRowFromId, which finds what
 * the id opens and asks the given resolver for a title. That resolver comes from
 * referenceTitleResolver, which tries the known titles before the facts in the refer context. What
 * the task has made comes from its full resources, or from bare ids while only the list's record
 * is there. Nothing here keeps state between calls.
 */
import { i18n } from '../../../common/i18n/i18n.ts';
import { isRecord, type JsonRecord, listOf, lookUp, recordOf, textOf } from '../../../common/loose-values.ts';
import type { TaskDetailRecord, TaskRecord } from '../../../common/server/api/tasks.ts';
import { formatRelativeTime } from '../../ui/relative-time.ts';
import { humanize } from '../task-card-readers.ts';
import type { ReferenceRow, ReferenceTarget } from './task-item.ts';
import { numberOf } from './task-records.ts';

/** What a task has made, and what it is about. */

export type Titles = ReadonlyMap<string, string>;

/** What the kinds of ids open. Others are listed, but open nothing. */
const REFER_ID_KINDS: Readonly<Record<string, ReferenceTarget['kind']>> = {
  task_id: 'task',
  parent_task_id: 'task',
  topic_id: 'topic',
  topic: 'topic',
  file_id: 'file',
  artifact_id: 'file',
  person_id: 'people',
  people_id: 'people',
  skill_id: 'skill',
  profile_id: 'about-you',
  about_you_id: 'about-you',
};

/**
 * The first value that textOf doesn't turn into the empty text. With '' and 'a.pdf' it gives
 * 'a.pdf', with nothing usable ''.
 */
export const firstOf = (...values: readonly unknown[]): string => values.map(textOf).find(Boolean) ?? '';

// Titles

export interface ReferenceTitles {
  readonly cardTopic: { readonly id: string; readonly label: string };
  readonly fileTitleById: Titles;
  readonly taskTitleById: Titles;
  readonly topicTitleById: Titles;
  /** Facts about one of the things that the task refers to. */
  readonly referContext: JsonRecord;
}

type ResolveTitle = (kind: ReferenceTarget['kind'], id: string) => string;

/** Finds what things are called; the empty text where nothing says so. */
export function referenceTitleResolver(titles: ReferenceTitles): ResolveTitle {
  return (kind, id) => {
    switch (kind) {
      case 'task':
        return textOf(titles.taskTitleById.get(id));
      case 'file':
        return textOf(titles.fileTitleById.get(id)) || fileTitleInContext(titles.referContext, id);
      case 'topic':
        return textOf(titles.topicTitleById.get(id)) || topicTitleNearby(titles, id);
      // People, skills and the rest have no titles here, so their rows fall back to the id.
      default:
        return '';
    }
  };
}

/**
 * The context describes a single file, so its name counts only when one of its ids is the one
 * asked for, or when it carries no id at all. With file_id 'f1', asking for 'f2' gives '', since
 * the name would otherwise land on the wrong file.
 */
function fileTitleInContext({ file_id, resource_id, artifact_id, file_name, name }: JsonRecord, id: string): string {
  const ids = [file_id, resource_id, artifact_id].map(textOf).filter(Boolean);
  return ids.length > 0 && !ids.includes(id) ? '' : firstOf(file_name, name);
}

/**
 * The card's label goes before the context's title. An empty topic id counts as a match, while a
 * different one rules that source out.
 */
function topicTitleNearby({ cardTopic, referContext }: ReferenceTitles, id: string): string {
  const isMeant = (topicId: string) => !topicId || topicId === id;
  if (cardTopic.label && isMeant(cardTopic.id)) return cardTopic.label;
  return isMeant(textOf(referContext.topic_id)) ? textOf(referContext.topic_title) : '';
}

// What the task is about

export function referenceRowsFromIds(referIds: unknown, resolveTitle: ResolveTitle, referContext: JsonRecord): ReferenceRow[] {
  const ids = recordOf(referIds);
  // Found before the other rows, because it decides whether the connector and message ids are left
  // out below. Without it they are listed like any other id.
  const gmail = gmailReferenceRow(ids, referContext);
  const rows = Object.entries(ids)
    .filter(([kind]) => !gmail || !isGmailInternalReferenceKind(kind))
    .flatMap(([kind, value]) => referenceRowFromId(kind, value, resolveTitle) ?? []);
  return gmail ? [gmail, ...rows] : rows;
}

/**
 * An id that reads as empty gives undefined, which the caller's flatMap drops. A kind that isn't
 * in the table still gets a row, with the id as title and no target.
 */
export function referenceRowFromId(kind: string, value: unknown, resolveTitle: ResolveTitle): ReferenceRow | undefined {
  const id = textOf(value);
  if (!id) return undefined;
  const target = referenceTarget(kind, id);
  return { icon: 'target', title: (target && resolveTitle(target.kind, id)) || id, meta: humanize(kind), target };
}

export function referenceTarget(kind: string, id: string): ReferenceTarget | undefined {
  const opened = lookUp(REFER_ID_KINDS, kind);
  return opened && { kind: opened, id };
}

/** One row for the message, in place of one for each of its ids. */
export function gmailReferenceRow(referIds: JsonRecord, { subject, title }: JsonRecord): ReferenceRow | undefined {
  const connector = gmailConnectorName(referIds);
  if (!connector) return undefined;
  return { icon: 'target', title: humanize(connector), meta: firstOf(subject, title) || i18n.t('task.scene.connector') };
}

/**
 * Compares without regard to case but returns the name as it was written, so 'GMAIL' stays
 * 'GMAIL'. Any other connector gives the empty text, and so no Gmail row.
 */
export function gmailConnectorName({ connector }: JsonRecord): string {
  const name = textOf(connector);
  return name.toLowerCase() === 'gmail' ? name : '';
}

/**
 * Takes 'thread_id' and 'gmail_message_id' in any case, but 'connector' only in lower case. The
 * pattern covers the whole kind, so 'topic_id' doesn't match.
 */
export const isGmailInternalReferenceKind = (kind: string): boolean =>
  kind === 'connector' || /^(?:gmail_)?(?:thread|message|email|handler)_id$/i.test(kind);

// What the task has made

export const detailArtifactRows = ({ resources }: TaskDetailRecord, locale: string): ReferenceRow[] =>
  listOf(resources)
    .filter(isRecord)
    .map(({ id_str, name, res_type, update_at, url }) => {
      const id = textOf(id_str);
      // Only an absent name marks a resource as missing; an empty one still makes a full row. The
      // row for a missing resource has no target, so it opens nothing.
      if (name === undefined) return { icon: 'file-text', title: id, meta: i18n.t('task.detail.missingResource') };
      const [resType, address, title] = [textOf(res_type), textOf(url), textOf(name)];
      return {
        icon: 'file-text',
        title,
        meta: compactText([resType, formatRelativeTime(numberOf(update_at), locale)]),
        url: address,
        resType,
        isImage: isImageResource(resType, address, title),
        target: { kind: 'resource', id },
      };
    });

/** What is known before the task has been read whole. */
export const listBackedArtifactRows = ({ output_resource_id_strs }: TaskRecord): ReferenceRow[] =>
  listOf(output_resource_id_strs)
    .map(textOf)
    .filter(Boolean)
    .map((id) => ({ icon: 'file-text', title: id, meta: i18n.t('tasks.detail.artifacts'), target: { kind: 'resource', id } }));

/**
 * Drops blank parts so that no separator is left dangling: 'pdf' and '' give 'pdf'. When all are
 * blank the result is undefined, not an empty text.
 */
export const compactText = (parts: readonly string[]): string | undefined => parts.filter((part) => part.trim()).join(' · ') || undefined;

/**
 * Allows a query or fragment after the extension: 'a.PNG?x=1' matches, 'a.png.zip' doesn't.
 * Without the g flag, test keeps no position between calls, so the one pattern can be shared.
 */
export const IMAGE_EXTENSION = /\.(?:png|jpe?g|gif|webp|heic|heif|bmp|avif)(?:[?#].*)?$/i;

export function isImageResource(resType: string, url: string, name: string): boolean {
  const type = resType.toLowerCase();
  // Any one sign is enough, so a file with an empty type still counts as an image when its name is
  // 'cat.heic'.
  return type.startsWith('image') || type.includes('/image') || [url, name].some((text) => IMAGE_EXTENSION.test(text));
}
