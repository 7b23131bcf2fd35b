import { Auth } from './auth.ts';
import { Chat } from './chat.ts';
import { Core } from './core.ts';
import { Devices } from './devices.ts';
import { Events } from './events/events.ts';
import { FileSync } from './file-sync.ts';
import { Routine } from './routine.ts';
import { Telemetry } from './telemetry.ts';
import { User } from './user.ts';

/** The native services, one line each. */
export const services = {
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
