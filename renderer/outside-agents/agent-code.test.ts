import { expect, it } from 'vitest';
import { formatAgentCode, isCompleteAgentCode } from './agent-code.ts';

it.each([
  ['bcdf ghjk', 'BCDF-GHJK', true],
  ['BCDF-GHJKLMN', 'BCDF-GHJK', true],
  ['AEIOUY 123 é', '', false],
  ['bcdf', 'BCDF', false],
  ['bcdf-', 'BCDF', false],
  ['bcdfg', 'BCDF-G', false],
  ['b1c2d3f4g5h6j', 'BCDF-GHJ', false],
])('makes of %j the code %j, which is complete: %s', (typed, code, isComplete) => {
  expect([formatAgentCode(typed), isCompleteAgentCode(code)]).toEqual([code, isComplete]);
});
