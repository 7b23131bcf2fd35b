import type { ServiceHost } from '../common/service-host.ts';
import { accounts } from './accounts/api.ts';
import type { Identity } from './accounts/identity.ts';
import type { Broker } from './broker.ts';
import type { Control } from './control.ts';
import { core } from './core.ts';
import { events } from './events.ts';
import type { Caller } from './gateway.ts';
import type { ApiServer } from './http.ts';
import { push } from './push.ts';
import { routines } from './routines.ts';
import type { Store } from './store.ts';
import { todos } from './todos.ts';
import { webSite } from './web-site.ts';

/** What a feature is built on and adds its methods to. */
export interface ServiceContext {
  readonly store: Store;
  readonly broker: Broker;
  readonly identity: Identity;
  readonly control: Control;
  /** The API server: "/user", "/auth" and the like. */
  readonly api: ApiServer;
  /** The agent server: "/agent". */
  readonly agent: ApiServer;
  /** The native services. */
  readonly native: ServiceHost<Caller>;
  /** Whose access token it is. Refuses every token that isn't valid. */
  readonly accountOf: (accessToken: string) => number;
}

/** All features, in the order in which they are set up. Each adds its tables, its HTTP paths and its native methods. */
export const features: readonly ((context: ServiceContext) => void)[] = [core, accounts, events, push, todos, routines, webSite];
