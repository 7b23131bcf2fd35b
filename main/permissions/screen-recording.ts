import { SingleFlight } from '../../common/concurrency/single-flight.ts';
import { platform } from '../../platform/desktop/system.ts';
import { probeScreenCapturePermission } from '../native/permissions.ts';

type Mode = 'implicit' | 'use';

const probes: Readonly<Record<Mode, SingleFlight<string>>> = { implicit: new SingleFlight(), use: new SingleFlight() };

/**
 * Whether the screen may be recorded: "granted", "denied" or another word of the system, and "unknown" when that can't
 * be told. "use" comes before a capture, "implicit" only looks.
 */
export async function checkScreenRecordingPermission(mode: Mode): Promise<string> {
  if (platform() !== 'darwin') return 'granted';
  return probes[mode].run(() => probeScreenCapturePermission(mode)).catch(() => 'unknown');
}
