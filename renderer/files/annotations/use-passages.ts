import { useEffect, useMemo, useState } from 'react';
import { isEqual } from '../../../common/equal.ts';
import type { DocumentAnnotation } from '../../chat/composer/annotations.ts';
import { CORRECTION_FIELD_ATTRIBUTE, findRenderedTextRange } from '../../content/correction/selection.ts';
import type { Box, Place } from './popover-place.ts';

/** The number of an annotation beside its passage. */
export interface Anchor extends Place {
  readonly id: string;
  readonly number: number;
}

const ANCHOR_GAP_PX = 2;

export interface Passages {
  /** Those that are still in the document, by annotation. */
  readonly ranges: ReadonlyMap<string, Range>;
  readonly anchors: readonly Anchor[];
  /** Another number after each change of how the document lies. */
  readonly layout: number;
}

/** Where the annotated passages of a document are drawn. Their places follow when it scrolls, changes or gets another size. */
export function usePassages(host: Element, annotations: readonly DocumentAnnotation[]): Passages {
  const { layout, content } = useLayoutChanges(host);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Another content has its texts in other places.
  const ranges = useMemo(() => findRanges(host, annotations), [host, annotations, content]);
  const [anchors, setAnchors] = useState<readonly Anchor[]>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: After each move they are measured anew.
  useEffect(() => {
    const next = placeAnchors(host, annotations, ranges);
    setAnchors((last) => (isEqual(last, next) ? last : next));
  }, [host, annotations, ranges, layout]);
  return { ranges, anchors, layout };
}

function findRanges(host: Element, annotations: readonly DocumentAnnotation[]): ReadonlyMap<string, Range> {
  const field = host.querySelector(`[${CORRECTION_FIELD_ATTRIBUTE}]`);
  if (!field) return new Map();
  return new Map(
    annotations.flatMap(({ id, selectedText, renderedOccurrenceIndex }) => {
      const range = findRenderedTextRange(field, selectedText, renderedOccurrenceIndex);
      return range ? [[id, range]] : [];
    }),
  );
}

/** A range's place on the screen, relative to the host. Nothing while it isn't drawn. */
export function boxOf(range: Range | undefined, host: Element): Box | undefined {
  const box = range?.getBoundingClientRect();
  if (!box || (box.width === 0 && box.height === 0)) return undefined;
  const { left, top } = host.getBoundingClientRect();
  return { left: box.left - left, top: box.top - top, right: box.right - left, bottom: box.bottom - top };
}

function placeAnchors(host: Element, annotations: readonly DocumentAnnotation[], ranges: ReadonlyMap<string, Range>): Anchor[] {
  return annotations.flatMap(({ id }, index) => {
    const box = boxOf(ranges.get(id), host);
    return box ? [{ id, number: index + 1, top: box.top, left: box.right + ANCHOR_GAP_PX }] : [];
  });
}

/** Counts how often the content of an element has moved, and how often it has changed, at most once in each frame. */
function useLayoutChanges(host: Element): { layout: number; content: number } {
  const [changes, setChanges] = useState({ layout: 0, content: 0 });
  useEffect(() => {
    let frame = 0;
    let hasChanged = false;
    const request = () => {
      frame ||= requestAnimationFrame(() => {
        const added = Number(hasChanged);
        frame = 0;
        hasChanged = false;
        setChanges(({ layout, content }) => ({ layout: layout + 1, content: content + added }));
      });
    };
    const mutations = new MutationObserver(() => {
      hasChanged = true;
      request();
    });
    const sizes = new ResizeObserver(request);
    mutations.observe(host, { childList: true, subtree: true, characterData: true });
    sizes.observe(host);
    host.addEventListener('scroll', request, { capture: true, passive: true });
    addEventListener('resize', request);
    return () => {
      cancelAnimationFrame(frame);
      mutations.disconnect();
      sizes.disconnect();
      host.removeEventListener('scroll', request, { capture: true });
      removeEventListener('resize', request);
    };
  }, [host]);
  return changes;
}
