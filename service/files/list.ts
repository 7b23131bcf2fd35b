import { MemoryDataMemoryFile, type MemoryDataMemoryFileList } from '../../common/services/memory/files.ts';
import type { ServiceContext } from '../context.ts';
import { withRelated, wordsBegunIn, wordsOf } from '../language/language.ts';
import { passageOf, sentencesOfFile } from '../language/passage.ts';
import { fold } from '../language/stem.ts';
import { RecapSearch } from '../recaps/recap-search.ts';
import { type Recap, titleOf } from '../recaps/recaps.ts';
import type { StoredCapture } from '../timeline/capture-texts.ts';
import { knownContentType } from './content-type.ts';
import { fileNameOf } from './file-name.ts';
import type { StoredFile } from './files.ts';
import type { Link } from './links.ts';
import { type FileSort, type FileTab, fileIdOf, type ListedName, type ListedRow, titleOfLink } from './listed-files.ts';
import { isMadeByZelu } from './texts.ts';

/** The list of an account's files, notes, links and recaps, as the memory and the search show it. */

interface FileQuery {
  readonly tab?: FileTab;
  readonly sort?: FileSort;
  readonly query: string;
  readonly limit: number;
  /** Where the page before has ended. */
  readonly cursor?: string | undefined;
}

type Sources = Pick<ServiceContext, 'store' | 'files' | 'listedFiles' | 'listenings' | 'recaps' | 'transcripts' | 'timelines' | 'speakers'>;

/** A page of a tab, of that only what holds each word of the query in its name or text. */
export function listFiles(
  sources: Sources,
  account: number,
  { tab = 'recent', sort = 'updated_at_desc', query, limit, cursor }: FileQuery,
): MemoryDataMemoryFileList {
  const { listedFiles } = sources;
  const search = new FileSearch(sources, account, query);
  const found: ListedRow[] = [];
  for (const row of listedFiles.rows(account, tab, sort, cursor)) {
    if (search.finds(row)) found.push(row);
    if (found.length > limit) break;
  }
  const page = found.slice(0, limit);
  const last = found.length > limit ? page.at(-1) : undefined;
  return { tab, files: search.cards(page), nextCursor: last && listedFiles.cursorOf(last, sort) };
}

/** One of them, as the list shows it. */
export const listedFile = (sources: Sources, account: number, name: ListedName): MemoryDataMemoryFile | undefined =>
  new FileSearch(sources, account, '').cards([name])[0];

/** What an account's files hold of the words that somebody types. */
class FileSearch {
  readonly #sources: Sources;
  readonly #account: number;
  readonly #words: readonly string[];
  /** What holds only words such as "the" can still be part of a name. */
  readonly #needles: readonly string[];
  /** For each word the files and notes that have it. */
  readonly #files: readonly ReadonlySet<string>[];
  readonly #notes: readonly ReadonlySet<string>[];
  readonly #recaps: RecapSearch;

  constructor(sources: Sources, account: number, query: string) {
    const { files, timelines } = sources;
    const words = wordsOf(query);
    this.#sources = sources;
    this.#account = account;
    this.#words = words;
    this.#needles = (words.length > 0 ? words : [query.trim()]).map(fold);
    this.#files = words.map((word) => files.texts.holding(account, withRelated([word])));
    this.#notes = words.map((word) => new Set(timelines.captures.holding(account, withRelated([word])).map(({ capture }) => capture)));
    this.#recaps = new RecapSearch(sources, account, words);
  }

  /** Whether all that was typed is in the name, or in what it names. */
  finds(row: ListedRow): boolean {
    return this.#needles.every((needle, word) => row.name.includes(needle) || this.#holds(row, word));
  }

  cards(rows: readonly ListedName[]): MemoryDataMemoryFile[] {
    const ids = rows.flatMap(({ kind, ref }) => (kind === 'file' ? ref : []));
    const passages = this.#sources.files.texts.passages(ids, withRelated(this.#words));
    return rows.flatMap((row) => this.#card(row, passages) ?? []);
  }

  #holds({ kind, ref }: ListedName, word: number): boolean {
    if (kind === 'file') return this.#files[word]?.has(ref) ?? false;
    if (kind === 'note') return this.#notes[word]?.has(ref) ?? false;
    if (kind === 'recap') return this.#recaps.holds(Number(ref), word);
    const sentence = this.#sources.listedFiles.links.find(this.#account, ref)?.sentence ?? '';
    return wordsBegunIn(sentence, this.#words.slice(word, word + 1)).length > 0;
  }

  #card(name: ListedName, passages: ReadonlyMap<string, string>): MemoryDataMemoryFile | undefined {
    const { files, listedFiles, recaps, timelines } = this.#sources;
    const { kind, ref } = name;
    switch (kind) {
      case 'file': {
        const file = files.find(this.#account, ref);
        return file && toFileCard(file, passageOf(sentencesOfFile(belowTitle(passages.get(ref) ?? '', file.name)), this.#words));
      }
      case 'recap': {
        const recap = recaps.findByKey(this.#account, Number(ref));
        return recap && toRecapCard(recap, this.#recaps.passage(recap));
      }
      case 'note': {
        const note = timelines.captures.find(this.#account, ref);
        return note && toNoteCard(note);
      }
      case 'link': {
        const link = listedFiles.links.find(this.#account, ref);
        return link && toLinkCard(link);
      }
    }
  }
}

/** The text without the heading that the file is named after: the list shows both together. */
const belowTitle = (text: string, fileName: string): string =>
  text.replace(/^#{1,6}[ \t]+(.+)/, (line, heading) => (fileNameOf(heading) === fileName ? '' : line));

const USER = 'user_created';

/** With what to show of its text. */
export const toFileCard = (file: StoredFile, summary: string): MemoryDataMemoryFile =>
  MemoryDataMemoryFile.create({
    fileId: file.id,
    resourceId: file.id,
    artifactId: file.id,
    title: file.name,
    summary,
    fileType: file.type,
    mimeType: knownContentType(file) ?? '',
    size: file.size,
    activeVersion: file.version,
    versionCount: file.latest_version,
    origin: isMadeByZelu(file) ? 'zelu_generated' : USER,
    createdAt: file.created_at,
    updatedAt: file.updated_at,
  });

const toRecapCard = (recap: Recap, summary: string): MemoryDataMemoryFile =>
  MemoryDataMemoryFile.create({
    fileId: fileIdOf({ kind: 'recap', ref: String(recap.key) }),
    listeningChatId: recap.chat,
    recapId: recap.id || undefined,
    title: titleOf(recap),
    summary,
    fileType: 'listening_recap',
    createdAt: recap.started_at,
    updatedAt: Math.floor(recap.updated_at / 1000),
  });

const toNoteCard = ({ captureId, title, text, createdAt, updatedAt }: StoredCapture): MemoryDataMemoryFile =>
  MemoryDataMemoryFile.create({
    fileId: fileIdOf({ kind: 'note', ref: captureId }),
    title,
    summary: text,
    fileType: 'note',
    origin: USER,
    createdAt,
    updatedAt,
  });

const toLinkCard = (link: Link): MemoryDataMemoryFile =>
  MemoryDataMemoryFile.create({
    fileId: fileIdOf({ kind: 'link', ref: String(link.id) }),
    title: titleOfLink(link),
    summary: link.sentence,
    fileType: 'link',
    origin: USER,
    createdAt: link.created_at,
    updatedAt: link.created_at,
  });
