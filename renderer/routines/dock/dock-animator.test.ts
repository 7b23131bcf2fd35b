import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { routineDockMotion } from '../../ui/choreographies.ts';
import { type DockTargets, RoutineDockAnimator } from './dock-animator.ts';
import { routineDockLayout } from './dock-layout.ts';

const ROW = { itemSize: 20, maxWidth: 400, gap: 5, focusGap: 5, magnification: 1.5, influence: 1.5 };
const { settle: spring, presence, flight, follow } = routineDockMotion;

let frames: ((time: number) => void)[];
let time: number;
let left: string[];
let dock: RoutineDockAnimator;
let icons: Record<string, { style: Record<string, string> }>;

beforeEach(() => {
  [frames, time, left] = [[], 0, []];
  vi.stubGlobal('requestAnimationFrame', (frame: (time: number) => void) => frames.push(frame));
  vi.stubGlobal('cancelAnimationFrame', () => frames.splice(0));
  dock = new RoutineDockAnimator((key) => left.push(key));
  icons = Object.fromEntries([...'abcd'].map((key) => [key, { style: {} }]));
  for (const [key, icon] of Object.entries(icons)) dock.attachItem(key, icon as unknown as HTMLElement);
});
afterEach(() => vi.unstubAllGlobals());

const update = (keys: string, { order = keys, ...targets }: Partial<Omit<DockTargets, 'order'>> & { order?: string } = {}) => {
  const layout = routineDockLayout({ ...ROW, count: keys.length }, null);
  const shown = { keys: [...keys], order: [...order], layout, restWidth: layout.width, itemSize: 20, focusKey: null };
  dock.update({ ...shown, spring, presence, flight, follow, flightLeader: 'first', instant: false, ...targets });
};
function play(count: number, ms = 1000 / 60): void {
  for (let each = 0; each < count && frames.length > 0; each++) {
    time += ms;
    frames.shift()?.(time);
  }
}
const rest = () => play(1000);
/** Where an icon's left edge is, from the dock's. */
const place = (key: string) => Number(/translate3d\((.*?)px/.exec(icons[key]?.style.transform ?? '')?.[1]);

it('puts the icons of its first row there at once, and asks for no frame once nothing moves', () => {
  expect(icons.a?.style.transform).toBeUndefined();
  update('abc', { instant: true });
  expect([...'abc'].map(place)).toEqual([0, 25, 50]);
  expect(icons.a?.style).toMatchObject({ opacity: '', filter: '', transform: 'translate3d(0px, 0px, 0) scale(1)' });
  play(1);
  expect(frames).toEqual([]);
});

it('lets an icon fade where it is, tells of that once, and closes the row meanwhile', () => {
  update('abc', { instant: true });
  update('ac', { order: 'abc' });
  play(4);
  expect(Number(icons.b?.style.opacity)).toBeLessThan(1);
  expect([place('b'), left]).toEqual([25, []]);
  rest();
  expect([place('c'), left, frames]).toEqual([25, ['b'], []]);
});

it('takes an icon back that comes again while it leaves', () => {
  update('ab', { instant: true });
  update('a', { order: 'ab' });
  play(4);
  update('ab');
  rest();
  expect([icons.b?.style.opacity, left]).toEqual(['', []]);
});

it('drops icons at once where nothing is to move', () => {
  update('abc', { instant: true });
  update('a', { instant: true });
  expect(left).toEqual(['b', 'c']);
});

it.each([
  ['first', 'abcd'],
  ['last', 'dcba'],
] as const)(
  'keeps the icons on the screen when the dock has moved, and lets them fly after it, the %s one ahead',
  (flightLeader, order) => {
    update('abc', { instant: true, flightLeader });
    dock.fly(100, 0);
    expect([...'abc'].map(place)).toEqual([100, 125, 150]);
    // Whoever comes now joins the others.
    update('abcd', { flightLeader });
    play(6);
    const far = [...'abcd'].map((key, index) => ({ key, distance: place(key) - index * 25 }));
    const flying = far.filter(({ key }) => key !== 'd').toSorted((one, other) => one.distance - other.distance);
    expect(flying.map(({ key }) => key).join('')).toBe(order.replace('d', ''));
    rest();
    expect([...'abcd'].map(place)).toEqual([0, 25, 50, 75]);
  },
);

it('goes on where it was when its page was hidden meanwhile', () => {
  const box = { style: {} } as HTMLElement;
  update('a', { instant: true });
  dock.fly(100, 0);
  play(3);
  dock.attachDock(null);
  dock.dispose();
  expect(frames).toEqual([]);
  dock.attachDock(box);
  rest();
  expect(place('a')).toBe(0);
});

it('goes on slowly after a pause in which the page drew nothing', () => {
  update('a', { instant: true });
  dock.fly(100, 0);
  play(1);
  play(1, 5000);
  expect(place('a')).toBeGreaterThan(50);
});

it('shows one label at a time, and all of it', () => {
  vi.stubGlobal('innerWidth', 200);
  dock.attachDock({ style: {}, getBoundingClientRect: () => ({ left: 100 }) } as unknown as HTMLElement);
  const labels = [...'ab'].map((key) => {
    const label = { style: {} as Record<string, string>, offsetWidth: 80 };
    dock.attachTooltip(key, label as unknown as HTMLElement);
    return label;
  });
  const shown = () => labels.map(({ style }) => style.visibility);
  update('ab', { instant: true });
  update('ab', { focusKey: 'a' });
  play(6);
  expect(shown()).toEqual(['visible', 'hidden']);
  update('ab', { focusKey: 'b' });
  play(1);
  expect(shown()).toEqual(['hidden', 'visible']);
  rest();
  expect(labels[1]?.style.transform).toContain('translate3d(35px');
  expect(labels[0]?.style.transform).toContain('translate3d(10px');
});
