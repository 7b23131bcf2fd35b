import { useLayoutEffect, useState } from 'react';
import { Generation } from '../../../common/concurrency/generation.ts';
import { Store, useStore } from '../../store.ts';

export interface PageAppendOptions<Page, Row> {
  /** Names the list. With another one, all that was appended goes. */
  readonly resetKey: unknown;
  /** Where the first page ends, which is the caller's own. */
  readonly baseCursor: string | null | undefined;
  readonly fetchPage: (cursor: string) => Promise<Page>;
  readonly rowsOf: (page: Page) => readonly Row[];
  readonly cursorOf: (page: Page) => string | null | undefined;
  readonly rowKey?: (row: Row) => string;
}

interface Appended<Row> {
  readonly resetKey: unknown;
  readonly pages?: { readonly rows: readonly Row[]; readonly cursor: string | null | undefined };
  readonly loadingMore: boolean;
  readonly loadMoreError: boolean;
}

/** The further pages of a list, loaded one by one as the user asks for more. A failed page can be asked for again. */
export function usePageAppend<Page, Row>(options: PageAppendOptions<Page, Row>) {
  const [pages] = useState(() => new AppendedPages(options));
  const { resetKey, baseCursor } = options;
  const stored = useStore(pages);
  // Nothing of the last list is drawn with the next one.
  const state = stored.resetKey === resetKey ? stored : nothingAppended<Row>(resetKey);
  useLayoutEffect(() => pages.follow(options));
  return {
    rows: state.pages?.rows ?? NO_ROWS,
    hasMore: Boolean(state.pages ? state.pages.cursor : baseCursor),
    loadingMore: state.loadingMore,
    loadMoreError: state.loadMoreError,
    loadMore: pages.loadMore,
    reset: pages.reset,
    updateRows: pages.updateRows,
  };
}

const NO_ROWS: readonly never[] = [];
const nothingAppended = <Row>(resetKey: unknown): Appended<Row> => ({ resetKey, loadingMore: false, loadMoreError: false });

class AppendedPages<Page, Row> extends Store<Appended<Row>> {
  readonly #lists = new Generation();
  #isCurrent = this.#lists.next();
  #options: PageAppendOptions<Page, Row>;

  constructor(options: PageAppendOptions<Page, Row>) {
    super(nothingAppended(options.resetKey));
    this.#options = options;
  }

  follow(options: PageAppendOptions<Page, Row>): void {
    this.#options = options;
    if (options.resetKey !== this.getSnapshot().resetKey) this.reset();
  }

  readonly reset = (): void => {
    this.#isCurrent = this.#lists.next();
    this.set(nothingAppended(this.#options.resetKey));
  };

  readonly updateRows = (update: (rows: readonly Row[]) => readonly Row[]): void => {
    const { pages } = this.getSnapshot();
    if (pages) this.#change({ pages: { ...pages, rows: update(pages.rows) } });
  };

  readonly loadMore = async (): Promise<void> => {
    const { baseCursor, fetchPage, rowsOf, cursorOf, rowKey } = this.#options;
    const { loadingMore, pages } = this.getSnapshot();
    const cursor = pages ? pages.cursor : baseCursor;
    if (loadingMore || !cursor) return;
    const isCurrent = this.#isCurrent;
    this.#change({ loadingMore: true, loadMoreError: false });
    try {
      const page = await fetchPage(cursor);
      if (!isCurrent()) return;
      const rows = dedupeRows([...(this.getSnapshot().pages?.rows ?? []), ...rowsOf(page)], rowKey);
      this.#change({ loadingMore: false, pages: { rows, cursor: cursorOf(page) } });
    } catch {
      if (isCurrent()) this.#change({ loadingMore: false, loadMoreError: true });
    }
  };

  #change(change: Partial<Appended<Row>>): void {
    this.set({ ...this.getSnapshot(), ...change });
  }
}

/** Keeps the first row of each key, and every row without one. */
export function dedupeRows<Row>(rows: readonly Row[], rowKey?: (row: Row) => string): readonly Row[] {
  if (!rowKey) return rows;
  const seen = new Set<string>();
  return rows.filter((row) => {
    const key = rowKey(row);
    if (seen.has(key)) return false;
    if (key) seen.add(key);
    return true;
  });
}
