import { execFileSync } from 'node:child_process';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import type { TestDesktop } from './desktop.ts';
import { until } from './wait.ts';

type Pair = readonly [x: number, y: number];

interface DragOptions {
  /** With the right button, the window is resized. */
  readonly button?: 1 | 3;
  /** The window isn't to follow. */
  readonly isFixed?: boolean;
}

const ask = ({ env }: TestDesktop, ...words: (string | number)[]) =>
  String(execFileSync('xdotool', words.map(String), { env: { ...process.env, ...env } }));

/** Waits until the window manager has dealt with all keys, clicks and wishes so far: it takes one after the other. */
export async function managerIsDone(desktop: TestDesktop): Promise<void> {
  const desktops = Number(ask(desktop, 'get_num_desktops')) + 1;
  ask(desktop, 'set_num_desktops', desktops);
  await until(() => Number(ask(desktop, 'get_num_desktops')) === desktops, 'the window manager');
}

/** Presses keys as on the keyboard, where the window manager hears them first. */
export const pressKeys = (desktop: TestDesktop, keys: string): string => ask(desktop, 'key', keys);

export const movePointer = (desktop: TestDesktop, [x, y]: Pair): string => ask(desktop, 'mousemove', x, y);

/** How many of Zelu's windows are on the screen. */
export function visibleWindows(desktop: TestDesktop): number {
  return ask(desktop, 'search', '--onlyvisible', '--class', 'Zelu').trim().split('\n').length;
}

/** Takes the active window away without asking its program, as any other program can. */
export const destroyActiveWindow = (desktop: TestDesktop): string => ask(desktop, 'getactivewindow', 'windowclose');

/** Clicks on whatever the screen shows there. */
export const clickAt = (desktop: TestDesktop, [x, y]: Pair): string => ask(desktop, 'mousemove', x, y, 'click', 1);

/** Presses the mouse there, takes it along in small steps as a hand does, and lets go. */
export async function dragFrom(desktop: TestDesktop, [x, y]: Pair, [right, down]: Pair): Promise<void> {
  const steps = 20;
  ask(desktop, 'mousemove', x, y, 'mousedown', 1);
  for (let step = 1; step <= steps; step++) {
    ask(desktop, 'mousemove', Math.round(x + (right * step) / steps), Math.round(y + (down * step) / steps));
    await sleep(20);
  }
  ask(desktop, 'mouseup', 1);
}

/** Gives the active window a size, as its user does by its frame. */
export async function resizeWindow(desktop: TestDesktop, page: Page, width: number, height = 800): Promise<void> {
  // The page is there before its window.
  const active = await until(() => ask(desktop, 'getactivewindow').trim(), 'an active window');
  ask(desktop, 'windowsize', active, width, height);
  await until(() => page.evaluate((width) => innerWidth === width, width), `a window of ${width} px`);
}

/** Drags the active window as the window manager offers it with the Alt key: from anywhere in the window. */
export async function drag(desktop: TestDesktop, [x, y]: Pair, [right, down]: Pair, { button = 1, isFixed }: DragOptions = {}) {
  const xdotool = (...words: (string | number)[]) => ask(desktop, ...words);
  const bounds = () => xdotool('getactivewindow', 'getwindowgeometry');
  // The window manager may still name a window that has just gone.
  const before = await until(bounds, 'the active window');
  xdotool('mousemove', x, y, 'keydown', 'alt', 'mousedown', button, 'mousemove_relative', '--', right, down);
  try {
    if (isFixed) return await managerIsDone(desktop);
    await until(() => {
      // A busy window manager may begin to follow only now.
      xdotool('mousemove_relative', '--', -1, 0, 'mousemove_relative', 1, 0);
      return bounds() !== before;
    }, 'a window that follows the mouse');
  } finally {
    xdotool('mouseup', button, 'keyup', 'alt');
  }
}
