import ChevronRight from 'lucide-react/icons/chevron-right';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import styles from './merge-pair.module.css';

const MOST_LINES = 2;
const USUAL_LINE_HEIGHT = 20;

interface Fitted {
  readonly text: string;
  /** A blank as wide as the arrow, which keeps a name of one line in the middle. */
  readonly isCentred: boolean;
}

/** The longest beginning that fits, which is found by halving: letter by letter, a long name would take most of a second. */
export function longestFitting(name: string, fits: (text: string) => boolean): string | undefined {
  const letters = [...name];
  const cut = (length: number) => `${letters.slice(0, length).join('').trimEnd()}…`;
  let [short, long] = [0, letters.length];
  while (long - short > 1) {
    const middle = (short + long) >> 1;
    if (fits(cut(middle))) short = middle;
    else long = middle;
  }
  return short > 0 ? cut(short) : undefined;
}

/** Measures texts in a copy of the line that nobody sees. */
function fitted(line: HTMLElement, name: string): Fitted {
  const copy = line.cloneNode(true) as HTMLElement;
  copy.removeAttribute('title');
  copy.dataset.copy = '';
  copy.style.width = `${line.clientWidth}px`;
  const text = copy.querySelector('[data-name]') as HTMLElement;
  const spacer = copy.querySelector('[data-spacer]') ?? copy.insertBefore(document.createElement('span'), copy.firstChild);
  spacer.className = styles.spacer ?? '';
  line.after(copy);
  try {
    const lineHeight = Number.parseFloat(getComputedStyle(copy).lineHeight) || USUAL_LINE_HEIGHT;
    const linesOf = (words: string) => {
      text.textContent = words;
      return Math.round(copy.offsetHeight / lineHeight);
    };
    if (linesOf(name) <= 1) return { text: name, isCentred: true };
    spacer.remove();
    const fits = (words: string) => linesOf(words) <= MOST_LINES;
    return { text: fits(name) ? name : (longestFitting(name, fits) ?? name), isCentred: false };
  } finally {
    copy.remove();
  }
}

/** The name of somebody whose page can be opened, on at most two lines, with an arrow at its end. */
export function NameWithArrow({ name }: { name: string }) {
  const line = useRef<HTMLSpanElement>(null);
  const [shown, setShown] = useState<Fitted>({ text: name, isCentred: true });
  const measure = () => {
    const next = line.current && fitted(line.current, name);
    if (next) setShown((last) => (last.text === next.text && last.isCentred === next.isCentred ? last : next));
  };
  useLayoutEffect(measure, [name]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: The same, once the letters have their shape.
  useEffect(() => {
    let isHere = true;
    void document.fonts?.ready.then(() => isHere && measure());
    return () => {
      isHere = false;
    };
  }, [name]);
  return (
    <span ref={line} className={styles.name} data-tooltip={shown.text === name ? undefined : name}>
      {shown.isCentred && <span className={styles.spacer} data-spacer />}
      <span data-name>{shown.text}</span>
      <ChevronRight {...iconStroke(14)} aria-hidden />
    </span>
  );
}
