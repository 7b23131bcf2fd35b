import { readFileSync } from 'node:fs';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** What is spoken takes its time, whatever the machine: such journeys start first, or all others would wait for them in the end. */
export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files);
    const isSpoken = ({ moduleId }: TestSpecification) => readFileSync(moduleId, 'utf8').includes('prepareSound()');
    const isPage = ({ moduleId }: TestSpecification) => readFileSync(moduleId, 'utf8').includes('@vitest-environment jsdom');
    const order = [...sorted.filter(isSpoken), ...sorted.filter((file) => !isSpoken(file))];
    return [...order.filter((f) => !isPage(f)), ...order.filter(isPage)];
  }
}
