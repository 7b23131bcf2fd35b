/** What page and editor both have of a text. Only in the editor, the items of lists have paragraphs. */
const BLOCKS = ':is([data-recap-text], [data-file-text]) :is(h1, h2, h3, h4, h5, h6, li, p:not(li *))';

/** The page's tabs cover what stands higher. An editor scrolls as well when somebody types closely below them. */
const COVERED_PX = 60;

interface Anchor {
  readonly text: string;
  /** How many blocks with the same text come before. */
  readonly copy: number;
  /** How many blocks come before. That counts where the text itself has changed since. */
  readonly index: number;
  /** From the upper edge of the view. */
  readonly top: number;
}

/**
 * Where in its text a document is read. The editor has the text higher up than the page, so each scrolls to the words that were
 * in sight in the other, at the same height.
 */
export class TextPlace {
  #anchor: Anchor | undefined;
  /** Where the view was put by `restore`, as long as the user leaves it there. */
  #ownTop = -1;

  /** Call it whenever the view has been scrolled. */
  note(view: Element): void {
    if (view.scrollTop === this.#ownTop) return;
    this.#ownTop = -1;
    this.#anchor = undefined;
    // At the very beginning, nothing is remembered: the other view begins there by itself.
    if (view.scrollTop === 0) return;
    const blocks = [...view.querySelectorAll(BLOCKS)];
    const block = blocks.find((block) => topIn(view, block) >= COVERED_PX) ?? blocks.at(-1);
    if (!block) return;
    const text = textOf(block);
    const index = blocks.indexOf(block);
    const copy = blocks.slice(0, index).filter((other) => textOf(other) === text).length;
    this.#anchor = { text, copy, index, top: topIn(view, block) };
  }

  /** Another text shows in the view. */
  forget(): void {
    this.#anchor = undefined;
    this.#ownTop = -1;
  }

  /** Scrolls the view there, and answers what stands there. */
  restore(view: Element): Element | undefined {
    const anchor = this.#anchor;
    if (!anchor) return undefined;
    const blocks = [...view.querySelectorAll(BLOCKS)];
    const block = blocks.filter((block) => textOf(block) === anchor.text)[anchor.copy] ?? blocks[anchor.index];
    if (!block) return undefined;
    view.scrollTop += topIn(view, block) - anchor.top;
    this.#ownTop = view.scrollTop;
    return block;
  }
}

const topIn = (view: Element, block: Element) => block.getBoundingClientRect().top - view.getBoundingClientRect().top;

const textOf = ({ textContent }: Element) => textContent?.replace(/\s+/g, '');
