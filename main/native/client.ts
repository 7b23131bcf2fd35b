import type { Runtime } from '../../common/service.ts';
import { Core } from '../services/core/messages.ts';
import * as Messages from '../services/messages.ts';
import { Routine } from '../services/routine/messages.ts';
import { NativeServiceChannel } from './service-channel.ts';
import { createProxy, type ProxyOf } from './service-proxy.ts';

export { Messages };

/** The native services, one line each. */
const services = {
  core: Core,
  routine: Routine,
};

type Proxies = { readonly [K in keyof typeof services]: ProxyOf<(typeof services)[K]> };

/** The one client of the native runtime: a proxy per service, all on one channel. */
export interface ZeluClient extends Proxies {}

export function createZeluClient(runtime: Runtime): ZeluClient {
  const channel = new NativeServiceChannel(runtime);
  return Object.fromEntries(
    Object.entries(services).map(([name, service]) => [name, createProxy(channel, service)]),
  ) as unknown as ZeluClient;
}
