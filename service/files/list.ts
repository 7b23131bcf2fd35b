import { lookup } from 'mrmime';
import * as v from 'valibot';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_IMPLEMENTED } from '../http.ts';
import { optionalText, text } from '../input.ts';
import { withRelated, wordsOf } from '../language/language.ts';
import { passageOf, sentencesOfFile } from '../language/passage.ts';
import { fold } from '../language/stem.ts';
import { type FoundRecap, RecapSearch } from '../recaps/recap-search.ts';
import { type Recap, titleOf } from '../recaps/recaps.ts';
import { migrate, type Store } from '../store.ts';
import type { StoredFile } from './files.ts';

/** The list of an account's files and recaps, as the memory and the search show it. */

const MIGRATIONS = ['CREATE INDEX resource_by_change ON resource (account, updated_at)'];

const MAX_LIMIT = 200;
/** Where the page before has ended, first among the files and then among the recaps: each by its time and row. */
const CURSOR = /^(\d{1,16})-(\d{1,16})-(\d{1,16})-(\d{1,16})$/;

/** All of them, or the recaps alone. */
const TABS = ['recent', 'listening_recaps'] as const;
type Tab = (typeof TABS)[number];

const ListRequest = v.object({
  tab: v.optional(v.picklist(TABS, '"%s" is no tab'), 'recent'),
  query: v.optional(text, ''),
  sort: v.optional(text, 'updated_at_desc'),
  cursor: v.pipe(
    optionalText,
    v.check((cursor) => !cursor || CURSOR.test(cursor), '"%s" is no cursor'),
  ),
  limit: v.optional(v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(MAX_LIMIT)), 50),
});

interface FileQuery {
  readonly tab?: Tab;
  readonly query: string;
  readonly limit: number;
  /** Where the page before has ended. */
  readonly cursor?: string | undefined;
}

type ListedFile = StoredFile & { readonly rowid: number };
type ListedRecap = FoundRecap & Pick<Recap, 'chat' | 'title' | 'updated_at'>;

type Sources = Pick<ServiceContext, 'store' | 'files' | 'listenings' | 'transcripts' | 'timelines' | 'speakers'>;
type Entry = { readonly file: ListedFile } | { readonly recap: ListedRecap };

/** A page of what was changed last, of that only what holds each word of the query in its name or text. */
export function listFiles(sources: Sources, account: number, { tab = 'recent', query, limit, cursor }: FileQuery) {
  const { store, files } = sources;
  const { texts } = files;
  const words = wordsOf(query);
  // What holds only words such as "the" can still be part of a name.
  const needles = words.length > 0 ? words : [query.trim()];
  const fileHolders = words.map((word) => texts.holding(account, withRelated([word])));
  const recapSearch = new RecapSearch(sources, account, words);
  /** Whether all that was typed is in the name, or what it names holds the word of that number. */
  const fits = (name: string, holds: (word: number) => boolean | undefined) => {
    const folded = fold(name);
    return needles.every((needle, index) => folded.includes(fold(needle)) || holds(index));
  };

  const start = CURSOR.exec(cursor ?? '')
    ?.slice(1)
    .map(Number) ?? [Number.MAX_SAFE_INTEGER, 0, Number.MAX_SAFE_INTEGER, 0];
  const found: Entry[] = [];
  for (const entry of newestFirst(store, account, tab, start)) {
    const isWanted =
      'file' in entry
        ? fits(entry.file.name, (word) => fileHolders[word]?.has(entry.file.id))
        : fits(entry.recap.title, (word) => recapSearch.holds(entry.recap.key, word));
    if (isWanted) found.push(entry);
    if (found.length > limit) break;
  }
  const page = found.slice(0, limit);
  const ids = page.flatMap((entry) => ('file' in entry ? entry.file.id : []));
  const passages = texts.passages(ids, withRelated(words));
  return {
    files: page.map((entry) =>
      'file' in entry
        ? toFileCard(entry.file, passageOf(sentencesOfFile(passages.get(entry.file.id) ?? ''), words))
        : toRecapCard(entry.recap, recapSearch.passage(entry.recap)),
    ),
    next_cursor: found.length > limit ? cursorAfter(page, start) : null,
  };
}

/** Files and recaps in one order, from where the page before has ended in each of the two. */
function* newestFirst(store: Store, account: number, tab: Tab, [fileTime, file, recapTime, recap]: readonly number[]): Generator<Entry> {
  const files = store
    .prepare<unknown[], ListedFile>(
      `SELECT rowid, * FROM resource WHERE account = ? AND (updated_at, rowid) < (?, ?) ORDER BY updated_at DESC, rowid DESC`,
    )
    .iterate(account, tab === 'recent' ? fileTime : 0, file);
  const recaps = store
    .prepare<unknown[], ListedRecap>(
      `SELECT key, account, listening, chat, id, title, summary, body, started_at, end_at, updated_at FROM recap
       WHERE account = ? AND (updated_at, key) < (?, ?) AND status = 'ready' AND content_state <> 'no_signal'
       ORDER BY updated_at DESC, key DESC`,
    )
    .iterate(account, recapTime, recap);
  try {
    let [nextFile, nextRecap] = [files.next(), recaps.next()];
    while (!nextFile.done || !nextRecap.done) {
      // Files count in seconds, and recaps in milliseconds.
      if (nextRecap.done || (!nextFile.done && nextFile.value.updated_at * 1000 >= nextRecap.value.updated_at)) {
        yield { file: nextFile.value };
        nextFile = files.next();
      } else {
        yield { recap: nextRecap.value };
        nextRecap = recaps.next();
      }
    }
  } finally {
    files.return?.();
    recaps.return?.();
  }
}

function cursorAfter(page: readonly Entry[], start: readonly number[]): string {
  const file = page.findLast((entry) => 'file' in entry)?.file;
  const recap = page.findLast((entry) => 'recap' in entry)?.recap;
  return [...(file ? [file.updated_at, file.rowid] : start.slice(0, 2)), ...(recap ? [recap.updated_at, recap.key] : start.slice(2))].join(
    '-',
  );
}

const toRecapCard = (recap: ListedRecap, summary: string) => ({
  file_id: `recap:${recap.key}`,
  listening_chat_id: recap.chat,
  recap_id: recap.id || null,
  title: titleOf(recap),
  summary,
  file_type: 'listening_recap',
  created_at: recap.started_at,
  updated_at: Math.floor(recap.updated_at / 1000),
});

/** As pages read it, with what to show of its text. */
export const toFileCard = ({ id, name, type, size, created_at, updated_at, version }: StoredFile, summary: string) => ({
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

export function fileList(context: ServiceContext): void {
  const { agent, store } = context;
  migrate(store, 'file-list', MIGRATIONS);
  agent.on('POST /agent/memory-file-list', ListRequest, ({ account, body: { tab, sort, ...query } }) => {
    if (sort !== 'updated_at_desc') throw new ApiFailure(NOT_IMPLEMENTED, 'files are only listed by their last change');
    return { tab, ...listFiles(context, account, { ...query, tab }) };
  });
}
