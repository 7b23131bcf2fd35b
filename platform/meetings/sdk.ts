import { readFileSync } from 'node:fs';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { isEqual } from '../../common/equal.ts';
import { isOutsideProgram } from '../desktop/external.ts';
import { canWatchSound, type RecordingProgram } from '../native/capture/sound-server.ts';
import { soundWatch } from '../native/capture/sound-watch.ts';

/** Tells which programs there are that could hold a meeting, and whether they use the microphone. All of it is answered from memory. */

export interface ApplicationEntry {
  readonly name: string;
  readonly bundleIdentifier: string;
  readonly processId: number;
}

export interface Subscription {
  unsubscribe(): void;
}

export interface PlatformCapabilities {
  readonly applicationListing: boolean;
  readonly microphoneState: boolean;
}

export const getPlatformCapabilities = (): PlatformCapabilities => {
  const isWatchable = canWatchSound();
  return { applicationListing: isWatchable, microphoneState: isWatchable };
};

/** Whether a process belongs to this application, however far down. A browser in which it has opened a link doesn't. */
function isOwn(processId: number): boolean {
  for (let pid = processId; pid > 1 && !isOutsideProgram(pid); ) {
    if (pid === process.pid) return true;
    try {
      // The name of the program stands in brackets and may have any letters; the parent follows the state after it.
      pid = Number(
        readFileSync(`/proc/${pid}/stat`, 'utf8')
          .replace(/^.*\) \S /s, '')
          .split(' ')[0],
      );
    } catch {
      return false; // It has ended, or is out of sight.
    }
  }
  return false;
}

/** Sound libraries that give their own name for the program's. */
const LIBRARY = /^(PipeWire ALSA|ALSA plug-in) \[|^WEBRTC VoiceEngine$/;
/** The sound server's own processes, which pass sound on. */
const SOUND_SERVER = /^(pipewire|wireplumber|pulseaudio)/;

/** What a program calls itself, or nothing when only its file tells which one it is. */
function ownName({ name, executable }: RecordingProgram): string {
  const shown = name.replace(/ input$/, '');
  // Many programs are built on this browser and use its name.
  const isBorrowed = shown === 'Chromium' && executable !== '' && !executable.startsWith('chrom');
  return isBorrowed || LIBRARY.test(name) ? '' : shown;
}

const toEntry = (program: RecordingProgram): ApplicationEntry => ({
  processId: program.processId,
  name: ownName(program),
  bundleIdentifier: program.executable,
});

/** Calls back whenever the answer to a question is another one. */
function subscribe(read: () => unknown, callback: () => void): Subscription {
  let known = read();
  const stop: Disposer = soundWatch.follow(() => {
    const now = read();
    if (isEqual(now, known)) return;
    known = now;
    callback();
  });
  return { unsubscribe: stop };
}

/** The sound server knows no other programs than those that record, so the list holds just them. */
export const ShareableContent = {
  applications: (): readonly ApplicationEntry[] =>
    soundWatch.state.recorders.filter(({ processId, executable }) => !SOUND_SERVER.test(executable) && !isOwn(processId)).map(toEntry),
  isUsingMicrophone: (processId: number): boolean => soundWatch.state.recorders.some((program) => program.processId === processId),
  onApplicationListChanged: (callback: () => void): Subscription => subscribe(() => soundWatch.state.recorders, callback),
  onAppStateChanged: ({ processId }: ApplicationEntry, callback: () => void): Subscription =>
    subscribe(() => ShareableContent.isUsingMicrophone(processId), callback),
};
