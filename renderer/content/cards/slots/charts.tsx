/*
 * Draws bars, a filled line, and a trend line with an arrowhead and an optional label on one
 * point. Nothing here holds state: the shapes are worked out from the props on each render. Bars
 * are HTML spans sized in percent, while the curves are SVG paths whose coordinates come from the
 * geometry helpers. The gradient and the arrowhead are referred to by id, and ids count for the
 * whole page, so each chart makes its own.
 */
import { type ReactNode, useId } from 'react';
import { FINANCE_VIEWBOX, financeGhostBars, financePlotPoint, smoothPath, smoothPathFromCoords } from './chart-geometry.ts';
import styles from './charts.module.css';

/** Small charts of values that were scaled to 0 to 1. */

/** A name that can stand inside a reference to a gradient or a marker. */
const usePaintId = (name: string) => `${useId().replaceAll(':', '')}-${name}`;

export interface ChartBar {
  /**
   * The share of the full height. Values outside 0 to 1 are accepted and clamped when drawn.
   */
  readonly value: number;
  /** Only outlined, for what isn't there yet. */
  readonly ghost?: boolean;
  /**
   * Used as the CSS background. A ghost bar ignores it.
   */
  readonly color?: string;
}

export interface SlotBarChartProps {
  /**
   * A bare number is short for a bar with neither `ghost` nor `color`.
   */
  bars: readonly (number | ChartBar)[];
  caption?: ReactNode;
  /**
   * Matched to the bars by index. Labels past the last bar are dropped, and a bar without a label
   * still gets an empty span, so the later ones keep their places.
   */
  dayLabels?: readonly string[] | undefined;
  summary?: {
    readonly label: ReactNode;
    readonly amount: ReactNode;
    readonly sub?: ReactNode;
    readonly badge?: { readonly tone: 'success' | 'warning' | 'danger'; readonly label: ReactNode };
  };
}

export const SlotBarChart = ({ bars, caption, dayLabels, summary }: SlotBarChartProps) => (
  <div className={styles.barChart}>
    {caption !== undefined && <p className={styles.caption}>{caption}</p>}
    <div className={styles.bars}>
      {bars.map((entry, index) => {
        const { value, ghost, color }: ChartBar = typeof entry === 'number' ? { value: entry } : entry;
        // Even a bar of zero keeps a sliver to be seen, and none outgrows the chart: 0 gives 2%,
        // 0.5 gives 50% and 1.4 gives 100%.
        const height = `${Math.min(100, Math.max(2, value * 100))}%`;
        // biome-ignore lint/suspicious/noArrayIndexKey: a bar is known by its place
        return <span key={index} data-ghost={ghost || undefined} style={{ height, ...(!ghost && color && { background: color }) }} />;
      })}
    </div>
    {dayLabels && (
      <div className={styles.axis}>
        {bars.map((_, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a label belongs to its bar
          <span key={index}>{dayLabels[index]}</span>
        ))}
      </div>
    )}
    {summary && (
      <div className={styles.summary}>
        <span className={styles.muted}>{summary.label}</span>
        <span className={styles.amountLine}>
          <span className={styles.amount}>{summary.amount}</span>
          {summary.sub !== undefined && <span className={styles.muted}>{summary.sub}</span>}
        </span>
        {summary.badge && (
          <span className={styles.badge} data-tone={summary.badge.tone}>
            {summary.badge.label}
          </span>
        )}
      </div>
    )}
  </div>
);

export function SlotLineChart({ points, xLabels }: { points: readonly number[]; xLabels?: readonly string[] | undefined }) {
  const gradient = usePaintId('line-fill');
  // Used twice: once as the stroke, and once as the fill, which goes on from the end of the line
  // through the bottom corners 100,100 and 0,100 and closes. The path must therefore stay in the
  // 100 by 100 view box. When it is empty, neither is drawn.
  const line = smoothPath(points);
  return (
    <div className={styles.lineChart}>
      <svg viewBox="0 0 100 100" preserveAspectRatio="none" aria-hidden>
        <defs>
          <linearGradient id={gradient} x1="0" y1="0" x2="0" y2="1">
            <stop offset="0%" stopColor="var(--zelu-accent)" stopOpacity={0.24} />
            <stop offset="100%" stopColor="var(--zelu-accent)" stopOpacity={0} />
          </linearGradient>
        </defs>
        {line && (
          <>
            <path d={`${line} L 100,100 L 0,100 Z`} fill={`url(#${gradient})`} />
            <path d={line} className={styles.line} />
          </>
        )}
      </svg>
      {xLabels && (
        <div className={styles.xLabels}>
          {xLabels.map((label, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a label is known by its place
            <span key={index}>{label}</span>
          ))}
        </div>
      )}
    </div>
  );
}

/**
 * Points right inside the marker's 7 by 7 view box, with its tip near 6.2, 3.5. The marker's
 * `refX` and `refY` pin that spot to the end of the line, so they have to change together with
 * this shape.
 */
const ARROW = 'M0.8 0.8 6.2 3.15c0.4 0.18 0.4 0.52 0 0.7L0.8 6.2c-0.5 0.22-0.9-0.34-0.54-0.76L2 3.5 0.26 1.56C-0.1 1.14 0.3 0.58 0.8 0.8Z';

export interface SlotThreadChartProps {
  /**
   * Feeds both the line and the faint bars behind it. Those bars keep to a middle range of the
   * height: 0 gives 32%, 0.5 gives 56% and 1 gives 80%.
   */
  points: readonly number[];
  label?: ReactNode;
  value?: ReactNode;
  /**
   * Only the tone "danger" reaches the markup; any other looks the same as none.
   */
  change?: { readonly label: ReactNode; readonly tone?: string };
  /** Names the point at `index`. */
  marker?: { readonly index: number; readonly label: ReactNode };
}

/** A trend with an arrow at its end. */
export function SlotThreadChart({ points, label, value, change, marker }: SlotThreadChartProps) {
  const arrow = usePaintId('finance-arrow');
  // View box coordinates as x and y. The line and the marker both read this list, so the marker
  // sits exactly on its point.
  const plotted = points.map((point, index) => financePlotPoint(point, index, points.length));
  // Undefined without a marker, and also when its index has no point, such as index 5 of five
  // points. The label is then left out.
  const marked = marker && plotted[marker.index];
  // The marker is HTML laid over the SVG, so its coordinates become percentages of the view box:
  // in a width of 200, an x of 50 would give 25%. This fits only while the drawing fills the plot
  // at the view box's own ratio.
  const { width, height } = FINANCE_VIEWBOX;
  return (
    <div className={styles.trend}>
      <div className={styles.trendHead}>
        {label !== undefined && <span className={styles.trendLabel}>{label}</span>}
        {value !== undefined && <span className={styles.trendValue}>{value}</span>}
        {change && (
          <span className={styles.change} data-tone={change.tone === 'danger' ? 'danger' : undefined}>
            {change.label}
          </span>
        )}
      </div>
      <div className={styles.trendPlot}>
        <div className={styles.ghosts} aria-hidden>
          {financeGhostBars(points).map((bar, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a bar is known by its place
            <span key={index} style={{ height: `${32 + bar * 48}%` }} />
          ))}
        </div>
        <svg viewBox={`0 0 ${width} ${height}`} preserveAspectRatio="xMidYMid meet" aria-hidden>
          <defs>
            <marker
              id={arrow}
              markerWidth="6"
              markerHeight="6"
              refX="6.1"
              refY="3.5"
              orient="auto"
              markerUnits="strokeWidth"
              viewBox="0 0 7 7"
              preserveAspectRatio="xMidYMid meet"
            >
              <path d={ARROW} fill="var(--zelu-foreground)" />
            </marker>
          </defs>
          <path d={smoothPathFromCoords(plotted)} className={styles.trendLine} markerEnd={`url(#${arrow})`} />
        </svg>
        {marked && (
          <span className={styles.marker} style={{ left: `${(marked[0] / width) * 100}%`, top: `${(marked[1] / height) * 100}%` }}>
            <span className={styles.markerLabel}>{marker.label}</span>
          </span>
        )}
      </div>
    </div>
  );
}
