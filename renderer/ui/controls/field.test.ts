import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';

const renderer = join(import.meta.dirname, '../..');
const components = readdirSync(renderer, { recursive: true, encoding: 'utf8' }).filter((file) => /(?<!\.test)\.tsx$/.test(file));

it('has every text field say what Chromium may keep of it, also those that pages draw themselves', () => {
  const fields = components.flatMap((file) =>
    [...readFileSync(join(renderer, file), 'utf8').matchAll(/<(input|textarea)\s.*?\/>/gs)].map(([field]) => ({ file, field })),
  );
  const silent = fields.filter(({ field }) => !/autoComplete=|type="(file|radio|range)"/.test(field));
  expect([fields.length > 10, silent]).toEqual([true, []]);
});
