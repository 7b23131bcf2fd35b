import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { ToggleRenderer } from './toggle-renderer.ts';

/**
 * One graphics context draws all switches of the page, since Chromium takes the oldest ones away when there are many.
 * Frames are asked for only while a switch moves.
 */

export interface StagedSwitch {
  /** Draws itself as it is at a time in seconds. Answers whether it moves on. */
  draw(renderer: ToggleRenderer, time: number): boolean;
}

/** Null once it could not be made, or was lost. */
let renderer: ToggleRenderer | null | undefined;
const moving = new Set<StagedSwitch>();
const endListeners = new Set<() => void>();
let hasFrame = false;

/** Answers false from when the graphics driver has refused. */
export function canDrawSwitches(): boolean {
  if (renderer === undefined) {
    try {
      renderer = new ToggleRenderer();
      renderer.canvas.addEventListener('webglcontextlost', () => end('the graphics context was lost'));
    } catch (error) {
      end(error);
    }
  }
  return renderer !== null;
}

export function onSwitchesEnd(listener: () => void): Disposer {
  endListeners.add(listener);
  return () => endListeners.delete(listener);
}

function end(reason: unknown): void {
  console.warn('Switches are no longer drawn:', reason);
  renderer = null;
  for (const listener of endListeners) listener();
}

export function drawSoon(staged: StagedSwitch): void {
  moving.add(staged);
  askForFrame();
}

export const leaveStage = (staged: StagedSwitch): boolean => moving.delete(staged);

function askForFrame(): void {
  if (hasFrame) return;
  hasFrame = true;
  requestAnimationFrame(drawAll);
}

function drawAll(now: number): void {
  hasFrame = false;
  try {
    for (const staged of moving) if (!renderer || !staged.draw(renderer, now / 1000)) moving.delete(staged);
  } catch (error) {
    moving.clear();
    end(error);
  }
  if (moving.size > 0) askForFrame();
}
