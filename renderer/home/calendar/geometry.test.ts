import { expect, it } from 'vitest';
import {
  type CalendarBlock,
  calendarBlockAnchor,
  eventBox,
  isUnderWay,
  placeCalendarEvents,
  placeCalendarHint,
  railBox,
  railPosition,
  visibleCalendarBlock,
} from './geometry.ts';

const minutes = (clock: string) => Number(clock.split(':')[0]) * 60 + Number(clock.split(':')[1]);

function block(id: string, times: string, column: 0 | 1 = 0): CalendarBlock {
  const [from = 0, to = 0] = times.split('-').map(minutes);
  const { top: offset, height: duration } = railBox(from, to);
  return { id, column, offset, duration, hours: (to - from) / 60 };
}

it('stretches a block where there is room', () => {
  const meeting = block('a', '9:00-9:30');
  expect([eventBox(meeting, 'rail'), eventBox(meeting, 'inline')]).toEqual([
    { top: 538.5, height: 26.5 },
    { top: 1133, height: 59.5 },
  ]);
  const { hours: _, ...unmeasured } = meeting;
  expect(eventBox(unmeasured, 'inline').height).toBe(59.5);
  expect(eventBox(block('b', '9:00-9:10'), 'inline').height).toBe(26);
});

it('knows what is going on', () => {
  const meeting = block('a', '9:00-9:30');
  const going = ['8:59', '9:01', '9:29', '9:31'].map((now) => isUnderWay(meeting, railPosition(minutes(now))));
  expect([...going, isUnderWay(meeting, null)]).toEqual([false, true, true, false, false]);
});

it.each<[string, CalendarBlock[], string]>([
  ['one after the other', [block('a', '9:00-9:30'), block('b', '9:30-10:00')], 'a 0/1, b 0/1'],
  ['too short to be drawn so', [block('a', '9:00-9:10'), block('b', '9:10-9:20')], 'a 0/2, b 1/2'],
  ['a freed lane', [block('a', '9:00-11:00'), block('b', '9:10-9:50'), block('c', '10:00-10:30')], 'a 0/2, b 1/2, c 1/2'],
  ['the longer one first', [block('a', '9:00-9:30'), block('b', '9:00-11:00')], 'b 0/2, a 1/2'],
  ['three at once', [block('a', '9:00-10:00'), block('b', '9:00-10:00'), block('c', '9:00-10:00')], 'a 0/3, b 1/3, c 2/3'],
  ['each column for itself', [block('a', '9:00-10:00'), block('b', '9:00-10:00', 1)], 'a 0/1, b 0/1'],
])('places %s', (_, blocks, lanes) => {
  const placed = [...placeCalendarEvents(blocks, 'rail')].map(([id, { slot, slots }]) => `${id} ${slot}/${slots}`);
  expect(placed.join(', ')).toBe(lanes);
});

const rect = (top: number, bottom: number, left = 0, right = 100) => ({ top, bottom, left, right });

it.each([
  ['all-day', rect(10, 36), null, [10, 36]],
  ['scrolled half out', rect(50, 150), rect(100, 400), [100, 150]],
  ['above', rect(0, 50), rect(100, 400), [100, 100]],
  ['below', rect(500, 550), rect(100, 400), [400, 400]],
])('sees of a block that is %s only what is in sight', (_, shown, hours, [top, bottom]) => {
  expect(visibleCalendarBlock(shown, hours)).toEqual({ ...shown, top, bottom });
});

it.each([
  ['a low one whole', 180, 150, [100, 180]],
  ['its top', 400, 110, [100, 126]],
  ['its end', 400, 395, [374, 400]],
  ['what the pointer is at', 400, 200, [187, 213]],
  ['its top without a pointer', 400, null, [100, 126]],
])('holds on to a block by %s', (_, end, pointer, [top, bottom]) => {
  expect(calendarBlockAnchor(rect(100, end), pointer)).toMatchObject({ top, bottom });
});

it.each<[string, [number, number], 'top' | 'bottom' | null, number]>([
  ['above', [200, 226], null, 176],
  ['below where there is no room above', [110, 136], null, 140],
  ['away from the menu', [200, 226], 'top', 230],
  ['inside at the top', [110, 136], 'bottom', 114],
  ['inside at the end', [370, 396], 'top', 372],
])('puts the hint %s', (_, [top, bottom], panelSide, expected) => {
  const room = { card: rect(0, 500, 0, 300), hours: rect(100, 400), panelSide };
  expect(placeCalendarHint({ ...room, block: rect(top, bottom, 0, 60), size: { width: 100, height: 20 } })).toEqual({
    left: 8,
    top: expected,
  });
  expect(placeCalendarHint({ ...room, block: rect(top, bottom, 250, 290), size: { width: 400, height: 20 } }).left).toBe(8);
});
