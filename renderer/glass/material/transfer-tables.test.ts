import { expect, it } from 'vitest';
import {
  DARK_FACE_GAIN_TABLE,
  darkFaceBiasTable,
  faceCoefficients,
  GLASS_GLOW_SATURATION_TABLE,
  GLASS_HIGHLIGHT_LIMIT_TABLE,
} from './transfer-tables.ts';

const levels = (table: string): number[] => table.split(' ').map(Number);

it('makes the face of dark glass dark and readable, whatever lies beneath', () => {
  expect([faceCoefficients(0), faceCoefficients(1)]).toEqual([
    { gain: 1, neutral: 0.125 },
    { gain: expect.closeTo(0.672), neutral: expect.closeTo(0.725) },
  ]);
  expect(levels(DARK_FACE_GAIN_TABLE)).toHaveLength(257);
  expect(levels(darkFaceBiasTable(1.3))[0]).toBeCloseTo((0.125 + 1.3) / 2.425, 6);
});

it('holds what lies beneath a highlight below what would turn white', () => {
  const limited = levels(GLASS_HIGHLIGHT_LIMIT_TABLE);
  expect([limited[0], limited[128], ...limited.slice(240)]).toEqual([0, 0.5, ...Array(17).fill(0.935403)]);
});

it('saturates more under a stronger glow', () => {
  const saturated = levels(GLASS_GLOW_SATURATION_TABLE);
  expect([saturated.length, saturated[0], saturated[255]]).toEqual([256, 0, 1]);
  expect(saturated[128]).toBeCloseTo(0.626837);
});
