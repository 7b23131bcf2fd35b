import { i18n } from '../../../common/i18n/i18n.ts';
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

type CountKey = 'Minutes' | 'Hours' | 'Episodes' | 'TopicCount' | 'TaskCount';

const countRecapStat = (key: CountKey, count: number): string => i18n.t(`chat.card.listening.recap${key}`, { count });

export function durationRecapStat(duration: number): string {
  const total = Math.round(duration);
  if (total < 60) return countRecapStat('Minutes', total);
  const [hours, minutes] = [Math.floor(total / 60), total % 60];
  return minutes === 0 ? countRecapStat('Hours', hours) : i18n.t('chat.card.listening.recapHoursWithMinutes', { hours, minutes });
}

export function recapStatFromVM({ kind, value }: RecapStat): string {
  if (kind === 'duration') return durationRecapStat(value);
  return countRecapStat(kind === 'episodes' ? 'Episodes' : kind === 'topics' ? 'TopicCount' : 'TaskCount', value);
}
