import { memo, startTransition, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { TableSheet } from '../../../common/documents/content.ts';
import { SegmentedTabs } from '../../ui/controls/segmented-tabs.tsx';
import { PreviewNotice } from './preview-notice.tsx';
import { type Column, columnsOf } from './table-columns.ts';
import styles from './table-content.module.css';

export const TABLE_RENDER_MAX_ROWS = 500;

/** Tells one list of sheets from another by what it is, not by what it holds. */
const setKeys = new WeakMap<readonly TableSheet[], number>();
let nextSetKey = 0;

function tableSheetSetKey(sheets: readonly TableSheet[]): number {
  const key = setKeys.get(sheets) ?? nextSetKey++;
  setKeys.set(sheets, key);
  return key;
}

/** The sheets of a table, one at a time. */
export function FileTableContent({ sheets }: { sheets: readonly TableSheet[] }) {
  const { t } = useTranslation();
  const setKey = tableSheetSetKey(sheets);
  const [chosen, setChosen] = useState({ setKey, index: 0 });
  const index = chosen.setKey === setKey ? Math.min(chosen.index, sheets.length - 1) : 0;
  const sheet = sheets[index];
  return (
    <>
      {sheets.length > 1 && (
        <SegmentedTabs
          semantics="tablist"
          rovingFocus
          scrollable
          size="sm"
          className={styles.sheets}
          label={t('memory.files.kind.sheet')}
          tabs={sheets.map(({ name }, place) => ({ id: String(place), label: name }))}
          activeId={String(index)}
          onChange={(id) => setChosen({ setKey, index: Number(id) })}
        />
      )}
      {sheet && sheet.rows.length > 0 ? (
        <Sheet key={`${setKey}:${index}`} sheet={sheet} />
      ) : (
        <PreviewNotice>{t('memory.files.preview.sheetEmpty')}</PreviewNotice>
      )}
    </>
  );
}

function Sheet({ sheet: { rows, totalRows, truncated } }: { sheet: TableSheet }) {
  const { t } = useTranslation();
  const [header = [], ...body] = useMemo(() => rows.slice(0, TABLE_RENDER_MAX_ROWS), [rows]);
  const columns = useMemo(() => columnsOf(rows), [rows]);
  const isCut = truncated || Math.max(rows.length, totalRows) > body.length + 1;
  const total = Math.max(body.length, totalRows - 1);
  return (
    <>
      <div className={styles.scroller}>
        <table
          className={styles.table}
          style={{ minWidth: columns.reduce((sum, { width }) => sum + width, 0) }}
          data-text-selectable="true"
          data-sticky-header="true"
        >
          <colgroup>
            {columns.map(({ width }, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: Columns have no other name.
              <col key={place} style={{ width }} />
            ))}
          </colgroup>
          <thead>
            <Row cells={header} columns={columns} isHeader />
          </thead>
          <Body rows={body} columns={columns} />
        </table>
      </div>
      {isCut && <PreviewNotice>{t('memory.files.preview.rowsTruncated', { shown: body.length, total })}</PreviewNotice>}
    </>
  );
}

/** Cells that are drawn at once. All of a large sheet would hold up the page. */
const CELLS_AT_ONCE = 400;
const ROW_HEIGHT = 30;

function Body({ rows, columns }: { rows: readonly (readonly string[])[]; columns: readonly Column[] }) {
  const step = Math.max(10, Math.ceil(CELLS_AT_ONCE / columns.length));
  const [drawn, setDrawn] = useState(step);
  useEffect(() => {
    if (drawn >= rows.length) return;
    const frame = requestAnimationFrame(() => startTransition(() => setDrawn(drawn + step)));
    return () => cancelAnimationFrame(frame);
  }, [drawn, step, rows.length]);
  const parts = Array.from({ length: Math.ceil(Math.min(drawn, rows.length) / step) }, (_, part) => part * step);
  return (
    <>
      {parts.map((start) => (
        <Rows key={start} rows={rows} start={start} end={start + step} columns={columns} />
      ))}
      {drawn < rows.length && (
        <tbody aria-hidden>
          <tr style={{ height: (rows.length - drawn) * ROW_HEIGHT }} />
        </tbody>
      )}
    </>
  );
}

interface RowsProps {
  rows: readonly (readonly string[])[];
  start: number;
  end: number;
  columns: readonly Column[];
}

const Rows = memo(function Rows({ rows, start, end, columns }: RowsProps) {
  return (
    <tbody>
      {rows.slice(start, end).map((cells, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: Rows have no state and no other name.
        <Row key={place} cells={cells} columns={columns} />
      ))}
    </tbody>
  );
});

function Row({ cells, columns, isHeader = false }: { cells: readonly string[]; columns: readonly Column[]; isHeader?: boolean }) {
  const Cell = isHeader ? 'th' : 'td';
  return (
    <tr>
      {cells.map((cell, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: A cell's column is its name.
        <Cell key={place} data-numbers={columns[place]?.isNumeric || undefined}>
          {cell}
        </Cell>
      ))}
    </tr>
  );
}
