import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { learn, type Weights } from '../../../service/language/regression.ts';
import { ASKED_WORK, featuresOf } from '../../../service/routines/asked-work.ts';
import { jobsNamedIn } from '../../../service/routines/read-work.ts';

/** Learns what people want from routines. Each line names the jobs, and how somebody asks for them; nothing where that is none of these. */

const LEARNING = { fewestTimes: 2, rounds: 60, decay: 0.001, batch: 20, step: 0.1 };

export const readRoutineWork = () =>
  readFileSync(join(import.meta.dirname, 'routine-work.txt'), 'utf8')
    .trimEnd()
    .split('\n')
    .map((line) => {
      const [jobs = '', text = ''] = line.split(' | ');
      return { kind: ASKED_WORK.findIndex((each) => each.join(' ') === jobs.trim()), text };
    });

export const learnRoutineWork = (lines = readRoutineWork()): Weights =>
  learn(
    lines.map(({ kind, text }) => ({ kind, features: featuresOf(text, jobsNamedIn(text)) })),
    ASKED_WORK.length,
    LEARNING,
  );
