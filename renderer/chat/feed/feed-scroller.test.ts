import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FeedScroller } from './feed-scroller.ts';

let frames: (() => void)[];
let feed: { clientHeight: number; scrollHeight: number; scrollTop: number };
let scroller: FeedScroller;
const edges: boolean[] = [];

const draw = (sendInFlight = false) => scroller.settle({ keys: ['1'], sendInFlight });
const grow = (height: number) => {
  feed.scrollHeight += height;
  draw();
};
const nextFrame = () => {
  for (const frame of frames.splice(0)) frame();
  scroller.onScroll();
};
const scrollTo = (top: number) => {
  feed.scrollTop = top;
  scroller.onScroll();
};
const distance = () => feed.scrollHeight - feed.clientHeight - feed.scrollTop;

beforeEach(() => {
  frames = [];
  vi.stubGlobal('requestAnimationFrame', (frame: () => void) => frames.push(frame));
  vi.stubGlobal('cancelAnimationFrame', () => frames.splice(0));
  feed = { clientHeight: 500, scrollHeight: 2000, scrollTop: 0 };
  const rest = { getBoundingClientRect: () => ({ top: 0 }), closest: () => null };
  scroller = new FeedScroller({ current: Object.assign(feed, rest) as unknown as HTMLElement });
  scroller.onLiveEdgeChange = (isAt) => edges.push(isAt);
  draw();
});
afterEach(() => vi.unstubAllGlobals());

it('begins at the end, and glides along with what comes there', () => {
  expect(distance()).toBe(0);
  grow(300);
  nextFrame();
  expect(distance()).toBeGreaterThan(100);
  grow(100);
  for (let each = 0; each < 30; each++) nextFrame();
  expect([distance(), frames.length, scroller.view.getSnapshot().atLiveEdge]).toEqual([0, 0, true]);
});

it('follows what has come before it is told of its own jump', () => {
  feed.scrollHeight += 300;
  scroller.onScroll();
  grow(100);
  for (let each = 0; each < 30; each++) nextFrame();
  expect(distance()).toBe(0);
});

it.each<[string, () => void, boolean]>([
  ['the wheel', () => scroller.onWheel({ deltaY: -10 }), false],
  ['the bar or a key', () => scrollTo(feed.scrollTop - 60), false],
  ['a drift of two pixels', () => scrollTo(feed.scrollTop - 2), true],
])('follows after %s during a glide: %#', (_, move, follows) => {
  grow(300);
  nextFrame();
  move();
  const { scrollTop } = feed;
  grow(300);
  for (let each = 0; each < 30; each++) nextFrame();
  expect(feed.scrollTop > scrollTop).toBe(follows);
});

it('leaves a pressed control where it is when the press makes its card grow', () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  let resize = () => {};
  const click = vi.fn();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(onResize: () => void) {
        resize = onResize;
      }
      observe() {}
    },
  );
  Object.assign(feed, { children: [], addEventListener: (_: string, onClick: () => void) => click.mockImplementation(onClick) });
  scroller.attach();
  const growAfter = (ms: number) => {
    click();
    vi.advanceTimersByTime(ms);
    feed.scrollHeight += 40;
    resize();
    for (let each = 0; each < 30; each++) nextFrame();
    return distance();
  };
  expect([growAfter(50), growAfter(1000)]).toEqual([40, 0]);
  vi.useRealTimers();
});

it('comes back to the end for a message that is sent, and on request', () => {
  for (const comeBack of [() => draw(true), scroller.scrollToBottom]) {
    scrollTo(100);
    expect(scroller.view.getSnapshot().atLiveEdge).toBe(false);
    comeBack();
    for (let each = 0; each < 40; each++) nextFrame();
    expect(distance()).toBe(0);
  }
});

it('ignores what a hidden feed tells of itself', () => {
  scrollTo(700);
  Object.assign(feed, { clientHeight: 0, scrollHeight: 0, scrollTop: 0 });
  scroller.onScroll();
  draw();
  expect(scroller.view.getSnapshot().atLiveEdge).toBe(false);
});
