import { type Disposer, Disposers } from '../../common/disposers.ts';
import type { PushBanner } from '../../common/services/events/events.ts';
import type { SignInState } from '../../common/sign-in.ts';
import type { DesktopWindow } from '../../platform/desktop/api.ts';
import type { AuthManager } from '../sign-in/manager.ts';
import type { AgentEventHub } from './agent-event-hub.ts';

/** How long a banner lives, and how long one without an end counts as seen. */
const RETENTION_MS = 24 * 60 * 60 * 1000;

/**
 * Decides which banner the main window shows: only what comes while it has the focus, and each one once.
 * A banner that came while the window was without the focus isn't shown later.
 */
export class InAppNotifications {
  readonly #publish: (banner: PushBanner | null) => void;
  #isFocused = false;
  /** Since when the user could see banners here. */
  #activeSince = 0;
  /** Until when the banner of an id counts as seen. */
  readonly #seen = new Map<string, number>();

  constructor(publish: (banner: PushBanner | null) => void) {
    this.#publish = publish;
  }

  setFocused(focused: boolean): void {
    if (focused === this.#isFocused) return;
    this.#isFocused = focused;
    if (focused) this.#activeSince = Date.now();
    else this.#publish(null);
  }

  /** For another user, no banner counts as seen. */
  reset(): void {
    this.#seen.clear();
    this.#activeSince = Date.now();
    this.#publish(null);
  }

  receive(banner: PushBanner): void {
    const now = Date.now();
    const end = banner.expiresAt > 0 ? banner.expiresAt * 1000 : undefined;
    if (end !== undefined && end <= now) return;
    for (const [id, until] of this.#seen) if (until <= now) this.#seen.delete(id);
    if (this.#seen.has(banner.notificationId)) return;
    // Also without the focus: the system's notifications or another device show the banner then, and not this window later.
    if (banner.notificationId) this.#seen.set(banner.notificationId, end ?? now + RETENTION_MS);
    if (!this.#isFocused) return;
    if (end !== undefined && end - RETENTION_MS < this.#activeSince) return;
    if (banner.title.trim() || banner.body.trim()) this.#publish(banner);
  }
}

export interface InAppNotificationsOptions {
  readonly hub: Pick<AgentEventHub, 'subscribe'>;
  readonly auth: Pick<AuthManager, 'getState' | 'subscribe'>;
  readonly window: Pick<DesktopWindow, 'isDestroyed' | 'isFocused' | 'on' | 'push'>;
}

/** Shows the banners of the signed-in account in the main window. */
export function registerInAppNotifications({ hub, auth, window }: InAppNotificationsOptions): Disposer {
  const notifications = new InAppNotifications((banner) => {
    if (!window.isDestroyed) window.push('events.onNotification', banner);
  });
  const readFocus = () => notifications.setFocused(!window.isDestroyed && window.isFocused);
  let account: number | undefined;
  const follow = ({ userinfo }: SignInState) => {
    if (userinfo?.id === account) return;
    account = userinfo?.id;
    notifications.reset();
    readFocus();
  };

  const disposers = new Disposers();
  disposers.add(() => notifications.reset());
  disposers.add(auth.subscribe(follow));
  disposers.add(window.on('focus', readFocus));
  disposers.add(window.on('blur', readFocus));
  disposers.add(
    hub.subscribe('push', ({ kind }) => {
      if (account === undefined) return;
      readFocus();
      if (kind?.$case === 'banner') notifications.receive(kind.banner);
    }),
  );
  notifications.reset();
  readFocus();
  follow(auth.getState());
  return () => disposers.dispose();
}
