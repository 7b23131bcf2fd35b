import type { HomeRoutineArtifact, HomeRoutineArtifacts } from '../../common/home-feed.ts';
import { runIdOf } from '../routines/outputs.ts';
import { toFileArtifact } from './results.ts';
import type { HomeSources } from './source.ts';

const PAGE = 20;

/** The files that a routine has written, the newest first. The cursor is the output at which the last page has ended. */
export function routineArtifacts(
  account: number,
  routine_id: string,
  cursor: string | undefined,
  { files, routines }: HomeSources,
): HomeRoutineArtifacts {
  const before = cursor ? Number(cursor) : Number.MAX_SAFE_INTEGER;
  const outputs = routines.outputs.filed(account, routine_id, before, PAGE);
  const items = outputs.flatMap((output): HomeRoutineArtifact[] => {
    const file = files.find(account, routines.outputs.fileOf(output) ?? '');
    if (!file) return [];
    const output_id = String(output.id);
    return [
      {
        delivery: { kind: 'routine_delivery', routine_id, delivery_id: output_id },
        artifact: toFileArtifact(file),
        viewed_target: { registration_id: routine_id, run_id: runIdOf(output), output_id },
      },
    ];
  });
  const last = outputs.length === PAGE ? outputs.at(-1) : undefined;
  return { routine_id, items, next_cursor: last ? String(last.id) : null };
}
