import { chat } from './contract/chat.ts';
import { connectors } from './contract/connectors.ts';
import { diagnostics } from './contract/diagnostics.ts';
import { dictation } from './contract/dictation.ts';
import { events } from './contract/events.ts';
import { files } from './contract/files.ts';
import { listening } from './contract/listening.ts';
import { memory } from './contract/memory.ts';
import { onboarding } from './contract/onboarding.ts';
import { outsideAgents } from './contract/outside-agents.ts';
import { permissions } from './contract/permissions.ts';
import { pill } from './contract/pill.ts';
import { quickCapture } from './contract/quick-capture.ts';
import { recaps } from './contract/recaps.ts';
import { routines } from './contract/routines.ts';
import { shell } from './contract/shell.ts';
import { signIn } from './contract/sign-in.ts';
import { timeline } from './contract/timeline.ts';
import { updates } from './contract/updates.ts';
import type { Mark, PageMethod, Row } from './rows.ts';

/**
 * What pages can ask of the main process: one row per method of `window.zelu`, by namespace. Each feature's rows stand in
 * a file of its own in `contract/`.
 * The bridge script builds its methods from this table, the main process registers its handlers
 * by it, and the pages' types come from it. The channel of a row is its namespace, a dot and its name.
 *
 * `later` marks a method that nothing answers yet; pages don't see it. Whoever writes the handler takes the
 * mark away and says what the method takes and answers: `request<(enabled: boolean) => boolean>()`.
 */
export const contract = {
  ...shell,
  ...diagnostics,
  ...updates,
  ...signIn,
  ...events,
  ...pill,
  ...listening,
  ...quickCapture,
  ...dictation,
  ...permissions,
  ...chat,
  ...timeline,
  ...recaps,
  ...routines,
  ...onboarding,
  ...connectors,
  ...files,
  ...memory,
  ...outsideAgents,
} satisfies Readonly<Record<string, Readonly<Record<string, Row>>>>;

export type Contract = typeof contract;
type Namespace = keyof Contract;

/** The names within one namespace of the rows with one of the marks. */
type NamesOf<N extends Namespace, M extends Mark> = {
  [Name in keyof Contract[N]]: Contract[N][Name] extends { readonly mark: M } ? Name : never;
}[keyof Contract[N]];

type OfferedNamespace = { [N in Namespace]: NamesOf<N, 'offered'> extends never ? never : N }[Namespace];

type PageNamespace<N extends Namespace> = { readonly [Name in NamesOf<N, 'offered'>]: PageMethod<Contract[N][Name]> } & {
  readonly [Name in NamesOf<N, 'later'>]?: PageMethod<Contract[N][Name]>;
};

/** The methods of `window.zelu`. Those that come later are optional, so that pages can be written before their handlers. */
export type ZeluMethods = { readonly [N in OfferedNamespace]: PageNamespace<N> } & {
  readonly [N in Exclude<Namespace, OfferedNamespace>]?: PageNamespace<N>;
};

/** The channels of all rows of one kind that the main process serves. */
export type Channel<Kind extends Row['kind']> = {
  [N in Namespace]: {
    [Name in keyof Contract[N] & string]: Contract[N][Name] extends { readonly kind: Kind; readonly mark: 'offered' | 'internal' }
      ? `${N}.${Name}`
      : never;
  }[keyof Contract[N] & string];
}[Namespace];

export type RowOf<C extends string> = C extends `${infer N extends Namespace}.${infer Name}`
  ? Name extends keyof Contract[N]
    ? Contract[N][Name]
    : never
  : never;
