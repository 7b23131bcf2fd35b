import { type FSWatcher, mkdirSync, readFileSync, watch } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { createInterface } from 'node:readline';
import { isEqual } from '../../common/equal.ts';
import { type JsonRecord, parseRecord, recordOf, textOf } from '../../common/loose-values.ts';

/**
 * The local agent: a program of its own, which the application fetches and starts. It tells who speaks in a meeting while that is
 * listened to, and ends with its input.
 *
 * No program can read the window of a meeting here. In its place stands a file in the agent's home folder, "meeting.json":
 *
 *     { "participants": ["Ada", "Anna", "Ben"], "unmuted": ["Anna"], "speaker": "Anna", "self": "Ada" }
 *
 * Without the file, there is no meeting.
 */

const MEETING_FILE = 'meeting.json';

interface Meeting {
  readonly speaker: string | null;
  readonly unmuted: readonly string[];
  readonly participants: readonly string[];
  /** What the user is called there. */
  readonly self: string | null;
}

const NO_MEETING: Meeting = { speaker: null, unmuted: [], participants: [], self: null };

const namesIn = (value: unknown): string[] => (Array.isArray(value) ? value.map(textOf).filter(Boolean) : []);

const say = (message: object) => process.stdout.write(`${JSON.stringify(message)}\n`);

/** Answers nothing while somebody is still writing the file. */
function readMeeting(path: string): Meeting | undefined {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch {
    return NO_MEETING;
  }
  const meeting = parseRecord(text);
  return (
    meeting && {
      speaker: textOf(meeting.speaker) || null,
      unmuted: namesIn(meeting.unmuted),
      participants: namesIn(meeting.participants),
      self: textOf(meeting.self) || null,
    }
  );
}

/** Tells of each change of the meeting, beginning with how it is now. Answers how this ends. */
function observe(home: string, listeningId: number, since: number): () => void {
  let told: Meeting | undefined;
  const look = () => {
    const meeting = readMeeting(join(home, MEETING_FILE));
    if (!meeting || isEqual(meeting, told)) return;
    told = meeting;
    // Within the millisecond in which it was asked to look, it would seem to have looked before.
    const observedAt = new Date(Math.max(Date.now(), since + 1));
    say({ type: 'meeting.reading', listeningId, reading: { kind: 'state', observed_at: observedAt.toISOString(), ...meeting } });
  };
  // Programs replace files, so the folder is what stays.
  const watcher: FSWatcher = watch(home, (_, name) => (name === null || name === MEETING_FILE) && look());
  look();
  return () => watcher.close();
}

let home = '';
let stopObserving = () => {};

function greet({ uid, paths }: JsonRecord): void {
  home = textOf(recordOf(paths).home);
  mkdirSync(home, { recursive: true, mode: 0o700 });
  say({
    type: 'ready',
    uid,
    // Each version is installed in a folder of that name.
    version: basename(dirname(process.argv[1] ?? '')),
    capabilities: [],
    features: { distributedAgent: false, meetingContext: true },
    hostCapabilities: ['listening.state', 'meeting.readings'],
  });
}

function follow({ listeningId, recording, isThisDevice, paused, effectiveAtMs }: JsonRecord): void {
  stopObserving();
  const isHeard = typeof listeningId === 'number' && recording === true && isThisDevice === true && paused !== true;
  stopObserving = isHeard ? observe(home, listeningId, Number(effectiveAtMs)) : () => {};
}

const input = createInterface({ input: process.stdin });
input.on('line', (line) => {
  const message = recordOf(parseRecord(line));
  if (message.type === 'hello') greet(message);
  if (message.type === 'listening.state') follow(recordOf(message.state));
  if (message.type === 'shutdown') say({ type: 'bye' });
});
input.on('close', () => process.exit());
process.stdout.on('error', () => process.exit());
