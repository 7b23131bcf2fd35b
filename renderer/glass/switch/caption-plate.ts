import type { SwitchFrame } from './switch-layout.ts';

/** A caption as the page would write it. */
export interface CaptionInk {
  /** In pixels, as is the gap between caption and track. */
  readonly width: number;
  readonly height: number;
  readonly gap: number;
  readonly font: string;
  readonly letterSpacing: string;
  readonly color: string;
}

/** Reads it from an element that holds the caption, within the switch. */
export function measureInk(element: HTMLElement): CaptionInk {
  const { font, letterSpacing, color } = getComputedStyle(element);
  const { width, height } = element.getBoundingClientRect();
  const gap = element.parentElement ? Number.parseFloat(getComputedStyle(element.parentElement).columnGap) : 0;
  return { width, height, gap: gap || 0, font, letterSpacing: letterSpacing === 'normal' ? '0px' : letterSpacing, color };
}

/** Writes the caption on a picture as large as the canvas, so that the knob bends it as it bends the track. */
export function captionPlate(caption: string, ink: CaptionInk, frame: SwitchFrame, pixelRatio: number): HTMLCanvasElement {
  const plate = document.createElement('canvas');
  plate.width = Math.round(frame.canvas.width * pixelRatio);
  plate.height = Math.round(frame.canvas.height * pixelRatio);
  const context = plate.getContext('2d');
  if (!context || !frame.content) return plate;
  context.scale(pixelRatio, pixelRatio);
  context.font = ink.font;
  context.letterSpacing = ink.letterSpacing;
  context.fillStyle = ink.color;
  context.textBaseline = 'middle';
  context.fillText(caption, frame.content.x, frame.content.y + frame.content.height / 2);
  return plate;
}
