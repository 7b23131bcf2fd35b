import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import type { TestHome } from './application.ts';
import { until } from './wait.ts';

/** A computer on which the local agent runs. */
export const MAC = { ZELU_DEV_PLATFORM: 'darwin', ZELU_DEV_ARCHITECTURE: 'arm64', ZELU_DEV_SYSTEM_VERSION: '14' };

/** The agents of one installation, and the meetings that they see. */
export class TestAgents {
  readonly directory: string;

  constructor({ userData }: Pick<TestHome, 'userData'>) {
    this.directory = join(userData, 'DistributedAgent');
  }

  get installed(): string[] {
    return readdirSync(join(this.directory, 'bundles', 'stable', 'darwin-arm64'));
  }

  /** Those that run. They know nothing of the journey, so their command lines must do. */
  get running(): { readonly pid: number; readonly version: string }[] {
    return readdirSync('/proc').flatMap((pid) => {
      try {
        const [, script = ''] = /^\d+$/.test(pid) ? readFileSync(`/proc/${pid}/cmdline`, 'utf8').split('\0') : [];
        return script.startsWith(this.directory) ? [{ pid: Number(pid), version: basename(dirname(script)) }] : [];
      } catch {
        return [];
      }
    });
  }

  one(version: string) {
    return until(() => this.running.find((agent) => agent.version === version), `the agent ${version}`, 60_000);
  }

  /** One for each user, by the servers that know them. */
  get homes(): string[] {
    const data = join(this.directory, 'data');
    return readdirSync(data).flatMap((scope) => {
      const meetings = join(data, scope, 'meetings');
      return readdirSync(meetings).map((user) => join(meetings, user));
    });
  }

  /** From now on the meeting's window of the first user says that this person speaks. */
  meet(speaker: string | null): void {
    const people = ['Ada', 'Anna', 'Ben'];
    const meeting = { participants: people, unmuted: people, speaker, self: 'Ada' };
    writeFileSync(join(this.homes[0] as string, 'meeting.json'), JSON.stringify(meeting));
  }
}
