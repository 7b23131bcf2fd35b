import { MISSED } from '../../common/services/events/push.ts';
import type { Accounts } from '../accounts/accounts.ts';
import type { Broker } from '../broker.ts';
import { spokenLanguage } from '../i18n/spoken-language.ts';
import { say } from '../i18n/texts.ts';
import { now } from '../store.ts';

/** A banner's life, to the full second. */
export const BANNER_SECONDS = 24 * 60 * 60;

const LATE_SECONDS = 60;

/** Whether something comes so long after its time that the user has to know. */
export const isLate = (time: number): boolean => Date.now() / 1000 - time > LATE_SECONDS;

/** More don't fit into a banner. */
const MOST_NAMED = 4;

/** Names in one banner what would else need one each. */
export function nameAll(names: readonly string[]): string {
  const named = names.slice(0, MOST_NAMED);
  const rest = names.length - named.length;
  const all = rest > 0 ? [...named, say('notification.more', { count: rest })] : named;
  return new Intl.ListFormat(spokenLanguage()).format(all);
}

export interface Banner {
  readonly title: string;
  readonly body: string;
  /** Where a click leads. */
  readonly deepLink: string;
  /** Two banners with the same id are the same. */
  readonly notificationId: string;
  /** Its time has passed unseen. */
  readonly isMissed?: boolean;
}

/** What can be switched off for itself. */
type Switch = 'listening_recap_notifications_enabled';

/** Tells users what they should know in whichever program they are. All banners leave here, and none that its user has switched off. */
export class Banners {
  readonly #broker: Broker;
  readonly #accounts: Accounts;

  constructor(broker: Broker, accounts: Accounts) {
    this.#broker = broker;
    this.#accounts = accounts;
  }

  /** Within a write of the caller, or as one. */
  show(account: number, { isMissed = false, ...banner }: Banner, ownSwitch?: Switch): void {
    const { permissions } = this.#accounts.profile(account);
    if (!permissions?.notifications_enabled || (ownSwitch && !permissions[ownSwitch])) return;
    const expiresAt = now() + BANNER_SECONDS;
    this.#broker.commit(() =>
      this.#broker.emit(account, 'push', 'banner', '', { ...banner, eventType: isMissed ? MISSED : '', expiresAt }),
    );
  }
}
