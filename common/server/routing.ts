import { pathOf } from './url.ts';

/** Accounts, files and published things live on the API server, the agent's work on the agent server. */
export type ServerTarget = 'agent' | 'api';

const API_NAMESPACES = new Set(['appVersion', 'auth', 'dictionary', 'feedback', 'share', 'sidekickSquare', 'upload', 'user']);

/** These areas are served by the native resource service, which pages reach through `window.zelu`. */
const RETIRED_NAMESPACES = new Set(['resource', 'preview']);

export function runtimeNamespaceTarget(namespace: string): ServerTarget {
  if (RETIRED_NAMESPACES.has(namespace)) {
    throw new Error(`"${namespace}" is retired here: the native resource service serves it through window.zelu`);
  }
  return API_NAMESPACES.has(namespace) ? 'api' : 'agent';
}

/** The server of a raw path or URL. */
export function rawRequestTarget(path: unknown): ServerTarget {
  return typeof path === 'string' && /^\/agent(-s)?(\/|$)/.test(pathOf(path)) ? 'agent' : 'api';
}
