import { lookup } from 'mrmime';
import * as v from 'valibot';
import { fold, withRelated, wordsOf } from '../assistant/language.ts';
import { passageOf, sentencesOfFile } from '../assistant/passage.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_IMPLEMENTED } from '../http.ts';
import { optionalText, text } from '../input.ts';
import { migrate, type Store } from '../store.ts';
import type { Files, StoredFile } from './files.ts';

/** The list of an account's files, as the memory and the search show it. */

const MIGRATIONS = ['CREATE INDEX resource_by_change ON resource (account, updated_at)'];

const MAX_LIMIT = 200;
const CURSOR = /^(\d{1,15})-(\d{1,15})$/;

const ListRequest = v.object({
  tab: v.optional(text, 'recent'),
  query: v.optional(text, ''),
  sort: v.optional(text, 'updated_at_desc'),
  cursor: v.pipe(
    optionalText,
    v.check((cursor) => !cursor || CURSOR.test(cursor), '"%s" is no cursor'),
  ),
  limit: v.optional(v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(MAX_LIMIT)), 50),
});

export interface FileQuery {
  readonly query: string;
  readonly limit: number;
  /** Where the page before has ended. */
  readonly cursor?: string | undefined;
}

type ListedFile = StoredFile & { readonly rowid: number };

/** A page of the files that were changed last, of those only that hold each word of the query in their name or text. */
export function listFiles(store: Store, { texts }: Pick<Files, 'texts'>, account: number, { query, limit, cursor }: FileQuery) {
  const words = wordsOf(query);
  // What holds only words such as "the" can still be part of a name.
  const needles = words.length > 0 ? words : [query.trim()];
  const holders = words.map((word) => texts.holding(account, withRelated([word])));
  const fits = ({ id, name }: ListedFile) => {
    const folded = fold(name);
    return needles.every((needle, index) => folded.includes(fold(needle)) || holders[index]?.has(id));
  };

  const [, time = Number.MAX_SAFE_INTEGER, rowid = 0] = CURSOR.exec(cursor ?? '') ?? [];
  const rows = store.prepare<[number, number, number], ListedFile>(
    `SELECT rowid, * FROM resource WHERE account = ? AND (updated_at, rowid) < (?, ?) ORDER BY updated_at DESC, rowid DESC`,
  );
  const found: ListedFile[] = [];
  for (const row of rows.iterate(account, Number(time), Number(rowid))) {
    if (fits(row)) found.push(row);
    if (found.length > limit) break;
  }
  const page = found.slice(0, limit);
  const last = found.length > limit ? page.at(-1) : undefined;
  const ids = page.map(({ id }) => id);
  const passages = texts.passages(ids, withRelated(words));
  return {
    files: page.map((file) => toFileCard(file, passageOf(sentencesOfFile(passages.get(file.id) ?? ''), words))),
    next_cursor: last ? `${last.updated_at}-${last.rowid}` : null,
  };
}

const toFileCard = ({ id, name, type, size, created_at, updated_at, version }: StoredFile, summary: string) => ({
  file_id: id,
  resource_id: id,
  title: name,
  summary,
  file_type: type,
  mime_type: lookup(type) ?? lookup(name) ?? '',
  size_bytes: size,
  active_version: version,
  created_at,
  updated_at,
});

export function fileList({ agent, store, files }: ServiceContext): void {
  migrate(store, 'file-list', MIGRATIONS);
  agent.on('POST /agent/memory-file-list', ListRequest, ({ account, body: { tab, sort, ...query } }) => {
    if (tab !== 'recent' || sort !== 'updated_at_desc') throw new ApiFailure(NOT_IMPLEMENTED, 'there is only the list of recent files');
    return { tab, ...listFiles(store, files, account, query) };
  });
}
