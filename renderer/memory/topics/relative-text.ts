import { i18n } from '../../../common/i18n/i18n.ts';
import { formatRelative } from '../../ui/relative-time.ts';

/** The assistant writes some times as English words, such as "3 hrs ago". */

const UNITS: readonly (readonly [RegExp, Intl.RelativeTimeFormatUnit])[] = [
  [/^s(ecs?|econds?)?$/i, 'second'],
  [/^m(ins?|inutes?)?$/i, 'minute'],
  [/^(h|hrs?|hours?)$/i, 'hour'],
  [/^d(ays?)?$/i, 'day'],
  [/^w(eeks?)?$/i, 'week'],
  [/^mo(n|nths?)?$/i, 'month'],
  [/^y(rs?|ears?)?$/i, 'year'],
];

/** The same in the user's language. What isn't understood stays as it is. */
export function localizedServerRelativeText(text: string, locale: string | undefined): string {
  const trimmed = text.trim();
  if (/^((just )?now)$|moment/i.test(trimmed)) return i18n.t('common.justNow');
  if (/^today$/i.test(trimmed)) return i18n.t('common.today');
  if (/^yesterday$/i.test(trimmed)) return i18n.t('common.yesterday');
  const [, amount, word = ''] = /^(\d+)\s*([a-z]+)\s+ago$/i.exec(trimmed) ?? [];
  const unit = UNITS.find(([words]) => words.test(word))?.[1];
  return unit ? formatRelative(-Number(amount), unit, locale) : trimmed;
}
