import type { PagePort } from '../common/page-port.ts';
import type { ZeluPreloadState } from '../common/preload-state.ts';
import { type Contract, contract, type ZeluMethods } from './contract.ts';
import { withManagedLevelProbe } from './level-probe.ts';
import type { Row } from './rows.ts';
import { withThemeMark } from './theme.ts';

/** The page API object: the start state's facts, and the offered methods of the contract. */
export type ZeluApi = Pick<ZeluPreloadState, 'app' | 'config' | 'capabilities'> & ZeluMethods;

/** The namespaces whose methods do more than send. */
const EXTENSIONS: { readonly [N in keyof Contract]?: (methods: never, port: PagePort) => object } = {
  appearance: withThemeMark,
  audioDevices: withManagedLevelProbe,
};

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
    if (methods.length === 0) return [];
    const extend = EXTENSIONS[namespace as keyof Contract] ?? ((plain) => plain);
    return [[namespace, extend(Object.fromEntries(methods) as never, port)]];
  });
  return deepFreeze({ app, config, capabilities, ...Object.fromEntries(namespaces) }) as ZeluApi;
}

function deepFreeze<T extends object>(value: T): T {
  for (const member of Object.values(value)) {
    if (member instanceof Object) deepFreeze(member);
  }
  return Object.freeze(value);
}
