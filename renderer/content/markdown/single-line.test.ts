import { expect, it } from 'vitest';
import { markdownToSingleLine } from './single-line.ts';

it.each([
  ['', ''],
  ['## Plan\n\n- [x] **Call** Ada\n- Write to _Grace_\n2. ~~Wait~~', 'Plan Call Ada Write to Grace Wait'],
  ['See [the plan](https://a.example/b) ![chart](c.png) and [more][1]', 'See the plan and more'],
  ['| Name | Age |\n| --- | :-: |\n| Ada | 36 |', 'Name Age Ada 36'],
  ['```ts\nconst a = 1;\n```\n***\n> quoted `code`<br>', 'const a = 1; quoted code'],
  ['2 * 3', '2 * 3'],
  ['__Read__ q3_sales_final.xlsx, _snake_case_ and __init__', 'Read q3_sales_final.xlsx, snake_case and init'],
  ['It fell <5% but >3%<!-- really --></p>', 'It fell <5% but >3%'],
])('says %j in one line', (source, line) => {
  expect(markdownToSingleLine(source)).toBe(line);
});
