/** What pages hear of the agent's events. */

/** An event of one module: the object it is about, what happened to it, and the payload under the name of that case. */
export interface ModuleEvent {
  readonly header?: { readonly objectId: string; readonly seq?: number };
  readonly kind?: { readonly $case: string; readonly [payload: string]: unknown };
}

/** "reconnected": some events may have been missed, so read anew what they would have changed. */
export type EventSignal = 'disconnect' | 'reconnected';

export interface NotificationBanner {
  readonly title: string;
  readonly body: string;
  /** An address of the web, or a link into the application; may be empty. */
  readonly deepLink: string;
  /** "success", "warning" or "error"; anything else is the usual tone. */
  readonly tone: string;
  /** Two banners with the same id are the same; empty for those that stand alone. */
  readonly notificationId: string;
}
