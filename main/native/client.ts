import type { ProxyOf, Runtime } from '../../common/service.ts';
import { AppleCalendar } from '../../common/services/apple-calendar.ts';
import { Auth } from '../../common/services/auth.ts';
import { Chat } from '../../common/services/chat/chat.ts';
import { Connector } from '../../common/services/connector.ts';
import { Core } from '../../common/services/core.ts';
import { Devices } from '../../common/services/devices.ts';
import { Dictation } from '../../common/services/dictation.ts';
import { Dictionary } from '../../common/services/dictionary.ts';
import { Events } from '../../common/services/events/events.ts';
import { FileSync } from '../../common/services/file-sync.ts';
import { Listening } from '../../common/services/listening.ts';
import { Memory } from '../../common/services/memory/memory.ts';
import * as Messages from '../../common/services/messages.ts';
import { Onboarding } from '../../common/services/onboarding.ts';
import { ExternalAgent } from '../../common/services/outside-agents/outside-agents.ts';
import { Recap } from '../../common/services/recap.ts';
import { Resource } from '../../common/services/resource/resource.ts';
import { Routine } from '../../common/services/routine/routine.ts';
import { Telemetry } from '../../common/services/telemetry.ts';
import { Timeline } from '../../common/services/timeline.ts';
import { User } from '../../common/services/user.ts';
import { NativeServiceChannel } from './service-channel.ts';
import { createProxy } from './service-proxy.ts';

export { Messages };

/** The native services, one line each. */
const services = {
  appleCalendar: AppleCalendar,
  auth: Auth,
  chat: Chat,
  connector: Connector,
  core: Core,
  devices: Devices,
  dictation: Dictation,
  dictionary: Dictionary,
  events: Events,
  externalAgent: ExternalAgent,
  fileSync: FileSync,
  listening: Listening,
  memory: Memory,
  onboarding: Onboarding,
  recap: Recap,
  resource: Resource,
  routine: Routine,
  telemetry: Telemetry,
  timeline: Timeline,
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
