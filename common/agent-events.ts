import type { AgentEvent, PushEvent } from './services/events/events.ts';

/** The agent's events by name, as their message tables state them, and what pages hear beside them. */

type Module = NonNullable<AgentEvent['module']>;

/**
 * The event of each module, and of the pushes: the object it is about, and what happened to it as
 * `{ $case: 'created', created: … }`.
 */
export type ModuleEvents = { readonly [M in Module as M['$case']]: Content<M> } & { readonly push: PushEvent };
export type ModuleName = keyof ModuleEvents;
type Kind<M extends ModuleName> = NonNullable<ModuleEvents[M]['kind']>;

/** What can happen in a module. */
export type EventCase<M extends ModuleName> = Kind<M>['$case'];
export type EventPayload<M extends ModuleName, C extends EventCase<M>> = Content<Extract<Kind<M>, Selected<C>>>;

interface Selected<C extends string = string> {
  readonly $case: C;
}
type Content<S extends Selected> = S extends unknown ? S[S['$case'] & keyof S] : never;

/** What the selected case holds, whichever it is. */
export const contentOf = <S extends Selected>(selected: S): Content<S> => selected[selected.$case as keyof S] as Content<S>;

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
  /** `MISSED`, or something else. */
  readonly eventType: string;
}
