import { expect, it } from 'vitest';
import { type DockGeometry, routineDockLayout, routineDockPointerFocus, routineDockVisibleCount } from './dock-layout.ts';

const ROW: DockGeometry = { count: 5, itemSize: 28, maxWidth: 360, gap: 6, focusGap: 8, magnification: 1.35, influence: 1.5 };
const centers = (geometry: Partial<DockGeometry>, position: number | null = null) =>
  routineDockLayout({ ...ROW, ...geometry }, position).slots.map(({ center }) => Number(center.toFixed(3)));

it.each([
  ['all', 3, 95, 3],
  ['as many as fit before the last item', 9, 94, 2],
  ['none where there is room for one only', 9, 20, 0],
])('shows %s', (_, count, maxWidth, visible) =>
  expect(routineDockVisibleCount(count, { itemSize: 20, minGap: 5, maxWidth })).toBe(visible),
);

it.each([
  ['apart where there is room', { count: 4 }, [14, 48, 82, 116]],
  ['closer together where there is less', { count: 4, maxWidth: 118 }, [14, 44, 74, 104]],
  ['over each other where there is too little', { count: 4, maxWidth: 58 }, [14, 24, 34, 44]],
  ['alone', { count: 1 }, [14]],
  ['nowhere', { count: 0 }, []],
])('puts items %s', (_, geometry, expected) => expect(centers(geometry)).toEqual(expected));

it('magnifies the icon under the pointer where it stands, and keeps the row within its width', () => {
  const rest = centers({ count: 12, maxWidth: 402 });
  for (let position = 0; position < 12; position += 0.25) {
    const { slots, width } = routineDockLayout({ ...ROW, count: 12, maxWidth: 402 }, position);
    const edges = slots.map(({ center, scale }) => [center - scale * 14, center + scale * 14]);
    expect(Math.min(...edges.flat())).toBeGreaterThanOrEqual(-1e-6);
    expect(Math.max(...edges.flat(), width)).toBeLessThanOrEqual(402 + 1e-6);
    // Near the edges, it moves inwards as far as its neighbours need the room.
    if (position >= 3 && position <= 8 && Number.isInteger(position)) {
      expect(slots[position]).toEqual({ center: expect.closeTo(rest[position]!, 6), scale: 1.35 });
      expect(slots[position + 2]?.scale ?? 1).toBe(1);
    }
  }
});

it('finds the place of the pointer in the row at rest', () => {
  const rest = routineDockLayout(ROW, null);
  expect([-5, 14, 31, 48, 999].map((x) => routineDockPointerFocus(rest, x))).toEqual([0, 0, 0.5, 1, 4]);
  expect(routineDockPointerFocus(routineDockLayout({ ...ROW, count: 0 }, null), 3)).toBeNull();
});

it('names the icon that lies under the pointer', () => {
  const rest = routineDockLayout(ROW, null);
  let [differing, all] = [0, 0];
  for (let x = 0; x < rest.width; x += 0.25) {
    const focus = routineDockPointerFocus(rest, x) ?? 0;
    const under = routineDockLayout(ROW, focus).slots.findIndex(({ center, scale }) => Math.abs(x - center) <= scale * 14);
    all++;
    if (under !== -1 && under !== Math.round(focus)) differing++;
  }
  expect(differing / all).toBeLessThan(0.02);
});
