import { i18n } from '../../../common/i18n/i18n.ts';
import { type CardContext, translate } from '../../content/cards/card-context.ts';
import type { RecapStat } from '../../content/cards/model/listening-recap-card.ts';

const HAN_CHARACTER_PATTERN = /\p{Script=Han}/u;
const CHINESE_RECAP_SUMMARY_MAX_CHARACTERS = 110;
const ENGLISH_RECAP_SUMMARY_MAX_CHARACTERS = 240;
const ELLIPSIS = '…';

/** Cuts a summary to what a card has room for. A Han character says as much as half a word. */
export function truncateRecapSummary(summary: string): string {
  const limit = HAN_CHARACTER_PATTERN.test(summary) ? CHINESE_RECAP_SUMMARY_MAX_CHARACTERS : ENGLISH_RECAP_SUMMARY_MAX_CHARACTERS;
  const characters = [...summary];
  if (characters.length <= limit) return summary;
  return `${characters
    .slice(0, limit - 1)
    .join('')
    .trimEnd()}${ELLIPSIS}`;
}

type CountKey = 'Minutes' | 'Hours' | 'Episodes' | 'Topics' | 'Tasks';

const countRecapStat = (key: CountKey, count: number): string => `${count} ${i18n.t(`chat.card.listening.recap${key}`, { count })}`;

export function durationRecapStat(ctx: CardContext, duration: number): string {
  const minutes = Math.round(duration);
  if (minutes < 60) return countRecapStat('Minutes', minutes);
  const hours = Math.floor(minutes / 60);
  if (minutes % 60 === 0) return countRecapStat('Hours', hours);
  return `${hours}${translate(ctx, 'chat.card.listening.recapHoursWithMinutes').replace('{{minutes}}', String(minutes % 60))}`;
}

export function recapStatFromVM(ctx: CardContext, { kind, value }: RecapStat): string {
  if (kind === 'duration') return durationRecapStat(ctx, value);
  return countRecapStat(kind === 'episodes' ? 'Episodes' : kind === 'topics' ? 'Topics' : 'Tasks', value);
}
