import { type Disposer, Disposers } from '../../common/concurrency/disposers.ts';
import type { PushBanner } from '../../common/services/events/events.ts';
import type { SignInState } from '../../common/sign-in.ts';
import type { DesktopWindow } from '../../platform/desktop/api.ts';
import type { AuthManager } from '../sign-in/manager.ts';
import type { AgentEventHub } from './agent-event-hub.ts';
import { isSeen } from './tell-user.ts';

/** How long a banner lives, and how long one without an end counts as seen. */
const RETENTION_MS = 24 * 60 * 60 * 1000;

export interface InAppNotificationsOptions {
  /** The system shows by itself what the main window doesn't. */
  readonly hasRemotePush: boolean;
  /** Answers how to take it back from the system. */
  readonly tell: (banner: PushBanner) => Disposer;
  /** Removes what the main window shows. */
  readonly takeBack: () => void;
}

/**
 * Decides which banner the user is told of, each one once. Where the system has shown what came while the main window was without
 * the focus, that isn't shown later.
 */
export class InAppNotifications {
  readonly #options: InAppNotificationsOptions;
  #isFocused = false;
  /** Since when the user could see banners here. */
  #activeSince = 0;
  /** Until when the banner of an id counts as seen. */
  readonly #seen = new Map<string, number>();
  readonly #told: Disposer[] = [];

  constructor(options: InAppNotificationsOptions) {
    this.#options = options;
  }

  setFocused(focused: boolean): void {
    if (focused === this.#isFocused) return;
    this.#isFocused = focused;
    if (focused) this.#activeSince = Date.now();
    else this.#options.takeBack();
  }

  /** What the system still shows is nothing for the next user. */
  forgetUser(): void {
    for (const takeBack of this.#told.splice(0)) takeBack();
    this.reset();
  }

  /** For another user, no banner counts as seen. */
  reset(): void {
    this.#seen.clear();
    this.#activeSince = Date.now();
    this.#options.takeBack();
  }

  receive(banner: PushBanner): void {
    const now = Date.now();
    const end = banner.expiresAt > 0 ? banner.expiresAt * 1000 : undefined;
    if (end !== undefined && end <= now) return;
    for (const [id, until] of this.#seen) if (until <= now) this.#seen.delete(id);
    if (this.#seen.has(banner.notificationId)) return;
    if (banner.notificationId) this.#seen.set(banner.notificationId, end ?? now + RETENTION_MS);
    if (this.#options.hasRemotePush && !(this.#isFocused && (end === undefined || end - RETENTION_MS >= this.#activeSince))) return;
    if (banner.title.trim() || banner.body.trim()) this.#told.push(this.#options.tell(banner));
  }
}

export interface AccountBannerOptions extends Pick<InAppNotificationsOptions, 'hasRemotePush' | 'tell'> {
  readonly hub: Pick<AgentEventHub, 'subscribe'>;
  readonly auth: Pick<AuthManager, 'getState' | 'subscribe'>;
  readonly window: DesktopWindow;
}

/** Tells the user of the banners of the signed-in account. */
export function registerInAppNotifications({ hub, auth, window, hasRemotePush, tell }: AccountBannerOptions): Disposer {
  const takeBack = () => {
    if (!window.isDestroyed) window.push('events.onNotification', null);
  };
  const notifications = new InAppNotifications({ hasRemotePush, tell, takeBack });
  const readFocus = () => notifications.setFocused(isSeen(window));
  let account: number | undefined;
  const follow = ({ userinfo }: SignInState) => {
    if (userinfo?.id === account) return;
    account = userinfo?.id;
    notifications.forgetUser();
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
