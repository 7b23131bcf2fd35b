import { i18n } from '../../../../common/i18n/i18n.ts';
import { asRecord, firstText, isRecord, type JsonRecord, listOf } from '../../../../common/loose-values.ts';
import { dateFormatter, formatDateWithClock, isMoment, toMilliseconds } from '../../../ui/dates.ts';

/** The properties of a card's component hold whatever the assistant wrote. Here they are read leniently. */

/** Unlike names and labels, texts to read stay as they were written, with the space around them. */
export function displayText(value: unknown, fallback = ''): string {
  if (typeof value === 'string') return value;
  return typeof value === 'number' && Number.isFinite(value) ? String(value) : fallback;
}

/** The text of the first property that is set. An empty text counts: it means that there is nothing to show. */
export const firstGiven = (props: JsonRecord, keys: readonly string[]): string =>
  displayText(keys.map((key) => props[key]).find((value) => value !== undefined && value !== null));

export function asNumber(value: unknown, fallback: number): number {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : fallback;
}

/** A list may also come as the text of one. */
export function safeParseArray(value: unknown): readonly unknown[] {
  try {
    return listOf(typeof value === 'string' ? JSON.parse(value) : value);
  } catch {
    return [];
  }
}

export const recordsOf = (value: unknown): readonly JsonRecord[] => safeParseArray(value).filter(isRecord);

const ITEM_TEXT_KEYS = ['text', 'label', 'value', 'content', 'title', 'name'];

export const itemText = (value: unknown, fallback = ''): string =>
  displayText(value) || firstText(asRecord(value) ?? {}, ITEM_TEXT_KEYS) || fallback;

export const itemTexts = (value: unknown): string[] => safeParseArray(value).flatMap((item) => itemText(item) || []);

const MAX_INDENT = 3;
export const clampIndent = (indent: number): number => Math.min(MAX_INDENT, Math.max(0, Math.floor(indent)));

export interface ListItemView {
  readonly text: string;
  readonly indent: number;
  /** Empty where the list numbers its entries itself. */
  readonly marker: string;
  readonly children: readonly string[];
}

export function listItemView(value: unknown): ListItemView {
  const { indent, marker, children } = asRecord(value) ?? {};
  return {
    text: itemText(value),
    indent: clampIndent(asNumber(indent, 0)),
    marker: displayText(marker),
    children: itemTexts(children),
  };
}

/** A run of text with one look. */
export interface Span {
  readonly text: string;
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly code?: boolean;
  readonly link?: string;
}

export const explicitSpansFromProps = ({ spans }: JsonRecord): Span[] =>
  safeParseArray(spans).flatMap((run) => {
    const { bold, italic, code, link } = asRecord(run) ?? {};
    const text = displayText(run) || displayText(asRecord(run)?.text);
    return text ? { text, bold: bold === true, italic: italic === true, code: code === true, link: displayText(link) } : [];
  });

export function spansFromProps(props: JsonRecord, explicitSpans = explicitSpansFromProps(props)): readonly Span[] {
  if (explicitSpans.length > 0) return explicitSpans;
  const text = firstGiven(props, ['text', 'snippet', 'content', 'quote', 'excerpt', 'title']);
  return text ? [{ text }] : [];
}

/** At most so many characters, which end with a whole word. */
export function cutText(text: string, maxChars: number): string {
  const signs = [...text];
  if (signs.length <= maxChars) return text;
  const start = signs.slice(0, maxChars).join('');
  const isWhole = /\s/.test(signs[maxChars] ?? '');
  return `${(isWhole ? start : start.replace(/(?<=\S)\s+\S*$/, '')).trimEnd()}…`;
}

/** "1:02:05", or without hours "02:05". */
export function formatDurationMs(ms: number): string {
  const total = ms > 0 ? Math.round(ms / 1000) : 0;
  const [hours, minutes, seconds] = [Math.floor(total / 3600), Math.floor(total / 60) % 60, total % 60];
  const padded = [minutes, seconds].map((part) => String(part).padStart(2, '0')).join(':');
  return hours > 0 ? `${hours}:${padded}` : padded;
}

export function calendarDate(value: unknown, allDay: boolean): string {
  const moment = asNumber(value, 0);
  if (moment <= 0 || !isMoment(moment)) return '';
  const date = new Date(toMilliseconds(moment));
  const day = { month: 'short', day: 'numeric' } as const;
  return allDay ? dateFormatter(i18n.language, day).format(date) : formatDateWithClock(date, i18n.language, day);
}

/** A mailbox such as "Ana Reis <ana@example.com>" by the name of who it belongs to. */
export const emailSenderName = (sender: string): string =>
  /^\s*"?([^"<]*[^"<\s])"?\s*</.exec(sender)?.[1] ?? sender.replace(/[<>]/g, '').trim();

/** A site by the name that people know it by. */
export const linkHost = (url: string): string => URL.parse(url)?.hostname.replace(/^www\./, '') ?? '';

export const normalizeProgressPercent = (value: unknown): number =>
  Math.min(100, Math.max(0, asNumber(typeof value === 'string' ? value.replace(/\s*%\s*$/, '') : value, 0)));

// Charts

const pointsOf = (props: JsonRecord) => safeParseArray(props.series ?? props.values ?? props.data ?? props.points ?? props.bars);

const heightOf = (point: unknown) => asNumber(asRecord(point)?.value ?? asRecord(point)?.y ?? point, Number.NaN);

/** Leaves out what isn't a number. */
export const chartSeries = (props: JsonRecord): number[] => pointsOf(props).map(heightOf).filter(Number.isFinite);

/** Named beside the values, or by each of them. */
export function chartLabels(props: JsonRecord): string[] | undefined {
  const named = safeParseArray(props.labels ?? props.xLabels ?? props.dayLabels).map((label) => itemText(label));
  const own = pointsOf(props).map((point) => displayText(asRecord(point)?.label));
  return [named, own].find((labels) => labels.some(Boolean));
}

/** The highest bar is 1. */
export function normalizeBars(series: readonly number[]): number[] {
  const most = Math.max(0, ...series);
  return series.map((value) => (most > 0 ? Math.max(0, value) / most : 0));
}

/** The lowest value is 0 and the highest 1. */
export function normalizeLine(series: readonly number[]): number[] {
  const [least, most] = [Math.min(...series), Math.max(...series)];
  return series.map((value) => (most === least ? 0.5 : (value - least) / (most - least)));
}
