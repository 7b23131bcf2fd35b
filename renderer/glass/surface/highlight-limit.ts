import type { HighlightLimitTarget } from '../paint/key-fill-image.ts';

/** After the last change of the shape, in milliseconds. */
const SETTLE_TIME = 120;

/**
 * The layer that keeps what lies beneath a highlight from becoming lighter than white. Its mask is a picture that takes long to
 * make, so the layer hides from when a shape changes until it has come to rest.
 */
export class HighlightLimit implements HighlightLimitTarget {
  readonly canvas = document.createElement('canvas');
  readonly #layer: HTMLElement;
  #url: string | undefined;
  /** Of the newest mask. What was begun for an older one is dropped. */
  #generation = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isHeld = false;

  constructor(layer: HTMLElement) {
    this.#layer = layer;
  }

  /** The mask lies in the canvas. */
  readonly onDrawn = (): void => {
    this.#layer.dataset.glassLimitStale = 'true';
    this.#generation++;
    clearTimeout(this.#timer);
    if (!this.#isHeld) this.#settle();
  };

  /** While it is held, it stays hidden and nothing is made. */
  hold(isHeld: boolean): void {
    if (isHeld === this.#isHeld) return;
    this.#isHeld = isHeld;
    if (!isHeld && this.#layer.dataset.glassLimitStale) this.#settle();
  }

  /** A stretched surface has its highlights elsewhere. */
  suspend(isSuspended: boolean): void {
    if (isSuspended) this.#layer.dataset.glassLimitSuspended = 'true';
    else delete this.#layer.dataset.glassLimitSuspended;
  }

  dispose(): void {
    this.#generation++;
    clearTimeout(this.#timer);
    if (this.#url) URL.revokeObjectURL(this.#url);
  }

  #settle(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.#publish(), SETTLE_TIME);
  }

  async #publish(): Promise<void> {
    const generation = ++this.#generation;
    const isCurrent = () => generation === this.#generation && !this.#isHeld;
    const picture = await new Promise<Blob | null>((resolve) => this.canvas.toBlob(resolve));
    if (!picture || !isCurrent()) return;
    const url = URL.createObjectURL(picture);
    // Without it, the layer would be gone for a moment while the mask is decoded.
    await Object.assign(new Image(), { src: url })
      .decode()
      .catch(() => {});
    if (!isCurrent()) {
      URL.revokeObjectURL(url);
      return;
    }
    if (this.#url) URL.revokeObjectURL(this.#url);
    this.#url = url;
    this.#layer.style.maskImage = `url("${url}")`;
    this.#layer.style.visibility = 'visible';
    delete this.#layer.dataset.glassLimitStale;
  }
}
