import { expect, it } from 'vitest';
import { CaptureHealth, type MeetingSilence } from './capture-health.ts';
import { formatDuration, LevelStats, settleMs, toDb } from './capture-leg.ts';

/** What a second can be like: its levels, and whether system audio is recorded and brings samples. */
const SECONDS = {
  signal: { level: 0.1 },
  quiet: { level: 0.002 },
  silent: { level: 0.0001 },
  stalled: { level: 0, brings: 0 },
  off: { level: 0, tapActive: false },
};
type Second = keyof typeof SECONDS;

/** A run that is read ten times in each second, with the log and all that it tells. */
function begin(meetingApp: string | null = null) {
  const log: string[] = [];
  const silences: MeetingSilence[] = [];
  const silent: string[] = [];
  const health = new CaptureHealth({
    log: (line) => log.push(line),
    onMeetingSilence: (silence) => silences.push(silence),
    onSystemSilent: (state) => silent.push(state),
  });
  let now = 1_000_000;
  let tapSamples = 0;
  health.noteMeeting(meetingApp);
  health.begin(now);
  log.length = 0;
  return {
    health,
    log,
    silences,
    silent,
    pass: (milliseconds: number) => (now += milliseconds),
    /** The microphone has a signal all the time. */
    hear(second: Second, count = 1, mute = { microphone: false, systemAudio: false }) {
      const { level, brings = 1, tapActive = true } = { brings: 1, tapActive: true, ...SECONDS[second] };
      const mic = { rms: 0.1, peak: 0.1 };
      for (let each = 0; each < count * 10; each++) {
        now += 100;
        tapSamples += brings;
        health.observe({ mic, system: { rms: level, peak: level }, tapActive, tapSamples, mute }, now);
      }
    },
    end: () => health.end(now),
  };
}

it.each<[string, [Second, number][], string[]]>([
  [
    'four silent seconds between signals',
    [
      ['signal', 10],
      ['silent', 4],
      ['signal', 10],
    ],
    [],
  ],
  [
    'five silent seconds',
    [
      ['signal', 10],
      ['silent', 5],
    ],
    ['system signal→silent after 10s'],
  ],
  [
    '29 quiet seconds, a signal, and 29 more',
    [
      ['signal', 10],
      ['quiet', 29],
      ['signal', 1],
      ['quiet', 29],
    ],
    [],
  ],
  [
    '30 quiet seconds',
    [
      ['signal', 10],
      ['quiet', 30],
    ],
    ['system signal→quiet after 10s'],
  ],
  [
    'a third class in between',
    [
      ['signal', 10],
      ['silent', 3],
      ['stalled', 4],
      ['silent', 5],
    ],
    ['system signal→silent after 17s'],
  ],
  [
    'a lost tap, and the same tap again',
    [
      ['signal', 70],
      ['off', 1],
      ['signal', 5],
    ],
    ['system signal→off after 1m10s', 'system off→signal after 1s'],
  ],
])('settles after %s', (_, seconds, changes) => {
  const { hear, log } = begin();
  for (const [second, count] of seconds) hear(second, count);
  expect(log.slice(0, 2)).toEqual(['mic signal meeting=none', 'system signal meeting=none']);
  expect(log.slice(2).map((line) => line.split(' (')[0])).toEqual(changes);
});

it('tells the whole run at its end', () => {
  const { health, hear, pass, log, silent, end } = begin();
  for (const uid of ['desk', 'desk', 'headset']) health.noteInputDevice(uid);
  hear('silent', 3);
  hear('signal', 6, { microphone: true, systemAudio: false });
  hear('stalled', 1);
  // The time of a gap belongs to nothing.
  pass(60_000);
  hear('signal', 10);
  health.noteSystemAudioChange('default_output_changed');
  expect(end()).toEqual({
    micSilentMs: 0,
    micMutedMs: 6000,
    systemSilentMs: 3000,
    systemSilentInMeetingMs: 0,
    systemLongestSilentInMeetingMs: 0,
    systemStalledMs: 1000,
    systemMutedMs: 0,
    systemAudioRebuilds: 1,
    inputDeviceChanges: 1,
  });
  expect(silent).toEqual(['silent']);
  expect(log).toContain('meter gap 1m00s');
  expect(log.join()).not.toMatch(/desk|headset/);
  expect(log.at(-1)).toMatch(
    /^run ended mic mean -20\.0dB sd 0\.0 peak -20\.0dB signal 100% \| system mean .* peak -20\.0dB signal 80% silent 15% stalled 5% meeting=none rebuilds=1$/,
  );
  expect([end(), log.length]).toEqual([null, log.length]);
});

it('tells each minute of a silent meeting once', () => {
  const { hear, log, silences, end } = begin('Huddle');
  hear('silent', 150);
  hear('quiet');
  hear('silent', 59);
  expect(log.filter((line) => line.includes('during'))).toEqual(['system silent for 1m00s during meeting=Huddle']);
  expect(silences).toEqual([{ silentMs: 60_000, systemState: 'silent', micState: 'signal', meetingApp: 'Huddle' }]);
  expect(end()).toMatchObject({ systemSilentInMeetingMs: 209_000, systemLongestSilentInMeetingMs: 150_000 });
});

it('sums up every five minutes', () => {
  const { hear, log } = begin();
  hear('signal', 601);
  expect(log.filter((line) => line.startsWith('summary'))).toHaveLength(2);
});

it.each([
  [59_499, '59s'],
  [59_500, '1m00s'],
  [3_723_000, '62m03s'],
])('calls %d ms "%s"', (milliseconds, text) => expect(formatDuration(milliseconds)).toBe(text));

it('joins statistics as if all their values had come to one', () => {
  const [all, first, second] = [new LevelStats(), new LevelStats(), new LevelStats()];
  for (const [index, value] of [-40, -20, -33, -70].entries())
    for (const stats of [all, index < 1 ? first : second]) stats.add(value, value);
  first.merge(second);
  first.merge(new LevelStats());
  expect(first.describe()).toBe(all.describe());
  expect([toDb(0), toDb(0.1), settleMs('off', 'quiet')]).toEqual([-120, -20, 5000]);
});
