import { createHash } from 'node:crypto';
import type { AudioOutputProcess } from '../native/capture.ts';
import { meetingAppAnalyticsToken } from './meeting-apps.ts';

/** How the log speaks of devices and of programs that play sound. No device is named: its identifier can hold a serial number. */

const TRANSPORTS: Readonly<Record<string, string>> = {
  bltn: 'built_in',
  blue: 'bluetooth',
  blea: 'bluetooth',
  'usb ': 'usb',
  virt: 'virtual',
  grup: 'aggregate',
  fgrp: 'aggregate',
  airp: 'airplay',
  hdmi: 'hdmi',
  dprt: 'displayport',
  thun: 'thunderbolt',
  'pci ': 'pci',
};
const OTHER = 'other';

/** Tells devices apart without naming them. */
export const shortId = (value: string): string => (value === '' ? 'default' : createHash('sha256').update(value).digest('hex').slice(0, 8));

export const describeDevices = (outputs: AudioOutputProcess['outputs']): string =>
  outputs
    .map(({ transport, isDefault, uid }) => `${TRANSPORTS[transport] ?? OTHER}${isDefault ? '(default)' : ''}#${shortId(uid)}`)
    .join(',');

export const appToken = ({ bundleId }: AudioOutputProcess): string => (bundleId === '' ? OTHER : meetingAppAnalyticsToken(bundleId));

/** Where the application of a meeting plays: what the user hears of it may go past the recording. */
export type MeetingAudioOutput = 'unknown' | 'not_playing' | 'default_device' | 'other_device';

/** Null for the processes when nobody can say which there are. */
export function describeMeetingAudioOutput(
  processes: readonly AudioOutputProcess[] | null,
  meetingApp: string,
): { readonly output: MeetingAudioOutput; readonly line: string } {
  if (!processes) return { output: 'unknown', line: `${meetingApp} output=unknown` };
  const token = meetingAppAnalyticsToken(meetingApp);
  const own = token === OTHER ? [] : processes.filter((process) => appToken(process) === token);
  const outputs = own.flatMap((process) => process.outputs);
  const output = outputOf(own, outputs);
  const devices = outputs.length > 0 ? ` devices=${describeDevices(outputs)}` : '';
  const counts = `processes=${own.length} other_playing=${processes.length - own.length}`;
  return { output, line: `${meetingApp} output=${output}${devices} ${counts}` };
}

function outputOf(processes: readonly AudioOutputProcess[], outputs: AudioOutputProcess['outputs']): MeetingAudioOutput {
  if (processes.length === 0) return 'not_playing';
  if (outputs.some(({ isDefault }) => isDefault)) return 'default_device';
  return outputs.length > 0 ? 'other_device' : 'unknown';
}

export function describePlayingAudio(processes: readonly AudioOutputProcess[] | null): string {
  if (!processes) return 'meeting_apps=unknown';
  const meetings = processes.filter((process) => appToken(process) !== OTHER);
  const list = meetings.map((process) => `${appToken(process)}(${describeDevices(process.outputs) || 'no_device'})`);
  return `meeting_apps=${list.join(',') || 'none'} other_playing=${processes.length - meetings.length}`;
}
