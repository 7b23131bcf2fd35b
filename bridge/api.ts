import type { PagePort } from '../common/page-port.ts';
import type { ZeluPreloadState } from '../common/preload-state.ts';
import { contract, type ZeluMethods } from './contract.ts';

/** The page API object: the start state's facts, and the methods of the contract. */
export type ZeluApi = Pick<ZeluPreloadState, 'app' | 'config' | 'capabilities'> & ZeluMethods;

type Row = { readonly kind: 'request' | 'notice' | 'push' };

function method(port: PagePort, channel: string, { kind }: Row) {
  switch (kind) {
    case 'request':
      return (payload: unknown) => port.request(channel, payload);
    case 'notice':
      return (payload: unknown) => port.notice(channel, payload);
    case 'push':
      return (listener: (value: never) => void) => port.listen(channel, listener);
  }
}

export function createZeluApi(port: PagePort, { app, config, capabilities }: ZeluPreloadState): ZeluApi {
  const namespaces = Object.entries(contract).map(([namespace, rows]) => [
    namespace,
    Object.fromEntries(Object.entries(rows).map(([name, row]) => [name, method(port, `${namespace}.${name}`, row)])),
  ]);
  return deepFreeze({ app, config, capabilities, ...Object.fromEntries(namespaces) }) as ZeluApi;
}

function deepFreeze<T extends object>(value: T): T {
  for (const member of Object.values(value)) {
    if (typeof member === 'object' && member !== null) deepFreeze(member);
  }
  return Object.freeze(value);
}
