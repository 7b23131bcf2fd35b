import type { Disposer } from '../../common/concurrency/disposers.ts';
import type { Rectangle, Size, WindowOptions, WindowPart } from './api.ts';

/** What a window must have before it appears. */
export interface FirstLook extends Pick<WindowOptions, 'title' | 'icon' | 'backgroundColor' | 'isFloating'> {
  readonly bounds: Rectangle;
  readonly isHidden: boolean;
  readonly parent?: Frame | undefined;
}

/** What the window system tells about a window. */
export interface FrameState {
  readonly bounds: Rectangle;
  /** The bounds outside the maximised, minimised and full-screen states. */
  readonly normalBounds: Rectangle;
  readonly isVisible: boolean;
  readonly isFocused: boolean;
  readonly isMinimized: boolean;
  readonly isMaximized: boolean;
  readonly isFullScreen: boolean;
}

/** A size of 0 by 0 means no limit. */
export interface SizeLimits {
  readonly minimum: Size;
  readonly maximum: Size;
  readonly isResizable: boolean;
}

/** The window that the window system puts around a page. Orders ask for a change; `onChange` tells when it has happened. */
export interface Frame {
  readonly state: FrameState;
  onChange(listener: (state: FrameState) => void): Disposer;
  /** Asks the window system for the present state. */
  refresh(): Promise<void>;
  /** Paints the window itself, under its page. */
  setBackgroundColor(color: string): void;
  setBounds(bounds: Rectangle): void;
  setLimits(limits: SizeLimits): void;
  setHidden(hidden: boolean): void;
  /** Shows a hidden window and leaves the focus where it is. */
  showInactive(): void;
  setMinimized(minimized: boolean): void;
  setMaximized(maximized: boolean): void;
  setFullScreen(fullScreen: boolean): void;
  focus(): void;
  dispose(): void;
  /** Only floating windows have a shape, and can be dragged by their pages. */
  setShape?(parts: readonly WindowPart[]): void;
  startDrag?(): void;
}
