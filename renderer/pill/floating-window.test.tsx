// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { captureMuteSnapshot, idleAudioSegmentState, idleCaptureStatus, unmutedCaptureState } from '../../common/capture.ts';
import { idleListeningState, type ListeningSessionInfo, type ListeningState } from '../../common/listening.ts';
import type { MeetingDecisionState } from '../../common/meetings.ts';
import type { FloatingWindowGrowth, FloatingWindowPart } from '../../common/pill.ts';
import { startI18n } from '../i18n/language.ts';
import { FloatingWindowRoot } from './floating-window.tsx';

/**
 * Stands in for a subscription that never calls back. What it returns is the disposer, which has
 * nothing to undo.
 */
const nothing = () => () => {};
const zoom = { appName: 'zoom.us', meetingApp: 'Zoom' };
/**
 * `controlKind: 'stop'` is what enables the mute and stop buttons of the strip, so the tests below
 * can press them.
 */
const listens: ListeningState = {
  ...idleListeningState,
  phase: 'recording',
  session: { chat_id: 7, status: 'recording' } as ListeningSessionInfo,
  isThisDevice: true,
  controlKind: 'stop',
};

/** The main process, as the page knows it. */
let tell: {
  growth: (growth: FloatingWindowGrowth) => void;
  state: (state: ListeningState) => void;
  meeting: (state: MeetingDecisionState) => void;
  visible: (visible: boolean) => void;
};
/**
 * Each region that the page has sent, oldest first. The last entry is the one in force, and its
 * first part is the shell.
 */
let regions: (readonly FloatingWindowPart[])[];
/**
 * A test may replace this before `show()`, to hold back the first answer about the listening
 * state.
 */
let stateAnswer: Promise<ListeningState>;
const asked = { startDrag: vi.fn(), dismiss: vi.fn(), dismissMeeting: vi.fn(), stop: vi.fn(), start: vi.fn(), mute: vi.fn() };

/** The ring around the start button, which the engine would let run out. */
const countdown = { play: vi.fn(), pause: vi.fn(), cancel: vi.fn(), onfinish: () => {} };

beforeAll(startI18n);
beforeEach(() => {
  // jsdom has no `animate`. Each call gets the same object, so a test lets the time run out by
  // calling `countdown.onfinish()` itself.
  SVGElement.prototype.animate = () => countdown as unknown as Animation;
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe = nothing;
      disconnect = nothing;
    },
  );
  // Set before anything is rendered, so the timers of the page are fake from the start and `pass`
  // can move them.
  vi.useFakeTimers();
  vi.clearAllMocks();
  regions = [];
  stateAnswer = Promise.resolve(idleListeningState);
  // Fresh functions for each test: `tell.state` is built up as a chain, which would otherwise
  // still reach the listeners of the test before.
  tell = { growth: () => {}, state: () => {}, meeting: () => {}, visible: () => {} };
  const push =
    <K extends keyof typeof tell>(name: K) =>
    (listener: (typeof tell)[K]) => {
      // Keeps the latest listener only; one that subscribes again takes the place of the former.
      tell[name] = listener;
      return () => {};
    };
  vi.stubGlobal('zelu', {
    app: { platform: 'linux' },
    i18n: { setLanguage: async () => {} },
    listening: {
      getState: () => stateAnswer,
      onState: (listener: (state: ListeningState) => void) => {
        // Puts each new listener behind the earlier ones. After A and B have subscribed,
        // `tell.state(next)` calls A and then B, where a plain assignment would leave A without
        // news.
        const { state } = tell;
        tell.state = (next) => {
          state(next);
          listener(next);
        };
        return () => {};
      },
      getCaptureStatus: async () => idleCaptureStatus,
      onCaptureStatus: nothing,
      getCaptureMute: async () => captureMuteSnapshot(unmutedCaptureState, { microphone: true, systemAudio: true }),
      onCaptureMute: nothing,
      getAudioSegmentState: async () => idleAudioSegmentState,
      onAudioSegmentState: nothing,
      stop: asked.stop,
      setCaptureMute: asked.mute,
    },
    floatingWindow: {
      setHitRegion: async (region: readonly FloatingWindowPart[]) => void regions.push(region),
      // The pill starts hidden, so `show` has to tell it that it has become visible, as the main
      // process would.
      getVisibility: async () => false,
      onVisibilityChanged: push('visible'),
      onGrowthChanged: push('growth'),
      startDrag: async () => asked.startDrag(),
      dismiss: async () => asked.dismiss(),
      requestListeningStart: async () => asked.start(),
    },
    meeting: {
      getState: async () => ({ meeting: null, endedMeeting: null }),
      onStateChanged: push('meeting'),
      dismiss: async () => asked.dismissMeeting(),
    },
  });
});
afterEach(() => {
  // Unmounts while the stubs and fake timers still stand, since the cleanups of effects may use
  // them.
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * The first step lets the promises of the stubs settle, the second makes the pill visible, and the
 * 20 ms let short timers run before a test looks at the result.
 */
const show = async () => {
  await act(async () => void render(<FloatingWindowRoot />));
  await act(async () => tell.visible(true));
  await pass(20);
};
/**
 * Wrapped in `act`, so state that a timer sets is rendered before the next expectation.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const mode = () => screen.getByRole('main').dataset.mode;
const button = (name: string) => screen.getByRole('button', { name });
const meets = (meeting: MeetingDecisionState['meeting']) => act(async () => tell.meeting({ meeting, endedMeeting: null }));
const shellWidth = () => regions.at(-1)?.[0]?.width;

it('has room for a larger shell at once, and keeps it until a smaller one is there', async () => {
  await show();
  expect(shellWidth()).toBe(80);
  await act(async () => tell.state(listens));
  // Growing from 80 to 193 takes effect without any time passing. Otherwise the new buttons would
  // stand outside the region.
  expect(shellWidth()).toBe(193);
  await act(async () => tell.state(idleListeningState));
  // No transition runs in jsdom, so here only the timer can end the wait: the shell is still 193
  // wide after 231 ms and 80 after 232.
  await pass(231);
  expect(shellWidth()).toBe(193);
  await pass(1);
  expect(shellWidth()).toBe(80);

  await act(async () => tell.state(listens));
  await act(async () => tell.state(idleListeningState));
  const shell = screen.getByRole('main');
  // `propertyName` is set on a plain event by hand. The event bubbles, so one from a button
  // reaches the shell too and has to be told apart there.
  const end = (target: Element, propertyName: string) =>
    act(async () => void fireEvent(target, Object.assign(new Event('transitionend', { bubbles: true }), { propertyName })));
  // Neither the width of a child nor the opacity of the shell says that the shell has become
  // smaller. Only its own width does, and that ends the wait before the timer.
  await end(button('Start listening'), 'width');
  await end(shell, 'opacity');
  expect(shellWidth()).toBe(193);
  await end(shell, 'width');
  expect(shellWidth()).toBe(80);
});

it('has room for what opens in front of it, as far as the window goes', async () => {
  await show();
  const open = (left: number, top: number, right: number, bottom: number) => {
    const menu = document.createElement('div');
    menu.setAttribute('role', 'menu');
    // jsdom lays nothing out and would answer with zeros, so the test says where the menu stands.
    menu.getBoundingClientRect = () => ({ left, top, right, bottom }) as DOMRect;
    document.body.append(menu);
    return menu;
  };
  // The first menu is rounded to x 300 and y 490 and cut off at the window's edges, which leaves
  // 100 by 24 of it. The second ends at -40, above the window, and so adds no part.
  const menus = [open(299.6, 490.4, 450, 530), open(0, -80, 100, -40)];
  await pass(20);
  expect(regions.at(-1)?.slice(1)).toEqual([{ x: 300, y: 490, width: 100, height: 24, cornerRadius: 0 }]);
  for (const menu of menus) menu.remove();
  // With both menus gone from the page, only the shell is left in the region.
  await pass(20);
  expect(regions.at(-1)).toHaveLength(1);
});

it('asks about a meeting only once it knows that nobody listens', async () => {
  let answer = (_: ListeningState) => {};
  // Stays open until the test calls `answer`. Until then the page can't know whether a session is
  // running, so the meeting must wait.
  stateAnswer = new Promise((resolve) => (answer = resolve));
  await show();
  await meets(zoom);
  expect(mode()).toBe('idle');
  await act(async () => answer(idleListeningState));
  expect([mode(), screen.getByText('Zoom').textContent]).toEqual(['meeting', 'Zoom']);
  // A session that begins takes the place of the question, though the meeting is still there.
  await act(async () => tell.state(listens));
  expect(mode()).toBe('listening');
});

it('asks no longer once the time has run out, which begins anew each time that the pill comes', async () => {
  await show();
  await meets(zoom);
  // Hiding the pill cancels the ring without counting as an answer: the meeting isn't dismissed.
  await act(async () => tell.visible(false));
  expect([countdown.cancel.mock.calls.length, asked.dismissMeeting.mock.calls.length]).toEqual([1, 0]);
  await act(async () => tell.visible(true));
  await pass(20);
  // The time has run out only now, in the second showing, and dismisses the meeting once.
  countdown.onfinish();
  expect(asked.dismissMeeting).toHaveBeenCalledOnce();
  await meets(null);
  expect(countdown.pause).toHaveBeenCalledOnce();
});

it('leaves in the shape of the question, whose cross closes the pill by then', async () => {
  await show();
  await meets(zoom);
  fireEvent.click(button('Ignore this meeting'));
  expect(asked.dismissMeeting).toHaveBeenCalledOnce();
  // The meeting is gone, but its name and shape stay while the pill leaves, so the shell doesn't
  // shrink before the user's eyes.
  await meets(null);
  expect([mode(), screen.getByText('Zoom').textContent]).toEqual(['meeting', 'Zoom']);
  // The same cross now has another label and another task. The count for the meeting stays at 1,
  // and the pill itself is dismissed.
  fireEvent.click(button('Close'));
  expect([asked.dismissMeeting.mock.calls.length, asked.dismiss.mock.calls.length]).toEqual([1, 1]);
  await pass(80);
  expect(mode()).toBe('idle');

  await meets(zoom);
  await act(async () => tell.visible(false));
  await meets(null);
  // When the pill was hidden before the meeting went, the shape is held for 380 ms: it is still
  // there after 379 and gone one millisecond later.
  await pass(379);
  expect(mode()).toBe('meeting');
  await pass(1);
  expect(mode()).toBe('idle');
});

it.each([
  ['a click', { screenX: 101, screenY: 101 }, {}, false],
  ['a drag', { screenX: 102, screenY: 100 }, {}, true],
  ['a move after the release', { screenX: 150, screenY: 100, buttons: 0 }, {}, false],
  ['a drag with the right button', { screenX: 150, screenY: 100 }, { button: 2 }, false],
])('tells %s from others', async (_, move, press, isDrag) => {
  await show();
  const start = button('Start listening');
  // From this point a move to (101, 101) is still a click, about 1.4 pixels away, while (102,
  // 100), 2 pixels away, is a drag.
  fireEvent.mouseDown(start, { screenX: 100, screenY: 100, ...press });
  fireEvent.mouseMove(window, { buttons: 1, ...move });
  // The second move checks that one press starts no more than one drag.
  fireEvent.mouseMove(window, { buttons: 1, ...move });
  expect(asked.startDrag).toHaveBeenCalledTimes(isDrag ? 1 : 0);
  // After a drag, the next click is swallowed. A press of the right button in between must not
  // make the pill forget that.
  fireEvent.mouseDown(start, { button: 2 });
  fireEvent.mouseUp(start);
  fireEvent.click(start);
  expect(asked.start).toHaveBeenCalledTimes(isDrag ? 0 : 1);
  // Only one click is swallowed: after a drag the count goes from 0 to 1 here, otherwise from 1 to
  // 2.
  fireEvent.click(start);
  expect(asked.start).toHaveBeenCalledTimes(isDrag ? 1 : 2);
});

it('says that it could not stop, and keeps its controls', async () => {
  asked.stop.mockRejectedValue(new Error('refused'));
  await show();
  await act(async () => tell.state(listens));
  await act(async () => void fireEvent.click(button('Stop listening')));
  await pass(20);
  // The dot in the pattern accepts a straight or a curly apostrophe.
  expect(screen.getByText(/couldn.t stop/i)).toBeTruthy();
  expect(mode()).toBe('listening');
});

it('starts by a double click, whose second half is no press on what has come under the pointer', async () => {
  await show();
  fireEvent.click(button('Start listening'), { detail: 1 });
  await act(async () => tell.state(listens));
  // `detail` counts the clicks of a series, so 2 is the second half of the double click. It lands
  // on the button that has just replaced the start button and must not stop the session.
  fireEvent.click(button('Stop listening'), { detail: 2 });
  expect([asked.start.mock.calls.length, asked.stop.mock.calls.length]).toEqual([1, 0]);
  fireEvent.click(button('Stop listening'), { detail: 1 });
  expect(asked.stop).toHaveBeenCalledOnce();
});

it('mutes nothing for whoever presses again where the shell was opened', async () => {
  await show();
  await act(async () => tell.state(listens));
  const press = (name: string) => act(async () => void fireEvent.click(button(name), { detail: 1, clientX: 230, clientY: 60 }));
  await press('Show listening timeline');
  await press('Mute');
  expect(asked.mute).not.toHaveBeenCalled();
  // Both presses came from the same spot, so the second was taken as meant for the timeline
  // button. Once the pointer has moved by 20 pixels, a press on the mute button counts.
  fireEvent.mouseMove(button('Mute'), { clientX: 250, clientY: 60 });
  await press('Mute');
  expect(asked.mute).toHaveBeenCalledOnce();
});

it('offers to take up a session that broke off', async () => {
  await show();
  // The session is still set here. The control kind `recover` alone makes the pill show the start
  // button instead of the strip.
  await act(async () => tell.state({ ...listens, phase: 'error', controlKind: 'recover' }));
  expect(mode()).toBe('idle');
  fireEvent.click(button('Resume listening'));
  expect(asked.start).toHaveBeenCalledOnce();
});
