/*
 * Gathers what an account has on a text from topics, skills and memories, and brings it all into
 * one result shape. Memories pass through a conversion that looks up their file, while topics and
 * skills are mapped in place. The groups are then joined in a fixed order, and the scopes are
 * applied last, so a narrow scope still runs every search.
 */
import type { ServiceContext } from '../context.ts';
import { say, sayAsPages } from '../i18n/texts.ts';
import { fold } from '../language/stem.ts';
import { type Memory, searchMemory } from '../outside-agents/memory.ts';

const MOST_TOPICS = 8;
/** Where it was found: topics, files and skills have pages; all else is something that has happened. */
type Scope = 'topic' | 'file' | 'skill' | 'event';

interface Result {
  readonly result_id: string;
  readonly matched_scope: Scope;
  readonly title: string;
  readonly snippet: string;
  /** In seconds. */
  readonly updated_at?: number;
  readonly source: { readonly file_id?: string };
  readonly object_ref: { readonly object_id: string; readonly file_id?: string };
}

/**
 * Keyed by the part of a memory's id before the slash. These are functions, so the wording is
 * looked up for each result and not once at loading.
 */
const TITLES: Readonly<Record<string, () => string>> = {
  message: () => say('memory.found.note'),
  session: () => say('memory.found.meeting'),
  recap: () => say('memory.found.recap'),
  capture: () => say('memory.found.capture'),
  todo: () => sayAsPages('chat.reference.todo'),
  fact: () => sayAsPages('chat.reference.aboutYou'),
};

function toResult({ ref_id: id, text, date }: Memory, account: number, { files }: Pick<ServiceContext, 'files'>): Result {
  const [kind = '', ref = ''] = id.split('/');
  // An id "file/7" gives kind "file" and ref "7". If no such file is found for the account, the
  // result becomes an event with an empty title, since TITLES has no entry for files.
  const file = kind === 'file' ? files.find(account, ref) : undefined;
  const named = file ? { file_id: file.id } : {};
  return {
    result_id: id,
    matched_scope: file ? 'file' : 'event',
    title: file?.name ?? TITLES[kind]?.() ?? '',
    snippet: text,
    updated_at: Math.floor(new Date(date).getTime() / 1000),
    source: named,
    object_ref: { object_id: ref, ...named },
  };
}

/** All that the assistant remembers of a text. What has a page comes first. */
export async function searchAll(context: ServiceContext, account: number, query: string, scopes: readonly string[]): Promise<Result[]> {
  // The folded text serves the blank check and the skill titles; topics and memories get the query
  // as it was typed.
  const wanted = fold(query.trim());
  if (!wanted) return [];
  const topics = context.topics.list(account, MOST_TOPICS, query).map(({ id, title, active_at }): Result => {
    const object_id = String(id);
    const ids = { result_id: `topic/${object_id}`, object_ref: { object_id } };
    return { ...ids, matched_scope: 'topic', title, snippet: '', updated_at: active_at, source: {} };
  });
  const skills = context.skills
    .list(account)
    .filter(({ title }) => fold(title).includes(wanted))
    .map(({ id, title, summary }): Result => {
      return { result_id: `skill/${id}`, matched_scope: 'skill', title, snippet: summary, source: {}, object_ref: { object_id: id } };
    });
  // People have a list of their own, which is searched by name.
  const memories = (await searchMemory(context, account, query)).filter(({ ref_id: id }) => !id.startsWith('person/'));
  const found = memories.map((memory) => toResult(memory, account, context));
  const isFile = ({ matched_scope }: Result) => matched_scope === 'file';
  const all = [...topics, ...found.filter(isFile), ...skills, ...found.filter((result) => !isFile(result))];
  // Singular and plural both count: "file" and "files" select the same results. An empty list of
  // scopes selects nothing.
  return scopes.includes('all') ? all : all.filter(({ matched_scope: scope }) => scopes.includes(scope) || scopes.includes(`${scope}s`));
}
