import { i18n } from '../../../common/i18n/i18n.ts';
import { asPositiveNumber, asRecord, displayText, type JsonRecord, textOf } from '../../../common/loose-values.ts';
import { type ClockParts, dateFormatter, formatClockParts, toMilliseconds } from '../../ui/dates.ts';
import { dayOf } from '../../ui/relative-time.ts';

/** What was said and written of a topic, day by day. */

export interface TopicMoment {
  readonly id: string;
  readonly time: string;
  /** "am", "pm" or nothing. */
  readonly period: string;
  readonly title: string;
  /** Markdown. */
  readonly summary?: string;
  /** The chat in which it was written, where the summary has no link to it. */
  readonly chat?: { readonly chatId: number; readonly chatType: string };
}

export interface TopicMomentGroup {
  readonly id: string;
  readonly label: string;
  readonly items: readonly TopicMoment[];
}

/** The newest day first, and last what has no day. */
export function mapMomentGroups(items: readonly unknown[]): TopicMomentGroup[] {
  const days = new Map<string, TopicMomentGroup & { items: TopicMoment[] }>();
  const others: TopicMomentGroup[] = [];
  for (const [index, item] of items.entries()) {
    const record = asRecord(item) ?? {};
    const date = dateOf(record.occurred_at);
    const moment = mapMoment(record, date, index);
    if (!moment) continue;
    if (!date) {
      others.push({ id: moment.id, label: dayGroupLabel(date, record), items: [moment] });
      continue;
    }
    const day = dayOf(date).toISOString().slice(0, 10);
    const group = days.get(day);
    if (group) group.items.push(moment);
    else days.set(day, { id: day, label: dayGroupLabel(date, record), items: [moment] });
  }
  return [...[...days.values()].sort((a, b) => (a.id < b.id ? 1 : -1)), ...others];
}

/** Nothing for a moment without a title. */
function mapMoment(record: JsonRecord, date: Date | undefined, index: number): TopicMoment | undefined {
  const title = displayText(record.title);
  if (!title) return undefined;
  return {
    id: textOf(record.id) || textOf(record.moment_id) || `moment-${index}`,
    ...momentTimeParts(textOf(record.display_time), date),
    title,
    summary: displayText(record.summary) || undefined,
    chat: chatOf(record.chat),
  };
}

function dateOf(occurredAt: unknown): Date | undefined {
  const date = new Date(toMilliseconds(asPositiveNumber(occurredAt) ?? Number.NaN));
  return Number.isNaN(date.getTime()) ? undefined : date;
}

function chatOf(chat: unknown): TopicMoment['chat'] {
  const { chat_id, chat_type } = asRecord(chat) ?? {};
  return typeof chat_id === 'number' && textOf(chat_type) ? { chatId: chat_id, chatType: textOf(chat_type) } : undefined;
}

function dayGroupLabel(date: Date | undefined, { month, day }: JsonRecord): string {
  const { language } = i18n;
  // All English is written in the American order here, as the rest of the page.
  if (date) return dateFormatter(/^en/i.test(language) ? 'en-US' : language, { month: 'short', day: 'numeric' }).format(date);
  const words = [textOf(month), textOf(month) && textOf(day)].filter(Boolean);
  return words.join(' ') || i18n.t('memory.topic.updates');
}

/** The assistant writes the time of some moments, in one of two ways. */
function momentTimeParts(text: string, date: Date | undefined): ClockParts {
  const [, time, period] = /^(.*?)\s*([ap]m)$/i.exec(text) ?? [];
  if (time !== undefined && period) return { time: time.trim(), period: period.toLowerCase() };
  const [, hours, minutes] = /^(\d{1,2}):(\d{2})$/.exec(text) ?? [];
  if (hours) return formatClockParts(new Date(2000, 0, 1, Number(hours), Number(minutes)));
  return date ? formatClockParts(date) : { time: text, period: '' };
}
