import { i18n } from '../../../common/i18n/i18n.ts';

/** What stands between a name and what it is said to have done. */
export const nameColon = (): string => (/^(zh|ja)(-|$)/i.test(i18n.language) ? '：' : ': ');
