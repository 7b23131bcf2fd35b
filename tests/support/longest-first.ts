import { readFileSync } from 'node:fs';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/**
 * What is spoken takes its time, whatever the machine: such journeys start first, or all others would wait for them in the end.
 * Unit tests that need a page come last, together: a process has a page or none, and ends where the next file wants it otherwise.
 */
export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const turnOf = ({ moduleId }: TestSpecification) => {
      const text = readFileSync(moduleId, 'utf8');
      if (text.includes('prepareSound()')) return 0;
      return text.startsWith('// @vitest-environment jsdom') ? 2 : 1;
    };
    const turns = new Map(files.map((file) => [file, turnOf(file)]));
    const sorted = await super.sort(files);
    return [0, 1, 2].flatMap((turn) => sorted.filter((file) => turns.get(file) === turn));
  }
}
