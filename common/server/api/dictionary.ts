import { answer, area, args, optionalRequest, post, postForm, request } from '../area.ts';
import { type FileArgument, formOf } from '../forms.ts';

/** How a term came into the dictionary; 0 stands for any source. */
export const DictionarySource = { MANUAL: 1, AUTO: 2 } as const;

/** One term whose spelling transcription prefers. */
export interface DictionaryEntry {
  readonly id: number;
  readonly term: string;
  readonly source: number;
  /** Both times in ISO 8601. */
  readonly created_at: string;
  readonly updated_at: string;
}

/** Counts and quota are those of the whole dictionary, whatever was asked for. */
export interface DictionaryList {
  readonly items: readonly DictionaryEntry[];
  readonly counts: { readonly all: number; readonly manual: number; readonly auto: number };
  readonly quota: {
    readonly used_entries: number;
    readonly max_entries: number;
    readonly used_chars: number;
    readonly max_chars: number;
  };
}

export interface DictionaryListRequest {
  /** Text that the terms must hold. */
  readonly query?: string;
  readonly source?: number;
}

export interface DictionarySaveRequest {
  /** The term to replace; without it one is added. */
  readonly id?: number;
  readonly term: string;
}

/** The saved entry, or the one that held the term already. */
export interface DictionarySaved {
  readonly item: DictionaryEntry;
}

export interface DictionaryDeleted {
  readonly deleted: number;
}

export interface DictionaryImported {
  readonly added: number;
  readonly duplicates: number;
  readonly empty_rows: number;
}

/** The terms whose spelling transcription prefers, on the API server. */
export class DictionaryApi extends area({
  list: post('/dictionary/list', optionalRequest<DictionaryListRequest>(), answer<DictionaryList>),
  save: post('/dictionary/save', request<DictionarySaveRequest>(), answer<DictionarySaved>),
  delete: post('/dictionary/delete', request<{ readonly ids: readonly number[] }>(), answer<DictionaryDeleted>),
  importCsv: postForm(
    '/dictionary/import',
    args(1, (file: FileArgument) => formOf(['file', file, 'dictionary.csv'])),
    answer<DictionaryImported>,
  ),
}) {}
