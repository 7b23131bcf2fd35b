import { type ChildProcess, fork } from 'node:child_process';
import { existsSync } from 'node:fs';
import { type CaptureMuteState, unmutedCaptureState } from '../../../common/capture.ts';
import { programEnvironment } from '../../desktop/program-environment.ts';
import { endGroup } from './end-group.ts';
import { HelperExit, type HelperOrder } from './helper-protocol.ts';
import { canRecord } from './sound-server.ts';
import { soundWatch } from './sound-watch.ts';
import type { NativeCallback, NativeCaptureConfiguration, NativeCaptureEvent } from './types.ts';

const END_TIMEOUT_MS = 2000;
const FINISH_TIMEOUT_MS = 1000;

const ERRORS: Readonly<Record<number, string>> = {
  [HelperExit.START_FAILED]: 'start_failed',
  [HelperExit.SYSTEM_AUDIO_UNAVAILABLE]: 'system_audio_unavailable',
};

export const captureHelperAvailable = (helperPath: string): boolean => existsSync(helperPath) && canRecord();

/** One run of the capture helper. An end that nobody asked for is an error. */
export class CaptureSession {
  #helper: ChildProcess | undefined;
  #mute = unmutedCaptureState;
  #hasLevelTap = false;
  #hasMicrophoneTap = false;

  start(helperPath: string, configuration: NativeCaptureConfiguration, callback: NativeCallback<NativeCaptureEvent>): void {
    const helper = fork(helperPath, [JSON.stringify(configuration)], {
      execArgv: [],
      env: programEnvironment(),
      serialization: 'advanced',
      stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
      // A process group of its own, which ends with it however that comes.
      detached: true,
    });
    this.#helper = helper;
    const tell = (event: NativeCaptureEvent) => this.#helper === helper && callback(null, event);
    const fail = (errorCode: string) => {
      tell({ kind: 'error', errorCode });
      tell({ kind: 'state', state: 'stopped' });
      if (this.#helper === helper) this.#helper = undefined;
    };
    helper.on('message', tell);
    const unfollow = soundWatch.follow((_now, _before, devicesChanged) => {
      if (devicesChanged && this.#helper === helper) this.#tell({ devicesChanged });
    });
    helper.on('error', () => {
      unfollow();
      fail('start_failed');
    });
    helper.on('exit', (code) => {
      unfollow();
      // A helper that was killed leaves its recorders behind.
      endGroup(helper);
      fail(ERRORS[code ?? -1] ?? 'capture_failed');
    });
    this.#tell({ mute: this.#mute, levelTap: this.#hasLevelTap, microphoneTap: this.#hasMicrophoneTap });
  }

  setMute(microphone: boolean, systemAudio: boolean): void {
    const mute: CaptureMuteState = { microphone, systemAudio };
    this.#mute = mute;
    this.#tell({ mute });
  }

  setLevelTap(enabled: boolean): void {
    this.#hasLevelTap = enabled;
    this.#tell({ levelTap: enabled });
  }

  /** The microphone then also comes by itself, be it muted or not. */
  setMicrophoneTap(enabled: boolean): void {
    this.#hasMicrophoneTap = enabled;
    this.#tell({ microphoneTap: enabled });
  }

  /** Resolves when all that was heard until now has been delivered, or won't be. */
  finish(): Promise<void> {
    const helper = this.#helper;
    if (!helper?.connected) return Promise.resolve();
    return new Promise((resolve) => {
      const late = setTimeout(resolve, FINISH_TIMEOUT_MS);
      const end = () => {
        clearTimeout(late);
        resolve();
      };
      helper.on('message', ({ kind }: NativeCaptureEvent) => kind === 'finished' && end());
      helper.once('exit', end);
      this.#tell({ finish: true });
    });
  }

  /** Nothing is delivered from now on. */
  stop(): void {
    const helper = this.#helper;
    this.#helper = undefined;
    if (!helper?.connected) return;
    helper.disconnect();
    const late = setTimeout(() => helper.kill('SIGKILL'), END_TIMEOUT_MS);
    late.unref();
    helper.on('exit', () => clearTimeout(late));
  }

  #tell(order: HelperOrder): void {
    // A helper that is ending hears nothing; its exit is told by itself.
    if (this.#helper?.connected) this.#helper.send(order, () => {});
  }
}
