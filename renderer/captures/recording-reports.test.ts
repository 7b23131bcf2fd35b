/*
 * Runs RecordingReports through whole sequences of clip states and checks that each yields one
 * start and one stop, the latter at the state that settles what became of the clip.
 */
import { expect, it } from 'vitest';
import { type AudioSegmentState, idleAudioSegmentState } from '../../common/capture.ts';
import { RecordingReports } from './recording-reports.ts';

const idle = idleAudioSegmentState;
const recording: AudioSegmentState = { phase: 'recording', startedAt: 1000, saveFailed: false };
const saving: AudioSegmentState = { phase: 'saving', startedAt: null, saveFailed: false };
const failed: AudioSegmentState = { ...idle, saveFailed: true };

it.each([
  ['saved', [recording, saving, idle], 'success'],
  ['empty', [recording, idle], 'cancelled'],
  ['refused and then saved', [recording, saving, failed, saving, idle], 'error'],
])('reports a clip that is %s once, when that is known', (_, states, outcome) => {
  for (const stop_reason of ['user', 'listening_ended']) {
    const reports = new RecordingReports();
    const told = states.map((state, index) => {
      if (index === 1 && stop_reason === 'user') reports.stopByUser();
      return reports.follow(state, 3500);
    });
    // Started at 1000 and left recording at 3500, hence 2500. The time in the saving phase adds
    // nothing.
    const stopped = { event: 'stopped', properties: { duration_ms: 2500, stop_reason, outcome } };
    expect(told.filter(Boolean)).toEqual([{ event: 'started' }, stopped]);
    // In the refused row this is index 2, since the failed state is idle too; the later saving and
    // idle stay silent.
    expect(told[states.findIndex(({ phase }) => phase === 'idle')]).toEqual(stopped);
  }
});
