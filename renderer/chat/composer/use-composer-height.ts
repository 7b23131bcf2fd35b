import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { animateValue, snapValue } from '../../ui/animate-value.ts';

const CHANNEL = 'composerHeight';
/** In lines. The field grows by whole ones. */
const MORE_THAN_ONE = 1.5;

const textLines = (field: HTMLTextAreaElement) =>
  field.value === '' ? 1 : field.clientHeight / Number.parseFloat(getComputedStyle(field).lineHeight);

/** Only what is too long for the field gets a scroll bar. */
function markOverflow(field: HTMLTextAreaElement): boolean {
  const isOverflowing = field.scrollHeight > field.clientHeight;
  field.toggleAttribute('data-overflowing', isOverflowing);
  return isOverflowing;
}

/**
 * Lets the box grow and shrink with a motion, whatever comes into it. Its content stands at its final place from the
 * beginning. Answers whether the text needs more than one line: the field is as wide in either shape of the box, so
 * that a shape never changes the answer.
 */
export function useComposerHeight(box: RefObject<HTMLElement | null>, field: RefObject<HTMLTextAreaElement | null>, text: string): boolean {
  const [isMultiline, setMultiline] = useState(false);
  /** The height that the content needs, and the one that is drawn on the way there. */
  const height = useRef<{ target: number; drawn: number }>(undefined);
  const lastText = useRef<string>(undefined);

  useLayoutEffect(() => {
    const element = box.current;
    const input = field.current;
    if (!element || !input) return;
    setMultiline(textLines(input) > MORE_THAN_ONE);
    const isOverflowing = markOverflow(input);
    // The end of the text stays in sight while words are typed or dictated there, and is in sight when the composer is shown again.
    const isWrittenAtEnd = lastText.current === undefined || input.selectionEnd === text.length;
    if (isOverflowing && text !== lastText.current && isWrittenAtEnd) input.scrollTop = input.scrollHeight;
    lastText.current = text;

    const { style } = element;
    const shownHeight = style.height;
    style.height = '';
    const target = element.offsetHeight;
    // The composer is hidden. Once it is shown, it has its height without a motion.
    if (target === 0) height.current = undefined;
    if (target === 0 || height.current?.target === target) {
      style.height = shownHeight;
      return;
    }
    const draw = (value: number) => {
      height.current = { target, drawn: value };
      style.height = value === target ? '' : `${value}px`;
    };
    const last = height.current;
    if (!last) return snapValue(element, CHANNEL, target, draw);
    draw(last.drawn);
    animateValue(element, CHANNEL, target, 'expand', draw);
  });

  // Another width wraps the text anew. There is nothing to animate: the user moves the edge.
  useLayoutEffect(() => {
    const element = box.current;
    const input = field.current;
    if (!element || !input) return;
    let lastWidth = element.offsetWidth;
    const observer = new ResizeObserver(() => {
      const { offsetWidth } = element;
      if (offsetWidth === lastWidth || offsetWidth === 0) return;
      lastWidth = offsetWidth;
      element.style.height = '';
      const target = element.offsetHeight;
      snapValue(element, CHANNEL, target, () => {
        height.current = { target, drawn: target };
      });
      setMultiline(textLines(input) > MORE_THAN_ONE);
      markOverflow(input);
    });
    observer.observe(element);
    return () => {
      observer.disconnect();
      height.current = undefined;
    };
  }, [box, field]);
  return isMultiline;
}
