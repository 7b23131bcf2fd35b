import type { ColorScheme } from '../../ui/color-scheme.ts';
import { DRAG_THRESHOLD } from '../material/constants.ts';
import { type CaptionInk, captionPlate } from './caption-plate.ts';
import { capsulePaddingLayout, type SwitchFrame } from './switch-layout.ts';
import { drawSoon, leaveStage, type StagedSwitch } from './switch-stage.ts';
import { Toggle } from './toggle.ts';
import type { SwitchColors, ToggleRenderer } from './toggle-renderer.ts';

const MAX_PIXEL_RATIO = 3;
/** After a change, or after the saving of one, the owner has so many milliseconds to say the new value. */
const ANSWER_TIME = 300;

const pixelRatio = (): number => Math.min(window.devicePixelRatio || 1, MAX_PIXEL_RATIO);

export interface SwitchLook {
  readonly checked: boolean;
  readonly disabled: boolean;
  readonly saving: boolean;
  /** The knob moves only when the owner has said the new value. */
  readonly deferChange: boolean;
  readonly scheme: ColorScheme;
  readonly colors: SwitchColors;
  readonly frame: SwitchFrame;
  readonly capsulePadding: number;
  readonly knobWidthRatio: number;
  readonly caption: { readonly text: string; readonly ink: CaptionInk } | undefined;
  onChange(checked: boolean): void;
}

/** A switch on its canvas, between what the user does and what the owner says. */
export class DrawnSwitch implements StagedSwitch {
  readonly #canvas: HTMLCanvasElement;
  readonly #toggle: Toggle;
  readonly #sizes = new ResizeObserver(() => drawSoon(this));
  #look: SwitchLook;
  /** The caption as it was written last, and for what. */
  #plate: { readonly reasons: readonly unknown[]; readonly picture: HTMLCanvasElement } | undefined;
  #pointer: { readonly id: number; readonly startX: number } | undefined;
  /** It shows a change that the owner hasn't answered yet. */
  #isAsking = false;
  #answerTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(canvas: HTMLCanvasElement, look: SwitchLook) {
    this.#canvas = canvas;
    this.#look = look;
    this.#toggle = new Toggle(look.checked, (on) => this.#ask(on));
    // Tells also of a move to a screen with finer pixels.
    this.#sizes.observe(canvas, { box: 'device-pixel-content-box' });
  }

  show(look: SwitchLook): void {
    this.#look = look;
    this.#toggle.scheme = look.scheme;
    this.#toggle.setEnabled(!look.disabled);
    this.#hearOwner();
    drawSoon(this);
  }

  press(pointer: number, x: number): boolean {
    if (this.#isLocked || this.#pointer) return false;
    this.#pointer = { id: pointer, startX: x };
    this.#toggle.pointerDown();
    drawSoon(this);
    return true;
  }

  drag(pointer: number, x: number): void {
    if (this.#pointer?.id === pointer) this.#toggle.pointerMove((x - this.#pointer.startX) / this.#look.frame.unitX);
  }

  release(pointer: number): void {
    if (this.#pointer?.id !== pointer) return;
    this.#pointer = undefined;
    this.#toggle.pointerUp();
  }

  /** Something else took the pointer or the window's focus. */
  interrupt(): void {
    this.#pointer = undefined;
    this.#toggle.cancel();
  }

  /** For keys, and for programs that help people to use the page. */
  turn(): void {
    if (this.#isLocked) return;
    const next = !this.#toggle.on;
    this.#toggle.setOn(next);
    this.#ask(next);
  }

  draw(renderer: ToggleRenderer, time: number): boolean {
    const { frame, colors } = this.#look;
    const ratio = pixelRatio();
    this.#layOut(ratio);
    this.#toggle.update(time);
    const [width, height] = [frame.canvas.width, frame.canvas.height].map((length) => Math.max(1, Math.round(length * ratio))) as [
      number,
      number,
    ];
    const { opacity, enabled, settled } = this.#toggle;
    const plate = this.#captionPicture(ratio);
    renderer.render(this.#toggle, colors, width, height, ratio, enabled ? plate : undefined);

    const context = this.#canvas.getContext('2d');
    if (this.#canvas.width !== width || this.#canvas.height !== height) [this.#canvas.width, this.#canvas.height] = [width, height];
    if (context) {
      context.globalAlpha = opacity;
      context.globalCompositeOperation = 'copy';
      context.drawImage(renderer.canvas, 0, 0);
      context.globalAlpha = 1;
      context.globalCompositeOperation = 'source-over';
      if (plate && !enabled) context.drawImage(plate, 0, 0);
    }
    if (settled) this.#toggle.pause();
    return !settled;
  }

  dispose(): void {
    clearTimeout(this.#answerTimer);
    this.#sizes.disconnect();
    leaveStage(this);
  }

  get #isLocked(): boolean {
    return this.#look.disabled || this.#look.saving;
  }

  #ask(next: boolean): void {
    if (this.#look.deferChange) {
      this.#toggle.setOn(!next);
    } else {
      this.#isAsking = true;
      this.#stopWaiting();
    }
    this.#look.onChange(next);
    this.#hearOwner();
    drawSoon(this);
  }

  /** What the owner says holds, but a change gets time to reach him and come back. */
  #hearOwner(): void {
    if (!this.#isAsking) this.#toggle.setOn(this.#look.checked);
    else if (this.#look.saving) this.#stopWaiting();
    else
      this.#answerTimer ??= setTimeout(() => {
        this.#stopWaiting();
        this.#isAsking = false;
        this.#toggle.setOn(this.#look.checked);
        drawSoon(this);
      }, ANSWER_TIME);
  }

  #stopWaiting(): void {
    clearTimeout(this.#answerTimer);
    this.#answerTimer = undefined;
  }

  #layOut(ratio: number): void {
    const toggle = this.#toggle;
    const { frame, capsulePadding, knobWidthRatio } = this.#look;
    const { restWidth, restHeight, endpointOff, endpointOn } = capsulePaddingLayout(
      capsulePadding,
      frame.unitX,
      frame.unitY,
      knobWidthRatio,
    );
    toggle.origin = { x: frame.origin.x * ratio, y: frame.origin.y * ratio };
    [toggle.scaleX, toggle.scaleY] = [frame.unitX * ratio, frame.unitY * ratio];
    [toggle.restWidth, toggle.restHeight] = [restWidth, restHeight];
    toggle.setEndpoints(endpointOff, endpointOn);
    // As far on the page, however large the switch is.
    toggle.dragThreshold = DRAG_THRESHOLD / frame.unitX;
  }

  #captionPicture(ratio: number): HTMLCanvasElement | undefined {
    const { caption, frame } = this.#look;
    if (!caption) return undefined;
    const reasons = [caption, frame, ratio];
    if (reasons.every((reason, index) => reason === this.#plate?.reasons[index])) return this.#plate?.picture;
    const picture = captionPlate(caption.text, caption.ink, frame, ratio);
    this.#plate = { reasons, picture };
    return picture;
  }
}
