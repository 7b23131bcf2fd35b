import type { ProxyOf, Runtime } from '../../common/service.ts';
import * as Messages from '../../common/services/messages.ts';
import { services } from '../../common/services/services.ts';
import { NativeServiceChannel } from './service-channel.ts';
import { createProxy } from './service-proxy.ts';

export { Messages };

type Proxies = { readonly [K in keyof typeof services]: ProxyOf<(typeof services)[K]> };

/** The one client of the native runtime: a proxy per service, all on one channel. */
export interface ZeluClient extends Proxies {}

export function createZeluClient(runtime: Runtime): ZeluClient {
  const channel = new NativeServiceChannel(runtime);
  return Object.fromEntries(
    Object.entries(services).map(([name, service]) => [name, createProxy(channel, service)]),
  ) as unknown as ZeluClient;
}
