import type { Runtime } from '../../common/service.ts';
import { Auth } from '../services/auth/messages.ts';
import { Chat } from '../services/chat/messages.ts';
import { Core } from '../services/core/messages.ts';
import { Devices } from '../services/devices/messages.ts';
import { Events } from '../services/events/messages.ts';
import { FileSync } from '../services/file-sync/messages.ts';
import * as Messages from '../services/messages.ts';
import { Routine } from '../services/routine/messages.ts';
import { Telemetry } from '../services/telemetry/messages.ts';
import { User } from '../services/user/messages.ts';
import { NativeServiceChannel } from './service-channel.ts';
import { createProxy, type ProxyOf } from './service-proxy.ts';

export { Messages };

/** The native services, one line each. */
const services = {
  auth: Auth,
  chat: Chat,
  core: Core,
  devices: Devices,
  events: Events,
  fileSync: FileSync,
  routine: Routine,
  telemetry: Telemetry,
  user: User,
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
