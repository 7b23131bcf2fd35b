import type { PagePort } from '../common/page-port.ts';
import type { ZeluPreloadState } from '../common/preload-state.ts';
import { contract, type ZeluMethods } from './contract.ts';
import type { Row } from './rows.ts';

/** The page API object: the start state's facts, and the offered methods of the contract. */
export type ZeluApi = Pick<ZeluPreloadState, 'app' | 'config' | 'capabilities'> & ZeluMethods;

function method(port: PagePort, channel: string, row: Row) {
  switch (row.kind) {
    case 'request':
      return row.names.length > 0
        ? (...values: unknown[]) => port.request(channel, Object.fromEntries(row.names.map((name, index) => [name, values[index]])))
        : (payload: unknown) => port.request(channel, payload);
    case 'notice':
      return (payload: unknown) => port.notice(channel, payload);
    case 'push':
      return (listener: (value: never) => void) => port.listen(channel, listener);
  }
}

export function createZeluApi(port: PagePort, { app, config, capabilities }: ZeluPreloadState): ZeluApi {
  const namespaces = Object.entries(contract).flatMap(([namespace, rows]) => {
    const methods = Object.entries<Row>(rows).flatMap(([name, row]) =>
      row.mark === 'offered' ? [[name, method(port, `${namespace}.${name}`, row)]] : [],
    );
    return methods.length > 0 ? [[namespace, Object.fromEntries(methods)]] : [];
  });
  return deepFreeze({ app, config, capabilities, ...Object.fromEntries(namespaces) }) as ZeluApi;
}

function deepFreeze<T extends object>(value: T): T {
  for (const member of Object.values(value)) {
    if (typeof member === 'object' && member !== null) deepFreeze(member);
  }
  return Object.freeze(value);
}
