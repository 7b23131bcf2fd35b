/** The side of the square that takes the pointer for a block's handle. */
export const BLOCK_HANDLE_HIT_SIZE = 24;

/** A paragraph or heading that can become the other. Its offsets are those from the editor's body, in pixels. */
export interface EditableBlock {
  readonly element: Element;
  /** Its place among the text's outermost blocks. */
  readonly index: number;
  readonly format: 'paragraph' | 'heading';
  readonly left: number;
  readonly top: number;
  /** Where the handle stands, beside the middle of the first line. */
  readonly handleTop: number;
}

/** The block under the pointer, if there is one that stands in no list or quote. */
export function editableBlock(target: EventTarget | null, root: Element | null): EditableBlock | null {
  const editor = root?.querySelector('[data-markdown-editor="true"]');
  const element = target instanceof Element ? target.closest('p, h1, h2, h3, h4, h5, h6') : null;
  if (!root || !editor || !element || element.parentElement !== editor) return null;
  const origin = root.getBoundingClientRect();
  const place = element.getBoundingClientRect();
  const top = place.top - origin.top;
  const { fontSize, lineHeight, paddingTop } = getComputedStyle(element);
  return {
    element,
    index: [...editor.children].indexOf(element),
    format: element.matches('p') ? 'paragraph' : 'heading',
    left: place.left - origin.left,
    top,
    handleTop: top + (Number.parseFloat(paddingTop) || 0) + (lineHeightPx(lineHeight, fontSize) - BLOCK_HANDLE_HIT_SIZE) / 2,
  };
}

function lineHeightPx(lineHeight: string, fontSize: string): number {
  const font = Number.parseFloat(fontSize) || BLOCK_HANDLE_HIT_SIZE;
  const height = Number.parseFloat(lineHeight);
  if (!height) return font;
  return lineHeight.endsWith('px') ? height : height * font;
}
