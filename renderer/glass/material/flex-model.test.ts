import { describe, expect, it, test } from 'vitest';
import { GlassFlexModel, glassFlexMetrics, glassGestureTarget, macOSControlSizeProgress } from './flex-model.ts';
import { GLASS_FLEX_IDENTITY } from './lens-flex.ts';

const FRAME = 1 / 60;
const middle = { x: 22, y: 22 };
const close = (values: object) => Object.fromEntries(Object.entries(values).map(([key, value]) => [key, expect.closeTo(value, 5)]));

function surface(width = 44, height = 44): GlassFlexModel {
  return Object.assign(new GlassFlexModel(), { width, height, profile: 'macOS' });
}

let now = 0;
function advance(model: GlassFlexModel, seconds: number, center = (_: number) => middle): void {
  for (let time = 0; time < seconds; time += FRAME) {
    now += FRAME;
    model.advance(FRAME, now, center(time));
  }
}

test.each([
  ['a press in the middle', middle, { scaleX: 1.363636, scaleY: 1.363636, driftX: 0, driftY: 0 }],
  ['a drag beyond the edge', { x: 72, y: 22 }, { scaleX: 1.380386, scaleY: 1.346886, driftX: 0.737, driftY: 0 }],
])('%s stretches a button', (_, point, target) => {
  expect(glassGestureTarget(44, 44, middle, point)).toEqual(close(target));
});

test('larger surfaces stretch less', () => {
  expect(macOSControlSizeProgress(200, 44)).toBeCloseTo(0.740741, 6);
  expect(glassFlexMetrics(130, 400)).toEqual(
    close({
      response: 0.370345,
      damping: 0.54181,
      trackingResponse: 0.300552,
      trackingDamping: 0.625,
      bigGlowOpacity: 0.258621,
      littleGlowOpacity: 0.225862,
      liftPoints: 7.103448,
      threshold: 19_344.827586,
    }),
  );
});

describe('a pressed surface', () => {
  it('stretches and glows under the pointer, and rests exactly some time after the release', () => {
    const model = surface();
    model.begin(middle);
    advance(model, 3);
    expect(model.transform).toEqual(close({ scaleX: 1.045455, scaleY: 1.045455, driftX: 0, driftY: 0 }));
    expect([model.bigGlowOpacity, model.glows]).toEqual([1, [{ id: 1, ...middle, scale: 1, opacity: 1, side: 66 }]]);
    expect(model.needsFrame).toBe(false);

    model.move({ x: 72, y: 22 });
    advance(model, 3);
    expect(model.transform).toEqual(close({ scaleX: 1.047548, scaleY: 1.043361, driftX: 0.092125, driftY: 0 }));
    expect(model.glows).toMatchObject([{ x: 44, scale: 1, opacity: 1 }]);
    model.move({ x: 73, y: 22 });
    advance(model, 3);
    expect(model.glows).toMatchObject([{ x: 44, scale: 2, opacity: 0.5 }]);

    model.end();
    advance(model, 1);
    expect(model.transform).toBe(GLASS_FLEX_IDENTITY);
    advance(model, 3);
    expect([model.needsFrame, model.glows, model.bigGlowOpacity]).toEqual([false, [], 0]);
  });

  it('ends the press of a key when a pointer comes down as well', () => {
    const model = surface(200, 44);
    model.begin({ x: 100, y: 22 });
    model.begin({ x: 10, y: 22 });
    expect(model.glows).toMatchObject([{ id: 1, side: expect.closeTo(90.44, 2) }, { id: 2 }]);
    advance(model, 3);
    expect(model.glows).toMatchObject([{ id: 2, opacity: 1 }]);
    model.end();
    advance(model, 3);
    expect(model.glows).toEqual([]);
  });

  it('knows no move and no release without a press', () => {
    const model = surface();
    model.move(middle);
    model.end();
    expect([model.needsFrame, model.isActive, model.transform]).toEqual([false, false, GLASS_FLEX_IDENTITY]);
  });
});

describe('a surface that stretches by its own movement', () => {
  it('comes to rest soon after it stands still', () => {
    const model = Object.assign(surface(), { source: 'movement', movementTracking: true });
    advance(model, 0.2, (time) => ({ x: 4000 * time ** 2, y: 0 }));
    expect(model.transform.scaleX).toBeGreaterThan(1.001);
    advance(model, 5);
    expect(model.needsFrame).toBe(true);
    model.movementTracking = false;
    advance(model, 0.3);
    expect([model.needsFrame, model.transform]).toEqual([false, GLASS_FLEX_IDENTITY]);
  });
});
