import {
  FIRST_FLOATING_WINDOW_GROWTH,
  FLOATING_WINDOW_SHADOW_PADDING,
  FLOATING_WINDOW_VIEWPORT,
  type FloatingWindowGrowth,
  type FloatingWindowPart,
  type FloatingWindowRect,
} from '../../common/pill.ts';

/** Where the pill's shell stands in its window, and how large it is. It stands in the corner from which it grows. */

/** What the shell shows. "status" tells why this device doesn’t hear the user. */
export type FloatingWindowMode = 'idle' | 'meeting' | 'listening' | 'listening-status' | 'expanded' | 'expanded-status';

export const FLOATING_WINDOW_SHELL_RADIUS = 21;

export const FLOATING_WINDOW_CONTENT_SIZES = {
  idle: { width: 80, height: 42 },
  meeting: { width: 302, height: 48 },
  listening: { width: 193, height: 42 },
  'listening-status': { width: 193, height: 74 },
  expanded: { width: 320, height: 402 },
  'expanded-status': { width: 320, height: 434 },
} as const satisfies Record<FloatingWindowMode, Pick<FloatingWindowRect, 'width' | 'height'>>;

/** While the shell is open, the controls keep their width and stand in its middle. */
export const FLOATING_WINDOW_EXPANDED_CONTROLS_INSET =
  (FLOATING_WINDOW_CONTENT_SIZES.expanded.width - FLOATING_WINDOW_CONTENT_SIZES.listening.width) / 2;

const CLOSE_BUTTON_SIZE = 20;
const CLOSE_BUTTON_OVERHANG = CLOSE_BUTTON_SIZE / 4;

export function floatingWindowMode(isListening: boolean, expanded: boolean, hasStatus: boolean, hasMeeting = false): FloatingWindowMode {
  if (!isListening) return hasMeeting ? 'meeting' : 'idle';
  const mode = expanded ? 'expanded' : 'listening';
  return hasStatus ? `${mode}-status` : mode;
}

export function floatingWindowShellRect(
  mode: FloatingWindowMode,
  { up, right }: FloatingWindowGrowth = FIRST_FLOATING_WINDOW_GROWTH,
): FloatingWindowRect {
  const { width, height } = FLOATING_WINDOW_CONTENT_SIZES[mode];
  const near = FLOATING_WINDOW_SHADOW_PADDING;
  const x = right ? near : FLOATING_WINDOW_VIEWPORT.width - near - width;
  const y = up ? FLOATING_WINDOW_VIEWPORT.height - near - height : near;
  return { x, y, width, height };
}

export const floatingWindowShellRadius = (mode: FloatingWindowMode): number =>
  mode === 'meeting' ? FLOATING_WINDOW_CONTENT_SIZES.meeting.height / 2 : FLOATING_WINDOW_SHELL_RADIUS;

/** Where an element is drawn, in whole pixels: one more would show a white edge. Never beyond the window, or the whole region would be refused. */
export function floatingWindowRectOf(element: Element): FloatingWindowRect {
  const { left, top, right, bottom } = element.getBoundingClientRect();
  const [x, y] = [Math.max(0, Math.round(left)), Math.max(0, Math.round(top))];
  const width = Math.min(FLOATING_WINDOW_VIEWPORT.width, Math.round(right)) - x;
  const height = Math.min(FLOATING_WINDOW_VIEWPORT.height, Math.round(bottom)) - y;
  return { x, y, width, height };
}

/** The shell, and the close button at its corner. */
export function floatingWindowHitRegion(
  mode: FloatingWindowMode,
  growth?: FloatingWindowGrowth,
): [shell: FloatingWindowPart, closeButton: FloatingWindowPart] {
  const shell = floatingWindowShellRect(mode, growth);
  return [
    { ...shell, cornerRadius: floatingWindowShellRadius(mode) },
    {
      x: shell.x - CLOSE_BUTTON_OVERHANG,
      y: shell.y - CLOSE_BUTTON_OVERHANG,
      width: CLOSE_BUTTON_SIZE,
      height: CLOSE_BUTTON_SIZE,
      cornerRadius: CLOSE_BUTTON_SIZE / 2,
    },
  ];
}

export const floatingWindowRectGrows = (current: FloatingWindowRect, next: FloatingWindowRect): boolean =>
  next.width > current.width || next.height > current.height;
